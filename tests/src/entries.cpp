// Checks lists of entries, such as letters, heroes and goods: a tap on an entry must show exactly this entry, and
// nothing of the entry that was open before.
#include "tests/src/contents.h"
#include "tests/src/taps.h"

#include "data/activity_data_process.h"
#include "scene/common/items/propicon.h"

#include <regex>
#include <set>

namespace {

struct List {
    std::string path; // the buttons that lead from the city to the list, as in tests/deeds.txt
    // A regular expression for the entries: the name of the node around the entry, a slash and the entry's own name.
    const char* entries;
    enum Content {
        Name,       // a tap shows the name of the entry or of its item outside of the list
        Difference, // each entry shows something different, but not its name
        Anything    // several entries may show the same
    };
    Content shows = Name;
};

const std::map<std::string, std::vector<List>> lists{
    {"Heroes",
        {{"英雄", "Item_./PanelBase"}, {"英雄 技能", "ListView/Skill_.", List::Difference},
            {"英雄 雕纹", "/Panel_glyphs.", List::Difference}, {"英雄 附魔", "./bg", List::Anything},
            {"英雄 外观", "/Clothes_."}, {"图鉴", "role_card_./Panel_main"},
            {"图鉴 arrow_r/arrow", "role_card_./Panel_main"}, {"图鉴 收藏柜 down_btn/arrow", "role_./Panel_main"},
            {"图鉴 收藏柜 英雄", "role_./Panel_main"}, {"图鉴 收藏柜 召唤书", "item_./Panel_.", List::Anything},
            {"更多 重生", "#inner/Row_."}, {"古神", "portrait/gem_.", List::Difference}}},
    {"Shops",
        {{"商店街", "bg/item_."}, {"商店街 阶位商城 right", "obj_./bg"}, {"商店街 竞技场商店", "obj_./bg"},
            {"商店街 打造商城 right/arrow", "obj_./bg"}, {"商店街 地精商店", "goods_./bg"},
            {"商店街 地精商店", "#inner/item", List::Difference}, {"商店街 考古商店", "goods_./bg"},
            {"商店街 龙眠商店 box/right", "goods_./bg"}, {"商城 黑市商店", "goods_./bg"}, {"商城 热卖", "obj/Base"},
            {"商城", "#inner/page_.", List::Difference}}},
    {"Days",
        {{"背包", "prop./Base"}, {"背包 装备", "prop./Base"}, {"787,550", "/Text_title", List::Difference},
            {"活动", "item/text", List::Difference}, {"更多 成就系统", "Panel_main/Button_.", List::Difference},
            {"排行榜", "row_./headtouch"}, {"排行榜", "#inner/tab_.", List::Difference}, {"公会", "item_./headtouch"},
            {"公会 副本", "page_1/Panel.*", List::Difference}, {"更多 好友", "row_./Image_bg"},
            {"Panel_grow_book", ".*/day_.", List::Difference}}},
    {"Fights",
        {{"考古", "map/site_."}, {"更多 幻境", "/huanjing.", List::Difference},
            {"更多 英雄试炼", "#inner/", List::Difference}, {"965,450", "/task_.*"}}}};

struct Entries : TapTest, testing::WithParamInterface<std::string> {
    // Returns the visible entries, from back to front. Some of them may be covered, or outside of the list's window.
    static std::vector<Node*> visibleEntries(const List& list)
    {
        const std::regex names(list.entries);
        std::vector<Node*> entries = visibleNodesFrontToBack(*director().top());
        std::erase_if(entries, [&](const Node* node) {
            return !node->parent() || !std::regex_match(node->parent()->name() + "/" + node->name(), names);
        });
        std::ranges::reverse(entries);
        return entries;
    }
    // Returns whether a finger reaches the middle of the entry.
    static bool isReachable(const Node& entry)
    {
        const Vec2 place = entry.centreInScreenSpace();
        return screen::visibleBand().contains(place)
            && receivesTouch(entry, place, visibleNodesFrontToBack(*director().top()));
    }
    // Taps the entry with this number. First closes what covers it. Returns false if there is no such entry.
    bool tapEntry(const List& list, std::size_t number)
    {
        for (int closed = 0; closed < 3; ++closed) {
            const std::vector<Node*> entries = visibleEntries(list);
            if (number < entries.size() && isReachable(*entries[number])) {
                tapAt(entries[number]->centreInScreenSpace());
                return true;
            }
            for (const bool pressed : {true, false})
                director().sendKey(Key::Escape, pressed);
            waitUntilQuiet();
            steps(15);
        }
        return false;
    }

    // Returns for each entry the largest node that contains no other entry.
    static std::vector<Node*> partsOf(const std::vector<Node*>& entries)
    {
        std::vector<Node*> parts = entries;
        for (Node*& part : parts)
            while (entries.size() > 1 && part->parent() && std::ranges::count_if(entries, [&](const Node* entry) {
                return isSameOrInside(*entry, *part->parent());
            }) == 1)
                part = part->parent();
        return parts;
    }
    // Returns the texts of the node and the names of the items that it shows.
    static std::set<std::string> namesIn(Node& part)
    {
        std::set<std::string> names;
        firstVisible(&part, [&names](const Node& node) {
            names.insert(labelText(node));
            const auto icon = node.findAttachment<propIcon>();
            const auto clone = node.findAttachment<propClone>();
            if (icon || clone)
                names.insert(cfg("object", icon ? icon->PropId() : clone->getId())["name"].text());
            return false;
        });
        names.erase("");
        return names;
    }
    // Returns whether the screen shows one of the names outside of the list.
    static bool isOneShown(const std::set<std::string>& names, const List& list)
    {
        const Contents shown = visibleContents(partsOf(visibleEntries(list)));
        return std::ranges::any_of(names, [&](const std::string& name) {
            return std::ranges::any_of(shown, [&](const std::string& text) { return text.find(name) != text.npos; });
        });
    }
};
std::vector<std::string> groups()
{
    std::vector<std::string> names;
    for (const auto& [name, group] : lists)
        names.push_back(name);
    return names;
}
INSTANTIATE_TEST_SUITE_P(Of, Entries, testing::ValuesIn(groups()), [](const auto& group) { return group.param; });

TEST_P(Entries, AreShownAsIfNoOtherHadBeenOpenedBefore)
{
    createPlayer(60, "tester", 7);
    activity_data_process::sendLoadConfigData();
    give("vip=9 gods=1,2,3 hero=31002x46,31003x40,31004x30,31005x20,31009x10 guild=leads/20 books=3"
        " give=17x9000,48x9000000,49x9000,51x9000,52x9000,53x9000,91x9000,95x9000"
        " give=1x3,310x3,1210491x30,1311001x4,1349001x3,1349003x2,15100101,15230200x30"
        R"( letter=bossRank/{"boss":1,"rank":3,"things":[[48,500],[49,2]]} letter=bossRank/{"boss":1,"rank":4,"things":[[48,300]]})"
        R"( has={"Friends":{"900000027":{"UserID":900000027,"State":1},"900000028":{"UserID":900000028,"State":1}}})");
    for (const List& list : lists.at(GetParam())) {
        SCOPED_TRACE(list.path + ": " + list.entries);
        open(list.path);
        std::vector<std::size_t> reachable; // the numbers of the entries that can be tapped without scrolling
        std::vector<std::set<std::string>> names;
        for (Node* const part : partsOf(visibleEntries(list)))
            names.push_back(namesIn(*part));
        for (std::size_t number = 0; number < names.size(); ++number)
            if (isReachable(*visibleEntries(list)[number]))
                reachable.push_back(number);
        EXPECT_GE(reachable.size(), 2U);

        // Opens the entries from the first to the last, and then back, so that each follows both of its neighbours.
        std::vector<std::size_t> visits = reachable;
        visits.insert(visits.end(), reachable.rbegin() + 1, reachable.rend());
        std::vector<Contents> shown;
        for (const std::size_t number : visits) {
            ASSERT_TRUE(tapEntry(list, number)) << number;
            shown.push_back(visibleContents());
            if (shown.size() > reachable.size())
                continue;
            if (list.shows != List::Anything) {
                EXPECT_EQ(std::ranges::count(shown, shown.back()), 1) << "entry " << number << " shows another entry";
            }
            std::set<std::string> ownNames = names[number];
            for (std::size_t other = 0; other < names.size(); ++other)
                if (other != number)
                    std::erase_if(ownNames, [&](const std::string& name) { return names[other].contains(name); });
            if (list.shows == List::Name) {
                EXPECT_TRUE(isOneShown(ownNames, list))
                    << "a tap on entry " << number << " does not show " << testing::PrintToString(names[number]);
            }
        }
        for (std::size_t at = 0; at < reachable.size(); at += 1 + reachable.size() / 5) {
            open(list.path);
            ASSERT_TRUE(tapEntry(list, reachable[at]));
            const Contents expected = visibleContents();
            for (const std::size_t visit : {at, visits.size() - 1 - at})
                EXPECT_EQ(differenceOf(shown[visit], expected), "") << "entry " << reachable[at];
        }
    }
}

} // namespace

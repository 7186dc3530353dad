// Checks that open pages notice when the player's data has changed. They must show the same texts and pictures
// as pages that are opened anew, and keep the places to which the player has scrolled.
#include "tests/src/citytest.h"
#include "tests/src/contents.h"

#include "data/activity_data_process.h"
#include "data/datadefine.h"
#include "engine/scroll.h"
#include "scene/common/shops/buyobj.h"
#include "scene/common/shops/buytimes.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/task/taskmainui.h"
#include "server/features/guild.h"

namespace {

// A way to open one page, with the name that failure messages use. `open` is called again and
// again during the test, so it must not depend on anything that the first call used up.
struct Page {
    std::string name;
    std::function<void()> open;
};

Page screen(const std::string& name, const Value& argument = {})
{
    // The lambda copies `name` and `argument`. References to them would dangle, because the Page
    // outlives this call.
    return {name + " " + argument.toText(), [=] { screens::push(name, argument); }};
}
Page panel(const std::string& name, const Value& argument = {})
{
    return {name, [=] { screens::show(name, argument); }};
}
Page growth(int tab) { return screen("roleGrowScene", Value::record({{"panel", tab}})); }
Page mall(int page)
{
    // The page number goes through the global QUICK_VIP, so it must be set each time just before
    // the scene is pushed.
    return {format("page %d of the mall", page), [=] {
                QUICK_VIP = page;
                screens::push("mallScene");
            }};
}

std::vector<Page> pages()
{
    const Value item = Value::record({{"id", 1311001}, {"count", 1}, {"cost", 1}});
    return {screen("bagScene"), growth(1), growth(2), growth(4), growth(7), growth(8), screen("gushen"),
        screen("dragonTemple"), screen("archeaScene"), screen("digScene", 1), screen("jewelScene"),
        screen("goblin_mall_scene"), screen("tujianScene"), screen("tujianCabinet", 2), screen("GrowBook_scene"),
        screen("Every_Day_Activity_scene"), screen("Activity_scene"), screen("dianjinScene"), screen("pvpScene"),
        screen("rankScene"), screen("shilianScene"), screen("pveDungeonScene", DUNGEON_TYPE::DIFFCULT),
        {"stage",
            [] {
                screens::push("pveDungeonScene");
                gTime.registerEvent("nextMission", "pveDungeonScene", {}, 10101);
            }},
        {"tasks", [] { director().top()->create<taskMainUI>(*director().top()).setVisible(true); }},
        screen("unionScene"), panel("HuanJingUI"), panel("tujianZhaohuanshuUI"), panel("digShop"), panel("weekhot"),
        panel("greenCard"), mall(1), mall(2), mall(3), mall(4), mall(6), {"dungeon runs", [] { promptBoxBuyTimeUI(); }},
        {"purchase", [item] { buyObjNode::open(item); }},
        {"item", [item] { rolegrow::equipInfoUI::open({.id = item["id"]}); }},
        {"shop of the forge",
            [] {
                screens::push("jewelScene");
                sceneFun.current()->dispatchEvent("comeForShop", {});
            }},
        panel("tujian_life_showUI", Value::record({{"id", 10109}})),
        panel("tujian_role_showUI", Value::record({{"card", 31021}})), screen("playerinfoscene"),
        screen("embattle", Value::record())};
}

struct OpenPages : CityTest {
    void open(const Page& page)
    {
        // Removes whatever earlier pages have left on the stack, so that a page is always opened
        // from the same starting point.
        sceneFun.popToSceneStackLevel(1);
        step();
        sceneFun.pushScene(make<baseScene>()); // panels need a screen
        steps(2);
        page.open();
        settle();
    }
    void settle()
    {
        gChengJiuFinshList.clear(); // so that no new achievement covers the page
        waitUntilQuiet();
        steps(30);
    }
    static std::vector<ScrollView*> scrollViews()
    {
        std::vector<ScrollView*> all;
        // The callback returns false for each node, so the search never stops early and visits all
        // visible nodes.
        firstVisible(director().top(), [&all](Node& node) {
            if (const auto view = dynamic_cast<ScrollView*>(&node))
                all.push_back(view);
            return false;
        });
        return all;
    }
    static void scrollTo(double percent)
    {
        for (ScrollView* view : scrollViews())
            view->jumpTo(percent, percent);
    }
    // Returns how far the lists are scrolled from their start.
    static std::string scrolledDistances()
    {
        std::string all;
        // The vertical distance is counted from the top. For a list 1000 high in a view 400 high,
        // an inner y of -600 gives 1000 - 400 - 600 = 0, the start, and an inner y of 0 gives 600,
        // the end.
        for (const ScrollView* view : scrollViews())
            all += format("%s %d %d\n", view->path(), static_cast<int>(-view->inner().x()),
                static_cast<int>(view->inner().height() - view->height() + view->inner().y()));
        return all;
    }
    // Compares the page that is open now with a newly opened one. The scroll distances are checked
    // first, because the comparison scrolls both pages to their start: lists at different places
    // would show different texts. Afterwards the new page is the open one, and it is scrolled
    // again for the next event. So scrollLists() must have run before the first call.
    void expectUpToDate(const Page& page, const char* event)
    {
        settle();
        EXPECT_EQ(scrolledDistances(), distances_) << page.name << " after " << event;
        scrollTo(0);
        steps(2);
        const Contents shown = visibleContents();
        open(page);
        scrollTo(0);
        steps(2);
        EXPECT_EQ(differenceOf(shown, visibleContents()), "") << page.name << " after " << event;
        scrollLists();
    }
    void scrollLists()
    {
        scrollTo(60);
        steps(2);
        // Stores the distances that were really reached, not the 60 percent asked for. Lists that
        // are too short to scroll are therefore compared correctly too.
        distances_ = scrolledDistances();
    }

    // Gives the player items and money, and changes the levels and the numbers of attempts.
    void change(server::Player& player)
    {
        const Value items = player.tables("object");
        for (const Value& id : items.keysById())
            if (const auto type = items[id]["type"].integer(); type == Shard || type == Food || type == Potion)
                player.give(id, 60);
        for (const int currency : {17, 48, 49, 51, 53, 58, 60, 70, 71, 72, 91, 95, 96})
            player.give(currency, 1234);
        // Must come before setNumbers(), which derives its values from this counter. The first
        // change gives level 51, heroes of level 31 and VIP level 12, the second gives 50, 30 and
        // 3, so two changes in a row never set the same levels.
        ++changes_;
        setNumbers(player.role(), player.buff());
    }
    // Sets numbers for which the server sends no message to the client.
    void setNumbers(const Value& role, const Value& buff) const
    {
        role.set("Lev", 50 + changes_ % 2);
        role.set("Exp", getExpByLevel(50 + changes_ % 2));
        for (const Value& hero : role["MercenaryData"].items())
            hero.set("Lev", 30 + changes_ % 2);
        buff["Vip"].set("Lev", changes_ % 2 ? 12 : 3);
        buff["ShuaBen"].set("ShuaXinCount", changes_ % 9);
        buff["ShuaBen"].set("JingYingCount", changes_ % 2);
        buff["ShiLian"].set("TiaoZhanCount", changes_);
        buff["ZhaoHuanShu"][0].set(0, changes_);
    }

    enum ItemType { Potion = 11, Food = 25, Shard = 30 };
    int changes_ = 0;
    std::string distances_;
};

TEST_F(OpenPages, ShowTheSameAsPagesThatAreOpenedAnew)
{
    createPlayer(50);
    changeRole([](server::Player& player) { server::createGuild(player, "夜航"); });
    activity_data_process::sendLoadConfigData();
    waitUntilQuiet();
    // Takes each page through three events: a return from another screen, a new load of the role,
    // and a payment. The player is not reset in between, so later pages start with what earlier
    // ones have left behind.
    for (const Page& page : pages()) {
        open(page);
        const Contents before = visibleContents();
        scrollLists();
        // Covers the page, so that the data changes while it is not on top.
        sceneFun.pushScene(make<baseScene>());
        steps(3);
        changeRole([this](server::Player& player) { change(player); });
        // Repeats on the client what change() has just set on the server. `changes_` has not moved
        // since, so both sides get the same numbers.
        setNumbers(gROLEDATA["RoleData"], gROLEDATA["DataBuff"]);
        gFun.vip->refresh();
        sceneFun.popScene();
        expectUpToDate(page, "a return");
        EXPECT_NE(visibleContents(), before) << page.name << " shows nothing that has changed";

        {
            // This object has no connection to the client, so the client does not receive the changes.
            server::Player unnoticed(gameServer->realm, player().account, player().record["UserID"].id());
            change(unnoticed);
        }
        // Loading the role again is how the client learns of the changes that were made behind its
        // back.
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
        expectUpToDate(page, "the role was loaded again");

        gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", 101004}}));
        waitUntilQuiet();
        // The order must have reached the account before it can be read, hence the wait above. The
        // last key is taken as the order that was just created, because earlier pages have already
        // left orders in this account.
        const Value order = player().account["orders"].keysById().back();
        gNet.SendPack(Value::record({{"cmd", CLI_CHONG_ZHI}, {"intradeno", order}}));
        expectUpToDate(page, "a payment");
    }
}

} // namespace

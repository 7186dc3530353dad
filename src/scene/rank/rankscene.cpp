/*
 * Loads the rankings from the server, keeps the replies in `rankings_`, and switches between the
 * page with the rankings and the page with the player's own reputation. Choosing a tab leads
 * through chooseTab() to a stored ranking or to getTypeRankData(), and from either to showPage().
 * Replies can arrive after a page has gone, so the scene holds its pages as Weak pointers and
 * tests them before use. The record of bows lives in the role data, where handleBow() adds to it.
 */
#include "scene/rank/rankscene.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "progress/vip.h"
#include "rules/commands.h"
#include "scene/common/keepuptodate.h"
#include "scene/rank/rankpage.h"
#include "scene/rank/worship.h"
#include "scene/scenefun.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

const screens::Registered<rankScene> registered("rankScene");

namespace {

struct Ranking {
    int type;
    const char* field;
};
// The position in this table is the tab number and the index in `pages_`, not the RANK_TYPE: tab 0
// shows FROCEVALUE, whose value is 1. The order has to match the items of the list view, and the
// length `rankingCount`.
constexpr Ranking tabs[] = {{RANK_TYPE::FROCEVALUE, "zhandouli"}, {RANK_TYPE::LEVEL, "char_level"},
    {RANK_TYPE::RED, "hongbao"}, {RANK_TYPE::SHENGWANG, "shengwang"}, {RANK_TYPE::UNION, "gonghui_level"},
    {RANK_TYPE::GOLD, "gold"}, {RANK_TYPE::DRAGONTEMP, "shendian_layer"}};

} // namespace

rankScene::rankScene() : baseScene("ui_rank/Scene")
{
    setName("rankScene");
    showCampBg();
    backmainUI();
    keepUpToDate(*this, [this] {
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_FRIEND_LIST}}));
        requestReputation();
    });
    onRoleReloaded(*this, [this] {
        // With an empty record, show() finds the chosen ranking missing and requests it again. The
        // other rankings follow when their tabs are chosen.
        rankings_ = Value::record();
        if (main_)
            main_->show();
        if (reputationPage_)
            openMyShengwang();
    });
}

// Loads the player's reputation. Then a red dot shows whether the player can take a reward for it.
void rankScene::requestReputation()
{
    getTypeRankData(RANK_TYPE::MYSHENGWANG, [this] {
        if (main_)
            main_->refresh();
    });
}

void rankScene::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "openReputation")
        openMyShengwang();
}

void rankScene::getTypeRankData(int type, std::function<void()> done)
{
    gNet.request(*this, Value::record({{"cmd", CLI_LOAD_PAIHANG}, {"type", type}}),
        [this, type, done = std::move(done)](const Value& reply) {
            // After a failure nothing is stored and `done` is not called, so a missing ranking
            // stays missing and is requested again when its tab is next chosen.
            if (!isSuccess(reply))
                return sceneFun.toast(format("获取排行数据失败! type=%d", type));
            rankings_.set(std::to_string(type), reply["data"]);
            // Collects today's bows by player id in one table, so that bowsReceived() does not
            // depend on the ranking in which a player appears.
            for (const Value& row : reply["data"].items())
                if (row.has("char_id") && row.has("mobai_today"))
                    sceneFun.todayMobai().set(row["char_id"].toText(), row["mobai_today"]);
            done();
        });
}

Value rankScene::bowRecord()
{
    // Creates the records and the list if they are missing, so callers can read the size of
    // MoBaiList or push to it without a check.
    const Value bows = gROLEDATA.ensureRecord("DataBuff").ensureRecord("PaiHangRecode");
    bows.ensureList("MoBaiList");
    return bows;
}

bool rankScene::isMobai(const Value& userId)
{
    for (const Value& bowedTo : bowRecord()["MoBaiList"].items())
        if (bowedTo.id() == userId.id())
            return true;
    return false;
}

double rankScene::bowsReceived(const Value& userId) { return sceneFun.todayMobai()[userId.toText()].number(); }

// The result is negative if the allowance is lower than the number of bows made: 3 allowed and 4
// made give -1, which rankMainUI::refresh() shows as 0.
int rankScene::bowsLeft() { return gVip.getMobai() - static_cast<int>(bowRecord()["MoBaiList"].size()); }

void rankScene::handleBow(const Value& userId)
{
    bowRecord()["MoBaiList"].push(userId);
    sceneFun.todayMobai().set(userId.toText(), bowsReceived(userId) + 1);
    if (main_)
        main_->refresh();
}

void rankScene::openMyShengwang()
{
    // The data is requested first, because the constructor of myShengwangUI copies it from the
    // scene. If the request fails, the current page stays open.
    getTypeRankData(RANK_TYPE::MYSHENGWANG, [this] {
        if (main_)
            main_->remove();
        if (reputationPage_) // the page may still be open with yesterday's data
            reputationPage_->remove();
        myShengwangUI& own = add(make<myShengwangUI>(this));
        reputationPage_ = Weak<Node>(&own);
        own.setVisible(true);
    });
}

void rankScene::backmainUI()
{
    rankMainUI& screen = add(make<rankMainUI>(this));
    main_ = Weak<rankMainUI>(&screen);
    screen.setVisible(true);
    screen.show();
}

// --- the page with the rankings ---

rankMainUI::rankMainUI(Node* scene) : baseUI("ui_rank/mainUI", scene)
{
    child<ListView>(getChildByName("bg"), "listview").onSelect([this](std::size_t tab) {
        BUTTON_SOUND();
        // A tap starts the list at the top, whereas show() after a reload of the role skips this
        // reset. The pointer is null until the tab has been chosen once.
        if (rankPage* page = pages_[tab])
            page->reset();
        chooseTab(static_cast<int>(tab));
    });
    getChildByName<Widget>("back").onTap([] {
        BUTTON_SOUND();
        sceneFun.popScene();
    });
    child<Widget>(getChildByName("bgimage"), "tanhao").onTap([this] {
        BUTTON_SOUND();
        rankingScene().add(make<rankExplain>(&rankingScene()), LOCAL_ZORDER_SCENE_UI_TOP);
    });
    Widget& reputation = dynamic_cast<Widget&>(part("shengwang"));
    SP::loopInMiddle(reputation, "ui_0541", "2", -1);
    reputation.onTap([this] {
        BUTTON_SOUND();
        rankingScene().openMyShengwang();
    });
    for (const char* choice : {"column", "listview"})
        slideIn(part(choice), {-150, 0});
    for (const char* board : {"sheet", "pos"})
        slideIn(part(board), {790, 0});
}

rankScene& rankMainUI::rankingScene() const { return dynamic_cast<rankScene&>(*owner()); }

void rankMainUI::show()
{
    chooseTab(tab_);
    refresh();
}

void rankMainUI::refresh()
{
    const int left = rankScene::bowsLeft();
    child<Label>(getChildByName("bg"), "num").setText(std::to_string(std::max(0, left)));
    child(part("Image_3"), "red_0").setVisible(left > 0 && gPLAYER.getRoleLevel() >= MOBAI_LEVEL_LIMIT);
    child(part("shengwang"), "red").setVisible(showsReputationDot(rankingScene().rankData(RANK_TYPE::MYSHENGWANG)));
    for (rankPage* page : pages_)
        if (page && page->node().visible())
            page->refresh();
}

void rankMainUI::chooseTab(int tab)
{
    tab_ = tab;
    const auto items = child<ListView>(getChildByName("bg"), "listview").items();
    for (int at = 0; at < rankingCount; ++at) {
        Node& item = *items[static_cast<std::size_t>(at)];
        child(item, "select").setVisible(at == tab);
        child<Widget>(item, "font").setBright(at != tab);
        // Hides the chosen page too, so that its old rows are not on view while its ranking is
        // loading.
        if (rankPage* page = pages_[static_cast<std::size_t>(at)])
            page->node().setVisible(false);
    }
    part("no").setVisible(false);
    const Ranking& board = tabs[tab];
    rankPage*& page = pages_[static_cast<std::size_t>(tab)];
    if (!page) {
        Widget& node = part("pos").add(rankPage::layoutOf(board.type));
        part("pos").relayout(); // stretches the new page to the height of the node `pos`
        node.setVisible(false);
        page = &binding<rankPage>(node, rankingScene(), board.type, board.field);
    }
    // The reply may come after this page has gone or another tab was chosen. If tab 0 is chosen
    // and then tab 3, the late reply for tab 0 is stored but not shown over tab 3.
    if (rankingScene().rankData(board.type).missing()) // the ranking is not loaded yet, or could not be loaded before
        return rankingScene().getTypeRankData(board.type, [self = Weak<rankMainUI>(this), tab] {
            if (self && self->tab_ == tab)
                self->showPage();
        });
    showPage();
}

void rankMainUI::showPage()
{
    // The pointer is not null here, because chooseTab() makes the page before it calls this method
    // or sends the request.
    rankPage& page = *pages_[static_cast<std::size_t>(tab_)];
    page.show();
    part("no").setVisible(page.empty());
}

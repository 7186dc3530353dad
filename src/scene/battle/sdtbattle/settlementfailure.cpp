/*
 * Reads everything from `record`, which describes the lost battle: what the page shows, and later
 * where each button leads. The constructor does the set-up, including the tiles and the hint,
 * before the fade-in starts. Leaving usually takes two steps: an event is registered with gTime
 * for the target scene, and then sceneFun pops the stack of scenes down to it. back() and
 * doMissionAgain() share returnToStage() for ordinary stages, and handle temple, dig and trial
 * battles themselves.
 */
#include "scene/battle/sdtbattle/settlementfailure.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "refresh/refreshnode.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

namespace {

// The value of sceneFun.getFromType() at which back() and quit() ask the city for its `openTaksUI`
// event.
constexpr int fromTask = 1;

// A button that opens a feature with which the player's team becomes stronger. The city opens it when it receives
// `event`.
struct Tile {
    const char *node, *event;
    int feature; // id of the feature in `systemFunction`, which has its unlock level; 0: always open
};
constexpr Tile tiles[] = {{"Item1", "openRoleGrow", 0}, {"Item2", "openKaogu", OPEN_SYSTEM_LEVEL_TYPE::KAOGU},
    {"Item3", "openYuanzheng", OPEN_SYSTEM_LEVEL_TYPE::TRIALS}, {"Item4", "openTujian", OPEN_SYSTEM_LEVEL_TYPE::TU_JIAN}};

// Returns a hint about an upgrade that the player can afford, or null:
// - If a member of the team can get a new passive skill (a bonus for owning certain heroes), the hint suggests that.
// - Otherwise, if only heroes outside the team can get a new quality stage, the hint suggests that.
const char* upgradeHint()
{
    refreshRedPoint(MOD_MERCENARY_LIST); // also adds new heroes to the tree of red dots, which is read below
    // A hero without a node, or a node without a child for this kind of growth, counts as having
    // no upgrade.
    const auto hasUpgrade = [](const Ref<RefreshNode>& role, const char* growth) {
        const Ref<RefreshNode> node = role ? role->getChildByName(growth) : nullptr;
        return node && refreshRedPoint(*node);
    };
    const auto hero = [](const Value& uid) {
        return RefreshNodeTab(MOD_MERCENARY_LIST).getChildByName("Mercenary" + uid.toText());
    };
    const auto teamHasUpgrade = [&](const char* growth) {
        // The main role has a branch of its own in the tree, so it is tested apart from the heroes
        // in the line-up.
        return hasUpgrade(Ref<RefreshNode>(&RefreshNodeTab(MOD_MAINROLE)), growth)
            || anyOf(sPVEEmbattle, [&](const Value& uid) { return hasUpgrade(hero(uid), growth); });
    };
    if (teamHasUpgrade("passivitySkill"))
        return "金币够激活新加成了，去英雄养成看看";
    const auto isReserveWithUpgrade = [&](const Value& one) {
        return sPVEEmbattle.indexOf(one["uid"]) < 0 && hasUpgrade(hero(one["uid"]), "upStage");
    };
    // Testing the team first also saves the walk through all heroes when a member already
    // qualifies.
    if (!teamHasUpgrade("upStage") && anyOf(sMercenaryData.value(), isReserveWithUpgrade))
        return "后备英雄也能进阶了，去英雄养成看看";
    return nullptr;
}

} // namespace

const screens::Registered<settlementFailureUI> registered("settlementFailureUI");

settlementFailureUI::settlementFailureUI(Node* scene, const Value& record)
    : baseUI("ui_STDBattle/L_SettlementFailure", scene), record_(record)
{
    Node& base = childNode(*rootLayout(), "PanelBase");
    child<Widget>(base, "back").onTap([this] { back(); });
    child<Widget>(base, "quit").onTap([this] { quit(); });
    Widget& again = child<Widget>(base, "again");
    again.onTap([this] { doMissionAgain(); });
    again.setVisible(record_["huanjingId"].isNull());
    if (!again.visible()) {
        // With a panel 1000 wide and the buttons at 200 and 400, their middle is 300, so both move
        // by 200, to 400 and 600, and keep their distance.
        Node &quit = child(base, "quit"), &back = child(base, "back");
        const double shift = base.width() / 2 - (quit.x() + back.x()) / 2; // centres the two buttons that are left
        quit.setX(quit.x() + shift);
        back.setX(back.x() + shift);
    }
    showTiles();
    if (const char* hint = upgradeHint())
        child<Label>(base, "hint").setText(hint);
    rootLayout()->setOpacity(0);
    // The banner is added when the fade has ended, so that its entrance plays on a fully visible
    // page.
    rootLayout()->run(sequence({fadeIn(0.2), [&base] {
        SP& banner = base.add(SP::create("ui_0396"), -1);
        banner.setPosition(childNode(base, "NodeSpine").position());
        // Set before the animations are queued, so that the change from the first to the loop is
        // blended.
        banner.setMix("1_1", "1_2", 0.2);
        banner.setAnimation(0, "1_1"); // appears with a sound
        banner.addAnimation(0, "1_2", true);
    }}));
}

void settlementFailureUI::onEnter()
{
    baseUI::onEnter();
    if (const auto clue = static_cast<int>(record_["taskType"].integer());
        clue == gCon.TaskClueType_Trunk || clue == gCon.TaskClueType_Branch)
        gFun.taskPanel->guideBehindTaskPlot(gTask.getCurrentStaticTaskInfo(clue, record_["taskId"]));
}

void settlementFailureUI::showTiles()
{
    for (const Tile& tile : tiles) {
        Widget& node = child<Widget>(childNode(*rootLayout(), "PanelBase"), tile.node);
        // Feature 0 is settled here without a lookup, so the table is not asked for an unlock
        // level that does not exist.
        const bool open = tile.feature == 0 || isOpenBySystemType(tile.feature);
        node.setEnabled(open);
        childNode(node, "SpriteBg").setGrey(!open);
        Label& unlockText = child<Label>(node, "opens");
        unlockText.setVisible(!open);
        if (!open)
            unlockText.setText(format("Lv.%d 开启", cfg("systemFunction", tile.feature)["unLockLevel"].integer()));
        node.onTap([event = tile.event] {
            BUTTON_SOUND();
            // Registered before the pop, so that the event is already waiting when the city comes
            // to the top.
            gTime.registerEvent(event, "mainScene");
            sceneFun.popToTheSceneByName("mainScene");
        });
    }
}

void settlementFailureUI::returnToStage(std::string_view event)
{
    // A retry goes to the index just before the last one, and going back goes to index 2. With a
    // last index of 4, that is 3 or 2.
    const int level = event == "againDoMission" ? sceneFun.getLastSceneIndex() - 1 : 2;
    const std::string below = sceneFun.getSceneNameByIndex(level);
    // Without a stage screen to return to, the player lands in the city and no event is
    // registered.
    if (below.empty() || sceneFun.getLastSceneIndex() < 2)
        return sceneFun.popToTheSceneByName("mainScene");
    gTime.registerEvent(event, below, {}, record_["missionId"]);
    sceneFun.popToSceneStackLevel(level);
}

// The first field that matches decides, so the order matters. The origin of the battle is asked
// only after the special kinds of battle have been ruled out.
void settlementFailureUI::back()
{
    if (record_["dragonTemple"].boolean()) {
        screens::replace("dragonTemple");
    } else if (!record_["eventUid"].isNull()) {
        gTime.registerEvent("battleEvent", "digScene");
        sceneFun.popToTheSceneByName("digScene");
    } else if (!record_["huanjingId"].isNull()) {
        sceneFun.popToTheSceneByName("mainScene");
    } else if (record_["shiLianId"].id() > 0 && sceneFun.getItemPosByName("shilianScene")) {
        // Needs the trials' scene on the stack. Otherwise a trial falls through to the two cases
        // below.
        sceneFun.popToTheSceneByName("shilianScene");
    } else if (sceneFun.getFromType() == fromTask) {
        quit();
    } else {
        returnToStage("backMission");
    }
}

void settlementFailureUI::quit()
{
    if (sceneFun.getFromType() == fromTask)
        gTime.registerEvent("openTaksUI", "mainScene", {}, record_["missionId"]);
    sceneFun.popToTheSceneByName("mainScene");
}

// Only the temple can restart the fight from here, with a packet to the server. The other kinds go
// back to a scene below this one.
void settlementFailureUI::doMissionAgain()
{
    const Value buff = gROLEDATA["DataBuff"];
    if (record_["dragonTemple"].boolean()) {
        const Value temple = buff["LongMianShenDian"];
        // The request carries the skill buffs that the role holds now. With no tries left, nothing
        // is sent and a message box opens instead.
        if (temple["TiaoZhanCount"].number() > 0)
            return gNet.SendPack(Value::record({{"cmd", CLI_LMSD_START}, {"money", 0},
                {"SkillBuff", temple["SkillBuff"]}}));
        owner()->add(screens::panel("dragonMessageBox", 1), LOCAL_ZORDER_KEZUAN_NOT_ENOUGH).setVisible(true);
    } else if (record_["shiLianId"].id() > 0) {
        if (buff["ShiLian"]["TiaoZhanCount"].number() <= 0)
            sceneFun.popToTheSceneByName("shilianScene");
        else
            sceneFun.popScene();
    } else if (!record_["eventUid"].isNull()) {
        sceneFun.popScene();
    } else {
        returnToStage("againDoMission");
    }
}

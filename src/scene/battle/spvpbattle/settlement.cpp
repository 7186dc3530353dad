/*
 * Runs two result screens: one for a defeat, whose four tiles return to the previous screen, and
 * one for a victory, which leads through experience, items and chests. On the victory screen,
 * leaveResult() replaces the experience with the items, and the next tap brings up the chests.
 * handleChestTap() or openAfterTimeout() then opens chests until end() pops the scene. The flags
 * `itemsShown_`, `restOpen_` and `ended_` record how far this path has gone, because taps and
 * timers can ask for the same step.
 */
#include "scene/battle/spvpbattle/settlement.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/dungeon.h"
#include "scene/battle/sdtbattle/battleroleicon.h"
#include "scene/common/items/propicon.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "base/json.h"
#include "base/random.h"

namespace spvp {

namespace {

constexpr std::int64_t arenaMission = 4;
constexpr double beforeRest = 1, beforeEnd = 3;
constexpr int slots = 6;

// The text is parsed on the first call only. Later calls return the same static record.
const Value& example()
{
    static const Value record = readJson(R"({"missionId": 1, "StarNum": 3, "mainRoleAddExp": 1800, "mercenaryAddExp": [],
        "awardProps": [{"id": 1, "num": 2}, {"id": 2, "num": 2}, {"id": 3, "num": 2}],
        "boxItems": [{"id": 1, "num": 2}, {"id": 2, "num": 2}, {"id": 3, "num": 2}, {"id": 4, "num": 2}]})", "example");
    return record;
}

} // namespace

// --- lost ---

settlementFailureUI::settlementFailureUI(Node* scene, const Value& missionId)
    : baseUI("ui_STDBattle/L_SettlementFailure", scene), missionId_(missionId)
{
    rootLayout()->setOpacity(0);
}

void settlementFailureUI::onEnter()
{
    baseUI::onEnter();
    // Only the first call gets past this line, so entering the screen again adds no second banner
    // and no second set of tap handlers.
    if (std::exchange(begun_, true))
        return;
    Node& base = getChildByName("PanelBase");
    for (const char* unused : {"back", "again", "quit", "hint"})
        child(base, unused).setVisible(false);
    child(base, "MissionNameBg").setVisible(true);
    child<Label>(child(base, "MissionNameBg"), "MissionName").setText(cfg("mission", missionId_)["name"].text());
    for (int tile = 1; tile <= 4; ++tile)
        child<Widget>(base, format("Item%d", tile)).onTap([] {
            BUTTON_SOUND();
            sceneFun.popScene();
        });
    // The banner is added after the fade of 0.2 seconds has ended, at depth -1.
    rootLayout()->run(sequence({fadeIn(0.2), [&base] {
        SP& banner = base.add(SP::create("ui_0396"), -1);
        banner.setPosition(child(base, "NodeSpine").position());
        banner.setMix("1_1", "1_2", 0.2);
        banner.setAnimation(0, "1_2", true);
    }}));
}

// --- won ---

settlementVictoryUI::settlementVictoryUI(Node* scene, const Value& record)
    : ::settlementVictoryUI(scene, record.isRecord() ? record : example(), false), example_(!record.isRecord())
{
}

void settlementVictoryUI::onEnter()
{
    ::settlementVictoryUI::onEnter();
    if (!std::exchange(begun_, true))
        prompt();
}

void settlementVictoryUI::handlePromptShown()
{
    // The cast to a reference throws std::bad_cast if the node is not a Widget.
    Widget& page = dynamic_cast<Widget&>(part("Panel_Prompt"));
    page.setTouchable(true);
    page.onTap([this] { showResultButton(); });
}

// Shows the experience of the main role and the heroes in one row.
void settlementVictoryUI::showExperienceBars()
{
    constexpr double scale = 0.82, width = 136;
    showMainRole();
    showHeroes();
    Node& panel = child(part("Panel_Settlement"), "Panel_AddExp");
    // Centres the row in the panel. Three bars of 136 points take 408, so in a panel of 800 points
    // they start at 196, 332 and 468.
    const double left = (panel.width() - width * static_cast<double>(bars_.size())) / 2;
    for (std::size_t place = 0; place < bars_.size(); ++place) {
        Node& info = child(panel, place == 0 ? "MainRoleInfo" : format("MercenaryInfo_%d", static_cast<int>(place)));
        info.setScale(scale);
        info.setX(left + width * static_cast<double>(place));
    }
}

void settlementVictoryUI::showHead(Node& info, const Value& role)
{
    // The `RoleIcon` node only supplies the position and the displayed width of the new icon. A
    // node 100 wide at scale 0.8 and an icon 160 wide give the scale 0.5.
    Node& head = child(info, "RoleIcon");
    head.setVisible(false);
    const auto icon = battleRoleIconUI::create("ui_STDBattle/battle_role_icon",
        role.has("RoleType") ? role["RoleType"] : role["id"]);
    icon->setAnchor(0.5, 0.5);
    icon->setScale(head.width() * head.scale() / icon->width());
    icon->setPosition(head.position());
    info.add(icon);
}

void settlementVictoryUI::handleTap()
{
    // Until leaveResult() has filled the item list, taps belong to the base class. Afterwards a
    // tap closes the list, and the chests are created only if there are none yet.
    if (!itemsShown_)
        return ::settlementVictoryUI::handleTap();
    BUTTON_SOUND();
    part("Panel_Settlement").setVisible(false);
    if (chestSpines_.empty())
        showChests();
}

void settlementVictoryUI::applyGains()
{
    // Sample data must not reach the player's account, so only the phase moves on.
    if (example_)
        phase_ = Phase::Left;
    else
        ::settlementVictoryUI::applyGains();
}

void settlementVictoryUI::leaveResult()
{
    Node& page = part("Panel_Settlement");
    child(page, "Panel_AddExp").run(sequence({fadeOut(0.2), [this, &page] {
        Node& panel = child(page, "Panel_GetItem");
        panel.setVisible(true);
        for (int slot = 1; slot <= slots; ++slot) {
            Node& place = child(panel, format("PropItem%d", slot));
            // Slots count from 1 and the list counts from 0. With three rewards, `PropItem1` to
            // `PropItem3` are filled and the other three are hidden.
            const Value reward = record_["awardProps"][slot - 1];
            place.setVisible(reward.isRecord());
            if (!reward.isRecord())
                continue;
            binding<propIcon>(child(place, "PropIcon")).setPropInfo(reward["id"], reward["num"]);
            child<Label>(place, "Name").setText(cfg("object", reward["id"])["name"].text());
        }
        // Set last, so that a tap cannot close the panel before its items are in place.
        itemsShown_ = true;
    }}));
}

void settlementVictoryUI::handleChestTap(int chest)
{
    BUTTON_SOUND();
    // Once the free picks are used up, a tap on any chest skips the waiting time: the first tap
    // opens the remaining chests, and the next one ends the screen.
    if (choice_.freePicksLeft() == 0)
        return restOpen_ ? end() : openRest();
    // A tap on an open chest opens nothing, but it still restarts the countdown below while free
    // picks are left.
    if (!choice_.open(chest))
        openChest(chest, true);
    updateCosts();
    if (choice_.freePicksLeft() > 0) {
        countdown_ = countdownSeconds;
        return;
    }
    // Stops the countdown, so that openAfterTimeout() does not run in addition to openRest().
    countdown_.reset();
    after(beforeRest, [this] { openRest(); });
}

// All chests on this screen are free. Before the first pick, they are marked as free. Later, they show the price 0.
void settlementVictoryUI::updateCosts()
{
    ::settlementVictoryUI::updateCosts();
    const bool begun = choice_.picks() > 0;
    for (int chest = 0; chest < ChestChoice::chests; ++chest) {
        Node& price = child(child(part("Panel_Chest"), format("BoxItem%d", chest + 1)), "Cost");
        child(price, "FreeIcon").setVisible(!begun);
        child(price, "MoneyIcon").setVisible(begun);
        child<Label>(price, "CostNum").setVisible(begun);
        child<Label>(price, "CostNum").setText("0");
    }
}

void settlementVictoryUI::openRest()
{
    // Both the timer from handleChestTap() and an impatient tap can lead here. Only the first of
    // them opens the chests and starts the final timer.
    if (std::exchange(restOpen_, true))
        return;
    for (int chest = 0; chest < ChestChoice::chests; ++chest)
        if (!choice_.open(chest))
            openChest(chest, false);
    updateCosts();
    after(beforeEnd, [this] { end(); });
}

// Called when the countdown has ended. Opens random chests for the remaining free picks. The other chests stay closed.
void settlementVictoryUI::openAfterTimeout()
{
    // A number that belongs to an open chest is discarded and drawn again. The loop relies on
    // openChest() using up a free pick and on enough chests still being closed.
    while (choice_.freePicksLeft() > 0)
        if (const int chest = static_cast<int>(visualRandom().integer(0, ChestChoice::chests - 1)); !choice_.open(chest))
            openChest(chest, true);
    // With this flag set, a tap goes straight to end() and does not open the other chests.
    restOpen_ = true;
    updateCosts();
    after(beforeEnd, [this] { end(); });
}

void settlementVictoryUI::end()
{
    // A tap and a timer can both call this method, and a second popScene() would also remove the
    // screen below.
    if (std::exchange(ended_, true))
        return;
    part("Panel_Chest").setVisible(false);
    if (const auto mission = record_["missionId"].id(); !example_ && mission != arenaMission)
        dungeon::setPveDungeonBattleReturn(mission, static_cast<int>(record_["StarNum"].integer()));
    sceneFun.popScene();
}

} // namespace spvp

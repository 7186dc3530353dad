// The page with the chests after a victory, and the buttons that leave it.
#include "data/datadefine.h"
#include "scene/battle/sdtbattle/settlementvictory.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "scene/base/messageboxes.h"
#include "scene/base/promptbox.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/shops/buytimes.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "base/random.h"

namespace {

constexpr double rewardDelay = 1.33, openingInterval = 0.15;
enum From { fromTask = 1, fromGetPath };

} // namespace

// The price depends on how many paid picks have been made, not on the chest. With stars_ at 2 and
// no free pick left, picks_ of 2 reads pveOpenBoxCost_1 and picks_ of 3 reads pveOpenBoxCost_2.
// Once every chest has been picked the cost is 0 again, so 0 does not by itself mean that a free
// pick is left.
double ChestChoice::cost() const
{
    if (freePicksLeft() > 0 || picks_ >= chests)
        return 0;
    return cfg("commondata", format("pveOpenBoxCost_%d", picks_ - stars_ + 1))["value"].number();
}

// Returns the place in boxItems_ of the reward for this chest. Rewards are handed out in the order
// of opening: the third chest to open gets place 2, wherever it stands. Call it once for each
// chest, because a second call would use up another reward. A chest opened with picked false takes
// a reward but leaves picks_, and so the price, as it was.
int ChestChoice::reveal(int chest, bool picked)
{
    picks_ += picked;
    picked_[static_cast<std::size_t>(chest)] = picked;
    return open_[static_cast<std::size_t>(chest)] = opened_++;
}

void settlementVictoryUI::showChests()
{
    Node& page = part("Panel_Chest");
    page.setVisible(true);
    for (const char* exit :
        {"ButtonBack", "ButtonGoMain", "again", "next", "Text1", "Text_Countdown", "ImageFreeCountBg"})
        childNode(page, exit).setVisible(false);
    child<Widget>(page, "ButtonBack").onTap([this] { back(); });
    child<Widget>(page, "ButtonGoMain").onTap([this] { backToCity(); });
    child<Widget>(page, "again").onTap([this] { doMissionAgain(); });
    child<Widget>(page, "next").onTap([this] { goToNextMission(); });

    for (int chest = 0; chest < ChestChoice::chests; ++chest) {
        Widget& box = child<Widget>(page, format("BoxItem%d", chest + 1));
        // Centres each chest in an equal share of the page. Four chests on a page 1000 wide would
        // stand at 125, 375, 625 and 875.
        box.setX(page.width() * (chest + 0.5) / ChestChoice::chests);
        box.setVisible(false);
        box.onTap([this, chest] { handleChestTap(chest); });
        SP& spine = childNode(box, "NodeSpine").add(SP::create("ui_0354"));
        spine.setAnimation(0, "1_1", true);
        // openChest finds the spine by the chest's number, so the spines must be added in the
        // order of the chests, and only once.
        chestSpines_.push_back(&spine);
        // revealReward looks this attachment up and uses it without a check, so it has to be bound
        // before any chest opens.
        binding<propIcon>(childNode(childNode(box, "Props"), "PropIcon"));
        childNode(box, "Props").setVisible(false);
        childNode(box, "PropName").setVisible(false);
    }
    // Needs the free picks and the chest nodes only, so the prices are ready before the chests
    // appear.
    updateCosts();

    // The player already owns the rewards of the free picks, but the money bar at the top does not include them until
    // the chests are open.
    for (int reward = 0; reward < choice_.freePicksLeft(); ++reward)
        unrevealedRewards_[boxItems_[reward]["id"].id()] += boxItems_[reward]["num"].number();
    // reveal hands out boxItems_ from the front, so the free picks get exactly the first entries,
    // whichever chests are chosen. Equal ids are added up: 100 and 50 of one item hide 150.
    money_->hideUnopened(unrevealedRewards_);
    openPreview();
}

// Shows the rewards in random order before they disappear into the chests.
void settlementVictoryUI::openPreview()
{
    Node& page = part("Panel_Chest");
    // Shuffles a copy. boxItems_ must keep its order, because reveal and the hidden amounts count
    // on it.
    std::vector<Value> rewards;
    for (const Value& reward : boxItems_.items())
        rewards.push_back(reward);
    // Swaps the last open place with a random one at or before it, then shortens the range. With
    // three rewards, place 2 is settled first and then place 1; place 0 follows from them. An
    // empty list or a single reward skips the loop.
    for (std::size_t left = rewards.size(); left > 1; --left) {
        const std::int64_t other = visualRandom().integer(0, static_cast<std::int64_t>(left) - 1);
        std::swap(rewards[left - 1], rewards[static_cast<std::size_t>(other)]);
    }
    Node& preview = childNode(page, "PanelShowProp");
    preview.setVisible(true);
    for (int place = 1; place <= ChestChoice::chests; ++place) {
        Node& node = childNode(preview, format("PropIcon_%d", place));
        const auto at = static_cast<std::size_t>(place) - 1;
        // With fewer rewards than places, the icons left over stay hidden.
        node.setVisible(at < rewards.size());
        if (at < rewards.size())
            binding<propIcon>(node).setPropInfoTTF(rewards[at]["id"], rewards[at]["num"]);
        // The icons are gone after 1.5 seconds, shortly before the timer below brings in the
        // chests at 1.8.
        node.run(sequence({delay(1), together({scaleTo(0.5, 0.1).ease(sineIn), fadeOut(0.5)})}));
    }
    after(1.8, [this] { showClosedChests(); });
    dynamic_cast<Widget&>(page).onTap([this] { showClosedChests(); }); // a tap skips the preview
}

void settlementVictoryUI::showClosedChests()
{
    Node& page = part("Panel_Chest");
    Node& preview = childNode(page, "PanelShowProp");
    // Both the timer and a tap on the page lead here, and the page can be tapped again later. The
    // visible preview marks the first call; without this check the chests would pop up again and
    // the countdown would restart.
    if (!preview.visible())
        return;
    preview.setVisible(false);
    SP::playOnce(childNode(page, "NodeRanderBoxEffect"), "ui_0014", "1");
    for (int chest = 0; chest < ChestChoice::chests; ++chest) {
        Node& box = childNode(page, format("BoxItem%d", chest + 1));
        box.setVisible(true);
        box.setScale(0);
        // The chests pop up from left to right: the third one starts after 0.12 seconds.
        box.run(sequence({delay(chest * 0.06), scaleTo(0.25, 1).ease(backOut)}));
    }
    for (const char* shown : {"Text1", "Text_Countdown", "ImageFreeCountBg"})
        childNode(page, shown).setVisible(true);
    // The time to choose starts only now, so the preview does not use any of it.
    countdown_ = countdownSeconds;
}

// Opens the chest at once if it is free, asks for payment if the player can afford it, and
// otherwise shows the box for too little money. Open chests do not react, and after the timeout
// none do.
void settlementVictoryUI::handleChestTap(int chest)
{
    BUTTON_SOUND();
    if (openingRest_ || choice_.open(chest))
        return;
    // A cost of 0 means a free pick here. The other case, all chests picked, cannot get this far,
    // because then no chest is closed.
    if (choice_.cost() == 0) {
        openChest(chest, true);
        // Each free pick gives the player the full time again for the next one.
        countdown_ = countdownSeconds;
    } else if (choice_.cost() <= gPLAYER.getKeJin()) {
        askToPay(chest);
    } else {
        const auto box = make<keZhuanNotEnough>(owner());
        owner()->add(box, LOCAL_ZORDER_KEZUAN_NOT_ENOUGH);
        box->showUI();
        shortageBox_ = box.get();
    }
    updateCosts();
    // The player can leave as soon as the free picks are used up; paying for more is optional.
    // Later taps get here too, and showExits ignores them.
    if (choice_.freePicksLeft() == 0)
        showExits();
    if (choice_.picks() == ChestChoice::chests)
        countdown_.reset();
}

// Asks the player to pay for a chest. There is only one purchase at a time. The next one can start when the server has
// answered, even if it has refused.
void settlementVictoryUI::askToPay(int chest)
{
    // Both conditions are needed. After a refusal paidChest_ keeps its value, and only the empty
    // queue shows that the purchase is over. A queued request alone may have nothing to do with a
    // chest.
    const auto paying = [this] { return paidChest_ >= 0 && gNet.queuedRequests() > 0; };
    if (paying() || payBox_)
        return;
    const auto box = promptBoxS1(format("开启宝箱需要花费%d氪钻，是否开启？", static_cast<int>(choice_.cost())));
    // The box holds this callback, so the callback refers to the box only weakly. A strong
    // reference would keep the box alive through itself.
    box->setSureCallback([this, chest, paying, self = Weak<PromptBox>(box)] {
        // opened() is the place that reveal will hand out next, so the reward asked for here is
        // the one that the chest will show.
        const Value reward = boxItems_[choice_.opened()];
        if (self)
            self->remove();
        // Checked again, because the countdown may have run out while the box was open, and then
        // the rest of the chests open by themselves. The reward is no record when boxItems_ has
        // run out.
        if (!reward.isRecord() || openingRest_ || paying())
            return;
        // From the first purchase on, the player is no longer under time pressure, and the timeout
        // must not open chests while the answer is awaited.
        countdown_.reset();
        childNode(part("Panel_Chest"), "Text_Countdown").setVisible(false);
        // The request names the reward and not the chest, so the chest is remembered here for
        // backOpenCostBoxMessage.
        paidChest_ = chest;
        gNet.SendPack(Value::record({{"cmd", CLI_MISSION_BAOXIANG}, {"id", reward["id"]}}));
    });
    owner()->add(box, LOCAL_ZORDER_KEZUAN_NOT_ENOUGH);
    box->setVisible(true);
    payBox_ = box.get();
}

void settlementVictoryUI::backOpenCostBoxMessage()
{
    // Taking the chest out at once makes a second answer harmless: it finds -1 and returns. The
    // same happens if no purchase was made.
    const int chest = std::exchange(paidChest_, -1);
    if (chest < 0 || choice_.open(chest))
        return;
    openChest(chest, true);
    updateCosts();
}

void settlementVictoryUI::sendMissionBaoXiangMessage()
{
    // Lists the chests that were picked, counted from 1: chests 0 and 2 are sent as 1 and 3.
    // Chests that were opened only to show their contents are left out.
    const Value picked = Value::list();
    for (int chest = 0; chest < ChestChoice::chests; ++chest)
        if (choice_.isPicked(chest))
            picked.push(chest + 1);
    gNet.SendPack(Value::record({{"cmd", CLI_MISSION_BAOXIANG}, {"lingQu", picked}}));
}

void settlementVictoryUI::openChest(int chest, bool picked, double delaySeconds)
{
    // Has to be read before reveal, which counts the pick. Afterwards the last free pick would
    // look like a paid one, and its reward would stay hidden in the money bar.
    const bool free = picked && choice_.freePicksLeft() > 0;
    // The chest counts as open from here on, even if its animation is delayed. Loops and prices
    // that follow can rely on that.
    const Value reward = boxItems_[choice_.reveal(chest, picked)];
    const auto playOpening = [this, chest, picked] {
        SP& spine = *chestSpines_[static_cast<std::size_t>(chest)];
        // Picked chests and merely shown ones have different animations. Each plays its opening
        // once and then loops the open state.
        spine.setAnimation(0, picked ? "1_2" : "1_4");
        spine.addAnimation(0, picked ? "1_3" : "1_5", true);
    };
    if (delaySeconds > 0)
        after(delaySeconds, playOpening);
    else
        playOpening();
    // The reward appears 1.33 seconds after the opening starts. A chest delayed by 0.30 seconds
    // shows it at 1.63.
    after(delaySeconds + rewardDelay, [this, chest, reward, free] {
        // Only free rewards were added to the hidden amounts, so only they are taken off. This
        // comes before revealReward, which passes the amounts to the money bar.
        if (free)
            unrevealedRewards_[reward["id"].id()] -= reward["num"].number();
        revealReward(chest, reward);
    });
}

void settlementVictoryUI::revealReward(int chest, const Value& reward)
{
    Node& page = part("Panel_Chest");
    Node& box = childNode(page, format("BoxItem%d", chest + 1));
    childNode(page, "Text1").setVisible(false);
    // With fewer rewards than chests, the chest opens and stays empty.
    if (!reward.isRecord())
        return;
    Node& props = childNode(box, "Props");
    props.setVisible(true);
    propIcon& icon = *childNode(props, "PropIcon").findAttachment<propIcon>();
    icon.setPropInfoTTF(reward["id"], reward["num"]);
    icon.onTap([](const Value& id) {
        if (!gFun.plotEvent->isLockWinPropInfo())
            Prop_tips_UI::open(id);
    });
    props.setScale(0);
    props.run(scaleTo(0.25, 1).ease(backOut));
    const Value row = cfg("object", reward["id"]);
    Label& name = child<Label>(box, "PropName");
    name.setText(row["name"].text());
    name.setColour(qualityColour(row["quality"].integer()));
    name.setVisible(true);
    money_->hideUnopened(unrevealedRewards_);
}

void settlementVictoryUI::updateCosts()
{
    Node& page = part("Panel_Chest");
    child<Label>(childNode(page, "ImageFreeCountBg"), "TextFreeCount").setText(std::to_string(choice_.freePicksLeft()));
    // All closed chests show the same price, because it depends only on the number of picks. Open
    // chests show none.
    const double cost = choice_.cost();
    for (int chest = 0; chest < ChestChoice::chests; ++chest) {
        Node& price = childNode(childNode(page, format("BoxItem%d", chest + 1)), "Cost");
        price.setVisible(!choice_.open(chest));
        childNode(price, "FreeIcon").setVisible(cost == 0);
        childNode(price, "MoneyIcon").setVisible(cost != 0);
        child<Label>(price, "CostNum").setVisible(cost != 0);
        child<Label>(price, "CostNum").setText(Value(cost).toText());
    }
}

void settlementVictoryUI::updateKeJin() { money_->updateToken(); }

// Called when the countdown has ended. Opens random chests for the remaining free picks, and then the other chests to
// show what was in them.
void settlementVictoryUI::openAfterTimeout()
{
    std::vector<int> closed;
    for (int chest = 0; chest < ChestChoice::chests; ++chest)
        if (!choice_.open(chest))
            closed.push_back(chest);
    // The chests open one after the other, so that the sound of each can be heard.
    for (double delaySeconds = 0; choice_.freePicksLeft() > 0 && !closed.empty(); delaySeconds += openingInterval) {
        // openChest counts the pick at once, so the loop ends by itself. Two free picks open at 0
        // and 0.15 seconds. Erasing the chest keeps it from being drawn twice.
        const std::int64_t last = static_cast<std::int64_t>(closed.size()) - 1;
        const auto at = static_cast<std::size_t>(visualRandom().integer(0, last));
        openChest(closed[at], true, delaySeconds);
        closed.erase(closed.begin() + static_cast<std::ptrdiff_t>(at));
    }
    showExits();
    // Locks the chests against taps, and keeps a repeated call from starting a second timer.
    if (std::exchange(openingRest_, true))
        return;
    // The chests are checked again after the second, since the answer to a purchase may have
    // opened one meanwhile. Those left open as not picked, so they neither change the price nor
    // get reported as picks.
    after(1, [this] {
        for (int chest = 0; chest < ChestChoice::chests; ++chest)
            if (!choice_.open(chest))
                openChest(chest, false);
        childNode(part("Panel_Chest"), "Text_Countdown").setVisible(false);
        updateCosts();
    });
    updateCosts();
}

void settlementVictoryUI::showExits()
{
    if (std::exchange(exitsShown_, true))
        return;
    Node& page = part("Panel_Chest");
    childNode(page, "ButtonBack").setVisible(true);
    childNode(page, "ButtonGoMain").setVisible(true);
    // With a huanjingId, only the two buttons that leave remain.
    if (record_["huanjingId"].isNull()) {
        const std::int64_t mission = dungeon::progressIdOf(record_["missionId"].id());
        childNode(page, "next").setVisible(sceneFun.getFromType() != fromGetPath && !dungeon::isMapEnd(mission));
        childNode(page, "again").setVisible(!dungeon::isOnlyOneTime(mission));
    }
    // The task is updated and its tab marked before the red point is read, so that the mark on the
    // button fits the new state.
    gTask.updateCurTask();
    RefreshNodeTab(MOD_TASK).dirty();
    childNode(childNode(page, "ButtonGoMain"), "done").setVisible(refreshRedPoint(MOD_TASK));
    if (const auto clue = static_cast<int>(record_["taskType"].integer());
        clue == gCon.TaskClueType_Trunk || clue == gCon.TaskClueType_Branch)
        gFun.taskPanel->guideBehindTaskPlot(gTask.getCurrentStaticTaskInfo(clue, record_["taskId"]));
}

// --- leaving the page ---

std::string settlementVictoryUI::launchScreenName() const
{
    const int from = sceneFun.getFromType();
    return from == fromTask || from == fromGetPath ? "mission_info_scene" : "pveDungeonScene";
}

void settlementVictoryUI::back()
{
    BUTTON_SOUND();
    const Value mission = record_["missionId"];
    // A wrong id only shows a message; the page is left all the same. The event is registered
    // before the scene is popped.
    if (mission.id() == 0)
        sceneFun.toast("关卡id有误!");
    else if (const std::string below = sceneFun.getSceneNameByIndex(sceneFun.getLastSceneIndex() - 1); !below.empty())
        gTime.registerEvent("backMission", below, {}, mission);
    if (!record_["huanjingId"].isNull())
        return sceneFun.popToSceneStackLevel(1);
    // A mission started from a task goes down to level 1 and has the task window opened there;
    // others go back one scene.
    if (sceneFun.getFromType() != fromTask)
        return sceneFun.popScene();
    gTime.registerEvent("openTaksUI", "mainScene", {}, mission);
    sceneFun.popToSceneStackLevel(1);
}

void settlementVictoryUI::backToCity()
{
    UI_CLOSE_SOUND();
    if (sceneFun.getFromType() == fromTask)
        gTime.registerEvent("openTaksUI", "mainScene", {}, record_["missionId"]);
    sceneFun.popToSceneStackLevel(1);
}

// Returns whether the player has dungeon runs. If not, opens the box that sells them.
bool settlementVictoryUI::checkRuns()
{
    if (gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number() > 0)
        return true;
    const auto box = make<BuyTimesBox>(DailyOffer::Runs);
    BuyTimesBox::open(box);
    runsBox_ = box.get();
    // retryWithNewRuns compares with this number to tell a purchase from a run that came back with
    // time.
    purchasesBefore_ = dailyOffer(DailyOffer::Runs).bought;
    return false;
}

void settlementVictoryUI::doMissionAgain()
{
    BUTTON_SOUND();
    // Only one of the two wishes may be set, because retryWithNewRuns carries out whichever it
    // finds. The wish is set only if runs are missing.
    wantsNextStage_ = false;
    wantsRetry_ = !checkRuns();
    if (wantsRetry_)
        return;
    if (cfg("mission", record_["missionId"])["type"].integer() == gCon.missionType_Normal)
        return sceneFun.toast("普通关卡只能通关一次!");
    gTime.registerEvent("againDoMission", launchScreenName(), {}, record_["missionId"]);
    sceneFun.popScene();
}

void settlementVictoryUI::goToNextMission()
{
    BUTTON_SOUND();
    wantsRetry_ = false;
    wantsNextStage_ = !checkRuns();
    if (wantsNextStage_)
        return;
    // 0 means that no mission can be fought; the page then stays open.
    const std::int64_t mission = dungeon::getCanFightMissionIdByMissionId(dungeon::progressIdOf(record_["missionId"].id()));
    if (mission == 0)
        return sceneFun.toast("没有可执行的下个关卡!");
    gTime.registerEvent("nextMission", launchScreenName(), {}, mission);
    sceneFun.popScene();
}

// Called when the player has new runs, and each time the role has been loaded again. Runs also regenerate with time. If
// the player has closed the box without buying any, the result must stay open.
void settlementVictoryUI::retryWithNewRuns()
{
    // If 2 were bought before and the box is closed, 2 ends here and 3 goes on. While the box is
    // open, any available run is enough.
    const double purchases = dailyOffer(DailyOffer::Runs).bought;
    if (runsBox_)
        purchasesBefore_ = purchases; // the number starts again at 0 at midnight
    else if (purchases <= purchasesBefore_)
        return;
    if (gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number() <= 0)
        return;
    // Both methods check the runs again, find some and clear the wish, so later calls do nothing.
    if (wantsNextStage_)
        goToNextMission();
    else if (wantsRetry_)
        doMissionAgain();
}

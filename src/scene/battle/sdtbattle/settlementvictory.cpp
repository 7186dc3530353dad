/*
 * Leads the player from the word "victory" through the result page to the chests, or straight out
 * after trials, temple and dig battles. `phase_` controls the result page: showResult() sets
 * Opening, a timer moves it on to FillingBars, and update() advances the bars until
 * celebrateLevels() sets BarsFilled. Only then does a tap call applyGains() and leaveResult(). The
 * bars must be built before applyGains() runs, because they take their starting values from the
 * experience that it changes. update() also runs the countdown of the chest page.
 */
#include "scene/battle/sdtbattle/settlementvictory.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/globaldefine.h"
#include "progress/task.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "rules/rewards.h"
#include "scene/base/basescene.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/damageranking.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundfunc.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

namespace {

// The numbers of places in the layout: MercenaryInfo_1 to MercenaryInfo_4 and PropIcon_1 to
// PropIcon_5.
constexpr int heroes = 4, items = 5;
constexpr std::int64_t lastStageOfCampaign = 100000;
constexpr double buttonDelay = 2, shortButtonDelay = 0.3, experienceDelay = 0.3;
constexpr double fanfareSeconds = 16.5;

Value mainRoleData() { return gROLEDATA["RoleData"]; }

// Puts gold first. Most victories have more rewards than the page has room for, and much of the gold comes last.
Value goldFirst(const Value& rewards)
{
    // One pass for gold and one for the rest keep the order within each group: A, gold, B becomes
    // gold, A, B.
    const Value sorted = Value::list();
    for (const bool gold : {true, false})
        for (const Value& reward : rewards.items())
            if ((reward["id"].id() == OBJID::GOLD) == gold)
                sorted.push(reward);
    return sorted;
}

} // namespace

const screens::Registered<settlementVictoryUI> registered("settlementVictoryUI");

// Notes how often the role has been loaded, so that isGainIncluded() can notice a later load.
// prompt() and showResult() call virtual methods, and during construction those calls run the
// versions of this class. A subclass that overrides them therefore has to pass false for
// `beginsAtOnce` and open the first page itself afterwards.
settlementVictoryUI::settlementVictoryUI(Node* scene, const Value& record, bool beginsAtOnce)
    : baseUI("ui_STDBattle/L_SettlementVictory", scene), record_(record), boxItems_(record["boxItems"]),
      roleLoads_(gPLAYER.timesLoaded()),
      choice_(static_cast<int>(std::clamp<std::int64_t>(record["StarNum"].integer(), 0, 3)))
{
    for (const char* page : {"Panel_Prompt", "Panel_Settlement", "Panel_Chest"})
        part(page).setVisible(false);
    money_ = &binding<goldAndToken>(childNode(part("Panel_Chest"), "GoldAndToken"));
    showWinners();
    dynamic_cast<Widget&>(part("Panel_Settlement")).onTap([this] { handleTap(); });
    setUpdating(true);
    if (!beginsAtOnce)
        return;
    part("night").setVisible(record_["shouGe"].integer() == 1);
    // A harvest had no fight to win, so it skips the first page.
    if (record_["shouGe"].integer() == 1)
        showResult();
    else
        prompt();
}

// Shows the first three members of the team, cheering.
void settlementVictoryUI::showWinners()
{
    // The main role comes first, then the heroes in the order of the experience list.
    std::vector<std::string> team{gPLAYER.playerPictureName()};
    for (const Value& hero : record_["mercenaryAddExp"].items())
        team.push_back(sMercenaryData.getItemByKey(hero["uid"])["id"].toText());
    for (int place = 1; place <= 3; ++place) {
        Sprite& winner = child<Sprite>(part("Panel_Settlement"), format("Winner_%d", place));
        const auto at = static_cast<std::size_t>(place) - 1;
        // Hides the places that are left over: with the main role and one hero, Winner_3 is
        // hidden. An empty name hides its place too, because no picture path can be built from it.
        winner.setVisible(at < team.size() && !team[at].empty());
        if (winner.visible())
            winner.setPicture(format("fighter/%s-cheer.png", team[at]));
    }
}

// --- the first page, with the word "victory" ---

void settlementVictoryUI::prompt()
{
    Node& page = part("Panel_Prompt");
    page.setVisible(true);
    Widget& go = child<Widget>(page, "Button_Settlement");
    // Hidden until showResultButton() runs. pressPageButton() checks the same visibility, so the
    // page cannot be left early that way either.
    go.setVisible(false);
    Node& place = childNode(page, "NodeSpine");
    Sprite& word = place.add(make<Sprite>("battle/victory.png"));
    word.setScale(3);
    word.setOpacity(0);
    word.run(together({scaleTo(0.25, 1.5).ease(sineIn), fadeIn(0.15)}));
    SP& glow = place.add(SP::create("ui_0394"), -1);
    glow.setAnimation(0, "1_1");
    glow.addAnimation(0, "1_2", true, 2);
    go.onTap([this] { leavePrompt(); });
    // Plays the map's music after the fanfare, because the battle's own music has faded out. The director runs the
    // timer, so that the music also starts if this page has been closed.
    director().after(fanfareSeconds, [] { gSound.playBgMusicIfSilent("map.ogg"); });
    handlePromptShown();
}

void settlementVictoryUI::leavePrompt()
{
    BUTTON_SOUND();
    part("Panel_Prompt").setVisible(false);
    showResult();
}

void settlementVictoryUI::handlePromptShown()
{
    after(record_["hurried"].boolean() ? shortButtonDelay : buttonDelay, [this] {
        sceneFun.current()->UpdateChengJiu();
        // The button stays hidden on this path, so the result page cannot be opened during the
        // countdown.
        if (record_["taskType"].integer() == gCon.TaskClueType_Daliy)
            return countDownToCity(3);
        gFun.plotEvent->runUICallbackFun();
        showResultButton();
    });
}

void settlementVictoryUI::showResultButton()
{
    Node& go = childNode(part("Panel_Prompt"), "Button_Settlement");
    // A second call must not make a button that is already shown jump down and slide in again.
    if (go.visible())
        return;
    go.setVisible(true);
    // Starts 200 below its place in the layout, and the move brings it back by the same amount.
    go.addOffset({0, -200});
    go.run(moveBy(0.1, {0, 200}));
}

// Daily tasks have no result page. The player returns to the city after this countdown.
void settlementVictoryUI::countDownToCity(int seconds)
{
    Node& page = part("Panel_Prompt");
    childNode(page, "later").setVisible(true);
    childNode(page, "miao").setVisible(true);
    child<Label>(page, "miao").setText(std::to_string(seconds));
    if (seconds > 0) {
        // Each call shows one number and schedules the next. Starting from 3, the page shows 3, 2,
        // 1 and 0, and the city follows 0.1 seconds after the 0.
        after(1, [this, seconds] { countDownToCity(seconds - 1); });
        return;
    }
    after(0.1, [] {
        gROLEDATA.ensureRecord("DataBuff").ensureRecord("NewDaliyTask").set("State", 1);
        sceneFun.popToRootScene();
    });
}

// --- the result ---

void settlementVictoryUI::showResult()
{
    Node& page = part("Panel_Settlement");
    page.setVisible(true);
    // While the page is opening, a tap makes a sound but neither fills the bars nor leaves.
    phase_ = Phase::Opening;
    const Value mission = cfg("mission", record_["missionId"]);
    const bool ranked = record_["dragonTemple"].boolean() || !record_["eventUid"].isNull();
    for (const char* name : {"NodeStar", "NodeHalo", "MissionNameBg"})
        childNode(page, name).setVisible(!ranked);
    childNode(page, "listview").setVisible(ranked);
    // The ranking needs the fighters of the battle scene. Without that scene the list is filled
    // from an empty ranking.
    if (ranked)
        fillRanking(child<ListView>(page, "listview"),
            battleScene() ? damageRanking(*battleScene()) : std::vector<RankedFighter>());
    else
        showStars();
    Node& ribbon = childNode(page, "MissionNameBg");
    if (mission.isRecord())
        child<Label>(ribbon, "MissionName").setText(mission["name"].text());
    Sprite& kind = child<Sprite>(ribbon, "MissionType");
    // Mission 100001 counts as a stage of the heroes, but 100000 does not.
    const bool ofHeroes = record_["missionId"].id() > lastStageOfCampaign;
    // For a boss mission neither branch below sets a picture, so the one from the layout is shown.
    kind.setVisible(isTrial() || ofHeroes || mission["type"].integer() == gCon.missionType_Boss);
    if (isTrial()) {
        // With `nanDu` 1 this is 7.png.
        kind.setPicture(format("images/ui/shilian/%d.png", record_["nanDu"].integer() + 6));
        kind.setAnchor({0, 0.5}); // left-aligned, so that the word stays on the ribbon
    } else if (ofHeroes) {
        kind.setPicture("images/ui/battle/10.png");
    }
    showItems();
    showExperience();
    after(experienceDelay, [this] {
        // Moves on from Opening only, so that a phase which has already gone further is not set
        // back.
        if (phase_ == Phase::Opening)
            phase_ = Phase::FillingBars;
    });
}

void settlementVictoryUI::showStars()
{
    constexpr double when[] = {0.1, 0.4, 0.9};
    Node& stars = childNode(part("Panel_Settlement"), "NodeStar");
    for (int star = 1; star <= 3; ++star)
        childNode(stars, format("StarLight%d", star)).setVisible(false);
    SP& halo = childNode(part("Panel_Settlement"), "NodeHalo").add(SP::create("ui_0399"));
    halo.setAnimation(0, "1", true);
    // The layout has three stars, so a larger number is cut to 3, and 0 lights none. With two
    // stars, they drop after 0.1 and 0.4 seconds.
    for (int star = 1; star <= std::min<std::int64_t>(3, record_["StarNum"].integer()); ++star)
        after(when[star - 1], [this, star] { lightStar(star); });
}

// Drops a star into its place. Each star has a higher sound than the one before.
void settlementVictoryUI::lightStar(int star)
{
    Node& stars = childNode(part("Panel_Settlement"), "NodeStar");
    Node& light = childNode(stars, format("StarLight%d", star));
    // A tap lights all the stars at once while the timers of showStars() may still be waiting.
    // This check turns their later calls into nothing.
    if (light.visible())
        return;
    light.setVisible(true);
    // Read before it is changed, because the star must end at the scale of the layout.
    const double scale = light.scale();
    light.setScale(scale * 2.4);
    light.setOpacity(0);
    light.run(sequence({together({scaleTo(0.18, scale).ease(sineIn), fadeIn(0.12)}), [star] { STAR_SOUND(star); }}));
    SP& burst = stars.add(SP::createCore("ui_0398")); // without the effect's own sound, because STAR_SOUND() is played
    burst.setPosition(light.position());
    burst.setAnimation(0, "1");
    burst.onComplete([shown = &burst] { shown->remove(); });
}

void settlementVictoryUI::showItems()
{
    Node& panel = childNode(part("Panel_Settlement"), "Panel_AddExp");
    // Adds up rewards of the same item that come from different sources.
    const Value won = goldFirst(mergedById(record_["awardProps"], "num"));
    for (int place = 1; place <= items; ++place) {
        Node& node = childNode(panel, format("PropIcon_%d", place));
        // Reuses an icon that is already attached to the node, so that a repeated call does not
        // bind a second one.
        propIcon& icon = node.findAttachment<propIcon>() ? *node.findAttachment<propIcon>() : binding<propIcon>(node);
        const Value reward = won[place - 1];
        // Places beyond the last reward hold no record and are hidden. Rewards beyond the fifth
        // place are not shown.
        node.setVisible(reward.isRecord());
        if (!reward.isRecord())
            continue;
        icon.setPropInfo(reward["id"], reward["num"]);
        icon.onTap([](const Value& id) { Prop_tips_UI::open(id); });
        // While a tutorial points at the rewards, a tap on an icon does not open the item's details.
        icon.setItemCanEnable(!gFun.plotEvent->isLockWinPropInfo());
        const double scale = node.scale();
        node.setScale(0);
        // The icons pop up one after another: the first after 0.56 seconds, the fifth after 0.8.
        node.run(sequence({delay(0.5 + place * 0.06), scaleTo(0.2, scale).ease(backOut)}));
    }
}

void settlementVictoryUI::showExperience()
{
    Node& panel = childNode(part("Panel_Settlement"), "Panel_AddExp");
    childNode(panel, "MainRoleInfo").setVisible(false);
    for (int place = 1; place <= heroes; ++place)
        childNode(panel, format("MercenaryInfo_%d", place)).setVisible(false);
    showExperienceBars();
}

// Shows the experience of the heroes. If there are none, or in a trial, shows the experience of the main role.
void settlementVictoryUI::showExperienceBars()
{
    if (!isTrial())
        showHeroes();
    // Also true if none of the listed heroes was found among the player's heroes.
    if (bars_.empty())
        showMainRole();
}

void settlementVictoryUI::showMainRole()
{
    const Value own = mainRoleData();
    const double gain = record_["mainRoleAddExp"].number();
    // The bar has to start at the experience before the victory. If the record holds 1200 and
    // already includes a gain of 200, the bar starts at 1000.
    const double from = own["Exp"].number() - (isGainIncluded() ? gain : 0);
    Node& info = childNode(childNode(part("Panel_Settlement"), "Panel_AddExp"), "MainRoleInfo");
    showHead(info, own);
    childNode(info, "ShouGeImg").setVisible(record_["shouGe"].integer() == 1);
    childNode(info, "StarInfo").setVisible(isTrial() && record_["StarNum"].integer() != 3);
    bars_.push_back(std::make_unique<ExpBar>(info, from, gain, false));
    // Kept for endTrial(), which leads to the city instead of the trials' screen after a new
    // level.
    mainRoleLevelsUp_ = bars_.back()->levelsUp();
}

void settlementVictoryUI::showHeroes()
{
    Node& panel = childNode(part("Panel_Settlement"), "Panel_AddExp");
    int place = 0;
    for (const Value& gain : record_["mercenaryAddExp"].items()) {
        const Value hero = sMercenaryData.getItemByKey(gain["uid"]);
        // A hero that is not found takes no place. From the fifth hero on, `place` still counts
        // but nothing is shown, so it can end above `heroes`.
        if (!hero.isRecord() || ++place > heroes)
            continue;
        Node& info = childNode(panel, format("MercenaryInfo_%d", place));
        showHead(info, hero);
        const double exp = gain["addExp"].number(), from = hero["Exp"].number() - (isGainIncluded() ? exp : 0);
        bars_.push_back(std::make_unique<ExpBar>(info, from, exp, true));
    }
    // Measured before the places move. With two heroes and a spacing of 100, both move by 100 * (4
    // - 2) / 2 = 100. A full team stays where it is.
    const double spacing = childNode(panel, "MercenaryInfo_2").x() - childNode(panel, "MercenaryInfo_1").x();
    // Moves the heroes of a small team to the middle of the panel.
    for (int hero = 1; hero <= place && place < heroes; ++hero)
        childNode(panel, format("MercenaryInfo_%d", hero)).shift({spacing * (heroes - place) / 2, 0});
}

// Hides the level on the portrait, because the experience bar below shows it.
void settlementVictoryUI::showHead(Node& info, const Value& role)
{
    roleHeadIcon& icon = binding<roleHeadIcon>(childNode(info, "RoleIcon"));
    icon.showHero(role);
    icon.setLevel({});
    icon.clickEnable(false);
}

void settlementVictoryUI::celebrateLevels()
{
    // Leaving FillingBars here means that update() and handleTap() cannot start the celebration a
    // second time.
    phase_ = Phase::BarsFilled;
    for (const auto& bar : bars_)
        if (bar->levelsUp())
            bar->showLevelUp();
}

// The first tap completes the running animations and the second one leaves. In the other phases a
// tap only makes a sound.
void settlementVictoryUI::handleTap()
{
    BUTTON_SOUND();
    if (phase_ == Phase::FillingBars) {
        for (const auto& bar : bars_)
            bar->finish();
        for (int star = 1; star <= std::min<std::int64_t>(3, record_["StarNum"].integer()); ++star)
            lightStar(star);
        celebrateLevels();
    } else if (phase_ == Phase::BarsFilled) {
        applyGains();
        leaveResult();
    }
}

// A harvest (`shouGe`) gives the rewards of a trial without a fight. The server has already sent its experience.
bool settlementVictoryUI::isGainIncluded() const
{
    return record_["shouGe"].integer() == 1 || gPLAYER.timesLoaded() != roleLoads_;
}

void settlementVictoryUI::applyGains()
{
    // Set before anything is added: another tap during the fade-out of leaveResult() must not add
    // the experience twice.
    phase_ = Phase::Left;
    const Value own = gROLEDATA.ensureRecord("RoleData");
    if (!isGainIncluded()) {
        own.add("Exp", record_["mainRoleAddExp"].number());
        // Goes through the whole list, so heroes for whom the page had no place get their
        // experience too.
        for (const Value& gain : record_["mercenaryAddExp"].items())
            if (const Value hero = sMercenaryData.getItemByKey(gain["uid"]); hero.isRecord()) {
                hero.add("Exp", gain["addExp"].number());
                hero.set("Lev", getLeveByExp(hero["Exp"].number(), true));
            }
    }
    // Worked out from the total experience, whether or not the gain was added just now.
    own.set("Lev", getLeveByExp(own["Exp"].number()));
    dungeon::tryOpenDungeons();
}

// Fades the rewards out and then picks the way on. Trials, temple and dig battles leave the screen
// from here, and any other victory goes on to the chests.
void settlementVictoryUI::leaveResult()
{
    Node& page = part("Panel_Settlement");
    childNode(page, "Panel_AddExp").run(sequence({fadeOut(0.2), [this, &page] {
        if (isTrial())
            return endTrial();
        if (record_["dragonTemple"].boolean()) {
            screens::replace("dragonTemple");
            return;
        }
        if (!record_["eventUid"].isNull()) {
            gTime.registerEvent("battleEvent", "digScene");
            return sceneFun.popToTheSceneByName("digScene");
        }
        page.setVisible(false);
        showChests();
    }}));
}

void settlementVictoryUI::endTrial()
{
    // Position of the trials' screen in the stack of scenes: 2 if it was opened from the city, higher otherwise.
    int level = std::max(2, sceneFun.getItemPosByName("shilianScene"));
    if (mainRoleLevelsUp_) {
        gTime.registerEvent("expAdd", "mainScene", {}, Value::record());
        gTime.registerEvent("checkLevelUp", "mainScene", {}, Value::record());
        sceneFun.isShilianUpLevel = true;
        // A new level overrides the way back to the trials, because the two events above are meant
        // for the city.
        level = 1;
    }
    // Comes after the level check, so a harvest that brings a new level still leaves its events
    // for the city.
    if (record_["shouGe"].integer() == 1)
        return close(); // this panel is on top of the trials' screen, which stays open
    if (!mainRoleLevelsUp_) {
        shilian_win = true;
        // Registered only if the player returns to the trials' screen.
        gTime.registerEvent("battleback", "shilianScene");
    }
    sceneFun.popToSceneStackLevel(level);
}

// Does what the foremost thing on the screen offers. The order matters: `payBox_` lies over the
// chest page, so it is closed before the buttons of that page are considered.
void settlementVictoryUI::pressPageButton()
{
    // Both must be visible, because a button can be marked visible while its page is hidden.
    const auto offers = [this](const char* page, const char* button) {
        return part(page).visible() && childNode(part(page), button).visible();
    };
    if (part("Panel_Settlement").visible())
        handleTap();
    else if (offers("Panel_Prompt", "Button_Settlement"))
        leavePrompt();
    else if (payBox_)
        payBox_->remove();
    else if (offers("Panel_Chest", "PanelShowProp"))
        showClosedChests();
    else if (offers("Panel_Chest", "ButtonBack"))
        back();
}

// Restarts the countdown, because the player may have been on another screen to buy diamonds.
void settlementVictoryUI::onEnter()
{
    // Does not start a countdown if none is running.
    if (countdown_)
        countdown_ = countdownSeconds;
}

void settlementVictoryUI::update(double dt)
{
    if (phase_ == Phase::FillingBars) {
        for (const auto& bar : bars_)
            bar->update(dt);
        // True for an empty list as well, so a page without bars moves on at once.
        if (std::ranges::all_of(bars_, [](const auto& bar) { return bar->done(); }))
            celebrateLevels();
    }
    // An open `payBox_` freezes the countdown at its current value, whereas an open `shortageBox_`
    // sets it back to the full time below.
    if (!countdown_ || payBox_)
        return;
    *countdown_ = shortageBox_ ? countdownSeconds : *countdown_ - dt;
    // The fraction is cut off: 9.9 shows as 9, and 0 is reached as soon as less than one second is
    // left.
    const int seconds = std::max(0, static_cast<int>(*countdown_));
    if (seconds != shownSeconds_)
        child<Label>(part("Panel_Chest"), "Text_Countdown").setText(std::to_string(shownSeconds_ = seconds));
    if (seconds == 0) {
        // Cleared before the call, so that the timeout happens once per countdown.
        countdown_.reset();
        openAfterTimeout();
    }
}

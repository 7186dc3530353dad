/*
 * Plays battles through their buttons and keys, and checks that the screen, the fighters and the
 * stored settings agree. The fixture puts two screens on the director's stack, `fight` pushes a
 * battle above them, and tests tap nodes by name, let steps pass and look at the result. Many
 * tests set health, cooldowns or role data directly to reach a state quickly, and then call the
 * display's update method themselves where the game would have done it. Leaving a battle is
 * recognised by the screen that is on top afterwards. Some settings are globals, so tests that
 * change them put them back at the end.
 */
#include "tests/src/temporaryscreen.h"
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "init.h"
#include "data/cfgloader.h"
#include "data/gamesetting.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/modebattle.h"
#include "scene/battle/trialbattle.h"

#include "base/json.h"
#include "base/number.h"
#include "engine/controls.h"

namespace {

// Tests of a battle with its buttons. As in the game, the two screens from which a player starts a stage are open
// behind the battle.
struct Controls : GameTest {
    Controls()
    {
        setUpGame();
        // A fixed seed gives the fights the same random numbers in each run.
        battle::random.reseed(1);
        for (const char* name : {"mainScene", "pvedungeonScene"}) {
            const auto scene = make<baseScene>();
            scene->setName(name);
            sceneFun.pushScene(scene);
            step();
        }
    }

    // `Durable` is for tests in which a won fight or a new wave would disturb the timing or remove
    // an enemy that is still needed.
    enum Enemies { Killable, Durable };
    // Place 0 is the arena, the other numbers are stages. The returned reference is valid only
    // while the battle's scene exists, so it must not be used after the battle has been left. The
    // display must be shown before the method returns, because taps need visible buttons.
    BattleBase& fight(std::int64_t place, int level, std::int64_t mainRole = 400, Enemies enemies = Killable)
    {
        const TrialBattle trial = TrialBattle::at(place, {.mainRole = mainRole, .level = level, .grown = place != 0},
            {.level = level});
        const Ref<Scene> scene = screens::scene(trial.mode, trial.setUp);
        sceneFun.pushScene(scene);
        auto& battle = dynamic_cast<BattleBase&>(*scene);
        EXPECT_TRUE(until([&] { return battle.getState() == GAME_STATE::FIGHT && battle.mainUI->isShow(); }));
        // This reaches the enemies that are present now. Enemies of a later wave keep their own
        // health.
        if (enemies == Durable)
            for (const auto& enemy : battle.blueTeamList)
                enemy->hp = enemy->fullhp = 1e6;
        steps(75); // waits until the controls have stopped moving
        return battle;
    }
    void tap(std::string_view name)
    {
        EXPECT_TRUE(tapOn(name)) << name;
        steps(2);
    }
    // Also finds hidden nodes, unlike `visibleNode`, so tests can check that something is not
    // shown. The name must exist in the battle, because the result is dereferenced at once.
    static Node& node(BattleBase& battle, std::string_view name) { return *battle.findDeep(name); }
};

TEST_F(Controls, PauseHoldsTheBattleUntilThePlayerContinuesOrLeaves)
{
    BattleBase& battle = fight(10115, 12, 400, Durable);
    // A speed other than 1 is needed to show that leaving the battle resets it.
    battle.setTimeScale(1.3);
    tap("pause");
    ASSERT_TRUE(visibleNode("Image_Bg"));
    const double left = battle.battleTime;
    battle.showPauseDialog(); // simulates the back key, while the dialogue is already open
    steps(60);
    EXPECT_EQ(battle.battleTime, left);
    tap("back");
    EXPECT_FALSE(visibleNode("Image_Bg")) << "only one dialogue must open, however often it is requested";
    steps(30);
    // The battle's clock counts down, so a smaller value means that the fight goes on.
    EXPECT_LT(battle.battleTime, left);
    tap("pause");
    tap("exit");
    ASSERT_TRUE(until([] { return director().top()->name() == "pvedungeonScene"; }));
    EXPECT_FALSE(director().paused());
    EXPECT_EQ(director().timeScale(), 1);
    EXPECT_EQ(gPvpResult, 2) << "leaving a stage must not count as a lost fight in the arena";
}

// Links from items can open the screen of a stage twice. The player returns to the one that has started the fight.
TEST_F(Controls, AFightThatWasLeftOrLostLeadsBackToTheScreenThatStartedIt)
{
    // Both screens have the same name, so the test compares the scene's address to tell them
    // apart.
    const auto second = make<baseScene>();
    second->setName("pvedungeonScene");
    sceneFun.pushScene(second);
    step();
    for (const char* button : {"exit", "again"}) {
        BattleBase& battle = fight(10115, 12, 400, Durable);
        // A `string_view` compares the text. Two `const char*` would be compared by their
        // addresses. The button `exit` belongs to the pause dialogue, while `again` is on the
        // panel of a lost fight, which is added here without losing one.
        if (button == std::string_view("exit"))
            tap("pause");
        else
            battle.add(screens::panel("settlementFailureUI", Value::record({{"missionId", 10115}}))).setVisible(true);
        steps(15);
        tap(button);
        EXPECT_TRUE(until([&] { return director().top() == second.get(); }, 5)) << button;
    }
}

TEST_F(Controls, APausedBattleIsStillPausedAfterALookAtAnotherApp)
{
    // The enemies must survive. Otherwise, the battle's clock would stop until the next wave comes.
    BattleBase& battle = fight(10115, 12, 400, Durable);
    // The running battle comes first, because the pause of the second pass is not ended again.
    for (const bool paused : {false, true}) {
        if (paused)
            tap("pause");
        const double left = battle.battleTime;
        applicationDidEnterBackground();
        applicationDidEnterBackground(); // called twice if a window first loses the focus and is then hidden
        steps(30);
        EXPECT_EQ(battle.battleTime, left);
        // A single return must be enough after two calls for the background, so these calls must
        // not be counted against each other.
        applicationWillEnterForeground();
        steps(30);
        // The clock must stand still exactly if the player had paused: in the first pass it has
        // moved on, in the second it has not.
        EXPECT_EQ(battle.battleTime == left, paused);
    }
}

TEST_F(Controls, OnlyDevelopersCanDecideFightsWithKeys)
{
    BattleBase& battle = fight(10115, 8, 400, Durable);
    const std::size_t party = battle.redTeamList.size();
    // The pass without developer rights comes first, so its unchanged values are the starting
    // point for the second pass.
    for (const bool developer : {false, true}) {
        MY_SHOW_SVN_VERSION = developer;
        for (const Key key : {Key::G, Key::Digit7, Key::Home}) {
            director().sendKey(key, true);
            director().sendKey(key, false);
        }
        steps(2);
        EXPECT_EQ(battle.god, developer);
        // The bool counts as 0 or 1: the keys add one fighter to the party for a developer, and
        // none for others.
        EXPECT_EQ(battle.redTeamList.size(), party + developer);
        EXPECT_EQ(battle.lockbattletime, developer);
    }
    // The flag is global and would otherwise stay set for later tests.
    MY_SHOW_SVN_VERSION = false;
}

TEST_F(Controls, TheBackKeyLeadsThroughTheResultAndSkipsNothing)
{
    auto& battle = dynamic_cast<modeBattle&>(fight(10115, 12));
    // Sends a whole key press, down and up, and then gives the battle two steps to react.
    const auto back = [this] {
        director().sendKey(Key::Back, true);
        director().sendKey(Key::Back, false);
        steps(2);
    };
    gPLAYER.getFinishTaskInfo(1).set(cfg("commondata", "NewbieEndTask")["value"].toText(), 0);
    back();
    ASSERT_TRUE(visibleNode("Image_Bg")) << "in a running fight, the key must open the dialogue";
    back();
    EXPECT_FALSE(visibleNode("Image_Bg")) << "the second press must close the dialogue";
    battle.setState(GAME_STATE::OVER);
    back();
    EXPECT_FALSE(visibleNode("Image_Bg")) << "a fight that is over can't be given up";
    const double before = gROLEDATA["RoleData"]["Exp"].number();
    battle.showResult("settlementVictoryUI", readJson(R"({"missionId": 10115, "StarNum": 1, "mainRoleAddExp": 50,
        "boxItems": [{"id": 48, "num": 1}, {"id": 48, "num": 2}, {"id": 48, "num": 3}, {"id": 48, "num": 4}]})", "result"));
    // Presses the key again and again, because the result consists of several parts before the
    // chests appear. The countdown belongs to the chests, so its text marks the end of this way.
    EXPECT_TRUE(until([&] {
        back();
        return visibleNode("Text_Countdown");
    }));
    // However often the key hurried the growing bar, the 50 points must have been added exactly
    // once.
    EXPECT_EQ(gROLEDATA["RoleData"]["Exp"].number(), before + 50);
    back();
    EXPECT_TRUE(visibleNode("Text_Countdown")) << "the key must not skip the chests";
    // Presses the key in each attempt, so `until` keeps trying to leave. The same function
    // therefore serves for the tutorial, where it must fail for the whole 20 seconds, and for the
    // normal case, where it must succeed.
    const auto leaves = [&] {
        back();
        return director().top()->name() == "pvedungeonScene";
    };
    plotEventFunc.setNewBie(true);
    EXPECT_FALSE(until(leaves, 20)) << "a tutorial after the battle shows which button to tap";
    plotEventFunc.setNewBie(false);
    EXPECT_TRUE(until(leaves));
}

// The result has room for five items. The gold of a stage is the last of its rewards, and must be shown all the same.
TEST_F(Controls, AVictoryShowsAllItsGoldFirst)
{
    Node* scene = director().top();
    // Gold has the id 48 and occurs twice, as the second and as the last entry. Even after these
    // are merged, six different items remain for five places, so a list in the given order could
    // cut off some of it.
    const Value record = readJson(R"({"shouGe": 1, "awardProps": [{"id": 1311001, "num": 1}, {"id": 48, "num": 20},
        {"id": 1311002, "num": 1}, {"id": 101, "num": 1}, {"id": 17, "num": 1}, {"id": 49, "num": 1},
        {"id": 48, "num": 300}]})", "result");
    scene->add(screens::panel("settlementVictoryUI", record)).setVisible(true);
    ASSERT_TRUE(until([] { return visibleNode("PropIcon_1"); }));
    // Both amounts must be added up: 20 + 300 = 320.
    EXPECT_EQ(labelText(*visibleNode("PropIcon_1")->findDeep("Text_Count")), "320");
}

TEST_F(Controls, TheChestsWaitWhileThePlayerBuysDiamonds)
{
    auto& battle = dynamic_cast<modeBattle&>(fight(10115, 12));
    const Value role = gROLEDATA.ensureRecord("RoleData");
    role.set("Gold", 100);
    role.set("KeJin", 0);
    battle.setState(GAME_STATE::OVER);
    // In tutorials, a tap on a reward does not open the reward's description, but counts as a tap on the page. This
    // call has the same effect.
    plotEventFunc.setlockWinPropInfo(true);
    battle.showResult("settlementVictoryUI",
        readJson(R"({"missionId": 10115, "StarNum": 1, "awardProps": [{"id": 48, "num": 1}],
            "boxItems": [{"id": 48, "num": 7}, {"id": 48, "num": 2}, {"id": 48, "num": 3}, {"id": 48, "num": 4}]})",
            "result"));
    // Taps the icon only if the button can't be tapped. The loop ends when the chests and their
    // countdown are there.
    ASSERT_TRUE(until([] {
        tapOn("Button_Settlement") || tapOn("PropIcon_1");
        return visibleNode("Text_Countdown");
    }));
    const auto textOf = [](std::string_view name) { return labelText(*visibleNode(name)); };
    // 165 steps are 5.5 seconds, so the countdown is well under way before the player leaves the
    // screen.
    steps(165);
    EXPECT_EQ(textOf("Text_Countdown"), "4");

    role.set("Lev", 12); // high enough for the button that speeds fights up
    // Stores a higher speed, which must not take effect when the result screen is shown again.
    gPLAYER.setFasterState(2);
    sceneFun.pushScene(make<baseScene>()); // simulates that the player opens the mall
    // 600 steps are 20 seconds, much longer than the 4 seconds that were left.
    steps(600);
    // The diamonds change while the result is covered, so its label must be refreshed on the
    // return.
    role.set("KeJin", 60);
    sceneFun.popScene();
    steps(20);
    EXPECT_EQ(director().timeScale(), 1) << "the speed that the player has chosen is only for the fight";
    EXPECT_EQ(textOf("Text_Token"), "60");
    // The role's 100 gold already include the first chest, so 100 - 7 = 93 are shown. The 2, 3 and
    // 4 gold of the other chests are not subtracted.
    EXPECT_EQ(textOf("Text_Gold"), "93") << "7 gold must not be counted yet, because they are in a closed chest";
    // The countdown stood at 4 before, so a 9 means that it has begun again and did not just wait.
    EXPECT_EQ(textOf("Text_Countdown"), "9");

    tap("BoxItem1");
    // Takes the diamonds away again, so that the second chest can't be paid.
    role.set("KeJin", 0);
    steps(60);
    EXPECT_EQ(textOf("Text_Gold"), "100");
    tap("BoxItem2");
    EXPECT_TRUE(visibleNode("ButtonGo")) << "the box for missing diamonds must open";
    steps(600);
    EXPECT_TRUE(visibleNode("Text_Countdown"));
    director().sendPointer(Director::Pointer::Down, {60, 200}); // a tap beside the box closes it
    director().sendPointer(Director::Pointer::Up, {60, 200});
    steps(45);
    // The 600 steps under the box have not counted. Had they done so, the countdown would be over
    // by now.
    EXPECT_EQ(textOf("Text_Countdown"), "8");

    // With enough diamonds, the tap on the same chest leads to the question about the price
    // instead of the box for missing diamonds.
    role.set("KeJin", 60);
    tap("BoxItem2");
    steps(600);
    EXPECT_EQ(textOf("Text_Countdown"), "8") << "the player is being asked about the price";
    director().sendPointer(Director::Pointer::Down, {60, 200});
    director().sendPointer(Director::Pointer::Up, {60, 200});
    steps(60);
    // Here the countdown goes on from where it stopped: 60 steps are 2 seconds, so 8 becomes 6.
    EXPECT_EQ(textOf("Text_Countdown"), "6");
}

TEST_F(Controls, ABattleThatCannotBeCreatedLeadsBackWithAMessage)
{
    // Covers two ways to fail: `brokenBattle` has an entry whose function throws, and `noBattle`
    // has none here. Both must end on the screen behind the loading screen, and the exception must
    // not leave the loading.
    const TemporaryScreen known("brokenBattle",
        screens::MakeScene([](const Value&) -> Ref<Scene> { throw std::runtime_error("no ground to stand on"); }));
    for (const char* mode : {"brokenBattle", "noBattle"}) {
        BattleModule().begin(mode, {}, {}, BattleModule::Above);
        ASSERT_TRUE(until([] { return director().top()->name() == "battleLoadingScene"; }));
        EXPECT_TRUE(until([] { return director().top()->name() == "pvedungeonScene"; })) << mode;
        EXPECT_TRUE(until([] { return isTextShown("战斗加载失败，请稍后再试"); }, 1)) << mode;
    }
}

TEST_F(Controls, LevelsUnlockPauseAutomaticFightingAndSpeed)
{
    BattleBase& battle = fight(10115, 4);
    const auto levelText = [](const char* level) { return format("%.0f级开放", rule(level)); };
    for (const auto& [button, message] : {std::pair{"pause", "暂停功能" + levelText("NewbieEndLevel")},
             {"auto1", levelText("autofightlevel") + "半自动战斗功能"},
             {"fast1", levelText("battleFaste_un_lv") + "加速功能"}}) {
        // At level 4, each button must answer with the level that it needs, and must stay as it
        // is.
        tap(button);
        EXPECT_TRUE(isTextShown(message)) << button;
        EXPECT_TRUE(visibleNode(button));
    }
    // One level below fully automatic fighting, `auto1` and `fast1` work, but their second stages
    // do not. A tap on `auto2` or `fast2` then returns to the first stage instead of going
    // further.
    gROLEDATA["RoleData"].set("Lev", rule("autofightlevel2") - 1);
    tap("auto1");
    EXPECT_EQ(battle.autoFight, true);
    tap("auto2"); // back to fighting by hand
    EXPECT_TRUE(isTextShown(levelText("autofightlevel2") + "全自动战斗功能"));
    EXPECT_TRUE(visibleNode("auto1"));
    EXPECT_EQ(battle.autoFight, false);
    tap("fast1");
    EXPECT_EQ(director().timeScale(), 1.3);
    tap("fast2");
    EXPECT_TRUE(visibleNode("fast1"));
    EXPECT_EQ(director().timeScale(), 1);
    // The stored choice must return to the first stage too, because the next battle starts with
    // it.
    EXPECT_EQ(gPLAYER.getAutoFightStage(), 1);
    EXPECT_EQ(gPLAYER.getFaterOpen(), 1);
    // Tests each button at the lowest level that allows it. The order matters: `auto2` and `fast2`
    // appear only after a tap on `auto1` and `fast1`. Pause comes last, since its dialogue holds
    // the battle.
    for (const auto& [button, level, opened] : {std::tuple{"auto1", "autofightlevel", "auto2"},
             {"auto2", "autofightlevel2", "auto3"}, {"fast1", "battleFaste_un_lv", "fast2"},
             {"fast2", "battleFaste_un_lv2", "fast3"}, {"pause", "NewbieEndLevel", "Image_Bg"}}) {
        gROLEDATA["RoleData"].set("Lev", rule(level));
        tap(button);
        EXPECT_TRUE(visibleNode(opened)) << button << " must work from level " << rule(level);
    }
}

TEST_F(Controls, TheNextBattleBeginsWithTheChosenSpeedAndAutomaticFighting)
{
    fight(10115, 40, 400, Durable);
    // Each tap replaces a button by the next one, so these four lead to `auto3` and `fast3`.
    for (const char* button : {"auto1", "auto2", "fast1", "fast2"})
        tap(button);
    sceneFun.popScene();
    step();
    // The speed belongs to the director and must not stay on the screens behind the battle,
    // although the choice is remembered.
    EXPECT_EQ(director().timeScale(), 1);
    EXPECT_TRUE(fight(10115, 40, 400, Durable).fullAuto);
    EXPECT_EQ(director().timeScale(), 1.6);
    EXPECT_TRUE(visibleNode("auto3") && visibleNode("fast3"));
}

TEST_F(Controls, ASkillThatIsTappedALittleEarlyIsCastWhenItIsReady)
{
    BattleBase& battle = fight(10115, 12, 400, Durable);
    roleBase& role = *battle.mainRole;
    const SlotRef& slot = role.skillInfo.back(); // the skill of the first button
    // With all points available, nothing but the cooldown can delay the cast.
    role.skillPoint = 5;
    slot->curCD = slot->cd;
    tap("skill");
    steps(15);
    slot->curCD = 0.3;
    steps(15);
    // The 15 steps are half a second, longer than the 0.3 seconds that were left. A remembered tap
    // would have cast the skill and started its cooldown again, so the value would not be 0.
    EXPECT_EQ(slot->curCD, 0) << "the tap was much too early, so it must not be remembered";
    slot->curCD = 0.3;
    tap("skill");
    // The cooldown is still running down, so the tap has not cast the skill at once.
    EXPECT_LT(slot->curCD, 0.3);
    // A value above 1 can only come from a new cooldown, which proves the cast.
    EXPECT_TRUE(until([&] { return slot->curCD > 1; }, 3));
}

TEST_F(Controls, ButtonsShowTheWholeCooldownOfTheirSkills)
{
    BattleBase& battle = fight(3030, 40);
    roleBase& role = *battle.mainRole;
    const SlotRef slot = role.skillInfo.back();
    // 60 seconds are long enough to last through the next wave and the revival, so there is a
    // number to compare at both points.
    slot->curCD = 60;
    battle.mainUI->skillCoodDown(role, slot);
    // Reads the first visible label in the button. Without one, or if its text is not a number,
    // the result is 0, which then differs clearly from the expected cooldown.
    const auto shownCooldown = [&] {
        const auto* left = firstVisible(node(battle, "skillList").findDeep("skill"),
            [](const Node& node) { return dynamic_cast<const Label*>(&node) != nullptr; });
        return left ? parseNumber(dynamic_cast<const Label&>(*left).text()).value_or(0) : 0;
    };
    // Goes through a copy of the list, because the battle may change its own list when an enemy
    // dies. Enemies that can't be targeted are left alive, and the wave must end nevertheless.
    for (const RoleList enemies = battle.blueTeamList; const auto& enemy : enemies)
        if (!enemy->nottarget)
            enemy->deadCheck(true);
    battle.checkGameResult();
    ASSERT_TRUE(until([&] { return battle.wave == 2 && battle.getState() == GAME_STATE::FIGHT; }));
    steps(60);
    EXPECT_NEAR(shownCooldown(), slot->curCD, 1) << "the cooldown must also be shown between two waves";
    role.deadCheck(true);
    steps(1);
    // Any hero who was not summoned can stand in as the one who revives the team.
    battle.reliveAll(
        **std::ranges::find_if(battle.redTeamList, [](const auto& candidate) { return !candidate->isSummon(); }), 1, 0);
    steps(90);
    EXPECT_NEAR(shownCooldown(), slot->curCD, 1) << "the cooldown must also be shown while the hero is revived";
    // Tests the position and not only the visibility, because a node can be visible in the tree
    // and still lie outside the screen.
    EXPECT_TRUE(screen::visibleBand().contains(node(battle, "skillList").centreInScreenSpace()))
        << "the revived hero's skills must be back on the screen";
}

TEST_F(Controls, ATapOnAPortraitWithFullRageCastsTheUltimate)
{
    BattleBase& battle = fight(10115, 12, 400, Durable);
    roleBase& hero = **std::ranges::find_if(battle.redTeamList,
        [&](const auto& role) { return role.get() != battle.mainRole.get(); });
    for (const double rage : {99.0, 100.0}) {
        hero.anger = rage;
        hero.coreSkill->curCD = 0;
        // The rage was written into the field directly, so the portrait must be told about it.
        battle.angerUpdate(hero);
        // Taps anew in each attempt. A cast shows either by its cooldown or, before that starts,
        // by the skill that the hero is using.
        const auto castsUltimate = [&] {
            tap(format("hero_%d", hero.id));
            return hero.coreSkill->curCD > 0 || hero.curSkill == hero.coreSkill;
        };
        // With full rage, waits up to five seconds, because the hero may first have to walk to the enemy.
        EXPECT_EQ(rage == 100 ? until(castsUltimate, 5) : castsUltimate(), rage == 100) << rage;
    }
    battle.removeRoleFromList(hero);
    step();
    // A hero who has left the team keeps the portrait, but it must turn grey.
    EXPECT_TRUE(dynamic_cast<Sprite&>(*node(battle, "heroSkillList").findDeep("head")).grey());
}

// Compares the controls with the fighters in each step of a long fight, in which a hero heals the others.
TEST_F(Controls, AlwaysShowTheStateOfTheFighters)
{
    BattleBase& battle = fight(10615, 30);
    setAutoFight(battle, 3);
    roleBase& main = *battle.mainRole;
    const auto percent = [](const Node& parent, std::string_view group, std::string_view bar) {
        return dynamic_cast<const LoadingBar&>(*parent.findDeep(group)->findDeep(bar)).percent();
    };
    const auto checkPortrait = [&](const roleBase& hero) {
        const std::string portrait = format("hero_%d", hero.id);
        EXPECT_NEAR(percent(battle, portrait, "hpbar"), hero.getHPPercent() * 100, 0.01);
        EXPECT_NEAR(percent(battle, portrait, "angerbar"), hero.anger, 0.01);
        const auto hasIcon = [](const ActiveBuff& buff) { return !buff->value->icon.empty(); };
        const auto& slots = node(battle, portrait).findDeep("buff")->children();
        // Buffs without an icon take no slot, and icons beyond the number of slots are dropped.
        // With four slots, for example, six buffs with icons would fill four.
        EXPECT_EQ(std::ranges::count_if(slots, [](const auto& slot) { return slot->visible(); }),
            std::min(std::ranges::count_if(hero.buffList, hasIcon), std::ssize(slots)));
    };
    const auto checkMainRole = [&] {
        EXPECT_NEAR(percent(battle, "roleHead", "hpbar"), main.getHPPercent() * 100, 0.01);
        // The text cuts off the fraction: 99.9 percent is shown as 99%.
        EXPECT_EQ(labelText(*node(battle, "roleHead").findDeep("hptext")),
            format("%d%%", static_cast<int>(main.getHPPercent() * 100)));
        for (int point = 1; point <= 5; ++point) {
            const std::string name = format("mp%d", point);
            // With 3 points, `mp1` to `mp3` are visible and the other two are not. The display and
            // the fighter have their own copies of these marks, so both are checked.
            EXPECT_EQ(node(battle, "mpbg").findDeep(name)->visible(), point <= main.skillPoint);
            EXPECT_EQ(main.findDeep("pointbg")->findDeep(name)->findDeep("mp")->visible(), point <= main.skillPoint);
        }
        for (const SlotRef& slot : main.skillInfo) {
            const Node* seconds = firstVisible(node(battle, format("skill_%d", slot->id)).findDeep("skill"),
                [](const Node& node) { return dynamic_cast<const Label*>(&node) != nullptr; });
            const double shown = seconds ? parseNumber(labelText(*seconds)).value_or(0) : 0;
            // A skill waits for the longer of its own cooldown and that of its group. The
            // tolerance of 1.1 allows for a label in whole seconds and for one that is hidden near
            // the end.
            EXPECT_NEAR(shown, std::max(slot->curCD, main.GCD[slot->value->gcdg]), 1.1) << slot->id;
        }
    };

    // The copy keeps the heroes in place while one of them dies and the battle's list may change.
    const RoleList heroes = battle.redTeamList;
    (*std::ranges::find(heroes, 31001, [](const auto& role) { return role->id; }))->deadCheck(true);
    // The fight begins with a death and a revival, so the comparison also covers a hero who has
    // come back.
    battle.reliveAll(main, 0.5, 0);
    until([&] {
        for (const auto* team : {&battle.redTeamList, &battle.blueTeamList})
            for (const auto& role : *team) {
                SCOPED_TRACE(role->id);
                const bool isOwn = team == &battle.redTeamList;
                EXPECT_NEAR(percent(*role, isOwn ? "hpgreen" : "hpred", "hpbar"), role->getHPPercent() * 100, 0.01);
                if (role.get() == &main)
                    checkMainRole();
                else if (isOwn && !role->isSummon())
                    checkPortrait(*role);
            }
        // Stops at the first step with a failure, since the following ones would repeat it. The
        // result of `until` is not needed: a fight that is still undecided after 120 seconds has
        // been compared just as well.
        return HasFailure() || battle.isDecided();
    }, 120);
    EXPECT_TRUE(std::ranges::any_of(battle.statistics, [](const auto& entry) { return entry.second.effectCure > 0; }))
        << "nobody was healed, so this test has not checked healing";
}

TEST_F(Controls, ABarShowsHowLongAMageContinuesASpell)
{
    BattleBase& battle = fight(10615, 30, 200, Durable);
    setAutoFight(battle, 3);
    const Node& bar = *battle.findDeep("atktime")->findDeep("yindao");
    ASSERT_TRUE(until([&] {
        const double percent = dynamic_cast<const LoadingBar&>(*bar.findDeep("bar")).percent();
        // The bar is hidden by its opacity. The limits 0 and 90 make sure that it is caught while
        // it moves, not empty or nearly full.
        return bar.opacity() > 0 && percent > 0 && percent < 90;
    }, 60));
    EXPECT_EQ(labelText(*bar.findDeep("skillname")), battle.mainRole->curSkill->value->name);
}

TEST_F(Controls, ABossLosesItsHealthBarsOneByOne)
{
    // The enemies must survive, because the test needs the first one of the list.
    BattleBase& battle = fight(10115, 12, 400, Durable);
    roleBase& boss = *battle.blueTeamList.front();
    BattleHud& hud = *battle.mainUI;
    // The boss display is set up by hand for an ordinary enemy. The number of bars must be set
    // before the first update, which derives the picture from it.
    hud.resetBossUI();
    hud.setBoss(&boss);
    hud.setBossHpnum(12, 3);
    hud.ShowBossUI();
    struct Case {
        double layers;
        const char *count, *top;
        double fill;
    };
    // Five bars take turns: the layers are rounded up, and the remainder of a division by 5 names
    // the top one. For 12 this is `LoadingBar2`, for 6 `LoadingBar1`. With 3.5 layers, the fourth
    // is half full, so `LoadingBar4` shows 50. The count stays hidden as long as more than 3
    // layers are left.
    for (const Case& testCase : {Case{12, "x??", "LoadingBar2", 100}, {6, "x??", "LoadingBar1", 100},
             {3.5, "x??", "LoadingBar4", 50}, {3, "x3", "LoadingBar3", 100}, {0.25, "x1", "LoadingBar1", 25}}) {
        boss.hp = boss.fullhp * testCase.layers / 12;
        hud.BossHeadUpUpdate(boss);
        EXPECT_EQ(dynamic_cast<Label&>(node(battle, "hpx")).text(), testCase.count) << testCase.layers;
        EXPECT_TRUE(node(battle, testCase.top).visible()) << testCase.layers;
        EXPECT_NEAR(dynamic_cast<LoadingBar&>(node(battle, testCase.top)).percent(), testCase.fill, 0.01)
            << testCase.layers;
    }
    // This is the bar beneath `LoadingBar1`, and beneath the last layer nothing must be left.
    EXPECT_FALSE(node(battle, "LoadingBar0").visible());
    hud.setBossHpnum(5, 5); // the next boss has all its health bars
    // Five full layers give the remainder 0, so `LoadingBar0` is on top and must be visible again
    // after it was hidden.
    boss.hp = boss.fullhp;
    hud.BossHeadUpUpdate(boss);
    EXPECT_TRUE(node(battle, "LoadingBar0").visible());
}

TEST_F(Controls, QuickTimeSkillsShareTheCooldownOfTheirGroup)
{
    BattleBase& battle = fight(0, 40, 200);
    roleBase& role = *battle.mainRole;
    ASSERT_EQ(role.qteSkill.size(), 1u) << "the other skill needs a talent";
    EXPECT_TRUE(visibleNode("qte1"));
    EXPECT_FALSE(visibleNode("qte2"));
    // Puts an ordinary skill and the quick-time skill into one group. The latter has no cooldown
    // of its own below, so the 3 on its button can only come from the group.
    role.skillInfo[0]->value->gcdg = role.qteSkill[0]->value->gcdg;
    role.skillInfo[0]->value->gcd = {{0, 3}};
    role.GCD[role.qteSkill[0]->value->gcdg] = 3;
    role.qteSkill[0]->curCD = 0;
    // The update is requested for the ordinary skill, and must reach the other button of the group
    // too.
    battle.mainUI->skillCoodDown(role, role.skillInfo[0]);
    step();
    const auto* left = firstVisible(&node(battle, "qte1"),
        [](const Node& node) { return dynamic_cast<const Label*>(&node) != nullptr; });
    ASSERT_TRUE(left);
    EXPECT_EQ(dynamic_cast<const Label&>(*left).text(), "3");
    EXPECT_FALSE(visibleNode("drop")) << "the arena has no loot";
    tap("pause");
    EXPECT_TRUE(isTextShown("本次挑战算失败哦～"));
    tap("exit");
    ASSERT_TRUE(until([] { return director().top()->name() == "pvedungeonScene"; }));
    // Leaving the arena counts as a defeat, unlike leaving a stage. The exchange also restores 2,
    // the value that a test of a stage expects.
    EXPECT_EQ(std::exchange(gPvpResult, 2), 1);
}

TEST_F(Controls, ARevivedHeroOfTheArenaStaysCoveredUntilTheNextUltimate)
{
    BattleBase& battle = fight(0, 40, 200);
    const RoleList team = battle.redTeamList;
    ASSERT_GE(team.size(), 2u);
    roleBase& hero = **std::ranges::find_if(team, [&](const auto& role) { return role.get() != battle.mainRole.get(); });
    Node& portrait = node(battle, format("hero_%d", hero.id));
    // Returns -1 if no cover is visible, so that a missing cover is not mistaken for one at 0
    // percent.
    const auto coverPercent = [&portrait] {
        const auto isCover = [](const Node& node) { return dynamic_cast<const ProgressSprite*>(&node) != nullptr; };
        const Node* const cover = firstVisible(&portrait, isCover);
        return cover ? dynamic_cast<const ProgressSprite&>(*cover).percent() : -1;
    };
    hero.deadCheck(true);
    steps(2);
    EXPECT_EQ(coverPercent(), 100);
    battle.reliveAll(*battle.mainRole, 1, 0);
    steps(60);
    EXPECT_FALSE(dynamic_cast<const Sprite&>(*portrait.findDeep("head")).grey());
    // The portrait has its colours back, but the cover must stay complete: the revival alone does
    // not make the ultimate available.
    EXPECT_EQ(coverPercent(), 100);
    // A cooldown of 1 second ends within the 45 steps that follow, and the cover must run down
    // with it.
    hero.coreSkill->curCD = 1;
    battle.mainUI->skillCoodDown(hero, hero.coreSkill);
    steps(45);
    EXPECT_EQ(coverPercent(), 0);
}

} // namespace

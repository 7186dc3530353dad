/*
 * Checks that tutorials held during a fight give control back to the player, and that they come
 * once and at the right time. A test opens a fight with `fight`, starts a script with `run` or by
 * its number, and then taps through it with `follow` or breaks it off with `endPlot`. Progress is
 * shared through globals: `plotEventFunc` holds the running tutorial, `gLocal` remembers which
 * lessons the player has had, and `task_data.tutorialsEnabled` decides whether fights start
 * lessons by themselves.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "init.h"
#include "plotevent/tutorial/battle_lessons.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/trialbattle.h"
#include "scene/eventui/guidemaskui.h"
#include "scene/task/task_data.h"

namespace {

constexpr std::int64_t firstBossStage = 10105;

struct Lessons : GameTest {
    Lessons()
    {
        setUpGame();
        gLocal.readRole(Value::record({{"AccountID", 1}, {"IP", "1"}, {"Port", 1}}), 1);
        // Gives `fight` a scene that it can replace.
        director().replace(make<baseScene>());
        step();
    }

    BattleBase& fight(std::int64_t mainRole, int level, std::int64_t stage = firstBossStage)
    {
        // Ends a tutorial that is still running from an earlier fight of the same test, because
        // that state is global and outlives the scene.
        plotEventFunc.endPlot();
        const TrialBattle trial = TrialBattle::at(stage,
            {.mainRole = mainRole, .level = level, .heroes = "31001,31003"}, {.level = level});
        gPLAYER.setAutoFightState(1);
        gPLAYER.setFasterState(1);
        const Ref<Scene> scene = screens::scene(trial.mode, trial.setUp);
        sceneFun.replaceScene(scene);
        // The local `scene` ends here, and the battle lives on as the current scene. The next call
        // replaces it, so the returned reference must not be used after that.
        return dynamic_cast<BattleBase&>(*scene);
    }
    void run(BattleBase& battle, std::string_view lesson)
    {
        gFun.plotEvent->execPlotScriptByFile("plotevent/tutorial/" + std::string(lesson), {}, &battle);
    }
    // Follows a lesson (a tutorial during a fight) to its end: taps each dialogue and each place that the lesson points
    // at. Returns whether the lesson has ended. The fight must be paused meanwhile.
    bool follow(BattleBase& battle)
    {
        return until([&] {
            const guideMaskUI* const mask = plotEventFunc.getMaskUI();
            // Checked on each pass: if the fight is not paused, there may be neither a place to
            // tap nor a dialogue arrow, because the enemies would go on fighting while the player
            // reads.
            EXPECT_TRUE(battle.pMap->paused() || !((mask && mask->tapTarget()) || visibleNode("arrowNode")));
            // A marked place comes first, because the lesson waits for a tap exactly there. A
            // dialogue accepts a tap elsewhere, so a fixed point is enough for it.
            if (mask && mask->tapTarget())
                tapAt(*mask->tapTarget());
            else if (visibleNode("arrowNode"))
                tapAt({640, 300});
            return !plotEventFunc.isNewBie();
        }, 90);
    }
    void tapAt(Vec2 place)
    {
        // Press and release are in separate steps, so that the game sees the finger down for one
        // step, as with a real tap.
        director().sendPointer(Director::Pointer::Down, place);
        step();
        director().sendPointer(Director::Pointer::Up, place);
        step();
    }
    static bool hasLockedSkills(const BattleBase& battle)
    {
        // A lock is stored as an enormous cooldown. The limit of 1000 separates it from the
        // ordinary cooldowns of skills.
        return std::ranges::any_of(battle.mainRole->skillInfo, [](const SlotRef& slot) { return slot->curCD > 1000; });
    }
    static bool isBlocked(BattleBase& battle)
    {
        // One of these traces is enough to count as blocked: a paused map, fighters ordered to
        // stand, locked skills, a mask, a running tutorial, or portraits shrunk to nothing.
        return battle.pMap->paused() || battle.getState() == GAME_STATE::FORCE_STAND || hasLockedSkills(battle)
            || plotEventFunc.getMaskUI() || plotEventFunc.isNewBie() || battle.findDeep("leftteambg")->scale() == 0;
    }
};

constexpr const char* lessonScripts[] = {"battle_LeaderSkill_1and2", "battle_HeroSkill_1", "battle_StageStart_1_3_3",
    "battle_StageStart_1_2", "battle_StageStart_1_5a", "battle_StageStart_1_6_2", "battle_StageStart_1_5",
    "process_HeroActive", "battle_LeaderSkill_5", "battle_AutoFight", "battle_ClearSkillCD"};

TEST_F(Lessons, NoLessonHoldsTheFightAfterItsEnd)
{
    for (const char* lesson : lessonScripts)
        // Interrupts each lesson (a tutorial during a fight) after `cut` seconds. If `cut` is 0, follows it to its end.
        for (const double cut : {0.0, 1.0, 7.0}) {
            BattleBase& battle = fight(400, 15);
            ASSERT_TRUE(until([&] { return battle.getState() == GAME_STATE::FIGHT; }));
            battle.god = true;
            run(battle, lesson);
            if (cut == 0) {
                EXPECT_TRUE(follow(battle)) << lesson;
            } else {
                steps(static_cast<int>(cut / stepTime));
                plotEventFunc.endPlot();
            }
            // Leaves the interface some steps to tidy up before it is examined.
            steps(15);
            EXPECT_FALSE(isBlocked(battle)) << lesson << " " << cut;
        }
}

// Only the assassin (500) can use the first skills from the start. The two other classes must first finish the tutorial
// that explains these skills.
TEST_F(Lessons, TheFirstSkillsAreLockedUntilTheirLesson)
{
    task_data.tutorialsEnabled = true;
    for (const std::int64_t mainRole : {200, 400, 500}) {
        // The player's data outlives the fight, and the previous class has just had this lesson.
        // Without the reset, the skills of the next class would not be locked.
        gLocal.setRoleParam(0, {"lessons", "battle_LeaderSkill_1and2"});
        BattleBase& battle = fight(mainRole, 4, 10101);
        run(battle, "battle_StartBuff_1_1");
        steps(5);
        EXPECT_EQ(hasLockedSkills(battle), mainRole != 500);
        EXPECT_FALSE(isTextShown("99999")) << "the lock must not be shown as a cooldown";
        // Waits for the first dialogue. The lock must still hold then, and must go only when the
        // lesson has been followed to its end.
        ASSERT_TRUE(until([] { return visibleNode("arrowNode"); }));
        EXPECT_EQ(hasLockedSkills(battle), mainRole != 500);
        EXPECT_TRUE(follow(battle));
        EXPECT_FALSE(hasLockedSkills(battle));
        // The record is not reset here, so the same opening script must now leave the skills free.
        BattleBase& secondFight = fight(mainRole, 4, 10101);
        run(secondFight, "battle_StartBuff_1_1");
        steps(5);
        EXPECT_FALSE(hasLockedSkills(secondFight)) << "the player has already had the lesson";
    }
}

TEST_F(Lessons, PortraitsAreHiddenUntilTheirLesson)
{
    constexpr int startOfThirdStage = 1030;
    task_data.tutorialsEnabled = true;
    BattleBase& battle = fight(400, 30, 10103);
    ASSERT_TRUE(until([&] { return battle.getState() == GAME_STATE::FIGHT; }));
    // In the first round the script hides the portraits, and the lesson brings them back although
    // it is broken off. In the second round the lesson is known, so the same script must leave
    // them visible.
    for (const bool taught : {false, true}) {
        gFun.plotEvent->execPlotScriptByID(startOfThirdStage, {}, &battle);
        steps(15);
        EXPECT_EQ(battle.findDeep("leftteambg")->scale(), taught ? 1 : 0);
        run(battle, "battle_HeroSkill_1");
        steps(30);
        plotEventFunc.endPlot(); // ends the lesson early
        steps(15);
        EXPECT_EQ(battle.findDeep("leftteambg")->scale(), 1);
    }
}

TEST_F(Lessons, EachLessonComesOnceWhenItsSubjectHasJustOpened)
{
    task_data.tutorialsEnabled = true;
    // Opens a fight, returns the name of the lesson that is due in it, and marks this lesson as
    // done. The next call therefore returns the one after it, or an empty name, so the order of
    // the calls below matters.
    const auto due = [this](int level, std::int64_t stage = 10101) {
        BattleBase& battle = fight(400, level, stage);
        task_data.tutorialsEnabled = false; // otherwise, a lesson (a tutorial during the fight) would begin by itself
        until([&] { return battle.getState() == GAME_STATE::FIGHT; });
        task_data.tutorialsEnabled = true;
        const std::string lesson = dueLesson(battle);
        // Cuts off the folders: "a/b" becomes "b". Without a slash, `rfind` returns `npos`, and
        // adding 1 wraps to 0, so the whole text is kept, even an empty one.
        const std::string name = lesson.substr(lesson.rfind('/') + 1);
        gLocal.setRoleParam(1, {"lessons", name});
        return name;
    };
    EXPECT_EQ(due(1), "battle_LeaderSkill_1and2");
    EXPECT_EQ(due(1), "");
    // Two lessons are due at this level. They come one at a time, and the third call finds
    // nothing.
    EXPECT_EQ(due(4), "battle_StageStart_1_2");
    EXPECT_EQ(due(4), "battle_StageStart_1_5a");
    EXPECT_EQ(due(4), "");
    EXPECT_EQ(due(4, 10108), "battle_HeroSkill_1") << "this stage has five enemies at once";
    const int speedLevel = static_cast<int>(rule("battleFaste_un_lv")); // this lesson is also about the second speed
    // Takes the higher of the two levels, so that the test still holds if the rule moves the
    // second speed above level 9.
    EXPECT_EQ(due(std::max(9, speedLevel)), "battle_StageStart_1_5");
    EXPECT_EQ(due(30), "") << "players of this level know their skills";
}

} // namespace

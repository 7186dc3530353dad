/*
 * Plays whole fights in the different modes, from opening the scene to the result page, and checks
 * rules that belong to a mode: waves, shared bosses, saved health, chests and fights between
 * players. `TrialBattle` supplies the set-up, which a test can change before the fight is opened
 * with `fight` or `startAboveScene`. Tests often shorten a fight by setting its state, its clock
 * or a fighter's health. The battle's report ends up in `requests`, and the test plays the server
 * by passing the reply to `isLeftAfter`.
 */
#include "tests/src/battle/battletest.h"
#include "tests/src/visibletext.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "scene/battle/damageranking.h"
#include "scene/battle/missionend.h"
#include "scene/battle/sdtbattle/sdtbattle.h"
#include "scene/battle/spvpbattle/settlement.h"
#include "scene/battle/trialbattle.h"

#include "base/json.h"
#include "rules/commands.h"

namespace {

// Replaces the server, and stores the battle's last request.
struct RequestRecorder : PlotEngine, SimulatedServer {
    // Makes the game hand its requests to `getSimData` instead of the network.
    bool isSim() override { return true; }
    // No request is exempt, so the reports of all modes can be recorded.
    bool isExcludMsg(int) override { return false; }
    // The empty list means that no reply follows. Tests send the reply themselves when they are
    // ready, which lets them examine the state in between.
    std::vector<Value> getSimData(const Value& request) override
    {
        last = request;
        return {};
    }
    // Holds one request, so a test must read it before the game sends another.
    Value last;
};

struct Modes : BattleTest {
    Modes()
    {
        gFun.plotEvent = &requests;
        gFun.simNet = &requests;
    }
    ~Modes() override
    {
        // The scenes must go first, while `gFun` still points at a living recorder. The old
        // pointers are then put back, because `requests` is destroyed with the fixture.
        director().clear();
        gFun.plotEvent = previousRegistry.plotEvent;
        gFun.simNet = previousRegistry.simNet;
    }

    modeBattle& fight(const TrialBattle& trial)
    {
        const auto opened = screens::scene(trial.mode, trial.setUp);
        // Hands the battle to the base fixture, so that `battle()` and the stepping functions work
        // on it.
        begin(Ref<BattleBase>(dynamic_cast<BattleBase*>(opened.get())));
        setAutoFight(battle(), 3);
        return dynamic_cast<modeBattle&>(*opened);
    }
    // Starts the fight above another scene, to which the player returns afterwards.
    modeBattle& startAboveScene(const TrialBattle& trial)
    {
        director().replace(make<baseScene>());
        // Lets the lower scene take its place before the fight is put on top. The depth is then 2
        // during the fight and 1 after it, which is what `isFightLeft` relies on.
        director().step();
        const auto opened = screens::scene(trial.mode, trial.setUp);
        sceneFun.pushScene(opened);
        director().step();
        return dynamic_cast<modeBattle&>(*opened);
    }
    static bool isFightLeft() { return director().depth() == 1; }
    // Delivers a packet as if the server had sent it, gives the game three steps to react, and
    // tells whether the fight has closed. Some tests call it just to deliver the packet and ignore
    // the result.
    bool isLeftAfter(const Value& packet)
    {
        gNet.SendToThis(packet);
        steps(3);
        return isFightLeft();
    }
    static Value json(const char* text) { return readJson(text, "test"); }

    RequestRecorder requests;
    // A copy of the registry from before the constructor's body changes it. Members are
    // initialised first, so it still holds the old pointers.
    Registry previousRegistry = gFun;
};

TEST_F(Modes, AllHaveTheSameResultWithAndWithoutPictures)
{
    const TrialBattle::Party ours{.level = 12, .heroes = "31001,31002,31003,31004"};
    const TrialBattle::Party theirs{.level = 12, .heroes = "31005,31008,31009"};
    for (const std::int64_t place : {10105, 2001, 3001, 1100101, 1, 0}) {
        const auto outcome = [&](bool pictures) {
            battle::pictures = pictures;
            // Both runs start from the same seed. If drawing a picture took a number from
            // `battle::random`, all later draws would shift and the results would differ.
            battle::random.reseed(5);
            modeBattle& battle = fight(TrialBattle::at(place, ours, theirs));
            std::string result = until([&] { return battle.battleResult != 0; }, 200) ? "" : "no end, ";
            // Damage and healing of each fighter go into the text, not just the winner, so a small
            // difference shows up even if the same side wins.
            for (const auto& [fighter, numbers] : battle.statistics)
                result += format("%d %d: %.3f %.3f, ", fighter.first, fighter.second, numbers.effectDamage,
                    numbers.effectCure);
            return result + format("%d", battle.battleResult);
        };
        const std::string withoutPictures = outcome(false);
        // Two fights that both run out of time could also produce equal texts, so the first must
        // really have ended.
        EXPECT_EQ(withoutPictures.find("no end"), std::string::npos) << place;
        EXPECT_EQ(outcome(true), withoutPictures) << place;
    }
}

TEST_F(Modes, TheDamageInDuelsRisesAfterHalfAMinute)
{
    constexpr int rising = 902; // the buff that raises the damage
    const modeBattle& battle = fight(TrialBattle::at(0, {.heroes = "31001"}, {.heroes = "31002"}));
    ASSERT_TRUE(until([&] {
        for (const auto* team : {&battle.redTeamList, &battle.blueTeamList})
            for (const auto& role : *team)
                role->hp = role->fullhp; // so that nobody wins before
        return std::ranges::any_of(battle.redTeamList.front()->buffList,
            [](const auto& buff) { return buff->id == rising; });
    }));
    // The clock has run for about 27 seconds by then. With the few seconds before it starts, that
    // makes the half minute.
    EXPECT_NEAR(battle.battleTime, 93, 2) << "the clock starts at 120, a few seconds after the scene has opened";
}

TEST_F(Modes, AGiantBossDoesNotHideTheHeroes)
{
    modeBattle& battle = fight(TrialBattle::at(1, {.level = 50, .heroes = "31001,31006,31003"}, {}));
    ASSERT_TRUE(until([&] { return battle.state == GAME_STATE::FIGHT && battle.mainUI->boss(); }));
    steps(300);
    const roleBase& boss = *battle.mainUI->boss();
    ASSERT_FALSE(boss.dead());
    // Makes the next check meaningful: with an empty box, a hero would merely have to stand left
    // of the boss's centre.
    ASSERT_GT(boss.getBoundBox().width, 100);
    // The heroes must keep one and a half widths away from the boss's centre. For a boss at 1000
    // that is 200 wide, they must be left of 700.
    for (const auto& role : battle.redTeamList)
        EXPECT_LT(role->getWorldPosOfBone("root").x, boss.x() - 1.5 * boss.getBoundBox().width) << role->id;
}

TEST_F(Modes, HeroesWithManySummonedUnitsStayInsideAFixedView)
{
    const modeBattle& battle = fight(TrialBattle::at(2,
        {.mainRole = 500, .level = 30, .heroes = "31007,31010,31014,31015", .grown = true}, {.level = 20}));
    // The position is checked throughout the fight, not just at its end. The loop stops at the
    // first failure, which avoids the same message for all later steps. The fight need not be over
    // within the time, so the result of `until` is not used.
    until([&] {
        for (const auto& role : battle.redTeamList)
            EXPECT_GT(role->x() + role->targetFigureOffset, battle.pMap->getCameraPos().left) << role->id;
        return HasFailure() || battle.battleResult != 0;
    }, 60);
}

TEST_F(Modes, SummonedUnitsStandBehindTheMainRoleAndDoNotCountAsFallenHeroes)
{
    modeBattle& battle = fight(TrialBattle::at(1100102,
        {.level = 60, .heroes = "31014,31001,31002", .grown = true}, {}));
    const auto isSummoned = [](const auto& role) { return role->isSummon(); };
    const auto haveAllAppeared = [&] {
        // Waits for more than two summoned units as well as the boss, so that the check of their
        // places has something to examine.
        return std::ranges::count_if(battle.redTeamList, isSummoned) > 2 && battle.mainUI->boss();
    };
    ASSERT_TRUE(until(haveAllAppeared, 90));
    steps(60);
    // The party faces right, so "behind" means a smaller x. Fighters that were not summoned pass
    // without a comparison.
    for (const auto& role : battle.redTeamList)
        EXPECT_TRUE(!isSummoned(role)
            || role->x() + role->targetFigureOffset < battle.mainRole->x() + battle.mainRole->targetFigureOffset)
            << role->id;
    // A copy, because the death of the hero changes the battle's own list.
    const RoleList team = battle.redTeamList;
    (*std::ranges::find(team, 31001, [](const auto& role) { return role->id; }))->deadCheck(true);
    battle.killAllBlueTeam();
    battle.checkGameResult();
    ASSERT_TRUE(until([&] { return battle.battleResult == BATTLE_RESULT::VICTORY; }));
    EXPECT_EQ(requests.last["deathCount"].integer(), 1) << "only the hero counts, not the summoned units";
}

TEST_F(Modes, ATapEndsTheCelebrationUnlessChestsAreLeft)
{
    const TrialBattle trial = TrialBattle::at(10113, {.level = 30}, {});
    trial.setUp.set("taskType", 1);
    trial.setUp.set("taskId", 171); // collect three items, which are in three chests
    modeBattle& stage = fight(trial);
    ASSERT_TRUE(until([&] { return stage.state == GAME_STATE::WAIT_CHEER; }, 200));
    steps(60); // waits until all fallen enemies lie still
    stage.touchGround();
    EXPECT_EQ(stage.battleResult, 0) << "three chests are still closed";
    // The chests can be anywhere in the view, so all of it is tapped.
    const BattleMap::Window view = stage.pMap->getCameraPos();
    // Taps in a grid of 20 units. The condition is tested before each column, so the search ends
    // soon after the last chest has been opened.
    for (double x = view.left; stage.pMap->hasClosedChests() && x < view.right; x += 20)
        for (double y = 200; y < 520; y += 20)
            stage.touchRole(stage.pMap->layout->toScreen({x, y}));
    ASSERT_FALSE(stage.pMap->hasClosedChests());
    // The same tap that was ignored before must now end the fight.
    stage.touchGround();
    EXPECT_EQ(stage.battleResult, BATTLE_RESULT::VICTORY);
    EXPECT_EQ(requests.last["collectItems"][0]["count"].integer(), 3)
        << "items count although the battle has ended before they came out of their chests";
}

TEST_F(Modes, RewardsAreListedByTheirSource)
{
    const Value setUp = json(R"({"dropList": [{"dropList": [{"id": 48, "count": 10}]},
        {"dropList": [{"id": 48, "count": 5}, {"id": 1001, "count": 1}]}]})");
    const Value reply = json(R"({"dropPropList": [{"id": 48, "count": 3}]})");
    // Item 48 occurs twice in the planned drops, and 10 and 5 are joined to 15. The 3 from the
    // server's reply and the 7 from the last argument come from other sources, so they remain
    // separate entries.
    EXPECT_EQ(awardProps(setUp, reply, 7),
        json(R"([{"id": 48, "num": 15}, {"id": 1001, "num": 1}, {"id": 48, "num": 3}, {"id": 48, "num": 7}])"));
}

// --- waves ---

TEST_F(Modes, EnemiesSleepUntilThePartyComesNear)
{
    auto& stage = dynamic_cast<waveBattle&>(fight(TrialBattle::at(10205, {.level = 20}, {})));
    // Counts the enemies that have appeared but do not act yet.
    const auto asleep = [&] {
        return std::ranges::count(stage.blueTeamList, static_cast<int>(SOILDER_STATE::STATE_SLEEP),
            [](const auto& role) { return role->getState(); });
    };
    ASSERT_TRUE(until([&] { return stage.state == GAME_STATE::FIGHT; }));
    EXPECT_EQ(asleep(), 0);
    // The size of the first wave, which stays awake. The difference to the later size is the
    // number of new enemies.
    const auto first = std::ssize(stage.blueTeamList);
    // The place from which the distances of the second wave are measured. At 1000 before it, the
    // enemies appear asleep, and at 500 before it, they wake.
    const double line = stage.pMap->getLeftPosbyWave(2) + stage.findRefreshPosLeft(2);
    stage.redTeamList[0]->setX(line - 1000);
    // The checks are called directly, without steps in between, so that no fighter moves and
    // changes the distance.
    ASSERT_TRUE(stage.checkRefreshNextWave());
    EXPECT_FALSE(stage.checkActiveNextWave());
    EXPECT_EQ(asleep(), std::ssize(stage.blueTeamList) - first);
    stage.redTeamList[0]->setX(line - 500);
    EXPECT_TRUE(stage.checkActiveNextWave());
    EXPECT_EQ(asleep(), 0);
}

TEST_F(Modes, TheFirstBlowComesSoon)
{
    for (const std::int64_t place : {10101, 10104, 10208, 11003}) {
        // In the first of these stages the main role fights alone, in the others with two heroes.
        // The delay before the first blow must be short in both cases.
        modeBattle& stage = fight(TrialBattle::at(place, {.level = 10, .heroes = place == 10101 ? "" : "31001,31002"}, {}));
        steps(5);
        EXPECT_FALSE(stage.blueTeamList.empty()) << "enemies must be there from the start";
        const RoleList first = stage.blueTeamList; // a copy, because enemies that die are removed from `blueTeamList`
        const auto isHurt = [](const auto& enemy) { return enemy->hp < enemy->fullhp; };
        EXPECT_TRUE(until([&] { return std::ranges::any_of(first, isHurt); }, 6)) << place;
    }
}

TEST_F(Modes, AWaveThatIsDefeatedBeforeItWakesIsWon)
{
    for (const bool last : {false, true}) {
        auto& stage = dynamic_cast<waveBattle&>(fight(TrialBattle::at(10205, {.level = 20, .grown = true}, {})));
        ASSERT_TRUE(until([&] { return stage.state == GAME_STATE::FIGHT; }));
        // Shortens the list to two waves, which makes the second one the last.
        if (last)
            stage.wavelist = Value::list({stage.wavelist[0], stage.wavelist[1]});
        // Places the player's first fighter so near to the second wave that its enemies appear.
        stage.redTeamList[0]->setX(stage.pMap->getLeftPosbyWave(2) - 400);
        ASSERT_TRUE(stage.checkRefreshNextWave());
        stage.battleTime = 1; // each wave has its own time, so this does not matter for the next
        stage.killAllBlueTeam();
        stage.checkGameResult();
        // Winning before the enemies wake must lead to the end of the fight after the last wave,
        // and otherwise to the next wave. Both ways finish in victory, as the next check shows.
        EXPECT_EQ(stage.state == GAME_STATE::WIN, last); // after the last wave, the party must not walk on
        EXPECT_TRUE(until([&] { return stage.battleResult == BATTLE_RESULT::VICTORY; }, 60));
    }
}

TEST_F(Modes, HeroesTakeTheirStateIntoTheNextWave)
{
    replaceTable("cflist", "{}");
    // The two buffs differ in `disengaging`: the first is removed when a wave ends, the second is
    // carried over. The small table also keeps other buffs from interfering.
    replaceTable("buff", R"({"1": {"id": 1, "layers": 1, "disengaging": 1}, "2": {"id": 2, "layers": 1}})");
    for (const std::int64_t place : {10205, 3030}) {
        SCOPED_TRACE(place);
        modeBattle& battle = fight(TrialBattle::at(place, {.level = 20, .heroes = "31001,31003"}, {}));
        ASSERT_TRUE(until([&] { return battle.state == GAME_STATE::FIGHT; }));
        const auto hero = [&](std::int64_t id) {
            return *std::ranges::find(battle.redTeamList, id, [](const auto& role) { return role->id; });
        };
        // These references keep both heroes alive outside the battle. The fallen one leaves the
        // team, but the test must later recognise the very same fighter.
        const Ref<roleBase> wounded = hero(31001), fallen = hero(31003);
        fallen->deadCheck(true);
        wounded->setHPPercent(40);
        wounded->setAnger(55);
        // A cooldown this long cannot run out unnoticed. The narrow tolerance below shows that it
        // does not advance between the waves either.
        wounded->skillInfo[0]->curCD = 600;
        wounded->addBuff(1, -1);
        wounded->addBuff(2, 5);
        // Goes through a copy, because each death removes an enemy from the battle's list.
        // Fighters that cannot be targeted are left standing, and must not prevent the wave from
        // being won.
        for (const RoleList enemies = battle.blueTeamList; const auto& enemy : enemies)
            if (!enemy->nottarget)
                enemy->deadCheck(true);
        battle.checkGameResult();
        ASSERT_TRUE(until([&] { return battle.wave == 2 && battle.state == GAME_STATE::FIGHT; }));
        EXPECT_DOUBLE_EQ(wounded->getHPPercent(), 0.4);
        EXPECT_DOUBLE_EQ(wounded->anger, 55);
        EXPECT_NEAR(wounded->skillInfo[0]->curCD, 600, 0.1);
        EXPECT_FALSE(wounded->checkBuffIdExist(1)) << "this buff ends after each wave";
        ASSERT_TRUE(wounded->checkBuffIdExist(2));
        EXPECT_NEAR(wounded->checkBuffIdExist(2)->time, 5, 0.1) << "no time passes for buffs between the waves";
        // A hero who fell in the first wave must still be available for revival in the second,
        // with half of his health.
        battle.reliveAll(*wounded, 0.5, 0);
        EXPECT_TRUE(std::ranges::find(battle.redTeamList, fallen) != battle.redTeamList.end());
        EXPECT_DOUBLE_EQ(fallen->getHPPercent(), 0.5);
    }
}

TEST_F(Modes, ADreamWithPlannedEnemiesIsWonWhenTheyHaveFallen)
{
    const TrialBattle trial = TrialBattle::at(1001, {.level = 20}, {});
    // The enemies come from `dropList` here: two entries with a `monsterId` make a team of two.
    trial.setUp.set("missionId", 0);
    trial.setUp.set("dropList", json(R"([{"monsterId": 31001}, {"monsterId": 31002}])"));
    modeBattle& dream = fight(trial);
    ASSERT_EQ(dream.blueTeamList.size(), 2u);
    ASSERT_TRUE(until([&] { return dream.state == GAME_STATE::FIGHT; }));
    dream.killAllBlueTeam();
    dream.checkGameResult();
    EXPECT_TRUE(until([&] { return dream.battleResult == BATTLE_RESULT::VICTORY; }, 60));
}

TEST_F(Modes, EncountersContinueWhereTheyWereLeft)
{
    const TrialBattle trial = TrialBattle::at(400001, {.level = 1, .heroes = ""}, {});
    // Under this key the health that is left is stored, and found again by the second fight.
    trial.setUp.set("eventUid", "77");
    modeBattle* battle = &fight(trial);
    ASSERT_TRUE(until([&] { return battle->state == GAME_STATE::FIGHT; }));
    // The copy keeps the first fight's enemies alive after the second fight has replaced it. Their
    // `index` and `fullhp` are still needed then.
    const RoleList enemies = battle->blueTeamList;
    ASSERT_GE(enemies.size(), 2u);
    double totalHealth = 0;
    for (const auto& enemy : enemies)
        totalHealth += enemy->fullhp;
    // One enemy falls and another keeps half of its health, so both kinds of saved state are
    // tested. The fallen one must have no entry of its own.
    enemies[0]->hp = 0;
    enemies[0]->deadCheck();
    enemies[1]->hp = enemies[1]->fullhp / 2;
    dynamic_cast<sdtBattle&>(*battle).saveQiYuHP();
    const auto savedHealth = [] { return gLocal.getRoleParam({"qiyuhpLeft"})["77"]; };
    EXPECT_FALSE(savedHealth().has(std::to_string(enemies[0]->index)));

    // Opened from the same set-up, so the difference in the enemies can only come from what was
    // saved.
    battle = &fight(trial);
    ASSERT_TRUE(until([&] { return battle->state == GAME_STATE::FIGHT; }));
    EXPECT_EQ(battle->blueTeamList.size(), enemies.size() - 1);
    for (const auto& enemy : RoleList(battle->blueTeamList))
        if (enemy->index != enemies[1]->index) {
            enemy->hp = 0;
            enemy->deadCheck();
        }
    ASSERT_EQ(battle->blueTeamList.size(), 1u);
    EXPECT_NEAR(battle->blueTeamList[0]->getHPPercent(), 0.5, 0.01);
    // Sets exactly half again, because the enemy may have been hit since the fight began and the
    // percentage below is compared exactly.
    battle->blueTeamList[0]->hp = battle->blueTeamList[0]->fullhp / 2;
    dynamic_cast<sdtBattle&>(*battle).saveQiYuHP();
    // The two entries are the enemy that is left and "percent".
    EXPECT_EQ(savedHealth().size(), 2u) << "enemies that have fallen in the second fight must not come back";
    // With three enemies of 1000 health and one of them at 500, this gives 500 / 3000, rounded
    // down to 16. Counting just the enemies of the second fight would give 25.
    EXPECT_EQ(savedHealth()["percent"].number(), std::floor(enemies[1]->fullhp / 2 / totalHealth * 100))
        << "the percentage must count all enemies of the first fight";
}

TEST_F(Modes, ATempleFloorThatTheServerRefusesShowsNoRewards)
{
    const TrialBattle trial = TrialBattle::at(201001, {}, {});
    trial.setUp.set("dragonTemple", true);
    modeBattle& battle = startAboveScene(trial);
    // Goes straight to the celebration, which leads to the report without a real fight.
    battle.setState(GAME_STATE::CHEER);
    ASSERT_TRUE(until([&] { return battle.battleResult != 0; }));
    EXPECT_EQ(requests.last["win"].integer(), 1);
    // A `result` other than 0 is a refusal. The fight must stay open, but without the panel that
    // shows the chests.
    EXPECT_FALSE(isLeftAfter(Value::record({{"cmd", CLI_LMSD_END}, {"result", 1}})));
    EXPECT_FALSE(battle.findDeep("Panel_Chest"));
    EXPECT_TRUE(battle.findDeep("Button_Update")) << "a way out must be shown";
}

TEST_F(Modes, EveryAcceptedReportOpensItsResult)
{
    // Pairs each place with the set-up field that turns it into a special mode, if there is one,
    // and with the command that answers its report.
    const struct {
        std::int64_t place;
        const char* kind;
        int answer;
    } cases[] = {{10105, "", CLI_MISSION_END}, {1001, "", CLI_MISSION_END}, {3001, "", CLI_MISSION_END},
        {201001, "dragonTemple", CLI_LMSD_END}, {400001, "eventUid", CLI_QIYU_ZHANDOU}};
    for (const auto& [place, kind, answer] : cases)
        for (const bool won : {true, false}) {
            const TrialBattle trial = TrialBattle::at(place, {.level = 20, .heroes = "31001"}, {});
            if (*kind)
                trial.setUp.set(kind, true);
            modeBattle& battle = startAboveScene(trial);
            battle.setState(won ? GAME_STATE::CHEER : GAME_STATE::LOSE);
            ASSERT_TRUE(until([&] { return battle.battleResult != 0; }, 10)) << place;
            // One reply serves all modes: it carries the stars as well as `die`, and a mode reads
            // what it needs.
            const Value reply = Value::record({{"cmd", answer}, {"result", 0}, {"Star", 3}, {"die", won ? 1 : 0}});
            ASSERT_FALSE(isLeftAfter(reply)) << place;
            // Victory and defeat have different pages, so finding the right panel also shows that
            // the reply was not taken for the opposite result.
            EXPECT_TRUE(battle.findDeep(won ? "Panel_Chest" : "PanelBase")) << place << (won ? " won" : " lost");
        }
}

TEST_F(Modes, AChestThatTheServerHasRefusedCanBeBoughtAgain)
{
    modeBattle& battle = startAboveScene(TrialBattle::at(10101, {.level = 20, .heroes = "31001"}, {}));
    gROLEDATA["RoleData"].set("KeJin", 1000);
    battle.setState(GAME_STATE::CHEER);
    ASSERT_TRUE(until([&] { return battle.battleResult != 0; }, 10));
    // Called to deliver the reply. The order of the four items matters, because the chests give
    // them out in this order, whichever chest is tapped.
    isLeftAfter(Value::record({{"cmd", CLI_MISSION_END}, {"result", 0}, {"Star", 1},
        {"baoXiang", json(R"([{"id": 48, "count": 5}, {"id": 53, "count": 1}, {"id": 101, "count": 2}, {"id": 49, "count": 3}])")}}));
    // Taps through the pages before the chests. The condition holds when neither page can be
    // tapped any more and the countdown is visible.
    ASSERT_TRUE(until([] {
        return !tapOn("Button_Settlement") && !tapOn("Panel_Settlement") && visibleNode("Text_Countdown");
    }));
    steps(30); // waits until the chests have stopped moving
    tapOn("BoxItem3"); // the first chest is free
    // Tries to buy a chest, answers with `result`, and returns the item that the game asked for.
    // The last request is cleared first, so a tap that sends nothing gives 0.
    const auto buy = [&](const char* box, int result) {
        requests.last = {};
        tapOn(box);
        steps(2);
        tapOn("Button_Sure");
        steps(2);
        const auto requested = requests.last["id"].id();
        isLeftAfter(Value::record({{"cmd", CLI_MISSION_BAOXIANG}, {"result", result}}));
        return requested;
    };
    // The free chest has used up the first item, so the second, 53, is due. The server refuses it,
    // and it stays due for the next chest.
    EXPECT_EQ(buy("BoxItem1", 1), 53);
    EXPECT_EQ(buy("BoxItem2", 0), 53) << "the same item must be requested again, because it was not sold";
    EXPECT_EQ(buy("BoxItem2", 0), 0) << "this chest is already open";
    // Now that 53 is sold, the chest that was refused before gets the third item, 101.
    EXPECT_EQ(buy("BoxItem1", 0), 101);
    dynamic_cast<settlementVictoryUI&>(*visibleNode("Panel_Chest")->parent()->parent()).sendMissionBaoXiangMessage();
    steps(2);
    // Three chests have been opened: the free one and two bought ones. The refused attempt must
    // not add a fourth.
    EXPECT_EQ(requests.last["lingQu"], Value::list({1, 2, 3}));
}

TEST_F(Modes, ItemsInClosedChestsAreNotCountedYet)
{
    modeBattle& battle = startAboveScene(TrialBattle::at(10101, {.level = 20, .heroes = "31001"}, {}));
    // This amount already includes the reward, so the page must subtract what is still in closed
    // chests.
    gROLEDATA["RoleData"].set("FenChen", 500);
    battle.showResult("settlementVictoryUI", json(R"({"missionId": 10115, "StarNum": 2,
        "boxItems": [{"id": 17, "num": 300}, {"id": 17, "num": 1}, {"id": 17, "num": 2}, {"id": 17, "num": 3}]})"));
    ASSERT_TRUE(until([] {
        return !tapOn("Button_Settlement") && !tapOn("Panel_Settlement") && visibleNode("Text_Countdown");
    }));
    // Two stars give two chests, with 300 and 1 of the item. While both are closed, 500 - 301 =
    // 199 is shown. The other two entries have not been won and are not subtracted.
    EXPECT_EQ(labelText(*visibleNode("Text_FenChen")), "199");
    steps(30); // waits until the chests have stopped moving
    tapOn("BoxItem2");
    steps(60);
    // The opened chest has given the first reward, 300. One is still hidden in the other chest, so
    // 499 is shown.
    EXPECT_EQ(labelText(*visibleNode("Text_FenChen")), "499");
}

TEST_F(Modes, TheSimpleVictoryPageClosesByItselfAndGivesNothingForAnExample)
{
    for (const bool isExample : {true, false}) {
        modeBattle& battle = startAboveScene(TrialBattle::at(10101, {.level = 20, .heroes = "31001"}, {}));
        // The player's data is global and changes in the first round or before, so the gain is
        // measured as a difference.
        const double knownBefore = gROLEDATA["RoleData"]["Exp"].number();
        const Value record = json(
            R"({"missionId": 4, "StarNum": 1, "mainRoleAddExp": 70, "boxItems": [{"id": 48, "num": 5}, {"id": 53, "num": 1}]})");
        // An empty record makes the page show an example, which must not change the player's data.
        const auto victory = make<spvp::settlementVictoryUI>(&battle, isExample ? Value() : record);
        battle.add(victory, 500);
        victory->setVisible(true);
        ASSERT_TRUE(until([] {
            return !tapOn("Button_Settlement") && !tapOn("Panel_Settlement") && !tapOn("Panel_Prompt")
                && visibleNode("Text_Countdown");
        }));
        EXPECT_EQ(gROLEDATA["RoleData"]["Exp"].number() - knownBefore, isExample ? 0 : 70);
        EXPECT_TRUE(until([] { return isFightLeft(); }, 16)) << "the page must close although no chest is chosen";
    }
}

// --- bosses that many players fight together ---

TEST_F(Modes, ASharedBossEndsWithADamageRankingAndRewards)
{
    modeBattle& battle = startAboveScene(TrialBattle::at(1100101, {.level = 20, .heroes = "31001,31002"}, {}));
    // The three fighters together make 120.5. The shares expected below follow from this: 90 /
    // 120.5 is 74.69%, and 30.5 / 120.5 is 25.31%. The zero tests a fighter who has done nothing.
    const double damage[] = {0, 30.5, 90};
    std::size_t next = 0;
    for (auto& [fighterKey, numbers] : battle.statistics)
        if (numbers.team == SOILDER_TEAM::RED_TEAM)
            numbers.effectDamage = damage[next++];
    ASSERT_EQ(next, 3u);
    battle.setState(GAME_STATE::LOSE);
    ASSERT_TRUE(until([&] { return battle.battleResult != 0; }, 10));
    const Value props = json(R"([{"id": 48, "count": 305}, {"id": 53, "count": 1}, {"id": 48, "count": 72}])");
    ASSERT_FALSE(isLeftAfter(Value::record({{"cmd", CLI_GONGHUI_MISSION_END}, {"result", 0}, {"props", props}})));
    tapOn("ok");
    steps(20);
    // The last text is the joined reward: 305 and 72 of item 48 make 377. With item 53, that
    // leaves two entries, so there must be an "o2" but no "o3".
    for (const char* text : {"(74.69%)", "(25.31%)", "(0.00%)", "120.5", "377"})
        EXPECT_TRUE(isTextShown(text)) << text;
    EXPECT_TRUE(visibleNode("o2"));
    EXPECT_FALSE(visibleNode("o3"));
    tapOn("back");
    steps(3);
    EXPECT_TRUE(isFightLeft());
}

TEST_F(Modes, OnlyPlayersWhoHaveHurtASharedBossArePromisedALetterWithRewards)
{
    const char* const promise = "散场以后，奖励随信寄到";
    for (const double damage : {0, 90}) {
        modeBattle& battle = startAboveScene(TrialBattle::at(1, {.level = 20, .heroes = "31001"}, {}));
        // All fighters of the party get the same value, so that with 0 the player has done no
        // damage at all.
        for (auto& [fighterKey, numbers] : battle.statistics)
            if (numbers.team == SOILDER_TEAM::RED_TEAM)
                numbers.effectDamage = damage;
        battle.setState(GAME_STATE::LOSE);
        ASSERT_TRUE(until([&] { return battle.battleResult != 0; }, 10));
        ASSERT_FALSE(isLeftAfter(Value::record({{"cmd", CLI_WORLDBOSS_END}, {"result", 0}})));
        tapOn("ok");
        steps(20);
        EXPECT_EQ(isTextShown(promise), damage > 0) << damage;
        // Leaves the fight through the page, so that the next round starts without it.
        tapOn("back");
        steps(3);
    }
}

TEST_F(Modes, TheRankingOfASharedBossMatchesTheReportedDamage)
{
    for (const std::int64_t place : {1100101, 1}) {
        modeBattle& battle = fight(TrialBattle::at(place,
            {.level = 40, .heroes = "31001,31002,31003,31004", .grown = true}, {.level = 1}));
        const auto isHurtBoss = [&](const auto& enemy) {
            // Enemies that do not count in the ranking are ignored. The boss must have lost more
            // than one percent, so that there is a real amount to compare.
            return battle.countsInRanking(*enemy) && enemy->getHPPercent() < 0.99;
        };
        ASSERT_TRUE(until([&] { return std::ranges::any_of(battle.blueTeamList, isHurtBoss); }, 300)) << place;
        battle.battleTime = 1;
        ASSERT_TRUE(until([&] { return battle.battleResult != 0; }, 10));
        // Compares a ratio, because the amounts can be large: a report of 100000 may differ by
        // 100. The ranking and the report are computed separately, and players would notice a
        // contradiction.
        EXPECT_NEAR(totalDamage(damageRanking(battle)) / requests.last["ShangHai"].number(), 1, 0.001) << place;
    }
}

TEST_F(Modes, LeavingAFightShowsWhatItCosts)
{
    struct Case {
        std::int64_t place;
        const char *field, *question;
    };
    // The first three cases use the same stage, so the question must depend on the field in the
    // set-up. The last one has no field, and its question follows from the place.
    for (const Case& testCase :
        {Case{10101, "", "战斗还没有结束，要离开吗？"}, {10101, "dragonTemple", "离开算挑战失败，会少一次挑战次数哦～"},
            {10101, "eventUid", "离开的话，副本次数不退，伤害也不算哦～"}, {1, "", "离开的话，这场的伤害不算哦～"}}) {
        const TrialBattle trial = TrialBattle::at(testCase.place, {}, {});
        if (*testCase.field)
            trial.setUp.set(testCase.field, true);
        startAboveScene(trial).showPauseDialog();
        EXPECT_TRUE(isTextShown(testCase.question)) << testCase.question;
    }
}

TEST_F(Modes, AWorldBossBeginsWithTheHealthThatIsLeft)
{
    const TrialBattle trial = TrialBattle::at(1, {.heroes = "31001"}, {});
    const double full = trial.setUp["hp"].number();
    // `hp` is the health left over from other fights. It must lower the boss's current health but
    // not its full health, or the bar would look untouched.
    trial.setUp.set("hp", full * 0.6);
    trial.setUp.set("flag", 9);
    modeBattle& battle = startAboveScene(trial);
    steps(5);
    roleBase& boss = *battle.blueTeamList.at(0);
    EXPECT_EQ(boss.fullhp, full);
    EXPECT_EQ(boss.hp, full * 0.6);
    ASSERT_TRUE(until([&] { return battle.state == GAME_STATE::FIGHT; }));
    // From 60% to 25%, at least 35% of the full health is this fight's damage. The heroes may
    // still hit during the last second, so the remaining health is compared with "at most".
    boss.hp = full * 0.25;
    battle.battleTime = 1; // a second left
    ASSERT_TRUE(until([&] { return battle.battleResult == BATTLE_RESULT::FAILURE; }));
    EXPECT_LE(requests.last["Hp"].number(), full * 0.25);
    // The damage counts from the health at the start of this fight. Measured from the full health,
    // it would include what others have done.
    EXPECT_EQ(requests.last["ShangHai"].number(), full * 0.6 - requests.last["Hp"].number());
    // The flag from the set-up must come back unchanged in the report.
    EXPECT_EQ(requests.last["Flag"].integer(), 9);
    // Even if the server refuses the report, the player must not be thrown out of the fight.
    EXPECT_FALSE(isLeftAfter(Value::record({{"cmd", CLI_WORLDBOSS_END}, {"result", 8}})));
    EXPECT_FALSE(isLeftAfter(Value::record({{"cmd", CLI_WORLDBOSS_DIE}})))
        << "the boss's death must change nothing after the fight's own report";
}

TEST_F(Modes, StrengthBoughtAgainstAWorldBossIncreasesTheDamage)
{
    double damage[2] = {};
    for (const int bought : {0, 200}) {
        const TrialBattle trial = TrialBattle::at(1, {.level = 40, .heroes = "31003,31004", .grown = true}, {});
        gROLEDATA.set("DataBuff", json(R"({"WorldBoss": {"data": {"1": {}}}})"));
        // A bonus of 200 percent is added to the normal damage, so the boss should lose about
        // three times as much.
        gROLEDATA["DataBuff"]["WorldBoss"]["data"]["1"].set("BuyShangHaiRate", bought);
        modeBattle& battle = fight(trial);
        const double full = battle.blueTeamList.at(0)->hp;
        // Fights for 40 seconds at thirty steps each, which is long enough to even out much of the
        // chance in single hits.
        for (int seconds = 40; seconds > 0; --seconds)
            steps(30);
        // The index is 0 without the bonus and 1 with it.
        damage[bought > 0] = full - battle.blueTeamList.at(0)->hp;
    }
    // Also protects the division in the next check.
    EXPECT_GT(damage[0], 0);
    EXPECT_NEAR(damage[1] / damage[0], 3, 0.6);
}

TEST_F(Modes, WhenOthersDefeatTheBossTheFightEndsWithItsReport)
{
    // Stands in for the guild's screen. It has the name under which the game knows that screen,
    // and it remembers the last event it receives.
    struct GuildScreen : baseScene {
        GuildScreen() { setName("unionScene"); }
        void dispatchEvent(std::string_view name, const Value&) override { lastEvent = name; }
        std::string lastEvent;
    };
    startAboveScene(TrialBattle::at(1100101, {.heroes = "31001"}, {}));
    steps(30);
    // The news that the boss has been defeated must make the fight send its own report first,
    // instead of closing at once.
    EXPECT_FALSE(isLeftAfter(Value::record({{"cmd", CLI_GONGHUI_MISSION_OVER}})));
    EXPECT_EQ(requests.last["cmd"].integer(), CLI_GONGHUI_MISSION_END);
    const Ref<GuildScreen> guild = make<GuildScreen>();
    // The event must reach the guild's screen when it appears after the fight, although the news
    // came earlier.
    director().replace(guild);
    steps(3);
    EXPECT_EQ(guild->lastEvent, "unionBossDie");

    modeBattle& battle = startAboveScene(TrialBattle::at(1, {.heroes = "31001"}, {}));
    ASSERT_TRUE(until([&] { return battle.state == GAME_STATE::FIGHT; }));
    roleBase& boss = *battle.blueTeamList.at(0);
    // Gives the player some damage of his own, which must appear in the report. The heroes may add
    // more before it is sent, hence "at least" below.
    boss.hp -= 5000;
    EXPECT_FALSE(isLeftAfter(Value::record({{"cmd", CLI_WORLDBOSS_DIE}}))) << "the player's damage must be shown first";
    EXPECT_EQ(requests.last["cmd"].integer(), CLI_WORLDBOSS_END);
    EXPECT_GE(requests.last["ShangHai"].number(), 5000);
}

// --- fights against other players ---

TEST_F(Modes, OpponentsWithoutARowOrAPlaceAreLeftOut)
{
    const TrialBattle trial = TrialBattle::at(0, {.heroes = "31001"},
        {.heroes = "31002,999999,31003,31004,31005,31006,31008"});
    modeBattle& battle = startAboveScene(trial);
    // Of the seven heroes, 999999 has no row. The main role and the first four of the other six
    // fill the five places, so 31006 and 31008 are left out.
    EXPECT_EQ(battle.blueTeamList.size(), 5u);
    // A value different from the expected result, so that the check below cannot pass by accident.
    // The variable is global, which is why it is set back at the end.
    gPvpResult = 2;
    ASSERT_TRUE(until([&] { return battle.state == GAME_STATE::FIGHT; }, 30));
    EXPECT_NEAR(battle.battleTime, 120, 1);
    battle.battleTime = 1;
    // This mode closes without a reply from the server. The battle must not be used after this
    // line.
    ASSERT_TRUE(until(isFightLeft, 10));
    EXPECT_EQ(gPvpResult, 1) << "a fight that runs out of time is lost";
    gPvpResult = 2;
}

TEST_F(Modes, OldGodsStrengthenOnlyTheirOwnPlayersHeroes)
{
    // Opens a fight between two equal parties and returns the full health of hero 31001 on both
    // sides, the player's own first.
    const auto healthOfBothSides = [this](const char* ownGods, const char* theirGods) {
        const TrialBattle trial = TrialBattle::at(0, {.heroes = "31001"}, {.heroes = "31001"});
        // The player's gods are in the global role data, those of the opponent in the set-up.
        // Confusing the two sources would strengthen the wrong side.
        gROLEDATA["RoleData"].set("GuShen", json(ownGods));
        trial.setUp["blueData"].set("GuShen", json(theirGods));
        const modeBattle& battle = startAboveScene(trial);
        // Searched by its number, because the main role is also in the team.
        const auto hero = [](const RoleList& team) {
            return (*std::ranges::find(team, 31001, [](const auto& role) { return role->id; }))->fullhp;
        };
        return std::pair(hero(battle.redTeamList), hero(battle.blueTeamList));
    };
    constexpr const char *noGods = "{}", *oneGod = R"({"1": {"star": 5, "stage": 1}})";
    const auto withoutGods = healthOfBothSides(noGods, noGods), withOwnGod = healthOfBothSides(oneGod, noGods);
    const auto withTheirGod = healthOfBothSides(noGods, oneGod);
    // The side with the god must gain, and the other side must keep exactly the value from the
    // fight without gods.
    EXPECT_GT(withOwnGod.first, withoutGods.first);
    EXPECT_EQ(withOwnGod.second, withoutGods.second);
    EXPECT_EQ(withTheirGod.first, withoutGods.first);
    EXPECT_GT(withTheirGod.second, withoutGods.second);
}

TEST_F(Modes, HeroesKeepTheHealthOfTheFightBefore)
{
    const TrialBattle trial = TrialBattle::replay(3, {.heroes = "31001,31002"}, {.heroes = "31003"});
    // The key "0" belongs to the main role, the long one to a hero. The player's other hero has no
    // entry and therefore counts as fallen, which leaves two of three fighters.
    trial.setUp.set("hpdata", json(R"([{"0": 0.4, "100000001": 0.5}])"));
    modeBattle& battle = fight(trial);
    ASSERT_EQ(battle.redTeamList.size(), 2u) << "the hero who has fallen must not fight again";
    for (const auto& role : battle.redTeamList)
        EXPECT_DOUBLE_EQ(role->getHPPercent(), role->isMainRole() ? 0.4 : 0.5);
    // The saved health is for the player's side, so the opponent still has the main role and one
    // hero.
    EXPECT_EQ(battle.blueTeamList.size(), 2u);
}

} // namespace

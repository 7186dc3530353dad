/*
 * Checks how a role is built from table rows, and how it then behaves from step to step. `Figures`
 * swaps the tables for tiny ones, so the expected skills, cooldowns and attributes follow from the
 * rows in `giveRows`, which must run before `roleBase::create`. `Steps` puts fighters into a
 * battle and advances it with `steps`, where about 30 steps make one second. Opponents often stand
 * thousands of units away, so that they don't disturb what is measured.
 */
#include "tests/src/battle/duel.h"

namespace {

struct Figures : BattleTest {
    static Value record(std::string_view fields) { return readJson(fields, "test"); }
    // Writes tables with one role that has four skills, two quick-time skills, an opening skill and an ultimate.
    void giveRows()
    {
        replaceTable("rolelist",
            R"({"9": {"id": 9, "rarity": 2, "heroDeal": 0, "scale": 0.5, "movespeed": 300, "radius": 40, "initStar": 3, "initialRage": 0.2,
            "res": ["role_31001"], "hue": [10, 20], "daijiName": "daiji", "paoName": "pao", "zouName": "zou", "shangName": "shang", "siName": "si", "stunName": "yun",
            "atkId": 1, "skill1": 11, "skill2": 12, "skill3": 13, "skill4": 14, "skill5": 0, "skill6": 11, "coreskill": 20, "buffid": 30, "qteskill": [41, 42]}})");
        replaceTable("skill",
            R"({"1": {"id": 1, "gcdg": 1, "atkradius": 100}, "11": {"id": 11, "cutPoint": 1, "cd": [8, -0.5], "gcdg": 2},
            "12": {"id": 12, "precd": 4, "clearOutBattle": 1, "atkradius": 900}, "13": {"id": 13, "unlockLevel": 50}, "14": {"id": 14, "unlockQuality": 2}, "20": {"id": 20},
            "30": {"id": 30, "unlocktalent": 77}, "41": {"id": 41}, "42": {"id": 42, "unlocktalent": 78},
            "3001": {"id": 3001}, "3002": {"id": 3002}, "3003": {"id": 3003, "cd": 30}})");
        replaceTable("cflist",
            R"({"1": {"id": 1, "owner": [0, 9], "checkgate": 14}, "2": {"id": 2, "owner": [9], "battletype": 2, "checkgate": 14},
            "3": {"id": 3, "owner": [9], "checkgate": 13, "rate": 1, "needskill": [11], "lessspcost": 2, "skillCDrate": 0.5}})");
        replaceTable("godmain",
            R"({"5": {"id": 5, "unlock1": 2, "unlock2": 4, "unlock3": 6, "unlock4": 8,
            "skill1ID": 3001, "skill2ID": 3002, "skill3ID": 3003}})");
    }
    static std::string ids(const std::vector<SlotRef>& slots)
    {
        std::string all;
        for (const SlotRef& slot : slots)
            all += std::to_string(slot->id) + " ";
        return all;
    }
};

TEST_F(Figures, HaveTheSkillsThatTheirGrowthHasUnlocked)
{
    giveRows();
    battle(); // creates the battle, because some rules depend on its type
    const auto hero = roleBase::create(9,
        record(R"({"Lev": 49, "QualityLv": 2, "Stage": 2, "atk": 5, "hp": 70, "StudiedSkill": {"11": 4},
        "StudiedTalent": [0, 77], "StudiedPassiveSkill": [], "activedGuShen": 5, "GuShen": {"5": {"star": 5}}})"));
    // Skill 13 needs level 50, but the hero has level 49; skill 14 needs quality 2, which it has.
    // The list runs backwards from the last unlocked column to the first, so index 2 below is
    // skill 11.
    EXPECT_EQ(ids(hero->skillInfo), "14 12 11 ") << "skill 13 is locked, and the 0 ends the list";
    // Skill 42 needs talent 78, and the hero has studied only 77. The same talent 77 unlocks skill
    // 30, which the next check expects.
    EXPECT_EQ(ids(hero->qteSkill), "41 ");
    EXPECT_EQ(hero->qishouInfo->id, 30);
    EXPECT_EQ(hero->coreSkill->id, 20);
    // The god's star 5 passes the steps 2 and 4 but not 6, and two passed steps select `skill3ID`,
    // which is 3003.
    EXPECT_EQ(hero->gushenSkill->id, 3003) << "two of the god's four steps are reached";
    EXPECT_EQ(hero->cfList.size(), 3)
        << "rule 1 counts twice, for all roles and for this one; the arena's rule 2 does not count";
    // Rule 3 names skill 11 in `needskill` and takes 2 from its `cutPoint` of 1. The result may be
    // negative and is not raised to 0.
    EXPECT_EQ(hero->skillInfo[2]->cutPoint, -1);
    // The pair [8, -0.5] holds the base and the change for each studied level: level 4 gives 8 - 2
    // = 6 seconds, which the `skillCDrate` 0.5 of rule 3 halves to 3.
    EXPECT_EQ(hero->skillInfo[2]->cd, (8 - 0.5 * 4) * 0.5);
    // `precd` is the cooldown that a skill already has when the role is created.
    EXPECT_EQ(hero->skillInfo[1]->curCD, 4);
    EXPECT_EQ(hero->findSkillValueByID(12), hero->skillInfo[1]->value);
    EXPECT_EQ(hero->findSkillValueByID(20), nullptr) << "an ultimate is not a normal skill";
    EXPECT_EQ(hero->hp, 70);
    // The row gives the initial rage as a fraction, so 0.2 becomes 20.
    EXPECT_EQ(hero->anger, 20);
    // The record has no star, so the value comes from `initStar` in the role's row.
    EXPECT_EQ(hero->data["Star"].integer(), 3);

    // With a third argument, the level comes from that row of `monsterattribute` instead of the 90
    // in the record.
    const auto monster = roleBase::create(9, record(R"({"Lev": 90, "hp": 1})"), 1001111);
    EXPECT_EQ(monster->data["Lev"].integer(), cfg("monsterattribute", 1001111)["lvl"].integer());
    EXPECT_EQ(monster->data["Rarity"].integer(), 2);
    const auto figure = roleBase::create(9);
    EXPECT_EQ(ids(figure->skillInfo) + ids(figure->qteSkill), "");
    // Without a record, the normal strike and the core skill are still there. The opening skill
    // and the god's skill are slots with the id 0, not null pointers, so callers can read their
    // ids.
    EXPECT_TRUE(figure->normalATKInfo->id == 1 && figure->coreSkill->id == 20 && figure->qishouInfo->id == 0
        && figure->gushenSkill->id == 0);
    EXPECT_EQ(figure->checkSkillLevel(11), 0);
}

TEST_F(Figures, CannotBeCreatedWithoutTheirRows)
{
    giveRows();
    EXPECT_THROW(roleBase::create(8), std::runtime_error);
    EXPECT_THROW(roleBase::create(9, {}, 5), std::runtime_error);
    // Only the normal strike and the core skill keep their rows. Creation must fail although a
    // role without a record would get no other skills, because its row still refers to them.
    replaceTable("skill", R"({"1": {"id": 1}, "20": {"id": 20}})");
    EXPECT_THROW(roleBase::create(9), std::runtime_error);
}

struct Steps : Duel {
    // Puts a buff straight into the list, without `addBuff` and without a row in the buff table.
    // `row` holds the JSON fields without the outer braces.
    static void giveBuff(roleBase& owner, const std::string& row, double seconds)
    {
        const auto buff = std::make_shared<ActiveBuffRecord>();
        buff->value = std::make_shared<BuffRow>(json(row));
        buff->id = buff->value->id;
        buff->time = seconds;
        owner.buffList.push_back(buff);
    }
};

TEST_F(Steps, AWalkEndsAtItsTarget)
{
    roleBase& walker = fighter(RED, 400);
    int arrived = 0;
    walker.setMoveEndCallback([&] { ++arrived; });
    battle().setState(GAME_STATE::WAIT);
    // The target is half a second away: after 14 steps (0.47 s) the role is still walking, and
    // after 17 (0.57 s) it has arrived. The callback stays set after its first call, so the walk
    // without any distance below reports its end as well.
    walker.moveTo({400 + walker.speed / 2, 300});
    EXPECT_EQ(walker.getCurAnimationName(), "pao");
    steps(14);
    EXPECT_EQ(arrived, 0);
    steps(3);
    EXPECT_EQ(walker.position(), Vec2(400 + walker.speed / 2, 300));
    EXPECT_EQ(arrived, 1);
    EXPECT_EQ(walker.getCurAnimationName(), "daiji");
    walker.moveTo(walker.position()); // the role is already at this place
    steps(1);
    EXPECT_EQ(arrived, 2);
}

TEST_F(Steps, APushEndsAtTheEdgeOfTheMap)
{
    roleBase& pushed = fighter(RED, 150);
    fighter(BLUE, 5000); // an enemy far outside the screen
    pushed.movebyList = {{-600, 0.5}};
    // Five steps are only about 0.17 s of the push's 0.5 s. The entry must vanish as soon as the
    // role reaches the edge at 100, not when its time is over.
    steps(5);
    EXPECT_EQ(pushed.x(), 100);
    EXPECT_TRUE(pushed.movebyList.empty());
}

TEST_F(Steps, SleepingMonstersKeepTheirCooldowns)
{
    roleBase& monster = fighter(BLUE, 900);
    fighter(RED, -5000);
    const SlotRef slot = giveSkill(monster, skill("\"cd\":9"));
    slot->curCD = 5;
    steps(15);
    EXPECT_EQ(slot->curCD, 5);
    monster.setState(SOILDER_STATE::STATE_ACTIVE);
    steps(15);
    // 15 steps take about 0.5 s from the 5 s. The tolerance of 0.04 allows for one step more or
    // less.
    EXPECT_NEAR(slot->curCD, 4.5, 0.04);
}

TEST_F(Steps, StunAndDeathAllowNoOtherAnimation)
{
    roleBase& victim = fighter(BLUE, 900);
    fighter(RED, -5000);
    giveBuff(victim, R"("id":1,"isstun":1)", 0.5);
    victim.setState(SOILDER_STATE::STATE_STUN);
    victim.play("yun", true);
    victim.play("shang");
    EXPECT_EQ(victim.getCurAnimationName(), "yun");
    // The stun lasts 0.5 s, which is about 15 steps, so two spare steps let the role leave the
    // state by itself.
    steps(17);
    EXPECT_NE(victim.getState(), SOILDER_STATE::STATE_STUN);
    victim.play("si");
    victim.setState(SOILDER_STATE::STATE_DEAD);
    // Death is final for both calls: neither `setState` nor `play` may bring the role back to
    // life.
    victim.setState(SOILDER_STATE::STATE_ACTIVE);
    victim.play("daiji");
    EXPECT_TRUE(victim.dead());
    EXPECT_EQ(victim.getCurAnimationName(), "si");
}

TEST_F(Steps, AnAnimationThatMustBeSeenDelaysTheNextOne)
{
    roleBase& gate = fighter(BLUE, 900);
    fighter(RED, -5000);
    // `topAni` names the animation that must run to its end. "dang" is requested meanwhile, so it
    // has to wait and follow, not get lost.
    gate.topAni = "shang";
    gate.play("shang");
    gate.play("dang");
    EXPECT_EQ(gate.getCurAnimationName(), "shang");
    EXPECT_TRUE(until([&] { return gate.getCurAnimationName() == "dang"; }, 2));
    // No other animation is queued this time, so the idle animation ("daiji") follows.
    gate.play("shang");
    EXPECT_TRUE(until([&] { return gate.getCurAnimationName() == "daiji"; }, 2));
}

TEST_F(Steps, SummonedUnitsDieOnceWhenTheirTimeIsUp)
{
    roleBase& caller = fighter(RED, 400);
    fighter(BLUE, 5000);
    roleBase& summon = fighter(RED, 300);
    summon.setOwner(caller);
    summon.setLifeTime(0.5);
    steps(16);
    EXPECT_TRUE(summon.dead());
    // A dead unit leaves the team list at once, but `waitDeleteNum` counts it until its death
    // animation has ended.
    EXPECT_EQ(battle().waitDeleteNum, 1);
    EXPECT_EQ(battle().redTeamList.size(), 1);
    EXPECT_TRUE(until([&] { return battle().waitDeleteNum == 0; }, 3))
        << "the unit must be gone when its animation has ended";

    roleBase& killed = fighter(RED, 300);
    killed.setOwner(caller);
    killed.setLifeTime(1);
    killed.setHP(0);
    killed.deadCheck();
    // The unit is already dead when its lifetime of 1 s runs out, within the next 35 steps. The
    // count may fall meanwhile, because the first death ends normally, so only a rise is an error.
    const int counted = battle().waitDeleteNum;
    steps(35);
    EXPECT_LE(battle().waitDeleteNum, counted) << "a unit must not die twice";
}

TEST_F(Steps, ARevivedHeroNoLongerCountsAsDying)
{
    roleBase& hero = fighter(RED, 400);
    fighter(RED, 300);
    fighter(BLUE, 5000);
    hero.setHP(0);
    hero.deadCheck();
    steps(3);
    EXPECT_EQ(battle().waitDeleteNum, 1);
    // Revives the hero with half of its 1000 health while its death is still being counted. The
    // count must drop at once, or the battle would go on waiting for a hero that lives.
    hero.relive(&hero, 0.5, 0);
    EXPECT_EQ(battle().waitDeleteNum, 0);
    EXPECT_EQ(hero.getHP(), 500);
    EXPECT_EQ(hero.getState(), SOILDER_STATE::STATE_WAIT_RELIVE);
    steps(41);
    // This relies on the order of the states in the enum: those above `STATE_SLEEP` belong to a
    // role that is awake.
    EXPECT_GT(hero.getState(), SOILDER_STATE::STATE_SLEEP);
    EXPECT_NE(hero.getState(), SOILDER_STATE::STATE_WAIT_RELIVE);
    EXPECT_EQ(battle().waitDeleteNum, 0);
}

TEST_F(Steps, AHeroIsFrozenOnlyDuringAStun)
{
    constexpr std::int64_t freezing = 100902;
    roleBase& hero = fighter(RED, 400);
    fighter(BLUE, 5000);
    hero.addBuff(freezing, 10);
    // The short pause ends after one step, while the buff still has almost all of its 10 seconds
    // left.
    hero.yzTime = stepTime;
    steps(3);
    EXPECT_TRUE(hero.spine->spine()->frozen()) << "the end of a blow's short pause must not end the freezing";
    // `reset` has to clear the freezing itself, because the buff's time isn't over. Otherwise
    // `Resume` would leave the figure frozen in the next wave.
    hero.reset(); // the game calls this between two waves
    hero.Pause();
    hero.Resume();
    EXPECT_FALSE(hero.spine->spine()->frozen());
}

TEST_F(Steps, SummonedUnitsKeepTheirValuesWhenTheirSummonerIsGone)
{
    replaceTable("inherit", R"({"1": {"atkrate": 0.5}})");
    roleBase& caller = fighter(RED, 400);
    roleBase& summon = fighter(RED, 300);
    summon.attributes.jcValue = cfg("inherit", 1);
    summon.setOwner(caller);
    // The rate 0.5 gives the summon half of its caller's attack, which is 300.
    EXPECT_EQ(summon.atk, 150);
    std::erase(battle().redTeamList, &caller);
    // From here on `caller` must not be used, because the battle's list no longer holds it and it
    // may be destroyed.
    caller.remove();
    steps(2);
    EXPECT_EQ(summon.attributes.battle_getAttackInfo(), 150);
}

} // namespace

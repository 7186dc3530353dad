// Scripts in which fighters call something to each other. The battle continues meanwhile.
#include "common/glocal.h"
#include "common/ploteventfunc.h"
#include "data/datadefine.h"
#include "plotevent/ploteventcomm.h"
#include "plotevent/tutorial/battle_lessons.h"
#include "scene/battle/battlebase.h"

#include "base/random.h"

#include <algorithm>

namespace {

constexpr int red = SOILDER_TEAM::RED_TEAM;
constexpr std::int64_t guard = 31001, healer = 31002, scout = 31003;

void leaderCries(BattleBase& battle) // the main role speaks; there is no text for assassins
{
    for (const int role : {PROFESSION::MAGIAN, PROFESSION::PRIEST, PROFESSION::WARRIOR})
        battle.speak(red, role, "灯在我们后面，上！", 3.8);
}
// If the guard is not in the battle, the healer speaks a different line instead; her own presence
// is not checked.
void guardCries(BattleBase& battle)
{
    if (battle.findRole(red, guard))
        battle.speak(red, guard, "站我后面，盾够宽。", 4);
    else
        battle.speak(red, healer, "走慢点，灯在我手里。", 4);
}
// Works like guardCries(), with the scout in place of a missing healer.
void healerCries(BattleBase& battle)
{
    if (battle.findRole(red, healer))
        battle.speak(red, healer, "别怕疼，疼了叫我。", 4);
    else
        battle.speak(red, scout, "车后面，还有三个。", 4);
}
void randomCry(BattleBase& battle)
{
    // The bounds of the random number below must fit this array: three cries, indexes 0 to 2.
    constexpr void (*all[])(BattleBase&) = {leaderCries, guardCries, healerCries};
    all[base::visualRandom().integer(0, 2)](battle);
}
// The main role calls out its battle cry. This also locks the first two skills of the main role, until a lesson has
// explained them to the player.
void firstBattleCry(BattleBase& battle)
{
    leaderCries(battle);
    // Nothing is locked without a main role, for an assassin, or once the lesson can no longer be
    // given, since no lesson would then follow to explain the skills.
    if (battle.mainRole && battle.mainRole->id != PROFESSION::THIEF && canStillBeGiven("battle_LeaderSkill_1and2"))
        for (const int skill : {1, 2})
            lockSkill(battle, skill);
}

// One class serves several scripts: the cry is passed in as a function, and the script has a
// single step that calls it.
class battleCry : public plotEventBase {
public:
    using Cry = void (*)(BattleBase&);
    explicit battleCry(Cry cry) : cry_(cry) {}

private:
    Steps getStepList() override
    {
        // The battle is fetched when the step acts, not when the list is built. BATTLE_RUNACTION
        // ends the script if the battle is gone by then.
        return {{[this] {
                     cry_(battle<BattleBase>());
                     plotEventFunc.setlockWinPropInfo(true);
                 },
            BATTLE_RUNACTION}};
    }
    Cry cry_;
};

// Unlocks the skills that firstBattleCry() may have locked, then lets an enemy speak.
class ClearSkillCD : public plotEventBase {
    Steps getStepList() override
    {
        return {{[this] {
                     BattleBase& fight = battle<BattleBase>();
                     unlockSkills(fight);
                     // Takes the first living enemy in the order of the list. The skills are
                     // already unlocked at this point, so a missing enemy only costs the two lines
                     // of speech.
                     const auto foe = std::ranges::find_if(fight.blueTeamList,
                         [](const auto& role) { return !role->dead(); });
                     if (foe == fight.blueTeamList.end())
                         return;
                     (*foe)->visuals->speak("来了个不好惹的。", 0, 1.6);
                     (*foe)->visuals->speak("扑你一脸灰！", 1.8, 1.5);
                 },
            BATTLE_RUNACTION}};
    }
};

// Does its work while the list of steps is requested, and returns no steps.
class battle_DreamLand : public plotEventBase {
    Steps getStepList() override
    {
        useCommSim();
        // Writes the mark only if there is none, so a stored value is kept.
        if (gLocal.getRoleParam({"BATTLE", "firstDreamLand"}).isNull())
            gLocal.setRoleParam(1, {"BATTLE", "firstDreamLand"});
        return {};
    }
};

// Scripts without a dialogue. They must exist, because the table `plot` refers to them.
struct EmptyScript : plotEventBase {};
// Unlike EmptyScript, this has one step, which does nothing but still depends on the battle's
// existence.
struct WaitScript : plotEventBase {
    Steps getStepList() override { return {{pEComm::blank, BATTLE_RUNACTION}}; }
};

// Registers the cries from its constructor, which runs when the static object `known` is created.
// RegisteredScript names only a class, whereas battleCry also needs to be told its cry.
struct RegisteredCries {
    RegisteredCries()
    {
        const auto add = [](const char* name, battleCry::Cry cry) {
            // `cry` is captured by value because the function runs long after this constructor has
            // returned.
            PlotEventFunc::addScript("plotevent/tutorial/" + std::string(name),
                [cry] { return Ref<plotEventBase>(make<battleCry>(cry)); });
        };
        add("battle_StartBuff", randomCry);
        add("battle_StartBuff_1_1", firstBattleCry);
        add("battle_StartBuff_1_2", guardCries);
        add("battle_StartBuff_1_3", healerCries);
    }
} const known;

} // namespace

const RegisteredScript<ClearSkillCD> clearSkillCD("plotevent/tutorial/battle_ClearSkillCD");
const RegisteredScript<battle_DreamLand> dreamLand("plotevent/tutorial/battle_DreamLand");
const RegisteredScript<WaitScript> stage3("plotevent/tutorial/battle_StageStart_1_3_2");
const RegisteredScript<EmptyScript> stage6("plotevent/tutorial/battle_StageStart_1_6");
const RegisteredScript<EmptyScript> stage7("plotevent/tutorial/battle_StageStart_1_7");

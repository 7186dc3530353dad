/*
 * Puts the player's main role and up to four heroes on the stairs and lets them jump upwards
 * together. onEnterFinished gives out the places and walk animates each figure. The end of the
 * main role's walk, or an earlier tap, calls fight, which replaces the walk with the battle for
 * the next floor.
 */
#include "common/screens.h"
#include "engine/label.h"
#include "scene/base/basescene.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/role/rolebase.h"
#include "scene/dragontemple/temple.h"
#include "tools/soundtools.h"

// A short scene before each fight in the dragon temple. The player's team sneaks up the stairs past the sleeping
// dragon. The fight begins when the team has arrived at the top.

class climbScene : public baseScene {
public:
    climbScene();
    void onEnterFinished() override;

private:
    // Each figure starts 3 steps before its stair and ends 5 steps past it, so it moves from
    // (-438, -162) to (730, 270) relative to the stair.
    static constexpr int teamSize = 5, stepsBeforePlace = 3, stepsAfterPlace = 5;
    static constexpr Vec2 step{146, 54};
    void walk(const Value& role, int place);
    void fight();
    bool fighting_ = false;
};
const screens::Registered<climbScene> registeredClimb("climbScene");

climbScene::climbScene() : baseScene("ui_dragonTemple/s_climb")
{
    setName("climbScene");
    child<Label>(getChildByName("floor"), "Text").setText(format("第%d层", temple::clearedFloors() + 1));
    rootNode()->onTap([this] { fight(); }); // a tap skips the walk
}

void climbScene::onEnterFinished()
{
    baseScene::onEnterFinished();
    int place = teamSize;
    walk(gROLEDATA["RoleData"], place);
    // The main role has place 5, and heroes take 4 down to 1. A uid without a hero record uses up
    // no place.
    for (const Value& uid : sDTEmbattle.items())
        if (const Value hero = sMercenaryData.getItemByKey(uid); hero.isRecord() && place > 1)
            walk(hero, --place);
}

void climbScene::walk(const Value& role, int place)
{
    constexpr double stepSeconds = 0.26, pauseSeconds = 0.06, size = 0.8;
    Node& stair = child(getChildByName("stairs"), format("hero_%d", place));
    const bool main = place == teamSize;
    const Ref<roleBase> figure = main ? roleBase::create(gPLAYER.getRoleID(), role) : roleBase::create(role["id"].id());
    figure->notForBattle();
    figure->setScale(figure->scale() * size);
    figure->setPosition(step * -stepsBeforePlace);
    figure->play(figure->zouName.empty() ? figure->paoName : figure->zouName, true);
    // Place 5 starts at once and place 1 after 0.2 seconds. The main role needs 8 × 0.32 = 2.56
    // seconds, and its end alone starts the fight.
    stair.add(figure).run(sequence({delay(0.05 * (teamSize - place)),
        repeat(sequence({jumpBy(stepSeconds, step, 12), delay(pauseSeconds)}), stepsBeforePlace + stepsAfterPlace),
        [this, main] {
            if (main)
                fight();
        }}));
}

void climbScene::fight()
{
    // A tap and the end of the walk can both arrive here, and the battle must begin only once.
    if (std::exchange(fighting_, true))
        return;
    const Value mission = temple::floorRow(temple::clearedFloors() + 1)["missionID"];
    gBattleModule.begin(battleMode::stage,
        Value::record({{"missionId", mission}, {"mercenaryList", sDTEmbattle}, {"dragonTemple", true}}),
        gBattleModule.prepareSTDBattle(mission), BattleModule::Instead);
}

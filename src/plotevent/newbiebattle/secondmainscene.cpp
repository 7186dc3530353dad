/*
 * Builds the town from the battle's record, puts the team into it and lets a script act out the
 * farewell. The constructor places the figures, the first onEnter() starts the script, and the
 * script then calls findRole(), createAngle() and at last jumpToMainScene(). All figures go
 * through place(), which also enters them in the list that findRole() searches.
 */
#include "plotevent/newbiebattle/secondmainscene.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/newbiebattle/entrance.h"
#include "progress/battlehelpers.h"
#include "scene/scenefun.h"
#include "tools/soundfunc.h"

namespace {

constexpr std::int64_t hordeTown = 5, allianceTown = 6;
constexpr double squareY = -68, figureScale = 0.875; // the same values as in the main city
// The player's character later walks to a place with the same y, so the z set by place() stays
// right.
constexpr double ownY = 403;
constexpr Vec2 fairyPlace{965, 432};

} // namespace

const screens::Registered<secondMainScene> registered("secondMainScene");

secondMainScene::secondMainScene(const Value& record) : data(record)
{
    setName("secondMainScene");
    const bool horde = cfg("rolelist", record["mainRoleIdStatic"])["camp"].integer() == CAMP_TYPE::HORDE;
    Node& town = create<Node>();
    town.setY(squareY);
    map_ = &town.add(elementFun::createMap(horde ? hordeTown : allianceTown));

    const auto formation = BattleHelpers::createPosFromStandId(1);
    const Value places = Value::list();
    for (const Vec2& place : formation)
        places.push(Value::list({place.x, place.y}));
    data.set("redTeamPos", places);

    constexpr Vec2 offset{300, 30};
    const auto members = membersOf(data["redTeamData3"]);
    // Members beyond the places of the formation get no figure. The player's own role must be
    // among those placed, because the farewell uses mainRole without a test for null.
    for (std::size_t i = 0; i < std::min(members.size(), formation.size()); ++i) {
        const Ref<roleBase> role = roleBase::create(members[i].id, {}, members[i].arributeId);
        role->standPri = role->standPriFromTalent().value_or(role->value["standpri"].number());
        role->qishouTime = 0;
        place(role, formation[i] + offset);
        if (members[i].id == data["mainRoleIdStatic"].id()) {
            mainRole = role;
            role->setAuto(false);
            role->setDirection(-1);
            // The offset is added to x a second time. From a formation place (100, 50) a veteran
            // stands at (400, 80), but the player's character at (700, 403).
            place(role, {role->x() + offset.x, ownY});
        }
    }
}

// The first call for a role adds and scales it, later calls just move it. Without this test a
// second call would shrink it again, to 0.875 * 0.875 = 0.77 of its size.
void secondMainScene::place(const Ref<roleBase>& role, Vec2 at)
{
    if (!role->parent()) {
        role->setTeam(SOILDER_TEAM::RED_TEAM);
        role->notForBattle();
        role->setScale(role->scale() * figureScale);
        map_->layout->add(role);
        figures_.push_back(role);
    }
    role->setPosition(at);
    role->setZ(map_->zForY(at.y));
}

void secondMainScene::onEnter()
{
    baseScene::onEnter();
    streetSound_ = gSound.playFullPathEffect("newbie/lm_zhuUI", true);
    // The street sound starts at each entry, but the script must not start again if the scene is
    // entered a second time.
    if (!std::exchange(begun_, true))
        entrance.startSecondMainSceneScript(*this);
}

void secondMainScene::onExit()
{
    gSound.stop(streetSound_);
    baseScene::onExit();
}

roleBase* secondMainScene::findRole(std::int64_t rolelistId) const
{
    const auto found = std::ranges::find(figures_, rolelistId, [](const auto& role) { return role->id; });
    return found == figures_.end() ? nullptr : found->get();
}

// place() comes first, because it sets the z that puts the light just in front of the fairy. The
// light removes itself when its animation ends.
void secondMainScene::createAngle()
{
    const Ref<roleBase> fairy = roleBase::create(tutorialFairy);
    place(fairy, fairyPlace);
    fairy->setDirection(-1);
    fairy->spine->setOpacity(0);
    fairy->spine->run(fadeIn(2));
    SP& light = map_->layout->add(SP::create("zhiliaobo_beidaji_color_cx"), fairy->z() + 1);
    light.setPosition(fairyPlace);
    light.setAnimation(0, "1");
    light.onComplete([&light] { light.remove(); });
}

void secondMainScene::jumpToMainScene()
{
    // Going back to the root first means that the main city replaces the root, with no older scene
    // left beneath it.
    sceneFun.popToRootScene();
    sceneFun.replaceScene(screens::scene("mainScene"));
}

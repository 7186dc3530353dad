/*
 * Builds one record in start() and hands it to each scene of the story in turn. A scene that ends
 * calls back into `entrance`, which first ends the running plot and then opens the next scene.
 * start() must come first, because the other steps read the record. The field "mainRoleId" changes
 * on the way: it is the player's own role in town and the leader when the battle begins.
 */
#include "plotevent/newbiebattle/entrance.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/globaldefine.h"
#include "progress/battlehelpers.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/eventui/dialogueui.h"
#include "scene/scenefun.h"

#include "engine/picture.h"

IntroStory entrance;

namespace {

constexpr std::int64_t fallenCity = 22, leader = 2013, boss = 2012;
constexpr int loops = 7, middleOfMap = 2;
// Seed of the random numbers, so that the story is the same for every player.
constexpr std::uint64_t storySeed = 20'131'224;

Value team(std::initializer_list<std::pair<std::int64_t, std::int64_t>> members)
{
    const Value list = Value::list();
    for (const auto& [role, attributes] : members)
        list.push(BattleHelpers::createARoleData(role, attributes));
    return list;
}

// Turns a formation into [x, y] lists, moved to the right by `right`: the place (100, 200) with
// `right` = 1000 becomes [1100, 200]. placesOf() in newbiebattle.cpp reads them back by index, so
// the order of x and y must stay.
Value places(std::int64_t formation, double right = 0)
{
    const Value list = Value::list();
    for (const Vec2& place : BattleHelpers::createPosFromStandId(formation))
        list.push(Value::list({place.x + right, place.y}));
    return list;
}

Value newRecord(std::int64_t ownRole)
{
    // "mainRoleIdStatic" keeps the player's own role while "mainRoleId" is overwritten;
    // changeMainRole() in the battle needs it to switch back.
    const Value record = Value::record({{"mapId", fallenCity}, {"maploop", loops}, {"mainRoleId", ownRole},
        {"fakeMainRoleId", leader}, {"mainRoleIdStatic", ownRole}});
    // "redTeamData" is the team that falls, "redTeamData1" the four who arrive later in yrrShow().
    record.set("redTeamData", team({{leader, 10001}, {2014, 12014}, {2015, 12015}, {2016, 12016}, {2017, 12017}}));
    record.set("redTeamData1", team({{2008, 12008}, {2009, 12009}, {2010, 12010}, {2011, 12011}}));
    record.set("redTeamData3", team({{ownRole, 10001}, {2008, 12008}, {2009, 12009}, {2010, 12010}, {2011, 12011}}));
    record.set("redTeamPos", places(99998));
    record.set("blueTeamData", team({{boss, 12012}}));
    // If no width is known for this map, the boss's places stay unshifted.
    record.set("blueTeamPos", places(1032, BattleHelpers::getMapWidthWave(fallenCity, loops, middleOfMap).value_or(0)));
    for (const auto& [field, value] : {std::pair{"bossplace", 1}, {"bossCrazyTime", 390}, {"bossCrazyBuff", 41014302},
             {"bosshpnum", 5}, {"shownum", 8}})
        record.set(field, value);
    return record;
}

// Starts to load the portraits of all speakers, so that no portrait appears later than its text.
void preloadPortraits(std::int64_t ownRole)
{
    constexpr std::int64_t wall = 2008, witch = 2009, beard = 2011;
    // A role with a second animation is listed twice, because each pair is a picture of its own.
    // Nothing has to happen when one arrives, so the callback is empty.
    for (const auto& [role, animation] : {std::pair{boss, "daiji"}, {leader, "daiji"}, {ownRole, "daiji"},
             {witch, "daiji"}, {witch, "sgs"}, {wall, "daiji"}, {wall, "yun"}, {beard, "daiji"}})
        pictures().loadAsync(speakerPicture(role, animation), [](const Ref<Picture>&) {});
}

} // namespace

void IntroStory::start()
{
    director().setTimeScale(DEFAULT_SPEED);
    // Role ids are one higher than RoleType: type 500 gives role 501, the id that firstMainScene
    // compares with to choose its background.
    data_ = newRecord(gROLEDATA["RoleData"]["RoleType"].id() + 1);
    // Must happen before the first scene exists, because one earlier draw would shift all the
    // numbers after it.
    base::gameRandom().reseed(storySeed);
    base::visualRandom().reseed(storySeed);
    preloadPortraits(data_["mainRoleIdStatic"].id());
    // Drops the scenes above the root first, so that none of them remains under the story.
    sceneFun.popToRootScene();
    enterfirstMainScene();
}

void IntroStory::enterfirstMainScene() const { sceneFun.replaceScene(screens::scene("firstMainScene", data_), 1); }

void IntroStory::createBattle() const
{
    gFun.plotEvent->endPlot();
    data_.set("mainRoleId", data_["fakeMainRoleId"]);
    // Collects the four ids of the later helpers and then the five of the leader's team, nine in
    // all. The boss and the player's own role are not among them.
    const Value roles = Value::list();
    for (const char* party : {"redTeamData1", "redTeamData"})
        for (const Value& member : data_[party].items())
            roles.push(member["id"]);
    gBattleModule.begin("plotevent/newbieBattle/newBieBattle", data_, roles, BattleModule::Instead);
}

void IntroStory::enterSecondMainScene() const
{
    gFun.plotEvent->endPlot();
    sceneFun.replaceScene(screens::scene("secondMainScene", data_));
}

void IntroStory::run(std::string_view script, Node& battle)
{
    gFun.plotEvent->execPlotScriptByFile("plotevent/newbieBattle/" + std::string(script), [] {}, &battle);
}

void IntroStory::NiutouTalkEndFun() const
{
    // Calls a copy, so that the function may set a new one through setNiutouTalkEndFun() without
    // destroying itself while it runs. If none has been set, nothing happens.
    if (const auto function = niutouTalkEnd_)
        function();
}

std::vector<BattleBase::Member> membersOf(const Value& team)
{
    // Keeps the order of the record. The second value of each member stays at its default.
    std::vector<BattleBase::Member> members;
    for (const Value& member : team.items())
        members.push_back({member["id"].id(), {}, member["arributeId"].id()});
    return members;
}

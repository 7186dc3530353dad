/*
 * Turns the raid tables, the guild's level and the polled boss data into pages of two gates, and
 * works out the state of single bosses. The poll stores MissionData and MapData and calls
 * refresh(), which redraws the chosen difficulty and an open map. The page view calls fill() for a
 * page, and fillGate() sets each door's look and touch handler. A tap on an open gate leads to
 * openMap(). raidState() depends only on its arguments and the tables, so the caller supplies the
 * boss records and the time.
 */
#include "scene/union/unionraid.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/layout.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/pollwhilevisible.h"
#include "scene/common/listviewex.h"
#include "scene/common/shops/buytimes.h"
#include "scene/scenefun.h"
#include "scene/union/raidmap.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <algorithm>
#include <cmath>

namespace {

const screens::Registered<unionraid> registered("unionraid");

constexpr int lightTag = 11;

// Difficulty 2 and number 3 give the key "12003".
Value mapRow(int difficulty, int number) { return cfg("guilddungeonsmap", format("1%d00%d", difficulty, number)); }

// Counts mapId1, mapId2 and so on up to the first id that is missing or 0, so the ids must have no
// gap.
int mapCount(int difficulty)
{
    int count = 0;
    while (cfg("guilddungeons", difficulty)[format("mapId%d", count + 1)].id() != 0)
        ++count;
    return count;
}

} // namespace

Value raidMission(const Value& map, int stage)
{
    const Value id = map[format("guildmissionId%d", stage)];
    return id.id() != 0 ? id : Value();
}

double raidBossHealth(const Value& mission)
{
    // The health takes two lookups: the mission names a monster row, and that row has the base
    // value and an optional factor. 50000 with a factor of 3 gives 150000; without a factor it
    // stays 50000.
    const Value row = cfg("monsterattribute", cfg("guildmission", mission)["bosshp"]);
    return row["attribute100"].number() * row["BossExtraHP"].number(1);
}

RaidState raidState(const Value& map, int stage, const Value& bosses, double now)
{
    const auto bossState = [&](int at) {
        const Value mission = raidMission(map, at), record = bosses[mission.toText()];
        RaidState state{.wasFought = record.isRecord()};
        if (!state.wasFought)
            return state;
        // A boss without health is alive again once its time is reached. With Hp 0 and Time 500 it
        // is dead at 400 and alive with full health at 500. Rounding up keeps a living boss above
        // 0: 1 of 100000 gives 1 percent. A dead boss also has percent 100, so check `alive`
        // first.
        state.alive = record["Hp"].number() > 0 || record["Time"].number() <= now;
        state.percent = record["Hp"].number() > 0 ? std::ceil(record["Hp"].number() / raidBossHealth(mission) * 100)
                                                  : 100;
        state.revivalTime = state.alive ? 0 : record["Time"].number();
        return state;
    };
    RaidState state = bossState(stage);
    // Bosses must be defeated in order. An earlier boss that has come back to life must be defeated again first.
    for (int earlier = 1; earlier < stage; ++earlier)
        state.blocked = state.blocked || bossState(earlier).alive;
    return state;
}

unionraid::unionraid(Node* scene) : unionPage("ui_union/union_raid", scene)
{
    const auto tap = [this](std::string_view name, std::function<void()> action) {
        onTapWithSound(getChildByName<Widget>(name), std::move(action));
    };
    for (const auto& [difficulty, view] : {std::pair{1, "raidpage_normal"}, {2, "raidpage_hero"}}) {
        pageViewEx& pages = binding<pageViewEx>(getChildByName(view));
        views_[static_cast<std::size_t>(difficulty)] = &pages;
        pages.pages().setTouchable(false); // only the arrows turn the pages
        pages.setDataChangeCallback([this](Node& page, int entry) { fill(page, entry); });
        // Two gates share a page, so the division rounds up: 5 maps need 3 pages.
        pages.setTotalNum(static_cast<std::size_t>((mapCount(1) + 1) / 2));
        pages.onTurn([this] {
            UI_PAGECHANGE_SOUND();
            showArrows();
        });
    }
    for (const auto& [arrow, by] : {std::pair{"left", -1}, {"right", 1}}) {
        tap(arrow, [this, by] { views_[static_cast<std::size_t>(difficulty_)]->turn(by); });
        getChildByName(arrow).run(forever(sequence({fadeTo(0.5, 80), fadeTo(0.5, 255)})));
    }
    tap("Button_normal", [this] { showDifficulty(1); });
    tap("Button_hero", [this] { showDifficulty(2); });
    tap("Panel_1", buyAttempts);
    tap("Button_tanhao",
        [this] { owner()->add(make<fuben_info>("ui_union/fuben_info", owner()), LOCAL_ZORDER_SCENE_UI_TOP); });
    showDifficulty(1);
    pollWhileVisible(*this, 5, [] { return Value::record({{"cmd", CLI_GONGHUI_MAP_LOAD}}); }, [this](const Value& reply) {
        // After a failed reply the page keeps the data of the last successful one.
        if (!isSuccess(reply))
            return;
        MissionData = reply["MissionData"];
        MapData = reply["MapData"];
        refresh();
    });
}

void unionraid::buyAttempts() { guild::attempts().left > 0 ? sceneFun.toast("公会副本次数为0时才可以购买哦！") : buy_raid_times_box(); }

void unionraid::update(double)
{
    const guild::Attempts attempts = guild::attempts();
    const double now = gTime.getServerTime();
    const auto write = [](Node& place, const char* name, const std::string& text) {
        // Compares first, because this runs on every update while the texts change far less often.
        if (Label& label = child<Label>(place, name); label.text() != text)
            label.setText(text);
    };
    Node& clock = getChildByName("Panel_power_time");
    clock.setVisible(attempts.next > 0);
    write(clock, "Text_time", TimeUtil::durationText(attempts.next - now));
    write(clock, "Text_all_time", TimeUtil::durationText(attempts.full - now));
    write(*rootLayout(), "Text_13_0", Value(attempts.left).toText() + "/" + Value(attempts.limit).toText());
}

void unionraid::showDifficulty(int difficulty)
{
    // Must be set before refresh(), since fillGate() and showArrows() read it. The hidden view is
    // not kept current; it is redrawn here when it is chosen.
    difficulty_ = difficulty;
    for (const auto& [pageDifficulty, view, button] :
        {std::tuple{1, "raidpage_normal", "Button_normal"}, {2, "raidpage_hero", "Button_hero"}}) {
        getChildByName(view).setVisible(pageDifficulty == difficulty);
        getChildByName<Widget>(button).setBright(pageDifficulty == difficulty);
    }
    refresh();
}

void unionraid::refresh()
{
    views_[static_cast<std::size_t>(difficulty_)]->refresh();
    showArrows();
    if (map_)
        map_->refresh();
}

void unionraid::showArrows()
{
    const pageViewEx& pages = *views_[static_cast<std::size_t>(difficulty_)];
    getChildByName("left").setVisible(pages.current() > 1);
    getChildByName("right").setVisible(pages.current() < pages.getTotalNum());
}

// --- gates ---

void unionraid::fill(Node& page, int entry)
{
    // Page 2 has gates 3 and 4.
    fillGate(child(page, "Panel"), 2 * entry - 1, true);
    fillGate(child(page, "Panel_0"), 2 * entry, false);
}

void unionraid::fillGate(Node& door, int number, bool left)
{
    const Value row = mapRow(difficulty_, number);
    door.setVisible(row.isRecord());
    if (!row.isRecord())
        return;
    Sprite& picture = child<Sprite>(door, "door_sp");
    Node& gate = child(door, "kuang_sp");
    // There are three cases. A gate that is not enabled shows a sign and ignores taps. An enabled
    // gate above the guild's level is grey, names the level it needs and answers a tap with a
    // message. An open gate leads to its map.
    const bool isEnabled = row["onoff"].integer() == 1;
    const bool isOpen = isEnabled && guildScene().unionData["Lev"].integer() >= row["unglevel"].integer();
    child<Label>(gate, "title").setText(row["name"].text());
    child<Label>(gate, "challenge_lev_des").setText(row["battlelv"].text());
    picture.setPicture("images/ui/union/" + row["iconImage"].text());
    child(gate, "tongguan_sp").setVisible(MapData[row["id"].toText()].integer() == 1);
    child<Label>(gate, "unlock_des").setText("达到" + row["unglevel"].toText() + "级时解锁");
    for (const char* part : {"unlock_des", "unlock_txt"})
        child(gate, part).setVisible(isEnabled && !isOpen);
    child(door, left ? "not_open_sp" : "not_open_sp_0").setVisible(!isEnabled);
    for (Node* part : {static_cast<Node*>(&picture), &gate}) {
        part->setGrey(!isOpen);
        part->setDescendantsGrey(!isOpen);
    }
    // A door is filled again on each refresh, so the tag prevents a second light on top of the
    // first. The light is removed when the same door now shows a gate that is not open.
    if (isOpen && !door.findTag(lightTag))
        SP::loopInMiddle(door, "ui_0526", left ? "2" : "1", 10).setTag(lightTag);
    else if (!isOpen)
        door.removeChildren(lightTag);
    // The handler keeps the row and state of this call, so it must be set again whenever the door
    // is filled.
    static_cast<Widget&>(door).onTouch([this, row, isEnabled, isOpen](Widget& touched, TouchPhase phase) {
        touched.setPressScale(phase == TouchPhase::Began && isEnabled ? 1.03 : 1);
        if (phase != TouchPhase::Ended || !isEnabled)
            return;
        BUTTON_SOUND();
        isOpen ? openMap(row) : sceneFun.toast("公会等级不足！");
    });
}

void unionraid::openMap(const Value& map)
{
    // The scene needs the map later, to look up the reward for the last blow.
    guildScene().raidMap = map;
    map_ = Weak<union_raid_map>(&owner()->add(make<union_raid_map>(*this, map), LOCAL_ZORDER_SCENE_UI_TOP));
}

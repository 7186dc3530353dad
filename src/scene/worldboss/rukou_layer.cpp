/*
 * Draws the two doors and decides from the server's time and the boss's last known state what they
 * show. stateOf() turns today's window into one of six states, updateDoor() shows or hides the
 * parts of a door accordingly, and handleTap() asks stateOf() again at the time of the tap.
 * Polling stores new boss data in the scene and then calls refresh(), so the page keeps no copy of
 * the bosses' state.
 */
#include "scene/worldboss/rukou_layer.h"

#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "rules/systems.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/scenefun.h"
#include "scene/worldboss/duihuan_layer.h"
#include "timeupdate/timeupdate.h"
#include "tools/anitools.h"

#include <cmath>

namespace {

constexpr int bosses[] = {1, 2};

} // namespace

rukou_Layer::rukou_Layer(worldBossScene& scene) : bossPage("ui_worldboss/rukou_Layer", &scene), scene_(scene)
{
    for (const int boss : bosses) {
        showTimes(boss);
        // The door's picture and the two buttons below lead to the same handler, which itself
        // finds out whether the boss comes today. A tap therefore works alike wherever it lands on
        // the door.
        onTapWithZoom(
            child<Widget>(door(boss), boss == 1 ? "Button_shendian" : "Button_shengguang"),
            [this, boss] { handleTap(boss); }, 1);
        for (const char* button : {"enter", "closed"})
            onTapWithZoom(child<Widget>(door(boss), button), [this, boss] { handleTap(boss); });
        onTapWithZoom(child<Widget>(door(boss), "Button_duihuan"), [this, boss] { openExchange(boss); });
        SP& shine = child(child(door(boss), "Button_duihuan"), "duihuan_effect")
                        .add(SP::create(boss == 1 ? "ui_0498" : "ui_0499"));
        shine.setAnimation(0, "1", true);
    }
    for (const char* outside : {"Panel_Mask", "back"})
        getChildByName<Widget>(outside).onTap([this] { returnToCity(); });
    // BossIndex is passed as a function, not as a number, so that the polling can follow the
    // change from the noon boss to the evening boss on a Sunday.
    scene.pollBoss(*this, worldBossScene::BossIndex);
    // Sets up the doors at once, before the first answer has arrived. Until then boss_killed() is
    // false, so a boss within his time counts as `Open`.
    refresh();
    constexpr double distance = 320; // the bosses slide in from opposite sides
    slideIn(getChildByName("left_boss"), {-distance, 0});
    slideIn(getChildByName("right_boss"), {distance, 0});
}

Node& rukou_Layer::door(int boss) const
{
    return getChildByName(boss == 1 ? "Panel_bingfeng_shendian" : "Panel_shengguang_zhishou");
}

void rukou_Layer::showTimes(int boss)
{
    // Sunday is missing from this array because its rows are handled before the array is read.
    // Weekday 1 is at index 0.
    constexpr const char* weekdays[] = {"一", "二", "三", "四", "五", "六"};
    const auto hours = [](const Value& row) {
        const Value opens = row["ActivityOpen"], closes = row["ActivityClose"];
        return format("%d:%02d-%d:%02d开放", opens[0], opens[1], closes[0], closes[1]);
    };
    std::string days, when;
    for (const Value& row : cfg("worldBossTime").items()) {
        if (row["BossId"].integer() != boss)
            continue;
        // Sunday has a label of its own, because its hours may differ from those of the other
        // days.
        if (row["week"].integer() == 7) {
            child<Label>(child(door(boss), "time_sp"), "open_time_des").setText("周日" + hours(row));
            continue;
        }
        // Weekdays are joined with dots: rows for 1, 3 and 5 give 一.三.五. Only the hours of the
        // last row are kept, so one boss's rows for Monday to Saturday need the same hours.
        days += (days.empty() ? "" : ".") + std::string(weekdays[row["week"].integer() - 1]);
        when = hours(row);
    }
    child<Label>(child(door(boss), "time_sp"), "open_time").setText("周" + days + when);
}

rukou_Layer::State rukou_Layer::stateOf(int boss) const
{
    constexpr double noticeSeconds = 1800;
    const double now = gTime.getServerTime();
    const worldboss::Window window = worldBossScene::window(boss);
    // A window with boss 0 means that this boss has no fight today. This comes first, because the
    // times of such a window say nothing.
    if (window.boss == 0)
        return NotToday;
    // With an opening at 12:00, 11:29 gives `Later`, while 11:30 and 12:00 exactly give `Soon`.
    if (now <= window.opensAt)
        return window.opensAt - now > noticeSeconds ? Later : Soon;
    // The end of the window counts before the kill: a boss killed in time shows `Killed` until the
    // window closes and `Ended` from then on.
    return !window.contains(now) ? Ended : scene_.boss_killed(boss) ? Killed : Open;
}

void rukou_Layer::refresh()
{
    for (const int boss : bosses)
        updateDoor(boss);
}

void rukou_Layer::update(double)
{
    if (std::exchange(lastSecond_, std::floor(gTime.getServerTime())) != lastSecond_)
        refresh();
}

void rukou_Layer::updateDoor(int boss)
{
    constexpr Colour own{125, 255, 106}, other{255, 138, 120};
    const State state = stateOf(boss);
    const Node& place = door(boss);
    const double opens = worldBossScene::window(boss).opensAt;
    // The door of today's boss also shows the lock until half an hour before the fight, although players can already
    // enter. On Sundays, when both bosses come, no door shows it.
    constexpr int sunday = 7;
    const bool isSunday = TimeUtil::dateOf(gTime.getServerTime()).wday == sunday;
    const bool showsLock = state == NotToday || (state == Later && !isSunday);
    getChildByName(boss == 1 ? "left_dark" : "right_dark").setVisible(state == NotToday);
    child(place, "lock_Node").setVisible(showsLock);
    child(place, "enter").setVisible(state != NotToday);
    child(place, "closed").setVisible(state == NotToday);
    child(place, "end_Node").setVisible(state == Killed || state == Ended);
    child<Label>(child(place, "end_Node"), "Text").setText(state == Killed ? "已击杀" : "已结束");

    child(place, "daojishi_Node").setVisible(state == Later || state == Soon);
    const Node& plate = child(child(place, "daojishi_Node"), "bg_sp");
    child<Label>(plate, "label").setText(state == Soon ? "即将开启" : "今日开启");
    // The last half hour counts down in whole seconds, so 90.7 seconds left are shown as 90.
    // Before that, the label gives the time of the opening. In the other states the node is hidden
    // and the text does not matter.
    child<Label>(plate, "daojishi_txt")
        .setText(state == Soon ? TimeUtil::durationText(std::floor(opens - gTime.getServerTime()))
                               : TimeUtil::fmtTime(opens, 4));
    // On a Sunday only the boss whose turn it is gets the first colour, although both come that
    // day.
    for (const char* time : {"open_time", "open_time_des"})
        child<Label>(child(place, "time_sp"), time).setColour(boss == worldBossScene::BossIndex() ? own : other);

    Node& light = child(place, "Node_effect");
    // This runs again at each refresh, so the effect is added only to an empty node. Otherwise
    // copies would pile up during the fight.
    if (state == Open && light.children().empty())
        light.add(SP::create(boss == 1 ? "ui_0491" : "ui_0492")).setAnimation(0, "1", true);
    else if (state != Open)
        light.removeChildren();
}

void rukou_Layer::handleTap(int boss)
{
    if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::WORLD_BOSS))
        return sceneFun.toast(getClickTextByType(OPEN_SYSTEM_LEVEL_TYPE::WORLD_BOSS));
    // Any state but `NotToday` opens the boss's page, also before the fight and after its end.
    if (stateOf(boss) != NotToday)
        return scene_.showBoss(boss);
    Node& lock = child(child(door(boss), "lock_Node"), "lock"); // the chains of the locked door; they shake after a tap
    // The turns add up to zero (2 - 4 + 4 - 3 + 1), so the lock ends at its old angle after 0.6
    // seconds. A tap during the shaking is ignored, which keeps two sequences from overlapping.
    if (!lock.hasActions())
        lock.run(sequence({rotateBy(0.08, 2), rotateBy(0.12, -4), rotateBy(0.12, 4), rotateBy(0.12, -3), rotateBy(0.16, 1)}));
}

void rukou_Layer::openExchange(int boss)
{
    // The layer depends on whether the player already owns the boss as a hero. Both branches are
    // converted to the base type because the conditional operator needs a common one.
    const bool ownsHero = sMercenaryData.getItemByMember("id", worldBossScene::heroId(boss)).isRecord();
    const Ref<baseUI> layer = ownsHero ? Ref<baseUI>(make<duihuan_layer_second>(&scene_, boss))
                                       : Ref<baseUI>(make<duihuan_layer_first>(&scene_, boss));
    scene_.add(layer, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

void rukou_Layer::returnToCity()
{
    UI_CLOSE_SOUND();
    sceneFun.popToTheSceneByName("mainScene");
}

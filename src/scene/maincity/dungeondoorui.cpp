/*
 * Lets the player pick a dungeon and hands the chosen type to the dungeon scene. The constructor
 * looks up which doors are unlocked, wires their taps, places them and starts their light effects;
 * onEnter then makes them pop in. While the panel is open, a timer keeps rewriting the numbers of
 * runs from the player's data. A tap on a door ends in enter, which pushes the scene and removes
 * the panel.
 */
#include "scene/maincity/dungeondoorui.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "rules/dungeon.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/scenefun.h"

using System = OPEN_SYSTEM_LEVEL_TYPE;

const screens::Registered<dungeonDoorUI> registered("dungeonDoorUI");

dungeonDoorUI::dungeonDoorUI(Node* scene) : baseUI("ui_main/l_dungeondoorui", scene)
{
    Widget &normal = door("PanelNormalDungeon"), &hero = door("PanelHeroDungeon");
    Widget& elite = door("PanelDifficultyDungeon");
    const bool heroOpen = isOpenBySystemType(System::HERO_DUNGION);
    const bool eliteOpen = isOpenBySystemType(System::DIFFCULT_DUNGION);
    door("PanelMask").onTap([this] {
        BUTTON_SOUND();
        remove();
    });
    onTapWithZoom(normal, [this] { enter(DUNGEON_TYPE::NORMAL); }, 1.04);
    onTapWithZoom(elite, [this] { enter(DUNGEON_TYPE::DIFFCULT); }, 1.04);
    // The handler keeps a copy of heroOpen, so a tap goes by the state at the time the panel was
    // built. A locked hero door answers with the level it needs.
    onTapWithZoom(hero, [this, heroOpen] {
        if (heroOpen)
            return enter(DUNGEON_TYPE::HERO);
        sceneFun.toast(format("英雄副本将在%d级开启", getSystemFunctionValue(System::HERO_DUNGION)["unLockLevel"].integer()));
    }, 1.04);

    child<Label>(getChildByName("Panel_count"), "Text_desc")
        .setText(format("每%d分钟回复一次地下城次数", static_cast<int>(rule("pvecd"))));
    // The direct call fills the labels at once instead of leaving that to the timer.
    showRunsLeft();
    every(1, [this] { showRunsLeft(); }); // runs regenerate, and midnight gives new ones
    childNode(hero, "Sprite_IconClose").setVisible(!heroOpen);
    childNode(hero, "glow").setVisible(heroOpen);
    // showRunsLeft does not touch the hero door's label, so this text stays.
    if (!heroOpen)
        child<Label>(hero, "Text_count").setText(getClickTextByType(System::HERO_DUNGION));
    elite.setVisible(eliteOpen);
    // With the elite door, normal, hero and elite take Node_pos3, Node_pos4 and Node_pos5. Without
    // it, normal and hero take Node_pos1 and Node_pos2. The elite door's visibility must be set
    // before the loop, which skips hidden doors.
    int place = eliteOpen ? 3 : 1;
    for (Widget* panel : {&normal, &hero, &elite})
        if (panel->visible())
            panel->setPosition(getChildByName(format("Node_pos%d", place++)).position());
    lightNormal(normal);
    if (heroOpen)
        light(hero, {"ui_0051", "ui_0054", "ui_0052", "ui_0055", 0}, "FirstHeroPevdungeon");
    if (eliteOpen)
        light(elite, {"ui_0506", "ui_0508", "ui_0507", "ui_0509", 1.1}, "FirstDiffcultPevdungeon");
    dungeon::tryOpenNeedDungeon();
}

void dungeonDoorUI::showRunsLeft()
{
    const Value runs = gROLEDATA["DataBuff"]["ShuaBen"];
    for (const auto& [panel, field] :
        {std::pair{"PanelNormalDungeon", "ShuaXinCount"}, {"PanelDifficultyDungeon", "JingYingCount"}})
        child<Label>(door(panel), "Text_count").setText(format("剩余%d次", runs[field].integer()));
}

// Lets the doors appear one after the other.
void dungeonDoorUI::onEnter()
{
    double startDelay = 0;
    for (const char* name : {"PanelNormalDungeon", "PanelHeroDungeon", "PanelDifficultyDungeon"}) {
        Widget& panel = door(name);
        // Size and opacity are set before the action starts, because a door would otherwise stand
        // there in full during its delay of 0, 0.07 or 0.14 seconds.
        panel.setScale(0.6);
        panel.setOpacity(0);
        panel.run(sequence({delay(startDelay), together({scaleTo(0.25, 1).ease(backOut), fadeIn(0.15)})}));
        startDelay += 0.07;
    }
}

// Plays the light effect of the normal dungeon's door. The door's icon appears after `iconDelay` seconds, when the
// light is brightest.
void dungeonDoorUI::lightNormal(Widget& door)
{
    constexpr double iconDelay = 0.667;
    Node &lights = childNode(door, "NodeNormalEffect"), &icon = childNode(door, "Sprite_Icon");
    SP::playOnce(lights, "ui_0053", "1");
    lights.add(SP::create("ui_0050")).setAnimation(0, "1", true);
    icon.setVisible(false);
    door.after(iconDelay, [&icon] { icon.setVisible(true); });
}

// Plays the light effect of an unlocked door. When the player sees the door unlocked for the first time, its lock
// breaks before the light appears.
void dungeonDoorUI::light(Widget& door, const Lights& lights, std::string_view seenKey)
{
    Node& above = childNode(door, "NodeEffectAbove");
    childNode(door, "NodeEffectBelow").add(SP::create(lights.below)).setAnimation(0, "1", true);
    // Copies `lights`, because the call may come from the timer below, when the caller's temporary
    // no longer exists.
    const auto shine = [&above, lights] {
        SP::playOnce(above, lights.flash, "1");
        above.add(SP::create(lights.above)).setAnimation(0, "1", true);
    };
    if (gLocal.getRoleParam({seenKey}).integer() == 1)
        return shine();
    // Stored before the lock breaks, so the effect is not repeated even if the player closes the
    // panel halfway.
    gLocal.setRoleParam(1, {seenKey});
    Node& closed = childNode(door, "Sprite_IconClose");
    // The constructor has hidden this icon on an open hero door; it comes back just for the
    // effect.
    closed.setVisible(true);
    childNode(closed, "lock").setVisible(false); // hidden, because the animation contains a lock, too
    // The closed icon fades when the animation itself sends the event menxiaoshi_1, which keeps
    // both in step. Other events are ignored.
    SP::playOnce(above, lights.lock, "1").registerSpineEventHandler([&closed](const Skeleton::EventInfo& event) {
        if (event.name != "menxiaoshi_1")
            return;
        UI_OPEN_SYS_ICON();
        closed.run(sequence({fadeOut(0.25), hide()}));
    }, SP::Event::Custom);
    door.after(lights.afterLock, shine);
}

void dungeonDoorUI::enter(int type)
{
    // The elite door is checked again at the tap. The hero door has been checked by its tap
    // handler, and the normal door has no condition.
    if (type == DUNGEON_TYPE::DIFFCULT && !isOpenBySystemType(System::DIFFCULT_DUNGION))
        return sceneFun.toast(format("精英副本将在%d级开启",
            getSystemFunctionValue(System::DIFFCULT_DUNGION)["unLockLevel"].integer()));
    // Keeps the panel alive to the end of the method, even if the push or remove() drops the last
    // other reference.
    const Ref<Node> self(this);
    screens::push("pveDungeonScene", type);
    remove();
}

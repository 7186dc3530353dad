#include "scene/maincity/dungeondoorui.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/dungeon.h"
#include "scene/maincity/press.h"
#include "scene/scenefun.h"
#include "tools/commontools.h"

using System = OPEN_SYSTEM_LEVEL_TYPE;

dungeonDoorUI::dungeonDoorUI(Node* scene) : baseUI("ui_main/l_dungeondoorui", scene)
{
    Widget &normal = door("PanelNormalDungeon"), &hero = door("PanelHeroDungeon"), &elite = door("PanelDifficultyDungeon");
    const bool heroOpen = isOpenBySystemType(System::HERO_DUNGION), eliteOpen = isOpenBySystemType(System::DIFFCULT_DUNGION);
    door("PanelMask").onTap([this] {
        BUTTON_SOUND();
        remove();
    });
    pressable(normal, [this] { enter(DUNGEON_TYPE::NORMAL); }, 1.04);
    pressable(elite, [this] { enter(DUNGEON_TYPE::DIFFCULT); }, 1.04);
    pressable(hero, [this, heroOpen] {
        if (heroOpen)
            return enter(DUNGEON_TYPE::HERO);
        sceneFun.toast(format("英雄副本将在%d级开启", getSystemFunctionValue(System::HERO_DUNGION)["unLockLevel"].integer()));
    }, 1.04);

    child<Label>(getChildByName("Panel_count"), "Text_desc").setText(format("每%d分钟回复一次地下城次数", static_cast<int>(rule("pvecd"))));
    const Value runs = gROLEDATA["DataBuff"]["ShuaBen"];
    child<Label>(normal, "Text_count").setText(format("剩余%d次", runs["ShuaXinCount"].integer()));
    child<Label>(elite, "Text_count").setText(format("剩余%d次", runs["JingYingCount"].integer()));
    childNode(hero, "Sprite_IconClose").setVisible(!heroOpen);
    childNode(hero, "glow").setVisible(heroOpen);
    if (!heroOpen)
        child<Label>(hero, "Text_count").setText(getClickTextByType(System::HERO_DUNGION));
    elite.setVisible(eliteOpen);
    int place = eliteOpen ? 3 : 1;
    for (Widget* one : {&normal, &hero, &elite})
        if (one->visible())
            one->setPosition(getChildByName(format("Node_pos%d", place++)).position());
    if (heroOpen)
        unlockOnce(hero, "FirstHeroPevdungeon");
    if (eliteOpen)
        unlockOnce(elite, "FirstDiffcultPevdungeon");
    dungeon::tryOpenNeedDungeon();
}

// The doors come up one after the other.
void dungeonDoorUI::onEnter()
{
    double late = 0;
    for (const char* name : {"PanelNormalDungeon", "PanelHeroDungeon", "PanelDifficultyDungeon"}) {
        Widget& one = door(name);
        one.setScale(0.6);
        one.setOpacity(0);
        one.run(sequence({delay(late), together({scaleTo(0.25, 1).ease(backOut), fadeIn(0.15)})}));
        late += 0.07;
    }
}

// The first time that a door is found open, its lock falls off.
void dungeonDoorUI::unlockOnce(Widget& one, std::string_view seenKey)
{
    if (gLocal.getRoleParam({seenKey}).integer() == 1)
        return;
    gLocal.setRoleParam(1, {seenKey});
    Node &closed = childNode(one, "Sprite_IconClose"), &lock = childNode(closed, "lock");
    closed.setVisible(true);
    lock.run(sequence({delay(0.5), rotateBy(0.06, 12), rotateBy(0.12, -24), rotateBy(0.12, 24), rotateBy(0.06, -12), [] { UI_OPEN_SYS_ICON(); },
        moveBy(0.3, {0, -160}).ease(rateIn(2))}));
    closed.run(sequence({delay(1), fadeOut(0.25), hide()}));
}

void dungeonDoorUI::enter(int type)
{
    if (type == DUNGEON_TYPE::DIFFCULT && !isOpenBySystemType(System::DIFFCULT_DUNGION))
        return sceneFun.toast(format("精英副本将在%d级开启", getSystemFunctionValue(System::DIFFCULT_DUNGION)["unLockLevel"].integer()));
    const Ref<Node> kept(this);
    if (screens::push("pveDungeonScene", type))
        remove();
}

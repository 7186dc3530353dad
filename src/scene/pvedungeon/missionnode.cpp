/*
 * Turns the record of a stage and its `mission` row into what the player sees on the road: a stone
 * or an enemy's figure, stars, a pin and the number of sweeps. setInfo works out the state first
 * and keeps it in isNextStage_ and showsEnemy_. The other methods read these flags, so setInfo has
 * to run before them. showSweeps can run again later on its own, which lets mapUI::updateCount
 * change the number without new widgets.
 */
#include "scene/pvedungeon/missionnode.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "scene/pvedungeon/pvedungeonscene.h"
#include "tools/soundtools.h"

namespace {

constexpr double fadeSeconds = 0.5, lockedHue = -10000; // a figure with the hue `lockedHue` is grey

} // namespace

void missionNode::setInfo(const Value& missionId, const Value& currentMission, const Value& guidedMission,
    pveDungeonScene& scene)
{
    // A stage without a record in sMission is not open yet, and is shown as locked.
    const Value record = sMission.getItemByKey(missionId.toText()), row = cfg("mission", missionId);
    const bool open = record.isRecord(), boss = row["type"].integer() == gCon.missionType_Boss;
    const int stars = static_cast<int>(record["getStarNum"].integer());
    isNextStage_ = open && missionId.id() == currentMission.id() && stars == 0;
    showsEnemy_ = row["type"].integer() != gCon.missionType_Normal;

    getChildByName("PanelNormal").setVisible(!showsEnemy_);
    getChildByName("NodeElite").setVisible(showsEnemy_ && !boss);
    getChildByName("NodeBoss").setVisible(boss);
    showsEnemy_ ? showEnemy(row, boss, open, stars) : showStone(open);
    getChildByName("sweeps").setY(boss ? -76 : -24); // below the stars
    showSweeps(missionId);

    Sprite& pin = getChildByName<Sprite>("NodeNewEffect");
    pin.setVisible(isNextStage_);
    // The offset is added to the pin's position from the layout. A second setInfo on the same
    // widget would add it again, so mapUI::build makes new widgets for each update.
    if (isNextStage_) {
        pin.setPicture(format("stage/pin-%s.png", gPLAYER.playerPictureName()));
        if (showsEnemy_)
            // The pin marks the player's current stage. It is beside a boss, because some bosses are tall, and above
            // the heads of all other enemies.
            pin.setPosition(pin.position() + (boss ? Vec2{104, 24} : Vec2{0, 92}));
        pin.run(forever(sequence({moveBy(1, {0, 6}).ease(sineInOut), moveBy(1, {0, -6}).ease(sineInOut)})));
        SP& light = node().add(SP::create("ui_0369"), 1);
        light.setPosition(node().width() / 2, node().height() / 2);
        light.setAnimation(0, "1", true);
    }
    node().setOpacity(0);
    node().run(fadeIn(fadeSeconds));

    Widget& touch = getChildByName<Widget>("PanelBase");
    // The early return below leaves the panel like this for locked stages, and for ordinary stages
    // other than the next one.
    touch.setTouchable(false);
    if (showsEnemy_) { // the whole figure can be tapped
        const Rect figure = boss ? Rect{-40, -40, 200, 320} : Rect{-15, -10, 150, 200};
        touch.setPosition(figure.x, figure.y);
        touch.setSize(figure.width, figure.height);
    }
    if (!open || (!isNextStage_ && !showsEnemy_)) // an ordinary stage can only be fought until the player has won it
        return;
    if (missionId.id() == guidedMission.id())
        addHandSpine();
    // The id is copied, but the scene is held by reference and must outlive this widget. The tap
    // ends the guidance, so the hand is gone when the map is next built.
    touch.onTap([missionId, &scene] {
        BUTTON_SOUND();
        dungeon_data.clearGuideMissionInfo();
        scene.showMissionInfoUI(missionId);
    });
    touch.setSwallows(false);
}

void missionNode::showSweeps(const Value& missionId)
{
    const Value record = sMission.getItemByKey(missionId.toText());
    // With a performNumMax of 5 and a count of 2, three plays are left and the label shows 扫荡×3.
    // StageHost::handleSweep raises the count after a sweep.
    const double left = cfg("mission", missionId)["performNumMax"].number() - record["count"].number();
    const bool canSweep = showsEnemy_ && record["getStarNum"].integer() > 0 && left > 0
        && dungeon::getTypeByMissionId(missionId.id()) != DUNGEON_TYPE::DIFFCULT;
    Node& sign = getChildByName("sweeps");
    sign.setVisible(canSweep);
    if (canSweep)
        child<Label>(sign, "num").setText(format("扫荡×%d", static_cast<int>(left)));
}

void missionNode::showStone(bool open)
{
    Node& look = getChildByName("PanelNormal");
    // On a stone, SpriteOpen marks only the next stage. In the layouts for enemies, a part of the
    // same name is shown for every open stage.
    childNode(look, "SpriteOpen").setVisible(isNextStage_);
    child<Sprite>(look, "stone").setPicture(open ? "stage/done.png" : "stage/closed.png");
}

void missionNode::showEnemy(const Value& row, bool boss, bool open, int stars)
{
    Node& look = getChildByName(boss ? "NodeBoss" : "NodeElite");
    const Value enemy = cfg("rolelist", row["uiEnemyId"]);
    childNode(look, "SpriteOpen").setVisible(open);
    childNode(look, "SpriteLocked").setVisible(!open);
    // With 2 stars, SpriteStar_1 and SpriteStar_2 are visible and the later ones hidden. A layout
    // may have fewer star sprites than dungeonStar_NUMBER.
    for (int star = 1; star <= gCon.dungeonStar_NUMBER; ++star)
        if (Node* shown = look.find(format("SpriteStar_%d", star)))
            shown->setVisible(star <= stars);
    if (boss)
        child<Label>(childNode(look, "SpriteNameBg"), "TextName").setText(enemy["name"].text());
    else
        childNode(look, "SpriteBossIcon").setVisible(!open);

    Node& place = childNode(look, "NodeRoleModel"); // an example figure in the layout, which only marks the position
    place.setVisible(false);
    const Ref<SP> figure = SP::create("-" + enemy["res"][0].text(), open ? enemy["hue"][0].number() : lockedHue);
    figure->setAnimation(0, isNextStage_ ? enemy["paoName"].text() : enemy["daijiName"].text(), true);
    // Without a dungeonMapScale in the table, a boss gets 0.5 * 1.7 = 0.85 and another enemy 0.5 *
    // 1.2 = 0.6.
    figure->setScale(enemy["dungeonMapScale"].number(0.5) * (boss ? 1.7 : 1.2));
    figure->setMirrored(!open || isNextStage_);
    figure->setPosition(place.position());
    // The figure becomes a sibling of the placeholder, not its child, because the placeholder is
    // hidden.
    look.add(figure, 1);
}

void missionNode::addHandSpine()
{
    SP& hand = node().add(SP::create("ui_0087"), 10);
    hand.setPosition(node().width() / 2 + 70, node().height() / 2 + (showsEnemy_ ? 60 : 20));
    hand.setRotation(60); // points from the side, so that the hand does not cover the stage
    hand.setScale(0.7);
    hand.setAnimation(0, "1_2", true);
}

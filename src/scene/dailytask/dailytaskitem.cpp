/*
 * Draws one card in the list of expeditions and animates it. setInfo() stores only the task's id,
 * then updateUI() or setFrontStatu() reads the task and its state and sets the front. The state
 * found there is kept in TaskStatu, and the flips use that copy to leave running and unclaimed
 * expeditions alone. setSelect() changes just the highlight and needs the id to be set first.
 */
#include "scene/dailytask/dailytaskitem.h"

#include "common/spine.h"
#include "engine/label.h"
#include "rules/gameconfigdata.h"

namespace {

constexpr Colour unselectedColour{200, 200, 200};
// The time for half a turn, so a whole turn takes twice as long.
constexpr double flipSeconds = 0.2;
constexpr int rarities = 5, kinds = 3;

// Turns an expedition's card over: its visible side `from` shrinks to a line, and then the other side `to` grows in the
// same place.
void turnOver(Node& from, Node& to, double after, std::function<void()> done)
{
    // The width stays the same and only the height changes. With a delay of 1 second, the turn is
    // complete after 1 + 0.2 + 0.2 = 1.4 seconds. `to` is captured by reference, so it must still
    // exist when the first half ends.
    constexpr double flatScale = 0.1;
    from.setVisible(true);
    from.setScale(1);
    from.run(sequence({delay(after), scaleTo(flipSeconds, 1, flatScale), hide(), [&to, done] {
                           to.setVisible(true);
                           to.setScale(1, flatScale);
                           to.run(sequence({scaleTo(flipSeconds, 1, 1), done}));
                       }}));
}

} // namespace

void dailyTaskItem::onAttach()
{
    back().setVisible(false);
    Node& unclaimedMark = childNode(front(), "Sprite_Receive");
    unclaimedMark.add(SP::create("ui_0540"), -1).setPosition(unclaimedMark.width() / 2, unclaimedMark.height() / 2);
    dynamic_cast<SP&>(*unclaimedMark.children().back()).setAnimation(0, "1", true);
    for (const char* text : {"TextName", "TextLevel"}) {
        child<Label>(front(), text).setOutline(2, {0, 0, 0});
        child<Label>(front(), text).setColour(unselectedColour);
    }
    setSelect(false);
}

// Plays an effect once on top of the card. The flips and the fades share this node.
void dailyTaskItem::play(std::string_view animation)
{
    SP::playOnce(getChildByName("NodeEffect"), "ui_0176", animation, {}, 10);
}

// Without `animate` the status doesn't matter and the card is simply redrawn. Of the three
// animations, only Appear reads the task again, before the card fades in from invisible. Vanish
// and TurnRound leave the contents as they were.
void dailyTaskItem::setFrontStatu(Front status, bool animate)
{
    constexpr double appearSeconds = 0.5, vanishSeconds = 0.4;
    if (!animate)
        return updateUI();
    if (status == Appear) {
        play("1_4");
        updateUI();
        node().setOpacity(0);
        node().run(fadeIn(appearSeconds));
    } else if (status == Vanish) {
        play("1_3");
        node().run(fadeOut(vanishSeconds));
    } else {
        playFlipToFront();
    }
}

// Each rarity has its own highlighted background. A selected card of rarity 3 shows Bg_3_2 and
// hides the other four, and an unselected card hides all five.
void dailyTaskItem::setSelect(bool selected)
{
    const auto rarity = DailyTaskData::row(TaskId)["rarity"].integer();
    childNode(front(), "SpriteSelect").setVisible(selected);
    for (int at = 1; at <= rarities; ++at)
        childNode(front(), format("Bg_%d_2", at)).setVisible(selected && at == rarity);
    child<Label>(front(), "TextLevel").setColour(selected ? Colour{255, 255, 255} : unselectedColour);
}

void dailyTaskItem::updateUI()
{
    const Value row = DailyTaskData::row(TaskId);
    const auto rarity = row["rarity"].integer(), kind = row["type"].integer();
    // Stored for isUnderway(). A later change of state has no influence on the flips until this
    // method runs again.
    TaskStatu = DailyTaskData::state(TaskId);
    for (int at = 1; at <= rarities; ++at)
        childNode(front(), format("Bg_%d_1", at)).setVisible(at == rarity);
    for (int at = 1; at <= kinds; ++at)
        childNode(front(), format("TypeIcon_%d", at)).setVisible(at == kind);
    // A waiting task shows none of these three marks, and the other states show one each.
    childNode(front(), "Sprite_Ongoing").setVisible(TaskStatu == ExpeditionRunning);
    childNode(front(), "Sprite_Receive").setVisible(TaskStatu == ExpeditionResolved);
    childNode(front(), "Sprite_Finished").setVisible(TaskStatu == ExpeditionClaimed);
    child<Label>(front(), "TextName").setText(row["name"].toText());
    child<Label>(front(), "TextName").setColour(gCon.DailyTaskQualityColor(rarity));
    child<Label>(front(), "TextLevel").setText(format("lv.%d", row["lvl"].integer()));
}

void dailyTaskItem::playFlipToBack()
{
    if (isUnderway() || IsBack)
        return;
    play("1_1");
    // The effect starts at once, but the card waits a second before it turns. IsBack changes only
    // when the back has reached full height.
    turnOver(front(), back(), 1, [this] { IsBack = true; });
}

void dailyTaskItem::playFlipToFront()
{
    if (isUnderway())
        return;
    // Here the card turns without a delay, and the effect follows when the front is complete.
    turnOver(back(), front(), 0, [this] {
        play("1_2");
        IsBack = false;
    });
}

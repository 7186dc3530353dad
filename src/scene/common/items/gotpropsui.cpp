/*
 * Builds a box of rewards on top of RewardBand and decides how it goes away. A finished touch on
 * ButtonSure leads either to gotAction(), which plays a timed farewell, or to closeUI(), which
 * closes at once with an effect. Both paths end in removeAndNotify(), so the close callback runs
 * whichever way was taken. showChest() reuses the box for chests and gives the button a caption
 * and a tap handler that depend on the chest's state.
 */
#include "scene/common/items/gotpropsui.h"

#include "common/spine.h"
#include "data/datadefine.h"
#include "rules/rewards.h"
#include "scene/common/items/propicon.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

gotPropsUI::gotPropsUI(Node* scene, const Value& rewards, bool playAction)
    : RewardBand("ui_common/l_gotpropsui", scene, rewards, 60), playsAction_(playAction)
{
    ButtonSure().onTouch([this](Widget&, TouchPhase phase) { touchEvent(phase); });
    showScaleEffect(&PanelBase());
}

void gotPropsUI::touchEvent(TouchPhase phase)
{
    if (phase != TouchPhase::Ended)
        return;
    BUTTON_SOUND();
    if (playsAction_)
        gotAction();
    else
        closeUI();
}

void gotPropsUI::gotAction()
{
    if (std::exchange(isClosing_, true)) // ignores a second tap
        return;
    constexpr double fadeSeconds = 0.3, staySeconds = 2;
    Widget& band = ImageBg();
    const Node& top = child(band, "NodeTop");
    band.setPassesOpacity(false); // keeps the items visible while the band fades out
    // This is null if no other button was set or if it no longer exists, and the loop then skips
    // it.
    const Ref<Widget> other = otherButton_.lock();
    for (Node* part : {&child(top, "SpriteTitle"), &child(top, "Sprite_TopBg"), &child(band, "SpriteLine2"),
             static_cast<Node*>(&band), static_cast<Node*>(&ButtonSure()), static_cast<Node*>(other.get())})
        if (part)
            part->run(fadeOut(fadeSeconds));
    after(fadeSeconds, [this] {
        for (const propIconName* icon : GetPropIconList()) {
            SP& sparkle = ImageBg().add(SP::create("ui_0371"));
            sparkle.setPosition(icon->node().position());
            sparkle.setAnimation(0, "1");
        }
    });
    // The items stay alone for 2 seconds, so the last fade begins 2.3 seconds after the tap and
    // the callback comes 0.5 seconds later.
    after(fadeSeconds + staySeconds, [this] { playCloseUI(); });
}

void gotPropsUI::playCloseUI()
{
    PanelBase().run(sequence({fadeOut(0.5), [this] { removeAndNotify(); }}));
}

void gotPropsUI::closeUI()
{
    hideScaleEffect(&PanelBase(), [this] { removeAndNotify(); });
}

void gotPropsUI::removeAndNotify()
{
    // The member is emptied before the call, so a second closing can't call the function again.
    // The box still exists during the call.
    if (const auto closed = std::exchange(closed_, nullptr))
        closed();
    remove();
}

// --- chests ---

Value chestItems(const Value& propsSet)
{
    // The icons read `count`, but the entries of the set call it `num`.
    const Value items = Value::list();
    for (const Value& entry : propsetid(propsSet).items())
        items.push(Value::record({{"id", entry["id"]}, {"count", entry["num"]}}));
    return items;
}

gotPropsUI& showChest(std::string_view title, const Value& items, int state, std::function<void(gotPropsUI& box)> claim)
{
    Node* scene = sceneFun.getCurScene();
    gotPropsUI& box = scene->add(make<gotPropsUI>(scene, items, true), LOCAL_ZORDER_SCENE_UI_TOP);
    box.setVisible(true);
    box.setTitleFileName(title);
    // This closes the box in every state, so a player can leave a claimable chest unclaimed.
    box.getChildByName<Widget>("PanelMask").onTap([&box] { box.closeUI(); });
    auto& button = dynamic_cast<Button&>(box.ButtonSure());
    button.setCaption(state == Claimable ? "领取" : state == Taken ? "已领取" : "未达成");
    button.setBright(state == Claimable); // a dimmed button only closes the box
    button.onTap([&box, &button, state, claim = std::move(claim)] {
        BUTTON_SOUND();
        if (state != Claimable)
            return box.closeUI();
        // Nothing here enables the button again, so the box is of no more use after `claim` unless
        // it closes.
        baseUI::setButtonEnable(button, false); // prevents a second tap
        claim(box);
    });
    return box;
}

/*
 * Shows buffs and attributes from configuration rows. A buffIcon reports touches to its callback,
 * which can pass the touched node and the buff's id on to buffSimpleInfo::at() to open a tip.
 * onAttach() must run before setInfo() and clickScaleEnable(), because it finds the nodes that
 * they use.
 */
#include "scene/common/heroes/bufficon.h"

#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "scene/common/presstip.h"
#include "tools/soundtools.h"

void buffIcon::onAttach()
{
    base_ = &getChildByName<Widget>("Base");
    icon_ = &child<Sprite>(*base_, "Icon");
    base_->onTouch([this](Widget&, TouchPhase phase) {
        if (phase == TouchPhase::Moved)
            return;
        if (phase == TouchPhase::Ended)
            BUTTON_SOUND();
        // Moved has already returned, so each phase other than Began restores the full size,
        // including a cancelled touch.
        press(phase == TouchPhase::Began ? 0.9 : 1);
        // Calls a copy, so that the function stays alive even if it replaces clicked_ through
        // addClickCallFun() while it runs.
        if (const Clicked clicked = clicked_)
            clicked(*this, phase);
    });
}

void buffIcon::setInfo(const Value& buffId)
{
    buffId_ = buffId;
    icon_->setPicture("images/skill/" + cfg("buff", buffId)["icon"].text());
    // The scale depends on the picture's size, so it must be computed again after each change of
    // picture.
    press(1);
}

// Scales the picture to `scale` times the icon's normal size. The files of the pictures have different sizes.
void buffIcon::press(double scale)
{
    // A picture of 100 x 80 at `scale` 0.9 gets the factors 0.45 and 0.5625 and appears as 45 x
    // 45. A picture without a size is left alone, which avoids a division by zero.
    constexpr double size = 50;
    if (icon_->width() > 0 && icon_->height() > 0)
        icon_->setScale(size / icon_->width() * scale, size / icon_->height() * scale);
}

void buffIcon::clickScaleEnable(bool enabled, bool swallows)
{
    base_->setTouchable(enabled);
    base_->setSwallows(swallows);
}

void buffSimpleInfo::onAttach() { child<Label>(getChildByName("ImageBg"), "TextName").setOutline(3, {0, 0, 0}); }

void buffSimpleInfo::setInfo(const Value& buffId)
{
    const Value buff = cfg("buff", buffId);
    Node& ground = getChildByName("ImageBg");
    Label &name = child<Label>(ground, "TextName"), &text = child<Label>(ground, "PanelCon");
    name.setText(buff["name"].view());
    text.setText(buff["attribute_desc"].view());
    fitPressTip(ground, name, text);
}

void buffSimpleInfo::at(const Node& touched, const Value& buffId)
{
    const Ref<Widget> tip = makeWidget<buffSimpleInfo>();
    // Fill the tip first: setInfo() fits the ground to its texts, and the ground's size is read in
    // the next step.
    tip->findAttachment<buffSimpleInfo>()->setInfo(buffId);
    showPressTip(tip, child(*tip, "ImageBg").size(), touched);
}

void Attr_item::setAttrInfo(const Value& attribute, const Value& value)
{
    const Node& panel = getChildByName("Panel_main");
    child<Label>(panel, "Text_attr_name").setText(gCon.AttriIdForName(attribute.id()));
    child<Label>(panel, "Text_value").setText(value.toText());
}

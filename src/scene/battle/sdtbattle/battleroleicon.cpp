/*
 * Builds an icon in which a looping fighter skeleton is cut to the shape of a frame picture. Both
 * factories end in the constructor, which sets the level text and puts the clipped figure where
 * the layout has "NodeSpine". The second factory also hands the position, anchor, z and parent of
 * an existing widget over to the new icon.
 */
#include "scene/battle/sdtbattle/battleroleicon.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "scene/battle/role/rolebase.h"

#include "engine/label.h"
#include "engine/sprite.h"

battleRoleIconUI::battleRoleIconUI(const Ref<Widget>& layout, const Value& roleId, const Value& level, Frame frame)
    : baseInheritWidget(layout)
{
    // headHeight: height of the head of fighters whose table row has no `heady`.
    constexpr double threshold = 0.04, scale = 0.8, headHeight = 104;
    setLevel(level);
    const char* const shape = frame == Frame::Item
        ? "images/ui/common/propFrameBg.png"
        : "images/ui/battle/headlayer.png";
    ClipNode& window = add(make<ClipNode>(make<Sprite>(shape), threshold), -1);
    window.setPosition(child(rootLayout(), "NodeSpine").position());
    const Value row = cfg("rolelist", roleId);
    const auto figure = roleBase::create(roleId.id());
    figure->setScale(scale);
    figure->setPosition(row["headx"].number(), row["heady"].number(-headHeight));
    window.add(figure);
    figure->play(figure->daijiName, true);
}

Ref<battleRoleIconUI> battleRoleIconUI::create(std::string_view layout, const Value& roleId, const Value& level, Frame frame)
{
    return make<battleRoleIconUI>(widgetLayout(layout), roleId, level, frame);
}

Ref<battleRoleIconUI> battleRoleIconUI::create(Widget& placed, const Value& roleId, const Value& level, Frame frame)
{
    // Holds a reference across detach(), because the parent may own the only other one.
    const Ref<Widget> taken(&placed);
    const Weak<Node> parent(placed.parent());
    const Vec2 place = placed.position(), anchor = placed.anchor();
    const int z = placed.z();
    if (parent)
        placed.detach();
    const auto icon = make<battleRoleIconUI>(taken, roleId, level, frame);
    icon->setPosition(place);
    icon->setAnchor(anchor);
    // The icon has taken over place and anchor, so the layout inside it goes to the origin.
    // Otherwise the offset would count twice.
    taken->setAnchor(0, 0);
    taken->setPosition(0, 0);
    if (parent)
        parent->add(icon, z);
    return icon;
}

void battleRoleIconUI::setLevel(const Value& level)
{
    const auto text = dynamic_cast<Label*>(rootLayout().findDeep("Text_Level"));
    if (!text || level.isNull())
        return;
    text->setText(level.toText());
    text->setVisible(true);
}

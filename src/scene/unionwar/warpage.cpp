/*
 * Gives the war's pages access to their nodes by name at any depth, and turns values from the
 * server into dates, picture paths, item icons and coloured names. The helpers keep no state of
 * their own: what they need to remember is attached to the nodes, such as the icon bindings and
 * the tag of the light.
 */
#include "scene/unionwar/warpage.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/items/prop_icon_x.h"
#include "tools/soundtools.h"

Node& warPage::part(std::string_view name) const
{
    Node* const found = node().findDeep(name);
    return found ? *found : child(node(), name);
}

void warPage::setLabelText(std::string_view name, std::string_view text) const
{
    // The cast to a reference throws std::bad_cast if the node with this name isn't a Label.
    dynamic_cast<Label&>(part(name)).setText(text);
}

void warPage::onButton(std::string_view name, std::function<void()> action) const
{
    onTapWithSound(part(name), std::move(action));
}

std::string war::dateText(double time, bool withHour)
{
    const TimeUtil::Date date = TimeUtil::dateOf(time);
    return format("%d月%d日", date.month, date.day) + (withHour ? format("%d点%d分", date.hour, date.min) : "");
}

std::string war::roundPicture(std::int64_t round, std::int64_t score)
{
    // The score matters from round 3 on: 4 or 5 gives picture 263, and any other score gives 261.
    const bool forThird = score >= 4 && score < 6;
    const int number = round == 1 ? 264 : round == 2 ? 262 : forThird ? 263 : 261;
    return format("images/ui/union/%d.png", number);
}

std::string war::placePicture(int place)
{
    // Places 1, 2 and 3 give 4211006, 4211005 and 4211004. Place 0 or 4 gets the badge.
    return place >= 1 && place <= 3 ? format("images/ac/ac_%d.png", 4211007 - place) : "images/ac/90.png";
}

void war::bindIcons(const Node& place, const char* pattern, int first, int count, bool inList)
{
    for (int at = first; at < first + count; ++at) {
        Prop_icon_x& icon = binding<Prop_icon_x>(child(place, format(pattern, at)));
        icon.setShowPropInfoBox(true);
        // Inside a list, an icon lets touches through, so that the list can react to them too.
        icon.setSwallowEnabled(!inList);
    }
}

void war::showIcons(const Node& place, const char* pattern, int first, int count, const Value& set)
{
    const Value props = cfg("propsSet", set)["props"];
    for (int at = 0; at < count; ++at) {
        Node& icon = child(place, format(pattern, first + at));
        // An entry that isn't a list hides its icon, so a set may have fewer items than there are
        // icons.
        icon.setVisible(props[at].isList());
        if (props[at].isList())
            icon.findAttachment<Prop_icon_x>()->setIcon(props[at][0], props[at][1]);
    }
}

void war::showPlayerName(Label& text, const Value& player)
{
    text.setText(player["name"].text());
    text.setColour(player["quality"].missing() ? Colour(255, 255, 255) : qualityColour(player["quality"].integer()));
}

void war::highlight(Node& button)
{
    constexpr int light = 1559;
    // The tag marks the light, so calling this again for the same button adds no second one.
    if (button.findTag(light))
        return;
    SP& glow = button.add(SP::create("ui_0559"));
    glow.setTag(light);
    glow.setPosition(button.width() / 2, button.height() / 2);
    glow.setAnimation(0, "1", true);
}

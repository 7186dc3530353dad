/*
 * Puts a looping spine animation in the place of a button's still picture, and switches between
 * animations.
 */
#include "scene/maincity/symbol.h"

SP& addSymbol(const Node& entry, std::string_view skeleton, std::string_view animation)
{
    Node& icon = childNode(entry, "icon");
    SP& symbol = icon.parent()->add(SP::create(skeleton), -1); // behind the red dot and the name
    symbol.setPosition(icon.position());
    symbol.setSpineOpacity(255);
    symbol.setAnimation(0, animation, true);
    symbol.setCallback([&icon] { icon.setVisible(false); });
    return symbol;
}

void playSymbol(SP& symbol, std::string_view animation)
{
    // Setting the running animation again would restart it, so repeated calls must not reach
    // setAnimation().
    if (symbol.getCurAnimationName() != animation)
        symbol.setAnimation(0, animation, true);
}

#include "scene/maincity/symbol.h"

SP& addSymbol(const Node& entry, std::string_view skeleton, std::string_view animation)
{
    Node& still = childNode(entry, "icon");
    SP& symbol = still.parent()->add(SP::create(skeleton), -1); // behind red points and names
    symbol.setPosition(still.position());
    symbol.setSpineOpacity(255);
    symbol.setAnimation(0, animation, true);
    symbol.setCallback([&still] { still.setVisible(false); });
    return symbol;
}

void playSymbol(SP& symbol, std::string_view animation)
{
    if (symbol.getCurAnimationName() != animation)
        symbol.setAnimation(0, animation, true);
}

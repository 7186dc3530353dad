/*
 * Lays a touchable panel of the button's size over the button for 0.3 s. It is added to the parent
 * of the box, so it stays there when the box is removed.
 */
#include "scene/base/quicktaps.h"

#include "engine/controls.h"

void coverPlaceOf(const engine::Widget& button, const engine::Node& box)
{
    constexpr double coverSeconds = 0.3;
    engine::Node* const screen = box.parent();
    if (!screen || plotEventFunc.isNewBie()) // a tutorial may point at another button in the same place
        return;
    engine::Panel& cover = screen->add(engine::make<engine::Panel>(button.size()), box.z());
    cover.setAnchor(0.5, 0.5);
    cover.setPosition(screen->fromScreen(button.centreInScreenSpace()));
    cover.setTouchable(true);
    cover.after(coverSeconds, [&cover] { cover.remove(); });
}

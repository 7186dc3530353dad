/*
 * Places a tip beside a touched node and fits tip backgrounds to their text. Positions are worked
 * out on the screen and converted to the scene only at the end.
 */
#include "scene/common/presstip.h"

#include "common/gfun.h"
#include "data/datadefine.h"

#include "engine/director.h"
#include "engine/screen.h"

#include <algorithm>

Ref<Node> showPressTip(const Ref<Widget>& tip, Size size, const Node& touched)
{
    constexpr double margin = 14;
    const Rect band = screen::visibleBand();
    const Vec2 above = touched.toScreen({touched.width() / 2, touched.height()});
    const Vec2 below = touched.toScreen({touched.width() / 2, 0});
    // A tip 200 high fits if the node's upper edge is more than 214 below the top of the band.
    const bool fits = above.y + size.height + margin < band.top();
    const double x = std::clamp(above.x - size.width / 2, band.x + margin, band.right() - size.width - margin);
    Node& scene = *gFun.scene->getCurScene();
    // Near the bottom the tip stays inside the band, even if it then covers the node.
    const double y = fits ? above.y + margin : std::max(band.y + margin, below.y - margin - size.height);
    tip->setPosition(scene.fromScreen({x, y}));
    scene.add(tip, LOCAL_ZORDER_SCENE_UI_TOP);
    // The tip removes itself, because the touched node may no longer exist when the finger is lifted. Demo pages show
    // tips without a touch. These tips stay.
    if (director().touching())
        tip->every(0, [tip = tip.get()] {
            if (!director().touching())
                tip->remove();
        });
    return tip;
}

void fitPressTip(Node& ground, Label& name, Label& text)
{
    constexpr double nameHeight = 38, gap = 28, bottomSpace = 20;
    // The text needs its final height by now. A text 60 high gives 146, with the name at 108 and
    // the text at 80.
    ground.setSize(ground.width(), nameHeight + gap + text.height() + bottomSpace);
    name.setY(ground.height() - nameHeight);
    text.setY(ground.height() - nameHeight - gap);
}

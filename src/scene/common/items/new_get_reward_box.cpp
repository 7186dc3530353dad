#include "scene/common/items/new_get_reward_box.h"

#include "common/gfun.h"
#include "common/spine.h"
#include "core/corebasescene.h"
#include "data/datadefine.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "tools/commontools.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

constexpr int perRow = 5;
constexpr double columnWidth = 150, rowHeight = 140, topSpace = 30;
// The height of the title above the bright band with the icons, plus the height of the button below the band.
constexpr double heightAroundBand = 250;
constexpr int bestQuality = 5;

// Returns the seconds between the appearance of two icons.
double secondsBetween(std::size_t iconCount)
{
    return std::min(0.06, 0.9 / std::max<double>(1, static_cast<double>(iconCount)));
}

} // namespace

RewardBand::RewardBand(std::string_view layout, Node* scene, const Value& rewards, double bottomSpace)
    : baseUI(layout, scene)
{
    closedBy(ImageBg(), {"ButtonSure"}); // so that Escape presses this button
    addIcons(rewards, bottomSpace);
    showIconsInTurn();
}

void RewardBand::addIcons(const Value& rewards, double bottomSpace)
{
    const int count = static_cast<int>(rewards.size()), rows = (count + perRow - 1) / perRow;
    Widget& band = ImageBg();
    band.setSize(band.width(), rowHeight * rows + topSpace + bottomSpace);
    getChildByName("NodeTop", &band).setY(band.height());

    LayoutRule follow = PanelBase().layoutRule();
    follow.fullSizeHeight = std::max(follow.fullSizeHeight, band.height() + heightAroundBand);
    PanelBase().setLayoutRule(follow);
    rootLayout()->relayout();

    for (int at = 0; at < count; ++at) {
        const int row = at / perRow, inRow = std::min(perRow, count - row * perRow);
        propIconName& icon = createWidget<propIconName>(band);
        icon.node().setZ(1);
        icon.node().setPosition(band.width() / 2 + (at % perRow - (inRow - 1) / 2.0) * columnWidth,
            rowHeight * (rows - 1 - row) + 70 + bottomSpace);
        icon.setPropInfo(rewards[at]["id"], rewards[at]["count"]);
        icon.PropIcon().onTap([](const Value& id) { Prop_tips_UI::open(id); });
        icons_.push_back(&icon);
    }
}

// Shows the icons one after the other, in the order of quality. The best ones, which come last, also get a light.
void RewardBand::showIconsInTurn()
{
    const auto quality = [](const propIconName* icon) { return itemlook::quality(icon->PropIcon().Info()); };
    std::vector<propIconName*> order = icons_;
    std::stable_sort(order.begin(), order.end(),
        [&](const auto* one, const auto* other) { return quality(one) < quality(other); });
    double delaySeconds = UI_SCALE_TIME;
    for (propIconName* icon : order) {
        Node& node = icon->node();
        node.setOpacity(0);
        node.run(sequence({delay(delaySeconds), together({fadeIn(0.1), pressScaleTo(0.2, 1.5, 1).ease(backOut)})}));
        if (quality(icon) == bestQuality)
            node.run(sequence({delay(delaySeconds + 0.1), [this, icon] { shineBehind(*icon); }}));
        delaySeconds += secondsBetween(order.size());
    }
}

// Adds a light behind the icon. The light is also behind all other icons, because otherwise it would make their names
// hard to read.
void RewardBand::shineBehind(const propIconName& icon)
{
    const Node& node = icon.node();
    const Vec2 anchorOffset{node.anchor().x * node.width(), node.anchor().y * node.height()};
    const Vec2 place = node.position() + child(node, "PropIcon").position() - anchorOffset;
    Sprite& rays = ImageBg().create<Sprite>("theme/rays.png");
    rays.setSize(230, 230);
    rays.setPosition(place);
    SP& flash = ImageBg().add(SP::create("ui_0371"));
    flash.setPosition(place);
    flash.setAnimation(0, "1");
}

void RewardBand::showTitle(std::string_view nodeName, std::string_view picture)
{
    const Node& top = getChildByName("NodeTop", &ImageBg());
    for (const std::string_view title : {"title", "SpriteTitle"})
        child(top, title).setVisible(title == nodeName);
    child<Sprite>(top, nodeName).setPicture(picture);
}

// --- received items ---

NewGetPropsUI::NewGetPropsUI(Node* scene, const Value& rewards)
    : RewardBand("ui_common/l_new_get_reward_box", scene, rewards, 30)
{
    ButtonSure().onTap([this] {
        BUTTON_SOUND();
        closeUI();
    });
    rotateLight();
    showScaleEffect(&PanelBase());
    GET_REWARD_SOUND();
}

NewGetPropsUI& NewGetPropsUI::open(const Value& rewards)
{
    Node* scene = gFun.scene->getCurScene();
    return scene->add(make<NewGetPropsUI>(scene, rewards), LOCAL_ZORDER_SCENE_UI_TOP);
}

void NewGetPropsUI::openAfter(Node& effect, const Value& rewards, std::function<void(NewGetPropsUI& box)> opened)
{
    afterRemoval(effect, [rewards, opened = std::move(opened), scene = Weak<Scene>(effect.scene())] {
        constexpr double readingSeconds = 3;
        NewGetPropsUI& box = open(rewards);
        // On another screen, a tutorial may begin at any time. It would block the box's button.
        if (box.scene() != scene.get())
            box.autoClose(readingSeconds);
        if (opened)
            opened(box);
    });
}

void NewGetPropsUI::rotateLight()
{
    Node& light = getChildByName("Sprite_TopBg", &PanelBase());
    const Node& band = ImageBg();
    light.setPosition(band.position() + Vec2{0, band.height() / 2 + 76});
    light.run(forever(rotateBy(3, 179.22)));
}

void NewGetPropsUI::autoClose(double seconds)
{
    after(seconds, [this] { closeUI(true); });
}

void NewGetPropsUI::closeUI(bool byItself)
{
    const auto closed = std::exchange(closed_, nullptr);
    close();
    if (closed)
        closed(byItself);
}

/*
 * Opens three explanatory boxes that differ in layout, text and placement. Each opener builds a
 * rich text with coloured keywords and hands it to openTips(), which loads the layout, puts the
 * text on its ground and adds the box to the current scene. The position is passed as a function
 * of the ground's size, because that size is known only after the layout has been loaded.
 */
#include "scene/common/helptips.h"

#include "common/richtext.h"
#include "data/datadefine.h"
#include "scene/scenefun.h"

namespace {

void openTips(std::string_view layout, const Ref<richText>& text, Vec2 anchor, Vec2 (*place)(Size))
{
    const auto tips = make<baseUI>(layout, sceneFun.getCurScene());
    Node &base = tips->getChildByName("PanelBase"), &ground = child(base, "PanelBg");
    text->adaptHeight();
    // With the anchor {0.5, 0}, place() gives the middle of the text's lower edge, so a longer
    // text grows upwards from there. With {0.5, 0.5} it gives the text's centre.
    text->setAnchor(anchor);
    text->setPosition(place(ground.size()));
    ground.add(text, 50);
    tips->closedBy(ground, {"PanelMask", "Button_close"});
    sceneFun.getCurScene()->add(tips, LOCAL_ZORDER_SCENE_UI_TOP);
    tips->showScaleEffect(&base);
}

} // namespace

void openFenchenTips()
{
    const auto text = richText::create(30, {}, {800, 150}, 13);
    text->setStringWithKeyword("挑战粉尘幻境会获取大量粉尘，商城卡包开出重复英雄 \r时会自动转换成粉尘！ ",
        {{"粉尘幻境", {255, 70, 255}}, {"粉尘", {44, 232, 255}}, {"重复英雄", {255, 134, 63}}});
    text->enableOutline({0, 0, 0, 225}, 2);
    openTips("ui_common/l_fenchen_tips_layer", text, {0.5, 0.5},
        [](Size ground) { return Vec2{ground.width / 2 + 25, ground.height / 2}; });
}

void openJinghuaTips()
{
    const auto text = richText::create(30, {}, {700, 150}, 13);
    text->setStringWithKeyword("挑战机械幻境可获得大量智慧能量，黑市商人和竞技场商店也可以兑换智慧能量。 ",
        {{"机械幻境", {255, 60, 255}}, {"竞技场商店", {255, 200, 0}}, {"智慧能量", {50, 255, 255}}, {"黑市商人", {255, 200, 0}}});
    openTips("ui_common/l_jinghua_tips_layer", text, {0.5, 0},
        [](Size ground) { return Vec2{ground.width / 2 + 5, 100}; });
}

void openBondTips()
{
    const auto text = richText::create(24, {}, {800, 150}, 13);
    text->setStringWithKeyword("\u3000\u3000玩家获得英雄后（无需上阵），根据对应卡牌点亮属性加成面板，再点击“激活”按钮，花费一定金币即可激活属性加成。英雄间的属性加成，一经激活则永久生效。",
        {{"英雄", {252, 200, 0}}, {"激活", {40, 255, 53}}});
    openTips("ui_rolegrow/l_passivesinfoui", text, {0.5, 0},
        [](Size ground) { return Vec2{ground.width / 2 + 5, 80}; });
}

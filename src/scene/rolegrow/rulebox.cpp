/*
 * Lays out a text with highlighted keywords inside the caller's layout and connects the nodes that
 * close the box, while open() also adds it to the current scene.
 */
#include "scene/rolegrow/rulebox.h"

#include "data/datadefine.h"
#include "scene/scenefun.h"

ruleBox::ruleBox(Node* scene, std::string_view layout, std::string_view text,
    const richText::Keywords& keywords, double font)
    : baseUI(layout, scene)
{
    constexpr double margin = 60, ribbon = 36;
    Node &base = getChildByName("PanelBase"), &ground = childNode(base, "PanelBg");
    const auto shown = richText::create(font, {}, {ground.width() - 2 * margin, 150}, 13);
    shown->setStringWithKeyword(text, keywords);
    // The height must be final before the text is centred below the ribbon: a ground 436 high
    // gives y = (436 - 36) / 2 = 200.
    shown->adaptHeight();
    shown->setAnchor(0.5, 0.5);
    shown->setPosition(ground.width() / 2 + 5, (ground.height() - ribbon) / 2);
    ground.add(shown, 50);
    closedBy(base, {"PanelMask", "close"});
    setVisible(true);
    showScaleEffect(&base);
}

void ruleBox::open(std::string_view layout, std::string_view text, const richText::Keywords& keywords, double font)
{
    Node* scene = sceneFun.getCurScene();
    scene->add(make<ruleBox>(scene, layout, text, keywords, font), LOCAL_ZORDER_SCENE_UI_TOP);
}

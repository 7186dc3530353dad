/*
 * Finds a glyph's table row by its id and stage, and draws its picture and rim from it, with a
 * looping glow for a quality of 5 or more.
 */
#include "scene/rolegrow/glyphsicon.h"

#include "common/spine.h"
#include "tools/records.h"

Value glyphRow(const Value& glyph) { return getGlyphsDataByIdAndStage(glyph["id"], glyph["Stage"].integer()); }

void glyphs_Icon::setIcon(const Value& kind, const Value& stage)
{
    constexpr int best = 5;
    const Value row = getGlyphsDataByIdAndStage(kind, stage.integer());
    if (!row.isRecord())
        return logWarning("cannot show the glyph %s: the tables have no stage %s of it", kind.toText(), stage.toText());
    Node& panel = getChildByName("Panel_main");
    child<Sprite>(panel, "Image_icon").setPicture("images/glyphs/" + row["AttributeIcon"].text());
    child<Sprite>(panel, "Image_frame").setPicture(format("images/glyphs/rim%d.png", row["quality"].integer()));
    // An icon can be set again, so the old glow goes first; a lower quality would otherwise keep
    // it.
    if (glow_)
        glow_->remove();
    glow_ = nullptr;
    if (row["quality"].integer() < best)
        return;
    SP& glow = childNode(panel, "Node_effect_pos").add(SP::create("ui_0192"));
    glow.setAnimation(0, "1_4", true);
    glow_ = &glow;
}

// A glyph: its sign, and a rim for its quality.
//
//   binding<glyphs_Icon>(layoutNode).setIcon(glyph["id"], glyph["Stage"]);   a node that includes ui_common/n_glyphs_icon
#pragma once

#include "scene/base/baseui.h"

Value glyphRow(const Value& glyph); // of a role's glyph; missing where the table has none

class glyphs_Icon : public baseCustomWidget {
public:
    static constexpr const char *_name = "glyphs_Icon", *_bindRes = "ui_common/n_glyphs_icon";
    void setIcon(const Value& kind, const Value& stage);

private:
    Weak<Node> glow_;
};

// The icon of a glyph, with a frame that shows its quality.
//
//   binding<glyphs_Icon>(node).setIcon(glyph["id"], glyph["Stage"]); // `node` includes ui_common/n_glyphs_icon
#pragma once

#include "scene/base/baseui.h"

Value glyphRow(const Value& glyph); // the table row of a role's glyph, or a missing value if there is none

class glyphs_Icon : public baseCustomWidget {
public:
    static constexpr const char *_name = "glyphs_Icon", *_bindRes = "ui_common/n_glyphs_icon";
    void setIcon(const Value& kind, const Value& stage);

private:
    Weak<Node> glow_;
};

// A few sentences about a rule of growing, in a box of its own layout: PanelMask, PanelBase with PanelBg and close.
#pragma once

#include "common/richtext.h"
#include "scene/base/baseui.h"

class ruleBox : public baseUI {
public:
    ruleBox(Node* scene, std::string_view layout, std::string_view text, const richText::Keywords& keywords, double font);
    // Above the current screen.
    static void open(std::string_view layout, std::string_view text, const richText::Keywords& keywords, double font = 24);
};

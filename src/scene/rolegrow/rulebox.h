// A box that explains a rule of the growth screen. Each caller has its own layout, with the nodes PanelMask and
// PanelBase, and in PanelBase the nodes PanelBg and close.
#pragma once

#include "common/richtext.h"
#include "scene/base/baseui.h"

class ruleBox : public baseUI {
public:
    ruleBox(Node* scene, std::string_view layout, std::string_view text, const richText::Keywords& keywords, double font);
    // Opens the box on the current screen.
    static void open(std::string_view layout, std::string_view text, const richText::Keywords& keywords, double font = 24);
};

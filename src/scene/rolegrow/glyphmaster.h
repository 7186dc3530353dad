// The box about the two glyph masters, one for strengthening and one for carving. A master gives the role a bonus. Its
// level depends on the weakest of the role's six glyphs.
#pragma once

#include "scene/base/baseui.h"

class Glyphs;

class Glyhps_master : public baseUI {
public:
    Glyhps_master(Node* scene, Glyphs& page);

private:
    void choose(int master);
    void updateUI();
    void showGlyphs();
    void showBonuses(int level, int top);
    void openGlyph(int slot);
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }
    Node& description() const { return childNode(panel(), "Panel_des"); }

    Glyphs& page_;
    int master_;
};

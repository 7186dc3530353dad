// How far all six glyphs are from the next level of the strengthen master or the carving master, and what it brings.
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

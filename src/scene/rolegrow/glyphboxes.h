// The small boxes of the glyph page: the rules, the price of strengthening all glyphs, and the results.
#pragma once

#include "scene/base/baseui.h"

// The base class of the boxes that show a result. A touch anywhere closes them.
class GrowResult : public baseUI {
public:
    GrowResult(std::string_view layout, Node* scene, std::function<void()> closed = {});

protected:
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }
    Node& changePanel() const { return childNode(panel(), "Panel_change"); }
};

struct Glyphs_master_box : GrowResult {
    // Shows that a "master" has reached a new level. A master is a bonus that grows with the levels of all glyphs.
    // `master` is glyphs::strengthenMaster or glyphs::carvingMaster, and `record` is its record in the role's
    // `glyphsGroup`.
    Glyphs_master_box(Node* scene, int master, const Value& record);
};

struct Glyphs_strengthen_success_box : GrowResult {
    Glyphs_strengthen_success_box(Node* scene, const Value& group, const Value& reply, double masterBefore);
};

struct Glyphs_Carved_box : GrowResult {
    Glyphs_Carved_box(Node* scene, const Value& glyph, std::function<void()> closed);
};

class Glyphs_upStageBox : public baseUI {
public:
    Glyphs_upStageBox(Node* scene, const Value& glyph, const Value& refund); // `refund`: [{id, count}, ...]

private:
    void showRefund(const Value& refund);
    void reveal(int place, const Value& item);
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }
};

struct glyphs_rule_UI : baseUI {
    explicit glyphs_rule_UI(Node* scene);
};

struct Glyphs_strengthen_srue_box : baseUI {
    Glyphs_strengthen_srue_box(Node* scene, double cost, std::function<void()> strengthen);
};

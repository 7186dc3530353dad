// The page with the six glyphs of the selected role. Gold strengthens them, one at a time or all together. Ink carves
// them, and stones raise them to their next stage.
#pragma once

#include "scene/rolegrow/growpage.h"

class Glyhps_info_ui;

// The levels to which the player's gold can raise a role's glyphs. The weakest glyph is always strengthened next.
struct GlyphPlan {
    Value newLevels; // the new level of each glyph; 0: unchanged
    double cost = 0;
    bool allAtMaximum = false;
};
GlyphPlan canStrengthenGlyphs(const Value& group, std::int64_t roleLevel, double gold);

class Glyphs : public GrowPage {
public:
    explicit Glyphs(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;

    void showGlyphsInfoUI(int slot);
    void showMaster(); // shows the new level of the carving master (see glyphmaster.h), if it was not shown yet
    void showStrengthMaster();
    // Strengthens a glyph without blocking touches, so that the player can tap again.
    void sendUpGlyphs(const Value& newLevels) const;
    void sendUpGlyphsCarved(const Value& ink, int count, int slot) const;
    void sendUpGlyphsStage(int slot) const;
    Value group() const { return role().data["glyphsGroup"]; }
    const GrowRole& owner() const { return role(); }

private:
    void strengthenAll();
    void onRecUpGlyphsMess(const Value& reply);
    void onRecUpGlyphsMessOne(const Value& reply);
    void onRecUpGlyphsCarvedMess(const Value& reply);
    void onRecUpGlyphsUpStage(const Value& reply);

    Weak<Glyhps_info_ui> glyphs_info;
    bool isupMaster = false;
};

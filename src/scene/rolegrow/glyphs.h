// The six glyphs of the chosen role. Gold strengthens them, one after the other or all at once; ink carves them, and
// stones bring them to their next stage.
#pragma once

#include "scene/rolegrow/growpage.h"

class Glyhps_info_ui;

// Always the weakest next, as long as the gold lasts.
struct GlyphPlan {
    Value up; // the new level of each glyph, 0 for those that stay
    double cost = 0;
    bool allFull = false;
};
GlyphPlan canStrengthenGlyphs(const Value& group, std::int64_t roleLevel, double gold);

class Glyphs : public GrowPage {
public:
    explicit Glyphs(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;

    void showGlyphsInfoUI(int slot);
    void showMaster(); // what a carving has brought the master, once
    void showStrengthMaster();
    void sendUpGlyphs(const Value& up) const; // of one, while taps go on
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

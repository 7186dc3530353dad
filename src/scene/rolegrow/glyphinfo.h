// One glyph: gold raises its strength, ink its carving, and stones bring it to its next stage. Ink flows for as long as
// a finger rests on it; the request goes out when the finger leaves.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/rolegrowmainui.h"

class Glyphs;

class Glyhps_info_ui : public baseUI {
public:
    Glyhps_info_ui(Node* scene, Glyphs& page, int slot);

    void updateUI();
    void upGlyhpsLevel(const roleGrowMainUI::Changes& changes, bool masterRose);
    void UpGlyphsUpStage(const Value& reply);
    void undoCarving(); // it was refused
    void undoStrengthening();
    void thingsChanged(const Value& push); // in the bag
    void update(double dt) override;

private:
    void refreshOther();
    void refreshStrengthenPanel();
    void refreshCarvedPanel();
    void refreshExpBar();
    void showInk(int cell);
    void strengthen();
    void sendStrength();
    void advance();

    void press(int cell);
    void letGo(bool inside);
    void feed();
    void changeCarvedExp(double gain);
    void showUpCarvedEffect();
    void tellCarved();
    void tellLater(double seconds, std::function<void()> result);
    void tellNext();
    void pulse(std::initializer_list<const char*> labels, Node& panel);

    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }
    Node& left() const { return childNode(panel(), "Panel_left"); }
    Node& strength() const { return childNode(panel(), "Panel_strengthen"); }
    Node& carving() const { return childNode(childNode(panel(), "Panel_carved"), "Panel_content"); }
    double carvedExpOf(int level) const;

    Glyphs& page_;
    std::vector<std::function<void()>> results_; // boxes that wait for an effect to end, or for this panel
    Value glyph_; // the live record
    int slot_;
    catapult* changes_ = nullptr;
    double bannerTime_ = 0; // since the last banner began; 0 when none runs

    int taps_ = 0;               // for its strength, of which the server has not heard yet
    bool strengthening_ = false; // it is being asked
    int held_ = 0, usedCell_ = 0; // cells of ink, from 1
    int fed_ = 0;                 // so much of it, until the bag knows
    bool asked_ = false;          // the finger has left, and the request is out
    bool wasFull_ = false, advancing_ = false;
    double stepTime_ = 0;
    Value before_; // the carving
};

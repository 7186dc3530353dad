// The box about one glyph. Gold strengthens the glyph, ink carves it, and stones raise it to its next stage. Ink is
// used up for as long as the finger stays on the ink's icon, and the request is sent when the finger is lifted.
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
    void undoCarving(); // undoes the carving since the finger went down, because the server has refused it
    void undoStrengthening();
    void handleItemChange(const Value& push); // `push`: the changed item of the bag
    void update(double dt) override;

private:
    void refreshOther();
    void refreshStrengthenPanel();
    void refreshCarvedPanel();
    void refreshExpBar();
    void showInk(int cell);
    void strengthen();
    void sendStrength();
    void requestNextStage();

    void press(int cell);
    void endPress(bool inside);
    void useInk();
    void changeCarvedExp(double gain);
    void showUpCarvedEffect();
    void showCarvedResult();
    void showResultLater(double seconds, std::function<void()> result);
    void showNextResult();
    void pulseLabels(std::initializer_list<const char*> labels, Node& panel);

    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }
    Node& leftPanel() const { return childNode(panel(), "Panel_left"); }
    Node& strengthenPanel() const { return childNode(panel(), "Panel_strengthen"); }
    Node& carvingPanel() const { return childNode(childNode(panel(), "Panel_carved"), "Panel_content"); }
    double carvedExpOf(int level) const;

    Glyphs& page_;
    // Functions that open result boxes. They are called when an effect ends, or when this box closes.
    std::vector<std::function<void()>> results_;
    Value glyph_; // the glyph in the role's own record, not a copy
    int slot_;
    catapult* changeNotices_ = nullptr;
    double bannerSeconds_ = 0; // seconds since the success banner started; 0: no banner is shown

    int unsentTaps_ = 0;         // taps on the button for strengthening that are not sent yet
    bool strengthening_ = false; // a request for strengthening is pending
    // Each kind of ink has a cell with its icon. The cells are numbered from 1. pressedCell_ is the cell under the
    // finger, or 0 for none, and lastCell_ the cell that was used last.
    int pressedCell_ = 0, lastCell_ = 0;
    int usedInk_ = 0;          // ink that was used, but is still counted in the bag
    bool carvingSent_ = false; // the finger was lifted, and the request has been sent
    bool wasFull_ = false, isAdvancing_ = false;
    double secondsSinceInk_ = 0;
    Value glyphBeforePress_; // a copy of the glyph before the finger went down, for undoCarving()
};

// The box about a piece of enchanted gear that the role wears: what the next level gives and costs, and buttons to
// replace the piece or to take it off.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/enchantrules.h"

class enchant;

class enchantDo : public baseUI {
public:
    enchantDo(Node* scene, enchant& page, int slot);

    void updateInfo();
    void handleGearChange(); // updates the box after the role's gear has changed
    // Called after a request to upgrade this piece of gear. `done` is false if the server has refused.
    void fumoBack(bool done);
    // Called after a request to dismantle the piece of gear in Upgrade::substitute. `done` is false if the server has
    // refused.
    void handleDismantled(bool done);

private:
    void showLevels(const Value& item);
    void showMaterials();
    void upgrade();
    void takeOff();
    Value item() const;
    Widget& bg() const { return getChildByName<Widget>("bg"); }
    Node& leftPanel() const { return childNode(bg(), "left"); }
    Node& rightPanel() const { return childNode(bg(), "right"); }

    enchant& page_;
    int slot_;
    enchanting::Upgrade upgrade_;
    // True while a piece of gear (Upgrade::substitute) is being dismantled to get the material for this upgrade. The
    // upgrade is requested as soon as this has succeeded.
    bool autoRelive = false;
    bool isPlaying_ = false;
};

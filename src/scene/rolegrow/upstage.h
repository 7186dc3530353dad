// The page for the next star of the selected role. The role needs eight pieces of equipment, which can be put on and
// crafted here, and then evolve stones and gold. (Quality stages are on the page upStar.)
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/starset.h"

#include <array>

class equipIcon;

class upStage : public GrowPage {
public:
    explicit upStage(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;

private:
    static constexpr std::size_t slotCount = 8;
    void showSet();
    void updateButton();
    void showBeam(std::size_t slot, bool lit);
    void touchPiece(std::size_t slot);
    void putOn(std::size_t slot); // puts on the piece of equipment in the bag that fits this slot
    void touchAutoEquip();
    void touchUpStage();
    void touchView();
    void autoEquip(); // crafts one missing piece of equipment; if none can be crafted, puts on all pieces
    void sendAddEquipSet(int slot); // `slot`: the number of an equipment slot, from 1; 0: all slots
    void sendUpStar();
    void backAddEquip(const Value& reply);
    void backUpStage();
    void playPiecesUsedUp();
    void flyLightToStar(std::size_t slot);
    void handleRefusal();
    void stopEffects();

    StarSet starSet_;
    std::array<equipIcon*, slotCount> icons_{};
    std::array<double, 5> attrTabBackup_{}; // the primary attributes before the new star
    Value shownRole_; // record of the shown role
    Value requestedRole_; // record of the role in the last request; another role may be selected by now
    bool isAutoEquit_ = false; // pieces of equipment are being crafted and put on automatically
    bool isUpStageEquit_ = false; // the role gets its next star as soon as it wears all pieces of equipment
    bool isPlaying_ = false;
};

// A box that lists the equipment for each of the next upgrades of the role's stars.
class upStarInfoUI : public baseUI {
public:
    upStarInfoUI(Node* scene, const GrowRole& role, std::function<void()> closed);

private:
    void fill(const GrowRole& role);
    void touchPiece(const Value& id);
    Widget& panel() const { return getChildByName<Widget>("panelUpStage"); }
};

// The next star of the chosen role: eight pieces are put on or made, then stones and gold light it.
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
    static constexpr std::size_t slots = 8;
    void showSet();
    void updateButton();
    void showBeam(std::size_t slot, bool lit);
    void touchPiece(std::size_t slot);
    void touchAutoEquip();
    void touchUpStage();
    void touchView();
    void autoEquip(); // makes the first piece that is missing, or has all put on
    void sendAddEquipSet(int slot); // 0: all
    void sendUpStar();
    void backAddEquip(const Value& reply);
    void backUpStage();
    void handOver();
    void giveLight(std::size_t slot);
    void refused();
    void stop();

    StarSet set_;
    std::array<equipIcon*, slots> icons_{};
    std::array<double, 5> attrTabBackup_{}; // the primary attributes before the star
    Value whose_;                           // who is shown; the next three are about him
    Value asked_;                           // for whom the server was asked last: somebody else may have been chosen since
    bool isAutoEquit_ = false;              // pieces are being made and put on
    bool isUpStageEquit_ = false;           // and the star follows by itself
    bool playing_ = false;
};

// The pieces of the steps to come.
class upStarInfoUI : public baseUI {
public:
    upStarInfoUI(Node* scene, const GrowRole& role, std::function<void()> closed);

private:
    void fill(const GrowRole& role);
    void touchPiece(const Value& id);
    Widget& panel() const { return getChildByName<Widget>("panelUpStage"); }
};

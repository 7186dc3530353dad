// The page with the bonds of the selected role. A bond is a passive skill that gives a permanent bonus. It can be
// activated for gold when the player has all heroes that the bond requires.
#pragma once

#include "engine/scroll.h"
#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

#include <array>

enum class BondState { HeroesMissing, Ready, Active };
BondState bondState(const GrowRole& role, const Value& bond); // `bond`: an id of the table `talent`
// Returns the index of the bond (a passive skill) that is selected when the page opens: the one after the last active
// bond.
std::size_t nextBond(const GrowRole& role, const Value& bonds);

class tuJianRole;

class passiveSkillItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "passiveSkill", *_bindRes = "ui_rolegrow/n_passiveskillitem";
    explicit passiveSkillItem(const Value& bond) : bond_(bond) {}

    void onAttach() override;
    void updateUI(const GrowRole& role);
    void setIsSelect(bool selected); // bonds that are not selected are smaller and need less room
    const Value& bond() const { return bond_; }

private:
    Value bond_;
};

class passiveSkill : public GrowPage {
public:
    explicit passiveSkill(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;
    void handlePageLeft() override;

private:
    void build();
    void select(std::size_t place);
    void showItems();
    void showBond();
    void showCards(const Value& heroes);
    void playActivation(const Value& bond);
    Node& cardPositionNode(std::size_t card, std::size_t count) const;
    template <class T = Node> T& bondPart(std::string_view name) const { return child<T>(part("bonds"), name); }
    engine::ListView& list() const { return bondPart<engine::ListView>("ListView"); }

    std::vector<passiveSkillItem*> items_;
    std::array<Node*, 3> cards_{};
    std::size_t selected_ = 0;
    std::string shownRole_;
    bool isPlaying_ = false;
};

// The page for the next quality stage of the selected role, with its price and its gains, and the box that shows the
// new stage afterwards. (Stars are on the page upStage.)
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

struct NextStage {
    int quality = 1, stage = 1; // the next quality and stage; quality 0: the role already has the last stage
    double level = 0, gold = 0; // the role level and the gold that the next stage needs
    Value materials;            // [{id, num}]
    std::string bonus;          // text about the bonus that the stage unlocks; "" for none
    Value skill;                // row of the skill that the stage unlocks, or a missing value if there is none

    bool exists() const { return quality > 0; }
    bool canPay() const;
};
NextStage nextStage(const GrowRole& role);
Value skillOfQuality(const GrowRole& role, int quality);
std::string bonusText(const Value& extraAttribute); // a row of the table `extraattribute`

class upStar : public GrowPage {
public:
    explicit upStar(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;

private:
    void showMaterials(const NextStage& next);
    void showAttributes(const NextStage& next);
    void playStageEffect();
    static void moveDoors(Node& place, bool open);
    bool playing_ = false;
};

class Upa_star_box : public baseUI {
public:
    Upa_star_box(Node* scene, const GrowRole& role, double oldForce, double newForce);
    void onEnter() override;

private:
    void fillSkill(const GrowRole& role);
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }
};

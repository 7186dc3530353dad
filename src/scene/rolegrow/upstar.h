// The next quality stage of the chosen role: what it takes and what it gives; and the box that tells of it afterwards.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

struct Advance {
    int quality = 1, stage = 1;   // reached with it; quality 0: there is none left
    double level = 0, gold = 0;   // needed
    Value materials;              // [{id, num}]
    std::string bonus;            // what the stage unlocks; "" for nothing
    Value skill;                  // a row, when a new colour brings one

    bool exists() const { return quality > 0; }
    bool canPay() const;
};
Advance nextAdvance(const GrowRole& role);
Value skillOfQuality(const GrowRole& role, int quality);
std::string bonusText(const Value& extraAttribute); // a row

class upStar : public GrowPage {
public:
    explicit upStar(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;

private:
    void showMaterials(const Advance& next);
    void showAttributes(const Advance& next);
    void drawTogether();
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

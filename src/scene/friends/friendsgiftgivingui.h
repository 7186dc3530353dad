// Box in which the player chooses a gift for a friend, and how many of it to give. It shows by how much the friend's
// affinity will rise.
#pragma once

#include "scene/friends/friendsscene.h"

class friendsGiftGivePackUI : public baseUI {
public:
    friendsGiftGivePackUI(friendsScene& scene, const Value& record);
    const Value& record() const { return record_; }
    void updateUI(); // updates how many gifts of each kind the player has

private:
    void fill();
    void choose(const Value& giftId);
    void change(int by);
    void give();
    void showGiftResult(double affinityBefore);
    void showNumbers();
    double owned() const;
    double totalAffinity() const; // the affinity that all chosen gifts give together
    Node& base() const { return getChildByName("PanelBase"); }
    void showAffinity(double affinity);

    Value record_, chosen_; // `record_`: the friend; `chosen_`: the selected gift's row in the table `object`, if any
    double count_ = 0;
    std::vector<Node*> icons_;
    std::vector<Value> gifts_; // rows of the table `object`, in the order of `icons_`
};

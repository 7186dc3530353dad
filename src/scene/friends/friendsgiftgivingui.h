// A gift for a friend: which one, how many, and what it will mean to him.
#pragma once

#include "scene/friends/friendsscene.h"

class friendsGiftGivePackUI : public baseUI {
public:
    friendsGiftGivePackUI(friendsScene& scene, const Value& record);
    const Value& record() const { return record_; }
    void updateUI(); // how many one has may have changed

private:
    void fill();
    void choose(const Value& giftId);
    void change(int by);
    void give();
    void given(double affinity);
    void showNumbers();
    double owned() const;
    double worth() const; // of all that is chosen
    Node& base() const { return getChildByName("PanelBase"); }
    void showAffinity(double affinity);

    Value record_, chosen_; // a row of `object`
    double count_ = 0;
    std::vector<Node*> icons_;
    std::vector<Value> gifts_; // what they show
};

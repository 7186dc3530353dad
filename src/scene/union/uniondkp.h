// The guild's fourth page: the auction, where what its raids have brought is paid with points.
#pragma once

#include "scene/union/unionscene.h"

class pageViewEx;

class uniondkp : public unionPage {
public:
    explicit uniondkp(Node* hall);
    void bid(const Value& lot, double dkp);
    double own() const { return hall().unionData["myData"]["DKP"].number(); } // the player's points

private:
    void load();
    void take(const Value& reply);
    void setOwn(const Value& dkp);
    void fill(Node& page, int entry);
    void showArrows();

    Value shop_, flag_ = 0; // as last adopted
    pageViewEx* pages_ = nullptr;
};

class dkp_item : public baseCustomWidget { // one thing under the hammer
public:
    static constexpr const char *_name = "dkp_item", *_bindRes = "ui_union/n_dkp_item";
    explicit dkp_item(uniondkp& auction) : auction_(auction) {}
    void onAttach() override;
    void updateData(const Value& lot);

private:
    uniondkp& auction_;
    Value lot_;
};

double currentPrice(const Value& lot);

class jingpai_dialog : public baseUI { // a bid
public:
    jingpai_dialog(uniondkp& auction, const Value& lot);

private:
    void raise();
    void buyOut();
    void bid();
    void showOffer();
    uniondkp& auction_;
    Value lot_;
    double offer_;
};

class yikoujia_dialog : public baseUI {
public:
    yikoujia_dialog(uniondkp& auction, const Value& lot);
};

class jingpai_result : public baseUI { // what has been sold
public:
    jingpai_result(Node* scene, const Value& sold);
};

// The guild's fourth page: the auction of items from the guild's raids. Members pay with DKP, the guild's points.
#pragma once

#include "scene/union/unionscene.h"

class pageViewEx;

class uniondkp : public unionPage {
public:
    explicit uniondkp(Node* scene);
    void bid(const Value& lot, double dkp);
    double ownDkp() const { return guildScene().unionData["myData"]["DKP"].number(); } // the player's DKP

private:
    void load();
    void handleReply(const Value& reply);
    void setOwnDkp(const Value& dkp);
    void fill(Node& page, int entry);
    void showArrows();

    // lots_: the items in the auction; lotsVersion_: their version number from the server
    Value lots_, lotsVersion_ = 0;
    pageViewEx* pages_ = nullptr;
};

class dkp_item : public baseCustomWidget { // an item in the auction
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

class jingpai_dialog : public baseUI { // the box for a bid
public:
    jingpai_dialog(uniondkp& auction, const Value& lot);

private:
    void raiseOffer();
    void buyOut();
    void bid();
    void showOffer();
    uniondkp& auction_;
    Value lot_;
    double offer_;
};

class yikoujia_dialog : public baseUI { // asks whether to buy an item at its fixed price
public:
    yikoujia_dialog(uniondkp& auction, const Value& lot);
};

class jingpai_result : public baseUI { // the list of finished auctions
public:
    jingpai_result(Node* scene, const Value& sold);
};

// What the main role wears: the outfits of his class, tried on by a tap, worn when they are his, bought otherwise.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

std::vector<Value> outfitsOf(const Value& roleType); // rows; each one's place, from 1, is its number
bool ownsOutfit(int number);
bool canSpareForOutfit(); // gold for one better than all that he has, and much more

class clothesIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "clothesIcon", *_bindRes = "ui_rolegrow/n_clothes_icon";

    void onAttach() override;
    void setIcon(const Value& outfit); // a row
    void setCurrImage(bool worn) { getChildByName("Image_curr").setVisible(worn); }
    void setSelect(bool selected) { getChildByName("Image_select").setVisible(selected); }
    void setLock(bool locked);
    void setUnlockSpine(); // it opens, and is gone
};

class change_clothes_ui : public GrowPage {
public:
    explicit change_clothes_ui(roleGrowMainUI& screen);
    void updateUI() override;
    void left() override;
    void receive(const Value& reply) override;

private:
    static constexpr int places = 5;
    clothesIcon& icon(int number) const;
    Value outfits() const { return role().data["HuanHua"]; }
    void choose(int number);
    void tryOn(int number); // shows him and his numbers in it
    void wear(int number);  // from now on
    void showIcons();
    void showOutfit();
    void showPrice(const Value& row);
    void buy();
    void onReceiveBuyResult(const Value& reply);

    std::vector<Value> rows_;
    int worn_ = 1, chosen_ = 1;
    bool open_ = false;
};

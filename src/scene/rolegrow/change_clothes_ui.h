// The page with the outfits for the main role's class. A tap on an outfit puts it on if the player owns it. Otherwise
// the role only tries it on, and the player can buy it.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

// Returns the rows of `huanhua` for this class. An outfit's number is its position in this list, from 1.
std::vector<Value> outfitsOf(const Value& roleType);
bool ownsOutfit(int number);

class clothesIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "clothesIcon", *_bindRes = "ui_rolegrow/n_clothes_icon";

    void onAttach() override;
    void setIcon(const Value& outfit); // `outfit`: a row of `huanhua`
    void setCurrImage(bool worn) { getChildByName("Image_curr").setVisible(worn); }
    void setSelect(bool selected) { getChildByName("Image_select").setVisible(selected); }
    void setLock(bool locked);
    void setUnlockSpine(); // shows the lock opening and disappearing

private:
    bool isLocked_ = false;
};

class change_clothes_ui : public GrowPage {
public:
    explicit change_clothes_ui(roleGrowMainUI& screen);
    void updateUI() override;
    void handlePageLeft() override;
    void receive(const Value& reply) override;

private:
    static constexpr int maxOutfits = 5;
    clothesIcon& icon(int number) const;
    Value outfitRecord() const { return role().data["HuanHua"]; }
    void choose(int number);
    void tryOn(int number); // shows the role and its attributes with the outfit, without putting it on
    void wear(int number);  // puts the outfit on
    void showIcons();
    void showOutfit();
    void showPrice(const Value& row);
    void buy();
    void onReceiveBuyResult(const Value& reply);

    std::vector<Value> rows_;
    int wornNumber_ = 1, chosenNumber_ = 1;
    bool isOpen_ = false;
};

// The forge, in which the player makes jewellery. Each piece needs ten blows with the hammer. For each blow, the player
// chooses one of three fires. A more expensive fire gives more points, and more points give a better piece. With each
// piece, the player also gets XinDe, a currency for the forge's shop.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include <array>

class goldAndToken;
class pageViewEx;
class Prop_icon_x;

class jewelUI : public baseUI {
public:
    explicit jewelUI(Node* scene);
    void clickMall();
    void update(double dt) override;

private:
    Node& part(std::string_view name) const { return child(getChildByName("bg"), name); }
    Node& forgePart(std::string_view name) const { return child(part("make"), name); }
    static Value record();
    int blowsAtOnce() const;
    void chooseMakeType(int type);
    void strike(int times);
    void claimPiece();
    void showPiece(const Value& reply, const Value& rank);
    void refreshMaster(bool automatic);
    void rollMasters(const Value& levels);

    void showState(); // updates the whole page; the number of points changes at once
    void updateAfterDoMake();
    void showPrice(); // updates the price on the button that strikes several hammer blows at once
    void showMaster(int craftsman, std::int64_t level);
    void updateQulity();

    goldAndToken* money_ = nullptr;
    Prop_icon_x* piece_ = nullptr;
    // The shown level of each of the three craftsmen, from 1 to 5.
    std::array<std::int64_t, 3> craftsmanLevels_{1, 1, 1};
    int type_ = 1;
    double shownPoints_ = 0; // number of points on the screen; it rises slowly to the real number
    bool isRequesting_ = false;
    bool isRolling_ = false; // the pictures of the new craftsmen are still moving
    Weak<Node> hammer_;
};

class jewelShopUI : public baseUI { // the forge's shop, in which the player pays with XinDe, a currency from the forge
public:
    explicit jewelShopUI(Node* scene);

private:
    void fill(Node& page, int number);
    void showPagePosition();
    void buy(const Value& row);
    pageViewEx* pages_ = nullptr;
    int pageCount_ = 1;
};

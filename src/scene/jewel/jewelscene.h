// Jewellery: ten blows make a batch, and the hotter the fire was, the better is what comes out of it. What the forge
// teaches buys its best pieces.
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
    Node& make(std::string_view name) const { return child(part("make"), name); }
    static Value record();
    int nextBlows() const;
    void chooseMakeType(int type);
    void strike(int times);
    void takeOut();
    void showPiece(const Value& reply, const Value& rank);
    void refreshMaster(bool byItself);
    void rollMasters(const Value& days);

    void updateAfterDoMake();
    void showPrice(); // of several blows at once
    void showMaster(int who, std::int64_t day);
    void updateQulity();

    goldAndToken* money_ = nullptr;
    Prop_icon_x* piece_ = nullptr;
    std::array<std::int64_t, 3> days_{1, 1, 1}; // as they are shown
    int type_ = 1;
    double points_ = 0; // shown ones run after those that there are
    bool asked_ = false;
    Weak<Node> hammer_;
};

class jewelShopUI : public baseUI { // for what the forge has taught
public:
    explicit jewelShopUI(Node* scene);

private:
    void fill(Node& page, int number);
    void showPlace();
    void buy(const Value& row);
    pageViewEx* pages_ = nullptr;
    int count_ = 1;
};

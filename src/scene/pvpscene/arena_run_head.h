// One of the drums that show possible opponents in the arena. When it spins, three heads run upwards in its window. It
// stops at the opponent's head, and a light reveals the opponent's name and strength.
//
//   arena_run_head& drum = binding<arena_run_head>(layoutNode);
//   drum.show(row);                       {UserID, RoleData}
//   drum.spin([this] { allowTaps(); });   spins, and stops at the same opponent
#pragma once

#include "scene/base/baseui.h"

class arena_head;

class arena_run_head : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_run_head", *_bindRes = "ui_pvp/n_arena_run_head";

    void onAttach() override;
    void myUpdate(double dt) override;

    void show(const Value& row);
    void spin(std::function<void()> rests = {});
    void setSp1IsVisible(bool lit); // `lit`: the light of the draw, which moves from drum to drum, is on this one
    bool turns() const { return free_ > 0 || step_ > 0; }
    const Value& userId() const { return userId_; }
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }

private:
    void showName(bool shown);
    void showPower(bool shown);
    void showOthers();
    void place();
    void rise(double way);
    void stopAction();

    Value userId_;
    arena_head* heads_[3] = {}; // the opponent's head, and below it two heads of random players
    Node* light_ = nullptr;
    std::function<void()> rests_;
    double restY_ = 0;
    // A spin is the sum of two movements (see arena_run_head.cpp). free_ is the speed of the first one, in points per
    // second. step_ is the distance that the second one adds in each step, in points. turning_ counts the seconds since
    // the spin began. When it reaches next_, step_ gets smaller.
    double free_ = 0, turning_ = 0;
    double step_ = 0, next_ = 0;
    enum { Running, LastRound, Arriving } phase_ = Running;
};

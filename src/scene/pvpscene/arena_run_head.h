// One of the drums that draw opponents. Three heads run upwards in its window until it comes to rest on the one who
// may be fought; light then shows his name and how strong he is.
//
//   arena_run_head& drum = binding<arena_run_head>(layoutNode);
//   drum.show(row);                       {UserID, RoleData}
//   drum.spin([this] { allowTaps(); });   to the same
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
    void setSp1IsVisible(bool lit); // the draw has come to it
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
    arena_head* heads_[3] = {}; // his own, and two more below it
    Node* light_ = nullptr;
    std::function<void()> rests_;
    double restY_ = 0;
    double free_ = 0, turning_ = 0; // how fast it turns, and for how long it has
    double step_ = 0, next_ = 0;    // what it goes further each step, and when that becomes less
    enum { Running, LastRound, Arriving } phase_ = Running;
};

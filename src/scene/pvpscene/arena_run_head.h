// A reel of a slot machine that shows a possible opponent in the arena. When it spins, three portraits run upwards in
// its window. It stops at the opponent's portrait, and a light reveals the opponent's name and strength.
//
//   arena_run_head& reel = binding<arena_run_head>(layoutNode);  a node that includes ui_pvp/n_arena_run_head
//   reel.showPlayer(row);                                        {UserID, RoleData}
//   reel.spin([] { CHEER_SOUND(); });                            calls the function when the reel has stopped
#pragma once

#include "scene/base/baseui.h"

class arena_head;

class arena_run_head : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_run_head", *_bindRes = "ui_pvp/n_arena_run_head";

    void onAttach() override;
    void myUpdate(double dt) override;

    void showPlayer(const Value& row);
    void spin(std::function<void()> onStop = {});
    void setSp1IsVisible(bool lit); // shows or hides the light that moves from reel to reel while an opponent is chosen
    bool isSpinning() const { return freeSpeed_ > 0 || stepDistance_ > 0; }
    const Value& userId() const { return userId_; }
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }

private:
    void showName(bool shown);
    void showPower(bool shown);
    void showRandomPlayers();
    void resetPositions();
    void moveHeadsUp(double distance);
    void stopAction();

    Value userId_;
    arena_head* heads_[3] = {}; // the opponent's portrait, and below it the portraits of two random players
    Node* light_ = nullptr;
    std::function<void()> onStop_;
    double stopY_ = 0;
    // A spin adds up two movements, which arena_run_head.cpp explains. freeSpeed_: speed of the free run, in points per
    // second. stepDistance_: points by which the portraits also move in each frame. spinSeconds_: seconds since the
    // spin began. nextSlowdown_: value of spinSeconds_ at which stepDistance_ gets smaller.
    double freeSpeed_ = 0, spinSeconds_ = 0;
    double stepDistance_ = 0, nextSlowdown_ = 0;
    enum { Running, LastRound, Arriving } phase_ = Running;
};

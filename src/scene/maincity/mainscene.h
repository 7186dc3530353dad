// mainScene is the home that the player comes back to: his camp's town with the main role, the team
// of the campaign and the spirit that has tasks, and the ways into every system around it.
//
//   mainscene.cpp   the town, who stands in it, what the server is asked on the way in
//   cityevents.cpp  replies that belong to the city, and what other screens tell it
//   mainui, mainbottomui, mainleftui, mainrightui   the entries at the four edges
#pragma once

#include "map/map.h"
#include "scene/base/basescene.h"

class Mailbox;
class mainBottomUI;
class mainLeftUI;
class mainRightUI;
class mainRoleModel;
class mainUI;

class mainScene : public baseScene {
public:
    mainScene();
    ~mainScene() override;

    void onEnter() override;
    void onExit() override;
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

    void updateNPCStatus();
    void updateEmbattleRole(); // who stands with the main role
    void hideRoleInfoUI();
    void addToBagAction(const Ref<Node>& reward);
    void addToGoldAction(const Ref<Node>& reward);
    void addToTokenAction(const Ref<Node>& reward);

    Node* ActionNode = nullptr; // above everything: what flies into a bar
    mainUI* mainui = nullptr;
    mainBottomUI* bottomNode = nullptr;
    mainLeftUI* leftNode = nullptr;
    mainRightUI* rightNode = nullptr;
    Weak<Node> RoleInfoUI, RoleInfoUI1; // cards that other panels put here

    // The loads of the way in, the last to go out first.
    using Load = std::function<void()>;
    std::vector<Load> loads() const;

private:
    static void beginClocks();
    void placeFigures();
    void touched(TouchPhase phase);
    void tapped(Vec2 screenPoint);
    void slideBars(bool in);
    void updateMarks(); // red points, counters, and what moves

    // --- cityevents.cpp ---
    void receive(const Value& packet);
    void afterFirstEvening(); // its gift, while that waits, then the notice, then guides
    void showUpLevelUI(const Value& data);
    void celebrateLater();
    void sendLoadNoticeReq();

    Ref<BattleMap> map_;
    Mailbox* mailbox_ = nullptr;
    mainRoleModel *role_ = nullptr, *npc_ = nullptr;
    struct Companion {
        std::string uid;
        Ref<roleBase> figure;
    };
    std::vector<Companion> companions_; // the front-most first
    Value shown_;                       // the line-up that they were made from
    std::vector<Load> waiting_;
    Weak<Node> celebration_; // of a new level
    double dragFrom_ = 0, mapFrom_ = 0, marksIn_ = 0; // until what has come from the server shows in the marks
    int levelsGained_ = 0;
    bool dragged_ = false, asksForNotice_ = true, entered_ = false;
};

// mainScene is the main city, to which the player returns from all other screens. It shows the town of the player's
// faction with the main role, the heroes of the campaign team and the spirit that gives tasks. Buttons at the edges
// open all features of the game.
//
//   mainscene.cpp   the town, its figures, and the requests that are sent when the player enters
//   cityevents.cpp  the server's replies that concern the city, and events from other screens
//   mainui, mainbottomui, mainleftui, mainrightui   the buttons at the four edges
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
    void updateEmbattleRole(); // shows the main role and the heroes of the campaign team
    void hideRoleInfoUI();
    void addToBagAction(const Ref<Node>& reward);
    void addToGoldAction(const Ref<Node>& reward);
    void addToTokenAction(const Ref<Node>& reward);

    Node* ActionNode = nullptr; // a layer in front of everything, on which rewards fly to the money bars
    mainUI* mainui = nullptr;
    mainBottomUI* bottomNode = nullptr;
    mainLeftUI* leftNode = nullptr;
    mainRightUI* rightNode = nullptr;
    Weak<Node> RoleInfoUI, RoleInfoUI1; // information boxes that hideRoleInfoUI() closes, one in each call

    // The requests that load the player's data when the player enters the city. Each call of update() sends one of
    // them, starting with the last one.
    using EntryRequest = std::function<void()>;
    std::vector<EntryRequest> entryRequests() const;

private:
    static void startTimers();
    void placeFigures();
    void handleTouch(TouchPhase phase);
    void handleTap(Vec2 screenPoint);
    void slideBars(bool in);
    void updateMarks(); // updates the red dots, the counters and the animated icons

    // --- cityevents.cpp ---
    void receive(const Value& packet);
    // After the introductory tutorial, shows the first of these that is due: the free card pack, the server's notice,
    // or the tutorial of a task.
    void showNextAfterTutorial();
    void showUpLevelUI(const Value& data);
    void registerLevelUpEvents();
    void sendLoadNoticeReq();

    Ref<BattleMap> map_;
    Mailbox* mailbox_ = nullptr;
    mainRoleModel *role_ = nullptr, *npc_ = nullptr;
    struct Companion {
        std::string uid;
        Ref<roleBase> figure;
    };
    std::vector<Companion> companions_; // sorted from front to back
    Value shownLineUp_;                 // the line-up that companions_ shows
    std::vector<EntryRequest> pendingLoads_;
    Weak<Node> celebration_; // the panel that celebrates a new level
    Timer noticeTimer_ = 0;  // calls showNextAfterTutorial()
    // marksDelay_: seconds until updateMarks() runs. It runs shortly after a packet has arrived. 0: no update is due.
    double dragStartX_ = 0, mapStartX_ = 0, marksDelay_ = 0;
    int levelsGained_ = 0;
    bool wasDragged_ = false, isNoticeDue_ = true, hasEntered_ = false;
};

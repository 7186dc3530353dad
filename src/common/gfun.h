// Interfaces through which parts of the game call each other without including each other. Each part registers itself
// in gFun. Until then, calls to it do nothing, so callers don't need to check whether it exists.
#pragma once

#include "enginenames.h"

#include <functional>
#include <vector>

class mainScene;

struct TaskFunctions {
    virtual ~TaskFunctions() = default;
    virtual void updateCurTask() {} // finds the current tasks and counts their progress
    virtual void dispose() {}
    virtual void escDispose() {}
};

// The list of tasks in the main city, and the tutorials that tasks start.
struct TaskPanel {
    virtual ~TaskPanel() = default;
    virtual void showTaskUI(mainScene&) {}
    // Handles a reply about tasks. Returns true if no other code needs this reply.
    virtual bool messageUpdata(const Value&, mainScene&) { return false; }
    // Whether tutorials are enabled; some tools for developers disable them.
    virtual bool areTutorialsEnabled() { return false; }
    virtual bool guideTaskPlot() { return false; } // starts the tutorial of the current task; false if it has none
    // Starts the tutorial that follows the battle of a task; the argument is the task's row.
    virtual void guideBehindTaskPlot(const Value&) {}
    // Called when a tutorial has ended too early; the argument is the path of its script.
    virtual void handleTutorialAborted(std::string_view) {}
    // False: buttons of newly unlocked features stay hidden until a tutorial shows them.
    virtual bool showsNewSystemsAtOnce() { return true; }
    virtual void dispose() {}
};

struct VipFunctions {
    virtual ~VipFunctions() = default;
    virtual void refresh() {} // must be called when the role's VIP record has changed
};

struct PlotEngine {
    virtual ~PlotEngine() = default;
    virtual bool isSim() { return false; } // whether the simulated server answers requests, so that a tutorial can run
    virtual void setSim(bool) {}
    virtual void runUICallbackFun() {} // called by a screen when it closes or its animation ends; tutorials wait for it
    // Whether taps on rewards after a battle are disabled, because a tutorial points at them.
    virtual bool isLockWinPropInfo() { return false; }
    virtual void endPlot() {}
    // Whether buttons of newly unlocked features appear without an animation, because a tutorial points at them itself.
    virtual bool isLockSysOpenSpineAni() { return false; }
    // Starts a script by the id of its row in the table `plot`, or by its path. The node is the battle that the script
    // may control. `finished` is called when the script ends, or at once if there is no such script.
    virtual void execPlotScriptByID(const Value&, std::function<void()> finished, Node* = nullptr) { finished(); }
    virtual void execPlotScriptByFile(std::string_view, std::function<void()> finished, Node* = nullptr) { finished(); }
    virtual void setBattleResult(int) {} // one of BATTLE_RESULT; scripts read it
    virtual void switchToNewScene(Node&) {}
    virtual void escDispose() {}
};

struct SimulatedServer {
    virtual ~SimulatedServer() = default;
    virtual bool isExcludMsg(int) { return true; } // whether this command always goes to the real server
    virtual std::vector<Value> getSimData(const Value&) { return {}; } // the replies to a request
};

// The SDK of the distribution channel (the app store or publisher): accounts, payments and statistics.
struct ChannelSdk {
    virtual ~ChannelSdk() = default;
    virtual Value workAuthMark(); // returns a new CLI_AUTH request, which signs in to the game server
    virtual void saveCreateRoleData(std::string_view, const Value&) {}
    virtual void saveLoginData() {}
    virtual void saveLvUpData() {}
    enum Operation { LOGIN, LOGOUT, REGISTER };
    virtual void setAccount(Operation, std::string_view) {}
    virtual void setPayCallBack(std::function<void(const Value&)>) {}
    virtual void pay(const Value&) {}
    virtual bool exit() { return false; } // true if the SDK shows its own dialog before the game ends
};

// Keeps track of the player's unfinished payments. The functions are called when the server reports something about an
// order.
struct ChargeModule {
    virtual ~ChargeModule() = default;
    virtual void orderMade(const Value&) {} // called when the server has created an order; the argument is its number
    virtual void setPayBuff(const Value&) {}
    // Called when the server has received a payment: {trade_no, out_trade_no}.
    virtual void paymentReceived(const Value&) {}
    // Requests the payment's state again after this number of seconds.
    virtual void sendDelayCheckChargeResult(double) {}
    virtual void paymentCredited(const Value&) {} // called when the server has credited the payment
    virtual void dispose() {}
};

struct ActiveModule {
    virtual ~ActiveModule() = default;
    virtual void setBuyInsuranceNum(const Value&) {} // stores how many players have bought insurance (an activity)
    // Whether a running activity of this ACTIVE_TYPE has a reward that can be claimed now.
    virtual bool canClaim(int) { return false; }
    // Returns the state of a reward: {state, condition}. Takes the activity's key and the reward's id.
    virtual Value getLoopActivityState(const Value&, const Value&) { return {}; }
};

// The red dots on buttons, which show that the player can do something there.
struct RedPoints {
    virtual ~RedPoints() = default;
    virtual void refreshAll() {}
    virtual void refresh(int) {} // updates one red dot
    virtual bool isOn(int) { return false; } // updates this red dot and returns whether it is visible
};

struct ChatStore {
    virtual ~ChatStore() = default;
    virtual void processPrivateMess(const Value&) {}
    virtual void processOffLineMess(const Value&) {} // messages that were sent while the player was offline
    virtual bool processPublicMessage(const Value&) { return false; }
    virtual void dispose() {} // also saves unread messages, so the role's record must still exist
};

struct RoleAttributes {
    virtual ~RoleAttributes() = default;
    // Returns the strength of the hero with this uid or, if the uid is empty, of the main role. The number says what is
    // included in the strength. It is one of the constants gCon.role_attributeCalculate_...
    virtual double force(std::string_view, int) { return 0; }
    virtual void saveAll(std::string_view) {} // writes all attributes into a file, for developers
};

// Gives code in lower layers access to functions of the screens, because this code must not include the screens'
// headers.
struct SceneStack {
    virtual ~SceneStack() = default;
    virtual Node* getCurScene() { return nullptr; }
    virtual bool hasEntered() { return true; } // false while the current scene is still being opened
    virtual void dispatchEvent(std::string_view, const Value&) {} // sends an event to the current scene
    virtual bool isJoinedMainScene() { return false; }
    virtual void setChangeClothes(bool) {}
    virtual void setUnionData(const Value&) {} // stores the guild's record; a missing value clears it
    virtual void switchToNewScene(Node&) {}
    virtual void reLogin() {} // signs out and returns to the login
    virtual void dispose() {}
    virtual void escDispose() {}
    // These functions show messages in front of everything else. Messages about the network stay when the scene
    // changes, because the player has to answer them first.
    virtual void toast(std::string_view, double = 1) {}
    virtual void showNetBox(std::string_view, std::function<void()>) {} // a box with one button
    virtual void showNetError(std::function<void()> retry) { retry(); }
};

struct Registry {
    Registry();

    TaskFunctions* task;
    TaskPanel* taskPanel;
    VipFunctions* vip;
    PlotEngine* plotEvent;
    SimulatedServer* simNet;
    ChannelSdk* sdk;
    ChargeModule* charge;
    ActiveModule* activity;
    RedPoints* refreshNodes;
    ChatStore* chat;
    RoleAttributes* attributes;
    SceneStack* scene;

    // Returns the chapter and the map to which a stage belongs: {chapterId, mapId}.
    std::function<Value(const Value& missionId)> getMapDataByMissionId;

    void dispose(); // called when the player returns to the login
    void escDispose(); // called when Escape closes a screen, even in the middle of a tutorial
    void switchToNewScene(Node& scene);
};

extern Registry gFun;

// Registers a function that clears data of the signed-in role, so that the next role doesn't see it. Declare it in the
// file that owns the data:
//
//   const ClearedAtSignOut clearsGuild([] { guild.clear(); });
struct ClearedAtSignOut {
    explicit ClearedAtSignOut(std::function<void()> clear);
};

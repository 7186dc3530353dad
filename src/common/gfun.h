// What parts of the game offer to each other under a short name. Each part registers itself;
// until it does, its calls do nothing, so whoever calls need not ask whether it is there.
#pragma once

#include "house.h"

#include <functional>
#include <vector>

class mainScene;

struct TaskFunctions {
    virtual ~TaskFunctions() = default;
    virtual void updateCurTask() {} // the first open task of each chain, with its progress
    virtual void dispose() {}
    virtual void escDispose() {}
};

// The task panel over the main city, and the guides that tasks begin.
struct TaskPanel {
    virtual ~TaskPanel() = default;
    virtual void showTaskUI(mainScene&) {}
    virtual bool messageUpdata(const Value&, mainScene&) { return false; } // takes the city's replies that are about tasks
    virtual bool guides() { return false; }           // players are taught; developers' walks go without
    virtual bool guideTaskPlot() { return false; }    // begins the current task's guide, if it has one
    virtual void guideBehindTaskPlot(const Value&) {} // what follows a battle for this task, a row of its table
    virtual void guideBroke(std::string_view) {}      // the script that ended before its time
    virtual bool opensSystems() { return true; }      // a new level's systems show at once, not when a guide says so
    virtual void dispose() {}
};

struct VipFunctions {
    virtual ~VipFunctions() = default;
    virtual void refresh() {} // after the role's VIP record has changed
};

struct PlotEngine {
    virtual ~PlotEngine() = default;
    virtual bool isSim() { return false; } // a guide answers requests itself
    virtual void setSim(bool) {}
    virtual void runUICallbackFun() {}                 // a guide that waited for this screen goes on
    virtual bool isLockWinPropInfo() { return false; } // while one points at rewards, they open nothing
    virtual void endPlot() {}
    virtual bool isLockSysOpenSpineAni() { return false; } // while one opens a system itself
    // A row of `plot`, with the battle that it may steer; `finished` is called in any case.
    virtual void execPlotScriptByID(const Value&, std::function<void()> finished, Node* = nullptr) { finished(); }
    virtual void execPlotScriptByFile(std::string_view, std::function<void()> finished, Node* = nullptr) { finished(); }
    virtual void setBattleResult(int) {} // of BATTLE_RESULT, for scripts to read
    virtual void switchToNewScene(Node&) {}
    virtual void escDispose() {}
};

struct SimulatedServer {
    virtual ~SimulatedServer() = default;
    virtual bool isExcludMsg(int) { return true; }                 // goes to the real server in any case
    virtual std::vector<Value> getSimData(const Value&) { return {}; } // canned replies
};

// What the distribution channel's kit is told and asked.
struct ChannelSdk {
    virtual ~ChannelSdk() = default;
    virtual Value workAuthMark(); // a fresh CLI_AUTH request
    virtual void saveCreateRoleData(std::string_view, const Value&) {}
    virtual void saveLoginData() {}
    virtual void saveLvUpData() {}
    enum Operation { LOGIN, LOGOUT, REGISTER };
    virtual void setAccount(Operation, std::string_view) {}
    virtual void setPayCallBack(std::function<void(const Value&)>) {}
    virtual void pay(const Value&) {}
    virtual bool exit() { return false; } // it shows an exit dialog of its own
};

// Payments under way.
struct ChargeModule {
    virtual ~ChargeModule() = default;
    virtual void orderMade(const Value&) {} // the server's number for what is about to be paid
    virtual void setPayBuff(const Value&) {}
    virtual void storePaid(const Value&) {} // the server knows of a payment: {trade_no, out_trade_no}
    virtual void sendDelayCheckChargeResult(double) {} // asks the server again after so many seconds
    virtual void confirmed(const Value&) {} // the server has credited what was asked about
    virtual void dispose() {}
};

struct ActiveModule {
    virtual ~ActiveModule() = default;
    virtual void setBuyInsuranceNum(const Value&) {} // how many players have bought it
    virtual bool canClaim(int) { return false; }     // an activity of ACTIVE_TYPE that runs has a reward waiting
    virtual Value getLoopActivityState(const Value&, const Value&) { return {}; } // of an activity's reward: {state, condition}
};

struct RedDots {
    virtual ~RedDots() = default;
    virtual void refreshAll() {}
    virtual void refresh(int) {} // one node of the tree, by its number
    virtual bool isOn(int) { return false; } // after looking anew
};

struct ChatStore {
    virtual ~ChatStore() = default;
    virtual void processPrivateMess(const Value&) {}
    virtual void processOffLineMess(const Value&) {} // what came while the player was away
    virtual bool processPublicMessage(const Value&) { return false; }
    virtual void dispose() {} // keeps what is unread, while the role is still there
};

struct RoleAttributes {
    virtual ~RoleAttributes() = default;
    virtual double force(std::string_view, int) { return 0; } // of a hero's uid in a mode of the calculator
    virtual void saveAll(std::string_view) {}                 // into a file, for developers
};

// The screens, as the parts below them see them.
struct SceneStack {
    virtual ~SceneStack() = default;
    virtual Node* getCurScene() { return nullptr; }
    virtual bool hasEntered() { return true; }                 // the current scene has
    virtual void dispatchEvent(std::string_view, const Value&) {} // to the current scene
    virtual bool isJoinedMainScene() { return false; }
    virtual void setChangeClothes(bool) {}
    virtual void setUnionData(const Value&) {} // the guild's record; missing clears it
    virtual void switchToNewScene(Node&) {}
    virtual void reLogin() {} // ends the role's time, and back to the login
    virtual void dispose() {}
    virtual void escDispose() {}
    // Boxes that must be seen above everything. Those of the network stay when the scene changes:
    // nothing goes on before they are answered.
    virtual void toast(std::string_view, double = 1) {}
    virtual void showNetBox(std::string_view, std::function<void()>) {} // one button
    virtual void showNetError(std::function<void()> again) { again(); }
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
    RedDots* refreshNodes;
    ChatStore* chat;
    RoleAttributes* attributes;
    SceneStack* scene;

    // Where a stage lies: {chapterId, mapId}.
    std::function<Value(const Value& missionId)> getMapDataByMissionId;

    void dispose(); // the player goes back to the login
    void escDispose(); // a screen is left by a key, whatever it was in the middle of
    void switchToNewScene(Node& scene);
};

extern Registry gFun;

// Whatever belongs to a signed-in role and must not reach the next one says so in its own file:
//
//   const EndsWithRole ends([] { guild.clear(); });
struct EndsWithRole {
    explicit EndsWithRole(std::function<void()> end);
};

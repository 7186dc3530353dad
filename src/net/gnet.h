// The connection to the game server. It sends one request at a time: each waits for the reply to the one before it. At
// most one packet is received in each step of the game loop, and `pdata` contains that packet until the next step. Only
// chat lines and news are received together, because hundreds of them may be waiting. While a request waits for its
// reply, a layer over the screen blocks touches. Before the sign-in and after the connection has ended, requests are
// dropped.
#pragma once

#include "enginenames.h"

#include "native/client.h"
#include "native/notifications.h"
#include "native/web.h"
#include "rules/results.h"

#include <deque>
#include <functional>
#include <map>

enum Command : int; // rules/commands.h

// Returns whether the packet reports success, that is, whether its `result` is the number 0. A missing result is a
// failure.
bool isSuccess(const Value& packet);
std::int64_t resultOf(const Value& packet); // returns `result`: 0 or the reason for a failure; -1 if it is not a number

class GameConnection {
public:
    // The packet that was received in this step of the game loop, or a missing value. Each step replaces it.
    Value pdata;
    // Called before each scene is updated. If the scene is not on top, it is fading out and must not react to packets.
    // `pdata` is then a missing value during its update.
    void setPacketVisible(bool onTop) { pdata = onTop ? packet_ : Value(); }

    // Sends a copy of the record {"cmd": ..., ...}. Its field `tempData` is not sent, but copied to the reply. Touches
    // are blocked until the reply has come. If that takes longer than `lockDelay` seconds, the screen is dimmed, too.
    // With `withoutLock`, touches are not blocked.
    static constexpr double withoutLock = -1;
    void SendPack(const Value& request, double lockDelay = 1);
    // Sends a request and calls `done` with the reply, after the reply's handler in packprocess/receive/ has updated
    // the role's record. `done` is not called if `caller` has been deleted by then.
    //
    //   gNet.request(*this, Value::record({{"cmd", CLI_EAT}, {"id", id}}), [this](const Value& reply) { ... });
    using ReplyHandler = std::function<void(const Value& reply)>;
    void request(Node& caller, const Value& request, ReplyHandler done, double lockDelay = 1);
    void SendToThis(const Value& packet); // lets the client receive this packet as if the server had sent it
    // Sets a function that is called once, with the next packet that has this command, before the packet's handler
    // runs. There is only one such function, so a second call replaces the first.
    void setCMDCallback(int command, std::function<void(const Value& packet)> function);
    void update(double dt);

    int InitNet() { return client_.InitNet(); }
    bool ConnectTo(std::string_view host, int port); // does not block: call it in each step until it returns true
    bool IsConnect() const { return client_.IsConnect(); }
    void Disconnect() { client_.Disconnect(); }
    void reconnectOk(); // called when the server has accepted the sign-in
    void reconnectRefused(); // called when the server has refused the sign-in, so the player has to log in again

    bool isLock() const;
    void switchToNewScene(Node& scene); // moves the layer that blocks touches to this scene
    void dispose();                     // disconnects and drops all requests, before the player returns to the login

    // These functions post a form, or a record as JSON, to a web service. `done` is called with the decoded reply, or
    // with a missing value if there was none.
    void PostForm(std::string url, std::string body, std::function<void(const Value&)> done);
    void PostToCurl(std::string url, const Value& record, std::function<void(const Value&)> done);
    // Returns a message for the player that says why the last post has failed: `networkError`, unless the server could
    // not save the change.
    std::string lastPostError(std::string_view networkError = "网络繁忙,请稍候重试!") const;
    void PushTimeTask(const Value& tasks);
    void StopTimeTask() { notifications_.StopTimeTask(); }

    std::size_t queuedRequests() const { return packList_.size(); }

private:
    void post(const std::string& url, const std::string& body, std::function<void(const Value&)> done, double until);
    Value PopPack();
    void handleWaitingLines();
    void write(const Value& request);
    bool finishRequest(const Value& packet);
    bool endsConnection(const Value& packet);
    void checkReconnect(double dt);
    void handleTimeout();
    bool countAttempt();
    void askPlayerToRetry();
    void returnToLogin();
    void authenticateAgain();
    bool simulate(const Value& request, std::int64_t number);
    void callReplyHandler(const Value& packet);
    void messageBlock(double delay);
    void messageUnblock();
    void dim(double delay);
    bool blocksTouches(const Value& request) const;
    bool blocksTouches() const; // returns whether the player waits for the reply to any request in the queue
    void updateLockLayer() { blocksTouches() ? messageBlock(0) : messageUnblock(); }

    native::CClient client_;
    native::Notifications notifications_;
    std::unique_ptr<native::Web> web_;
    Value packet_;
    std::deque<Value> packList_; // queue of requests; the first one waits for its reply, the others have not been sent
    std::map<int, int> missingReplies_; // for each command, how many times in a row no reply came in time
    std::deque<Value> simulatedPackets_; // packets from SendToThis() that have not been handled yet
    std::map<std::pair<int, std::int64_t>, Value> tempData_; // `tempData` of requests, by command and serial number
    // Callers of request(), by the request's serial number.
    std::map<std::int64_t, std::pair<Weak<Node>, ReplyHandler>> replyHandlers_;
    std::int64_t serialNumCounter_ = 100;
    double requestTime_ = 0, retrySeconds_ = 0, sinceLastAttempt_ = 0;
    bool canReconnect_ = false, isReconnecting_ = false, isConnecting_ = false, isNetStopped_ = false;
    bool notifies_ = false;
    bool isQuiet_ = false; // the client signs in again in the background, so its requests for that do not block touches
    std::pair<int, std::function<void(const Value&)>> callback_;
    Ref<Node> netLockLayer_;
    bool couldServerSave_ = true; // whether the server could save the change of the last post
};

extern GameConnection gNet;
extern int SERVER_FLAG; // the session's number from the server; sent after a reconnection to continue the same session

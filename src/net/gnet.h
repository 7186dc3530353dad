// The one connection to the game server. Requests go out one at a time, each after the reply to
// the one before it; at most one packet is taken in a step, and stays in `pdata` for that step.
// While a request waits for its reply, a layer over the screen keeps touches away.
// Where no connection is wanted (before the sign-in, and once it has ended), requests are dropped.
#pragma once

#include "house.h"

#include "native/client.h"
#include "native/notifications.h"
#include "native/web.h"
#include "rules/results.h"

#include <deque>
#include <functional>
#include <map>

enum Command : int; // rules/commands.h

// Whether a packet tells of success: a result of 0. None, or one of another kind, does not.
bool good(const Value& packet);
std::int64_t resultOf(const Value& packet); // for what depends on the kind of refusal; -1 where there is no number

class GameConnection {
public:
    // The packet of this step, or missing: never keep it. Only the screen on top hears of it.
    Value pdata;
    void tell(bool onTop) { pdata = onTop ? packet_ : Value(); }

    // {"cmd", ...}, which stays the caller's. Its `tempData` is not sent and comes back on the
    // reply. The screen is dimmed when the reply takes longer than the delay,
    // and takes no touch until then, unless nobody waits for it.
    static constexpr double nobodyWaits = -1;
    void SendPack(const Value& request, double lockDelay = 1);
    // For who takes the reply himself, once its handler in packprocess/receive/ has changed the role's record.
    // Who is gone by then hears nothing.
    //
    //   gNet.ask(*this, Value::record({{"cmd", CLI_EAT}, {"id", id}}), [this](const Value& reply) { ... });
    using Answered = std::function<void(const Value& reply)>;
    void ask(Node& who, const Value& request, Answered done, double lockDelay = 1);
    void SendToThis(const Value& packet); // as if the server had sent it
    // Called once, with the next packet of this command, before anybody else sees it.
    void setCMDCallback(int command, std::function<void(const Value& packet)> function);
    void update(double dt);

    int InitNet() { return client_.InitNet(); }
    bool ConnectTo(std::string_view host, int port); // once a step, until it is true
    bool IsConnect() const { return client_.IsConnect(); }
    void Disconnect() { client_.Disconnect(); }
    void reconnectOk(); // the server knows us still
    void reconnectRefused(); // it does not: the player has to sign in again

    bool isLock() const;
    void switchToNewScene(Node& scene); // the lock goes along
    void dispose();                     // back to the login

    // Posts a record to a web service; `done` gets the decoded answer, or missing.
    void PostForm(std::string url, std::string body, std::function<void(const Value&)> done);
    void PostToCurl(std::string url, const Value& record, std::function<void(const Value&)> done);
    const std::string& whyNoAnswer() const { return whyNoAnswer_; } // to the last one that got none, for the player
    void PushTimeTask(const Value& tasks);
    void StopTimeTask() { notifications_.StopTimeTask(); }

    std::size_t waiting() const { return packList_.size(); }

private:
    void post(const std::string& url, const std::string& body, std::function<void(const Value&)> done, double until);
    Value PopPack();
    void write(const Value& request);
    bool release(const Value& packet);
    bool endsConnection(const Value& packet);
    void checkReconnect(double dt);
    void hearsNothing();
    bool goesOnTrying();
    void askPlayer();
    void endInLogin();
    void authenticateAgain();
    bool simulate(const Value& request, std::int64_t number);
    void tellWhoAsked(const Value& packet);
    void messageBlock(double delay);
    void messageUnblock();
    void dim(double delay);
    bool isWaitedFor(const Value& request) const;
    bool isWaitedFor() const; // something that has been asked for
    void showLocked() { isWaitedFor() ? messageBlock(0) : messageUnblock(); }

    native::CClient client_;
    native::Notifications notifications_;
    std::unique_ptr<native::Web> web_;
    Value packet_;
    std::deque<Value> packList_; // the first is in flight
    std::map<int, int> silences_; // by command: so often it got no answer in time
    std::deque<Value> own_;      // from SendToThis(): a lost connection does not take them along
    std::map<std::pair<int, std::int64_t>, Value> tempData_; // by command and serial number
    std::map<std::int64_t, std::pair<Weak<Node>, Answered>> askers_; // by serial number
    std::int64_t serialNumCounter_ = 100;
    double askedTime_ = 0, reconnectRetry_ = 0, reconnectWait_ = 0;
    bool canReconnect_ = false, isReconnecting_ = false, isConnecting_ = false, isNetStopped_ = false, notifies_ = false;
    bool isQuiet_ = false; // the player goes on while a sign-in runs again
    std::pair<int, std::function<void(const Value&)>> callback_;
    Ref<Node> netLockLayer_;
    std::string whyNoAnswer_;
};

extern GameConnection gNet;
extern int SERVER_FLAG; // by which the server knows a connection again

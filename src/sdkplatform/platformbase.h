// platformBase is the game's interface to its distribution channel (the app store or publisher). It signs players in,
// takes payments, and reports events such as a new level to the channel. There is a subclass for each SDK.
#pragma once

#include "common/gfun.h"

#include <map>

// An answer from a channel's SDK. Some SDKs answer with a JSON text only, others with a code, a message and more data.
struct SdkAnswer {
    std::string text;
    int code = 0;
    Value info = {};
};

class platformBase : public ChannelSdk {
public:
    using Listener = std::function<void(const SdkAnswer&)>;

    Value workAuthMark() override; // returns a CLI_AUTH request with the fields that are the same for all channels
    bool exit() override;
    void setPayCallBack(std::function<void(const Value&)> function) override { payCallBack = std::move(function); }
    void pay(const Value& reply) override; // `reply`: the server's answer to CLI_REQUEST_TRADE_NO

    virtual void login();
    virtual void loginAgain() { login(); } // called when the game server has refused the last sign-in
    virtual void logOut();
    virtual void showManager();
    virtual void cancelAccount();
    // Reads the SDK's answer about a sign-in. Returns {isVerifyOK, account, ...}, or a missing value if the player has
    // not been signed in.
    virtual Value processLoginData(const SdkAnswer& answer);
    // Reads the SDK's answer about a payment. Returns {isOK, isActiveCancel, trade_no, out_trade_no, money}, or a
    // missing value if the game can ignore the answer.
    virtual Value processPayData(const SdkAnswer& answer);
    virtual void saveQuitData() {}
    virtual std::string getChannelName() { return "未知"; }
    virtual std::string getChannelId() { return "0"; }
    virtual std::string getLoginVerifyModeKey();
    virtual void onPayBegin(const Value&) { logUnsupported("onPayBegin"); }
    virtual void onPayEnd(std::string_view) { logUnsupported("onPayEnd"); }
    virtual void onPayFailed(const Value&) {}
    virtual void forceOverSeaVerrify(bool) {} // true: sign in with an account of the game's operator, not of the store

    platformBase& setLoginCallBack(Listener function)
    {
        loginCallBack = std::move(function);
        return *this;
    }
    void setLogoutCallBack(Listener function) { logoutCallBack = std::move(function); }
    void setPayLock(bool locked) { payLock_ = locked; }
    bool isPayLock() const { return payLock_; }
    const Value& getTokenData() const { return tokenData; }
    std::string getServerListURL() const;
    std::string getPayUrl() const;
    double calRunTime(const std::string& key); // returns the seconds since the last call with this key
    void clearTime() { times_.clear(); }

protected:
    void logUnsupported(std::string_view operation) const;
    // Returns whether the server has accepted the order. If not, shows the player a message.
    static bool isOrderAccepted(const Value& reply);

    Listener loginCallBack, logoutCallBack;
    std::function<void(const Value&)> payCallBack;
    Value tokenData; // the data of the last sign-in, with which the game server checks who signs in

private:
    std::map<std::string, double> times_;
    bool payLock_ = false;
};

// Gives access to the object for the distribution channel of this build. There is only one such object at a time.
struct SdkAccessor {
    platformBase& getInstance();
    int getID() const;
    // Replaces the object by a new one for the current channel. Must be called when the channel, that is,
    // CoreConfig::CURRENT_SDK, has changed.
    void choose();
};
inline SdkAccessor gSDK;

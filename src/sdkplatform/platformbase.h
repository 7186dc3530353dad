// platformBase is what the game knows of its distribution channel: who signs in, who pays, and
// whom the channel wants to hear about. Each channel's class does what its own kit needs.
#pragma once

#include "common/gfun.h"

#include <map>

// What a channel's kit answers: a JSON text, or a code with a message and perhaps more.
struct SdkAnswer {
    std::string text;
    int code = 0;
    Value info = {};
};

class platformBase : public ChannelSdk {
public:
    using Listener = std::function<void(const SdkAnswer&)>;

    Value workAuthMark() override; // the fields that every CLI_AUTH has
    bool exit() override;
    void setPayCallBack(std::function<void(const Value&)> function) override { payCallBack = std::move(function); }
    void pay(const Value& reply) override; // to CLI_REQUEST_TRADE_NO

    virtual void login();
    virtual void loginAgain() { login(); } // the game server has refused the last one
    virtual void logOut();
    virtual void showManager();
    virtual void cancelAccount();
    // {isVerifyOK, account, ...}; missing for an answer that is no sign-in.
    virtual Value processLoginData(const SdkAnswer& answer);
    // {isOK, isActiveCancel, trade_no, out_trade_no, money}; missing for one that is no payment.
    virtual Value processPayData(const SdkAnswer& answer);
    virtual void saveQuitData() {}
    virtual std::string getChannelName() { return "未知"; }
    virtual std::string getChannelId() { return "0"; }
    virtual std::string getLoginVerifyModeKey();
    virtual void onPayBegin(const Value&) { unknown("onPayBegin"); }
    virtual void onPayEnd(std::string_view) { unknown("onPayEnd"); }
    virtual void onPayFailed(const Value&) {}
    virtual void forceOverSeaVerrify(bool) {} // whether the operator's own passport signs in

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
    double calRunTime(const std::string& key); // seconds since the last call for this key
    void clearTime() { times_.clear(); }

protected:
    void unknown(std::string_view operation) const;
    // A trade number came: else the player is told, and nothing is paid.
    static bool canPay(const Value& reply);

    Listener loginCallBack, logoutCallBack;
    std::function<void(const Value&)> payCallBack;
    Value tokenData; // of the last sign-in

private:
    std::map<std::string, double> times_;
    bool payLock_ = false;
};

// The one channel of this build.
struct SdkAccessor {
    platformBase& getInstance();
    int getID() const;
    void choose(); // anew, after the setting has changed
};
inline SdkAccessor gSDK;

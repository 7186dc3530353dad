// The channel class for an SDK that connects the game with most app stores. The SDK has the same functions for all of
// them: signing in, paying and reporting.
#pragma once

#include "sdkplatform/channelsetting.h"
#include "sdkplatform/platformbase.h"

enum UserActionResultCode {
    kInitSuccess, kInitFail, kLoginSuccess, kLoginNetworkError, kLoginNoNeed, kLoginFail, kLoginCancel, kLogoutSuccess,
    kLogoutFail, kPlatformEnter, kPausePage = 11, kExitPage, kAccountSwitchSuccess = 15, kAccountSwitchFail
};
enum PayResultCode {
    kPaySuccess, kPayFail, kPayCancel, kPayNetworkError, kPayProductionInforIncomplete, kPayInitSuccess, kPayInitFail,
    kPayNowPaying
};

class platformASKBase : public platformBase {
public:
    platformASKBase();

    Value workAuthMark() override;
    void login() override;
    void loginAgain() override;
    void logOut() override;
    bool exit() override;
    void userCallback(const SdkAnswer& answer); // receives all answers of the SDK about the player's account
    Value processLoginData(const SdkAnswer& answer) override;

    void pay(const Value& reply) override;
    Value processPayData(const SdkAnswer& answer) override;

    void saveLoginData() override;
    void saveCreateRoleData(std::string_view roleName, const Value& roleId) override;
    void saveLvUpData() override;
    void saveQuitData() override;
    void setAccount(Operation operation, std::string_view name) override;
    void onPayBegin(const Value& record) override;
    void onPayEnd(std::string_view order) override;
    void onPayFailed(const Value& record) override;
    void showManager() override {}
    void cancelAccount() override {}
    std::string getChannelName() override { return std::string(setting_.SDK_MAPPING_PFNAME); }
    std::string getChannelId() override;

private:
    Value excuteSettingLoginData(const SdkAnswer& answer);
    void report(int dataType, const Value& roleId, std::string_view roleName, const Value& level);
    Value productOf(const Value& reply) const;

    const ChannelSetting& setting_;
    bool isLogin_ = false;
    double lockedUntil_ = 0; // monotonic time until which an unanswered payment blocks the next purchase
};

// Starts the channel's SDK before the first screen appears, and then calls `ready`. If the SDK does not start, the
// player can try again any number of times.
struct PlatformInit {
    void initPlatform(std::function<void()> ready);
};
inline PlatformInit gPlatformInit;

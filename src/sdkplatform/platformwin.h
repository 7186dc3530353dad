// The channel class for the desktop, and for phones without a distribution channel. Players sign in with a name and
// password at the publisher's own account service.
#pragma once

#include "sdkplatform/platformbase.h"

class platformWin : public platformBase {
public:
    Value workAuthMark() override;
    std::string getLoginVerifyModeKey() override;
    void login() override; // shows the panel for name and password on the login screen
    void logOut() override;
    void pay(const Value& reply) override; // simulates a payment that succeeds; no money is charged
    Value processPayData(const SdkAnswer& answer) override { return answer.info; }
    void showManager() override {}
    void cancelAccount() override {}
};

// Returns whether this build is for the officials who approve the game; they sign in without the account service.
bool isGoveVerify();

// Signing in with a name and password at the publisher's own account service: the desktop, and
// builds for phones that have no channel.
#pragma once

#include "sdkplatform/platformbase.h"

class platformWin : public platformBase {
public:
    Value workAuthMark() override;
    std::string getLoginVerifyModeKey() override;
    void login() override; // the login screen shows its account panel
    void logOut() override;
    void pay(const Value& reply) override; // buys nothing, and says that it did
    Value processPayData(const SdkAnswer& answer) override { return answer.info; }
    void showManager() override {}
    void cancelAccount() override {}
};

bool isGoveVerify(); // accounts without a service, for those who examine the game

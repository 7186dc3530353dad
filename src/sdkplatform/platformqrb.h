// platformQRB signs players in and takes payments with the SDK of the game's operator. platformYjQRB does the same with
// an SDK that two app stores share.
#pragma once

#include "sdkplatform/platformbase.h"

class platformQRB : public platformBase {
public:
    Value workAuthMark() override;
    void login() override;
    void logOut() override;
    void pay(const Value& reply) override;
    Value processLoginData(const SdkAnswer& answer) override;
    Value processPayData(const SdkAnswer& answer) override;
    void showManager() override {}
    void cancelAccount() override {}
};

class platformYjQRB : public platformBase {
public:
    Value workAuthMark() override;
    void login() override; // signs in; the first call starts the SDK before that
    void logOut() override;
    void pay(const Value& reply) override;
    Value processLoginData(const SdkAnswer& answer) override;
    Value processPayData(const SdkAnswer& answer) override;
    void showManager() override {}
    void cancelAccount() override {}

private:
    void signIn();
    bool isInit_ = false;
};

using platformYjUC = platformYjQRB;

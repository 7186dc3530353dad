// Two kits of single channels: the operator's own, and one that two stores share.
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
    void login() override; // the first time it only readies the kit, which signs in by itself then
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

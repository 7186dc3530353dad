// The channel class for the overseas version of the game. Players can sign in with an account of the operator or with
// the channel's SDK. Everything else works as in platformASKBase.
#pragma once

#include "sdkplatform/platformaskbase.h"

class platformOverseas : public platformASKBase {
public:
    Value workAuthMark() override;
    void login() override;
    void logOut() override;
    void forceOverSeaVerrify(bool byOperator) override { usesOperatorAccount_ = byOperator; }

private:
    bool usesOperatorAccount_ = true;
};

// The overseas edition: players sign in with the operator's own passports, or with the channel's kit where they choose so.
// Everything else is the kit's.
#pragma once

#include "sdkplatform/platformaskbase.h"

class platformOverseas : public platformASKBase {
public:
    Value workAuthMark() override;
    void login() override;
    void logOut() override;
    void forceOverSeaVerrify(bool own) override { passport_ = own; }

private:
    bool passport_ = true;
};

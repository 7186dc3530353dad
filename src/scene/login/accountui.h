// An account's name and password, for builds without a channel.
#pragma once

#include "scene/base/baseui.h"

namespace login {

class loginScene;

class accountUI : public baseUI {
public:
    accountUI(loginScene& scene, bool goveVerify);
    void resetAccount(std::string_view name, std::string_view password);
    void onSure();

private:
    void signedIn(std::string_view name);
    void remind(); // of the password of a quick account
    TextField& field(std::string_view name) const;

    loginScene& login_;
    bool goveVerify_, asking_ = false;
};

std::string goveName();                // a fresh name for an account without a service
bool goveSignIn(std::string_view name); // false for any other name

} // namespace login

// The panel for an account's name and password. It is used in builds without a distribution channel. A distribution
// channel (an app store) has its own way to sign in.
#pragma once

#include "scene/base/baseui.h"

namespace login {

class loginScene;

class accountUI : public baseUI {
public:
    // `goveVerify` is true in builds that work without the account service. The panel then accepts only account names
    // that were created by goveName().
    accountUI(loginScene& scene, bool goveVerify);
    void resetAccount(std::string_view name, std::string_view password);
    void onSure();

private:
    void handleSignedIn(std::string_view name);
    void showQuickPassword(); // if the typed account was created with one tap, shows its password as a hint
    TextField& field(std::string_view name) const;

    loginScene& login_;
    bool goveVerify_, isRequesting_ = false;
};

// These functions are for builds that work without the account service. goveName() creates an account name: a fixed
// prefix and a number, which is the account's id. goveSignIn() signs in with such a name, without a password. It
// returns false for all other names.
std::string goveName();
bool goveSignIn(std::string_view name);

} // namespace login

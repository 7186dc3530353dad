// The panel for an account's name and password. It is used in builds without a distribution channel. A distribution
// channel (an app store) has its own way to sign in.
#pragma once

#include "scene/base/baseui.h"

namespace login {

class loginScene;

class accountUI : public baseUI {
public:
    // If `goveVerify` is true, the panel accepts only names from goveName(), and does not use the account service.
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

// goveName() returns a new account name with a special prefix. goveSignIn() signs in with such a name, without a
// password and without the account service. It returns false for all other names.
std::string goveName();
bool goveSignIn(std::string_view name);

} // namespace login

// The first panel of the login screen, with buttons to sign in and to register.
#pragma once

#include "scene/base/baseui.h"

namespace login {

class loginScene;

class Start_login : public baseUI {
public:
    explicit Start_login(loginScene& scene);

private:
    // Makes the chosen button large and orange, and the other button small and blue.
    void highlight(std::string_view chosen);
    void regist(); // creates an account with one tap
    void showAccount(std::string_view name);
    loginScene& login_;
    bool isRequesting_ = false;
};

} // namespace login

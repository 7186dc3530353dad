// The panel that signs in with an account of the company that runs the game abroad, or registers one. It suggests the
// account that this device used last.
#pragma once

#include "scene/base/baseui.h"

namespace login {

class loginScene;

class logAndRegister : public baseUI {
public:
    explicit logAndRegister(loginScene& scene);
    void update(double dt) override;

private:
    void TopImageSetvisible(bool registers);
    void initLogUI();
    void onLogin();
    void onRegister();
    void onQuickRegister();
    void onChannelLogin();
    void handleSignedIn(std::string_view name);
    void suggestAccount(int type);
    // request() and post() send `fields` in the body, never in the address, because they may contain a password.
    // request() does nothing while an earlier request is pending.
    void request(std::string_view path, const Value& query, const Value& fields,
        std::function<void(const Value&)> done);
    void post(std::string_view path, const Value& query, const Value& fields, std::function<void(const Value&)> done);
    TextField& field(std::string_view name) const;

    loginScene& login_;
    bool isRequesting_ = false;
    int lastSuggestion_ = 0;
};

} // namespace login

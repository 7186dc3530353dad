// The login screen: the player signs in and selects a server. Then the screen connects to the server, loads the role
// and starts the game.
#pragma once

#include "scene/base/basescene.h"

#include <optional>

namespace login {

class accountUI;
class logAndRegister;
class logindUI;
class Start_login;

class loginScene : public baseScene {
public:
    loginScene();
    void update(double dt) override;
    void onEnter() override;
    void onKeyPressed(Key key) override;

    void setupNoSDKLogin(bool goveVerify); // creates the panel for name and password; start_login shows it
    void showOverseasPanel();              // shows the sign-in of the company that runs the game abroad
    bool awaitsSignIn() const;             // whether the player still has to sign in
    void beginConnect();                   // connects to the selected server
    bool isIdle() const { return state_ == Idle; }
    void sendAuthMessage();

    logindUI* loginUI = nullptr; // the selected server and the start button
    Start_login* start_login = nullptr;
    accountUI* account = nullptr;
    logAndRegister* overseasPanel = nullptr;
    Value ServerListData, lastServer;

private:
    void connect();
    void stopConnecting();
    void handleReply(const Value& reply);
    void handleSignInResult();
    void handleRefusal(std::int64_t result);
    void loadUserErrorPrompt();
    void handleMissingRole();
    void createRole();
    void enterGame();

    enum { Idle, Connecting, Entering } state_ = Idle;
    double beginConnectTime_ = 0;
};

// Stores the result of signing in through the distribution channel (an app store). The login screen handles it in its
// next update. A newer result replaces an older one.
void switchLoginSetupData(const Value& record);

} // namespace login

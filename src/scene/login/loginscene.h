// The login: the channel's sign-in or the account panel, the list of servers, the connection, and
// the way into the game.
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

    void setupNoSDKLogin(bool goveVerify); // an account panel, hidden
    void showPassports();                  // the overseas operator's panel
    bool awaitsSignIn() const;             // nobody has signed in yet
    void beginConnect();                   // to the chosen server
    bool isIdle() const { return state_ == Idle; }
    void sendAuthMessage();

    logindUI* loginUI = nullptr;       // the server and the way in
    Start_login* start_login = nullptr;
    accountUI* account = nullptr;
    logAndRegister* passports = nullptr;
    Value ServerListData, lastServer;

private:
    void connect();
    void stopConnecting();
    void takeReply(const Value& reply);
    void takeLoginRecord();
    void refused(std::int64_t why);
    void loadUserErrorPrompt();
    void roleNotLoaded();
    void createRole();
    void enterGame();

    enum { Idle, Connecting, Entering } state_ = Idle;
    double beginConnectTime_ = 0;
};

// What a channel made of a sign-in waits for the next login screen; the newest wins.
void switchLoginSetupData(const Value& record);

} // namespace login

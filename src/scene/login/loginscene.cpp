/*
 * Runs the login screen as a small state machine that update() polls. A sign-in record waits in
 * pendingRecord() until handleSignInResult() takes it and opens the server panel. beginConnect()
 * then moves from Idle to Connecting, connect() moves on to Entering and sends the authentication,
 * and handleReply() follows the server's replies until the game or the role creation opens. Each
 * of these ends puts the state back to Idle, because beginConnect() refuses to start from another
 * state.
 */
#include "scene/login/loginscene.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/activity_data_process.h"
#include "net/gnet.h"
#include "scene/base/promptbox.h"
#include "scene/login/accountui.h"
#include "scene/login/logandregister.h"
#include "scene/login/logindui.h"
#include "scene/login/start_login.h"
#include "scene/scenefun.h"
#include "sdkplatform/platformbase.h"

#include "base/clock.h"
#include "native/device.h"
#include "rules/commands.h"

namespace login {

namespace {

constexpr double connectTimeout = 10, showConnectingAfter = 1, retryDelay = 2;

// The record lives outside the scene, so a channel callback needs no pointer to a scene that may
// be gone.
Value& pendingRecord()
{
    static Value record;
    return record;
}

} // namespace

void switchLoginSetupData(const Value& record) { pendingRecord() = record; }

const screens::Registered<loginScene> registered("loginScene");

loginScene::loginScene() : baseScene("ui_Login/S_LoginScene")
{
    setName("loginScene");
    gNet.InitNet();
    after(0, [] {
        platformBase& channel = gSDK.getInstance();
        channel.setLoginCallBack([](const SdkAnswer& answer) {
            switchLoginSetupData(gSDK.getInstance().processLoginData(answer));
        });
        channel.setLogoutCallBack(logoutCallback);
        channel.login();
        channel.calRunTime("loginError");
        channel.calRunTime("loginOK");
    });
    loginUI = &add(make<logindUI>(*this), 10);
    start_login = &add(make<Start_login>(*this), 100);
    start_login->setVisible(true);
}

void loginScene::setupNoSDKLogin(bool goveVerify)
{
    if (!account)
        account = &add(make<accountUI>(*this, goveVerify), 100);
}

void loginScene::showOverseasPanel()
{
    if (!overseasPanel)
        overseasPanel = &add(make<logAndRegister>(*this), 100);
    overseasPanel->setVisible(true);
    start_login->setVisible(false);
    loginUI->setVisible(false);
}

// Idle alone is not enough, because the state is also Idle while a signed-in player looks at the
// server panel.
bool loginScene::awaitsSignIn() const { return state_ == Idle && !loginUI->visible(); }

void loginScene::onEnter()
{
    baseScene::onEnter();
    state_ = Idle;
}

void loginScene::update(double dt)
{
    baseScene::update(dt);
    if (state_ == Connecting)
        connect();
    // Replies come before the check below: createRole(), enterGame() and loadUserErrorPrompt() set
    // Idle, which keeps it from reporting a missing role.
    handleReply(gNet.pdata);
    if (state_ == Entering && gNet.IsConnect() && gNet.queuedRequests() == 0)
        handleMissingRole(); // all replies have come, but none of them has opened the next screen
    handleSignInResult();
}

// --- connecting ---

void loginScene::beginConnect()
{
    if (state_ != Idle)
        return;
    gNet.dispose(); // closes a connection that may be left from an earlier try
    // The lock lasts until connect() succeeds or stopConnecting() runs.
    lock();
    beginConnectTime_ = clock::monotonic();
    state_ = Connecting;
}

// Runs in each update while the state is Connecting. With the limits 1 and 10, a failed try after
// 0.4 s changes nothing, after 3 s it shows that the game is connecting, and after 10 s it gives
// up. The timeout must be tested before the shorter limit, which would otherwise catch it.
void loginScene::connect()
{
    const double waited = clock::monotonic() - beginConnectTime_;
    if (gNet.ConnectTo(AccountData["IP"].view(), static_cast<int>(AccountData["Port"].id()))) {
        loginUI->showConnecting(false);
        state_ = Entering;
        sendAuthMessage();
        unlock();
    } else if (waited >= connectTimeout) {
        stopConnecting();
        sceneFun.showBox("连接服务器超时,请检查网络状态是否正常。", {});
    } else if (waited >= showConnectingAfter) {
        loginUI->showConnecting(true);
    }
}

// Closes the connection, so that a tap on the start button can connect again.
void loginScene::stopConnecting()
{
    gNet.dispose();
    state_ = Idle;
    loginUI->showConnecting(false);
    unlock();
}

void loginScene::sendAuthMessage() { gNet.SendPack(gSDK.getInstance().workAuthMark()); }

// --- replies; their handlers in src/net/packprocess/receive/ have already sent the next requests ---

void loginScene::handleReply(const Value& reply)
{
    switch (reply["cmd"].integer()) {
    case CLI_AUTH:
        if (!isSuccess(reply))
            handleRefusal(resultOf(reply));
        break;
    case CLI_LOAD_USER:
        if (!isSuccess(reply))
            loadUserErrorPrompt();
        else if (gPLAYER.RoleList.empty())
            createRole();
        break;
    case CLI_SELECT_USER:
        if (!isSuccess(reply))
            handleMissingRole();
        break;
    case CLI_LOAD_SAVENDAY_ACTVE: enterGame(); break;
    }
}

// Handles a failed authentication. If the player signs in through a distribution channel (an app store), signs in again
// automatically. Otherwise, the player can enter another account.
void loginScene::handleRefusal(std::int64_t result)
{
    stopConnecting();
    if (result == notSaved)
        return sceneFun.showBox("服务器的磁盘已满或无法写入,暂时不能登录。请腾出空间后再试!", {});
    // On Windows without the account panel, loginAgain() waits for the callback of the box below.
    if (!account && native::platform() != "windows") {
        sceneFun.toast("登录失败,请重试");
        return gSDK.getInstance().loginAgain();
    }
    sceneFun.showBox("帐号或密码错误,登录失败...", [this] {
        if (!account)
            return gSDK.getInstance().loginAgain();
        // Hiding this panel makes awaitsSignIn() true again, as stopConnecting() has set Idle.
        loginUI->setVisible(false);
        account->setVisible(true);
    });
}

// Keeps the connection, unlike handleMissingRole(). Idle stops the check in update(), which could
// report a missing role while the box is open; the callback sets Entering again before it repeats
// the request.
void loginScene::loadUserErrorPrompt()
{
    state_ = Idle;
    sceneFun.showBox("获取角色失败, 点击重试", [this] {
        state_ = Entering;
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
    });
}

void loginScene::handleMissingRole()
{
    stopConnecting();
    sceneFun.showBox("加载角色数据失败!", {});
}

void loginScene::createRole()
{
    state_ = Idle;
    sceneFun.pushScene(screens::scene("createRoleScene"), 1);
}

void loginScene::enterGame()
{
    state_ = Idle;
    if (const auto waiting = activity_data_process::getWaitLoadNum(); waiting > 0)
        return sceneFun.replaceScene(screens::scene("activeLoading", waiting), 0.2);
    sceneFun.enterCity();
}

void loginScene::handleSignInResult()
{
    // Taking the record out leaves an empty value, so a result is handled once and later updates
    // return at the next test.
    const Value record = std::exchange(pendingRecord(), Value());
    if (!record.isRecord())
        return;
    if (!record["isVerifyOK"].boolean()) {
        // A cancelled sign-in gets no message, but login() is still called again after 2 seconds.
        if (!record["isActiveCancel"].boolean())
            sceneFun.toast("登录失败,请重试");
        after(retryDelay, [] { gSDK.getInstance().login(); });
        return;
    }
    AccountData.set("AccountID", record["account"]);
    gLocal.addLocalInfoOfAccount(AccountData["Account"].view(), record["account"], {}, {});
    gLocal.setCommParam(AccountData["Account"], {"lastAccount"});
    start_login->setVisible(false);
    if (overseasPanel)
        overseasPanel->setVisible(false);
    loginUI->open();
}

void loginScene::onKeyPressed(Key key)
{
    if (key != Key::Enter || start_login->visible())
        return;
    // The Enter key does nothing while the notice or the list of servers is open.
    const Node* const front = sceneFun.frontPanel();
    // Without the test of account, a panel that was not created would match if front were null
    // too.
    if (account && front == account)
        account->onSure();
    else if (front == loginUI)
        loginUI->onBegin();
}

} // namespace login

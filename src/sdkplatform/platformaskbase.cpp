/*
 * Connects the game with the store's SDK for starting, signing in, paying and reporting. Sign-in
 * answers pass through userCallback() to `loginCallBack`, and processLoginData() turns a success
 * into `tokenData`, from which workAuthMark() completes the request to the server. A payment goes
 * from pay() through productOf() to the SDK, and its answer goes through processPayData(), which
 * finds the order again in the text field `EXT`. The report functions tell the SDK about the
 * player and wait for no answer.
 */
#include "sdkplatform/platformaskbase.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "core/download/downloadpromptui.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "scene/login/loginscene.h"
#include "scene/scenefun.h"
#include "sdkplatform/simulatedsdk.h"
#include "sdkplatform/sdkdefine.h"
#include "timeupdate/timeupdate.h"
#include "tools/commontools.h"
#include "tools/texts.h"

#include "base/clock.h"
#include "base/json.h"
#include "native/device.h"

#include <ctime>

namespace {

// The first limits how long an unanswered payment can block the next one, the second how long the
// game waits for the SDK to start.
constexpr double paymentLockSeconds = 120, startTimeoutSeconds = 15;

bool onIos() { return native::platform() == "ios"; }
// The records for the SDK carry numbers as text, so this wraps the text in a Value again.
Value asText(const Value& value) { return value.toText(); }

std::string localTime()
{
    const auto now = static_cast<std::time_t>(clock::wall());
    std::tm parts{};
    localtime_r(&now, &parts);
    // The text has 19 characters and a closing zero, so 32 are enough.
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &parts);
    return text;
}

// Returns the data that pay() has sent with the order: the server's id, the order's number, the amount in yuan, and the
// number of the server list.
std::vector<std::string> orderOf(const SdkAnswer& answer)
{
    std::vector<std::string> fields = split(answer.info["EXT"].view(), ",");
    // Guarantees that the callers can read fields 1 and 2 even if `EXT` is missing or too short;
    // the added fields are empty. "3,A17,60,2" gives order A17 and amount 60.
    fields.resize(4);
    return fields;
}

} // namespace

void PlatformInit::initPlatform(std::function<void()> ready)
{
    // There is no SDK to wait for on this platform, so the game goes on at once.
    if (native::platform() == "windows")
        return ready();
    // Shared by the functions below, which run after this one has returned. The SDK's answer and
    // the timeout both set it, and whichever comes first decides the result.
    const auto answered = std::make_shared<bool>(false);
    const auto scene = make<coreBaseScene>(); // an empty scene for the message box, because there is no other scene yet
    // The waiting message appears only if the start takes longer than a second. The scene holds
    // this function, so the function gets a plain pointer; a Ref would make the scene keep itself
    // alive.
    scene->after(1, [scene = scene.get(), answered] {
        if (!*answered)
            scene->blockMessage(0);
    });
    director().replace(scene);
    const auto failed = [this, ready, scene] {
        logWarning("the distribution channel's SDK did not start");
        scene->unblockMessage();
        const auto box = make<downLoadPromptUI>("渠道初始化失败,点击重试");
        box->setVisibleCloseButton(false);
        // The box owns this callback, hence the plain pointer here as well.
        box->setSureCallback([this, ready, box = box.get()] {
            box->scaleClose([this, ready, box] {
                // Removing the box must not delete it yet, because it owns this function.
                const Ref<Node> keepAlive(box);
                box->remove();
                // The new attempt creates its own `answered`, so a late answer to the old one
                // cannot end it.
                initPlatform(ready);
            });
        });
        scene->add(box);
    };
    gSimulatedSdk.begin([ready, failed, answered](SimulatedChannelSdk::Answer answer) {
        // An answer after the timeout is dropped, even a good one, because the retry box is
        // already there. Any answer but `Yes` counts as a failure.
        if (!std::exchange(*answered, true))
            answer == SimulatedChannelSdk::Yes ? ready() : failed();
    });
    performWithDelayGlobal([failed, answered] {
        if (!std::exchange(*answered, true))
            failed();
    }, startTimeoutSeconds);
}

// The settings are looked up once, here, while getChannelId() reads the SDK's value at each call.
// The channel must therefore be known before this object is created.
platformASKBase::platformASKBase() : setting_(channelSetting(gSimulatedSdk.channel))
{
    logInfo("sdk", "the channel is %s", setting_.SDK_MAPPING_PFNAME);
}

std::string platformASKBase::getChannelId() { return gSimulatedSdk.channel; }

// --- signing in ---

void platformASKBase::login()
{
    if (isLogin_) // already signed in; the login screen continues with the existing account
        return login::switchLoginSetupData(tokenData);
    gSimulatedSdk.recordCall("getAnnouncementInfo");
    gSimulatedSdk.signIn([this](SimulatedChannelSdk::Answer answer, const Value& session) {
        // The SDK's answer is the index, so the order of these codes must match the order of that
        // enum.
        constexpr UserActionResultCode codes[] = {
            kLoginSuccess, kLoginFail, kLoginCancel, kLoginFail, kLoginNetworkError};
        // The whole session also travels as JSON text, which later becomes `ext` in `tokenData`.
        userCallback({.text = session.isRecord() ? writeJson(session) : "", .code = codes[answer], .info = session});
    });
}

void platformASKBase::loginAgain()
{
    // Without this, login() would continue with the stored account instead of asking the SDK.
    isLogin_ = false;
    login();
}

void platformASKBase::logOut()
{
    // With no session in the SDK there is nothing to end or report, so the player goes straight to
    // the login screen. Otherwise the `kLogoutSuccess` branch of userCallback() does the cleaning
    // up.
    if (!gSimulatedSdk.signedIn())
        return sceneFun.reLogin();
    gSimulatedSdk.signOut();
    userCallback({.code = kLogoutSuccess});
}

bool platformASKBase::exit()
{
    gSimulatedSdk.recordCall("exit");
    return false; // the simulated SDK has no exit dialog, so the game shows its own
}

void platformASKBase::userCallback(const SdkAnswer& answer)
{
    switch (answer.code) {
    case kInitSuccess: return login();
    case kInitFail:
    case kLogoutFail: return;
    case kLogoutSuccess:
        // Both reports describe the account that is leaving, so they are sent before the sign-in
        // is cleared and the login screen opens.
        saveQuitData();
        setAccount(LOGOUT, {});
        isLogin_ = false;
        tokenData = Value();
        // The change of screen is put off with a delay of 0, so that it does not happen in the
        // middle of this callback.
        director().after(0, [] { sceneFun.reLogin(); });
        return;
    case kExitPage: return director().end();
    default:
        if (loginCallBack)
            loginCallBack(answer);
    }
}

// A failed or cancelled sign-in does not change `tokenData`, because the client still needs the last sign-in to
// reconnect.
Value platformASKBase::processLoginData(const SdkAnswer& answer)
{
    switch (answer.code) {
    // On iOS `isLogin_` stays false even after a success, so the next login() asks the SDK again
    // instead of reusing `tokenData`.
    case kLoginSuccess: isLogin_ = !onIos(); return excuteSettingLoginData(answer);
    case kAccountSwitchSuccess: {
        sceneFun.reLogin();
        const Value record = excuteSettingLoginData(answer);
        // reLogin() opens a new login screen. It gets the data of the sign-in after 3 seconds, when it is ready.
        performWithDelayGlobal([record] {
            // Much can happen in 3 seconds: the data is dropped if another screen is open by then,
            // or if the login screen no longer waits for a sign-in.
            if (const auto scene = dynamic_cast<login::loginScene*>(sceneFun.getCurScene()); scene && scene->awaitsSignIn())
                login::switchLoginSetupData(record);
        }, 3);
        return record;
    }
    case kLoginNetworkError: sceneFun.toast(gNet.lastPostError("登录网络出错")); break;
    case kLoginCancel:
        if (setting_.SDK_MAPPING_LOGIN_AFTERCANCEL)
            login();
        break;
    case kLoginFail:
        // The text must match the SDK's message exactly; other failures show no message here.
        if (answer.text == "Weixin NOT Installed")
            sceneFun.toast("微信尚未安装!");
        break;
    }
    // An empty value tells the caller that there is no new sign-in.
    return {};
}

Value platformASKBase::excuteSettingLoginData(const SdkAnswer& answer)
{
    const Value user = answer.info["id"];
    // Both `uid` and `account` hold the id from the session. This replaces the previous sign-in
    // completely.
    tokenData = Value::record({{"channel", getChannelId()}, {"uid", user}, {"plugin_id", "1"}, {"ext", answer.text},
        {"account", user}, {"isVerifyOK", true}, {"isActiveCancel", false}, {"isLogin", true}});
    gSimulatedSdk.recordCall("showToolBar", 4); // 4: at the middle of the screen's right edge
    return tokenData;
}

Value platformASKBase::workAuthMark()
{
    // The base class builds the request, and these fields are added to it. They come from
    // `tokenData`, so a sign-in must have succeeded before.
    const Value request = platformBase::workAuthMark();
    for (const char* field : {"channel", "uid", "plugin_id", "ext"})
        request.set(field, tokenData[field]);
    request.set("pfname", getChannelName());
    request.set("platform", 1);
    return request;
}

// --- payments ---

Value platformASKBase::productOf(const Value& reply) const
{
    // Two rows are involved: the one that the player chose, and the one named by its
    // `multi_buy_id`, which sets the price for a single piece. If either is missing, the result is
    // empty and pay() stops.
    const Value bought = cfg("shangpin", reply["id"]), charged = cfg("shangpin", bought["multi_buy_id"]);
    if (!bought.isRecord() || !charged.isRecord())
        return {};
    // Prices in the table are in hundredths. A price of 600 with a `product_count` of 10 gives a
    // unit price of 6 and an amount of 60 in `EXT`.
    const double price = charged["price"].number() / 100;
    const double count = bought.has("product_count") ? bought["product_count"].number() : 1;
    const Value server = gLocal.getLocalInfoByAccount(AccountData["Account"].view())["LastServerId"];
    const Value serverId = server.isNull() ? Value("1") : server;
    std::string id = bought["multi_buy_id"].toText();
    if (onIos()) {
        id = charged["IOSid"].toText();
        const auto row = bought["id"].integer();
        // One app has its own product ids for these five rows, made from the price and the row's
        // id. Row 202001 always takes 60 as its price part, so its id ends in "rmb60.202001".
        if (gSimulatedSdk.channel == CHID_LIST::PLAVORN_IOS_COPIES_CHENXING
            && (row == 201001 || row == 202001 || row == 301001 || row == 302001 || row == 303001))
            id = "com.quelm.pryxApp.pryxC.rmb" + (row == 202001 ? "60" : Value(price).toText()) + "."
                + bought["id"].toText();
    }
    const Value role = gROLEDATA["RoleData"];
    const std::string_view fixedServer = setting_.SDK_MAPPING_FUN_SERVERID;
    // orderOf() splits this text at the commas, so the order of the fields must stay the same and
    // no field may contain a comma. The first field is the player's server even where the store
    // demands a fixed `Server_Id`.
    const std::string extra = format("%s,%s,%s,%d", serverId.toText(), reply["outtradeno"].toText(),
        Value(price * count).toText(), KEY_OF_SERVERLIST(CURRENT_SDK()));
    return Value::record({{"Product_Price", Value(price).toText()}, {"Product_Id", id},
        {"Product_Name", bought[onIos() ? "IOSname" : "name"]}, {"Coin_Rate", setting_.SDK_MAPPING_COIN_RATE},
        {"Server_Id", fixedServer.empty() ? asText(serverId) : Value(fixedServer)},
        {"Product_Count", Value(count).toText()}, {"Role_Id", asText(gROLEDATA["UserID"])},
        {"Role_Name", role["RoleName"]}, {"Role_Grade", asText(role["Lev"])}, {"Role_Balance", asText(role["KeJin"])},
        {"EXT", extra}});
}

void platformASKBase::pay(const Value& reply)
{
    // The lock counts only until `lockedUntil_`, so a payment that is never answered blocks the
    // next one for at most 120 seconds. The monotonic clock keeps changes of the device's time
    // from affecting this.
    if (isPayLock() && clock::monotonic() < lockedUntil_)
        return sceneFun.toast("上一笔充值还在处理,请稍候");
    if (!isOrderAccepted(reply))
        return;
    // This store's SDK keeps the state of the last payment, which must be reset before a new one.
    if (gSimulatedSdk.channel == CHID_LIST::SHUNWANG)
        gSimulatedSdk.recordCall("resetPayState");
    // The product is looked up before the lock is set, so a missing row does not leave a lock
    // behind.
    const Value product = productOf(reply);
    if (product.missing())
        return logError("platformASKBase pay itemData not find");
    // Only iOS sets the lock; on other platforms this call clears it.
    setPayLock(onIos());
    lockedUntil_ = clock::monotonic() + paymentLockSeconds;
    // The SDK itself chooses how the player pays. There must be only one call, because each call charges the player.
    gSimulatedSdk.simulatePayment(reply["outtradeno"], product,
        [product](SimulatedChannelSdk::Answer answer, const std::string& order) {
            constexpr PayResultCode codes[] = {kPaySuccess, kPayFail, kPayCancel};
            // `EXT` is sent along again because processPayData() takes the order's number and
            // amount from the answer, not from a member.
            const SdkAnswer paid{
                .code = codes[answer], .info = Value::record({{"EXT", product["EXT"]}, {"order", order}})};
            payCallback(gSDK.getInstance().processPayData(paid));
        });
    const Value charged = cfg("shangpin", cfg("shangpin", reply["id"])["multi_buy_id"]);
    const double count = product["Product_Count"].id();
    onPayBegin(Value::record({{"Currency_Type", "CNY"}, {"Payment_Type", "unknown"}, {"Order_Id", reply["outtradeno"]},
        {"Product_Name", product["Product_Name"]}, {"Currency_Amount", orderOf({.info = product})[2]},
        {"Virtual_Currency_Amount",
            Value((charged["buykezuan"].number() + charged["givekezuan"].number()) * count).toText()}}));
}

Value platformASKBase::processPayData(const SdkAnswer& answer)
{
    // Any answer ends the wait, whether the payment worked or not, so the lock is released before
    // the code is looked at.
    setPayLock(false);
    // This code reports no payment, so there is no order to handle.
    if (answer.code == kPayInitSuccess)
        return {};
    const std::vector<std::string> order = orderOf(answer);
    const bool direct = setting_.SDK_MAPPING_DIRECTPAY, paid = answer.code == kPaySuccess;
    // Where the store reports payments itself, a plain failure is treated as a cancellation too.
    // With other stores only `kPayCancel` sets `isActiveCancel`.
    const Value result = Value::record({{"isOK", paid},
        {"isActiveCancel", answer.code == kPayCancel || (answer.code == kPayFail && direct)}, {"trade_no", order[1]},
        {"money", order[2]}});
    if (!paid) {
        if (answer.code == kPayNowPaying)
            gSimulatedSdk.recordCall("resetPayState");
        onPayFailed(Value::record({{"Order_Id", order[1]},
            {"Fail_Reason", answer.text.empty() ? "unkown" : answer.text.c_str()}}));
        return result;
    }
    // `trade_no` is the game's number from `EXT`, while this is the number that came with the
    // SDK's answer.
    result.set("out_trade_no", answer.info["order"]);
    onPayEnd(order[1]);
    gSimulatedSdk.recordCall("onPay",
        Value::record({{"Currency_Type", "CNY"}, {"Payment_Type", "unkown"}, {"User_Id", asText(gROLEDATA["UserID"])},
            {"Order_Id", order[1]}, {"Currency_Amount", order[2]}, {"Payment_Time", localTime()}}));
    // After a successful payment, stores that report to the game's server themselves get an empty
    // result, so the client has nothing to pass on. Failed payments return their record for these
    // stores too.
    return direct ? Value() : result;
}

// --- reports to the channel ---

void platformASKBase::report(int dataType, const Value& roleId, std::string_view roleName, const Value& level)
{
    // The zone is the server stored with the account. `dataType` is 1 after a login, 2 for a new
    // role, 3 for a new level and 4 when the player leaves; only type 3 carries a time for the
    // level, the others send "-1".
    const Value server = AccountData["ItemData"];
    gSimulatedSdk.recordCall("submitLoginGameRole",
        Value::record({{"dataType", Value(dataType).toText()}, {"roleId", asText(roleId)}, {"roleName", roleName},
            {"roleLevel", asText(level)}, {"zoneId", asText(server["ServerID"])}, {"zoneName", server["ServerName"]},
            {"roleCTime", asText(AccountData["RoleCreateTime"])},
            {"roleLevelMTime", dataType == 3 ? Value(std::floor(gTime.getServerTime())).toText() : "-1"}}));
}

void platformASKBase::saveLoginData()
{
    report(1, gROLEDATA["UserID"], gROLEDATA["RoleData"]["RoleName"].view(), gROLEDATA["RoleData"]["Lev"]);
}

void platformASKBase::saveCreateRoleData(std::string_view roleName, const Value& roleId)
{
    gSimulatedSdk.recordCall("onCreateRole",
        Value::record({{"User_Id", asText(gROLEDATA["UserID"])}, {"Role_Id", asText(roleId)},
            {"Role_Name", roleName}}));
    // A new role starts at level 1. Its id and name come from the arguments, whereas the other
    // reports read them from `gROLEDATA`.
    report(2, roleId, roleName, 1);
}

void platformASKBase::saveLvUpData()
{
    report(3, gROLEDATA["UserID"], gROLEDATA["RoleData"]["RoleName"].view(), gROLEDATA["RoleData"]["Lev"]);
}

void platformASKBase::saveQuitData()
{
    // The player can sign out before a role is loaded; then there is nothing to report.
    if (gROLEDATA["RoleData"].isRecord())
        report(4, gROLEDATA["UserID"], gROLEDATA["RoleData"]["RoleName"].view(), gROLEDATA["RoleData"]["Lev"]);
}

void platformASKBase::setAccount(Operation operation, std::string_view name)
{
    const Value role = gROLEDATA["RoleData"];
    // An empty name, as at the logout, is replaced by the role's name, and without a role the
    // level is sent as "1".
    gSimulatedSdk.recordCall("setAccount",
        Value::record({{"Account_Age", "1"}, {"Account_Id", asText(gROLEDATA["UserID"])},
            {"Account_Name", name.empty() ? role["RoleName"].view() : name}, {"Account_Type", "0"},
            {"Account_Level", role.isRecord() ? asText(role["Lev"]) : Value("1")},
            {"Account_Operate", Value(static_cast<int>(operation)).toText()}, {"Account_Gender", "0"},
            {"Server_Id", AccountData["ItemData"]["ServerName"]}}));
}

// pay() calls this when it has handed over the order; processPayData() calls one of the next two,
// depending on the result.
void platformASKBase::onPayBegin(const Value& record) { gSimulatedSdk.recordCall("onChargeRequest", record); }
void platformASKBase::onPayEnd(std::string_view order) { gSimulatedSdk.recordCall("onChargeSuccess", order); }
void platformASKBase::onPayFailed(const Value& record) { gSimulatedSdk.recordCall("onChargeFail", record); }

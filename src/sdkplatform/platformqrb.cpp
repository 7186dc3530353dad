#include "sdkplatform/platformqrb.h"

#include "data/cfgloader.h"
#include "scene/login/logindui.h"
#include "sdkplatform/simulatedsdk.h"
#include "sdkplatform/sdkdefine.h"
#include "tools/commontools.h"
#include "tools/texts.h"

#include "base/json.h"

namespace {

constexpr int cancelled = -3102;

int resultCodeOf(SimulatedChannelSdk::Answer answer)
{
    if (answer == SimulatedChannelSdk::Cancel)
        return cancelled;
    return answer == SimulatedChannelSdk::Yes ? 0 : -1;
}

} // namespace

// --- the operator's own SDK, which answers with JSON texts ---

void platformQRB::login()
{
    gSimulatedSdk.signIn([this](SimulatedChannelSdk::Answer answer, const Value& session) {
        const std::string token = format(
            "acct_game_user_id=%s&acct_is_persisted=1&acct_login_time=%s&sign=%s",
            session["id"].toText(), session["time"].toText(), session["sign"].toText());
        const Value result = Value::record({{"sdk_result", resultCodeOf(answer)}, {"sdk_message", ""},
            {"sdk_token", token}});
        if (loginCallBack)
            loginCallBack({.text = writeJson(result)});
    });
}

void platformQRB::logOut()
{
    gSimulatedSdk.signOut();
    if (logoutCallBack)
        logoutCallBack({.text = R"({"sdk_result": 0})"});
}

Value platformQRB::processLoginData(const SdkAnswer& answer)
{
    const Value record = platformBase::processLoginData(answer);
    if (!record.isRecord())
        return {};
    tokenData = formatURL(record["sdk_token"].view());
    record.set("isVerifyOK", record["sdk_result"].integer() == 0);
    record.set("isActiveCancel", record["sdk_result"].integer() == cancelled);
    record.set("isLogin", record["sdk_message"].view().find("注册") != std::string_view::npos);
    record.set("account", tokenData["acct_game_user_id"].id());
    return record;
}

Value platformQRB::workAuthMark()
{
    const Value request = platformBase::workAuthMark();
    request.set("Persisted", tokenData["acct_is_persisted"].id());
    request.set("Time", tokenData["acct_login_time"].id());
    request.set("Sign", tokenData["sign"]);
    request.set("AccountID", tokenData["acct_game_user_id"].id());
    request.set("platform", 1);
    return request;
}

void platformQRB::pay(const Value& reply)
{
    if (!isOrderAccepted(reply))
        return;
    gSimulatedSdk.simulatePayment(reply["outtradeno"], reply["sdk_pay_request"],
        [trade = reply["outtradeno"]](SimulatedChannelSdk::Answer answer, const std::string& order) {
            const Value result = Value::record({{"sdk_result", resultCodeOf(answer)}, {"trade_no", trade},
                {"out_trade_no", order}});
            payCallback(gSDK.getInstance().processPayData({.text = writeJson(result)}));
        });
}

Value platformQRB::processPayData(const SdkAnswer& answer)
{
    const Value record = platformBase::processPayData(answer);
    if (record.isRecord()) {
        record.set("isOK", record["sdk_result"].integer() == 0);
        record.set("isActiveCancel", record["sdk_result"].integer() == cancelled);
    }
    return record;
}

// --- the SDK that two stores share ---

void platformYjQRB::login()
{
    if (isInit_)
        return signIn();
    gSimulatedSdk.begin([this](SimulatedChannelSdk::Answer answer) {
        isInit_ = answer == SimulatedChannelSdk::Yes;
        if (isInit_)
            signIn();
    });
}

void platformYjQRB::signIn()
{
    gSimulatedSdk.signIn([this](SimulatedChannelSdk::Answer answer, const Value& session) {
        const Value result = Value::record({{"result", answer == SimulatedChannelSdk::Yes ? "success" : "fail"},
            {"productCode", "card-battle"}, {"channelId", gSimulatedSdk.channel},
            {"channelUserId", session["id"].toText()},
            {"token", session["time"].toText() + "&" + session["sign"].toText()}});
        if (loginCallBack)
            loginCallBack({.text = writeJson(result)});
    });
}

void platformYjQRB::logOut()
{
    gSimulatedSdk.signOut();
    if (loginCallBack)
        loginCallBack({.text = R"({"result": "logout"})"});
}

Value platformYjQRB::processLoginData(const SdkAnswer& answer)
{
    const Value record = platformBase::processLoginData(answer);
    if (!record.isRecord())
        return {};
    if (record["result"].view() == "logout") {
        login();
        return {};
    }
    record.set("isVerifyOK", record["result"].view() == "success");
    record.set("isActiveCancel", false);
    record.set("isLogin", true);
    record.set("account", record["channelUserId"]);
    return tokenData = record;
}

Value platformYjQRB::workAuthMark()
{
    const Value request = platformBase::workAuthMark();
    request.set("productCode", tokenData["productCode"]);
    request.set("channelId", tokenData["channelId"]);
    request.set("channelUserId", encodeURI(tokenData["channelUserId"].view()));
    request.set("token", encodeURI(tokenData["token"].view()));
    request.set("platform", 1);
    return request;
}

void platformYjQRB::pay(const Value& reply)
{
    if (!isOrderAccepted(reply))
        return;
    const Value bought = cfg("shangpin", reply["id"]), charged = cfg("shangpin", bought["multi_buy_id"]);
    if (!charged.isRecord())
        return logError("%s pay itemData not find", SDKIDMapping(CURRENT_SDK()));
    // A pack of several equal products has no price of its own, so it costs the sum of their prices.
    const double price = charged["price"].number() * std::max(1.0, bought["product_count"].number());
    gSimulatedSdk.simulatePayment(reply["outtradeno"],
        Value::list({price, bought["name"], 1, reply["outtradeno"], getPayUrl()}),
        [trade = reply["outtradeno"]](SimulatedChannelSdk::Answer answer, const std::string& order) {
            const Value result = Value::record({{"result", answer == SimulatedChannelSdk::Yes ? "success" : "fail"},
                {"trade_no", trade}, {"out_trade_no", order}});
            payCallback(gSDK.getInstance().processPayData({.text = writeJson(result)}));
        });
}

Value platformYjQRB::processPayData(const SdkAnswer& answer)
{
    const Value record = platformBase::processPayData(answer);
    if (record.isRecord()) {
        record.set("isOK", record["result"].view() == "success");
        record.set("isActiveCancel", false);
    }
    return record;
}

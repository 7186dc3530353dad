#include "sdkplatform/platformwin.h"

#include "common/userdata.h"
#include "scene/login/loginscene.h"
#include "scene/scenefun.h"
#include "sdkplatform/sdkdefine.h"

bool isGoveVerify() { return CURRENT_SDK() == PLATFORM_GOVE_VERIFY; }

std::string platformWin::getLoginVerifyModeKey()
{
    return isGoveVerify() ? "gove_verify" : platformBase::getLoginVerifyModeKey();
}

Value platformWin::workAuthMark()
{
    const Value request = platformBase::workAuthMark();
    request.set("accountId", AccountData["AccountID"]);
    request.set("time", AccountData["Time"]);
    request.set("sign", AccountData["Sign"]);
    request.set("Persisted", AccountData["Persisted"]);
    request.set("platform", 0);
    return request;
}

void platformWin::login()
{
    if (const auto scene = dynamic_cast<login::loginScene*>(sceneFun.getCurScene()))
        scene->setupNoSDKLogin(isGoveVerify());
}

void platformWin::logOut() { sceneFun.reLogin(); }

void platformWin::pay(const Value& reply)
{
    if (!isOrderAccepted(reply) || !payCallBack)
        return;
    payCallBack(Value::record({{"sdk_result", 0}, {"isOK", true}, {"isActiveCancel", false},
        {"trade_no", reply["outtradeno"]}, {"out_trade_no", "simulated-" + reply["outtradeno"].toText()}}));
}

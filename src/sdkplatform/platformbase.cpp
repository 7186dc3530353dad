#include "sdkplatform/platformbase.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "core/config.h"
#include "net/gnet.h"
#include "sdkplatform/platformaskbase.h"
#include "sdkplatform/platformoverseas.h"
#include "sdkplatform/platformqrb.h"
#include "sdkplatform/platformwin.h"
#include "sdkplatform/sdkdefine.h"

#include "base/clock.h"
#include "base/json.h"
#include "native/device.h"
#include "rules/commands.h"

#include <functional>

void platformBase::logUnsupported(std::string_view operation) const
{
    logWarning("%s: the channel has no %s", SDKIDMapping(CURRENT_SDK()), operation);
}

Value platformBase::workAuthMark()
{
    const std::string mac = native::getMACString(), idfa = native::getIDFAString();
    const Value request = Value::record({{"cmd", CLI_AUTH}, {"reconnect", 0}, {"mac", mac}, {"idfa", idfa},
        {"uuid", mac}, {"devicetype", native::getDeviceName()}});
    const Value server = gLocal.getLocalInfoByAccount(AccountData["Account"].view())["LastServerId"];
    request.set("serverId", native::platform() == "windows" ? Value(1) : server.isNull() ? Value("1") : server);
    if (const auto mode = LOGIN_VERIFY_MODE(getLoginVerifyModeKey()))
        request.set("platformsdk", *mode);
    return request;
}

std::string platformBase::getLoginVerifyModeKey()
{
    if (native::platform() == "windows")
        return "windows";
    const std::string_view prefix = KEY_OF_PLATFORM(CURRENT_SDK());
    return prefix.empty() ? "" : std::string(prefix) + "_" + native::platform();
}

std::string platformBase::getServerListURL() const
{
    constexpr int overseas = 705;
    const int key = KEY_OF_SERVERLIST(CURRENT_SDK());
    const std::string& host = key == overseas && !gConfig.OVERSEAS_URL.empty() ? gConfig.OVERSEAS_URL
                                                                               : gConfig.SERVICE_URL;
    return host + "/serverinfo/" + std::to_string(key) + "/server_list.php?status=0";
}

std::string platformBase::getPayUrl() const { return gConfig.SERVICE_URL + "/pay/pay_notify_receiver.php"; }

double platformBase::calRunTime(const std::string& key)
{
    const double now = clock::wall();
    return now - std::exchange(times_[key], now);
}

bool platformBase::exit()
{
    logUnsupported("exit");
    return false;
}
void platformBase::login() { logUnsupported("login"); }
void platformBase::logOut() { logUnsupported("logOut"); }
void platformBase::showManager() { logUnsupported("showManager"); }
void platformBase::cancelAccount() { logUnsupported("cancelAccount"); }
void platformBase::pay(const Value&) { logUnsupported("pay"); }
Value platformBase::processLoginData(const SdkAnswer& answer) { return readJson(answer.text, "a channel's sign-in"); }
Value platformBase::processPayData(const SdkAnswer& answer) { return readJson(answer.text, "a channel's payment"); }

bool platformBase::isOrderAccepted(const Value& reply)
{
    if (isSuccess(reply))
        return true;
    gFun.scene->toast("很抱歉，充值出现异常,请联系管理员反馈。谢谢！");
    return false;
}

// --- the channel of this build ---

namespace {

std::unique_ptr<platformBase> createChannel(std::string_view type)
{
    if (type == "platformWin" || type == "platformIOS")
        return std::make_unique<platformWin>();
    if (CURRENT_SDK() == PLATFORM_ANDROID_ASK_ALL_705)
        return std::make_unique<platformOverseas>();
    if (type == "platformASKBase")
        return std::make_unique<platformASKBase>();
    if (type == "platformQRB")
        return std::make_unique<platformQRB>();
    if (type == "platformYjQRB" || type == "platformYjUC")
        return std::make_unique<platformYjQRB>();
    return std::make_unique<platformBase>();
}

std::unique_ptr<platformBase>& instance()
{
    static std::unique_ptr<platformBase> channel;
    return channel;
}

} // namespace

void SdkAccessor::choose()
{
    instance() = createChannel(SDKIDMapping(CURRENT_SDK()));
    gFun.sdk = instance().get();
}

platformBase& SdkAccessor::getInstance()
{
    if (!instance())
        choose();
    return *instance();
}

int SdkAccessor::getID() const { return CURRENT_SDK(); }

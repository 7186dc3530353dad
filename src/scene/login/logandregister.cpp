/*
 * Signs in with or registers an overseas account, on one panel that switches between two sets of
 * buttons. Signing in and registering go through request(), which lets one run at a time, while
 * name suggestions go straight to post() and block nothing. Registration is a chain: register,
 * save the account for this device, then onLogin(). A successful sign-in fills AccountData before
 * handleSignedIn() records the account and opens the server panel.
 */
#include "scene/login/logandregister.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "core/config.h"
#include "net/gnet.h"
#include "scene/login/accountui.h"
#include "scene/login/logindui.h"
#include "scene/login/loginscene.h"
#include "scene/scenefun.h"
#include "sdkplatform/platformwin.h"
#include "sdkplatform/sdkdefine.h"
#include "tools/soundtools.h"

#include "native/device.h"
#include "native/sha1.h"

#include <sodium.h>

namespace login {

namespace {

// The "result" of an accepted sign-in or registration. For other results, the player sees the
// reply's "msg".
constexpr int acceptedResult = 1001;

// Returns the id of this device. If the system has none, a random id is created and saved. With an id that several
// devices share, the service would return another player's account.
std::string DeviceUid()
{
    std::string id = native::getMACString();
    if (id.empty())
        id = native::getIDFAString();
    // The saved id is looked up before a new one is made, so a device without a system id keeps
    // the same one from call to call.
    if (id.empty())
        id = gLocal.getCommParam({"deviceUid"}).text();
    if (id.empty()) {
        // Each round adds 32 random bits as exactly eight hexadecimal digits, so the id has 32
        // characters. The padding keeps the length fixed: 0x2a becomes "0000002a".
        for (int at = 0; at < 4; ++at)
            id += format("%08x", randombytes_random());
        gLocal.setCommParam(id, {"deviceUid"});
    }
    return id;
}

// The fields uid "ab" and type 2 give "uid=ab&type=2". Only the values are encoded, so the keys
// must not contain characters such as "&" or "=".
std::string formEncoded(const Value& fields)
{
    std::string text;
    for (const auto& field : fields.fields())
        text += (text.empty() ? "" : "&") + field.key.text() + "=" + encodeURI(field.value.toText());
    return text;
}

} // namespace

logAndRegister::logAndRegister(loginScene& scene) : baseUI("ui_Login/l_oversea_login_ui", &scene), login_(scene)
{
    const auto tap = [this](const char* button, void (logAndRegister::*action)()) {
        // `action` is captured by value, because the parameters of `tap` are gone by the time the
        // player taps the button.
        child<Widget>(getChildByName("Panel_main"), button).onTap([this, action] {
            BUTTON_SOUND();
            (this->*action)();
        });
    };
    tap("Button_now_login", &logAndRegister::onLogin);
    tap("Button_now_regist", &logAndRegister::onRegister);
    tap("Button_quick_regist", &logAndRegister::onQuickRegister);
    tap("Button_had_account", &logAndRegister::initLogUI);
    tap("Button_facebook", &logAndRegister::onChannelLogin);
    Widget& hint = getChildByName<Widget>("Panel_tishi");
    hint.setVisible(false);
    // The help panel and the main panel take turns: the forgotten-password button shows the help,
    // and a tap on the help brings the main panel back.
    const auto showHint = [this, &hint](bool shown) {
        BUTTON_SOUND();
        hint.setVisible(shown);
        getChildByName("Panel_main").setVisible(!shown);
    };
    child<Widget>(getChildByName("Panel_main"), "Button_foget").onTap([showHint] { showHint(true); });
    hint.onTap([showHint] { showHint(false); });
    field("TextField_password").setPassword(true);
    initLogUI();
}

TextField& logAndRegister::field(std::string_view name) const { return child<TextField>(getChildByName("Panel_main"), name); }

void logAndRegister::update(double dt)
{
    baseUI::update(dt);
    const Node& main = getChildByName("Panel_main");
    // Text that an input method is still composing counts as well, so the placeholder does not lie
    // under half-typed characters.
    const auto isEmpty = [this](std::string_view name) { return field(name).textWithComposition().empty(); };
    child(main, "TextField_PlaceHolder_Ac").setVisible(isEmpty("TextField_account"));
    child(main, "TextField_PlaceHolder_Ps").setVisible(isEmpty("TextField_password"));
}

// The mode is not stored anywhere; it exists only as the visibility of these two groups. A control
// that belongs to one mode must be added to the matching list.
void logAndRegister::TopImageSetvisible(bool registers)
{
    const Node& main = getChildByName("Panel_main");
    for (const char* name : {"Text_login", "Button_quick_regist", "Button_now_login", "Button_foget"})
        child(main, name).setVisible(!registers);
    for (const char* name : {"Text_quick_regist", "Button_had_account", "Button_now_regist"})
        child(main, name).setVisible(registers);
    child<Label>(main, "TextField_PlaceHolder_Ps").setText(registers ? "設定新密碼(6~20數字/字母)" : "請輸入密碼");
}

void logAndRegister::initLogUI()
{
    TopImageSetvisible(false);
    field("TextField_password").setText("");
    // The service is asked for a name only if no account was used here before.
    if (const std::string last = gLocal.getLastAccount(); !last.empty())
        field("TextField_account").setText(last);
    else
        suggestAccount(1);
}

// Requests an account name from the service. `type` 1: the one that was saved for this device; 2: a new one.
void logAndRegister::suggestAccount(int type)
{
    // Numbers the requests so that only the newest may fill in the field. If the suggestion of
    // initLogUI() has number 1 and onQuickRegister() then sends number 2, a late reply to number 1
    // is dropped.
    const int suggestion = ++lastSuggestion_;
    const std::string previousName = field("TextField_account").text();
    // Calls post() directly, so a slow suggestion does not stop the player from signing in.
    // Capturing `this` is enough, because post() calls back only while the panel exists.
    post("/hw/load.php", Value::record({{"uid", DeviceUid()}, {"type", type}}), {},
        [this, suggestion, previousName](const Value& reply) {
            // The service can also answer with the text "false", which is not taken as a name.
            const Value name = reply["result"];
            // Fills in the name only if the player has not typed one in the meantime.
            if (suggestion == lastSuggestion_ && name.isText() && name.view() != "false"
                && field("TextField_account").text() == previousName)
                field("TextField_account").setText(name.view());
        });
}

void logAndRegister::request(std::string_view path, const Value& query, const Value& fields,
    std::function<void(const Value&)> done)
{
    if (std::exchange(isRequesting_, true)) // a second tap must not send a second request
        return;
    post(path, query, fields, [this, done = std::move(done)](const Value& reply) {
        // Cleared before done() runs, because done() may start the next request. With the flag
        // still set, the save after a registration would be dropped, and so would the sign-in
        // after it.
        isRequesting_ = false;
        done(reply);
    });
}

void logAndRegister::post(std::string_view path, const Value& query, const Value& fields,
    std::function<void(const Value&)> done)
{
    // The overseas address takes precedence; the general one is used if it is empty.
    const std::string host = gConfig.OVERSEAS_URL.empty() ? gConfig.SERVICE_URL : gConfig.OVERSEAS_URL;
    gNet.PostForm(host + std::string(path) + (query.isRecord() ? "?" + formEncoded(query) : ""), formEncoded(fields),
        [self = Weak<logAndRegister>(this), done = std::move(done)](const Value& reply) {
            if (self)
                done(reply);
        });
}

void logAndRegister::onLogin()
{
    if (isRequesting_) // a reply about the name that was typed before is still pending
        return;
    gSDK.getInstance().forceOverSeaVerrify(true);
    const std::string name = field("TextField_account").text();
    // AccountData and the sign-in request get the SHA-1 digest, not the typed text.
    const std::string password = native::sha1(field("TextField_password").text());
    AccountData.set("Account", name);
    AccountData.set("Password", password);
    AccountData.set("AccountID", gLocal.getLocalInfoByAccount(name)["ID"]);
    if (isGoveVerify())
        return goveSignIn(name) ? handleSignedIn(name) : sceneFun.toast("帐号不存在!");
    request("/mobile/user/passport.login.action.php", {}, Value::record({{"passport", name}, {"password", password}}),
        [this, name](const Value& reply) {
            // Without a record there is no "msg" to show, so the text comes from the network
            // layer.
            if (!reply.isRecord())
                return sceneFun.toast(gNet.lastPostError());
            if (reply["result"].integer() != acceptedResult)
                return sceneFun.toast(reply["msg"].view());
            AccountData.set("token", native::sha1(reply["token"].view()));
            AccountData.set("AccountID", reply["guid"].id());
            // accountUI fills these same keys, so code that reads them later need not know which
            // panel was used.
            for (const char* signedField : {"Time", "Sign", "Persisted"})
                AccountData.set(signedField, reply[signedField]);
            handleSignedIn(name);
        });
}

void logAndRegister::handleSignedIn(std::string_view name)
{
    if (gLocal.getLocalInfoByAccount(name).missing())
        gLocal.addLocalInfoOfAccount(name, AccountData["AccountID"], {}, {});
    // initLogUI() fills in this name the next time.
    gLocal.setCommParam(name, {"lastAccount"});
    setVisible(false);
    login_.loginUI->open();
}

void logAndRegister::onQuickRegister()
{
    TopImageSetvisible(true);
    // The fields must be emptied before suggestAccount(), which remembers the current text. The
    // suggestion is then filled in only if the account field is still empty when the reply
    // arrives.
    field("TextField_account").setText("");
    field("TextField_password").setText("");
    suggestAccount(2);
}

void logAndRegister::onRegister()
{
    // Without the account service, nothing is sent: the generated name is only put into the field.
    if (isGoveVerify())
        return field("TextField_account").setText(goveName());
    const std::string name = field("TextField_account").text(), password = field("TextField_password").text();
    request("/mobile/user/passport.register.action.php", {},
        Value::record({{"passport", name}, {"password", password}}), [this, name, password](const Value& reply) {
            if (!reply.isRecord())
                return sceneFun.toast(gNet.lastPostError());
            if (reply["result"].integer() != acceptedResult)
                return sceneFun.toast(reply["msg"].view());
            // The id is not known yet, so 0 is passed. The sign-in that follows puts the service's
            // id into AccountData.
            gLocal.addLocalInfoOfAccount(name, 0, {}, {});
            // The reply to the save is ignored: the account already exists, so a failed save must
            // not keep the player from signing in.
            request("/hw/save.php", Value::record({{"uid", DeviceUid()}, {"key", name}}),
                Value::record({{"pwd", password}}), [this](const Value&) { onLogin(); });
        });
}

void logAndRegister::onChannelLogin()
{
    if (native::platform() == "windows")
        return;
    // The opposite of the value that onLogin() sets. Each way of signing in sets it anew, so an
    // earlier attempt with the other way has no effect.
    gSDK.getInstance().forceOverSeaVerrify(false);
    gSDK.getInstance().login();
}

} // namespace login

/*
 * Signs the player in with a typed name and password. onSure() copies both fields into
 * AccountData, then either checks the name on the device with goveSignIn() or posts it to the
 * login service. Both ways fill the same AccountData keys and end in handleSignedIn(), which
 * remembers the account, hides this panel and opens the server panel. The field events keep the
 * password hint in step with the typed name.
 */
#include "scene/login/accountui.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "core/config.h"
#include "net/gnet.h"
#include "scene/login/logindui.h"
#include "scene/login/loginscene.h"
#include "scene/login/start_login.h"
#include "scene/scenefun.h"
#include "sdkplatform/sdkdefine.h"
#include "tools/soundtools.h"
#include "tools/texts.h"

#include "base/clock.h"
#include "base/number.h"

namespace login {

namespace {

// goveName() puts this in front of the number and goveSignIn() cuts it off again, so names made
// with one prefix are refused after it changes.
constexpr std::string_view govePrefix = "qavo";

// Returns whether this device knows the account, and the account was created with one tap. The name and the password of
// such accounts are generated, so players often don't remember them.
bool isKnownQuickAccount(std::string_view name)
{
    constexpr std::string_view prefix = "player";
    constexpr std::size_t digits = 6;
    // The length is tested first: "player004217" has 6 + 6 characters and can pass, "player42"
    // cannot. "player000000" passes too, because the test is whether a number was parsed, not
    // whether it is nonzero. The account must also have a record on this device.
    return name.size() == prefix.size() + digits && name.starts_with(prefix) && parseInteger(name.substr(prefix.size()))
        && gLocal.getLocalInfoByAccount(name).isRecord();
}

// Returns a text with the password of an account that was created with one tap, or "" for other accounts. All such
// accounts have the same password.
std::string quickPasswordOf(std::string_view name)
{
    return isKnownQuickAccount(name) ? format("快速注册的密码：%s", gConfig.QUICK_PASSWORD) : "";
}

// Returns a text with the newest accounts that were created with one tap on this device, or "" if there are none. Names
// that players have chosen themselves are left out, because they can be private, for example an e-mail address.
std::string quickAccounts()
{
    constexpr std::size_t maxNames = 6, namesPerLine = 2;
    std::vector<std::string> names;
    for (const Value& entry : gLocal.getCommParam({"LoginedList"}).items())
        if (isKnownQuickAccount(entry["Account"].view()))
            names.push_back(entry["Account"].text());
    // Keeps the last six names. With eight names, the first two are erased; with four, std::min()
    // gives 4 and the erased range is empty.
    names.erase(names.begin(), names.end() - static_cast<std::ptrdiff_t>(std::min(names.size(), maxNames)));
    std::string text = names.empty() ? "" : "快速注册的账号：";
    // Puts two names on each line: a line break comes before names 0, 2 and 4, and a separator
    // before names 1, 3 and 5.
    for (std::size_t at = 0; at < names.size(); ++at)
        text += (at % namesPerLine == 0 ? "\n" : "、") + names[at];
    return text;
}

} // namespace

// A clock reading of 1234.9 gives "qavo1234", which goveSignIn() turns back into the id 1234. Two
// calls with the same whole number give the same name.
std::string goveName() { return format("%s%d", govePrefix, std::floor(clock::wall())); }

accountUI::accountUI(loginScene& scene, bool goveVerify)
    : baseUI("ui_Login/L_AccountUI", &scene), login_(scene), goveVerify_(goveVerify)
{
    const Node& panel = getChildByName("PanelBg");
    for (const char* caption : {"Text_1", "Text_2"})
        child<Label>(panel, caption).setOutline(2, {0, 0, 0});
    field("TextField_password").setPassword(true);
    for (const char* name : {"TextField_account", "TextField_password"})
        field(name).onEvent([this, last = std::string_view(name) == "TextField_password"](TextField::Event event) {
            // Runs for each event of the account field, not only for Enter, so that the hint
            // follows the name while it changes.
            if (!last)
                showQuickPassword();
            if (event == TextField::Event::Enter)
                last ? onSure() : field("TextField_password").open();
        });
    child<Widget>(panel, "Button_sure").onTap([this] { onSure(); });
    getChildByName<Widget>("Button_back").onTap([this] {
        BUTTON_SOUND();
        login_.start_login->setVisible(true);
        setVisible(false);
    });
    if (const std::string last = gLocal.getLastAccount(); gLocal.getLocalInfoByAccount(last).isRecord())
        field("TextField_account").setText(last);
    // Reads the account field, so it must come after the last account has been filled in.
    showQuickPassword();
}

void accountUI::showQuickPassword()
{
    const std::string quick = quickPasswordOf(field("TextField_account").text());
    // The hint is only a placeholder: text() of the password field still returns what was typed.
    field("TextField_password").setPlaceholder(quick.empty() ? "请输入密码" : quick);
}

TextField& accountUI::field(std::string_view name) const { return child<TextField>(getChildByName("PanelBg"), name); }

void accountUI::resetAccount(std::string_view name, std::string_view password)
{
    field("TextField_account").setText(name);
    field("TextField_password").setText(password);
    showQuickPassword();
}

void accountUI::onSure()
{
    BUTTON_SOUND();
    const std::string name = field("TextField_account").text(), password = field("TextField_password").text();
    // This must come before the writes to AccountData. Otherwise, a second tap could replace the
    // name and password to which the pending reply belongs.
    if (isRequesting_)
        return;
    AccountData.set("Account", name);
    AccountData.set("Password", password);
    AccountData.set("AccountID", gLocal.getLocalInfoByAccount(name)["ID"]);
    // This way finishes at once, without a request, so isRequesting_ stays false.
    if (goveVerify_)
        return goveSignIn(name) ? handleSignedIn(name) : sceneFun.toast("帐号不存在!");
    isRequesting_ = true;
    // The reply can arrive after the panel is gone, hence the weak pointer. The name is captured
    // because the player can edit the field while waiting.
    gNet.PostToCurl(gConfig.SERVICE_URL + "/serverinfo/0/login.php?user=" + encodeURI(name),
        Value::record({{"password", password}}), [self = Weak<accountUI>(this), name](const Value& reply) {
            if (!self)
                return;
            // Cleared before the checks for failure, so that the player can try again after an
            // error.
            self->isRequesting_ = false;
            if (reply.missing())
                return sceneFun.toast(gNet.lastPostError());
            if (!reply["QRB_status"].boolean()) {
                const bool isKnown = gLocal.getLocalInfoByAccount(name).isRecord();
                // For an account known here, the hint is its generated password, or nothing if the
                // player chose the name. For an unknown name, which may be mistyped, it lists the
                // quick accounts of this device.
                const std::string hint = isKnown ? quickPasswordOf(name) : quickAccounts();
                return sceneFun.toast("帐号或密码错误!" + (hint.empty() ? "" : "\n" + hint), hint.empty() ? 1 : 5);
            }
            const Value token = formatURL(reply["QRB_result"]["sdk_token"].view());
            AccountData.set("Persisted", token["acct_is_persisted"].id());
            AccountData.set("Time", token["acct_login_time"].id());
            AccountData.set("Sign", token["sign"]);
            // Replaces the locally saved id that onSure() set. It must come before
            // handleSignedIn(), which writes this id into a new local record.
            AccountData.set("AccountID", token["acct_game_user_id"].id());
            self->handleSignedIn(name);
        });
}

bool goveSignIn(std::string_view name)
{
    // "qavo1234" gives 1234. A name without the prefix, or without a number after it, gives no id,
    // and AccountData then stays unchanged.
    const auto id = name.starts_with(govePrefix) ? parseInteger(name.substr(govePrefix.size())) : std::nullopt;
    if (!id)
        return false;
    AccountData.set("Persisted", 0);
    AccountData.set("Time", std::floor(clock::wall()));
    AccountData.set("Sign", 0);
    AccountData.set("AccountID", *id);
    return true;
}

void accountUI::handleSignedIn(std::string_view name)
{
    gLocal.setCommParam(name, {"lastAccount"});
    // An existing record is left alone, because it also holds the server that the account used
    // last.
    if (gLocal.getLocalInfoByAccount(name).missing())
        gLocal.addLocalInfoOfAccount(name, AccountData["AccountID"], {}, {});
    setVisible(false);
    login_.loginUI->open();
}

} // namespace login

#include "scene/login/start_login.h"

#include "common/glocal.h"
#include "core/config.h"
#include "net/gnet.h"
#include "scene/login/accountui.h"
#include "scene/login/loginscene.h"
#include "scene/scenefun.h"
#include "sdkplatform/platformwin.h"
#include "tools/soundtools.h"

#include "native/device.h"

namespace login {

Start_login::Start_login(loginScene& scene) : baseUI("ui_Login/l_start_login", &scene), login_(scene)
{
    Node& main = getChildByName("Panel_main");
    const bool desktop = native::platform() == "windows";
    Widget& register_ = child<Widget>(main, "Button_regist");
    register_.setVisible(desktop);
    register_.onTap([this] { regist(); });
    child<Widget>(main, "Button_login").onTap([this, desktop] {
        ENTER_GAME_CLICK_SOUND();
        if (!desktop || !login_.account)
            gSDK.getInstance().login();
        // Builds without a distribution channel (an app store) have the panel for name and password on phones, too.
        if (login_.account) {
            login_.account->setVisible(true);
            setVisible(false);
        }
    });
    // Emphasises the button for registering, because a new player needs an account first.
    if (desktop && gLocal.getLastAccount().empty())
        highlight("Button_regist");
}

void Start_login::highlight(std::string_view chosen)
{
    for (const char* name : {"Button_regist", "Button_login"}) {
        Button& button = child<Button>(getChildByName("Panel_main"), name);
        const bool main = name == chosen;
        button.setPictures(main ? "theme/button-orange.png" : "theme/button-blue.png");
        button.setSize(main ? Size{256, 84} : Size{216, 72});
        button.caption().setFontSize(main ? 32 : 26);
    }
}

void Start_login::regist()
{
    BUTTON_SOUND();
    if (isGoveVerify())
        return showAccount(goveName());
    if (std::exchange(isRequesting_, true)) // a second tap must not create a second account
        return;
    gNet.PostToCurl(gConfig.SERVICE_URL + "/serverinfo/0/userinsert.php", Value::record(),
        [self = Weak<Start_login>(this)](const Value& reply) {
            if (!self)
                return;
            self->isRequesting_ = false;
            if (!reply["QRB_status"].boolean())
                return sceneFun.toast(reply["QRB_message"].text(gNet.lastPostError()), 2);
            const std::string name = reply["QRB_result"]["acct_name"].text();
            self->showAccount(name);
            // The password field shows only stars, so this box tells the player the password.
            sceneFun.showBox(format("请记下您的账号和密码\n账号  %s\n密码  %s", name, gConfig.QUICK_PASSWORD), {});
        });
}

void Start_login::showAccount(std::string_view name)
{
    gLocal.addLocalInfoOfAccount(name, 0, {}, {});
    highlight("Button_login");
    if (!login_.account)
        return;
    login_.account->resetAccount(name, gConfig.QUICK_PASSWORD);
    login_.account->setVisible(true);
    setVisible(false);
}

} // namespace login

/*
 * Leads the signed-in player from the account to a chosen server and starts the connection. open()
 * hides the start button and fetches first the notice and then the server list; serversFor()
 * filters and sorts the list, and selectLastServer() picks a server and shows the button again.
 * choose() puts the server into AccountData, from which onBegin() takes it. A failed fetch ends in
 * a prompt that starts the fetch again. The answer to a sign-out waits in a static variable until
 * update() takes it.
 */
#include "scene/login/logindui.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "core/preload.h"
#include "core/download/downloadpromptui.h"
#include "data/gamesetting.h"
#include "net/gnet.h"
#include "scene/login/loginscene.h"
#include "scene/login/serverlistui.h"
#include "scene/login/start_login.h"
#include "scene/scenefun.h"
#include "sdkplatform/platformbase.h"
#include "sdkplatform/sdkdefine.h"
#include "tools/logtools.h"
#include "tools/soundtools.h"

#include "base/clock.h"
#include "base/json.h"
#include "native/device.h"

#include <optional>

namespace login {

namespace {

// Passes the answer from logoutCallback(), which has no panel at hand, to update(). The optional
// tells "no answer yet" from an answer with an empty text.
std::optional<std::string>& pendingSignOut()
{
    static std::optional<std::string> answer;
    return answer;
}

} // namespace

void logoutCallback(const SdkAnswer& answer) { pendingSignOut() = answer.text; }

ServerChoice serversFor(const Value& list, std::string_view platform, std::string_view channelId)
{
    // The first two are values of a server's "platform", the third of its "status". A server with
    // another platform value suits all devices.
    enum { Android = 1, Ios = 2, Hidden = 3 };
    ServerChoice choice{Value::list(), {}};
    const bool offStore = isIOSJailbreak(channelId);
    for (const Value& server : list.items()) {
        const auto device = server["platform"].integer();
        // On iOS with a channel for which isIOSJailbreak() is true, the player gets the Android
        // servers and not the iOS ones. On iOS with another channel, it is the other way round.
        const bool matchesDevice = (device != Android || platform == "android" || offStore)
            && (device != Ios || (platform == "ios" && !offStore));
        if (server.isRecord() && server["status"].integer() != Hidden && matchesDevice)
            choice.servers.push(server);
    }
    choice.servers.sort([](const Value& a, const Value& b) { return a["viewid"].number() < b["viewid"].number(); });
    // With an empty list there is no usable default, so callers must check `servers` first, as
    // handleServerList() does.
    choice.defaultServer = choice.servers[0];
    for (const Value& server : choice.servers.items())
        if (std::string info = server["Info"].text(); info.find('*') != info.npos) {
            // A star in "Info" marks the default server, and the star itself is then cut out:
            // "推荐*" becomes "推荐". If several servers have a star, the last one in the sorted order
            // wins.
            choice.defaultServer = server;
            server.set("Info", info.erase(info.find('*'), 1));
        }
    return choice;
}

void showServer(Node& box, const Value& server)
{
    constexpr Colour closedColour{128, 128, 128};
    const bool open = server["status"].integer() == 1;
    const std::string info = server["Info"].text();
    // A closed server gets no tag, whatever its text says. Of several words, the first one tested
    // below wins, so a text with both "火爆" and "推荐" shows serverDe3.
    const auto isMarked = [&](const char* word) { return open && info.find(word) != info.npos; };
    const char* tag = "";
    if (isMarked("火爆"))
        tag = "serverDe3";
    else if (isMarked("新区"))
        tag = "serverDe1";
    else if (isMarked("推荐"))
        tag = "serverDe2";
    for (const char* name : {"serverDe1", "serverDe2", "serverDe3"})
        if (Node* tagMark = box.find(name)) {
            // The same box can be filled again with another server. Without this reset, an old
            // pulse would go on beside the new one, or the tag would keep a size between two
            // pulses.
            tagMark->stopActions();
            tagMark->setScale(1);
            tagMark->setVisible(tagMark->name() == tag);
            if (tagMark->visible() && tagMark->name() == "serverDe3")
                tagMark->run(forever(sequence({scaleTo(0.3, 1.05), scaleTo(0.3, 0.95)})));
        }
    Label &number = child<Label>(box, "serverNum"), &name = child<Label>(box, "serverName");
    number.setText(format("%d区", server["viewid"].integer()));
    name.setText(server["ServerName"].toText());
    // The normal colour is set explicitly, because the box may have shown a closed server before.
    number.setColour(open ? Colour() : closedColour);
    name.setColour(open ? Colour() : closedColour);
}

logindUI::logindUI(loginScene& scene) : baseUI("ui_Login/L_LoginUI", &scene), login_(scene)
{
    getChildByName<Widget>("Button_begin").onTap([this] { onBegin(); });
    getChildByName<Widget>("serverTouch").onTap([this] {
        BUTTON_SOUND();
        login_.add(make<serverListUI>(*this, login_.ServerListData, login_.lastServer), 20).setVisible(true);
    });
    Widget& logout = getChildByName<Widget>("Button_logout");
    logout.setVisible(false);
    logout.onTap([&logout] {
        BUTTON_SOUND();
        // Hidden at once, so that a second tap cannot ask for another sign-out. The result comes
        // later, through logoutCallback() and update().
        logout.setVisible(false);
        gSDK.getInstance().logOut();
    });
    getChildByName<Widget>("print").onTap([] {
        if (native::platform() == "android")
            openLog();
    });
    getChildByName<Widget>("gm").onTap([this] { onGm(); });
    showConnecting(false);
}

// Opens the developers' console after seven quick taps. On a developer's desktop, a single tap is enough.
void logindUI::onGm()
{
    constexpr double quick = 0.5;
    const double since = clock::monotonic() - std::exchange(lastGmTap_, clock::monotonic());
    // A pause longer than 0.5 starts the count again at 1, so seven taps count only if each
    // follows the one before quickly.
    gmTapCount_ = since > quick ? 1 : gmTapCount_ + 1;
    // On the desktop, a tap after a pause opens the console. The second tap of a double tap does
    // not, so it is not opened twice.
    if (gmTapCount_ < 7 && (native::platform() != "windows" || !MY_SHOW_SVN_VERSION || since <= quick))
        return;
    gmTapCount_ = 0;
    sceneFun.showGmPlatFrom();
}

void logindUI::open()
{
    // Loads the pictures of the next screens while the player selects a server.
    preloadPictures({"ui_createrole/S_createRoleScene", "ui_main/S_MainScene"});
    setVisible(true);
    // Both stay hidden until selectLastServer() has chosen a server, so the player cannot start
    // with the choice of an earlier account.
    for (const char* name : {"Button_begin", "serverTouch"})
        getChildByName(name).setVisible(false);
    getServerListData();
}

void logindUI::showConnecting(bool connecting) { getChildByName("connecting").setVisible(connecting); }

void logindUI::update(double)
{
    // Takes the answer out of the variable, so that it is handled in one step only.
    const auto answer = std::exchange(pendingSignOut(), std::nullopt);
    if (!answer)
        return;
    // If the reply has no result, -1 is used, so it counts as a failure and not as the success
    // value 0.
    if (readJson(*answer, "the distribution channel's reply to a sign-out")["sdk_result"].integer(-1) != 0)
        return sceneFun.toast("注销失败");
    setVisible(false);
    login_.start_login->setVisible(true); // lets the player sign in again after closing the app store's own screen
    gSDK.getInstance().login();
}

// --- the list of servers ---

void logindUI::getServerListData()
{
    constexpr double connectingDelay = 1;
    isFetching_ = true;
    const int fetch = ++lastFetch_; // replies to earlier requests are ignored
    after(connectingDelay, [this, fetch] {
        // A fast reply never shows the sign, because isFetching_ is false by then. The number is
        // compared too, so that the timer of an earlier fetch does not show the sign too soon for
        // a newer one.
        if (isFetching_ && fetch == lastFetch_)
            showConnecting(true);
    });
    gNet.PostToCurl(PRE_NOTICE_URL(), Value::record(), [self = Weak<logindUI>(this), fetch](const Value& notice) {
        if (!self || fetch != self->lastFetch_)
            return;
        self->showNotice(notice);
        // The list is requested whatever the notice contained. The panel and the number are
        // checked again in the inner reply, because both can change during the second wait.
        gNet.PostToCurl(gSDK.getInstance().getServerListURL(), Value::record(), [self, fetch](const Value& list) {
            if (self && fetch == self->lastFetch_)
                self->handleServerList(list);
        });
    });
}

void logindUI::showNotice(const Value& reply)
{
    const std::string text = reply["result"].text();
    if (!text.empty() && text != "false")
        login_.add(screens::panel("gonggao", text), 200);
}

void logindUI::handleServerList(const Value& list)
{
    isFetching_ = false;
    showConnecting(false);
    if (!list.isList())
        return retry("获取服务器列表失败,请重试");
    const ServerChoice choice = serversFor(list, native::platform(), gSDK.getInstance().getChannelId());
    // Must be set before selectLastServer(), which searches this list.
    login_.ServerListData = choice.servers;
    if (choice.servers.empty())
        return retry("暂时没有开放的服务器,请稍后重试");
    selectLastServer(choice.defaultServer);
}

void logindUI::retry(std::string_view message)
{
    const auto box = make<downLoadPromptUI>(message);
    // Without a server list the player cannot go on, so the only button is the one that fetches
    // again.
    box->setVisibleCloseButton(false);
    // The box keeps this callback, so the callback holds a plain pointer. An owning one would make
    // the box keep itself alive.
    box->setSureCallback([this, box = box.get()] {
        box->scaleClose([this, box] {
            box->remove();
            getServerListData();
        });
    });
    login_.add(box, 200);
}

// Selects the server that the player used last or, if there is none, `defaultServer`.
void logindUI::selectLastServer(const Value& defaultServer)
{
    Value chosen = defaultServer;
    const Value last = gLocal.getLocalInfoByAccount(AccountData["Account"].view())["LastServerId"];
    // A new account has no last server, and a saved one may have left the list. In both cases the
    // default stays chosen.
    for (const Value& server : login_.ServerListData.items())
        if (!last.isNull() && server["ServerID"] == last) {
            chosen = server;
            break;
        }
    login_.lastServer = chosen.clone();
    choose(chosen);
    for (const char* name : {"Button_begin", "serverTouch"})
        getChildByName(name).setVisible(true);
}

// Changes AccountData and the box on the screen together, so that the server shown is the one
// onBegin() connects to.
void logindUI::choose(const Value& server)
{
    AccountData.set("ItemData", server);
    AccountData.set("IP", server["IP"]);
    AccountData.set("Port", server["Port"]);
    showServer(getChildByName("serverTouch"), server);
}

void logindUI::onBegin()
{
    ENTER_GAME_CLICK_SOUND();
    // The visibility matters besides "ItemData", which can still hold an earlier choice while a
    // new list is being fetched. isIdle() keeps a second tap from starting another connection.
    if (!login_.isIdle() || !AccountData["ItemData"].isRecord() || !getChildByName("Button_begin").visible())
        return;
    // Saved under the account's name before connecting, so selectLastServer() offers this server
    // next time even if the connection fails.
    gLocal.addLocalInfoOfAccount(AccountData["Account"].view(), {}, {}, AccountData["ItemData"]["ServerID"]);
    login_.beginConnect();
}

} // namespace login

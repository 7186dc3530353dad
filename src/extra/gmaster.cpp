/*
 * Shows a page over the current screen with the client's settings, account and role as text, and
 * sends typed commands to the server. One function both opens and closes the page: each opening
 * creates a new page, which the scene owns, while this code keeps only a weak pointer to it. The
 * text is put together once, when the page enters the scene, so later changes to the role appear
 * only after reopening. What was typed outlives the page in a variable outside it.
 */
#include "extra/gmaster.h"

#include "common/gfun.h"
#include "common/glocal.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/gamesetting.h"
#include "engine/label.h"
#include "extra/gmcommands.h"
#include "rules/gameconfigdata.h"
#include "scene/base/baseui.h"
#include "scene/scenefun.h"

#include "base/file.h"
#include "base/json.h"
#include "engine/files.h"

namespace {

constexpr int aboveAll = 123456;
std::string savedInput; // the text in the input field, which is restored when the page opens again

class gMasterLayer : public baseUI {
public:
    gMasterLayer() : baseUI("ui_GM/overlay")
    {
        // A tap on the background closes the page, but only if the finger moved less than 10
        // points between touching and lifting, so dragging over the page leaves it open.
        modal().onTap([this] {
            constexpr double maxMovement = 10;
            if (const Touch& touch = modal().lastTouch(); (touch.position - touch.start).length() < maxMovement)
                gMasterModule::switchScene();
        });
        child<Widget>(modal(), "saveBtn").onTap([] { saveUseInfo(); });
        child<Widget>(modal(), "newBieBtn").onTap([] { gFun.plotEvent->escDispose(); });
        child<Widget>(modal(), "textEnsureBtn").onTap([this] { sendGmCommand(); });
        setVisible(true);
    }
    void onEnter() override
    {
        baseUI::onEnter();
        visitGameInfo();
        input().setText(savedInput);
    }
    void onExit() override
    {
        // The text has to be read here, while the input field still exists; onEnter() of the next
        // page puts it back.
        savedInput = input().text();
        baseUI::onExit();
    }
    void sendGmCommand() const
    {
        const std::string& line = input().text();
        // Only a line with the prefix of gm:: goes to the server, and without that prefix. A line
        // that begins with "@#$" is just written to the log, and any other text has no effect.
        if (line.starts_with(gm::prefix))
            gm::send(line.substr(gm::prefix.size()));
        else if (line.starts_with("@#$"))
            logInfo("gm", "不能打到正常游戏里面处去:%s", line.substr(3));
    }

private:
    Widget& modal() const { return getChildByName<Widget>("Modal"); }
    TextField& input() const { return child<TextField>(modal(), "textInput"); }

    // Saves the client's data of the role to role.json. build/preview can draw screens with it (role=role.json).
    static void saveUseInfo()
    {
        const std::string path = files::writableFolder() + "role.json";
        gFun.scene->toast(base::writeFile(path, base::writeJson(gROLEDATA)) ? path : "没能保存", 3);
    }

    void visitGameInfo() const
    {
        std::string text;
        // Appends one line of text. A null value, which is also the default, adds nothing after
        // the label; that is how the headings are written.
        const auto line = [&text](std::string_view what, const Value& value = {}) {
            text += std::string(what) + (value.isNull() ? "" : value.toText()) + "\n";
        };
        const auto onOff = [](bool on) { return on ? "开" : "关"; };
        line("【--------对应开关部份-------】");
        line("【新手动画】:", onOff(isNewbieAni()));
        line("【新手模拟协议】:", onOff(gFun.plotEvent->isSim()));
        line("【Game的Log】:", onOff(PRINT_DEBUG));
        line("【Net的Log】:", onOff(PRINT_NET_LOG));
        line("【config的Debug状态】:", 0);
        line("【----------帐号资讯---------】");
        // Without a stored account the lookup gives no record, and both lines are left out. The
        // role and VIP parts below are guarded in the same way, so the page also opens before a
        // login.
        if (const Value account = gLocal.getLocalInfoByAccount(gLocal.getLastAccount()); account.isRecord()) {
            line("【玩家帐号】:", account["Account"]);
            line("【帐号标识】:", account["ID"]);
        }
        const Value role = gROLEDATA["RoleData"], vip = gROLEDATA["DataBuff"]["Vip"];
        if (!gROLEDATA["UserID"].isNull())
            line("【玩家ID】:", gROLEDATA["UserID"]);
        if (role.isRecord()) {
            line("【玩家等级】:", role["Lev"]);
            line("【玩家姓名】:", role["RoleName"]);
            if (!role["RoleType"].isNull())
                line("【玩家角色】:", gCon.RoleJobNameList(cfg("rolelist", role["RoleType"])["job"].integer()));
        }
        if (vip.isRecord())
            line("【VIP等级】:", vip["Lev"]);
        child<Label>(modal(), "gameInfoLabel").setText(text);
    }
};

Weak<gMasterLayer> shown;

} // namespace

void gMasterModule::switchScene()
{
    Node* const scene = sceneFun.getCurScene();
    // Has to be found out before remove(), which separates the page from its parent. A page left
    // on another scene is removed and a new one opens here, so one call is enough to see it.
    const bool isOnThisScreen = shown && shown->parent() == scene; // otherwise another screen covers it
    if (shown)
        shown->remove();
    if (!isOnThisScreen)
        shown = Weak<gMasterLayer>(&scene->add(make<gMasterLayer>(), aboveAll));
}

void gMasterModule::sendGmCommand()
{
    if (shown)
        shown->sendGmCommand();
}

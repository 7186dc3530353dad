#include "net/packprocess/receive/receivemodules.h"

#include "common/copyfields.h"
#include "common/gfun.h"
#include "common/glocal.h"
#include "common/userdata.h"
#include "data/activity_data_process.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "rules/commands.h"
#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"

#include "native/device.h"

// Packet handlers for the sign-in, from a new connection to a selected role. The handler of each reply sends the next
// request. All of it runs again, behind the current screen, when the server wants the client to load its role again.

namespace {

Value request(Command command) { return Value::record({{"cmd", command}}); }

void auth(const Value& reply)
{
    if (!isSuccess(reply)) {
        // Nothing to do on the login scene, because it shows the reason itself.
        if (const Node* scene = gFun.scene->getCurScene(); scene && scene->name() != "loginScene")
            gNet.reconnectRefused();
        return;
    }
    if (reply["reconnect"].integer() != 0)
        return gNet.reconnectOk();
    SERVER_FLAG = static_cast<int>(reply["serverFlag"].integer());
    if (reply.has("accountId") && AccountData["AccountID"].isNull())
        AccountData.set("AccountID", reply["accountId"]);
    gNet.SendPack(request(CLI_SERVERTIME_UPDATE));
    gLocal.readAccount(AccountData);
    gNet.SendPack(request(CLI_LOAD_USER));
    gLocal.setIdOfAccount(gLocal.getLastAccount(), reply["accountId"]);
    gNet.reconnectOk();
}

// Returns when the account's first role was created. If the server does not send that, it is the time when this device
// first loaded the role.
Value creationTime(const Value& role)
{
    if (const Value text = role["TimeCreate"]; !text.isNull())
        return native::convert_string_to_time_t(text.view(), TimeUtil::zoneHours);
    if (const Value saved = gLocal.getAccountParam({"roleCreateTime"}); !saved.isNull())
        return saved;
    const Value now = std::floor(gTime.getServerTime());
    gLocal.setAccountParam(now, {"roleCreateTime"});
    return now;
}

// Asks the player to try again after the role could not be loaded during the game. Before the game has started, the
// login screens do that.
void askToReloadRole()
{
    if (gPLAYER.isInit())
        gFun.scene->showNetBox("获取角色失败, 点击重试", [] { gNet.SendPack(request(CLI_LOAD_USER)); });
}

// Returns the role that is being played. Before the game has started, this is the account's first role.
Value roleToSelect()
{
    for (const Value& role : gPLAYER.RoleList.items())
        if (gPLAYER.isInit() && role["UserID"] == gROLEDATA["UserID"])
            return role;
    return gPLAYER.RoleList[0];
}

void loadUser(const Value& reply)
{
    if (!isSuccess(reply))
        return askToReloadRole();
    const Value roles = reply["data"];
    gPLAYER.RoleList = roles.isList() ? roles : Value::list();
    copyFields(reply, AccountData, {"cfgVer", "exeVer"}); // the server's versions
    const Value first = gPLAYER.RoleList[0];
    if (first.missing())
        return; // the account has no role yet; the login screen opens the screen that creates one
    AccountData.set("RoleCreateTime", creationTime(first));
    if (reply["tempData"].integer() == 1) {
        gFun.sdk->saveCreateRoleData(first["RoleData"]["RoleName"].view(), first["UserID"]);
        gFun.sdk->setAccount(ChannelSdk::REGISTER, first["RoleData"]["RoleName"].view());
    }
    gPLAYER.setMaxLevel(cfg("commondata")["MaxLevel"]["value"]);
    const Value next = request(CLI_SELECT_USER);
    next.set("playerId", roleToSelect()["UserID"]);
    gNet.SendPack(next);
}

void createUser(const Value& reply)
{
    if (!isSuccess(reply))
        return;
    const Value next = request(CLI_LOAD_USER);
    next.set("tempData", 1);
    gNet.SendPack(next);
}

void selectUser(const Value& reply)
{
    const Value role = reply["data"];
    if (isSuccess(reply) && !role.isRecord())
        reply.set("result", ClientResult::FAILURE); // so that the screens that read this reply show a failure, too
    if (!isSuccess(reply))
        return askToReloadRole();
    AccountData.set("LastSelectRoleId", role["UserID"]);
    gTime.setOpenServerTime(reply["OpenServer"].number());
    gLocal.readRole(AccountData, role["UserID"]); // must come before setRoleData(), which reads the saved line-ups
    gLocal.setAccountParam(role["UserID"], {"selectRole"});
    const bool isPlaying = gPLAYER.isInit();
    gPLAYER.setRoleData(role);
    activity_data_process::compareHashData(reply);
    if (isPlaying) // before the game has started, the loading screen requests the changed activities instead
        activity_data_process::sendLoadConfigData();
    gNet.SendPack(request(CLI_LOAD_SAVENDAY_ACTVE));
    gFun.sdk->saveLoginData();
    gFun.sdk->setAccount(ChannelSdk::LOGIN, role["RoleData"]["RoleName"].view());
    gGuangBoList = Value::list();
}

void finishSignIn(const Value&)
{
    gFun.task->updateCurTask();
    gFun.refreshNodes->refreshAll();
    // During the game, the role is loaded again at midnight. This event makes the current screen show the new day's
    // values.
    if (const Node* scene = gFun.scene->getCurScene())
        gTime.registerEvent("dungenonTimeAdd", scene->name());
}

} // namespace

void recLoginAnalyPack()
{
    onReceive(CLI_AUTH, auth);
    onReceive(CLI_LOAD_USER, loadUser);
    onReceive(CLI_CREATE_USER, createUser);
    onReceive(CLI_SELECT_USER, selectUser);
    onReceive(CLI_LOAD_SAVENDAY_ACTVE, finishSignIn);
}

#include "net/packprocess/receive/receivemodules.h"

#include "common/copyfields.h"
#include "common/gfun.h"
#include "common/savedmail.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "rules/commands.h"
#include "timeupdate/timeupdate.h"

// Packet handlers for guilds, the forge, mail, chat, and rewards for being online and active.

namespace {

Value buff() { return gROLEDATA.ensureRecord("DataBuff"); }
Value guild() { return buff().ensureRecord("GongHui"); }

void leaveGuild()
{
    guild().set("id", 0);
    guild().set("LastQuitTime", gTime.getServerTime());
}

void joinRequested(const Value& reply)
{
    if (!reply.has("id"))
        return;
    if (reply["AddGongHui"].integer() != 1)
        return guild().ensureRecord("RequestList").set(reply["id"].toText(), gTime.getServerTime());
    guild().set("id", reply["id"]);
    guild().set("LastQuitTime", 0);
    guild().set("RequestList", Value::record());
}

void membersChanged(const Value& push)
{
    if (!push.has("id"))
        return;
    enum { Joined = 2, Refused = 3, Expelled = 6 };
    switch (push["state"].integer()) {
    case Refused: guild().ensureRecord("RequestList").remove(push["id"].toText()); break;
    case Joined:
        // All members get this packet when somebody joins. If the player had no guild, it is the player who has joined.
        if (guild()["id"].integer() == 0) {
            guild().set("id", push["id"]);
            gNet.SendPack(Value::record({{"cmd", CLI_GONGHUI_LOAD}}), GameConnection::withoutLock);
        }
        guild().set("RequestList", Value::record());
        break;
    case Expelled:
        if (push["id"] == gROLEDATA["UserID"]) {
            leaveGuild();
            gFun.scene->setUnionData({});
        }
        break;
    }
}

void storeForge(const Value& reply) { copyFields(reply, buff(), {"DaZao"}); }

} // namespace

void recZaiXianJiangLiAnalyPack()
{
    onReceive(CLI_ZAIXIANJIANGLI_LINGQU,
        [](const Value& reply) { copyFields(reply, buff().ensureRecord("ZaiXianJiangLi"), {"id", "Time"}); });
    onReceive(CLI_LOAD_EVERYDAY_ACTIVE_DATA, [](const Value& reply) {
        if (isSuccess(reply))
            copyFields(reply, buff(), {"EverydayActive"});
    });
    onReceive(CLI_GET_EVERYDAY_ACTIVE_REWARD, [](const Value& reply) {
        if (isSuccess(reply))
            copyFields(reply, buff().ensureRecord("EverydayActive"), {{"id", "lingQu"}});
    });
}

void recUnionPack()
{
    onReceive(CLI_GONGHUI_REQUEST, joinRequested);
    onReceive(CLI_GONGHUI_CREATE, [](const Value& reply) { copyFields(reply, guild(), {"id"}); });
    onReceive(CLI_GONGHUI_QUIT, [](const Value& reply) {
        if (!isSuccess(reply))
            return;
        leaveGuild();
        guild().set("RequestList", Value::record());
        gFun.scene->setUnionData({});
    });
    onReceive(CLI_GONGHUI_CHANGE, membersChanged);
    onReceive(CLI_GONGHUI_LOAD, [](const Value& reply) {
        if (!isSuccess(reply)) // a failure does not mean that the player has no guild
            return;
        gFun.scene->setUnionData(reply["data"]);
        copyFields(reply, guild(), {"TiaoZhanCount", "BuyTiaoZhanCount", "LastTiaoZhanTime"});
    });
    // `TiaoZhanCount` is the number of attempts at raids that the player has left. The reply has this field only if the
    // player gets an attempt back, because the boss was already dead before the player's first hit.
    onReceive(CLI_GONGHUI_MISSION_END, [](const Value& reply) { copyFields(reply, guild(), {"TiaoZhanCount"}); });
    onReceive(CLI_GONGHUI_TIAOZHAN_BUY, [](const Value& reply) {
        constexpr int portion = 3;
        if (!isSuccess(reply))
            return;
        guild().add("TiaoZhanCount", portion);
        guild().add("BuyTiaoZhanCount", 1);
    });
}

void recJewelPack()
{
    onReceive(CLI_DAZAO_FUNCTION, storeForge);
    onReceive(CLI_DAZAO_SHUAXIN,
        [](const Value& reply) { copyFields(reply, buff().ensureRecord("DaZao"), {"GongJiang"}); });
    onReceive(CLI_DAZAO_ZHIZUO, storeForge);
}

void recMailPack()
{
    onReceive(CLI_LOAD_MAIL_LIST, [](const Value& packet) {
        // Ignores the mails if the main city has not opened yet, because it requests all new mails when it opens.
        if (gFun.scene->isJoinedMainScene())
            savedMail::add(packet["data"]);
    });
    for (const Command command : {CLI_DELETE_MAIL, CLI_PICK_UP_FUJIAN})
        onReceive(command, [](const Value& reply) {
            if (isSuccess(reply))
                savedMail::remove(reply["id"]);
        });
}

void recChatDataAnalyPack()
{
    onReceive(CLI_CHAT_PRIVATE, [](const Value& packet) { gFun.chat->processPrivateMess(packet); });
    onReceive(CLI_CHAT_PRIVATE_LIST, [](const Value& reply) { gFun.chat->processOffLineMess(reply); });
    onReceive(CLI_CHAT_PUBLIC, [](const Value& packet) { gFun.chat->processPublicMessage(packet); });
}

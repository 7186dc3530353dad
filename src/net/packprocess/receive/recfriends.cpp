#include "net/packprocess/receive/receivemodules.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "progress/friends.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"

// Packet handlers for friends. The same packet can report an action of the player or of another player, such as a gift
// that the player has sent or received.

namespace {

using friends::Parcel;

void updateFriendsPoint() { gFun.refreshNodes->refresh(MOD_FRIENDS); }

// Returns the id of the other player in a packet that concerns two players.
Value other(const Value& packet)
{
    return packet[packet["srcPlayerId"] == gROLEDATA["UserID"] ? "dstPlayerId" : "srcPlayerId"];
}

void onSuccess(Command command, void (*handle)(const Value& packet))
{
    onReceive(command, [handle](const Value& packet) {
        if (!isSuccess(packet))
            return;
        handle(packet);
        updateFriendsPoint();
    });
}

} // namespace

void recFriendsPack()
{
    onSuccess(CLI_LOAD_FRIEND_LIST, [](const Value& reply) { friends::storeList(reply["data"]); });
    onSuccess(CLI_REQUEST_FRIEND, [](const Value& packet) { friends::add(packet["data"]); });
    onSuccess(CLI_REMOVE_FRIEND, [](const Value& packet) { friends::remove(other(packet)); });
    onSuccess(CLI_REPLY_FRIEND, [](const Value& packet) {
        if (packet["allow"].integer() == 0)
            friends::remove(other(packet));
        else if (const Value friendRecord = friends::find(other(packet)); friendRecord.isRecord())
            friendRecord.set("State", 1);
    });
    onSuccess(CLI_SEND_FRIEND_LIWU, [](const Value& packet) {
        if (const Value friendRecord = friends::find(other(packet)); friendRecord.isRecord())
            friendRecord.add("HaoGanDu", packet["addHaoGanDu"].number());
        // Another player has sent a gift, so the lists of gifts are loaded again.
        if (!(packet["srcPlayerId"] == gROLEDATA["UserID"]) && gFun.scene->isJoinedMainScene())
            for (const Command parcels : {CLI_LOAD_LIWU_LIST, CLI_LOAD_RICHANG_JL_LIST})
                gNet.SendPack(Value::record({{"cmd", parcels}}), GameConnection::withoutLock);
    });
    onSuccess(CLI_LOAD_LIWU_LIST, [](const Value& reply) { friends::storeParcels(Parcel::Gift, reply["data"]); });
    onSuccess(CLI_LOAD_RICHANG_JL_LIST, [](const Value& reply) { friends::storeParcels(Parcel::Help, reply["data"]); });
    onSuccess(CLI_TQ_LIWU, [](const Value& reply) { friends::removeParcels(Parcel::Gift, reply["data"]); });
    onSuccess(CLI_TQ_RICHANG_JL, [](const Value& reply) { friends::removeParcels(Parcel::Help, reply["data"]); });
}

#include "server/commands.h"
#include "server/features/simulatedchat.h"
#include "server/schedule.h"

#include "rules/commands.h"

#include <cmath>

// Red packets: a player gives money away, and the first players who react get a share of it.

namespace server {

namespace {

constexpr double lifetimeSeconds = 300;

Value packets(Realm& realm) { return realm.sharedRecord("redpackets"); }

void createPacket(Player& player, const Value& request, const Value& reply)
{
    const Value kind = player.row("red", request["id"]), state = packets(player.realm);
    player.pay(request["id"], 1);
    player.give(kind["RedType"], kind["RedExtrasend"].number());
    reply.set("id", request["id"]); // needed by the bag's screen, which shows the sender's bonus
    const double flag = state.add("last", 1);
    const Value openPackets = state.ensureRecord("open");
    for (const Value& key : openPackets.keysById())
        if (openPackets[key]["time"].number() < player.clock.now())
            openPackets.set(key, {});
    const Value notice = Value::record({{"id", request["id"]}, {"Name", player.role()["RoleName"]},
        {"QualityLv", player.role()["QualityLv"]}, {"RoleType", player.role()["RoleType"]}, {"Flag", flag},
        {"time", player.clock.now() + lifetimeSeconds}});
    const Value packet = notice.clone();
    packet.set("left", kind["RedTotalAmount"]);
    packet.set("shares", kind["SendNum"]);
    packet.set("grabbed", Value::record());
    openPackets.set(Value(flag).toText(), packet);
    player.realm.pushToAll(CLI_HONG_BAO_TONGZHI, notice);
    commentInWorld(player.realm, "redpacket", Value::record({{"name", notice["Name"]}}), player.record["UserID"].id());
    // Simulated players try to take a share at a random time, which may be too late.
    for (const std::int64_t userId : player.realm.population.all())
        if (player.realm.population.isOnline(userId))
            player.realm.scheduleAt(player.clock.now() + player.random.between(5, 2 * lifetimeSeconds),
                "redpacket.share", Value::record({{"Flag", flag}, {"who", userId}}));
}

// Takes a share out of a red packet for the player `userId`, and returns its amount. The last share is everything that
// is left. The others are random, around the average.
double takeShare(Realm& realm, base::Random& random, const Value& packet, const std::string& userId)
{
    const double left = packet["left"].number(), shares = packet["shares"].number();
    const double amount = shares <= 1 ? left : std::max(1.0, std::floor(left / shares * random.between(0.4, 1.6)));
    packet["grabbed"].set(userId, amount);
    packet.add("left", -amount);
    if (packet.add("shares", -1) <= 0) {
        realm.pushToAll(CLI_HONG_BAO_END, Value::record({{"Flag", packet["Flag"]}}));
        packets(realm)["open"].set(packet["Flag"].toText(), {});
    }
    return amount;
}

void grab(Player& player, const Value& request, const Value& reply)
{
    enum { NothingLeft = 1, Expired = 2, AlreadyTaken = 3 };
    const Value openPackets = packets(player.realm).ensureRecord("open");
    const Value packet = openPackets[request["Flag"].toText()];
    if (!packet.isRecord() || packet["time"].number() < player.clock.now())
        refuse(Expired);
    const std::string userId = player.record["UserID"].toText();
    if (packet["grabbed"].has(userId))
        refuse(AlreadyTaken);
    const bool isGold = player.row("red", packet["id"])["RedType"].integer() == Gold;
    player.useUp(isGold ? "DataBuff.JBHongBaoCount" : "DataBuff.HongBaoCount",
        player.vip(isGold ? "JBRedLimit" : "RedLimit"));
    const double amount = takeShare(player.realm, player.random, packet, userId);
    player.give(isGold ? Gold : Diamonds, amount);
    reply.set("Num", amount);
    for (const char* counter : {"HongBaoCount", "JBHongBaoCount"})
        reply.set(counter, player.buff()[counter]);
}

} // namespace

const Feature redPackets([] {
    resetDaily("DataBuff.HongBaoCount", 0);
    resetDaily("DataBuff.JBHongBaoCount", 0);
    onDue("redpacket.share", [](Realm& realm, const Value& data) {
        const Value packet = packets(realm)["open"][data["Flag"].toText()];
        if (!packet.isRecord() || packet["time"].number() < realm.clock.now())
            return;
        base::Random random;
        random.reseed(static_cast<std::uint64_t>(data["who"].integer() + packet["Flag"].integer()));
        takeShare(realm, random, packet, data["who"].toText());
    });
    onCommand(CLI_HONG_BAO_CREATE, createPacket);
    onCommand(CLI_HONG_BAO_QIANG, grab);
});

} // namespace server

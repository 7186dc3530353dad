#include "server/commands.h"
#include "server/features/news.h"
#include "server/features/simulatedchat.h"
#include "server/schedule.h"

#include "rules/commands.h"

#include <algorithm>
#include <cmath>
#include <vector>

// Red packets: a player gives money away, and the first players who react get a share of it.

namespace server {

namespace {

constexpr double lifetimeSeconds = 300;

// Returns the shared record of the red packets: `last` is the number of the newest one, and `open` has those from which
// players can still take a share. In each of them, `left` and `shares` are the money and the number of shares that are
// left, `grabbed` is {player: amount taken}, and `time` is when it expires.
Value packets(Realm& realm) { return realm.sharedRecord("redpackets"); }

std::vector<std::int64_t> simulatedPlayersOnline(Realm& realm)
{
    std::vector<std::int64_t> ids = realm.population.all();
    std::erase_if(ids, [&realm](std::int64_t id) { return !realm.population.isOnline(id); });
    return ids;
}

// Plans when the next simulated player takes a share of a red packet. The more of them are online, the sooner this
// happens. Each packet has only one such event at a time, because thousands of events would slow the server down.
void scheduleSimulatedShare(Realm& realm, base::Random& random, const Value& packet)
{
    const auto online = static_cast<double>(simulatedPlayersOnline(realm).size());
    const double averageSeconds = 2 * lifetimeSeconds / std::max(1.0, online);
    realm.scheduleAfter(averageSeconds * random.between(0.2, 1.8), "redpacket.share",
        Value::record({{"Flag", packet["Flag"]}}));
}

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
    sendNewsLine(player.realm, "redpacket",
        Value::record({{"name", notice["Name"]}, {"item", player.tables("object", request["id"])["name"]}}));
    scheduleSimulatedShare(player.realm, player.random, packet);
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
        random.reseed(static_cast<std::uint64_t>(packet["Flag"].integer() * 100 + packet["shares"].integer()));
        std::vector<std::int64_t> takers = simulatedPlayersOnline(realm);
        std::erase_if(takers, [&packet](std::int64_t id) { return packet["grabbed"].has(std::to_string(id)); });
        if (!takers.empty())
            takeShare(realm, random, packet, std::to_string(randomElement(random, takers)));
        if (packet["shares"].number() > 0)
            scheduleSimulatedShare(realm, random, packet);
    });
    onCommand(CLI_HONG_BAO_CREATE, createPacket);
    onCommand(CLI_HONG_BAO_QIANG, grab);
});

} // namespace server

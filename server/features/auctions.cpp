#include "server/features/auctions.h"

#include "server/commands.h"
#include "server/features/mail.h"

#include "rules/commands.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// Auctions of a guild. Members bid with DKP, the points that they earn in the guild. A bid is charged at once, and
// returned when somebody bids more.

namespace server {

namespace {

Value lotsOf(const Guild& guild) { return guild.record.ensureList("lots"); }
void raiseLotsFlag(const Guild& guild) { guild.record.add("lotsFlag", 1); }

double minOffer(const Value& lot)
{
    return lot["LastDKP"].number() > 0 ? lot["LastDKP"].number() + lot["jiajia"].number() : lot["qipai"].number();
}
Value nameOf(const Guild& guild, const Value& lot) { return guild.realm.tables("object", lot["id"])["name"]; }

void sell(const Guild& guild, const Value& lot, bool isBuyout)
{
    constexpr std::size_t maxSold = 30;
    const Value sold = guild.record.ensureList("sold"), lots = lotsOf(guild);
    const auto buyer = lot["PlayerId"].id();
    sold.insert(0,
        Value::record({{"id", lot["id"]}, {"count", lot["count"]}, {"PlayerId", buyer},
            {"PlayerName", lot["PlayerName"]}, {"LastDKP", lot["LastDKP"]}, {"jiazhi", lot["jiazhi"]}}));
    while (sold.size() > maxSold)
        sold.removeAt(sold.size() - 1);
    for (std::size_t at = lots.size(); at-- > 0;)
        if (lots[at]["Flag"] == lot["Flag"])
            lots.removeAt(at);
    raiseLotsFlag(guild);
    if (buyer == 0) { // nobody has bid, so all members share the lot's value in DKP (points for bids)
        const std::vector<std::int64_t> members = guild.members();
        for (const std::int64_t id : members)
            guild.addDkp(id, std::floor(lot["jiazhi"].number() / static_cast<double>(members.size())));
        return;
    }
    const Value details = Value::record({{"item", nameOf(guild, lot)}, {"price", lot["LastDKP"]}});
    if (Population::isSimulated(buyer))
        return guild.commentAs(buyer, "auction.won", details);
    if (Player* const player = guild.realm.find(buyer))
        sendEventLetter(*player, isBuyout ? "auctionBuyout" : "auctionWon", details,
            Value::list({Value::record({{"id", lot["id"]}, {"count", lot["count"]}})}));
}

// Places a bid of DKP (the points with which members bid). Returns false if the bid is too low, or if the member has
// too few points. The highest bidder can only bid again to buy the lot for its fixed price. A bid of the fixed price or
// more buys the lot at once.
bool placeBid(const Guild& guild, const Value& lot, std::int64_t userId, const Value& name, double dkp)
{
    const bool isBuyout = dkp >= lot["yikou"].number();
    dkp = std::min(dkp, lot["yikou"].number());
    const auto highestBidder = lot["PlayerId"].id();
    const double refund = highestBidder == userId ? lot["LastDKP"].number() : 0;
    if ((!isBuyout && (highestBidder == userId || dkp < minOffer(lot)))
        || guild.member(userId)["DKP"].number() + refund < dkp)
        return false;
    if (highestBidder != 0)
        guild.addDkp(highestBidder, lot["LastDKP"].number());
    if (highestBidder != 0 && highestBidder != userId && Population::isSimulated(highestBidder))
        guild.commentAs(highestBidder, "outbid", Value::record({{"item", nameOf(guild, lot)}, {"name", name}}));
    guild.addDkp(userId, -dkp);
    lot.set("LastDKP", dkp);
    lot.set("PlayerId", userId);
    lot.set("PlayerName", name);
    raiseLotsFlag(guild);
    if (isBuyout)
        sell(guild, lot, true);
    return true;
}

} // namespace

void putUpForAuction(const Guild& guild, const Value& items, double time)
{
    Realm& realm = guild.realm;
    const double end = std::floor(time + TimeUtil::day);
    for (const Value& item : items.items()) {
        const Value id = item.isList() ? item[0] : item["id"], count = item.isList() ? item[1] : item["count"];
        const Value lot = Value::record({{"Flag", guild.record.add("lotNumber", 1)}, {"id", id}, {"count", count},
            {"LastDKP", 0}, {"PlayerId", 0}, {"PlayerName", ""}, {"time", end}});
        const Value price = realm.tables("dkpprice", realm.tables("object", id)["quality"].integer(1));
        for (const char* column : {"qipai", "jiajia", "yikou", "jiazhi"})
            lot.set(column, price[column]);
        lotsOf(guild).push(lot);
        guild.comment("auction.opens", Value::record({{"item", nameOf(guild, lot)}}));
    }
    raiseLotsFlag(guild);
    // Auctions are only closed when code requests the guild, which may be much later. This event requests it on time,
    // so that the winners receive their items even if no member is online.
    if (guild.hasRealPlayers())
        realm.scheduleAt(end, "guild.auction", guild.id());
}

void closeAuctions(const Guild& guild, double time)
{
    for (const Value& lot : lotsOf(guild).clone().items())
        if (lot["time"].number() <= time)
            sell(guild, lot, false);
}

void simulateBid(const Guild& guild, std::int64_t userId, double, base::Random& random)
{
    const Value lots = lotsOf(guild);
    if (lots.empty())
        return;
    const Value lot = randomElement(random, lots);
    const double worth = lot["yikou"].number() * random.between(0.2, 0.9);
    const double offer = minOffer(lot) + lot["jiajia"].number() * static_cast<double>(random.integer(0, 2));
    if (offer <= worth)
        placeBid(guild, lot, userId, guild.realm.population.profileOf(userId)["name"], offer);
}

namespace {

void sendLots(Player& player, const Value&, const Value& reply)
{
    const Guild guild = ownGuild(player);
    if (!lotsOf(guild).empty())
        reply.set("DKPShop", lotsOf(guild).clone());
    reply.set("Flag", guild.record["lotsFlag"].number() + 1); // plus 1, because 0 means that a client has no data yet
    reply.set("DKP", guild.member(player.record["UserID"].id())["DKP"].number());
}

void bid(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const auto userId = player.record["UserID"].id();
    for (const Value& lot : lotsOf(guild).items())
        if (lot["Flag"] == request["Flag"]) {
            if (!placeBid(guild, lot, userId, player.role()["RoleName"], std::floor(request["DKP"].number())))
                refuse();
            reply.set("DKP", guild.member(userId)["DKP"].number());
            return;
        }
    refuse();
}

void sendSoldLots(Player& player, const Value&, const Value& reply)
{
    if (const Value sold = ownGuild(player).record["sold"]; !sold.empty())
        reply.set("DKPLiShi", sold.clone());
}

} // namespace

const Feature auctions([] {
    onCommand(CLI_GONGHUI_DKP_SHOP, sendLots);
    onCommand(CLI_GONGHUI_DKP_JINGPAI, bid);
    onCommand(CLI_GONGHUI_DKP_LISHI, sendSoldLots);
    // findGuild() brings the guild up to date, which also closes its auctions.
    onDue("guild.auction", [](Realm& realm, const Value& id) { findGuild(realm, id); });
});

} // namespace server

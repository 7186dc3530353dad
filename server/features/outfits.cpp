#include "server/features/growth.h"
#include "server/features/news.h"

#include "rules/commands.h"
#include "rules/systems.h"

// Outfits of the main role. They are sold for gold, honour or money (payment.cpp), and some expire after some days.

namespace server {

namespace {

// Returns the outfit of this rarity for the role's class, or a missing value if there is none.
Value findOutfit(Player& player, const Value& rarity)
{
    for (const Value& row : player.tables("huanhua").items())
        if (row["occupationid"].id() == player.role()["RoleType"].id() && row["rarity"].id() == rarity.id())
            return row;
    return {};
}

Value requireOutfit(Player& player, const Value& rarity)
{
    const Value row = findOutfit(player, rarity);
    if (!row.isRecord())
        refuse();
    return row;
}

bool owns(Player& player, const Value& rarity)
{
    return player.role()["HuanHua"]["Rarity"][rarity.toText()].number() > player.clock.now();
}

void buy(Player& player, const Value& request, const Value& reply)
{
    enum { GoldPrice = 1, HonourPrice = 3 };
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::CHANGE_CLOTHES);
    const Value row = requireOutfit(player, request["Rarity"]);
    const auto price = row["costtype"].integer();
    if (owns(player, request["Rarity"]) || (price != GoldPrice && price != HonourPrice))
        refuse();
    player.pay(price == GoldPrice ? Gold : Honour, row["cost"].number());
    reply.set("time", player.addOutfit(row["rarity"].integer(), row["time"].number()));
    reply.set("Rarity", row["rarity"]);
}

void wear(Player& player, const Value& request, const Value&)
{
    const Value row = requireOutfit(player, request["Rarity"]);
    if (!owns(player, request["Rarity"]))
        refuse();
    player.role()["HuanHua"].set("Select", row["rarity"]);
}

// If the selected outfit has expired, selects the role's original outfit again.
void replaceExpiredOutfit(Player& player)
{
    const Value outfits = player.role()["HuanHua"];
    if (owns(player, outfits["Select"]))
        return;
    outfits.set("Select", originalOutfit);
    player.push(CLI_HUANHUA_CHANGE,
        Value::record({{"pos", originalOutfit}, {"time", outfits["Rarity"][std::to_string(originalOutfit)]}}));
}

void reportNewOutfit(Player& player, const Value& rarity)
{
    const Value row = findOutfit(player, rarity);
    if (row.isRecord() && !Population::isSimulated(player.record["UserID"].id())
        && markAsReported(player, "outfit " + rarity.toText()))
        sendNews(player, "outfit", Value::record({{"outfit", row["name"]}}));
}

} // namespace

const Feature outfits([] {
    onDeed([](Player& player, Deed deed, double, const Value& details) {
        if (deed == Deed::GetOutfit)
            reportNewOutfit(player, details);
    });
    onDue("outfit", [](Realm& realm, const Value& owner) {
        if (Player* player = realm.find(owner.id()))
            replaceExpiredOutfit(*player);
    });
    // Outfits can expire while the player is offline.
    onRoleSelected([](Player& player) { player.withoutPushes([&] { replaceExpiredOutfit(player); }); });
    onCommand(CLI_HUANHUA_BUY, buy);
    onCommand(CLI_HUANHUA_SELECT, wear);
});

} // namespace server

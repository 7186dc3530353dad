/*
 * Compares table rows with the player's records to tell what can be summoned or activated. For
 * heroes, shardsOf() does the counting, shardsOfHero() finds the row for it, and canSummon() adds
 * the test for ownership. For creatures, canActivate() compares the cost with what Insight::now()
 * leaves.
 */
#include "progress/summoning.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/creatures.h"
#include "tools/formulatools.h"

// Without a row, the id stays missing, so hasEnough() returns false although 0 owned would cover 0
// needed.
HeroShards shardsOf(const Value& bookRow)
{
    if (!bookRow.isRecord())
        return {};
    return {bookRow["herofragment"], bookRow["herofragmentname"].text(), getHavePropNum(bookRow["herofragment"]),
        bookRow["herofragmentnum"].number()};
}

HeroShards shardsOfHero(const Value& roleId)
{
    for (const Value& row : cfg("newsummonbook").items())
        if (row["heroid"].id() == roleId.id())
            return shardsOf(row);
    return {};
}

bool isOwned(const Value& roleId) { return sMercenaryData.getItemByMember("id", roleId.id()).isRecord(); }

// Follows each boss to its first exchange entry, from there to the item that is handed out, and
// compares the hero in that item's row.
bool isBoughtWithTrophies(const Value& roleId)
{
    return anyOf(cfg("mercenary"), [&](const Value& boss) {
        return cfg("object", cfg(boss["ExchangeProp"].view(), 1)["ExchangeOutput"])["role_id"].id() == roleId.id();
    });
}

bool canSummon(const Value& bookRow) { return !isOwned(bookRow["heroid"]) && shardsOf(bookRow).hasEnough(); }

Value replacementForCard(const Value& item)
{
    constexpr int card = 16, hero = 1;
    const Value row = cfg("object", item);
    return row["type"].integer() == card && row["call_type"].integer() == hero && isOwned(row["role_id"])
        ? cfg("propsSet", row["fenjieid"])["props"][0]
        : Value();
}

Insight Insight::now()
{
    return {creatures::insightInUse(LifeList.value(), cfg("hLife")),
        cfg("roleLevel", gPLAYER.getRoleLevel())["yueLi"].number()};
}

// A creature whose cost equals the insight left still fits.
bool canActivate(const Value& life)
{
    return life.isRecord() && !creatures::isActive(life)
        && cfg("hLife", life["id"])["cost_yueli"].number() <= Insight::now().left();
}

bool canSummonCreature(const Value& row)
{
    return row["cost_stive"].number() <= gPLAYER.getArcaneStive()
        && LifeList.getItemByMember("id", row["id"].id()).missing();
}

// The mark is cleared in the local record before the message is sent, so a second call for the
// same record returns early and sends nothing.
void markAsSeen(const Value& record, CardKind kind)
{
    if (record["IsNew"].integer() != 1)
        return;
    record.set("IsNew", 0);
    gNet.SendPack(Value::record({{"cmd", CLI_TUJIAN_CANCEL_NEW_FLAG}, {"type", kind}, {"uid", record["uid"]}}),
        gNet.withoutLock);
}

std::array<double, 3> cardsInBag()
{
    constexpr int card = 16;
    std::array<double, 3> counts{};
    for (const Value& entry : sProps.value().items())
        if (const Value row = cfg("object", entry["id"]); row["type"].integer() == card)
            counts[static_cast<std::size_t>(std::clamp<std::int64_t>(row["rarity"].integer(), 1, 3) - 1)]
                += entry["count"].number();
    return counts;
}

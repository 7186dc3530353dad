#include "rules/commands.h"
#include "rules/growthbook.h"
#include "rules/systems.h"

#include "server/commands.h"
#include "server/features/activities.h"
#include "server/features/mail.h"
#include "server/features/stages.h"
#include "server/strength.h"

#include <algorithm>
#include <functional>

// The growth book has goals for a player's first seven days, and some goods that are only sold there. After these days,
// the player receives a letter with the rewards of goals that were reached but not claimed.

namespace server {

namespace {

using namespace growthBook;

template <class F> void forMainRoleAndHeroes(const Player& player, F function)
{
    function(player.role());
    for (const Value& hero : player.role()["MercenaryData"].items())
        function(hero);
}

// Returns the number of pieces of enchanted gear, glyphs or carvings (chosen by `type`) that have at least this level.
// Counts those of the main role and of all heroes.
double countOf(const Player& player, int type, std::int64_t level)
{
    double count = 0;
    const auto countLevel = [&](std::int64_t pieceLevel) { count += pieceLevel >= level ? 1 : 0; };
    forMainRoleAndHeroes(player, [&](const Value& hero) {
        if (type == Pieces)
            for (const Value& piece : hero["FuMo"].items())
                countLevel(piece.id() == 0 ? -1 : player.tables("object", piece)["Enchantlevel"].integer());
        else
            for (const Value& glyph : hero["glyphsGroup"].items())
                countLevel(glyph[type == Glyphs ? "Attributelevel" : "Carvedlevel"].integer(-1));
    });
    return count;
}

// Returns the progress towards the goals of the growth book (an event for new players). Before that, updates the
// counters that depend on the role's current state.
Value updateCounters(Player& player)
{
    const Value counters = player.buff().ensureRecord("CZBDRecode");
    counters.set(std::to_string(Floor), player.buff()["LongMianShenDian"]["MaxLayer"].number());
    counters.set(std::to_string(Fights), player.buff()["JingJiChang"]["ZhanDouCount"].number());
    for (const Value& goal : player.tables("target").items())
        if (const int type = static_cast<int>(goal["target_type"].integer()); type >= Pieces && type <= Carvings)
            counters.ensureRecord(std::to_string(type))
                .set(goal["target_condition1"].toText(), countOf(player, type, goal["target_condition1"].integer()));
    return counters;
}

// Returns the strength of the main role with its strongest heroes, because the server doesn't know which heroes the
// player uses.
double bestTeamStrength(const Player& player)
{
    constexpr std::size_t maxHeroes = 4;
    std::vector<double> heroes;
    for (const Value& uid : player.role()["MercenaryData"].keysById())
        heroes.push_back(strengthOf(player, uid));
    std::ranges::sort(heroes, std::greater());
    heroes.resize(std::min(heroes.size(), maxHeroes));
    double sum = strengthOf(player, "");
    for (const double strength : heroes)
        sum += strength;
    return sum;
}

bool isReached(Player& player, const Value& goal)
{
    const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
    return isGoalReached(goal,
        {player.record, [&player](std::string_view table) { return player.tables(table); },
            [&player] { return bestTeamStrength(player); }});
}

void claim(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::GROW_BOOK);
    const Value goal = player.row("target", request["id"]);
    const int today = playersDayNumber(player);
    updateCounters(player);
    if (today > days || goal["stageid"].integer() > today || isClaimed(goal, player.record) || !isReached(player, goal))
        refuse();
    if (goal["target_type"].integer() == Purchase) {
        player.pay(Diamonds, goal["target_condition2"].number());
        player.buff()["CZBDRecode"].ensureRecord(std::to_string(Purchase)).add(goal["id"].toText(), 1);
    }
    player.buff().ensureList("ChengZhangBaoDian").push(goal["id"]);
    player.giveSet(goal["reward_id"]);
    reply.set("id", goal["id"]);
    reply.set("CZBDRecode", player.buff()["CZBDRecode"]);
}

void closeBook(Player& player)
{
    const Value buff = player.buff();
    if (playersDayNumber(player) <= days || buff["BookClosed"].boolean())
        return;
    buff.set("BookClosed", true);
    if (player.level() < player.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::GROW_BOOK)["clickLevel"].integer())
        return;
    updateCounters(player);
    UnclaimedRewards unclaimed;
    for (const Value& goal : player.tables("target").items())
        if (goal["target_type"].integer() != Purchase && !isClaimed(goal, player.record) && isReached(player, goal)) {
            buff.ensureList("ChengZhangBaoDian").push(goal["id"]);
            unclaimed.add(player.tables("propsSet", goal["reward_id"])["props"]);
        }
    unclaimed.send(player, "growth", "成长宝典");
}

} // namespace

const Feature theGrowthBook([] {
    onNewDay(closeBook);
    onRoleSelected([](Player& player) { updateCounters(player); });
    onDeed([](Player& player, Deed deed, double times, const Value& packId) {
        if (deed != Deed::DrawCards || packId.id() == 0)
            return;
        const Value counters = player.buff().ensureRecord("CZBDRecode");
        counters.ensureRecord(std::to_string(Packs)).add(packId.toText(), times);
        player.pushOnce(CLI_LOAD_CZBD_RECODE, Value::record({{"CZBDRecode", counters}}));
    });
    onCommand(CLI_LOAD_CZBD_RECODE,
        [](Player& player, const Value&, const Value& reply) { reply.set("CZBDRecode", updateCounters(player)); });
    onCommand(CLI_CHENG_ZHANG_BAO_DIAN_LINGQU, claim);
});

} // namespace server

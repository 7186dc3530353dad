/*
 * Hands out two kinds of newcomer gift and remembers in the player's saved data what has been
 * taken. The daily gift advances a counter and a claim time in `QiDay`, while the second-day gift
 * needs only a flag. When a role is selected, a claim time in the future is corrected first, since
 * the daily claim compares its day with today.
 */
#include "server/commands.h"

#include "rules/commands.h"
#include "rules/systems.h"

// Gifts for new players: one on each of the first seven days on which they play, and a special one from their second
// day on.

namespace server {

namespace {

void takeDailyGift(Player& player, const Value&, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::LOGIN_GIFT);
    const Value record = player.buff().ensureRecord("QiDay");
    const Value gift = player.row("dayActive", record["awardIndex"].integer() + 1);
    // Compares days, not elapsed hours, so a late claim doesn't block an early one on the next
    // day. A skipped day loses no gift, because `awardIndex` moves only with a claim.
    if (Clock::dayOf(record["lastGetTime"].number()) == player.clock.day())
        refuse();
    record.set("awardIndex", gift["id"]);
    record.set("lastGetTime", player.clock.now());
    player.give(gift["awardId"], gift["num"].number());
    for (const char* field : {"awardIndex", "lastGetTime"})
        reply.set(field, record[field]);
}

void takeSecondDayGift(Player& player, const Value&, const Value&)
{
    // An account without `firstDay` counts as starting now, so it is refused.
    if (player.level() < player.tables.rule("HaoliLevel") || player.buff()["tianjianghaoli"].integer() != 0 ||
        player.clock.day() <= Clock::dayOf(player.account["firstDay"].number(player.clock.now())))
        refuse();
    player.buff().set("tianjianghaoli", 1);
    const Value gift = player.tables("LuxuryGifts", 1);
    for (int number = 1; number <= 4; ++number)
        player.give(gift[base::format("prop%d", number)], gift[base::format("prop_num%d", number)].number());
}

} // namespace

const Feature firstDays([] {
    onRoleSelected([](Player& player) { player.clock.correctFutureTime(player.buff()["QiDay"], "lastGetTime"); });
    onCommand(CLI_LOAD_SAVENDAY_ACTVE,
        [](Player& player, const Value&, const Value& reply) { reply.set("data", player.buff()["QiDay"]); });
    onCommand(CLI_GET_SAVENDAY_AWARD, takeDailyGift);
    onCommand(CLI_GET_SECONDDAY_REWARD, takeSecondDayGift);
});

} // namespace server

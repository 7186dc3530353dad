#include "server/commands.h"
#include "server/features/activities.h"

#include "rules/commands.h"
#include "rules/signin.h"
#include "rules/systems.h"

#include <utility>

// Daily sign-in: a board has a cell for each day, and players can stamp one cell a day. With a stamp card (an item),
// they can stamp a missed day later. There is an extra reward for each complete week.

namespace server {

namespace {

constexpr int stampCard = 65;

Value zeros(int count)
{
    const Value list = Value::list();
    for (int at = 0; at < count; ++at)
        list.push(0);
    return list;
}

// Sends a letter with the rewards of complete weeks that the player has not taken. The reward of a board's last week
// can only be taken on the last day of the board, so players easily forget it.
void sendWeekRewards(Player& player, const Value& record)
{
    const Value row = player.tables("monthSign", record["lun"].integer() + 1);
    UnclaimedRewards unclaimed;
    for (int number = 1; number <= signIn::weeks; ++number)
        if (signIn::canClaimWeek(record, number)) {
            const Value item = row[base::format("special_%d", number)];
            unclaimed.add(Value::list({Value::list({item, signIn::weekBonus(row, number, signIn::week)})}));
        }
    unclaimed.send(player, "stamps", "每月签到");
}

// Returns the player's current sign-in board. When all days of a board have passed, the next board begins, even if the
// player was away.
Value board(Player& player)
{
    const Value record = player.buff().ensureRecord("QianDao");
    const auto beginBoard = [&](double time, std::int64_t cycle) {
        record.set("lun", cycle);
        record.set("dayActiveTime", time);
        record.set("dayActiveData", zeros(signIn::days));
        record.set("dayExtrData", zeros(signIn::weeks));
    };
    const double now = player.clock.now();
    // There is no sign-in board yet, or it was started while the computer's clock was ahead.
    if (!record["dayActiveData"].isList() || record["dayActiveTime"].number() > now)
        beginBoard(TimeUtil::midnight(now), record["lun"].integer());
    const int boardsPassed = (signIn::dayNumber(record, now) - 1) / signIn::days;
    if (boardsPassed > 0) {
        sendWeekRewards(player, record);
        beginBoard(record["dayActiveTime"].number() + boardsPassed * signIn::days * TimeUtil::day,
            (record["lun"].integer() + boardsPassed) % 2);
    }
    const Value cells = record["dayActiveData"];
    for (int day = 1; day < signIn::dayNumber(record, now); ++day)
        if (cells[day - 1].integer() == signIn::Open)
            cells.set(day - 1, signIn::Missed);
    return record;
}

// Stamps a day on the sign-in board, and returns the day's reward: the item and its count.
std::pair<Value, double> stamp(Player& player, const Value& record, const Value& row, std::int64_t day)
{
    const Value cells = record["dayActiveData"];
    const bool isToday = day == signIn::dayNumber(record, player.clock.now());
    if (cells[day - 1].integer() != (isToday ? signIn::Open : signIn::Missed))
        refuse();
    if (!isToday)
        player.pay(stampCard, 1);
    cells.set(day - 1, signIn::Signed);
    return {row[base::format("day_%d", day)], row[base::format("day_sum%d", day)].number()};
}

// Returns the reward for a complete week, and marks it as claimed. `number` is the week's number on the board, counted
// from 1.
std::pair<Value, double> claimWeek(const Value& record, const Value& row, int number)
{
    const Value claimed = record["dayExtrData"];
    if (claimed[number - 1].integer() != 0 || signIn::signedInWeek(record, number) < signIn::week)
        refuse();
    claimed.set(number - 1, 1);
    return {row[base::format("special_%d", number)], signIn::weekBonus(row, number, signIn::week)};
}

void sign(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ACTIVITY);
    const Value record = board(player), row = player.row("monthSign", record["lun"].integer() + 1);
    // The request has the number of a day on the sign-in board, or `bonusOffset` plus the number of a complete week.
    const auto number = player.count(request["awardIndex"], signIn::bonusOffset + signIn::weeks);
    if (number > signIn::days && number <= signIn::bonusOffset)
        refuse();
    const auto [item, count] = number > signIn::bonusOffset
        ? claimWeek(record, row, static_cast<int>(number) - signIn::bonusOffset)
        : stamp(player, record, row, number);
    player.give(item, count);
    reply.set("awardIndex", number);
    reply.set("itemId", item);
    reply.set("count", count);
}

} // namespace

const Feature signingIn([] {
    onNewDay([](Player& player) { board(player); });
    onRoleSelected([](Player& player) { board(player); });
    onCommand(CLI_LOAD_MONTHSIGN_INFO, [](Player& player, const Value&, const Value& reply) {
        for (const auto& [name, value] : board(player).fields())
            reply.set(name, value);
    });
    onCommand(CLI_GET_MONTHSIGN_AWARD, sign);
});

} // namespace server

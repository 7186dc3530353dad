#include "server/commands.h"
#include "server/features/activities.h"

#include "rules/activeness.h"
#include "rules/commands.h"
#include "rules/systems.h"

#include <algorithm>

// Daily activity: players get points for what they do on a day, and can open chests when they have enough points.

namespace server {

namespace {

constexpr int finishingCard = 66; // an item that finishes a daily task at once

// The actions of players that give points, each with the id of its row in `everyday_active`.
struct CountedDeed {
    Deed deed;
    int id;
};
constexpr CountedDeed countedDeeds[] = {{Deed::ClearStage, 1}, {Deed::ChallengeArena, 2}, {Deed::Forge, 3},
    {Deed::DrawCards, 4}, {Deed::EnchantCloak, 5}, {Deed::SendGift, 6}, {Deed::Eat, 7}, {Deed::EnterDreamland, 8},
    {Deed::BuyStamina, 9}, {Deed::BuyDungeonRuns, 10}, {Deed::Dig, 11}, {Deed::UseGoldenHand, 12}};

Value today(Player& player) { return player.buff().ensureRecord("EverydayActive"); }
int reachedChests(Player& player)
{
    return activeness::lastReachedChest(player.tables("everyday_active_require", 1),
        activeness::points(today(player)["Cards"], player.tables("everyday_active")));
}

void advance(Player& player, const Value& task, double times)
{
    const Value cards = today(player).ensureRecord("Cards"), card = cards.ensureRecord(task["id"].toText());
    if (activeness::isTaskDone(cards, task))
        return;
    card.set("curr", std::min(card["curr"].number() + times, task["quality_value1"].number()));
    if (activeness::isTaskDone(cards, task))
        addHolidayPoints(player, task["active_value"].number());
    player.pushOnce(CLI_LOAD_EVERYDAY_ACTIVE_DATA, Value::record({{"EverydayActive", today(player)}}));
}

void finishWithCard(Player& player, const Value& request, const Value&)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::EVERY_DAY_ACTIVITY);
    const Value task = player.row("everyday_active", request["ssid"]);
    player.requireSystem(static_cast<int>(task["system"].integer()));
    if (activeness::isTaskDone(today(player)["Cards"], task))
        refuse();
    player.pay(finishingCard, 1);
    advance(player, task, task["quality_value1"].number());
}

void openChest(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::EVERY_DAY_ACTIVITY);
    const Value record = today(player), row = player.tables("everyday_active_require", 1);
    const auto chest = record["lingQu"].integer() + 1;
    if (request["id"].id() != chest || chest > reachedChests(player))
        refuse();
    record.set("lingQu", chest);
    player.giveSet(row[base::format("re%d", chest)]);
    reply.set("id", chest);
}

// Sends a letter with the contents of all chests that the player has earned but not opened.
void sendChests(Player& player)
{
    if (player.level() < player.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::EVERY_DAY_ACTIVITY)["clickLevel"].integer())
        return;
    const Value row = player.tables("everyday_active_require", 1);
    UnclaimedRewards unclaimed;
    for (auto chest = today(player)["lingQu"].integer() + 1; chest <= reachedChests(player); ++chest)
        unclaimed.add(player.tables("propsSet", row[base::format("re%d", chest)])["props"]);
    unclaimed.send(player, "chests", "每日活跃");
}

} // namespace

const Feature activeDays([] {
    onNewDay(sendChests); // must be registered before the next line, which resets the record of the day
    resetDaily("DataBuff.EverydayActive", Value::record({{"Cards", Value::record()}, {"lingQu", 0}}));
    onDeed([](Player& player, Deed deed, double times, const Value&) {
        for (const CountedDeed& counted : countedDeeds)
            if (counted.deed == deed)
                advance(player, player.tables("everyday_active", counted.id), times);
    });
    onCommand(CLI_LOAD_EVERYDAY_ACTIVE_DATA,
        [](Player& player, const Value&, const Value& reply) { reply.set("EverydayActive", today(player)); });
    onCommand(CLI_UPGRAD_EVERYDAY_ACTIVE_TASK, finishWithCard);
    onCommand(CLI_GET_EVERYDAY_ACTIVE_REWARD, openChest);
});

} // namespace server

#include "server/commands.h"
#include "server/features/activities.h"

#include "rules/commands.h"
#include "rules/meals.h"
#include "rules/systems.h"

// The restaurant serves four meals a day, each at certain hours. Players can still take a missed meal, but have to pay
// for it.

namespace server {

namespace {

// Returns when the restaurant's current day has begun, which is not at midnight.
double startOfDay(const Player& player)
{
    return meals::getStandTime(player.tables("commondata", "food_refresh_time")["value"], player.clock.now());
}

// Players who take all four meals of a day get an extra reward. Returns the id of its row in `propsSet`.
Value extraRewardSet(Player& player) { return player.tables("commondata", "food_re")["value"]; }

// Returns the record of today's meals, and resets it if a new day has begun. If the player took all four meals of the
// last day but not the extra reward for it, the player receives a letter with the reward.
Value today(Player& player)
{
    const Value record = player.buff().ensureRecord("TiLi");
    if (record["LastDay"].number() != startOfDay(player) || !record["LingQu"].isList()) {
        if (const meals::EatenMeals eaten = meals::eatenMeals(record, record["LastDay"].number());
            eaten.allEaten() && !eaten.extra) {
            UnclaimedRewards unclaimed;
            unclaimed.add(player.tables("propsSet", extraRewardSet(player))["props"]);
            unclaimed.send(player, "meals", "老陈餐厅");
        }
        record.set("LastDay", startOfDay(player));
        record.set("LingQu", Value::list({0, 0, 0, 0}));
        record.set("ExtLingQu", 0);
    }
    return record;
}

// Gives a meal. It is free during its hours, and has a price afterwards. If the hours have ended since the client has
// shown the price, the request is refused, so that the player does not pay for a meal that seemed to be free.
void eat(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::RESTAURANT_CHEN);
    const Value meal = player.row("food", request["id"]), record = today(player);
    const auto index = static_cast<std::size_t>(meal["id"].integer() - 1);
    const auto state = meals::CheckTime(meal["starttime"], meal["endtime"].number(), record["LastDay"].number(),
        player.clock.now());
    const double price = state == meals::Missed ? meal["cost"].number() : 0;
    if (state == meals::NotYet || record["LingQu"][index].integer() != 0 || request["cost"].number() != price)
        refuse();
    player.pay(meal["costtype"], price);
    player.give(meal["retype"], meal["renum"].number());
    record["LingQu"].set(index, 1);
    player.reportDeed(Deed::Eat, 1, meal["id"]);
    reply.set("id", meal["id"]);
    reply.set("TiLi", record);
}

void takeExtra(Player& player, const Value&, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::RESTAURANT_CHEN);
    const Value record = today(player);
    if (const meals::EatenMeals eaten = meals::eatenMeals(record, record["LastDay"].number());
        !eaten.allEaten() || eaten.extra)
        refuse();
    record.set("ExtLingQu", 1);
    reply.set("props", player.giveSet(extraRewardSet(player)));
    reply.set("TiLi", record);
}

} // namespace

const Feature restaurant([] {
    onRoleSelected([](Player& player) { today(player); });
    onCommand(CLI_TILI_LINGQU, eat);
    onCommand(CLI_TILI_LINGQU_EXT, takeExtra);
});

} // namespace server

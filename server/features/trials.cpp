/*
 * Runs the fights and the harvests of trials, which share one record for each player. A harvest
 * goes from beginHarvest, which stores the trial, difficulty, number of runs and end time, through
 * an optional endWaitingTime, to endTrial, which lets endHarvest give the rewards. A fight goes
 * through beginTrial and winTrial, and its data carries the difficulty from one to the other. A
 * nonzero `Type` in the record marks a running harvest, during which requireTrial refuses new
 * fights and new harvests.
 */
#include "server/commands.h"
#include "server/features/stages.h"

#include "rules/commands.h"
#include "rules/prices.h"
#include "rules/systems.h"
#include "rules/trials.h"

#include <algorithm>
#include <cmath>

// Trials have five difficulties. Three stars in a difficulty open the next one. Players can harvest a difficulty that
// they have won: each run takes half an hour, and gives the rewards of a victory without a fight.

namespace server {

namespace {

Value trialRecord(Player& player) { return player.buff().ensureRecord("ShiLian"); }
bool isHarvesting(Player& player) { return trialRecord(player)["Type"].integer() != 0; }

// Returns the stored list itself, not just its numbers: winTrial saves new stars by writing into
// it. The list counts from 0 and difficulties count from 1, so difficulty 2 is at index 1.
Value starsOf(Player& player, const Value& trial)
{
    const Value progress = trialRecord(player).ensureRecord("MissionData").ensureRecord(trial.toText());
    if (!progress["Star"].isList())
        progress.set("Star", Value::list({0, 0, 0, 0, 0}));
    return progress["Star"];
}

// Returns a trial. Refuses if the player can't enter it now.
trials::Trial requireTrial(Player& player, const Value& id)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::TRIALS);
    const trials::Trial trial{player.role(), player.row("Trial", id), starsOf(player, id)};
    if (!trial.CheckMission() || isHarvesting(player))
        refuse();
    return trial;
}

// Chooses at random the items that the player gets for `runs` victories with this number of stars. Returns one entry
// for each kind of item.
Value drawHarvest(Player& player, const Value& trial, std::int64_t difficulty, std::int64_t stars, std::int64_t runs)
{
    // The reward row depends on both numbers: difficulty 2 with three stars uses the trial's
    // column `diff2star3`.
    const Value row = player.tables("saodang", trial[base::format("diff%dstar%d", difficulty, stars)]);
    const Value items = Value::list();
    for (int at = 1; at <= 20; ++at) {
        const Value id = row[base::format("prop%dID", at)];
        int times = 0;
        // Each run rolls separately for each item, so a rate of 100 hits in every run and a rate
        // of 0 in none. Three hits with a count of 2 give 6 items in one entry. Columns without an
        // item use up no random numbers.
        for (std::int64_t run = 0; id.id() != 0 && run < runs; ++run)
            times += player.random.integer(1, 100) <= row[base::format("prop%drate", at)].integer();
        if (times > 0)
            items.push(Value::record({{"id", id}, {"count", times * row[base::format("prop%dcount", at)].number(1)}}));
    }
    return items;
}

// --- harvests ---

void beginHarvest(Player& player, const Value& request, const Value& reply)
{
    const trials::Trial trial = requireTrial(player, request["id"]);
    const Value row = trial.row, state = trialRecord(player);
    const auto difficulty = player.count(request["nandu"], trials::difficulties), runs = player.count(request["type"]);
    // A difficulty without a star was never won. It would also have no proper reward column later,
    // because endHarvest builds the column's name from the number of stars.
    if (trial.stars[difficulty - 1].integer() < 1)
        refuse();
    player.withoutPushes([&] { player.pay(Stamina, static_cast<double>(runs) * player.tables.rule("expedition_cost")); });
    state.set("id", row["ID"]);
    state.set("NanDu", difficulty);
    state.set("MissionId", row[base::format("mission%d", difficulty)]);
    state.set("Type", runs);
    // `saodangCD` is in minutes and `Time` in seconds: three runs of 30 minutes end 5400 seconds
    // from now.
    state.set("Time", std::floor(player.clock.now() + static_cast<double>(runs) * row["saodangCD"].number() * 60));
    for (const char* field : {"MissionId", "Type", "id", "NanDu", "Time", "TiaoZhanCount", "LastTime"})
        reply.set(field, state[field]);
    reply.set("ServerTime", player.clock.now());
}

// Takes the trial, difficulty and runs from the player's record and not from the request, so the
// client can't change what was paid for. The stars are those that the player has when the harvest
// is collected.
void endHarvest(Player& player, const Value& reply)
{
    constexpr double tolerance = 2; // seconds by which the client's clock may differ from the server's
    const Value state = trialRecord(player), mission = player.row("mission", state["MissionId"]);
    const auto difficulty = state["NanDu"].integer(), runs = state["Type"].integer();
    if (runs == 0 || player.clock.now() + tolerance < state["Time"].number())
        refuse();
    const auto stars = starsOf(player, state["id"])[difficulty - 1].integer();
    const Value props = drawHarvest(player, player.row("Trial", state["id"]), difficulty, stars, runs);
    const double exp = mission["mainroleExp"].number() * static_cast<double>(runs);
    const double essence = mission["essence"].number() * static_cast<double>(runs);
    // Essence joins the items, so that the same call gives it and the same list shows it to the
    // client. Experience is handled separately.
    if (essence > 0)
        props.push(Value::record({{"id", Essence}, {"count", essence}}));
    player.give(props);
    if (exp > 0)
        player.addExp(exp);
    for (const auto& [name, value] : {std::pair<const char*, Value>{"missionId", mission["id"]}, {"star", stars},
             {"exp", exp}, {"props", props}, {"nandu", difficulty}})
        reply.set(name, value);
    // Setting `Type` to 0 ends the harvest, so a repeated request is refused and can't collect the
    // rewards twice.
    for (const char* field : {"id", "NanDu", "MissionId", "Type", "Time"})
        state.set(field, 0);
}

// Ends a harvest (victories without fights) if the request has `win`, and otherwise a fight that was lost.
void endTrial(Player& player, const Value& request, const Value& reply)
{
    if (request["win"].integer() == 1)
        endHarvest(player, reply);
    else {
        reply.set("clear", 1);
        // While a harvest runs, `id` must stay, because endHarvest needs it to find the trial and
        // its stars.
        if (!isHarvesting(player))
            trialRecord(player).set("id", 0);
    }
    reply.set("ShiLian", trialRecord(player));
}

// Ends the waiting time of a harvest for diamonds. It gives no rewards: the harvest stays open
// until endTrial collects it.
void endWaitingTime(Player& player, const Value&, const Value& reply)
{
    constexpr int lifelong = -1;
    const Value state = trialRecord(player);
    if (!isHarvesting(player))
        refuse();
    const double now = player.clock.now();
    const double price = player.buff()["ZhongShenCard"].integer() == lifelong
        ? 0
        : prices::skipPrice(state["Time"].number() - now, player.tables.rule("Timekezuan"));
    player.pay(Diamonds, price);
    // Rounding down puts the end time at or before the present, so endHarvest accepts it at once.
    // The minimum keeps an earlier end time if the harvest was already complete.
    state.set("Time", std::min(state["Time"].number(), std::floor(now)));
    reply.set("Time", state["Time"]);
    reply.set("ServerTime", now);
    reply.set("ShengYuKeJin", player.amountOf(Diamonds));
    reply.set("KeJin", price);
}

} // namespace

// --- fights ---

void beginTrial(Player& player, const Value& fight)
{
    const trials::Trial trial = requireTrial(player, fight["trial"]);
    int difficulty = 1;
    // Finds the difficulty whose mission is the one being fought. Without a match, the loop stops
    // one above the highest difficulty, and the first test below then refuses before isPlayable()
    // gets that number.
    while (difficulty <= trials::difficulties
        && trial.row[base::format("mission%d", difficulty)].id() != fight["missionId"].id())
        ++difficulty;
    // Stamina is only checked here. winTrial takes it after a victory.
    if (difficulty > trials::difficulties || !trial.isPlayable(difficulty)
        || player.amountOf(Stamina) < trials::fightStamina)
        refuse();
    fight.set("difficulty", difficulty);
    player.buff()["ShiLian"].set("id", fight["trial"]);
}

void winTrial(Player& player, const Value& fight, const Value& reply)
{
    const auto difficulty = fight["difficulty"].integer(), newStars = reply["Star"].integer();
    const Value stars = starsOf(player, fight["trial"]);
    // Keeps the best result: a victory with two stars doesn't replace three stars from before.
    stars.set(difficulty - 1, std::max(stars[difficulty - 1].integer(), newStars));
    player.withoutPushes([&] { player.pay(Stamina, trials::fightStamina); });
    // The rewards are those of one harvest run, but with the stars of this fight, even if the
    // player's best result is higher.
    for (const Value& item :
        drawHarvest(player, player.tables("Trial", fight["trial"]), difficulty, newStars, 1).items())
        reply["dropPropList"].push(item);
    reply.set("baoXiang", Value::list()); // no chests, because `dropPropList` has all rewards
    reply.set("ShiLianData", trialRecord(player));
}

const Feature harvests([] {
    onRoleSelected([](Player& player) {
        const Value state = trialRecord(player), trial = player.tables("Trial", state["id"]);
        // Passes the full length of the harvest, which is the furthest that `Time` can lie ahead
        // when it is set. Without a harvest, `Type` is 0 and so is the length.
        player.clock.correctFutureTime(state, "Time", state["Type"].number() * trial["saodangCD"].number() * 60);
    });
    onCommand(CLI_SHILIAN_START, beginHarvest);
    onCommand(CLI_SHILIAN_END, endTrial);
    onCommand(CLI_SHILIAN_JIASU, endWaitingTime);
});

} // namespace server

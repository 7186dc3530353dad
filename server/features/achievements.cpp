#include "server/commands.h"
#include "server/features/news.h"

#include "rules/commands.h"

#include <algorithm>

// Counts progress towards achievements. Other features report what a player does (a `Deed`) with Player::reportDeed().

namespace server {

namespace {

// Types of achievements (`condition_type` in the table). `countedDeeds` below has further types, which have no name
// here.
enum ConditionType : int {
    Monsters = 1, Items, RoleLevel, OtherAchievements, Hero, Recharged = 7, GoldOwned = 15, HeroCount, BeginnerTasks,
    PlayedAtNight = 20, AllMaps = 23
};

// A type of achievement, and the action of a player that it counts.
struct CountedDeed {
    int type;
    Deed deed;
};
constexpr CountedDeed countedDeeds[] = {{Monsters, Deed::KillMonster}, {Items, Deed::GetItem},
    {8, Deed::ChallengeArena}, {10, Deed::Dig}, {12, Deed::Forge}, {13, Deed::SendGift},
    {22, Deed::TenExpeditionsWithFriend}, {24, Deed::LongFight}, {26, Deed::ClearStage}, {27, Deed::CleanVictory},
    {28, Deed::SmallParty}};

Value states(Player& player) { return player.buff().ensureRecord("ChengJiu"); }

// Returns the initial value of the field `Condition` in an achievement's state. This is the number of actions that are
// needed, and is counted down to 0. For the type OtherAchievements, it is the list of the other achievements that are
// needed.
Value initialCondition(const Value& row)
{
    if (row["condition_type"].integer() != OtherAchievements || !row["condition"].isList())
        return row["condition"].clone();
    const Value ids = Value::list();
    for (const Value& pair : row["condition"].items())
        ids.push(pair[0]);
    return ids;
}

bool allMapsCleared(Player& player)
{
    const Value chapter = player.tables("chapter", 1), maps = player.role()["MissionMapData"];
    for (int at = 1; chapter.has(base::format("mapId%d", at)); ++at)
        if (maps[chapter[base::format("mapId%d", at)]]["tongGuan"].integer() < 1)
            return false;
    return true;
}

bool hasHero(const Value& heroes, const Value& id)
{
    for (const Value& hero : heroes.items())
        if (hero["id"].id() == id.id())
            return true;
    return false;
}

// Checks a condition that depends on the role's current state, such as its level. Conditions that count what a player
// does are handled by countDown().
bool isFulfilled(Player& player, const Value& row)
{
    const Value condition = row["condition"], heroes = player.role()["MercenaryData"];
    switch (row["condition_type"].integer()) {
    case RoleLevel: return player.level() >= condition.integer();
    case Hero: return hasHero(heroes, condition);
    case Recharged: return player.buff()["Vip"]["MoneyExp"].number() >= condition.number();
    case GoldOwned: return player.amountOf(Gold) >= condition.number();
    case HeroCount: return static_cast<std::int64_t>(heroes.size()) >= condition.integer();
    case BeginnerTasks: {
        const auto lastTask = static_cast<std::int64_t>(player.tables.rule("NewbieEndTask"));
        return player.role()["TrunkTaskFinished"].has(base::format("%d", lastTask));
    }
    case AllMaps: return allMapsCleared(player);
    case OtherAchievements:
        for (const Value& pair : condition.items())
            if (states(player)[pair[0]]["Finish"].integer() != 1)
                return false;
        return true;
    default: return false;
    }
}

void finish(Player& player, const Value& id, const Value& state)
{
    state.set("Finish", 1);
    state.set("time", player.clock.now());
    player.push(CLI_CHENGJIU_FINISH, Value::record({{"id", id.id()}}));
    // After the first push, the client sets the time of completion by its own clock. This push corrects it.
    player.push(CLI_CHENGJIU_UPDATE, Value::record({{"id", id.id()}, {"data", state}}));
    constexpr int minRarity = 4;
    if (const Value row = player.tables("achievement", id); row["rarity"].integer() >= minRarity)
        sendNews(player, "achievement", Value::record({{"achievement", row["name"]}}));
}

// Finishes all achievements whose conditions are fulfilled now. Repeats this until there are none, because a finished
// achievement can be the condition of one that was already checked.
void finishFulfilled(Player& player)
{
    for (bool found = true; found;) {
        found = false;
        for (const auto& [id, row] : player.tables("achievement").fields())
            if (const Value state = states(player)[id];
                state.isRecord() && state["Finish"].integer() != 1 && isFulfilled(player, row)) {
                finish(player, id, state);
                found = true;
            }
    }
}

// Subtracts what the player has done from the number of actions that an achievement still needs. Sets `changed` if the
// achievement counts this action. Returns true if the achievement is complete.
bool countDown(const Value& state, double times, const Value& details, bool& changed)
{
    const Value remaining = state["Condition"];
    if (!remaining.isList()) {
        changed = true;
        state.set("Condition", std::max(0.0, remaining.number() - times));
        return state["Condition"].number() <= 0;
    }
    bool isComplete = true;
    for (const Value& pair : remaining.items()) {
        if (pair[0].id() == details.id() && pair[1].number() > 0) {
            changed = true;
            pair.set(1, std::max(0.0, pair[1].number() - times));
        }
        isComplete = isComplete && pair[1].number() <= 0;
    }
    return isComplete;
}

void countDeed(Player& player, Deed deed, double times, const Value& details)
{
    bool hasFinished = false;
    for (const auto& [id, row] : player.tables("achievement").fields()) {
        const auto counted = std::ranges::find(countedDeeds, static_cast<int>(row["condition_type"].integer()),
            &CountedDeed::type);
        const Value state = states(player)[id];
        if (counted == std::end(countedDeeds) || counted->deed != deed || !state.isRecord()
            || state["Finish"].integer() == 1)
            continue;
        bool changed = false;
        const bool isComplete = countDown(state, times, details, changed);
        if (changed && isComplete) {
            finish(player, id, state);
            hasFinished = true;
        } else if (changed)
            player.pushOnce(CLI_CHENGJIU_UPDATE, Value::record({{"id", id.id()}, {"data", state}}));
    }
    // finishFulfilled() checks all achievements, which would be slow for each of the many kills in a battle. So a kill
    // only leads to this check if it has finished an achievement, because that can be the condition of another one.
    if (deed != Deed::KillMonster || hasFinished)
        finishFulfilled(player);
}

// Adds the states of new achievements, and finishes those that a player gets for playing at night.
void prepareStates(Player& player)
{
    constexpr double nightEnd = 5 * 3600;
    const double secondsToday = player.clock.now() - Clock::midnight(player.clock.day());
    for (const auto& [id, row] : player.tables("achievement").fields()) {
        const Value state = states(player).ensureRecord(id.toText());
        if (!state.has("id")) {
            const Value newState = Value::record({{"id", id.id()}, {"Finish", 0}, {"LingQu", 0}, {"time", 0},
                {"Condition", initialCondition(row)}});
            for (const auto& [field, value] : newState.fields())
                state.set(field, value);
        }
        if (row["condition_type"].integer() == PlayedAtNight && state["Finish"].integer() != 1
            && secondsToday < nightEnd)
            finish(player, id, state);
    }
    finishFulfilled(player);
}

void claim(Player& player, const Value& request, const Value& reply)
{
    const Value row = player.row("achievement", request["id"]), state = states(player)[request["id"].toText()];
    if (state["Finish"].integer() != 1 || state["LingQu"].integer() == 1)
        refuse();
    state.set("LingQu", 1);
    player.give(row["reward_id"], row["reward_num"].number());
    reply.set("id", request["id"]);
}

const Feature achievements([] {
    onRoleSelected(prepareStates);
    onDeed(countDeed);
    onCommand(CLI_CHENGJIU_LINGQU, claim);
    onCommand(CLI_CHENGJIU_LOAD,
        [](Player& player, const Value&, const Value& reply) { reply.set("chengjiu1", states(player)); });
});

} // namespace

} // namespace server

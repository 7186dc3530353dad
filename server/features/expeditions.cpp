#include "server/strength.h"

#include "server/commands.h"
#include "server/features/friends.h"

#include "rules/commands.h"
#include "rules/expedition.h"

#include <algorithm>
#include <array>
#include <cmath>

// Expeditions: tasks that heroes do by themselves, for hours. Each expedition is a series of fights at equal intervals.
// When a client requests the expeditions, the server computes the fights that have taken place since the last request.
// Each member of a team has three health points. A lost fight costs the team as many health points as it has members. A
// member without health points has fallen.

namespace server {

namespace {

enum State : int { Running = 0, Failed = 10 };
constexpr int maxStars = 3, fullHealth = 3;

// --- the board with the tasks that players can choose from ---

// Chooses at random the task for an expedition, but none of those in `except`. `kind` is the `type` of the task in the
// table `dailytask`. `rateColumn` is the column that says how likely each rarity and each level is. Returns the task's
// id, or a missing value if no task fits.
Value drawTask(Player& player, int kind, const char* rateColumn, const Value& except)
{
    const auto rows = [&player](const char* table) {
        std::vector<Value> result;
        for (const Value& row : player.tables(table).items())
            result.push_back(row);
        return result;
    };
    constexpr int maxTries = 20;
    for (int triesLeft = maxTries; triesLeft > 0; --triesLeft) {
        const Value rarity = drawRow(player.random, rows("dailytaskrefresh"), rateColumn)["rarity"];
        const Value levelRange = drawRow(player.random, rows("dailytaskrefreshlvl"), rateColumn);
        auto lowest = player.level() + levelRange["minlvl"].integer();
        auto highest = lowest + levelRange["lvlnum"].integer();
        if (highest < 1) // the whole range is below level 1
            lowest = highest = player.level();
        std::vector<Value> candidates;
        for (const Value& task : player.tables("dailytask").items())
            if (task["type"].integer() == kind && task["rarity"] == rarity && task["lvl"].integer() >= lowest
                && task["lvl"].integer() <= highest && except.indexOf(task["ID"]) < 0)
                candidates.push_back(task);
        if (!candidates.empty())
            return drawRow(player.random, candidates, "weight")["ID"];
    }
    return {};
}

void fillBoard(Player& player, const Value& state, const char* rateColumn)
{
    constexpr int kindCount = 3;
    const Value excluded = Value::list(), waiting = Value::list();
    for (const Value& id : state["CurrRun"].keysById())
        excluded.push(id.id());
    for (int kind = 1; kind <= kindCount; ++kind)
        for (auto left = static_cast<int>(player.tables.rule("trialTaskNum")); left > 0; --left)
            if (const Value id = drawTask(player, kind, rateColumn, excluded); id.id() != 0) {
                excluded.push(id);
                waiting.push(id);
            }
    state.set("WaitList", waiting);
}

void removeClaimed(const Value& state)
{
    const Value runs = state.ensureRecord("CurrRun");
    for (const Value& id : runs.keysById())
        if (runs[id]["finish"].integer() == 1)
            runs.remove(id.toText());
}

Value board(Player& player)
{
    const Value state = player.buff().ensureRecord("RiChang");
    state.ensureRecord("CurrRun");
    if (!state["WaitList"].isList())
        fillBoard(player, state, "autorefreshrate");
    return state;
}

double freeUsesLeft(Player& player, const Value& state, const char* usedField, const char* column)
{
    return std::max(0.0, player.vip(column) - state[usedField].number());
}
double freeRefreshes(Player& player, const Value& state)
{
    return freeUsesLeft(player, state, "FreeUsed", "dailytaskfreecount");
}
double freeHeals(Player& player, const Value& state)
{
    return freeUsesLeft(player, state, "HealUsed", "dailytaskfreehealcount");
}

// --- the fights ---

std::int64_t teamHealth(const Value& run)
{
    std::int64_t sum = 0;
    for (const Value& member : run["MercenaryList"].items())
        sum += member["hp"].integer();
    return sum;
}

// Returns the probability that fewer than `tooMany` fights are lost, if each fight is lost with the probability `loss`.
double successProbability(std::int64_t fights, std::int64_t tooMany, double loss)
{
    if (loss <= 0 || tooMany > fights)
        return 1;
    double probability = std::pow(1 - loss, fights), sum = 0;
    for (std::int64_t lost = 0; lost < tooMany; ++lost) {
        sum += probability;
        probability *= static_cast<double>(fights - lost) / static_cast<double>(lost + 1) * loss / (1 - loss);
    }
    return sum;
}

// Returns how likely a defeat must be in each single fight, so that the whole expedition succeeds with the probability
// `chance`.
double lossProbability(double chance, std::int64_t fights)
{
    double low = 0, high = 0.999;
    if (chance >= 1)
        return 0;
    for (int step = 0; step < 40; ++step) {
        const double middle = (low + high) / 2;
        (successProbability(fights, fullHealth, middle) > chance ? low : high) = middle;
    }
    return high;
}

// Returns the chance in percent that a running expedition will succeed.
double successChance(const Value& run)
{
    if (run["Star"].integer() != Running)
        return run["Star"].integer() == Failed ? 0 : 100;
    const auto heroes = static_cast<std::int64_t>(run["MercenaryList"].size());
    const auto fightsLeft = run["maxCount"].integer() - run["currCount"].integer();
    const auto averageHealth = (teamHealth(run) + heroes - 1) / heroes;
    return std::floor(100 * successProbability(fightsLeft, averageHealth, run["loss"].number()) + 0.5);
}

// Takes health points from random members after a lost fight.
void takeHealth(Player& player, const Value& run)
{
    for (auto points = run["MercenaryList"].size(); points > 0 && teamHealth(run) > 0; --points) {
        std::vector<Value> alive;
        for (const Value& member : run["MercenaryList"].items())
            if (member["hp"].integer() > 0)
                alive.push_back(member);
        randomElement(player.random, alive).add("hp", -1);
    }
}

void resolveFights(Player& player, const Value& run)
{
    const double now = player.clock.now();
    if (run["timeLast"].number() > now) { // the computer's clock was ahead, so the remaining fights start now
        run.set("timeLast", now);
        run.set("time", now + (run["maxCount"].number() - run["currCount"].number()) * run["timeSpace"].number());
        run.set("LastAddHpTime", std::min(run["LastAddHpTime"].number(), now));
    }
    const auto fights = run["maxCount"].integer();
    const double start = run["time"].number() - run["maxCount"].number() * run["timeSpace"].number();
    while (run["Star"].integer() == Running
        && start + (run["currCount"].number() + 1) * run["timeSpace"].number() <= now) {
        const auto fightNumber = static_cast<std::int64_t>(run.add("currCount", 1));
        run.set("timeLast", start + static_cast<double>(fightNumber) * run["timeSpace"].number());
        if (player.random.chance(run["loss"].number()))
            takeHealth(player, run);
        else
            run.add("winCount", 1);
        if (teamHealth(run) == 0)
            run.set("Star", Failed);
        else if (fightNumber >= fights)
            run.set("Star", std::max<std::int64_t>(1, maxStars - (fights - run["winCount"].integer())));
    }
}

// --- teams ---

struct Team {
    Value members = Value::list(); // in the form in which they are saved in the role's record
    std::vector<Value> skills;
    double strength = 0, chance = 0; // `chance` is the chance in percent that the expedition succeeds
    bool countersAll = false; // whether each obstacle is countered by a member
};

void addFriend(Player& player, const Value& row, const Value& friendId, Team& team)
{
    const Value friendship = player.buff()["Friends"][friendId.toText()];
    const Player* const other = player.realm.find(friendId.id());
    if (!other || friendship["State"].integer() != 1
        || friendship["HaoGanDu"].number() < row["friendlyRequire"].number())
        refuse();
    const Value roleType = other->role()["RoleType"];
    team.members.push(Value::record({{"playerId", friendId.id()}, {"RoleType", roleType}, {"hp", fullHealth}, {"KeZhi", 0}}));
    team.skills.push_back(expedition::leaderSkill(player.tables("leaderrandomskill"), friendId, roleType));
    team.strength += strengthOf(*other, "");
}

void addHero(Player& player, const Value& uid, Team& team)
{
    if (uid.view().empty())
        refuse(); // the main role can't go on expeditions
    const Value hero = player.hero(uid);
    team.members.push(Value::record({{"uid", uid}, {"hp", fullHealth}, {"KeZhi", 0}}));
    team.skills.push_back(player.tables("rolelist", hero["id"])["dailytask"]);
    team.strength += strengthOf(player, uid);
}

// The enemies of an expedition have up to four obstacles, which members with certain skills can counter. Assigns each
// obstacle to such a member, so that as many obstacles as possible are countered. A member who already has an obstacle
// takes another one if somebody else can then take the first one (bipartite matching).
class ObstacleAssignment {
public:
    ObstacleAssignment(Player& player, const Value& enemies, const Team& team)
        : transform_(player.tables("skilltransform")), enemies_(enemies), team_(team)
    {
        for (std::size_t member = 0; member < team.skills.size(); ++member) {
            std::array<bool, maxObstacles> tried{};
            assign(member, tried);
        }
    }
    static constexpr int maxObstacles = 4;
    std::array<int, maxObstacles> memberFor{-1, -1, -1, -1};

private:
    bool assign(std::size_t member, std::array<bool, maxObstacles>& tried)
    {
        for (std::size_t at = 0; at < maxObstacles; ++at) {
            const Value obstacle = enemies_[base::format("monster%dskill", at + 1)];
            if (tried[at] || !expedition::overcomes(transform_, team_.skills[member], obstacle))
                continue;
            tried[at] = true;
            if (memberFor[at] < 0 || assign(static_cast<std::size_t>(memberFor[at]), tried)) {
                memberFor[at] = static_cast<int>(member);
                return true;
            }
        }
        return false;
    }
    Value transform_, enemies_;
    const Team& team_;
};

Team teamOf(Player& player, const Value& row, const Value& list)
{
    Team team;
    Value chosen = Value::list();
    for (const Value& entry : list.items()) {
        const bool isOwnHero = entry["playerId"].isNull();
        const Value id = isOwnHero ? entry["uid"] : entry["playerId"];
        if (chosen.indexOf(id.toText()) >= 0 || static_cast<std::int64_t>(chosen.size()) >= row["heroNum"].integer())
            refuse();
        chosen.push(id.toText());
        isOwnHero ? addHero(player, Value(id.toText()), team) : addFriend(player, row, id, team);
    }
    const Value enemies = player.row("enemyset", row["enemySet"]);
    const ObstacleAssignment assignment(player, enemies, team);
    int counteredCount = 0, obstacleCount = 0;
    for (std::size_t at = 0; at < ObstacleAssignment::maxObstacles; ++at) {
        obstacleCount += enemies[base::format("monster%dskill", at + 1)].id() != 0;
        if (assignment.memberFor[at] >= 0) {
            ++counteredCount;
            team.members[static_cast<std::size_t>(assignment.memberFor[at])].set("KeZhi", at + 1);
        }
    }
    team.countersAll = counteredCount == obstacleCount;
    const double strengthShare = std::min(1.0, team.strength / std::max(1.0, enemies["ability"].number()));
    team.chance = std::floor(row["baseRate"].number() * strengthShare + row["skillRate"].number() * counteredCount
        + (team.countersAll ? row["triRate"].number() : 0));
    return team;
}

// Returns whether a hero or friend takes part in an expedition whose rewards have not been claimed yet.
bool isAway(const Value& state, const Value& member)
{
    for (const Value& run : state["CurrRun"].items())
        if (run["finish"].integer() != 1)
            for (const Value& other : run["MercenaryList"].items())
                if ((member.has("uid") && other["uid"] == member["uid"])
                    || (member.has("playerId") && other["playerId"] == member["playerId"]))
                    return true;
    return false;
}

// --- commands ---

void sendBoard(Player& player, const Value& state, const Value& reply)
{
    for (const Value& run : state["CurrRun"].items())
        resolveFights(player, run);
    reply.set("RiChang",
        Value::record({{"WaitList", state["WaitList"]}, {"CurrRun", state["CurrRun"]},
            {"LengQuList", state.ensureRecord("LengQuList")}, {"Count", state["Count"].number()},
            {"FreeCount", freeRefreshes(player, state)}, {"FreeAddHpCount", freeHeals(player, state)}}));
}

void list(Player& player, const Value&, const Value& reply) { sendBoard(player, board(player), reply); }

void refresh(Player& player, const Value&, const Value& reply)
{
    const Value state = board(player);
    if (freeRefreshes(player, state) > 0) {
        state.add("FreeUsed", 1);
    } else {
        const Value prices = player.tables("dailytaskrefreshcost");
        const auto next = std::min<std::int64_t>(static_cast<std::int64_t>(state.add("Count", 1)),
            static_cast<std::int64_t>(prices.size()));
        // Doesn't send the new number of diamonds, because the client subtracts the price by itself.
        player.withoutPushes([&] { player.pay(Diamonds, prices[next]["cost"].number()); });
    }
    removeClaimed(state);
    fillBoard(player, state, "manualrefreshrate");
    sendBoard(player, state, reply);
}

void start(Player& player, const Value& request, const Value& reply)
{
    constexpr int expeditionSystem = 27;
    constexpr double minute = 60;
    const Value state = board(player), id = request["id"], row = player.row("dailytask", id);
    const int at = state["WaitList"].indexOf(row["ID"]);
    if (at < 0 || player.level() < player.tables("systemFunction", expeditionSystem)["clickLevel"].integer())
        refuse();
    const Team team = teamOf(player, row, request["list"]);
    if (static_cast<std::int64_t>(team.members.size()) != row["heroNum"].integer())
        refuse();
    const double now = player.clock.now();
    for (const Value& member : team.members.items())
        if (isAway(state, member) || state["LengQuList"][member["playerId"].toText()].number() > now)
            refuse();
    const auto fights = static_cast<std::int64_t>(player.tables.rule("trialRounds"));
    const double duration = row["time"].number() * minute;
    const Value run = Value::record({{"MercenaryList", team.members}, {"Star", Running}, {"time", now + duration},
        {"timeSpace", duration / static_cast<double>(fights)}, {"maxCount", fights}, {"timeLast", now},
        {"currCount", 0}, {"winCount", 0}, {"LastAddHpTime", 0}, {"loss", lossProbability(team.chance / 100, fights)},
        {"zhanDouLi", team.strength}, {"full", team.countersAll ? 1 : 0}});
    state["WaitList"].removeAt(static_cast<std::size_t>(at));
    state["CurrRun"].set(id.toText(), run);
    reply.set("id", id);
    reply.set("data", run);
}

Value startedRun(Player& player, const Value& id)
{
    const Value run = board(player)["CurrRun"][id.toText()];
    if (!run.isRecord())
        refuse();
    resolveFights(player, run);
    return run;
}

void check(Player& player, const Value& request, const Value& reply)
{
    const Value run = startedRun(player, request["id"]);
    reply.set("id", request["id"]);
    reply.set("data", run);
    reply.set("chengGongLv", successChance(run));
}

void heal(Player& player, const Value& request, const Value& reply)
{
    constexpr double tolerance = 2; // seconds by which the client may offer the healing too early
    const Value run = startedRun(player, request["id"]), state = board(player);
    bool isAnyHurt = false;
    for (const Value& member : run["MercenaryList"].items())
        if (const auto hp = member["hp"].integer(); hp > 0 && hp < fullHealth) {
            member.set("hp", fullHealth);
            isAnyHurt = true;
        }
    if (!isAnyHurt || run["Star"].integer() != Running
        || run["LastAddHpTime"].number() + player.tables.rule("trialHealCD") > player.clock.now() + tolerance)
        refuse();
    if (request["money"].integer() != 0)
        // Doesn't send the new number of diamonds, because the client subtracts the price by itself.
        player.withoutPushes([&] { player.pay(Diamonds, player.tables.rule("trialHealCost")); });
    else if (freeHeals(player, state) < 1)
        refuse();
    else
        state.add("HealUsed", 1);
    run.set("LastAddHpTime", player.clock.now());
    reply.set("id", request["id"]);
    reply.set("data", run);
    reply.set("FreeAddHpCount", freeHeals(player, state));
}

// Sends gold to a friend whose heroes have helped in an expedition, and raises the affinity of both friends.
void thank(Player& player, const Value& helper, const Value& row)
{
    if (Player* const other = player.realm.find(helper.id()); other && row["friendsGold"].number() > 0)
        leaveParcel(*other, Parcel::Help, player.record["UserID"],
            Value::list({Value::record({{"id", Gold}, {"count", row["friendsGold"]}})}));
    addAffinity(player, helper, row["friendlyReward"].number());
}

void claim(Player& player, const Value& request, const Value& reply)
{
    const Value run = startedRun(player, request["id"]), row = player.row("dailytask", request["id"]);
    const Value state = board(player);
    const auto star = run["Star"].integer();
    if (star == Running || run["finish"].integer() == 1)
        refuse();
    run.set("finish", 1);
    // Deed::TenExpeditionsWithFriend is reported after this number of expeditions with the same friend.
    constexpr double expeditionsForDeed = 10;
    const Value heroExp = Value::record(), restingFriends = Value::record();
    for (const Value& member : run["MercenaryList"].items())
        if (member.has("playerId")) {
            restingFriends.set(member["playerId"].toText(), player.clock.now() + player.vip("friendsMissonCD") * 60);
            thank(player, member["playerId"], row);
            state.ensureRecord("LengQuList")
                .set(member["playerId"].toText(), restingFriends[member["playerId"].toText()]);
            if (state.ensureRecord("Together").add(member["playerId"].toText(), 1) == expeditionsForDeed)
                player.reportDeed(Deed::TenExpeditionsWithFriend);
        } else if (player.role()["MercenaryData"].has(member["uid"].view())) {
            heroExp.set(member["uid"], row["rewardExp"]);
            // Doesn't send the new experience, because the client adds it by itself.
            player.withoutPushes([&] { player.addHeroExp(member["uid"].view(), row["rewardExp"].number()); });
        }
    for (int tier = 2; star != Failed && tier <= star; ++tier)
        player.giveSet(row[base::format("rewardSet%d", tier)]);
    reply.set("id", request["id"]);
    reply.set("MercenaryList", heroExp);
    reply.set("LengQuList", restingFriends);
}

// Sends the strength and the chance of success of the team for an expedition. If the expedition has begun, this is the
// team that was sent. Otherwise it is the team that the player is choosing.
void preview(Player& player, const Value& request, const Value& reply)
{
    const Value run = board(player)["CurrRun"][request["id"].toText()];
    if (run.isRecord()) {
        reply.set("zhanDouLi", std::floor(run["zhanDouLi"].number()));
        reply.set("chengGongLv", successChance(run));
        reply.set("full", run["full"]);
        return;
    }
    const Team team = teamOf(player, player.row("dailytask", request["id"]), request["list"]);
    const Value obstacles = Value::list();
    for (const Value& member : team.members.items())
        obstacles.push(member["KeZhi"]);
    reply.set("zhanDouLi", std::floor(team.strength));
    reply.set("chengGongLv", team.chance);
    reply.set("full", team.countersAll ? 1 : 0);
    reply.set("location", request["location"]);
    reply.set("KeZhi", obstacles);
}

const Feature expeditions([] {
    onCommand(CLI_GET_RICHANG_LIST, list);
    onCommand(CLI_SHUAXIN_RICHANG, refresh);
    onCommand(CLI_RICHANG_EXEC, start);
    onCommand(CLI_CHECK_RICHANG, check);
    onCommand(CLI_RICHANG_ADD_HP, heal);
    onCommand(CLI_RICHANG_LINGQU, claim);
    onCommand(CLI_COMPUTER_RICHANG, preview);
    onNewDay([](Player& player) {
        const Value state = player.buff().ensureRecord("RiChang");
        for (const char* field : {"WaitList", "Count", "FreeUsed", "HealUsed"})
            state.remove(field);
        removeClaimed(state);
    });
    onRoleSelected([](Player& player) {
        for (const Value& run : player.buff()["RiChang"]["CurrRun"].items())
            resolveFights(player, run);
        const double latestEnd = player.clock.now() + player.tables.rule("trialFriendCD");
        for (const auto& [friendId, end] : player.buff()["RiChang"]["LengQuList"].fields())
            if (end.number() > latestEnd)
                player.buff()["RiChang"]["LengQuList"].set(friendId, latestEnd);
    });
});

} // namespace

} // namespace server

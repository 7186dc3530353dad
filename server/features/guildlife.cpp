#include "server/features/guildlife.h"

#include "server/commands.h"
#include "server/features/auctions.h"
#include "server/features/simulatedchat.h"
#include "server/features/players.h"
#include "server/features/raids.h"

#include "rules/systems.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace server {

namespace {

// Something that happens in the guild at a certain time. `userId` is the simulated member who does it, or 0 for events
// of the whole guild.
struct MemberAction {
    double time;
    std::int64_t userId;
    void (*run)(const Guild& guild, std::int64_t userId, double time, base::Random& random);
};

void simulateLogin(const Guild& guild, std::int64_t userId, double time, base::Random& random)
{
    constexpr int lateHour = 23, earlyHour = 5;
    const int hour = TimeUtil::dateOf(time).hour;
    if (random.chance(0.5))
        guild.commentAs(userId, hour >= lateHour || hour < earlyHour ? "night" : random.chance(0.3) ? "idle" : "arrive");
    const double hours = guild.realm.population.hoursOnline(userId, Clock::dayOf(time));
    const double interval = guildRule(guild.realm, "online_time") / 60, maxHours = 3;
    guild.addActivity(guildRule(guild.realm, "login_re")
        + guildRule(guild.realm, "online_re") * std::min(hours, maxHours) / interval);
}

void simulateDonation(const Guild& guild, std::int64_t userId, double time, base::Random& random)
{
    const bool isThrifty = guild.realm.population.profileOf(userId)["temper"].view() == "thrifty";
    Donation donation = Donation::Gold;
    if (random.chance(isThrifty ? 0.05 : 0.25))
        donation = random.chance(0.2) ? Donation::ManyDiamonds : Donation::Diamonds;
    recordDonation(guild, userId, donation, time);
    guild.commentAs(userId, "donated");
}

void simulateDailyShare(const Guild& guild, std::int64_t userId, double time, base::Random&)
{
    guild.member(userId).set("took", Clock::dayOf(time));
    guild.addDkp(userId, dailyDkp(guild));
}

void simulateDiceGame(const Guild& guild, std::int64_t userId, double, base::Random& random)
{
    const std::int64_t other = randomElement(random, guild.members());
    if (other != userId)
        recordDiceGame(guild, userId, other, static_cast<int>(random.integer(-1, 1)));
}

// The member talks about the stage after the last one that they have won, because they can't win it. Members who have
// won all stages of the campaign by day don't talk about this.
void simulateLostStage(const Guild& guild, std::int64_t userId, double, base::Random&)
{
    if (!guild.isEventRecent())
        return; // nobody would talk about it, so the member's role needn't be loaded
    constexpr std::int64_t endOfDayStages = 500000; // all stages by night have larger ids
    std::int64_t lastWonStage = 0, nextStage = endOfDayStages;
    for (const Value& stage : guild.realm.find(userId)->role()["MissionData"].items())
        lastWonStage = std::max(lastWonStage, stage["id"].id());
    for (const Value& map : guild.realm.tables("chapterMap").items())
        for (int at = 1; map.has(base::format("MissionId%d", at)); ++at)
            if (const auto id = map[base::format("MissionId%d", at)].id(); id > lastWonStage)
                nextStage = std::min(nextStage, id);
    if (const Value stage = guild.realm.tables("mission", nextStage); stage.isRecord())
        guild.commentAs(userId, "help", Value::record({{"stage", stage["name"]}}));
}

// --- new members ---

// The time until the next simulated player wants to join a guild is usualJoinInterval(), multiplied by a random factor
// between these two values.
constexpr double minIntervalFactor = 0.6, maxIntervalFactor = 1.4;
// Returns the average number of seconds until the next simulated player wants to join. It grows with the number of
// members and of open requests, and is long for guilds without real players.
double usualJoinInterval(const Guild& guild)
{
    constexpr double firstInterval = 5 * 60, growthFactor = 1.7, maxInterval = 2 * TimeUtil::day;
    if (!guild.hasRealPlayers())
        return 20 * TimeUtil::day;
    // Members and applicants.
    const auto people = static_cast<double>(guild.members().size() + guild.record["RelayList"].size());
    return std::min(maxInterval, firstInterval * std::pow(growthFactor, people - 1));
}

// Chooses a simulated player who could join, or returns 0. This is a player without a guild. If the guild has real
// members, it can also be a player who may leave another guild (see canJoin()), but only if that guild is larger.
// Otherwise, most simulated players would be in the same guild after some months, and the other guilds would have too
// few members for wars.
std::int64_t chooseNewMember(const Guild& guild, base::Random& random)
{
    Realm& realm = guild.realm;
    const auto minLevel = std::max(
        realm.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::UNION)["unLockLevel"].integer(),
        realm.tables("guilds", guild.id())["level"].integer());
    const std::size_t memberCount = guild.members().size();
    std::vector<std::int64_t> withoutGuild, inOtherGuild;
    for (const std::int64_t id : realm.population.all())
        if (realm.population.levelOf(id) < minLevel || guild.record["RelayList"].has(std::to_string(id)))
            continue;
        else if (const auto home = guildIdOf(realm, id); home == 0)
            withoutGuild.push_back(id);
        else if (guild.hasRealPlayers() && canJoin(realm, id)
            && savedGuild(realm, home).members().size() > memberCount)
            inOtherGuild.push_back(id);
    const bool leavesOtherGuild = withoutGuild.empty() || (!inOtherGuild.empty() && random.chance(0.6));
    const std::vector<std::int64_t>& candidates = leavesOtherGuild ? inOtherGuild : withoutGuild;
    if (candidates.empty())
        return 0;
    // Picks two players at random and takes the stronger one, because small guilds need strong members for wars.
    const std::int64_t first = randomElement(random, candidates), second = randomElement(random, candidates);
    return realm.population.levelOf(first) >= realm.population.levelOf(second) ? first : second;
}

void simulateJoining(const Guild& guild, double until)
{
    Realm& realm = guild.realm;
    for (;;) {
        const double time = guild.record["visitor"].number();
        if (time > until)
            return;
        base::Random random;
        random.reseed(static_cast<std::uint64_t>(guild.id()) * 31 + static_cast<std::uint64_t>(time));
        guild.record.set("upTo", std::max(time, guild.record["upTo"].number()));
        const bool canAnybodyJoin = time > 0 && static_cast<double>(guild.members().size()) < guild.maxMembers();
        if (const std::int64_t userId = canAnybodyJoin ? chooseNewMember(guild, random) : 0)
            guild.record["ShenHe"].integer() == 1 && !Population::isSimulated(guild.leader())
                ? addJoinRequest(guild, userId)
                : admitMember(guild, *realm.find(userId));
        const double interval = usualJoinInterval(guild) * random.between(minIntervalFactor, maxIntervalFactor);
        guild.record.set("visitor", guild.record["upTo"].number() + interval);
    }
}

// Moves the two weakest simulated members of a guild with more than 60 members to smaller guilds, because these would
// otherwise have too few members for wars. This happens once a day. Guilds only became so large in worlds that were
// created with older versions. The leader and the vice-leaders stay.
void moveSurplusMembers(const Guild& guild, std::int64_t, double, base::Random&)
{
    constexpr int maxMembers = 60, leavingPerDay = 2;
    std::vector<std::int64_t> candidates = guild.members();
    const int leaving = std::min(static_cast<int>(candidates.size()) - maxMembers, leavingPerDay);
    if (leaving <= 0)
        return;
    std::erase_if(candidates, [&](std::int64_t id) {
        return !Population::isSimulated(id) || id == guild.leader() || guild.isVice(id);
    });
    std::ranges::sort(candidates, {}, [&](std::int64_t id) { return strengthOfMember(guild.realm, id); });
    std::vector<Value> names; // of the members who have left
    for (const std::int64_t id : candidates | std::views::take(leaving)) {
        Player& member = *guild.realm.find(id);
        if (const std::int64_t newGuild = chooseGuild(guild.realm, id, member.random)) {
            admitMember(savedGuild(guild.realm, newGuild), member);
            names.push_back(member.role()["RoleName"]);
        }
    }
    for (const Value& name : names)
        guild.comment("left", Value::record({{"name", name}}));
    guild.reloadForMembers(0);
}

void planActions(const Guild& guild, int day, std::vector<MemberAction>& actions)
{
    for (const std::int64_t userId : guild.members()) {
        if (!Population::isSimulated(userId) || guild.realm.population.hoursOnline(userId, day) <= 0)
            continue;
        base::Random random; // seeded with the day, so that planning a day again gives the same actions
        random.reseed(static_cast<std::uint64_t>(userId * 100000 + day));
        const auto timeAfter = [&](double share) { return guild.realm.population.timeAfterShare(userId, day, share); };
        actions.push_back({timeAfter(0), userId, simulateLogin});
        actions.push_back({timeAfter(random.between(0.01, 0.2)), userId, simulateDailyShare});
        for (auto throws = random.integer(0, 2); throws > 0; --throws)
            actions.push_back({timeAfter(random.between(0.02, 0.9)), userId, simulateDiceGame});
        for (auto fights = random.integer(1, 3); fights > 0; --fights)
            actions.push_back({timeAfter(random.between(0.02, 1)), userId, simulateRaid});
        for (int bids = 0; bids < 3; ++bids)
            actions.push_back({timeAfter(random.between(0.02, 1)), userId, simulateBid});
        if (random.chance(0.85))
            actions.push_back({timeAfter(random.between(0.02, 0.7)), userId, simulateDonation});
        if (random.chance(0.1))
            actions.push_back({timeAfter(random.between(0.02, 1)), userId, simulateLostStage});
    }
}

void correctFutureTimes(const Guild& guild)
{
    const Clock& clock = guild.realm.clock;
    clock.correctFutureTime(guild.record, "upTo");
    clock.correctFutureTime(guild.record, "visitor", usualJoinInterval(guild) * maxIntervalFactor);
    for (const Value& lot : guild.record["lots"].items())
        clock.correctFutureTime(lot, "time", TimeUtil::day);
    for (const auto& [mission, boss] : guild.record["bosses"].fields())
        clock.correctFutureTime(boss, "Time", guild.realm.tables("guildmission", mission)["cd"].number() * 60);
}

} // namespace

bool canJoin(Realm& realm, std::int64_t userId)
{
    const auto home = guildIdOf(realm, userId);
    if (home == 0)
        return true;
    const Guild guild = savedGuild(realm, home);
    return Population::isSimulated(userId) && guild.leader() != userId && !guild.hasRealPlayers();
}

double strengthOfMember(Realm& realm, std::int64_t userId)
{
    if (Population::isSimulated(userId))
        return realm.population.strengthOf(userId);
    const Player* const player = realm.find(userId);
    return player ? strengthOfLineUp(*player, arenaLineUp(*player)) : 0;
}

void recordDonation(const Guild& guild, std::int64_t userId, Donation donation, double time)
{
    const std::string rule = donation == Donation::Gold ? "golddonation"
        : donation == Donation::Diamonds ? "kejindonation1"
        : "kejindonation2";
    const double dkp = guildRule(guild.realm, rule + "_dkp"), activity = guildRule(guild.realm, rule + "_active");
    guild.addDkp(userId, dkp);
    guild.member(userId).add("GongXianDu", activity);
    guild.member(userId).set("gave", Clock::dayOf(time));
    guild.member(userId).set("gift", static_cast<int>(donation));
    guild.addActivity(activity);
}

double dailyDkp(const Guild& guild) { return guildRule(guild.realm, "daily_dkp") * static_cast<double>(guild.level()); }

void recordDiceGame(const Guild& guild, std::int64_t challenger, std::int64_t opponent, int result)
{
    constexpr std::size_t maxSaved = 5;
    for (const auto& [id, ownResult] : {std::pair{challenger, result}, {opponent, -result}}) {
        const Value savedResults = guild.member(id).ensureList("RollResult");
        savedResults.push(ownResult);
        while (savedResults.size() > maxSaved)
            savedResults.removeAt(0);
    }
    if (!Population::isSimulated(opponent)) {
        const char* const resultOfOpponent = result < 0 ? "BeiDongWin" : result > 0 ? "BeiDongLost" : "BeiDongPing";
        guild.member(opponent).ensureRecord("Roll").add(resultOfOpponent, 1);
    }
}

void simulateUntilNow(const Guild& guild)
{
    correctFutureTimes(guild);
    constexpr double maxTime = 14 * TimeUtil::day; // earlier events are not simulated
    const double now = guild.realm.clock.now();
    const double start = std::max(guild.record["upTo"].number(now - TimeUtil::day), now - maxTime);
    if (now - start < 1)
        return;
    guild.record.set("upTo", start);
    simulateJoining(guild, now);
    constexpr double leavingTime = 20 * 3600; // in the evening, when many players read the guild's chat
    std::vector<MemberAction> actions;
    for (int day = Clock::dayOf(start); day <= Clock::dayOf(now); ++day) {
        actions.push_back({Clock::midnight(day), 0,
            [](const Guild& endedGuild, std::int64_t, double, base::Random&) { endRaidDay(endedGuild); }});
        actions.push_back({Clock::midnight(day) + leavingTime, 0, moveSurplusMembers});
        planActions(guild, day, actions);
    }
    std::erase_if(actions, [&](const MemberAction& action) { return action.time <= start || action.time > now; });
    std::ranges::stable_sort(actions, {}, &MemberAction::time);
    for (const MemberAction& action : actions) {
        if (action.userId != 0 && !guild.member(action.userId).isRecord())
            continue; // has left the guild meanwhile
        base::Random random;
        random.reseed(static_cast<std::uint64_t>(action.userId) * 1000003 + static_cast<std::uint64_t>(action.time));
        guild.record.set("upTo", action.time);
        closeAuctions(guild, action.time);
        action.run(guild, action.userId, action.time, random);
    }
    guild.record.set("upTo", now);
    closeAuctions(guild, now);
}

} // namespace server

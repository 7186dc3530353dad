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

namespace server {

namespace {

// An action of a simulated member at a certain time.
struct MemberAction {
    double time;
    std::int64_t who;
    void (*does)(const Guild& guild, std::int64_t who, double time, base::Random& dice);
};

void simulateLogin(const Guild& guild, std::int64_t who, double time, base::Random& dice)
{
    constexpr int lateHour = 23, earlyHour = 5;
    const int hour = TimeUtil::dateOf(time).hour;
    if (dice.chance(0.5))
        guild.commentAs(who, hour >= lateHour || hour < earlyHour ? "night" : dice.chance(0.3) ? "idle" : "arrive");
    const double hours = guild.realm.population.hoursOnline(who, Clock::dayOf(time));
    const double each = guildRule(guild.realm, "online_time") / 60, most = 3;
    guild.addActivity(guildRule(guild.realm, "login_re") + guildRule(guild.realm, "online_re") * std::min(hours, most) / each);
}

void simulateDonation(const Guild& guild, std::int64_t who, double time, base::Random& dice)
{
    const bool spends = dice.chance(guild.realm.population.profileOf(who)["temper"].view() == "thrifty" ? 0.05 : 0.25);
    recordDonation(guild, who, !spends ? Donation::Gold : dice.chance(0.2) ? Donation::ManyDiamonds : Donation::Diamonds, time);
    guild.commentAs(who, "donated");
}

void simulateDailyShare(const Guild& guild, std::int64_t who, double time, base::Random&)
{
    guild.member(who).set("took", Clock::dayOf(time));
    guild.addDkp(who, dailyDkp(guild));
}

void simulateDiceGame(const Guild& guild, std::int64_t who, double, base::Random& dice)
{
    const std::vector<std::int64_t> all = guild.members();
    const auto other = all[static_cast<std::size_t>(dice.integer(0, static_cast<std::int64_t>(all.size()) - 1))];
    if (other != who)
        recordDiceGame(guild, who, other, static_cast<int>(dice.integer(-1, 1)));
}

// --- new members ---

// Returns the average number of seconds until the next simulated player wants to join. It grows with the number of
// members and of open requests, and is long for guilds without real players. The actual time is this number times a
// random factor from `minIntervalFactor` to `maxIntervalFactor`.
constexpr double minIntervalFactor = 0.6, maxIntervalFactor = 1.4;
double usualJoinInterval(const Guild& guild)
{
    constexpr double first = 5 * 60, slower = 1.7, longest = 2 * TimeUtil::day;
    return !guild.hasRealPlayers() ? 20 * TimeUtil::day : std::min(longest, first * std::pow(slower, static_cast<double>(guild.members().size() + guild.record["RelayList"].size()) - 1));
}

// Chooses a simulated player who could join, or returns 0. This is a player without a guild. If the guild has real
// members, it can also be a player who may leave another guild (see canJoin()).
std::int64_t chooseNewMember(const Guild& guild, base::Random& dice)
{
    Realm& realm = guild.realm;
    const auto leastLevel = std::max(realm.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::UNION)["unLockLevel"].integer(), realm.tables("guilds", guild.id())["level"].integer());
    std::vector<std::int64_t> free, elsewhere;
    for (const std::int64_t id : realm.population.all())
        if (realm.population.levelOf(id) < leastLevel || guild.record["RelayList"].has(std::to_string(id)))
            continue;
        else if (guildIdOf(realm, id) == 0)
            free.push_back(id);
        else if (guild.hasRealPlayers() && canJoin(realm, id))
            elsewhere.push_back(id);
    const std::vector<std::int64_t>& from = free.empty() || (!elsewhere.empty() && dice.chance(0.6)) ? elsewhere : free;
    if (from.empty())
        return 0;
    const auto draw = [&] { return from[static_cast<std::size_t>(dice.integer(0, static_cast<std::int64_t>(from.size()) - 1))]; };
    // Draws two players and takes the stronger one, because small guilds need strong members for wars.
    const std::int64_t one = draw(), other = draw();
    return realm.population.levelOf(one) >= realm.population.levelOf(other) ? one : other;
}

void simulateJoining(const Guild& guild, double until)
{
    Realm& realm = guild.realm;
    for (;;) {
        const double next = guild.record["visitor"].number();
        if (next > until)
            return;
        base::Random dice;
        dice.reseed(static_cast<std::uint64_t>(guild.id()) * 31 + static_cast<std::uint64_t>(next));
        guild.record.set("upTo", std::max(next, guild.record["upTo"].number()));
        const bool comes = next > 0 && static_cast<double>(guild.members().size()) < guild.maxMembers();
        if (const std::int64_t who = comes ? chooseNewMember(guild, dice) : 0)
            guild.record["ShenHe"].integer() == 1 && !Population::isSimulated(guild.leader()) ? addJoinRequest(guild, who) : admitMember(guild, *realm.find(who));
        guild.record.set("visitor", guild.record["upTo"].number() + usualJoinInterval(guild) * dice.between(minIntervalFactor, maxIntervalFactor));
    }
}

void planActions(const Guild& guild, int day, std::vector<MemberAction>& acts)
{
    for (const std::int64_t who : guild.members()) {
        if (!Population::isSimulated(who) || guild.realm.population.hoursOnline(who, day) <= 0)
            continue;
        base::Random dice; // seeded with the day, so that planning a day again gives the same actions
        dice.reseed(static_cast<std::uint64_t>(who * 100000 + day));
        const auto at = [&](double share) { return guild.realm.population.timeAfterShare(who, day, share); };
        acts.push_back({at(0), who, simulateLogin});
        acts.push_back({at(dice.between(0.01, 0.2)), who, simulateDailyShare});
        for (auto throws = dice.integer(0, 2); throws > 0; --throws)
            acts.push_back({at(dice.between(0.02, 0.9)), who, simulateDiceGame});
        for (auto fights = dice.integer(1, 3); fights > 0; --fights)
            acts.push_back({at(dice.between(0.02, 1)), who, simulateRaid});
        for (int bids = 0; bids < 3; ++bids)
            acts.push_back({at(dice.between(0.02, 1)), who, simulateBid});
        if (dice.chance(0.85))
            acts.push_back({at(dice.between(0.02, 0.7)), who, simulateDonation});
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

void recordDonation(const Guild& guild, std::int64_t userId, Donation gift, double time)
{
    const std::string rule = gift == Donation::Gold ? "golddonation" : gift == Donation::Diamonds ? "kejindonation1" : "kejindonation2";
    const double dkp = guildRule(guild.realm, rule + "_dkp"), activity = guildRule(guild.realm, rule + "_active");
    guild.addDkp(userId, dkp);
    guild.member(userId).add("GongXianDu", activity);
    guild.member(userId).set("gave", Clock::dayOf(time));
    guild.member(userId).set("gift", static_cast<int>(gift));
    guild.addActivity(activity);
}

double dailyDkp(const Guild& guild) { return guildRule(guild.realm, "daily_dkp") * static_cast<double>(guild.level()); }

void recordDiceGame(const Guild& guild, std::int64_t who, std::int64_t other, int win)
{
    constexpr std::size_t shown = 5;
    for (const auto& [id, result] : {std::pair{who, win}, {other, -win}}) {
        const Value results = guild.member(id).ensureList("RollResult");
        results.push(result);
        while (results.size() > shown)
            results.removeAt(0);
    }
    if (!Population::isSimulated(other))
        guild.member(other).ensureRecord("Roll").add(win < 0 ? "BeiDongWin" : win > 0 ? "BeiDongLost" : "BeiDongPing", 1);
}

void simulateUntilNow(const Guild& guild)
{
    correctFutureTimes(guild);
    constexpr double longest = 14 * TimeUtil::day; // at most this long before now is simulated
    const double now = guild.realm.clock.now(), from = std::max(guild.record["upTo"].number(now - TimeUtil::day), now - longest);
    if (now - from < 1)
        return;
    guild.record.set("upTo", from);
    simulateJoining(guild, now);
    std::vector<MemberAction> acts;
    for (int day = Clock::dayOf(from); day <= Clock::dayOf(now); ++day) {
        acts.push_back({Clock::midnight(day), 0, [](const Guild& ends, std::int64_t, double, base::Random&) { endRaidDay(ends); }});
        planActions(guild, day, acts);
    }
    std::erase_if(acts, [&](const MemberAction& act) { return act.time <= from || act.time > now; });
    std::ranges::stable_sort(acts, {}, &MemberAction::time);
    for (const MemberAction& act : acts) {
        base::Random dice;
        dice.reseed(static_cast<std::uint64_t>(act.who) * 1000003 + static_cast<std::uint64_t>(act.time));
        guild.record.set("upTo", act.time);
        closeAuctions(guild, act.time);
        act.does(guild, act.who, act.time, dice);
    }
    guild.record.set("upTo", now);
    closeAuctions(guild, now);
}

} // namespace server

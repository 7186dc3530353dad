#include "server/features/guildlife.h"

#include "server/commands.h"
#include "server/features/company.h"
#include "server/features/players.h"

#include "rules/timeutil.h"

#include <algorithm>

namespace server {

namespace {

// What somebody does at some time of his day.
struct Act {
    double time;
    std::int64_t who;
    void (*does)(const Guild& guild, std::int64_t who, double time, base::Random& dice);
};

bool isNow(const Guild& guild, double time) { return guild.realm.clock.now() - time < 60; }

void comesIn(const Guild& guild, std::int64_t who, double time, base::Random&)
{
    const double hours = guild.realm.people.hoursOn(who, Clock::dayOf(time));
    const double each = guildRule(guild.realm, "online_time") / 60, most = 3;
    guild.member(who).set("LastDay", Clock::dayOf(time));
    guild.addActivity(guildRule(guild.realm, "login_re") + guildRule(guild.realm, "online_re") * std::min(hours, most) / each);
}

void gives(const Guild& guild, std::int64_t who, double time, base::Random& dice)
{
    const bool spends = dice.chance(guild.realm.people.person(who)["temper"].view() == "thrifty" ? 0.05 : 0.25);
    donate(guild, who, !spends ? Gift::Gold : dice.chance(0.2) ? Gift::ManyDiamonds : Gift::Diamonds, time);
    if (isNow(guild, time))
        guildLine(guild.realm, guild.id(), who, "donated", {});
}

void takesHisShare(const Guild& guild, std::int64_t who, double time, base::Random&)
{
    guild.member(who).set("MeiRiDay", TimeUtil::dayOfYear(time));
    guild.earn(who, guildRule(guild.realm, "daily_dkp") * static_cast<double>(guild.level()));
}

void planDay(const Guild& guild, int day, std::vector<Act>& acts)
{
    for (const std::int64_t who : guild.members()) {
        if (!Population::has(who) || guild.realm.people.hoursOn(who, day) <= 0)
            continue;
        base::Random dice; // the same day has the same acts, however often it is looked at
        dice.reseed(static_cast<std::uint64_t>(who * 100000 + day));
        const auto at = [&](double share) { return guild.realm.people.timeOn(who, day, share); };
        acts.push_back({at(0), who, comesIn});
        acts.push_back({at(dice.between(0.01, 0.2)), who, takesHisShare});
        if (dice.chance(0.85))
            acts.push_back({at(dice.between(0.02, 0.7)), who, gives});
    }
}

} // namespace

double strengthOfMember(Realm& realm, std::int64_t userId)
{
    if (Population::has(userId))
        return realm.people.strengthOf(userId);
    const Player* const player = realm.find(userId);
    return player ? strengthOfLineUp(*player, arenaLineUp(*player)) : 0;
}

void donate(const Guild& guild, std::int64_t userId, Gift gift, double time)
{
    const std::string rule = gift == Gift::Gold ? "golddonation" : gift == Gift::Diamonds ? "kejindonation1" : "kejindonation2";
    const double dkp = guildRule(guild.realm, rule + "_dkp"), activity = guildRule(guild.realm, rule + "_active");
    guild.earn(userId, dkp);
    guild.member(userId).add("GongXianDu", activity);
    guild.member(userId).set("JuanZeng", Value::record({{"LastDay", TimeUtil::dayOfYear(time)}, {"TotalCount", 1}, {"LastSelect", static_cast<int>(gift)}}));
    guild.addActivity(activity);
}

void live(const Guild& guild)
{
    constexpr double longest = 14 * TimeUtil::day; // what was before is forgotten
    const double now = guild.realm.clock.now(), from = std::max(guild.record["upTo"].number(now), now - longest);
    if (now - from < 1)
        return;
    guild.record.set("upTo", now);
    std::vector<Act> acts;
    for (int day = Clock::dayOf(from); day <= Clock::dayOf(now); ++day)
        planDay(guild, day, acts);
    std::erase_if(acts, [&](const Act& act) { return act.time <= from || act.time > now; });
    std::ranges::stable_sort(acts, {}, &Act::time);
    for (const Act& act : acts) {
        base::Random dice;
        dice.reseed(static_cast<std::uint64_t>(act.who) * 1000003 + static_cast<std::uint64_t>(act.time));
        act.does(guild, act.who, act.time, dice);
    }
}

} // namespace server

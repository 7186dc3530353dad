#include "server/commands.h"
#include "server/duels.h"
#include "server/features/company.h"
#include "server/features/guild.h"
#include "server/features/guildlife.h"
#include "server/features/mail.h"
#include "server/features/news.h"
#include "server/features/players.h"
#include "server/fights.h"

#include "rules/guildwar.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// The war of the guilds: eight of them meet on each war day, and the table `gildewarperiod` tells its periods. The record
// `shared/guildwar` holds the last one: its day and period, who has signed up, `guilds` in the places of the bracket,
// `rosters` with their members and lines, and `matches`, which are decided when they begin and told by the clock.

namespace server {

namespace {

enum Stage { Resting = 1, SigningUp, Joining, Preparing, LiningUp, Fighting, Settled };
enum Score { Beaten = 0, WonFirst = 4, Third = 5, Finalist = 6, Champion = 7 };
constexpr int periods = 13, rounds = 3, lines = 3, places = 6;
constexpr double hour = 3600, minute = 60;

// --- days and periods ---

double nextWarDay(Realm& realm, double after)
{
    for (double day = TimeUtil::midnight(after) + TimeUtil::day;; day += TimeUtil::day)
        if (realm.tables("gildewardate", TimeUtil::dateOf(day).wday)["open"].integer() == 1)
            return day;
}

Value periodOf(Realm& realm, const Value& war) { return realm.tables("gildewarperiod", war["period"]); }
int stageOf(Realm& realm, const Value& war) { return static_cast<int>(periodOf(realm, war)["state"].integer()); }
int roundOf(Realm& realm, const Value& war) { return static_cast<int>(periodOf(realm, war)["battlestep"].integer(stageOf(realm, war) == Settled ? rounds : 1)); }
double beginOf(Realm& realm, const Value& war) { return war["day"].number() + periodOf(realm, war)["startminute"].number() * minute; }

// What is settled stays until the next war's day begins.
double endOf(Realm& realm, const Value& war)
{
    return war["period"].integer() == periods ? nextWarDay(realm, war["day"].number()) : war["day"].number() + periodOf(realm, war)["endminute"].number() * minute;
}

// --- guilds and their people ---

bool hasPlayers(const Guild& guild)
{
    return std::ranges::any_of(guild.members(), [](std::int64_t id) { return !Population::has(id); });
}

Value entryOf(const Value& list, std::int64_t id)
{
    for (const Value& entry : list.items())
        if (entry["id"].id() == id)
            return entry;
    return {};
}

bool contains(const Value& ids, std::int64_t id) { return ids.indexOf(id) >= 0; }

void removeFrom(const Value& ids, std::int64_t id)
{
    if (const int at = ids.indexOf(id); at >= 0)
        ids.removeAt(static_cast<std::size_t>(at));
}

Value rosterOf(const Value& war, std::int64_t guild) { return war["rosters"][std::to_string(guild)]; }

std::string memberName(Realm& realm, std::int64_t id)
{
    if (Population::has(id))
        return realm.people.person(id)["name"].text();
    const Player* const player = realm.find(id);
    return player ? player->role()["RoleName"].text() : "";
}

base::Random diceOf(const Value& war, std::int64_t what)
{
    return base::Random(static_cast<std::uint64_t>(war["number"].integer() * 1000003 + what));
}

// Banners that no guild has; `besides` may keep its own.
Value freeBanners(Realm& realm, std::int64_t besides = 0)
{
    const Value taken = Value::list(), free = Value::list();
    for (const Guild& guild : allGuilds(realm))
        if (guild.id() != besides)
            taken.push(guild.record["flag"].id());
    for (const Value& id : realm.tables("gildesignet").keysById())
        if (id.id() != 0 && taken.indexOf(id.id()) < 0)
            free.push(id.id());
    return free;
}

void giveBanners(Realm& realm)
{
    const Value free = freeBanners(realm);
    base::Random dice(7);
    for (const Guild& guild : allGuilds(realm))
        if (Population::has(guild.leader()) && guild.record["flag"].id() == 0 && !free.empty()) {
            const auto at = static_cast<std::size_t>(dice.whole(0, static_cast<std::int64_t>(free.size()) - 1));
            guild.record.set("flag", free[at]);
            free.removeAt(at);
        }
}

// --- signing up, from ten to two ---

void signUp(const Value& war, const Guild& guild)
{
    war.needList("signed").push(Value::record({{"id", guild.id()}, {"flag", guild.record["flag"]}, {"name", guild.name()}}));
}

void openSigningUp(Realm& realm, const Value& war)
{
    war.add("number", 1);
    for (const char* field : {"signed", "coming", "guilds", "matches"})
        war.set(field, Value::list());
    for (const char* field : {"rosters", "claimed"})
        war.set(field, Value::record());
    giveBanners(realm);
    struct Wish {
        std::int64_t guild;
        double eager;
    };
    std::vector<Wish> wishes;
    base::Random dice = diceOf(war, 0);
    for (const Guild& guild : allGuilds(realm)) {
        constexpr double always = 100;
        const double eager = 0.6 * dice.fraction() + 0.15 * static_cast<double>(guild.level()) + (hasPlayers(guild) ? always : 0);
        if (guild.level() >= guildRule(realm, "gildewarrequiredguildlevel") && guild.record["autosign"].integer() == 1 && guild.record["flag"].id() != 0)
            wishes.push_back({guild.id(), eager});
    }
    std::ranges::stable_sort(wishes, std::greater<>(), &Wish::eager);
    const double most = guildRule(realm, "gildewarautomaxguild"), begin = beginOf(realm, war);
    std::vector<double> times;
    for (std::size_t at = 0; at < wishes.size(); ++at)
        times.push_back(begin + (static_cast<double>(at) < most ? dice.between(0.02, 3.8) : 4) * hour); // the others only if nobody else has come by then
    std::ranges::sort(times);
    for (std::size_t at = 0; at < wishes.size(); ++at)
        war["coming"].push(Value::record({{"id", wishes[at].guild}, {"time", times[at]}}));
}

void guildsCome(Realm& realm, const Value& war, double time, double most)
{
    for (const Value coming = war["coming"]; !coming.empty() && coming[0]["time"].number() <= time && static_cast<double>(war["signed"].size()) < most; coming.removeAt(0))
        if (const Guild guild = findGuild(realm, coming[0]["id"]); guild.record.isRecord() && entryOf(war["signed"], guild.id()).missing())
            signUp(war, guild);
}

// --- members join, from two to seven ---

void openJoining(Realm& realm, const Value& war)
{
    guildsCome(realm, war, endOf(realm, war), guildRule(realm, "gildewarmaxguild"));
    const Value order = realm.tables("gilde")["gildewarplaceorder"]["value"], guilds = war.needList("guilds");
    const auto none = Value::record({{"id", 0}, {"score", Beaten}});
    for (std::size_t place = 0; place < order.size(); ++place)
        guilds.push(none.clone());
    const double begin = beginOf(realm, war);
    for (std::size_t at = 0; at < war["signed"].size() && at < order.size(); ++at) {
        const Value entry = war["signed"][at].clone();
        entry.set("score", Beaten);
        guilds.set(order[at].integer() - 1, entry);
        const Guild guild = findGuild(realm, entry["id"]);
        const Value coming = Value::list();
        const double eager = diceOf(war, guild.id()).between(0.4, 1); // not everybody has time each evening
        for (const std::int64_t id : guild.members()) {
            base::Random dice = diceOf(war, id);
            const bool own = !Population::has(id);
            if (own ? guild.member(id)["autosign"].integer() == 1 : dice.chance(eager))
                coming.push(Value::record({{"id", id}, {"time", own ? begin : begin + dice.between(0.05, 4.8) * hour}}));
        }
        coming.sort([](const Value& a, const Value& b) { return a["time"].number() < b["time"].number(); });
        war["rosters"].set(entry["id"].shown(), Value::record({{"coming", coming}, {"members", Value::list()}, {"lines", Value::list({Value::list(), Value::list(), Value::list()})}}));
    }
}

void membersCome(Realm& realm, const Value& war, double time)
{
    const double most = guildRule(realm, "gildewarautomaxplayer");
    for (const Value& roster : war["rosters"].items())
        for (const Value coming = roster["coming"], members = roster["members"]; !coming.empty() && coming[0]["time"].number() <= time; coming.removeAt(0))
            if (static_cast<double>(members.size()) < most && !contains(members, coming[0]["id"].id()))
                members.push(coming[0]["id"]);
}

// To those who want to be told, and to the leader when his guild does.
void writeBefore(Realm& realm, const Value& war)
{
    for (const auto& [id, roster] : war["rosters"].fields()) {
        const Guild guild = findGuild(realm, id.id());
        if (!guild.record.isRecord())
            continue;
        for (const std::int64_t member : guild.members()) {
            const bool wants = (contains(roster["members"], member) && guild.member(member)["autosendmail"].integer() == 1)
                || (member == guild.leader() && guild.record["autosendmail"].integer() == 1);
            if (Player* const player = wants && !Population::has(member) ? realm.find(member) : nullptr)
                sendLetter(*player, "warSoon", Value::record({{"guild", guild.name()}}));
        }
    }
}

// --- lines ---

// Whoever stands nowhere goes where there is most room, the strongest first.
void deal(Realm& realm, const Value& roster)
{
    std::vector<std::pair<double, Value>> free;
    for (const Value& id : roster["members"].items())
        if (std::ranges::none_of(std::vector{0, 1, 2}, [&](int line) { return contains(roster["lines"][line], id.id()); }))
            free.emplace_back(strengthOfMember(realm, id.id()), id);
    std::ranges::stable_sort(free, std::greater<>(), [](const auto& one) { return one.first; });
    for (const auto& [strength, id] : free) {
        int shortest = 0;
        for (int line = 1; line < lines; ++line)
            if (roster["lines"][line].size() < roster["lines"][shortest].size())
                shortest = line;
        roster["lines"][shortest].push(id);
    }
}

void openLines(Realm& realm, const Value& war)
{
    for (const auto& [id, roster] : war["rosters"].fields()) {
        const Guild guild = findGuild(realm, id.id());
        for (const Value& member : roster["members"].clone().items())
            if (!guild.record.isRecord() || !guild.member(member.id()).isRecord()) { // he has left
                removeFrom(roster["members"], member.id());
                for (const Value& line : roster["lines"].items())
                    removeFrom(line, member.id());
            }
        std::vector<std::int64_t> members;
        for (const Value& member : roster["members"].items())
            members.push_back(member.id());
        if (members.empty())
            continue;
        const bool leads = contains(roster["members"], guild.leader());
        roster.set("leader", leads ? guild.leader() : *std::ranges::max_element(members, {}, [&](std::int64_t member) { return strengthOfMember(realm, member); }));
        if (Population::has(roster["leader"].id()))
            deal(realm, roster);
    }
}

// --- fights ---

// As a battle wants somebody, with those who fight beside him.
Value teamOf(Player& player)
{
    const Value team = publicRecord(player, false), uids = player.role()["UBEmabattleData"];
    team.set("unionembattle", fighters(player, uids.empty() ? arenaLineUp(player) : uids));
    return team;
}

// Nobody will watch it, so it needs no battle.
Value byStrength(Realm& realm, const Value& duel, base::Random& dice)
{
    double strength[2], life[2];
    for (const auto& [side, who] : {std::pair{0, "red"}, {1, "blue"}}) {
        life[side] = duel["hpdata"][side]["0"].number(1);
        strength[side] = strengthOfMember(realm, duel[who].id()) * life[side] * dice.between(0.75, 1.25) + 1;
    }
    const int winner = strength[0] >= strength[1] ? 0 : 1;
    const double even = strength[1 - winner] / strength[winner], left = std::max(0.05, life[winner] * std::sqrt(1 - even * even));
    const Value hpdata = Value::list({Value::record(), Value::record()}), kills = Value::list({0, 0}), damage = Value::list({0, 0});
    hpdata[winner].set("0", left);
    kills.set(winner, 5);
    kills.set(1 - winner, std::floor(4 * even));
    for (const int side : {0, 1})
        damage.set(side, std::floor(strength[1 - side] * (side == winner ? 8 : 8 * even)));
    return Value::record({{"battleTime", 20 + 40 * even}, {"hpdata", hpdata}, {"winIndex", winner == 0 ? 1 : -1}, {"killNum", kills}, {"damage", damage}});
}

// How far a line has come at some time since it began.
struct LineNow {
    Value duel;                        // the last one that has begun
    bool over = true;
    std::size_t fallen[2] = {0, 0};    // of reds and blues
    int winner = -1;                   // 0 red, 1 blue; -1 for nobody, or not yet
};

LineNow lineAt(const Value& line, double time)
{
    LineNow now;
    for (const Value& duel : line["duels"].items()) {
        if (duel["begin"].number() > time)
            break;
        now.duel = duel;
        now.over = time >= duel["begin"].number() + duel["battleTime"].number();
        if (now.over) {
            now.fallen[0] += duel["winIndex"].integer() <= 0;
            now.fallen[1] += duel["winIndex"].integer() >= 0;
        }
    }
    const std::size_t left[2] = {line["reds"].size() - now.fallen[0], line["blues"].size() - now.fallen[1]};
    now.over = now.over && (left[0] == 0 || left[1] == 0);
    if (now.over && left[0] + left[1] > 0)
        now.winner = left[0] > 0 ? 0 : 1;
    return now;
}

constexpr double ever = 1e9;

bool isOver(const Value& match, double time)
{
    return std::ranges::all_of(std::vector{0, 1, 2}, [&](int line) { return lineAt(match["lines"][line], time).over; });
}

// More lines, then more who stand, then the stronger ones.
int winnerOf(Realm& realm, const Value& match)
{
    double points[2] = {0, 0};
    for (const Value& line : match["lines"].items()) {
        constexpr double forLine = 1000, forOne = 1;
        const LineNow end = lineAt(line, ever);
        if (end.winner >= 0)
            points[end.winner] += forLine;
        points[0] += forOne * static_cast<double>(line["reds"].size() - end.fallen[0]);
        points[1] += forOne * static_cast<double>(line["blues"].size() - end.fallen[1]);
    }
    if (points[0] != points[1])
        return points[0] > points[1] ? 0 : 1;
    double strength[2] = {0, 0};
    for (const Value& line : match["lines"].items())
        for (const auto& [side, who] : {std::pair{0, "reds"}, {1, "blues"}})
            for (const Value& id : line[who].items())
                strength[side] += strengthOfMember(realm, id.id());
    return strength[0] >= strength[1] ? 0 : 1;
}

// Places of the bracket that meet: neighbours, then the winners of each half, then the two best and the two after them.
std::vector<std::pair<int, int>> pairsOf(const Value& guilds, int round)
{
    if (round == 1)
        return {{0, 1}, {2, 3}, {4, 5}, {6, 7}};
    const auto with = [&](int from, int to, int score) {
        for (int place = from; place < to; ++place)
            if (guilds[place]["score"].integer() == score)
                return place;
        return from;
    };
    if (round == 2)
        return {{with(0, 2, WonFirst), with(2, 4, WonFirst)}, {with(4, 6, WonFirst), with(6, 8, WonFirst)}};
    return {{with(0, 4, Finalist), with(4, 8, Finalist)}, {with(0, 4, WonFirst), with(4, 8, WonFirst)}};
}

// Somebody may look on where a player's guild fights: then it is a real battle.
void fightMatch(Realm& realm, const Value& war, const Value& match, const Value& teams)
{
    const double pause = guildRule(realm, "gildewarbattleintervaltime");
    const Guild red = findGuild(realm, match["red"]), blue = findGuild(realm, match["blue"]);
    const bool watched = (red.record.isRecord() && hasPlayers(red)) || (blue.record.isRecord() && hasPlayers(blue));
    base::Random dice = diceOf(war, match["red"].id() * 100 + match["round"].integer());
    for (int line = 0; line < lines; ++line)
        match["lines"].push(Value::record({{"reds", rosterOf(war, match["red"].id())["lines"][line].clone()}, {"blues", rosterOf(war, match["blue"].id())["lines"][line].clone()},
            {"seed", dice.whole(1, 1'000'000'000)}}));
    std::vector<Value> duels;
    if (watched && realm.clock.now() < endOf(realm, war)) {
        for (const Value& line : match["lines"].items())
            for (const char* side : {"reds", "blues"})
                for (const Value& id : line[side].items())
                    if (Player* const player = realm.find(id.id()))
                        teams.set(id.shown(), teamOf(*player));
        duels = computeLines(match["lines"], teams, pause);
        match.set("watched", !duels.empty());
    }
    for (std::size_t at = 0; at < lines; ++at) {
        const Value line = match["lines"][at];
        line.set("duels", at < duels.size() ? duels[at]
                                            : guildwar::fightLine(line["reds"], line["blues"], line["seed"].number(), pause, [&](const Value& duel) { return byStrength(realm, duel, dice); }));
    }
    match.set("winner", winnerOf(realm, match));
}

void fightRound(Realm& realm, const Value& war, int round)
{
    const Value teams = Value::record();
    for (const Value& roster : war["rosters"].items())
        deal(realm, roster);
    for (const auto& [red, blue] : pairsOf(war["guilds"], round)) {
        const Value match = Value::record({{"round", round}, {"redPlace", red}, {"bluePlace", blue}, {"red", war["guilds"][red]["id"]}, {"blue", war["guilds"][blue]["id"]},
            {"begin", beginOf(realm, war)}, {"lines", Value::list()}});
        fightMatch(realm, war, match, teams);
        war["matches"].push(match);
    }
    realm.shared("guildwar-teams").set("teams", teams);
}

Value matchOf(const Value& war, std::int64_t guild, int round)
{
    for (const Value& match : war["matches"].items())
        if (match["round"].integer() == round && (match["red"].id() == guild || match["blue"].id() == guild))
            return match;
    return {};
}

// Who has struck how many, and how hard, up to now.
Value deedsOf(const Value& war, std::int64_t guild, double time)
{
    const Value deeds = Value::record();
    for (const Value& id : rosterOf(war, guild)["members"].items())
        deeds.set(id.shown(), Value::record({{"id", id}, {"killNum", 0}, {"damage", 0}}));
    for (const Value& match : war["matches"].items())
        for (const auto& [side, own, who] : {std::tuple{0, "red", "red"}, {1, "blue", "blue"}})
            if (match[own].id() == guild)
                for (const Value& line : match["lines"].items())
                    for (const Value& duel : line["duels"].items())
                        if (const Value deed = deeds[duel[who].shown()]; deed.isRecord() && match["begin"].number() + duel["begin"].number() + duel["battleTime"].number() <= time) {
                            deed.add("killNum", duel["killNum"][side].number());
                            deed.add("damage", std::floor(duel["damage"][side].number()));
                        }
    const Value list = Value::list();
    for (const Value& deed : deeds.items())
        list.push(deed);
    list.sort([](const Value& a, const Value& b) { return a["damage"].number() > b["damage"].number(); });
    return list;
}

// --- after a round, and after the last ---

void tellMembers(Realm& realm, const Value& war, std::int64_t guildId, std::string_view event, double time)
{
    if (const Guild guild = findGuild(realm, guildId); guild.record.isRecord() && hasPlayers(guild) && realm.clock.now() - time < minute && !rosterOf(war, guildId).missing())
        guild.talk(event);
}

void settleRound(Realm& realm, const Value& war, int round)
{
    for (const Value& match : war["matches"].items()) {
        if (match["round"].integer() != round)
            continue;
        const bool redWon = match["winner"].integer() == 0;
        const Value winner = war["guilds"][match[redWon ? "redPlace" : "bluePlace"].integer()];
        const auto before = winner["score"].integer();
        winner.set("score", round == 1 ? WonFirst : round == 2 ? Finalist : before == Finalist ? Champion : Third);
        tellMembers(realm, war, match[redWon ? "red" : "blue"].id(), "war.won", beginOf(realm, war));
        tellMembers(realm, war, match[redWon ? "blue" : "red"].id(), "war.lost", beginOf(realm, war));
    }
    realm.shared("guildwar-teams").remove("teams");
}

// The best first; those who lost at once share the fifth place.
Value ranking(const Value& war)
{
    const Value list = Value::list();
    for (const Value& guild : war["guilds"].items())
        if (guild["id"].id() != 0)
            list.push(guild);
    list.sort([](const Value& a, const Value& b) { return a["score"].integer() > b["score"].integer(); });
    return list;
}

int placeOf(const Value& war, std::int64_t guild)
{
    constexpr int lastReward = 5;
    const Value list = ranking(war);
    int place = 1;
    while (place <= static_cast<int>(list.size()) && list[place - 1]["id"].id() != guild)
        ++place;
    return std::min(place, lastReward);
}

void settleWar(Realm& realm, const Value& war)
{
    constexpr std::size_t warsKept = 3, bestKept = 10, shown = 4;
    settleRound(realm, war, rounds);
    const Value best = Value::record(), first = Value::list();
    for (const Value& entry : ranking(war).items()) {
        const Value deeds = deedsOf(war, entry["id"].id(), ever * 10);
        if (const Guild guild = findGuild(realm, entry["id"]); guild.record.isRecord())
            for (const Value& deed : deeds.items()) {
                constexpr double forOne = 10;
                if (const Value member = guild.member(deed["id"].id()); member.isRecord())
                    member.add("WarScore", deed["killNum"].number() * forOne);
            }
        if (first.size() >= shown)
            continue;
        first.push(Value::record({{"id", entry["id"]}, {"name", entry["name"]}, {"flag", entry["flag"]}}));
        while (deeds.size() > bestKept)
            deeds.removeAt(deeds.size() - 1);
        best.set(entry["id"].shown(), deeds);
    }
    const Value history = war.needList("history");
    history.insert(0, Value::record({{"date", war["day"]}, {"saiji", war["number"]}, {"rank", first}, {"best", best}}));
    while (history.size() > warsKept)
        history.removeAt(warsKept);
}

// --- rewards ---

// The guild for which somebody has fought, also when he has left it since.
std::int64_t foughtFor(const Value& war, std::int64_t userId)
{
    for (const auto& [id, roster] : war["rosters"].fields())
        if (contains(roster["members"], userId))
            return id.id();
    return 0;
}

Value rewardFor(Realm& realm, int place) { return realm.tables("propsSet", realm.tables("gildewaraward", place)["personalaward"])["props"]; }

void sendUnclaimed(Realm& realm, const Value& war)
{
    for (const auto& [id, roster] : war["rosters"].fields())
        for (const Value& member : roster["members"].items()) {
            Player* const player = Population::has(member.id()) || war["claimed"].has(member.shown()) ? nullptr : realm.find(member.id());
            if (!player)
                continue;
            const int place = placeOf(war, id.id());
            war["claimed"].set(member.shown(), 1);
            sendLetter(*player, "warUnclaimed", Value::record({{"place", place}, {"guild", entryOf(war["guilds"], id.id())["name"]}}), rewardFor(realm, place));
        }
}

// --- the war goes on ---

void tellWorld(Realm& realm, const Value& war, int stage, int round)
{
    if (realm.clock.now() - beginOf(realm, war) >= minute)
        return;
    const auto everywhere = [&](std::string_view news, std::string_view talk, const Value& what = Value::record()) {
        newsLine(realm, news, what);
        if (!talk.empty())
            worldHears(realm, talk, what);
    };
    const auto inGuilds = [&](std::string_view event) {
        for (const auto& [id, roster] : war["rosters"].fields())
            tellMembers(realm, war, id.id(), event, beginOf(realm, war));
    };
    if (stage == SigningUp)
        everywhere("war.signup", "");
    else if (stage == Joining) {
        everywhere("war.join", "war.signup");
        inGuilds("war.call");
    } else if (stage == LiningUp && round == 1)
        inGuilds("war.order");
    else if (stage == Fighting)
        round == 1 ? everywhere("war.begins", "war.begins") : everywhere("war.round", "", Value::record({{"round", round}}));
    else if (stage == Settled)
        everywhere("war.won", "war.over", Value::record({{"guild", ranking(war)[0]["name"]}}));
}

void enter(Realm& realm, const Value& war, int period)
{
    war.set("period", period);
    const int stage = stageOf(realm, war), round = roundOf(realm, war);
    if (stage == Resting)
        sendUnclaimed(realm, war);
    else if (stage == SigningUp)
        openSigningUp(realm, war);
    else if (stage == Joining)
        openJoining(realm, war);
    else if (stage == Preparing && round == 1) {
        membersCome(realm, war, beginOf(realm, war));
        if (realm.clock.now() < endOf(realm, war))
            writeBefore(realm, war);
    } else if (stage == Preparing)
        settleRound(realm, war, round - 1);
    else if (stage == LiningUp)
        openLines(realm, war);
    else if (stage == Fighting)
        fightRound(realm, war, round);
    else
        settleWar(realm, war);
    tellWorld(realm, war, stage, round);
}

// The war as of now. In a new world a week of them has already been.
Value warNow(Realm& realm)
{
    constexpr double told = 7 * TimeUtil::day;
    const Value war = realm.shared("guildwar");
    const double now = realm.clock.now();
    if (!war.has("day") || war["day"].number() < now - 2 * told || war["day"].number() > now + TimeUtil::day) {
        war.set("day", nextWarDay(realm, now - told));
        enter(realm, war, 1);
    }
    while (endOf(realm, war) <= now) {
        const auto next = war["period"].integer() % periods + 1;
        if (next == 1)
            war.set("day", nextWarDay(realm, war["day"].number()));
        enter(realm, war, static_cast<int>(next));
    }
    if (stageOf(realm, war) == SigningUp)
        guildsCome(realm, war, now, guildRule(realm, "gildewarautomaxguild"));
    else if (stageOf(realm, war) == Joining)
        membersCome(realm, war, now);
    return war;
}

// --- what a guild sees of it ---

Value facesOf(Realm& realm, const Value& roster)
{
    const Value list = Value::list();
    for (const Value& id : roster["members"].items())
        if (const Player* const player = realm.find(id.id()))
            list.push(Value::record({{"id", id}, {"name", player->role()["RoleName"]}, {"quality", player->role()["QualityLv"]}, {"roleType", player->role()["RoleType"]},
                {"roletype", player->role()["RoleType"]}, {"lev", player->role()["Lev"]}, {"zhandouli", std::floor(strengthOfMember(realm, id.id()))}}));
    return list;
}

Value sixEach(const Value& own)
{
    const Value all = Value::list();
    for (int line = 0; line < lines; ++line) {
        const Value ids = Value::list();
        for (int place = 0; place < places; ++place)
            ids.push(own[line][place].id());
        all.push(ids);
    }
    return all;
}

// Who fights stands in front, then those who wait, then the fallen.
Value sideNow(Realm& realm, const Value& match, bool red, double time)
{
    const Value order = Value::list(), data = Value::record();
    for (const Value& line : match["lines"].items()) {
        const LineNow now = lineAt(line, time);
        const Value ids = line[red ? "reds" : "blues"], queue = Value::list();
        const std::size_t fallen = now.fallen[red ? 0 : 1];
        for (std::size_t at = 0; at < ids.size(); ++at) {
            const std::size_t who = (at + fallen) % ids.size();
            queue.push(ids[who]);
            if (const Player* const player = realm.find(ids[who].id()))
                data.set(ids[who].shown(), Value::record({{"state", who >= fallen ? 1 : 0}, {"roletype", player->role()["RoleType"]}, {"lev", player->role()["Lev"]},
                    {"qulity", player->role()["QualityLv"]}, {"name", player->role()["RoleName"]}}));
        }
        order.push(queue);
    }
    return Value::record({{"zhenxing", sixEach(order)}, {"data", data}});
}

Value lineNow(const Value& match, int at, bool red, double time)
{
    enum { Lost, Won, Fights, Nobody = -1 };
    const LineNow now = lineAt(match["lines"][at], time);
    const int own = red ? 0 : 1;
    const Value told = Value::record({{"state", !now.over ? Fights : now.winner < 0 ? Nobody : now.winner == own ? Won : Lost}});
    const Value hp = now.duel["hpInfo"];
    if (!now.over && hp.isList()) {
        told.set("beginTime", match["begin"].number() + now.duel["begin"].number());
        told.set("hpInfo", Value::list({hp[own], hp[1 - own]}));
    }
    for (const auto& [field, side] : {std::pair{"truehprate1", own}, {"truehprate2", 1 - own}})
        told.set(field, !now.over ? 100 : now.winner != side ? 0 : hp.isList() && !hp[side].empty() ? hp[side][hp[side].size() - 1].number() : 100);
    return told;
}

Value roundRecord(Realm& realm, const Value& war, const Guild& guild)
{
    const int round = roundOf(realm, war);
    const double now = realm.clock.now();
    const Value roster = rosterOf(war, guild.id());
    const Value record = Value::record({{"round", round}, {"leader", roster["leader"].id()}, {"zhen", facesOf(realm, roster)}, {"zhenxing", sixEach(roster["lines"])}, {"eliminate", 0}, {"promotion", 0}});
    for (const auto& [red, blue] : pairsOf(war["guilds"], round))
        for (const auto& [own, other] : {std::pair{red, blue}, {blue, red}})
            if (war["guilds"][own]["id"].id() == guild.id()) {
                record.set("enemyId", war["guilds"][other]["id"]);
                record.set("enemyFlag", war["guilds"][other]["flag"]);
                record.set("enemyName", war["guilds"][other]["name"]);
            }
    const Value match = matchOf(war, guild.id(), round);
    if (!match.isRecord()) {
        record.set("eliminate", round > 1 && matchOf(war, guild.id(), round - 1).missing() ? 1 : stageOf(realm, war) == Fighting ? 1 : 0);
        return record;
    }
    const bool red = match["red"].id() == guild.id();
    const double time = now - match["begin"].number();
    record.set("left", sideNow(realm, match, red, time));
    record.set("right", sideNow(realm, match, !red, time));
    record.set("fight", Value::list({lineNow(match, 0, red, time), lineNow(match, 1, red, time), lineNow(match, 2, red, time)}));
    if (round == 1 && isOver(match, time) && match["winner"].integer() != (red ? 0 : 1))
        record.set("eliminate", 1);
    return record;
}

Value bracketOf(const Value& war)
{
    const Value list = Value::list();
    for (const Value& guild : war["guilds"].items()) {
        list.push(Value::record({{"id", guild["id"]}, {"name", guild["name"]}, {"score", guild["score"]}}));
        if (guild["flag"].id() != 0)
            list[list.size() - 1].set("flagId", guild["flag"]);
    }
    return list;
}

Value briefly(const Value& guilds)
{
    const Value list = Value::list();
    for (const Value& guild : guilds.items())
        if (guild["id"].id() != 0)
            list.push(Value::record({{"id", guild["id"]}, {"flag", guild["flag"]}, {"name", guild["name"]}}));
    return list;
}

void tellStage(Player& player, const Value&, const Value& reply)
{
    constexpr double sinceBase = 2 * TimeUtil::day + 10 * hour; // clients add it
    Realm& realm = player.realm;
    const Guild guild = ownGuild(player);
    const Value war = warNow(realm), own = entryOf(war["guilds"], guild.id());
    const int stage = stageOf(realm, war), round = roundOf(realm, war);
    const double next = stage == Resting ? war["day"].number() : nextWarDay(realm, war["day"].number());
    reply.set("stage", stage);
    reply.set("stageEndTime", std::floor(endOf(realm, war) - realm.clock.now()));
    reply.set("battleBeginTime", next + 10 * hour - sinceBase);
    reply.set("warDay", war["day"]);
    reply.set("round", round);
    reply.set("score", own["score"].integer());
    reply.set("istaotai", own.isRecord() && round > 1 && own["score"].integer() < WonFirst ? 1 : 0);
    if (stage == Resting)
        reply.set("data", bracketOf(war));
    else if (stage == SigningUp)
        reply.set("data", briefly(war["signed"]));
    else if (!own.isRecord()) {
        reply.set("data", -1);
        reply.set("data1", briefly(war["guilds"]));
    } else if (stage == Joining)
        reply.set("data", facesOf(realm, rosterOf(war, guild.id())));
    else
        reply.set("data", stage == Settled ? briefly(ranking(war)) : roundRecord(realm, war, guild));
}

// --- what is asked for ---

Guild ledGuild(const Player& player, bool alsoByVice = true)
{
    const Guild guild = ownGuild(player);
    const auto own = player.record["UserID"].id();
    if (guild.leader() != own && !(alsoByVice && guild.isVice(own)))
        refuse();
    return guild;
}

void changeBanner(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = ledGuild(player);
    if (!contains(freeBanners(player.realm, guild.id()), request["id"].id()))
        refuse();
    guild.record.set("flag", request["id"].id());
    const Value war = warNow(player.realm);
    for (const char* list : {"signed", "guilds"})
        if (const Value entry = entryOf(war[list], guild.id()); entry.isRecord())
            entry.set("flag", request["id"].id());
    reply.set("id", request["id"]);
}

void signGuildUp(Player& player, const Value&, const Value&)
{
    const Guild guild = ledGuild(player);
    const Value war = warNow(player.realm);
    if (stageOf(player.realm, war) != SigningUp || guild.record["flag"].id() == 0 || guild.level() < guildRule(player.realm, "gildewarrequiredguildlevel")
        || entryOf(war["signed"], guild.id()).isRecord() || static_cast<double>(war["signed"].size()) >= guildRule(player.realm, "gildewarmaxguild"))
        refuse();
    signUp(war, guild);
}

// Whoever has it already may keep it when his level no longer allows it.
void setAutomatic(const Player& player, const Value& wishes, const Value& kept, std::string_view column, const Value& reply)
{
    if (wishes["autosign"].integer() == 1 && kept["autosign"].integer() != 1 && player.tables("VIP", player.buff()["Vip"]["Lev"])[column].integer() != 1)
        refuse();
    for (const char* field : {"autosign", "autosendmail"}) {
        kept.set(field, wishes[field].integer() == 1 ? 1 : 0);
        reply.set(field, kept[field]);
    }
}

void join(Player& player, const Value& request, const Value& reply)
{
    enum { Join = 1, Change };
    const Guild guild = ownGuild(player);
    const Value war = warNow(player.realm), members = rosterOf(war, guild.id())["members"];
    const auto own = player.record["UserID"].id(), type = request["type"].integer();
    const int stage = stageOf(player.realm, war);
    checkLineUp(player, request["data"]);
    if (type == Join) {
        if (stage != Joining || !members.isList() || contains(members, own) || static_cast<double>(members.size()) >= guildRule(player.realm, "gildewarmaxplayer"))
            refuse();
        members.push(own);
    } else if (type != Change || !contains(members, own) || !(stage == Joining || (stage == Preparing && roundOf(player.realm, war) == 1)))
        refuse();
    player.role().set("UBEmabattleData", request["data"].clone());
    reply.set("type", type);
    reply.set("data", player.role()["UBEmabattleData"]);
}

void lineUp(Player& player, const Value& request, const Value&)
{
    const Value war = warNow(player.realm), roster = rosterOf(war, ownGuild(player).id()), ordered = Value::list(), seen = Value::list();
    if (stageOf(player.realm, war) != LiningUp || roster["leader"].id() != player.record["UserID"].id() || request["data"].size() != lines)
        refuse();
    for (const Value& line : request["data"].items()) {
        const Value ids = Value::list();
        if (line.size() > places)
            refuse();
        for (const Value& id : line.items())
            if (id.id() != 0) {
                if (!contains(roster["members"], id.id()) || contains(seen, id.id()))
                    refuse();
                ids.push(id.id());
                seen.push(id.id());
            }
        ordered.push(ids);
    }
    roster.set("lines", ordered);
}

int claim(Player& player, const Value&, const Value& reply)
{
    const auto because = [&reply](const char* why) {
        reply.set("errMsg", why);
        return static_cast<int>(REFUSED);
    };
    const Value war = warNow(player.realm);
    const auto own = player.record["UserID"].id(), guild = foughtFor(war, own);
    const int stage = stageOf(player.realm, war), round = roundOf(player.realm, war);
    const bool out = round > 1 && entryOf(war["guilds"], guild)["score"].integer() < WonFirst;
    if (guild == 0)
        return because("您没有参加本届公会战！");
    if (stage != Settled && !out)
        return because("本届公会战还没有结束！");
    if (war["claimed"].has(std::to_string(own)))
        return because("您已经领取过本届奖励了！");
    war["claimed"].set(std::to_string(own), 1);
    player.buff().needRecord("GongHui").set("ubgetrewardtime", std::floor(player.clock.now()));
    reply.set("props", player.giveSet(player.realm.tables("gildewaraward", placeOf(war, guild))["personalaward"]));
    return DONE;
}

int fightData(Player& player, const Value& request, const Value& reply)
{
    constexpr int notThere = 5;
    Realm& realm = player.realm;
    const Value war = warNow(realm), match = matchOf(war, ownGuild(player).id(), roundOf(realm, war)), teams = realm.shared("guildwar-teams")["teams"];
    const auto line = request["line"].integer() - 1;
    const LineNow now = lineAt(line < 0 ? Value() : match["lines"][line], realm.clock.now() - match["begin"].number());
    const Value red = teams[now.duel["red"].shown()], blue = teams[now.duel["blue"].shown()];
    if (!match["watched"].boolean() || !red.isRecord() || !blue.isRecord())
        return notThere;
    for (const auto& [field, value] : {Value::Entry{"seed", now.duel["seed"]}, {"redData", red}, {"blueData", blue}, {"hpdata", now.duel["hpdata"]}})
        reply.set(field.view(), value);
    return DONE;
}

void tellBrief(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = findGuild(player.realm, request["id"]);
    if (!guild.record.isRecord())
        refuse();
    const Value rank = Value::list();
    for (const std::int64_t id : guild.members())
        rank.push(Value::record({{"id", id}, {"name", memberName(player.realm, id)}, {"score", guild.member(id)["WarScore"].integer()}}));
    rank.sort([](const Value& a, const Value& b) { return a["score"].number() > b["score"].number(); });
    for (const Value& entry : rank.items())
        entry.set("quality", player.realm.find(entry["id"].id())->role()["QualityLv"]);
    reply.set("name", guild.name());
    reply.set("level", guild.level());
    reply.set("flag", guild.record["flag"].id());
    reply.set("rank", rank);
}

Value named(Realm& realm, const Value& deeds)
{
    const Value list = Value::list();
    for (const Value& deed : deeds.items()) {
        const Player* const player = realm.find(deed["id"].id());
        list.push(Value::record({{"id", deed["id"]}, {"name", memberName(realm, deed["id"].id())}, {"quality", player ? player->role()["QualityLv"] : Value(1)},
            {"killed", deed["killNum"]}, {"killNum", deed["killNum"]}, {"damage", deed["damage"]}}));
    }
    return list;
}

void tellHistory(Player& player, const Value&, const Value& reply)
{
    const Value list = Value::list();
    for (const Value& war : warNow(player.realm)["history"].items())
        list.push(Value::record({{"date", war["date"]}, {"saiji", war["saiji"]}, {"rank", war["rank"]}}));
    reply.set("data", list);
}

void tellBest(Player& player, const Value& request, const Value& reply)
{
    for (const Value& war : warNow(player.realm)["history"].items())
        if (war["saiji"] == request["saiji"] && war["best"].has(request["id"].shown()))
            return reply.set("data", named(player.realm, war["best"][request["id"].shown()]));
    refuse();
}

const Feature guildWar([] {
    answer(CLI_UNION_BATTLE_STAGE, tellStage);
    answer(CLI_UNION_LOAD_FLAG_LIST, [](Player& player, const Value&, const Value& reply) { reply.set("data", freeBanners(player.realm, ledGuild(player).id())); });
    answer(CLI_UNION_CHANGE_LOGO, changeBanner);
    answer(CLI_UNION_BATTTLE_SIGN_UP, signGuildUp);
    answer(CLI_UNION_BATTLE_AUTO, [](Player& player, const Value& request, const Value& reply) { setAutomatic(player, request, ledGuild(player, false).record, "AutoParticipate", reply); });
    answer(CLI_UNION_BATTLE_MEMBER_SIGN_UP_AUTO, [](Player& player, const Value& request, const Value& reply) {
        setAutomatic(player, request, ownGuild(player).member(player.record["UserID"].id()), "AutoSign", reply);
    });
    answer(CLI_UNION_BATTLE_MEMBER_SIGN_UP, join);
    answer(CLI_UNION_BATTLE_BUZHEN, lineUp);
    answer(CLI_UNION_BENJIE_SAIKUANG, [](Player& player, const Value&, const Value& reply) { reply.set("data", bracketOf(warNow(player.realm))); });
    answer(CLI_UNION_BATTLE_MY_INFO, [](Player& player, const Value&, const Value& reply) {
        reply.set("data", named(player.realm, deedsOf(warNow(player.realm), ownGuild(player).id(), player.clock.now())));
    });
    answer(CLI_UNION_BATTLE_GET_REWARD, claim);
    answer(CLI_UNION_BATTLE_FIGHT_DATA, fightData);
    answer(CLI_UNION_LOAD_SIMPLE_INFO, tellBrief);
    answer(CLI_UNION_BATTLE_HISTORY, tellHistory);
    answer(CLI_UNION_BATTLE_HISTROY_MVP, tellBest);
    for (const auto& [at, time] : {std::pair{0, 0}, {10, 0}, {14, 0}, {19, 0}, {19, 30}, {19, 35}, {19, 55}, {20, 0}, {20, 5}, {20, 25}, {20, 30}, {20, 35}, {20, 55}})
        atHour(base::format("guildwar %02d:%02d", at, time), {.hour = at, .minute = time}, 1, [](Realm& realm, double) { warNow(realm); });
});

} // namespace

} // namespace server

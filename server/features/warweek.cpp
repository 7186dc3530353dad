#include "server/features/warweek.h"

#include "server/commands.h"
#include "server/features/auctions.h"
#include "server/features/simulatedchat.h"
#include "server/features/mail.h"
#include "server/features/news.h"
#include "server/features/warmatches.h"

#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

namespace server::warweek {

namespace {

constexpr int periods = 13, rounds = 3;
constexpr double hour = 3600, minute = 60;

// --- days and periods ---

Value periodOf(Realm& realm, const Value& war) { return realm.tables("gildewarperiod", war["period"]); }
double periodStart(Realm& realm, const Value& war)
{
    return war["day"].number() + periodOf(realm, war)["startminute"].number() * minute;
}

// --- guilds and their members ---

bool isListed(const Value& war, std::string_view list, const Value& id)
{
    return war[list][war["held"].toText()].has(id.toText());
}

void removeFrom(const Value& ids, std::int64_t id)
{
    if (const int at = ids.indexOf(id); at >= 0)
        ids.removeAt(static_cast<std::size_t>(at));
}

// Returns random numbers that are always the same for the same war and `purpose`. `purpose` is any number, so that each
// decision can have random numbers of its own.
base::Random warRandom(const Value& war, std::int64_t purpose)
{
    return base::Random(static_cast<std::uint64_t>(war["number"].integer() * 1000003 + purpose));
}

// Gives random banners to guilds with a simulated leader.
void giveBanners(Realm& realm)
{
    const Value unused = freeBanners(realm);
    base::Random random(7);
    for (const Guild& guild : allGuilds(realm))
        if (Population::isSimulated(guild.leader()) && guild.record["flag"].id() == 0 && !unused.empty()) {
            const auto index = static_cast<std::size_t>(random.integer(0, static_cast<std::int64_t>(unused.size()) - 1));
            guild.record.set("flag", unused[index]);
            unused.removeAt(index);
        }
}

// --- guilds sign up ---

void openSigningUp(Realm& realm, const Value& war)
{
    war.add("number", 1);
    for (const char* field : {"signed", "coming", "guilds", "matches"})
        war.set(field, Value::list());
    war.set("rosters", Value::record());
    war.set("held", war["day"]);
    giveBanners(realm);
    struct Applicant {
        std::int64_t guild;
        double eagerness;
    };
    std::vector<Applicant> applicants;
    base::Random random = warRandom(war, 0);
    for (const Guild& guild : allGuilds(realm)) {
        constexpr double realPlayersBonus = 100;
        const double eagerness = random.between(0.6, 1) * static_cast<double>(guild.members().size())
            + (guild.hasRealPlayers() ? realPlayersBonus : 0);
        if (guild.level() >= guildRule(realm, "gildewarrequiredguildlevel") && guild.record["flag"].id() != 0
            && (guild.record["autosign"].integer() == 1 || isListed(war, "joined", guild.id())))
            applicants.push_back({guild.id(), eagerness});
    }
    std::ranges::stable_sort(applicants, std::greater<>(), &Applicant::eagerness);
    const double maxDuringDay = guildRule(realm, "gildewarautomaxguild"), begin = periodStart(realm, war);
    const double length = periodEnd(realm, war) - begin;
    std::vector<double> times;
    for (std::size_t at = 0; at < applicants.size(); ++at)
        // The most eager guilds sign up during the day. All others wait until the end, and only get the remaining
        // places.
        times.push_back(begin + (static_cast<double>(at) < maxDuringDay ? random.between(0.005, 0.95) : 1) * length);
    std::ranges::sort(times);
    for (std::size_t at = 0; at < applicants.size(); ++at)
        war["coming"].push(Value::record({{"id", applicants[at].guild}, {"time", times[at]}}));
}

void signUpDueGuilds(Realm& realm, const Value& war, double time, double max)
{
    const Value coming = war["coming"];
    const auto isDue = [&] { return !coming.empty() && coming[0]["time"].number() <= time; };
    for (; isDue() && static_cast<double>(war["signed"].size()) < max; coming.removeAt(0))
        if (const Guild guild = findGuild(realm, coming[0]["id"]);
            guild.record.isRecord() && entryOf(war["signed"], guild.id()).missing())
            signUp(war, guild);
}

// --- members join ---

void openJoining(Realm& realm, const Value& war)
{
    signUpDueGuilds(realm, war, periodEnd(realm, war), guildRule(realm, "gildewarmaxguild"));
    const Value order = realm.tables("gilde")["gildewarplaceorder"]["value"], guilds = war.ensureList("guilds");
    const auto emptyPlace = Value::record({{"id", 0}, {"score", LostFirst}});
    for (std::size_t place = 0; place < order.size(); ++place)
        guilds.push(emptyPlace.clone());
    const double begin = periodStart(realm, war), length = periodEnd(realm, war) - begin;
    for (std::size_t at = 0; at < war["signed"].size() && at < order.size(); ++at) {
        const Value entry = war["signed"][at].clone();
        entry.set("score", LostFirst);
        guilds.set(order[at].integer() - 1, entry);
        const Guild guild = findGuild(realm, entry["id"]);
        const Value coming = Value::list();
        // Only this share of the simulated members takes part, because not everybody has time each evening.
        const double participation = warRandom(war, guild.id()).between(0.8, 1);
        for (const std::int64_t id : guild.members()) {
            base::Random random = warRandom(war, id);
            const bool isReal = !Population::isSimulated(id);
            if (isReal ? guild.member(id)["autosign"].integer() == 1 || isListed(war, "joined", id)
                       : random.chance(participation))
                coming.push(Value::record({{"id", id},
                    {"time", isReal ? begin : begin + random.between(0.01, 0.96) * length}}));
        }
        coming.sort([](const Value& a, const Value& b) { return a["time"].number() < b["time"].number(); });
        war["rosters"].set(entry["id"].toText(),
            Value::record({{"coming", coming}, {"members", Value::list()},
                {"lines", Value::list({Value::list(), Value::list(), Value::list()})}}));
    }
}

void addDueMembers(Realm& realm, const Value& war, double time)
{
    const double maxMembers = guildRule(realm, "gildewarautomaxplayer");
    for (const Value& roster : war["rosters"].items())
        for (const Value coming = roster["coming"], members = roster["members"];
            !coming.empty() && coming[0]["time"].number() <= time; coming.removeAt(0))
            if (static_cast<double>(members.size()) < maxMembers && members.indexOf(coming[0]["id"].id()) < 0)
                members.push(coming[0]["id"]);
}

// Sends a letter about the coming fights to members who want such letters. The leader also receives one if the guild's
// setting for letters is turned on.
void sendReminders(Realm& realm, const Value& war)
{
    for (const auto& [id, roster] : war["rosters"].fields()) {
        const Guild guild = findGuild(realm, id.id());
        if (!guild.record.isRecord())
            continue;
        for (const std::int64_t member : guild.members()) {
            const bool takesPart = roster["members"].indexOf(member) >= 0;
            const bool wantsLetter = (takesPart && guild.member(member)["autosendmail"].integer() == 1)
                || (member == guild.leader() && guild.record["autosendmail"].integer() == 1);
            if (Player* const player = wantsLetter && !Population::isSimulated(member) ? realm.find(member) : nullptr)
                sendEventLetter(*player, "warSoon", Value::record({{"guild", guild.name()}}));
        }
    }
}

// --- lines ---

// Each member fights in one of the three lines of the guild's team. Members whom the leader has not assigned to a line
// are added to the shortest ones. The strongest of them are added first, and fight last. So they fight against
// opponents of similar strength, and the first duel doesn't decide a line.
void distributeMembers(Realm& realm, const Value& roster)
{
    std::vector<std::pair<double, Value>> unplaced;
    for (const Value& id : roster["members"].items())
        if (std::ranges::none_of(std::vector{0, 1, 2},
                [&](int line) { return roster["lines"][line].indexOf(id.id()) >= 0; }))
            unplaced.emplace_back(strengthInWar(realm, id.id()), id);
    std::ranges::stable_sort(unplaced, std::greater<>(), [](const auto& one) { return one.first; });
    std::size_t chosenCount[lines]; // the number of members whom the leader has put into each line
    for (int line = 0; line < lines; ++line)
        chosenCount[line] = roster["lines"][line].size();
    for (const auto& [strength, id] : unplaced) {
        int shortest = 0;
        for (int line = 1; line < lines; ++line)
            if (roster["lines"][line].size() < roster["lines"][shortest].size())
                shortest = line;
        roster["lines"][shortest].insert(chosenCount[shortest], id);
    }
}

void prepareLines(Realm& realm, const Value& war)
{
    for (const auto& [id, roster] : war["rosters"].fields()) {
        const Guild guild = findGuild(realm, id.id());
        for (const Value& member : roster["members"].clone().items())
            if (!guild.record.isRecord() || !guild.member(member.id()).isRecord()) { // the member has left the guild
                removeFrom(roster["members"], member.id());
                for (const Value& line : roster["lines"].items())
                    removeFrom(line, member.id());
            }
        std::vector<std::int64_t> members;
        for (const Value& member : roster["members"].items())
            members.push_back(member.id());
        if (members.empty())
            continue;
        // If the guild's leader doesn't take part, the strongest member leads in the war.
        const bool takesPart = roster["members"].indexOf(guild.leader()) >= 0;
        const auto strength = [&](std::int64_t member) { return strengthInWar(realm, member); };
        roster.set("leader", takesPart ? guild.leader() : *std::ranges::max_element(members, {}, strength));
        if (Population::isSimulated(roster["leader"].id()))
            distributeMembers(realm, roster);
    }
}

// --- fights ---

void fightRound(Realm& realm, const Value& war, int round)
{
    const Value teams = Value::record();
    realm.duels.clear();
    for (const Value& roster : war["rosters"].items()) {
        distributeMembers(realm, roster);
        if (round == 1)
            // These members get the reward, even if they leave the guild after this.
            roster.set("fought", roster["members"].clone());
    }
    for (const auto& [red, blue] : pairsOf(war["guilds"], round)) {
        const Value match = Value::record({{"round", round}, {"redPlace", red}, {"bluePlace", blue},
            {"red", war["guilds"][red]["id"]}, {"blue", war["guilds"][blue]["id"]}, {"begin", periodStart(realm, war)},
            {"lines", Value::list()}});
        base::Random random = warRandom(war, match["red"].id() * 100 + round);
        for (int line = 0; line < lines; ++line)
            match["lines"].push(Value::record({{"reds", rosterOf(war, match["red"].id())["lines"][line].clone()},
                {"blues", rosterOf(war, match["blue"].id())["lines"][line].clone()},
                {"seed", random.integer(1, 1'000'000'000)}}));
        const bool canBeWatched = realm.clock.now() < periodEnd(realm, war)
            && (findGuild(realm, match["red"]).hasRealPlayers() || findGuild(realm, match["blue"]).hasRealPlayers());
        canBeWatched ? addTeams(realm, match, teams) : decideMatch(realm, match);
        war["matches"].push(match);
    }
    realm.sharedRecord("guildwar-teams").set("teams", teams);
}

// Stores the results of the battles that are finished. At the end of the round, all matches whose battles are not
// finished are decided by strength instead.
void storeBattleResults(Realm& realm, const Value& war, bool roundEnds)
{
    for (const Value& match : war["matches"].items()) {
        if (!match.has("winner") && !(roundEnds && realm.duels.empty()))
            updateMatch(realm, match, realm.accounts.store.read("shared/guildwar-teams")["teams"]);
        if (!match.has("winner") && roundEnds)
            decideMatch(realm, match);
    }
}

// --- the end of a round, and of the war ---

void letMembersComment(Realm& realm, const Value& war, std::int64_t guildId, std::string_view event, double time)
{
    if (const Guild guild = findGuild(realm, guildId);
        guild.hasRealPlayers() && isRecent(realm, time) && !rosterOf(war, guildId).missing())
        guild.comment(event);
}

void settleRound(Realm& realm, const Value& war, int round)
{
    storeBattleResults(realm, war, true);
    for (const Value& match : war["matches"].items()) {
        if (match["round"].integer() != round)
            continue;
        const bool redWon = match["winner"].integer() == 0;
        const Value winner = war["guilds"][match[redWon ? "redPlace" : "bluePlace"].integer()];
        const auto oldScore = winner["score"].integer();
        winner.set("score", round == 1 ? WonFirst : round == 2 ? Finalist : oldScore == Finalist ? Champion : Third);
        letMembersComment(realm, war, match[redWon ? "red" : "blue"].id(), "war.won", periodStart(realm, war));
        letMembersComment(realm, war, match[redWon ? "blue" : "red"].id(), "war.lost", periodStart(realm, war));
    }
    realm.sharedRecord("guildwar-teams").remove("teams");
}

void settleWar(Realm& realm, const Value& war)
{
    constexpr std::size_t maxWars = 3, maxBestMembers = 10, maxRanks = 4;
    settleRound(realm, war, rounds);
    const Value bestMembers = Value::record(), ranks = Value::list();
    for (const Value& entry : ranking(war).items()) {
        const Value rewardSet = realm.tables("gildewaraward", finalRankOf(war, entry["id"].id()))["gildeaward"];
        const Value results = memberResults(war["matches"], entry["id"].id(), rosterOf(war, entry["id"].id())["fought"],
            periodEnd(realm, war));
        if (const Guild guild = findGuild(realm, entry["id"]);
            guild.record.isRecord() && addOnce(war, "given", entry["id"])) {
            putUpForAuction(guild, realm.tables("propsSet", rewardSet)["props"], periodStart(realm, war));
            for (const Value& result : results.items()) {
                constexpr double scorePerKill = 10;
                if (const Value member = guild.member(result["id"].id()); member.isRecord())
                    member.add("WarScore", result["killNum"].number() * scorePerKill);
            }
        }
        if (ranks.size() >= maxRanks)
            continue;
        ranks.push(Value::record({{"id", entry["id"]}, {"name", entry["name"]}, {"flag", entry["flag"]}}));
        while (results.size() > maxBestMembers)
            results.removeAt(results.size() - 1);
        bestMembers.set(entry["id"].toText(), results);
    }
    const Value history = war.ensureList("history");
    history.insert(0,
        Value::record({{"date", war["day"]}, {"saiji", war["number"]}, {"rank", ranks}, {"best", bestMembers}}));
    while (history.size() > maxWars)
        history.removeAt(maxWars);
}

// --- letters ---

Value rewardOfRank(Realm& realm, int rank)
{
    return realm.tables("propsSet", realm.tables("gildewaraward", rank)["personalaward"])["props"];
}

// Sends letters with the rewards that players have not taken.
void sendUnclaimed(Realm& realm, const Value& war)
{
    for (const auto& [id, roster] : war["rosters"].fields())
        for (const Value& member : roster["fought"].items()) {
            Player* const player = Population::isSimulated(member.id()) ? nullptr : realm.find(member.id());
            if (!player || !addOnce(war, "given", member))
                continue;
            const int rank = finalRankOf(war, id.id());
            sendEventLetter(*player, "warUnclaimed",
                Value::record({{"place", rank}, {"guild", entryOf(war["guilds"], id.id())["name"]}}),
                rewardOfRank(realm, rank));
        }
}

// --- the periods of a war ---

// Announces the beginning of a period of the guild war in the news and in the chat, unless it was more than a minute
// ago.
void announcePeriod(Realm& realm, const Value& war, int stage, int round)
{
    if (!isRecent(realm, periodStart(realm, war)))
        return;
    const auto announceEverywhere = [&](std::string_view newsEvent, std::string_view chatEvent,
                                        const Value& details = Value::record()) {
        sendNewsLine(realm, newsEvent, details);
        if (!chatEvent.empty())
            commentInWorld(realm, chatEvent, details);
    };
    const auto commentInGuilds = [&](std::string_view event) {
        for (const auto& [id, roster] : war["rosters"].fields())
            letMembersComment(realm, war, id.id(), event, periodStart(realm, war));
    };
    if (stage == SigningUp)
        announceEverywhere("war.signup", "");
    else if (stage == Joining) {
        announceEverywhere("war.join", "war.signup");
        commentInGuilds("war.call");
    } else if (stage == LiningUp && round == 1)
        commentInGuilds("war.order");
    else if (stage == Fighting)
        round == 1 ? announceEverywhere("war.begins", "war.begins")
                   : announceEverywhere("war.round", "", Value::record({{"round", round}}));
    else if (stage == Settled)
        announceEverywhere("war.won", "war.over", Value::record({{"guild", ranking(war)[0]["name"]}}));
}

void beginPeriod(Realm& realm, const Value& war, int period)
{
    war.set("period", period);
    const int stage = stageOf(realm, war), round = roundOf(realm, war);
    if (stage == Resting && war["held"].number() < war["day"].number())
        sendUnclaimed(realm, war);
    else if (stage == Resting)
        // These rosters belong to a war that has not taken place yet, because the computer's clock was ahead and has
        // been set back. So they are removed.
        war.set("rosters", Value::record());
    else if (stage == SigningUp)
        openSigningUp(realm, war);
    else if (stage == Joining)
        openJoining(realm, war);
    else if (stage == Preparing && round == 1) {
        addDueMembers(realm, war, periodStart(realm, war));
        if (realm.clock.now() < periodEnd(realm, war))
            sendReminders(realm, war);
    } else if (stage == Preparing)
        settleRound(realm, war, round - 1);
    else if (stage == LiningUp)
        prepareLines(realm, war);
    else if (stage == Fighting)
        fightRound(realm, war, round);
    else
        settleWar(realm, war);
    announcePeriod(realm, war, stage, round);
}

} // namespace

bool addOnce(const Value& war, std::string_view list, const Value& id)
{
    constexpr std::size_t maxDays = 40;
    if (isListed(war, list, id))
        return false;
    const Value days = war.ensureRecord(list);
    days.ensureRecord(war["held"].toText()).set(id.toText(), 1);
    for (const auto& [day, ids] : days.fields())
        if (days.size() > maxDays)
            days.remove(day.view());
    return true;
}

guildwar::Reward rewardState(Realm& realm, const Value& war, std::int64_t userId)
{
    using enum guildwar::Reward;
    const auto guild = guildInWar(war, userId);
    const bool isOut = roundOf(realm, war) > 1 && entryOf(war["guilds"], guild)["score"].integer() < WonFirst;
    if (guild == 0)
        return NotParticipating;
    if (isListed(war, "given", userId))
        return Claimed;
    return isOut || stageOf(realm, war) == Settled ? Claimable : NotYet;
}

double rewardTime(Realm& realm, const Value& war, std::int64_t userId)
{
    using enum guildwar::Reward;
    const auto reward = rewardState(realm, war, userId);
    const double day = war["day"].number();
    if (reward == Claimable)
        return day;
    if (reward == NotYet)
        return day + realm.tables("gildewarperiod", periods)["startminute"].number() * minute;
    return 0;
}

double nextWarDay(Realm& realm, double time)
{
    for (double day = TimeUtil::midnight(time) + TimeUtil::day;; day += TimeUtil::day)
        if (realm.tables("gildewardate", TimeUtil::dateOf(day).wday)["open"].integer() == 1)
            return day;
}

double signUpStart(Realm& realm)
{
    constexpr int signUpPeriod = 2;
    return realm.tables("gildewarperiod", signUpPeriod)["startminute"].number() * minute;
}

int stageOf(Realm& realm, const Value& war) { return static_cast<int>(periodOf(realm, war)["state"].integer()); }
int roundOf(Realm& realm, const Value& war)
{
    return static_cast<int>(periodOf(realm, war)["battlestep"].integer(stageOf(realm, war) == Settled ? rounds : 1));
}

// Returns when the current period ends. The last period lasts until the next war's day begins.
double periodEnd(Realm& realm, const Value& war)
{
    return war["period"].integer() == periods
        ? nextWarDay(realm, war["day"].number())
        : war["day"].number() + periodOf(realm, war)["endminute"].number() * minute;
}

Value entryOf(const Value& list, std::int64_t id)
{
    for (const Value& entry : list.items())
        if (entry["id"].id() == id)
            return entry;
    return {};
}

Value rosterOf(const Value& war, std::int64_t guild) { return war["rosters"][std::to_string(guild)]; }

Value freeBanners(Realm& realm, std::int64_t except)
{
    const Value used = Value::list(), free = Value::list();
    for (const Guild& guild : allGuilds(realm))
        if (guild.id() != except)
            used.push(guild.record["flag"].id());
    for (const Value& id : realm.tables("gildesignet").keysById())
        if (id.id() != 0 && used.indexOf(id.id()) < 0)
            free.push(id.id());
    return free;
}

void signUp(const Value& war, const Guild& guild)
{
    war.ensureList("signed").push(Value::record({{"id", guild.id()}, {"flag", guild.record["flag"]},
        {"name", guild.name()}}));
}

// Returns the pairs of places in the bracket that fight against each other in a round. In the first round, these are
// neighbours. In the second round, these are the winners of each half. In the last round, the two finalists fight
// against each other, and the losers of the second round fight for the third place.
std::vector<std::pair<int, int>> pairsOf(const Value& guilds, int round)
{
    if (round == 1)
        return {{0, 1}, {2, 3}, {4, 5}, {6, 7}};
    const auto placeWithScore = [&](int first, int end, int score) {
        for (int place = first; place < end; ++place)
            if (guilds[place]["score"].integer() == score)
                return place;
        return first;
    };
    if (round == 2)
        return {{placeWithScore(0, 2, WonFirst), placeWithScore(2, 4, WonFirst)},
            {placeWithScore(4, 6, WonFirst), placeWithScore(6, 8, WonFirst)}};
    return {{placeWithScore(0, 4, Finalist), placeWithScore(4, 8, Finalist)},
        {placeWithScore(0, 4, WonFirst), placeWithScore(4, 8, WonFirst)}};
}

Value matchOf(const Value& war, std::int64_t guild, int round)
{
    for (const Value& match : war["matches"].items())
        if (match["round"].integer() == round && (match["red"].id() == guild || match["blue"].id() == guild))
            return match;
    return {};
}

Value ranking(const Value& war)
{
    const Value list = Value::list();
    for (const Value& guild : war["guilds"].items())
        if (guild["id"].id() != 0)
            list.push(guild);
    list.sort([](const Value& a, const Value& b) { return a["score"].integer() > b["score"].integer(); });
    return list;
}

int finalRankOf(const Value& war, std::int64_t guild)
{
    constexpr int lastReward = 5;
    const Value list = ranking(war);
    int rank = 1;
    while (rank <= static_cast<int>(list.size()) && list[rank - 1]["id"].id() != guild)
        ++rank;
    return std::min(rank, lastReward);
}

std::int64_t guildInWar(const Value& war, std::int64_t userId)
{
    for (const auto& [id, roster] : war["rosters"].fields())
        if (roster[roster.has("fought") ? "fought" : "members"].indexOf(userId) >= 0)
            return id.id();
    return 0;
}

namespace {

// Corrects a war that was planned while the computer's clock was ahead. If today is a war day, and its war would not
// have ended yet, the next war takes place today, otherwise on the next war day. Wars from the future are removed from
// the history.
void replanFutureWar(Realm& realm, const Value& war)
{
    const double now = realm.clock.now(), today = nextWarDay(realm, now - TimeUtil::day);
    const double endOfWar = today + realm.tables("gildewarperiod", periods)["startminute"].number() * minute;
    war.set("day", now < endOfWar ? today : nextWarDay(realm, now));
    for (const Value history = war["history"]; history[0]["date"].number() >= war["day"].number();)
        history.removeAt(0);
    beginPeriod(realm, war, 1);
}

} // namespace

// Returns the current state of the war. In a new world, a week of earlier wars is simulated first.
Value currentWar(Realm& realm)
{
    constexpr double historySeconds = 7 * TimeUtil::day, clockTolerance = hour;
    const Value war = realm.sharedRecord("guildwar");
    const double now = realm.clock.now();
    if (war.has("claimed")) { // saved by an older version of the server
        war.set("held", war["period"].integer() == 1 ? Value(0) : war["day"]);
        war.ensureRecord("given").set(war["held"].toText(), war["claimed"]);
        war.remove("claimed");
    }
    if (!war.has("day") || war["day"].number() < now - 2 * historySeconds) {
        war.set("day", nextWarDay(realm, now - historySeconds));
        beginPeriod(realm, war, 1);
    } else if (war["day"].number() > nextWarDay(realm, now)
        || (war["period"].integer() > 1 && periodStart(realm, war) > now + clockTolerance)) {
        replanFutureWar(realm, war);
    }
    while (periodEnd(realm, war) <= now) {
        const auto nextPeriod = war["period"].integer() % periods + 1;
        if (nextPeriod == 1)
            war.set("day", nextWarDay(realm, war["day"].number()));
        beginPeriod(realm, war, static_cast<int>(nextPeriod));
    }
    if (stageOf(realm, war) == SigningUp)
        signUpDueGuilds(realm, war, now, guildRule(realm, "gildewarautomaxguild"));
    else if (stageOf(realm, war) == Joining)
        addDueMembers(realm, war, now);
    else if (stageOf(realm, war) == Fighting)
        storeBattleResults(realm, war, false);
    // Lets the next period begin on time, even if no player looks at the war.
    if (const double end = periodEnd(realm, war); war["scheduled"].number() != end) {
        war.set("scheduled", end);
        realm.scheduleAt(end, "guildwar", Value());
    }
    return war;
}

} // namespace server::warweek

/*
 * Answers the clients' commands about the guild war and keeps the war moving. A handler usually
 * fetches the war with currentWar(), derives stage and round from it, checks whether the request
 * fits them, and then changes the war's record or fills `reply`. Values act as handles to shared
 * data, so setting a field of a roster, an entry or a guild's record changes the stored war or
 * guild, even through a const Value. Matches hold duels with begin times, and the functions that
 * build replies pick what to show from the time that has passed since the match began. Checks come
 * before changes, because refuse() must not return to the handler.
 */
#include "server/commands.h"
#include "server/features/players.h"
#include "server/features/warmatches.h"
#include "server/features/warweek.h"
#include "server/fights.h"

#include "rules/commands.h"
#include "rules/guildwar.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// The commands of the guild war. warweek.h explains the course of the war.

namespace server {

using namespace warweek;

namespace {

constexpr double hour = 3600;

// Searches the list from its start, which is fine for the short lists of members and banners here.
bool contains(const Value& ids, std::int64_t id) { return ids.indexOf(id) >= 0; }

std::string memberName(Realm& realm, std::int64_t id)
{
    // Simulated members have their name in a profile, so they are handled before the search for a
    // player. An id that belongs to neither gives an empty name.
    if (Population::isSimulated(id))
        return realm.population.profileOf(id)["name"].text();
    const Player* const player = realm.find(id);
    return player ? player->role()["RoleName"].text() : "";
}

// --- the state of the war, as members see it ---

Value memberRecords(Realm& realm, const Value& roster)
{
    // Members for whom realm.find() returns null are left out, so this list can be shorter than
    // the roster. The role type is sent under two spellings, `roleType` and `roletype`, and both
    // must stay equal.
    const Value list = Value::list();
    for (const Value& id : roster["members"].items())
        if (const Player* const player = realm.find(id.id()))
            list.push(Value::record({{"id", id}, {"name", player->role()["RoleName"]},
                {"quality", player->role()["QualityLv"]}, {"roleType", player->role()["RoleType"]},
                {"roletype", player->role()["RoleType"]}, {"lev", player->role()["Lev"]},
                {"zhandouli", std::floor(strengthInWar(realm, id.id()))}}));
    return list;
}

// Returns a list of member ids for each of the guild's three lines, with 0 for each empty place.
Value paddedLines(const Value& roster)
{
    // Reads a fixed number of places by index, so a short or absent line is filled up with 0 at
    // its end, and anything beyond `placesPerLine` is dropped. It works both for the lines of a
    // roster and for the queues that sideRecord() builds.
    const Value result = Value::list();
    for (int line = 0; line < lines; ++line) {
        const Value ids = Value::list();
        for (int place = 0; place < placesPerLine; ++place)
            ids.push(roster[line][place].id());
        result.push(ids);
    }
    return result;
}

// Returns one guild's side of a match: the order of the members in each line, and their data. The member who is
// fighting comes first, followed by the waiting members, and then by the defeated ones.
Value sideRecord(Realm& realm, const Value& match, bool isRed, double time)
{
    const Value order = Value::list(), data = Value::record();
    for (const Value& line : match["lines"].items()) {
        // The first `fallen` members of a line are defeated, so rotating the list by that number
        // puts the current fighter first. With 5 members and 2 fallen, the indexes come out as 2,
        // 3, 4, 0, 1, and the last two get state 0. An empty line skips the loop, so there is no
        // division by zero.
        const LineState state = lineStateAt(line, time);
        const Value ids = line[isRed ? "reds" : "blues"], queue = Value::list();
        // Red is side 0 and blue is side 1 here, in `winner` and in `hpInfo`.
        const std::size_t fallen = state.fallen[isRed ? 0 : 1];
        for (std::size_t at = 0; at < ids.size(); ++at) {
            const std::size_t index = (at + fallen) % ids.size();
            queue.push(ids[index]);
            if (const Player* const player = realm.find(ids[index].id()))
                data.set(ids[index].toText(),
                    Value::record({{"state", index >= fallen ? 1 : 0}, {"roletype", player->role()["RoleType"]},
                        {"lev", player->role()["Lev"]}, {"qulity", player->role()["QualityLv"]},
                        {"name", player->role()["RoleName"]}}));
        }
        order.push(queue);
    }
    // `zhenxing` holds only ids. Clients look up the members' data in `data` by the id as text,
    // and an id without a player has no entry there.
    return Value::record({{"zhenxing", paddedLines(order)}, {"data", data}});
}

// Returns the state of one line as seen by one guild, with that guild's values first. `time`
// counts seconds from the beginning of the match and can be negative before it.
Value lineRecord(const Value& match, int lineIndex, bool isRed, double time)
{
    // Clients receive these numbers: 0, 1 and 2 in this order, and -1 for a line that has ended
    // without a winner.
    enum { Lost, Won, StillFighting, NoWinner = -1 };
    if (!match["lines"][lineIndex].has("duels"))
        return Value::record(); // the results are not computed yet
    const LineState state = lineStateAt(match["lines"][lineIndex], time);
    const int ownSide = isRed ? 0 : 1;
    auto outcome = StillFighting;
    // `state.winner` is the index of a side or negative, so it must be compared with the own side
    // and can't be sent as it is.
    if (state.hasEnded)
        outcome = state.winner < 0 ? NoWinner : state.winner == ownSide ? Won : Lost;
    const Value result = Value::record({{"state", outcome}});
    const Value hp = state.duel["hpInfo"];
    // A duel's `begin` is relative to the match, while clients get an absolute time. For a match
    // that begins at 1000 and a duel with begin 90, this sends 1090.
    if (!state.hasEnded)
        result.set("beginTime", match["begin"].number() + state.duel["begin"].number());
    // The course of the duel is sent only once it has begun. With a duel at 90, a request at 60
    // gets `beginTime` but no `hpInfo`.
    if (!state.hasEnded && hp.isList() && state.duel["begin"].number() <= time)
        result.set("hpInfo", Value::list({hp[ownSide], hp[1 - ownSide]}));
    // The first field is for the own side and the second for the enemy, whichever of them is red.
    for (const auto& [field, side] : {std::pair{"truehprate1", ownSide}, {"truehprate2", 1 - ownSide}}) {
        // While the line is fighting, a side's health is the first value of the current duel.
        // After the end, the winner has the last value and the loser 0. If the lists are [70, 20,
        // 0] for red and [100, 60, 35] for blue, this gives 70 and 100 during the duel, and 0 and
        // 35 after blue has won. Without a winner, both sides get 0. A side without values keeps
        // 100, unless the line has ended and the side hasn't won.
        double health = 100;
        if (state.hasEnded && state.winner != side)
            health = 0;
        else if (!hp[side].empty())
            health = hp[side][state.hasEnded ? static_cast<int>(hp[side].size()) - 1 : 0].number();
        result.set(field, health);
    }
    return result;
}

// Builds the view of the current round for a guild that is in the war. The fields about the enemy
// and the own line-up are set even if there is no match yet; the sides and the fights need a
// match.
Value roundRecord(Realm& realm, const Value& war, const Guild& guild)
{
    const int round = roundOf(realm, war);
    const double now = realm.clock.now();
    const Value roster = rosterOf(war, guild.id());
    const Value record = Value::record({{"round", round}, {"leader", roster["leader"].id()},
        {"zhen", memberRecords(realm, roster)}, {"zhenxing", paddedLines(roster["lines"])}, {"eliminate", 0},
        {"promotion", 0}});
    // The pairs contain indexes into `war["guilds"]`, not guild ids. Each pair is tried both ways
    // round, so that the guild finds its enemy from either place.
    for (const auto& [red, blue] : pairsOf(war["guilds"], round))
        for (const auto& [own, other] : {std::pair{red, blue}, {blue, red}})
            if (war["guilds"][own]["id"].id() == guild.id()) {
                record.set("enemyId", war["guilds"][other]["id"]);
                record.set("enemyFlag", war["guilds"][other]["flag"]);
                record.set("enemyName", war["guilds"][other]["name"]);
            }
    const Value match = matchOf(war, guild.id(), round);
    // Without a match, a guild counts as eliminated if the fighting stage has come or if it had no
    // match in the round before either. In round 1 before the fighting, it is just waiting, and
    // `eliminate` stays 0.
    if (!match.isRecord()) {
        const bool missedLastRound = round > 1 && matchOf(war, guild.id(), round - 1).missing();
        record.set("eliminate", missedLastRound || stageOf(realm, war) == Fighting ? 1 : 0);
        return record;
    }
    // A guild sees itself on the left, whichever colour it has in the match. All calls below use
    // the same `time`, so that sides and fights show the same moment.
    const bool isRed = match["red"].id() == guild.id();
    const double time = now - match["begin"].number();
    record.set("left", sideRecord(realm, match, isRed, time));
    record.set("right", sideRecord(realm, match, !isRed, time));
    record.set("fight",
        Value::list({lineRecord(match, 0, isRed, time), lineRecord(match, 1, isRed, time),
            lineRecord(match, 2, isRed, time)}));
    // Waits for the end of the match, so that the reply doesn't give the result away while clients
    // still show the fights. Only a defeat in round 1 sets this; a later round leaves it at 0.
    if (round == 1 && hasEnded(match, time) && match["winner"].integer() != (isRed ? 0 : 1))
        record.set("eliminate", 1);
    return record;
}

// Lists the guilds in their stored order with their scores. `flagId` is left out for a guild
// without a flag, instead of being sent as 0.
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

// Leaves out entries with the id 0, so the result can be shorter than `guilds`.
Value briefRecords(const Value& guilds)
{
    const Value list = Value::list();
    for (const Value& guild : guilds.items())
        if (guild["id"].id() != 0)
            list.push(Value::record({{"id", guild["id"]}, {"flag", guild["flag"]}, {"name", guild["name"]}}));
    return list;
}

// Sends the overall state of the war, whose `data` has a different form for different stages.
void sendStage(Player& player, const Value&, const Value& reply)
{
    // Clients add this offset to `battleBeginTime`, so the server subtracts it below.
    constexpr double clientOffset = 2 * TimeUtil::day + 10 * hour;
    Realm& realm = player.realm;
    const Guild guild = ownGuild(player);
    // `entry` is no record if the player's guild isn't among the guilds of this war. The code
    // below uses this to tell participants from onlookers.
    const Value war = currentWar(realm), entry = entryOf(war["guilds"], guild.id());
    const int stage = stageOf(realm, war), round = roundOf(realm, war);
    // While resting, the war's own day is the one to announce. In the other stages that war is
    // already under way, so the day of the next one is sent.
    const double warDay = stage == Resting ? war["day"].number() : nextWarDay(realm, war["day"].number());
    reply.set("stage", stage);
    reply.set("stageEndTime", std::floor(periodEnd(realm, war) - realm.clock.now()));
    // The offset is 58 hours. If sign-up starts at time T, this sends T minus 58 hours, and the
    // client arrives at T again.
    reply.set("battleBeginTime", warDay + signUpStart(realm) - clientOffset);
    reply.set("reward", static_cast<int>(rewardState(realm, war, player.record["UserID"].id())));
    reply.set("warReward", rewardTime(realm, war, player.record["UserID"].id()));
    reply.set("round", round);
    reply.set("score", entry["score"].integer());
    // Marks a guild that took part but has less than the score for a victory in the first round.
    // In round 1 this stays 0, because the score can't tell yet.
    reply.set("istaotai", entry.isRecord() && round > 1 && entry["score"].integer() < WonFirst ? 1 : 0);
    // The order of these cases matters. The first two apply to every guild, whether it takes part
    // or not. After them, a guild without an entry gets -1 and the list of participants, so the
    // remaining cases can rely on an entry.
    if (stage == Resting)
        reply.set("data", bracketOf(war));
    else if (stage == SigningUp)
        reply.set("data", briefRecords(war["signed"]));
    else if (!entry.isRecord()) {
        reply.set("data", -1);
        reply.set("data1", briefRecords(war["guilds"]));
    } else if (stage == Joining)
        reply.set("data", memberRecords(realm, rosterOf(war, guild.id())));
    else
        reply.set("data", stage == Settled ? briefRecords(ranking(war)) : roundRecord(realm, war, guild));
}

// --- requests ---

// Returns the player's guild. Refuses unless the player is its leader or, if `viceIsEnough` is true, a vice-leader.
Guild requireRank(const Player& player, bool viceIsEnough = true)
{
    const Guild guild = ownGuild(player);
    const auto userId = player.record["UserID"].id();
    if (guild.leader() != userId && !(viceIsEnough && guild.isVice(userId)))
        refuse();
    return guild;
}

// Changes the guild's flag to one of those that freeBanners() offers for this guild.
void changeBanner(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = requireRank(player);
    if (!contains(freeBanners(player.realm, guild.id()), request["id"].id()))
        refuse();
    guild.record.set("flag", request["id"].id());
    // The war's lists carry their own copy of the flag. Without this loop, a guild that has
    // already signed up would still be shown with its old flag. It can be in both lists, in one or
    // in none.
    const Value war = currentWar(player.realm);
    for (const char* list : {"signed", "guilds"})
        if (const Value entry = entryOf(war[list], guild.id()); entry.isRecord())
            entry.set("flag", request["id"].id());
    reply.set("id", request["id"]);
}

void signGuildUp(Player& player, const Value&, const Value&)
{
    const Guild guild = requireRank(player);
    const Value war = currentWar(player.realm);
    // A guild needs a flag before it signs up. The test for an existing entry prevents a second
    // one, and the last test keeps the list within its maximum, so a full list refuses the next
    // guild.
    if (stageOf(player.realm, war) != SigningUp || guild.record["flag"].id() == 0
        || guild.level() < guildRule(player.realm, "gildewarrequiredguildlevel")
        || entryOf(war["signed"], guild.id()).isRecord()
        || static_cast<double>(war["signed"].size()) >= guildRule(player.realm, "gildewarmaxguild"))
        refuse();
    signUp(war, guild);
    // The list `joined` is shared: it gets guild ids here and the ids of members in join().
    addOnce(war, "joined", guild.id());
}

// Sets whether a guild or a member signs up for wars automatically, and receives letters about them. The player can
// only turn on automatic sign-up if `column` of the table VIP allows it for the player's VIP level. Once it is on, it
// can stay on at any VIP level.
void setAutomatic(const Player& player, const Value& request, const Value& settings, std::string_view column,
    const Value& reply)
{
    // The VIP table is consulted only when the setting changes from off to on, so a request that
    // just repeats 1 or turns it off passes.
    if (request["autosign"].integer() == 1 && settings["autosign"].integer() != 1
        && player.tables("VIP", player.buff()["Vip"]["Lev"])[column].integer() != 1)
        refuse();
    for (const char* field : {"autosign", "autosendmail"}) {
        // Any value other than 1 is stored as 0. Both fields are written each time, so a request
        // has to contain both, even if the player changes only one.
        settings.set(field, request[field].integer() == 1 ? 1 : 0);
        reply.set(field, settings[field]);
    }
}

// Handles two requests: joining the guild's roster for the war, and changing the line-up of a
// member who is already in it. Both store the line-up that came with the request.
void join(Player& player, const Value& request, const Value& reply)
{
    enum { JoinWar = 1, ChangeLineUp };
    const Guild guild = ownGuild(player);
    const Value war = currentWar(player.realm), members = rosterOf(war, guild.id())["members"];
    const auto userId = player.record["UserID"].id(), type = request["type"].integer();
    const int stage = stageOf(player.realm, war);
    // The line-up is checked before anything changes, so a refused one can't leave a member on the
    // roster.
    checkLineUp(player, request["data"]);
    if (type == JoinWar) {
        // `members` is no list if the guild has no roster in this war. Testing for a duplicate
        // here keeps each member on the roster once.
        if (stage != Joining || !members.isList() || contains(members, userId)
            || static_cast<double>(members.size()) >= guildRule(player.realm, "gildewarmaxplayer"))
            refuse();
        members.push(userId);
        addOnce(war, "joined", userId);
    } else if (type != ChangeLineUp || !contains(members, userId)
        || !(stage == Joining || (stage == Preparing && roundOf(player.realm, war) == 1)))
        refuse();
    // Stores a copy, so the player's line-up doesn't share its data with the request.
    player.role().set("UBEmabattleData", request["data"].clone());
    reply.set("type", type);
    reply.set("data", player.role()["UBEmabattleData"]);
}

// Replaces the guild's three lines. This is up to the leader named in the war's roster, which
// needn't be asked of the guild itself.
void saveLines(Player& player, const Value& request, const Value&)
{
    const Value war = currentWar(player.realm), roster = rosterOf(war, ownGuild(player).id());
    // The new lines are collected apart from the roster and stored at the very end, so a refusal
    // halfway leaves the old lines untouched.
    const Value newLines = Value::list(), usedIds = Value::list();
    if (stageOf(player.realm, war) != LiningUp || roster["leader"].id() != player.record["UserID"].id()
        || request["data"].size() != lines)
        refuse();
    for (const Value& line : request["data"].items()) {
        const Value ids = Value::list();
        if (line.size() > placesPerLine)
            refuse();
        // Zeros are empty places and aren't stored, so later members move up: [7, 0, 9] becomes
        // [7, 9]. paddedLines() adds zeros again at the end of the line.
        for (const Value& id : line.items())
            if (id.id() != 0) {
                // `usedIds` covers all lines, so a member can't be placed twice, neither in one
                // line nor in two.
                if (!contains(roster["members"], id.id()) || contains(usedIds, id.id()))
                    refuse();
                ids.push(id.id());
                usedIds.push(id.id());
            }
        newLines.push(ids);
    }
    roster.set("lines", newLines);
}

int claim(Player& player, const Value&, const Value& reply)
{
    // The reward state is the index into this array, so the order must match the values of
    // guildwar::Reward.
    constexpr const char* messages[] = {"您没有参加本届公会战！", "本届公会战还没有结束！", "", "您已经领取过本届奖励了！"};
    const Value war = currentWar(player.realm);
    // The guild comes from the war's data, not from the player's present membership, and its final
    // rank selects the reward below.
    const auto userId = player.record["UserID"].id(), guild = guildInWar(war, userId);
    if (const auto reward = rewardState(player.realm, war, userId); reward != guildwar::Reward::Claimable) {
        reply.set("errMsg", messages[static_cast<int>(reward)]);
        // Returns a status instead of calling refuse(), so that the message goes with the reply.
        return REFUSED;
    }
    // Records the claim in the war under the player's id, so it is kept for this war and not for
    // the guild.
    addOnce(war, "given", userId);
    player.buff().ensureRecord("GongHui").set("ubgetrewardtime", std::floor(player.clock.now()));
    reply.set("props", player.giveSet(player.realm.tables("gildewaraward", finalRankOf(war, guild))["personalaward"]));
    return DONE;
}

// Sends what a client needs to replay the duel of a line that began last: the seed, both teams and
// the health data.
int sendDuelData(Player& player, const Value& request, const Value& reply)
{
    constexpr int notWatchable = 5;
    Realm& realm = player.realm;
    const Value war = currentWar(realm), match = matchOf(war, ownGuild(player).id(), roundOf(realm, war));
    const Value teams = realm.sharedRecord("guildwar-teams")["teams"];
    // Clients count the lines from 1, the match from 0.
    const auto line = request["line"].integer() - 1;
    // The loop runs on after a hit, so a later duel replaces an earlier one, which relies on the
    // list being in the order of time. With duels at 0, 40 and 90 and 60 seconds gone, the second
    // one is chosen. If none has begun, `duel` stays empty.
    Value duel; // the last duel that has begun
    for (const Value& candidate : match["lines"][line]["duels"].items())
        if (match["begin"].number() + candidate["begin"].number() <= realm.clock.now())
            duel = candidate;
    const Value red = teams[duel["red"].toText()], blue = teams[duel["blue"].toText()];
    // The replay needs both teams, so the client gets the special status if one is absent or if
    // the match isn't marked as watched.
    if (!match["watched"].boolean() || !red.isRecord() || !blue.isRecord())
        return notWatchable;
    for (const auto& [field, value] :
        {Value::Entry{"seed", duel["seed"]}, {"redData", red}, {"blueData", blue}, {"hpdata", duel["hpdata"]}})
        reply.set(field.view(), value);
    return DONE;
}

void sendGuildSummary(Player& player, const Value& request, const Value& reply)
{
    // The id comes from the request, so players can look at guilds other than their own.
    const Guild guild = findGuild(player.realm, request["id"]);
    if (!guild.record.isRecord())
        refuse();
    const Value rank = Value::list();
    for (const std::int64_t id : guild.members())
        rank.push(Value::record({{"id", id}, {"name", memberName(player.realm, id)},
            {"score", guild.member(id)["WarScore"].integer()}}));
    // Sorts by descending war score, so the best member comes first.
    rank.sort([](const Value& a, const Value& b) { return a["score"].number() > b["score"].number(); });
    // Only members found as players get a quality; for others the field is absent, unlike in
    // withNames(), which sends 1.
    for (const Value& entry : rank.items())
        if (const Player* const member = player.realm.find(entry["id"].id()))
            entry.set("quality", member->role()["QualityLv"]);
    reply.set("name", guild.name());
    reply.set("level", guild.level());
    reply.set("flag", guild.record["flag"].id());
    reply.set("rank", rank);
}

// Returns the results of members in a war in the form that clients show.
Value withNames(Realm& realm, const Value& results)
{
    const Value list = Value::list();
    for (const Value& result : results.items()) {
        const Player* const player = realm.find(result["id"].id());
        // The number of kills is sent as both `killed` and `killNum`.
        list.push(Value::record({{"id", result["id"]}, {"name", memberName(realm, result["id"].id())},
            {"quality", player ? player->role()["QualityLv"] : Value(1)}, {"killed", result["killNum"]},
            {"killNum", result["killNum"]}, {"damage", result["damage"]}}));
    }
    return list;
}

// Passes the clock's absolute time, because the call covers all matches of the war and not the
// time within one of them.
Value currentResults(const Player& player)
{
    const auto guild = ownGuild(player).id();
    const Value war = currentWar(player.realm);
    return memberResults(war["matches"], guild, rosterOf(war, guild)["members"], player.clock.now());
}

// Sends just the key data of past wars. Clients fetch the best members separately, with the
// `saiji` from this list, through sendBestMembers().
void sendHistory(Player& player, const Value&, const Value& reply)
{
    const Value list = Value::list();
    for (const Value& war : currentWar(player.realm)["history"].items())
        list.push(Value::record({{"date", war["date"]}, {"saiji", war["saiji"]}, {"rank", war["rank"]}}));
    reply.set("data", list);
}

void sendBestMembers(Player& player, const Value& request, const Value& reply)
{
    // `best` is keyed by the guild's id as text. The first war that matches both values ends the
    // search, and refuse() is reached only if none does.
    for (const Value& war : currentWar(player.realm)["history"].items())
        if (war["saiji"] == request["saiji"] && war["best"].has(request["id"].toText()))
            return reply.set("data", withNames(player.realm, war["best"][request["id"].toText()]));
    refuse();
}

// Connects the handlers with their commands. Handlers that return a status, such as claim(), are
// registered in the same way as those that return nothing.
const Feature guildWar([] {
    onCommand(CLI_UNION_BATTLE_STAGE, sendStage);
    onCommand(CLI_UNION_LOAD_FLAG_LIST, [](Player& player, const Value&, const Value& reply) {
        reply.set("data", freeBanners(player.realm, requireRank(player).id()));
    });
    onCommand(CLI_UNION_CHANGE_LOGO, changeBanner);
    onCommand(CLI_UNION_BATTTLE_SIGN_UP, signGuildUp);
    onCommand(CLI_UNION_BATTLE_AUTO, [](Player& player, const Value& request, const Value& reply) {
        // The settings are the guild's own record here, and passing false leaves the decision to
        // the leader alone.
        setAutomatic(player, request, requireRank(player, false).record, "AutoParticipate", reply);
    });
    onCommand(CLI_UNION_BATTLE_MEMBER_SIGN_UP_AUTO, [](Player& player, const Value& request, const Value& reply) {
        // The settings are the player's own entry in the guild, so no rank is needed.
        setAutomatic(player, request, ownGuild(player).member(player.record["UserID"].id()), "AutoSign", reply);
    });
    onCommand(CLI_UNION_BATTLE_MEMBER_SIGN_UP, join);
    onCommand(CLI_UNION_BATTLE_BUZHEN, saveLines);
    onCommand(CLI_UNION_BENJIE_SAIKUANG, [](Player& player, const Value&, const Value& reply) {
        reply.set("data", bracketOf(currentWar(player.realm)));
    });
    onCommand(CLI_UNION_BATTLE_MY_INFO, [](Player& player, const Value&, const Value& reply) {
        reply.set("data", withNames(player.realm, currentResults(player)));
    });
    onCommand(CLI_UNION_BATTLE_GET_REWARD, claim);
    onCommand(CLI_UNION_BATTLE_FIGHT_DATA, sendDuelData);
    onCommand(CLI_UNION_LOAD_SIMPLE_INFO, sendGuildSummary);
    onCommand(CLI_UNION_BATTLE_HISTORY, sendHistory);
    onCommand(CLI_UNION_BATTLE_HISTROY_MVP, sendBestMembers);
    // The result of currentWar() isn't used, because the call itself brings the war up to date.
    onDue("guildwar", [](Realm& realm, const Value&) { currentWar(realm); }); // at the beginning of each period
    // Also checks each hour whether a period has begun. In a new world, no period is scheduled yet. After a change of the
    // table or of the computer's clock, the next period is scheduled for a wrong time.
    for (int startHour = 0; startHour < 24; ++startHour)
        atHour(base::format("guildwar %02d", startHour), {.hour = startHour}, 1,
            [](Realm& realm, double) { currentWar(realm); });
});

} // namespace

} // namespace server

#include "server/features/arena.h"

#include "server/commands.h"
#include "server/features/mail.h"
#include "server/features/news.h"
#include "server/features/players.h"
#include "server/features/simulatedchat.h"
#include "server/fights.h"
#include "server/strength.h"

#include "rules/arena.h"
#include "rules/commands.h"
#include "rules/prices.h"
#include "rules/systems.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// The arena. Players win or lose stars when they attack other players; the attacked player loses nothing. The stars
// decide a player's tier. The players of the highest tier are the legends, and are ranked by score. A season ends on a
// Sunday evening.
//
// The shared record `arena` has these fields:
//   season, opened  number of the current season, and when it began
//   standings       {player: {exp: stars, score, stage: tier}}, so that rankings don't have to load every role
//   legends         the players whose rise to the highest tier was in this season's news
//   history         the best players of the last seasons

namespace server {

namespace {

using arena::legendTier;
constexpr int maxRank = 100, savedRanks = 20, savedSeasons = 4;
constexpr HourOfWeek dailyRewardHour{.hour = 21}, seasonEndHour{.hour = 21, .weekday = 7};
constexpr HourOfWeek lastCallHour{.hour = 19, .weekday = 7}; // the end of the season is announced at this time

Value arena(Realm& realm)
{
    const Value state = realm.sharedRecord("arena");
    if (!state.has("season")) {
        state.set("season", 1);
        state.set("opened", realm.clock.now());
    }
    return state;
}
Value standings(Realm& realm) { return arena(realm).ensureRecord("standings"); }
Value arenaRecord(const Player& player) { return player.buff().ensureRecord("JingJiChang"); }
Value tierRow(Realm& realm, const Value& tier) { return realm.tables("arenaqualify", tier.integer()); }

std::int64_t tierOf(Realm& realm, double stars) { return arena::tierOf(realm.tables("arenarank"), stars); }

// --- seasons: one or two weeks ---

double nextSeasonEnd(Realm& realm, double time)
{
    constexpr int oneWeek = 1;
    return arena::seasonEnd(arena(realm)["opened"].number(), time, realm.tables.rule("pvpseason") == oneWeek);
}

// --- simulated players: each fights once an hour while online ---

// Returns the number of stars that a simulated player reaches in the long run: from 6 for the weakest to about 80 for
// the strongest.
double expectedStars(Realm& realm, std::int64_t userId)
{
    const auto& all = realm.population.all();
    const double strength = realm.population.strengthOf(userId);
    const auto weaker = std::ranges::count_if(all,
        [&](std::int64_t other) { return realm.population.strengthOf(other) < strength; });
    return 6 + 76 * static_cast<double>(weaker) / static_cast<double>(all.size());
}

bool mayFight(Realm& realm, std::int64_t userId)
{
    return realm.population.levelOf(userId)
        >= realm.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::ARENA)["clickLevel"].integer() - 5;
}

Value simulatedStanding(Realm& realm, std::int64_t userId)
{
    const Value saved = standings(realm)[std::to_string(userId)];
    if (saved.isRecord())
        return saved;
    base::Random random;
    random.reseed(static_cast<std::uint64_t>(userId));
    const double stars = std::floor(expectedStars(realm, userId) * random.between(0.6, 1));
    const auto tier = tierOf(realm, stars);
    const Value standing = Value::record({{"exp", stars}, {"stage", tier},
        {"score", tierRow(realm, tier)["resetMmr"].number() + std::floor(random.between(0, 5000))}});
    standings(realm).set(std::to_string(userId), standing);
    return standing;
}

// Reports in the news that a player has become a legend. This happens only once in each season, because players can
// lose this tier and reach it again.
void reportLegend(Realm& realm, std::int64_t userId)
{
    const Value reported = arena(realm).ensureRecord("legends");
    const Player* const player = realm.find(userId);
    if (!player || reported.has(std::to_string(userId)))
        return;
    reported.set(std::to_string(userId), 1);
    sendNewsLine(realm, "arena.legend", Value::record({{"name", player->role()["RoleName"]}}));
}

// Applies the result of a fight to a player's standing. A player who falls below a tier by only one star stays in it
// until the next defeat. `streak` is the number of victories in a row, including this one. Returns whether the player
// has become a legend.
bool applyResult(Realm& realm, const Value& standing, bool won, std::int64_t streak = 0)
{
    const auto oldTier = standing["stage"].integer();
    const int stars = arena::starsForFight(tierRow(realm, standing["stage"]), won, streak);
    standing.add("exp", stars);
    if (stars != 0)
        standing.set("stage", tierOf(realm, standing["exp"].number() + (stars < 0 ? 1 : 0)));
    return oldTier < legendTier && standing["stage"].integer() == legendTier;
}

void simulateFights(Realm& realm, double time)
{
    for (const auto id : realm.population.all()) {
        if (!mayFight(realm, id) || !realm.population.isOnline(id, time))
            continue;
        const Value standing = simulatedStanding(realm, id);
        base::Random random;
        random.reseed(static_cast<std::uint64_t>(id) * 31 + static_cast<std::uint64_t>(time));
        const double chance = std::clamp(0.5 + (expectedStars(realm, id) - standing["exp"].number()) / 60, 0.25, 0.75);
        const bool won = random.between(0, 1) < chance;
        if (applyResult(realm, standing, won) && isRecent(realm, time))
            reportLegend(realm, id);
        standing.set("score",
            std::max(0.0, standing["score"].number() + (won ? 1 : -1) * std::floor(random.between(900, 2300))));
    }
}

// --- ranks: legends first, then all others, both by score ---

// Returns the ids of all players in the arena, the best first.
std::vector<std::int64_t> ranking(Realm& realm)
{
    for (const auto id : realm.population.all())
        if (mayFight(realm, id))
            simulatedStanding(realm, id);
    std::vector<std::pair<std::int64_t, Value>> all;
    for (const auto& [id, standing] : standings(realm).fields())
        all.emplace_back(id.id(), standing);
    std::ranges::stable_sort(all, [](const auto& a, const auto& b) {
        const bool isLegendA = a.second["stage"].integer() == legendTier;
        const bool isLegendB = b.second["stage"].integer() == legendTier;
        if (isLegendA != isLegendB)
            return isLegendA;
        return a.second["score"].number() > b.second["score"].number();
    });
    std::vector<std::int64_t> ids;
    for (const auto& [id, standing] : all)
        ids.push_back(id);
    return ids;
}

// Returns the player's rank in the arena, counted from 1, or 0 if the player is not among the first `maxRank`.
int rankOf(Realm& realm, std::int64_t userId)
{
    const auto ids = ranking(realm);
    const auto at = std::ranges::find(ids, userId) - ids.begin();
    return at < maxRank && at < static_cast<std::ptrdiff_t>(ids.size()) ? static_cast<int>(at) + 1 : 0;
}

Value rankingRows(Realm& realm, std::size_t maxRows)
{
    const Value list = Value::list();
    for (const auto id : ranking(realm))
        if (const Value row = list.size() < maxRows ? arenaRow(realm, id) : Value(); row.isRecord())
            list.push(row);
    return list;
}

// --- opening the arena ---

void loseOpenFight(Player& player);

void openArena(Player& player, const Value&, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ARENA);
    loseOpenFight(player);
    const Value state = arena(player.realm), record = arenaRecord(player);
    reply.set("SaiJiId", state["season"]);
    reply.set("OpenTime", state["opened"]);
    reply.set("LastResult", player.buff()["LastResult"]);
    reply.set("Points", record["Points"]);
    reply.set("LastSelect", record["LastSelect"]);
    reply.set("season", record["season"]);
    reply.set("NewSaiJi", record.has("seasonTold") ? 0 : 1);
    record.remove("seasonTold");
    for (const char* field : {"JieWei", "JieWeiExp", "JiFen"})
        reply.set(field, player.role()[field]);
    if (const int rank = rankOf(player.realm, player.record["UserID"].id()); rank > 0)
        reply.set("PaiMing", rank);
}

// --- opponents ---

// Results that tell the client why a request is refused.
enum { NoFightsLeft = 2, SeasonEnds, WrongOpponent, TooManyHeroes };

// Refuses in the last half hour of a season, in which the arena is closed.
void requireOpenSeason(Player& player)
{
    if (nextSeasonEnd(player.realm, player.clock.now()) - player.clock.now() <= arena::closedSecondsBeforeEnd)
        refuse(SeasonEnds);
}

// Returns the strength of the main role with its strongest heroes. The current line-up is not used, because the player
// can still change it after the opponents have been chosen.
double bestTeamStrength(const Player& player)
{
    constexpr std::size_t maxLineUp = 4;
    std::vector<double> heroes;
    for (const auto& [uid, hero] : player.role()["MercenaryData"].fields())
        heroes.push_back(strengthOf(player, uid));
    std::ranges::sort(heroes, std::greater<>());
    double force = strengthOf(player, "");
    for (std::size_t at = 0; at < std::min(heroes.size(), maxLineUp); ++at)
        force += heroes[at];
    return force;
}

// Chooses five opponents. Leaves out players who were already offered since the last fight, if enough others remain.
// Otherwise a player who has paid for new opponents could get the same ones.
Value drawOpponents(Player& player)
{
    constexpr std::ptrdiff_t opponentCount = 5;
    Realm& realm = player.realm;
    const double targetStrength = bestTeamStrength(player) * arenaRecord(player)["factor"].number(0.8);
    std::vector<std::pair<double, std::int64_t>> others;
    for (const auto id : realm.population.all())
        if (mayFight(realm, id))
            others.emplace_back(realm.population.strengthOf(id), id);
    for (const auto& [key, standing] : standings(realm).fields())
        if (const auto id = key.id(); !Population::isSimulated(id) && id != player.record["UserID"].id())
            if (Player* other = realm.find(id))
                others.emplace_back(strengthOfLineUp(*other, arenaLineUp(*other)), id);
    const Value offered = arenaRecord(player).ensureList("offered"); // opponents that were offered since the last fight
    const auto isNew = [&offered](const auto& opponent) { return offered.indexOf(opponent.second) < 0; };
    if (std::ranges::count_if(others, isNew) >= opponentCount)
        std::erase_if(others, std::not_fn(isNew));
    else
        offered.clear();
    const Value data = Value::list();
    for (const double share : {0.9, 0.95, 1.0, 1.05, 1.1}) { // two opponents are weaker, two are stronger
        if (others.empty())
            break;
        const double strength = targetStrength * share * player.random.between(0.98, 1.02);
        const auto nearest = std::ranges::min_element(others, {},
            [strength](const auto& opponent) { return std::abs(opponent.first - strength); });
        data.push(arenaRow(realm, nearest->second));
        offered.push(nearest->second);
        others.erase(nearest);
    }
    for (std::size_t at = data.size(); at > 1; --at) { // shuffled, so that the order doesn't show the strength
        const auto otherIndex = static_cast<std::size_t>(player.random.integer(0, static_cast<std::int64_t>(at) - 1));
        const Value opponent = data[at - 1], otherOpponent = data[otherIndex];
        data.set(at - 1, otherOpponent);
        data.set(otherIndex, opponent);
    }
    return Value::record({{"data", data}, {"rand", player.random.integer(1, static_cast<std::int64_t>(data.size()))},
        {"hash", std::to_string(player.accounts.nextNumber())}});
}

// Sends the opponents that the player can choose from. They stay the same until the next fight, unless the player pays
// for new ones.
int refresh(Player& player, const Value& request, const Value& reply)
{
    constexpr int unchangedOffer = 5;
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ARENA);
    const bool isPaid = request["money"].integer() == 1, isNew = isPaid || !arenaRecord(player)["offer"].isRecord();
    const double price = player.tables.rule("arenaRefreshCost");
    if (isPaid) {
        requireOpenSeason(player); // the opponents would be replaced before the player can fight them
        player.pay(Diamonds, price);
    }
    if (isNew)
        arenaRecord(player).set("offer", drawOpponents(player));
    for (const auto& [field, value] : arenaRecord(player)["offer"].fields())
        reply.set(field, value);
    reply.set("KeJin", isPaid ? price : 0);
    return isNew ? DONE : unchangedOffer;
}

void chooseOpponent(Player& player, const Value& request, const Value&)
{
    const Value offered = arenaRecord(player)["offer"];
    if (!offered.isRecord() || offered["hash"] != request["hash"]
        || offered["data"][offered["rand"].integer() - 1]["UserID"].id() != request["id"].id())
        refuse();
    arenaRecord(player).set("LastSelect", request["id"].id());
}

// --- a fight ---

void beginArenaFight(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ARENA);
    loseOpenFight(player);
    const Value record = arenaRecord(player);
    requireOpenSeason(player);
    if (record["Points"].number() >= player.tables.rule("JingJiChangZhanDouMaxPoint"))
        refuse(NoFightsLeft);
    const auto opponent = record["LastSelect"].id();
    if (opponent == 0 || request["data"]["playerId"].id() != opponent)
        refuse(WrongOpponent);
    checkLineUp(player, request["PVPEmabattleData"]);
    if (request["PVPEmabattleData"].size() > player.lineUpSize())
        refuse(TooManyHeroes);
    player.role().set("PVPEmabattleData", request["PVPEmabattleData"].clone());
    record.add("Points", 1);
    record.add("ZhanDouCount", 1);
    record.set("LastSelect", "");
    record.remove("offer");
    record.remove("offered");
    reply.set("hash", beginFight(player, "arena", Value::record({{"against", opponent}})));
    record.set("open", reply["hash"]);
    record.set("opponent", opponent);
}

// Returns the change of the score after a fight. Uses the Elo formula of chess, so an unexpected victory brings more.
double scoreChange(double ownScore, double otherScore, bool won)
{
    // If the scores differ by `tenfoldDifference`, the stronger player is expected to win ten times as often as the
    // weaker one.
    constexpr double maxChange = 3200, tenfoldDifference = 40000;
    const double expected = 1 / (1 + std::pow(10, (otherScore - ownScore) / tenfoldDifference));
    return std::round(maxChange * ((won ? 1 : 0) - expected));
}

// Gives diamonds when the player reaches an arena tier, or a rank among the legends (the players of the highest
// tier), for the first time. Also notifies the client.
void giveFirstTimeRewards(Player& player, std::int64_t tier, int rank)
{
    enum { TierReward, RankReward };
    double forTier = 0, forRank = 0;
    for (auto reached = player.buff()["MaxJieWei"].integer() + 1; reached <= tier; ++reached)
        forTier += tierRow(player.realm, reached)["arriveReward"].number();
    player.buff().set("MaxJieWei", std::max(player.buff()["MaxJieWei"].integer(), tier));
    player.buff().ensureRecord("BaoXian").set("LastJieWei", player.buff()["MaxJieWei"]);
    const auto rewardFor = [&](std::int64_t reachedRank) {
        double diamonds = 0;
        for (const Value& row : player.tables("legend").items())
            if (reachedRank > 0 && row["num"].integer() >= reachedRank
                && (diamonds == 0 || row["arriveReward"].number() > diamonds))
                diamonds = row["arriveReward"].number();
        return diamonds;
    };
    if (tier == legendTier && rank > 0)
        if (const auto earlierBest = arenaRecord(player)["bestRank"].integer();
            earlierBest == 0 || rank < earlierBest) {
            forRank = std::max(0.0, rewardFor(rank) - rewardFor(earlierBest));
            arenaRecord(player).set("bestRank", rank);
        }
    for (const auto& [kind, diamonds] : {std::pair{TierReward, forTier}, {RankReward, forRank}})
        if (diamonds > 0) {
            player.give(Diamonds, diamonds);
            player.push(CLI_JJC_JIANGLI, Value::record({{"type", static_cast<int>(kind)}, {"num", diamonds}}));
        }
}

// Gives a random chest that fits the player's level, and returns it in a list. After a defeat, only some chests can be
// drawn.
Value giveChest(Player& player, bool won)
{
    constexpr int lostFightGroup = 3;
    std::vector<Value> candidates;
    for (const Value& row : player.tables("arenachest").items())
        if (row["lowestLvl"].integer() <= player.level() && row["highestLvl"].integer() >= player.level()
            && (won || row[base::format("group%d", lostFightGroup)].integer() == 1))
            candidates.push_back(row);
    const Value row = drawRow(player.random, candidates, "weight"), list = Value::list();
    if (row.isRecord())
        list.push(Value::record({{"id", row["propID"]}, {"count", row["num"]}}));
    player.give(list);
    return list;
}

void settleFight(Player& player, std::int64_t opponent, bool won, const Value& reply)
{
    Realm& realm = player.realm;
    const auto userId = player.record["UserID"].id();
    const Value record = arenaRecord(player), role = player.role(), row = tierRow(realm, role["JieWei"]);
    record.remove("open");
    record.set("LianSheng", won ? record["LianSheng"].integer() + 1 : 0);
    if (won)
        record.set("LeiSheng", record["LeiSheng"].integer() % 3 + 1);
    const Value standing = Value::record({{"exp", role["JieWeiExp"]}, {"stage", role["JieWei"]}});
    if (applyResult(realm, standing, won, record["LianSheng"].integer()))
        reportLegend(realm, userId);
    const double oldScore = role["JiFen"].number(), opponentScore = arenaStanding(realm, opponent)["JiFen"].number();
    standing.set("score", std::max(0.0, oldScore + scoreChange(oldScore, opponentScore, won)));
    standings(realm).set(std::to_string(userId), standing);
    role.set("JieWei", standing["stage"]);
    role.set("JieWeiExp", standing["exp"]);
    role.set("JiFen", standing["score"]);
    record.set("LastLost", won ? 0 : 1);
    record.set("ZhanDouLastTime", player.clock.now());
    record.set("season", arena(realm)["season"]);
    // Makes the next opponents stronger after a victory and weaker after a defeat, so that players win about half of
    // their fights. Opponents of equal strength are not enough for this, because some players fight better than others.
    record.set("factor", std::clamp(record["factor"].number(0.8) * (won ? 1.03 : 0.97), 0.6, 1.3));
    const int rank = rankOf(realm, userId);
    if (won) {
        giveFirstTimeRewards(player, role["JieWei"].integer(), rank);
        constexpr int winsForReward = 3;
        if (record["LeiSheng"].integer() == winsForReward)
            player.giveSet(row["totalReward"]);
    }
    reply.set("baoXiang", giveChest(player, won));
    reply.set("PaiMing", rank > 0 ? Value(rank) : Value());
    for (const char* field : {"JieWei", "JiFen"})
        reply.set(field, role[field]);
    for (const char* field : {"LianSheng", "LeiSheng", "ZhanDouLastTime"})
        reply.set(field, record[field]);
    player.reportDeed(Deed::ChallengeArena);
}

void endArenaFight(Player& player, const Value& request, const Value& reply)
{
    const Value fight = endFight(player, "arena", request["hash"]);
    settleFight(player, fight["against"].id(), request["win"].integer() == 1, reply);
}

// Counts a fight as lost if the player has closed the game in the middle of it.
void loseOpenFight(Player& player)
{
    const Value record = arenaRecord(player);
    if (const Value token = record["open"]; !token.missing()) {
        Value opponent = record["opponent"]; // missing if an earlier version of the server began the fight
        try {
            opponent = endFight(player, "arena", token)["against"];
        } catch (const Refusal&) { // the player has begun another fight meanwhile
        }
        settleFight(player, opponent.id(), false, Value::record());
    }
}

// Sells more fights to a player who has used up today's fights. Refuses all other players, because they would pay for
// nothing. They can send this request if they opened the box for the purchase before midnight, when all fights are
// restored.
void buyFights(Player& player, const Value&, const Value& reply)
{
    const Value record = arenaRecord(player);
    if (record["Points"].number() < player.tables.rule("JingJiChangZhanDouMaxPoint"))
        refuse();
    const double price = prices::nextPrice(player.tables("pvprefresh"), record["BuyPoints"].number());
    player.useUp("DataBuff.JingJiChang.BuyPoints", player.vip("BuydailypvpNumber"));
    player.pay(Diamonds, price);
    record.set("Points", std::max(0.0, record["Points"].number() - player.tables.rule("pvpbuycount")));
    reply.set("KeJin", price);
    for (const char* field : {"BuyPoints", "Points"})
        reply.set(field, record[field]);
}

// --- daily rewards and the end of a season ---

// Calls `function` for each real player who has fought in the current season. `rank` is 0 for players who are not among
// the first `maxRank`.
void forEachFighter(Realm& realm, const std::function<void(Player&, const Value& row, int rank)>& function)
{
    const auto ids = ranking(realm);
    const Value season = arena(realm)["season"];
    for (std::size_t at = 0; at < ids.size(); ++at)
        if (!Population::isSimulated(ids[at]))
            if (Player* player = realm.find(ids[at]); player && arenaRecord(*player)["season"] == season)
                function(*player, tierRow(realm, player->role()["JieWei"]),
                    at < maxRank ? static_cast<int>(at) + 1 : 0);
}

// Returns the id of a player's reward in `propsSet`. Players of the highest tier (the legends) are rewarded for their
// rank: the ids are in the column `legendColumn` of the table `legend`, where the row "0" belongs to rank 1. All others
// are rewarded for their tier: `row` is the row of the tier, and has the id in its column `tierColumn`.
Value rewardSetFor(Realm& realm, const Value& row, int rank, const char* tierColumn, const char* legendColumn)
{
    if (row["ID"].integer() != legendTier)
        return row[tierColumn];
    return realm.tables("legend", rank > 0 ? rank - 1 : maxRank)[legendColumn]; // the last row is for lower ranks
}

void sendDailyRewards(Realm& realm, double time)
{
    forEachFighter(realm, [&](Player& player, const Value& row, int rank) {
        sendEventLetter(player, "arenaDay", Value::record({{"weekday", TimeUtil::dateOf(time).wday}}),
            realm.tables("propsSet", rewardSetFor(realm, row, rank, "dailyReward", "dailyReward"))["props"]);
    });
}

void announceSeasonEnd(Realm& realm, double time)
{
    if (!isRecent(realm, time) || nextSeasonEnd(realm, time) - time > TimeUtil::day)
        return;
    sendNewsLine(realm, "season.ends", {});
    commentInWorld(realm, "season.ends");
}

void announceNewSeason(Realm& realm, const Value& bestPlayer)
{
    sendNewsLine(realm, "season.first", Value::record({{"name", bestPlayer}}));
    sendNewsLine(realm, "season.new", {});
    commentInWorld(realm, "season.new");
}

void endSeason(Realm& realm, double time)
{
    if (nextSeasonEnd(realm, time - 1) > time)
        return; // the season lasts two weeks, and only its first week has ended
    // Fights that players have broken off are lost now. Otherwise, they would count as defeats in the new season.
    realm.forEachRealPlayer(loseOpenFight);
    const Value state = arena(realm);
    const Value history = state.ensureRecord("history");
    const Value best = rankingRows(realm, savedRanks);
    history.set(state["season"].toText(), best);
    history.remove(std::to_string(state["season"].integer() - savedSeasons));
    // The new standings are stored after the loop, because all rewards depend on the old ranks.
    std::vector<std::pair<Value, Value>> newStandings;
    forEachFighter(realm, [&](Player& player, const Value& row, int rank) {
        sendEventLetter(player, "season", Value::record({{"tier", legendTier - row["ID"].integer()}, {"rank", rank}}),
            realm.tables("propsSet", rewardSetFor(realm, row, rank, "sessionReward", "reward"))["props"]);
        const Value role = player.role(), record = arenaRecord(player);
        player.buff().set("LastResult",
            Value::record({{"JieWei", role["JieWei"]}, {"JieWeiExp", role["JieWeiExp"]}, {"JiFen", role["JiFen"]},
                {"PaiMing", rank}}));
        role.set("JieWeiExp", row["resetExp"]);
        role.set("JieWei", tierOf(realm, row["resetExp"].number()));
        role.set("JiFen", row["resetMmr"]);
        for (const char* field : {"LastLost", "LianSheng", "seasonTold"})
            record.set(field, 0);
        newStandings.emplace_back(player.record["UserID"],
            Value::record({{"exp", role["JieWeiExp"]}, {"stage", role["JieWei"]}, {"score", role["JiFen"]}}));
    });
    for (const auto id : realm.population.all())
        if (const Value standing = standings(realm)[std::to_string(id)]; standing.isRecord()) {
            const Value row = tierRow(realm, standing["stage"]);
            newStandings.emplace_back(id,
                Value::record({{"exp", row["resetExp"]}, {"stage", tierOf(realm, row["resetExp"].number())},
                    {"score", row["resetMmr"]}}));
        }
    for (const auto& [id, standing] : newStandings)
        standings(realm).set(id.toText(), standing);
    // Removes the drawn opponents of all players, and not only of those who have fought in this season. Otherwise, a
    // player who returns after a long time would have to fight an opponent who has become much stronger since the draw.
    realm.forEachRealPlayer([](Player& player) {
        arenaRecord(player).set("LastSelect", "");
        arenaRecord(player).remove("offer");
    });
    state.add("season", 1);
    state.set("opened", time);
    state.remove("legends");
    if (isRecent(realm, time))
        announceNewSeason(realm, best[0]["RoleData"]["RoleName"]);
}

} // namespace

Value arenaStanding(Realm& realm, std::int64_t userId)
{
    const Value standing = Population::isSimulated(userId) && mayFight(realm, userId)
        ? simulatedStanding(realm, userId)
        : standings(realm)[std::to_string(userId)];
    const Value result = Value::record({{"JieWei", standing["stage"].integer()},
        {"JieWeiExp", standing["exp"].integer()}, {"JiFen", standing["score"].number()}});
    if (const int rank = standing.isRecord() ? rankOf(realm, userId) : 0; rank > 0)
        result.set("PaiMing", rank);
    return result;
}

Value arenaRow(Realm& realm, std::int64_t userId)
{
    const Player* other = realm.find(userId);
    if (!other)
        return {};
    const Value role = other->role(), standing = standings(realm)[std::to_string(userId)];
    const double strength = Population::isSimulated(userId) ? realm.population.strengthOf(userId)
                                                            : strengthOfLineUp(*other, arenaLineUp(*other));
    const Value roleData = Value::record({{"JieWei", standing["stage"].integer()},
        {"JieWeiExp", standing["exp"].integer()}, {"JiFen", standing["score"].number()}, {"ZhanDouLi", strength}});
    for (const char* field : {"RoleName", "RoleType", "Lev", "QualityLv"})
        roleData.set(field, role[field]);
    roleData.set("HuanHua", Value::record({{"Select", role["HuanHua"]["Select"]}}));
    return Value::record({{"UserID", userId}, {"VipLev", other->buff()["Vip"]["Lev"]}, {"RoleData", roleData}});
}

const Feature arenaFights([] {
    onCommand(CLI_JINGJICHANG_OPEN, openArena);
    onCommand(CLI_JINGJICHANG_SHUAXIN, refresh);
    onCommand(CLI_JINGJICHANG_PIPEI, chooseOpponent);
    onCommand(CLI_JINGJICHANG_START, beginArenaFight);
    onCommand(CLI_JINGJICHANG_END, endArenaFight);
    onCommand(CLI_JINGJICHANG_BUY_POINT, buyFights);
    onCommand(CLI_JINGJICHANG_PAIHANG, [](Player& player, const Value&, const Value& reply) {
        reply.set("data", rankingRows(player.realm, maxRank));
    });
    onCommand(CLI_LOAD_SAIJI_HISTORY, [](Player& player, const Value& request, const Value& reply) {
        const Value rows = arena(player.realm)["history"][request["SaiJiId"].toText()];
        reply.set("data", rows.isList() ? rows : Value::list());
    });
    resetDaily("DataBuff.JingJiChang.Points", 0);
    resetDaily("DataBuff.JingJiChang.BuyPoints", 0);
    // Events at the same time happen in the order of their names, so the daily rewards come before the season's end.
    atHour("arena.1 day", dailyRewardHour, 7, sendDailyRewards);
    atHour("arena.2 season", seasonEndHour, 1, endSeason);
    atHour("arena.last call", lastCallHour, 1, announceSeasonEnd);
    for (int hour = 0; hour < 24; ++hour)
        atHour(base::format("arena.people %02d", hour), {.hour = hour, .minute = 30}, 1, simulateFights);
    addRoleMigration(4, [](Player& player) {
        if (arenaRecord(player)["LastSelect"].id() == 0)
            arenaRecord(player).set("LastSelect", "");
    });
});

} // namespace server

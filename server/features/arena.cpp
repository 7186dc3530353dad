#include "server/features/arena.h"

#include "server/commands.h"
#include "server/features/mail.h"
#include "server/features/players.h"
#include "server/fights.h"
#include "server/strength.h"

#include "rules/arena.h"
#include "rules/commands.h"
#include "rules/prices.h"
#include "rules/systems.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// The arena. Players win or lose stars when they attack other players; the attacked player loses nothing. A season ends
// on a Sunday evening. The standings of all players, {exp: stars, score, stage}, are in one shared record, so that
// rankings don't have to load every role.

namespace server {

namespace {

using arena::legendStage;
constexpr int rowsShown = 100, savedRows = 20, savedSeasons = 4;
constexpr HourOfWeek dailyRewardHour{.hour = 21}, seasonEndHour{.hour = 21, .weekday = 7};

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
Value stageRow(Realm& realm, const Value& stage) { return realm.tables("arenaqualify", stage.integer()); }

std::int64_t stageOf(Realm& realm, double stars) { return arena::stageOf(realm.tables("arenarank"), stars); }

// --- seasons: one or two weeks ---

double nextEnd(Realm& realm, double time)
{
    constexpr int weekly = 1;
    return arena::seasonEnd(arena(realm)["opened"].number(), time, realm.tables.rule("pvpseason") == weekly);
}

// --- simulated players: each fights once an hour while online ---

// Returns how many stars a simulated player reaches in the long run: from 6 for the weakest to about 80 for the
// strongest.
double expectedStars(Realm& realm, std::int64_t userId)
{
    const auto& all = realm.population.all();
    const double own = realm.population.strengthOf(userId);
    const auto weaker = std::ranges::count_if(all, [&](std::int64_t one) { return realm.population.strengthOf(one) < own; });
    return 6 + 76 * static_cast<double>(weaker) / static_cast<double>(all.size());
}

bool mayFight(Realm& realm, std::int64_t userId) { return realm.population.levelOf(userId) >= realm.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::ARENA)["clickLevel"].integer() - 5; }

Value simulatedStanding(Realm& realm, std::int64_t userId)
{
    const Value known = standings(realm)[std::to_string(userId)];
    if (known.isRecord())
        return known;
    base::Random dice;
    dice.reseed(static_cast<std::uint64_t>(userId));
    const double stars = std::floor(expectedStars(realm, userId) * dice.between(0.6, 1));
    const auto stage = stageOf(realm, stars);
    const Value made = Value::record({{"exp", stars}, {"stage", stage}, {"score", stageRow(realm, stage)["resetMmr"].number() + std::floor(dice.between(0, 5000))}});
    standings(realm).set(std::to_string(userId), made);
    return made;
}

// Applies the result of a fight to a player's standing. A player who falls below a stage by only one star keeps the
// stage until the next defeat. `streak` is the number of victories in a row, including this one.
void applyResult(Realm& realm, const Value& standing, bool won, std::int64_t streak = 0)
{
    const int stars = arena::starsForFight(stageRow(realm, standing["stage"]), won, streak);
    standing.add("exp", stars);
    if (stars != 0)
        standing.set("stage", stageOf(realm, standing["exp"].number() + (stars < 0 ? 1 : 0)));
}

void simulateFights(Realm& realm, double)
{
    for (const auto id : realm.population.all()) {
        if (!mayFight(realm, id) || !realm.population.isOnline(id))
            continue;
        const Value standing = simulatedStanding(realm, id);
        base::Random dice;
        dice.reseed(static_cast<std::uint64_t>(id) * 31 + static_cast<std::uint64_t>(realm.clock.now()));
        const double chance = std::clamp(0.5 + (expectedStars(realm, id) - standing["exp"].number()) / 60, 0.25, 0.75);
        const bool won = dice.between(0, 1) < chance;
        applyResult(realm, standing, won);
        standing.set("score", std::max(0.0, standing["score"].number() + (won ? 1 : -1) * std::floor(dice.between(900, 2300))));
    }
}

// --- ranks: legends first, then all others, both by score ---

std::vector<std::int64_t> ranking(Realm& realm)
{
    for (const auto id : realm.population.all())
        if (mayFight(realm, id))
            simulatedStanding(realm, id);
    std::vector<std::pair<std::int64_t, Value>> all;
    for (const auto& [id, standing] : standings(realm).fields())
        all.emplace_back(id.id(), standing);
    std::ranges::stable_sort(all, [](const auto& a, const auto& b) {
        const bool first = a.second["stage"].integer() == legendStage, second = b.second["stage"].integer() == legendStage;
        if (first != second)
            return first;
        return a.second["score"].number() > b.second["score"].number();
    });
    std::vector<std::int64_t> ids;
    for (const auto& [id, standing] : all)
        ids.push_back(id);
    return ids;
}

// Returns the rank, counted from 1, or 0 if the player is not among the first `rowsShown`.
int rankOf(Realm& realm, std::int64_t userId)
{
    const auto ids = ranking(realm);
    const auto at = std::ranges::find(ids, userId) - ids.begin();
    return at < rowsShown && at < static_cast<std::ptrdiff_t>(ids.size()) ? static_cast<int>(at) + 1 : 0;
}

Value rankingRows(Realm& realm, std::size_t most)
{
    const Value list = Value::list();
    for (const auto id : ranking(realm))
        if (const Value row = list.size() < most ? arenaRow(realm, id) : Value(); row.isRecord())
            list.push(row);
    return list;
}

// --- opening the arena ---

void loseOpenFight(Player& player);

void open(Player& player, const Value&, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ARENA);
    loseOpenFight(player);
    const Value state = arena(player.realm), own = arenaRecord(player);
    reply.set("SaiJiId", state["season"]);
    reply.set("OpenTime", state["opened"]);
    reply.set("LastResult", player.buff()["LastResult"]);
    reply.set("Points", own["Points"]);
    reply.set("LastSelect", own["LastSelect"]);
    reply.set("NewSaiJi", own.has("seasonTold") ? 0 : 1);
    own.remove("seasonTold");
    for (const char* field : {"JieWei", "JieWeiExp", "JiFen"})
        reply.set(field, player.role()[field]);
    if (const int rank = rankOf(player.realm, player.record["UserID"].id()); rank > 0)
        reply.set("PaiMing", rank);
}

// --- opponents ---

// Returns the strength of the main role with its strongest heroes. The current line-up is not used, because the player
// can still change it after the opponents have been drawn.
double bestTeamStrength(const Player& player)
{
    constexpr std::size_t heroesInAFight = 4;
    std::vector<double> heroes;
    for (const auto& [uid, hero] : player.role()["MercenaryData"].fields())
        heroes.push_back(strengthOf(player, uid));
    std::ranges::sort(heroes, std::greater<>());
    double force = strengthOf(player, "");
    for (std::size_t at = 0; at < std::min(heroes.size(), heroesInAFight); ++at)
        force += heroes[at];
    return force;
}

// Draws five opponents. Leaves out players who were already offered since the last fight, if enough others remain.
// Otherwise a player who has paid for new opponents could get the same ones.
Value drawOpponents(Player& player)
{
    constexpr std::ptrdiff_t drawn = 5;
    Realm& realm = player.realm;
    const double wanted = bestTeamStrength(player) * arenaRecord(player)["factor"].number(0.8);
    std::vector<std::pair<double, std::int64_t>> others;
    for (const auto id : realm.population.all())
        if (mayFight(realm, id))
            others.emplace_back(realm.population.strengthOf(id), id);
    for (const auto& [key, standing] : standings(realm).fields())
        if (const auto id = key.id(); !Population::isSimulated(id) && id != player.record["UserID"].id())
            if (Player* other = realm.find(id))
                others.emplace_back(strengthOfLineUp(*other, arenaLineUp(*other)), id);
    const Value offered = arenaRecord(player).ensureList("offered"); // opponents that were offered since the last fight
    const auto isNew = [&offered](const auto& one) { return offered.indexOf(one.second) < 0; };
    if (std::ranges::count_if(others, isNew) >= drawn)
        std::erase_if(others, std::not_fn(isNew));
    else
        offered.clear();
    const Value data = Value::list();
    for (const double share : {0.9, 0.95, 1.0, 1.05, 1.1}) { // two opponents are weaker, two are stronger
        if (others.empty())
            break;
        const double near = wanted * share * player.random.between(0.98, 1.02);
        const auto best = std::ranges::min_element(others, {}, [near](const auto& one) { return std::abs(one.first - near); });
        data.push(arenaRow(realm, best->second));
        offered.push(best->second);
        others.erase(best);
    }
    for (std::size_t at = data.size(); at > 1; --at) { // shuffled, so that the order doesn't show the strength
        const auto with = static_cast<std::size_t>(player.random.integer(0, static_cast<std::int64_t>(at) - 1));
        const Value one = data[at - 1], other = data[with];
        data.set(at - 1, other);
        data.set(with, one);
    }
    return Value::record({{"data", data}, {"rand", player.random.integer(1, static_cast<std::int64_t>(data.size()))}, {"hash", std::to_string(player.accounts.nextNumber())}});
}

// Sends the opponents that the player can choose from. They stay the same until the next fight, unless the player pays
// for new ones.
int refresh(Player& player, const Value& request, const Value& reply)
{
    constexpr int asBefore = 5;
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ARENA);
    const bool paid = request["money"].integer() == 1, fresh = paid || !arenaRecord(player)["offer"].isRecord();
    const double price = player.tables.rule("arenaRefreshCost");
    if (paid)
        player.pay(Diamonds, price);
    if (fresh)
        arenaRecord(player).set("offer", drawOpponents(player));
    for (const auto& [field, value] : arenaRecord(player)["offer"].fields())
        reply.set(field, value);
    reply.set("KeJin", paid ? price : 0);
    return fresh ? DONE : asBefore;
}

void chooseOpponent(Player& player, const Value& request, const Value&)
{
    const Value offered = arenaRecord(player)["offer"];
    if (!offered.isRecord() || offered["hash"] != request["hash"] || offered["data"][offered["rand"].integer() - 1]["UserID"].id() != request["id"].id())
        refuse();
    arenaRecord(player).set("LastSelect", request["id"].id());
}

// --- a fight ---

void begin(Player& player, const Value& request, const Value& reply)
{
    enum { UsedUp = 2, Settling, NotBound, NoPlace };
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ARENA);
    loseOpenFight(player);
    const Value own = arenaRecord(player);
    if (nextEnd(player.realm, player.clock.now()) - player.clock.now() <= arena::closedSecondsBeforeEnd)
        refuse(Settling);
    if (own["Points"].number() >= player.tables.rule("JingJiChangZhanDouMaxPoint"))
        refuse(UsedUp);
    const auto opponent = own["LastSelect"].id();
    if (opponent == 0 || request["data"]["playerId"].id() != opponent)
        refuse(NotBound);
    checkLineUp(player, request["PVPEmabattleData"]);
    std::size_t places = 0;
    while (places < 4 && player.level() >= player.tables.rule(base::format("heroPos%d", places + 1)))
        ++places;
    if (request["PVPEmabattleData"].size() > places)
        refuse(NoPlace);
    player.role().set("PVPEmabattleData", request["PVPEmabattleData"].clone());
    own.add("Points", 1);
    own.add("ZhanDouCount", 1);
    own.set("LastSelect", "");
    own.remove("offer");
    own.remove("offered");
    reply.set("hash", beginFight(player, "arena", Value::record({{"against", opponent}})));
    own.set("open", reply["hash"]);
}

// Returns the change of the score after a fight, by the Elo formula of chess: an unexpected victory brings more.
double scoreChange(double own, double other, bool won)
{
    constexpr double most = 3200, tenfold = 40000;
    const double expected = 1 / (1 + std::pow(10, (other - own) / tenfold));
    return std::round(most * ((won ? 1 : 0) - expected));
}

// Gives diamonds when the player reaches a stage, or a rank among the legends, for the first time. Notifies the client
// of this before it receives the reply.
void giveFirstTimeRewards(Player& player, std::int64_t stage, int rank)
{
    enum { ForStage, ForRank };
    double forStage = 0, forRank = 0;
    for (auto reached = player.buff()["MaxJieWei"].integer() + 1; reached <= stage; ++reached)
        forStage += stageRow(player.realm, reached)["arriveReward"].number();
    player.buff().set("MaxJieWei", std::max(player.buff()["MaxJieWei"].integer(), stage));
    player.buff().ensureRecord("BaoXian").set("LastJieWei", player.buff()["MaxJieWei"]);
    const auto worth = [&](std::int64_t place) {
        double diamonds = 0;
        for (const Value& row : player.tables("legend").items())
            if (place > 0 && row["num"].integer() >= place && (diamonds == 0 || row["arriveReward"].number() > diamonds))
                diamonds = row["arriveReward"].number();
        return diamonds;
    };
    if (stage == legendStage && rank > 0)
        if (const auto best = arenaRecord(player)["bestRank"].integer(); best == 0 || rank < best) {
            forRank = std::max(0.0, worth(rank) - worth(best));
            arenaRecord(player).set("bestRank", rank);
        }
    for (const auto& [kind, diamonds] : {std::pair{ForStage, forStage}, {ForRank, forRank}})
        if (diamonds > 0) {
            player.give(Diamonds, diamonds);
            player.push(CLI_JJC_JIANGLI, Value::record({{"type", static_cast<int>(kind)}, {"num", diamonds}}));
        }
}

Value giveChest(Player& player, bool won)
{
    constexpr int consolation = 3;
    std::vector<Value> fit;
    for (const Value& row : player.tables("arenachest").items())
        if (row["lowestLvl"].integer() <= player.level() && row["highestLvl"].integer() >= player.level()
            && (won || row[base::format("group%d", consolation)].integer() == 1))
            fit.push_back(row);
    const Value row = drawRow(player.random, fit, "weight"), list = Value::list();
    if (row.isRecord())
        list.push(Value::record({{"id", row["propID"]}, {"count", row["num"]}}));
    player.give(list);
    return list;
}

void settleFight(Player& player, std::int64_t opponent, bool won, const Value& reply)
{
    Realm& realm = player.realm;
    const auto userId = player.record["UserID"].id();
    const Value own = arenaRecord(player), role = player.role(), row = stageRow(realm, role["JieWei"]);
    own.remove("open");
    own.set("LianSheng", won ? own["LianSheng"].integer() + 1 : 0);
    if (won)
        own.set("LeiSheng", own["LeiSheng"].integer() % 3 + 1);
    const Value standing = Value::record({{"exp", role["JieWeiExp"]}, {"stage", role["JieWei"]}});
    applyResult(realm, standing, won, own["LianSheng"].integer());
    standing.set("score", std::max(0.0, role["JiFen"].number() + scoreChange(role["JiFen"].number(), arenaStanding(realm, opponent)["JiFen"].number(), won)));
    standings(realm).set(std::to_string(userId), standing);
    role.set("JieWei", standing["stage"]);
    role.set("JieWeiExp", standing["exp"]);
    role.set("JiFen", standing["score"]);
    own.set("LastLost", won ? 0 : 1);
    own.set("ZhanDouLastTime", player.clock.now());
    own.set("season", arena(realm)["season"]);
    // Makes the next opponents stronger after a victory and weaker after a defeat, because opponents of equal strength
    // alone don't make fights even.
    own.set("factor", std::clamp(own["factor"].number(0.8) * (won ? 1.03 : 0.97), 0.6, 1.3));
    const int rank = rankOf(realm, userId);
    if (won) {
        giveFirstTimeRewards(player, role["JieWei"].integer(), rank);
        constexpr int forThreeWins = 3;
        if (own["LeiSheng"].integer() == forThreeWins)
            player.giveSet(row["totalReward"]);
    }
    reply.set("baoXiang", giveChest(player, won));
    reply.set("PaiMing", rank > 0 ? Value(rank) : Value());
    for (const char* field : {"JieWei", "JiFen"})
        reply.set(field, role[field]);
    for (const char* field : {"LianSheng", "LeiSheng", "ZhanDouLastTime"})
        reply.set(field, own[field]);
    player.reportDeed(Deed::ChallengeArena);
}

void end(Player& player, const Value& request, const Value& reply)
{
    const Value fight = endFight(player, "arena", request["hash"]);
    settleFight(player, fight["against"].id(), request["win"].integer() == 1, reply);
}

// Counts a fight as lost if the player has closed the game in the middle of it.
void loseOpenFight(Player& player)
{
    if (const Value token = arenaRecord(player)["open"]; !token.missing()) {
        arenaRecord(player).remove("open");
        Value fight;
        try {
            fight = endFight(player, "arena", token);
        } catch (const Refusal&) { // the player has begun another fight meanwhile
            fight = Value::record();
        }
        settleFight(player, fight["against"].id(), false, Value::record());
    }
}

void buyFights(Player& player, const Value&, const Value& reply)
{
    const Value own = arenaRecord(player);
    const double price = prices::nextPrice(player.tables("pvprefresh"), own["BuyPoints"].number());
    player.useUp("DataBuff.JingJiChang.BuyPoints", player.vip("BuydailypvpNumber"));
    player.pay(Diamonds, price);
    own.set("Points", std::max(0.0, own["Points"].number() - player.tables.rule("pvpbuycount")));
    reply.set("KeJin", price);
    for (const char* field : {"BuyPoints", "Points"})
        reply.set(field, own[field]);
}

// --- daily rewards and the end of a season ---

// Calls `function` for each real player who has fought in the current season. `rank` is 0 for players who are not among
// the first `rowsShown`.
void eachFighter(Realm& realm, const std::function<void(Player&, const Value& row, int rank)>& function)
{
    const auto ids = ranking(realm);
    const Value season = arena(realm)["season"];
    for (std::size_t at = 0; at < ids.size(); ++at)
        if (!Population::isSimulated(ids[at]))
            if (Player* player = realm.find(ids[at]); player && arenaRecord(*player)["season"] == season)
                function(*player, stageRow(realm, player->role()["JieWei"]), at < rowsShown ? static_cast<int>(at) + 1 : 0);
}

// Returns the id of a player's reward in `propsSet`. For legends, the reward depends on the rank, and for all other
// players on the stage.
Value rewardSetFor(Realm& realm, const Value& row, int rank, const char* ofStage, const char* ofLegend)
{
    if (row["ID"].integer() != legendStage)
        return row[ofStage];
    Value best;
    for (const Value& place : realm.tables("legend").items())
        if (best.missing() || (rank > 0 && place["num"].integer() >= rank && place["num"].integer() < best["num"].integer()) || (rank == 0 && place["num"].integer() > best["num"].integer()))
            best = place;
    return best[ofLegend];
}

void sendDailyRewards(Realm& realm, double time)
{
    eachFighter(realm, [&](Player& player, const Value& row, int rank) {
        sendEventLetter(player, "arenaDay", Value::record({{"weekday", TimeUtil::dateOf(time).wday}}),
            realm.tables("propsSet", rewardSetFor(realm, row, rank, "dailyReward", "dailyReward"))["props"]);
    });
}

void endSeason(Realm& realm, double time)
{
    if (nextEnd(realm, time - 1) > time)
        return; // this is a season of two weeks, and its first week has ended
    const Value state = arena(realm);
    const Value history = state.ensureRecord("history");
    history.set(state["season"].toText(), rankingRows(realm, savedRows));
    history.remove(std::to_string(state["season"].integer() - savedSeasons));
    std::vector<std::pair<Value, Value>> fresh; // applied after the loop, because all rewards depend on the old ranks
    eachFighter(realm, [&](Player& player, const Value& row, int rank) {
        sendEventLetter(player, "season", Value::record({{"tier", legendStage - row["ID"].integer()}, {"rank", rank}}),
            realm.tables("propsSet", rewardSetFor(realm, row, rank, "sessionReward", "reward"))["props"]);
        const Value role = player.role(), own = arenaRecord(player);
        player.buff().set("LastResult", Value::record({{"JieWei", role["JieWei"]}, {"JieWeiExp", role["JieWeiExp"]}, {"JiFen", role["JiFen"]}, {"PaiMing", rank}}));
        role.set("JieWeiExp", row["resetExp"]);
        role.set("JieWei", stageOf(realm, row["resetExp"].number()));
        role.set("JiFen", row["resetMmr"]);
        for (const char* field : {"LastLost", "LianSheng", "seasonTold"})
            own.set(field, 0);
        own.set("LastSelect", "");
        own.remove("offer");
        fresh.emplace_back(player.record["UserID"], Value::record({{"exp", role["JieWeiExp"]}, {"stage", role["JieWei"]}, {"score", role["JiFen"]}}));
    });
    for (const auto id : realm.population.all())
        if (const Value standing = standings(realm)[std::to_string(id)]; standing.isRecord()) {
            const Value row = stageRow(realm, standing["stage"]);
            fresh.emplace_back(id, Value::record({{"exp", row["resetExp"]}, {"stage", stageOf(realm, row["resetExp"].number())}, {"score", row["resetMmr"]}}));
        }
    for (const auto& [id, standing] : fresh)
        standings(realm).set(id.toText(), standing);
    state.add("season", 1);
    state.set("opened", time);
}

} // namespace

Value arenaStanding(Realm& realm, std::int64_t userId)
{
    const Value standing = Population::isSimulated(userId) && mayFight(realm, userId) ? simulatedStanding(realm, userId) : standings(realm)[std::to_string(userId)];
    const Value told = Value::record({{"JieWei", standing["stage"].integer()}, {"JieWeiExp", standing["exp"].integer()}, {"JiFen", standing["score"].number()}});
    if (const int rank = standing.isRecord() ? rankOf(realm, userId) : 0; rank > 0)
        told.set("PaiMing", rank);
    return told;
}

Value arenaRow(Realm& realm, std::int64_t userId)
{
    const Player* other = realm.find(userId);
    if (!other)
        return {};
    const Value role = other->role(), standing = standings(realm)[std::to_string(userId)], shown = Value::record({{"JieWei", standing["stage"].integer()}, {"JieWeiExp", standing["exp"].integer()},
        {"JiFen", standing["score"].number()}, {"ZhanDouLi", Population::isSimulated(userId) ? realm.population.strengthOf(userId) : strengthOfLineUp(*other, arenaLineUp(*other))}});
    for (const char* field : {"RoleName", "RoleType", "Lev", "QualityLv"})
        shown.set(field, role[field]);
    shown.set("HuanHua", Value::record({{"Select", role["HuanHua"]["Select"]}}));
    return Value::record({{"UserID", userId}, {"VipLev", other->buff()["Vip"]["Lev"]}, {"RoleData", shown}});
}

const Feature arenaFights([] {
    onCommand(CLI_JINGJICHANG_OPEN, open);
    onCommand(CLI_JINGJICHANG_SHUAXIN, refresh);
    onCommand(CLI_JINGJICHANG_PIPEI, chooseOpponent);
    onCommand(CLI_JINGJICHANG_START, begin);
    onCommand(CLI_JINGJICHANG_END, end);
    onCommand(CLI_JINGJICHANG_BUY_POINT, buyFights);
    onCommand(CLI_JINGJICHANG_PAIHANG, [](Player& player, const Value&, const Value& reply) { reply.set("data", rankingRows(player.realm, rowsShown)); });
    onCommand(CLI_LOAD_SAIJI_HISTORY, [](Player& player, const Value& request, const Value& reply) {
        const Value kept = arena(player.realm)["history"][request["SaiJiId"].toText()];
        reply.set("data", kept.isList() ? kept : Value::list());
    });
    resetDaily("DataBuff.JingJiChang.Points", 0);
    resetDaily("DataBuff.JingJiChang.BuyPoints", 0);
    // Events at the same moment happen in the order of their names, so the daily rewards come before the season's end.
    atHour("arena.1 day", dailyRewardHour, 7, sendDailyRewards);
    atHour("arena.2 season", seasonEndHour, 1, endSeason);
    for (int hour = 0; hour < 24; ++hour)
        atHour(base::format("arena.people %02d", hour), {.hour = hour, .minute = 30}, 1, simulateFights);
    addRoleMigration(4, [](Player& player) {
        if (arenaRecord(player)["LastSelect"].id() == 0)
            arenaRecord(player).set("LastSelect", "");
    });
});

} // namespace server

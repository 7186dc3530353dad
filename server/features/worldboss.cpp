#include "server/commands.h"
#include "server/features/simulatedchat.h"
#include "server/features/mail.h"
#include "server/features/news.h"
#include "server/features/players.h"
#include "server/fights.h"

#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/prices.h"
#include "rules/systems.h"
#include "rules/timeutil.h"
#include "rules/worldboss.h"

#include <algorithm>
#include <cmath>

// World bosses. All players who are online fight against the same boss, and simulated players do, too. Each boss comes
// at most once a day. The faster it was killed, the stronger it is the next time.
//
// If a player is in a fight when the boss dies, the player can finish the fight, and the damage counts for the ranking.
// Letters with rewards are sent after that.
//
// The saved record of each boss has these fields:
//   day           the day to which the record belongs
//   Lev           the id of the boss's row in `BOSSlevel`
//   Hp            the health that is left
//   hurt          the damage of each player
//   crowd         the running fights of simulated players
//   fighting      when each real player has begun their fight
//   owed          what each player has paid for their next fight, because they get it back if they don't fight again
//   fell, killer  when and by whom the boss was killed; missing while it is alive
//   gathered      whether the fights of simulated players have begun
//   settled       whether the rewards were sent

namespace server {

namespace {

using worldboss::Window;

constexpr double updateInterval = 10; // seconds between two updates of a boss while players can fight against it
// Players can still finish a fight for this many seconds after the boss has left, if the fight began in time.
constexpr double maxFightSeconds = 310;

Value bossesState(Realm& realm) { return realm.sharedRecord("worldBoss"); }
Window windowOf(Realm& realm, int boss)
{
    return worldboss::windowOf(realm.tables("worldBossTime"), boss, realm.clock.now());
}
Value bossRow(Realm& realm, int boss) { return realm.tables("mercenary", boss); }

// --- the strength of a boss ---

// Returns the boss's row of `BOSSlevel` for a level, or the nearest one that exists.
Value levelRow(Realm& realm, int boss, std::int64_t level)
{
    Value found;
    for (const Value& row : realm.tables("BOSSlevel").items())
        if (row["BossId"] == bossRow(realm, boss)["BossId"] && (found.missing() || row["BOSSlevel"].integer() <= level))
            found = row;
    return found;
}
Value attributes(Realm& realm, const Value& boss)
{
    return realm.tables("monsterattribute", realm.tables("BOSSlevel", boss["Lev"])["BOSSAttribute"]);
}

void resetBoss(Realm& realm, const Value& boss, const Value& levelRow)
{
    boss.set("Lev", levelRow["id"]);
    const Value row = attributes(realm, boss);
    boss.set("Hp", row["attribute100"].number() * row["BossExtraHP"].number(1));
    for (const char* field : {"hurt", "crowd", "fighting", "owed"})
        boss.set(field, Value::record());
    for (const char* field : {"killer", "fell", "gathered", "settled"})
        boss.remove(field);
}

// Applies the damage of a fight that began while the boss was alive. If the boss has died meanwhile, the damage only
// counts for the ranking. The ranking counts all damage, also if the boss had less health left. Returns true if this
// fight has killed the boss.
bool applyDamage(const Value& boss, const Value& userId, double damage, double time)
{
    if (damage <= 0)
        return false;
    boss["hurt"].add(userId.toText(), damage);
    if (boss.has("fell"))
        return false;
    const double healthLeft = boss["Hp"].number() - damage;
    boss.set("Hp", std::max(0.0, healthLeft));
    if (healthLeft > 0)
        return false;
    boss.set("fell", time);
    boss.set("killer", userId.id());
    return true;
}

// --- simulated players, who fight again and again while the boss is there ---

// Returns a fight of a simulated player. Its length and damage are like those of real battles at the player's level.
// `bonus` is additional damage, as a share of the normal damage.
Value simulateFight(Realm& realm, const Value& boss, std::int64_t userId, double begin, double bonus)
{
    constexpr double minInterval = 90;
    const auto level = static_cast<double>(realm.population.levelOf(userId));
    // The number of levels by which the boss is above the strongest boss that the player can fight to the end. If it is
    // positive, the boss defeats the player early.
    const double levelDifference = attributes(realm, boss)["lvl"].number() - (31 + 0.52 * level);
    base::Random random;
    random.reseed(static_cast<std::uint64_t>(userId) * 7919);
    // A factor that is the same in all fights of a player. A few players are very strong, so that it is hard to pass
    // them in the ranking.
    const double strength = 0.8 + 2 * std::pow(random.fraction(), 6);
    random.reseed(static_cast<std::uint64_t>(userId) * 1000003 + static_cast<std::uint64_t>(begin));
    const double duration = (levelDifference <= 0 ? 300 : 35 + 265 * std::exp(-0.6 * levelDifference))
        * random.between(0.8, 1);
    const double damagePerSecond = usualDamagePerSecond(level) * strength * random.between(0.8, 1.2);
    return Value::record({{"begins", begin}, {"ends", begin + duration},
        {"next", begin + std::max(duration, minInterval) + random.between(10, 40)},
        {"damage", std::floor(damagePerSecond * duration * (1 + bonus))}, {"bonus", bonus}});
}

void addSimulatedFights(Realm& realm, const Value& boss, const Window& window)
{
    constexpr double maxDelay = 480;
    const auto requiredLevel = realm.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::WORLD_BOSS)["clickLevel"].integer();
    for (const std::int64_t userId : realm.population.all())
        if (realm.population.levelOf(userId) >= requiredLevel && realm.population.isOnline(userId, window.opensAt)) {
            base::Random random;
            random.reseed(static_cast<std::uint64_t>(userId) + static_cast<std::uint64_t>(window.opensAt));
            boss["crowd"].set(std::to_string(userId),
                simulateFight(realm, boss, userId, window.opensAt + maxDelay * std::pow(random.between(0, 1), 2), 0));
        }
}

// Applies the damage of all fights of simulated players that have ended by the time `until`. Returns true if one of
// them has killed the boss.
bool applySimulatedFights(Realm& realm, const Value& boss, const Window& window, double until)
{
    constexpr double maxBonus = 0.5, bonusStep = 0.1;
    const Value crowd = boss["crowd"];
    bool wasKilled = false;
    for (;;) {
        Value userId, fight;
        for (const auto& [id, candidate] : crowd.fields())
            if (fight.missing() || candidate["ends"].number() < fight["ends"].number())
                userId = id, fight = candidate;
        if (fight.missing() || fight["ends"].number() > until)
            return wasKilled;
        if (!boss.has("fell") || fight["begins"].number() < boss["fell"].number())
            wasKilled |= applyDamage(boss, userId, fight["damage"].number(), fight["ends"].number());
        if (!boss.has("fell") && fight["next"].number() <= window.closesAt)
            crowd.set(userId.view(),
                simulateFight(realm, boss, userId.id(), fight["next"].number(),
                    std::min(maxBonus, fight["bonus"].number() + bonusStep)));
        else
            crowd.remove(userId.view());
    }
}

// Returns the number of seconds in which simulated players would kill a boss of this level if no real players fought.
// If they can't kill it, the result is longer than the time for which the boss stays.
double secondsToKill(Realm& realm, const Window& window, const Value& levelRow)
{
    const Value testBoss = Value::record();
    resetBoss(realm, testBoss, levelRow);
    addSimulatedFights(realm, testBoss, window);
    applySimulatedFights(realm, testBoss, window, window.closesAt);
    return testBoss["fell"].number(window.closesAt + 1) - window.opensAt;
}

// Returns the level for a boss that appears for the first time: the lowest level at which simulated players need at
// least 12 minutes to kill it.
std::int64_t firstLevel(Realm& realm, int boss, const Window& window)
{
    constexpr double minSeconds = 12 * 60;
    std::int64_t low = 1, high = 50;
    while (low < high) {
        const std::int64_t middle = (low + high) / 2;
        secondsToKill(realm, window, levelRow(realm, boss, middle)) >= minSeconds ? high = middle : low = middle + 1;
    }
    return low;
}

// Returns the key under which a boss's level is saved. The boss at Sunday noon has a level of its own, because fewer
// players are online then.
std::string levelKey(const Window& window)
{
    constexpr int sundayNoon = 7;
    return window.row == sundayNoon ? "noon" : std::to_string(window.boss);
}

// --- rewards, which are sent as letters ---

std::vector<std::int64_t> ranking(const Value& boss)
{
    std::vector<std::pair<double, std::int64_t>> damages;
    for (const auto& [userId, damage] : boss["hurt"].fields())
        damages.emplace_back(-damage.number(), userId.id());
    std::ranges::sort(damages);
    std::vector<std::int64_t> ids;
    for (const auto& [damage, userId] : damages)
        ids.push_back(userId);
    return ids;
}

Value nameOf(Realm& realm, std::int64_t userId)
{
    if (Population::isSimulated(userId))
        return realm.population.profileOf(userId)["name"];
    const Player* const player = realm.find(userId);
    return player ? player->role()["RoleName"] : Value("");
}

// Returns the items of a table's row as [{id, count}, ...]. `item` and `count` are patterns for the column names, such
// as "prop_%d".
Value rewardsIn(const Value& row, const char* item, const char* count)
{
    const Value rewards = Value::list();
    for (int at = 1; at <= 5; ++at)
        if (const Value id = row[base::format(item, at)]; id.id() != 0)
            rewards.push(Value::record({{"id", id}, {"count", row[base::format(count, at)]}}));
    return rewards;
}

void sendRewards(Realm& realm, int index, const Value& boss)
{
    const Value rankRewards = realm.tables(bossRow(realm, index)["BossReward"].view());
    const auto ranks = ranking(boss);
    for (std::size_t at = 0; at < ranks.size(); ++at) {
        Player* const player = Population::isSimulated(ranks[at]) ? nullptr : realm.find(ranks[at]);
        if (!player)
            continue;
        const Value details = Value::record({{"boss", index}, {"rank", at + 1}});
        for (const Value& rankReward : rankRewards.items())
            if (rankReward["MaxRanking"].number() <= details["rank"].number()
                && details["rank"].number() <= rankReward["MiniRanking"].number()) {
                sendEventLetter(*player, "bossRank", details, rewardsIn(rankReward, "prop_%d", "prop_num_%d"));
                break;
            }
        if (boss.has("fell"))
            sendEventLetter(*player, "bossFell", details,
                rewardsIn(realm.tables("KillReward", index), "KillReward%d", "KillRewardNum%d"));
        if (boss["killer"].id() == ranks[at])
            sendEventLetter(*player, "bossKill", details, rewardsIn(rankRewards[1], "prop_%d", "prop_num_%d"));
    }
}

// Sends money back to players who have paid for another fight against the boss, if this fight did not take place.
void refundUnused(Realm& realm, int index, const Value& boss)
{
    for (const auto& [userId, sums] : boss["owed"].fields())
        if (Player* const player = realm.find(userId.id())) {
            const Value refund = Value::list();
            for (const auto& [currency, sum] : sums.fields())
                refund.push(Value::list({currency.id(), sum}));
            sendEventLetter(*player, "bossMissed", Value::record({{"boss", index}}), refund);
        }
}

// Sends the rewards and sets the next level of a boss that was killed or has left.
void settle(Realm& realm, int index, const Value& boss)
{
    if (!boss["gathered"].boolean() || boss["settled"].boolean())
        return;
    boss.set("settled", true);
    const Window window = worldboss::windowOf(realm.tables("worldBossTime"), index,
        Clock::midnight(static_cast<int>(boss["day"].integer())));
    applySimulatedFights(realm, boss, window, window.closesAt + maxFightSeconds);
    sendRewards(realm, index, boss);
    refundUnused(realm, index, boss);
    const Value changes = realm.tables("bossLevelChange");
    // The last row applies if the boss was not killed. Its id is the number of rows, because the ids begin at 1.
    Value change = changes[static_cast<std::int64_t>(changes.size())];
    for (const Value& row : changes.items())
        if (const double seconds = boss["fell"].number() - window.opensAt;
            boss.has("fell") && seconds >= row["minSec"].number())
            change = row;
    const std::int64_t level = realm.tables("BOSSlevel", boss["Lev"])["BOSSlevel"].integer()
        + change["levelChange"].integer();
    bossesState(realm).ensureRecord("levels").set(levelKey(window), levelRow(realm, index, level)["BOSSlevel"]);
}

// --- the current state of a boss ---

Value currentBoss(Realm& realm, int index)
{
    const double now = realm.clock.now();
    const Value boss = bossesState(realm).ensureRecord(std::to_string(index));
    const Window window = windowOf(realm, index);
    // Fights are only added after the boss has come. So if there are fights, although the boss comes in more than
    // `tooFar` seconds, the computer's clock was ahead and has been set back. The boss is then reset, without these
    // fights.
    constexpr double tooFar = 3600;
    const bool cameEarly = boss["gathered"].boolean() && window.opensAt > now + tooFar;
    if (boss["day"].integer(-1) != realm.clock.day() || cameEarly) {
        settle(realm, index, boss);
        const Value levels = bossesState(realm).ensureRecord("levels");
        const std::string key = window.boss != 0 ? levelKey(window) : std::to_string(index);
        if (window.boss != 0 && !levels.has(key))
            levels.set(key, firstLevel(realm, index, window));
        resetBoss(realm, boss, levelRow(realm, index, levels[key].integer(1)));
        boss.set("day", realm.clock.day());
    }
    if (window.boss == 0 || now <= window.opensAt || boss["settled"].boolean())
        return boss;
    if (!boss["gathered"].boolean()) {
        addSimulatedFights(realm, boss, window);
        boss.set("gathered", true);
    }
    if (applySimulatedFights(realm, boss, window, std::min(now, window.closesAt + maxFightSeconds)))
        realm.scheduleAt(now, "worldboss.fell", index);
    return boss;
}

// Returns whether a real player is still fighting against the boss. Fights that began long ago don't count, because
// their players have left the game.
bool hasRealFighters(const Realm& realm, const Value& boss)
{
    return anyOf(boss["fighting"],
        [&](const Value& began) { return realm.clock.now() - began.number() < maxFightSeconds; });
}

void scheduleSettling(Realm& realm, int index, double time)
{
    realm.scheduleAt(time, "worldboss.settles",
        Value::record({{"boss", index}, {"opens", windowOf(realm, index).opensAt}}));
}

int indexOf(Player& player, const Value& id) { return static_cast<int>(player.row("mercenary", id)["id"].integer()); }

// Returns the boss. Refuses if players can't fight against it now.
Value requireLivingBoss(Player& player, int index)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::WORLD_BOSS);
    const Value boss = currentBoss(player.realm, index);
    if (!windowOf(player.realm, index).contains(player.clock.now()) || boss["Hp"].number() <= 0)
        refuse();
    return boss;
}

void load(Player& player, const Value& request, const Value& reply)
{
    constexpr std::size_t maxRows = 5;
    Realm& realm = player.realm;
    const int index = indexOf(player, request["id"]);
    const Value boss = currentBoss(realm, index), ownId = player.record["UserID"], rows = Value::list();
    const auto ranks = ranking(boss);
    const auto place = std::ranges::find(ranks, ownId.id());
    for (std::size_t at = 0; at < std::min(maxRows, ranks.size()); ++at) {
        const std::int64_t userId = ranks[at];
        const Player* const other = Population::isSimulated(userId) ? nullptr : realm.find(userId);
        rows.push(Value::record({{"PlayerId", userId}, {"PlayerName", nameOf(realm, userId)},
            {"Lev", other ? other->level() : realm.population.levelOf(userId)}, {"ShangHai", boss["hurt"][userId]}}));
    }
    reply.set("id", index);
    reply.set("Lev", boss["Lev"]);
    reply.set("Hp", boss["Hp"]);
    reply.set("MingCi", place == ranks.end() ? 0 : place - ranks.begin() + 1);
    reply.set("ShangHai", boss["hurt"][ownId.id()].number());
    reply.set("KillerName", boss.has("killer") ? nameOf(realm, boss["killer"].id()) : Value(""));
    reply.set("KillerPlayerId", boss["killer"].id());
    reply.set("PaiHang", rows);
    reply.set("data",
        player.buff().ensureRecord("WorldBoss").ensureRecord("data").ensureRecord(std::to_string(index)).clone());
}

// --- fights of real players ---

Value playerRecord(Player& player, int boss)
{
    return player.buff().ensureRecord("WorldBoss").ensureRecord("data").ensureRecord(std::to_string(boss));
}
Value waitRow(Player& player, const Value& state)
{
    return prices::nextRow(player.tables("resurrection"), state["FuHuoCount"].number());
}

bool mustWait(Player& player, const Value& state)
{
    return player.vip("BossResurrectionFree") != 1
        && player.clock.now() - state["FuHuoTime"].number() < waitRow(player, state)["ResurrectionTime"].number();
}

void beginBossFight(Player& player, const Value& request, const Value& reply)
{
    const int index = indexOf(player, request["id"]);
    const Value boss = requireLivingBoss(player, index), state = playerRecord(player, index);
    if (mustWait(player, state))
        refuse();
    state.set("FuHuoTime", player.clock.now());
    const Value owed = boss.ensureRecord("owed");
    if (const double diamonds = owed[player.record["UserID"].toText()][Diamonds].number(); diamonds > 0) {
        player.countSpending(diamonds);
        // The client counts a negative `changeNum` as spent, too.
        player.push(CLI_CHANGE_KEJIN,
            Value::record({{"num", player.amountOf(Diamonds)}, {"changeNum", -diamonds}}));
    }
    owed.remove(player.record["UserID"].toText());
    boss.ensureRecord("fighting").set(player.record["UserID"], player.clock.now());
    reply.set("Hp", boss["Hp"]);
    reply.set("Flag",
        beginFight(player, "world boss",
            Value::record({{"id", index}, {"Hp", boss["Hp"]}, {"began", player.clock.now()}})));
}

int endBossFight(Player& player, const Value& request, const Value&)
{
    enum { UnknownFight = 7, BossIsDead = 8 };
    const Value fight = player.account["fights"][player.record["UserID"]];
    if (fight["kind"].view() != "world boss" || fight["token"] != request["Flag"])
        return UnknownFight;
    const Value fightData = endFight(player, "world boss", request["Flag"]);
    const int index = static_cast<int>(fightData["id"].integer());
    const Value boss = currentBoss(player.realm, index), ownId = player.record["UserID"];
    if (boss.has("fell") && boss["settled"].boolean())
        return BossIsDead;
    const Window window = windowOf(player.realm, index);
    if (!window.contains(fightData["began"].number()) || player.clock.now() > window.closesAt + maxFightSeconds)
        refuse();
    boss.ensureRecord("fighting").remove(ownId.toText());
    const double damage = std::min({request["ShangHai"].number(), fightData["Hp"].number(),
        maxDamage(player, fightData["began"].number())});
    if (applyDamage(boss, ownId, damage, player.clock.now()))
        player.realm.scheduleAt(player.clock.now(), "worldboss.fell", index);
    else if (boss.has("fell") && !hasRealFighters(player.realm, boss))
        scheduleSettling(player.realm, index, player.clock.now());
    return DONE;
}

// Charges the price of something that helps in the next fight. The price is recorded in `owed`, because players get it
// back if they don't fight again. For the same reason, diamonds count as spent only when the fight begins. Otherwise,
// players could get rewards for spending and keep their diamonds.
void payForNextFight(Player& player, const Value& boss, const Value& currency, double price)
{
    if (currency.id() != Diamonds)
        player.pay(currency, price);
    else if (player.amountOf(Diamonds) < price)
        refuse();
    else
        // The packet has no `changeNum`, so that the client doesn't count the diamonds as spent yet.
        player.push(CLI_CHANGE_KEJIN, Value::record({{"num", player.role().add("KeJin", -price)}}));
    boss.ensureRecord("owed").ensureRecord(player.record["UserID"].toText()).add(currency.toText(), price);
}

// Sells a bonus on the player's damage in the following fights. With diamonds, this always works. With gold, it can
// fail although the player has paid.
void buyStrength(Player& player, const Value& request, const Value& reply)
{
    enum { GoldPrice = 1, DiamondPrice };
    const int index = indexOf(player, request["id"]);
    const Value boss = requireLivingBoss(player, index), state = playerRecord(player, index);
    const auto kind = player.count(request["type"], DiamondPrice);
    const char* const counter = kind == GoldPrice ? "GoldBuyCount" : "KeZuanBuyCount";
    const Value row = prices::nextRow(player.tables(kind == GoldPrice ? "JinbiHurt" : "kezuanHurt"),
        state[counter].number());
    if (kind == GoldPrice && player.clock.now() - state["GoldBuyTime"].number() < row["CD"].number())
        refuse();
    payForNextFight(player, boss, kind == GoldPrice ? Gold : Diamonds, row["Price"].number());
    if (kind == GoldPrice)
        state.set("GoldBuyTime", player.clock.now());
    const bool hasSucceeded = kind == DiamondPrice || player.random.integer(1, 100) <= row["Probability"].integer();
    if (hasSucceeded) {
        state.add(counter, 1);
        state.add("BuyShangHaiRate", row["Attribute"].number());
    }
    reply.set("type", kind);
    reply.set("Add", hasSucceeded ? row["Attribute"] : Value(0));
    reply.set("BuyShangHaiRate", state["BuyShangHaiRate"].number());
}

// Hires a fighter who helps the player in fights against the boss.
void hire(Player& player, const Value& request, const Value& reply)
{
    constexpr int tiers = 3;
    const int index = indexOf(player, request["id"]);
    const Value boss = requireLivingBoss(player, index), state = playerRecord(player, index);
    const Value row = bossRow(player.realm, index);
    const auto tier = player.count(request["idx"], tiers);
    const Value fighter = row[base::format("mercenary%did", tier)][TimeUtil::dateOf(player.clock.now()).wday - 1];
    if (state["YongBingId"].id() != 0 || fighter.id() == 0)
        refuse();
    payForNextFight(player, boss, row[base::format("mercenary%dCurrency", tier)],
        row[base::format("mercenary%dPrice", tier)].number());
    for (const auto& [field, value] : {std::pair{"YongBingId", fighter}, {"YongBingTier", Value(tier)}}) {
        state.set(field, value);
        reply.set(field, value);
    }
}

// Lets the player fight again at once, for diamonds. Normally, players have to wait between two fights.
void revive(Player& player, const Value& request, const Value&)
{
    constexpr int tooEarly = 4;
    const int index = indexOf(player, request["id"]);
    const Value boss = requireLivingBoss(player, index), state = playerRecord(player, index);
    const Value row = waitRow(player, state);
    if (!mustWait(player, state))
        refuse();
    if (player.clock.now() - state["FuHuoTime"].number() < player.tables.rule("worldBossMinBattleCD"))
        refuse(tooEarly);
    payForNextFight(player, boss, Diamonds, row["resurrectionPrice"].number());
    state.set("FuHuoTime", player.clock.now() - row["ResurrectionTime"].number());
    state.add("FuHuoCount", 1);
}

void exchange(Player& player, const Value& request, const Value& reply)
{
    constexpr int heroItem = 1; // the id of the row that gives the boss itself as a hero
    const Value boss = player.row("mercenary", request["id"]);
    const Value row = player.row(boss["ExchangeProp"].view(), request["itemId"]);
    if (request["itemId"].integer() == heroItem
        && player.findHero(player.tables("object", row["ExchangeOutput"])["role_id"].integer()).isRecord())
        refuse();
    for (int at = 1; at <= 4; ++at)
        if (const Value item = row[base::format("ExchangeProp%d", at)]; item.id() != 0)
            player.pay(item, row[base::format("ExchangePropNum%d", at)].number());
    player.give(row["ExchangeOutput"], row["ExchangeOutputNum"].number());
    reply.set("itemId", request["itemId"]);
}

// --- the schedule, which also runs when nobody is online ---

constexpr double announcementSeconds = 600; // a boss is announced this long before it comes

void announce(Realm& realm, int index, std::string_view newsEvent, std::string_view chatEvent)
{
    const Value words = Value::record({{"boss", bossRow(realm, index)["BossName"]},
        {"minutes", announcementSeconds / 60}});
    sendNewsLine(realm, newsEvent, words);
    if (!chatEvent.empty())
        commentInWorld(realm, chatEvent, words);
}

// Returns whether an event was scheduled by the latest call of planNextBoss(). Events of earlier calls are ignored.
// They exist if the next boss was planned again, because the computer's clock had been ahead.
bool isPlanned(Realm& realm, const Value& data) { return data["plan"].integer() == bossesState(realm)["plan"].integer(); }

void planNextBoss(Realm& realm, double after)
{
    const Window next = worldboss::nextWindow(realm.tables("worldBossTime"), after);
    bossesState(realm).set("planned", next.closesAt);
    if (next.boss == 0)
        return;
    const Value data = Value::record({{"boss", next.boss}, {"opens", next.opensAt}, {"closes", next.closesAt},
        {"plan", bossesState(realm).add("plan", 1)}});
    realm.scheduleAt(next.opensAt - announcementSeconds, "worldboss.soon", data);
    realm.scheduleAt(next.opensAt, "worldboss.comes", data);
    realm.scheduleAt(next.closesAt, "worldboss.goes", data);
    realm.scheduleAt(next.closesAt + maxFightSeconds, "worldboss.settles", data);
}

void updateRegularly(Realm& realm, const Value& data)
{
    const int index = static_cast<int>(data["boss"].integer());
    if (realm.clock.now() <= data["closes"].number() && currentBoss(realm, index)["Hp"].number() > 0)
        realm.scheduleAfter(updateInterval, "worldboss.beat", data.clone());
}

void handleArrival(Realm& realm, const Value& data)
{
    if (!isPlanned(realm, data))
        return;
    if (isRecent(realm, data["opens"].number()))
        announce(realm, static_cast<int>(data["boss"].integer()), "boss.here", "");
    updateRegularly(realm, data);
}

void handleDeath(Realm& realm, const Value& index)
{
    const int bossIndex = static_cast<int>(index.integer());
    const Value boss = bossesState(realm)[index.toText()];
    if (isRecent(realm, boss["fell"].number())) {
        const std::int64_t killer = boss["killer"].id();
        const Player* const player = realm.find(killer);
        const Value words = Value::record({{"boss", bossRow(realm, bossIndex)["BossName"]},
            {"name", nameOf(realm, killer)}});
        realm.pushToAll(CLI_WORLDBOSS_DIE, Value::record({{"id", bossIndex}, {"KillerPlayerId", killer}}));
        sendNews(realm, words["name"], player ? player->role()["QualityLv"].integer(1) : 1, "boss.fell", words);
        commentInWorld(realm, "boss.fell", words, killer);
    }
    if (hasRealFighters(realm, boss))
        scheduleSettling(realm, bossIndex, boss["fell"].number() + maxFightSeconds);
    else
        settle(realm, bossIndex, boss);
}

// Called when a boss leaves. Clients that are in a fight with it are not notified, because they can still finish the
// fight.
void handleDeparture(Realm& realm, const Value& data)
{
    if (!isPlanned(realm, data))
        return;
    planNextBoss(realm, std::max(realm.clock.now(), data["closes"].number()));
    const int index = static_cast<int>(data["boss"].integer());
    if (!isRecent(realm, data["closes"].number()) || currentBoss(realm, index)["Hp"].number() <= 0)
        return;
    realm.pushToSome(CLI_WORLDBOSS_END, Value::record({{"id", index}}), [](const Player& player) {
        const Value fight = player.account["fights"][player.record["UserID"]];
        return fight["kind"].view() != "world boss" || player.clock.now() - fight["began"].number() > maxFightSeconds;
    });
    announce(realm, index, "boss.left", "boss.stood");
}

void handleSettling(Realm& realm, const Value& data)
{
    const Value boss = bossesState(realm)[data["boss"].toText()];
    if (boss["day"].integer() == Clock::dayOf(data["opens"].number()))
        settle(realm, static_cast<int>(data["boss"].integer()), boss);
}

} // namespace

const Feature worldBoss([] {
    onCommand(CLI_WORLDBOSS_LOAD, load);
    onCommand(CLI_WORLDBOSS_START, beginBossFight);
    onCommand(CLI_WORLDBOSS_END, endBossFight);
    onCommand(CLI_WORLDBOSS_BUY_SHANGHAI, buyStrength);
    onCommand(CLI_WORLDBOSS_GUYONG, hire);
    onCommand(CLI_WORLDBOSS_FUHUO, revive);
    onCommand(CLI_WORLDBOSS_DUIHUAN, exchange);
    resetDaily("DataBuff.WorldBoss.data", Value::record());
    onRoleSelected([](Player& player) {
        for (const Value& record : player.buff()["WorldBoss"]["data"].items())
            for (const char* time : {"FuHuoTime", "GoldBuyTime"})
                player.clock.correctFutureTime(record, time);
        double lastDeath = 0;
        for (const int boss : {1, 2})
            lastDeath = std::max(lastDeath, bossesState(player.realm)[std::to_string(boss)]["fell"].number());
        // Clients that sign in after a boss has died have not received the message about it. This time tells them that
        // the boss is dead.
        player.buff().ensureRecord("WorldBoss").set("fell", lastDeath);
    });
    onDue("worldboss.soon", [](Realm& realm, const Value& data) {
        if (isPlanned(realm, data) && isRecent(realm, data["opens"].number() - announcementSeconds))
            announce(realm, static_cast<int>(data["boss"].integer()), "boss.soon", "boss.soon");
    });
    onDue("worldboss.comes", handleArrival);
    onDue("worldboss.beat", updateRegularly);
    onDue("worldboss.fell", handleDeath);
    onDue("worldboss.goes", handleDeparture);
    onDue("worldboss.settles", handleSettling);
    // Plans the next boss if the world is new, or if the last plan was made while the computer's clock was ahead.
    onRoleSelected([](Player& player) {
        const double now = player.clock.now(), planned = bossesState(player.realm)["planned"].number(-1);
        if (planned < 0 || planned > worldboss::nextWindow(player.tables("worldBossTime"), now).closesAt)
            planNextBoss(player.realm, now);
    });
});

} // namespace server

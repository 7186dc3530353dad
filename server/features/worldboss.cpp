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
// at most once a day. How fast it was killed determines how strong it is the next time.
//
// A player who is in a fight when the boss dies can finish it, and the damage counts for the ranking. Letters with
// rewards are sent after that.
//
// The record of each boss: {day, Lev (id of its row in `BOSSlevel`), Hp, hurt (damage by player), crowd (running fights
// of simulated players), fighting (when real players have begun their fights), owed (what players have paid since their
// last fight), fell (when it was killed), killer, gathered (whether simulated players have come), settled (whether
// rewards were sent)}.

namespace server {

namespace {

using worldboss::Window;

constexpr double updateInterval = 10; // seconds between two updates of a boss while it is there
// Players can still finish a fight for this many seconds after the boss has left, if the fight began in time.
constexpr double maxFightSeconds = 310;

Value state(Realm& realm) { return realm.sharedRecord("worldBoss"); }
Window windowOf(Realm& realm, int boss) { return worldboss::windowOf(realm.tables("worldBossTime"), boss, realm.clock.now()); }
Value bossRow(Realm& realm, int boss) { return realm.tables("mercenary", boss); }

// --- the strength of a boss ---

// Returns the boss's row of `BOSSlevel` for a level, or the nearest one that exists.
Value levelRow(Realm& realm, int boss, std::int64_t level)
{
    Value best;
    for (const Value& row : realm.tables("BOSSlevel").items())
        if (row["BossId"] == bossRow(realm, boss)["BossId"] && (best.missing() || row["BOSSlevel"].integer() <= level))
            best = row;
    return best;
}
Value attributes(Realm& realm, const Value& boss) { return realm.tables("monsterattribute", realm.tables("BOSSlevel", boss["Lev"])["BOSSAttribute"]); }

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

// Applies the damage of a fight that began while the boss was alive. Returns true if this has killed the boss.
bool applyDamage(const Value& boss, const Value& who, double damage, double time)
{
    const double left = boss["Hp"].number(), taken = boss.has("fell") ? damage : std::min(damage, left);
    if (taken <= 0)
        return false;
    boss["hurt"].add(who.toText(), taken);
    if (boss.has("fell"))
        return false;
    boss.set("Hp", left - taken);
    if (taken < left)
        return false;
    boss.set("fell", time);
    boss.set("killer", who.id());
    return true;
}

// --- simulated players: they fight again and again while the boss is there ---

// Returns a fight of a simulated player. Its length and damage are like those of real battles at the player's level.
// `bonus` is additional damage, as a share of the normal damage.
Value simulateFight(Realm& realm, const Value& boss, std::int64_t who, double begins, double bonus)
{
    constexpr double wait = 90;
    const auto level = static_cast<double>(realm.population.levelOf(who));
    // How much stronger the boss is than the player. If this is above 0, the boss defeats the player early.
    const double ahead = attributes(realm, boss)["lvl"].number() - (31 + 0.52 * level);
    base::Random dice;
    dice.reseed(static_cast<std::uint64_t>(who) * 7919);
    // A factor that is the same in all fights of a player. A few players are very strong, so that they are hard to beat
    // in the ranking.
    const double strength = 0.8 + 2 * std::pow(dice.fraction(), 6);
    dice.reseed(static_cast<std::uint64_t>(who) * 1000003 + static_cast<std::uint64_t>(begins));
    const double lasts = (ahead <= 0 ? 300 : 35 + 265 * std::exp(-0.6 * ahead)) * dice.between(0.8, 1);
    const double inASecond = usualDamagePerSecond(level) * strength * dice.between(0.8, 1.2);
    return Value::record({{"begins", begins}, {"ends", begins + lasts}, {"next", begins + std::max(lasts, wait) + dice.between(10, 40)}, {"damage", std::floor(inASecond * lasts * (1 + bonus))}, {"bonus", bonus}});
}

void addSimulatedFights(Realm& realm, const Value& boss, const Window& window)
{
    constexpr double late = 480;
    const auto from = realm.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::WORLD_BOSS)["clickLevel"].integer();
    for (const std::int64_t who : realm.population.all())
        if (realm.population.levelOf(who) >= from && realm.population.isOnline(who, window.opensAt)) {
            base::Random dice;
            dice.reseed(static_cast<std::uint64_t>(who) + static_cast<std::uint64_t>(window.opensAt));
            boss["crowd"].set(std::to_string(who), simulateFight(realm, boss, who, window.opensAt + late * std::pow(dice.between(0, 1), 2), 0));
        }
}

// Applies the simulated fights that have ended by the time `until`. Returns true if one of them has killed the boss.
bool applySimulatedFights(Realm& realm, const Value& boss, const Window& window, double until)
{
    constexpr double mostBonus = 0.5, eachTime = 0.1;
    const Value crowd = boss["crowd"];
    bool felled = false;
    for (;;) {
        Value who, fight;
        for (const auto& [id, one] : crowd.fields())
            if (fight.missing() || one["ends"].number() < fight["ends"].number())
                who = id, fight = one;
        if (fight.missing() || fight["ends"].number() > until)
            return felled;
        if (!boss.has("fell") || fight["begins"].number() < boss["fell"].number())
            felled |= applyDamage(boss, who, fight["damage"].number(), fight["ends"].number());
        if (!boss.has("fell") && fight["next"].number() <= window.closesAt)
            crowd.set(who.view(), simulateFight(realm, boss, who.id(), fight["next"].number(), std::min(mostBonus, fight["bonus"].number() + eachTime)));
        else
            crowd.remove(who.view());
    }
    return false;
}

// Returns how many seconds simulated players would need to kill a boss of this level without real players. If they
// can't, the result is longer than the boss's visit.
double secondsToKill(Realm& realm, const Window& window, const Value& levelRow)
{
    const Value trial = Value::record();
    resetBoss(realm, trial, levelRow);
    addSimulatedFights(realm, trial, window);
    applySimulatedFights(realm, trial, window, window.closesAt);
    return trial["fell"].number(window.closesAt + 1) - window.opensAt;
}

// Returns the level for a boss that appears for the first time: the lowest level at which simulated players need at
// least 12 minutes to kill it.
std::int64_t firstLevel(Realm& realm, int boss, const Window& window)
{
    constexpr double pace = 12 * 60;
    std::int64_t low = 1, high = 50;
    while (low < high) {
        const std::int64_t middle = (low + high) / 2;
        secondsToKill(realm, window, levelRow(realm, boss, middle)) >= pace ? high = middle : low = middle + 1;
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
    std::vector<std::pair<double, std::int64_t>> all;
    for (const auto& [who, damage] : boss["hurt"].fields())
        all.emplace_back(-damage.number(), who.id());
    std::ranges::sort(all);
    std::vector<std::int64_t> ids;
    for (const auto& [damage, who] : all)
        ids.push_back(who);
    return ids;
}

Value nameOf(Realm& realm, std::int64_t who)
{
    if (Population::isSimulated(who))
        return realm.population.profileOf(who)["name"];
    const Player* const player = realm.find(who);
    return player ? player->role()["RoleName"] : Value("");
}

// Returns the items of a table's row as [{id, count}, ...]. `item` and `count` are patterns for the column names, such
// as "prop_%d".
Value rewardsIn(const Value& row, const char* item, const char* count)
{
    const Value all = Value::list();
    for (int at = 1; at <= 5; ++at)
        if (const Value id = row[base::format(item, at)]; id.id() != 0)
            all.push(Value::record({{"id", id}, {"count", row[base::format(count, at)]}}));
    return all;
}

void reward(Realm& realm, int index, const Value& boss)
{
    const Value bands = realm.tables(bossRow(realm, index)["BossReward"].view());
    const auto ranks = ranking(boss);
    for (std::size_t at = 0; at < ranks.size(); ++at) {
        Player* const player = Population::isSimulated(ranks[at]) ? nullptr : realm.find(ranks[at]);
        if (!player)
            continue;
        const Value what = Value::record({{"boss", index}, {"rank", at + 1}});
        for (const Value& band : bands.items())
            if (band["MaxRanking"].number() <= what["rank"].number() && what["rank"].number() <= band["MiniRanking"].number()) {
                sendEventLetter(*player, "bossRank", what, rewardsIn(band, "prop_%d", "prop_num_%d"));
                break;
            }
        if (boss.has("fell"))
            sendEventLetter(*player, "bossFell", what, rewardsIn(realm.tables("KillReward", index), "KillReward%d", "KillRewardNum%d"));
        if (boss["killer"].id() == ranks[at])
            sendEventLetter(*player, "bossKill", what, rewardsIn(bands[1], "prop_%d", "prop_num_%d"));
    }
}

// Sends money back to players who have paid for another fight against the boss, if this fight did not take place.
void refundUnused(Realm& realm, int index, const Value& boss)
{
    for (const auto& [who, sums] : boss["owed"].fields())
        if (Player* const player = realm.find(who.id())) {
            const Value money = Value::list();
            for (const auto& [currency, sum] : sums.fields())
                money.push(Value::list({currency.id(), sum}));
            sendEventLetter(*player, "bossMissed", Value::record({{"boss", index}}), money);
        }
}

// Sends the rewards and sets the next level of a boss that has been killed or has left.
void settle(Realm& realm, int index, const Value& boss)
{
    if (!boss["gathered"].boolean() || boss["settled"].boolean())
        return;
    boss.set("settled", true);
    const Window window = worldboss::windowOf(realm.tables("worldBossTime"), index, Clock::midnight(static_cast<int>(boss["day"].integer())));
    applySimulatedFights(realm, boss, window, window.closesAt + maxFightSeconds);
    reward(realm, index, boss);
    refundUnused(realm, index, boss);
    const Value changes = realm.tables("bossLevelChange");
    Value change = changes[static_cast<std::int64_t>(changes.size())]; // the row for bosses that were not killed
    for (const Value& row : changes.items())
        if (const double seconds = boss["fell"].number() - window.opensAt; boss.has("fell") && seconds >= row["minSec"].number())
            change = row;
    const std::int64_t level = realm.tables("BOSSlevel", boss["Lev"])["BOSSlevel"].integer() + change["levelChange"].integer();
    state(realm).ensureRecord("levels").set(levelKey(window), levelRow(realm, index, level)["BOSSlevel"]);
}

// --- the current state of a boss ---

Value currentBoss(Realm& realm, int index)
{
    const double now = realm.clock.now();
    const Value boss = state(realm).ensureRecord(std::to_string(index));
    const Window window = windowOf(realm, index);
    // If a boss has come more than this many seconds too early, the computer's clock was ahead.
    constexpr double tooFar = 3600;
    const bool cameEarly = boss["gathered"].boolean() && window.opensAt > now + tooFar;
    if (boss["day"].integer(-1) != realm.clock.day() || cameEarly) {
        settle(realm, index, boss);
        const Value levels = state(realm).ensureRecord("levels");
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

// Returns whether a real player is still fighting the boss. Fights that began long ago don't count, because their
// players have left the game.
bool hasRealFighters(const Realm& realm, const Value& boss)
{
    return anyOf(boss["fighting"], [&](const Value& began) { return realm.clock.now() - began.number() < maxFightSeconds; });
}

void scheduleSettling(Realm& realm, int index, double time) { realm.scheduleAt(time, "worldboss.settles", Value::record({{"boss", index}, {"opens", windowOf(realm, index).opensAt}})); }

int indexOf(Player& player, const Value& asked) { return static_cast<int>(player.row("mercenary", asked)["id"].integer()); }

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
    constexpr std::size_t shown = 5;
    Realm& realm = player.realm;
    const int index = indexOf(player, request["id"]);
    const Value boss = currentBoss(realm, index), own = player.record["UserID"], top = Value::list();
    const auto ranks = ranking(boss);
    const auto place = std::ranges::find(ranks, own.id());
    for (std::size_t at = 0; at < std::min(shown, ranks.size()); ++at) {
        const std::int64_t who = ranks[at];
        const Player* const other = Population::isSimulated(who) ? nullptr : realm.find(who);
        top.push(Value::record({{"PlayerId", who}, {"PlayerName", nameOf(realm, who)}, {"Lev", other ? other->level() : realm.population.levelOf(who)}, {"ShangHai", boss["hurt"][who]}}));
    }
    reply.set("id", index);
    reply.set("Lev", boss["Lev"]);
    reply.set("Hp", boss["Hp"]);
    reply.set("MingCi", place == ranks.end() ? 0 : place - ranks.begin() + 1);
    reply.set("ShangHai", boss["hurt"][own.id()].number());
    reply.set("KillerName", boss.has("killer") ? nameOf(realm, boss["killer"].id()) : Value(""));
    reply.set("KillerPlayerId", boss["killer"].id());
    reply.set("PaiHang", top);
    reply.set("data", player.buff().ensureRecord("WorldBoss").ensureRecord("data").ensureRecord(std::to_string(index)).clone());
}

// --- fights of real players ---

Value playerRecord(Player& player, int boss) { return player.buff().ensureRecord("WorldBoss").ensureRecord("data").ensureRecord(std::to_string(boss)); }
Value waitRow(Player& player, const Value& own) { return prices::nextRow(player.tables("resurrection"), own["FuHuoCount"].number()); }

bool mustWait(Player& player, const Value& own)
{
    return player.vip("BossResurrectionFree") != 1 && player.clock.now() - own["FuHuoTime"].number() < waitRow(player, own)["ResurrectionTime"].number();
}

void begin(Player& player, const Value& request, const Value& reply)
{
    const int index = indexOf(player, request["id"]);
    const Value boss = requireLivingBoss(player, index), own = playerRecord(player, index);
    if (mustWait(player, own))
        refuse();
    own.set("FuHuoTime", player.clock.now());
    boss.ensureRecord("owed").remove(player.record["UserID"].toText());
    boss.ensureRecord("fighting").set(player.record["UserID"], player.clock.now());
    reply.set("Hp", boss["Hp"]);
    reply.set("Flag", beginFight(player, "world boss", Value::record({{"id", index}, {"Hp", boss["Hp"]}, {"began", player.clock.now()}})));
}

int end(Player& player, const Value& request, const Value&)
{
    enum { Unknown = 7, DeadAlready = 8 };
    const Value running = player.account["fights"][player.record["UserID"]];
    if (running["kind"].view() != "world boss" || running["token"] != request["Flag"])
        return Unknown;
    const Value promise = endFight(player, "world boss", request["Flag"]);
    const int index = static_cast<int>(promise["id"].integer());
    const Value boss = currentBoss(player.realm, index), own = player.record["UserID"];
    if (boss.has("fell") && boss["settled"].boolean())
        return DeadAlready;
    const Window window = windowOf(player.realm, index);
    if (!window.contains(promise["began"].number()) || player.clock.now() > window.closesAt + maxFightSeconds)
        refuse();
    boss.ensureRecord("fighting").remove(own.toText());
    const double damage = std::min({request["ShangHai"].number(), promise["Hp"].number(), maxDamage(player, promise["began"].number())});
    if (applyDamage(boss, own, damage, player.clock.now()))
        player.realm.scheduleAt(player.clock.now(), "worldboss.fell", index);
    else if (boss.has("fell") && !hasRealFighters(player.realm, boss))
        scheduleSettling(player.realm, index, player.clock.now());
    return DONE;
}

// Charges the price of something that helps in the next fight. The price is recorded in `owed`, because players get it
// back if they don't fight again.
void payForNextFight(Player& player, const Value& boss, const Value& currency, double price)
{
    player.pay(currency, price);
    boss.ensureRecord("owed").ensureRecord(player.record["UserID"].toText()).add(currency.toText(), price);
}

void buyStrength(Player& player, const Value& request, const Value& reply)
{
    enum { ForGold = 1, ForDiamonds };
    const int index = indexOf(player, request["id"]);
    const Value boss = requireLivingBoss(player, index), own = playerRecord(player, index);
    const auto kind = player.count(request["type"], ForDiamonds);
    const char* const counter = kind == ForGold ? "GoldBuyCount" : "KeZuanBuyCount";
    const Value row = prices::nextRow(player.tables(kind == ForGold ? "JinbiHurt" : "kezuanHurt"), own[counter].number());
    if (kind == ForGold && player.clock.now() - own["GoldBuyTime"].number() < row["CD"].number())
        refuse();
    payForNextFight(player, boss, kind == ForGold ? Gold : Diamonds, row["Price"].number());
    if (kind == ForGold)
        own.set("GoldBuyTime", player.clock.now());
    const bool works = kind == ForDiamonds || player.random.integer(1, 100) <= row["Probability"].integer();
    if (works) {
        own.add(counter, 1);
        own.add("BuyShangHaiRate", row["Attribute"].number());
    }
    reply.set("type", kind);
    reply.set("Add", works ? row["Attribute"] : Value(0));
    reply.set("BuyShangHaiRate", own["BuyShangHaiRate"].number());
}

void hire(Player& player, const Value& request, const Value& reply)
{
    constexpr int tiers = 3;
    const int index = indexOf(player, request["id"]);
    const Value boss = requireLivingBoss(player, index), own = playerRecord(player, index), row = bossRow(player.realm, index);
    const auto tier = player.count(request["idx"], tiers);
    const Value who = row[base::format("mercenary%did", tier)][TimeUtil::dateOf(player.clock.now()).wday - 1];
    if (own["YongBingId"].id() != 0 || who.id() == 0)
        refuse();
    payForNextFight(player, boss, row[base::format("mercenary%dCurrency", tier)], row[base::format("mercenary%dPrice", tier)].number());
    for (const auto& [field, value] : {std::pair{"YongBingId", who}, {"YongBingTier", Value(tier)}}) {
        own.set(field, value);
        reply.set(field, value);
    }
}

void revive(Player& player, const Value& request, const Value&)
{
    constexpr int tooEarly = 4;
    const int index = indexOf(player, request["id"]);
    const Value boss = requireLivingBoss(player, index), own = playerRecord(player, index), row = waitRow(player, own);
    if (!mustWait(player, own))
        refuse();
    if (player.clock.now() - own["FuHuoTime"].number() < player.tables.rule("worldBossMinBattleCD"))
        refuse(tooEarly);
    payForNextFight(player, boss, Diamonds, row["resurrectionPrice"].number());
    own.set("FuHuoTime", player.clock.now() - row["ResurrectionTime"].number());
    own.add("FuHuoCount", 1);
}

void exchange(Player& player, const Value& request, const Value& reply)
{
    constexpr int himself = 1;
    const Value boss = player.row("mercenary", request["id"]), row = player.row(boss["ExchangeProp"].view(), request["itemId"]);
    if (request["itemId"].integer() == himself && player.findHero(player.tables("object", row["ExchangeOutput"])["role_id"].integer()).isRecord())
        refuse();
    for (int at = 1; at <= 4; ++at)
        if (const Value item = row[base::format("ExchangeProp%d", at)]; item.id() != 0)
            player.pay(item, row[base::format("ExchangePropNum%d", at)].number());
    player.give(row["ExchangeOutput"], row["ExchangeOutputNum"].number());
    reply.set("itemId", request["itemId"]);
}

// --- the schedule, which also runs when nobody is online ---

// Returns whether something happened less than a minute ago. Older events are not announced.
bool isRecent(const Realm& realm, double time) { return realm.clock.now() - time < 60; }

void announce(Realm& realm, int index, std::string_view news, std::string_view talk)
{
    const Value words = Value::record({{"boss", bossRow(realm, index)["BossName"]}, {"minutes", 10}});
    sendNewsLine(realm, news, words);
    if (!talk.empty())
        commentInWorld(realm, talk, words);
}

// Returns whether an event belongs to the latest plan. Older plans can be left over from a time when the computer's
// clock was ahead.
bool isPlanned(Realm& realm, const Value& data) { return data["plan"].integer() == state(realm)["plan"].integer(); }

void planNext(Realm& realm, double after)
{
    constexpr double announced = 600;
    const Window next = worldboss::nextWindow(realm.tables("worldBossTime"), after);
    state(realm).set("planned", next.closesAt);
    if (next.boss == 0)
        return;
    const Value data = Value::record({{"boss", next.boss}, {"opens", next.opensAt}, {"closes", next.closesAt}, {"plan", state(realm).add("plan", 1)}});
    realm.scheduleAt(next.opensAt - announced, "worldboss.soon", data);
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
    const int which = static_cast<int>(index.integer());
    const Value boss = state(realm)[index.toText()];
    if (isRecent(realm, boss["fell"].number())) {
        const std::int64_t killer = boss["killer"].id();
        const Player* const player = realm.find(killer);
        const Value words = Value::record({{"boss", bossRow(realm, which)["BossName"]}, {"name", nameOf(realm, killer)}});
        realm.pushToAll(CLI_WORLDBOSS_DIE, Value::record({{"id", which}, {"KillerPlayerId", killer}}));
        sendNews(realm, words["name"], player ? player->role()["QualityLv"].integer(1) : 1, "boss.fell", words);
        commentInWorld(realm, "boss.fell", words, killer);
    }
    if (hasRealFighters(realm, boss))
        scheduleSettling(realm, which, boss["fell"].number() + maxFightSeconds);
    else
        settle(realm, which, boss);
}

// Lets a boss leave. Clients that are in a fight with it are not notified, because they can still finish the fight.
void handleDeparture(Realm& realm, const Value& data)
{
    if (!isPlanned(realm, data))
        return;
    planNext(realm, std::max(realm.clock.now(), data["closes"].number()));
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
    const Value boss = state(realm)[data["boss"].toText()];
    if (boss["day"].integer() == Clock::dayOf(data["opens"].number()))
        settle(realm, static_cast<int>(data["boss"].integer()), boss);
}

} // namespace

const Feature worldBoss([] {
    onCommand(CLI_WORLDBOSS_LOAD, load);
    onCommand(CLI_WORLDBOSS_START, begin);
    onCommand(CLI_WORLDBOSS_END, end);
    onCommand(CLI_WORLDBOSS_BUY_SHANGHAI, buyStrength);
    onCommand(CLI_WORLDBOSS_GUYONG, hire);
    onCommand(CLI_WORLDBOSS_FUHUO, revive);
    onCommand(CLI_WORLDBOSS_DUIHUAN, exchange);
    resetDaily("DataBuff.WorldBoss.data", Value::record());
    onRoleSelected([](Player& player) {
        for (const Value& own : player.buff()["WorldBoss"]["data"].items())
            for (const char* time : {"FuHuoTime", "GoldBuyTime"})
                player.clock.correctFutureTime(own, time);
        double fell = 0;
        for (const int boss : {1, 2})
            fell = std::max(fell, state(player.realm)[std::to_string(boss)]["fell"].number());
        // From this time, a client that signs in later sees that the boss is already dead.
        player.buff().ensureRecord("WorldBoss").set("fell", fell);
    });
    onDue("worldboss.soon", [](Realm& realm, const Value& data) {
        if (isPlanned(realm, data) && isRecent(realm, data["opens"].number() - 600))
            announce(realm, static_cast<int>(data["boss"].integer()), "boss.soon", "boss.soon");
    });
    onDue("worldboss.comes", handleArrival);
    onDue("worldboss.beat", updateRegularly);
    onDue("worldboss.fell", handleDeath);
    onDue("worldboss.goes", handleDeparture);
    onDue("worldboss.settles", handleSettling);
    // Plans the next boss if the world is new, or if the last plan was made while the computer's clock was ahead.
    onRoleSelected([](Player& player) {
        const double now = player.clock.now(), planned = state(player.realm)["planned"].number(-1);
        if (planned < 0 || planned > worldboss::nextWindow(player.tables("worldBossTime"), now).closesAt)
            planNext(player.realm, now);
    });
});

} // namespace server

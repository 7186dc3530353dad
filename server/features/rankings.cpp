#include "server/commands.h"
#include "server/features/activities.h"
#include "server/features/guild.h"
#include "server/features/players.h"

#include "rules/commands.h"
#include "rules/systems.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// Rankings. Players can also bow to the players in them, to show respect. A role's field `Board` has the values by
// which it is ranked. Its field `Bows` counts how often others have bowed to it:
//   total, today  the number of bows, in total and on the day `day`
//   reputation    the reputation that the bows of this day have given
//   each          how often simulated players bow to this role each day
//   upTo          the time up to which the bows of simulated players have been counted
//   history       the bows of today and yesterday: [{char_id, char_name, time}]

namespace server {

namespace {

enum Board : int { ByLevel, ByStrength, Guilds, ByFloor, ByReputation, ByRedPackets, ByGold, BowHistory = 100, OwnBows };
// For each ranking, the field of a role's `Board` by which it is sorted. The ranking of guilds has none.
constexpr const char* fields[] = {"char_level", "zhandouli", "", "shendian_layer", "shengwang", "hongbao", "gold"};
constexpr std::size_t maxRows = 50;
// Simulated players bow to other players, to show respect, between these hours of the day.
constexpr int firstBowHour = 8, lastBowHour = 23;

int requiredLevel(Realm& realm)
{
    return static_cast<int>(realm.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::RANK_LIST)["clickLevel"].integer());
}

// Updates the values by which the player is ranked.
void updateBoard(Player& player)
{
    const Value role = player.role(), board = player.record.ensureRecord("Board");
    board.set("char_level", player.level());
    board.set("zhandouli", std::floor(strengthOfLineUp(player, player.record["PVEEmabattleData"])));
    board.set("shengwang", role["ShengWang"].number());
    board.set("gold", role["Gold"].number());
    board.set("shendian_layer", player.buff()["LongMianShenDian"]["MaxLayer"].number());
    for (const char* field : {"QualityLv", "RoleType"})
        board.set(field, role[field]);
    board.set("outfit", role["HuanHua"]["Select"]);
    board.set("vip", player.buff()["Vip"]["Lev"]);
    board.set("bows",
        player.record["Bows"]["day"].integer() == player.clock.day() ? player.record["Bows"]["today"].number() : 0);
}

// --- bows of simulated players, who bow more often to strong players ---

// Returns the share of simulated players who are weaker than `force`, from 0 to 1.
double shareOfWeakerPlayers(Realm& realm, double force)
{
    const auto& all = realm.population.all();
    const auto weaker = std::ranges::count_if(all,
        [&](std::int64_t id) { return realm.population.strengthOf(id) < force; });
    return static_cast<double>(weaker) / static_cast<double>(all.size());
}

// Returns how often simulated players bow to a player each day. `share` is from shareOfWeakerPlayers().
int bowsPerDay(double share) { return static_cast<int>(std::lround((7 + 13 * share) * (share > 0.9 ? 4 : 1))); }

// Returns the record that counts how often others have bowed to the player, and resets its daily counters on a new day.
Value bowsOf(Player& player, int today)
{
    const Value bows = player.record.ensureRecord("Bows");
    bows.ensureList("history");
    if (bows["day"].integer() != today) {
        bows.set("day", today);
        bows.set("today", 0);
        bows.set("reputation", 0);
        const Value yesterday = Value::list();
        for (const Value& entry : bows["history"].items())
            if (Clock::dayOf(entry["time"].number()) == today - 1)
                yesterday.push(entry);
        bows.set("history", yesterday);
    }
    return bows;
}
Value bowsOf(Player& player) { return bowsOf(player, player.clock.day()); }

void receiveBow(const Value& bows, std::int64_t userId, std::string_view name, double prestige, double time)
{
    const auto today = bows["day"].integer();
    bows.add("total", 1);
    if (Clock::dayOf(time) == today) {
        bows.add("today", 1);
        bows.add("reputation", prestige);
    }
    if (Clock::dayOf(time) >= today - 1)
        bows["history"].insert(0, Value::record({{"char_id", userId}, {"char_name", name}, {"time", time}}));
}

// Counts how often simulated players have bowed to the player since the last call, until `now`, but for at most three
// days. Gives the reputation for all bows at once, because clients handle only one packet per frame.
void simulateBows(Player& player, double now)
{
    constexpr double maxDays = 3;
    Realm& realm = player.realm;
    const Value bows = bowsOf(player, Clock::dayOf(now));
    if (player.level() < requiredLevel(realm)) {
        bows.set("upTo", now);
        return;
    }
    const double start = std::max(bows["upTo"].number(now), now - maxDays * TimeUtil::day);
    if (Clock::dayOf(now) == player.clock.day()) // past days keep the number of bows that was computed then
        bows.set("each",
            bowsPerDay(shareOfWeakerPlayers(realm, strengthOfLineUp(player, player.record["PVEEmabattleData"]))));
    const auto each = bows["each"].integer();
    double reputation = 0;
    for (int day = Clock::dayOf(start); day <= Clock::dayOf(now); ++day) {
        base::Random random; // seeded with the day, so that computing a day again gives the same bows
        random.reseed(static_cast<std::uint64_t>(player.record["UserID"].id() * 10000 + day));
        for (int bow = 0; bow < each; ++bow) {
            const double time = Clock::midnight(day)
                + 3600 * (firstBowHour + (lastBowHour - firstBowHour) * (bow + random.between(0, 1)) / each);
            const std::int64_t userId = randomElement(random, realm.population.all());
            const Value bowType = realm.tables("Worship", random.integer(1, 10) <= 7 ? 1 : 2);
            if (time > start && time <= now) {
                receiveBow(bows, userId, realm.population.profileOf(userId)["name"].view(),
                    bowType["prestige"].number(), time);
                reputation += bowType["prestige"].number();
            }
        }
    }
    player.give(Reputation, reputation);
    bows.set("upTo", now);
}

// --- the players in a ranking ---

// Returns the values by which a simulated player is ranked. They are computed from the player's level and strength.
Value simulatedBoard(Realm& realm, std::int64_t id)
{
    base::Random random;
    random.reseed(static_cast<std::uint64_t>(id));
    const double level = static_cast<double>(realm.population.levelOf(id)), force = realm.population.strengthOf(id);
    const double share = shareOfWeakerPlayers(realm, force);
    const double daysSince1970 = realm.clock.now() / TimeUtil::day;
    const Value board = Value::record({{"char_level", level}, {"zhandouli", std::floor(force)},
        {"shengwang", std::floor(level * level * random.between(2, 9))},
        {"gold", std::floor(level * level * random.between(30, 900))},
        {"shendian_layer", std::floor(std::max(0.0, level - 25) * random.between(0.8, 2.2))},
        {"hongbao",
            std::floor(random.between(0, 1) < 0.5 ? random.between(0, level * 4) + std::fmod(daysSince1970, 7) : 0)}});
    const double hourOfDay = (realm.clock.now() - Clock::midnight(realm.clock.day())) / 3600;
    board.set("bows",
        std::floor(bowsPerDay(share) * random.between(0.7, 1.3)
            * std::clamp((hourOfDay - firstBowHour) / (lastBowHour - firstBowHour), 0.0, 1.0)));
    return board;
}

Value rowOf(const Value& board, std::int64_t id, std::string_view name)
{
    const Value row = Value::record({{"char_id", id}, {"char_name", name}, {"mobai_today", board["bows"]}});
    for (const char* field : fields)
        if (*field)
            row.set(field, board[field].number());
    return row;
}

Value playerRows(const Player& player, int type)
{
    Realm& realm = player.realm;
    struct Entry {
        double value;
        std::int64_t id;
        Value board;
        std::string name;
    };
    std::vector<Entry> all;
    const char* field = fields[type];
    // Uses the saved values of other players, but the current ones of the player who has sent the request.
    for (const Value& role : realm.accounts.roles())
        if (const Value board = (role["UserID"] == player.record["UserID"] ? player.record : role)["Board"];
            board[field].number() > 0 && board["char_level"].integer() >= requiredLevel(realm))
            all.push_back({board[field].number(), role["UserID"].id(), board, role["RoleData"]["RoleName"].text()});
    for (const auto id : realm.population.all())
        if (realm.population.levelOf(id) >= requiredLevel(realm))
            if (const Value board = simulatedBoard(realm, id); board[field].number() > 0)
                all.push_back({board[field].number(), id, board, realm.population.profileOf(id)["name"].text()});
    std::ranges::stable_sort(all, [](const Entry& a, const Entry& b) { return a.value > b.value; });
    const Value rows = Value::list();
    for (const Entry& entry : all) {
        if (rows.size() >= maxRows)
            break;
        if (Population::isSimulated(entry.id)) {
            const Player* simulated = realm.find(entry.id);
            for (const char* boardField : {"QualityLv", "RoleType"})
                entry.board.set(boardField, simulated->role()[boardField]);
            entry.board.set("outfit", simulated->role()["HuanHua"]["Select"]);
            entry.board.set("vip", simulated->buff()["Vip"]["Lev"]);
            // simulatedBoard() only counts the bows of simulated players, so this adds those of real players.
            if (const Value realBows = simulated->record["Bows"]; realBows["day"].integer() == realm.clock.day())
                entry.board.add("bows", realBows["today"].number());
        }
        const Value row = rowOf(entry.board, entry.id, entry.name);
        for (const auto& [rowField, boardField] :
            {std::pair{"pinzhi", "QualityLv"}, {"zhiye", "RoleType"}, {"touxiang", "outfit"}, {"VipLev", "vip"}})
            row.set(rowField, entry.board[boardField]);
        row.set("mobai_today", entry.board["bows"]);
        rows.push(row);
        row.set("rank", rows.size());
    }
    return rows;
}

Value guildRows(Realm& realm)
{
    const Value rows = Value::list();
    for (const Guild& guild : allGuilds(realm))
        if (rows.size() < maxRows)
            rows.push(Value::record({{"rank", rows.size() + 1}, {"gonghui_id", guild.id()},
                {"gonghui_name", guild.name()}, {"gonghui_level", guild.level()},
                {"gonghui_member", guild.members().size()}}));
    return rows;
}

Value bowHistoryRows(Player& player)
{
    const Value rows = Value::list();
    for (const Value& entry : bowsOf(player)["history"].items())
        rows.push(Value::record({{"char_id", entry["char_id"]}, {"char_name", entry["char_name"]},
            {"mobai_time", Clock::dayOf(entry["time"].number()) == player.clock.day() ? "today" : "yesterday"},
            {"gonghui_id", guildIdOf(player.realm, entry["char_id"].id())}}));
    return rows;
}

void load(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::RANK_LIST);
    simulateBows(player, player.clock.now());
    updateBoard(player);
    const auto type = request["type"].integer(-1);
    const Value bows = bowsOf(player);
    if (type == BowHistory)
        reply.set("data", bowHistoryRows(player));
    else if (type == OwnBows)
        reply.set("data",
            Value::record({{"mobai_total", bows["total"].number()}, {"mobai_today", bows["today"].number()},
                {"shengwang_today", bows["reputation"].number()}, {"shengwang_check", ""}}));
    else if (type == Guilds)
        reply.set("data", guildRows(player.realm));
    else if (type >= ByLevel && type <= ByGold)
        reply.set("data", playerRows(player, static_cast<int>(type)));
    else
        refuse();
}

// --- bowing, and rewards for reputation ---

Value claimRecord(Player& player) { return player.buff().ensureRecord("PaiHangRecode"); }

void bow(Player& player, const Value& request, const Value& reply)
{
    enum { LevelTooLow = 2, NoBowsLeft, AlreadyBowed };
    const Value bowType = player.row("Worship", request["type"]), bowedTo = claimRecord(player).ensureList("MoBaiList");
    const auto otherId = request["playerId"].id();
    Player* const other = player.realm.find(otherId);
    if (!other || otherId == player.record["UserID"].id())
        refuse();
    if (player.level() < requiredLevel(player.realm)
        || player.buff()["Vip"]["Lev"].integer() < bowType["Viplv"].integer())
        refuse(LevelTooLow);
    if (static_cast<double>(bowedTo.size()) >= player.vip("woshiptime"))
        refuse(NoBowsLeft);
    for (const Value& id : bowedTo.items())
        if (id.id() == otherId)
            refuse(AlreadyBowed);
    bowedTo.push(otherId);
    player.give(bowType["porps"]);
    receiveBow(bowsOf(*other), player.record["UserID"].id(), player.role()["RoleName"].view(),
        bowType["prestige"].number(), player.clock.now());
    other->give(Reputation, bowType["prestige"].number());
    reply.set("playerId", otherId);
    reply.set("type", bowType["id"]);
}

Value rewardsOf(const Value& row)
{
    const Value items = Value::list();
    for (int at = 1; row[base::format("reward%d", at)].isList(); ++at)
        items.push(row[base::format("reward%d", at)]);
    return items;
}

// The types of rewards that a request can name. Players can claim a reward for today's reputation and one for bowing to
// others every day. The rewards for the total reputation (`TotalReputation`) can be claimed only once each.
enum { DailyReputation = 1, DailyBows, TotalReputation = 100 };

const char* claimFieldOf(const Value& row)
{
    return row["id"].integer() == DailyReputation ? "MeiRiShengWang" : "MeiRiMoBai";
}

bool isClaimable(Player& player, const Value& row)
{
    const Value claims = claimRecord(player);
    const double reached = row["id"].integer() == DailyReputation ? player.record["Bows"]["reputation"].number()
                                                                  : static_cast<double>(claims["MoBaiList"].size());
    return claims[claimFieldOf(row)].integer() == 0 && reached >= row["TypeValue"].number();
}

// Sends a letter with the rewards that the player has earned on the day of their last visit, but not taken. Simulated
// players have bowed to the player after this visit, too. Their bows until the end of that day are counted first,
// because they can lead to further rewards.
void sendRewards(Player& player)
{
    const Value bows = player.record["Bows"];
    if (const int lastDay = Clock::dayOf(bows["upTo"].number());
        bows.has("each") && bows["day"] == lastDay && lastDay < player.clock.day())
        simulateBows(player, Clock::midnight(lastDay + 1) - 1);
    UnclaimedRewards unclaimed;
    for (const Value& row : player.tables("EverydayPrestige").items())
        if (isClaimable(player, row))
            unclaimed.add(rewardsOf(row));
    unclaimed.send(player, "bows", "声望");
    bowsOf(player); // resets the counters for the new day
}

void claim(Player& player, const Value& request, const Value& reply)
{
    const Value claims = claimRecord(player);
    const auto type = request["type"].integer();
    reply.set("id", request["id"]);
    if (type == TotalReputation) {
        const Value row = player.row("CumulativePrestige", request["id"]);
        const Value claimed = claims.ensureRecord("LeiJiShengWang");
        if (claimed.has(row["id"].toText()) || player.amountOf(Reputation) < row["PrestigeValue"].number())
            refuse();
        claimed.set(row["id"].toText(), 1);
        return player.give(rewardsOf(row));
    }
    if (type != DailyReputation && type != DailyBows)
        refuse();
    const Value row = player.row("EverydayPrestige", type);
    if (!isClaimable(player, row))
        refuse();
    claims.set(claimFieldOf(row), 1);
    player.give(rewardsOf(row));
}

} // namespace

const Feature rankings([] {
    onCommand(CLI_LOAD_PAIHANG, load);
    onCommand(CLI_PAIHANG_MOBAI, bow);
    onCommand(CLI_MOBAI_LINGQU, claim);
    onNewDay(sendRewards); // must be registered before the next lines, which reset the record of the day
    resetDaily("DataBuff.PaiHangRecode.MoBaiList", Value::list());
    resetDaily("DataBuff.PaiHangRecode.MeiRiMoBai", 0);
    resetDaily("DataBuff.PaiHangRecode.MeiRiShengWang", 0);
    onRoleSelected([](Player& player) {
        simulateBows(player, player.clock.now());
        updateBoard(player);
    });
    addRoleMigration(5, [](Player& player) { // some roles were saved with wrong types in these fields
        if (!claimRecord(player)["MoBaiList"].isList())
            claimRecord(player).set("MoBaiList", Value::list());
        if (!claimRecord(player)["LeiJiShengWang"].isRecord())
            claimRecord(player).set("LeiJiShengWang", Value::record());
    });
});

} // namespace server

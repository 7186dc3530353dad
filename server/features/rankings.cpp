#include "server/commands.h"
#include "server/features/activities.h"
#include "server/features/guild.h"
#include "server/features/players.h"

#include "rules/commands.h"
#include "rules/systems.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// Rankings, in which players can also bow to each other. A role's field `Board` has the values by which it is ranked.
// Its field `Bows` has the bows that it has received: {total, today, reputation, day, upTo, each, history: [{char_id,
// char_name, time}]}. Simulated players bow `each` times a day; these bows have been counted up to the time `upTo`.

namespace server {

namespace {

enum Board : int { ByLevel, ByStrength, Guilds, ByFloor, ByReputation, ByRedPackets, ByGold, History = 100, Own };
constexpr const char* fields[] = {"char_level", "zhandouli", "", "shendian_layer", "shengwang", "hongbao", "gold"};
constexpr std::size_t rowsShown = 50;
constexpr int bowsFrom = 8, bowsTo = 23; // the hours between which simulated players bow

int levelNeeded(Realm& realm) { return static_cast<int>(realm.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::RANK_LIST)["clickLevel"].integer()); }

void writeBoard(Player& player)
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
    board.set("bows", player.record["Bows"]["day"].integer() == player.clock.day() ? player.record["Bows"]["today"].number() : 0);
}

// --- simulated players bow all day, and more often to strong players ---

double shareOfTheWeaker(Realm& realm, double force)
{
    const auto& all = realm.population.all();
    const auto weaker = std::ranges::count_if(all, [&](std::int64_t id) { return realm.population.strengthOf(id) < force; });
    return static_cast<double>(weaker) / static_cast<double>(all.size());
}

int bowsOfADay(double share) { return static_cast<int>(std::lround((7 + 13 * share) * (share > 0.9 ? 4 : 1))); }

Value bowsOf(Player& player, int today)
{
    const Value bows = player.record.ensureRecord("Bows");
    bows.ensureList("history");
    if (bows["day"].integer() != today) {
        bows.set("day", today);
        bows.set("today", 0);
        bows.set("reputation", 0);
        const Value yesterday = Value::list();
        for (const Value& one : bows["history"].items())
            if (Clock::dayOf(one["time"].number()) == today - 1)
                yesterday.push(one);
        bows.set("history", yesterday);
    }
    return bows;
}
Value bowsOf(Player& player) { return bowsOf(player, player.clock.day()); }

void receiveBow(const Value& bows, std::int64_t from, std::string_view name, double prestige, double time)
{
    const auto today = bows["day"].integer();
    bows.add("total", 1);
    if (Clock::dayOf(time) == today) {
        bows.add("today", 1);
        bows.add("reputation", prestige);
    }
    if (Clock::dayOf(time) >= today - 1)
        bows["history"].insert(0, Value::record({{"char_id", from}, {"char_name", name}, {"time", time}}));
}

// Adds the bows that simulated players have made since the last call until `now`, but at most those of three days. The
// reputation for all of them is given at once, because clients handle only one packet per step.
void simulateBows(Player& player, double now)
{
    constexpr double longestAway = 3;
    Realm& realm = player.realm;
    const Value bows = bowsOf(player, Clock::dayOf(now));
    if (player.level() < levelNeeded(realm)) {
        bows.set("upTo", now);
        return;
    }
    const double from = std::max(bows["upTo"].number(now), now - longestAway * TimeUtil::day);
    if (Clock::dayOf(now) == player.clock.day()) // for a past day, the number is not computed again
        bows.set("each", bowsOfADay(shareOfTheWeaker(realm, strengthOfLineUp(player, player.record["PVEEmabattleData"]))));
    const auto each = bows["each"].integer();
    double reputation = 0;
    for (int day = Clock::dayOf(from); day <= Clock::dayOf(now); ++day) {
        base::Random dice; // seeded with the day, so that a day always has the same bows
        dice.reseed(static_cast<std::uint64_t>(player.record["UserID"].id() * 10000 + day));
        for (int bow = 0; bow < each; ++bow) {
            const double time = Clock::midnight(day) + 3600 * (bowsFrom + (bowsTo - bowsFrom) * (bow + dice.between(0, 1)) / each);
            const auto& all = realm.population.all();
            const auto who = all[static_cast<std::size_t>(dice.integer(0, static_cast<std::int64_t>(all.size()) - 1))];
            const Value way = realm.tables("Worship", dice.integer(1, 10) <= 7 ? 1 : 2);
            if (time > from && time <= now) {
                receiveBow(bows, who, realm.population.profileOf(who)["name"].view(), way["prestige"].number(), time);
                reputation += way["prestige"].number();
            }
        }
    }
    player.give(Reputation, reputation);
    bows.set("upTo", now);
}

// --- boards ---

// Returns the values by which a simulated player is ranked. They are computed from the player's level and strength.
Value simulatedBoard(Realm& realm, std::int64_t id)
{
    base::Random dice;
    dice.reseed(static_cast<std::uint64_t>(id));
    const double level = static_cast<double>(realm.population.levelOf(id)), force = realm.population.strengthOf(id), share = shareOfTheWeaker(realm, force);
    const double since = realm.clock.now() / TimeUtil::day;
    const Value board = Value::record({{"char_level", level}, {"zhandouli", std::floor(force)}, {"shengwang", std::floor(level * level * dice.between(2, 9))},
        {"gold", std::floor(level * level * dice.between(30, 900))}, {"shendian_layer", std::floor(std::max(0.0, level - 25) * dice.between(0.8, 2.2))},
        {"hongbao", std::floor(dice.between(0, 1) < 0.5 ? dice.between(0, level * 4) + std::fmod(since, 7) : 0)}});
    const double today = (realm.clock.now() - Clock::midnight(realm.clock.day())) / 3600;
    board.set("bows", std::floor(bowsOfADay(share) * dice.between(0.7, 1.3) * std::clamp((today - bowsFrom) / (bowsTo - bowsFrom), 0.0, 1.0)));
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

Value players(const Player& asking, int type)
{
    Realm& realm = asking.realm;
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
        if (const Value board = (role["UserID"] == asking.record["UserID"] ? asking.record : role)["Board"]; board[field].number() > 0 && board["char_level"].integer() >= levelNeeded(realm))
            all.push_back({board[field].number(), role["UserID"].id(), board, role["RoleData"]["RoleName"].text()});
    for (const auto id : realm.population.all())
        if (realm.population.levelOf(id) >= levelNeeded(realm))
            if (const Value board = simulatedBoard(realm, id); board[field].number() > 0)
                all.push_back({board[field].number(), id, board, realm.population.profileOf(id)["name"].text()});
    std::ranges::stable_sort(all, [](const Entry& a, const Entry& b) { return a.value > b.value; });
    const Value rows = Value::list();
    for (const Entry& entry : all) {
        if (rows.size() >= rowsShown)
            break;
        if (Population::isSimulated(entry.id)) {
            const Player* person = realm.find(entry.id);
            for (const char* of : {"QualityLv", "RoleType"})
                entry.board.set(of, person->role()[of]);
            entry.board.set("outfit", person->role()["HuanHua"]["Select"]);
            entry.board.set("vip", person->buff()["Vip"]["Lev"]);
            if (const Value real = person->record["Bows"]; real["day"].integer() == realm.clock.day())
                entry.board.add("bows", real["today"].number());
        }
        const Value row = rowOf(entry.board, entry.id, entry.name);
        for (const auto& [shown, of] : {std::pair{"pinzhi", "QualityLv"}, {"zhiye", "RoleType"}, {"touxiang", "outfit"}, {"VipLev", "vip"}})
            row.set(shown, entry.board[of]);
        row.set("mobai_today", entry.board["bows"]);
        rows.push(row);
        row.set("rank", rows.size());
    }
    return rows;
}

Value guilds(Realm& realm)
{
    const Value rows = Value::list();
    for (const Guild& guild : allGuilds(realm))
        if (rows.size() < rowsShown)
            rows.push(Value::record({{"rank", rows.size() + 1}, {"gonghui_id", guild.id()}, {"gonghui_name", guild.name()}, {"gonghui_level", guild.level()},
                {"gonghui_member", guild.members().size()}}));
    return rows;
}

Value history(Player& player)
{
    const Value rows = Value::list();
    for (const Value& one : bowsOf(player)["history"].items())
        rows.push(Value::record({{"char_id", one["char_id"]}, {"char_name", one["char_name"]}, {"mobai_time", Clock::dayOf(one["time"].number()) == player.clock.day() ? "today" : "yesterday"},
            {"gonghui_id", guildIdOf(player.realm, one["char_id"].id())}}));
    return rows;
}

void load(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::RANK_LIST);
    simulateBows(player, player.clock.now());
    writeBoard(player);
    const auto type = request["type"].integer(-1);
    const Value bows = bowsOf(player);
    if (type == History)
        reply.set("data", history(player));
    else if (type == Own)
        reply.set("data", Value::record({{"mobai_total", bows["total"].number()}, {"mobai_today", bows["today"].number()}, {"shengwang_today", bows["reputation"].number()}, {"shengwang_check", ""}}));
    else if (type == Guilds)
        reply.set("data", guilds(player.realm));
    else if (type >= ByLevel && type <= ByGold)
        reply.set("data", players(player, static_cast<int>(type)));
    else
        refuse();
}

// --- bowing, and rewards for reputation ---

Value claimRecord(Player& player) { return player.buff().ensureRecord("PaiHangRecode"); }

void bow(Player& player, const Value& request, const Value& reply)
{
    enum { TooLow = 2, UsedUp, Twice };
    const Value way = player.row("Worship", request["type"]), done = claimRecord(player).ensureList("MoBaiList");
    const auto whom = request["playerId"].id();
    Player* const other = player.realm.find(whom);
    if (!other || whom == player.record["UserID"].id())
        refuse();
    if (player.level() < levelNeeded(player.realm) || player.buff()["Vip"]["Lev"].integer() < way["Viplv"].integer())
        refuse(TooLow);
    if (static_cast<double>(done.size()) >= player.vip("woshiptime"))
        refuse(UsedUp);
    for (const Value& one : done.items())
        if (one.id() == whom)
            refuse(Twice);
    done.push(whom);
    player.give(way["porps"]);
    receiveBow(bowsOf(*other), player.record["UserID"].id(), player.role()["RoleName"].view(), way["prestige"].number(), player.clock.now());
    other->give(Reputation, way["prestige"].number());
    reply.set("playerId", whom);
    reply.set("type", way["id"]);
}

Value rewardsOf(const Value& row)
{
    const Value things = Value::list();
    for (int at = 1; row[base::format("reward%d", at)].isList(); ++at)
        things.push(row[base::format("reward%d", at)]);
    return things;
}

// Types of rewards: two daily ones (for today's reputation, and for bowing to others), and permanent ones for the total
// reputation.
enum { ForReputation = 1, ForBows, ForAllReputation = 100 };

const char* claimFieldOf(const Value& row) { return row["id"].integer() == ForReputation ? "MeiRiShengWang" : "MeiRiMoBai"; }

bool isClaimable(Player& player, const Value& row)
{
    const Value own = claimRecord(player);
    const double reached = row["id"].integer() == ForReputation ? player.record["Bows"]["reputation"].number() : static_cast<double>(own["MoBaiList"].size());
    return own[claimFieldOf(row)].integer() == 0 && reached >= row["TypeValue"].number();
}

// Sends a letter with the daily rewards that the player has earned but not taken. First adds the bows that simulated
// players made on that day after the player's last visit.
void sendRewards(Player& player)
{
    const Value bows = player.record["Bows"];
    if (const int last = Clock::dayOf(bows["upTo"].number()); bows.has("each") && bows["day"] == last && last < player.clock.day())
        simulateBows(player, Clock::midnight(last + 1) - 1);
    UnclaimedRewards left;
    for (const Value& row : player.tables("EverydayPrestige").items())
        if (isClaimable(player, row))
            left.add(rewardsOf(row));
    left.send(player, "bows", "声望");
    bowsOf(player); // resets the counters for the new day
}

void claim(Player& player, const Value& request, const Value& reply)
{
    const Value own = claimRecord(player);
    const auto type = request["type"].integer();
    reply.set("id", request["id"]);
    if (type == ForAllReputation) {
        const Value row = player.row("CumulativePrestige", request["id"]), taken = own.ensureRecord("LeiJiShengWang");
        if (taken.has(row["id"].toText()) || player.amountOf(Reputation) < row["PrestigeValue"].number())
            refuse();
        taken.set(row["id"].toText(), 1);
        return player.give(rewardsOf(row));
    }
    if (type != ForReputation && type != ForBows)
        refuse();
    const Value row = player.row("EverydayPrestige", type);
    if (!isClaimable(player, row))
        refuse();
    own.set(claimFieldOf(row), 1);
    player.give(rewardsOf(row));
}

} // namespace

const Feature rankings([] {
    onCommand(CLI_LOAD_PAIHANG, load);
    onCommand(CLI_PAIHANG_MOBAI, bow);
    onCommand(CLI_MOBAI_LINGQU, claim);
    onNewDay(sendRewards); // must be registered first, because the next lines reset the record of the day
    resetDaily("DataBuff.PaiHangRecode.MoBaiList", Value::list());
    resetDaily("DataBuff.PaiHangRecode.MeiRiMoBai", 0);
    resetDaily("DataBuff.PaiHangRecode.MeiRiShengWang", 0);
    onRoleSelected([](Player& player) {
        simulateBows(player, player.clock.now());
        writeBoard(player);
    });
    addRoleMigration(5, [](Player& player) { // some roles were saved with wrong types in these fields
        if (!claimRecord(player)["MoBaiList"].isList())
            claimRecord(player).set("MoBaiList", Value::list());
        if (!claimRecord(player)["LeiJiShengWang"].isRecord())
            claimRecord(player).set("LeiJiShengWang", Value::record());
    });
});

} // namespace server

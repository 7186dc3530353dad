#include "server/features/guild.h"

#include "server/commands.h"
#include "server/features/guildlife.h"
#include "server/features/mail.h"
#include "server/features/news.h"
#include "server/features/players.h"
#include "server/features/simulatedchat.h"

#include "base/number.h"

#include "rules/commands.h"
#include "rules/systems.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// Guilds and their members. server/saved-data.md explains the fields of their records.

namespace server {

namespace {

std::string recordNameOf(std::int64_t id) { return "guild-" + std::to_string(id); }

// Returns a guild's record for reading only, or a missing value if there is no such guild.
Value readGuild(Realm& realm, std::int64_t id)
{
    const Value record = realm.accounts.store.read("shared/" + recordNameOf(id));
    return record["Members"].isRecord() ? record : Value();
}

// --- the guilds that exist from the first day on ---

bool prefersTemper(const Value& row, const Value& temper) { return row["likes"].indexOf(temper) >= 0; }

} // namespace

// The table `guilds` gives each guild a size, so that every world has the same large and small guilds. The larger the
// share of free places is, the more likely a guild is chosen. In a new world, players with high levels choose first, so
// this distributes them evenly, which makes wars fair. Guilds that prefer the player's temper are chosen more often,
// too.
std::int64_t chooseGuild(Realm& realm, std::int64_t userId, base::Random& random)
{
    constexpr double temperFactor = 3, evenness = 16;
    std::vector<std::int64_t> candidates;
    std::vector<double> weights;
    double sum = 0;
    for (const Value& row : realm.tables("guilds").items()) {
        const auto memberCount = static_cast<double>(readGuild(realm, row["id"].integer())["Members"].size());
        const double freeShare = 1 - memberCount / row["members"].number();
        const bool isDissolved = memberCount == 0;
        if (isDissolved || row["level"].integer() > realm.population.levelOf(userId) || freeShare <= 0)
            continue;
        candidates.push_back(row["id"].integer());
        const bool fits = prefersTemper(row, realm.population.profileOf(userId)["temper"]);
        sum += std::pow(freeShare, evenness) * (fits ? temperFactor : 1);
        weights.push_back(sum);
    }
    const double drawn = random.between(0, sum);
    for (std::size_t index = 0; index < candidates.size(); ++index)
        if (drawn < weights[index])
            return candidates[index];
    return 0;
}

namespace {

Value newRecord(Realm& realm, std::int64_t id, const Value& name, const Value& notice)
{
    const Value guild = realm.sharedRecord(recordNameOf(id));
    guild.clear();
    for (const auto& [field, value] :
        {Value::Entry{"id", id}, {"GongHuiName", name}, {"Lev", 1}, {"HuoYueDu", 0}, {"GongGao", notice}, {"ShenHe", 0},
            {"flag", nullptr}, {"voiceChairman", Value::list()}, {"autosign", 0}, {"autosendmail", 0},
            {"Members", Value::record()}, {"RelayList", Value::record()}, {"upTo", realm.clock.now()}})
        guild.set(field, value);
    return guild;
}

// Finds a guild for each simulated player who has none, the highest levels first. A few stay without a guild.
void assignToGuilds(Realm& realm, const Value& homes)
{
    constexpr double noGuildChance = 0.05;
    std::vector<std::int64_t> players = realm.population.all();
    std::ranges::stable_sort(players, std::greater<>(),
        [&](std::int64_t userId) { return realm.population.levelOf(userId); });
    const auto minLevel = realm.tables("systemFunction", OPEN_SYSTEM_LEVEL_TYPE::UNION)["unLockLevel"].integer();
    for (const std::int64_t userId : players) {
        base::Random random;
        random.reseed(static_cast<std::uint64_t>(userId));
        if (homes.has(std::to_string(userId)) || realm.population.levelOf(userId) < minLevel
            || random.chance(noGuildChance))
            continue;
        if (const auto id = chooseGuild(realm, userId, random)) {
            realm.sharedRecord(recordNameOf(id))["Members"].set(std::to_string(userId), Value::record());
            homes.set(std::to_string(userId), id);
        }
    }
}

// Migrates older worlds, which began with more guilds, most of them nearly empty. Removes the guilds that are no longer
// in the table, and distributes the simulated players again. Guilds with real players stay as they are.
void migrateGuilds(Realm& realm, const Value& index)
{
    constexpr std::int64_t lastSimulatedId = 40; // older worlds began with guilds up to this id
    const Value ids = index["ids"];
    for (const Value& id : ids.clone().items()) {
        const Guild guild{realm, id.integer() > lastSimulatedId ? Value() : readGuild(realm, id.integer())};
        if (!guild.record.isRecord() || guild.hasRealPlayers())
            continue;
        const bool isInTable = realm.tables("guilds").has(id.toText());
        const Value record = realm.sharedRecord(recordNameOf(id.integer()));
        for (const std::int64_t member : guild.members())
            if (!isInTable || member != guild.leader()) {
                index["homes"].remove(std::to_string(member));
                record["Members"].remove(std::to_string(member));
            }
        record.set("voiceChairman", Value::list());
        if (!isInTable)
            ids.removeAt(static_cast<std::size_t>(ids.indexOf(id)));
    }
    assignToGuilds(realm, index["homes"]);
}

// Adds guilds that exist to the list of all guilds. The list can be empty although there are guilds, because a damaged
// disk may have removed it.
void restoreGuildList(Realm& realm, const Value& ids, const Value& homes)
{
    constexpr std::string_view prefix = "shared/guild-";
    for (const std::string& name : realm.accounts.store.namesWithPrefix(prefix)) {
        const auto id = base::parseInteger(name.substr(prefix.size())).value_or(0);
        const Value guild = readGuild(realm, id);
        if (guild["Members"].empty()) // the guild was dissolved
            continue;
        ids.push(id);
        for (const auto& [member, details] : guild["Members"].fields())
            if (Population::isSimulated(member.id()))
                homes.set(member.view(), id);
    }
}

void createFirstGuilds(Realm& realm, const Value& index)
{
    // The simulation of the first guilds begins this long before the current time, so that the guilds already have a
    // history.
    constexpr double simulatedTime = 4 * TimeUtil::day;
    const Value ids = index.ensureList("ids"), homes = index.ensureRecord("homes"), newGuilds = Value::list();
    restoreGuildList(realm, ids, homes);
    for (const Value& row : realm.tables("guilds").items()) {
        const auto id = row["id"].integer(), leader = firstSimulatedId + row["leader"].integer() - 1;
        if (ids.indexOf(id) >= 0 || homes.has(std::to_string(leader)))
            continue;
        const Value guild = newRecord(realm, id, row["name"], row["notice"]);
        guild.set("ShenHe", row["asks"].integer());
        guild.set("HuiZhangId", leader);
        guild.set("autosign", 1);
        guild.set("flag", id * 7 % 100 + 1); // each guild has a different banner
        guild.set("upTo", realm.clock.now() - simulatedTime);
        guild["Members"].set(std::to_string(leader), Value::record());
        homes.set(std::to_string(leader), id);
        ids.push(id);
        newGuilds.push(id);
    }
    assignToGuilds(realm, homes);
    for (const Value& id : newGuilds.items()) { // guilds with many members start at a higher level
        const Value guild = realm.sharedRecord(recordNameOf(id.integer()));
        const Value levels = realm.tables("gilde_lv");
        const auto level = std::min<std::int64_t>(9, 1 + static_cast<std::int64_t>(guild["Members"].size()) / 3);
        const double levelStart = levels[level]["active"].number();
        const double nextLevelStart = levels[level + 1]["active"].number();
        guild.set("Lev", level);
        const double progress = std::fmod(static_cast<double>(id.integer()) * 0.618, 1);
        guild.set("HuoYueDu", std::floor(levelStart + (nextLevelStart - levelStart) * progress));
    }
}

// Returns the record `shared/guilds`, which lists all guilds. The first call in a new world creates the first guilds.
Value guildIndex(Realm& realm)
{
    const Value index = realm.sharedRecord("guilds");
    if (!index.has("ids"))
        createFirstGuilds(realm, index);
    else if (!index.has("gathered"))
        migrateGuilds(realm, index);
    if (!index.has("gathered"))
        index.set("gathered", true);
    return index;
}

} // namespace

double guildRule(Realm& realm, std::string_view name) { return realm.tables("gilde")[name]["value"].number(); }

namespace {

// Returns the guild's id if the guild lists the player as a member, otherwise 0.
std::int64_t idIfMember(Realm& realm, std::int64_t guild, std::int64_t userId)
{
    return guild != 0 && readGuild(realm, guild)["Members"].has(std::to_string(userId)) ? guild : 0;
}

} // namespace

std::int64_t guildIdOf(Realm& realm, std::int64_t userId)
{
    if (Population::isSimulated(userId))
        return idIfMember(realm, guildIndex(realm)["homes"][std::to_string(userId)].id(), userId);
    const Player* const player = realm.find(userId);
    return player ? guildIdOf(*player) : 0;
}

std::int64_t guildIdOf(const Player& player)
{
    const auto userId = player.record["UserID"].id();
    return Population::isSimulated(userId) ? guildIdOf(player.realm, userId)
                                           : idIfMember(player.realm, player.buff()["GongHui"]["id"].id(), userId);
}

void restoreMembership(const Player& player)
{
    const Value membership = player.buff().ensureRecord("GongHui");
    for (const Value& id : guildIndex(player.realm)["ids"].items())
        if (membership["id"].id() == 0
            && readGuild(player.realm, id.id())["Members"].has(player.record["UserID"].toText()))
            membership.set("id", id);
}

std::string guildNameOf(const Player& player)
{
    return readGuild(player.realm, guildIdOf(player))["GongHuiName"].text();
}

Guild savedGuild(Realm& realm, const Value& id)
{
    const bool exists = guildIndex(realm)["ids"].indexOf(id.id()) >= 0 && readGuild(realm, id.id()).isRecord();
    return {realm, exists ? realm.sharedRecord(recordNameOf(id.id())) : Value()};
}

namespace {

// Returns whether the player is a member of this guild according to both the guild's and the player's record.
bool isConfirmedMember(const Guild& guild, std::int64_t userId)
{
    if (!guild.member(userId).isRecord())
        return false;
    if (Population::isSimulated(userId))
        return guildIndex(guild.realm)["homes"][std::to_string(userId)].id() == guild.id();
    const Value account = guild.realm.accounts.byRole(userId);
    for (const Value& role : account["roles"].items())
        if (role["UserID"].id() == userId)
            // Damaged accounts count as members, because restoreMembership() will repair them.
            return account["torn"].boolean() || role["DataBuff"]["GongHui"]["id"].id() == guild.id();
    return false;
}

// Removes members who no longer exist, or who are in another guild. This can happen when a record was lost or restored.
// All members are checked once a day, and also as soon as the leader is not a valid member.
void removeInvalidMembers(const Guild& guild)
{
    const bool isNewDay = Clock::dayOf(guild.record["upTo"].number()) != guild.realm.clock.day();
    if (isNewDay || !isConfirmedMember(guild, guild.leader()))
        for (const std::int64_t id : guild.members())
            if (!isConfirmedMember(guild, id))
                guild.eraseMember(id);
    if (!guild.member(guild.leader()).isRecord())
        guild.eraseMember(guild.leader());
}

// Returns the member who should become the leader: a vice-leader if there is one, otherwise the strongest member.
std::int64_t chooseLeader(const Guild& guild, std::vector<std::int64_t> candidates)
{
    std::vector<std::int64_t> vices;
    std::ranges::copy_if(candidates, std::back_inserter(vices), [&](std::int64_t id) { return guild.isVice(id); });
    if (!vices.empty())
        candidates = vices;
    return *std::ranges::max_element(candidates, {},
        [&](std::int64_t id) { return strengthOfMember(guild.realm, id); });
}

// Makes another real player the leader if the leader has not signed in for some days, because only the leader can
// accept new members, appoint vice-leaders and change the guild's settings. Both players get a letter. This is checked
// once a day. Simulated members never replace a real player, because players who are alone with simulated members would
// lose their guild during a holiday.
void replaceAbsentLeader(const Guild& guild)
{
    Realm& realm = guild.realm;
    const int today = realm.clock.day(), maxDays = static_cast<int>(guildRule(realm, "autu_transfer"));
    if (Clock::dayOf(guild.record["upTo"].number()) == today || Population::isSimulated(guild.leader()))
        return;
    // `loginDay` is the last login with this role. The last login with the account would not do, because the player may
    // now use another role.
    const auto isAbsent = [&](std::int64_t id) {
        const Player* const player = realm.find(id);
        return !player || (!isOnline(*player) && today - player->buff()["loginDay"].integer(today) > maxDays);
    };
    Player* const formerLeader = realm.find(guild.leader());
    if (!formerLeader || !isAbsent(guild.leader()))
        return;
    std::vector<std::int64_t> candidates = guild.members();
    std::erase_if(candidates, [&](std::int64_t id) { return Population::isSimulated(id) || isAbsent(id); });
    if (candidates.empty())
        return;
    guild.setLeader(chooseLeader(guild, candidates));
    guild.reloadForMembers(0);
    Player& newLeader = *realm.find(guild.leader());
    const Value words = Value::record({{"guild", guild.name()}, {"former", formerLeader->role()["RoleName"]},
        {"new", newLeader.role()["RoleName"]}});
    sendEventLetter(*formerLeader, "guildLeaderReplaced", words);
    sendEventLetter(newLeader, "guildLeaderChosen", words);
}

} // namespace

Guild findGuild(Realm& realm, const Value& id)
{
    if (const Guild guild = savedGuild(realm, id); guild.record.isRecord())
        removeInvalidMembers(guild);
    const Guild guild = savedGuild(realm, id);
    if (guild.record.isRecord()) {
        replaceAbsentLeader(guild);
        simulateUntilNow(guild);
    }
    return guild;
}

Guild ownGuild(const Player& player)
{
    const Guild guild = findGuild(player.realm, guildIdOf(player));
    return guild.record.isRecord() && guild.member(player.record["UserID"].id()).isRecord() ? guild : (refuse(), guild);
}

Guild createGuild(Player& leader, std::string_view name)
{
    Realm& realm = leader.realm;
    const Value ids = guildIndex(realm)["ids"];
    for (const Value& id : ids.items())
        if (readGuild(realm, id.integer())["GongHuiName"].view() == name)
            refuse();
    const Guild guild{
        realm, newRecord(realm, realm.accounts.nextNumber(), name, realm.tables("gilde")["default_notice"]["value"])};
    ids.push(guild.id());
    guild.record.set("HuiZhangId", leader.record["UserID"]);
    guild.addMember(guild.leader());
    return guild;
}

std::vector<Guild> allGuilds(Realm& realm)
{
    const Value records = Value::list();
    for (const Value& id : guildIndex(realm)["ids"].items())
        if (const Guild guild = findGuild(realm, id); guild.record.isRecord())
            records.push(guild.record);
    records.sort([](const Value& a, const Value& b) { return a["HuoYueDu"].number() > b["HuoYueDu"].number(); });
    std::vector<Guild> all;
    for (const Value& record : records.items())
        all.push_back({realm, record});
    return all;
}

double Guild::maxMembers() const
{
    return guildRule(realm, "gildelv_1_renshu")
        + guildRule(realm, "gildelv_up_renshu") * static_cast<double>(level() - 1);
}

std::vector<std::int64_t> Guild::members() const
{
    std::vector<std::int64_t> ids;
    for (const Value& id : record["Members"].keysById())
        ids.push_back(id.id());
    return ids;
}

Value Guild::member(std::int64_t userId) const { return record["Members"][std::to_string(userId)]; }

bool Guild::hasRealPlayers() const
{
    return record.isRecord() && !std::ranges::all_of(members(), Population::isSimulated);
}

bool Guild::isVice(std::int64_t userId) const
{
    return record["voiceChairman"].indexOf(userId) >= 0;
}

bool Guild::isEventRecent() const
{
    constexpr double maxEventAge = 600;
    return realm.clock.now() - record["upTo"].number() < maxEventAge; // `upTo` has the event's time
}

void Guild::addDkp(std::int64_t userId, double dkp) const
{
    if (const Value entry = member(userId); entry.isRecord())
        entry.add("DKP", dkp);
}

void Guild::addActivity(double amount) const
{
    const double activity = record.add("HuoYueDu", amount);
    while (realm.tables("gilde_lv").has(std::to_string(level() + 1))
        && realm.tables("gilde_lv", level() + 1)["active"].number() <= activity) {
        record.set("Lev", level() + 1);
        const Value words = Value::record({{"guild", name()}, {"level", level()}});
        comment("levelup", words);
        if (isEventRecent())
            sendNews(realm, name(), 1, "guild.level", words);
    }
}

void Guild::pushToMembers(Command command, const Value& fields, std::int64_t except) const
{
    realm.pushToSome(command, fields, [&](const Player& player) {
        const auto userId = player.record["UserID"].id();
        return userId != except && member(userId).isRecord();
    });
}

void Guild::reloadForMembers(std::int64_t except) const
{
    enum { NewLeader = 4 }; // a client that receives this state requests the guild's whole record
    pushToMembers(CLI_GONGHUI_CHANGE, Value::record({{"state", NewLeader}, {"id", leader()}}), except);
}

namespace {

// Returns whether simulated members may comment on the event that is being carried out or simulated. They don't comment
// if no real player is in the guild.
bool canMembersTalk(const Guild& guild) { return guild.isEventRecent() && guild.hasRealPlayers(); }

Value idsOf(const Guild& guild)
{
    const Value ids = Value::list();
    for (const std::int64_t member : guild.members())
        ids.push(member);
    return ids;
}

} // namespace

void Guild::comment(std::string_view event, const Value& details, std::int64_t subject) const
{
    if (canMembersTalk(*this))
        commentInGuild(realm, id(), idsOf(*this), event, details, subject);
}

void Guild::commentAs(std::int64_t speaker, std::string_view event, const Value& details) const
{
    if (canMembersTalk(*this))
        commentAsMember(realm, id(), speaker, event, details);
}

void Guild::answerMessage(std::int64_t sender, std::string_view text) const
{
    answerInGuild(realm, id(), idsOf(*this), sender, text);
}

void Guild::addMember(std::int64_t userId) const
{
    record["Members"].set(std::to_string(userId), Value::record({{"since", std::floor(realm.clock.now())}}));
    record["RelayList"].remove(std::to_string(userId));
    if (Population::isSimulated(userId))
        return guildIndex(realm)["homes"].set(std::to_string(userId), id());
    Player& player = *realm.find(userId);
    const Value membership = player.buff().ensureRecord("GongHui");
    membership.set("id", id());
    membership.set("LastQuitTime", 0);
    membership.set("RequestList", Value::record());
    membership.set("TiaoZhanCount", player.vip("guildcopymax"));
    membership.set("LastTiaoZhanTime", std::floor(realm.clock.now()));
}

void Guild::setLeader(std::int64_t userId) const
{
    record.set("HuiZhangId", userId);
    removeVice(userId);
}

void Guild::removeVice(std::int64_t userId) const
{
    const Value vices = record.ensureList("voiceChairman");
    if (const int at = vices.indexOf(userId); at >= 0)
        vices.removeAt(static_cast<std::size_t>(at));
}

void Guild::removeMember(std::int64_t userId) const
{
    if (Population::isSimulated(userId))
        guildIndex(realm)["homes"].remove(std::to_string(userId));
    else if (Player* const player = realm.find(userId)) {
        const Value membership = player->buff().ensureRecord("GongHui");
        membership.set("id", 0);
        membership.set("LastQuitTime", std::floor(realm.clock.now()));
        membership.set("RequestList", Value::record());
    }
    eraseMember(userId);
}

void Guild::eraseMember(std::int64_t userId) const
{
    record["Members"].remove(std::to_string(userId));
    record.ensureRecord("damage").remove(std::to_string(userId)); // the ranking of today's raids is only for members
    removeVice(userId);
    if (members().empty()) {
        const Value ids = guildIndex(realm)["ids"];
        if (const int at = ids.indexOf(id()); at >= 0)
            ids.removeAt(static_cast<std::size_t>(at));
        return;
    }
    if (leader() != userId)
        return;
    setLeader(chooseLeader(*this, members()));
    reloadForMembers(userId);
}

} // namespace server

/*
 * Handles the client's guild commands and moves players into and out of guilds. A request to join
 * either admits the player at once or is noted twice, in the player's record and, by
 * addJoinRequest(), in the guild's. A real leader then answers through answerJoinRequests(), a
 * simulated one through the timed event of answerForLeader(). Both continue in answerJoinRequest()
 * and, if the answer is yes, in admitMember(), which the simulation of guilds uses as well.
 * Commands that change ranks or the notice check the player's rank first and finally make the
 * other members' clients load the guild again.
 */
#include "server/commands.h"
#include "server/features/guildlife.h"
#include "server/features/mail.h"
#include "server/features/players.h"
#include "server/features/warweek.h"

#include "base/utf8.h"
#include "native/forbiddenwords.h"
#include "rules/commands.h"
#include "rules/guildname.h"
#include "rules/systems.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

// Membership in guilds: creating, joining and leaving a guild, and its ranks.

namespace server {

namespace {

// The client gets these numbers as they are, so a new constant must not shift the others: Refused
// is 3, and Left starts again at 5.
enum MembershipChange { Asked = 1, Joined, Refused, Left = 5, Expelled }; // `state` of CLI_GONGHUI_CHANGE

Value idOf(const Player& player) { return player.record["UserID"]; }

Value nameOf(Player& player) { return player.role()["RoleName"]; }

bool isLeader(const Guild& guild, const Player& player) { return guild.leader() == idOf(player).id(); }

// Returns the guild that the player leads. Refuses if the player is not a leader.
Guild requireLedGuild(const Player& player)
{
    const Guild guild = ownGuild(player);
    // Callers rely on refuse() not returning. `guild` after the comma just gives both branches the
    // same type.
    return isLeader(guild, player) ? guild : (refuse(), guild);
}

void sendGuildLetter(Player& to, std::string_view event, const Guild& guild)
{
    sendEventLetter(to, event, Value::record({{"guild", guild.name()}}));
}

void refuseIfInGuild(Player& player)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::UNION);
    const Value membership = player.buff()["GongHui"];
    // `outgilde_cd` is in hours: with 24, a player who left a guild can't create or join another
    // for 86400 seconds.
    if (membership["id"].id() != 0
        || player.clock.now() - membership["LastQuitTime"].number() < guildRule(player.realm, "outgilde_cd") * 3600)
        refuse();
}

// --- what members see ---

Value briefMemberRecord(Player& member)
{
    const Value brief = briefRecord(member);
    return Value::record({{"Name", brief["RoleName"]}, {"RoleType", brief["RoleType"]}, {"Lev", brief["Lev"]},
        {"QualityLv", brief["QualityLv"]}, {"VipLev", brief["VipLev"]}, {"HuanHua", brief["HuanHua"]},
        {"ZhanDouLi", std::floor(strengthOfMember(member.realm, idOf(member).id()))}});
}

Value memberRecord(const Guild& guild, Player& member)
{
    const Value entry = guild.member(idOf(member).id()), result = briefMemberRecord(member), games = entry["Roll"];
    const int today = member.clock.day(), dayOfYear = member.clock.dayOfYear();
    // The guild saves running day numbers, but the client gets days of the year. If today is day
    // 812 and the 45th of the year, a saved 812 becomes 45, while 811 or a missing value becomes
    // -1.
    const auto dateIfToday = [&](const char* field) { return entry[field].integer(-1) == today ? dayOfYear : -1; };
    result.set("LastLoginTime", lastSeen(member));
    result.set("DKP", entry["DKP"].number());
    result.set("GongXianDu", entry["GongXianDu"].number());
    result.set("MeiRiDay", dateIfToday("took"));
    result.set("JuanZeng",
        Value::record({{"LastDay", dateIfToday("gave")}, {"TotalCount", dateIfToday("gave") < 0 ? 0 : 1},
            {"LastSelect", entry["gift"].integer()}}));
    // `Count` may be from an earlier day, because throwDice() resets it at the next throw, so it
    // is sent as 0 then. The other three counters stay until the player collects the winnings.
    result.set("Roll",
        Value::record({{"Count", games["day"].integer() == today ? games["Count"].integer() : 0},
            {"BeiDongWin", games["BeiDongWin"].number()}, {"BeiDongLost", games["BeiDongLost"].number()},
            {"BeiDongPing", games["BeiDongPing"].number()}}));
    result.set("RollResult", entry["RollResult"].isList() ? entry["RollResult"].clone() : Value::list());
    result.set("autosign", entry["autosign"].integer());
    result.set("autosendmail", entry["autosendmail"].integer());
    return result;
}

// Returns whether a player who has requested to join the guild can still be accepted. When a real player joins any
// guild, all requests of this player are withdrawn: `RequestList` in the player's own record is emptied, but the
// `RelayList` of each guild still contains them.
bool isRequestOpen(const Guild& guild, std::int64_t userId)
{
    const Player* const player = guild.realm.find(userId);
    // Simulated players needn't have an entry in a `RequestList`, since addJoinRequest() writes
    // just the guild's list. For them, canJoin() decides alone.
    return player && canJoin(guild.realm, userId)
        && (Population::isSimulated(userId)
            || player->buff()["GongHui"]["RequestList"].has(std::to_string(guild.id())));
}

// Returns the players who have requested to join the guild and wait for an answer. Removes requests that have expired
// or were withdrawn.
Value pendingRequests(const Guild& guild)
{
    const Value requests = guild.record.ensureRecord("RelayList"), result = Value::record();
    // Runs over the keys because the body removes entries from `requests`, which is the guild's
    // own list. `invalid_time` is in hours: with 48, a request is dropped after 172800 seconds.
    for (const Value& id : requests.keysById()) {
        const double age = guild.realm.clock.now() - requests[id].number();
        if (age > guildRule(guild.realm, "invalid_time") * 3600 || !isRequestOpen(guild, id.id()))
            requests.remove(id.view());
        else
            result.set(id, briefMemberRecord(*guild.realm.find(id.id())));
    }
    return result;
}

void load(Player& player, const Value&, const Value& reply)
{
    // Also counts the new day for players who stay online past midnight and so don't select their
    // role again.
    countLogin(player);
    const Guild guild = ownGuild(player);
    const Value result = Value::record(), members = Value::record();
    for (const char* field : {"id", "GongHuiName", "Lev", "HuoYueDu", "GongGao", "ShenHe", "flag", "HuiZhangId",
             "voiceChairman", "autosign", "autosendmail"})
        result.set(field, guild.record[field].clone());
    for (const std::int64_t id : guild.members())
        if (Player* const member = guild.realm.find(id))
            members.set(std::to_string(id), memberRecord(guild, *member));
    result.set("Members", members);
    result.set("HuiZhangName", members[std::to_string(guild.leader())]["Name"]);
    result.set("RelayList", isLeader(guild, player) ? pendingRequests(guild) : Value::record());
    result.set("warReward", warweek::rewardTime(player.realm, warweek::currentWar(player.realm), idOf(player).id()));
    reply.set("data", result);
    player.regenerate();
    // The number of raids that the player can still fight. New members start with the maximum number.
    for (const char* field : {"TiaoZhanCount", "BuyTiaoZhanCount", "LastTiaoZhanTime"})
        reply.set(field, player.buff()["GongHui"][field]);
}

void list(Player& player, const Value&, const Value& reply)
{
    const Value rows = Value::list();
    for (const Guild& guild : allGuilds(player.realm)) {
        const Player* const leader = player.realm.find(guild.leader());
        const Value role = leader ? leader->role() : Value();
        rows.push(Value::record({{"id", guild.id()}, {"name", guild.name()}, {"lev", guild.level()},
            {"nums", guild.members().size()}, {"HuiZhangName", role["RoleName"]}, {"QualityLv", role["QualityLv"]},
            {"shenHe", guild.record["ShenHe"]}}));
    }
    reply.set("data", rows);
}

// --- creating and joining a guild ---

void create(Player& player, const Value& request, const Value& reply)
{
    refuseIfInGuild(player);
    const std::string name = request["name"].text();
    if (!native::isAllowedName(name, guildName::minLength, guildName::maxLength, player.tables("forbidden")))
        refuse();
    const double price = guildRule(player.realm, "create_cost");
    // Paid before the guild exists. If createGuild() refuses a name that is taken, the payment is
    // undone, too.
    player.pay(Diamonds, price);
    reply.set("id", createGuild(player, name).id());
    reply.set("KeJin", price);
}

void requestToJoin(Player& player, const Value& request, const Value& reply)
{
    refuseIfInGuild(player);
    const Guild guild = findGuild(player.realm, request["id"]);
    if (guild.record.missing() || static_cast<double>(guild.members().size()) >= guild.maxMembers())
        refuse();
    reply.set("id", guild.id());
    // 0 means that players join without approval. `AddGongHui` tells the client what happened: 1
    // if the player is now a member, 0 if the request waits for an answer.
    if (guild.record["ShenHe"].integer() == 0) {
        reply.set("AddGongHui", 1);
        return admitMember(guild, player);
    }
    const Value openRequests = player.buff()["GongHui"].ensureRecord("RequestList");
    // Expired requests are removed first, so that they don't count towards `apply_max`.
    for (const Value& id : openRequests.keysById())
        if (player.clock.now() - openRequests[id].number() > guildRule(player.realm, "invalid_time") * 3600)
            openRequests.remove(id.view());
    if (static_cast<double>(openRequests.size()) >= guildRule(player.realm, "apply_max"))
        refuse();
    // This entry is needed in addition to the one that addJoinRequest() makes: isRequestOpen()
    // treats a real player's request that is missing here as withdrawn.
    openRequests.set(std::to_string(guild.id()), std::floor(player.clock.now()));
    reply.set("AddGongHui", 0);
    addJoinRequest(guild, idOf(player).id());
}

void answerJoinRequests(Player& player, const Value& request, const Value& reply)
{
    enum { InOtherGuild = 3 };
    const Guild guild = requireLedGuild(player);
    const Value openRequests = guild.record.ensureRecord("RelayList");
    for (const auto& [id, accepts] : request["RelayList"].fields()) {
        // The size is read again for each accepted player, because admitting one changes it. With
        // one free place and two accepted players, the second leads to refuse(), which undoes the
        // first admission, too. An id without a request also refuses the whole answer.
        if (!openRequests.has(id.view())
            || (accepts.integer() == 1 && static_cast<double>(guild.members().size()) >= guild.maxMembers()))
            refuse();
        openRequests.remove(id.view());
        if (isRequestOpen(guild, id.id()))
            answerJoinRequest(guild, id.id(), accepts.integer() == 1);
        else if (accepts.integer() == 1)
            // The player has joined another guild. This only sets the result. refuse() would undo all changes, and the
            // request to join would stay in the list.
            reply.set("result", InOtherGuild);
    }
    reply.set("RelayList", pendingRequests(guild));
}

// --- ranks, and leaving ---

void quit(Player& player, const Value&, const Value&)
{
    const Guild guild = ownGuild(player);
    // Comes before the message, so the player who leaves doesn't get it. The guild may have no
    // members afterwards, and then nobody is left to comment.
    guild.removeMember(idOf(player).id());
    guild.pushToMembers(CLI_GONGHUI_CHANGE,
        Value::record({{"state", Left}, {"id", idOf(player)}, {"Name", nameOf(player)}}));
    if (!guild.members().empty())
        guild.comment("left", Value::record({{"name", nameOf(player)}}));
}

void expel(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const auto id = request["id"].id();
    // Protects the leader and the vice-leaders. Since a player needs one of these ranks to expel
    // others, this also keeps them from expelling themselves.
    const bool hasNoRank = guild.member(id).isRecord() && id != guild.leader() && !guild.isVice(id);
    if (!hasNoRank || !(isLeader(guild, player) || guild.isVice(idOf(player).id())))
        refuse();
    Player* const member = player.realm.find(id);
    const Value change = Value::record({{"state", Expelled}, {"id", id},
        {"Name", member ? nameOf(*member) : Value("")}});
    // Sent before removeMember(), so that the expelled member receives it, too.
    guild.pushToMembers(CLI_GONGHUI_CHANGE, change, idOf(player).id());
    guild.removeMember(id);
    if (member)
        sendGuildLetter(*member, "guildLeft", guild);
    reply.set("id", id);
}

void handOver(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = requireLedGuild(player);
    const auto id = request["id"].id();
    if (!guild.isVice(id))
        refuse();
    guild.setLeader(id);
    guild.reloadForMembers(idOf(player).id());
    reply.set("id", id);
}

void appoint(Player& player, const Value& request, const Value&)
{
    const Guild guild = requireLedGuild(player);
    const auto id = request["playerId"].id();
    const Value vices = guild.record.ensureList("voiceChairman");
    const bool shouldBeVice = request["type"].integer() == 1;
    // Also refuses orders that would change nothing, such as appointing a vice-leader again.
    // removeAt() below relies on this, because it needs the position of an id that is in the list.
    if (!guild.member(id).isRecord() || id == guild.leader() || shouldBeVice == guild.isVice(id))
        refuse();
    if (shouldBeVice
        && static_cast<std::int64_t>(vices.size()) >= player.tables("gilde_lv", guild.level())["viceNum"].integer())
        refuse();
    if (shouldBeVice)
        vices.push(id);
    else
        vices.removeAt(static_cast<std::size_t>(vices.indexOf(id)));
    guild.reloadForMembers(idOf(player).id());
}

void writeNotice(Player& player, const Value& request, const Value&)
{
    constexpr std::size_t maxLength = 100;
    const Guild guild = requireLedGuild(player);
    // Made valid first, so that the length and the forbidden words are checked on exactly the text
    // that is saved.
    const std::string text = base::utf8::toValidUtf8(request["mess"].text());
    if (base::utf8::length(text) > maxLength || native::forbiddenWords(player.tables("forbidden")).dict_isMatch(text))
        refuse();
    guild.record.set("GongGao", text);
    guild.reloadForMembers(idOf(player).id());
}

void setNeedsApproval(Player& player, const Value& request, const Value&)
{
    // Stored as 0 or 1 because the readers differ: requestToJoin() tests for 0, simulateJoining()
    // for 1. With a 2, real players would have to wait while simulated ones joined at once.
    requireLedGuild(player).record.set("ShenHe", request["ShenHe"].integer() == 0 ? 0 : 1);
}

} // namespace

void admitMember(const Guild& guild, Player& player)
{
    const auto userId = idOf(player).id();
    // A simulated player may come from another guild (see canJoin()) and has to leave it first, so
    // as not to be a member of both.
    if (const auto home = guildIdOf(guild.realm, userId))
        savedGuild(guild.realm, home).removeMember(userId);
    guild.addMember(userId);
    // Sent after addMember(), so that the new member gets it, too.
    guild.pushToMembers(CLI_GONGHUI_CHANGE,
        Value::record({{"state", Joined}, {"id", guild.id()}, {"Name", nameOf(player)}}));
    guild.comment("joined", Value::record({{"name", nameOf(player)}}), userId);
}

void addJoinRequest(const Guild& guild, std::int64_t userId)
{
    Realm& realm = guild.realm;
    guild.record.ensureRecord("RelayList").set(std::to_string(userId), std::floor(realm.clock.now()));
    // A real leader is told at once and decides later. Otherwise, answerForLeader() is due after
    // 20 to 90 seconds. The realm must be able to find the player `userId`, whose random numbers
    // set this delay.
    if (Player* const leader = realm.find(guild.leader()); leader && !Population::isSimulated(guild.leader()))
        return leader->push(CLI_GONGHUI_CHANGE, Value::record({{"state", Asked}, {"id", userId}}));
    realm.scheduleAfter(realm.find(userId)->random.between(20, 90), "guild.answer",
        Value::record({{"guild", guild.id()}, {"who", userId}}));
}

// Callers have to remove the request from the guild's `RelayList`, and check isRequestOpen() and
// the free places, because this function does none of it.
void answerJoinRequest(const Guild& guild, std::int64_t userId, bool accepts)
{
    Player* const player = guild.realm.find(userId);
    if (!player)
        return;
    if (accepts) {
        admitMember(guild, *player);
        return sendGuildLetter(*player, "guildJoined", guild);
    }
    // A refused request no longer counts towards the player's limit `apply_max`.
    player->buff()["GongHui"].ensureRecord("RequestList").remove(std::to_string(guild.id()));
    player->push(CLI_GONGHUI_CHANGE, Value::record({{"state", Refused}, {"id", guild.id()}}));
    sendGuildLetter(*player, "guildRefused", guild);
}

namespace {

// Makes the simulated leader of a guild answer a request to join. If the leader is offline, tries again later.
void answerForLeader(Realm& realm, const Value& request)
{
    const Guild guild = findGuild(realm, request["guild"]);
    const auto userId = request["who"].id();
    // The guild may have been dissolved, or the request removed, since the event was scheduled.
    if (guild.record.missing() || !guild.record["RelayList"].has(std::to_string(userId)))
        return;
    if (Population::isSimulated(guild.leader()) && !realm.population.isOnline(guild.leader()))
        return realm.scheduleAfter(1800, "guild.answer", request.clone());
    guild.record["RelayList"].remove(std::to_string(userId));
    // A request that is no longer open ends here without an answer. Otherwise, free places and
    // level decide: if the guild's row demands level 40, a player at level 39 is refused and gets
    // the letter about it.
    if (isRequestOpen(guild, userId))
        answerJoinRequest(guild, userId,
            static_cast<double>(guild.members().size()) < guild.maxMembers()
                && realm.find(userId)->level() >= realm.tables("guilds", guild.id())["level"].integer());
}

} // namespace

const Feature guildHall([] {
    // A time in the future would make the elapsed time in refuseIfInGuild() negative and keep the
    // player out of guilds for longer than the rule says.
    onRoleSelected([](Player& player) { player.clock.correctFutureTime(player.buff()["GongHui"], "LastQuitTime"); });
    onCommand(CLI_GONGHUI_LOAD, load);
    onCommand(CLI_GONGHUI_LIST, list);
    onCommand(CLI_GONGHUI_CREATE, create);
    onCommand(CLI_GONGHUI_REQUEST, requestToJoin);
    onCommand(CLI_GONGHUI_RELAY, answerJoinRequests);
    onCommand(CLI_GONGHUI_QUIT, quit);
    onCommand(CLI_GONGHUI_KILL, expel);
    onCommand(CLI_GONGHUI_ZHUANRANG, handOver);
    onCommand(CLI_UNION_APPOINT_VICE_CHAIRMAN, appoint);
    onCommand(CLI_GONGHUI_GONGGAO, writeNotice);
    onCommand(CLI_GONGHUI_CFG, setNeedsApproval);
    onDue("guild.answer", answerForLeader);
});

} // namespace server

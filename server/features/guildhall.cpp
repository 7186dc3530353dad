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

// Membership in guilds: founding, joining, leaving and ranks.

namespace server {

namespace {

enum Change { Asked = 1, Joined, Refused, Left = 5, Expelled }; // `state` of CLI_GONGHUI_CHANGE

Value idOf(const Player& player) { return player.record["UserID"]; }

Value nameOf(Player& player) { return player.role()["RoleName"]; }

bool isLeader(const Guild& guild, const Player& player) { return guild.leader() == idOf(player).id(); }

Guild ledGuild(const Player& player)
{
    const Guild guild = ownGuild(player);
    return isLeader(guild, player) ? guild : (refuse(), guild);
}

void sendGuildLetter(Player& to, std::string_view event, const Guild& guild) { sendEventLetter(to, event, Value::record({{"guild", guild.name()}})); }

void refuseIfInGuild(Player& player)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::UNION);
    const Value own = player.buff()["GongHui"];
    if (own["id"].id() != 0 || player.clock.now() - own["LastQuitTime"].number() < guildRule(player.realm, "outgilde_cd") * 3600)
        refuse();
}

// --- what members see ---

Value briefMemberRecord(Player& who)
{
    const Value brief = briefRecord(who);
    return Value::record({{"Name", brief["RoleName"]}, {"RoleType", brief["RoleType"]}, {"Lev", brief["Lev"]}, {"QualityLv", brief["QualityLv"]}, {"VipLev", brief["VipLev"]},
        {"HuanHua", brief["HuanHua"]}, {"ZhanDouLi", std::floor(strengthOfMember(who.realm, idOf(who).id()))}});
}

Value memberRecord(const Guild& guild, Player& who)
{
    const Value own = guild.member(idOf(who).id()), told = briefMemberRecord(who), dice = own["Roll"];
    const int today = who.clock.day(), date = who.clock.dayOfYear();
    const auto ifToday = [&](const char* day) { return own[day].integer(-1) == today ? date : -1; };
    told.set("LastLoginTime", lastSeen(who));
    told.set("DKP", own["DKP"].number());
    told.set("GongXianDu", own["GongXianDu"].number());
    told.set("MeiRiDay", ifToday("took"));
    told.set("JuanZeng", Value::record({{"LastDay", ifToday("gave")}, {"TotalCount", ifToday("gave") < 0 ? 0 : 1}, {"LastSelect", own["gift"].integer()}}));
    told.set("Roll", Value::record({{"Count", dice["day"].integer() == today ? dice["Count"].integer() : 0}, {"BeiDongWin", dice["BeiDongWin"].number()},
                         {"BeiDongLost", dice["BeiDongLost"].number()}, {"BeiDongPing", dice["BeiDongPing"].number()}}));
    told.set("RollResult", own["RollResult"].isList() ? own["RollResult"].clone() : Value::list());
    told.set("autosign", own["autosign"].integer());
    told.set("autosendmail", own["autosendmail"].integer());
    return told;
}

// Returns the players who have asked to join the guild and wait for an answer. Removes requests that have expired.
Value requests(const Guild& guild)
{
    const Value waiting = guild.record.ensureRecord("RelayList"), told = Value::record();
    for (const Value& id : waiting.keysById()) {
        Player* const who = guild.realm.find(id.id());
        if (!who || guild.realm.clock.now() - waiting[id].number() > guildRule(guild.realm, "invalid_time") * 3600)
            waiting.remove(id.view());
        else
            told.set(id, briefMemberRecord(*who));
    }
    return told;
}

void load(Player& player, const Value&, const Value& reply)
{
    countLogin(player);
    const Guild guild = ownGuild(player);
    const Value told = Value::record(), members = Value::record();
    for (const char* field : {"id", "GongHuiName", "Lev", "HuoYueDu", "GongGao", "ShenHe", "flag", "HuiZhangId", "voiceChairman", "autosign", "autosendmail"})
        told.set(field, guild.record[field].clone());
    for (const std::int64_t id : guild.members())
        if (Player* const who = guild.realm.find(id))
            members.set(std::to_string(id), memberRecord(guild, *who));
    told.set("Members", members);
    told.set("HuiZhangName", members[std::to_string(guild.leader())]["Name"]);
    told.set("RelayList", isLeader(guild, player) ? requests(guild) : Value::record());
    told.set("warReward", warweek::rewardTime(player.realm, warweek::currentWar(player.realm), idOf(player).id()));
    reply.set("data", told);
    player.regenerate();
    // The player's attempts at raids. New members start with the full number.
    for (const char* attempts : {"TiaoZhanCount", "BuyTiaoZhanCount", "LastTiaoZhanTime"})
        reply.set(attempts, player.buff()["GongHui"][attempts]);
}

void list(Player& player, const Value&, const Value& reply)
{
    const Value rows = Value::list();
    for (const Guild& guild : allGuilds(player.realm)) {
        const Player* const leader = player.realm.find(guild.leader());
        const Value role = leader ? leader->role() : Value();
        rows.push(Value::record({{"id", guild.id()}, {"name", guild.name()}, {"lev", guild.level()}, {"nums", guild.members().size()}, {"HuiZhangName", role["RoleName"]},
            {"QualityLv", role["QualityLv"]}, {"shenHe", guild.record["ShenHe"]}}));
    }
    reply.set("data", rows);
}

// --- founding and joining ---

void create(Player& player, const Value& request, const Value& reply)
{
    refuseIfInGuild(player);
    const std::string name = request["name"].text();
    if (!native::isAllowedName(name, guildName::minLength, guildName::maxLength, player.tables("forbidden")))
        refuse();
    const double price = guildRule(player.realm, "create_cost");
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
    if (guild.record["ShenHe"].integer() == 0) {
        reply.set("AddGongHui", 1);
        return admitMember(guild, player);
    }
    const Value waiting = player.buff()["GongHui"].ensureRecord("RequestList");
    for (const Value& id : waiting.keysById())
        if (player.clock.now() - waiting[id].number() > guildRule(player.realm, "invalid_time") * 3600)
            waiting.remove(id.view());
    if (static_cast<double>(waiting.size()) >= guildRule(player.realm, "apply_max"))
        refuse();
    waiting.set(std::to_string(guild.id()), std::floor(player.clock.now()));
    reply.set("AddGongHui", 0);
    addJoinRequest(guild, idOf(player).id());
}

bool isFree(Realm& realm, std::int64_t userId) { return guildIdOf(realm, userId) == 0; }

void answerJoinRequests(Player& player, const Value& request, const Value& reply)
{
    enum { Elsewhere = 3 };
    const Guild guild = ledGuild(player);
    const Value waiting = guild.record.ensureRecord("RelayList");
    for (const auto& [id, accepts] : request["RelayList"].fields()) {
        if (!waiting.has(id.view()) || (accepts.integer() == 1 && static_cast<double>(guild.members().size()) >= guild.maxMembers()))
            refuse();
        waiting.remove(id.view());
        if (accepts.integer() == 1 && !canJoin(player.realm, id.id()))
            // The player is in another guild by now. This doesn't call refuse(), so that the request is still removed.
            reply.set("result", Elsewhere);
        else
            answerJoinRequest(guild, id.id(), accepts.integer() == 1);
    }
    reply.set("RelayList", requests(guild));
}

// --- ranks, and leaving ---

void quit(Player& player, const Value&, const Value&)
{
    const Guild guild = ownGuild(player);
    guild.removeMember(idOf(player).id());
    guild.pushToMembers(CLI_GONGHUI_CHANGE, Value::record({{"state", Left}, {"id", idOf(player)}, {"Name", nameOf(player)}}));
    if (!guild.members().empty())
        guild.comment("left", Value::record({{"name", nameOf(player)}}));
}

void expel(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = ownGuild(player);
    const auto id = request["id"].id();
    const bool plain = guild.member(id).isRecord() && id != guild.leader() && !guild.isVice(id);
    if (!plain || !(isLeader(guild, player) || guild.isVice(idOf(player).id())))
        refuse();
    Player* const who = player.realm.find(id);
    const Value change = Value::record({{"state", Expelled}, {"id", id}, {"Name", who ? nameOf(*who) : Value("")}});
    // Sent before removeMember(), so that the expelled member receives it, too.
    guild.pushToMembers(CLI_GONGHUI_CHANGE, change, idOf(player).id());
    guild.removeMember(id);
    if (who)
        sendGuildLetter(*who, "guildLeft", guild);
    reply.set("id", id);
}

void handOver(Player& player, const Value& request, const Value& reply)
{
    const Guild guild = ledGuild(player);
    const auto id = request["id"].id();
    if (!guild.isVice(id))
        refuse();
    guild.setLeader(id);
    guild.reloadForMembers(idOf(player).id());
    reply.set("id", id);
}

void appoint(Player& player, const Value& request, const Value&)
{
    const Guild guild = ledGuild(player);
    const auto id = request["playerId"].id();
    const Value vices = guild.record.ensureList("voiceChairman");
    const bool wanted = request["type"].integer() == 1;
    if (!guild.member(id).isRecord() || id == guild.leader() || wanted == guild.isVice(id))
        refuse();
    if (wanted && static_cast<std::int64_t>(vices.size()) >= player.tables("gilde_lv", guild.level())["viceNum"].integer())
        refuse();
    if (wanted)
        vices.push(id);
    else
        vices.removeAt(static_cast<std::size_t>(vices.indexOf(id)));
    guild.reloadForMembers(idOf(player).id());
}

void writeNotice(Player& player, const Value& request, const Value&)
{
    constexpr std::size_t longest = 100;
    const Guild guild = ledGuild(player);
    const std::string text = base::utf8::toValidUtf8(request["mess"].text());
    if (base::utf8::length(text) > longest || native::forbiddenWords(player.tables("forbidden")).dict_isMatch(text))
        refuse();
    guild.record.set("GongGao", text);
    guild.reloadForMembers(idOf(player).id());
}

void setNeedsApproval(Player& player, const Value& request, const Value&) { ledGuild(player).record.set("ShenHe", request["ShenHe"].integer() == 0 ? 0 : 1); }

} // namespace

void admitMember(const Guild& guild, Player& player)
{
    const auto userId = idOf(player).id();
    if (const auto home = guildIdOf(guild.realm, userId))
        savedGuild(guild.realm, home).removeMember(userId);
    guild.addMember(userId);
    guild.pushToMembers(CLI_GONGHUI_CHANGE, Value::record({{"state", Joined}, {"id", guild.id()}, {"Name", nameOf(player)}}));
    guild.comment("joined", Value::record({{"name", nameOf(player)}}), userId);
}

void addJoinRequest(const Guild& guild, std::int64_t userId)
{
    Realm& realm = guild.realm;
    guild.record.ensureRecord("RelayList").set(std::to_string(userId), std::floor(realm.clock.now()));
    if (Player* const leader = realm.find(guild.leader()); leader && !Population::isSimulated(guild.leader()))
        return leader->push(CLI_GONGHUI_CHANGE, Value::record({{"state", Asked}, {"id", userId}}));
    realm.scheduleAfter(realm.find(userId)->random.between(20, 90), "guild.answer", Value::record({{"guild", guild.id()}, {"who", userId}}));
}

void answerJoinRequest(const Guild& guild, std::int64_t userId, bool accepts)
{
    Player* const who = guild.realm.find(userId);
    if (!who)
        return;
    if (accepts) {
        admitMember(guild, *who);
        return sendGuildLetter(*who, "guildJoined", guild);
    }
    who->buff()["GongHui"].ensureRecord("RequestList").remove(std::to_string(guild.id()));
    who->push(CLI_GONGHUI_CHANGE, Value::record({{"state", Refused}, {"id", guild.id()}}));
    sendGuildLetter(*who, "guildRefused", guild);
}

namespace {

// Answers a request to join for a simulated leader, as soon as the leader is online.
void answerForLeader(Realm& realm, const Value& about)
{
    const Guild guild = findGuild(realm, about["guild"]);
    const auto who = about["who"].id();
    if (guild.record.missing() || !guild.record["RelayList"].has(std::to_string(who)))
        return;
    if (Population::isSimulated(guild.leader()) && !realm.population.isOnline(guild.leader()))
        return realm.scheduleAfter(1800, "guild.answer", about.clone());
    guild.record["RelayList"].remove(std::to_string(who));
    Player* const player = realm.find(who);
    if (player && isFree(realm, who))
        answerJoinRequest(guild, who, static_cast<double>(guild.members().size()) < guild.maxMembers() && player->level() >= realm.tables("guilds", guild.id())["level"].integer());
}

} // namespace

const Feature guildHall([] {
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

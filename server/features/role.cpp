/*
 * Builds the saved record of a role and answers the four client commands that work on the
 * account's list `roles`. The same builders serve two paths: `makeRole` puts a new record together
 * from them, and `repairRoles` uses their results as defaults for whatever a damaged role has
 * lost. Helpers such as `openFirstStage` find their role through `player.record`, so both paths
 * point it at the role in hand before calling them. `repairRoles` then puts the earlier record
 * back, while `makeRole` leaves the new role there for its caller. The two migrations at the end
 * also work on the role in `player.record`.
 */
#include "server/commands.h"
#include "server/features/activities.h"
#include "server/features/friends.h"
#include "server/features/guild.h"
#include "server/features/role.h"

#include "native/forbiddenwords.h"
#include "rules/commands.h"

#include <algorithm>
#include <ctime>

// Creates, loads, selects and removes roles. server/saved-data.md explains the fields of their records.

namespace server {

namespace {

// Starts with the fields that `newFighterFields` derives from the row of `roleType` in `rolelist`,
// and lays the fields of a player's role over them, which win if a name occurs in both. The caller
// must have checked `roleType` and `name`.
Value newRoleData(Player& player, std::int64_t roleType, std::string_view name)
{
    const Value row = player.tables("rolelist", roleType);
    const Value role = newFighterFields(row);
    const Value fields = Value::record({{"RoleType", roleType}, {"RoleName", name}, {"Gold", 1000}, {"KeJin", 100},
        {"FenChen", 0}, {"ZhiHuiJingHua", 0}, {"ShengWang", 0}, {"RongYu", 0}, {"GQJiFen", 0}, {"JieWei", 0},
        {"JieWeiExp", 0}, {"JiFen", 0}, {"Flag", 0}, {"Star", 0}, {"SelectSpecializationIndex", 1}, {"SkillPoints", 10},
        {"SkillPointsTime", player.clock.now()}, {"SkillPointBuyCount", 0}, {"HuanHua", Value::record()},
        {"GuShen", Value::record()}, {"activedGuShen", 0},
        {"CurTaskInfo", Value::record({{"TrunkTask", Value::record()}, {"BranchTask", Value::record()}})},
        {"TrunkTaskFinished", Value::record()}, {"BranchTaskFinished", Value::record()},
        {"MercenaryData", Value::record()}, {"PropData", Value::record()}, {"ChapterData", Value::record()},
        {"MissionMapData", Value::record()}, {"MissionData", Value::record()}, {"LifeList", Value::record()},
        {"PVPEmabattleData", Value::list()}, {"UBEmabattleData", Value::list()}});
    for (const auto& field : fields.fields())
        role.set(field.key, field.value);
    return role;
}

// The counters hold refreshes that are already used, so 0 means that the player has all of them.
// There is no `propGroup` here: for a shop of refreshshop.cpp, `recordOf` draws the first goods
// when it finds that field empty.
Value newShop(Player& player)
{
    return Value::record({{"FreeShuaXinCount", 0}, {"ShuaXinCount", 0}, {"KeJinShuaXinCount", 0},
        {"FreeShuaXinTime", player.clock.now()}});
}

// Any field added here also becomes a default in `repairRoles`, but only for damaged accounts.
// Other existing roles don't get it from this function.
Value newDataBuff(Player& player)
{
    const double now = player.clock.now();
    const Value pack = Value::record({{"LengQueTime", 0}, {"BuyCount", 0}}), packs = Value::list();
    // Each of the seven entries gets its own record, so that a change to one doesn't show up in
    // the others.
    for (int at = 0; at < 7; ++at)
        packs.push(pack.clone());
    const Value ownedPacks = Value::list();
    for (int at = 0; at < 4; ++at)
        // The number of owned packs, and the counter of opened ones (-1 at first).
        ownedPacks.push(Value::list({0, -1}));
    // Some values are only placeholders until a feature first uses them. In `TiLi`, for example,
    // `LingQu` is 0 and not a list, which makes `today` in restaurant.cpp replace it with a list
    // of four meals and set `LastDay`.
    return Value::record({{"Vip", Value::record({{"Lev", 0}, {"Exp", 0}, {"MoneyExp", 0}, {"EveryDay", 0}, {"liBaoList", Value::record()}})},
        {"ShuaBen", Value::record({{"ShuaXinCount", 30}, {"ShuaXinTime", now}, {"ShuaXinCountTime", now}, {"JingYingCount", 3}, {"VipBuyCount", 0}})},
        {"ShiLian", Value::record({{"TiaoZhanCount", 150}, {"BuyTiaoZhanCount", 0}, {"MissionId", 0}, {"Type", 0}, {"id", 0}, {"NanDu", 0}, {"Time", 0}, {"LastTime", now}})},
        {"KaoGu", Value::record({{"Count", 10}, {"BuyCount", 0}, {"QiYu", 0}, {"LastSurpriseId", 0}, {"SurpriseCount", 0}, {"LastTime", now}, {"TotalCount", 0}})},
        {"KaoGuSuiPian", 0}, {"ShengWuSuiPian", 0}, {"HuanJing", Value::record({{"id", Value::list()}, {"TiaoZhanCount", Value::list()}, {"ShuaXinCount", 0}})},
        {"LongMianShenDian", Value::record({{"CurrLayer", 0}, {"MaxLayer", 0}, {"SkillBuff", Value::list()}, {"TiaoZhanCount", 0}, {"TiaoZhanBuyCount", 0},
                                 {"ZhanDouFlag", ""}, {"SaoDangTime", 0}, {"ChongZhiCount", 1}, {"ChongZhiBuyCount", 0}})},
        {"LongBi", 0}, {"JunXu", newShop(player)}, {"LMSDShop", newShop(player)}, {"WuQiShop", newShop(player)}, {"heiShi", newShop(player)},
        {"GongHui", Value::record({{"id", 0}, {"RequestList", Value::record()}, {"LastQuitTime", 0}, {"TiaoZhanCount", 0}, {"BuyTiaoZhanCount", 0},
                        {"LastTiaoZhanTime", 0}, {"ubgetrewardtime", 0}})},
        {"JingJiChang", Value::record({{"Points", 0}, {"BuyPoints", 0}, {"ZhanDouCount", 0}, {"ZhanDouLastTime", 0}, {"LastSelect", ""}, {"LastLost", 0}})},
        {"JieWeiShop", Value::record()}, {"LastResult", Value::record({{"JieWei", 0}, {"JieWeiExp", 0}, {"JiFen", 0}, {"PaiMing", 0}})}, {"MaxJieWei", 0},
        {"PaiHangRecode", Value::record({{"MoBaiList", Value::list()}, {"MeiRiMoBai", 0}, {"MeiRiShengWang", 0}, {"LeiJiShengWang", Value::record()}})},
        {"DaZao", Value::record({{"GongJiang", Value::list({1, 1, 1})}, {"CurrDZCount", 0}, {"TotalDZCount", 0}, {"DZDay", 0}, {"DZExp", 0}, {"GJTime", 0}, {"XinDe", 0}})},
        {"WorldBoss", Value::record({{"data", Value::record()}})}, {"NewDaliyTask", Value::record({{"id", 0}, {"Count", 0}, {"State", 0}})},
        {"ChengJiu", Value::record()}, {"Talent", Value::record({{"BuyCount", 0}, {"FreeBuyCount", 0}})}, {"JinHuaShi", 0}, {"ZhaoHuanShu", ownedPacks},
        {"RecodeZhaoHuanShu", Value::list()}, {"tuiJian", packs}, {"ExtChouKa", Value::record({{"LengQueTime", 0}, {"XingYunCount", 0}})},
        {"DianJinShou", Value::record({{"KeJin", 0}, {"LastTime", 0}, {"count", 0}})}, {"ChongZhiBuff", Value::record()}, {"MonthCard", 0},
        {"MonthCardLingQuTime", -1}, {"ZhongShenCard", 0}, {"ZhongShenCardLingQuTime", -1}, {"ShouChong", Value::list({0, 0, 0})},
        {"dayschongzhi", Value::list()}, {"meirixiaohao", Value::list()}, {"danbiMax", 0}, {"Activity", Value::record()}, {"loopActivity", Value::record()},
        {"ChengZhangBaoDian", Value::list()}, {"tianjianghaoli", 0},
        {"BaoXian", Value::record({{"Buy", 0}, {"LastJieWei", 0}, {"BaoZhang", Value::record()}, {"FanLi", Value::record()}, {"FuLi", Value::record()}})},
        {"QiDay", Value::record({{"awardIndex", 0}, {"lastGetTime", 0}, {"reaward", 1}})}, {"QianDao", Value::record()},
        {"EverydayActive", Value::record({{"Cards", Value::record()}, {"lingQu", 0}})},
        {"TiLi", Value::record({{"LingQu", 0}, {"ExtLingQu", 0}, {"LastDay", 0}})},
        {"ZaiXianJiangLi", Value::record({{"id", 1}, {"Time", now}})}, {"HongBaoCount", 0}, {"JBHongBaoCount", 0},
        {"AiRenXunBao", 0}, {"loginDays", 0}, {"Goblin", Value::record()}});
}

// Opens the first mission on the first map of chapter 1, with one entry each for chapter, map and
// mission, under its id as text. `player.record` must already have its `RoleData`. Entries with
// the same keys are overwritten, so call this only for roles without progress in missions.
void openFirstStage(Player& player)
{
    const Value chapter = player.tables("chapter", 1);
    const Value mapId = chapter["mapId1"], map = player.tables("chapterMap", mapId);
    const Value mission = map["MissionId1"], role = player.role();
    role["ChapterData"].set("1", Value::record({{"id", 1}}));
    role["MissionMapData"].set(mapId.toText(), Value::record({{"id", mapId}, {"tongGuan", 0}, {"isGetRewards", 0}}));
    role["MissionData"].set(mission.toText(),
        Value::record({{"id", mission}, {"getStarNum", 0}, {"count", 0}, {"VipBuyBossCount", 0}, {"baoXiang", 0},
            {"boss", 0}}));
}

std::string dateText(double time)
{
    // Shifting the time by eight hours and then splitting it as UTC gives the time of UTC+8,
    // whatever time zone the server is set to. A time of 0 becomes "1970-01-01 08:00:00".
    const std::time_t zonedTime = static_cast<std::time_t>(time) + 8 * 3600;
    char text[32];
    std::tm parts{};
    gmtime_r(&zonedTime, &parts);
    std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &parts);
    return text;
}

// All checks come before `nextNumber` and `makeRole`, so that a refused request neither uses up a
// number nor leaves a partial role behind.
void createUser(Player& player, const Value& request, const Value& reply)
{
    enum { BadName = 1, NameTaken = 2, Failed = 3 };
    const std::string name = request["RoleName"].text();
    const auto roleType = request["RoleType"].integer();
    constexpr int classes[] = {200, 400, 500};
    if (!native::isAllowedName(name, 2, 8, player.tables("forbidden")))
        refuse(BadName);
    // Names must differ from those of the simulated players too, not only from those in the
    // accounts.
    if (player.accounts.nameIsTaken(name) || player.realm.population.hasName(name))
        refuse(NameTaken);
    // The type comes from the client and selects a row of `rolelist`, which also has the rows of
    // heroes. Without this check, a request could create a role from any of these rows.
    if (std::ranges::find(classes, roleType) == std::end(classes))
        refuse(Failed);
    constexpr std::size_t maxRoles = 6; // the client's screen has room for this number of roles
    // An account with five roles can get a sixth one, but with six the request fails.
    if (player.account["roles"].size() >= maxRoles)
        refuse(Failed);
    makeRole(player, player.accounts.nextNumber(), roleType, name);
    // `makeRole` has made the new role the current record, so this is the new number.
    reply.set("UserID", player.record["UserID"]);
}

// Sends only ten fields of `RoleData` for each role, enough for a list to choose from. The whole
// record follows in `selectUser`.
void loadUser(Player& player, const Value&, const Value& reply)
{
    const Value roles = Value::list();
    for (const Value& record : player.account["roles"].items()) {
        const Value data = record["RoleData"], shownData = Value::record();
        for (const char* field :
            {"RoleType", "RoleName", "Lev", "Exp", "QualityLv", "Stage", "Star", "StarStage", "Rarity", "HuanHua"})
            shownData.set(field, data[field]);
        roles.push(Value::record({{"AccountID", record["AccountID"]}, {"UserID", record["UserID"]},
            {"TimeCreate", record["TimeCreate"]}, {"MaxLevel", data["Lev"]}, {"RoleData", shownData}}));
    }
    // An account without roles gets null here, not an empty list.
    reply.set("data", roles.empty() ? Value(nullptr) : roles);
    reply.set("cfgVer", "1");
    reply.set("exeVer", "1");
}

// Migration: corrects roles of the first version, which had no outfit, and whose heroes had attributes of hired heroes.
void migrateFirstRoles(Player& player)
{
    const Value role = player.role();
    // Roles that have already selected an outfit keep it. The others get the same one as new roles
    // do in `makeRole`.
    if (role["HuanHua"]["Select"].integer() == 0)
        player.addOutfit(originalOutfit, 999);
    role.remove("attriId");
    for (const Value& hero : role["MercenaryData"].items())
        hero.remove("attriId");
}

// Migration: moves advance stones into the bag. Before, they were saved as if they were the currency of the first
// goblin.
void moveStonesToBag(Player& player)
{
    const Value goblins = player.buff().ensureRecord("Goblin");
    // The amount has to be read before the entry is removed.
    const double count = goblins["1"].number();
    goblins.remove("1");
    player.give(ItemId::AdvanceStone, count);
}

void selectUser(Player& player, const Value& request, const Value& reply)
{
    // This must succeed first, because the following steps use the selected role in
    // `player.record`.
    if (!player.select(request["playerId"].id()))
        refuse();
    prepareForClient(player);
    reply.set("data", player.record);
    reply.set("time", player.clock.now());
    // An account without `firstDay` is treated as if its first day were now.
    reply.set("OpenServer", player.account["firstDay"].number(player.clock.now()));
    addActivityHashes(player, reply);
}

void removeUser(Player& player, const Value& request, const Value& reply)
{
    reply.set("playerId", request["playerId"]);
    const Value roles = player.account["roles"];
    // The role is searched for only in the player's own account, so a `playerId` from another
    // account ends in the refusal below. A missing `playerId` counts as -1, so that it doesn't
    // match a role by accident.
    for (std::size_t at = 0; at < roles.size(); ++at)
        if (roles[at]["UserID"].id() == request["playerId"].id(-1)) {
            // Roles of higher levels can't be deleted, because the arena's ranking would still count them.
            if (roles[at]["RoleData"]["Lev"].number() >= player.tables.rule("NewbieEndLevel"))
                refuse();
            // The role has to leave its guild before it is removed from the list, because the
            // guild's id is read from the role, and `at` would refer to another role afterwards.
            if (const Guild guild = findGuild(player.realm, roles[at]["DataBuff"]["GongHui"]["id"]);
                guild.record.isRecord())
                guild.removeMember(request["playerId"].id());
            roles.removeAt(at);
            // The current record is dropped even if another role was selected. Until a role is
            // selected or created again, there is none to work on.
            player.record = {};
            return;
        }
    refuse();
}

// Adds the fields and list elements of `defaults` that are missing in `damaged`.
void fillMissingFields(const Value& damaged, const Value& defaults)
{
    // Values that exist are kept, even if their type differs from the default. Records are filled
    // recursively, but lists only get the elements missing at their end: {5} with the default {0,
    // 0, 0} takes the elements 1 and 2 and becomes {5, 0, 0}. Elements that are already in a list
    // are not examined.
    for (const auto& [name, value] : defaults.fields())
        if (!damaged.has(name.view()))
            damaged.set(name, value);
        else if (value.isRecord() && damaged[name].isRecord())
            fillMissingFields(damaged[name], value);
        else if (value.isList() && damaged[name].isList())
            while (damaged[name].size() < value.size())
                damaged[name].push(value[damaged[name].size()]);
}

// Fills missing fields of damaged heroes. Heroes without an `id` are removed, because it is unknown which heroes they
// were.
void repairHeroes(Player& player, const Value& heroes)
{
    // Heroes whose `id` has no row in `rolelist` are removed as well, since there is nothing to
    // derive their defaults from. The loop goes through a list of keys because it removes entries
    // from `heroes` on the way.
    for (const Value& uid : heroes.keysById())
        if (const Value row = player.tables("rolelist", heroes[uid]["id"]); row.isRecord())
            fillMissingFields(heroes[uid], player.newHero(row));
        else
            heroes.remove(uid.view());
}

} // namespace

// Does nothing unless the account is marked as `torn`. Each role is first filled with defaults, so
// that the steps after that find the records they need, such as `MercenaryData`.
void repairRoles(Player& player)
{
    if (!player.account["torn"].boolean())
        return;
    const Value selected = player.record;
    for (const Value& role : player.account["roles"].items()) {
        const Value roleData = role["RoleData"];
        // A lost name is replaced by one that contains the role's number, for example "勇士17" for
        // the role 17, which keeps the substitutes of different roles apart.
        const std::string name = roleData.has("RoleName") ? roleData["RoleName"].text()
                                                          : "勇士" + role["UserID"].toText();
        // The defaults are built from the role's own type if that has survived, and otherwise from
        // 400, one of the classes that `createUser` accepts. A lost `TimeCreate` becomes the time
        // of the repair.
        fillMissingFields(role,
            Value::record({{"AccountID", player.account["id"]}, {"TimeCreate", dateText(player.clock.now())},
                {"version", newestRoleVersion()},
                {"RoleData", newRoleData(player, roleData["RoleType"].integer(400), name)},
                {"DataBuff", newDataBuff(player)}}));
        // The functions below take the role from `player.record`, not as a parameter.
        player.record = role;
        repairHeroes(player, player.role()["MercenaryData"]);
        restoreMembership(player);
        restoreFriendships(player);
        // If the progress was lost, the defaults have only added an empty `MissionData`, and the
        // role would have no mission to start with.
        if (player.role()["MissionData"].empty())
            openFirstStage(player);
    }
    player.record = selected;
    // The mark is removed last, so that a repair that breaks off is done again at the next call.
    player.account.remove("torn");
}

// Checks neither the name, the type nor the number of roles; `createUser` does that before.
// `userId` must be a number that no other role has.
void makeRole(Player& player, std::int64_t userId, std::int64_t roleType, std::string_view name)
{
    const Value record = Value::record({{"AccountID", player.account["id"]}, {"UserID", userId},
        {"TimeCreate", dateText(player.clock.now())}, {"version", newestRoleVersion()}});
    // `record` and `player.record` refer to the same data from here on. The fields set below are
    // therefore visible to `addOutfit` and `openFirstStage`, which must come after them.
    player.record = record;
    record.set("RoleData", newRoleData(player, roleType, name));
    record.set("DataBuff", newDataBuff(player));
    player.addOutfit(originalOutfit, 999);
    openFirstStage(player);
    // The new role is at the front of the list, so that the client selects it.
    player.account.ensureList("roles").insert(0, record);
}

const Feature roles([] {
    onCommand(CLI_LOAD_USER, loadUser);
    onCommand(CLI_CREATE_USER, createUser);
    onCommand(CLI_SELECT_USER, selectUser);
    onCommand(CLI_REMOVE_USER, removeUser);
    addRoleMigration(1, migrateFirstRoles);
    addRoleMigration(3, moveStonesToBag);
});

} // namespace server

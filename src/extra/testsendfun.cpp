/*
 * Builds server replies from sample data held in memory. The constructor fills `suserdata` first,
 * because the first role, the account replies and many builders draw on it, and then registers a
 * function for each supported command in `builders_`. A request goes through answer(), which finds
 * the function by `cmd`, starts a reply and lets the function add its fields. Some functions
 * change the sample data or the game's global data, so later replies can depend on earlier
 * requests. The code uses a Value as a shared handle: a record reached through one name can be
 * changed through another.
 */
#include "extra/testsendfun.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/activeness.h"
#include "rules/commands.h"
#include "rules/drops.h"
#include "rules/gameconfigdata.h"

#include "base/clock.h"

#include <algorithm>
#include <array>

namespace {

double now() { return std::floor(base::clock::wall()); }
// Reads the role that the game has loaded at the time of the call, not the sample role of this
// object.
Value roleField(const char* field) { return gROLEDATA["RoleData"][field]; }
Value eightZeros() { return Value::list({0, 0, 0, 0, 0, 0, 0, 0}); }
Value item(int id, int count) { return Value::record({{"id", id}, {"count", count}}); }

Value hero(const char* uid, int id, int level, int exp, int stars)
{
    return Value::record({{"uid", uid}, {"id", id}, {"IsNew", 1}, {"Lev", level}, {"Exp", exp}, {"Star", stars},
        {"Stage", 1}, {"QualityLv", 1}, {"UpStageEquip", eightZeros()}});
}

// Returns the progress of tasks that have just begun: how many enemies of each kind the player still has to defeat.
Value newTaskProgress(std::string_view table, std::initializer_list<int> tasks)
{
    // The keys are the tasks' ids as text, such as "20002" and "20005". The targets are cloned,
    // because counting down in the progress would otherwise change the configuration table itself.
    const Value left = Value::record();
    for (const int task : tasks)
        left.set(std::to_string(task), cfg(table, task)["killMonster"].clone());
    return left;
}

Value servers()
{
    const Value all = Value::list();
    for (const auto& [id, name, info] : {std::tuple{1, "晨曦之门", "*推荐"}, {2, "暮色之塔", "*新区"}})
        all.push(Value::record({{"viewid", id}, {"platform", 0}, {"status", 1}, {"Info", info}, {"ServerID", id},
            {"ServerName", name}, {"IP", "127.0.0.1"}, {"Port", 9000 + id}}));
    return all;
}

// `attach` is JSON text, not a Value, and is empty for a mail without items.
Value letter(int id, const char* title, const char* attach)
{
    return Value::record({{"id", id}, {"title", title}, {"content", "一点心意"}, {"sender", "player1"},
        {"recvtime", now()}, {"attach", attach}, {"hash", "sample"}, {"state", 0}, {"remind", 0}, {"top", 0}});
}

Value sampleUser()
{
    // The `heroes` record is used twice below, as `RoleData` and as the player's `MercenaryData`,
    // and createRole() puts it into each role as well. A change through one of these paths
    // therefore shows in the others.
    const Value heroes = Value::record(), missions = Value::record(), maps = Value::record();
    const Value chapters = Value::record();
    for (const Value& entry : {hero("430926935599", 31001, 10, 250, 5), hero("3", 31003, 10, 250, 5),
             hero("4", 31004, 10, 250, 5), hero("435221902901", 31002, 1, 0, 2)})
        heroes.set(entry["uid"].view(), entry);
    heroes["430926935599"].set("QualityLv", 2);
    heroes["430926935599"].set("StudiedSkill", Value::record({{"3100101", 1}, {"3100102", 2}, {"3100103", 3}}));
    heroes["430926935599"].set("StudiedTalent", Value::list({31001011, 0, 0, 0, 0, 0, 0}));
    heroes["435221902901"].set("StudiedTalent", Value::list({31002011, 31002021, 31002031, 31002041, 31002051, 0, 0}));
    // Each triple is the first stage, the last stage (included) and the stars: 10101 to 10111 and
    // 10201 to 10211 are 11 stages each with 3 stars, and 10301 is a single stage without stars,
    // which makes 23 missions.
    for (const auto& [first, last, stars] : {std::array{10101, 10111, 3}, {10201, 10211, 3}, {10301, 10301, 0}})
        for (int stage = first; stage <= last; ++stage)
            missions.set(std::to_string(stage),
                Value::record({{"id", stage}, {"getStarNum", stars}, {"lastPerformNum", 10}}));
    missions["10101"].set("ShuaXinCount", 1);
    missions["10101"].set("VipBuyCount", 2);
    for (const int map : {37, 38, 39})
        maps.set(std::to_string(map), Value::record({{"id", map}, {"isGetRewards", 0}}));
    for (const int chapter : {1, 2, 3, 10000})
        chapters.set(std::to_string(chapter), Value::record({{"id", chapter}}));
    const Value items = Value::record(), deeds = Value::list(), chests = Value::list();
    for (const auto& [uid, id, count] : {std::tuple{"1", 101, 20}, {"2", 1311001, 5}, {"3", 1311002, 5}})
        items.set(uid, Value::record({{"uid", uid}, {"id", id}, {"count", count}}));
    for (const Value& deed : cfg("everyday_active").keysById())
        deeds.push(Value::record({{"ssid", deed.id()}, {"curr", 0}, {"state", 0}}));
    for (int chest = 1; chest <= activeness::chestCount; ++chest)
        chests.push(Value::record({{"reward_id", chest},
            {"propSet", cfg("everyday_active_require", 1)[format("re%d", chest)]}, {"state", 0}}));
    const Value player = Value::record({{"RoleList", Value::list()},
        {"CommonData", Value::record({{"MercenaryData", heroes}})},
        {"MailList", Value::list({letter(1, "你好", ""), letter(2, "礼物", R"([{"id":48,"count":500}])")})},
        {"EverydayActiveBaseInfo", Value::record({{"active_value", 0}, {"have_get_id", Value::list()}})},
        {"EverydayActive", deeds}, {"EverydayActivePropReward", chests}});
    // `RoleData` at this level holds the heroes by uid. In a role from createRole(), the field of
    // the same name holds the player's own level, name and skills.
    return Value::record({{"ChapterData", chapters}, {"chapterMap", maps}, {"firstChargeData", Value::list({1, 1, 1})},
        {"MissionData", missions}, {"RoleData", heroes}, {"ServerList", servers()},
        {"ServerPlayerCountList",
            Value::list({Value::record({{"ServerID", 1}, {"Count", 1}}),
                Value::record({{"ServerID", 2}, {"Count", 0}})})},
        {"pveEmbattleData", Value::list({"430926935599", "3", "4"})}, {"PropData", items}, {"PLAYER", player}});
}

Value stranger(int number, int type, int level, int quality, int affinity, int state)
{
    return Value::record({{"UserID", number}, {"AccountID", "sample"}, {"RoleName", "player" + std::to_string(number)},
        {"RoleType", type}, {"Lev", level}, {"QualityLv", quality}, {"Stage", 2}, {"HaoGanDu", affinity},
        {"State", state}, {"sponsor", 0}, {"Sponsor", 0}});
}

void setSponsor(const Value& friendRecord) // sets both fields, because screens differ in which of them they read
{
    for (const char* field : {"sponsor", "Sponsor"})
        friendRecord.set(field, gROLEDATA["UserID"]);
}

} // namespace

testSendFun::testSendFun() : suserdata(sampleUser())
{
    createRole(Value::record({{"RoleType", 400}, {"RoleName", "player0"}}));
    // The arrays are columns of one table: position `at` describes friend at + 1 and, with
    // affinity and state 0, recommended player at + 6. Friends thus have the ids 1 to 5 and
    // recommendations 6 to 10, so the two lists do not share an id.
    constexpr int types[] = {300, 400, 300, 300, 300}, levels[] = {10, 10, 11, 11, 11}, qualities[] = {2, 3, 3, 3, 3};
    constexpr int affinities[] = {100, 200, 300, 300, 300}, states[] = {1, 1, 0, 0, 0};
    for (int at = 0; at < 5; ++at) {
        friends_.push(stranger(at + 1, types[at], levels[at], qualities[at], affinities[at], states[at]));
        recommended_.push(stranger(at + 6, types[at], levels[at], qualities[at], 0, 0));
    }
    // Positions 2 and 4 are the players with the ids 3 and 5. Their sponsor is the `UserID` in
    // gROLEDATA when this object is built; a later change of role does not update it.
    setSponsor(friends_[2]);
    setSponsor(friends_[4]);
    for (const auto& [id, from] : {std::pair{3, 1}, {2, 2}, {1, 3}, {4, 1}}) {
        const Value gift = Value::record({{"id", id}, {"from", from}, {"attach", ""}, {"hash", "sample"}});
        for (const char* field : {"content", "recvtime", "remind", "sender", "state", "title", "to", "top", "type"})
            gift.set(field, 0);
        gifts_.push(gift);
    }
    const auto account = [this](PhpPlatform command, std::initializer_list<Value::Entry> fields) {
        const Value reply = Value::record(fields);
        reply.set("CMD", command);
        reply.set("ERR", "no");
        PHPFunList.set(std::to_string(command), reply);
    };
    account(AUTO_CREATE, {{"ID", 45}, {"Name", "135"}, {"Pwd", "9075"}});
    account(AUTH_ACCOUNT,
        {{"AccountName", "138"}, {"CsIntegral", 0}, {"EMail", "sample@example.com"}, {"ID", 46}, {"Persisted", 0},
            {"Sign", "0d7e31b6a95f24c8e0b7d1a63f59c2e7"}, {"Time", 1422606577}});
    account(GET_SERVER_LIST, {{"Data", suserdata["ServerList"]}});
    account(GET_ROLE_COUNT_LIST, {{"Data", suserdata["ServerPlayerCountList"]}});
    // Many of the functions registered here capture `this` or parts of `suserdata`, so a copy of
    // this object would still answer from the original's data, and the original must outlive its
    // use.
    addRoles();
    addSocial();
    addHandbook();
    addFights();
}

Value testSendFun::answer(const Value& request)
{
    const auto builder = builders_.find(static_cast<int>(request["cmd"].integer()));
    if (builder == builders_.end())
        return {};
    // The reply repeats `cmd`, by which a receiver can tell what is answered. Builders get the
    // reply as a const reference but can still add fields, since const applies to the handle and
    // not to the record.
    const Value reply = Value::record({{"cmd", request["cmd"]}});
    builder->second(request, reply);
    return reply;
}

// --- roles, mails, activities ---

void testSendFun::createRole(const Value& request)
{
    const Value roles = suserdata["PLAYER"]["RoleList"];
    const Value data = Value::record({{"Exp", 4400}, {"Lev", 10}, {"QualityLv", 1}, {"SelectSpecializationIndex", 1},
        {"Stage", 1}, {"RoleType", request["RoleType"]}, {"RoleName", request["RoleName"]},
        {"UpStageEquip", eightZeros()}, {"StudiedSkill", Value::record()}, {"StudiedTalent", Value::list()}});
    // Ids continue from the last role: an empty list gives 1, and a list that ends with 3 gives 4.
    // This needs a list in ascending order, which holds because new roles are appended.
    const auto last = roles.empty() ? 0 : roles[roles.size() - 1]["UserID"].integer();
    // The progress and bag records come from `suserdata` without a clone, so the sample roles
    // share them. `data`, in contrast, is new for each role.
    const Value role = Value::record({{"UserID", last + 1}, {"AccountID", "49"}, {"LoginCount", 0}, {"Platform", "0"},
        {"RegDate", "2015-01-30 16:48:43"}, {"UpdateDate", Value::record()},
        {"PVEEmabattleData", suserdata["pveEmbattleData"]}, {"ChapterData", suserdata["ChapterData"]},
        {"MissionMapData", suserdata["chapterMap"]}, {"MissionData", suserdata["MissionData"]},
        {"PropData", suserdata["PropData"]}, {"RoleData", data}, {"TrunkTaskFinished", Value::record()},
        {"BranchTaskFinished", Value::record()}, {"DataBuff", Value::record()}});
    // Must be set before the loop below, which copies `CurTaskInfo` from the role into `data`.
    role.set("CurTaskInfo",
        Value::record({{"TrunkTask", newTaskProgress("zhuxiantask", {151})},
            {"BranchTask", newTaskProgress("zhixiantask", {20002, 20005})}}));
    for (const char* field : {"ChapterData", "MissionMapData", "MissionData", "PropData", "TrunkTaskFinished",
             "BranchTaskFinished", "CurTaskInfo"})
        data.set(field, role[field]); // some screens read these fields from RoleData
    data.set("MercenaryData", suserdata["RoleData"]);
    roles.push(role);
}

void testSendFun::addRoles()
{
    // These commands get a bare success. The sample data stays as it is, so loading the role after
    // an upgrade gives the same values as before.
    for (const Command done :
        {CLI_AUTH, CLI_MERCENARY_ADD_EQUIPSET, CLI_MERCENARY_UPSTAGE, CLI_MERCENARY_UPSTAR, CLI_MERCENARY_UPLEVEL_SKILL,
            CLI_MERCENARY_STUDY_TALENT, CLI_MAINROLE_ADD_EQUIPSET, CLI_MAINROLE_UPSTAGE, CLI_MAINROLE_UPLEVEL_SKILL,
            CLI_MAINROLE_STUDY_TALENT, CLI_MAINROLE_SPECIALIZATION_CHANGE, CLI_TASK_FINISH, CLI_MISSION_BAOXIANG})
        builders_[done] = [](const Value&, const Value& reply) { reply.set("result", 0); };
    // Wraps a function so that `result` is 0 before it runs; the function could still overwrite
    // it. Replies of commands set through `builders_` directly lack this field, unless their
    // function sets it.
    const auto add = [this](Command command, Builder builder) {
        builders_[command] = [builder = std::move(builder)](const Value& request, const Value& reply) {
            reply.set("result", 0);
            builder(request, reply);
        };
    };
    const Value player = suserdata["PLAYER"];
    add(CLI_LOAD_USER, [player](const Value&, const Value& reply) { reply.set("data", player["RoleList"]); });
    add(CLI_CREATE_USER, [this](const Value& request, const Value&) { createRole(request); });
    add(CLI_REMOVE_USER, [](const Value& request, const Value& reply) { reply.set("playerId", request["playerId"]); });
    add(CLI_SELECT_USER, [player](const Value& request, const Value& reply) {
        reply.set("time", now());
        for (const Value& role : player["RoleList"].items())
            if (role["UserID"] == request["playerId"])
                reply.set("data", role);
        reply.set("common", player["CommonData"]);
    });
    add(CLI_LOAD_MAIL_LIST, [player](const Value& request, const Value& reply) {
        // The whole mail list counts as the first page. A request for a later page gets a reply
        // without `data`; the gift lists in addSocial() send an empty list instead.
        if (request["begin"].integer() == 0)
            reply.set("data", player["MailList"]);
    });
    add(CLI_READ_MAIL, [](const Value& request, const Value& reply) {
        reply.set("id", request["id"]);
        for (const Value& mail : gMailList.items())
            if (mail["id"] == request["id"])
                mail.set("state", 1);
    });
    add(CLI_PVEDUNGEON_GETREWARD,
        [](const Value& request, const Value& reply) { reply.set("missionMapId", request["missionMapId"]); });
    builders_[CLI_LOAD_SAVENDAY_ACTVE] = [](const Value&, const Value& reply) {
        // This is 7 * 24 * 3600 seconds. The period starts at the time of the request, so the
        // activity is open whenever a screen asks for it.
        constexpr double week = 604800;
        reply.set("openTime", now());
        reply.set("endTime", now() + week);
        reply.set("lastGetTime", 0);
        reply.set("awardIndex", 1);
    };
    builders_[CLI_GET_SAVENDAY_AWARD] = [](const Value& request, const Value& reply) {
        reply.set("lastGetTime", now());
        reply.set("awardIndex", request["awardIndex"]);
    };
    builders_[CLI_GET_MONTHSIGN_AWARD] = [](const Value& request, const Value& reply) {
        reply.set("awardIndex", request["awardIndex"]);
    };
    builders_[CLI_LOAD_EVERYDAY_ACTIVE_DATA] = [player](const Value&, const Value& reply) {
        for (const char* field : {"active_value", "have_get_id"})
            reply.set(field, player["EverydayActiveBaseInfo"][field]);
        reply.set("task_data", player["EverydayActive"]);
        reply.set("reward_data", player["EverydayActivePropReward"]);
        // The page with the rewards for daily activity reads its data from `EverydayActive`.
        reply.set("EverydayActive", Value::record({{"Cards", Value::record()}, {"lingQu", 0}}));
    };
    builders_[CLI_UPGRAD_EVERYDAY_ACTIVE_TASK] = [](const Value& request, const Value& reply) {
        reply.set("ssid", request["ssid"]);
        reply.set("state", 0);
    };
    builders_[CLI_GET_EVERYDAY_ACTIVE_REWARD] = [](const Value& request, const Value& reply) {
        reply.set("reward_id", request["reward_id"]);
        reply.set("id", request["id"]);
        reply.set("state", 0);
    };
    builders_[CLI_BUY_SPECIAL_GOODS] = [](const Value&, const Value& reply) { reply.set("state", 1); };
    builders_[CLI_GET_FIRST_CHARGE_REWARD] =
        [](const Value& request, const Value& reply) { reply.set("id", request["id"]); };
    builders_[CLI_ZHAOHUANSHU_CHOUQU] = [](const Value& request, const Value& reply) {
        reply.set("id", request["id"]);
        reply.set("props", Value::list({item(101, 2), item(101, 2), item(101, 2)}));
    };
}

// --- chat and friends ---

void testSendFun::addSocial()
{
    const auto add = [this](Command command, Builder builder) {
        builders_[command] = [builder = std::move(builder)](const Value& request, const Value& reply) {
            reply.set("result", 0);
            builder(request, reply);
        };
    };
    // The sender's details come from gROLEDATA, so a message comes back as the current player's
    // own. `QualityLv` is the role type's value in the table `rolelist`, not the one in the
    // player's data.
    for (const Command chat : {CLI_CHAT_PUBLIC, CLI_CHAT_PRIVATE})
        builders_[chat] = [](const Value& request, const Value& reply) {
            for (const char* field : {"type", "mess"})
                reply.set(field, request[field]);
            reply.set("name", roleField("RoleName"));
            reply.set("playerId", gROLEDATA["UserID"]);
            for (const char* field : {"Lev", "RoleType"})
                reply.set(field, roleField(field));
            reply.set("QualityLv", cfg("rolelist", roleField("RoleType"))["QualityLv"]);
        };
    add(CLI_LOAD_FRIEND_LIST, [this](const Value&, const Value& reply) { reply.set("data", friends_); });
    // Captures `this` and not the list, because CLI_REQUEST_FRIEND puts a new list into
    // `recommended_`; a captured list would go on showing the player who was taken.
    add(CLI_GET_TUIJIAN_FRIEND, [this](const Value&, const Value& reply) { reply.set("data", recommended_); });
    add(CLI_REQUEST_FRIEND, [this](const Value& request, const Value& reply) {
        const Value remaining = Value::list();
        // The first candidate with the requested id goes into the reply, and the others stay in
        // their order. For id 8 among the players 6 to 10, `data` is player 8, and 6, 7, 9 and 10
        // remain. `data` also serves as the mark that one was found. With an unknown id, all
        // candidates remain and the reply has no `data`.
        for (const Value& candidate : recommended_.items())
            if (candidate["UserID"] == request["dstId"] && !reply.has("data")) {
                setSponsor(candidate);
                reply.set("data", candidate);
            } else {
                remaining.push(candidate);
            }
        recommended_ = remaining;
    });
    const auto setPlayers = [](const Value& request, const Value& reply) {
        reply.set("dstPlayerId", request["dstId"]);
        reply.set("srcPlayerId", gROLEDATA["UserID"]);
    };
    add(CLI_REPLY_FRIEND, [setPlayers](const Value& request, const Value& reply) {
        setPlayers(request, reply);
        reply.set("srcName", "");
        reply.set("allow", request["allow"]);
    });
    add(CLI_REMOVE_FRIEND, setPlayers);
    add(CLI_SEND_FRIEND_LIWU, [setPlayers](const Value& request, const Value& reply) {
        setPlayers(request, reply);
        reply.set("addHaoGanDu", 100);
    });
    for (const Command list : {CLI_LOAD_LIWU_LIST, CLI_LOAD_RICHANG_JL_LIST})
        add(list, [this](const Value& request, const Value& reply) {
            reply.set("data", request["begin"].number() <= 0 ? gifts_ : Value::list());
        });
    for (const Command command : {CLI_TQ_LIWU, CLI_TQ_RICHANG_JL})
        add(command, [](const Value& request, const Value& reply) {
            // Each gift has a `result` of its own besides the one for the whole request. `gifts_`
            // does not change, so gifts that were taken are listed again at the next load.
            const Value taken = Value::list();
            for (const Value& gift : request["data"].items())
                taken.push(Value::record({{"id", gift["id"]}, {"result", 0}}));
            reply.set("data", taken);
        });
    add(CLI_CHECK_ONLINE, [](const Value& request, const Value& reply) {
        const Value players = Value::record();
        for (const Value& id : request["players"].keysById())
            players.set(id.toText(), 1);
        reply.set("players", players);
    });
    add(CLI_GET_PLAYER_INFO, [this](const Value& request, const Value& reply) {
        reply.set("playerId", request["dstId"]);
        for (const auto& [field, value] :
            {std::pair<const char*, Value>{"name", "角色"}, {"Lev", 10}, {"RoleType", 300}, {"QualityLv", 3}})
            reply.set(field, value);
        reply.set("PVEEmabattleData", suserdata["PLAYER"]["CommonData"]["MercenaryData"]);
    });
}

// --- the handbook ---

void testSendFun::addHandbook()
{
    builders_[CLI_TUJIAN_CALL_ROLE] = [](const Value& request, const Value& reply) {
        // The new uid is the number of heroes that the game holds plus one: with four heroes it is
        // 5. It is a number here, whereas the sample heroes have text.
        reply.set("role",
            Value::record({{"id", request["id"]}, {"uid", sMercenaryData.getItemsNum() + 1},
                {"QualityLv", request["QualityLv"]}}));
    };
    builders_[CLI_TUJIAN_CALL_LIFE] = [](const Value& request, const Value& reply) {
        reply.set("life", Value::record({{"id", request["id"]}, {"uid", request["id"].toText()}, {"state", 0}}));
    };
    for (const auto& [command, state] : {std::pair{CLI_TUJIAN_ACTIVE_LIFE, 1}, {CLI_TUJIAN_CANCLE_ACTIVE_LIFE, 0}})
        builders_[command] = [state](const Value& request, const Value& reply) {
            reply.set("life", Value::record({{"id", request["id"]}, {"uid", request["uid"]}, {"state", state}}));
        };
    // Turns summoning stones into dust, and removes them from the bag. The request has the number of stones of each
    // rarity.
    builders_[CLI_TUJIAN_RESOLVE] = [](const Value& request, const Value& reply) {
        constexpr int stoneType = 16, worth[] = {10, 20, 40};
        // The clone is counted down while the bag is searched; `requested` must keep its numbers,
        // because the dust is computed from them.
        const Value requested = request["ralityTab"], remaining = requested.clone();
        const Value dust = Value::list(), usedUp = Value::list();
        for (const Value& stone : sProps.value().items()) {
            const Value row = cfg("object", stone["id"]);
            // The rarity is not in the stone's own row: it is that of the card the stone calls,
            // found in the table that `call_type` selects.
            const char* cardTable = row["call_type"].integer() == 1 ? "rolelist" : "life";
            const auto rarity = cfg(cardTable, row["role_id"])["rarity"].integer();
            // Besides passing over other items, this keeps rarity - 1 within the three entries of
            // `remaining` and `worth`.
            if (row["type"].integer() != stoneType || rarity < 1 || rarity > 3)
                continue;
            // Takes from each stack what is still needed, at most the whole stack. If 5 stones of
            // rarity 1 are requested and the bag has stacks of 3 and 4, it takes 3 and then 2: the
            // first stack is used up, the second keeps 2, and the dust is 5 * 10 = 50.
            const double taken = std::min(remaining[rarity - 1].number(), stone["count"].number());
            remaining.set(rarity - 1, remaining[rarity - 1].number() - taken);
            if (stone.add("count", -taken) <= 0)
                usedUp.push(stone["uid"]);
        }
        // Stacks are removed after the loop, because it goes through the same bag and a removal
        // there could disturb the iteration.
        for (const Value& uid : usedUp.items())
            sProps.removeItemForKey(uid.toText());
        for (int rarity = 0; rarity < 3; ++rarity)
            dust.push(requested[rarity].number() * worth[rarity]);
        reply.set("ralityTab", dust);
    };
}

// --- fights ---

void testSendFun::addFights()
{
    builders_[CLI_MISSION_START] = [](const Value& request, const Value& reply) {
        // Static, so that the random sequence goes on from one mission to the next instead of
        // starting anew.
        static base::Random dice;
        const Value drops = Value::list(), mission = cfg("mission", request["missionId"]);
        const Value taskId = request["taskId"];
        const bool isMainTask = request["taskType"].integer() == gCon.TaskClueType_Trunk;
        const bool isSideTask = request["taskType"].integer() == gCon.TaskClueType_Branch;
        const Value task = isMainTask ? cfg("zhuxiantask", taskId) : isSideTask ? cfg("zhixiantask", taskId) : Value();
        const auto roll = [](const Value& into, const Value& id, int ofTask) {
            for (const Value& drop : rollDrops(cfg("droplist", id), cfg("baglist"), dice).items())
                into.push(Value::record({{"id", drop["id"]}, {"count", drop["count"]}, {"task", ofTask}}));
        };
        // Waves and enemies are numbered from 1, and each loop ends at the first missing field:
        // with wave1, wave2 and wave4, the last would not be reached.
        for (int number = 1; mission.has(format("wave%d", number)); ++number) {
            const Value wave = cfg("enemyWave", mission[format("wave%d", number)]);
            for (int at = 1; wave.has(format("enemy%d", at)); ++at) {
                const Value monster = wave[format("enemy%d", at)], carried = Value::list();
                // An id of 0 is an empty position and does not end the wave: enemies 7, 0 and 9
                // give two entries.
                if (monster.id() == 0)
                    continue;
                // Task drops need both a collecting task and a `diaoLuoId` for this monster in it.
                // The local `roleField` hides the function of that name inside the if.
                if (const Value roleField = task["killMonster"][monster.toText()]["diaoLuoId"];
                    task["type"].integer() == gCon.TaskType_enemyCollectionProps && !roleField.isNull())
                    roll(carried, roleField, 1);
                if (const Value roleField = wave[format("enemyDrop%d", at)]; roleField.id() != 0)
                    roll(carried, roleField, 0);
                // Added even if nothing dropped, so the list has one entry per monster, in the
                // order of the waves.
                drops.push(Value::record({{"monsterId", monster}, {"dropList", carried}}));
            }
        }
        reply.set("result", 0);
        reply.set("dropList", drops);
    };
    builders_[CLI_MISSION_END] = [](const Value& request, const Value& reply) {
        enum { Won = 1, Lost };
        const auto end = request["win"].integer(), fallen = request["deathCount"].integer();
        // With another value the reply ends up as an empty record, because `cmd` was its sole
        // field.
        if (end != Won && end != Lost)
            return reply.remove("cmd");
        reply.set("result", 0);
        if (end == Lost)
            return;
        // Each fallen hero costs a star, but at least one is left: none fallen gives 3, one gives
        // 2, two or more give 1. The type is explicit because clamp needs a single type and the
        // literals are plain ints.
        reply.set("star", std::clamp<std::int64_t>(3 - fallen, 1, 3));
        reply.set("roleExp", 1000);
        reply.set("heroExp", 2000);
        reply.set("baoXiang", Value::list({item(48, 10), item(49, 10), item(101, 10), item(1311001, 10)}));
    };
}

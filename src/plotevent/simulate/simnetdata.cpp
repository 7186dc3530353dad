/*
 * Builds the packets that stand in for the server's answers during certain tutorials. simNetData()
 * looks up the task and the command in the table `answers`, calls the builder it finds there and
 * marks the resulting packets with result 0. The builders assemble packets with reply() and small
 * helpers, taking contents partly from config tables and partly from fixed ids, some of them
 * chosen by the player's class. They read the player's bag, heroes and gold but do not change
 * them: the packets only describe the changes.
 */
#include "plotevent/simulate/simnetdata.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/commands.h"
#include "rules/itemid.h"
#include "rules/packs.h"
#include "timeupdate/timeupdate.h"
#include "tools/dates.h"

#include "base/json.h"

#include <algorithm>

namespace {

using Records = std::vector<Value>;
using Pairs = std::initializer_list<std::pair<std::int64_t, int>>;

// Ids under which victory() looks for the player's heroes to give them experience.
constexpr std::int64_t healer = 31002, guard = 31001, scout = 31003;
constexpr int hash = 20151, won = BATTLE_RESULT::VICTORY, lost = BATTLE_RESULT::FAILURE;

bool isWarrior() { return gPLAYER.getRoleID() == PROFESSION::WARRIOR; }
bool wearsCloth() { return gPLAYER.getRoleID() == PROFESSION::MAGIAN || gPLAYER.getRoleID() == PROFESSION::PRIEST; }

Value reply(Command command, std::initializer_list<std::pair<const char*, Value>> fields = {})
{
    // `const` fixes only the variable: a Value refers to shared contents, so set() and push()
    // still fill it. The other builders rely on this too.
    const Value record = Value::record({{"cmd", command}});
    for (const auto& [name, value] : fields)
        record.set(name, value);
    return record;
}

Value itemList(Pairs items)
{
    const Value list = Value::list();
    for (const auto& [id, count] : items)
        list.push(Value::record({{"id", id}, {"count", count}}));
    return list;
}

// The list has eight places whatever `count` is, and unused places hold 0. For example, (113001,
// 7) gives 113001 to 113007 and then a 0, while (0, 0) gives eight zeros.
Value equipmentIds(std::int64_t first, int count)
{
    const Value list = Value::list();
    for (int at = 0; at < 8; ++at)
        list.push(at < count ? first + at : 0);
    return list;
}

// `count` is a change and not a total, so -1 takes one item away. If the player owns an item with
// this id, the packet uses its uid; otherwise it gets a new one. A removal with such a new uid
// matches nothing in the bag, and SimNet does not note it as a temporary change.
Value item(std::int64_t id, int count)
{
    const Value owned = sProps.getItemByMember("id", id);
    return reply(CLI_CHANGE_ITEMS,
        {{"uid", owned.missing() ? Value(Value(createUnique()).toText()) : owned["uid"]}, {"id", id},
            {"count", count}});
}

// Returns the reply that starts a battle. `waves` has pairs of a monster and the number of its wave.
Value fight(std::int64_t missionId, Pairs waves, bool trial = false)
{
    // Each pair becomes an entry of its own, so a monster that is listed twice for a wave gets two
    // entries.
    const Value drops = Value::list();
    for (const auto& [monster, wave] : waves)
        drops.push(Value::record({{"wave", wave}, {"monsterId", monster}}));
    // This record travels inside the packet as JSON text, not as a nested record.
    const Value battleInfo = Value::record({{"missionId", missionId}, {"time", gTime.getServerTime()}});
    return reply(CLI_MISSION_START,
        {{"missionId", missionId}, {"nanDu", 1}, {"shiLian", trial ? 1 : 0}, {"huanJing", 0}, {"hash", hash},
            {"zdInfo", writeJson(battleInfo)}, {"dropList", drops}});
}

// Returns the packets after a victory: the rewards from the table `storyfight`, then the end of the battle.
Records victory(std::int64_t taskId)
{
    const Value row = cfg("storyfight", taskId), stones = Value::list(), gains = Value::record();
    const Value loot = Value::list();
    Records all;
    for (const char* prop : {"prop1", "prop2"})
        if (row[prop].id() != 0) {
            // A reward appears twice: as a packet that carries the change, and in `loot`, which
            // the closing packet lists. An id of 0 in the table means that there is no such
            // reward.
            all.push_back(item(row[prop].id(), 1));
            loot.push(Value::record({{"id", row[prop]}, {"count", 1}}));
        }
    if (row["gold"].number() > 0) {
        // `num` is the new total, while the loot entry holds only the gain. With 200 gold and a
        // reward of 50, the packet says 250 and the loot says 50.
        all.push_back(reply(CLI_CHANGE_GOLD, {{"num", gPLAYER.getGold() + row["gold"].number()}}));
        loot.push(Value::record({{"id", OBJID::GOLD}, {"count", row["gold"]}}));
    }
    for (int chest = 1; chest <= 4; ++chest)
        stones.push(Value::record({{"id", ItemId::AdvanceStone}, {"count", row[format("chest%d", chest)]}}));
    // Experience is keyed by the hero's uid, so a hero whom the player does not have yet is left
    // out.
    for (const std::int64_t hero : {guard, healer, scout})
        if (const Value record = sMercenaryData.getItemByMember("id", hero);
            record.isRecord() && row["heroExp"].number() > 0)
            gains.set(record["uid"].toText(), row["heroExp"]);
    // The end of the battle comes last, after the packets with items and gold.
    all.push_back(reply(CLI_MISSION_END,
        {{"taskId", taskId}, {"Star", row["star"]}, {"count", 0}, {"huanJing", 0}, {"roleExp", 0}, {"baoXiang", stones},
            {"heroExp", gains}, {"dropPropList", loot}}));
    return all;
}

// Returns the packets that answer the report of a battle's result. A report without a result gets none. Only the
// reply to a victory has stars, because the client reports a stage with stars to the server as won.
Records outcome(std::int64_t taskId, const Value& request, const Records& ifWon)
{
    const auto result = request["win"].integer();
    return result == won ? ifWon : result == lost ? Records{reply(CLI_MISSION_END, {{"taskId", taskId}})} : Records{};
}
// The task is a template argument because the table stores plain function pointers, which cannot
// carry a captured id.
template <std::int64_t taskId> Records fightEndReplies(const Value& request)
{
    // The rewards are built before outcome() looks at the result, and are dropped unless the
    // battle was won.
    return outcome(taskId, request, victory(taskId));
}

// Each call creates a new uid, even for the same hero. This is the temporary uid by which SimNet
// later removes the hero.
Value hero(std::int64_t id)
{
    const Value data = Value::record({{"uid", Value(createUnique()).toText()}, {"id", id}, {"RoleType", id}, {"Lev", 1},
        {"Exp", 0}, {"QualityLv", 1}, {"Stage", 1}, {"Star", 1}, {"IsNew", 1},
        {"StudiedTalent", Value::list({0, 0, 0, 0, 0, 0})},
        {"UpStageEquip", isWarrior() ? equipmentIds(0, 0) : equipmentIds(113001, 7)}});
    return reply(CLI_ADD_ROLE, {{"type", 1}, {"data", data}});
}

// Returns the packets for the card pack that is opened in a story. The server grants the pack, and charges for it, when
// the tutorial reports that the story has been told.
template <std::int64_t taskId> Records pack(const Value&)
{
    const Value row = cfg("storypack", taskId), offer = cfg("recommend", row["offer"]);
    // Warriors get their own card only where the row has one; otherwise the common card applies to
    // them as well.
    const Value card = row[isWarrior() && row.has("warriorCard") ? "warriorCard" : "card"];
    const Value cards = Value::list();
    for (const Value& prop : row["props"].items())
        cards.push(Value::record({{"id", prop[0]}, {"count", prop[1]}}));
    cards.push(Value::record({{"id", card}, {"count", 1}}));
    const double now = gTime.getServerTime();
    Records all{item(offer["buyExpID"].id(), static_cast<int>(offer["buyExpNum"].integer()))};
    all.push_back(reply(CLI_ZHAOHUANSHU_CHOUQU, {{"id", packs::kindOfOffer(offer["ID"].id())}, {"props", cards}}));
    // Gold is sent unchanged, so this packet charges nothing. `freeCD` is multiplied by 60 before
    // it is added to the server time: a value of 10 moves the end of the wait 600 further.
    all.push_back(reply(CLI_TUIJIAN_BUY,
        {{"id", offer["ID"]}, {"Gold", gPLAYER.getGold()}, {"LengQueTime", now + offer["freeCD"].number() * 60},
            {"props", cards}}));
    // The card is an object, not a hero: the table `object` leads from its id to the role that
    // hero() needs.
    all.push_back(hero(cfg("object", card)["role_id"].id()));
    return all;
}

// Uses fixed rewards instead of a row of `storyfight`, but still goes through outcome(), so a
// defeat brings neither experience nor stars.
Records trialEndReplies(const Value& request)
{
    const Value stages = Value::record({{"1", Value::record({{"Star", Value::list({3, 0, 0, 0, 0})}})}});
    const Value trial = Value::record({{"TiaoZhanCount", 2}, {"BuyTiaoZhanCount", 0}, {"NanDu", 0}, {"Type", 0},
        {"id", 0}, {"MissionData", stages}, {"LastTime", 0}});
    return outcome(140, request,
        {reply(CLI_ADD_EXP, {{"lev", 11}, {"num", 5802}}),
            reply(CLI_MISSION_END,
                {{"Star", 1}, {"roleExp", 500}, {"taskId", 140}, {"ShiLianData", trial},
                    {"dropPropList", itemList({{50, 102}})}})});
}

Value storyTaskReply(std::int64_t taskId) { return reply(CLI_TASK_JUQING_OK, {{"taskId", taskId}, {"taskType", 1}}); }
Records equipReplies(const Value&)
{
    // The piece taken from the bag is the last of the eight that the reply reports as worn: 112008
    // completes 112001 to 112008, and 113008 completes 113001 to 113008.
    return {item(wearsCloth() ? 112008 : 113008, -1),
        reply(CLI_MAINROLE_ADD_EQUIPSET, {{"UpStageEquip", equipmentIds(wearsCloth() ? 112001 : 113001, 8)}})};
}
Records advanced(const Value&) { return {storyTaskReply(6), reply(CLI_MAINROLE_UPSTAGE)}; }

// Returns the packets that the client receives when the main role gets its next star: three that remove the used
// materials from the bag, and the reply.
Records starReplies(const Value&)
{
    const bool isMage = gPLAYER.getRoleID() == PROFESSION::MAGIAN;
    // Classes other than warrior and mage fall through to the last id. The ribbon is divided
    // differently: warriors and mages share one.
    const int classBadge = isWarrior() ? 1220021 : isMage ? 1220051 : 1220091;
    const int ribbon = isWarrior() || isMage ? 1220451 : 1220461;
    return {item(1210421, -1), item(classBadge, -1), item(ribbon, -1), reply(CLI_MAINROLE_UPSTAR, {{"Star", 2}})};
}

struct Answer {
    std::int64_t taskId;
    Command command;
    Records (*build)(const Value& request);
};
// The first row that matches both task and command is used, so a second row for the same pair
// would never be reached.
const Answer answers[] = {
    {3, CLI_MISSION_START,
        [](const Value&) -> Records { return {fight(10101, {{10051, 1}, {isWarrior() ? 32006 : 10081, 2}})}; }},
    {3, CLI_MISSION_END, fightEndReplies<3>},
    {44, CLI_TUIJIAN_BUY, pack<44>},
    {66, CLI_MISSION_START, [](const Value&) -> Records { return {fight(10102, isWarrior() ? Pairs{{11010, 1}, {10060, 2}, {10680, 2}} : Pairs{{11010, 1}, {11010, 1}, {10060, 2}, {10680, 2}})}; }},
    {66, CLI_MISSION_END, fightEndReplies<66>},
    {77, CLI_TUIJIAN_BUY, pack<77>},
    {101, CLI_MISSION_START,
        [](const Value&) -> Records {
            // This battle starts with an empty list because its entries need fields that fight()
            // does not write. They are added to the finished packet below.
            const Value battle = fight(10103, {});
            const auto carried = static_cast<int>(cfg("storyfight", 101)["carriedGold"].integer());
            battle["dropList"].push(Value::record({{"wave", 1}, {"monsterId", 11820}, {"overkill", 681},
                {"weight", 1000}, {"dropList", itemList({{OBJID::GOLD, carried}})}}));
            battle["dropList"].push(Value::record({{"wave", 1}, {"weight", 100}}));
            return {battle};
        }},
    {101, CLI_MISSION_END, fightEndReplies<101>},
    {101, CLI_FUBEN_BAOXIANG_LINGQU,
        [](const Value&) -> Records { return {reply(CLI_FUBEN_BAOXIANG_LINGQU, {{"id", 10103}})}; }},
    {88, CLI_MISSION_START,
        [](const Value&) -> Records {
            return {fight(10103, {{10081, 1}, {10051, 1}, {10081, 2}, {10051, 2}, {10041, 3}})};
        }},
    {88, CLI_MISSION_END, fightEndReplies<88>},
    {6, CLI_MAINROLE_UPSTAGE, advanced},
    {6, CLI_CHANGE_ITEMS, equipReplies},
    {7, CLI_MAINROLE_UPSTAGE, advanced},
    {7, CLI_MAINROLE_ADD_EQUIPSET, equipReplies},
    {7, CLI_MISSION_START,
        [](const Value&) -> Records {
            return {fight(10104, {{11080, 1}, {10051, 1}, {10081, 2}, {10051, 2}, {10081, 3}, {10051, 3}, {11080, 3}})};
        }},
    {7, CLI_MISSION_END, fightEndReplies<7>},
    {14, CLI_MAINROLE_UPSTAR, starReplies},
    {110, CLI_MISSION_START,
        [](const Value&) -> Records {
            return {fight(10105, {{10060, 1}, {10051, 1}, {11030, 2}, {10051, 2}, {10051, 3}, {10060, 3}, {11030, 3}})};
        }},
    {110, CLI_MISSION_END, fightEndReplies<110>},
    {8, CLI_MAINROLE_UPLEVEL_SKILL,
        [](const Value&) -> Records { return {reply(CLI_MAINROLE_UPLEVEL_SKILL, {{"id", 48}, {"count", 2}})}; }},
    {130, CLI_MISSION_START,
        [](const Value&) -> Records { return {fight(10106, {{10740, 1}, {10020, 1}, {10020, 1}})}; }},
    {130, CLI_MISSION_END, fightEndReplies<130>},
    {140, CLI_MISSION_START,
        [](const Value&) -> Records {
            // The reply about the story goes out before the packet that starts the battle.
            return {storyTaskReply(140),
                fight(20000,
                    {{10040, 1}, {10040, 1}, {10020, 1}, {10030, 1}, {10020, 1}, {10060, 2}, {11080, 2}, {10070, 2},
                        {10070, 2}, {10040, 2}, {10090, 3}, {10060, 3}, {10090, 3}, {10050, 3}, {10030, 3}},
                    true)};
        }},
    {140, CLI_MISSION_END, trialEndReplies},
};

} // namespace

std::optional<std::vector<Value>> simNetData(std::int64_t taskId, const Value& request)
{
    const auto found = std::ranges::find_if(answers,
        [&](const Answer& answer) { return answer.taskId == taskId && answer.command == request["cmd"].integer(); });
    // No row means that the request is not simulated. This differs from a row whose builder
    // returns an empty list, as outcome() does for a report without a result.
    if (found == std::end(answers))
        return {};
    Records records = found->build(request);
    // Set here for all packets, so that no builder has to do it.
    for (const Value& record : records)
        record.set("result", 0);
    return records;
}

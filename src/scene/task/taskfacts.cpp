/*
 * Answers questions about one task by combining its row in a config table with the player's
 * progress. The constructor looks both up, and most methods derive their answers from them. Daily
 * quests have no progress here: their state comes from a new DailyQuest, which reads the player's
 * data whenever one is built. The free functions at the end work on tables alone and need no
 * TaskFacts.
 */
#include "scene/task/taskfacts.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/summoning.h"
#include "progress/task.h"
#include "rules/cells.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "rules/itemid.h"

#include <algorithm>
#include <map>

namespace {

Value tableOf(int clueType)
{
    if (clueType == gCon.TaskClueType_Trunk)
        return cfg("zhuxiantask");
    // A type that is neither trunk nor branch gets the table of the daily quests.
    return cfg(clueType == gCon.TaskClueType_Branch ? "zhixiantask" : "newDaliyTask");
}

} // namespace

TaskFacts::TaskFacts(int clue, std::int64_t taskId) : clueType(clue), id(taskId), row(tableOf(clue)[taskId])
{
    if (!isDaily())
        progress = gTask.getCurLogicTaskInfo()[clue == gCon.TaskClueType_Trunk ? "TrunkTask" : "BranchTask"][taskId];
}

bool TaskFacts::isDaily() const { return clueType == gCon.TaskClueType_Daliy; }

bool TaskFacts::isFinished() const
{
    const Value list = progress["list"];
    const auto lacks = [](const Value& condition) { return condition["have"].number() < condition["need"].number(); };
    // A record is finished when no condition lacks anything: 3 of 3 passes, 2 of 3 doesn't, and an
    // empty record passes too. A number is finished at 1.
    if (isDaily() ? DailyQuest().won : list.isRecord() ? !anyOf(list, lacks) : list.integer() == 1)
        return true;
    // The fight for this task may just have been won, while the server's new progress is still on its way. Tasks that
    // collect items don't need this check, because the client knows what is in the bag.
    return progress["conType"].integer() != gCon.TaskConditionsType_prop && row["resetId"].integer(1) != 0
        && gLocal.getRoleParam({"BATTLE", "taskId"}).id() == id;
}

bool TaskFacts::canGotoMission() const
{
    // Types above TaskType_collect are not held back by a locked stage, and neither is a task
    // without a stage.
    return isDaily() || row["type"].integer() > gCon.TaskType_collect || row["xiaoGuan"].id() == 0
        || !sMission.getItemByKey(row["xiaoGuan"]).missing();
}

std::int64_t TaskFacts::requiredStage() const
{
    if (canGotoMission() || cfg("mission", stage()).missing())
        return 0;
    // The stage to win first is the current one of the dungeon type to which the task's stage
    // belongs. If that one is already complete, there is no stage to name, and the result is 0.
    const auto next = dungeon::getCurrMissionIdByType(dungeon::getTypeByMissionId(stage()));
    return dungeon::isMissionComplete(next) ? 0 : next;
}

Value TaskFacts::missingItem() const
{
    if (progress["conType"].integer() == gCon.TaskConditionsType_prop)
        for (const auto& [itemId, count] : progress["list"].fields())
            if (count["have"].number() < count["need"].number())
                return Value(itemId).id();
    return {};
}

std::int64_t TaskFacts::stage() const
{
    if (isDaily())
        return row["missionId"].id();
    return row[row["type"].integer() == gCon.TaskType_othenEnemy ? "shiJianDiTu" : "xiaoGuan"].id();
}

std::string TaskFacts::icon() const
{
    return isDaily() ? "images/taskicon/daliytask.png"
                     : format("images/taskicon/taskicon_%d.png", row["type"].integer());
}

std::vector<TaskFacts::RewardItem> TaskFacts::rewardItems(const Value& replacedCards) const
{
    // The key is the item's id, so an item appears once in the result, and the result is sorted by
    // id.
    std::map<std::int64_t, double> all;
    if (isDaily())
        for (const Value& pair : cfg("propsSet", row["rewardunit"])["props"].items())
            all[pair[0].id()] = pair[1].number();
    for (const auto& [itemId, count] : row["jiangLiItems"].fields()) {
        // Without a list in `replacedCards`, replacementForCard() decides for each item. With a
        // list, it is asked only about the ids in that list, and the others stay as they are.
        const bool isGivenAsCard = replacedCards.isList() && replacedCards.indexOf(Value(itemId).id()) < 0;
        if (const Value shards = isGivenAsCard ? Value() : replacementForCard(itemId); shards.isList()) {
            // Several cards can turn into the same item, so these counts add up: 10 and 20 shards
            // with one id give 30.
            all[shards[0].id()] += shards[1].number();
            all[OBJID::FENCHEN] += cfg("object", itemId)["quantity"].number();
        } else
            all[Value(itemId).id()] = count.number();
    }
    std::vector<RewardItem> things;
    for (const auto& [itemId, count] : all)
        things.push_back({itemId, count});
    return things;
}

DailyQuest::DailyQuest()
{
    const Value quest = gROLEDATA["DataBuff"]["NewDaliyTask"];
    id = quest["id"].id();
    receivedToday = static_cast<int>(quest["Count"].integer());
    won = quest["State"].integer() == 1;
    maxPerDay = static_cast<int>(gPLAYER.getVipValue()["newDTDoCount"].integer());
}

bool DailyQuest::canGetAnother() const { return id == 0 && receivedToday < maxPerDay && !sMercenaryData.value().empty(); }
int DailyQuest::questsLeft() const
{
    constexpr int batch = 10;
    // The current quest is already included in receivedToday, hence the + 1: with 3 of 10
    // received, 8 are left. With 2 of 20, the 19 is cut to 10.
    return std::clamp(maxPerDay - receivedToday + 1, 1, batch);
}

Value rewardsOf(const Value& dailyQuests)
{
    double exp = 0, gold = 0;
    std::map<std::int64_t, double> counts;
    for (const Value& quest : dailyQuests.items()) {
        const Value row = cfg("newDaliyTask", quest);
        exp += row["jingYan"].number();
        gold += row["jinBi"].number();
        for (const Value& pair : cfg("propsSet", row["rewardunit"])["props"].items())
            counts[pair[0].id()] += pair[1].number();
    }
    // Experience and gold come first, then the items by id. Amounts of 0 are left out.
    const Value all = Value::list();
    const auto add = [&all](std::int64_t id, double count) {
        if (count != 0)
            all.push(Value::record({{"id", id}, {"count", count}}));
    };
    add(ItemId::RoleExperience, exp);
    add(OBJID::GOLD, gold);
    for (const auto& [itemId, count] : counts)
        add(itemId, count);
    return all;
}

std::int64_t lowestVipWith(std::string_view privilege)
{
    constexpr std::int64_t nobody = 100;
    const Value levels = cfg("VIP");
    // The keys are in order of id, so the first level that has the privilege is the lowest.
    for (const Value& level : levels.keysById())
        if (levels[level][privilege].integer() == 1)
            return level.id();
    return nobody;
}

#include "plotevent/simulate/simnetfun.h"

#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/globaldefine.h"
#include "net/gnet.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/simulate/simnetdata.h"
#include "rules/commands.h"
#include "scene/scenefun.h"

#include <algorithm>

SimNet simNet;
const ClearedAtSignOut ends([] { simNet.dispose(); });

namespace {

// Requests that always go to the real server: those about the account, the clock and tasks.
constexpr int excluded[] = {CLI_TASK_JUQING_OK, CLI_TASK_FINISH, CLI_SERVERTIME_UPDATE, CLI_AUTH, CLI_LOAD_USER,
    CLI_CREATE_USER, CLI_REMOVE_USER, CLI_SELECT_USER};
// Requests that the main city sends when it opens. They need no reply, because a new player has none of this data.
constexpr int common[] = {CLI_LOAD_RICHANG_JL_LIST, CLI_CHAT_PRIVATE_LIST, CLI_LOAD_MAIL_LIST, CLI_LOAD_LIWU_LIST,
    CLI_LOAD_FRIEND_LIST, CLI_GET_RICHANG_LIST, CLI_LOAD_SAVENDAY_ACTVE};

} // namespace

bool SimNet::isExcludMsg(int command) { return std::ranges::find(excluded, command) != std::end(excluded); }
bool SimNet::isCommonMsg(int command) { return std::ranges::find(common, command) != std::end(common); }

std::vector<Value> SimNet::getSimData(const Value& request)
{
    const auto command = static_cast<int>(request["cmd"].integer());
    const std::int64_t task = plotEventFunc.getTaskID();
    logInfo("plot", "模拟数据： %s taskID:%d plotEventID:%d stepID:%d", commandName(command), task, plotId_, step_);
    if (isCommonMsg(command) || step_ != 1)
        return {};
    const auto records = simNetData(task, request);
    if (!records)
        return {};
    for (const Value& record : *records)
        addTemporaryRewards(record);
    return *records;
}

// --- temporary rewards ---

void SimNet::addTemporaryRewards(const Value& record)
{
    const auto command = record["cmd"].integer();
    if (command == CLI_MISSION_START)
        isFighting_ = true;
    const bool removesNothing = record["count"].number() < 0 && sProps.getItemByKey(record["uid"].toText()).missing();
    if ((command == CLI_CHANGE_ITEMS && !removesNothing) || command == CLI_ADD_ROLE)
        temporaryRewards_.push_back(record);
    if (command == CLI_MISSION_END)
        isFighting_ = false;
    if (command == CLI_MISSION_END && record.has("Star")) { // only a victory has stars
        elementFun::sendJuQingTaskFinish(1, 0, true);
    }
}

bool SimNet::isFighting() const
{
    return isFighting_
        && (BATTLE_SCENE || sceneFun.getSceneNameByIndex(sceneFun.getLastSceneIndex()) == "battleLoadingScene");
}

// Removes the temporary items and heroes. They would otherwise remain beside the real ones, which the server has sent
// under other uids. In line-ups, the real hero takes the place of the temporary one.
void SimNet::removeTemporaryRewards()
{
    for (const Value& record : std::exchange(temporaryRewards_, {})) {
        if (record["cmd"].integer() == CLI_CHANGE_ITEMS) {
            if (const double count = record["count"].number(); count > 0)
                sProps.SubPropsByUid(record["uid"], count);
            else
                sProps.AddPropsByUid(record["uid"], record["id"], -count);
            continue;
        }
        const Value temporary = record["data"];
        sMercenaryData.removeItemForKey(temporary["uid"]);
        const Value real = sMercenaryData.getItemByMember("id", temporary["id"]);
        for (const Value& team : {sPVEEmbattle, sDTEmbattle})
            if (const int at = team.indexOf(temporary["uid"]); at >= 0)
                real.isRecord() ? team.set(at, real["uid"]) : team.removeAt(at);
    }
}

void SimNet::dispose()
{
    temporaryRewards_.clear();
    isFighting_ = false;
    useCommon();
}

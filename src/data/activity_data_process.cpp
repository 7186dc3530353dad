#include "data/activity_data_process.h"

#include "common/gfun.h"
#include "common/glocal.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"

#include <algorithm>
#include <set>

namespace activity_data_process {

namespace {

// The downloads that have not arrived yet. `pendingConfigurations` has ids of activities, `pendingLoopTypes` has types
// of repeating activities.
std::vector<std::int64_t> pendingConfigurations, pendingLoopTypes;
// `hashes` has the hash of each activity's configuration. It is saved when all downloads have ended. `failed` has the
// keys of the activities whose download has failed.
Value hashes;
std::set<std::string> failed;

std::string loopKey(std::int64_t type) { return type >= 1 && type <= 3 ? LoopActivityKey[type - 1] : ""; }

void addOnce(std::vector<std::int64_t>& list, std::int64_t id)
{
    if (std::ranges::find(list, id) == list.end())
        list.push_back(id);
}

void storeHashesWhenDone()
{
    if (getWaitLoadNum() > 0 || !hashes.isRecord())
        return;
    const Value stored = hashes.clone();
    for (const std::string& key : failed)
        stored.set(key, gLocal.getActivityHashTable()[key]);
    gLocal.setActivityHashTab(stored);
}

void finishDownload(std::vector<std::int64_t>& pending, std::int64_t id, const std::string& key, bool succeeded)
{
    std::erase(pending, id);
    if (!succeeded)
        failed.insert(key);
    storeHashesWhenDone();
    gLocal.saveActivity();
}

} // namespace

bool isLoopKey(std::string_view key) { return std::ranges::find(LoopActivityKey, key) != std::end(LoopActivityKey); }
std::size_t getWaitLoadNum() { return pendingConfigurations.size() + pendingLoopTypes.size(); }

void compareHashData(const Value& reply)
{
    pendingConfigurations.clear();
    pendingLoopTypes.clear();
    failed.clear();
    hashes = {};
    const Value stored = gLocal.getActivityHashTable(), received = reply["ActivityHash"];
    if (received.isRecord()) {
        for (const auto& [key, hash] : received.fields())
            if (!(stored[key] == hash))
                addOnce(pendingConfigurations, key.id());
        for (const auto& [key, hash] : stored.fields())
            if (!isLoopKey(key.view()) && !received.has(key.view())) // the server has removed this activity
                addOnce(pendingConfigurations, key.id());
        hashes = received.clone();
        if (const Value loops = reply["loopHash"]; loops.isList())
            for (int type = 1; type <= 3; ++type) {
                if (!(stored[loopKey(type)] == loops[type - 1]))
                    pendingLoopTypes.push_back(type);
                hashes.set(loopKey(type), loops[type - 1]);
            }
    }
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_LOOP_ACTIVE_MAIN}}));
}

void sendLoadConfigData()
{
    if (!pendingConfigurations.empty()) {
        const Value ids = Value::list();
        for (const auto id : pendingConfigurations)
            ids.push(id);
        gNet.SendPack(Value::record({{"cmd", CLI_ACTIVITY_UPDATE}, {"id", ids}}));
    }
    for (const auto type : pendingLoopTypes)
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_LOOP_ACTIVE_SCRIPT}, {"type", type}}));
    storeHashesWhenDone();
}

void receiveConfigData(const Value& reply)
{
    const bool succeeded = isSuccess(reply);
    if (!succeeded && reply["id"].toText().empty()) { // the request as a whole was refused
        for (const auto id : pendingConfigurations)
            failed.insert(std::to_string(id));
        pendingConfigurations.clear();
        return storeHashesWhenDone();
    }
    const std::string key = reply["id"].toText();
    if (succeeded)
        gLocal.setActivityConfigDataByKey(key,
            reply["hash"].isText() && reply["hash"].view().empty() ? Value() : reply["value"]);
    finishDownload(pendingConfigurations, reply["id"].id(), key, succeeded);
}

void receiveLoopMainData(const Value& reply)
{
    gLoopActivityMainData = reply["data"].isRecord() ? reply["data"] : Value::record();
}

void receiveLoopData(const Value& reply)
{
    // A reply that reports a failure may have no type. It then belongs to the first request, because replies arrive in
    // the order of their requests.
    const auto type = reply.has("type") || pendingLoopTypes.empty() ? reply["type"].id() : pendingLoopTypes.front();
    const bool succeeded = isSuccess(reply);
    if (loopKey(type).empty())
        return;
    if (succeeded)
        gLocal.setActivityConfigDataByKey(loopKey(type), reply["data"]);
    finishDownload(pendingLoopTypes, type, loopKey(type), succeeded);
}

} // namespace activity_data_process

/*
 * Passes the player's requests to the server and measures their effect by comparing the record
 * before and after. send(), sendAndCount() and buy() all end in the last sendWithoutDelay(), which
 * numbers the request, feeds the ledger and marks the client's copy as outdated after a success.
 * That mark lets copyRoleToClient() skip needless work. Activity objects set the name under which
 * time, income and experience are booked.
 */
#include "month/player.h"

#include "common/gfun.h"
#include "common/glocal.h"
#include "common/userdata.h"
#include "core/resources.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "scene/embattle/lineup.h"
#include "timeupdate/timeupdate.h"

SimulatedPlayer::SimulatedPlayer(const std::string& folder, const MonthOptions& chosenOptions)
    : options(chosenOptions), realm(folder + "server/", shippedFolder() + "cfg/")
{
    onServer.random.reseed(static_cast<std::uint64_t>(options.seed));
    onServer.account.set("firstDay", realm.clock.now());
    send(CLI_CREATE_USER, {{"RoleName", "月光旅人"}, {"RoleType", options.role}});
    // Wins the story's first battle, which gives heroes.
    send(CLI_TASK_JUQING_OK, {{"taskId", 0}, {"TiaoZhanCount", 1}});
}

void SimulatedPlayer::waitUntil(double time) { clock.advance(std::max(0.0, time - realm.clock.now())); }

bool SimulatedPlayer::isUnlocked(int system) const
{
    return level() >= cfg("systemFunction", system)["clickLevel"].integer();
}

// --- requests ---

Value SimulatedPlayer::send(Command command, Fields fields)
{
    constexpr double secondsPerRequest = 4; // the time that a player needs between two taps
    const Value reply = sendWithoutDelay(command, fields);
    // Refused requests take no time, because a real player sees a disabled button and does not tap it.
    if (isSuccess(reply))
        clock.advance(secondsPerRequest);
    return reply;
}

Value SimulatedPlayer::sendWithoutDelay(Command command, Fields fields)
{
    const Value request = Value::record(fields);
    request.set("cmd", command);
    return sendWithoutDelay(request);
}

Value SimulatedPlayer::sendWithoutDelay(const Value& request)
{
    // The copy keeps the serial number out of the caller's request, which can therefore be sent
    // again under a new number. Refused requests use up a number too.
    const Value sent = request.clone();
    sent.set("serialNum", ++lastSerialNumber_);
    const std::vector<double> amountsBefore = ledger.amounts();
    const double experienceBefore = role()["Exp"].number();
    const Value reply = realm.handleRequest(onServer, sent);
    today.experienceGained[activity_] += role()["Exp"].number() - experienceBefore;
    ledger.recordChanges(amountsBefore, activity_, static_cast<Command>(request["cmd"].integer()));
    isRoleChanged_ = isRoleChanged_ || isSuccess(reply); // a refused request changes nothing
    return reply;
}

bool SimulatedPlayer::countIfSuccessful(const char* label, const Value& reply)
{
    // The result counts as 1 or 0, so a label whose requests were all refused still gets an entry
    // in the report, with the number 0.
    count(label, isSuccess(reply));
    return isSuccess(reply);
}

bool SimulatedPlayer::sendAndCount(const char* label, Command command, Fields fields)
{
    return countIfSuccessful(label, send(command, fields));
}

bool SimulatedPlayer::buy(const char* label, Command command, Fields fields, double reserve)
{
    // The reserve is compared with the amount before the purchase: with 320 diamonds and a price
    // of 100, the request is sent and 220 remain. Below the reserve nothing is sent or counted.
    return amountOf(ItemId::Diamonds) >= reserve && sendAndCount(label, command, fields);
}

// --- the client's copy of the record ---

void SimulatedPlayer::signIn()
{
    const Value reply = send(CLI_SELECT_USER, {{"playerId", onServer.record["UserID"]}});
    AccountData = Value::record({{"AccountID", onServer.account["id"]}, {"IP", "127.0.0.1"}, {"Port", 1}});
    gLocal.readRole(AccountData, onServer.record["UserID"]);
    gTime.setOpenServerTime(reply["OpenServer"].number());
    copyRoleToClient();
}

void SimulatedPlayer::copyRoleToClient()
{
    if (!std::exchange(isRoleChanged_, false))
        return;
    // The clone keeps changes by client code out of the server's record. Dungeons and tasks are
    // updated afterwards, so that they see the new data.
    gPLAYER.setRoleData(onServer.record.clone());
    dungeon::tryOpenDungeons();
    gTask.updateCurTask();
}

void SimulatedPlayer::replaceClientCopy(const Value& record)
{
    gPLAYER.setRoleData(record);
    isRoleChanged_ = true;
}

Value SimulatedPlayer::lineUp()
{
    copyRoleToClient();
    std::vector<std::pair<double, Value>> heroes;
    for (const Value& hero : sMercenaryData.value().items())
        heroes.emplace_back(-gFun.attributes->force(hero["uid"].view(), gCon.role_attributeCalculate_grow),
            hero["uid"]);
    // The force is negated, so the strongest hero comes first. Heroes of equal force keep their
    // order in the record.
    std::ranges::stable_sort(heroes, {}, [](const auto& entry) { return entry.first; });
    // One place stays without a hero: with 5 unlocked places, the loop adds at most 4 uids.
    const Value uids = Value::list();
    for (const auto& [force, uid] : heroes)
        if (static_cast<int>(uids.size()) + 1 < LineUp::unlockedPlaces())
            uids.push(uid);
    return uids;
}

// --- the report of the day ---

void SimulatedPlayer::startDay()
{
    today = {};
    ledger.startDay();
}

Activity::Activity(SimulatedPlayer& player, const char* name)
    : player_(player), outerActivity_(std::exchange(player.activity_, name))
{
}

Activity::~Activity()
{
    // Must come before the outer name returns, or the time would be booked there. The outer
    // activity's own time keeps running: 3 minutes in an inner activity within 10 minutes of an
    // outer one count as 3 and 10, whereas income and experience go only to the inner one.
    player_.today.minutes[player_.activity_] += (clock::wall() - began_) / 60;
    player_.activity_ = outerActivity_;
}

#include "server/realm.h"

#include "server/commands.h"
#include "server/features/role.h"

#include "base/number.h"
#include "rules/commands.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace server {

namespace {

// Returns whether the command only works after the client has selected a role.
bool needsRole(int command)
{
    constexpr int without[] = {CLI_LOAD_USER, CLI_CREATE_USER, CLI_SELECT_USER, CLI_REMOVE_USER, CLI_SERVERTIME_UPDATE};
    return std::ranges::find(without, command) == std::end(without);
}

// Returns whether a push contains the change of an amount instead of the new total. Such a push must not be sent twice,
// because the client would apply the change twice.
bool tellsDifference(const Value& push)
{
    const auto command = push["cmd"].integer();
    return command == CLI_CHANGE_ITEMS || command == CLI_CHANGE_KEJIN;
}

// Rounds the numbers of a request that are almost whole, so that toText() writes them as whole numbers. Otherwise a
// command could find a row by the written number, but compute its price from the exact one.
void makeWhole(const Value& sent)
{
    const auto look = [&sent](const Value& place, const Value& one) {
        makeWhole(one);
        if (one.isNumber() && one.number() != std::floor(one.number()))
            if (const auto whole = base::parseInteger(one.toText()))
                sent.set(place, *whole);
    };
    for (std::size_t at = 0; sent.isList() && at < sent.size(); ++at)
        look(at, sent[at]);
    for (const Value& name : sent.keysById())
        look(name, sent[name]);
}

} // namespace

void mayBeLost(const Value& account, int requests)
{
    const Value last = account.ensureRecord("last");
    last.set("unsure", std::max<std::int64_t>(last["unsure"].integer(), requests));
}

Realm::Realm(std::string folder, std::string folderOfTables) : tables(std::move(folderOfTables), folder + "updates/"), accounts(std::move(folder))
{
    newestRole(); // throws if the number of a migration is missing, so that the server does not start
    accounts.store.onLost = [this] {
        undo();
        nextMoment_ = std::min(nextMoment_, clock.now() + 1); // an undone event is due again
    };
    accounts.onPaid = [this](const Value& account, const Value& numbers) {
        for (Player* player : there_)
            if (player->account.isSameObject(account) && player->record.isRecord())
                player->push(CLI_POST_CHONGZHI_RET, numbers);
        settle();
    };
}

Realm::~Realm() { visited_.clear(); }

Value Realm::answer(Player& player, const Value& request)
{
    passTime();
    makeWhole(request);
    const Value last = player.account.ensureRecord("last");
    if (request["serialNum"] == last["serial"] && request["cmd"] == last["cmd"] && last["reply"].isRecord()) {
        for (const Value& push : last["pushes"].items())
            if (player.send)
                player.send(push);
        return last["reply"];
    }
    if (const auto unsure = last["unsure"].integer(); request["cmd"].integer() == CLI_SELECT_USER)
        last.set("unsure", 1);
    else if (unsure > 0 && unsure < mustLoad)
        last.set("unsure", unsure - 1);
    accounts.changed(player.account);
    const auto roleBefore = player.record["UserID"].id();
    const Value reply = Value::record({{"cmd", request["cmd"]}, {"serialNum", request["serialNum"]}, {"result", DONE}});
    if (!run(player, request, reply)) {
        undo();
        player.select(roleBefore);
    }
    player.account.ensureRecord("session").set("role", player.record["UserID"]);
    last.set("time", clock.now());
    last.set("serial", request["serialNum"]);
    last.set("cmd", request["cmd"]);
    // The replies to these two commands contain whole roles, which would take much space. If the client repeats such a
    // request, it is carried out again.
    last.set("reply", request["cmd"].integer() == CLI_SELECT_USER || request["cmd"].integer() == CLI_LOAD_USER ? Value() : reply);
    last.set("pushes", Value::list());
    for (const Push& push : pushes_)
        if (push.to == &player && !tellsDifference(push.packet))
            last["pushes"].push(push.packet);
    if (keepAndTell(&player))
        return reply;
    last.remove("reply");
    player.select(roleBefore);
    return Value::record({{"cmd", request["cmd"]}, {"serialNum", request["serialNum"]}, {"result", NOT_KEPT}});
}

// Calls the command's function. Returns false if the command refuses. Without refusing, a command can also set another
// result in the reply: its changes are then saved.
bool Realm::run(Player& player, const Value& request, const Value& reply)
{
    const int command = static_cast<int>(request["cmd"].integer());
    int result = UNKNOWN_COMMAND;
    if (const Answer* function = answerTo(command))
        try {
            result = needsRole(command) && !player.record.isRecord() ? REFUSED : (*function)(player, request, reply);
        } catch (const Refusal& refusal) {
            result = refusal.result;
        } catch (const std::exception& error) {
            base::logError("%s: %s", commandName(command), error.what());
            result = REFUSED;
        }
    else
        base::logWarning("the server does not know %s yet", commandName(command));
    if (result != DONE)
        reply.set("result", result);
    return result == DONE;
}

void Realm::undo()
{
    accounts.store.undo();
    pushes_.clear();
    for (Player* player : there_) // selects each role again, because store.undo() may have replaced its record
        player->select(player->record["UserID"].id());
}

bool Realm::settle() { return keepAndTell(nullptr); }

bool Realm::keepAndTell(const Player* asking)
{
    const bool kept = accounts.store.keep();
    if (!kept)
        undo();
    for (const Push& push : std::exchange(pushes_, {})) {
        if (push.to != asking || tellsDifference(push.packet))
            mayBeLost(push.to->account, push.to == asking ? 1 : 2);
        if (push.to->send)
            push.to->send(push.packet);
    }
    visited_.clear();
    return kept;
}

Player* Realm::find(std::int64_t userId)
{
    Player* found = nullptr;
    for (Player* player : there_)
        if (userId != 0 && player->record["UserID"].id() == userId)
            found = player;
    if (!found && Population::has(userId)) {
        const Value account = people.account(userId);
        if (!account.isRecord())
            return nullptr;
        visited_.push_back(std::make_unique<Player>(*this, account, userId));
        found = visited_.back().get();
        if (!found->record.isRecord())
            makeRole(*found, userId, std::array{200, 400, 500}[static_cast<std::size_t>(userId % 3)], people.person(userId)["name"].view());
        found->quietly([&] { people.growUp(*found); });
    }
    if (!found)
        if (const Value account = accounts.ofRole(userId); account.isRecord()) {
            visited_.push_back(std::make_unique<Player>(*this, account, userId));
            found = visited_.back().get();
        }
    if (!found)
        return nullptr;
    accounts.changed(found->account);
    beginDay(*found);
    found->growBack();
    return found;
}

void Realm::everybody(const std::function<void(Player&)>& function)
{
    for (const Value& role : accounts.roles())
        if (Player* player = find(role["UserID"].id()))
            function(*player);
}

void Realm::rest()
{
    std::set<std::string> playing;
    for (const Player* player : there_)
        playing.insert(Accounts::fileOf(player->account["id"].integer()));
    accounts.store.rest(playing);
}

void Realm::tellAll(Command command, const Value& fields, const Player* except)
{
    tellThose(command, fields, [except](const Player& player) { return &player != except; });
}

void Realm::tellThose(Command command, const Value& fields, const std::function<bool(const Player&)>& who)
{
    for (Player* player : there_)
        if (player->record.isRecord() && who(*player))
            player->push(command, fields.clone());
}

bool Realm::anybodyThere() const
{
    return std::ranges::any_of(there_, [](const Player* player) { return player->send && player->record.isRecord(); });
}

} // namespace server

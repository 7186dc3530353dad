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
    constexpr int noRoleNeeded[] = {
        CLI_LOAD_USER, CLI_CREATE_USER, CLI_SELECT_USER, CLI_REMOVE_USER, CLI_SERVERTIME_UPDATE};
    return std::ranges::find(noRoleNeeded, command) == std::end(noRoleNeeded);
}

// Returns whether a push contains the change of an amount instead of the new total. Such a push must not be sent twice,
// because the client would apply the change twice.
bool containsDifference(const Value& push)
{
    const auto command = push["cmd"].integer();
    return command == CLI_CHANGE_ITEMS || command == CLI_CHANGE_KEJIN;
}

// Rounds numbers of a request that are so close to a whole number that toText() writes them as one. Otherwise, a
// command could find a row with the written number, but compute its price with the exact one.
void roundNumbers(const Value& container)
{
    const auto roundField = [&container](const Value& key, const Value& field) {
        roundNumbers(field);
        if (field.isNumber() && field.number() != std::floor(field.number()))
            if (const auto whole = base::parseInteger(field.toText()))
                container.set(key, *whole);
    };
    for (std::size_t at = 0; container.isList() && at < container.size(); ++at)
        roundField(at, container[at]);
    for (const Value& name : container.keysById())
        roundField(name, container[name]);
}

} // namespace

void noteUnconfirmed(const Value& account, int requests)
{
    const Value last = account.ensureRecord("last");
    last.set("unsure", std::max<std::int64_t>(last["unsure"].integer(), requests));
}

Realm::Realm(std::string folder, std::string tableFolder)
    : tables(std::move(tableFolder), folder + "updates/"), accounts(std::move(folder))
{
    newestRoleVersion(); // throws if the number of a migration is missing, so that the server does not start
    accounts.store.onChangesLost = [this] {
        undo();
        nextEventTime_ = std::min(nextEventTime_, clock.now() + 1); // so that undone events happen again soon
    };
    accounts.onPaid = [this](const Value& account, const Value& fields) {
        for (Player* player : players_)
            if (player->account.isSameObject(account) && player->record.isRecord())
                player->push(CLI_POST_CHONGZHI_RET, fields);
        saveChanges();
    };
}

Realm::~Realm() { loadedOffline_.clear(); }

Value Realm::handleRequest(Player& player, const Value& request)
{
    runDueEvents();
    roundNumbers(request);
    const Value last = player.account.ensureRecord("last");
    if (request["serialNum"] == last["serial"] && request["cmd"] == last["cmd"] && last["reply"].isRecord()) {
        for (const Value& push : last["pushes"].items())
            if (player.send)
                player.send(push);
        return last["reply"];
    }
    if (const auto unconfirmed = last["unsure"].integer(); request["cmd"].integer() == CLI_SELECT_USER)
        last.set("unsure", 1);
    else if (unconfirmed > 0 && unconfirmed < untilLoaded)
        last.set("unsure", unconfirmed - 1);
    accounts.markChanged(player.account);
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
    // The replies to these two commands are not saved, because they contain whole roles and would take much space. If
    // the client repeats such a request, it is carried out again.
    last.set("reply",
        request["cmd"].integer() == CLI_SELECT_USER || request["cmd"].integer() == CLI_LOAD_USER ? Value() : reply);
    last.set("pushes", Value::list());
    for (const Push& push : pushes_)
        if (push.to == &player && !containsDifference(push.packet))
            last["pushes"].push(push.packet);
    if (saveAndSend(&player))
        return reply;
    last.remove("reply");
    player.select(roleBefore);
    return Value::record({{"cmd", request["cmd"]}, {"serialNum", request["serialNum"]}, {"result", NOT_SAVED}});
}

// Calls the command's function. Returns false if the command refuses. A command can also set a result in the reply
// without refusing: its changes are then saved.
bool Realm::run(Player& player, const Value& request, const Value& reply)
{
    const int command = static_cast<int>(request["cmd"].integer());
    int result = UNKNOWN_COMMAND;
    if (const CommandHandler* function = findHandler(command))
        try {
            result = needsRole(command) && !player.record.isRecord() ? REFUSED : (*function)(player, request, reply);
        } catch (const Refusal& refusal) {
            result = refusal.result;
        } catch (const std::exception& error) {
            base::logError("%s failed: %s", commandName(command), error.what());
            result = REFUSED;
        }
    else
        base::logWarning("the server has no handler for the command %s", commandName(command));
    if (result != DONE)
        reply.set("result", result);
    return result == DONE;
}

void Realm::undo()
{
    accounts.store.undo();
    pushes_.clear();
    for (Player* player : players_) // selects each role again, because store.undo() may have replaced its record
        player->select(player->record["UserID"].id());
}

bool Realm::saveChanges() { return saveAndSend(nullptr); }

bool Realm::saveAndSend(const Player* requester)
{
    const bool isSaved = accounts.store.save();
    if (!isSaved)
        undo();
    for (const Push& push : std::exchange(pushes_, {})) {
        if (push.to != requester || containsDifference(push.packet))
            noteUnconfirmed(push.to->account, push.to == requester ? 1 : 2);
        if (push.to->send)
            push.to->send(push.packet);
    }
    loadedOffline_.clear();
    return isSaved;
}

Player* Realm::find(std::int64_t userId)
{
    Player* found = nullptr;
    for (Player* player : players_)
        if (userId != 0 && player->record["UserID"].id() == userId)
            found = player;
    if (!found && Population::isSimulated(userId)) {
        const Value account = population.ensureAccount(userId);
        if (!account.isRecord())
            return nullptr;
        loadedOffline_.push_back(std::make_unique<Player>(*this, account, userId));
        found = loadedOffline_.back().get();
        if (!found->record.isRecord())
            makeRole(*found, userId, std::array{200, 400, 500}[static_cast<std::size_t>(userId % 3)],
                population.profileOf(userId)["name"].view());
        found->withoutPushes([&] { population.raiseToTodaysLevel(*found); });
    }
    if (!found)
        if (const Value account = accounts.byRole(userId); account.isRecord()) {
            loadedOffline_.push_back(std::make_unique<Player>(*this, account, userId));
            found = loadedOffline_.back().get();
        }
    if (!found)
        return nullptr;
    accounts.markChanged(found->account);
    bringUpToDate(*found);
    found->regenerate();
    return found;
}

void Realm::forEachRealPlayer(const std::function<void(Player&)>& function)
{
    for (const Value& role : accounts.roles())
        if (Player* player = find(role["UserID"].id()))
            function(*player);
}

void Realm::unloadIdle()
{
    std::set<std::string> inUse;
    for (const Player* player : players_)
        inUse.insert(Accounts::recordNameOf(player->account["id"].integer()));
    accounts.store.unloadIdle(inUse);
}

void Realm::pushToAll(Command command, const Value& fields, const Player* except)
{
    pushToSome(command, fields, [except](const Player& player) { return &player != except; });
}

void Realm::pushToSome(Command command, const Value& fields, const std::function<bool(const Player&)>& isReceiver)
{
    for (Player* player : players_)
        if (player->record.isRecord() && isReceiver(*player))
            player->push(command, fields.clone());
}

bool Realm::anybodyOnline() const
{
    return std::ranges::any_of(players_,
        [](const Player* player) { return player->send && player->record.isRecord(); });
}

} // namespace server

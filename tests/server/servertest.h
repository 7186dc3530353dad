// Fixture for the server's tests: one player with a role, on a server in a temporary folder. ask() handles a command in
// the same way as a request from a client.
#pragma once

#include "server/commands.h"

#include "base/clock.h"
#include "base/json.h"
#include "rules/commands.h"
#include "rules/systems.h"
#include "tests/columns.h"
#include "tests/printvalue.h"
#include "tests/temporaryfolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <map>

namespace server {

class ServerTest : public testing::Test {
protected:
    ServerTest()
    {
        player.send = [this](const Value& push) { pushes.push(push.clone()); };
        player.account.set("firstDay", realm.clock.now()); // the first login would set this
        ask(CLI_CREATE_USER, {{"RoleName", "测试勇者"}, {"RoleType", 400}});
    }

    Value ask(Command command, std::initializer_list<Value::Entry> fields = {})
    {
        const Value request = Value::record(fields);
        request.set("cmd", command);
        request.set("serialNum", ++serial);
        return realm.handleRequest(player, request);
    }
    // Saves what the test has changed directly. Otherwise, the next request that is refused would undo it.
    void saveChanges()
    {
        realm.accounts.markChanged(player.account);
        realm.saveChanges();
    }
    void give(const Value& item, double count)
    {
        player.give(item, count);
        saveChanges();
    }
    void raiseToLevel(int level)
    {
        player.addExp(player.tables("roleLevel", level)["exp"].number() - player.role()["Exp"].number());
        saveChanges();
    }
    // Returns the level that unlocks a system, such as OPEN_SYSTEM_LEVEL_TYPE::ARENA.
    int unlockLevel(int system)
    {
        return static_cast<int>(player.tables("systemFunction", system)["clickLevel"].integer());
    }
    // Returns the first price in one of the game's tables, such as "buypower", or the price in another row.
    double priceIn(const char* table, const Value& row = 1, const char* column = "cost")
    {
        return player.tables(table, row)[column].number();
    }
    // Returns the recipe for an item: a row of the table `composition`.
    Value recipeOf(int item)
    {
        for (const Value& recipe : player.tables("composition").items())
            if (recipe["propid"].integer() == item)
                return recipe;
        return {};
    }
    // Finishes all main tasks before this one, and raises the role to the level that it needs.
    void openTask(int id)
    {
        const Value tasks = player.tables("zhuxiantask");
        if (const auto level = tasks[id]["limitLev"].integer(); player.level() < level)
            raiseToLevel(static_cast<int>(level));
        for (Value previous = tasks[id]["previousId"]; previous.id() != 0; previous = tasks[previous]["previousId"])
            player.role().ensureRecord("TrunkTaskFinished").set(previous.toText(), 0);
        saveChanges();
    }
    // Returns the last message with this command that the server has pushed, or a missing value if there was none.
    Value lastPush(Command command) const
    {
        Value last;
        for (const Value& push : pushes.items())
            if (push["cmd"].integer() == command)
                last = push;
        return last;
    }

    // Returns the items, with their counts, in all letters with this title.
    std::map<std::int64_t, double> itemsInLetters(std::string_view title) const
    {
        std::map<std::int64_t, double> items;
        for (const Value& mail : player.record["Mails"]["list"].items())
            if (mail["title"].view() == title)
                for (const Value& item : base::readJson(mail["attach"].text()).value.items())
                    items[item["id"].id()] += item["count"].number();
        return items;
    }

    TemporaryHandlers temporaryHandlers;
    struct Folder {
        std::string path = temporaryFolder("playing");
        ~Folder() { std::filesystem::remove_all(path); }
    } folder;
    // 2025-12-22 18:40 at UTC+8. To begin the next day: time.advance(86400); bringUpToDate(player);
    base::clock::ManualClock time{1'766'400'000};
    Realm realm{folder.path, "cfg/"};
    Player player{realm, realm.accounts.create("tester", "secret")};
    int serial = 0;
    Value pushes = Value::list();
};

} // namespace server

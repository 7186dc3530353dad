#include "tests/server/playing.h"

#include "base/file.h"
#include "base/log.h"
#include "rules/commands.h"

#include <csignal>
#include <sys/resource.h>

using namespace server;

namespace {

struct Kept : testing::Test {
    ~Kept() override { std::filesystem::remove_all(folder); }
    // As it is found after a kill: what was written, and no word of an end.
    std::string killed() const
    {
        const std::string copy = folder + "killed/";
        std::filesystem::remove_all(copy);
        std::filesystem::copy(folder + "run", copy, std::filesystem::copy_options::recursive);
        return copy;
    }
    std::string folder = testing::TempDir() + "kept" + std::to_string(::getpid()) + "/";
};

TEST_F(Kept, WhatWasKeptOutlivesAKillAtAnyMoment)
{
    Store store(folder + "run/");
    store.change("accounts/1001").set("gold", 1);
    ASSERT_TRUE(store.keep());
    store.sync();
    store.change("accounts/1001").set("gold", 2);
    ASSERT_TRUE(store.keep());
    store.change("accounts/1001").set("gold", 3);
    const auto number = store.nextNumber();
    store.change("accounts/1002").set("number", number);
    ASSERT_TRUE(store.keep());
    store.change("accounts/1001").set("gold", 4); // nobody was told of it
    Store after(killed());
    EXPECT_TRUE(after.hadCrashed());
    EXPECT_EQ(after.read("accounts/1001")["gold"].integer(), 3);
    EXPECT_EQ(after.read("accounts/1002")["number"].integer(), number);
    EXPECT_GT(after.nextNumber(), number);
}

TEST_F(Kept, WhoIsToldOfWhatAThreadWritesWaitsForIt)
{
    Store store(folder + "run/");
    store.writeAside();
    std::string told;
    for (const char* gold : {"1", "2", "3"}) {
        store.change("accounts/1001").set("gold", gold);
        ASSERT_TRUE(store.keep());
        store.whenKept([&, gold](bool kept) {
            told += kept ? gold : "!";
            EXPECT_GE(Store(killed()).read("accounts/1001")["gold"].view(), gold);
        });
    }
    EXPECT_EQ(told, "");
    store.waitUntilWritten();
    EXPECT_EQ(told, "123");
}

TEST_F(Kept, OnlyWhoIsAskedForIsInMemoryAndTheOthersAreKnown)
{
    const auto file = [&](const char* name) { return folder + "run/accounts/" + name; };
    std::int64_t ids[2];
    {
        Accounts accounts(folder + "run/");
        for (int at : {0, 1}) {
            const Value account = accounts.create("name" + std::to_string(at), "secret");
            ids[at] = account["id"].integer();
            accounts.changed(account);
            account["roles"].push(Value::record({{"UserID", 10 + at}, {"AccountID", ids[at]}, {"RoleData", Value::record({{"RoleName", "勇" + std::to_string(at)}})}}));
            account.needRecord("last").set("serial", 5 + at);
        }
        accounts.store.keep();
        const Value held = accounts.byId(ids[0]), other = accounts.byId(ids[1]);
        held["last"].set("serial", 7); // said since it was written
        for (int round = 0; round < 4; ++round)
            accounts.store.rest({Accounts::fileOf(ids[1])});
        EXPECT_FALSE(accounts.byId(ids[0]).same(held));
        EXPECT_EQ(accounts.byId(ids[0]), held);
        EXPECT_TRUE(accounts.byId(ids[1]).same(other)) << "who plays stays";
    }
    const std::string index = base::readFile(folder + "run/index").value();
    for (const std::string& found : {index, std::string(), index.substr(0, index.size() / 2) + "x" + index.substr(index.size() / 2)}) {
        base::writeFile(folder + "run/index", found);
        Accounts accounts(folder + "run/");
        EXPECT_TRUE(accounts.nameIsTaken("勇1"));
        EXPECT_EQ(accounts.byName("name1")["id"].integer(), ids[1]);
        EXPECT_EQ(accounts.ofRole(10)["name"].view(), "name0");
        EXPECT_EQ(accounts.roles().size(), 2u);
    }
    std::filesystem::copy(file((std::to_string(ids[0]) + ".json").c_str()), file("7777.json")); // changed while no server ran
    std::filesystem::remove(file((std::to_string(ids[1]) + ".json").c_str()));
    Accounts accounts(folder + "run/");
    EXPECT_FALSE(accounts.nameIsTaken("勇1"));
    EXPECT_EQ(accounts.roles().size(), 2u);
}

TEST_F(Kept, AFileThatIsBrokenCostsNobodyElseAnything)
{
    std::int64_t number = 0;
    {
        Accounts accounts(folder + "run/");
        for (const char* name : {"one", "two"})
            number = accounts.create(name, "secret")["id"].integer();
    }
    const std::string file = folder + "run/accounts/" + std::to_string(number) + ".json";
    base::writeFile(file, "{\"id\": 10");
    for (int start = 0; start < 2; ++start) {
        Accounts accounts(folder + "run/");
        EXPECT_FALSE(accounts.byName("one").missing());
        EXPECT_TRUE(accounts.byName("two").missing());
        EXPECT_GT(accounts.create("three" + std::to_string(start), "secret")["id"].integer(), number + 1000) << "the lost one's numbers may be in use";
    }
    EXPECT_TRUE(std::filesystem::exists(file + ".broken-1"));
}

TEST_F(Kept, AFolderHasOneServer)
{
    Store first(folder);
    EXPECT_THROW(Store second(folder), FolderInUse);
}

using Refused = Playing;

TEST_F(Refused, ACommandLeavesNoTrace)
{
    answer(CLI_VIP_MEI_RI, [](Player& asking, const Value& request, const Value&) {
        asking.give(Gold, 100);
        asking.give(5000123, 1);
        asking.role()["HuanHua"].set("Select", 4);
        asking.useUp("DataBuff.TiLi.LingQu", 4);
        asking.realm.shared("guilds").set("count", 1);
        asking.pay(Diamonds, request["price"].number());
    });
    const Value before = player.record.clone();
    pushes.clear();
    EXPECT_EQ(ask(CLI_VIP_MEI_RI, {{"price", 1e9}})["result"].integer(), REFUSED);
    EXPECT_EQ(player.record, before);
    EXPECT_TRUE(pushes.empty());
    EXPECT_FALSE(realm.shared("guilds").has("count"));
    EXPECT_EQ(ask(CLI_VIP_MEI_RI, {{"price", 10}})["result"].integer(), DONE);
    EXPECT_EQ(player.role()["Gold"].number(), before["RoleData"]["Gold"].number() + 100);
    EXPECT_EQ(told(CLI_CHANGE_KEJIN)["changeNum"].number(), -10);
}

TEST_F(Refused, SoIsWhatAFullDiskDoesNotTake)
{
    answer(CLI_VIP_MEI_RI, [](Player& asking, const Value&, const Value&) { asking.give(Gold, 100); });
    const double gold = player.has(Gold);
    base::LogCapture log;
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    ::getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{64, before.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &full);
    const auto result = ask(CLI_VIP_MEI_RI)["result"].integer();
    const bool registered = !realm.accounts.create("other", "secret").missing();
    const auto reading = ask(CLI_SERVERTIME_UPDATE)["result"].integer();
    ::setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(result, NOT_KEPT) << "some commands give the small numbers a sense of their own";
    EXPECT_FALSE(registered);
    EXPECT_EQ(reading, DONE);
    EXPECT_EQ(player.has(Gold), gold);
    EXPECT_TRUE(realm.accounts.byName("other").missing());
    EXPECT_EQ(ask(CLI_VIP_MEI_RI)["result"].integer(), DONE);
    EXPECT_EQ(player.has(Gold), gold + 100);
}

} // namespace

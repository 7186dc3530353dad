#include "tests/server/playing.h"

#include "base/file.h"
#include "base/log.h"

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

/*
 * Tests that records outlast whatever may happen to their files: a killed server, damaged or
 * missing pages, a folder in the old format and a full disk. The tests of StoreTest use Store and
 * Accounts directly. They write records, copy or damage the files, open the folder again and
 * compare what can be read. Damage found while a record is loaded throws DatabaseError, and the
 * next start repairs the database, so some tests open a folder several times. The tests at the end
 * use a whole realm and check that damaged players are completed and refused commands are undone.
 */
#include "server/features/friends.h"
#include "server/features/guild.h"
#include "server/damagedtext.h"
#include "tests/server/servertest.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "rules/commands.h"

#include <algorithm>
#include <csignal>
#include <fstream>
#include <sqlite3.h>
#include <sys/resource.h>

using namespace server;

namespace {

// Creates no store itself, because the tests decide when one is opened and closed. Stores that are
// local to a test are closed before the destructor removes the folder.
struct StoreTest : testing::Test {
    ~StoreTest() override { std::filesystem::remove_all(folder); }
    // Copies the database as a killed server leaves it: everything is written, but the file was not closed. Returns
    // the copy's folder.
    std::string copyAfterKill() const
    {
        // Copies the whole folder, because the newest changes may be only in the log,
        // world.db-wal, and not yet in world.db. As the copy is a different folder, it can be
        // opened while the first store is still in use.
        const std::string copy = folder + "killed/";
        std::filesystem::remove_all(copy);
        std::filesystem::copy(folder + "run", copy, std::filesystem::copy_options::recursive);
        return copy;
    }
    // Uses a connection of its own and goes past Store, so it is called between two servers, when
    // neither has the database open.
    void sql(const char* text) const
    {
        sqlite3* database = nullptr;
        sqlite3_open((folder + "run/world.db").c_str(), &database);
        EXPECT_EQ(sqlite3_exec(database, text, nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
    }
    // Must end with a slash, as names such as "run/" are appended directly.
    std::string folder = temporaryFolder("kept");
};

TEST_F(StoreTest, SavedRecordsSurviveAKillAtAnyMoment)
{
    Store store(folder + "run/");
    store.change("accounts/1001").set("gold", 1);
    ASSERT_TRUE(store.save());
    store.change("accounts/1001").set("gold", 2);
    ASSERT_TRUE(store.save());
    store.change("accounts/1001").set("gold", 3);
    // Drawn after the last save, so the counter has to be stored together with the next one.
    const auto number = store.nextNumber();
    store.change("accounts/1002").set("number", number);
    ASSERT_TRUE(store.save());
    store.change("accounts/1001").set("gold", 4); // not saved yet, so no client has received a reply about it
    Store after(copyAfterKill());
    EXPECT_TRUE(after.afterCrash());
    EXPECT_EQ(after.read("accounts/1001")["gold"].integer(), 3);
    EXPECT_EQ(after.read("accounts/1002")["number"].integer(), number);
    // Numbers become part of the names of records. If the counter fell back after a kill, a new
    // account could take the name of an existing one.
    EXPECT_GT(after.nextNumber(), number);
}

TEST_F(StoreTest, WhenSavedWaitsUntilTheThreadHasWritten)
{
    Store store(folder + "run/");
    store.startWritingThread();
    std::string results;
    for (const char* gold : {"1", "2", "3"}) {
        store.change("accounts/1001").set("gold", gold);
        ASSERT_TRUE(store.save());
        // `gold` is captured by value, because the function runs after the loop has ended. It
        // changes `results` without a lock, so it has to run in this thread, during
        // waitUntilWritten().
        store.whenSaved([&, gold](bool saved) {
            results += saved ? gold : "!";
            // When the function is told that a save is done, a copy of the files must already
            // contain it. The copy may be newer, for example "3" when "1" is reported, hence no
            // test for equality. Comparing as text works because all values have one digit.
            EXPECT_GE(Store(copyAfterKill()).read("accounts/1001")["gold"].view(), gold);
        });
    }
    EXPECT_EQ(results, "");
    store.waitUntilWritten();
    EXPECT_EQ(results, "123");
}

TEST_F(StoreTest, OnlyUsedAccountsAreInMemoryButAllAreKnown)
{
    std::int64_t ids[2];
    {
        Accounts accounts(folder + "run/");
        for (int at : {0, 1}) {
            const Value account = accounts.create("name" + std::to_string(at), "secret");
            ids[at] = account["id"].integer();
            // Marked before the fields below are set, so the save has to write the record as it is
            // then, not as it was when it was marked.
            accounts.markChanged(account);
            account["roles"].push(Value::record({{"UserID", 10 + at}, {"AccountID", ids[at]},
                {"RoleData", Value::record({{"RoleName", "勇" + std::to_string(at)}})}}));
            account.ensureRecord("last").set("serial", 5 + at);
        }
        accounts.store.save();
        const Value changed = accounts.byId(ids[0]), other = accounts.byId(ids[1]);
        changed["last"].set("serial", 7); // changed after the record was last saved
        // Several rounds, because a record that was used recently may stay in memory at first. The
        // second account is named as one to keep.
        for (int round = 0; round < 4; ++round)
            accounts.store.unloadIdle({Accounts::recordNameOf(ids[1])});
        // A different object with equal content shows that the account was loaded again, and that
        // the serial number 7 was written before it left memory, although nothing had marked this
        // change.
        EXPECT_FALSE(accounts.byId(ids[0]).isSameObject(changed));
        EXPECT_EQ(accounts.byId(ids[0]), changed);
        EXPECT_TRUE(accounts.byId(ids[1]).isSameObject(other)) << "a record that is in use stays in memory";
        // Neither marked nor saved here. The 8 that is expected below must be written when the
        // accounts are closed.
        other["last"].set("serial", 8);
    }
    // The second time, the database looks as if it came from an older server, which saved a different index of the
    // accounts.
    for (const char* statement : {"", "PRAGMA user_version = 0"}) {
        sql(statement);
        Accounts accounts(folder + "run/");
        EXPECT_FALSE(accounts.store.afterCrash());
        EXPECT_TRUE(accounts.nameIsTaken("勇1"));
        EXPECT_EQ(accounts.byName("name1")["last"]["serial"].integer(), 8);
        EXPECT_EQ(accounts.byRole(10)["name"].view(), "name0");
        EXPECT_EQ(accounts.roles().size(), 2u);
    }
}

TEST_F(StoreTest, ARecordMayHaveFieldsThatTheStoreUsesItself)
{
    const Value record = Value::record({{"upTo", 5}, {"last", 6}, {"said", 7}});
    // The first start writes the fields and the second one reads them back. `last` begins as 5 and
    // becomes 6 in the loop, so an outdated value would be noticed.
    for (int start = 0; start < 2; ++start) {
        Store store(folder);
        if (start == 0)
            store.change("shared/guild-1").set("last", 5);
        else
            EXPECT_EQ(store.read("shared/guild-1"), record);
        ASSERT_TRUE(store.save());
        for (const auto& [field, value] : record.fields()) // each field must also be saved if nothing else has changed
            store.change("shared/guild-1").set(field.view(), value), store.save();
    }
}

TEST_F(StoreTest, AFolderWithoutADatabaseIsConverted)
{
    const auto put = [this](const std::string& file, const char* text) { base::writeFile(folder + "run/" + file, text); };
    put("accounts/1001.json", R"({"id":1001,"name":"one","roles":[],"gold":1,"last":{"serial":3},"upTo":5000})");
    // Each line is a newer version of the whole record, and the last line was cut off while it was
    // written. The last complete line counts, so the gold is 3 and not 1 or 2.
    put("accounts/1001.json.new", "{\"id\":1001,\"name\":\"one\",\"gold\":2,\"last\":null,\"upTo\":5001}\n{\"id\":1001,\"name\":\"one\",\"gold\":3,\"last\":{\"serial\":4},\"upTo\":5002}\n{\"id\":1001,\"go");
    put("accounts/1002.json", R"({"id":1002,"name":"two","gold":9,"last":null,"upTo":6000})");
    // This file was left by a killed server, and is older than accounts/1002.json.
    put("accounts/1002.json.new", "{\"id\":1002,\"name\":\"two\",\"gold\":8,\"last\":null,\"upTo\":5500}\n");
    put("accounts/1003.json", "{\"id\":10");
    put("shared/moments.json", R"({"later":[],"last":{"arena":77},"upTo":5003})");
    base::LogCapture log;
    // The first start converts the files and then sets the gold to 4. The second must read the
    // database: if it converted the old files again, it would find 3.
    for (int start = 0; start < 2; ++start) {
        Accounts accounts(folder + "run/");
        EXPECT_EQ(accounts.byName("one")["gold"].integer(), 3 + start);
        EXPECT_EQ(accounts.byName("one")["last"]["serial"].integer(), 4);
        EXPECT_EQ(accounts.byName("two")["gold"].integer(), 9);
        EXPECT_EQ(accounts.store.read("shared/moments"),
            Value::record({{"later", Value::list()}, {"last", Value::record({{"arena", 77}})}}));
        // The highest `upTo` in the readable files is 6000, in accounts/1002.json. New numbers
        // must continue after it, even though other files contain lower ones.
        EXPECT_GT(accounts.nextNumber(), 6000);
        accounts.markChanged(accounts.byName("one"));
        accounts.byName("one").set("gold", 4);
    }
    EXPECT_EQ(base::readFile(folder + "run/accounts/1003.json"), "{\"id\":10")
        << "the old files stay, so that an older server can still use them";
}

TEST_F(StoreTest, ADamagedDatabaseKeepsAllReadableRecords)
{
    constexpr int accountCount = 60;
    const std::string file = folder + "run/world.db";
    std::int64_t number = 0;
    {
        Accounts accounts(folder + "run/");
        for (int at = 0; at < accountCount; ++at) {
            const Value account = accounts.store.change("accounts/" + std::to_string(number = accounts.nextNumber()));
            // 9000 letters do not fit into one page of 4096 bytes, so each record extends over
            // several pages and can be damaged in part.
            for (const auto& [field, value] : {Value::Entry{"id", number}, {"name", "name" + std::to_string(at)},
                     {"long", std::string(9000, static_cast<char>('a' + at % 26))}})
                account.set(field, value);
        }
        ASSERT_TRUE(accounts.store.save());
    }
    const std::string whole = base::readFile(file).value();
    constexpr std::size_t page = 4096;
    // Rounds down to whole pages: of 1,000,000 bytes, 500,000 / 4096 gives 122 pages, so 499,712
    // bytes are left.
    std::string withInvalidText = whole, halved = whole.substr(0, whole.size() / 2 / page * page);
    std::string withoutFirstPage = whole, withDamagedPages = whole, withoutSecondPage = whole, withoutBothPages = whole;
    withoutFirstPage.replace(0, page, page, '\0');
    withoutSecondPage.replace(page, page, page, '\0');
    withoutBothPages.replace(0, 2 * page, 2 * page, '\0');
    // Overwrites every 40th page, beginning with the eleventh. The file keeps its size, so the
    // other pages stay where they were.
    for (std::size_t at = 10 * page; at + page < whole.size(); at += 40 * page)
        withDamagedPages.replace(at, page, page, 'x');
    // Damages one account's record, which is only noticed when the account is loaded.
    withInvalidText.replace(withInvalidText.find(std::string(2000, 'c')), 1, "\"");
    base::LogCapture log;
    // Each case has the number of accounts that must remain: 20 of 60 for half a file, 48 with
    // damaged pages, and all 60 if only the first pages are lost. With the invalid text, all
    // accounts are still found by name, since only the long member is affected. Text in front of
    // the file moves every page by 19 bytes, so there nothing has to be found.
    for (const auto& [damaged, minimum] :
        {std::pair{withInvalidText, accountCount}, {halved, accountCount / 3}, {withDamagedPages, accountCount * 4 / 5},
            {withoutFirstPage, accountCount}, {withoutSecondPage, accountCount}, {withoutBothPages, accountCount},
            {std::string("nothing of the kind") + whole, 0}}) {
        std::filesystem::remove_all(folder + "run/");
        base::writeFile(file, damaged);
        // Each start of the server may find further damage and fail. Four starts must be enough.
        for (int left = 3, readable = 0; left >= 0; --left)
            try {
                Accounts accounts(folder + "run/");
                // Counts from the beginning again, since an earlier start may have failed in the
                // middle of the loop.
                readable = 0;
                for (int at = 0; at < accountCount; ++at)
                    readable += accounts.byName("name" + std::to_string(at)).isRecord() ? 1 : 0;
                EXPECT_GE(readable, minimum);
                // If fewer than all accounts are required, some must really be lost. Otherwise,
                // the damage would have had no effect and the case would prove nothing.
                EXPECT_TRUE(readable < accountCount || minimum == accountCount);
                EXPECT_GT(accounts.create("another", "secret")["id"].integer(), number + 1000)
                    << "new numbers must not repeat those of lost records";
                break;
            } catch (const DatabaseError&) {
                ASSERT_GT(left, 0);
            }
        // The damaged file must be kept unchanged. It is always number 1, because each case begins
        // with an empty folder.
        EXPECT_EQ(base::readFile(file + ".broken-1/world.db"), damaged);
    }
}

TEST_F(StoreTest, RecordsInMemoryAreSavedWhenDamageIsFound)
{
    const std::string file = folder + "run/world.db", names[] = {"accounts/1001", "accounts/1002"};
    {
        Store store(folder + "run/");
        for (const std::string& name : names)
            store.change(name).set("long", std::string(9000, 'x'));
    }
    const base::LogCapture log;
    {
        Store store(folder + "run/");
        // Brings only the first record into memory. The second stays on disk, where the damage
        // will be found.
        store.read(names[0]);
        std::string damaged = base::readFile(file).value();
        std::ranges::replace(damaged, 'x', '"');
        // Opened for reading as well as writing, so the file is not emptied but overwritten in
        // place, and the open store sees the damage. Each letter is replaced by one quotation
        // mark, so all lengths stay the same but the text is no longer valid.
        std::fstream(file, std::ios::in | std::ios::out | std::ios::binary) << damaged;
        EXPECT_THROW(store.read(names[1]), DatabaseError);
    }
    // Both records on disk were damaged, so the good text can only have come from the first
    // store's memory.
    EXPECT_EQ(Store(folder + "run/").read(names[0])["long"].view().size(), 9000u);
}

TEST_F(StoreTest, ARepairedDatabaseIsUsedAlsoAfterAKill)
{
    const std::string file = folder + "run/world.db";
    for (int gold = 1; gold <= 3; ++gold) {
        Store store(folder + "run/");
        store.change("accounts/1001").set("gold", gold);
        ASSERT_TRUE(store.save());
        if (gold == 2)
            copyAfterKill();
    }
    // Imitates a server that was killed after it had finished a repair but before it had put the
    // new file in place. The folder then has the old database and log with gold 2, and the
    // repaired database with gold 3.
    std::filesystem::rename(file, folder + "killed/world.db.whole");
    const base::LogCapture log;
    for (int start = 0; start < 2; ++start)
        EXPECT_EQ(Store(folder + "killed/").read("accounts/1001")["gold"].integer(), 3);
    // The old log must move away with the old database. If it stayed, its changes could be applied
    // to the repaired file.
    EXPECT_TRUE(std::filesystem::exists(folder + "killed/world.db.broken-1/world.db-wal"));
}

TEST_F(StoreTest, TheNewestVersionOfADamagedRecordIsRestored)
{
    constexpr int recordCount = 60;
    const auto name = [](int at) { return "accounts/" + std::to_string(1001 + at); };
    {
        Store store(folder + "run/");
        // Changes the records several times, so that a page of the file still contains older versions of some of them.
        for (const auto& [length, step] : {std::pair{5000, 1}, {100, 1}, {10, 3}, {3000, 3}, {10, 1}}) {
            for (int at = 0; at < recordCount; at += step)
                store.change(name(at)).set("text", std::string(static_cast<std::size_t>(length), 'x'));
            ASSERT_TRUE(store.save());
        }
    }
    std::string damaged = base::readFile(folder + "run/world.db").value();
    damaged.replace(4096, 4096, 4096, '\0');
    base::writeFile(folder + "run/world.db", damaged);
    const base::LogCapture log;
    Store after(folder + "run/");
    for (int at = 0; at < recordCount; ++at)
        EXPECT_EQ(after.read(name(at))["text"].view().size(), 10u) << name(at);
}

TEST_F(StoreTest, TheLogIsReadAlsoWithoutItsDatabase)
{
    // Runs the store twice. The second time, SQLite begins a new log, which contains only the changes of that run.
    for (int at = 0; at < 2; ++at) {
        Store store(folder + "run/");
        if (at == 0)
            store.change("accounts/1003").set("long", std::string(1'000'000, 'x'));
        store.change("accounts/1001").set("gold", at);
        // A little shorter in the second run, so the log of that run differs from the first one,
        // and `gold` tells which of them was read.
        store.change("accounts/1002").set("long", std::string(at == 0 ? 500'000 : 499'000, 'x'));
        ASSERT_TRUE(store.save());
        if (at == 1)
            copyAfterKill();
    }
    const base::LogCapture log;
    // Tries a missing database, an empty one, and one that ends within its second page, 1904 bytes
    // after the first.
    for (const int size : {-1, 0, 6000}) {
        const std::string copy = folder + "left/";
        std::filesystem::remove_all(copy);
        std::filesystem::copy(folder + "killed", copy, std::filesystem::copy_options::recursive);
        if (size < 0)
            std::filesystem::remove(copy + "world.db");
        else
            std::filesystem::resize_file(copy + "world.db", static_cast<std::uintmax_t>(size));
        // Opens a new store for each call and closes it again, so the second call below is a new
        // start, which can repair what the first one found.
        const auto gold = [&copy] { return Store(copy).read("accounts/1001")["gold"].integer(); };
        if (size > 0) { // a part of the file is left, so the damage is only noticed when the record is loaded
            EXPECT_THROW(gold(), DatabaseError);
        }
        EXPECT_EQ(gold(), 1);
        EXPECT_TRUE(std::filesystem::exists(copy + "world.db.broken-1/world.db-wal"));
    }
}

TEST_F(StoreTest, TheLogAlsoContainsRecordsFromBeforeItsLastRestart)
{
    // After this number of bytes, SQLite starts to write the log from its beginning again.
    constexpr std::size_t longest = 4'200'000;
    Store store(folder + "run/");
    // SQLite by default moves the log into the database after 1000 pages, here 4,096,000 bytes,
    // which the first text exceeds. The second save is small and overwrites only the beginning of
    // the log, so the long text must be found in the older part behind it.
    for (const auto& [name, length] : {std::pair{"accounts/1001", longest}, {"accounts/1002", std::size_t{1}}}) {
        store.change(name).set("text", std::string(length, 'x'));
        ASSERT_TRUE(store.save());
    }
    const std::string copy = copyAfterKill();
    std::filesystem::resize_file(copy + "world.db", 0);
    const base::LogCapture log;
    EXPECT_EQ(Store(copy).read("accounts/1001")["text"].view().size(), longest);
}

TEST(DamagedText, OnlyTheDamagedMemberIsLost)
{
    const std::string whole
        = R"({"id":1,"name":"a \"b\"","roles":[{"lev":12,"bag":{"5":3,"7":1}},{"lev":9}],"gold":4.5})";
    // Each case replaces the first place where `original` occurs and gives the text that must be
    // left. With "1x" for 12, only `lev` is dropped, while the bag next to it and the second role
    // stay. If the text ends after `"lev":`, that role becomes an empty record and all open
    // brackets are closed.
    const struct {
        std::string original, replacement, expected;
    } cases[] = {
        {"", "", whole},
        {"12", "1x", R"({"id":1,"name":"a \"b\"","roles":[{"bag":{"5":3,"7":1}},{"lev":9}],"gold":4.5})"},
        {"a ", "a\"", R"({"id":1,"roles":[{"lev":12,"bag":{"5":3,"7":1}},{"lev":9}],"gold":4.5})"},
        {R"("bag":{)", R"("bag":x)", R"({"id":1,"name":"a \"b\"","roles":[{"lev":12},{"lev":9}],"gold":4.5})"},
        {R"("5":3,"7":1)", std::string(11, '\0'), R"({"id":1,"name":"a \"b\"","roles":[{"lev":12,"bag":{}},{"lev":9}],"gold":4.5})"},
        // The end of the text is lost.
        {R"(9}],"gold":4.5})", "", R"({"id":1,"name":"a \"b\"","roles":[{"lev":12,"bag":{"5":3,"7":1}},{}]})"},
        {whole, "nothing of the kind", "null"},
    };
    for (const auto& [original, replacement, expected] : cases) {
        std::string damaged = whole;
        damaged.replace(damaged.find(original), original.size(), replacement);
        EXPECT_EQ(base::writeJson(readDamagedJson(damaged)), expected) << damaged;
    }
}

TEST_F(StoreTest, OnlyOneServerCanUseAFolder)
{
    // Must stay open during the next line, since its use of the folder is what refuses the second
    // store.
    Store first(folder);
    EXPECT_THROW(Store second(folder), FolderInUse);
}

using DamagedRecord = ServerTest;

TEST_F(DamagedRecord, ADamagedRoleIsCompleted)
{
    const Value before = player.record.clone(), id = player.record["UserID"];
    const auto guild = createGuild(player, "守灯人").id();
    const Value simulatedPlayer = realm.population.all().front();
    const Value friends = realm.find(simulatedPlayer.id())->buff().ensureRecord("Friends");
    // Written only on the simulated player's side. The player's own side has to be completed from
    // it at the login below.
    friends.set(id.toText(), Value::record({{"UserID", id}, {"State", 1}, {"HaoGanDu", 30}}));
    player.buff().remove("GongHui");
    player.role().set("Gold", 77);
    player.role().remove("MissionData");
    player.buff().remove("EverydayActive");
    player.buff()["tuiJian"].removeAt(0);
    // Marks the account as one that has lost members. The login must complete what was removed
    // above, leave the gold of 77 alone, and then remove this mark.
    player.account.set("torn", true);
    saveChanges();
    ASSERT_EQ(ask(CLI_SELECT_USER, {{"playerId", id}})["result"].integer(), DONE);
    EXPECT_EQ(player.role()["Gold"].integer(), 77);
    EXPECT_EQ(player.role()["MissionData"], before["RoleData"]["MissionData"]);
    EXPECT_EQ(player.buff()["EverydayActive"], before["DataBuff"]["EverydayActive"]);
    EXPECT_EQ(player.buff()["tuiJian"].size(), before["DataBuff"]["tuiJian"].size());
    EXPECT_EQ(guildIdOf(player), guild) << "the guild still lists the player";
    EXPECT_EQ(friendshipWith(player, simulatedPlayer)["HaoGanDu"].integer(), 30);
    EXPECT_FALSE(player.account.has("torn"));
}

TEST_F(DamagedRecord, ADamagedSimulatedPlayerIsCreatedAgain)
{
    const auto id = realm.population.all().front();
    const double strength = realm.population.strengthOf(id);
    const Value simulatedPlayer = realm.accounts.byId(id);
    realm.accounts.markChanged(simulatedPlayer);
    // Takes away what says which heroes these are, so their strength cannot be found from the
    // record as it is.
    for (const Value& hero : simulatedPlayer["roles"][0]["RoleData"]["MercenaryData"].items())
        hero.remove("id");
    simulatedPlayer.remove("madeUp");
    simulatedPlayer.set("torn", true);
    realm.saveChanges();
    time.advance(86400);
    // Not a test for equality, because the player may have grown during the day that has passed.
    EXPECT_GE(realm.population.strengthOf(id), strength);
}

using RefusedCommand = ServerTest;

TEST_F(RefusedCommand, LeavesNoTrace)
{
    // Changes items, the role, a counter and a shared record before it asks for the payment. So a
    // price that the player cannot pay leads to a refusal when there is already much to undo.
    onCommand(CLI_VIP_MEI_RI, [](Player& requester, const Value& request, const Value&) {
        requester.give(Gold, 100);
        requester.give(5000123, 1);
        requester.role()["HuanHua"].set("Select", 4);
        requester.useUp("DataBuff.TiLi.LingQu", 4);
        requester.realm.sharedRecord("guilds").set("count", 1);
        requester.pay(Diamonds, request["price"].number());
    });
    const Value before = player.record.clone();
    // Removes the messages from the fixture's constructor, so that any message found below comes
    // from the refused command.
    pushes.clear();
    // Sets the count to 5, and the request lowers it to 4. It belongs to the account and not to
    // the role's record, which must be exactly as before.
    noteUnconfirmed(player.account, 5);
    EXPECT_EQ(ask(CLI_VIP_MEI_RI, {{"price", 1e9}})["result"].integer(), REFUSED);
    EXPECT_EQ(player.account["last"]["unsure"].integer(), 4)
        << "the number of messages that the client may have missed is not restored";
    EXPECT_EQ(player.record, before);
    EXPECT_TRUE(pushes.empty());
    EXPECT_FALSE(realm.sharedRecord("guilds").has("count"));
    EXPECT_EQ(ask(CLI_VIP_MEI_RI, {{"price", 10}})["result"].integer(), DONE);
    EXPECT_EQ(player.role()["Gold"].number(), before["RoleData"]["Gold"].number() + 100);
    EXPECT_EQ(lastPush(CLI_CHANGE_KEJIN)["changeNum"].number(), -10);
}

TEST_F(RefusedCommand, IsUndoneIfTheDiskIsFull)
{
    onCommand(CLI_VIP_MEI_RI, [](Player& requester, const Value&, const Value&) { requester.give(Gold, 100); });
    const double gold = player.amountOf(Gold);
    base::LogCapture log;
    // Writing beyond the limit sends this signal, which would end the process. If it is ignored,
    // the write fails with an error instead, as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    ::getrlimit(RLIMIT_FSIZE, &before);
    // Lowers only the soft limit to 64 bytes and keeps the hard one, so that the process may raise
    // it again.
    const rlimit full{64, before.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &full);
    // The limit holds for the whole process, including any file that the test's output goes to. So
    // the results are only collected here, and checked once the limit is lifted.
    const auto result = ask(CLI_VIP_MEI_RI)["result"].integer();
    const bool registered = !realm.accounts.create("other", "secret").missing();
    // Succeeds on the full disk, as this request has nothing that must be saved.
    const auto reading = ask(CLI_SERVERTIME_UPDATE)["result"].integer();
    ::setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(result, NOT_SAVED)
        << "this result needs its own number, because some commands use the small ones for other reasons";
    EXPECT_FALSE(registered);
    EXPECT_EQ(reading, DONE);
    EXPECT_EQ(player.amountOf(Gold), gold);
    EXPECT_TRUE(realm.accounts.byName("other").missing());
    // The failed attempts must not block later ones: with space available, the same command works
    // and pays once.
    EXPECT_EQ(ask(CLI_VIP_MEI_RI)["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Gold), gold + 100);
}

} // namespace

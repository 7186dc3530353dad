/*
 * Simulates a server that is killed at any commit, and checks that it restarts with exactly the
 * records of the last reply. A commit hook copies the database files just before each transaction
 * is saved, and each copy is stored with the records as they were after the last answered request.
 * The test then opens a realm on every copy, compares the records, checks that players and guilds
 * agree, and selects each role. A request saved in two transactions would fail, because the copy
 * at the second one contains half of its changes.
 */
#include "server/features/auctions.h"
#include "server/features/guild.h"
#include "tests/server/servertest.h"

#include "base/json.h"

#include <sqlite3.h>

#include <map>

namespace server {

// Calls `onCommit` each time the database is about to save a transaction. The test then copies the database's files, as
// they would be if the server was killed at this moment.
struct DatabaseWatch {
    DatabaseWatch()
    {
        onCommit = {};
        // SQLite runs such an extension for each connection opened from now on, but not for those
        // already open. It calls the function with the parameters of watch(), hence the cast.
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(watch));
    }
    ~DatabaseWatch() { sqlite3_reset_auto_extension(); }
    static int watch(sqlite3* database, char**, const void*)
    {
        // Returning 0 lets the commit go on, while any other value would turn it into a rollback.
        sqlite3_commit_hook(database, [](void*) { return onCommit ? onCommit() : void(), 0; }, nullptr);
        return SQLITE_OK;
    }
    static inline std::function<void()> onCommit;
};

// DatabaseWatch must be the first base, so that the hook is registered before ServerTest opens its
// database.
struct KilledServer : DatabaseWatch, ServerTest {
    KilledServer()
    {
        act(other, CLI_CREATE_USER, {{"RoleName", "另一个"}, {"RoleType", 200}});
        for (Player* each : {&player, &other}) {
            each->addExp(player.tables("roleLevel", 30)["exp"].number());
            each->give(Diamonds, 1000);
            each->give(flowers, 5);
        }
        act(player, CLI_REQUEST_FRIEND, {{"dstId", other.record["UserID"]}});
        act(other, CLI_REQUEST_FRIEND, {{"dstId", player.record["UserID"]}});
        // Set last, so that the commits of the preparations above aren't copied and
        // `recordsAtLastReply` is already filled at the first copy.
        onCommit = [this] { copyDatabase(); };
    }
    Value act(Player& sender, Command command, std::initializer_list<Value::Entry> fields = {})
    {
        const Value request = Value::record(fields);
        request.set("cmd", command);
        request.set("serialNum", ++serial);
        const Value reply = realm.handleRequest(sender, request);
        EXPECT_EQ(reply["result"].integer(), DONE) << commandName(command);
        recordsAtLastReply = allRecords(realm.accounts);
        return reply;
    }
    void copyDatabase()
    {
        const std::string to = folder.path + "killed" + std::to_string(copies.size()) + "/";
        std::filesystem::create_directories(to);
        // In WAL mode, committed transactions may still be only in the second file, so the
        // database alone could lack the latest ones.
        for (const char* file : {"world.db", "world.db-wal"})
            std::filesystem::copy_file(folder.path + file, to + file);
        copies.emplace_back(to, recordsAtLastReply);
    }
    static std::string allRecords(Accounts& accounts)
    {
        std::string all;
        for (const char* name : {"tester", "other"})
            all += base::writeJson(accounts.byName(name)["roles"]) + "\n";
        for (const Value& id : accounts.store.read("shared/guilds")["ids"].items())
            all += base::writeJson(accounts.store.read("shared/guild-" + id.toText())) + "\n";
        return all;
    }

    static constexpr int flowers = 1326001;
    Player other{realm, realm.accounts.create("other", "secret")};
    std::string recordsAtLastReply; // all records, as they were when the server last sent a reply
    std::vector<std::pair<std::string, std::string>> copies;
};

// Checks that the records of players and the records of guilds name the same members.
void expectConsistentGuilds(Accounts& accounts)
{
    const Value guilds = accounts.store.read("shared/guilds");
    std::map<std::int64_t, std::int64_t> guildOfPlayer, guildOfMember;
    // The guild index comes first, and then the players' own records overwrite it where they name
    // a guild. A disagreement between the two sources and the member lists shows up in the final
    // comparison.
    for (const auto& [member, guild] : guilds["homes"].fields())
        guildOfPlayer[member.id()] = guild.id();
    for (const Value& entry : accounts.roles())
        for (const Value& role : accounts.byId(entry["AccountID"].id())["roles"].items())
            if (const auto guild = role["DataBuff"]["GongHui"]["id"].id())
                guildOfPlayer[role["UserID"].id()] = guild;
    for (const Value& id : guilds["ids"].items()) {
        const Value guild = accounts.store.read("shared/guild-" + id.toText());
        EXPECT_TRUE(guild["Members"].has(guild["HuiZhangId"].toText()))
            << "no member leads " << guild["GongHuiName"].text();
        for (const Value& member : guild["Members"].keysById())
            EXPECT_TRUE(guildOfMember.emplace(member.id(), id.id()).second) << "the player is in two guilds";
    }
    EXPECT_EQ(guildOfPlayer, guildOfMember);
}

TEST_F(KilledServer, HasSavedEveryAnsweredRequestCompletely)
{
    const auto guildId = act(player, CLI_GONGHUI_CREATE, {{"name", "夜航"}})["id"].id();
    // Nobody has to accept this request: `other` is a member at once, and can therefore bid and
    // later inherit the guild.
    act(other, CLI_GONGHUI_REQUEST, {{"id", guildId}});
    Value flowersUid;
    // The gift must name the key of the stack, not the id of the item. Three of the five flowers
    // are sent, so the stack remains.
    for (const auto& [key, entry] : player.role()["PropData"].fields())
        if (entry["id"].id() == flowers)
            flowersUid = key;
    act(player, CLI_SEND_FRIEND_LIWU,
        {{"dstId", other.record["UserID"]}, {"data", Value::list({Value::list({flowersUid, 3})})}});
    act(other, CLI_TQ_LIWU, {{"data", act(other, CLI_LOAD_LIWU_LIST)["data"]}});

    const Guild guild = ownGuild(player);
    for (const std::int64_t member : guild.members())
        guild.addDkp(member, 1e5);
    putUpForAuction(guild, Value::list({Value::list({5000123, 1})}), realm.clock.now());
    const Value lot = act(player, CLI_GONGHUI_DKP_SHOP)["DKPShop"][0];
    act(player, CLI_GONGHUI_DKP_JINGPAI, {{"Flag", lot["Flag"]}, {"DKP", lot["qipai"]}});
    // Buys the item at once for its fixed price. The item comes by letter.
    act(other, CLI_GONGHUI_DKP_JINGPAI, {{"Flag", lot["Flag"]}, {"DKP", lot["yikou"]}});

    // The leader leaves first, so the guild passes to `other`. Deleting that role then removes the
    // last member, and the guild must vanish with it.
    act(player, CLI_GONGHUI_QUIT);
    EXPECT_EQ(guild.leader(), other.record["UserID"].id());
    other.role().set("Lev", 1); // roles of higher levels can't be deleted
    act(other, CLI_REMOVE_USER, {{"playerId", other.record["UserID"]}});
    EXPECT_TRUE(findGuild(realm, guildId).record.missing());
    // The hook copies the files before a commit, so the result of the last request is in none of
    // its copies and needs this one.
    copyDatabase();
    // The restarted realms open their databases in this process and get the same hook. A commit
    // there would add to `copies` while the loop below goes through it.
    onCommit = {};

    // Ten requests were sent. Without this check, the test would pass with a single copy if the
    // hook was never called.
    EXPECT_GE(copies.size(), 10u);
    for (const auto& [path, expected] : copies) {
        SCOPED_TRACE(path);
        Realm restarted(path, "cfg/");
        // Compares inside EXPECT_TRUE, so that a failure doesn't print both long JSON texts.
        EXPECT_TRUE(allRecords(restarted.accounts) == expected) << "the records are not those of the last reply";
        expectConsistentGuilds(restarted.accounts);
        for (const char* name : {"tester", "other"}) {
            Player reader(restarted, restarted.accounts.byName(name));
            // After the last request, the account `other` has no roles left, so nothing is
            // selected for it in the final copy.
            for (const Value& role : reader.account["roles"].items()) {
                const Value selection = Value::record({{"cmd", CLI_SELECT_USER}, {"serialNum", 1},
                    {"playerId", role["UserID"]}});
                EXPECT_EQ(restarted.handleRequest(reader, selection)["result"].integer(), DONE);
            }
        }
    }
}

} // namespace server

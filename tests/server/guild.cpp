/*
 * Tests guilds: their simulated growth, membership, ranks, donations, dice games, chat, raids and
 * auctions. A guild progresses when it is requested, so the tests move the clock, then call
 * findGuild(), allGuilds() or own(), and compare the record with earlier values. Delayed effects
 * such as chat lines and accepted applications also need realm.runDueEvents(), and what the client
 * receives is read from pushes. The fixtures build on each other: Guilds has a plain player,
 * InAGuild makes that player the leader of a new guild, and Raids adds activity points and
 * attempts. Changes made directly to records are saved before requests that depend on them.
 */
#include "server/features/auctions.h"
#include "server/features/chat.h"
#include "server/features/guild.h"
#include "server/features/news.h"
#include "server/features/players.h"
#include "server/features/raids.h"
#include "tests/server/servertest.h"

#include "rules/chattext.h"
#include "rules/commands.h"

#include <algorithm>
#include <set>

namespace server {

struct Guilds : ServerTest {};

TEST_F(Guilds, SimulatedGuildsExistFromTheFirstDayAndGrow)
{
    std::set<std::int64_t> membersOfAll;
    for (const Guild& guild : allGuilds(realm)) {
        // A leader must also be in the guild's own member list; a missing member would not be a
        // record.
        EXPECT_TRUE(guild.member(guild.leader()).isRecord()) << guild.name();
        for (const std::int64_t id : guild.members()) {
            EXPECT_GE(realm.population.levelOf(id), unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::UNION))
                << realm.population.profileOf(id)["name"].text() << " is too low for the guild " << guild.name()
                << "; the column `least` in `people` is this player's first level";
            // The set spans all guilds, and insert() reports false for an id that it already
            // contains, so one player in two guilds is noticed.
            EXPECT_TRUE(membersOfAll.insert(id).second) << "the player is in two guilds";
        }
    }
    const Guild guild = allGuilds(realm)[0];
    // Level and DKP are kept as plain numbers because the guild object refers to the live record
    // and will show the new values later.
    const auto level = guild.level();
    const double dkp = guild.member(guild.leader())["DKP"].number();
    Player& leader = *realm.find(guild.leader());
    EXPECT_EQ(publicRecord(leader)["GongHuiName"].text(), guild.name());
    EXPECT_EQ(briefRecord(leader)["GongHuiId"].id(), guild.id());

    time.advance(14 * 86400);
    // Moving the clock alone changes nothing in the record. This call simulates the two weeks that
    // have passed.
    findGuild(realm, guild.id());
    EXPECT_GT(guild.level(), level);
    EXPECT_GT(guild.member(guild.leader())["DKP"].number(), dkp);

    raiseToLevel(30);
    const Value board = ask(CLI_LOAD_PAIHANG, {{"type", 2}})["data"];
    // The ranking has one row for each guild of the table, and its first row must be the guild
    // that allGuilds() puts first.
    EXPECT_EQ(board.size(), realm.tables("guilds").size());
    EXPECT_EQ(board[0]["gonghui_id"].id(), allGuilds(realm)[0].id());
}

TEST_F(Guilds, OldEventsAreNotInTheNews)
{
    allGuilds(realm);
    time.advance(14 * 86400);
    allGuilds(realm); // simulates new levels and raids of two weeks
    realm.saveChanges();
    // News would be sent with a short delay, so the clock moves a little and the due events run
    // before the test concludes that nothing was pushed.
    time.advance(15);
    realm.runDueEvents();
    EXPECT_TRUE(lastPush(CLI_SYSTEM_GUANGBO).missing());
}

// Older versions of the server created more guilds, and most of these were nearly empty. Their data are migrated once:
// guilds that are no longer in the table are removed, and their simulated players join others. Guilds with real players
// stay.
TEST_F(Guilds, NearlyEmptyOnesOfOlderVersionsAreRemovedOnce)
{
    raiseToLevel(30);
    constexpr int emptyGuild = 8, realGuild = 11;
    const Value all = realm.sharedRecord("guilds");
    // Collects simulated players who could join a guild but are in none, so that adding them below
    // takes nobody from an existing guild.
    std::vector<std::int64_t> simulated;
    for (const auto id : realm.population.all())
        if (realm.population.levelOf(id) >= unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::UNION) && guildIdOf(realm, id) == 0)
            simulated.push_back(id);
    // The code below uses the indexes 0 to 3: guild 8 gets the players 0 and 1, guild 11 the
    // players 2 and 3.
    ASSERT_GE(simulated.size(), 4u);
    for (const int id : {emptyGuild, realGuild}) {
        const Value guild = realm.sharedRecord("guild-" + std::to_string(id));
        // Copies the fields of a regular guild so that the new record is complete. The clone keeps
        // nested values separate; otherwise, changes here would also alter the first guild.
        for (const auto& [field, value] : allGuilds(realm)[0].record.clone().fields())
            guild.set(field, value);
        guild.set("id", id);
        guild.set("Members", Value::record());
        // The first of the two players becomes the leader. Both are added as members below,
        // because the copied member list has just been replaced by an empty one.
        guild.set("HuiZhangId", simulated[id == emptyGuild ? 0 : 2]);
        all["ids"].push(id);
        for (const int index : {0, 1})
            Guild{realm, guild}.addMember(simulated[(id == emptyGuild ? 0 : 2) + index]);
    }
    // A real player joins guild 11 only. This is the difference that decides which of the two
    // guilds survives.
    findGuild(realm, realGuild).addMember(player.record["UserID"].id());
    saveChanges();
    // This field marks the migration as done. Without it, the next access to the guilds migrates
    // them again.
    all.remove("gathered");
    saveChanges();
    EXPECT_TRUE(findGuild(realm, emptyGuild).record.missing());
    // The player may have joined another guild by now, so the test checks only that they have left
    // the removed one.
    EXPECT_NE(guildIdOf(realm, simulated[0]), emptyGuild);
    EXPECT_EQ(guildIdOf(player), realGuild);
    EXPECT_EQ(guildIdOf(realm, simulated[3]), realGuild) << "a guild with a real player keeps its members";
    const auto size = findGuild(realm, realGuild).members().size();
    time.advance(3 * 86400);
    EXPECT_GT(findGuild(realm, realGuild).members().size(), size + 5) << "more simulated players join";
}

// The progress of a guild is computed when the guild is requested. It must be the same for one request a day and for
// one every few minutes.
TEST_F(Guilds, DevelopTheSameHoweverOftenTheyAreRequested)
{
    const Guild guild = allGuilds(realm)[0];
    // A deep copy, because the simulation changes the original record.
    const Value before = guild.record.clone();
    // Simulates one day in equal steps, returns the resulting record and restores the start. With
    // 1 step the clock moves 86400 seconds at once, with 100 steps 864 seconds each time.
    const auto dayLater = [&](int steps) {
        for (int step = 0; step < steps; ++step) {
            time.advance(86400.0 / steps);
            findGuild(realm, guild.id());
        }
        const Value after = guild.record.clone();
        // Refills the same record instead of replacing it, since the realm and the guild object
        // both refer to it. The values are cloned again so that the second run cannot change the
        // saved start.
        guild.record.clear();
        for (const auto& [field, value] : before.fields())
            guild.record.set(field, value.clone());
        // Both runs must cover the same day, because what members do depends on the time.
        time.advance(-86400);
        return after;
    };
    // The order in which the two arguments are evaluated is not fixed. This does no harm, as each
    // call leaves the record and the clock as it found them.
    EXPECT_EQ(dayLater(1), dayLater(100));
}

TEST_F(Guilds, ContinueAfterTheClockWasAhead)
{
    constexpr double ahead = 8 * 3600;
    const Guild guild = allGuilds(realm)[0];
    // The guild is simulated eight hours into the future, and then the clock returns. The record
    // now claims to be complete up to a time that has not come yet.
    time.advance(ahead);
    findGuild(realm, guild.id());
    time.advance(-ahead);
    // Requests the guild first, so the sum includes everything up to the current time.
    const auto points = [&] {
        double sum = 0;
        for (const std::int64_t id : findGuild(realm, guild.id()).members())
            sum += guild.member(id)["DKP"].number();
        return sum;
    };
    const double before = points();
    // Five hours later is still earlier than the eight hours already simulated. Points must grow
    // nevertheless, so the guild may not wait until the clock has caught up.
    time.advance(5 * 3600); // the evening, when members are active
    EXPECT_GT(points(), before);
}

// Makes the test's player the founder, leader and first member of a new guild. The level and the
// diamonds given in the constructor are needed to found it.
struct InAGuild : Guilds {
    InAGuild()
    {
        raiseToLevel(30);
        give(Diamonds, 5000);
        give(Gold, 100000);
        EXPECT_EQ(ask(CLI_GONGHUI_CREATE, {{"name", "夜航"}})["result"].integer(), DONE);
    }
    // Looks up the guild at each call, which also simulates it up to the current time. Tests
    // therefore call this on its own after moving the clock.
    Guild own() { return ownGuild(player); }
    // Takes the way of the client, through a request, whereas own() gives direct access to the
    // record.
    Value load() { return ask(CLI_GONGHUI_LOAD)["data"]; }
    Value ownMember() { return load()["Members"][player.record["UserID"]]; }
    // Adds a simulated player to the guild and returns their id.
    std::int64_t addSimulatedMember()
    {
        // Takes the first simulated player who has the level for guilds and is in none. Since the
        // new member is saved at once, a second call returns someone else. The result is 0 if
        // nobody is left.
        for (const auto id : realm.population.all())
            if (realm.population.levelOf(id) >= unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::UNION)
                && guildIdOf(realm, id) == 0) {
                own().addMember(id);
                saveChanges();
                return id;
            }
        return 0;
    }
};

TEST_F(Guilds, OnlyPlayersWithoutAGuildCanFoundOrJoinOne)
{
    const auto create = [this](const char* name) {
        return ask(CLI_GONGHUI_CREATE, {{"name", name}})["result"].integer() == DONE;
    };
    // The diamonds come first, so that the level is what the first attempt lacks.
    give(Diamonds, 2000);
    EXPECT_FALSE(create("夜航")) << "the player's level is too low";
    raiseToLevel(30);
    // A single character is too short for a name.
    EXPECT_FALSE(create("航"));
    EXPECT_FALSE(create("长明灯会")) << "another guild has this name";
    // Read after the refused attempts, so the check below covers the price of the successful one
    // alone.
    const double before = player.amountOf(Diamonds);
    ASSERT_TRUE(create("夜航"));
    EXPECT_EQ(player.amountOf(Diamonds), before - priceIn("gilde", "create_cost", "value"));
    EXPECT_FALSE(create("夜航船")) << "the player already has a guild";
    EXPECT_EQ(ask(CLI_GONGHUI_LOAD)["data"]["HuiZhangName"].text(), "测试勇者");

    // The founder is the only member, so leaving also ends the guild.
    ASSERT_EQ(ask(CLI_GONGHUI_QUIT)["result"].integer(), DONE);
    for (const Value& row : ask(CLI_GONGHUI_LIST)["data"].items())
        EXPECT_NE(row["name"].text(), "夜航") << "a guild without members is dissolved";
    // Applies to the first listed guild that does or does not need approval, as requested. Guilds
    // that already have an application from the player are skipped, and so are those above 20 in
    // the table's level column.
    const auto join = [this](bool needsApproval) {
        for (const Value& row : ask(CLI_GONGHUI_LIST)["data"].items())
            if ((row["shenHe"].integer() == 1) == needsApproval
                && realm.tables("guilds", row["id"])["level"].integer() <= 20
                && !player.buff()["GongHui"]["RequestList"].has(row["id"].toText()))
                return ask(CLI_GONGHUI_REQUEST, {{"id", row["id"]}});
        return Value();
    };
    EXPECT_NE(join(false)["result"].integer(), DONE) << "players must wait a day after they have left a guild";
    time.advance(86400);
    Value reply = join(true);
    ASSERT_EQ(reply["result"].integer(), DONE);
    // AddGongHui is 0 while the application waits for approval and 1 if the player has joined at
    // once. The fallback -1 keeps a missing field from passing as 0.
    EXPECT_EQ(reply["AddGongHui"].integer(-1), 0);
    EXPECT_EQ(guildIdOf(player), 0);
    // Moves hour by hour, because the leader accepts in a due event at some time of the day. The
    // loop ends after 24 hours at the latest.
    for (int hours = 0; hours < 24 && guildIdOf(player) == 0; ++hours) {
        time.advance(3600);
        realm.runDueEvents();
    }
    EXPECT_EQ(guildIdOf(player), reply["id"].id()) << "the leader accepts the request when they are online";
    EXPECT_EQ(lastPush(CLI_GONGHUI_CHANGE)["state"].integer(), 2);
    EXPECT_TRUE(player.buff()["GongHui"]["RequestList"].empty());

    ASSERT_EQ(ask(CLI_GONGHUI_QUIT)["result"].integer(), DONE);
    // Leaving has started the waiting time again, so a further day must pass before the next
    // application.
    time.advance(86400);
    reply = join(false);
    EXPECT_EQ(reply["AddGongHui"].integer(), 1);
    EXPECT_EQ(guildIdOf(player), reply["id"].id());
}

// If other guilds could still accept these players, they could be in several guilds on the same day, and take the daily
// share of each guild.
TEST_F(Guilds, JoiningOneWithdrawsTheRequestsToAllOthers)
{
    raiseToLevel(30);
    for (const Value& row : ask(CLI_GONGHUI_LIST)["data"].items())
        if (row["shenHe"].integer() == 1 && realm.tables("guilds", row["id"])["level"].integer() <= 20)
            ask(CLI_GONGHUI_REQUEST, {{"id", row["id"]}});
    // One application is used up by the guild that accepts. At least one more is needed to show
    // that the others are withdrawn.
    ASSERT_GE(player.buff()["GongHui"]["RequestList"].size(), 2u);
    // Waits up to a day, in 8640 steps of 10 seconds, and stops as soon as a guild accepts. The
    // short steps let the test leave that guild soon after joining, while leaders of other guilds
    // could still act on an old application.
    const auto isAcceptedWithinADay = [this] {
        constexpr int step = 10;
        for (int seconds = 0; seconds < 86400 && guildIdOf(player) == 0; seconds += step) {
            time.advance(step);
            realm.runDueEvents();
        }
        return guildIdOf(player) != 0;
    };
    ASSERT_TRUE(isAcceptedWithinADay());
    ASSERT_EQ(ask(CLI_GONGHUI_QUIT)["result"].integer(), DONE);
    EXPECT_FALSE(isAcceptedWithinADay()) << "players must wait a day after they have left a guild";
}

// After a restart, the server must continue a guild's auction. It must also know up to which time it has already
// simulated the guild's members.
TEST_F(Guilds, ContinueAfterARestart)
{
    const auto id = allGuilds(realm)[0].id();
    // Gives the guild a running auction, whose end must still be handled after the restart.
    putUpForAuction(findGuild(realm, id), Value::list({Value::list({5000123, 1})}), realm.clock.now());
    saveChanges();
    // SQLite keeps recent changes in the -wal file until they are moved into the main file. Both
    // files must be copied, or the copy could lack what was just saved.
    const std::string copy = folder.path + "copy/";
    std::filesystem::create_directories(copy);
    // Simulates that the server was killed: copies its database while it is still open, and starts with the copy.
    for (const char* file : {"world.db", "world.db-wal"})
        std::filesystem::copy_file(folder.path + file, copy + file);
    Realm restarted(copy, "cfg/");
    const Guild guild = findGuild(restarted, id);
    // The values come from the restarted realm's own record, so the later comparisons do not
    // depend on the first realm.
    const double activity = guild.record["HuoYueDu"].number(), sold = guild.record["lots"][0]["Flag"].number();
    time.advance(86400);
    findGuild(restarted, id);
    EXPECT_GT(guild.record["HuoYueDu"].number(), activity);
    // Once the auction is over, the lot is no longer first in the list, so the Flag found at this
    // position must differ.
    EXPECT_NE(guild.record["lots"][0]["Flag"].number(), sold) << "the auction of this item has ended";
    guild.record.remove("upTo"); // simulates a record that has lost this field
    const double before = guild.record["HuoYueDu"].number();
    // The clock has not moved since the last request. Activity can therefore grow only if the
    // server, lacking the field, chooses an earlier time and simulates from there.
    findGuild(restarted, id);
    EXPECT_GT(guild.record["HuoYueDu"].number(), before);
}

TEST_F(InAGuild, ALostListOfGuildsIsRestored)
{
    const auto ownId = guildIdOf(player), otherId = allGuilds(realm)[0].id();
    const auto size = allGuilds(realm).size(), members = findGuild(realm, otherId).members().size();
    // Clears only the shared list. The records of the individual guilds still exist, and the list
    // must be rebuilt from them, including the player's own guild.
    realm.sharedRecord("guilds").clear();
    saveChanges();
    EXPECT_EQ(allGuilds(realm).size(), size);
    EXPECT_EQ(ownGuild(player).id(), ownId);
    EXPECT_EQ(findGuild(realm, otherId).members().size(), members);
    // Checks the opposite direction as well: from a member back to the guild.
    EXPECT_EQ(guildIdOf(realm, findGuild(realm, otherId).leader()), otherId);
}

// Older servers saved a player and their guild one after the other. If such a server was killed in between, the two
// records contradict each other: only one of them says that the player is a member.
TEST_F(InAGuild, ContradictoryRecordsLockNobodyOut)
{
    const Guild ownGuildRecord = own();
    const auto userId = player.record["UserID"].id(), guildId = ownGuildRecord.id();
    ownGuildRecord.record["Members"].remove(std::to_string(userId)); // now only the player's own record names the guild
    ownGuildRecord.record["Members"].set("4711", Value::record());   // a role that does not exist
    saveChanges();
    // The player's record alone is not enough to be a member; the guild's list must name the
    // player too.
    EXPECT_EQ(guildIdOf(player), 0);
    // Signing in repairs the player's record, so the guild's id there becomes 0.
    EXPECT_EQ(ask(CLI_SELECT_USER, {{"playerId", userId}})["result"].integer(), DONE);
    EXPECT_EQ(player.buff()["GongHui"]["id"].id(), 0);
    // The one member left in the list was the role that does not exist. Once it is dropped, the
    // guild is empty.
    EXPECT_TRUE(findGuild(realm, guildId).record.missing()) << "a guild without members is dissolved";

    const Guild other = allGuilds(realm)[0];
    // Two more kinds of damage: a guild whose leader is missing from its member list, and a guild
    // whose whole record is empty.
    other.record["Members"].remove(std::to_string(other.leader()));
    allGuilds(realm)[1].record.clear();
    saveChanges();
    const Value rows = ask(CLI_GONGHUI_LIST)["data"];
    // The emptied guild still has its id in the shared list but gets no row. The guild without its
    // leader in the list is kept, and the leader becomes a member again.
    EXPECT_EQ(rows.size(), realm.sharedRecord("guilds")["ids"].size() - 1);
    for (const Value& row : rows.items())
        EXPECT_FALSE(row["HuiZhangName"].text().empty());
    EXPECT_TRUE(other.member(other.leader()).isRecord());
    // The player is free again and can found a second guild; the 5000 diamonds of the fixture pay
    // for both.
    EXPECT_EQ(ask(CLI_GONGHUI_CREATE, {{"name", "夜航船"}})["result"].integer(), DONE);
}

TEST_F(InAGuild, SimulatedPlayersJoinANewGuild)
{
    time.advance(3 * 3600);
    const std::size_t afterHours = own().members().size();
    EXPECT_GE(afterHours, 4u);
    time.advance(7 * 86400);
    const std::size_t afterAWeek = own().members().size();
    EXPECT_GT(afterAWeek, afterHours);
    // Growth by simulated players respects the same upper limit as the guild's level allows at
    // that time.
    EXPECT_LE(static_cast<double>(afterAWeek), own().maxMembers());
    EXPECT_GE(own().level(), 3);

    // From now on, newcomers must apply and wait for the leader instead of joining directly.
    ask(CLI_GONGHUI_CFG, {{"ShenHe", 1}});
    time.advance(4 * 86400);
    Value waiting = load()["RelayList"];
    // It is a matter of chance when somebody applies. The loop looks twice a day for up to five
    // more days, so the test does not depend on a single moment.
    for (int days = 0; days < 10 && waiting.empty(); ++days) {
        time.advance(43200);
        waiting = load()["RelayList"];
    }
    ASSERT_FALSE(waiting.empty()) << "players must now ask before they join";
    const Value applicant = waiting.keysById()[0];
    // The value 1 accepts the applicant. The reply's list must no longer contain them, and they
    // must be a member.
    const Value reply = ask(CLI_GONGHUI_RELAY, {{"RelayList", Value::record({{applicant, 1}})}});
    EXPECT_EQ(reply["result"].integer(), DONE);
    EXPECT_FALSE(reply["RelayList"].has(applicant.view()));
    EXPECT_TRUE(own().member(applicant.id()).isRecord());
}

TEST_F(InAGuild, TheOtherGuildsKeepEnoughMembersForWars)
{
    // Simulates and saves after each week rather than once for the whole period, as if the guild
    // were requested regularly.
    const auto passWeeks = [this](int weeks) {
        while (weeks-- > 0) {
            time.advance(7 * 86400);
            own();
            saveChanges();
        }
    };
    passWeeks(8); // now the player's guild has more members than any other
    // Remembers who is in another guild now. Players without a guild are not included, since they
    // may still join the player's guild.
    std::set<std::int64_t> others;
    for (const Guild& guild : allGuilds(realm))
        if (guild.id() != own().id())
            for (const std::int64_t member : guild.members())
                others.insert(member);
    passWeeks(12);
    // None of the remembered members may have moved to the player's guild in the twelve weeks.
    EXPECT_EQ(std::ranges::count_if(own().members(), [&](std::int64_t id) { return others.contains(id); }), 0)
        << "no simulated player may leave a guild for a larger one";
}

TEST_F(InAGuild, MembersTalkAboutStagesThatTheyCannotWin)
{
    talkRandom().reseed(1); // otherwise, the number of lines would differ between runs
    for (int members = 0; members < 20; ++members)
        addSimulatedMember();
    constexpr std::string_view placeholder = "{stage}";
    int lines = 0;
    // Compares a chat line with the templates for guild members who ask for help. If one fits, the
    // name of the stage is cut out of the line and compared with the stages that the speaker has
    // already won.
    const auto checkLine = [&](std::string_view text, std::int64_t speaker) {
        EXPECT_EQ(text.find('{'), text.npos) << text;
        for (const Value& row : realm.tables("talk").items()) {
            const std::string line = row["text"].text();
            const auto at = line.find(placeholder);
            if (row["where"].view() != "guild" || row["on"].view() != "help" || !text.starts_with(line.substr(0, at))
                || !text.ends_with(line.substr(at + placeholder.size())))
                continue;
            ++lines;
            // The stage is what remains without the fixed text. If 3 bytes stand before the
            // placeholder and 5 after it, the template has 15 bytes and 8 of them are fixed. In a
            // line of 20 bytes, the stage has 12, starting at position 3.
            const std::string_view stage = text.substr(at, text.size() - (line.size() - placeholder.size()));
            for (const Value& won : realm.find(speaker)->role()["MissionData"].items())
                EXPECT_NE(realm.tables("mission", won["id"])["name"].view(), stage) << text;
        }
    };
    // Steps of five minutes over five days. own() simulates what the members do, and the due
    // events then send their lines.
    for (int passed = 0; passed < 5 * 86400; passed += 300) {
        time.advance(300);
        own();
        realm.runDueEvents();
        // The text is the last part of a chat message; the parts before it are not checked.
        for (const Value& push : pushes.items())
            if (push["cmd"].integer() == CLI_CHAT_PUBLIC)
                checkLine(chatParts(push["mess"].view()).back().value, push["playerId"].id());
        // Removes the lines that were already checked, so that none is counted twice.
        pushes.clear();
    }
    // Without this, the test would also pass if no member ever asked for help.
    EXPECT_GT(lines, 0);
}

TEST_F(InAGuild, AVeryLargeGuildSlowlyLosesWeakMembersToTheOthers)
{
    // Half of the simulated players are in the player's guild, as in worlds of older versions.
    for (const Guild& guild : allGuilds(realm))
        for (const std::int64_t id : guild.members())
            if (id % 2 == 0 && id != guild.leader()) {
                // A member must leave the old guild before joining the new one. Leaders are left
                // out so that the other guilds keep theirs.
                guild.removeMember(id);
                own().addMember(id);
            }
    saveChanges();
    std::vector<std::int64_t> simulated = own().members();
    // The leader is the real player, who is not part of the simulated population and has no
    // strength there.
    std::erase(simulated, own().leader());
    const std::int64_t strongest = *std::ranges::max_element(simulated, {},
        [this](std::int64_t id) { return realm.population.strengthOf(id); });
    ASSERT_GT(simulated.size(), 80u);
    // Moves to 19:00 of the next day: the midnight that starts it, plus 19 hours, minus the
    // current time.
    time.advance(Clock::midnight(realm.clock.day() + 1) + 19 * 3600 - realm.clock.now());
    const std::vector<std::int64_t> members = own().members();
    // From 19:00 to 20:01. The members were listed just before, so the difference shows who left
    // this evening.
    time.advance(3600 + 60);
    EXPECT_EQ(own().members().size(), members.size() - 2) << "two members leave each evening";
    // The others mention a departure a little later, so the chat is read only after two more
    // minutes.
    time.advance(120);
    realm.runDueEvents();
    std::string chat;
    for (const Value& push : pushes.items())
        if (push["cmd"].integer() == CLI_CHAT_PUBLIC)
            chat += push["mess"].text();
    for (const std::int64_t id : members)
        if (!own().member(id).isRecord()) {
            // The expected text is the name of the former member followed by the words for "has
            // left". A placeholder that was not filled in would not match.
            EXPECT_NE(chat.find(realm.population.profileOf(id)["name"].text() + "走了"), chat.npos) << chat;
        }
    time.advance(14 * 86400);
    own();
    time.advance(14 * 86400);
    // The guild stops shrinking at 60 members. The leader and the strongest simulated member are
    // among them, and the other guilds have gained.
    EXPECT_EQ(own().members().size(), 60u);
    EXPECT_EQ(own().leader(), player.record["UserID"].id());
    EXPECT_TRUE(own().member(strongest).isRecord());
    const auto all = allGuilds(realm);
    EXPECT_GE(std::ranges::count_if(all, [](const Guild& guild) { return guild.members().size() >= 12; }), 8);
}

TEST_F(InAGuild, MembersWriteOnlyWhileTheyAreInTheGuild)
{
    // Goes to 20:00 three days later: others have joined by then, and it is a time at which
    // members are active.
    time.advance(Clock::midnight(realm.clock.day() + 3) + 20 * 3600 - realm.clock.now()); // until others have joined
    ASSERT_GT(own().members().size(), 5u);
    // The first pass shows that members do write about the event. Without it, the silence in the
    // second pass would prove nothing.
    for (const bool haveLeft : {false, true}) {
        pushes.clear();
        own().comment("levelup", Value::record({{"level", 2}})); // the members write about it some seconds later
        // The lines are already planned when the members leave, so it must be checked at the time
        // of sending whether the speaker still belongs to the guild.
        if (haveLeft)
            for (const std::int64_t id : own().members())
                if (id != player.record["UserID"].id())
                    own().removeMember(id);
        saveChanges();
        time.advance(150);
        realm.runDueEvents();
        bool haveWritten = false;
        for (const Value& push : pushes.items())
            haveWritten |= push["cmd"].integer() == CLI_CHAT_PUBLIC
                && push["type"].integer() == static_cast<int>(Channel::Guild);
        // Exactly one of the two must be true: lines appear if the members have stayed, and none
        // if they have left.
        EXPECT_NE(haveWritten, haveLeft);
    }
}

TEST_F(InAGuild, ApplicantsAreInNoGuildUntilTheyAreAccepted)
{
    const auto playersInGuilds = [this] {
        return std::ranges::count_if(realm.population.all(),
            [this](std::int64_t id) { return guildIdOf(realm, id) != 0; });
    };
    const auto before = playersInGuilds();
    // Approval is required before any time passes, so nobody can join directly and change the
    // count.
    ask(CLI_GONGHUI_CFG, {{"ShenHe", 1}});
    time.advance(86400);
    const Value waiting = load()["RelayList"];
    EXPECT_GE(waiting.size(), 3u);
    EXPECT_LE(waiting.size(), 15u) << "the list of applicants stays short";
    // Waiting alone must not make an applicant a member of any guild.
    EXPECT_EQ(playersInGuilds(), before);
    for (const Value& applicant : waiting.keysById()) {
        EXPECT_EQ(ask(CLI_GONGHUI_RELAY, {{"RelayList", Value::record({{applicant, 1}})}})["result"].integer(), DONE);
        EXPECT_EQ(guildIdOf(realm, applicant.id()), own().id());
    }
}

TEST_F(InAGuild, RightsDependOnTheRank)
{
    const auto other = addSimulatedMember(), third = addSimulatedMember();
    const auto done = [this](Command command, std::initializer_list<Value::Entry> fields) {
        return ask(command, fields)["result"].integer() == DONE;
    };
    EXPECT_FALSE(done(CLI_UNION_APPOINT_VICE_CHAIRMAN, {{"type", 1}, {"playerId", other}}))
        << "a guild of level 1 has no vice-leaders";
    // These points raise the guild to a level that allows one vice-leader.
    own().addActivity(1800);
    saveChanges();
    EXPECT_TRUE(done(CLI_UNION_APPOINT_VICE_CHAIRMAN, {{"type", 1}, {"playerId", other}}));
    EXPECT_FALSE(done(CLI_UNION_APPOINT_VICE_CHAIRMAN, {{"type", 1}, {"playerId", third}}))
        << "a guild of this level has only one vice-leader";
    // A vice-leader cannot be removed from the guild in this way, but an ordinary member can.
    EXPECT_FALSE(done(CLI_GONGHUI_KILL, {{"id", other}}));
    EXPECT_TRUE(done(CLI_GONGHUI_KILL, {{"id", third}}));
    EXPECT_EQ(guildIdOf(realm, third), 0);
    // The player who was just removed cannot become leader, as they are no longer a member.
    EXPECT_FALSE(done(CLI_GONGHUI_ZHUANRANG, {{"id", third}}));
    EXPECT_TRUE(done(CLI_GONGHUI_GONGGAO, {{"mess", "灯不灭"}}));
    EXPECT_TRUE(done(CLI_GONGHUI_ZHUANRANG, {{"id", other}}));
    EXPECT_FALSE(done(CLI_GONGHUI_GONGGAO, {{"mess", "人不散"}})) << "only the new leader may write the announcement";
    // The refused text has not replaced the first announcement.
    EXPECT_EQ(load()["GongGao"].text(), "灯不灭");
}

TEST_F(InAGuild, AnotherPlayerReplacesALeaderWhoStaysAway)
{
    const auto leader = player.record["UserID"].id();
    // Signing in records when the leader was last here; the days of absence are counted from that.
    ask(CLI_SELECT_USER, {{"playerId", leader}});
    const auto guildId = own().id();
    // Requesting the guild after the given days lets it replace an absent leader. The result is
    // saved for the following steps.
    const auto leaderAfterDays = [&](int days) {
        time.advance(days * 86400);
        const auto id = findGuild(realm, guildId).leader();
        saveChanges();
        return id;
    };
    addSimulatedMember();
    // Without a function for sending, the player counts as offline.
    player.send = nullptr; // offline
    EXPECT_EQ(leaderAfterDays(9), leader) << "simulated players don't take a guild from a real one";

    // A second real player with an account of their own, because simulated ones cannot take over
    // this guild.
    Player other{realm, realm.accounts.create("other", "secret")};
    // Each request of this player needs the next serial number, so the lambda keeps the counter
    // itself and must be mutable.
    auto askAsOther = [&, number = 0](Command command, std::initializer_list<Value::Entry> fields) mutable {
        const Value request = Value::record(fields);
        request.set("cmd", command);
        request.set("serialNum", ++number);
        ASSERT_EQ(realm.handleRequest(other, request)["result"].integer(), DONE);
    };
    askAsOther(CLI_CREATE_USER, {{"RoleName", "另一个"}, {"RoleType", 400}});
    const auto otherId = other.record["UserID"].id();
    own().addMember(otherId);
    // Both players sign in at the same time, so each part of the test starts with zero days of
    // absence for both.
    const auto signIn = [&] {
        ask(CLI_SELECT_USER, {{"playerId", leader}});
        askAsOther(CLI_SELECT_USER, {{"playerId", otherId}});
    };
    signIn();
    EXPECT_EQ(leaderAfterDays(8), leader) << "the other player is away, too";
    signIn();
    // The leader is away for 6 days and then 1 more, which makes 7 and is not yet too long. The
    // other player signs in after the sixth day, so that they are a possible successor.
    time.advance(6 * 86400);
    askAsOther(CLI_SELECT_USER, {{"playerId", otherId}});
    EXPECT_EQ(leaderAfterDays(1), leader) << "a week is not too long";
    // On the eighth day the leader is connected, which protects the position although the absence
    // since the last sign-in is longer than a week.
    player.send = [](const Value&) {};
    EXPECT_EQ(leaderAfterDays(1), leader) << "the leader is online again";
    player.send = nullptr;
    // On the ninth day the leader is offline again, and the other player signed in only three days
    // ago. Now the leadership changes.
    EXPECT_EQ(leaderAfterDays(1), otherId);
    EXPECT_TRUE(own().member(leader).isRecord()) << "the former leader is still a member";
    for (const Player* const receiver : {&player, &other}) {
        int letters = 0;
        // Both the former and the new leader get exactly one letter with the title "The guild has
        // a new leader", and its text has no placeholder left.
        for (const Value& letter : receiver->record["Mails"]["list"].items())
            if (letter["title"].view() == "公会有了新会长") {
                ++letters;
                EXPECT_EQ(letter["content"].text().find('{'), std::string::npos) << letter["content"].text();
            }
        EXPECT_EQ(letters, 1);
    }
}

TEST_F(InAGuild, ADayAllowsOneDonationOneShareAndThreeDiceGames)
{
    const auto other = addSimulatedMember();
    // Both amounts are the base for the sums below: the donation adds 50 DKP and the daily share
    // 20, so the second check expects 70 more.
    const double gold = player.amountOf(Gold), dkp = ownMember()["DKP"].number();
    EXPECT_EQ(ask(CLI_GONGHUI_JUANZENG, {{"type", 1}})["dkp"].number(), dkp + 50);
    EXPECT_EQ(player.amountOf(Gold), gold - priceIn("gilde", "golddonationcost", "value"));
    // A donation of another type is refused as well, since the limit applies to all types
    // together.
    EXPECT_NE(ask(CLI_GONGHUI_JUANZENG, {{"type", 2}})["result"].integer(), DONE);
    EXPECT_EQ(ask(CLI_GONGHUI_MEIRI)["DKP"].number(), dkp + 50 + 20);
    EXPECT_NE(ask(CLI_GONGHUI_MEIRI)["result"].integer(), DONE);
    EXPECT_EQ(ownMember()["MeiRiDay"].integer(), realm.clock.dayOfYear());
    for (int game = 0; game < 3; ++game) {
        // Read again for each game, as each result pays something different: a win (1) gives 10
        // stamina, a draw (0) gives 2000 gold, and a defeat gives neither.
        const double stamina = player.amountOf(Stamina), before = player.amountOf(Gold);
        const Value reply = ask(CLI_GONGHUI_SHAIZI_MATCH, {{"type", 1}, {"objPlayerId", other}});
        ASSERT_EQ(reply["result"].integer(), DONE);
        const auto win = reply["win"].integer();
        EXPECT_EQ(player.amountOf(Stamina), stamina + (win == 1 ? 10 : 0));
        EXPECT_EQ(player.amountOf(Gold), before + (win == 0 ? 2000 : 0));
        // The opponent's list holds the same game from their side, so the sign is reversed: a win
        // of the player is stored as -1.
        EXPECT_EQ(load()["Members"][std::to_string(other)]["RollResult"][game].integer(), -win);
    }
    EXPECT_NE(ask(CLI_GONGHUI_SHAIZI_MATCH, {{"type", 1}, {"objPlayerId", other}})["result"].integer(), DONE);
    time.advance(86400);
    // The counter starts again on a new day, which the next game needs.
    EXPECT_EQ(ownMember()["Roll"]["Count"].integer(), 0);
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_EQ(ask(CLI_GONGHUI_SHAIZI_MATCH, {{"type", 3}, {"objPlayerId", other}})["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - priceIn("roll_shaizi", 3, "cost_num"))
        << "games of this type have a stake";
    EXPECT_EQ(ask(CLI_GONGHUI_JUANZENG, {{"type", 2}})["result"].integer(), DONE);

    const Value games = Value::record({{"BeiDongWin", 2}, {"BeiDongPing", 1}, {"BeiDongLost", 3}});
    // Writes the counters directly instead of letting others play against this player. Together
    // they are worth 650 gold, which can be collected once.
    own().member(player.record["UserID"].id()).set("Roll", games);
    saveChanges();
    const double before = player.amountOf(Gold);
    ASSERT_EQ(ask(CLI_GONGHUI_SHAIZI_LINGQU)["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Gold), before + 650);
    EXPECT_NE(ask(CLI_GONGHUI_SHAIZI_LINGQU)["result"].integer(), DONE);
}

TEST_F(InAGuild, MembersAreNotifiedWhenOthersDonate)
{
    // ask() acts for the fixture's player, so the second player's requests go straight to the
    // realm, with their own serial numbers.
    Player other{realm, realm.accounts.create("other", "secret")};
    const Value creation = Value::record({{"cmd", CLI_CREATE_USER}, {"serialNum", 1}, {"RoleName", "另一个"},
        {"RoleType", 400}});
    ASSERT_EQ(realm.handleRequest(other, creation)["result"].integer(), DONE);
    own().addMember(other.record["UserID"].id());
    other.give(Gold, 2000);
    saveChanges();
    // Joining may have caused pushes too. They are dropped so that the one found below comes from
    // the donation.
    pushes = Value::list();
    const Value donation = Value::record({{"cmd", CLI_GONGHUI_JUANZENG}, {"serialNum", 2}, {"type", 1}});
    ASSERT_EQ(realm.handleRequest(other, donation)["result"].integer(), DONE);
    EXPECT_EQ(lastPush(CLI_GONGHUI_CHANGE)["state"].integer(), 4)
        << "with this state, the client loads the guild's record again";
}

TEST_F(InAGuild, LeadersCannotAcceptAWithdrawnRequest)
{
    enum { InOtherGuild = 3 };
    Player other{realm, realm.accounts.create("other", "secret")};
    const Value creation = Value::record({{"cmd", CLI_CREATE_USER}, {"serialNum", 1}, {"RoleName", "另一个"},
        {"RoleType", 400}});
    ASSERT_EQ(realm.handleRequest(other, creation)["result"].integer(), DONE);
    const Value id = other.record["UserID"];
    other.addExp(other.tables("roleLevel", 20)["exp"].number());
    own().record.set("ShenHe", 1);
    saveChanges();
    const Value application = Value::record({{"cmd", CLI_GONGHUI_REQUEST}, {"serialNum", 2}, {"id", own().id()}});
    ASSERT_EQ(realm.handleRequest(other, application)["AddGongHui"].integer(-1), 0);
    EXPECT_TRUE(load()["RelayList"].has(id.toText()));
    // Joining another guild withdraws the application, and leaving it again puts the player in no
    // guild. The leader's attempt must therefore fail because of the withdrawn application, not
    // because of a current membership.
    allGuilds(realm)[0].addMember(id.id());
    allGuilds(realm)[0].removeMember(id.id());
    saveChanges();
    EXPECT_EQ(ask(CLI_GONGHUI_RELAY, {{"RelayList", Value::record({{id.toText(), 1}})}})["result"].integer(),
        InOtherGuild);
    EXPECT_EQ(guildIdOf(other), 0);
}

// Prepares the player's guild for raids, with three attempts for the player. A fight takes two
// requests: the start returns a hash, and the end must send it back together with the damage.
struct Raids : InAGuild {
    Raids()
    {
        own().addActivity(300); // enough activity points of the guild for its first raid
        player.buff()["GongHui"].set("TiaoZhanCount", 3);
        saveChanges();
    }
    Value begin(int mission) { return ask(CLI_GONGHUI_MISSION_START, {{"missionId", mission}}); }
    // Plays a whole fight of five minutes. If the start is refused, that reply is returned, so
    // tests can check the reason.
    Value strike(int mission, double damage)
    {
        const Value begun = begin(mission);
        time.advance(300);
        return begun["result"].integer() == DONE
            ? ask(CLI_GONGHUI_MISSION_END, {{"hash", begun["hash"]}, {"ShangHai", damage}})
            : begun;
    }
    // Reads the boss through a request, so health and return time are those that the client would
    // see.
    Value boss(int mission) { return ask(CLI_GONGHUI_MAP_LOAD)["MissionData"][mission]; }
    void restoreAttempts()
    {
        player.buff()["GongHui"].set("TiaoZhanCount", 3);
        saveChanges();
    }
    // Far more than a boss of these tests can withstand in one fight.
    static constexpr double fatalDamage = 1e12;
};

TEST_F(Raids, MembersDefeatTheBossesTogetherAndInOrder)
{
    enum { NoAttempt = 5, BeforeAlive = 6 };
    EXPECT_EQ(begin(1100102)["result"].integer(), BeforeAlive);
    // Starting a fight already uses an attempt, even though this one is never finished.
    const double full = begin(1100101)["Hp"].number();
    EXPECT_EQ(player.buff()["GongHui"]["TiaoZhanCount"].integer(), 2);
    EXPECT_TRUE(strike(1100101, 0)["props"].empty()) << "a fight without damage gives no reward";
    const Value reply = strike(1100101, full / 4);
    EXPECT_FALSE(reply["props"].empty());
    EXPECT_EQ(boss(1100101)["Hp"].number(), full * 3 / 4);
    // All three attempts are used: the unfinished fight, the one without damage and the one that
    // took a quarter of the health.
    EXPECT_EQ(begin(1100101)["result"].integer(), NoAttempt);
    // After an hour, the player can start one more fight.
    time.advance(3600);
    EXPECT_EQ(strike(1100101, fatalDamage)["ShouTong"].integer(-1), 0) << "this is not the last boss of the map";
    EXPECT_EQ(boss(1100101)["Hp"].number(), 0);
    // Only the health that was really there counts: a quarter from the earlier fight and the
    // remaining three quarters from this one, not the huge damage that was reported.
    EXPECT_EQ(ask(CLI_GONGHUI_PAIHANG)["ShangHai"].number(), full);
    // New attempts make sure that the refusal comes from the defeated boss and not from a lack of
    // attempts.
    restoreAttempts();
    EXPECT_NE(begin(1100101)["result"].integer(), DONE) << "the boss is already defeated";
    EXPECT_EQ(strike(1100102, 5)["result"].integer(), DONE);
    const double dkp = ownMember()["DKP"].number();
    time.advance(86400);
    EXPECT_GE(ownMember()["DKP"].number(), dkp + 250) << "the day's best players are rewarded";
    // Moves to one second after the time at which the boss is due to return.
    time.advance(boss(1100101)["Time"].number() - realm.clock.now() + 1);
    EXPECT_EQ(boss(1100101)["Hp"].number(), full) << "the boss has returned";
}

TEST_F(Raids, DamageCountsAlsoIfAnotherMemberDefeatsTheBossMeanwhile)
{
    // The first pass reports real damage, the second none. Each uses a different boss, because the
    // first is dead after its pass.
    for (const double damage : {700.0, 0.0}) {
        restoreAttempts();
        const int mission = damage > 0 ? 1100101 : 1100102;
        const Value begun = begin(mission);
        time.advance(60);
        // Another member kills the boss while the player's fight is still open.
        RaidBoss(own(), mission, realm.clock.now()).applyDamage(addSimulatedMember(), fatalDamage, realm.clock.now());
        saveChanges();
        EXPECT_FALSE(lastPush(CLI_GONGHUI_MISSION_OVER).missing());
        pushes = Value::list();
        // If the player's report counted as a second defeat, the return time would be set anew,
        // five seconds later.
        const double returnTime = boss(mission)["Time"].number();
        time.advance(5);
        const Value reply = ask(CLI_GONGHUI_MISSION_END, {{"hash", begun["hash"]}, {"ShangHai", damage}});
        EXPECT_EQ(boss(mission)["Time"].number(), returnTime) << "the boss is defeated only once";
        EXPECT_EQ(reply["result"].integer(), DONE);
        EXPECT_EQ(reply["props"].empty(), damage == 0);
        // The second pass adds no damage, so the total remains 700 in both.
        EXPECT_EQ(ask(CLI_GONGHUI_PAIHANG)["ShangHai"].number(), 700);
        // Each pass starts with 3 attempts. One is used for the fight with damage, leaving 2; the
        // other is returned, leaving 3.
        EXPECT_EQ(player.buff()["GongHui"]["TiaoZhanCount"].integer(), damage > 0 ? 2 : 3)
            << "a player who has done no damage gets the attempt back";
    }
}

TEST_F(Raids, TheFightThatKillsTheBossCountsWithAllItsDamage)
{
    const Value begun = begin(1100101);
    time.advance(60);
    // Leaves the boss with 1 health point while the player is fighting.
    RaidBoss(own(), 1100101, realm.clock.now())
        .applyDamage(addSimulatedMember(), begun["Hp"].number() - 1, realm.clock.now());
    saveChanges();
    ask(CLI_GONGHUI_MISSION_END, {{"hash", begun["hash"]}, {"ShangHai", 700}});
    EXPECT_EQ(boss(1100101)["Hp"].number(), 0);
    // The player's 700 points count in full, although the boss had only 1 point left when they
    // were reported.
    EXPECT_EQ(ask(CLI_GONGHUI_PAIHANG)["ShangHai"].number(), 700);
}

TEST_F(Raids, FormerMembersTakeNoPlaceInTheRanking)
{
    const auto other = addSimulatedMember();
    // 900 points of damage put this member before the player, who does 700.
    RaidBoss(own(), 1100101, realm.clock.now()).applyDamage(other, 900, realm.clock.now());
    saveChanges();
    strike(1100101, 700);
    EXPECT_EQ(ask(CLI_GONGHUI_PAIHANG)["MingCi"].integer(), 2);
    own().removeMember(other);
    saveChanges();
    EXPECT_EQ(ask(CLI_GONGHUI_PAIHANG)["MingCi"].integer(), 1);
}

TEST_F(Raids, SimulatedMembersDefeatNoBossWhileAPlayerIsFightingIt)
{
    const auto other = addSimulatedMember();
    const double health = begin(1100101)["Hp"].number();
    // Leaves 2 health points, so any further strike could kill the boss.
    RaidBoss(own(), 1100101, realm.clock.now()).applyDamage(other, health - 2, realm.clock.now());
    base::Random random;
    // In the first pass, the player's fight is still open and the simulated member must leave 1
    // point. In the second, that fight has expired and the boss may die.
    for (const double healthLeft : {1, 0}) {
        simulateRaid(own(), other, realm.clock.now(), random);
        saveChanges();
        EXPECT_EQ(boss(1100101)["Hp"].number(), healthLeft);
        time.advance(500); // the player's fight is over
    }
}

TEST_F(Raids, StrongMembersLeaveEasyBossesToNewPlayers)
{
    own().addActivity(100'000); // opens all raids
    // A year of development makes the strongest simulated player much too strong for the first
    // boss.
    time.advance(365 * 86400);
    const std::int64_t strongest = *std::ranges::max_element(realm.population.all(), {},
        [this](std::int64_t id) { return realm.population.strengthOf(id); });
    const Guild guild = own();
    guild.addMember(strongest);
    // Done after the year has passed, since the members may have defeated bosses in the meantime.
    guild.record.set("bosses", Value::record()); // all bosses are alive
    base::Random random;
    for (int fight = 0; fight < 20; ++fight)
        simulateRaid(guild, strongest, realm.clock.now(), random);
    const RaidBoss easiest(guild, 1100101, realm.clock.now());
    EXPECT_EQ(easiest.healthLeft(), easiest.maxHealth);
    // Without this check, the test would also pass if the member had not fought at all.
    EXPECT_GT(guild.record["damage"][std::to_string(strongest)].number(), 0) << "the member fights harder bosses";
}

TEST_F(Raids, AClearedMapPutsItsItemsUpForAuction)
{
    const auto defeat = [this](int mission) { // some bosses need more than one fight
        Value last;
        do {
            restoreAttempts();
            last = strike(mission, fatalDamage);
        } while (last["result"].integer() == DONE && boss(mission)["Hp"].number() > 0);
        return last;
    };
    // Bosses must be defeated in order, so the first nine come before the tenth, which completes
    // the map.
    for (int stage = 1; stage <= 9; ++stage)
        ASSERT_EQ(defeat(1100100 + stage)["result"].integer(), DONE);
    // Both values are read just before the last boss, so the differences below are the rewards for
    // completing the map.
    const double diamonds = player.amountOf(Diamonds), dkp = ownMember()["DKP"].number();
    EXPECT_EQ(defeat(1100110)["ShouTong"].integer(), 2);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds + 200) << "the player is rewarded for the last blow";
    EXPECT_EQ(ownMember()["DKP"].number(), dkp + 2000)
        << "each member is rewarded when the map is cleared for the first time";
    EXPECT_EQ(ask(CLI_GONGHUI_MAP_LOAD)["MapData"]["11001"].integer(), 1);

    const Value shop = ask(CLI_GONGHUI_DKP_SHOP)["DKPShop"];
    ASSERT_EQ(shop.size(), 5u);
    // A bid names its lot by the Flag from the shop, not by the item's id.
    const auto bid = [&](const Value& lot, double amount) {
        return ask(CLI_GONGHUI_DKP_JINGPAI, {{"Flag", lot["Flag"]}, {"DKP", amount}});
    };
    const double price = shop[0]["qipai"].number(), ownPoints = ownMember()["DKP"].number();
    EXPECT_NE(bid(shop[0], price - 1)["result"].integer(), DONE);
    // The points are taken when the bid is made, not when the auction ends.
    EXPECT_EQ(bid(shop[0], price)["DKP"].number(), ownPoints - price);
    EXPECT_NE(bid(shop[0], price + 100)["result"].integer(), DONE) << "the player already has the highest bid";

    const auto other = addSimulatedMember();
    own().addDkp(other, 5000);
    base::Random dice;
    // Whether a simulated member bids is a matter of chance, so this repeats until they lead on
    // the first lot, at most 200 times.
    for (int tries = 0; tries < 200 && ask(CLI_GONGHUI_DKP_SHOP)["DKPShop"][0]["PlayerId"].id() != other; ++tries) {
        simulateBid(own(), other, realm.clock.now(), dice);
        saveChanges();
    }
    EXPECT_EQ(ownMember()["DKP"].number(), ownPoints) << "a player who is outbid gets their points back";
    // The bid is limited to the fixed price, so the player pays that and not the amount offered.
    EXPECT_EQ(bid(shop[1], 1e9)["DKP"].number(), ownPoints - shop[1]["yikou"].number())
        << "a high bid buys the item at once for its fixed price";
    EXPECT_EQ(ask(CLI_GONGHUI_DKP_LISHI)["DKPLiShi"][0]["id"], shop[1]["id"]);
    time.advance(86400);
    realm.runDueEvents();
    EXPECT_TRUE(ask(CLI_GONGHUI_DKP_SHOP)["DKPShop"].missing()) << "the auction ends after a day";
    // Counts the letters about a won auction. The player bought the second lot but was outbid on
    // the first, so there must be exactly one.
    int won = 0;
    for (const Value& letter : player.record["Mails"]["list"].items())
        won += letter["title"].view() == "拍卖成功" ? 1 : 0;
    EXPECT_EQ(won, 1);
}

TEST_F(Raids, ChatLinesOfMembersHaveNoPlaceholdersLeft)
{
    constexpr double step = 590; // seconds; guild members do not write about events that are older than ten minutes
    // 590 seconds is just under the limit of ten minutes, so events are still recent enough to be
    // mentioned, with as few steps as possible.
    for (double day = 0; day < 6 * 86400; day += step) {
        time.advance(step);
        own();
        realm.runDueEvents();
    }
    std::size_t lines = 0;
    for (const Value& push : pushes.items())
        if (push["cmd"].integer() == CLI_CHAT_PUBLIC) {
            ++lines;
            EXPECT_EQ(push["mess"].view().find('{'), std::string::npos) << push["mess"].text();
        }
    // Makes sure that enough lines were checked for the test to mean something.
    EXPECT_GE(lines, 50u);
}

} // namespace server

/*
 * Checks what is stored for a player and when it changes: currencies, stamina, heroes, outfits,
 * names, deletion, counted deeds and migration. Amounts are changed through the player's own
 * methods or by requests, then read back from the record and from the pushes. The handlers that
 * one test registers stay registered for the tests that run after it.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

using namespace server;

using PlayerRecord = ServerTest;

TEST_F(PlayerRecord, EachCurrencyIsSavedWhereScreensReadIt)
{
    const struct {
        std::int64_t id;
        Value place;
        const char* field;
        Command push;
    } cases[] = {
        {17, player.role(), "FenChen", CLI_CHANGE_FEN_CHEN},
        {47, player.buff()["ShiLian"], "TiaoZhanCount", CLI_CHANGE_TILI},
        {48, player.role(), "Gold", CLI_CHANGE_GOLD},
        {49, player.role(), "KeJin", CLI_CHANGE_KEJIN},
        {51, player.buff(), "LongBi", CLI_CHANGE_LONGBI},
        {52, player.buff(), "KaoGuSuiPian", CLI_CHANGE_SUIPIAN},
        {53, player.buff(), "JinHuaShi", CLI_CHANGE_JINHUASHI},
        {72, player.buff(), "ShengWuSuiPian", CLI_CHANGE_SUIPIAN},
        {91, player.buff()["DaZao"], "XinDe", CLI_CHANGE_XINDE},
        {95, player.role(), "RongYu", CLI_ADD_RONGYU},
        {98, player.buff()["ShuaBen"], "ShuaXinCount", CLI_CHANGE_FUBEN_SHUAXIN_COUNT},
    };
    // With 100 at the start, the amount goes to 130 and then 110. Paying 111 is one too many and
    // must fail without taking anything.
    for (const auto& [id, place, field, push] : cases) {
        const double before = place[field].number();
        player.give(id, 30);
        EXPECT_EQ(place[field].number(), before + 30) << field;
        EXPECT_TRUE(player.tryPay(id, 20)) << field;
        EXPECT_FALSE(player.tryPay(id, before + 11)) << field;
        realm.saveChanges();
        // The push carries the new total, not the change. Two currencies share one command, so
        // each push is read before the next currency changes.
        EXPECT_EQ(lastPush(push)["num"].number(-1), before + 10) << field;
    }
    // Currencies have fields of their own and must not also appear among the items.
    EXPECT_TRUE(player.role()["PropData"].empty());
}

TEST_F(PlayerRecord, StaminaRegeneratesFiveEachHalfHourUntilItIsFull)
{
    const Value runs = player.buff()["ShiLian"];
    const double full = runs["TiaoZhanCount"].number();
    // Twelve below the limit, nothing comes back one second before the half hour, and five points
    // come with it.
    player.tryPay(Stamina, 12);
    time.advance(30 * 60 - 1);
    EXPECT_EQ(player.amountOf(Stamina), full - 12);
    time.advance(1);
    EXPECT_EQ(player.amountOf(Stamina), full - 7);
    // Seven points are missing. Two more steps pass the limit by three, and the remaining hours
    // add nothing.
    time.advance(10 * 3600);
    // Five points of stamina are added at once, so the last five may exceed the limit. The client does the same.
    EXPECT_EQ(player.amountOf(Stamina), full + 3);
    player.tryPay(Stamina, 4);
    // After paying 4 of the 3 surplus points and one more, a new half hour starts. 29 minutes are
    // too few for a step, however long the stamina was full before.
    time.advance(29 * 60);
    EXPECT_EQ(player.amountOf(Stamina), full - 1); // the time during which the stamina was full does not count
}

TEST_F(PlayerRecord, NewRolesHaveTheirOwnValuesAndAnOutfit)
{
    EXPECT_FALSE(player.role().has("attriId")); // with this field, the role would have the fixed values of a hired hero
    // The first card adds the hero and the second is already a copy. The call below is the third,
    // so two copies together give the 40 shards.
    player.give(1316001, 2); // two cards of hero 31001
    const Value hero = player.addHero(31001);
    EXPECT_FALSE(hero.has("attriId"));
    EXPECT_EQ(hero["QualityLv"].integer(), 3) << "a new hero must have the quality of its card";
    EXPECT_EQ(hero["Star"].integer() + player.role()["Star"].integer(), 0);
    EXPECT_EQ(player.amountOf(1210401), 40) << "the second and the third copy of the hero gave shards";
    EXPECT_EQ(player.role()["HuanHua"]["Select"].integer(), 1);
    EXPECT_GT(player.role()["HuanHua"]["Rarity"]["1"].number(), realm.clock.now());
}

TEST_F(PlayerRecord, ANewOutfitIsPutOnAtOnce)
{
    constexpr int huntersDress = 1350011, third = 3;
    give(huntersDress, 1);
    EXPECT_EQ(player.role()["HuanHua"]["Select"].integer(), third);
    EXPECT_EQ(lastPush(CLI_HUANHUA_CHANGE)["pos"].integer(), third);
    EXPECT_GT(lastPush(CLI_HUANHUA_CHANGE)["time"].number(), player.clock.now() + 10 * 365 * 86400.0);
}

TEST_F(PlayerRecord, NamesThatOthersCannotReadAreRefused)
{
    // In order: line breaks, a space, an invisible space, a wide space, a mark that reverses the
    // text, piled-up accents, a byte that is not valid UTF-8, a slash, and a name of one
    // character.
    const char* unreadable[] = {
        "\n\n", "晨 光", "晨\u200B光", "晨\u3000光", "\u202E晨光", "晨光\u0301\u0301", "晨\xff光", "晨/光", "晨"};
    for (const char* name : unreadable)
        EXPECT_EQ(ask(CLI_CREATE_USER, {{"RoleName", name}, {"RoleType", 400}})["result"].integer(), 1) << name;
    EXPECT_EQ(ask(CLI_CREATE_USER, {{"RoleName", "晨光★Ab1é"}, {"RoleType", 400}})["result"].integer(), 0);
    EXPECT_EQ(ask(CLI_CREATE_USER, {{"RoleName", "晨光★Ab1é"}, {"RoleType", 400}})["result"].integer(), 2)
        << "the name is taken";
    // Account names are checked too: this one ends with an invisible character and would look like
    // a plain a.
    EXPECT_TRUE(realm.accounts.create("a\u200B", "secret").missing());
}

TEST_F(PlayerRecord, OnlyRolesOfBeginnersCanBeDeleted)
{
    const double endLevel = player.tables.rule("NewbieEndLevel");
    // The refused level must come first, since the role is gone after the other one.
    for (const double level : {endLevel, endLevel - 1}) {
        player.role().set("Lev", level);
        saveChanges();
        const Value reply = ask(CLI_REMOVE_USER, {{"playerId", player.record["UserID"]}});
        EXPECT_EQ(reply["result"].integer() == DONE, level < endLevel);
        EXPECT_EQ(player.account["roles"].empty(), level < endLevel);
    }
}

TEST_F(PlayerRecord, GoalsCountActionsButNotThoseOfRefusedRequests)
{
    // Adds up the deeds in the player's record under the number of each deed, so the test can see
    // which ones remain.
    onDeed([](Player& actor, Deed deed, double times, const Value&) {
        actor.buff().ensureRecord("counted").add(std::to_string(static_cast<int>(deed)), times);
    });
    onCommand(CLI_VIP_MEI_RI, [](Player& requester, const Value& request, const Value&) {
        requester.give(Experience, 1000);
        requester.addHero(31001);
        requester.reportDeed(Deed::Eat, 2);
        // The payment comes last on purpose of the check: when it fails, the experience, the hero
        // and the deeds before it must all be undone.
        requester.pay(Diamonds, request["price"].number());
    });
    ask(CLI_VIP_MEI_RI, {{"price", 30}});
    // A copy is needed, because the comparison at the end would otherwise compare the record with
    // itself.
    const Value counted = player.buff()["counted"].clone();
    for (const auto& [deed, times] : {std::pair{Deed::Eat, 2}, {Deed::GetHero, 1}, {Deed::Spend, 30}})
        EXPECT_EQ(counted[static_cast<int>(deed)].integer(), times);
    // Levels are counted as they are gained, starting from level 1, so a player of level 5 has 4.
    EXPECT_EQ(counted[static_cast<int>(Deed::ReachLevel)].integer(), player.level() - 1);
    ask(CLI_VIP_MEI_RI, {{"price", 1e9}});
    EXPECT_EQ(player.buff()["counted"], counted);
}

TEST(Commands, TwoFeaturesCannotHandleTheSameCommand)
{
    // The test above has already registered a handler for this command, so it must run earlier in
    // the same process.
    EXPECT_THROW(onCommand(CLI_VIP_MEI_RI, [](Player&, const Value&, const Value&) {}), std::logic_error);
}

TEST_F(PlayerRecord, ARoleOfAnOlderVersionIsMigratedOnce)
{
    const Value id = player.record["UserID"];
    EXPECT_EQ(player.record["version"].integer(), newestRoleVersion());
    // A role without a version counts as older than every migration, so the next login must give
    // it an outfit again.
    player.record.remove("version");
    player.role().set("HuanHua", Value::record());
    saveChanges();
    EXPECT_EQ(ask(CLI_SELECT_USER, {{"playerId", id}})["data"]["RoleData"]["HuanHua"]["Select"].integer(), 1);
    // The migrated role now has its version. The field must survive another login, which shows
    // that the role is not migrated again.
    player.role().set("attriId", 7);
    saveChanges();
    ask(CLI_SELECT_USER, {{"playerId", id}});
    EXPECT_EQ(player.role()["attriId"].integer(), 7);
}

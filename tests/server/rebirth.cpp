#include "rules/commands.h"
#include "tests/server/servertest.h"

#include <set>

namespace server {

using Rebirth = ServerTest;

TEST_F(Rebirth, ReturnsEverythingThatTheHeroHasUsed)
{
    player.addExp(player.tables("roleLevel", 30)["exp"].number());
    const Value hero = player.addHero(31001), uid = hero["uid"], fresh = hero.clone();
    player.give(1311003, 4);
    player.give(1311001, 3);
    player.give(101, 100);
    for (const int extract : {54, 55, 56, 57})
        player.give(extract, 10);
    player.give(Gold, 1'000'000);
    player.give(Essence, 1000);
    const Value skill = player.tables("rolelist", 31001)["skill1"];
    const auto uidOf = [&](std::int64_t id) {
        for (const Value& entry : player.role()["PropData"].items())
            if (entry["id"].id() == id)
                return entry["uid"];
        return Value();
    };
    const auto isDone = [](const Value& reply) { return reply["result"].integer(-1) == DONE; };
    const double gold = player.amountOf(Gold), stones = player.amountOf(101), essence = player.amountOf(Essence);
    ASSERT_TRUE(isDone(ask(CLI_USE_ITEM, {{"uid", uidOf(1311003)}, {"count", 4}, {"mercenaryUID", uid}})));
    ASSERT_TRUE(isDone(ask(CLI_USE_ITEM, {{"uid", uidOf(1311001)}, {"count", 3}, {"mercenaryUID", uid}})));
    ASSERT_TRUE(isDone(ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", uid}})));
    ASSERT_TRUE(isDone(ask(CLI_MERCENARY_UPLEVEL_SKILL, {{"mercenaryUID", uid}, {"skillId", skill}})));
    ASSERT_LT(player.amountOf(Gold), gold);

    const Value props = ask(CLI_MERCENARY_CHONGSHENG_COMPUTER, {{"uid", uid}})["Props"].clone();
    EXPECT_EQ(player.amountOf(1311003), 0); // the items are only listed, not given
    const Value reply = ask(CLI_MERCENARY_CHONGSHENG_ENTER, {{"uid", uid}});
    EXPECT_EQ(reply["Data"]["Lev"].integer(), 1);
    EXPECT_EQ(reply["Data"]["QualityLv"], fresh["QualityLv"]);
    EXPECT_TRUE(reply["Data"]["StudiedSkill"].empty());
    EXPECT_EQ(player.amountOf(1311003), 4);
    EXPECT_EQ(player.amountOf(1311001), 3);
    EXPECT_EQ(player.amountOf(Gold), gold);
    EXPECT_EQ(player.amountOf(101), stones);
    for (const int extract : {54, 55, 56, 57})
        EXPECT_EQ(player.amountOf(extract), 10);
    EXPECT_EQ(player.amountOf(Essence), essence);
    std::set<std::int64_t> listed;
    for (const Value& item : props.items())
        listed.insert(item["id"].id());
    for (const std::int64_t spent :
        {std::int64_t{1311003}, std::int64_t{101}, std::int64_t{Gold}, std::int64_t{Essence}})
        EXPECT_TRUE(listed.contains(spent)) << spent;
    EXPECT_TRUE(ask(CLI_MERCENARY_CHONGSHENG_COMPUTER, {{"uid", uid}})["Props"].empty());
    // The main role can't be reborn.
    EXPECT_EQ(ask(CLI_MERCENARY_CHONGSHENG_ENTER, {{"uid", ""}})["result"].integer(), REFUSED);
}

// A rebirth gives back the items that were used to improve a hero. Older versions did not record these items. For a
// hero from such a version, the player gets the price of every star, and for each quality stage the lowest price that
// it ever had.
TEST_F(Rebirth, ReturnsNoMoreThanOlderVersionsHadTaken)
{
    constexpr int advanceStones = 101, lastVersionWithout = 8;
    const Value uid = player.addHero(31004)["uid"];
    saveChanges();
    // The player's level is too low.
    EXPECT_EQ(ask(CLI_MERCENARY_CHONGSHENG_COMPUTER, {{"uid", uid}})["result"].integer(), REFUSED);
    raiseToLevel(40);
    const Value hero = player.hero(uid);
    hero.set("QualityLv", 3);
    hero.set("Stage", 2);
    hero.set("Star", 1);
    hero.set("StarStage", 1);
    player.record.set("version", lastVersionWithout);
    saveChanges();
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    const Value props = ask(CLI_MERCENARY_CHONGSHENG_COMPUTER, {{"uid", uid}})["Props"];
    double stones = 0;
    std::size_t equipmentCount = 0;
    for (const Value& item : props.items()) {
        stones += item["id"].id() == EvolveStones ? item["count"].number() : 0;
        const auto type = player.tables("object", item["id"])["type"].integer();
        const bool isEquipment = type == player.tables("object", 111001)["type"].integer();
        equipmentCount += isEquipment ? item["count"].integer() : 0;
    }
    const Value row = player.tables("newstargrow", player.tables("roleattribute", 31004)["newStarGrowId"]);
    double expectedStones = player.tables("newstargrowset", row["star1IdSet"])["resourceNum_0"].number();
    for (int step = 0; step < 10; ++step)
        expectedStones += player.tables("newstargrowset", row["star0IdSet"])[base::format("resourceNum_%d", step)].number();
    EXPECT_EQ(stones, expectedStones);
    EXPECT_EQ(equipmentCount, 11u * 8u);
    for (const Value& item : props.items())
        // The hero has advanced by three quality stages, which cost 10, 20 and 30 stones in older versions.
        EXPECT_TRUE(item["id"].id() != advanceStones || item["count"].number() == 10 + 20 + 30)
            << item["count"].number();
}

TEST_F(Rebirth, ReturnsEverythingThatTheGlyphsHaveUsed)
{
    constexpr int plainInk = 1416136;
    raiseToLevel(40);
    const Value uid = player.addHero(31004)["uid"];
    player.addHeroExp(uid.view(), player.tables("roleLevel", 20)["exp2"].number());
    give(Gold, 1'000'000);
    give(1417003, 10);
    give(plainInk, 2);
    const double gold = player.amountOf(Gold);
    ASSERT_EQ(ask(CLI_DIAOWEN_JINJIE, {{"uid", uid}, {"pos", 2}})["result"].integer(-1), DONE);
    ASSERT_EQ(ask(CLI_DIAO_WEN_UP, {{"uid", uid}, {"up", Value::list({0, 5, 0, 0, 0, 0})}})["result"].integer(-1), DONE);
    ASSERT_EQ(ask(CLI_JING_DIAO_UP, {{"uid", uid}, {"id", plainInk}, {"num", 2}, {"pos", 2}})["result"].integer(-1), DONE);
    ASSERT_LT(player.amountOf(Gold), gold);
    const Value reply = ask(CLI_MERCENARY_CHONGSHENG_ENTER, {{"uid", uid}});
    EXPECT_EQ(player.amountOf(Gold), gold);
    EXPECT_EQ(player.amountOf(1417003), 10);
    EXPECT_EQ(player.amountOf(plainInk), 2);
    for (const Value& glyph : reply["Data"]["glyphsGroup"].items())
        for (const char* field : {"Stage", "Attributelevel", "Carvedlevel", "CarvedExp", "Lev"})
            EXPECT_EQ(glyph[field].integer(), 0) << field;
}

// For heroes that were improved in older versions, the server does not know what the player has paid, and uses the
// prices for the hero's current colour. If golden heroes had higher prices than silver ones, the player could get back
// too much for a hero that was improved while it was still silver.
TEST_F(Rebirth, PricesAreTheSameForSilverAndGoldenHeroes)
{
    for (const Value& row : player.tables("tupo").items()) {
        const Value growth = player.tables("roleattribute", player.tables("rolelist", row["heroid"])["attribute"]);
        const Value silver = player.row("newstagegrow", growth["newStageGrowId2"]);
        const Value gold = player.row("newstagegrow", growth["newStageGrowId3"]);
        for (const auto& [column, price] : silver.fields()) {
            const bool isPrice = column.text().starts_with("resource") || column.text().starts_with("propSet");
            EXPECT_TRUE(!isPrice || price == gold[column]) << row["heroid"].toText() << " " << column.text();
        }
    }
}

TEST_F(Rebirth, TakesEnchantedGearApartForGold)
{
    const auto takeApart = [&](int item) { return ask(CLI_FUMO_CHONGSHENG, {{"itemid", item}}); };
    EXPECT_EQ(takeApart(15100103)["result"].integer(), REFUSED); // the player does not have this necklace
    player.give(15100103, 1);
    const double price = player.tables("commondata", "RebirthGold")["value"][0].number();
    player.give(Gold, 2 * price - player.amountOf(Gold));
    ASSERT_EQ(takeApart(15100103)["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(15100103), 0);
    // The player gets back the necklace, now at level 1, and the two others and the relics that were used to raise it.
    EXPECT_EQ(player.amountOf(15100101), 1 + 2);
    double relics = 0;
    for (const int level : {15100101, 15100102})
        relics += player.tables("EnchantMaterial", level)["EnchantMaterial2"][1].number();
    EXPECT_EQ(player.amountOf(Relics), relics);
    EXPECT_EQ(player.amountOf(Gold), price);
    EXPECT_EQ(takeApart(15100101)["props"][0]["count"].number(), recipeOf(15100101)["material_num1"].number())
        << "a necklace of level 1 is turned into the fragments from which it can be made";
    EXPECT_EQ(takeApart(15100101)["result"].integer(), REFUSED); // no gold is left
    EXPECT_EQ(takeApart(101)["result"].integer(), REFUSED);
}

} // namespace server

#include "tests/src/seentext.h"
#include "tests/src/world.h"

#include "engine/controls.h"
#include "progress/guild.h"
#include "scene/union/createunion.h"
#include "scene/union/dice.h"
#include "scene/union/meminfo.h"
#include "server/features/guild.h"

struct GuildHall : World {
    GuildHall()
    {
        signIn();
        change([this](server::Player& player) {
            player.addExp(player.tables("roleLevel", 40)["exp"].number());
            player.give(49, 5000);
            player.give(48, 100000);
            guild = server::foundGuild(player, "夜航").id();
            for (const auto id : player.realm.people.all())
                if (player.realm.people.levelOf(id) >= 17 && server::guildIdOf(player.realm, id) == 0 && mates.size() < 3) {
                    findGuild(player.realm, guild).join(id);
                    mates.push_back(id);
                }
        });
        guild::own().set("id", guild);
        guild::own().set("TiaoZhanCount", 6);
        screens::push("unionScene");
        until([] { return says("(4/20)"); });
        steps(20);
    }
    server::Guild onServer() { return server::findGuild(game->realm, guild); }
    bool tap(std::string_view name)
    {
        Node* const node = shown(name);
        if (!node)
            return false;
        director().pointer(Director::Pointer::Down, node->centreOnScreen());
        step();
        director().pointer(Director::Pointer::Up, node->centreOnScreen());
        steps(15);
        return until([] { return gNet.waiting() == 0; });
    }
    std::int64_t guild = 0;
    std::vector<std::int64_t> mates;
};

TEST_F(GuildHall, ThrowsDiceThatAgreeWithTheServer)
{
    ASSERT_TRUE(tap("diceButton"));
    ASSERT_TRUE(shown("item1"));
    ASSERT_TRUE(tap("click"));
    ASSERT_TRUE(until([] { return shown("ok") != nullptr; }, 10)) << "the cups were lifted, the result is there";
    const Value results = onServer().member(player().record["UserID"].id())["RollResult"];
    ASSERT_EQ(results.size(), 1u);
    EXPECT_TRUE(shown("bg" + results[0].shown()));
    EXPECT_TRUE(tap("ok"));
    EXPECT_FALSE(shown("item1"));
}

TEST_F(GuildHall, TakesAGiftAndGivesOneEachDay)
{
    dynamic_cast<unionScene&>(*director().top()).changePage(unionScene::WELFARE);
    steps(20);
    const double gold = gPLAYER.getGold();
    ASSERT_TRUE(tap("donate"));
    EXPECT_EQ(gPLAYER.getGold(), gold - guild::rule("golddonationcost"));
    EXPECT_TRUE(shown("yi"));
    EXPECT_TRUE(shown("cd1"));
    ASSERT_TRUE(tap("get"));
    EXPECT_TRUE(shown("ButtonSure"));
    EXPECT_EQ(onServer().member(player().record["UserID"].id())["DKP"].number(), 50 + 20);
    clock.advance(86400);
    steps(60);
    EXPECT_FALSE(shown("yi")) << "another day";
}

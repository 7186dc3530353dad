/*
 * Tests the guild's screens on the client together with the guild's rules on the server, which
 * runs in the same process. GuildHall founds a guild, adds three members and opens unionScene;
 * GuildWarBattle and GuildWarDay build on this and bring the player into the war. A typical test
 * changes the realm through changeRole, taps controls by name, waits until no request is queued,
 * and then compares the server's record with what the screen shows or the client has stored.
 * Client and server hold separate records, so a change made directly on one side has to be pushed,
 * reloaded or repeated on the other. A few tests skip the screens and check rule functions such as
 * raidState with tables of cases.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/richtext.h"
#include "engine/controls.h"
#include "engine/scroll.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "scene/base/promptbox.h"
#include "scene/union/createunion.h"
#include "scene/union/dice.h"
#include "scene/union/meminfo.h"
#include "scene/union/raidmap.h"
#include "scene/union/uniondkp.h"
#include "scene/union/unionwelfare.h"
#include "scene/unionwar/titlebar.h"
#include "server/features/auctions.h"
#include "server/features/guild.h"
#include "server/features/guildlife.h"
#include "server/features/mail.h"
#include "server/features/warweek.h"

struct GuildHall : GameTest {
    GuildHall()
    {
        signIn();
        changeRole([this](server::Player& player) {
            player.addExp(player.tables("roleLevel", 40)["exp"].number());
            player.give(49, 5000);
            player.give(48, 100000);
            guild = server::createGuild(player, "夜航").id();
            // Takes the first three characters of level 17 or more who have no guild. With the
            // player, the guild then has 4 members, which is the "(4/20)" that the constructor
            // waits for.
            for (const auto id : player.realm.population.all())
                if (player.realm.population.levelOf(id) >= 17 && server::guildIdOf(player.realm, id) == 0
                    && memberIds.size() < 3) {
                    findGuild(player.realm, guild).addMember(id);
                    memberIds.push_back(id);
                }
        });
        // The guild was created directly on the server and not by a request of the client, so the
        // client must be told its id before the guild's screen opens.
        guild::own().set("id", guild);
        screens::push("unionScene");
        until([] { return isTextShown("(4/20)"); });
        steps(20);
    }
    // Looks the guild up anew for each call. Tests change the record through one call and read the
    // change through another, so they need not keep a Guild object.
    server::Guild serverGuild() { return server::findGuild(gameServer->realm, guild); }
    // Returns false if no visible node has this name, or if requests are still queued when the
    // wait ends. After true, the server's answers have been handled and both sides can be
    // compared.
    bool tap(std::string_view name)
    {
        Node* const node = visibleNode(name);
        if (!node)
            return false;
        // Needs the qualified name, because the tap declared here hides the one of GameTest.
        GameTest::tap(*node);
        return until([] { return gNet.queuedRequests() == 0; });
    }
    // Changes something on the server while the client is not connected. The client connects again in the next steps.
    void whileDisconnected(const std::function<void(server::Player&)>& change)
    {
        const std::int64_t id = gROLEDATA["UserID"].id();
        gNet.Disconnect();
        exchangePackets();
        change(*gameServer->realm.find(id));
        gameServer->realm.saveChanges();
    }
    void expelPlayer()
    {
        changeRole([this](server::Player& role) {
            const Value id = role.record["UserID"];
            // The message goes out before the removal. Afterwards, the player would no longer be
            // among the members who receive it.
            serverGuild().pushToMembers(CLI_GONGHUI_CHANGE, Value::record({{"state", 6}, {"id", id}}));
            serverGuild().removeMember(id.id());
        });
    }
    std::int64_t guild = 0;
    // The other members without the player, in the order in which they joined; tests use the first
    // one as opponent or rival bidder.
    std::vector<std::int64_t> memberIds;
};

TEST_F(GuildHall, ShowsTheRulesOfTheGuildWar)
{
    auto& hall = dynamic_cast<unionScene&>(*director().top());
    auto& war = hall.add(make<unionbattle>(&hall));
    war.open<union_war_rules>(war);
    steps(30);
    for (const char* rule : {"八个公会分三轮对决", "名额只有八个"})
        EXPECT_TRUE(firstVisible(&hall, [rule](const Node& node) {
            const auto text = dynamic_cast<const richText*>(&node);
            return text && text->text().find(rule) != std::string::npos;
        })) << rule;
}

TEST_F(GuildHall, ConfirmingANewStageOfTheWarShowsTheAnnouncedStage)
{
    auto& hall = dynamic_cast<unionScene&>(*director().top());
    const auto addWar = [&hall]() -> unionbattle& { return hall.add(make<unionbattle>(&hall)); };
    const auto box = [&hall] {
        return firstVisible(&hall, [](const Node& node) { return dynamic_cast<const PromptBox*>(&node) != nullptr; });
    };
    const auto stage = [](int number) { return Value::record({{"result", 0}, {"stage", number}}); };
    // This second page serves only to fetch the server's real answer, which is then passed to the
    // page under test by hand.
    unionbattle& other = addWar();
    other.getUnionBattleinfo();
    ASSERT_TRUE(until([&] { return other.unionBattleData().isRecord(); }));
    const Value current = other.unionBattleData();

    unionbattle& war = addWar();
    // Stage 5 is what the page knows first. The server's real stage then differs from it and opens
    // the box, and stage 7 arrives behind the open box. Confirming asks the server again, which
    // still names its real stage; if the page had noted 7 as confirmed, this answer would look new
    // and open another box.
    war.recBackData(stage(5));
    war.recBackData(current);
    war.recBackData(stage(7)); // the war continues while the box is open
    ASSERT_TRUE(box());
    dynamic_cast<PromptBox&>(*box()).pressSure();
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    steps(5);
    EXPECT_FALSE(box()) << "the server's stage is the one that the player has confirmed";
}

TEST_F(GuildHall, TheResultOfTheWarShowsTheRankOfThePlayersGuild)
{
    auto& hall = dynamic_cast<unionScene&>(*director().top());
    unionbattle& war = hall.add(make<unionbattle>(&hall));
    war.setVisible(true);
    const Value ranking = Value::list();
    // The player's guild is the second of three, at index 1, so the page must show rank 2. All
    // three have the same name, so only the id can tell which one is the player's.
    for (const std::int64_t id : {guild + 1, guild, guild + 2})
        ranking.push(Value::record({{"id", id}, {"name", "公会"}}));
    war.recBackData(Value::record({{"result", 0}, {"stage", server::warweek::Settled}, {"data", ranking}}));
    EXPECT_TRUE(isTextShown("第2名"));
}

TEST_F(GuildHall, TheLineUpForTheWarShowsTheOldGodThatThePlayerChooses)
{
    const Value god = Value::record({{"star", 0}, {"stage", 0}, {"jewel", Value::list({1, 1, 1, 1, 1, 1})}});
    // The server's role and the client's copy both get the gods 1 and 3, with 1 active. Each god
    // is cloned so that the two entries do not share one record.
    for (const Value& role : {player().role(), gROLEDATA["RoleData"]}) {
        role.set("GuShen", Value::record({{"1", god.clone()}, {"3", god.clone()}}));
        role.set("activedGuShen", 1);
    }
    auto& hall = dynamic_cast<unionScene&>(*director().top());
    unionbattle& war = hall.add(make<unionbattle>(&hall));
    war.setVisible(true);
    const Value member = Value::record({{"id", gROLEDATA["UserID"]}});
    war.recBackData(Value::record({{"result", 0}, {"stage", 3}, {"data", Value::list({member})}}));
    // Calls the handlers of taps directly, because the server's record of the war soon opens a box in front of the page.
    const auto press = [](const Node& parent, std::string_view name) { child<Widget>(parent, name).tap(); };
    // A line-up for stages with a known value. The page of the war uses the same kind of editor,
    // and the last check shows that saving there leaves this value alone.
    sPVEEmbattle = Value::list({"11"});
    press(*find("Button_embattle")->parent(), "Button_embattle");
    press(*find("god_icon"), "Panel_main");
    press(*find("head_skill_3"), "Panel_main");
    press(*find("Button_ok")->parent(), "Button_ok");
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    // The choice must arrive on both sides: the server has to store god 3, and the client must not
    // go on with god 1.
    EXPECT_EQ(player().role()["activedGuShen"].id(), 3);
    EXPECT_EQ(gROLEDATA["RoleData"]["activedGuShen"].id(), 3);
    EXPECT_EQ(sPVEEmbattle, Value::list({"11"})) << "the line-up for stages must stay as it is";
}

// The member stands at the front of a line in a battle of the guild war, and looks at the battlefield.
struct GuildWarBattle : GuildHall {
    GuildWarBattle()
    {
        gLocal.setCommParam(true, {"SystemPushMessageConfig", "config_auto_battle"});
        // Builds one side of the battle: a formation of one line with one member, and that
        // member's data under the id as text. The id in the formation and the key in the data must
        // agree.
        const auto side = [](const Value& id) {
            const Value member = Value::record({{"state", 1}, {"roletype", 400}, {"lev", 30}});
            return Value::record({{"zhenxing", Value::list({Value::list({id})})},
                {"data", Value::record({{id.toText(), member}})}});
        };
        const Value duel = Value::record(
            {{"state", 2}, {"hpInfo", Value::list({Value::list({100}), Value::list({100})})}});
        const Value data = Value::record({{"left", side(gROLEDATA["UserID"])}, {"right", side(7)}, {"enemyId", 7},
            {"fight", Value::list({duel})}});
        // Fills the server's answer with a war in progress. `round` is read through `this` at each
        // answer, so a test can change it later; `data` is captured by value because it is a local
        // variable of the constructor.
        server::onCommand(CLI_UNION_BATTLE_STAGE, [this, data](server::Player&, const Value&, const Value& reply) {
            for (const auto& [field, value] : {Value::Entry{"stage", 6}, {"round", round}, {"stageEndTime", 600}})
                reply.set(field.view(), value);
            reply.set("data", data);
        });
        dynamic_cast<unionScene&>(*director().top()).changePage(unionScene::BATTLE);
        until([] { return visibleNode("Button_field"); });
        tap("Button_field");
    }
    int round = 1;
};

TEST_F(GuildWarBattle, ADuelThatThePlayerHasOpenedIsNotOpenedASecondTime)
{
    server::onCommand(CLI_UNION_BATTLE_FIGHT_DATA, [](server::Player&, const Value&, const Value&) { return 5; });
    GameTest::tap(child(*visibleNode("field"), "Panel_1"));
    EXPECT_EQ(requestCount(CLI_UNION_BATTLE_FIGHT_DATA), 1);
    sceneFun.pushScene(make<baseScene>()); // simulates the replay
    steps(60);
    // Coming back shows the page again with the same duel of the same round. The 90 steps give the
    // page time to load its data anew, and the count must still be 1.
    sceneFun.popScene();
    steps(90);
    EXPECT_EQ(requestCount(CLI_UNION_BATTLE_FIGHT_DATA), 1);
}

TEST_F(GuildWarBattle, TheBattlefieldOfAnEarlierRoundCloses)
{
    ASSERT_TRUE(visibleNode("field"));
    round = 2; // the player has not looked at the game in the meantime
    // The answers now carry round 2, while the open battlefield belongs to round 1. The wait must
    // be long enough for the page to ask the server again by itself.
    steps(300);
    EXPECT_FALSE(visibleNode("field")) << "it would show the banner of the last opponent";
}

TEST_F(GuildHall, DiceShowTheResultOfTheServer)
{
    ASSERT_TRUE(tap("diceButton"));
    ASSERT_TRUE(visibleNode("item1"));
    ASSERT_TRUE(tap("click"));
    ASSERT_TRUE(until([] { return visibleNode("ok") != nullptr; }, 10))
        << "the cups must be lifted and the result shown";
    // The server decides the throw, so the expected picture is taken from its record: a RollResult
    // of 4, for example, must be shown as "bg4".
    const Value results = serverGuild().member(player().record["UserID"].id())["RollResult"];
    ASSERT_EQ(results.size(), 1u);
    EXPECT_TRUE(visibleNode("bg" + results[0].toText()));
    EXPECT_TRUE(tap("ok"));
    EXPECT_FALSE(visibleNode("item1"));
}

TEST_F(GuildHall, TheRewardForDiceGamesIncludesGamesSinceThePageWasOpened)
{
    const auto challenge = [this](server::Player& player) {
        server::recordDiceGame(serverGuild(), memberIds[0], player.record["UserID"].id(), -1);
    };
    // Only the first game is followed by a reload, so it is the only one the page knows of.
    changeRole([&](server::Player& player) {
        challenge(player);
        serverGuild().reloadForMembers(0);
    });
    steps(30);
    // The second game is recorded without a reload. The reward of 400 covers both games, so the
    // box must show the amount the server has paid and not one worked out from the older data.
    changeRole(challenge);
    const double gold = gPLAYER.getGold();
    ASSERT_TRUE(tap("bottom"));
    ASSERT_TRUE(tap("get"));
    ASSERT_EQ(gPLAYER.getGold(), gold + 400);
    EXPECT_TRUE(firstVisible(director().top(), [](const Node& node) { return labelText(node) == "400"; }));
}

TEST_F(GuildHall, TheNoticeShowsTheCursorAndIsSavedWithoutIt)
{
    ASSERT_TRUE(tap("change"));
    // Selects the old notice, so that the typed text replaces it instead of being added to it.
    director().sendKey(Key::SelectAll, true);
    steps(2);
    EXPECT_TRUE(visibleNode("selection"));
    director().sendText("今晚开战");
    director().sendKey(Key::Left, true);
    steps(2);
    EXPECT_FALSE(visibleNode("selection"));
    // One step to the left from the end puts the cursor before the last character. The "|" is only
    // drawn, and must not be part of the text that Enter saves.
    EXPECT_TRUE(isTextShown("今晚开|战"));
    director().sendKey(Key::Enter, true);
    EXPECT_TRUE(until([this] { return serverGuild().record["GongGao"].view() == "今晚开战"; }));
}

TEST_F(GuildHall, AllowsOneDonationAndOneGiftEachDay)
{
    dynamic_cast<unionScene&>(*director().top()).changePage(unionScene::WELFARE);
    steps(20);
    const double gold = gPLAYER.getGold();
    ASSERT_TRUE(tap("donate"));
    EXPECT_EQ(gPLAYER.getGold(), gold - guild::rule("golddonationcost"));
    EXPECT_TRUE(visibleNode("yi"));
    EXPECT_TRUE(visibleNode("cd1"));
    const auto isReminded = [] {
        const auto& list = dynamic_cast<const ListView&>(*visibleNode("leftlist"));
        // The pages are numbered from one more than the items of the list, so the entry of a page
        // is found at its number minus 1.
        return child(*list.item(unionScene::WELFARE - 1), "red").visible();
    };
    // The donation alone does not clear the reminder, because the gift is still waiting. Only
    // after both are done does it go out.
    EXPECT_TRUE(isReminded());
    ASSERT_TRUE(tap("get"));
    EXPECT_FALSE(isReminded());
    EXPECT_TRUE(visibleNode("ButtonSure"));
    EXPECT_EQ(serverGuild().member(player().record["UserID"].id())["DKP"].number(), 50 + 20);
    // Moves the clock on by 86400 seconds, which is one whole day, so the daily limits must be
    // lifted without the page being opened again.
    clock.advance(86400);
    steps(60);
    EXPECT_FALSE(visibleNode("yi")) << "a new day has begun";
}

TEST_F(GuildHall, ABidCostsPointsAndAHigherBidReturnsThem)
{
    const auto own = player().record["UserID"].id();
    changeRole([&](server::Player&) {
        serverGuild().addDkp(own, 1000);
        server::putUpForAuction(serverGuild(), Value::list({Value::list({15230101, 1})}),
            gameServer->realm.clock.now());
    });
    dynamic_cast<unionScene&>(*director().top()).changePage(unionScene::DKP);
    ASSERT_TRUE(until([] { return visibleNode("n_1") != nullptr; }));
    ASSERT_TRUE(tap("n_1"));
    ASSERT_TRUE(tap("Button_add"));
    ASSERT_TRUE(tap("Button_jingpai"));
    // The dialogue offers one step more than the first bid, and each tap on Button_add adds another step.
    const Value prices = cfg("dkpprice", cfg("object", 15230101)["quality"]);
    // With a qipai of 100 and a jiajia of 10, the dialogue would open at 110 and one tap would
    // make it 120, leaving 880 of the 1000 points.
    const double bid = prices["qipai"].number() + 2 * prices["jiajia"].number();
    EXPECT_EQ(serverGuild().record["lots"][0]["LastDKP"].number(), bid);
    EXPECT_TRUE(until([&] { return isTextShown(Value(1000 - bid).toText()); }))
        << "the points that are left must be shown";
    changeRole([&](server::Player& role) {
        Random dice;
        // The rival needs enough points to go above the player's bid. simulateBid depends on the
        // dice and may do nothing in a single call, so it is repeated until the lot no longer
        // belongs to the player.
        serverGuild().addDkp(memberIds[0], 5000);
        while (serverGuild().record["lots"][0]["PlayerId"].id() == own)
            server::simulateBid(serverGuild(), memberIds[0], role.clock.now(), dice);
    });
    // Nobody taps here. The page has to fetch the new state itself, and the full 1000 shows that
    // the points of the beaten bid were returned.
    EXPECT_TRUE(until([] { return isTextShown("1000"); }, 12)) << "the page must update itself";
    const Value bidder = serverGuild().record["lots"][0]["PlayerName"];
    EXPECT_TRUE(until([&] { return isTextShown(bidder.view()); }, 12)) << "the highest bidder must be shown";
    EXPECT_EQ(labelText(*visibleNode("Text_1")), serverGuild().record["lots"][0]["LastDKP"].toText())
        << "the highest bid must be shown as the price";
}

// The second tap of a double tap on an item in the lower row reached the button that bids.
TEST_F(GuildHall, ADoubleTapOnAnItemOfTheAuctionDoesNotBid)
{
    changeRole([this](server::Player& player) {
        const Value items = Value::list();
        // Eight lots are needed so that the lower row, and with it n_7, is filled.
        while (items.size() < 8)
            items.push(Value::list({15230101, 1}));
        serverGuild().addDkp(player.record["UserID"].id(), 1000);
        server::putUpForAuction(serverGuild(), items, player.clock.now());
    });
    dynamic_cast<unionScene&>(*director().top()).changePage(unionScene::DKP);
    ASSERT_TRUE(until([] { return visibleNode("n_7") != nullptr; }));
    steps(20);
    for (int taps = 0; taps < 2; ++taps) {
        tapOn("n_7");
        // Five steps are enough for the box to open under the finger, but short enough for both
        // taps to count as one double tap. The tap of GuildHall would wait for the server in
        // between.
        steps(5);
    }
    EXPECT_TRUE(visibleNode("Button_jingpai")) << "the box for a bid must be open";
    EXPECT_EQ(requestCount(CLI_GONGHUI_DKP_JINGPAI), 0);
}

TEST_F(GuildHall, TheAuctionsSecondPageOffersTheOtherItems)
{
    constexpr int lastItem = 15230201;
    changeRole([this](server::Player& player) {
        const Value items = Value::list();
        while (items.size() < 8)
            items.push(Value::list({15230101, 1}));
        // A page holds eight lots, so this ninth one is the first on the second page and differs
        // from the rest to be recognised by its name.
        items.push(Value::list({lastItem, 1}));
        server::putUpForAuction(serverGuild(), items, player.clock.now());
    });
    dynamic_cast<unionScene&>(*director().top()).changePage(unionScene::DKP);
    ASSERT_TRUE(until([] { return visibleNode("n_8") != nullptr; }));
    ASSERT_TRUE(tap("right"));
    steps(20);
    // Both pages have a node n_1, and the one scrolled away may still count as visible. Only the
    // position within the visible band tells which one the player sees.
    const Node* const first = firstVisible(director().top(), [](const Node& node) {
        return node.name() == "n_1" && screen::visibleBand().contains(node.centreInScreenSpace());
    });
    ASSERT_TRUE(first);
    GameTest::tap(*first);
    EXPECT_EQ(child<Label>(*visibleNode("Button_jingpai")->parent(), "Text_1_1").text(),
        cfg("object", lastItem)["name"].text());
}

TEST_F(GuildHall, ExpelledMembersLeaveTheGuildsScreen)
{
    expelPlayer();
    EXPECT_TRUE(until([] { return director().top()->name() != "unionScene"; }, 5));
    EXPECT_EQ(guild::own()["id"].id(), 0);
    steps(30);
    EXPECT_TRUE(isTextShown("您已经被移出公会!")) << "the player must have time to read why the screen has closed";
}

TEST_F(GuildHall, MembersWhoAreExpelledOnAnotherScreenLearnItWhenTheyReturn)
{
    sceneFun.pushScene(make<baseScene>());
    steps(20);
    expelPlayer();
    sceneFun.popScene();
    // The screen learns only now, from the guild's data being loaded again, that the player is no
    // longer a member. Three more steps let it handle this without giving it time to close.
    ASSERT_TRUE(until([this] { return hasReceived(CLI_GONGHUI_LOAD); }));
    steps(3);
    sceneFun.popScene(); // the player closes the guild's screen before it closes by itself
    steps(30);
    EXPECT_TRUE(isTextShown("您已经被移出公会!"));
}

TEST_F(GuildHall, TheLastMemberIsWarnedThatLeavingDissolvesTheGuild)
{
    // Opens the question about leaving, notes whether it speaks of dissolving, and cancels. The
    // player thus stays in the guild and the same check can be made again.
    const auto isWarned = [this] {
        EXPECT_TRUE(tap("quit"));
        const bool isShown = isTextShown("解散");
        EXPECT_TRUE(tap("cancel"));
        return isShown;
    };
    EXPECT_FALSE(isWarned());
    changeRole([this](server::Player&) {
        for (const auto id : memberIds)
            serverGuild().removeMember(id);
        // The members were removed behind the client's back. The reload brings the count from 4 to
        // 1, and the test waits for "(1/20)" so that the question is asked with the new data.
        serverGuild().reloadForMembers(0);
    });
    ASSERT_TRUE(until([] { return isTextShown("(1/20)"); }));
    EXPECT_TRUE(isWarned());
}

TEST_F(GuildHall, ShowsTheStateOfTheRaidsBosses)
{
    const Value map = cfg("guilddungeonsmap", 11001);
    const double now = 1000, full = raidBossHealth(1100102);
    // For a boss with no health left, `time` is the moment of its return. With now at 1000, a time
    // of 2000 means it is still defeated, while a time of exactly 1000 means it is back.
    const auto boss = [](double health, double time) { return Value::record({{"Hp", health}, {"Time", time}}); };
    // The expected values describe the second boss: `blocked` holds while the first one is alive,
    // and `wasFought` depends on the second one's own entry. The percentage is rounded up, so 37.2
    // becomes 38, and a boss that is defeated or has returned counts as 100.
    const struct {
        const char* description;
        Value first, second;
        bool wasFought, alive, blocked;
        double percent;
    } cases[] = {{"nobody has fought yet", {}, {}, false, true, true, 100},
        {"the first boss is defeated", boss(0, 2000), {}, false, true, false, 100},
        {"the second boss is hurt", boss(0, 2000), boss(full * 0.372, 1), true, true, false, 38},
        {"both bosses are defeated", boss(0, 2000), boss(0, 3000), true, false, false, 100},
        {"the first boss has returned", boss(5, 1), boss(full * 0.372, 1), true, true, true, 38},
        {"the second boss has just returned", boss(0, 2000), boss(0, 1000), true, true, false, 100}};
    for (const auto& testCase : cases) {
        const Value bosses = Value::record({{"1100101", testCase.first}, {"1100102", testCase.second}});
        const RaidState state = raidState(map, 2, bosses, now);
        EXPECT_EQ(std::tuple(state.wasFought, state.alive, state.blocked, state.percent),
            std::tuple(testCase.wasFought, testCase.alive, testCase.blocked, testCase.percent))
            << testCase.description;
    }
    EXPECT_FALSE(raidState(map, 1, {}, now).blocked) << "the first boss is open also before anything was loaded";
    // The third boss, just before the asked one, is defeated, but the second has returned. Looking
    // only at the direct predecessor would wrongly open the fourth.
    const Value returned = Value::record({{"1100101", boss(0, 2000)}, {"1100102", boss(full, 1)},
        {"1100103", boss(0, 3000)}});
    EXPECT_TRUE(raidState(map, 4, returned, now).blocked) << "the second boss must be defeated first";
}

TEST_F(GuildHall, ARaidOpensAtExactlyItsLevelOfTheGuild)
{
    const auto findText = [](const Value& text) {
        return firstVisible(director().top(), [&](const Node& node) { return labelText(node) == text.text(); });
    };
    // Each map is tried twice: one level below its unglevel, where client and server must both
    // refuse, and exactly at it, where both must agree.
    for (const Value& map : cfg("guilddungeonsmap").items())
        for (const auto missing : {1, 0}) {
            const auto level = map["unglevel"].integer() - missing;
            changeRole([&](server::Player& role) {
                serverGuild().record.set("Lev", level);
                // Set again in each round, because a raid that starts may use up the attempt. The
                // server's answer then depends on the level alone.
                role.buff()["GongHui"].set("TiaoZhanCount", 1);
            });
            screens::push("unionScene", Value::record({{"page", unionScene::RAID}}));
            ASSERT_TRUE(until([] { return visibleNode("Button_hero") && gNet.queuedRequests() == 0; }));
            steps(20);
            constexpr int firstForHeroes = 12000;
            // The page shows one kind of map at a time. Map 11001 lies below 12000 and is found
            // under Button_normal.
            tap(map["id"].id() < firstForHeroes ? "Button_normal" : "Button_hero");
            ASSERT_TRUE(findText(map["name"]));
            // The label does not take the tap itself; the widget two levels above it does.
            dynamic_cast<Widget&>(*findText(map["name"])->parent()->parent()).tap();
            const bool canEnter = dynamic_cast<unionScene&>(*director().top()).raidMap == map;
            // Asks the server directly, past the client's own check, so that the server must
            // refuse too when the page would not even have sent the request.
            const Value reply = gameServer->realm.handleRequest(player(),
                Value::record({{"cmd", CLI_GONGHUI_MISSION_START}, {"mapId", map["id"]},
                    {"missionId", map["guildmissionId1"]}}));
            EXPECT_EQ(std::pair(canEnter, isSuccess(reply)), std::pair(missing == 0, missing == 0))
                << map["name"].text() << " at level " << level;
        }
}

TEST_F(GuildHall, NewMembersMayFightAtOnce)
{
    EXPECT_EQ(guild::attempts().left, player().vip("guildcopymax"));
    guild::own().set("TiaoZhanCount", 0);
    // Two full intervals and 5 seconds have passed. With an interval of 100, the last time would
    // be 205 seconds ago, so two attempts are back and the third follows in 95 seconds, which is
    // the interval minus 5.
    guild::own().set("LastTiaoZhanTime", clock::wall() - 2 * guild::rule("gildepvecountcd") - 5);
    EXPECT_EQ(guild::attempts().left, 2) << "two attempts have regenerated meanwhile";
    EXPECT_NEAR(guild::attempts().next - clock::wall(), guild::rule("gildepvecountcd") - 5, 1);
}

TEST_F(GuildHall, AnAttemptThatRegeneratesBeforeARaidBeginsIsCounted)
{
    changeRole([this](server::Player& role) {
        serverGuild().record.set("Lev", 9);
        for (const Value& own : {role.buff()["GongHui"], guild::own()}) {
            own.set("TiaoZhanCount", 2);
            // The next attempt is due in 3 seconds, while the player is still on the screen for
            // the line-up. The 2 attempts become 3 and the raid costs one, so 2 are left; if the
            // new one were missed, it would be 1.
            own.set("LastTiaoZhanTime", clock::wall() - guild::rule("gildepvecountcd") + 3);
        }
    });
    screens::push("embattle",
        Value::record({{"missionId", 1100101}, {"data", Value::record({{"unionBattle", true}, {"mapId", 11001}})}}));
    steps(120);
    ASSERT_TRUE(tap("Button_Go"));
    EXPECT_EQ(player().buff()["GongHui"]["TiaoZhanCount"].number(), 2);
    EXPECT_EQ(guild::attempts().left, 2);
}

TEST_F(GameTest, NewMembersKnowTheirAttemptsOnEveryScreen)
{
    signIn();
    std::int64_t open = 0;
    changeRole([&](server::Player& player) {
        player.addExp(player.tables("roleLevel", 40)["exp"].number());
        // Looks for a guild with room that takes new members without a decision of its leader. The
        // last match is kept, and 0 means that none was found.
        for (const server::Guild& guild : server::allGuilds(player.realm))
            if (guild.record["ShenHe"].integer() == 0
                && static_cast<double>(guild.members().size()) < guild.maxMembers())
                open = guild.id();
    });
    ASSERT_NE(open, 0);
    gNet.SendPack(Value::record({{"cmd", CLI_GONGHUI_REQUEST}, {"id", open}}));
    ASSERT_TRUE(until([&] { return guild::own()["id"].id() == open; }));
    steps(60);
    // The guild's screen was never opened, so these fields must have come with the joining itself
    // and match the server's.
    for (const char* field : {"TiaoZhanCount", "BuyTiaoZhanCount", "LastTiaoZhanTime", "RequestList"})
        EXPECT_EQ(guild::own()[field], player().buff()["GongHui"][field]) << field;
}

TEST_F(GuildHall, TheLastBlowInARaidShowsItsOwnReward)
{
    auto& hall = dynamic_cast<unionScene&>(*director().top());
    // The event names no map, so the hall must know which raid the player returns from.
    hall.raidMap = cfg("guilddungeonsmap", 11001);
    // The last argument tells the two cases apart: 0 must open no box, and 2 must show the reward
    // for the final blow.
    gTime.registerEvent("GongHuiMissionEnd", "unionScene", {}, 0);
    steps(30);
    EXPECT_FALSE(visibleNode("ButtonSure")) << "this was not the last blow";
    gTime.registerEvent("GongHuiMissionEnd", "unionScene", {}, 2);
    EXPECT_TRUE(until([] { return isTextShown("200"); }, 3)) << "the diamonds for the first victory must be shown";
}

TEST(GuildRules, RanksDecideWhatAMemberMayDo)
{
    // Member 1 leads, 2 and 3 are the vice-leaders, and 4 and 5 are plain members. The leader may
    // appoint or expel a plain member but must dismiss a vice-leader, and a vice-leader may only
    // expel plain members.
    const Value guild = Value::record({{"HuiZhangId", 1}, {"voiceChairman", Value::list({2, 3})}});
    const struct {
        int viewer, target;
        const char* may;
    } cases[] = {
        {1, 2, "lead dismiss "}, {1, 4, "appoint expel "}, {2, 1, ""}, {2, 3, ""}, {2, 4, "expel "}, {4, 5, ""}};
    for (const auto& [viewer, target, may] : cases) {
        const memInfo::Permissions permissions = memInfo::allowed(guild, viewer, target);
        // Joins the granted rights in a fixed order, each with a space behind it. The expected
        // strings must keep this order and the last space.
        const std::string found = std::string(permissions.lead ? "lead " : "") + (permissions.appoint ? "appoint " : "")
            + (permissions.dismiss ? "dismiss " : "") + (permissions.expel ? "expel " : "");
        EXPECT_EQ(found, may) << viewer << " looks at " << target;
    }
}

TEST_F(GuildHall, ListsTheBestGuildsFirstAndThenThoseWithRoom)
{
    const Value all = Value::list();
    // The levels put 1, 2 and 3 in front. Of the others, 4 has the highest level but 45 members
    // and no room, so 6 with level 5 and 5 with level 2 come before it.
    for (const auto& [id, level, members] :
        {std::tuple{1, 9, 60}, {2, 8, 55}, {3, 7, 50}, {4, 6, 45}, {5, 2, 3}, {6, 5, 10}})
        all.push(Value::record({{"id", id}, {"lev", level}, {"nums", members}}));
    std::string order;
    for (const Value& entry : orderedGuilds(all).items())
        order += entry["id"].toText();
    EXPECT_EQ(order, "123654") << "the fourth guild is full";
}

// The player leads a guild that takes part in the war on Tuesday, 23 December 2025.
struct GuildWarDay : GuildHall {
    GuildWarDay()
    {
        changeRole([this](server::Player& player) {
            serverGuild().record.set("Lev", 5);
            serverGuild().record.set("flag", server::warweek::freeBanners(player.realm)[0]);
            player.addHero(31001);
            player.addHero(31002);
        });
        // The order follows the day of the war: the page is opened and the guild signs up at
        // 10:01, and the next stage begins before 14:01. Each derived test thus starts with the
        // time to join open and no box in front.
        passTimeUntil(10, 1);
        hall().changePage(unionScene::BATTLE);
        until([] { return visibleNode("Button_sign") != nullptr; }); // the page requests its data
        EXPECT_TRUE(tap("Button_sign"));
        closeBox();
        passTimeUntil(14, 1);
        closeBox(); // a new stage has begun
    }
    unionScene& hall() { return dynamic_cast<unionScene&>(*director().top()); }
    // An answer may lead to another request, so one empty moment is not enough. The counter falls
    // back to 0 whenever something is queued, and the wait ends after 41 empty checks in a row.
    void waitForReplies()
    {
        int quiet = 0;
        until([&] { return (quiet = gNet.queuedRequests() == 0 ? quiet + 1 : 0) > 40; });
    }
    // The constant is midnight in UTC+8 at the start of the day of the war, so (19, 1) means
    // 19:01. The clock is moved by the difference to the present time, so within a test the times
    // must ascend.
    void passTimeUntil(int hour, int minute)
    {
        clock.advance(1'766'419'200 + hour * 3600 + minute * 60 - clock::wall());
        waitForReplies();
    }
    PromptBox* box()
    {
        return dynamic_cast<PromptBox*>(firstVisible(director().top(),
            [](const Node& node) { return dynamic_cast<const PromptBox*>(&node) != nullptr; }));
    }
    // Waits for the box first, because it opens only after the server has answered. If none comes,
    // the ASSERT ends this method but not the calling test.
    void closeBox()
    {
        ASSERT_TRUE(until([this] { return box() != nullptr; }));
        box()->pressSure();
        waitForReplies();
    }
};

TEST_F(GuildWarDay, AMemberWhoComesTooLateSeesTheDaysOfWars)
{
    // The player has not tapped Button_join, and at 19:01 the time to do so is over.
    passTimeUntil(19, 1);
    closeBox(); // a new stage has begun
    const std::string days = labelText(*visibleNode("Text_joining"));
    EXPECT_NE(days.find("二"), std::string::npos) << days << " must include Tuesday, because there is a war today";
}

TEST_F(GuildWarDay, ALineUpThatIsStillOpenAfterTheTimeToJoinCanBeSaved)
{
    ASSERT_TRUE(tap("Button_join"));
    closeBox();
    // The line-up is opened while joining is still possible and stays open across the change of
    // stage. Saving must work all the same.
    ASSERT_TRUE(tap("Button_embattle"));
    passTimeUntil(19, 1);
    closeBox(); // a new stage has begun
    dynamic_cast<Widget&>(*visibleNode("ring_2")).tap(); // adds the strongest hero
    ASSERT_TRUE(tap("Button_Save"));
    ASSERT_EQ(player().role()["UBEmabattleData"].size(), 1u);
    // The client's copy must equal what the server has stored, or the page would show an older
    // line-up.
    EXPECT_EQ(gROLEDATA["RoleData"]["UBEmabattleData"], player().role()["UBEmabattleData"]);
}

TEST_F(GuildWarDay, ADoubleTapOpensALineUpAndDoesNotSaveIt)
{
    // The second tap goes to where the save button appears once the box is open. The result tells
    // whether the button is still there, as a save would close the box.
    const auto doubleTap = [this](std::string_view name, std::string_view saveButton) {
        EXPECT_TRUE(tapOn(name));
        steps(5);
        EXPECT_TRUE(tapOn(saveButton));
        steps(15);
        return visibleNode(saveButton) != nullptr;
    };
    ASSERT_TRUE(tap("Button_join"));
    closeBox();
    EXPECT_TRUE(doubleTap("Button_embattle", "Button_Save")) << "the player's own line-up must stay open";
    ASSERT_TRUE(tap("Button_Close"));
    passTimeUntil(19, 31);
    closeBox(); // a new stage has begun
    EXPECT_TRUE(doubleTap("Button_team", "Button_save"));
    EXPECT_EQ(requestCount(CLI_UNION_BATTLE_BUZHEN), 0);
}

TEST_F(GuildWarDay, TheCommanderSeesTheSavedLinesWhenTheBoxOpensAgain)
{
    ASSERT_TRUE(tap("Button_join"));
    closeBox();
    passTimeUntil(19, 31);
    closeBox(); // a new stage has begun
    ASSERT_TRUE(tap("Button_team"));
    // "(0/6)" means that no place is filled yet. It serves as the sign of an empty plan here and
    // after the box is opened again.
    ASSERT_TRUE(isTextShown("(0/6)"));
    child<Widget>(*visibleNode("Button_save")->parent(), "Button_auto").tap();
    ASSERT_FALSE(isTextShown("(0/6)"));
    ASSERT_TRUE(tap("Button_save"));
    ASSERT_TRUE(tap("Button_close"));
    // The box is built anew, so it can show the lines only if the saved plan has reached the data
    // that it reads.
    ASSERT_TRUE(tap("Button_team"));
    EXPECT_FALSE(isTextShown("(0/6)"));
}

TEST_F(GuildHall, ADoubleTapAnswersOnlyOneApplicant)
{
    std::vector<std::int64_t> applicants;
    changeRole([&](server::Player& player) {
        for (const auto id : player.realm.population.all())
            if (server::canJoin(player.realm, id) && applicants.size() < 3) {
                server::addJoinRequest(serverGuild(), id);
                applicants.push_back(id);
            }
    });
    ASSERT_EQ(applicants.size(), 3u);
    ASSERT_TRUE(tap("manage"));
    // A copy is needed because the refusal changes the client's list, while the check below needs
    // the order in which the rows were shown at first.
    const Value shown = dynamic_cast<unionScene&>(*director().top()).unionData["RelayList"].clone();
    const Node* const secondRow = firstVisible(director().top(),
        [](const Node& node) { return node.tag() == 2 && node.find("no"); });
    ASSERT_TRUE(secondRow);
    // Both taps hit the same point. Once the second applicant is gone, the third may move up to
    // it, and must not be refused by the second tap.
    tapRepeatedly(secondRow->find("no")->centreInScreenSpace(), 2, 7);
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    for (const int place : {0, 1, 2})
        EXPECT_EQ(serverGuild().record["RelayList"].has(shown[place]["id"].toText()), place != 1)
            << "only the second of three applicants was refused";
}

// The second tap of a double tap on a portrait reached the button that appoints vice-leaders.
TEST_F(GuildHall, ADoubleTapOnAMemberAppointsNobody)
{
    changeRole([this](server::Player& player) {
        for (const auto id : player.realm.population.all())
            if (serverGuild().members().size() < 9)
                server::admitMember(serverGuild(), *player.realm.find(id));
    });
    ASSERT_TRUE(until([] { return isTextShown("(9/20)"); }));
    steps(20);
    const Vec2 portrait = visibleNode("memlist")->findDeep("item_5")->find("headtouch")->centreInScreenSpace();
    tapRepeatedly(portrait, 2, 7);
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    EXPECT_TRUE(visibleNode("scorebg")) << "the member's profile must be open";
    EXPECT_EQ(requestCount(CLI_UNION_APPOINT_VICE_CHAIRMAN), 0);
}

TEST_F(GuildHall, APlayerWhoIsExpelledDuringALostConnectionLeavesTheGuildsScreen)
{
    // No message about the expulsion can reach the client, which must find out from the data it
    // gets when it connects again.
    whileDisconnected([this](server::Player& player) {
        serverGuild().removeMember(player.record["UserID"].id());
        server::sendEventLetter(player, "guildLeft", Value::record({{"guild", "夜航"}}));
    });
    EXPECT_TRUE(until([] { return director().top()->name() != "unionScene"; }, 10));
}

TEST_F(GuildHall, APlayerWhomAGuildAcceptsDuringALostConnectionEntersIt)
{
    changeRole([this](server::Player& player) { serverGuild().removeMember(player.record["UserID"].id()); });
    // The removal sent no message to the client, so its own record is cleared by hand. Otherwise,
    // it would still take the player for a member.
    guild::own().set("id", 0);
    screens::replace("createUnionScene");
    steps(30);
    whileDisconnected([](server::Player& player) {
        server::answerJoinRequest(server::allGuilds(player.realm)[0], player.record["UserID"].id(), true);
    });
    EXPECT_TRUE(until([] { return director().top()->name() == "unionScene"; }, 10));
}

TEST_F(GuildHall, AnApplicationGoesToTheGuildThatThePlayerHasFound)
{
    Value wanted;
    changeRole([&](server::Player& player) {
        serverGuild().removeMember(player.record["UserID"].id());
        player.buff()["GongHui"].set("LastQuitTime", 0); // otherwise, the player would have to wait for a day
        // Leaves out the player's former guild, those that decide on each applicant, and full
        // ones. The application can then succeed at once, which the last line relies on.
        for (const server::Guild& other : server::allGuilds(player.realm))
            if (other.id() != guild && other.record["ShenHe"].integer() == 0
                && static_cast<double>(other.members().size()) < other.maxMembers())
                wanted = Value::record({{"id", other.id()}, {"name", other.record["GongHuiName"]}});
    });
    guild::own().set("id", 0);
    screens::replace("createUnionScene");
    steps(30);
    child<TextField>(*visibleNode("search")->parent(), "txt").setText(wanted["name"].view());
    ASSERT_TRUE(tap("search"));
    ASSERT_TRUE(tap("request"));
    // The id must be that of the guild that was searched for; joining some other guild from the
    // list would not pass.
    EXPECT_TRUE(until([&] { return guild::own()["id"] == wanted["id"]; }, 5));
}

TEST_F(GuildHall, SettingsForTheWarStayAlsoIfTheGuildIsLoadedMeanwhile)
{
    unionScene& hall = dynamic_cast<unionScene&>(*director().top());
    unionbattle& war = hall.add(make<unionbattle>(&hall));
    war.open<auto_baoming_dialog>(war, auto_baoming_dialog::SettingsOwner::Guild);
    // The reload arrives while the dialogue is open. The dialogue must therefore write its setting
    // to the hall's present data, and not to a record it took hold of when it was opened.
    changeRole([this](server::Player&) { serverGuild().reloadForMembers(0); });
    steps(30);
    ASSERT_TRUE(tap("CheckBox_mail"));
    ASSERT_TRUE(tap("Button_ok"));
    EXPECT_EQ(hall.unionData["autosendmail"].integer(), 1);
}

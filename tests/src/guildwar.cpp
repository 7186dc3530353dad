/*
 * Checks the rules of the guild war from sign-up to replay. The cases before the last build a
 * small server record as JSON or as a Value, hand it to one rule and compare the page, bracket,
 * line-up, health or button state that comes out, without opening a scene. The last case signs in,
 * lets server::Duels fight one line, then plays each recorded duel in a battle scene and compares
 * winner, time and damage with the record.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "base/json.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/gonghuizhanbattle/scene.h"
#include "scene/unionwar/bracket.h"
#include "scene/unionwar/field.h"
#include "scene/unionwar/joining.h"
#include "scene/unionwar/rounds.h"
#include "scene/unionwar/signup.h"
#include "server/duels.h"
#include "server/features/players.h"

#include <chrono>
#include <thread>

namespace {

// Keeps only the parsed value and drops whatever else readJson reports, so the literals passed
// here must be well formed.
Value json(std::string_view text) { return base::readJson(text).value; }

} // namespace

TEST(GuildWarPages, FollowTheStageOfTheWarAndTheGuildsResults)
{
    using Page = unionbattle::Page;
    struct Case {
        const char* record;
        Page page;
    };
    // A missing "istaotai" means different things: at stage 4 the guild counts as out unless the
    // field is 0, while at stage 5 it is out only if the field says so. An enemyId of 0 means that
    // there is no opponent, and a stage 5 record without data gives no page at all. Only the first
    // element names Case, because the type of the whole list is deduced from it.
    for (const auto& [record, page] : {Case{R"({"stage": 1, "data": []})", Page::LastBracket},
             {R"({"stage": 1, "data": -1})", Page::NotParticipating},
             {R"({"stage": 7, "data": -1})", Page::NotParticipating}, {R"({"stage": 3, "data": []})", Page::Joining},
             {R"({"stage": 4, "istaotai": 0, "data": {}})", Page::Preparing},
             {R"({"stage": 4, "data": {}})", Page::Out}, {R"({"stage": 5, "data": {"enemyId": 0}})", Page::NoEnemy},
             {R"({"stage": 5, "data": {"enemyId": 7}})", Page::ArrangingLines},
             {R"({"stage": 5, "istaotai": 1, "data": {"enemyId": 7}})", Page::Out}, {R"({"stage": 5})", Page::None},
             {R"({"stage": 6, "data": {"round": 1, "eliminate": 1}})", Page::OutInFirstRound},
             {R"({"stage": 6, "data": {"round": 2, "eliminate": 1}})", Page::Out},
             {R"({"stage": 6, "data": {"promotion": 1}})", Page::NoEnemy},
             {R"({"stage": 6, "data": {}})", Page::Fighting}})
        EXPECT_EQ(unionbattle::pageFor(json(record)), page) << record;
}

TEST(GuildWarPages, AnUndecidedLineCountsForNeitherGuild)
{
    // State 1 is a win for the own guild. State 2 and a record without a state add nothing to
    // either side, so the score is 1 to 0.
    const LineScore score = lineScore(json(R"([{"state": 1}, {"state": 2}, {}])"));
    EXPECT_EQ(score.own, 1);
    EXPECT_EQ(score.other, 0);
}

TEST(GuildWarPages, TheBracketShowsWinnersAndLosers)
{
    // Builds one record per score. The ids start at 1 because the size is read before the record
    // is added.
    const auto entries = [](std::initializer_list<int> scores) {
        const Value list = Value::list();
        for (const int score : scores)
            list.push(Value::record({{"id", static_cast<int>(list.size()) + 1}, {"flagId", 1}, {"score", score}}));
        return list;
    };
    // Describes each node of the tournament bracket: the number of its guild, "g" if the guild has lost there, "r" if
    // the path to the next round is lit, and "*", "**" or "***" for the first, second or third place in the war.
    const auto describe = [](const Value& list, bool first) {
        std::string all;
        const auto tree = bracketNodes(list, first);
        // Node 0 is skipped because the tree is counted from 1. Nodes 1 to 4 and 8 to 11 hold the
        // eight guilds, 5, 6, 12 and 13 the winners of the first round, 7 and 14 the winners of
        // each half, and 15 the winner of the war.
        for (std::size_t node = 1; node < tree.size(); ++node)
            all += (tree[node].entry < 0 ? "." : std::to_string(tree[node].entry + 1))
                + (tree[node].isGrey ? "g" : "") + (tree[node].isPathLit ? "r" : "")
                + std::string(static_cast<std::size_t>(tree[node].hatPlace), '*') + " ";
        return all;
    };
    // With `first` set, a score of 0 is not yet a defeat, so all eight guilds are lit and the
    // later nodes stay empty.
    EXPECT_EQ(describe(entries({0, 0, 0, 0, 0, 0, 0, 0}), true), "1r 2r 3r 4r . . . 5r 6r 7r 8r . . . . ");
    // The guilds with 4 points have won their first duel: 1 and 4 move on to nodes 5 and 6, 6 and
    // 7 to nodes 12 and 13. The others turn grey.
    EXPECT_EQ(describe(entries({4, 0, 0, 4, 0, 4, 4, 0}), false), "1r 2g 3g 4r 1r 4r . 5g 6r 7r 8g 6r 7r . . ");
    // Here 7 points mean first place, 6 second, 5 third, and 4 only a won first round. Guild 2
    // beats guild 3 in its half, then loses the final to guild 6, so it is grey with two stars at
    // node 7. Guild 7 gets its three stars at node 13, where it was beaten.
    EXPECT_EQ(describe(entries({0, 6, 4, 0, 0, 7, 5, 0}), false), "1g 2r 3r 4g 2r 3g 2g** 5g 6r 7r 8g 6r 7g*** 6r 6* ");
    const Value seven = entries({0, 0, 0, 0, 0, 0, 4});
    EXPECT_EQ(bracketNodes(seven, false)[13].entry, 6) << "the seventh guild had no opponent";
    // An empty record must still give a tree with nodes, each place being marked as free by -1.
    EXPECT_EQ(bracketNodes(Value(), false)[1].entry, -1);
}

struct Lines : testing::Test {
    static Value members(int count)
    {
        const Value list = Value::list();
        for (int id = 1; id <= count; ++id)
            list.push(Value::record({{"id", id}}));
        return list;
    }
    static std::string memberIds(const WarLines& lines)
    {
        std::string all;
        for (const auto& line : {lines.line(1), lines.line(2), lines.line(3), lines.roster()}) {
            for (const Value& member : line)
                all += member["id"].toText();
            all += "/";
        }
        return all;
    }
};

TEST_F(Lines, CloseGapsAndAreFilledInTurn)
{
    // A stored 0 is an empty place and 9 is no member here. Both vanish, members 2 and 1 close up
    // in their stored order, and member 3, who is in no line, lands in the roster.
    EXPECT_EQ(memberIds(WarLines(members(3), json("[[0, 2, 0, 9, 1], [], []]"), true)), "21///3/");
    WarLines lines(members(7), {}, true);
    lines.distributeAll();
    EXPECT_EQ(memberIds(lines), "147/25/36//");
    // The second call deals out the members in the order in which the lines now hold them: 1, 4,
    // 7, 2, 5, 3, 6. Going round the three lines gives 1, 2, 6, then 4, 5, then 7, 3.
    lines.distributeAll();
    EXPECT_EQ(memberIds(lines), "126/45/73//");
    // The stored form has six places for each line, with zeros filling the free ones at the end.
    EXPECT_EQ(lines.storedIds(), json("[[1,2,6,0,0,0],[4,5,0,0,0,0],[7,3,0,0,0,0]]"));
}

TEST_F(Lines, TwoTapsMoveAMember)
{
    using Spot = WarLines::Spot;
    struct Case {
        Spot from, to;
        const char* expected;
    };
    for (const auto& [from, to, expected] : {Case{{1, 0}, {1, 1}, "21/3//45/"}, {{1, 0}, {2, 0}, "32/1//45/"},
             {{1, 0}, {3, 4}, "2/3/1/45/"}, {{1, 0}, {0, -1}, "2/3//451/"}, {{0, 0}, {2, 0}, "12/4//35/"},
             {{0, 0}, {2, 5}, "12/34//5/"}, {{0, 0}, {0, 1}, "12/3//45/"}, {{3, 0}, {1, 0}, "12/3//45/"},
             {{0, -1}, {1, 0}, "12/3//45/"}, {{1, 0}, {1, 0}, "12/3//45/"}}) {
        WarLines lines(members(5), json("[[1, 2], [3], []]"), true);
        lines.tap(from);
        lines.tap(to);
        EXPECT_EQ(memberIds(lines), expected);
        // Must hold for the pairs that move nobody as well, or the next tap would be taken as the
        // second of a pair.
        EXPECT_FALSE(lines.selectedSpot());
    }
    WarLines readOnly(members(5), json("[[1, 2], [3], []]"), false);
    readOnly.tap({1, 0});
    readOnly.tap({2, 0});
    EXPECT_EQ(memberIds(readOnly), "12/3//45/");
}

TEST(GuildWarField, BarsFollowTheRecordedHealthOfADuel)
{
    // The first list is the own side's health, the second the other's. Four seconds after
    // beginTime the first entry still counts, after six the second and after eleven the third. A
    // list that has run out keeps its last entry, here 0, which means defeat.
    const Value line = json(R"({"state": 2, "beginTime": 1000, "hpInfo": [[100, 80, 60], [100, 0]]})");
    using Field = union_battling_zhankuang;
    EXPECT_EQ(Field::healthOf(line, 1004).other, 100);
    EXPECT_EQ(Field::healthOf(line, 1006).own, 80);
    EXPECT_EQ(Field::healthOf(line, 1011).own, 60) << "the other side's list has ended";
    EXPECT_TRUE(Field::healthOf(line, 1011).isOtherDefeated);
    // Without a recorded history, the health comes directly from truehprate1.
    EXPECT_EQ(Field::healthOf(json(R"({"truehprate1": 40})"), 0).own, 40);
}

TEST(GuildWarField, OnlyDuelsThatWereFoughtCanBeWatched)
{
    const Value data = json(R"({"fight": [{"state": 2}, {"state": 2, "hpInfo": [[100], [100]]}, {"state": 2}],
        "left": {"zhenxing": [[1, 0], [2, 0], [3, 4]], "data": {"1": {"state": 1}, "2": {"state": 1}, "3": {"state": 1}, "4": {"state": 0}}}})");
    for (const auto& [line, fought] : {std::pair{1, false}, {2, true}, {3, true}})
        EXPECT_EQ(union_battling_zhankuang::hasDuel(data, line), fought) << line;
}

struct GuildWarWorld : GameTest {};

TEST_F(GuildWarWorld, TheButtonShowsWhetherThePlayerMaySignUp)
{
    using Page = union_battle_baoming;
    // The signed guilds get the ids 1 to signedUp, so guild 9 is among them only from nine on.
    // Player 100 leads the guild, 200 is a voiceChairman and 300 has no office.
    const auto stateFor = [](int signedUp, int player, int level) {
        const Value list = Value::list();
        for (int id = 1; id <= signedUp; ++id)
            list.push(Value::record({{"id", id}}));
        const Value guild = Value::record(
            {{"id", 9}, {"HuiZhangId", 100}, {"voiceChairman", Value::list({200})}, {"Lev", level}});
        return Page::signUpStateFor(Value::record({{"data", list}}), guild, player);
    };
    EXPECT_EQ(stateFor(7, 100, 3), Page::SignUpState::Open);
    EXPECT_EQ(stateFor(8, 100, 3), Page::SignUpState::Full);
    // Being signed up is tested first: the list is over full, the player has no right and the
    // level is low, yet the answer is Signed.
    EXPECT_EQ(stateFor(9, 300, 1), Page::SignUpState::Signed);
    // A missing right outweighs the low level, which is reported only to a player who may sign up.
    EXPECT_EQ(stateFor(0, 300, 2), Page::SignUpState::NoRight);
    EXPECT_EQ(stateFor(0, 200, 2), Page::SignUpState::LowLevel);
}

// The program `duels` has fought the battles for the server. Players who watch a replay must see the same result.
TEST_F(GuildWarWorld, AReplayEndsAsTheServerHasDecided)
{
    signIn();
    const Value teams = Value::record();
    const Value reds = Value::list(), blues = Value::list();
    server::Realm& realm = gameServer->realm;
    for (const std::int64_t id : realm.population.all()) {
        // Takes the first four players of level 50 or more, two for the reds and then two for the
        // blues.
        if (realm.population.levelOf(id) < 50 || reds.size() + blues.size() == 4)
            continue;
        server::Player& player = *realm.find(id);
        const Value team = server::publicRecord(player, false);
        team.set("unionembattle", server::fighters(player, server::arenaLineUp(player)));
        // Gives the team an old god, which strengthens its fighters. The replay must use this god, not the god of the
        // player who watches it.
        team.set("activedGuShen", 1);
        team.set("GuShen", json(R"({"1": {"star": 4, "stage": 0, "jewel": [0, 0, 0, 0, 0, 0]}})"));
        teams.set(std::to_string(id), team);
        (reds.size() < 2 ? reds : blues).push(id);
    }
    server::Duels duels(Value::list({Value::record({{"reds", reds}, {"blues", blues}, {"seed", 77}})}), teams, 2.5);
    Value lines;
    // The duels are fought outside this thread, and the result stays missing until they are done.
    while ((lines = duels.result()).missing())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    ASSERT_GE(lines[0].size(), 2u) << "the program `duels` must have fought them";
    for (const Value& duel : lines[0].items()) {
        // Works on copies, so that nothing the scene changes can reach the record it is compared
        // with, or a team that fights again in a later duel.
        const Value setUp = duel.clone();
        setUp.set("redData", teams[duel["red"].toText()].clone());
        setUp.set("blueData", teams[duel["blue"].toText()].clone());
        const Ref<Scene> scene = screens::scene(battleMode::guildWar, setUp);
        auto& battle = dynamic_cast<gonghuizhan::spvpBattle&>(*scene);
        director().push(scene);
        // A battleResult of 0 means that the battle is still undecided.
        ASSERT_TRUE(until([&] { return battle.battleResult != 0; }, 400));
        EXPECT_EQ(battle.result()["winIndex"], duel["winIndex"]);
        EXPECT_NEAR(battle.result()["battleTime"].number(), duel["battleTime"].number(), 0.1);
        // Adds up the damage of each side's fighters, reds at 0 and blues at 1, in the order of
        // the recorded pair.
        double damage[] = {0, 0};
        for (const auto& [key, fighter] : battle.statistics)
            damage[fighter.team == SOILDER_TEAM::RED_TEAM ? 0 : 1] += fighter.damage;
        for (const int side : {0, 1})
            EXPECT_NEAR(damage[side], duel["damage"][side].number(), 1) << "side " << side;
        // Lets the finished battle leave the screen before the next one is pushed. The Ref keeps
        // the scene alive, so its address can still be compared.
        until([&] { return director().top() != scene.get(); }, 10);
    }
}

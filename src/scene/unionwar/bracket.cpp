/*
 * Works out from the scores alone how far each of eight guilds has come, and draws the result as a
 * tree. bracketNodes() handles each half from its four guilds inwards, then lets the two finalists
 * meet and gives out the hats. drawBracket() transfers that state to the banners and paths of a
 * layout. It can run repeatedly on the same tree, and serves both the page of the last war and the
 * box of the current one.
 */
#include "scene/unionwar/bracket.h"

#include "common/spine.h"
#include "progress/guild.h"
#include "rules/timeutil.h"
#include "scene/common/countdown.h"
#include "scene/unionwar/sign.h"
#include "scene/unionwar/signup.h"
#include "tools/soundtools.h"

namespace {

// The minimum scores also show the stage reached: 4 for winning the first round, 6 for reaching
// the final, 7 for winning it. A 5 marks third place.
constexpr double firstRoundScore = 4, thirdPlaceScore = 5, finalistsScore = 6, championsScore = 7;
constexpr int nodes = 15, guilds = 8;

// Returns which of two guilds goes to the next round: the one with the higher score, or `second` if both are equal. -1
// means no guild.
int winnerOf(const Value& entries, int first, int second)
{
    const auto score = [&entries](int which) { return which < 0 ? Value() : entries[which]["score"]; };
    // If one guild is absent, the other goes on without a battle; if both are, the result is -1.
    if (first < 0 || second < 0)
        return std::max(first, second);
    if (score(first).missing() && score(second).missing())
        return -1;
    // A missing score loses even to a score of 0.
    const bool firstWins
        = !score(first).missing() && (score(second).missing() || score(first).number() > score(second).number());
    return firstWins ? first : second;
}

} // namespace

std::array<BracketNode, 16> bracketNodes(const Value& entries, bool firstRound)
{
    std::array<BracketNode, 16> tree;
    const auto at = [&tree](int node) -> BracketNode& { return tree[static_cast<std::size_t>(node)]; };
    // A guild that exists takes part in the comparison of scores, but its banner is shown only if
    // it is also `named`, with an id and a flag.
    const auto existing = [&entries](int which) { return which >= 0 && entries[which].isRecord() ? which : -1; };
    const auto named = [&entries](int which) {
        return which >= 0 && entries[which]["id"].id() != 0 && !entries[which]["flagId"].missing();
    };
    const auto score = [&entries](int which) { return which < 0 ? -1 : entries[which]["score"].number(-1); };
    // Marks `node` as the winner and `other` as the loser of a battle. If `wins` is false, it is the other way round.
    const auto decide = [&](int node, int other, bool wins) {
        at(node).isPathLit = wins;
        at(node).isGrey = !wins && at(node).entry >= 0;
        at(other).isPathLit = !wins;
        at(other).isGrey = wins && at(other).entry >= 0;
    };
    int finalists[2];
    for (const int half : {0, 1}) {
        // This half of the tree has seven nodes, which begin with number `node` + 1. Its four guilds begin with index
        // `entry` in `entries`.
        const int node = half * 7, entry = half * 4;
        int semi[2];
        for (const int pair : {0, 1}) {
            const int first = existing(entry + pair * 2), second = existing(entry + pair * 2 + 1);
            // The right half starts at node 8: for half 1 and pair 1, entries 6 and 7 belong to
            // nodes 10 and 11.
            const int where = node + pair * 2 + 1;
            for (const auto& [which, place] : {std::pair{first, where}, {second, where + 1}})
                if (named(which))
                    at(place) = {.entry = which, .isPathLit = false};
            semi[pair] = winnerOf(entries, first, second);
            if (first < 0 || second < 0 || semi[pair] < 0)
                continue;
            // Equal scores, such as 0 and 0 before the battle, mean that nothing is decided yet,
            // so both paths are lit and neither banner is grey.
            if (score(first) == score(second))
                at(where).isPathLit = named(first), at(where + 1).isPathLit = named(second);
            else
                decide(where, where + 1, score(first) > score(second));
        }
        const int places[2] = {node + 5, node + 6};
        for (const int which : {0, 1})
            if (named(semi[which]) && score(semi[which]) >= firstRoundScore)
                at(places[which]) = {.entry = semi[which]};
        const double a = score(semi[0]), b = score(semi[1]);
        // Two winners with 4 points each have yet to meet, so both paths stay lit. With 6 and 4,
        // the first is lit and the second turns grey.
        if (std::max(a, b) >= firstRoundScore && a == b)
            at(places[0]).isPathLit = at(places[1]).isPathLit = true;
        else if (std::max(a, b) >= firstRoundScore)
            decide(places[0], places[1], a > b);
        else if (!firstRound && a == 0 && b == 0)
            for (int place = node + 1; place <= node + 4; ++place)
                at(place).isGrey = at(place).entry >= 0;
        const int finalist = finalists[half] = winnerOf(entries, semi[0], semi[1]);
        if (named(finalist) && score(finalist) >= finalistsScore)
            at(node + 7) = {.entry = finalist, .isPathLit = true};
    }
    // The scores may name a leader before the final is over, so the champion and the hats appear
    // only from 7 points on.
    const int champion = winnerOf(entries, finalists[1], finalists[0]);
    if (named(champion) && score(champion) >= championsScore) {
        at(nodes).entry = champion;
        decide(7, 14, champion == finalists[0]);
        at(nodes).hatPlace = 1;
        for (int which = 0; which < guilds; ++which) {
            // A guild's place follows from its index: entry 6 with 5 points gets its hat at node
            // 12 + 6 % 4 / 2 = 13, where it stood in the semifinal.
            if (score(which) == finalistsScore)
                at(which < 4 ? 7 : 14).hatPlace = 2;
            else if (score(which) == thirdPlaceScore)
                at((which < 4 ? 5 : 12) + which % 4 / 2).hatPlace = 3;
        }
    }
    return tree;
}

void drawBracket(Node& tree, unionbattle& war, const Value& entries, bool firstRound)
{
    const auto all = bracketNodes(entries, firstRound);
    // The tree may be drawn again, so the effect is added only while the node is empty. The signs
    // below are likewise bound once and then reused.
    if (Node& light = child(tree, "light"); light.children().empty())
        SP::loopInMiddle(light, "ui_0565", "1");
    for (int place = 1; place <= nodes; ++place) {
        const BracketNode& state = all[static_cast<std::size_t>(place)];
        Node& cloth = child(tree, format("ProjectNode_%d", place));
        sign& banner = cloth.findAttachment<sign>() ? *cloth.findAttachment<sign>() : binding<sign>(cloth);
        // The champion's node has no path onwards, so there is no Sprite_15.
        if (place < nodes)
            child(tree, format("Sprite_%d", place)).setVisible(state.isPathLit);
        if (state.entry < 0) {
            banner.updateData(true);
            continue;
        }
        const Value guild = entries[state.entry];
        banner.showGuild(guild["flagId"], war.isOwn(guild["id"]));
        banner.set_grey(state.isGrey);
        // The rank is kept at 1 or more even when no hat is shown.
        banner.set_hat(state.hatPlace > 0, std::max(1, state.hatPlace));
        // Keeps its own `guild`, but only references to the banner's node and the war, which must
        // therefore still exist when the player taps.
        banner.onTap([&cloth, &war, guild] {
            BUTTON_SOUND();
            union_battle_baoming_info::open(cloth, war, guild["id"]);
        });
    }
}

// The first drawing waits until here, because it needs the parts of the layout; the constructor
// only stores the record.
void union_battle_pre_zhankuang::onAttach()
{
    countDown(dynamic_cast<Label&>(part("Text_38")), war.stageEnd());
    updateRecord(record_);
}

void union_battle_pre_zhankuang::updateRecord(const Value& record)
{
    // The last war is past its first round, so guilds with 0 points may be shown as defeated.
    drawBracket(part("Image_1"), war, record["data"], false);
}

union_battle_big::union_battle_big(unionbattle& war, const Value& reply, bool countsDown)
    : baseUI("ui_union/l_union_battle_big", &war.guildScene())
{
    // Time between the end of the war's current stage and the next battle. In this time, the commander arranges the
    // members in lines.
    constexpr double arrangingSeconds = 300;
    Node& tree = getChildByName("Image_1");
    // Round 0 or 1 counts as the first round, in which a score of 0 does not yet mean defeat.
    drawBracket(tree, war, reply["data"], war.unionBattleData()["round"].integer() <= 1);
    war::bindIcons(tree, "ProjectNode_Reward_%d", 1, 4);
    war::showIcons(tree, "ProjectNode_Reward_%d", 1, 4, guild::rule("gildewarawarddisplay"));
    Label& left = child<Label>(tree, "Text_1");
    left.setVisible(countsDown);
    // The target lies 300 seconds after the end of the stage, so the label counts down to the
    // battle itself and not to the arranging before it.
    if (countsDown)
        countDown(left, war.stageEnd() + arrangingSeconds, {},
            [](double seconds) { return "距离开战 " + TimeUtil::durationText(seconds); });
    getChildByName<Widget>("Panel_1").onTap([&war] {
        BUTTON_SOUND();
        war.open<reward_info>(war);
    });
    closedBy(tree, {"Button_3"});
    showScaleEffect(&tree);
}

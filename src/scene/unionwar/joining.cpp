/*
 * Runs the two pages before a battle and the box in which the commander arranges the lines. Both
 * pages bind their widgets in onAttach() and then call updateRecord(), which can be repeated with
 * newer records. In the box, a tap travels from the touched widget through handleTap() to
 * WarLines, which holds the whole arrangement and knows nothing of widgets; showAll() then redraws
 * everything from it. Changes stay local until saveLines() sends them to the server.
 */
#include "scene/unionwar/joining.h"

#include "common/userdata.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "scene/common/countdown.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"
#include "scene/union/meminfo.h"
#include "scene/unionwar/sign.h"
#include "tools/soundtools.h"

#include <algorithm>

// --- members join ---

namespace {

constexpr int perRow = 5, heroesInTeam = 4;

bool isMe(const Value& player) { return player["id"].id() == gROLEDATA["UserID"].id(); }

} // namespace

void union_battle_baoming_canzhan::onAttach()
{
    // The line-up is loaded before updateRecord() below, because showLineUp() reads it from
    // `sUnionBattle`.
    unionbattle::loadLineUp();
    list_ = &binding<listViewEx>(part("ListView"));
    for (Node* row : list_->list().items())
        for (int at = 1; at <= perRow; ++at) {
            Node& head = child(*row, format("ProjectNode_%d", at));
            binding<mainRoleHeadIcon>(head);
            auto& area = dynamic_cast<Widget&>(head);
            area.setTouchable(true);
            // Heads don't swallow touches, so a drag that starts on one can still reach the list.
            area.setSwallows(false);
            // The id is looked up at the time of the tap, because fill() puts different members
            // into the same head.
            area.onTap([this, &head] { showMember(head.data()["id"]); });
        }
    list_->setDataChangeCallback([this](Node& row, int number) { fill(row, number); });
    for (int at = 1; at <= 1 + heroesInTeam; ++at)
        binding<roleHeadIcon>(part(format("role_%d", at)));
    countDown(dynamic_cast<Label&>(part("Text_end_time")), war.stageEnd());
    setLabelText("Text_date", war::dateText(war.nextSignUp()));
    countDown(dynamic_cast<Label&>(part("Text_next_time")), war.nextSignUp());
    onButton("Button_join", [this] { war.join(); });
    onButton("Button_embattle", [this] { war.openLineUp(); });
    updateRecord(record_);
}

void union_battle_baoming_canzhan::updateRecord(const Value& record)
{
    record_ = record;
    members_ = Value::list();
    // The first pass takes only the player and the second everyone else. As a result, members_[0]
    // alone tells whether the player has joined.
    for (const bool own : {true, false}) // puts the player first
        for (const Value& player : record["data"].items())
            if (isMe(player) == own)
                members_.push(player);
    const int count = static_cast<int>(members_.size()), maxCount = static_cast<int>(guild::rule("gildewarmaxplayer"));
    const bool joined = isMe(members_[0]), full = count >= maxCount;
    // One of three parts is visible: the line-up button for a player who has joined, the join
    // button while there is room, and otherwise the panel about the next war.
    part("Button_join").setVisible(!joined && !full);
    part("Button_embattle").setVisible(joined);
    part("Panel_next").setVisible(!joined && full);
    if (!joined && !full)
        war::highlight(part("Button_join"));
    setLabelText("Text_count", format("%d/%d", count, maxCount));
    // Rounds up to whole rows: 12 members need (12 + 4) / 5 = 3 rows.
    list_->setTotalNum((members_.size() + perRow - 1) / perRow);
    list_->refresh();
    showLineUp();
}

void union_battle_baoming_canzhan::fill(Node& row, int number)
{
    for (int at = 1; at <= perRow; ++at) {
        Node& head = child(row, format("ProjectNode_%d", at));
        // Rows and heads count from 1, members from 0. Row 3, head 2 gives 2 * 5 + 2 - 1 = 11, the
        // twelfth member. Behind the last member the value is missing, and the head is hidden.
        const Value player = members_[(number - 1) * perRow + at - 1];
        head.setVisible(player.isRecord());
        if (!player.isRecord())
            continue;
        head.data().set("id", player["id"]);
        mainRoleHeadIcon& icon = *head.findAttachment<mainRoleHeadIcon>();
        icon.setRoleId(player["roleType"]);
        icon.setQuality(player["quality"].integer(1));
        icon.setHuanHua(player["roleType"], isMe(player) ? gROLEDATA["RoleData"]["HuanHua"]["Select"] : Value(0));
        war::showPlayerName(child<Label>(head, "name"), player);
    }
}

void union_battle_baoming_canzhan::showLineUp()
{
    // The player always takes the first of the five portraits. The heroes at indexes 0 to 3 follow
    // in `role_2` to `role_5`, and a slot without a hero is hidden.
    part("role_1").findAttachment<roleHeadIcon>()->showHero(gROLEDATA["RoleData"]);
    for (int at = 0; at < heroesInTeam; ++at) {
        Node& head = part(format("role_%d", at + 2));
        const Value hero = sMercenaryData.getItemByKey(sUnionBattle[at]);
        head.setVisible(hero.isRecord());
        if (hero.isRecord())
            head.findAttachment<roleHeadIcon>()->showHero(hero);
    }
}

void union_battle_baoming_canzhan::showMember(const Value& id)
{
    // A tap on the player's own head does nothing, not even a sound.
    if (id.id() == gROLEDATA["UserID"].id())
        return;
    BUTTON_SOUND();
    const Value member = war.guildScene().getMemDataById(id);
    // If this member has left the guild in the meantime, only their id is known.
    memInfo::open(node(), war.guildScene(), member.has("id") ? member : Value::record({{"id", id}}));
}

// --- the page before a battle ---

void union_battle_buzhen::onAttach()
{
    const bool isCommander = record_["data"]["leader"].id() == gROLEDATA["UserID"].id();
    // Both signs must be bound before updateRecord(), which uses them without checking for null.
    binding<sign>(part("sign_own"));
    binding<sign>(part("sign_enemy"));
    dynamic_cast<Sprite&>(part("Sprite_round"))
        .setPicture(war::roundPicture(record_["round"].integer(), record_["score"].integer()));
    setLabelText("Text_prompt", isCommander ? "你是本届公会战的公会领袖，快去分配阵容吧！" : "战斗已经开始，快去看看阵型吧！");
    if (isCommander)
        war::highlight(part("Button_team"));
    // The box gets a tag because this page keeps no pointer to it. The countdown in updateRecord()
    // finds it by this tag.
    onButton("Button_team", [this] {
        war.open<union_battle_tiaozheng_duiwu>(war, war.unionBattleData()).setTag(union_battle_tiaozheng_duiwu::tag);
    });
    updateRecord(record_);
}

void union_battle_buzhen::updateRecord(const Value& record)
{
    record_ = record;
    part("sign_own").findAttachment<sign>()->showGuild(war.guild()["flag"]);
    part("sign_enemy").findAttachment<sign>()->showGuild(record["data"]["enemyFlag"]);
    // When the stage ends, the box for arranging the lines is closed too, if it is still open.
    countDown(dynamic_cast<Label&>(part("Text_time")), war.stageEnd(),
        [this] { war.guildScene().removeChildren(union_battle_tiaozheng_duiwu::tag); });
}

// --- the three lines ---

WarLines::WarLines(const Value& members, const Value& storedLines, bool isCommander) : isCommander_(isCommander)
{
    // Everybody starts in the roster, and the stored ids then pull members out of it. Each member
    // is therefore in exactly one of the four lists.
    for (const Value& player : members.items())
        membersByLine_[0].push_back(player);
    for (int line = 0; line < lines; ++line)
        for (const Value& id : storedLines[line].items()) {
            const auto found = std::ranges::find_if(membersByLine_[0],
                [&id](const Value& player) { return id.id() != 0 && player["id"].id() == id.id(); });
            // Skips empty places, ids that are no longer among the members, and repeated ids,
            // whose member has already left the roster. Members beyond the sixth of a line stay in
            // the roster. Gaps close: the ids 5, 0, 8 fill places 0 and 1.
            if (found == membersByLine_[0].end() || membersByLine_[line + 1].size() >= places)
                continue;
            membersByLine_[line + 1].push_back(*found);
            membersByLine_[0].erase(found);
        }
}

// Any place outside the list gives a missing value, including -1. The line itself isn't checked
// and must be 0 to 3.
Value WarLines::memberAt(Spot spot) const
{
    const auto& line = membersByLine_[spot.line];
    return spot.place >= 0 && spot.place < static_cast<int>(line.size()) ? line[static_cast<std::size_t>(spot.place)]
                                                                         : Value();
}

void WarLines::tap(Spot spot)
{
    if (!isCommander_) {
        selectedSpot_ = spot;
        return;
    }
    // Taking the selection out first means that each second tap ends it, whether or not somebody
    // moves. A second tap on the same spot just deselects it.
    const auto from = std::exchange(selectedSpot_, std::nullopt);
    if (!from)
        selectedSpot_ = spot;
    else if (memberAt(*from).isRecord() && *from != spot)
        move(*from, spot);
}

// Moves a member to another place, or swaps two members. If a place becomes empty, the members behind it move up.
void WarLines::move(Spot from, Spot to)
{
    // `from` must hold a member, which tap() has checked; `taken` would otherwise point outside
    // the list.
    auto &source = membersByLine_[from.line], &target = membersByLine_[to.line];
    const auto taken = source.begin() + from.place;
    if (from.line == 0 && to.line == 0)
        return;
    // The roster has no fixed places, so the member goes to its end, even if another member's row
    // was tapped.
    if (to.line == 0) {
        target.push_back(*taken);
        // An occupied place leads to a swap, also with a roster member. In a full line all six
        // places are occupied, so no line can grow beyond six.
        source.erase(taken);
    } else if (to.place < static_cast<int>(target.size()))
        std::swap(*taken, target[static_cast<std::size_t>(to.place)]);
    else {
        // Source and target may be the same line, so the member is copied and erased before being
        // appended. In a line a, b, c, moving a to place 5 gives b, c, a.
        const Value player = *taken;
        source.erase(taken);
        target.push_back(player);
    }
}

void WarLines::distributeAll()
{
    std::vector<Value> everybody;
    // Members already in a line come before the roster, so they keep a place if there are more
    // than 18 members.
    for (const int line : {1, 2, 3, 0}) {
        everybody.insert(everybody.end(), membersByLine_[line].begin(), membersByLine_[line].end());
        membersByLine_[line].clear();
    }
    for (std::size_t at = 0; at < everybody.size(); ++at)
        membersByLine_[at < lines * places ? at % lines + 1 : 0].push_back(everybody[at]);
    // The spots now hold other members, so an old selection would move the wrong one.
    selectedSpot_.reset();
}

// Returns the same shape that the constructor reads as `storedLines`. Members stand without gaps,
// so the zeros come at the end of each line.
Value WarLines::storedIds() const
{
    const Value all = Value::list();
    for (int line = 1; line <= lines; ++line) {
        const Value ids = Value::list();
        for (int place = 0; place < places; ++place)
            ids.push(memberAt({line, place})["id"].id());
        all.push(ids);
    }
    return all;
}

// `lines_` is built with `isCommander_`, so that field must stay declared before it in the class.
union_battle_tiaozheng_duiwu::union_battle_tiaozheng_duiwu(unionbattle& war, const Value& record)
    : baseUI("ui_union/l_union_tiaozheng_duiwu", &war.guildScene()), war_(war),
      isCommander_(record["data"]["leader"].id() == gROLEDATA["UserID"].id()),
      lines_(record["data"]["zhen"], record["data"]["zhenxing"], isCommander_)
{
    // The spot is passed as a function and evaluated on each tap, because a roster row stands for
    // different places over time.
    const auto bind = [this](Node& place, std::function<WarLines::Spot()> spot) {
        binding<mainRoleHeadIcon>(child(place, "head"));
        child<Widget>(place, "touch").onTap([this, spot = std::move(spot)] {
            BUTTON_SOUND();
            handleTap(spot());
        });
    };
    for (int line = 1; line <= WarLines::lines; ++line)
        for (int place = 0; place < WarLines::places; ++place)
            bind(child(child(page(), format("Panel_line%d", line)), format("place_%d", place + 1)),
                [line, place] { return WarLines::Spot{line, place}; });
    roster_ = &binding<listViewEx>(child(page(), "ListView"));
    for (Node* row : roster_->list().items())
        bind(*row, [this, row] {
            // The list callback below stores the row's current place in its tag. Rows behind the
            // last member all become place -1, so they count as one empty spot.
            const int place = row->tag();
            return WarLines::Spot{0, place < static_cast<int>(lines_.roster().size()) ? place : -1};
        });
    roster_->setDataChangeCallback([this](Node& row, int entry) {
        row.setTag(entry - 1);
        showPlace(row, lines_.memberAt({0, entry - 1}), lines_.selectedSpot() == WarLines::Spot{0, entry - 1});
    });

    Label& leader = child<Label>(page(), "Text_leader");
    leader.setText("空");
    for (const Value& player : record["data"]["zhen"].items())
        if (player["id"].id() == record["data"]["leader"].id())
            war::showPlayerName(leader, player);
    child<Label>(page(), "Text_prompt").setText(isCommander_ ? "选择角色后再点击空位进行移动！" : "只有团队指挥可以调整阵容！");
    countDown(child<Label>(page(), "Text_time"), war.stageEnd());
    for (const char* button : {"Button_auto", "Button_save"})
        child(page(), button).setVisible(isCommander_);
    child<Widget>(page(), "Button_auto").onTap([this] {
        BUTTON_SOUND();
        lines_.distributeAll();
        showAll();
    });
    child<Widget>(page(), "Button_save").onTap([this] {
        BUTTON_SOUND();
        saveLines();
    });
    closedBy(page(), {"Button_close"});
    // The first call shows all lines, but also selects the empty place {0, -1}. The second call ends this selection,
    // because otherwise the commander's first tap on a member would only do that.
    handleTap({0, -1});
    handleTap({0, -1});
}

void union_battle_tiaozheng_duiwu::handleTap(WarLines::Spot spot)
{
    // The member is read before tap(), which may put somebody else in this spot. The details thus
    // belong to the member who was tapped.
    const Value player = lines_.memberAt(spot);
    Node& info = child(page(), "Panel_info");
    info.setVisible(player.isRecord());
    if (player.isRecord()) {
        war::showPlayerName(child<Label>(info, "Text_name"), player);
        child<Label>(info, "Text_force").setText(Value(player["zhandouli"].number()).toText());
    }
    lines_.tap(spot);
    showAll();
}

void union_battle_tiaozheng_duiwu::showPlace(Node& place, const Value& player, bool chosen)
{
    for (const char* part : {"head", "name", "force"})
        child(place, part).setVisible(player.isRecord());
    child(place, "empty").setVisible(!player.isRecord());
    // An empty place can be selected, but it is never marked.
    child(place, "select").setVisible(chosen && player.isRecord());
    if (!player.isRecord())
        return;
    mainRoleHeadIcon& head = *child(place, "head").findAttachment<mainRoleHeadIcon>();
    head.setRoleId(player["roletype"]);
    head.setLevel(player["lev"], true);
    head.setQuality(player["quality"].integer(1));
    war::showPlayerName(child<Label>(place, "name"), player);
    child<Label>(place, "force").setText(Value(player["zhandouli"].number()).toText());
}

void union_battle_tiaozheng_duiwu::showAll()
{
    for (int line = 1; line <= WarLines::lines; ++line) {
        Node& panel = child(page(), format("Panel_line%d", line));
        child<Label>(panel, "Text_count")
            .setText(format("(%d/%d)", static_cast<int>(lines_.line(line).size()), WarLines::places));
        // One tap can change two lines and close up the places behind a member, so all places are
        // redrawn instead of only the tapped one.
        for (int place = 0; place < WarLines::places; ++place)
            showPlace(child(panel, format("place_%d", place + 1)), lines_.memberAt({line, place}),
                lines_.selectedSpot() == WarLines::Spot{line, place});
    }
    // The roster always has an empty place at its end. The commander taps it to take a member out of a line.
    roster_->setTotalNum(std::max<std::size_t>(WarLines::places, lines_.roster().size() + 1));
    roster_->refresh();
}

// Sends the ids of all three lines at once. The war's data is requested again after a failure as
// well as after a success.
void union_battle_tiaozheng_duiwu::saveLines()
{
    gNet.request(*this, Value::record({{"cmd", CLI_UNION_BATTLE_BUZHEN}, {"data", lines_.storedIds()}}),
        [this](const Value& reply) {
            sceneFun.toast(isSuccess(reply) ? "阵容保存成功！" : "阵容没有保存，请重试！");
            war_.getUnionBattleinfo(); // otherwise, the box would show the old lines if it is soon opened again
        });
}

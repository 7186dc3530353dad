/*
 * Draws the battlefield from the war's latest data and starts the replay of a duel. The
 * constructor prepares portraits, taps and the auto-watch check box and draws the given record.
 * After that, update() redraws from `war_` about once a second until the battle stage or the round
 * has passed. Each redraw goes through showField(), which treats the lines one by one: members,
 * health, state and then the automatic opening of the player's own duel. This opening and a tap on
 * a line both end in touchBattle().
 */
#include "scene/unionwar/field.h"

#include "common/glocal.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "engine/controls.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/scenefun.h"
#include "scene/unionwar/rounds.h"
#include "scene/unionwar/sign.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <cmath>

namespace {

// These values are compared with the `state` in a duel's data, so their numbers must not change.
enum LineState { Lost, Won, Fights, Nobody = -1 };
constexpr int lines = 3, places = 6, fightTag = 121, ownHeadTag = 1061;
constexpr const char* countLabels[] = {"Text", "Text_0", "Text_1"};
constexpr const char* autoWatchSetting = "config_auto_battle";

// Id of the opponent in the player's last duel, or 0. It prevents the player's duel from being shown automatically a
// second time when the player closes the battlefield and opens it again.
std::int64_t lastOpponent = 0;
const ClearedAtSignOut clearLastOpponent([] { lastOpponent = 0; });

// Lists the role types of both sides, red before blue: first the side's own `RoleType`, then the
// id of each hero in its line-up. Duplicates stay in the list.
Value rolesOf(const Value& fight)
{
    const Value roles = Value::list();
    for (const char* side : {"redData", "blueData"}) {
        roles.push(fight[side]["RoleType"]);
        for (const Value& hero : fight[side]["unionembattle"].items())
            roles.push(hero["id"]);
    }
    return roles;
}

} // namespace

union_battling_zhankuang::union_battling_zhankuang(unionbattle& war, const Value& record)
    : baseUI("ui_union/l_union_battling_info", &war.guildScene()), war_(war), openingRecord_(record)
{
    // All 36 portraits (3 lines, 6 places, 2 sides) get their icon before the first showField(),
    // because showSide() and showHealth() use the attached icon without checking for null.
    for (int line = 1; line <= lines; ++line) {
        for (int place = 1; place <= places; ++place)
            for (const bool own : {true, false})
                binding<mainRoleHeadIcon>(headNode(line, place, own));
        // The data is read at the moment of the tap. A line without a duel at opening time can
        // therefore be watched as soon as its first duel runs.
        child<Widget>(field(), format("Panel_%d", line)).onTap([this, line] {
            BUTTON_SOUND();
            hasDuel(war_.unionBattleData()["data"], line) ? touchBattle(line) : sceneFun.toast("这里还没有交手");
        });
    }
    binding<sign>(child(field(), "ProjectNode_1")).showGuild(war.guild()["flag"]);
    binding<sign>(child(field(), "ProjectNode_1_0")).showGuild(record["data"]["enemyFlag"]);
    CheckBox& autoWatch = child<CheckBox>(field(), "CheckBox_1_0");
    // The stored choice is set before the handler is attached, so restoring it can't play the
    // sound or write the setting. It must also be set before showField(), because openOwnDuel()
    // reads this check box.
    autoWatch.setChecked(gLocal.getCommParam({"SystemPushMessageConfig", autoWatchSetting}).boolean());
    autoWatch.onChange([](bool on) {
        BUTTON_SOUND();
        gLocal.setCommParam(on, {"SystemPushMessageConfig", autoWatchSetting});
    });
    closedBy(field(), {"Button_2"});
    showField(record["data"]);
    showScaleEffect(&field());
}

void union_battling_zhankuang::update(double dt)
{
    constexpr int battle = 6;
    baseUI::update(dt);
    // Stage and round are checked on each call, before the one-second limit, so the box closes as
    // soon as the battle it was opened for is no longer current.
    const Value newest = war_.unionBattleData();
    if (newest["stage"].integer() != battle || newest["round"] != openingRecord_["round"])
        return remove();
    const double now = gTime.getServerTime();
    if (now - lastUpdate_ < 1 || !newest["data"].isRecord())
        return;
    // Only a real redraw moves this time forward. If the data is missing, the next call tries
    // again at once.
    lastUpdate_ = now;
    showField(newest["data"]);
}

void union_battling_zhankuang::showField(const Value& data)
{
    const auto [own, other] = lineScore(data["fight"]);
    child<Label>(field(), "AtlasLabel_1").setText(std::to_string(own));
    child<Label>(field(), "AtlasLabel_1_0").setText(std::to_string(other));
    for (int line = 1; line <= lines; ++line) {
        const Value duel = data["fight"][line - 1];
        // A missing state counts as Nobody here, so only a running duel keeps its front member
        // standing in showSide().
        const bool fights = duel["state"].integer(Nobody) == Fights;
        const int left = showSide(data["left"], line, true, fights);
        const int right = showSide(data["right"], line, false, fights);
        child<Label>(field(), countLabels[line - 1]).setText(std::to_string(left) + ":" + std::to_string(right));
        showHealth(duel, line);
        showState(duel, line);
        openOwnDuel(data, line);
    }
}

// Fills the six portraits of one side of a line and counts the members still standing. The id 0
// marks an empty place, which is hidden and not counted.
int union_battling_zhankuang::showSide(const Value& side, int line, bool own, bool fights)
{
    int standing = 0;
    for (int place = 1; place <= places; ++place) {
        Node& face = headNode(line, place, own);
        const Value id = side["zhenxing"][line - 1][place - 1], member = side["data"][id.toText()];
        face.setVisible(id.id() != 0);
        if (id.id() == 0)
            continue;
        // State 0 means out, except for the front member while the duel runs. With two members of
        // states 0 and 1, the count is 2 during the duel and 1 otherwise.
        const bool out = member["state"].integer() == 0 && !(place == 1 && fights);
        standing += !out;
        mainRoleHeadIcon& icon = *face.findAttachment<mainRoleHeadIcon>();
        icon.setRoleId(member["roletype"]);
        icon.setLevel(member["lev"], true);
        icon.setQuality(member["qulity"].integer(1));
        // The front portrait is left alone here, because showHealth() grays it according to the
        // duelist's health.
        if (place > 1)
            icon.enableGray(out);
        // A portrait belongs to a place, not to a member, so another member may appear in it after
        // a redraw. The glow is therefore removed from everyone else, and the tag prevents a
        // second one on the player.
        const bool me = own && id.id() == gROLEDATA["UserID"].id();
        if (!me)
            face.removeChildren(ownHeadTag);
        else if (!face.findTag(ownHeadTag)) {
            SP& glow = face.add(SP::create("ui_0061"), -1); // marks the player's own portrait
            glow.setTag(ownHeadTag);
            glow.setScale(1.6);
            glow.setPosition(face.width() / 2, face.height() / 2);
            glow.setAnimation(0, "1_9", true);
        }
    }
    return standing;
}

union_battling_zhankuang::Health union_battling_zhankuang::healthOf(const Value& line, double now)
{
    constexpr double secondsPerSample = 5;
    const Value samples = line["hpInfo"];
    // Without samples, the stored rates count, and a missing rate means full health.
    if (!samples.isList()) {
        const double own = line["truehprate1"].number(100), other = line["truehprate2"].number(100);
        return {own, other, own <= 0, other <= 0};
    }
    // Each sample covers five seconds. With a start at 1000 and the time 1012, floor(12 / 5) gives
    // index 2, the third sample.
    const double at = std::floor((now - line["beginTime"].number()) / secondsPerSample);
    const Value own = samples[0], other = samples[1];
    // The index must exist in both lists, so the shorter one sets the limit. Within it, nobody is
    // marked as defeated, even at 0 percent.
    if (at >= 0 && at < static_cast<double>(std::min(own.size(), other.size())))
        return {own[static_cast<int>(at)].number(), other[static_cast<int>(at)].number()};
    // An empty list counts as 100 percent, so it doesn't mark its duelist as defeated.
    const auto last = [](const Value& list) { return list.empty() ? 100 : list[list.size() - 1].number(); };
    return {last(own), last(other), last(own) <= 0, last(other) <= 0};
}

void union_battling_zhankuang::showHealth(const Value& line, int number)
{
    const Health health = healthOf(line, gTime.getServerTime());
    for (const auto& [own, percent, out] :
        {std::tuple{true, health.own, health.isOwnDefeated}, {false, health.other, health.isOtherDefeated}}) {
        Node& front = headNode(number, 1, own);
        front.findAttachment<mainRoleHeadIcon>()->enableGray(out);
        child<LoadingBar>(front, format("LoadingBar_%d", number)).setPercent(percent);
    }
}

void union_battling_zhankuang::showState(const Value& line, int number)
{
    Node& duelPanel = child(field(), format("Panel_%d", number));
    // A missing state counts as undecided here, so the line shows the waiting panel until samples
    // arrive.
    const auto state = line["state"].integer(Fights);
    const bool decided = state == Won || state == Lost || state == Nobody;
    const bool isFighting = !decided && line["hpInfo"].isList();
    Node& waitPanel = child(duelPanel, "Panel");
    waitPanel.setVisible(!decided && !isFighting);
    const double left = line["beginTime"].number() - gTime.getServerTime();
    // Rounding up keeps the countdown at 1 or more until the start: 2.3 seconds left are shown as
    // 3. Once the time is up but no samples have come, the general waiting text appears.
    child<Label>(waitPanel, "Text").setText(left > 0 ? format("%d秒后开战", static_cast<int>(std::ceil(left))) : "等待开战");
    child(duelPanel, "Sprite_victory").setVisible(state == Won);
    child(duelPanel, "Sprite_failure").setVisible(state == Lost || state == Nobody);
    // The animation is added once and found again by its tag; adding it on each redraw would pile
    // up copies.
    if (!isFighting)
        duelPanel.removeChildren(fightTag);
    else if (!duelPanel.findTag(fightTag)) {
        SP& blades = duelPanel.add(SP::create("ui_0548"));
        blades.setTag(fightTag);
        blades.setPosition(duelPanel.width() / 2, duelPanel.height() / 2);
        blades.setAnimation(0, format("%d_2", number), true);
    }
}

void union_battling_zhankuang::openOwnDuel(const Value& data, int line)
{
    constexpr double delaySeconds = 1.5;
    const auto front = [&data, line](const char* side) { return data[side]["zhenxing"][line - 1][0].id(); };
    // The exchange comes last, so the opponent is remembered only when the player's own duel has
    // samples. The first redraw with opponent 42 replaces the old id and goes on; the next one
    // finds 42 and stops here.
    if (front("left") != gROLEDATA["UserID"].id() || front("right") == 0 || !data["fight"][line - 1]["hpInfo"].isList()
        || std::exchange(lastOpponent, front("right")) == front("right"))
        return;
    // The opponent is already remembered at this point. Switching the setting on during a duel
    // therefore takes effect from the next opponent on.
    if (!child<CheckBox>(field(), "CheckBox_1_0").checked())
        return;
    ownDuelLine_ = line;
    ownDuelTimer_ = after(delaySeconds, [this, line] { touchBattle(line); });
}

// Samples prove a current duel. Otherwise, a member with state 0 on either side shows that one has
// already been fought on this line.
bool union_battling_zhankuang::hasDuel(const Value& data, int line)
{
    if (data["fight"][line - 1]["hpInfo"].isList())
        return true;
    for (const Value& side : {data["left"], data["right"]})
        for (const Value& id : side["zhenxing"][line - 1].items())
            if (id.id() != 0 && side["data"][id.toText()]["state"].integer() == 0)
                return true;
    return false;
}

void union_battling_zhankuang::touchBattle(int line)
{
    if (line == ownDuelLine_)
        cancel(ownDuelTimer_); // otherwise, the replay would open again after the player has watched it
    // The enemy's id may come from the opening record, because update() closes the box when the
    // round changes.
    gNet.request(*this,
        Value::record({{"cmd", CLI_UNION_BATTLE_FIGHT_DATA}, {"unionA", war_.guild()["id"]},
            {"unionB", openingRecord_["data"]["enemyId"]}, {"line", line}}),
        [](const Value& reply) {
            if (!isSuccess(reply))
                return sceneFun.toast("获取战斗数据失败！");
            gBattleModule.begin(battleMode::guildWar, reply.clone(), rolesOf(reply));
        });
}

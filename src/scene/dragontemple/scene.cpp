/*
 * Draws the temple from one shared record and turns taps into requests to the server. show()
 * redraws tower, floor, team and counters from that record, so code that changes the record has to
 * call show() afterwards. Answers arrive in two ways: gNet.request passes them to a callback,
 * while the start and reset commands go out with SendPack and are picked up in update().
 * offerBuff() compares the buffs already chosen with those due and opens a choice box until the
 * two agree. While a sweep runs, the cleared floors are estimated from the remaining time, and
 * climbing, sweeping and resetting are refused.
 */
#include "common/screens.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "engine/tapguard.h"
#include "net/gnet.h"
#include "progress/vip.h"
#include "scene/base/basescene.h"
#include "scene/base/messageboxes.h"
#include "scene/base/promptbox.h"
#include "scene/common/countdown.h"
#include "scene/common/heroes/bufficon.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/dragontemple/temple.h"
#include "scene/embattle/embattleui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "base/number.h"
#include "rules/commands.h"

#include <algorithm>
#include <cmath>

// The screen of the dragon temple. It shows the tower with its floors, the rewards of the next floor, and the player's
// team.

namespace {

constexpr int floorsPerSection = 5, props = 4, heads = 5;
int intRule(std::string_view name) { return static_cast<int>(rule(name)); }
constexpr Colour bright{255, 226, 122}, plain{255, 246, 224};

// Returns the fixed rewards of a floor. The floor also gives a random reward, which is not included.
Value rewardsOf(const Value& floor)
{
    // Each call builds a new list, so SweptFloors can append the random reward without touching
    // the config row. Empty slots are skipped: with ids 5, 0, 7, 0 the result has two entries, not
    // four.
    const Value items = Value::list();
    for (int at = 1; at <= props; ++at)
        if (const Value id = floor[format("propID%d", at)]; id.id() != 0)
            items.push(Value::record({{"id", id}, {"count", floor[format("propNum%d", at)]}}));
    return items;
}

void showItems(const Node& parent, const Value& items, int places)
{
    // Runs over the places, not the items, so that places left over from an earlier, longer list
    // are hidden again.
    for (int at = 0; at < places; ++at) {
        Node& node = child(parent, format("prop%d", at + 1));
        const Value item = items[at];
        node.setVisible(item.isRecord());
        if (!item.isRecord())
            continue;
        // The same node is filled again on every redraw, so an icon that is already attached is
        // reused and a new one is bound only the first time.
        propIcon& icon = node.findAttachment<propIcon>() ? *node.findAttachment<propIcon>() : binding<propIcon>(node);
        icon.setPropInfo(item["id"], item["count"]);
        icon.onTap([](const Value& id) { Prop_tips_UI::open(id); });
    }
}

// --- boxes ---

// Box in which the player chooses one of three buffs (the dragon's words). The buff lasts until the end of the current
// section of five floors.
class BuffBox : public baseUI {
public:
    BuffBox(Node* scene, std::function<void()> chosen) : baseUI("ui_dragonTemple/l_buff", scene)
    {
        // The choice comes from the row of the last cleared floor, not of the next one. After
        // floor 7 the three buffs are those of row 7.
        const Value floor = temple::floorRow(temple::clearedFloors());
        child<Label>(getChildByName("box"), "hint").setText(format("选一句，带到第%d层", floor["highestFloor"].integer()));
        for (int at = 1; at <= 3; ++at) {
            Widget& scale = child<Widget>(getChildByName("box"), format("buff_%d", at));
            const Value buff = cfg("buff", floor[format("buff%d", at)]);
            const std::string picture = buff["icon"].text();
            child<Sprite>(scale, "icon").setPicture("images/buff/" + picture);
            child<Sprite>(scale, "scale").setPicture("images/ui/dragontemple/scale-" + picture);
            child<Label>(scale, "name").setText(buff["name"].text());
            child<Label>(scale, "text").setText(buff["attribute_desc"].text());
            scale.onTap([this, &scale, id = buff["id"], chosen] { chooseBuff(scale, id, chosen); });
            // The three scales start invisibly small and grow one after another. Their delays are
            // 0.1, 0.2 and 0.3 seconds, so the last one is full size after 0.6 seconds.
            scale.setScale(0);
            // The player may still be tapping through the results of the last fight. These taps must not choose a buff.
            const Action ignoreTaps = [] { tapGuard().ignoreQuickTaps(); };
            scale.run(sequence({delay(0.1 * at), scaleTo(0.3, 1).ease(backOut), ignoreTaps}));
        }
    }

private:
    void chooseBuff(Widget& scale, const Value& id, const std::function<void()>& chosen)
    {
        // The box stays open for about 0.45 seconds while the chosen scale pulses. Without this
        // flag, a second tap in that time would add a second buff.
        if (std::exchange(hasChosen_, true))
            return;
        STAR_SOUND(3);
        // The buff is pushed into the list inside the record, because offerBuff() compares the
        // size of that list with the number due. The whole list is then saved, not just the new
        // buff.
        const Value buffs = temple::record().ensureList("SkillBuff");
        buffs.push(id);
        gPLAYER.setDTEmbattleBuff(buffs);
        for (int at = 1; at <= 3; ++at)
            if (Node& other = child(getChildByName("box"), format("buff_%d", at)); &other != &scale)
                other.run(fadeOut(0.2));
        // The box closes before the callback runs, since the callback may lead to the next
        // BuffBox.
        scale.run(sequence({scaleTo(0.15, 1.12), scaleTo(0.15, 1), delay(0.15), [this, chosen] {
            close();
            chosen();
        }}));
    }
    bool hasChosen_ = false;
};

// Box with the rewards of all floors that one sweep has cleared. A sweep clears floors without fights.
class SweptFloors : public baseUI {
public:
    SweptFloors(Node* scene, std::int64_t from, const Value& randomRewards) : baseUI("ui_dragonTemple/l_swept", scene)
    {
        // The number of random rewards decides how many floors are listed: one row for each.
        const auto count = randomRewards.size();
        child<ListView>(getChildByName("PanelBase"), "list")
            .showEntries(count, [from, randomRewards, count](Node& row, std::size_t entry) {
                // The highest floor comes first. With `from` 11 and three rewards, entry 0 has
                // place 2 and shows floor 13, and entry 2 shows floor 11. The same place picks the
                // random reward, so both stay in step.
                const auto place = count - 1 - entry;
                const std::int64_t floor = from + static_cast<std::int64_t>(place);
                const Value items = rewardsOf(temple::floorRow(floor));
                // The random reward follows directly after the fixed ones, which is why each row
                // offers one place more than `props`.
                items.push(randomRewards[place]);
                child<Label>(row, "floor").setText(format("第%d层", floor));
                showItems(row, items, props + 1);
            });
        closedBy(getChildByName("PanelBase"), {"button"});
    }
};

} // namespace

class dragonTemple : public baseScene, public EmbattleHost {
public:
    dragonTemple();
    Node& embattleNode() override { return *this; }
    void hideEmbattleUI() override;
    void onEnter() override;
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

private:
    Node& coins() const { return child(child(getChildByName("money"), "PanelBase"), "Panel_FenChen"); }
    void setTapHandler(std::string_view name, void (dragonTemple::*handler)());
    void show();
    void showTower(std::int64_t cleared);
    void showFloor(const Value& floor);
    void showBuffs(const Value& floor);
    void showTeam();
    void showSweep();
    std::int64_t sweptFloors() const;
    void offerBuff();
    void closeLastFight();

    void climb();
    void changeLineUp();
    void sweep();
    void endSweep();
    void reset();
    void openShop();
    void explain();
    void leave();

    goldAndToken* money_ = nullptr;
    // A weak reference, so it turns empty when the line-up screen is destroyed. While it is set,
    // changeLineUp() opens no second screen, and update() offers incoming packets to the line-up
    // first.
    Weak<embattleUI> lineUp_;
    // Tells offerBuff() that a choice is still open, so that a redraw in the meantime does not
    // stack another box on top.
    Weak<Node> buffBox_;
    // The starting value -1 matches no result of sweptFloors(), which is at least 0, so the first
    // comparison during a sweep leads to a redraw.
    std::int64_t shownFloors_ = -1; // how many floors the tower shows as cleared
};
const screens::Registered<dragonTemple> registered("dragonTemple");

dragonTemple::dragonTemple() : baseScene("ui_dragonTemple/l_main")
{
    setName("dragonTemple");
    // showTeam() reads this global list, so it is loaded before anything below can lead to a
    // redraw.
    sDTEmbattle = gPLAYER.getDTEmbattle();
    money_ = &binding<goldAndToken>(getChildByName("money"));
    money_->showLongBi();
    dynamic_cast<Widget&>(coins()).onTap([this] { openShop(); });
    child<Sprite>(getChildByName("tower"), "here")
        .setPicture(format("images/stage/pin-%s.png", gPLAYER.playerPictureName()));
    setTapHandler("back", &dragonTemple::leave);
    setTapHandler("rules", &dragonTemple::explain);
    setTapHandler("shop", &dragonTemple::openShop);
    setTapHandler("sweep", &dragonTemple::sweep);
    setTapHandler("reset", &dragonTemple::reset);
    setTapHandler("lineup", &dragonTemple::changeLineUp);
    setTapHandler("climb", &dragonTemple::climb);
    keepUpToDate(*this, [this] {
        show();
        offerBuff(); // also restores the buff that the player has chosen for the next fight
    });
}

void dragonTemple::setTapHandler(std::string_view name, void (dragonTemple::*handler)())
{
    getChildByName<Widget>(name).onTap([this, handler] {
        BUTTON_SOUND();
        (this->*handler)();
    });
}

void dragonTemple::onEnter()
{
    baseScene::onEnter();
    closeLastFight();
}

// A fight that the player has left before its end is reported to the server as lost.
void dragonTemple::closeLastFight()
{
    // An empty or absent flag means that no fight is open, and then nothing is sent.
    const Value flag = temple::record()["ZhanDouFlag"];
    if (flag.isNull() || flag == "")
        return;
    gNet.request(*this, Value::record({{"cmd", CLI_LMSD_END}, {"win", 0}, {"flag", flag}}), [this](const Value&) {
        // Emptying the flag in the local record keeps the next onEnter() from reporting the same
        // fight again.
        temple::record().set("ZhanDouFlag", "");
        show();
    });
}

// --- display ---

void dragonTemple::show()
{
    const Value state = temple::record();
    // During a sweep the tower follows the estimate from the clock, so it climbs floor by floor
    // before the final result is fetched.
    const std::int64_t cleared = temple::isSweeping() ? sweptFloors() : temple::clearedFloors();
    showTower(cleared);
    // Above the top floor there is no next row. The page then keeps showing the last cleared floor
    // instead of an empty one.
    showFloor(temple::floorRow(cleared + 1).isRecord() ? temple::floorRow(cleared + 1) : temple::floorRow(cleared));
    showTeam();
    money_->updateInfo();
    showSweep();
    child<Label>(getChildByName("reset"), "Text")
        .setText(format("重置%d/%d", state["ChongZhiCount"].integer(), intRule("dragonTempleRefresh")));
    child<Label>(getChildByName("count"), "num")
        .setText(format("%d/%d", state["TiaoZhanCount"].integer(), intRule("dragonTempleChallenge")));
}

void dragonTemple::showTower(std::int64_t cleared)
{
    // update() compares this with the current estimate and redraws only when a floor has been
    // added.
    shownFloors_ = cleared;
    const Value rowAbove = temple::floorRow(cleared + 1);
    const Value next = rowAbove.isRecord() ? rowAbove : temple::floorRow(cleared);
    Node* here = nullptr;
    for (int at = 0; at < floorsPerSection; ++at) {
        Node& place = child(getChildByName("tower"), format("floor_%d", at + 1));
        const std::int64_t floor = next["baseFloor"].integer() + at;
        const bool isNext = floor == cleared + 1;
        // The order of the tests matters. With 7 floors cleared in a section from 6 to 10, doors 6
        // and 7 are done, 8 is now, 9 is dark and 10 is last. When floor 10 itself is next, it
        // keeps its "last" door and only the bright number marks it. Once cleared, it becomes
        // done.
        const char* door = "dark";
        if (floor <= cleared)
            door = "done";
        else if (floor == next["highestFloor"].integer())
            door = "last";
        else if (isNext)
            door = "now";
        child<Sprite>(place, "door").setPicture(format("images/ui/dragontemple/door-%s.png", door));
        Label& number = child<Label>(place, "num");
        number.setText(std::to_string(floor));
        number.setColour(isNext ? bright : plain);
        // The first place serves as a fallback and is replaced when the next floor turns up. So
        // `here` is set even when the whole tower is cleared and no place is next.
        if (isNext || !here)
            here = &place;
    }
    constexpr double pinOffset = 32;
    Node& pin = child(getChildByName("tower"), "here");
    // With no floor left to climb the pin is hidden, though it still gets a valid position.
    pin.setVisible(temple::floorRow(cleared + 1).isRecord());
    pin.setY(here->y() - pinOffset);
}

void dragonTemple::showFloor(const Value& floor)
{
    const auto best = temple::record()["MaxLayer"].integer();
    Node& page = getChildByName("page");
    child<Label>(page, "floor").setText(format("第%d层", floor["ID"].integer()));
    Label& highest = child<Label>(page, "best");
    // The line about the best floor stays hidden until the player has cleared at least one.
    highest.setVisible(best > 0);
    highest.setText(format("最高 %d层", best));
    child<Label>(page, "spec").setText(floor["Spec"].text());
    showItems(page, rewardsOf(floor), props);

    // The special reward belongs to the end of the section, whichever floor is next. For floor 7
    // with highestFloor 10, it is read from row 10.
    const Value last = temple::floorRow(floor["highestFloor"].integer());
    const Value pool = cfg("dragonTemplePropGroup", last["specialPropID"]);
    Node& special = child(page, "special");
    Node& node = child(special, "icon");
    propIcon& icon = node.findAttachment<propIcon>() ? *node.findAttachment<propIcon>() : binding<propIcon>(node);
    // One item stands for the whole pool here, so the icon is given no count.
    icon.setPropInfo(pool["showProp"]);
    icon.onTap([](const Value& id) { Prop_tips_UI::open(id); });
    child<Label>(special, "text").setText(format("%d层\n奖励", last["ID"].integer()));
    Label& name = child<Label>(special, "name");
    name.setText(pool["showTxt"].text());
    name.setColour(qualityColour(cfg("object", pool["showProp"])["quality"].integer()));
    showBuffs(floor);
}

void dragonTemple::showBuffs(const Value& floor)
{
    const Value buffs = temple::record()["SkillBuff"];
    // There are four places for five floors, because buffsDue() returns at most 4: clearing the
    // fifth floor ends the section and takes the buffs away.
    for (int at = 1; at < floorsPerSection; ++at) {
        Widget& place = child<Widget>(getChildByName("page"), format("buff_%d", at));
        // A place beyond the chosen buffs finds no config record. Its icon is hidden, and its
        // touch handler then holds a null id and opens nothing.
        const Value buff = cfg("buff", buffs[at - 1]);
        Sprite& icon = child<Sprite>(place, "icon");
        icon.setVisible(buff.isRecord());
        if (buff.isRecord())
            icon.setPicture("images/buff/" + buff["icon"].text());
        place.onTouch([id = buff["id"]](Widget& touched, TouchPhase phase) {
            if (phase == TouchPhase::Began && !id.isNull())
                buffSimpleInfo::at(touched, id);
        });
    }
    child<Label>(getChildByName("page"), "until").setText(format("到%d层为止", floor["highestFloor"].integer()));
}

void dragonTemple::showTeam()
{
    const Value team = Value::list({gROLEDATA["RoleData"]});
    // The player's own role is always first. Ids without a matching hero are skipped, so the heads
    // that follow close up without a gap.
    for (const Value& uid : sDTEmbattle.items())
        if (const Value hero = sMercenaryData.getItemByKey(uid); hero.isRecord())
            team.push(hero);
    for (int at = 0; at < heads; ++at) {
        Node& node = child(getChildByName("team"), format("hero_%d", at + 1));
        node.setVisible(team[at].isRecord());
        if (team[at].isRecord()) {
            auto* const bound = node.findAttachment<roleHeadIcon>();
            (bound ? *bound : binding<roleHeadIcon>(node)).showHero(team[at]);
        }
    }
}

// --- sweep: clears the floors that were cleared before, without fights ---

std::int64_t dragonTemple::sweptFloors() const
{
    // The end time may already lie in the past while endSweep() waits for the server. The limit at
    // 0 then keeps the estimate at the last floor.
    const double left = std::max(0.0, temple::record()["SaoDangTime"].number() - gTime.getServerTime());
    const auto lastFloor = temple::lastSweepFloor();
    // Counts back from the floor at which the sweep ends. With last floor 20, 10 seconds for each
    // floor and 35 seconds left, 3.5 is rounded up to 4 and the result is 16. Rounding up means
    // that a floor counts only when its time has fully passed. The clamp covers a remaining time
    // longer than all the floors need.
    return std::clamp<std::int64_t>(
        lastFloor - static_cast<std::int64_t>(std::ceil(left / rule("dragonTempleSwapTime"))), 0, lastFloor);
}

void dragonTemple::showSweep()
{
    const bool sweeping = temple::isSweeping();
    Node& plate = getChildByName("sweeping");
    plate.setVisible(sweeping);
    // These are the three actions whose handlers also test isSweeping() and answer with a toast,
    // so the look and the behaviour must be changed together.
    for (const char* button : {"climb", "sweep", "reset"})
    {
        getChildByName(button).setGrey(sweeping);
        getChildByName(button).setDescendantsGrey(sweeping);
    }
    // The countdown leads to endSweep(), which fetches the rewards. A sweep that ended while the
    // player was elsewhere therefore goes through the same path on the next redraw.
    if (sweeping)
        countDown(child<Label>(plate, "time"), temple::record()["SaoDangTime"].number(), [this] { endSweep(); });
}

void dragonTemple::sweep()
{
    if (temple::isSweeping())
        return sceneFun.toast("正在扫荡，请稍等");
    const std::int64_t cleared = temple::clearedFloors(), lastFloor = temple::lastSweepFloor();
    if (lastFloor == 0) // the player has never finished the first section, so a reset would not help
        return sceneFun.toast(format("打通第%d层以后才能扫荡", floorsPerSection));
    const Value clearedFloor = temple::floorRow(cleared);
    // Before the first floor is cleared there may be no row for floor 0, so the row of floor 1 is
    // used instead.
    const Value currentFloor = clearedFloor.isRecord() ? clearedFloor : temple::floorRow(cleared + 1);
    // Either test is enough to refuse: the current row already has the same swapFloor as the best
    // row, or the player stands at or above that floor. With a limit of 10 and 10 floors cleared,
    // the second test applies.
    if (currentFloor["swapFloor"].integer() == lastFloor || cleared >= lastFloor)
        return sceneFun.toast("已达到可扫荡最高层,需重置后再进行扫荡");
    gNet.request(*this, Value::record({{"cmd", CLI_LMSD_SAODANG_START}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("扫荡没能开始");
        show();
    });
}

void dragonTemple::endSweep()
{
    // Read before the request goes out, because the box must count from the first swept floor even
    // if the record has moved on when the reply arrives. A repeated request reads it afresh.
    const std::int64_t from = temple::clearedFloors() + 1;
    gNet.request(*this, Value::record({{"cmd", CLI_LMSD_SAODANG_END}}), [this, from](const Value& reply) {
        // If the server's clock is a little behind, the sweep has not ended there yet. So the request is repeated.
        if (!isSuccess(reply)) {
            after(1, [this] { endSweep(); });
            return;
        }
        GET_REWARD_SOUND();
        // Buffs saved before the sweep must go, or offerBuff() could restore them for the floor
        // reached now.
        gPLAYER.setDTEmbattleBuff(Value::list());
        SweptFloors& box = add(make<SweptFloors>(this, from, reply["items"]), LOCAL_ZORDER_SCENE_UI_TOP);
        box.showScaleEffect(&box.getChildByName("PanelBase"));
        show();
    });
}

// --- buffs (the dragon's words) ---

void dragonTemple::offerBuff()
{
    // Nothing is offered during a sweep, or while a box is open. Several calls in a row are
    // therefore harmless.
    if (temple::isSweeping() || buffBox_)
        return;
    // Example: with 3 due, 2 in the record and 3 saved, the saved list replaces the recorded one
    // and no box opens. A saved list of 4 is longer than what is due, so it is left alone and the
    // player is asked for the missing buff.
    const auto due = temple::buffsDue();
    const Value buffs = temple::record().ensureList("SkillBuff"), savedBuffs = gPLAYER.getDTEmbattleBuff();
    if (due == 0) {
        // The redraw happens only if one of the two lists held something, so a player without
        // buffs causes no extra work.
        if (!buffs.empty() || !savedBuffs.empty()) {
            temple::record().set("SkillBuff", Value::list());
            gPLAYER.setDTEmbattleBuff(Value::list());
            show();
        }
        return;
    }
    // The server receives the chosen buffs only with the next fight. Until then, they are saved on this device, and are
    // restored from there.
    if (savedBuffs.size() > buffs.size() && static_cast<std::int64_t>(savedBuffs.size()) <= due)
        temple::record().set("SkillBuff", savedBuffs);
    // The size is read from the record again, because the restored list may have just replaced the
    // one that `buffs` refers to.
    if (static_cast<std::int64_t>(temple::record()["SkillBuff"].size()) >= due)
        return show();
    // One box adds one buff. After each choice offerBuff() is scheduled again, so a player who is
    // 2 buffs behind gets two boxes in turn. The call is put off with after() because it would
    // return at once while buffBox_ still refers to the closing box.
    BuffBox& box = add(make<BuffBox>(this, [this] {
        show();
        after(0, [this] { offerBuff(); });
    }), LOCAL_ZORDER_SCENE_UI_TOP);
    box.setVisible(true);
    buffBox_ = Weak<Node>(&box);
}

// --- climbing ---

void dragonTemple::climb()
{
    if (temple::isSweeping())
        return sceneFun.toast("正在扫荡，请稍等");
    // Tested before the attempts, so that a player at the top is not asked to buy an attempt with
    // no floor left to use it on.
    if (temple::clearedFloors() >= intRule("dragonTempleMaxFloor"))
        return sceneFun.toast("当前已是最高层");
    if (temple::record()["TiaoZhanCount"].integer() <= 0) {
        // 1 is the Attempt mode of dragonMessageBox. The box sends the same start command as
        // below, but with `money` set to 1.
        screens::show("dragonMessageBox", 1);
        return;
    }
    // The buffs travel with the start request, as this is where the server learns of them. The
    // switch to the fight waits for the reply in update().
    gNet.SendPack(Value::record({{"cmd", CLI_LMSD_START}, {"money", 0}, {"SkillBuff", temple::record()["SkillBuff"]}}));
}

void dragonTemple::update(double dt)
{
    baseScene::update(dt);
    // The estimate is checked in each step, but the full redraw runs only when it differs from
    // what the tower shows.
    if (temple::isSweeping() && sweptFloors() != shownFloors_)
        show();
    // An open line-up screen sees the packet first. If it reports the packet as handled, this
    // scene leaves it alone.
    const Value packet = gNet.pdata;
    if (!packet.isRecord() || (lineUp_ && lineUp_->receive(packet)))
        return;
    switch (packet["cmd"].integer()) {
    case CLI_LMSD_START: // the player starts a fight, or has bought an attempt
        // This also covers a purchase made in dragonMessageBox, which leads straight into the
        // fight.
        if (!isSuccess(packet))
            return sceneFun.toast("龙眠神殿战斗开始失败!");
        screens::replace("climbScene");
        return;
    case CLI_LMSD_CHONG_ZHI:
        if (!isSuccess(packet))
            return sceneFun.toast("龙眠神殿重置失败!");
        return show();
    case CLI_CHANGE_LONGBI:
    case CLI_CHANGE_GOLD:
    case CLI_CHANGE_KEJIN: money_->updateInfo(); break;
    default: AnalyPack(packet);
    }
}

// --- the team ---

void dragonTemple::changeLineUp()
{
    if (lineUp_)
        return;
    // The line-up is prepared for the mission of the next floor or, at the top of the tower, of
    // the last cleared one.
    const EmbattlePurpose purpose{.missionId = temple::nextFloor()["missionID"],
        .data = Value::record({{"isDragonTemple", true}})};
    embattleUI& lineUp = add(make<embattleUI>(*this, purpose), LOCAL_ZORDER_SCENE_UI_TOP);
    lineUp.open();
    lineUp_ = &lineUp;
    // The temple is hidden while the line-up is open. hideEmbattleUI() or the "lineupchange" event
    // brings it back, so a new way to close the line-up has to do the same.
    rootNode()->setVisible(false);
}

void dragonTemple::hideEmbattleUI()
{
    if (lineUp_)
        lineUp_->remove();
    // Cleared at once, so that changeLineUp() can open the screen again without waiting for the
    // old node to go.
    lineUp_ = nullptr;
    rootNode()->setVisible(true);
}

void dragonTemple::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "lineupchange") {
        rootNode()->setVisible(true);
        showTeam();
    } else if (name == "comeForShop") {
        openShop();
    }
}

// --- reset to the first floor, and the other buttons ---

void dragonTemple::reset()
{
    // The cases are tested in a fixed order: running sweep, nothing to reset, a reset left for
    // today, a reset to buy, and last the hint about the VIP level.
    const Value state = temple::record();
    if (temple::isSweeping())
        return sceneFun.toast("正在扫荡，请稍等");
    if (temple::clearedFloors() == 0)
        return sceneFun.toast("还在门口，不用重置");
    if (state["ChongZhiCount"].integer() > 0) {
        const auto box = promptBoxSC("回到第1层重新爬，可以再拿一遍奖励。现在重置吗？");
        // The box stores this callback, so it captures a plain pointer. An owning one would make
        // the box keep itself alive.
        box->setSureCallback([box = box.get()] {
            box->remove();
            gNet.SendPack(Value::record({{"cmd", CLI_LMSD_CHONG_ZHI}}));
        });
        add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
    } else if (state["ChongZhiBuyCount"].number() < gPLAYER.getVipValue()["dragonTempleRefreshCount"].number()) {
        // 2 is the Reset mode of dragonMessageBox. With a VIP limit of 2, a player who has bought
        // 1 reset gets this box, and one who has bought 2 gets the hint below.
        screens::show("dragonMessageBox", 2);
    } else {
        keZhuanNotEnough::open("今天的重置次数用完了，提升VIP等级可以买更多次");
    }
}

void dragonTemple::openShop() { screens::show("dragonShop"); }

void dragonTemple::explain()
{
    const auto box = promptBoxS1(format("每天%d次机会，输了才会用掉一次。每五层一段，段末有大奖。", intRule("dragonTempleChallenge")));
    box->setSureCallback([box = box.get()] { box->remove(); });
    add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

void dragonTemple::leave()
{
    if (sceneFun.getFromType() == FromTypeTopBar)
        sceneFun.setFromType(0);
    sceneFun.popScene();
}

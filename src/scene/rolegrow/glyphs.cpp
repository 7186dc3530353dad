/*
 * Shows the glyphs of the selected role and passes requests and replies between the boxes and the
 * server. The boxes call the send methods, and receive() sorts the replies by command. A
 * successful reply is first written into the group, because the boxes and the refresh read their
 * values from there. group() belongs to the role that is selected now, so a reply that may arrive
 * after a change of role needs the group it was sent for. If the box for one glyph is there,
 * glyphs_info passes the outcome on to it.
 */
#include "scene/rolegrow/glyphs.h"

#include "common/spine.h"
#include "common/systems.h"
#include "data/cfgloader.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/glyphs.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/rolegrow/glyphboxes.h"
#include "scene/rolegrow/glyphinfo.h"
#include "scene/rolegrow/glyphmaster.h"
#include "scene/rolegrow/glyphsicon.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"

#include "base/number.h"

using namespace glyphs;
using System = OPEN_SYSTEM_LEVEL_TYPE;

// Plans how to spend the gold by raising the weakest glyph one level at a time. The plan is worked
// out on a local copy of the levels, so the role stays unchanged. With levels 3, 1, 2, 2, 2, 2, a
// price of 10 per level and 25 gold, the second glyph is raised twice. The cost is 20, and the new
// levels are 0, 3, 0, 0, 0, 0, where 0 means unchanged.
GlyphPlan canStrengthenGlyphs(const Value& group, std::int64_t roleLevel, double gold)
{
    const Value prices = cfg("StrengthenConsume");
    std::array<std::int64_t, slotCount> now{}, then{};
    for (std::size_t slot = 0; slot < slotCount; ++slot)
        now[slot] = then[slot] = group[slot]["Attributelevel"].integer();
    GlyphPlan plan{Value::list()};
    for (;;) {
        // Among equally weak glyphs, the one with the lowest slot comes first.
        const auto weakest = std::ranges::min_element(then);
        // If even the weakest glyph is at twice the role's level, all are. The flag is set anew in
        // each round, so it stays false when the gold or the price table ends the loop.
        if ((plan.allAtMaximum = *weakest >= 2 * roleLevel) || !prices[*weakest].isRecord())
            break;
        const double price = nextLevelPrice(prices, *weakest, group[weakest - then.begin()]["Stage"]);
        if (plan.cost + price > gold)
            break;
        plan.cost += price;
        ++*weakest;
    }
    for (std::size_t slot = 0; slot < slotCount; ++slot)
        plan.newLevels.push(then[slot] > now[slot] ? then[slot] : 0);
    return plan;
}

Glyphs::Glyphs(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_glyphs", screen)
{
    for (int slot = 1; slot <= slotCount; ++slot) {
        Widget& place = part<Widget>(format("Panel_glyphs%d", slot));
        binding<glyphs_Icon>(childNode(place, "icon"));
        onTapWithZoom(place, [this, slot] { showGlyphsInfoUI(slot); }, 1.06);
    }
    onTapWithZoom(part<Widget>("Panel_center"), [this] {
        if (isComplete(group()))
            sceneFun.getCurScene()->add(make<Glyhps_master>(sceneFun.getCurScene(), *this), LOCAL_ZORDER_SCENE_UI_TOP);
    }, 1.04);
    part<Widget>("Button_info").onTap([] {
        BUTTON_SOUND();
        sceneFun.getCurScene()->add(make<glyphs_rule_UI>(sceneFun.getCurScene()), LOCAL_ZORDER_SCENE_UI_TOP);
    });
    part<Widget>("Button_strengthen").onTap([this] {
        BUTTON_SOUND();
        strengthenAll();
    });
}

void Glyphs::updateUI()
{
    const bool stages = isCanClickSystemByType(System::GLYPHS_UP_STAGE);
    for (int slot = 1; slot <= slotCount; ++slot) {
        Node& place = part(format("Panel_glyphs%d", slot));
        const Value glyph = group()[slot - 1], row = glyphRow(glyph);
        // A glyph without a row in the table has nothing to show, so its place is hidden and the
        // rest of the round is skipped.
        place.setVisible(row.isRecord());
        if (!row.isRecord())
            continue;
        childNode(place, "icon").findAttachment<glyphs_Icon>()->setIcon(glyph["id"], glyph["Stage"]);
        // The cast below cuts off decimals: an initial value of 100 and a plus of 5.5 give 116.5
        // at level 3, shown as 116.
        const double value = row["AttributeInitial"].number()
            + glyph["Attributelevel"].number() * row["AttributePlus"].number();
        child<Label>(place, "Text_add")
            .setText(format("%s+%d", gCon.AttriIdForName(row["AttributeID"].integer()),
                static_cast<std::int64_t>(value)));
        child<Label>(childNode(place, "level"), "Text_lv").setText(format("Lv%d", glyph["Attributelevel"].integer()));
        child<Label>(place, "Text_jd_lev").setText(format("+%d", glyph["Carvedlevel"].integer()));
        childNode(place, "Image_red")
            .setVisible(stages && row["propID"].id() != 0 && getHavePropNum(row["propID"]) >= row["propNum"].number());
    }
    if (glyphs_info)
        glyphs_info->updateUI();
}

void Glyphs::showGlyphsInfoUI(int slot)
{
    if (!glyphRow(group()[slot - 1]).isRecord())
        return;
    const auto popup = make<Glyhps_info_ui>(sceneFun.getCurScene(), *this, slot);
    glyphs_info = popup.get();
    sceneFun.getCurScene()->add(popup, LOCAL_ZORDER_SCENE_UI_TOP);
}

// --- requests ---

void Glyphs::strengthenAll()
{
    const double neededLevel = rule("glyphsEnhancing");
    if (static_cast<double>(gPLAYER.getRoleLevel()) < neededLevel)
        return sceneFun.toast(format("%d级开放自动一键强化雕纹", static_cast<int>(neededLevel)));
    const GlyphPlan plan = canStrengthenGlyphs(group(), role().data["Lev"].integer(), gPLAYER.getGold());
    // A cost of 0 means that not even one level could be raised. The flag tells the two messages
    // apart.
    if (plan.cost == 0)
        return sceneFun.toast(plan.allAtMaximum ? "当前所有雕纹等级已满！" : "金币不足！");
    const auto strengthen = [this, up = plan.newLevels] {
        // The levels are the ones planned when the box opened. The value true in tempData marks a
        // request for all glyphs, and receive() tells it from a single one by that.
        sendRequest(CLI_DIAO_WEN_UP, "uid", {{"up", up}, {"tempData", true}});
    };
    sceneFun.getCurScene()->add(
        make<Glyphs_strengthen_srue_box>(sceneFun.getCurScene(), plan.cost, strengthen), LOCAL_ZORDER_SCENE_UI_TOP);
}

void Glyphs::sendUpGlyphs(const Value& newLevels) const
{
    // tempData carries the group itself, so that the reply can be stored for the right role even
    // if another one has been selected meanwhile.
    sendRequest(CLI_DIAO_WEN_UP, "uid", {{"up", newLevels}, {"tempData", group()}}, GameConnection::withoutLock);
}
void Glyphs::sendUpGlyphsCarved(const Value& ink, int count, int slot) const
{
    sendRequest(CLI_JING_DIAO_UP, "uid", {{"id", ink}, {"num", count}, {"pos", slot}});
}
void Glyphs::sendUpGlyphsStage(int slot) const { sendRequest(CLI_DIAOWEN_JINJIE, "uid", {{"pos", slot}}); }

// --- replies ---

void Glyphs::receive(const Value& reply)
{
    // Success returns from within its case. A refusal first undoes what the box assumed, then
    // breaks out to the shared message and refresh at the end, which therefore show the restored
    // values.
    switch (reply["cmd"].integer()) {
    case CLI_DIAO_WEN_UP:
        if (isSuccess(reply))
            return reply["tempData"] == true ? onRecUpGlyphsMess(reply) : onRecUpGlyphsMessOne(reply);
        if (glyphs_info)
            glyphs_info->undoStrengthening();
        break;
    case CLI_JING_DIAO_UP:
        if (isSuccess(reply))
            return onRecUpGlyphsCarvedMess(reply);
        if (glyphs_info)
            glyphs_info->undoCarving();
        break;
    case CLI_DIAOWEN_JINJIE:
        if (isSuccess(reply))
            return onRecUpGlyphsUpStage(reply);
        break;
    case CLI_CHANGE_ITEMS:
        // Has to come before updateUI(). Otherwise ink that the server has just removed would be
        // subtracted twice: with 10 in the bag and 3 used, the cell would show 4 instead of 7.
        if (glyphs_info)
            glyphs_info->handleItemChange(reply);
        [[fallthrough]];
    case CLI_CHANGE_GOLD:
        return updateUI();
    default:
        return;
    }
    sceneFun.toast("操作失败，请重试");
    updateUI();
}

// Writes the new levels into the given group, which need not be that of the selected role. A level
// of 0 means that the glyph was not raised, so its old level stays.
static void storeLevels(const Value& group, const Value& reply)
{
    for (int slot = 0; slot < slotCount; ++slot)
        if (const Value level = reply["up"][slot]; level.integer() != 0)
            group[slot].set("Attributelevel", level);
    group[strengthenMaster - 1].set("Lev", reply["StrengthenMaster"]);
}

void Glyphs::onRecUpGlyphsMessOne(const Value& reply)
{
    const Value requestedGroup = reply["tempData"].isList() ? reply["tempData"] : group();
    // Has to be compared before storeLevels() overwrites the old level of the master.
    const bool masterRose = reply["StrengthenMaster"].number() > requestedGroup[strengthenMaster - 1]["Lev"].number();
    storeLevels(requestedGroup, reply);
    if (!requestedGroup.isSameObject(group()))
        return; // another role has been selected since the request
    const auto changes = screen().updateAfterGrowthQuietly();
    if (glyphs_info)
        glyphs_info->upGlyhpsLevel(changes, masterRose);
    else if (masterRose)
        showStrengthMaster();
}

// Shows the result of strengthening all glyphs: effects on the glyphs, then the changed attributes, then a box.
void Glyphs::onRecUpGlyphsMess(const Value& reply)
{
    constexpr double boxDelay = 2;
    const double before = group()[strengthenMaster - 1]["Lev"].number();
    storeLevels(group(), reply);
    for (int slot = 1; slot <= slotCount; ++slot)
        SP::playOnce(childNode(part(format("Panel_glyphs%d", slot)), "Node_effect"), "ui_0034", "1");
    SP::playOnce(childNode(part("Panel_center"), "Node_spine_pos_0"), "ui_0033", "1");
    SP::playOnce(childNode(part("Panel_center"), "Node_spine_pos"), "ui_0035", "1");
    screen().showChangesLater(screen().updateAfterGrowthQuietly());
    // The callback below must switch these on again, or they would stay disabled after the box has
    // opened.
    screen().setRoleListAndCloseButtonEnabled(false);
    after(boxDelay, [this, reply, before, strengthened = group()] {
        screen().setRoleListAndCloseButtonEnabled(true);
        sceneFun.getCurScene()->add(
            make<Glyphs_strengthen_success_box>(sceneFun.getCurScene(), strengthened, reply, before),
            LOCAL_ZORDER_SCENE_UI_TOP);
    });
}

void Glyphs::onRecUpGlyphsCarvedMess(const Value& reply)
{
    // The master's old level is read through this entry, so the comparison has to come before the
    // new level is set.
    const Value master = group()[carvingMaster - 1];
    group()[reply["pos"].integer() - 1].set("Carvedlevel", reply["Carvedlevel"]);
    // Stays true after a further reply, because the player may use more ink before the new level has been shown.
    isupMaster |= reply["CarvedMaster"].number() > master["Lev"].number();
    master.set("Lev", reply["CarvedMaster"]);
    screen().showChangesLater(screen().updateAfterGrowthQuietly());
}

void Glyphs::showMaster()
{
    // Taking the flag and clearing it in one step opens the box once per rise, however often this
    // is called.
    if (std::exchange(isupMaster, false))
        sceneFun.getCurScene()->add(
            make<Glyphs_master_box>(sceneFun.getCurScene(), carvingMaster, group()[carvingMaster - 1]),
            LOCAL_ZORDER_SCENE_UI_TOP);
}

void Glyphs::showStrengthMaster()
{
    sceneFun.getCurScene()->add(
        make<Glyphs_master_box>(sceneFun.getCurScene(), strengthenMaster, group()[strengthenMaster - 1]),
        LOCAL_ZORDER_SCENE_UI_TOP);
}

void Glyphs::onRecUpGlyphsUpStage(const Value& reply)
{
    const Value glyph = group()[reply["pos"].integer() - 1];
    // The reply does not bring the glyph's new values, so they are set here: one stage up, with
    // levels and experience back at 0.
    glyph.set("Stage", glyph["Stage"].integer() + 1);
    for (const char* level : {"Attributelevel", "Carvedlevel", "CarvedExp"})
        glyph.set(level, 0);
    // The glyph's levels have dropped to 0, which can lower the masters too. Only a master that
    // the reply names is changed.
    for (const auto& [place, field] :
        {std::pair{strengthenMaster, "StrengthenMaster"}, {carvingMaster, "CarvedMaster"}})
        if (reply.has(field))
            group()[place - 1].set("Lev", reply[field]);
    // An open box plays its effect first and then shows the result. Without one, the result is
    // shown at once.
    if (glyphs_info)
        glyphs_info->UpGlyphsUpStage(reply);
    else
        sceneFun.getCurScene()->add(make<Glyphs_upStageBox>(sceneFun.getCurScene(), glyph, reply["props"]),
            LOCAL_ZORDER_SCENE_UI_TOP);
    screen().updateAfterGrowthQuietly();
}

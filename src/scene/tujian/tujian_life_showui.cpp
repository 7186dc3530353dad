/*
 * Shows one creature from the table "hLife" and lets the player summon, activate or deactivate it.
 * The constructor fills in the fixed texts and connects the buttons; initData redraws what depends
 * on ownership, dust and insight. A tap sends a command through sendAction. If it succeeds, a
 * handler locks the button and plays an effect that ends in initData; if it fails, initData runs
 * at once. Ownership is not stored here but looked up through ownedCreature each time.
 */
#include "scene/tujian/tujian_life_showui.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/summoning.h"
#include "rules/commands.h"
#include "rules/creatures.h"
#include "rules/gameconfigdata.h"
#include "rules/rewards.h"
#include "rules/roleattribute.h"
#include "scene/base/press.h"
#include "scene/common/keepuptodate.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/scenefun.h"
#include "scene/tujian/tujian_role_card.h"
#include "tools/soundtools.h"

#include "engine/label.h"

#include <cmath>

const screens::Registered<tujian_life_showUI> registered("tujian_life_showUI");

namespace {

constexpr double frame = 1.0 / 30;
constexpr Colour activeColour{72, 197, 255}, inactiveColour{180, 180, 180}, enoughColour{255, 255, 255};
constexpr Colour missingColour{255, 0, 0};

} // namespace

Value ownedCreature(const Value& creatureId) { return LifeList.getItemByMember("id", creatureId.id()); }
// Joins the table row with the player's own creature of that id. For a creature not yet owned,
// "data" holds whatever the lookup returns, which the popup tells apart with isRecord().
Value creatureRecord(const Value& creatureRow)
{
    return Value::record({{"jsonData", creatureRow}, {"data", ownedCreature(creatureRow["id"])}});
}

namespace {

// Returns the attributes that the creature adds at the main role's current level. Attack and spell power are left out
// if the role does not use them.
std::string attributeText(const Value& creatureRow)
{
    constexpr int attack = 101, spell = 102;
    std::string words;
    const Value bonuses = getEffectiveAttribultBySetId(creatures::attributeSetOf(creatureRow));
    const Value weights = cfg("specializationlist", getCurSpecialization());
    const double factor = creatures::attributeFactor(static_cast<double>(gPLAYER.getRoleLevel()));
    // Each bonus is multiplied by the level's factor and rounded to the nearest whole number,
    // halves away from zero: a bonus of 5 with a factor of 1.5 gives 7.5 and is shown as +8.
    for (const Value& id : bonuses.keysById())
        if ((id.id() != attack || weights.has("affectAPAttriId"))
            && (id.id() != spell || weights.has("affectSPAttriId")))
            words += (words.empty() ? "" : "、")
                + format("%s+%d", gCon.AttriIdForName(id.id()), std::lround(bonuses[id].number() * factor));
    return words;
}

} // namespace

// A creature with a skill gets the skill's description, the separator and the attributes. If
// skill_param_id is 0, a fixed lead-in stands directly before the attributes and the separator is
// not used.
std::string creatureBonusText(const Value& row, std::string_view separator)
{
    return (row["skill_param_id"].id() ? row["skill_desc"].text() + std::string(separator) : std::string("激活后"))
        + attributeText(row);
}

tujian_life_showUI::tujian_life_showUI(Node* scene, const Value& argument)
    : cardPopup("ui_tujian/U_TujianLifeOptUI", scene, argument), row_(cfg("hLife", argument["id"]))
{
    card_ = &binding<Tujian_life_card>(part("role_item"));
    card_->setCallType(0); // no title on the card, because the name is beside the card
    const Node& words = part("info_node");
    child<Label>(words, "name_txt").setText(row_["name"].view());
    Label& rarity = child<Label>(words, "print_txt");
    rarity.setText(gCon.RoleRarityName(row_["rarity"].integer()));
    rarity.setColour(gCon.RoleRarityColor(row_["rarity"].integer()));
    dynamic_cast<Label&>(*words.findDeep("Text_des")).setText(row_["life_desc"].view());

    const auto tapped = [this](const char* group, const char* button, std::function<void()> onTapped) {
        onTapWithSound(action(group, button), std::move(onTapped));
    };
    // The price is checked at the moment of the tap, not taken from the last redraw, because the
    // amount of dust may have changed since.
    tapped("zhaohuan_node", "zhaohuan_btn", [this] {
        if (!canAfford())
            // The player has too little dust, which pays for summoning. The box about dust shows where to get more.
            return void(rolegrow::equipInfoUI::open({.id = OBJID::FENCHEN, .kind = rolegrow::equipInfoUI::Item}));
        sendAction(CLI_TUJIAN_CALL_LIFE, Value::record({{"id", row_["id"]}}), [this] { handleSummoned(); });
    });
    tapped("jihuo_node", "active_btn", [this] {
        if (!hasInsight())
            return sceneFun.toast("阅历随等级增长");
        // The command names the player's own creature by its uid, whereas summoning sends the id
        // of the table row, since there is no owned creature yet.
        sendAction(CLI_TUJIAN_ACTIVE_LIFE, Value::record({{"uid", ownedCreature(row_["id"])["uid"]}}),
            [this] { handleActivated(); });
    });
    tapped("jihuo_node", "cancle_btn", [this] {
        sendAction(CLI_TUJIAN_CANCLE_ACTIVE_LIFE, Value::record({{"uid", ownedCreature(row_["id"])["uid"]}}),
            [this] { handleDeactivated(); });
    });
    keepUpToDate(*this, [this] {
        if (!card_->isEffectPlaying()) // the popup is redrawn at the end of the effect
            initData();
    });
}

// With a flight scale of 1, the card leaves and returns at normal size, and close() doesn't fade
// it out as it would at 0.
cardPopup::Parts tujian_life_showUI::parts() { return {{"stone"}, "desc_node", &part("btn_node"), card_, 1}; }

// --- actions ---

void tujian_life_showUI::initData()
{
    const Value life = ownedCreature(row_["id"]);
    card_->initLifeItemUI(creatureRecord(row_));
    Label& bonus = child<Label>(part("desc_node"), "add_info");
    bonus.setText(creatureBonusText(row_, "\n"));
    bonus.setColour(creatures::isActive(life) ? activeColour : inactiveColour);
    // Exactly one of the two groups of buttons is visible: summoning for a missing creature,
    // activation for an owned one.
    showSummoning(!life.isRecord());
    showActivation(life.isRecord());
}

bool tujian_life_showUI::canAfford() const { return gPLAYER.getArcaneStive() >= row_["cost_stive"].number(); }
// Having exactly enough counts: a cost of 5 with 5 left is accepted.
bool tujian_life_showUI::hasInsight() const { return row_["cost_yueli"].number() <= Insight::now().left(); }

void tujian_life_showUI::showSummoning(bool shown)
{
    child(part("btn_node"), "zhaohuan_node").setVisible(shown);
    if (!shown)
        return;
    const double cost = row_["cost_stive"].number();
    const bool affordable = this->canAfford();
    Label& price = dynamic_cast<Label&>(action("zhaohuan_node", "cost_txt"));
    price.setText(Value(cost).toText());
    price.setColour(affordable ? enoughColour : missingColour);
    Widget& summonButton = dynamic_cast<Widget&>(action("zhaohuan_node", "zhaohuan_btn"));
    // The button stays enabled even if the dust is short and just loses its brightness. Its tap
    // must still arrive, because it then opens the box about dust.
    setButtonEnable(summonButton, true);
    summonButton.setBright(affordable);
    action("zhaohuan_node", "gray_img").setVisible(!affordable);
    action("zhaohuan_node", "remind_img").setVisible(affordable);
    child<Label>(part("desc_node"), "cost_txt_tishi").setText(format("需要%d召唤粉尘可以获取该生物", cost));
}

void tujian_life_showUI::showActivation(bool shown)
{
    child(part("btn_node"), "jihuo_node").setVisible(shown);
    if (!shown)
        return;
    const Insight insight = Insight::now();
    const bool active = creatures::isActive(ownedCreature(row_["id"])), hasEnoughInsight = hasInsight();
    dynamic_cast<Label&>(action("jihuo_node", "cost_txt")).setText(format("%d/%d", insight.used, insight.limit));
    // Hides both overlays first, so that nothing remains from an earlier state. Further down,
    // gray_img_active can come back.
    for (const char* overlay : {"gray_img_active", "gray_img_cancle"})
        action("jihuo_node", overlay).setVisible(false);
    Widget& activateButton = dynamic_cast<Widget&>(action("jihuo_node", "active_btn"));
    Widget& deactivateButton = dynamic_cast<Widget&>(action("jihuo_node", "cancle_btn"));
    activateButton.setVisible(!active);
    deactivateButton.setVisible(active);
    setButtonEnable(activateButton, true);
    // As with summoning, the dimmed button can still be tapped, and then shows a toast instead of
    // sending the command.
    activateButton.setBright(hasEnoughInsight);
    setButtonEnable(deactivateButton, true);
    // Lack of insight matters just for a creature that is not active. For an active one, the
    // button to deactivate is shown, which has no cost to check.
    action("jihuo_node", "gray_img_active").setVisible(!active && !hasEnoughInsight);
    action("jihuo_node", "yueli_buzu").setVisible(!active && !hasEnoughInsight);
    action("jihuo_node", "remind_img").setVisible(!active && hasEnoughInsight);
    child<Label>(part("desc_node"), "cost_txt_tishi").setText(format("激活该生物需要占用%d点阅历", row_["cost_yueli"].number()));
}

// Writes the command into `fields` itself, so pass a record made for this call. `done` runs on
// success alone; otherwise a toast appears and the popup is redrawn from the current data.
void tujian_life_showUI::sendAction(int command, const Value& fields, std::function<void()> done)
{
    fields.set("cmd", command);
    gNet.request(*this, fields, [this, done = std::move(done)](const Value& reply) {
        if (isSuccess(reply))
            return done();
        sceneFun.toast("操作失败，请重试");
        initData();
    });
}

// --- effects ---

void tujian_life_showUI::handleSummoned()
{
    // Locks the button during the effect, so that a second tap can't send the command again. The
    // redraw at the end replaces this group with the one for activation.
    setButtonEnable(dynamic_cast<Widget&>(action("zhaohuan_node", "zhaohuan_btn")), false);
    action("zhaohuan_node", "gray_img").setVisible(true);
    card_->zhaohuanEffect([this] { initData(); });
}

// Plays an animation over the card, at the card's position and scale at this moment; it doesn't
// follow later movements. The light removes itself at the end and then calls `done`, so don't keep
// the returned reference beyond that.
SP& tujian_life_showUI::playLight(const std::string& animation, std::function<void()> done)
{
    const Node& card = card_->node();
    SP& shown = panel().add(SP::create("ui_0083"), 1);
    shown.setPosition(card.position());
    shown.setScale(card.scale());
    shown.setAnimation(0, animation);
    shown.onComplete([&shown, done = std::move(done)] {
        shown.remove();
        done();
    });
    return shown;
}

void tujian_life_showUI::handleActivated()
{
    // The state is written before the effect starts, because the redraw at its end decides from it
    // which button and which colour to show.
    ownedCreature(row_["id"]).set("State", 1);
    setButtonEnable(dynamic_cast<Widget&>(action("jihuo_node", "active_btn")), false);
    Node &card = card_->node(), &flag = card_->activeMark();
    const double large = card.scale();
    // Sizes are relative to the scale the card has now. For a card resting at 1.3, a size of 1.2
    // means 1.56, and the last jolt, with size 1 and no turn, brings it back to 1.3.
    const auto jolt = [large](double frames, double turn, double size) {
        return together({rotateTo(frames * frame, turn), scaleTo(frames * frame, large * size)});
    };
    card.run(sequence({delay(14 * frame), jolt(2, -4, 1.1), jolt(1, 0, 1.2), jolt(1, 5, 1.1), jolt(1, 0, 1)}));
    // The light for the creature's rarity comes first. When it ends, a second light and the
    // animated words start together, and the popup is redrawn beneath them.
    playLight(format("1_%d", row_["rarity"].integer()), [this] {
        playLight("1_4", [] {});
        SP& words = child(part("desc_node"), "spine_node").add(SP::create("ui_0379"));
        words.setAnimation(0, "1");
        words.onComplete([&words] { words.remove(); });
        initData();
    });
    // The mark is made visible but transparent, because the redraw comes later. It fades in after
    // 14 frames, just as the card begins to jolt.
    flag.setOpacity(0);
    flag.setVisible(true);
    flag.run(sequence({delay(14 * frame), fadeIn(0.2)}));
}

void tujian_life_showUI::handleDeactivated()
{
    ownedCreature(row_["id"]).set("State", 0);
    setButtonEnable(dynamic_cast<Widget&>(action("jihuo_node", "cancle_btn")), false);
    Node& flag = card_->activeMark();
    // The mark dims to 102 of 255, which is 40%, and brightens again within 8 frames. Then the
    // light starts and the mark fades out over 38 frames, about 1.3 seconds. Its opacity is reset
    // to 255 before the redraw, as the fade leaves it at 0 and the mark would stay unseen when
    // next made visible.
    flag.run(sequence({fadeTo(0.2, 102), fadeIn(8 * frame), [this, &flag] {
                           playLight("1_4", [] {});
                           flag.run(sequence({fadeOut(38 * frame), [this, &flag] {
                                                  flag.setOpacity(255);
                                                  initData();
                                              }}));
                       }}));
}

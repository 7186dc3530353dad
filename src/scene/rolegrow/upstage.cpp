/*
 * Shows the equipment, price and power gain for a role's next star, and sends the requests that
 * lead to it. showSet calculates starSet_ for the selected role, and the buttons, taps and effects
 * work from it. Automatic crafting is a loop across replies: autoEquip sends one crafting request,
 * receive calls it again after a success, and when nothing is left to craft, one request puts on
 * the pieces. requestedRole_ keeps the record that a request was sent for, because the selection
 * may change meanwhile. While isPlaying_ is set, updateUI leaves the page to the running effect.
 */
#include "scene/rolegrow/upstage.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "progress/vip.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/propicon.h"
#include "scene/rolegrow/equipicon.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/rolegrow/up_star_box.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include <cmath>

namespace {

constexpr Colour enough{255, 246, 222}, tooFew{254, 90, 89};

// Returns how much power the next star adds. The upgrade consumes the eight pieces of equipment that the role wears for
// it, so their power is subtracted.
double powerGainOf(const GrowRole& role, StarStage next)
{
    const Value noPieces = Value::list({0, 0, 0, 0, 0, 0, 0, 0});
    const RoleAttributeCalc improved
        = attributesWith(role, {{"Star", next.star}, {"StarStage", next.stage}, {"UpStageEquip", noPieces}});
    // Each total is rounded down before the subtraction, so the gain matches the whole numbers:
    // from 1000.6 to 1050.4 it is 50, while the plain difference of 49.8 would be cut to 49.
    return std::floor(improved.getForceValue()) - std::floor(attributesWith(role).getForceValue());
}

std::int64_t autoEquipLevel() { return static_cast<std::int64_t>(rule("autoEquip_lv")); }

} // namespace

upStage::upStage(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_upstage", screen)
{
    for (std::size_t slot = 0; slot < slotCount; ++slot) {
        icons_[slot] = &binding<equipIcon>(part(format("EquipIcon_%d", slot + 1)));
        icons_[slot]->onTap([this, slot] { touchPiece(slot); });
    }
    for (const auto& [button, touch] : {std::pair{"Button_auto_equip", &upStage::touchAutoEquip},
             {"ButtonUpStage", &upStage::touchUpStage}, {"ButtonView", &upStage::touchView}})
        part<Widget>(button).onTap([this, touch] {
            BUTTON_SOUND();
            (this->*touch)();
        });
}

// --- display ---

void upStage::updateUI()
{
    // isSameObject compares the record itself and not its contents, so a new star or new equipment
    // in the same record does not stop a running effect.
    if (!shownRole_.isSameObject(role().data)) { // another role is shown, so stop the effects of the previous one
        stopEffects();
        shownRole_ = role().data;
    }
    if (!isPlaying_)
        showSet();
}

void upStage::showSet()
{
    starSet_ = starSet(role());
    for (std::size_t slot = 0; slot < slotCount; ++slot) {
        icons_[slot]->node().setVisible(slot < starSet_.pieces.size());
        if (slot < starSet_.pieces.size())
            icons_[slot]->setEquipInfo(starSet_.pieces[slot]);
        showBeam(slot, slot < starSet_.pieces.size() && starSet_.pieces[slot].status == StarSet::status_in);
    }
    const StarStage now = starOf(role());
    const auto next = getNextStarAndStarStage(role().roleId(), now);
    part<Label>("Text_step").setText(starText(now));
    part("Text_step").setX(next ? 230 : 326);
    part<Label>("Text_next").setText(next ? starText(*next) : "");
    part("arrow").setVisible(next.has_value());
    part("Text_gain").setVisible(next.has_value());
    if (next)
        part<Label>("Text_gain").setText(format("战力 +%d", static_cast<std::int64_t>(powerGainOf(role(), *next))));
    part<Sprite>("altar").setPicture(format("growth/altar-%d.png", now.stage));
    updateButton();
}

void upStage::updateButton()
{
    const bool top = starSet_.isLastStar();
    part("costs").setVisible(!top);
    part("ButtonUpStage").setVisible(!top);
    part("Sprite_max").setVisible(top);
    part<Label>("Sprite_max").setText(starSet_.exists() ? "已到最高星级" : "还不能进化");
    part("making").setVisible(starSet_.craftingGold > 0);
    // The panel is passed because both "costs" and "making" have a label Text_gold. Having exactly
    // the price counts as enough.
    const auto price = [this](const char* name, double amount, double have, const char* panel = "costs") {
        Label& text = child<Label>(part(panel), name);
        text.setText(format("%d", static_cast<std::int64_t>(amount)));
        text.setColour(amount <= have ? enough : tooFew);
    };
    price("Text_stone", starSet_.stones, gPLAYER.getEvolveStoneCount());
    price("Text_gold", starSet_.gold, gPLAYER.getGold());
    price("Text_gold", starSet_.craftingGold, gPLAYER.getGold(), "making");
    // canBeFilled and not isFilled decides here, because touchUpStage first crafts and puts on
    // what is still lacking.
    baseUI::setButtonEnable(part<Widget>("ButtonUpStage"), starSet_.canBeFilled() && starSet_.canPay());
    baseUI::setButtonEnable(part<Widget>("Button_auto_equip"), starSet_.canEquip());
}

void upStage::showBeam(std::size_t slot, bool lit)
{
    part<Sprite>(format("Beam_%d", slot + 1)).setPicture(lit ? "growth/beam-on.png" : "growth/beam.png");
}

// --- actions ---

void upStage::touchPiece(std::size_t slot)
{
    // The callbacks capture the slot and not this reference, because showSet may replace starSet_
    // while the box is open.
    const StarSet::Piece& piece = starSet_.pieces[slot];
    rolegrow::equipInfoUI::open({.id = piece.id,
        .kind = piece.status == StarSet::status_in ? rolegrow::equipInfoUI::Worn : rolegrow::equipInfoUI::SetPiece,
        .equip = [this, slot] { putOn(slot); },
        .closed = [this] { updateUI(); }});
}

void upStage::putOn(std::size_t slot)
{
    // The role's own level counts, not the player's. With a needed level of 20, a role at 19 gets
    // the message and one at 20 goes on.
    const auto neededLevel = cfg("object", starSet_.pieces[slot].id)["Equipment_level"].integer();
    if (role().data["Lev"].integer() < neededLevel)
        return sceneFun.toast(format("需求角色等级:%d", neededLevel));
    sendAddEquipSet(static_cast<int>(slot) + 1);
}

void upStage::touchAutoEquip()
{
    if (!gVip.isCanAutoEquit() && gPLAYER.getRoleLevel() < autoEquipLevel())
        return sceneFun.toast(format("%d级解锁", autoEquipLevel()));
    // Set before the call, because receive goes on crafting after a reply as long as this flag is
    // set.
    isAutoEquit_ = true;
    autoEquip();
}

void upStage::touchUpStage()
{
    if (starSet_.isFilled())
        return sendUpStar();
    if (gPLAYER.getRoleLevel() < autoEquipLevel())
        return sceneFun.toast(format("%d级解锁！", autoEquipLevel()));
    // isUpStageEquit_ outlasts the crafting: backAddEquip reads it after the drop effect and then
    // requests the star, so one tap covers all steps.
    isUpStageEquit_ = isAutoEquit_ = true;
    autoEquip();
}

void upStage::touchView()
{
    if (!getNextStarAndStarStage(role().roleId(), starOf(role())))
        return sceneFun.toast("已到最高星级");
    Node* scene = sceneFun.getCurScene();
    scene->add(make<upStarInfoUI>(scene, role(), [this] { updateUI(); }), LOCAL_ZORDER_SCENE_UI_TOP);
}

void upStage::autoEquip()
{
    // One piece per call. With two craftable pieces, the first reply leads back here for the
    // second one, and the second reply leads to the lines below.
    if (const StarSet::Piece* missing = starSet_.firstCraftable())
        return gNet.SendPack(Value::record({{"cmd", CLI_COMPOSITION_ITEM}, {"id", missing->id}}));
    isAutoEquit_ = false;
    if (starSet_.firstWearable())
        return sendAddEquipSet(0);
    const auto tooHigh = std::ranges::find_if(starSet_.pieces,
        [](const StarSet::Piece& piece) { return piece.status == StarSet::status_have; });
    if (tooHigh != starSet_.pieces.end()) // the bag has this piece of equipment, but the role's level is too low for it
        sceneFun.toast(format("需求角色等级:%d", cfg("object", tooHigh->id)["Equipment_level"].integer()));
}

void upStage::sendAddEquipSet(int slot)
{
    // Kept before sending, because backAddEquip writes the new equipment into this record,
    // whichever role is selected by then.
    requestedRole_ = role().data;
    sendRequest(CLI_MERCENARY_ADD_EQUIPSET, "mercenaryUID", {{"equipType", slot}});
}

void upStage::sendUpStar()
{
    const auto& primaries = screen().attributes().getMainAttribute();
    // The old values must be saved before the star changes them, since evolve_Box receives them
    // later. attrTabBackup_ has room for five, so there may be no more primary attributes than
    // that.
    for (std::size_t at = 0; at < primaries.size(); ++at)
        attrTabBackup_[at] = primaries[at].value;
    requestedRole_ = role().data;
    sendRequest(CLI_MERCENARY_UPSTAR, "mercenaryUID");
}

void upStage::stopEffects()
{
    // The stopped sequence can no longer clear isPlaying_ in its last step, so it is cleared here;
    // otherwise updateUI would go on skipping showSet.
    isAutoEquit_ = isUpStageEquit_ = isPlaying_ = false;
    root().stopActions();
    for (equipIcon* icon : icons_)
        icon->stop();
    part("altar").stopActions();
    part("altar").setScale(1);
}

// --- replies ---

void upStage::receive(const Value& reply)
{
    const auto command = reply["cmd"].integer();
    if (command == CLI_CHANGE_ITEMS || command == CLI_CHANGE_GOLD || command == CLI_CHANGE_JINHUASHI)
        // Updates the page when the player's items, gold or evolve stones have changed. While a request is pending,
        // such a change is only the price of the requested star or item and is ignored, because the page is updated
        // after the reply.
        return gNet.queuedRequests() == 0 ? updateUI() : void();
    if (command != CLI_COMPOSITION_ITEM && command != CLI_MERCENARY_ADD_EQUIPSET && command != CLI_MERCENARY_UPSTAR)
        return;
    // A refused crafting request is reported here if the automatic mode is on; one made without it
    // is passed over.
    if (!isSuccess(reply))
        return command != CLI_COMPOSITION_ITEM || isAutoEquit_ ? handleRefusal() : void();
    if (command == CLI_MERCENARY_ADD_EQUIPSET)
        return backAddEquip(reply);
    if (command == CLI_MERCENARY_UPSTAR)
        return backUpStage();
    // Refreshes starSet_ first, so that autoEquip no longer finds the crafted piece missing. After
    // a change of role, updateUI also clears isAutoEquit_, which ends the loop.
    updateUI();
    if (isAutoEquit_)
        autoEquip();
}

void upStage::handleRefusal()
{
    stopEffects();
    showSet();
    sceneFun.toast("没有成功，请再试一次");
}

// Shows how the new pieces of equipment drop into their slots one by one, and how the beam from each slot to the star
// lights up.
void upStage::backAddEquip(const Value& reply)
{
    constexpr double dropInterval = 0.2, dropSeconds = 0.5;
    // The old list is taken before the record gets the new one, because the loop below finds the
    // new pieces by comparing the two.
    const Value worn = requestedRole_["UpStageEquip"], now = reply["UpStageEquip"];
    requestedRole_.set("UpStageEquip", now);
    isAutoEquit_ = false;
    if (!requestedRole_.isSameObject(role().data))
        return;
    isPlaying_ = true;
    starSet_ = starSet(role());
    std::vector<Action> drops;
    // If slots 0 and 2 are new, they drop at 0 and 0.2 seconds, their beams light up at 0.5 and
    // 0.7, and the last step runs at 0.9.
    for (std::size_t slot = 0; slot < starSet_.pieces.size(); ++slot)
        if (const int place = static_cast<int>(slot) + 1; cell(worn, place).id() != cell(now, place).id()) {
            drops.push_back([this, slot] {
                icons_[slot]->setEquipInfo(starSet_.pieces[slot]);
                icons_[slot]->showEffectForScale();
                root().run(sequence({delay(dropSeconds), [this, slot] { showBeam(slot, true); }}));
            });
            drops.push_back(delay(dropInterval));
        }
    drops.push_back(delay(dropSeconds));
    drops.push_back([this] {
        isPlaying_ = false;
        // The flag is read and cleared before the early return, so that the wish for a star does
        // not pass on to another role.
        const bool follows = std::exchange(isUpStageEquit_, false);
        if (!shownRole_.isSameObject(role().data)) // another role has been selected while another page was open
            return;
        showSet();
        if (follows && starSet_.isFilled())
            sendUpStar();
    });
    root().run(sequence(drops));
    screen().showChangesLater(screen().updateAfterGrowthQuietly());
}

void upStage::backUpStage()
{
    // The star has consumed the pieces, so the record gets eight empty slots, even when another
    // role is shown by now.
    requestedRole_.set("UpStageEquip", Value::list({0, 0, 0, 0, 0, 0, 0, 0}));
    if (!requestedRole_.isSameObject(role().data))
        return;
    playPiecesUsedUp();
    screen().playEvolveEffect([this] {
        Node* scene = sceneFun.getCurScene();
        scene->add(make<evolve_Box>(scene, screen(), attrTabBackup_), LOCAL_ZORDER_SCENE_UI_TOP);
    });
}

// Shows how the pieces of equipment give their light to the star one by one and fade out. Then the pieces for the next
// star appear.
void upStage::playPiecesUsedUp()
{
    constexpr double lightInterval = 0.125, gatherSeconds = 0.23, emptySeconds = 1;
    isPlaying_ = true;
    std::vector<Action> steps;
    // With eight pieces, the last light starts at 0.875 seconds and lands at 1.125. The altar
    // changes at 1.23, and the new pieces appear at 2.23.
    for (std::size_t slot = 0; slot < starSet_.pieces.size(); ++slot) {
        steps.push_back([this, slot] {
            icons_[slot]->showBeginSpine();
            flyLightToStar(slot);
        });
        steps.push_back(delay(lightInterval));
    }
    steps.push_back(delay(gatherSeconds));
    steps.push_back([this] {
        for (equipIcon* icon : icons_) {
            icon->showFadeOutSpine();
            icon->fadeOutAction();
        }
        const auto small = static_cast<int>(role().data["StarStage"].integer());
        part<Sprite>("altar").setPicture(format("growth/altar-%d.png", small));
        part("altar").run(sequence({scaleTo(0.12, 1.15), scaleTo(0.3, 1).ease(backOut)}));
        // Gives a sound from 1 to 3: stage 3 plays sound 1, and stage 4 sound 2.
        STAR_SOUND(small % 3 + 1);
    });
    steps.push_back(delay(emptySeconds));
    steps.push_back([this] {
        isPlaying_ = false;
        showSet();
        for (equipIcon* icon : icons_)
            icon->fadeInAction();
    });
    root().run(sequence(steps));
}

void upStage::flyLightToStar(std::size_t slot)
{
    showBeam(slot, false);
    Sprite& light = root().create<Sprite>("theme/star.png");
    // Icon and altar positions are used as they are, so both have to lie in the coordinates of
    // root().
    light.setPosition(icons_[slot]->node().position());
    const Action flight = moveTo(0.25, part("altar").position()).ease(sineIn);
    light.run(sequence({together({flight, scaleTo(0.25, 0.5), rotateBy(0.25, 180)}), removeSelf()}));
}

// --- the box with the equipment for the next upgrades ---

upStarInfoUI::upStarInfoUI(Node* scene, const GrowRole& role, std::function<void()> closed)
    : baseUI("ui_rolegrow/l_upstageinfoui", scene)
{
    fill(role);
    closedBy(panel(), {"PanelMask", "Button_close"});
    onClosed(std::move(closed));
    setVisible(true);
    showScaleEffect(&panel());
}

void upStarInfoUI::fill(const GrowRole& role)
{
    constexpr int maxRows = 5;
    ListView& list = getChildByName<ListView>("ListView", &panel());
    auto next = getNextStarAndStarStage(role.roleId(), starOf(role));
    // Walks from star to star until there is no next one or five rows are filled; a role with two
    // stars left gets two rows.
    for (int count = 0; next && count < maxRows; ++count) {
        const Value set = getEquipset(role.roleId(), *next);
        const Ref<Widget> row = widgetLayout("ui_rolegrow/n_upstageinfoitem");
        child<Label>(*row, "Text_level").setText(starText(*next));
        for (int slot = 1; slot <= gCon.Equipset_num; ++slot) {
            propIcon& icon = binding<propIcon>(childNode(*row, format("Prop_%d", slot)));
            icon.setPropInfo(set[format("equip%d", slot)]);
            icon.clickScaleEnable(true, false);
            icon.setMoveClickEnable(false);
            icon.onTap([this](const Value& id) { touchPiece(id); });
        }
        list.push(row);
        next = getNextStarAndStarStage(role.roleId(), *next);
    }
}

// Hides this box while the box about a piece of equipment is open.
void upStarInfoUI::touchPiece(const Value& id)
{
    setVisible(false);
    // The weak reference lets the callback do nothing if this box is gone before the other one
    // closes.
    rolegrow::equipInfoUI::open({.id = id, .closed = [self = Weak<upStarInfoUI>(this)] {
                                     if (!self)
                                         return;
                                     self->setVisible(true);
                                     self->showScaleEffect(&self->panel());
                                 }});
}

/*
 * Shows what a breakthrough costs and brings, asks the server for it, and then presents the golden
 * card. The first box redraws itself through updateUI(), which compares the role's own record with
 * the requirements and calculates the attributes for both rarities. A tap on the button goes
 * through whyNotBreak() and a request to onReceiveTuPo(), which sets done_, plays an effect and
 * replaces the first box with the second. From then on done_ keeps the first box from reacting to
 * taps or to the role's new rarity.
 */
#include "scene/rolegrow/role_break_ui.h"

#include "common/spine.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "scene/base/press.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/rolegrow/breakthrough.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/rolegrow/rulebox.h"
#include "scene/scenefun.h"
#include "scene/tujian/tujian_role_card.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include <cmath>

namespace {

constexpr Colour enough{0, 255, 0}, tooFew{255, 0, 0}, price{255, 255, 0};

// Plays the effect at the panel's marker node. The effect removes itself at the end of its
// animation, so repeated calls don't pile up nodes.
void playOnce(Node& panel, std::string_view effect)
{
    SP& shown = panel.add(SP::create(effect), 10);
    shown.setPosition(childNode(panel, "Node_effect_pos").position());
    shown.setAnimation(0, "1");
    shown.onComplete([&shown] { shown.remove(); });
}

} // namespace

// --- the panel ---

Role_break_UI::Role_break_UI(Node* scene, const GrowRole& role)
    : baseUI("ui_rolegrow/l_role_break_ui", scene), role_(role)
{
    for (Widget* closeButton : {&getChildByName<Widget>("PanelMask"), &child<Widget>(main(), "Button_back")})
        onTapWithSound(*closeButton, [this] {
            if (!done_) // after the breakthrough, the box closes by itself
                close();
        });
    onTapWithSound(child<Widget>(main(), "Button_info"), [] {
        constexpr Colour gainColour{120, 230, 110}, costColour{110, 190, 255};
        ruleBox::open("ui_rolegrow/l_role_break_rule_box",
            "1.银色稀有英雄可突破为金色稀有英雄。\n2.突破后，英雄的属性将会大幅上升，同时可以获得新的技能及强化原有技能\n3.突破需消耗同名英雄的碎片及突破石",
            {{"银色稀有英雄", {190, 210, 240}}, {"金色稀有英雄", {255, 210, 80}}, {"突破", {255, 170, 70}}, {"属性", gainColour}, {"强化原有技能", gainColour},
                {"新的技能", gainColour}, {"碎片", costColour}, {"突破石", costColour}, {"强化上限", gainColour}}, 30);
    });
    onTapWithSound(part<Widget>("Button_break"), [this] { onClickBreakButton(); });
    // The icons are bound here, because updateUI() and showProp() look them up with
    // findAttachment() and use the result directly. This has to stay before updates begin.
    for (const char* head : {"head1", "head2"})
        binding<roleHeadIcon>(part(head)).clickEnable(false);
    for (const char* prop : {"prop1", "prop2"})
        rolegrow::equipInfoUI::openFrom(binding<NeedIcon>(part(prop)), [this] { updateUI(); });
    setVisible(true);
    showScaleEffect(&main());
    keepUpToDate(*this, [this] { updateUI(); });
}

void Role_break_UI::updateUI()
{
    // Once done_ is set, the role is expected to be golden, so this check must not close the box
    // while the effect is still playing.
    if (!done_ && role_.data["Rarity"].integer() != gCon.Role_rarity_Silver)
        return close(); // the role has broken through on another screen
    const BreakThrough requirements = breakThrough(role_);
    if (!requirements.isPossible())
        return;
    showProp(1, requirements);
    showProp(2, requirements);
    // A copy, because setting the rarity on role_.data itself would change the role's real record.
    const Value golden = role_.data.clone();
    golden.set("Rarity", gCon.Role_rarity_Golden);
    part("head1").findAttachment<roleHeadIcon>()->showHero(role_.data);
    part("head2").findAttachment<roleHeadIcon>()->showHero(golden);
    // Heroes learn a new skill by breaking through, the main role doesn't.
    part<Label>("Text_add_skill").setText(requirements.skill.empty() ? "全面成长:" : "新增技能:" + requirements.skill);
    part<Label>("Text_add_skill_desc").setText(requirements.skillText);
    Label &level = part<Label>("Text_need_level"), &gold = part<Label>("Text_gold");
    // A role of level 35 that needs level 40 shows "35/40" in the colour for too little, and from
    // level 40 on in the colour for enough.
    level.setText(format("%s/%d", role_.data["Lev"].toText(), static_cast<int>(requirements.level)));
    level.setColour(requirements.level <= role_.data["Lev"].number() ? enough : tooFew);
    gold.setText(format("%d", static_cast<std::int64_t>(requirements.gold)));
    gold.setColour(requirements.gold <= gPLAYER.getGold() ? price : tooFew);
    showAttributes("Panel_pre_attr", "pre_zhanli", gCon.Role_rarity_Silver);
    showAttributes("Panel_after_attr", "after_zhanli", gCon.Role_rarity_Golden);
}

// `place` counts from 1 like the names of the nodes, so place 1 reads costs[0]. A cost with a need
// of 0 is shown as a locked place that can't be tapped.
void Role_break_UI::showProp(int place, const BreakThrough& requirements)
{
    const BreakThrough::Cost& cost = requirements.costs[static_cast<std::size_t>(place) - 1];
    NeedIcon& icon = *part(format("prop%d", place)).findAttachment<NeedIcon>();
    icon.setIcon(cost.id, cost.have, cost.need);
    icon.prop().setTouchEnabled(cost.need > 0);
    part(format("Image_lock%d", place)).setVisible(cost.need == 0);
}

// Calculates the role as if it had the given rarity and leaves its record as it was. The values
// fill Text_1, Text_2 and so on in the calculator's order. Attributes are rounded up and the power
// is rounded down, so 120.2 becomes 121 but a power of 1530.9 becomes 1530.
void Role_break_UI::showAttributes(const char* panel, const char* force, std::int64_t rarity)
{
    const RoleAttributeCalc calc = attributesWith(role_, {{"Rarity", rarity}});
    int line = 0;
    for (const double value : calc.getToPoAttribute())
        child<Label>(part(panel), format("Text_%d", ++line))
            .setText(format("%d", static_cast<std::int64_t>(std::ceil(value))));
    part<Label>(force).setText(format("%d", static_cast<std::int64_t>(std::floor(calc.getForceValue()))));
}

void Role_break_UI::onClickBreakButton()
{
    if (done_)
        return;
    // An empty reason means that the role can break through, so nothing is sent while a
    // requirement is unmet.
    if (const std::string reason = whyNotBreak(role_); !reason.empty())
        return sceneFun.toast(reason);
    gNet.request(*this, Value::record({{"cmd", CLI_TU_PO}, {"uid", role_.uid()}}), [this](const Value& reply) {
        isSuccess(reply) ? onReceiveTuPo() : sceneFun.toast("突破失败，请再试一次");
    });
}

void Role_break_UI::onReceiveTuPo()
{
    // Set before the effect starts, so that no second request and no early closing can happen
    // during the half second below.
    done_ = true;
    playOnce(main(), "ui_0515");
    // The second box is added to the scene and not to this box, so it outlives close(). It is made
    // first, because it still reads role_ from here.
    main().run(sequence({delay(0.5), [this] {
        sceneFun.getCurScene()->add(
            make<role_break_success_UI>(sceneFun.getCurScene(), role_), LOCAL_ZORDER_SCENE_UI_TOP);
        close();
    }}));
}

// --- the box with the golden card ---

role_break_success_UI::role_break_success_UI(Node* scene, const GrowRole& role)
    : baseUI("ui_rolegrow/l_role_break_success_box", scene)
{
    closedBy(main(), {"PanelMask"});
    childNode(main(), "Image_light").setMotion(forever(rotateBy(3, 179.22)));
    setVisible(true);
    reveal(role);
}

// Unfolds the role's card in grey, and then turns it golden.
void role_break_success_UI::reveal(const GrowRole& role)
{
    constexpr double size = 1.3, unfoldSeconds = 0.2, waitSeconds = 0.1;
    // The rarity is set by hand instead of being read from the role, so the card is golden
    // whatever role.data holds by now.
    const Value hero = Value::record({{"Rarity", gCon.Role_rarity_Golden}, {"StarStage", 0}});
    for (const char* field : {"Lev", "Star", "QualityLv", "Stage"})
        hero.set(field, role.data[field]);
    const Ref<Widget> card = makeWidget<Tujian_role_card>();
    Tujian_role_card& shown = *card->findAttachment<Tujian_role_card>();
    shown.initRoleItemUI(Value::record({{"jsonData", role.row()}, {"data", hero}}));
    shown.setCallType(0); // no title on the card, because the box has one
    GRAY_MAKER_ALL(shown.item());
    card->setPosition(childNode(main(), "Node_role_pos").position());
    // A width of 0 at full height makes the card unfold sideways. It takes 0.2 seconds to reach
    // its size, rests for 0.1 seconds, and then the effect starts.
    card->setScale(0, size);
    main().add(card, 5);
    card->run(sequence({scaleTo(unfoldSeconds, size, size), delay(waitSeconds),
        [this, &shown] { shown.zhaohuanEffect([this] { playOnce(main(), "ui_0516"); }); }}));
}

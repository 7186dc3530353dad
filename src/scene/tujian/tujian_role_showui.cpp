/*
 * Builds the popup about one hero and, if asked to, recruits the hero for shards. The constructor
 * fills the card, texts, skills and shard prompt, and then picks from the call type the one node
 * that is offered at the lower right. That node also tells later updates whether this popup
 * recruits at all. A tap on the recruit button sends a request, and a successful reply starts the
 * card's effect, after which the popup closes. For a received hero, the effect starts with the
 * card's flight instead, without a request.
 */
#include "scene/tujian/tujian_role_showui.h"

#include "common/gotosw.h"
#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "net/gnet.h"
#include "progress/summoning.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/common/heroes/skillinfo.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/scenefun.h"
#include "scene/tujian/tujian_role_card.h"
#include "tools/records.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/scroll.h"

namespace {

// Makes dark colours brighter, so that they can be read on the dark background.
Colour readableColour(Colour colour)
{
    constexpr double minBrightness = 150, white = 255;
    const double light = 0.3 * colour.r + 0.59 * colour.g + 0.11 * colour.b;
    // `lift` is the share of the way to white that each part moves, chosen so that the brightness
    // reaches 150. Pure blue (0, 0, 255) has brightness 28.05, so lift is 121.95 / 226.95, about
    // 0.537, and the result is (137, 137, 255). Colours that are bright enough get 0 and stay as
    // they are.
    const double lift = std::max(0.0, (minBrightness - light) / (white - light));
    const auto lifted = [lift](int part) { return static_cast<int>(part + (white - part) * lift); };
    return {lifted(colour.r), lifted(colour.g), lifted(colour.b)};
}

} // namespace

const screens::Registered<tujian_role_showUI> registered("tujian_role_showUI");
// Another name of the popup. Older screens use it to show a hero who has just been received as a reward. It takes
// {"card", "from", "to"}.
const screens::Registered<tujian_role_showUI> registeredOlderName("tujianZhaohuanUI", [](const Value& argument) {
    // Equals Received in the popup's CallType, which is private and can't be named here.
    constexpr int received = 3;
    const Value all = argument.clone();
    all.set("calltype", received);
    return make<tujian_role_showUI>(screens::current(), all);
});

tujian_role_showUI::tujian_role_showUI(Node* scene, const Value& argument)
    : cardPopup("ui_tujian/U_TujianZhaohuan", scene, argument),
      record_(argument["card"].isRecord() ? argument["card"] : GET_CALL_ROLE_DATA(argument["card"])),
      callType_(static_cast<int>(argument["calltype"].integer(Recruit)))
{
    card_ = &binding<Tujian_role_card>(part("role_item"));
    card_->initRoleItemUI(record_);
    // These are the candidates for the lower right place. All start hidden; chooseAction() picks
    // one, which parts() passes on to cardPopup.
    for (const char* hidden : {"btn_node", "close_btn", "Panel_fight_point", "Image_tips"})
        part(hidden).setVisible(false);
    showTexts();
    showSkills();
    showShards();
    // Must follow showShards(): both write the text "cost_txt_tishi", and the reason in "desc" has
    // to replace the shard prompt.
    chooseAction();
    child<Widget>(panel(), "close_btn").onTap([this] { handleTap(); });
    // Comes after chooseAction(), because updateRecruiting() depends on action_.
    keepUpToDate(*this, [this] { updateRecruiting(); });
}

// --- texts ---

void tujian_role_showUI::showTexts()
{
    const Value row = record_["jsonData"];
    const Node& words = part("info_node");
    child<Label>(words, "name_txt").setText(row["name"].view());
    const struct {
        const char* name;
        std::string_view text;
        Colour colour;
    } lines[] = {
        {"print_txt", gCon.RoleRarityName(row["rarity"].integer()), gCon.RoleRarityColor(row["rarity"].integer())},
        {"print_txt2", gCon.RoleJobName(row["job"].integer()), gCon.RoleJobColor(row["job"].integer())},
        {"print_txt3", gCon.RolePosTypeName(row["printType"].integer()),
            gCon.RolePosTypeColor(row["printType"].integer())}};
    for (const auto& [name, text, colour] : lines) {
        Label& label = child<Label>(words, name);
        label.setText(text);
        label.setColour(readableColour(colour));
    }
    ScrollView& view = child<ScrollView>(words, "ScrollView");
    Label& story = child<Label>(view, "Text_des");
    story.setText(row["role_desc"].view());
    // The inner area is never smaller than the view. In a view 200 high, a story of 300 gives an
    // inner height of 310 and puts the story at 305; a story of 100 leaves 200 and puts it at 195.
    view.setInnerSize({view.width(), std::max(story.height() + 10, view.height())});
    story.setY(view.inner().height() - 5);
    view.jumpToTop();
}

void tujian_role_showUI::showSkills()
{
    constexpr int core = 5;
    constexpr double first = 45, apart = 120;
    const Value row = record_["jsonData"];
    // A silver hero learns the fourth skill only by becoming golden, so it is not shown.
    const bool silver = row["rarity"].integer() == gCon.Role_rarity_Silver;
    const Node& places = child(part("skill_node"), "skill_node");
    for (int slot = 1; slot <= core; ++slot) {
        Node& place = child(places, format("skill_%d", slot));
        skillIcon& icon = binding<skillIcon>(place);
        // Slots 1 to 4 read "skill1" to "skill4", and slot 5 reads "coreskill".
        const Value skill = silver && slot == 4 ? Value() : row[slot == core ? "coreskill" : format("skill%d", slot)];
        icon.initSkillInfo(skill);
        icon.setIsSelect(false);
        // The remainder moves the core skill to the front: slot 5 goes to 45, slots 1 to 3 to 165,
        // 285 and 405, and the empty slot 4 to the end at 525.
        if (silver)
            place.setX(first + apart * (slot % core));
        // The skill, slot and hero id are copied, because the handler runs long after this loop
        // has ended.
        icon.item().onTouch([skill, slot, hero = row["id"]](Widget& touched, TouchPhase phase) {
            if (phase == TouchPhase::Began)
                skillInfo::at(touched, [&](skillInfo& info) { info.setInfo(skill, slot, hero); });
            if (phase == TouchPhase::Ended)
                BUTTON_SOUND();
        });
    }
}

void tujian_role_showUI::showShards()
{
    const Node& area = part("btn_node");
    const HeroShards shards = shardsOfHero(record_["jsonData"]["id"]);
    // Only while shards are lacking does such a hero lead to the world boss. With enough shards,
    // the normal recruiting below applies.
    if (!shards.hasEnough() && isBoughtWithTrophies(record_["jsonData"]["id"])) {
        child<Label>(part("info_node"), "cost_txt_tishi").setText("他不靠碎片，要用世界BOSS的战利品来换");
        // Hiding "have_txt" does more than tidy the layout: updateRecruiting() reads its
        // visibility and then leaves out updateShardCount(), which would show "remind_img" or dim
        // the button.
        for (const char* counted : {"prop", "have_txt", "cost_txt", "remind_img"})
            child(area, counted).setVisible(false);
        child<Button>(area, "zhaohuan_btn").setCaption("去兑换");
        return child<Widget>(area, "zhaohuan_btn").onTap([] {
            BUTTON_SOUND();
            gotoWorldBoss();
        });
    }
    // Without a shard item there is nothing to name or to look up, so the prompt and the icon keep
    // their state. The button is still connected.
    if (!shards.id.missing()) {
        child<Label>(part("info_node"), "cost_txt_tishi").setText(format("召唤该英雄需要%d个%s", shards.needed, shards.name));
        Prop_icon_x& icon = binding<Prop_icon_x>(child(area, "prop"));
        icon.setIcon(shards.id);
        icon.onTap([](const Value& id) { rolegrow::equipInfoUI::open({.id = id}); });
    }
    child<Widget>(area, "zhaohuan_btn").onTap([this] { requestRecruiting(); });
}

void tujian_role_showUI::updateShardCount()
{
    constexpr Colour missing{255, 0, 0}, enough{80, 255, 0};
    constexpr double gap = 4;
    const Node& area = part("btn_node");
    const HeroShards shards = shardsOfHero(record_["jsonData"]["id"]);
    Label &held = child<Label>(area, "have_txt"), &needed = child<Label>(area, "cost_txt");
    held.setText(Value(shards.owned).toText());
    held.setColour(shards.hasEnough() ? enough : missing);
    needed.setText("/" + Value(shards.needed).toText());
    // Has to follow held.setText(), since the width depends on the digits. With x 100 and width
    // 40, the needed number starts at 144.
    needed.setX(held.x() + held.width() + gap);
    setCanRecruit(shards.hasEnough());
}

void tujian_role_showUI::setCanRecruit(bool enoughShards)
{
    const Node& area = part("btn_node");
    // The button is enabled even without enough shards, so that it still takes the tap. This also
    // undoes the lock that requestRecruiting() sets.
    setButtonEnable(child<Widget>(area, "zhaohuan_btn"), true);
    child<Widget>(area, "zhaohuan_btn").setBright(enoughShards); // if it is dim, a tap shows where to find shards
    child(area, "remind_img").setVisible(enoughShards);
}

void tujian_role_showUI::chooseAction()
{
    Label& cost = child<Label>(part("info_node"), "cost_txt_tishi");
    const char* action = "btn_node";
    if (callType_ != Recruit) {
        cost.setVisible(false);
        action = callType_ == ShowPower ? "Panel_fight_point" : "close_btn";
    } else if (!options()["can"].boolean(true)) {
        // If no "desc" is given, the prompt from showShards() stays beside the hint.
        action = "Image_tips";
        if (!options()["desc"].isNull())
            cost.setText(options()["desc"].view());
    }
    // initRoleItemUI() made the card grey if the player lacks the hero. These two types play no
    // effect that would bring the colours back, so it is done here.
    if (callType_ == ShowOnly || callType_ == ShowPower)
        GRAY_CANCEL_All(card_->item());
    if (callType_ == ShowPower)
        child<Label>(part(action), "fight_point").setText(Value(options()["power"].number()).toText());
    action_ = Weak<Node>(&part(action));
}

cardPopup::Parts tujian_role_showUI::parts()
{
    return {{"light"}, "skill_node", action_.get(), card_, callType_ == Recruit ? 1.0 : 0.0};
}

void tujian_role_showUI::handleFlightStart()
{
    // The other types must not start the effect here; when recruiting, it waits for the server's
    // reply.
    if (callType_ == Received)
        sendZhaohuanCallBack();
}

// Updates the number of shards. Closes the popup if the player has got the hero on another screen, from a card pack.
void tujian_role_showUI::updateRecruiting()
{
    if (action_.get() != &part("btn_node")) // this popup does not recruit the hero
        return;
    // Must be tested before isOwned(): after a successful request the hero is owned, and close()
    // would cut the effect short.
    if (isRecruited_) // the popup closes by itself after the hero's effect
        return;
    if (isOwned(record_["jsonData"]["id"]))
        return close();
    if (child(part("btn_node"), "have_txt").visible()) // hidden for heroes who are exchanged for trophies
        updateShardCount();
}

void tujian_role_showUI::handleClosed() { gFun.plotEvent->runUICallbackFun(); }

// --- recruiting the hero ---

void tujian_role_showUI::requestRecruiting()
{
    BUTTON_SOUND();
    // Counted again at the tap, because a dim button also gets here and the number may have
    // changed since the popup opened.
    if (const HeroShards shards = shardsOfHero(record_["jsonData"]["id"]); !shards.hasEnough()) {
        if (!shards.id.missing())
            rolegrow::equipInfoUI::open({.id = shards.id}); // shows where to find more shards
        return;
    }
    // The order matters: setCanRecruit() enables the button, so the lock has to come second. It
    // keeps a second tap from sending another request before the reply.
    setCanRecruit(false);
    setButtonEnable(child<Widget>(part("btn_node"), "zhaohuan_btn"), false);
    gNet.request(*this, Value::record({{"cmd", CLI_TUJIAN_CALL_ROLE}, {"id", record_["jsonData"]["id"]}}),
        [this](const Value& reply) {
            // Set before the effect starts, so that an update during the effect doesn't close the
            // popup.
            isRecruited_ = isSuccess(reply);
            if (isRecruited_)
                return sendZhaohuanCallBack();
            // There were enough shards when the request was sent, so the button becomes bright and
            // usable again for another try.
            setCanRecruit(true);
            plotEventFunc.dropUICallbackFun();
            sceneFun.toast("召唤失败，请再试一次");
        });
}

void tujian_role_showUI::sendZhaohuanCallBack()
{
    constexpr double viewSeconds = 0.6;
    // A hidden popup plays nothing, and this method then doesn't close it either.
    if (!visible())
        return;
    card_->setCallType(ShowOnly); // no title on the card, because the name is beside the card
    card_->zhaohuanEffect([this] {
        // Leaves the finished card in view for 0.6 seconds before closing.
        if (callType_ != Received)
            after(viewSeconds, [this] { close(); });
    });
}

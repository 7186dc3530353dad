/*
 * Shows the result of an arena fight in stages and writes the new standing into the role's record.
 * The constructor draws the hero and starts the star animation; starAniOver() then announces a
 * tier or rank reward, if there is one. A tap on the panel leads to showBoxes(), where the player
 * opens boxes until the items in `endData` are used up. After that, or at once if there are no
 * items, the close button appears. setHead() must read the old standing before it stores the new
 * one, because the animation starts from it.
 */
#include "scene/pvpscene/arena_result.h"

#include "common/gfun.h"
#include "common/spine.h"
#include "core/corebasescene.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/arena.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/pvpscene/arena_head.h"
#include "tools/soundtools.h"

Arena_result::Arena_result(pvpScene& arena, bool won)
    : baseUI("ui_pvp/l_arena_result_ui", &arena), arena_(arena), isWin_(won),
      head_(&binding<arena_head>(getChildByName("head")))
{
    // These parts belong to later stages and are made visible by setHead(), starAniOver(),
    // showBoxes() and showCloseButton().
    for (const char* later : {"top", "reward", "Image_tips", "Panel_box", "Button_3", "block"})
        getChildByName(later).setVisible(false);
    for (const char* onlyWon : {"rays", "glow", "confetti"})
        getChildByName(onlyWon).setVisible(won);
    for (int number = 1; number <= boxCount; ++number) {
        binding<propIcon>(child(box(number), "item")).onTap([](const Value& id) { Prop_tips_UI::open(id); });
        dynamic_cast<Widget&>(box(number)).onTap([this, number] { open(number); });
    }
    getChildByName<Widget>("Panel_touch").onTap([this] { showBoxes(); });
    closedBy(*rootLayout(), {"Button_3"});
    getChildByName<Widget>("Button_3").onTap([this] {
        UI_CLOSE_SOUND();
        close();
    });
    showHero();
    setHead();
}

void Arena_result::showHero()
{
    Sprite& hero = getChildByName<Sprite>("hero");
    if (isWin_)
        return hero.setPicture(format("ui/pvp/winner-%s.png", gPLAYER.playerPictureName()));
    // The picture for a defeat gets its own anchor and size; the factor multiplies the scale from
    // the layout.
    hero.setPicture(format("story/hero-%s-hurt.png", gPLAYER.playerPictureName()));
    hero.setAnchor(0.5, 0.07);
    hero.setScale(hero.scale() * 0.84);
}

// Shows the player's arena tier and stars before the fight, and starts the animation of the change. Saves the new
// tier and stars in the role's record.
void Arena_result::setHead()
{
    const Value role = gROLEDATA.ensureRecord("RoleData"), result = arena_.endData;
    // If the client has loaded the role again since the fight, its record already has the new tier and stars.
    for (const char* field : {"JieWei", "JieWeiExp"})
        role.set(field, arena_.standingBefore[field]);
    // Uses the row of the tier before the fight, so the old standing has to be back in the record
    // by now.
    const int change = arena::starsForFight(cfg("arenaqualify", role["JieWei"]), isWin_, result["LianSheng"].integer());
    const int lost = isWin_ ? 0 : 1;
    // Taken before the change is added to the record below: the animation counts from the old
    // total itself, and would otherwise count the change twice.
    const double before = role["JieWeiExp"].number();
    role.set("JiFen", result["JiFen"]);
    head_->showStanding(role, arena_.Rank);
    if (isWin_)
        head_->setJoy();
    head_->setAniOverCallback([this] { starAniOver(); });
    head_->setChargeStar(change, before, lost);
    SP& light = head_->node().add(SP::create("ui_0107"), -1);
    light.setPosition(head_->node().width() / 2, head_->node().height() / 2);
    light.setAnimation(0, "1_4", true);

    // Stored after showStanding() has drawn the old values. With 10 stars and a `change` of -1,
    // the record now holds 9.
    role.set("JieWei", result["JieWei"]);
    role.add("JieWeiExp", change);
    pvpScene::recordHighestTier(result["JieWei"]);

    const bool hasReward = !arena_.jieweiReward.isNull() || !arena_.paimingReward.isNull();
    if (!isWin_ && change == 0)
        getChildByName<Label>("tips").setText("在这个等级你不会损失星数");
    // The block stays up while stars are flying in. The head's callback then runs starAniOver(),
    // which removes the block once the reward is visible.
    if (hasReward && change > 0)
        getChildByName("block").setVisible(true);
    else if (hasReward)
        starAniOver(); // no star is gained, so there is no animation that calls starAniOver() at its end
}

void Arena_result::starAniOver()
{
    // Taking the rewards out of the scene makes a second call return early, so a reward is
    // announced once.
    const Value tierReward = std::exchange(arena_.jieweiReward, Value());
    const Value rankReward = std::exchange(arena_.paimingReward, Value());
    if (tierReward.isNull() && rankReward.isNull())
        return;
    Node &top = getChildByName("top"), &reward = getChildByName("reward");
    for (const Node* part : {&top, &reward}) {
        // If both rewards are present, the wording for the tier is used, but the number is the
        // sum: 50 and 20 show as 70.
        child(*part, "jiewei").setVisible(!tierReward.isNull());
        child(*part, "paiming").setVisible(tierReward.isNull());
    }
    child<Label>(reward, "num").setText(Value(tierReward.number() + rankReward.number()).toText());
    top.setVisible(true);
    top.setOpacity(0);
    top.setScale(1.3);
    REWARD_SOUND();
    top.run(sequence({together({fadeIn(0.2), scaleTo(0.2, 0.9)}), scaleTo(0.1, 1), [this, &reward] {
        reward.setVisible(true);
        getChildByName("block").setVisible(false);
    }}));
}

// --- boxes ---

void Arena_result::showBoxes()
{
    BUTTON_SOUND();
    // Panel_touch is hidden too, so another tap cannot start this stage again.
    for (const char* done : {"top", "reward", "tips", "hero", "glow", "Panel_touch"})
        getChildByName(done).setVisible(false);
    const Vec2 place = getChildByName("Node_head_pos").position();
    head_->node().run(together({moveTo(0.3, place), scaleTo(0.3, 0.95)}));
    getChildByName("rays").run(moveTo(0.3, place));
    if (arena_.endData["baoXiang"].empty())
        return showCloseButton();
    getChildByName("Image_tips").setVisible(true);
    Node& panel = getChildByName("Panel_box");
    for (const char* line : {"line_1", "line_2"})
        child(panel, line).setOpacity(0);
    panel.setVisible(true);
    panel.setPressScale(0.1);
    panel.run(sequence({pressScaleTo(0.2, 0.1, 1), [&panel] {
        for (const char* line : {"line_1", "line_2"})
            child(panel, line).run(fadeIn(0.2));
    }}));
}

// Items are handed out in the order of opening, whichever box is tapped: the first box opened
// holds items[0]. With 2 items, the second tap ends the choice and the remaining boxes are dimmed.
// Later calls return at the first check.
void Arena_result::open(int number)
{
    constexpr double openSeconds = 1.3;
    const Value items = arena_.endData["baoXiang"];
    const std::size_t count = std::min<std::size_t>(boxCount, items.size());
    if (countOpne_ >= count)
        return;
    CHESTS_SOUND();
    const Value item = items[countOpne_++];
    Widget& chosen = dynamic_cast<Widget&>(box(number));
    // Besides preventing a second opening, this marks the box as opened: the loop at the end dims
    // only boxes that are still touchable.
    chosen.setTouchable(false);
    Node &closed = child(chosen, "close"), &icon = child(chosen, "item");
    closed.setVisible(false);
    SP& light = chosen.add(SP::create("ui_0359"), -1);
    light.setPosition(closed.position());
    light.setAnimation(0, "1_1");
    light.addAnimation(0, "1_2", true);
    icon.findAttachment<propIcon>()->setPropInfo(item["id"], item["count"]);
    after(openSeconds, [&icon] { icon.setVisible(true); });
    if (countOpne_ < count)
        return;
    for (int other = 1; other <= boxCount; ++other) // dims the boxes that stay closed
        if (Widget& otherBox = dynamic_cast<Widget&>(box(other)); otherBox.touchable()) {
            otherBox.setTouchable(false);
            otherBox.run(fadeTo(0.3, 110));
        }
    // Uses the same delay as the icon, so the close button does not appear before the last item.
    after(openSeconds, [this] {
        child<Label>(getChildByName("Image_tips"), "Text").setText("恭喜获得");
        showCloseButton();
    });
}

void Arena_result::showCloseButton() { getChildByName("Button_3").setVisible(true); }

void Arena_result::close()
{
    // Keeps this object alive until the function returns, even if baseUI::close() drops the last
    // other reference. The plot callback runs after the screen has been closed.
    const Ref<Node> self(this);
    baseUI::close();
    gFun.plotEvent->runUICallbackFun();
}

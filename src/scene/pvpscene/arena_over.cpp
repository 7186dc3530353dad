/*
 * Opens the sequence of screens after an arena fight with the outcome, and leads to Arena_result
 * on a tap. The constructor sets up the word and the rays for both outcomes, but calls showChest()
 * only after a victory. The numbers come from the scene's `endData`, which must be filled before
 * this screen is created.
 */
#include "scene/pvpscene/arena_over.h"

#include "common/spine.h"
#include "core/corebasescene.h"
#include "data/cfgloader.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/pvpscene/arena_result.h"
#include "tools/soundtools.h"

Arena_over::Arena_over(pvpScene& arena, bool won) : baseUI("ui_pvp/l_arena_over_ui", &arena)
{
    Sprite& word = getChildByName<Sprite>("word");
    word.setPicture(won ? "battle/victory.png" : "battle/defeat.png");
    SP& rays = getChildByName("Node_spine").add(SP::create(won ? "ui_0394" : "ui_0396"));
    // The opening animation plays once, and the queued one then loops.
    rays.setAnimation(0, "1_1");
    rays.addAnimation(0, "1_2", true);
    word.setPressScale(2);
    word.run(pressScaleTo(0.25, 2, 1).ease(backOut));
    for (const char* onlyWon : {"Panel_reward", "confetti"})
        getChildByName(onlyWon).setVisible(won);
    if (won) {
        CHEER_SOUND();
        showChest(arena.endData["LeiSheng"].integer());
    }
    getChildByName<Widget>("Panel_touch").onTap([&arena, won] {
        BUTTON_SOUND();
        arena.enter(make<Arena_result>(arena, won));
    });
}

// Shows the player's progress to the next chest. Every third victory opens one.
void Arena_over::showChest(std::int64_t victories)
{
    constexpr std::int64_t victoriesPerChest = 3;
    Node& panel = getChildByName("Panel_reward");
    // The cast needs the owner to be the pvpScene that the constructor passed to baseUI.
    const Value endData = dynamic_cast<pvpScene&>(*owner()).endData;
    const Value rewards = cfg("propsSet", cfg("arenaqualify", endData["JieWei"])["totalReward"])["props"];
    Prop_icon_x& icon = binding<Prop_icon_x>(child(panel, "reward"));
    // Shows just the first prop of the reward set, as its id and count.
    icon.setIcon(rewards[0][0], rewards[0][1]);
    icon.setShowPropInfoBox(true);
    const auto burst = [&panel](const Node& over, const char* animation) {
        SP::playOnce(panel, "ui_0113", animation, over.position(), 2);
    };
    for (std::int64_t star = 1; star <= victoriesPerChest; ++star)
        child(panel, format("star_%d", star)).setVisible(star <= victories);
    // There is no such node for a count outside the panel's stars, so the pointer is checked
    // before the burst.
    Node* const newest = panel.find(format("star_%d", victories));
    panel.setPressScale(0.1);
    panel.run(sequence({delay(0.3), pressScaleTo(0.2, 0.1, 1), [burst, newest, &panel, victories] {
        burst(child(panel, "Node_middle"), "1_1");
        if (newest)
            burst(*newest, "1_2");
        STAR_SOUND(static_cast<int>(victories));
    }, delay(0.3), [burst, &icon, victories] {
        // With 2 victories the sequence ends after the star's burst. With 3, the reward also
        // bursts and gets its tick.
        if (victories < victoriesPerChest)
            return;
        burst(icon.node(), "1_3");
        icon.setGouIsVisible(true);
        REWARD_SOUND();
    }}));
}

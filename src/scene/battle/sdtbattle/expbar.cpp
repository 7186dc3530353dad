/*
 * Turns a gain of experience into one step per level and plays the steps one after another in a
 * fixed time. The bar, the texts and the hints are derived in show() from the elapsed time alone,
 * so update() and finish() just move the time and call it. Each step gets the same share of the
 * duration, however much experience it covers.
 */
#include "scene/battle/sdtbattle/expbar.h"

#include "common/spine.h"
#include "rules/rewards.h"

#include "engine/sprite.h"

std::vector<ExpStep> expSteps(double exp, double gain, bool hero)
{
    const std::int64_t first = getLeveByExp(exp, hero), last = getLeveByExp(exp + gain, hero);
    std::vector<ExpStep> steps;
    for (std::int64_t level = first; level <= last; ++level) {
        const double low = getExpByLevel(level, hero), high = getExpByLevel(level + 1, hero);
        // The table has no higher level, so a step with a span of 0 marks the highest level and
        // ends the list.
        if (high <= low) {
            steps.push_back({level, 0, 0, 0});
            break;
        }
        // If level 1 covers 0 to 100 and level 2 covers 100 to 300, a gain of 50 from 80 gives 80
        // to 100 of 100, then 0 to 30 of 200.
        steps.push_back({level, std::max(0.0, exp - low), std::min(high, exp + gain) - low, high - low});
    }
    return steps;
}

ExpBar::ExpBar(Node& panel, double exp, double gain, bool hero)
    : panel_(&panel), steps_(expSteps(exp, gain, hero)), gain_(gain)
{
    panel.setVisible(true);
    child<Node>(panel, "max").setVisible(false);
    show();
}

void ExpBar::update(double dt)
{
    if (done())
        return;
    time_ = std::min(duration, time_ + dt);
    show();
}

void ExpBar::finish()
{
    time_ = duration;
    show();
}

void ExpBar::show()
{
    const double share = time_ / duration, place = share * static_cast<double>(steps_.size());
    // With two steps, a share of 0.75 gives place 1.5, which is the middle of the second step. At
    // the end the place is 2, and the limit keeps the index on the last step.
    const std::size_t at = std::min(steps_.size() - 1, static_cast<std::size_t>(place));
    const ExpStep& step = steps_[at];
    const double part = std::min(1.0, place - static_cast<double>(at)), now = step.from + (step.to - step.from) * part;
    Node& ground = child(*panel_, "LoadBg");
    child<LoadingBar>(ground, "LoadingBar").setPercent(step.span > 0 ? now / step.span * 100 : 100);
    const std::string points = format("%d/%d", static_cast<std::int64_t>(now), static_cast<std::int64_t>(step.span));
    child<Label>(ground, "Txt_ExpInfo").setText(step.span > 0 ? points : "");
    child<Label>(*panel_, "Txt_lev").setText(format("Lv.%d", step.level));
    // A hero's experience stops one point below the next level until the main role has reached that level.
    const bool last = steps_.front().span <= 0, capped = !last && gain_ <= 0 && step.from + 1 >= step.span;
    Label& reason = child<Label>(*panel_, "max");
    reason.setVisible(last || capped);
    if (capped)
        reason.setText("等级不能超过主角");
    Label& gain = child<Label>(*panel_, "Txt_AddExp");
    gain.setVisible(gain_ > 0 && !last); // some fights give no experience, such as the first fight of the story
    if (const int shown = static_cast<int>(gain_ * share); shown != shownGain_)
        gain.setText(format("+%d", shownGain_ = shown));
}

void ExpBar::showLevelUp()
{
    SP::playOnce(child(*panel_, "NodeEffectBelow"), "ui_0342", "1_1");
    SP::playOnce(child(*panel_, "NodeEffectAbove"), "ui_0345", "1");
    Label& level = child<Label>(*panel_, "Txt_lev");
    // This replaces the text that show() writes, so it belongs after the animation, when update()
    // no longer calls show().
    level.setText(format("升级  Lv.%d", steps_.back().level));
    level.setColour(Colour::hex(0xffe06a));
    level.setScale(1.5);
    level.run(scaleTo(0.3, 1).ease(backOut));
    child(*panel_, "rim").setVisible(true);
}

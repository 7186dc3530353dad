// The boss's panel: health bars in layers, the time until the boss becomes enraged, and the next skill of the boss.
#include "scene/battle/sdtbattle/sdtmainui.h"

#include "data/cfgloader.h"

namespace {

// The layout has the bars "LoadingBar1" to "LoadingBar5", which are used in turn when the boss has
// more layers than that.
constexpr int colours = 5;
constexpr double barWidth = 533, barHeight = 27, lastSeconds = 10, quickSeconds = 5;

std::string clockText(double seconds)
{
    // Fractions of a second are cut off: 125.9 gives "02:05".
    return format("%02d:%02d", static_cast<int>(seconds) / 60, static_cast<int>(seconds) % 60);
}

} // namespace

LoadingBar& sdtMainUI::enrageBar() const
{
    const Node& background = childNode(childNode(part("bosslayout"), "bt_bossbg"), "crazybg");
    return child<LoadingBar>(childNode(background, "crazylayout"), "crazybar");
}

void sdtMainUI::resetBossUI()
{
    enrageBar().setPercent(0);
    childNode(*enrageBar().parent(), "head").setX(0);
}

void sdtMainUI::setBossCrazyTime(double seconds)
{
    // crazyFull_ keeps the starting value, by which countEnrage() divides. A time of 0 turns the
    // countdown off, and countEnrage() then returns before the division.
    crazyTime_ = crazyFull_ = seconds;
    Node& mark = part("crazycd");
    // Stops a pulse left from an earlier countdown. countEnrage() takes a hidden mark as the sign
    // that the last seconds have not started yet.
    mark.stopActions();
    mark.setVisible(false);
    Node& enrage = childNode(childNode(part("bosslayout"), "bt_bossbg"), "crazybg");
    enrage.setVisible(seconds > 0);
    child<Label>(enrage, "timer").setText(clockText(seconds));
}

void sdtMainUI::setBossInfoByID(std::int64_t rolelistId)
{
    const Value row = cfg("rolelist", rolelistId);
    Sprite& head = child<Sprite>(childNode(part("bosslayout"), "bossheadbg"), "bosshead");
    head.setPicture("images/head/" + row["img1"].text());
    head.setHue(row["hue"][0].number());
    child<Label>(childNode(part("bosslayout"), "bt_bossbg"), "bossname").setText(row["name"].text());
}

// Shows a new boss with full health. `layers` is the number of the boss's health bars, which the player empties one
// after the other. A label shows how many bars are left. While there are more than `shownLayers`, it shows "x??"
// instead.
void sdtMainUI::setBossHpnum(int layers, int shownLayers)
{
    bossLayers_ = std::max(1, layers);
    bossLayersShown_ = shownLayers;
    // 0 means that no bar has been shown yet, so the first update compares with the full bossFill_
    // set below.
    bossFrontBar_ = 0;
    bossFollow_ = bossFill_ = 100;
    child<Label>(childNode(part("bosslayout"), "bt_bossbg"), "hpx")
        .setText(layers > shownLayers ? "x??" : format("x%d", layers));
}

// Splits the health into layers and shows the current one. With 12 layers and 55% health, share is
// 6.6 and left is 7, so top is bar 2, filled to 60%, with bar 1 full behind it. With 6 layers
// left, top is bar 1 and bar 5 is behind it.
void sdtMainUI::BossHeadUpUpdate(roleBase& role)
{
    Node& bars = childNode(part("bosslayout"), "bt_bossbg");
    const double share = std::clamp(role.getHPPercent(), 0.0, 1.0) * bossLayers_;
    // The small subtraction keeps a rounding error just above a whole number from counting as one
    // more layer.
    const int left = static_cast<int>(std::ceil(share - 1e-9));
    const int top = left == 0 ? 0 : (left - 1) % colours + 1;
    const double fill = left == 0 ? 0 : (share - (left - 1)) * 100;

    childNode(bars, "LoadingBar0").setVisible(left >= colours);
    for (int number = 1; number <= colours; ++number) {
        LoadingBar& bar = child<LoadingBar>(bars, format("LoadingBar%d", number));
        // The bar of the current layer is in front. The next layer is a full bar behind it. All other bars are hidden.
        const bool below = top > 0 && number != top && left > 1 && number == (top == 1 ? colours : top - 1);
        bar.setVisible(number == top || below);
        bar.setZ(number == top ? 30 : 1);
        bar.setPercent(number == top ? fill : 100);
    }
    child<Label>(bars, "hpx").setText(left > bossLayersShown_ ? "x??" : format("x%d", left));

    // The part of the health bar that was just lost flashes white. Behind it, a second, pale bar slowly shrinks to the
    // remaining health.
    const double before = top == bossFrontBar_ || bossFrontBar_ == 0 ? bossFill_ : 100;
    if (top && fill < before) {
        // A drop from 80 to 60 gives a flash of 20% of the width, which starts after the 20% that
        // were already missing.
        Panel& flash = bars.add(make<Panel>(Size{(before - fill) / 100 * barWidth, barHeight}), 35);
        flash.setColour({255, 255, 255});
        flash.setOpacity(200);
        flash.setPosition(barWidth * (100 - before) / 100, 0);
        flash.run(sequence({fadeOut(0.4), [shown = &flash] { shown->remove(); }}));
    }
    if (top != bossFrontBar_)
        bossFollow_ = 100;
    // Further hits during the half second do not extend the wait.
    if (fill < bossFollow_ && bossFollowWait_ <= 0 && bossFollow_ >= before - 0.01)
        bossFollowWait_ = 0.5;
    // Stored last, because the steps above compare with the values of the previous update.
    bossFrontBar_ = top;
    bossFill_ = fill;
}

void sdtMainUI::moveBossHealthBar(double dt)
{
    Node& bars = childNode(part("bosslayout"), "bt_bossbg");
    // The pale bar first waits, then shrinks by BOSS_HP_FOLLOW_SPEED percent per second. It stops
    // at bossFill_, and std::max also lifts it at once if the health has risen above it.
    if (bossFollowWait_ > 0)
        bossFollowWait_ -= dt;
    else
        bossFollow_ = std::max(bossFill_, bossFollow_ - BOSS_HP_FOLLOW_SPEED * dt);
    LoadingBar& follow = child<LoadingBar>(bars, "follow");
    follow.setVisible(bossFrontBar_ > 0 && bossFollow_ > bossFill_);
    follow.setPercent(bossFollow_);
}

void sdtMainUI::ShowBossUI()
{
    // Only the first call gets past this line, so the panel does not slide again.
    if (std::exchange(isBossPanelVisible_, true))
        return;
    part("drop").setVisible(false);
    part("bosslayout").setVisible(true);
    slide({"bosslayout"}, {0, -500}, 0.5);
}

void sdtMainUI::updateBossBuff()
{
    if (boss())
        fillBuffs(bossBuffs_, *boss(), true);
}

// --- time until the boss becomes enraged ---

void sdtMainUI::countEnrage(double dt)
{
    const roleBase* role = boss();
    // The countdown stands still outside of a fight and while the boss sleeps or is paused.
    if (battle_->getState() != GAME_STATE::FIGHT || crazyTime_ <= 0 || !role
        || role->getState() == SOILDER_STATE::STATE_SLEEP || role->isPause())
        return;
    // Comparing whole seconds before and after the step limits the label changes to one per
    // second.
    const int before = static_cast<int>(crazyTime_);
    crazyTime_ = std::max(0.0, crazyTime_ - dt);
    const int now = static_cast<int>(crazyTime_);
    Node& enrage = childNode(childNode(part("bosslayout"), "bt_bossbg"), "crazybg");
    Node& layout = childNode(enrage, "crazylayout");
    // Grows from 0 to 1: with 45 of 60 seconds left it is 0.25, so the bar is at 25% and the head
    // at a quarter of the layout's width.
    const double share = 1 - crazyTime_ / crazyFull_;
    enrageBar().setPercent(share * 100);
    childNode(layout, "head").setX(layout.width() * share);
    Node& mark = part("crazycd");
    if (crazyTime_ <= 0) {
        mark.stopActions();
        return mark.setVisible(false);
    }
    if (now != before)
        child<Label>(enrage, "timer").setText(clockText(now));
    // The mark appears once less than 11 seconds are left, and then shows 10.
    if (now > lastSeconds)
        return;
    const auto pulse = [](double seconds) { return forever(sequence({fadeTo(seconds, 51), fadeTo(seconds, 255)})); };
    if (!mark.visible()) {
        mark.setVisible(true);
        mark.setOpacity(255);
        mark.setScale(0);
        // The callback runs after this method has returned, so it needs its own copy of pulse. The
        // pulse has tag 1 so that it can be replaced alone at quickSeconds.
        mark.run(sequence({scaleTo(0.5, 1).ease(backOut), [&mark, pulse] { mark.run(pulse(0.5), 1); }}));
        child<Label>(mark, "txt").setText(std::to_string(now));
    } else if (now != before) {
        child<Label>(mark, "txt").setText(std::to_string(now));
        if (now == quickSeconds) {
            mark.stopActions(1);
            mark.run(pulse(0.25), 1);
        }
    }
}

// --- the boss's next skill ---

void sdtMainUI::watchBossCasts()
{
    // boss() must not be null here. A running chant comes first, then a running yd phase, then the
    // cooldown that ends soonest. Skills whose cdmornitortime is 0 are ignored.
    const roleBase& role = *boss();
    const SkillRow* current = role.curSkill && role.curSkill->value && role.curSkill->value->cdmornitortime > 0
        ? role.curSkill->value.get()
        : nullptr;
    if (current && role.chantTime > 0)
        return bossSkillCDUpdate(*current, role.chantTime, role.chantFullTime);
    // yd_curTime counts up, so the time left is the difference.
    if (current && role.yd_lastTime > 0)
        return bossSkillCDUpdate(*current, role.yd_lastTime - role.yd_curTime, role.yd_lastTime);
    const RoleSkillRecord* next = nullptr;
    for (const SlotRef& slot : role.skillInfo)
        if (slot->value->cdmornitortime > 0 && slot->curCD > 0 && slot->curCD <= slot->value->cdmornitortime
            && (!next || slot->curCD < next->curCD))
            next = slot.get();
    // The chant time is checked after the choice: if the soonest skill has one, the bar is hidden,
    // and no later skill takes its place. For a skill with 2 seconds left and a cdmornitortime of
    // 5, the bar is at 40%.
    if (next && next->value->chanttime == 0 && role.getState() > SOILDER_STATE::STATE_SLEEP)
        return bossSkillCDUpdate(*next->value, next->curCD, next->value->cdmornitortime);
    bossSkillHide(false);
}

void sdtMainUI::bossSkillCDUpdate(const SkillRow& row, double left, double total)
{
    Node& bar = part("bossscdbg");
    // The setup runs only for a hidden bar. While bossSkillHide() fades the bar out, it still
    // counts as visible, so the next setup comes after the fade has ended.
    if (!bar.visible()) {
        bar.setVisible(true);
        bar.stopActions();
        bar.setOpacity(0);
        bar.run(fadeIn(0.3));
        for (const char* name : {"ground", "bar", "name", "time"})
            childNode(bar, name).setVisible(true);
        // Together with the loop above, this undoes what bossSkillHide(true) changed.
        childNode(bar, "bosscdbreak").setVisible(false);
        Node& frame = childNode(bar, "bosscdbink");
        frame.stopActions();
        frame.run(forever(sequence({fadeTo(0.5, 120), fadeTo(0.5, 255)})));
        // Forces the name to be written again below, even for the same skill.
        bossSkill_ = 0;
        SP::playOnce(*rootLayout(), "ui_0348", "1_1", {bar.x() + bar.width() / 2, bar.y() + bar.height() / 2}, bar.z() - 1);
    }
    if (bossSkill_ != row.id) {
        bossSkill_ = row.id;
        child<Label>(bar, "name").setText(row.name);
    }
    if (const std::string text = format("%ds", static_cast<int>(left)); text != bossTime_)
        child<Label>(bar, "time").setText(bossTime_ = text);
    child<LoadingBar>(bar, "bar").setPercent(total > 0 ? left / total * 100 : 0);
}

void sdtMainUI::bossSkillHide(bool broken)
{
    constexpr int leaving = 5;
    Node& bar = part("bossscdbg");
    // The tag marks a fade that is already running, so repeated calls do not start it again. A
    // call with `broken` also has no effect then.
    if (!bar.visible() || bar.hasActions(leaving))
        return;
    if (broken) {
        for (const char* name : {"ground", "bar", "name", "time"})
            childNode(bar, name).setVisible(false);
        childNode(bar, "bosscdbreak").setVisible(true);
    }
    bar.run(sequence({delay(0.2), fadeOut(0.3), [&bar] { bar.setVisible(false); }}), leaving);
}

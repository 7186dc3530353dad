// Shows what the main role does: chants (the time before a skill takes effect), channelled skills and the global
// cooldown. Also shows the buffs of the main role and the boss.
#include "scene/battle/sdtbattle/sdtmainui.h"

namespace {

// noChannelBarRole: id of the main role whose channelled skills show a progress bar only in duels.
constexpr int buffSlotCount = 6, noChannelBarRole = 500;
constexpr double markerDistance = 296; // points that the marker moves while it shows the global cooldown
constexpr double blinkSeconds = 5; // the icon of a buff blinks for this long before the buff ends
constexpr double minSeconds = 0.01; // minimum duration of a progress bar, which avoids a division by 0

} // namespace

// --- chants and channelled skills ---

void sdtMainUI::initCastBar(CastBar& bar, std::string_view name)
{
    // The nodes are found by name below "atktime", so the layout must keep these names. The
    // pointers are kept without ownership and are used by the other methods of the bar.
    bar.root = &childNode(part("atktime"), name);
    bar.bg = &childNode(*bar.root, "bg");
    bar.bar = &child<LoadingBar>(*bar.bg, "bar");
    bar.time = &child<Label>(*bar.bg, "time");
    bar.name = &child<Label>(*bar.bg, "skillname");
    bar.icon = &child<Sprite>(*bar.root, "icon");
    // The bar hides through its opacity, not its visibility, so show() has to set the opacity back
    // to 255.
    bar.root->setOpacity(0);
}

void sdtMainUI::CastBar::show(const SkillRow& row, double seconds, double from)
{
    running = true;
    // write() divides by `full`, so a skill with a time of 0 still gets a tiny duration.
    full = std::max(minSeconds, seconds);
    // Chants pass 0 here and count up, while channelled skills pass their whole duration and count
    // down.
    now = from;
    // A fade from the previous cast may still be running and would hide the new bar.
    root->stopActions();
    root->setOpacity(255);
    // The end or interruption of a chant hides the background and shows a coloured mark instead.
    // Both changes are undone here because the same nodes serve the next cast.
    bg->setVisible(true);
    for (const char* result : {"red", "green"})
        childNode(*root, result).setVisible(false);
    icon->setPicture("images/skill/" + row.row["icon"].text());
    name->setText(row.name);
    write();
}

void sdtMainUI::CastBar::write()
{
    time->setText(format("%0.1f/%0.1f", now, full));
    bar->setPercent(now / full * 100);
    // The head follows the edge of the filled part, with x taken as the middle of the bar. At 1.5
    // of 2 seconds the share is 0.75, so the head stands a quarter of the width right of the
    // middle.
    childNode(*bg, "head").setX(bar->x() + bar->width() * (now / full - 0.5));
}

void sdtMainUI::CastBar::fadeAway(double after, double seconds)
{
    // Clearing the flag first stops moveCastBars() from advancing the bar during the fade, and
    // turns later end, cancel and interrupt calls for this cast into no-ops.
    running = false;
    root->stopActions();
    // Without a fade time the bar disappears at once, and `after` has no effect.
    if (seconds <= 0)
        root->setOpacity(0);
    else
        root->run(sequence({delay(after), fadeOut(seconds)}));
}

// The bars run on their own clock between the calls that begin and end a cast. Clamping to the end
// of the range keeps the label from showing more than the full time or less than 0. A bar that
// reaches its end is closed here, even if no end call has come from the role.
void sdtMainUI::moveCastBars(double dt)
{
    if (chant_.running) {
        chant_.now = std::min(chant_.full, chant_.now + dt);
        chant_.write();
        if (chant_.now >= chant_.full)
            yinchangEnd(*mainRole());
    }
    if (channel_.running) {
        channel_.now = std::max(0.0, channel_.now - dt);
        channel_.write();
        if (channel_.now <= 0)
            yindaoEnd(*mainRole());
    }
}

void sdtMainUI::yinchangBegin(roleBase& role)
{
    // The role's current skill and chant time must be set before this call, because the bar copies
    // its times once and then counts alone.
    if (&role == mainRole() && role.curSkill && role.curSkill->value)
        chant_.show(*role.curSkill->value, role.chantTime, 0);
}

// Does nothing if the main role's casting bar has already stopped, because this function is also called after a chant
// was interrupted.
void sdtMainUI::yinchangEnd(roleBase& role)
{
    if (&role != mainRole() || !chant_.running)
        return;
    childNode(*chant_.root, "green").setVisible(true);
    chant_.bg->setVisible(false);
    chant_.fadeAway(0, 0.2);
}

void sdtMainUI::yinchangCancel(roleBase& role)
{
    if (&role == mainRole() && chant_.running)
        chant_.fadeAway(0, 0);
}

void sdtMainUI::yinchangInterrupt(roleBase& role)
{
    if (&role != mainRole() || !chant_.running)
        return;
    childNode(*chant_.root, "red").setVisible(true);
    chant_.bg->setVisible(false);
    // The red mark stays for 0.2 seconds before it fades for 0.3 seconds, so it is visible longer
    // than the green one.
    chant_.fadeAway(0.2, 0.3);
}

void sdtMainUI::yindaoBegin(roleBase& role)
{
    if (&role == mainRole() && (duel_ || role.id != noChannelBarRole) && role.curSkill && role.curSkill->value
        && role.curSkill->value->yduishow)
        channel_.show(*role.curSkill->value, role.yd_lastTime, role.yd_lastTime);
}

void sdtMainUI::yindaoEnd(roleBase& role)
{
    if (&role == mainRole() && channel_.running)
        channel_.fadeAway(0, 0.2);
}

void sdtMainUI::yindaoCancel(roleBase& role)
{
    if (&role == mainRole() && channel_.running)
        channel_.fadeAway(0, 0);
}

void sdtMainUI::yindaoShuaxin()
{
    if (!channel_.running || !mainRole())
        return;
    const double full = std::max(minSeconds, mainRole()->yd_lastTime);
    // The remaining time moves by the change in duration, so the time already spent stays the
    // same. With 1 of 4 seconds left and a new duration of 6, 3 seconds are left. With a new
    // duration of 2, the result of -1 becomes 0, and the next moveCastBars() closes the bar.
    channel_.now = std::max(0.0, channel_.now + full - channel_.full);
    channel_.full = full;
    channel_.write();
}

void sdtMainUI::gcdCooldown(double seconds)
{
    Node& ground = childNode(part("atktime"), "gcdbg");
    Node& marker = childNode(ground, "gcd");
    ground.stopActions();
    // The old movement ends with a callback that fades out the ground. If it were left running, it
    // would hide the ground in the middle of the new cooldown.
    marker.stopActions();
    ground.run(fadeIn(0.1));
    marker.setPosition(gcdStart_);
    marker.run(sequence({moveBy(seconds, {markerDistance, 0}), [&ground] { ground.run(fadeOut(0.1)); }}));
}

// --- buffs ---

std::vector<sdtMainUI::BuffSlot> sdtMainUI::buffSlots(Node& parent)
{
    std::vector<BuffSlot> slots;
    for (int number = 1; number <= buffSlotCount; ++number) {
        Node& node = childNode(parent, format("buff%d", number));
        slots.push_back({&node, &child<Sprite>(node, "icon"), &child<Label>(node, "time"),
            &child<Label>(node, "layers")});
        node.setVisible(false);
    }
    return slots;
}

// Puts the role's buffs into the slots in list order. Buffs without an icon take no slot, and
// buffs beyond the last slot are not shown.
void sdtMainUI::fillBuffs(std::vector<BuffSlot>& slots, const roleBase& role, bool ofBoss)
{
    std::size_t next = 0;
    for (const ActiveBuff& buff : role.buffList) {
        if (next == slots.size())
            break;
        const BuffRow& row = *buff->value;
        if (row.icon.empty())
            continue;
        BuffSlot& slot = slots[next++];
        slot.node->setVisible(true);
        // A time of 0 means that there is nothing to count down: the label is hidden and
        // countBuffs() skips the slot.
        slot.left = std::max(0.0, buff->time);
        // The picture is set again only if the slot gets a different icon, since this runs for
        // every refresh of the buffs.
        if (slot.shownIcon != row.icon)
            slot.icon->setPicture("images/skill/" + (slot.shownIcon = row.icon));
        slot.time->setVisible(slot.left > 0);
        // No remaining time is shown as -1, so the next countBuffs() surely writes the label.
        slot.shownTime = -1;
        const double maxLayers = row.maxlayers;
        // The boss shows its layers until they reach the maximum: 3 of 5 is shown, 5 of 5 is not.
        // The main role shows 5 of 5 too, but no number for buffs that can have just one layer.
        const bool counts = buff->layers > 0 && (ofBoss ? buff->layers != maxLayers : maxLayers != 1);
        slot.layers->setVisible(counts);
        if (counts)
            slot.layers->setText(std::to_string(static_cast<int>(buff->layers)));
    }
    for (; next < slots.size(); ++next)
        slots[next].node->setVisible(false);
    // A step of 0 writes the labels and starts or stops the blinking without using up time. It
    // cannot end a buff, so the result is ignored.
    countBuffs(slots, 0);
}

// Returns true as soon as one buff runs out, and the slots after it are not advanced in that call.
// The times are local copies, which fillBuffs() reads again from the role.
bool sdtMainUI::countBuffs(std::vector<BuffSlot>& slots, double dt)
{
    for (BuffSlot& slot : slots) {
        if (!slot.node->visible() || slot.left <= 0) {
            // A slot that was blinking may be half faded, so it has to be made opaque before
            // another buff uses it.
            if (std::exchange(slot.blinking, false)) {
                slot.node->stopActions();
                slot.node->setOpacity(255);
            }
            continue;
        }
        slot.left -= dt;
        if (slot.left <= 0)
            return true;
        const bool ending = slot.left <= blinkSeconds;
        if (ending != slot.blinking) {
            slot.blinking = ending;
            slot.node->stopActions();
            slot.node->setOpacity(255);
            if (ending)
                slot.node->run(forever(sequence({fadeOut(0.5), fadeIn(0.5)})));
        }
        // The label shows whole seconds, rounded down, so 3.9 appears as 3 and the last second as
        // 0. The text is set just when this number changes.
        if (const int shown = static_cast<int>(slot.left); shown != slot.shownTime)
            slot.time->setText(std::to_string(slot.shownTime = shown));
    }
    return false;
}

void sdtMainUI::updateTempBuff()
{
    if (mainRole())
        fillBuffs(buffs_, *mainRole(), false);
}

// --- pausing during ultimates ---

void sdtMainUI::pauseMainRoleUI()
{
    mainRolePause_ = true;
    for (const auto& button : skills_)
        button->cooldown->setPaused(true);
    if (oldGodButton_)
        oldGodButton_->cooldown->setPaused(true);
    // Pausing the marker also holds back the callback that fades out the ground, so the ground
    // stays visible during the pause.
    childNode(childNode(part("atktime"), "gcdbg"), "gcd").setPaused(true);
}

void sdtMainUI::resumeMainRoleUI()
{
    // This must cover the same nodes as pauseMainRoleUI(), or a cooldown would stay frozen.
    mainRolePause_ = false;
    for (const auto& button : skills_)
        button->cooldown->setPaused(false);
    if (oldGodButton_)
        oldGodButton_->cooldown->setPaused(false);
    childNode(childNode(part("atktime"), "gcdbg"), "gcd").setPaused(false);
}

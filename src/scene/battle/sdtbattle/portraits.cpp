// The portraits of the player's heroes. A tap on a portrait casts the hero's ultimate if its rage is full.
#include "scene/battle/sdtbattle/sdtmainui.h"

#include "progress/battlehelpers.h"

namespace {

constexpr double headWidth = 62, fullRage = 100, rageWidth = 64, rageHeight = 17;
// The smallest damage for which a hero's portrait flashes, and the smallest damage that it also shows as a number. Both
// are shares of the hero's full health.
constexpr double minFlashShare = 0.015, minNumberShare = 0.52;
constexpr Colour blocked{100, 100, 180}, white{255, 255, 255};
constexpr int tintTag = 3;

} // namespace

// Returns null for a role without a portrait, such as the main role, so the callers below can take
// any role and do nothing for those.
sdtMainUI::Portrait* sdtMainUI::portrait(const roleBase& role)
{
    for (const auto& one : portraits_)
        if (one->role.get() == &role)
            return one.get();
    return nullptr;
}

void sdtMainUI::initRedTeamHeroSkill()
{
    ListView& list = child<ListView>(part("leftteambg"), "heroSkillList");
    list.removeItems();
    // The portraits point to nodes of the list items, so both are discarded together and built
    // again from the current team.
    portraits_.clear();
    for (const auto& role : battle_->redTeamList) {
        if (role.get() == mainRole())
            continue;
        const Ref<Node> item = portraitModel_->clone();
        list.push(item);
        buildPortrait(*item, *role);
    }
}

void sdtMainUI::buildPortrait(Node& item, roleBase& role)
{
    // The callbacks below keep the address of the portrait. Allocating it separately keeps that
    // address valid when the vector grows.
    portraits_.push_back(std::make_unique<Portrait>());
    Portrait& portrait = *portraits_.back();
    portrait.item = &item;
    item.setName(format("hero_%d", role.id)); // tutorials find the portrait by this name
    portrait.role = &role;
    portrait.head = &child<Sprite>(item, "head");
    const std::string head = "images/head/" + role.value["head"].text();
    const bool hasPicture = pictures().has(head);
    // Without a picture the grey placeholder is shown instead, and the missing file is logged.
    portrait.head->setPicture(hasPicture ? head : "");
    childNode(item, "gray").setVisible(!hasPicture);
    if (!hasPicture)
        logError("head res not found %s", head);
    portrait.frame = &child<Sprite>(item, "headbg");
    Node& bars = childNode(item, "angerbg");
    portrait.health = &child<LoadingBar>(bars, "hpbar");
    portrait.rage = &child<LoadingBar>(bars, "angerbar");
    portrait.health->setPercent(role.getHPPercent() * 100);
    portrait.rage->setPercent(role.anger);
    portrait.glow = &childNode(bars, "anode");
    portrait.cooldown = std::make_unique<CooldownOverlay>(*portrait.head, headWidth);
    const auto effect = [](Node& where, Vec2 place, int z) {
        SP& shown = where.add(SP::create("ui_0307"), z);
        shown.setPosition(place);
        shown.setVisible(false);
        return &shown;
    };
    portrait.hurt = effect(*portrait.head, {portrait.head->width() / 2, portrait.head->height() / 2}, 20);
    portrait.rageEffect = effect(childNode(*portrait.glow, "node"), {}, 100);
    portrait.full = effect(item, portrait.frame->position(), 100);
    portrait.full->setAnimation(0, "1_2", true);
    // These two effects play once and hide themselves at the end. The effect for full rage loops,
    // so updateRageMarks() switches it instead.
    for (SP* once : {portrait.hurt, portrait.rageEffect})
        once->onComplete([once] { once->setVisible(false); });
    // A hero can enter with a cooldown that is already running, which the overlay then continues.
    if (role.coreSkill->curCD > 0)
        portrait.cooldown->start(role.coreSkill->curCD);
    dynamic_cast<Widget&>(item).onTap([&portrait] {
        // The role is looked up at the time of the tap. An id of 0 means that there is no ultimate
        // to cast.
        if (portrait.role && portrait.role->coreSkill->id)
            portrait.role->roleAction(portrait.role->coreSkill->id);
    });
    // The end of a cooldown can make the ultimate ready without any change of rage, so the marks
    // are checked here as well.
    portrait.cooldown->onReady([this] { updateRageMarks(); });
}

void sdtMainUI::angerUpdate(roleBase& role)
{
    Portrait* one = portrait(role);
    if (!one)
        return;
    // The effect plays just when rage increases. The bar still holds the old value here, so this
    // comparison has to come before setPercent().
    if (one->rage->percent() < role.anger) {
        one->rageEffect->setVisible(true);
        one->rageEffect->setAnimation(0, "1_4");
    }
    one->rage->setPercent(role.anger);
    // The glow grows with the bar: 50 rage gives a width of 32.
    one->glow->setSize(rageWidth * role.anger / fullRage, rageHeight);
}

void sdtMainUI::updateRageMarks()
{
    for (const auto& portrait : portraits_) {
        // Rage is read from the bar, not from the role, so angerUpdate() has to run before a
        // change is noticed here.
        const bool ready = portrait->role && !portrait->role->dead() && portrait->rage->percent() >= fullRage
            && !portrait->cooldown->running();
        // The frame's picture is replaced just when the state changes.
        if (ready == portrait->full->visible())
            continue;
        portrait->full->setVisible(ready);
        portrait->frame->setPicture(ready ? "battle/frame-ready.png" : "battle/frame.png");
    }
}

// Without a hit only the health bar and the tint are refreshed. With 1000 full health, 30 damage
// is a share of 0.03 and plays the hurt effect, but a number needs at least 520 damage. Healing
// shows its number whatever its size.
void sdtMainUI::updateHeroHP(roleBase& role, const HitRecord* hit)
{
    Portrait* one = portrait(role);
    if (!one)
        return;
    one->health->setPercent(role.getHPPercent() * 100);
    one->head->stopActions(tintTag);
    const double share = hit && role.fullhp > 0 ? hit->num / role.fullhp : 0;
    if (hit && hit->isDamage && share >= minFlashShare) {
        one->hurt->setVisible(true);
        one->hurt->setAnimation(0, "1_3");
    }
    // While this action runs, updatePortraitTints() leaves the head alone, so the two do not fight
    // over the colour.
    one->head->run(tintTo(0.4, white), tintTag);
    if (hit && (!hit->isDamage || share >= minNumberShare))
        floatNumber(*one, *hit);
}

void sdtMainUI::floatNumber(Portrait& portrait, const HitRecord& hit)
{
    const std::string digits = std::to_string(static_cast<std::int64_t>(hit.num));
    AtlasLabel& number = portrait.item->add(make<AtlasLabel>(digits, "fonts/hpfontN.png", Size{25, 46}, U'0'), 200);
    number.setTint(hit.isDamage ? Colour{255, 242, 0} : Colour{70, 255, 70});
    // Critical hits are larger, but a wide number is shrunk to the width of the portrait: 125
    // points on an item of 80 give a scale of 0.64.
    const double scale = std::min(hit.isbaoji ? 1 : 0.8, portrait.item->width() / number.width());
    number.setScale(scale);
    number.setAnchor(0.5, 0);
    // Keeps the number inside the list of portraits, because the list clips it at its left edge.
    number.setPosition(std::max(portrait.frame->x(), number.width() * scale / 2), 7);
    // A critical number shrinks while it rises and lasts 1.2 seconds; others shrink first, then
    // rise, and last 0.85 seconds.
    const Action rise = hit.isbaoji
        ? sequence({delay(0.2), together({scaleTo(1, 0.4), moveBy(1, {0, 50}).ease(powerIn(2))})})
        : sequence({delay(0.05), scaleTo(0.3, 0.5), moveBy(0.5, {0, 50}).ease(powerIn(2))});
    // The number removes itself as the last step of this sequence. The fade below runs beside it
    // and ends with the node.
    number.run(sequence({rise, [shown = &number] { shown->remove(); }}));
    number.run(sequence({delay(0.45), fadeTo(0.65, 150)}));
}

void sdtMainUI::MainRoleHeadHPUpdate(roleBase& role)
{
    // Accepts the main role and red team roles whose "createValue" is 2; other roles must not
    // overwrite the main role's health.
    if (role.getTeam() != SOILDER_TEAM::RED_TEAM || (role.value["createValue"].integer() != 2 && &role != mainRole()))
        return;
    const double percent = std::max(0.0, role.getHPPercent() * 100);
    Node& head = part("roleHead");
    child<LoadingBar>(head, "hpbar").setPercent(percent);
    child<Label>(head, "hptext").setText(format("%d%%", static_cast<int>(percent)));
}

void sdtMainUI::disableHeroSkill(roleBase& role)
{
    if (Portrait* one = portrait(role)) {
        one->head->setGrey(true);
        // The ready mark goes at once. enableHeroSkill() removes just the grey, and
        // updateRageMarks() brings the mark back if its conditions hold.
        one->full->setVisible(false);
        one->frame->setPicture("battle/frame.png");
    }
}

void sdtMainUI::enableHeroSkill(roleBase& role)
{
    if (Portrait* one = portrait(role))
        one->head->setGrey(false);
}

void sdtMainUI::pauseHeroUI(roleBase& role)
{
    if (Portrait* one = portrait(role))
        one->cooldown->setPaused(true);
}

void sdtMainUI::resumeHeroUI(roleBase& role)
{
    if (Portrait* one = portrait(role))
        one->cooldown->setPaused(false);
}

void sdtMainUI::updateHeroBuff(roleBase& role)
{
    constexpr int slots = 6;
    Portrait* one = portrait(role);
    if (!one)
        return;
    Node& row = childNode(*one->item, "buff");
    // `next` is the name of the next free slot and is shared by both loops. Two buffs with icons
    // fill "1" and "2", and the second loop hides "3" to "6".
    int next = 1;
    for (const ActiveBuff& buff : role.buffList)
        if (next <= slots && !buff->value->icon.empty()) {
            Node& slot = childNode(row, std::to_string(next++));
            slot.setVisible(true);
            child<Sprite>(slot, "icon").setPicture("images/skill/" + buff->value->icon);
        }
    for (; next <= slots; ++next)
        childNode(row, std::to_string(next)).setVisible(false);
}

// Tints the portraits of heroes blue if they cannot act or cannot cast their ultimate.
void sdtMainUI::updatePortraitTints()
{
    if (!mainRole() || mainRole()->dead())
        return;
    for (const auto& portrait : portraits_) {
        const roleBase* role = portrait->role.get();
        // A running tint from updateHeroHP() is left to finish, and portraits without a living
        // hero or an ultimate keep their colour.
        if (!role || role->dead() || role->coreSkill->id == 0 || portrait->head->hasActions(tintTag))
            continue;
        // Being blocked takes priority over having enough rage. If neither condition holds, the
        // tint stays as it is.
        if (role->checkOutcontrol() || role->checkSkillSilence(*role->coreSkill->value))
            portrait->head->setTint(blocked);
        else if (role->isSPEnought(role->coreSkill) || role->CheckSPFree(role->coreSkill->id))
            portrait->head->setTint(white);
    }
}

// --- for plot scripts ---

void sdtMainUI::hideHeroSkillItem()
{
    for (const auto& portrait : portraits_)
        portrait->item->setVisible(false);
}

// Scaling hides the whole panel without touching the visibility of the single portraits.
void sdtMainUI::HIDE_HERO_HEAD() { part("leftteambg").setScale(0); }

void sdtMainUI::SHOW_HERO_HEAD()
{
    Node& team = part("leftteambg");
    // Starting from 0 makes the panel pop up even if it was already visible.
    team.setScale(0);
    team.run(scaleTo(0.3, 1).ease(backOut));
    for (const auto& portrait : portraits_)
        if (portrait->role)
            showHerolHead(portrait->role->id);
}

void sdtMainUI::showHerolHead(std::int64_t rolelistId)
{
    for (const auto& portrait : portraits_) {
        if (!portrait->role || portrait->role->id != rolelistId)
            continue;
        portrait->item->setVisible(true);
        SP::playOnce(*portrait->item, "ui_0213", "1", portrait->frame->position(), 10);
    }
}

void sdtMainUI::hideHerolHead(std::int64_t rolelistId)
{
    for (const auto& portrait : portraits_)
        if (portrait->role && portrait->role->id == rolelistId)
            portrait->item->setVisible(false);
}

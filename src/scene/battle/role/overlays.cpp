#include "scene/battle/fontmanager.h"
#include "scene/battle/role/drawnvisuals.h"

#include "scene/battle/battlebase.h"

#include <algorithm>

namespace {

constexpr int wordDistance = 80; // in points: how far above the newest number the word "overkill" appears
constexpr double bannerHeight = 74;
// Distances from the middle of the picture with the word "overkill" to the lower and the upper edge of the word.
// `criticalTop` is the distance to the upper edge for the word that marks a critical hit.
constexpr double killWordBottom = 40, killWordTop = 110;
constexpr double criticalTop = 60;

// Badges that show gained rage, with the positions from which they rise.
std::vector<std::pair<Weak<Node>, Vec2>> badges;

// Returns where a new badge starts to rise. Heroes stand close together, so a badge that would cover an older one
// starts above it. The second result is how far the older badge has already risen. The new badge skips this part of its
// way, so that it stays directly above the older one.
std::pair<Vec2, double> freePlace(const Node& parent, Vec2 wanted, double width, double height)
{
    std::erase_if(badges, [&parent](const auto& one) { return !one.first || one.first->parent() != &parent; });
    const auto covers = [&](const auto& one) {
        return std::abs(one.second.x - wanted.x) < width && std::abs(one.second.y - wanted.y) < height;
    };
    double risen = 0;
    for (auto other = std::ranges::find_if(badges, covers); other != badges.end();
        other = std::ranges::find_if(badges, covers)) {
        wanted.y = other->second.y + height + 1;
        risen = other->first->y() - other->second.y;
    }
    return {wanted, risen};
}

Sprite& spriteAt(Node& parent, std::string_view picture, Vec2 place, double z)
{
    Sprite& sprite = parent.create<Sprite>(picture);
    sprite.setPosition(place);
    sprite.setZ(z);
    return sprite;
}

// Keeps a word at the same distance above the newest number, also when newer numbers push that number up. The word is
// hidden together with the number.
void riseWith(Node& word, const std::vector<Weak<Node>>& numbers, double distance, double height)
{
    constexpr double maxSeconds = 1.5;
    if (!numbers.empty())
        word.run(engine::animateValue(maxSeconds, 0, 1, [number = numbers.back(), &word, distance, height](double) {
            if (!number || !number->parent())
                return;
            const Vec2 wanted = number->position() + Vec2{0, distance};
            word.setY(std::max(word.y(), limitToVisibleArea(*number->parent(), wanted, height).y));
            word.setVisible(number->opacity() > 0); // newer numbers may have pushed this number out of the visible area
        }));
}

} // namespace

// --- floating texts ---

Vec2 DrawnVisuals::textPosition() const
{
    const Vec2 head = fighter.getWorldPosOfBone("touding");
    return hasSkillBanner() ? Vec2{head.x, spSkillName->y() + bannerHeight / SMALL_TO_NORMAL_SCALE} : head;
}

void DrawnVisuals::createFont(const HitRecord& hit, bool damage)
{
    if (!fighter.parent())
        return;
    const BattleBase* scene = battleScene();
    const roleBase *source = hit.src.get(), *main = scene ? scene->mainRole.get() : nullptr;
    const bool byMainRole = source && source == main, byOwnTeam = source && main && source->team == main->team;
    if (damage && byOwnTeam && !byMainRole && !scene->showFriendFont)
        return;
    HitRecord shown = hit;
    shown.isDamage = damage;
    const double jitter = visualRandom().between(-30, 30);
    const auto text = make<fontManager>(shown, fontManager::styleOf(shown, byMainRole, byOwnTeam));
    fighter.parent()->add(text, MAP_LAYER_ZORER::FONT + (hit.isbaoji ? 1 : 0));
    // Puts the number above the banner with a skill's name, or below it if a giant's banner is already at the upper
    // edge of the visible area.
    const Vec2 head = textPosition();
    const bool room = !hasSkillBanner() || limitToVisibleArea(*fighter.parent(), head, bannerHeight) == head;
    double ceiling = room ? std::numeric_limits<double>::infinity() : spSkillName->y();
    // Keeps the number low enough that the word "overkill" or the word for a critical hit fits above it.
    const auto highest = [&](double word) { return limitToVisibleArea(*fighter.parent(), head + Vec2{0, 10000}, word).y; };
    if (damage && fighter.isOverKill)
        ceiling = std::min(ceiling, highest(killWordTop) + killWordBottom);
    if (damage && byMainRole && hit.isbaoji && hit.id != source->normalATKInfo->id)
        ceiling = std::min(ceiling, highest(criticalTop));
    newestNumberPosition = text->begin(head + Vec2{jitter, 0}, ceiling);
    std::erase_if(fontList, [](const Weak<Node>& one) { return !one; });
    fontList.emplace_back(text.get());
}

// Shows the word for a critical hit. Copies of it fly together from both sides; the outer ones are fainter. The copies
// meet above the number, and the word then rises with the number.
void DrawnVisuals::showCritical()
{
    if (!fighter.parent())
        return;
    constexpr int side = 5, overNumber = 170;
    const Vec2 centre = limitToVisibleArea(*fighter.parent(), newestNumberPosition + Vec2{0, overNumber}, criticalTop);
    for (int copy = -side; copy <= side; ++copy) {
        Sprite& word = spriteAt(*fighter.parent(), "img_critical.png", centre + Vec2{copy * 30.0, 0},
            MAP_LAYER_ZORER::FONT + 2);
        word.setScale(1.2);
        word.setOpacity(255 / std::pow(1.6, std::abs(copy)));
        riseWith(word, fontList, overNumber, criticalTop);
        const Action gather = together({engine::moveTo(0.2, centre), scaleTo(0.25, 0.8)});
        if (copy != 0)
            word.run(sequence({gather, removeSelf()}));
        else
            word.run(sequence({gather, fadeOut(1), removeSelf()}));
    }
}

void DrawnVisuals::showOverKill()
{
    if (fighter.dead() || !fighter.parent())
        return;
    const Vec2 place = limitToVisibleArea(*fighter.parent(), textPosition() + Vec2{0, wordDistance}, killWordTop);
    Sprite& word = spriteAt(*fighter.parent(), "img_overkill.png", place, fighter.z() + MAP_LAYER_ZORER::FONT + 1);
    word.setScale(8);
    word.setOpacity(0);
    word.run(sequence({together({scaleTo(0.175, 1.2), fadeIn(0.175)}), delay(1.325), fadeOut(0.2), removeSelf()}));
    Sprite& ground = spriteAt(*fighter.parent(), "overkillbg.png", place, fighter.z() + MAP_LAYER_ZORER::FONT);
    ground.setScale(1.35);
    ground.setOpacity(0);
    ground.run(sequence({delay(0.175), together({fadeIn(0.1), scaleTo(0.1, 1.357)}), scaleTo(1.225, 1.44275),
        together({fadeOut(0.2), scaleTo(0.2, 1.45675)}), removeSelf()}));
    for (Sprite* sprite : {&word, &ground})
        riseWith(*sprite, fontList, wordDistance, killWordTop);
    if (const BattleBase* scene = battleScene(); scene && scene->pMap)
        scene->pMap->overKillDrop(fighter);
}

void DrawnVisuals::angerAddFont(double amount)
{
    const BattleBase* scene = battleScene();
    const bool monster = scene && fighter.team == SOILDER_TEAM::BLUE_TEAM
        && (scene->type == BATTLE_TYPE::SINGLE_DT || scene->type == BATTLE_TYPE::WORLD_BOSS
            || scene->type == BATTLE_TYPE::UNION_BOSS);
    const int whole = static_cast<int>(std::floor(amount));
    if (!fighter.parent() || whole == 0 || fighter.isMainRole() || monster)
        return;
    Sprite& badge = spriteAt(*fighter.parent(), "ui/battle/17.png", textPosition(), MAP_LAYER_ZORER::ANGER);
    constexpr int smallGain = 10; // the badges of smaller gains of rage are smaller, because they appear with each hit
    badge.setFitScale((whole < smallGain ? 0.7 : 1) / SMALL_TO_NORMAL_SCALE);
    const double size = badge.fitScale(), digitsWidth = 50, riseHeight = 100, riseSeconds = 0.7;
    const auto [place, risen] = freePlace(*fighter.parent(), badge.position(), (badge.width() + digitsWidth) * size,
        badge.height() * size);
    badges.emplace_back(&badge, place);
    badge.setPosition(place + Vec2{0, risen});
    badge.run(sequence({engine::moveBy(riseSeconds * (1 - risen / riseHeight), {0, riseHeight - risen}), delay(1),
        removeSelf()}));
    AtlasLabel& digits = badge.create<AtlasLabel>(std::to_string(whole), "fonts/vipnum.png", Size{24, 29}, U'.');
    digits.setAnchor(0, 0.5);
    digits.setScale(0.7);
    digits.setPosition(badge.width(), badge.height() / 2);
}

// --- the banner with a skill's name ---

void DrawnVisuals::addShowSkillNameToList(const SkillRef& row)
{
    if (hasSkillBanner())
        skillNameList.push_back(row);
    else
        showSkillName(row);
}

void DrawnVisuals::showSkillName(const SkillRef& row)
{
    if (!fighter.parent())
        return;
    const bool red = fighter.team == SOILDER_TEAM::RED_TEAM;
    if (!spSkillName) {
        Panel& banner = fighter.parent()->create<Panel>();
        banner.setPicture(red ? "redtmskillbg.png" : "bluetmskillbg.png", Rect{35, 14, 95, 36});
        banner.setAnchor(0.5, 0);
        // Numbers are drawn behind the banner.
        banner.setZ(MAP_LAYER_ZORER::FONT + 5 + (isOnDark ? MAP_LAYER_ZORER::DARK_ORDER_CHANGE : 0));
        banner.setFitScale(1 / SMALL_TO_NORMAL_SCALE);
        spSkillName = &banner;
        skillNametxt = &banner.create<Label>("", 22, red ? Colour::hex(0x4a2f1e) : Colour{});
    }
    constexpr double minWidth = 165, roomForText = 92;
    Node& banner = *spSkillName;
    banner.stopActions();
    skillNametxt->setText(row->name);
    banner.setSize(minWidth + std::max(0.0, skillNametxt->width() - roomForText), bannerHeight);
    skillNametxt->setPosition(banner.width() / 2, bannerHeight / 2 + 8);
    banner.setVisible(true);
    skillNameFollow();
    banner.run(sequence({delay(2), hide(), [self = Weak<DrawnVisuals>(this)] {
        if (!self || self->skillNameList.empty())
            return;
        const SkillRef next = self->skillNameList.front();
        self->skillNameList.pop_front();
        self->showSkillName(next);
    }}));
}

void DrawnVisuals::hideSkillNames()
{
    skillNameList.clear();
    if (!spSkillName)
        return;
    spSkillName->stopActions();
    spSkillName->setVisible(false);
}

void DrawnVisuals::skillNameFollow()
{
    constexpr double back = 45; // distance behind the head, so that the banners of two opponents are side by side
    if (!hasSkillBanner())
        return;
    const Vec2 wanted = fighter.getWorldPosOfBone("touding") - Vec2{back * fighter.getDirection(), 0};
    spSkillName->setPosition(limitToVisibleArea(*fighter.parent(), wanted, bannerHeight / SMALL_TO_NORMAL_SCALE));
}

// --- drawing the fighter above the darkness of an ultimate ---

void DrawnVisuals::onDark()
{
    if (!std::exchange(isOnDark, true))
        changeZ(MAP_LAYER_ZORER::DARK_ORDER_CHANGE);
}

void DrawnVisuals::underDark()
{
    if (std::exchange(isOnDark, false))
        changeZ(-MAP_LAYER_ZORER::DARK_ORDER_CHANGE);
}

void DrawnVisuals::changeZ(double zChange)
{
    const auto raise = [zChange](Node* node) {
        if (node)
            node->setZ(node->z() + zChange);
    };
    raise(&fighter);
    for (const Effects* phase : {&yubeiEffect, &yinchangEffect, &shifangEffect})
        for (const Weak<itemBase>& effect : *phase)
            raise(effect.get());
    for (const ActiveBuff& buff : fighter.buffList)
        for (const Weak<itemBase>& effect : buff->spineList)
            raise(effect.get());
    for (const Bubble& bubble : bubblingList)
        raise(bubble.node.get());
    raise(buffFont.get());
    raise(skillName);
    raise(spSkillName.get());
}

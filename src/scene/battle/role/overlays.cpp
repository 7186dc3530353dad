#include "scene/battle/fontmanager.h"
#include "scene/battle/role/drawnvisuals.h"

#include "scene/battle/battlebase.h"

#include <algorithm>

namespace {

constexpr int badgeHeight = 80; // how far above the head badges stand
constexpr double bannerHeight = 74;
constexpr double killWordFoot = 40, killWordHigh = 110; // it stands in the upper half of its picture
constexpr double criticalHigh = 60;

// Badges of one moment, with the places they rise from.
std::vector<std::pair<Weak<Node>, Vec2>> badges;

// Heroes stand close together: whose badge would cover another's gets his above it. Gives the place that it rises from,
// and how far that one has come: they rise side by side from there.
std::pair<Vec2, double> freePlace(const Node& parent, Vec2 wanted, double width, double height)
{
    std::erase_if(badges, [&parent](const auto& one) { return !one.first || one.first->parent() != &parent; });
    const auto covers = [&](const auto& one) { return std::abs(one.second.x - wanted.x) < width && std::abs(one.second.y - wanted.y) < height; };
    double risen = 0;
    for (auto other = std::ranges::find_if(badges, covers); other != badges.end(); other = std::ranges::find_if(badges, covers)) {
        wanted.y = other->second.y + height + 1;
        risen = other->first->y() - other->second.y;
    }
    return {wanted, risen};
}

Sprite& spriteAt(Node& parent, std::string_view picture, Vec2 place, double z)
{
    Sprite& made = parent.create<Sprite>(picture);
    made.setPosition(place);
    made.setZ(z);
    return made;
}

// A word above the newest number keeps its height over it, also when others push that one up, and goes with it.
void riseWith(Node& word, const std::vector<Weak<Node>>& numbers, double over, double high)
{
    constexpr double longest = 1.5;
    if (!numbers.empty())
        word.run(engine::animateValue(longest, 0, 1, [number = numbers.back(), &word, over, high](double) {
            if (!number || !number->parent())
                return;
            word.setY(std::max(word.y(), limitToVisibleArea(*number->parent(), number->position() + Vec2{0, over}, high).y));
            word.setVisible(number->opacity() > 0); // newer ones may have pushed it out of sight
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
    // Above the banner with a skill's name, or below it when a giant holds it up to the edge.
    const Vec2 head = textPosition();
    const bool room = !hasSkillBanner() || limitToVisibleArea(*fighter.parent(), head, bannerHeight) == head;
    double ceiling = room ? std::numeric_limits<double>::infinity() : spSkillName->y();
    // Whatever word comes above the number has its place there, however high the number would rise.
    const auto highest = [&](double word) { return limitToVisibleArea(*fighter.parent(), head + Vec2{0, 10000}, word).y; };
    if (damage && fighter.isOverKill)
        ceiling = std::min(ceiling, highest(killWordHigh) + killWordFoot);
    if (damage && byMainRole && hit.isbaoji && hit.id != source->normalATKInfo->id)
        ceiling = std::min(ceiling, highest(criticalHigh));
    newestNumberPosition = text->begin(head + Vec2{jitter, 0}, ceiling);
    std::erase_if(fontList, [](const Weak<Node>& one) { return !one; });
    fontList.emplace_back(text.get());
}

// The word flies together from both sides, each copy fainter than the one before it. It ends on the
// upper edge of the number's burst, and rises with it.
void DrawnVisuals::showCritical()
{
    if (!fighter.parent())
        return;
    constexpr int side = 5, overNumber = 170;
    const Vec2 centre = limitToVisibleArea(*fighter.parent(), newestNumberPosition + Vec2{0, overNumber}, criticalHigh);
    for (int copy = -side; copy <= side; ++copy) {
        Sprite& word = spriteAt(*fighter.parent(), "img_critical.png", centre + Vec2{copy * 30.0, 0}, MAP_LAYER_ZORER::FONT + 2);
        word.setScale(1.2);
        word.setOpacity(255 / std::pow(1.6, std::abs(copy)));
        riseWith(word, fontList, overNumber, criticalHigh);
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
    const Vec2 place = limitToVisibleArea(*fighter.parent(), textPosition() + Vec2{0, badgeHeight}, killWordHigh);
    Sprite& word = spriteAt(*fighter.parent(), "img_overkill.png", place, fighter.z() + MAP_LAYER_ZORER::FONT + 1);
    word.setScale(8);
    word.setOpacity(0);
    word.run(sequence({together({scaleTo(0.175, 1.2), fadeIn(0.175)}), delay(1.325), fadeOut(0.2), removeSelf()}));
    Sprite& ground = spriteAt(*fighter.parent(), "overkillbg.png", place, fighter.z() + MAP_LAYER_ZORER::FONT);
    ground.setScale(1.35);
    ground.setOpacity(0);
    ground.run(sequence({delay(0.175), together({fadeIn(0.1), scaleTo(0.1, 1.357)}), scaleTo(1.225, 1.44275),
        together({fadeOut(0.2), scaleTo(0.2, 1.45675)}), removeSelf()}));
    for (Sprite* one : {&word, &ground})
        riseWith(*one, fontList, badgeHeight, killWordHigh);
    if (const BattleBase* scene = battleScene(); scene && scene->pMap)
        scene->pMap->overKillDrop(fighter);
}

void DrawnVisuals::angerAddFont(double amount)
{
    const BattleBase* scene = battleScene();
    const bool monster = scene && fighter.team == SOILDER_TEAM::BLUE_TEAM
        && (scene->type == BATTLE_TYPE::SINGLE_DT || scene->type == BATTLE_TYPE::WORLD_BOSS || scene->type == BATTLE_TYPE::UNION_BOSS);
    const int whole = static_cast<int>(std::floor(amount));
    if (!fighter.parent() || whole == 0 || fighter.isMainRole() || monster)
        return;
    Sprite& badge = spriteAt(*fighter.parent(), "ui/battle/17.png", textPosition(), MAP_LAYER_ZORER::ANGER);
    constexpr int little = 10; // comes with each blow
    badge.setFitScale((whole < little ? 0.7 : 1) / SMALL_TO_NORMAL_SCALE);
    const double size = badge.fitScale(), forDigits = 50, rises = 100, way = 0.7;
    const auto [place, risen] = freePlace(*fighter.parent(), badge.position(), (badge.width() + forDigits) * size, badge.height() * size);
    badges.emplace_back(&badge, place);
    badge.setPosition(place + Vec2{0, risen});
    badge.run(sequence({engine::moveBy(way * (1 - risen / rises), {0, rises - risen}), delay(1), removeSelf()}));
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
        banner.setZ(MAP_LAYER_ZORER::FONT + 5 + (isOnDark ? MAP_LAYER_ZORER::DARK_ORDER_CHANGE : 0)); // numbers pass behind it
        banner.setFitScale(1 / SMALL_TO_NORMAL_SCALE);
        spSkillName = &banner;
        skillNametxt = &banner.create<Label>("", 22, red ? Colour::hex(0x4a2f1e) : Colour{});
    }
    constexpr double narrowest = 165, roomForText = 92;
    Node& banner = *spSkillName;
    banner.stopActions();
    skillNametxt->setText(row->name);
    banner.setSize(narrowest + std::max(0.0, skillNametxt->width() - roomForText), bannerHeight);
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
    constexpr double back = 45; // those of two who fight each other stand side by side
    if (hasSkillBanner())
        spSkillName->setPosition(limitToVisibleArea(*fighter.parent(), fighter.getWorldPosOfBone("touding") - Vec2{back * fighter.getDirection(), 0}, bannerHeight / SMALL_TO_NORMAL_SCALE));
}

// --- above the darkness of an ultimate ---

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

void DrawnVisuals::changeZ(double by)
{
    const auto raise = [by](Node* node) {
        if (node)
            node->setZ(node->z() + by);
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

#include "scene/battle/fontmanager.h"
#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

#include "engine/controls.h"

#include <algorithm>

namespace {

constexpr int heads = 80; // how far above the head badges stand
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
        word.run(engine::progress(longest, 0, 1, [number = numbers.back(), &word, over, high](double) {
            if (!number || !number->parent())
                return;
            word.setY(std::max(word.y(), inSight(*number->parent(), number->position() + Vec2{0, over}, high).y));
            word.setVisible(number->opacity() > 0); // newer ones may have pushed it out of sight
        }));
}

} // namespace

void roleBase::createOverlays()
{
    skillName = &add(make<Label>("", 42));
    skillName->setOutline(2, {255, 0, 0});
    skillName->setZ(10000);
    if (BattleBase* scene = battleScene(); scene && scene->pMap) {
        Label& text = scene->pMap->layout->create<Label>("", 42);
        text.setOutline(2, {255, 0, 0});
        text.setVisible(false);
        text.setZ(1000000);
        text.setShrink(1 / SMALL_TO_NORMAL_SCALE);
        buffFont = &text;
    }
    buffMoveNode = &add(make<Node>());
    buffMoveNode->setY(-150);

    for (int number = 1; number <= 10; ++number) {
        const std::string file = battle::textOf(value[format("particle%d", number)]);
        if (file.empty())
            continue;
        const std::string path = format("particle/%s.plist", file);
        Particles& made = add(make<Particles>(std::string_view(path)), battle::zOf(battle::whole(value[format("p_flayer%d", number)])));
        made.setStay(Particles::Stay::Grouped);
        made.setScale(1 / scale());
        particleList.push_back({&made, value[format("p_bone%d", number)].text()});
    }
}

// --- floating texts ---

bool roleBase::hasBanner() const { return spSkillName && spSkillName->visible(); }

Vec2 roleBase::overHead() const
{
    const Vec2 head = getWorldPosOfBone("touding");
    return hasBanner() ? Vec2{head.x, spSkillName->y() + bannerHeight / SMALL_TO_NORMAL_SCALE} : head;
}

Vec2 roleBase::createFont(const HitRecord& hit, bool damage)
{
    if (!battle::pictures || !parent())
        return {};
    const BattleBase* scene = battleScene();
    const roleBase *source = hit.src.get(), *main = scene ? scene->mainRole.get() : nullptr;
    const bool byMainRole = source && source == main, byOwnTeam = source && main && source->team == main->team;
    if (damage && byOwnTeam && !byMainRole && !scene->showFriendFont)
        return {};
    HitRecord shown = hit;
    shown.isDamage = damage;
    const double jitter = decoration().between(-30, 30);
    const auto text = make<fontManager>(shown, fontManager::styleOf(shown, byMainRole, byOwnTeam));
    parent()->add(text, MAP_LAYER_ZORER::FONT + (hit.isbaoji ? 1 : 0));
    // Above the banner with a skill's name, or below it when a giant holds it up to the edge.
    const Vec2 head = overHead();
    const bool room = !hasBanner() || inSight(*parent(), head, bannerHeight) == head;
    double ceiling = room ? std::numeric_limits<double>::infinity() : spSkillName->y();
    // Whatever word comes above the number has its place there, however high the number would rise.
    const auto highest = [&](double word) { return inSight(*parent(), head + Vec2{0, 10000}, word).y; };
    if (damage && isOverKill)
        ceiling = std::min(ceiling, highest(killWordHigh) + killWordFoot);
    if (damage && byMainRole && hit.isbaoji && hit.id != source->normalATKInfo->id)
        ceiling = std::min(ceiling, highest(criticalHigh));
    const Vec2 place = text->begin(head + Vec2{jitter, 0}, ceiling);
    std::erase_if(fontList, [](const Weak<Node>& one) { return !one; });
    fontList.emplace_back(text.get());
    return place;
}

void roleBase::myDeadRemoveFontCallback() { fontList.clear(); }

// The word flies together from both sides, each copy fainter than the one before it. It ends on the
// upper edge of the number's burst, and rises with it.
void roleBase::showCritical(Vec2 number)
{
    if (!battle::pictures || !parent())
        return;
    constexpr int side = 5, overNumber = 170;
    const Vec2 centre = inSight(*parent(), number + Vec2{0, overNumber}, criticalHigh);
    for (int copy = -side; copy <= side; ++copy) {
        Sprite& word = spriteAt(*parent(), "img_critical.png", centre + Vec2{copy * 30.0, 0}, MAP_LAYER_ZORER::FONT + 2);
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

void roleBase::showOverKill()
{
    BattleBase* scene = battleScene();
    if (dead())
        return;
    if (battle::pictures && parent()) {
        const Vec2 place = inSight(*parent(), overHead() + Vec2{0, heads}, killWordHigh);
        Sprite& word = spriteAt(*parent(), "img_overkill.png", place, z() + MAP_LAYER_ZORER::FONT + 1);
        word.setScale(8);
        word.setOpacity(0);
        word.run(sequence({together({scaleTo(0.175, 1.2), fadeIn(0.175)}), delay(1.325), fadeOut(0.2), removeSelf()}));
        Sprite& ground = spriteAt(*parent(), "overkillbg.png", place, z() + MAP_LAYER_ZORER::FONT);
        ground.setScale(1.35);
        ground.setOpacity(0);
        ground.run(sequence({delay(0.175), together({fadeIn(0.1), scaleTo(0.1, 1.357)}), scaleTo(1.225, 1.44275),
            together({fadeOut(0.2), scaleTo(0.2, 1.45675)}), removeSelf()}));
        for (Sprite* one : {&word, &ground})
            riseWith(*one, fontList, heads, killWordHigh);
    }
    if (scene && scene->pMap)
        scene->pMap->overKillDrop(*this);
}

void roleBase::angerAddFont(double amount)
{
    const BattleBase* scene = battleScene();
    const bool monster = scene && team == SOILDER_TEAM::BLUE_TEAM
        && (scene->type == BATTLE_TYPE::SINGLE_DT || scene->type == BATTLE_TYPE::WORLD_BOSS || scene->type == BATTLE_TYPE::UNION_BOSS);
    const int whole = static_cast<int>(std::floor(amount));
    if (!battle::pictures || !parent() || whole == 0 || isMainRole() || monster)
        return;
    Sprite& badge = spriteAt(*parent(), "ui/battle/17.png", overHead(), MAP_LAYER_ZORER::ANGER);
    constexpr int little = 10; // comes with each blow
    badge.setShrink((whole < little ? 0.7 : 1) / SMALL_TO_NORMAL_SCALE);
    const double size = badge.shrink(), forDigits = 50, rises = 100, way = 0.7;
    const auto [place, risen] = freePlace(*parent(), badge.position(), (badge.width() + forDigits) * size, badge.height() * size);
    badges.emplace_back(&badge, place);
    badge.setPosition(place + Vec2{0, risen});
    badge.run(sequence({engine::moveBy(way * (1 - risen / rises), {0, rises - risen}), delay(1), removeSelf()}));
    AtlasLabel& digits = badge.create<AtlasLabel>(std::to_string(whole), "fonts/vipnum.png", Size{24, 29}, U'.');
    digits.setAnchor(0, 0.5);
    digits.setScale(0.7);
    digits.setPosition(badge.width(), badge.height() / 2);
}

// --- the banner with a skill's name ---

void roleBase::addShowSkillNameToList(const SkillRef& row)
{
    if (!battle::pictures)
        return;
    if (spSkillName && spSkillName->visible())
        skillNameList.push_back(row);
    else
        showSkillName(row);
}

void roleBase::showSkillName(const SkillRef& row)
{
    if (!battle::pictures || !parent())
        return;
    const bool red = team == SOILDER_TEAM::RED_TEAM;
    if (!spSkillName) {
        Panel& banner = parent()->create<Panel>();
        banner.setPicture(red ? "redtmskillbg.png" : "bluetmskillbg.png", Rect{35, 14, 95, 36});
        banner.setAnchor(0.5, 0);
        banner.setZ(MAP_LAYER_ZORER::FONT + 5 + (isOnDark ? MAP_LAYER_ZORER::DARK_ORDER_CHANGE : 0)); // numbers pass behind it
        banner.setShrink(1 / SMALL_TO_NORMAL_SCALE);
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
    banner.run(sequence({delay(2), hide(), [self = Weak<roleBase>(this)] {
        if (!self || self->skillNameList.empty())
            return;
        const SkillRef next = self->skillNameList.front();
        self->skillNameList.pop_front();
        self->showSkillName(next);
    }}));
}

void roleBase::hideSkillNames()
{
    skillNameList.clear();
    if (!spSkillName)
        return;
    spSkillName->stopActions();
    spSkillName->setVisible(false);
}

void roleBase::skillNameFollow()
{
    constexpr double back = 45; // those of two who fight each other stand side by side
    if (hasBanner())
        spSkillName->setPosition(inSight(*parent(), getWorldPosOfBone("touding") - Vec2{back * getDirection(), 0}, bannerHeight / SMALL_TO_NORMAL_SCALE));
}

// --- above the darkness of an ultimate ---

void roleBase::onDark()
{
    if (!std::exchange(isOnDark, true))
        lift(MAP_LAYER_ZORER::DARK_ORDER_CHANGE);
}

void roleBase::underDark()
{
    if (std::exchange(isOnDark, false))
        lift(-MAP_LAYER_ZORER::DARK_ORDER_CHANGE);
}

void roleBase::lift(double by)
{
    const auto raise = [by](Node* node) {
        if (node)
            node->setZ(node->z() + by);
    };
    raise(this);
    for (const Effects* effects : {&yubeiEffect, &yinchangEffect, &shifangEffect})
        for (const Weak<itemBase>& effect : *effects)
            raise(effect.get());
    for (const ActiveBuff& buff : buffList)
        for (const Weak<itemBase>& effect : buff->spineList)
            raise(effect.get());
    for (const Bubble& bubble : bubblingList)
        raise(bubble.node.get());
    raise(buffFont.get());
    raise(skillName);
    raise(spSkillName.get());
}

// --- its own particles ---

void roleBase::particleFollow()
{
    for (const AttachedParticles& one : particleList)
        if (one.follow && one.node)
            one.node->setPosition(getBoneWorldPosition(one.bone) + spineNode->position());
}

void roleBase::particleFree()
{
    for (const AttachedParticles& one : particleList)
        if (one.node)
            one.node->setStay(Particles::Stay::Free);
}

void roleBase::particleLock()
{
    for (const AttachedParticles& one : particleList)
        if (one.node)
            one.node->setStay(Particles::Stay::Grouped);
}

void roleBase::showParticles(bool visible)
{
    for (const AttachedParticles& one : particleList)
        if (one.node)
            one.node->setVisible(visible);
}

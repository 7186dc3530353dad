// Creates missiles and summoned creatures when the delay of their launch has ended.
#include "scene/battle/battlebase.h"

#include "scene/battle/item/moveitems.h"
#include "tools/mathtools.h"

#include <algorithm>

namespace {

constexpr double gap = 20; // distance between a summoned creature and the enemies

double randomBetween(int one, int other) { return static_cast<double>(battle::random.integer(one, other)); }
double randomBetween(const Value& one, const Value& other)
{
    return randomBetween(battle::toInteger(one), battle::toInteger(other));
}
// The cell is a limit to both sides: 30 gives a whole number drawn between -30 and 30.
double randomOffset(const Value& limit) { return randomBetween(-battle::toInteger(limit), battle::toInteger(limit)); }

// Start of a missile, and the point on the ground below it.
struct Start {
    Vec2 place, ground;
};

std::optional<Start> startOf(const roleBase& caster, const SkillRow& row, const roleBase* target)
{
    const auto both = [](Vec2 place) { return Start{place, place}; };
    switch (row.cobegintype) {
    case 1: return Start{caster.getWorldPosOfBone(row.cobeginparam1.view()), caster.position()};
    case 2:
        if (!target)
            return {};
        return Start{target->getWorldPosOfBone(row.cobeginparam1.view()), target->position()};
    case 3:
        return both(caster.position()
            + Vec2{randomBetween(row.cobeginparam1, row.cobeginparam2) * caster.getDirection(), 0});
    case 4: return both(caster.findEnemyCenterPos());
    default: return {};
    }
}

std::optional<Vec2> landingOf(const roleBase& caster, const SkillRow& row, const roleBase* target, Vec2 start)
{
    // Type 1 reads `thendparam1` as the name of a bone, while types 4 and 5 read it as a number.
    // Type 4 measures from the caster, type 5 from the start of the missile.
    const auto ahead = [&] { return Vec2{randomBetween(row.thendparam1, row.thendparam2) * caster.getDirection(), 0}; };
    switch (row.thendtype) {
    case 1: return target ? std::optional(target->getWorldPosOfBone(row.thendparam1.view())) : std::nullopt;
    case 2: return caster.findEnemyCenterPos();
    case 3: return caster.findEnemyRandPos();
    case 4: return caster.position() + ahead();
    case 5: return start + ahead();
    default: return {};
    }
}

roleBase* currentTarget(roleBase& caster, const SkillRow& row)
{
    BattleBase* scene = battleScene();
    roleBase* target = caster.getTarget();
    if (row.trbrand)
        return scene ? scene->findRandTarget(caster) : nullptr;
    if (target && !target->dead())
        return target;
    return scene ? scene->findClosestEnemy(caster) : nullptr;
}

Ref<itemBase> createItem(roleBase& caster, const LaunchRecord& launch)
{
    const SkillRow& row = *launch.value;
    // With `traceItemMax` 1 the target is chosen now, when the delay has ended. Otherwise the
    // missile follows the target stored in the launch record, and is not made if there is none.
    if (row.type == SKILL_TYPE::STP_CALL_TRACE_ITEM) {
        roleBase* target = row.traceItemMax == 1 ? currentTarget(caster, row) : launch.target.get();
        return target ? makeMoveItemFollow(caster, launch.value, *target) : nullptr;
    }
    auto start = startOf(caster, row, launch.target.get());
    if (!start)
        return nullptr;
    if (row.type == SKILL_TYPE::STP_FLY_CRASH)
        return makeMoveItemForward(caster, launch.value, start->place, start->ground);
    if (row.type != SKILL_TYPE::STP_THROW)
        return nullptr;
    auto landing = landingOf(caster, row, launch.target.get(), start->place);
    if (!landing)
        return nullptr;
    // One shift moves start, ground and landing together, so that the path keeps its shape; only
    // the landing gets a second one. The shift comes after landingOf, because type 5 measures from
    // the start and would otherwise count it twice. With draws of 10 and -4, the start moves by 10
    // and the landing by 6.
    const double yOffset = randomOffset(row.cobeginparam3);
    start->place.y += yOffset;
    start->ground.y += yOffset;
    landing->y += yOffset + randomOffset(row.cobeginparam4);
    return makeThrowItem(caster, launch.value, start->place, *landing, start->ground, launch.target.get());
}

// Returns how far above or below its summoner a creature is placed if `count` creatures are summoned together.
double verticalOffset(std::size_t index, std::size_t count)
{
    // `count` picks the line and `index` the entry: the third of three creatures gets 3. More than
    // four creatures use the line for four, so `index` has to stay below 4, which the loop in
    // callRoleMornitor ensures.
    static const std::vector<double> lines[] = {{}, {3}, {50, -50}, {50, -50, 3}, {70, -70, 30, -30}};
    return lines[std::min<std::size_t>(count, 4)][index];
}

} // namespace

void roleBase::callInfoMornitor(double dt, std::vector<LaunchRecord>& list)
{
    if (list.empty())
        return;
    std::vector<LaunchRecord> due;
    std::erase_if(list, [&](LaunchRecord& launch) {
        // A remainder within `timeTolerance` counts as ended, so that rounding errors in the
        // summed frame times cannot hold a launch back for another frame.
        if ((launch.delaytime -= dt) > timeTolerance)
            return false;
        due.push_back(std::move(launch));
        return true;
    });
    // Items are created after the list has been cleaned up, because a launch appended during
    // erase_if would invalidate its iterators. A launch that gives no item is dropped, not tried
    // again.
    for (const LaunchRecord& launch : due) {
        const Ref<itemBase> item = parent() ? createItem(*this, launch) : nullptr;
        if (!item)
            continue;
        item->extraSP = launch.extraSP;
        // Only a change from the recorded size is passed on: with a recorded scale of 0.5 and a
        // current one of 0.75, the item becomes 1.5 times as large.
        item->setScale(item->scale() * scale() / value["scale"].number(1));
        parent()->add(item, z() + 1);
    }
}

void roleBase::callRoleMornitor(double dt)
{
    if (callRoleList.empty())
        return;
    std::vector<SummonRecord> due;
    std::erase_if(callRoleList, [&](SummonRecord& summon) {
        if ((summon.delayTime -= dt) > timeTolerance)
            return false;
        due.push_back(std::move(summon));
        return true;
    });
    for (const SummonRecord& summon : due)
        for (std::size_t i = 0; i < std::min<std::size_t>(summon.CallId.size(), 4); ++i)
            summonCreature(summon, i);
}

void roleBase::summonCreature(const SummonRecord& summon, std::size_t at)
{
    BattleBase* scene = battleScene();
    if (!scene || !parent())
        return;
    const SkillRow& row = *summon.value;
    const int roleId = summon.CallId[at], level = checkSkillLevel(row.id);
    const Value record = Value::record(); // a copy of the summoner's record, with its learnt skills and so on
    for (const auto& [key, field] : summon.callData.fields())
        record.set(key, field);
    // These fields are set after the copy because they replace copied ones. If the skill level is
    // 0, the creature gets the summoner's level.
    record.set("Lev", level != 0 ? Value(level) : data["Lev"]);
    record.set("RoleType", roleId);
    record.set("id", roleId);
    record.set("Star", data["Star"]);
    const Ref<roleBase> creature = create(roleId, record);
    creature->setOwner(*this);
    creature->setTeam(team);
    creature->setState(SOILDER_STATE::STATE_ACTIVE);
    creature->callLifeTime = row.callItemTime;

    const double yOffset = verticalOffset(at, summon.CallId.size());
    const double ahead = at < row.callOffset.size() ? row.callOffset[at] : 0;
    const roleBase* origin = row.callorigin == 1 ? this : getTarget() ? getTarget() : scene->findClosestEnemy(*this);
    if (!origin) // no enemy is left
        origin = this;
    // The offset follows the direction of the origin, which may be an enemy: at x 300 with
    // direction -1, an offset of 80 gives 220 before limitedToOwnSide checks it.
    creature->setPosition(limitedToOwnSide(*creature, origin->x() + ahead * origin->getDirection()),
        BattleMap::clampToGround(y() + yOffset));
    // A creature placed higher gets a lower z than its summoner and is drawn behind it, one placed
    // lower in front.
    parent()->add(creature, z() - yOffset);
    scene->pushRoleToWaitJoinBattleList(creature, at < summon.callDelay.size() ? summon.callDelay[at] : 0);
}

// Keeps a summoned creature from appearing beyond the rightmost enemy (the one with the greatest x). Returns `place`,
// or if that is beyond this enemy, a place in front of it.
double roleBase::limitedToOwnSide(const roleBase& creature, double place) const
{
    const bool red = team == SOILDER_TEAM::RED_TEAM;
    const roleBase* enemy = battleScene()->getLeftRoleOfTeam(red ? SOILDER_TEAM::BLUE_TEAM : SOILDER_TEAM::RED_TEAM);
    if (!enemy)
        return place;
    const double distance = enemy->getRadius() + creature.getRadius() + gap;
    // With radii of 40 and 30 the distance is 90: if the enemy is at x 500, a place of 520 becomes
    // 410, while 480 is kept although it is closer than 90.
    if (red)
        return place > enemy->x() ? enemy->x() - distance : place;
    return place < enemy->x() ? enemy->x() + distance : place;
}

int getBuffType(std::int64_t buffId)
{
    const BuffRef row = battle::buffRow(buffId);
    return row ? row->bufftype : 0;
}

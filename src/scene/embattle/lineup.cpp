/*
 * Works out who fights beside the main role, in which order they stand and how strong the team is.
 * A LineUp is built from saved uids. add() checks nothing itself, so whyCannotJoin() has to be
 * asked first. worldBossLineUp() works without a LineUp and turns the last party into the next
 * one. A uid names one copy of a hero, while the role id is shared by all copies.
 */
#include "scene/embattle/lineup.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"

namespace {

enum { Guard = 1, Striker, Healer }; // results of heroClass()

constexpr int heroPlaces = 4;
// Smaller uids are role ids of hired mercenaries: 3005 is hired, 100000000 is the player's own
// hero. 0 counts as not hired.
constexpr std::int64_t firstOwnHero = 100000000;

Value heroOf(const Value& uid) { return sMercenaryData.getItemByKey(uid); }
double forceOf(const Value& uid) { return RoleAttribute(uid, gCon.role_attributeCalculate_grow).getForceValue(); }
Value mainRoleUid() { return gROLEDATA["UserID"]; }
Value rowOf(const Value& uid)
{
    return cfg("rolelist", uid == mainRoleUid() ? gROLEDATA["RoleData"]["RoleType"] : heroOf(uid)["id"]);
}

// Returns the class number that tasks use to limit how many heroes of a class can join. Healers and damage dealers
// share the number 2.
int limitedClass(const Value& roleId) { return std::min(2, heroClass(roleId)); }

// A mercenary's uid already is the role id, so no record is needed. worldBossLineUp() relies on
// this, because it runs before the scene adds the mercenary's record.
std::int64_t roleOf(const Value& uid) { return isHired(uid) ? uid.id() : heroOf(uid)["id"].id(); }

// Returns whether the party can't spare this member. This holds for healers and for the only tank, unless the
// mercenary `hired` has the same class.
bool isNeeded(const std::vector<Value>& party, const Value& uid, const Value& hired)
{
    const auto kind = [](const Value& member) { return heroClass(roleOf(member)); };
    // In a party with one tank, one healer and two damage dealers, a hired healer makes the healer
    // replaceable, but the tank stays needed.
    return kind(uid) != heroClass(hired)
        && (kind(uid) == Healer || (kind(uid) == Guard && std::ranges::count(party, Guard, kind) == 1));
}

} // namespace

int heroClass(const Value& roleId)
{
    return static_cast<int>(cfg("specializationlist", cfg("rolelist", roleId)["specialization"])["type"].integer());
}
bool isHired(const Value& uid) { return uid.id() != 0 && uid.id() < firstOwnHero; }

Value strongestHero(const std::function<bool(const Value& hero)>& canJoin)
{
    Value best;
    // Starts below 0 so that a hero with a force of 0 can be chosen, too.
    double maxForce = -1;
    for (const Value& hero : sMercenaryData.value().items())
        if (!isHired(hero["uid"]) && canJoin(hero))
            if (const double force = forceOf(hero["uid"]); force > maxForce) {
                maxForce = force;
                best = hero["uid"];
            }
    return best;
}

Value worldBossLineUp(const Value& last, const Value& hired, bool newlyHired)
{
    std::vector<Value> party;
    for (const Value& uid : last.items())
        if (!isHired(uid) || uid.id() == hired.id())
            party.push_back(uid);
    // Has to be determined before the hired mercenary joins, which would hide the gap in the size.
    const bool hasMercenaryLeft = party.size() < last.size();
    // Returns whether this hero is already in the party. Nobody can be in it twice.
    const auto isInParty = [&party](const Value& role) { return std::ranges::find(party, role.id(), roleOf) != party.end(); };
    if (hired.id() != 0 && !isInParty(hired) && party.size() < heroPlaces)
        party.push_back(hired.toText());
    else if (hired.id() != 0 && newlyHired)
        *std::ranges::min_element(party, {}, [&](const Value& uid) {
            // The smallest tuple is replaced, and false sorts before true. If nobody is needed, a
            // tank with a force of 900 therefore goes before a damage dealer with 500. The party
            // can't be empty here: it contains the hired role or has no free slot.
            return std::tuple(roleOf(uid) != hired.id(), isNeeded(party, uid, hired), heroClass(roleOf(uid)) == Striker,
                forceOf(uid));
        }) = hired.toText();
    if (hasMercenaryLeft && party.size() < heroPlaces)
        if (const Value best = strongestHero([&](const Value& hero) { return !isInParty(hero["id"]); }); !best.isNull())
            party.push_back(best);
    const Value all = Value::list();
    for (const Value& uid : party)
        all.push(uid);
    return all;
}

LineUp::LineUp(const Value& saved, const Value& task) : task_(task)
{
    // Leaves out uids without a record, and heroes beyond the fourth.
    for (const Value& uid : saved.items())
        if (heroes_.size() < heroPlaces && heroOf(uid).isRecord())
            heroes_.push_back(uid);
}

int LineUp::unlockedPlaces()
{
    // The 1 is the main role's slot. If heroPos1 to heroPos4 were 1, 10, 20 and 30, level 25 would
    // give 1 + 3 = 4 slots.
    int open = 1;
    for (int place = 1; place <= heroPlaces; ++place)
        open += gROLEDATA["RoleData"]["Lev"].number() >= cfg("commondata", format("heroPos%d", place))["value"].number();
    return open;
}

bool LineUp::isListed(const Value& hero) const
{
    if (!task_.isRecord())
        return true;
    // A limit of 0 does not restrict anything. Other values must match exactly: a limit of 4 also
    // excludes a hero with 5.
    for (const auto& [limit, field] : {std::pair("limitXingJi", "Star"), std::pair("limitPinZhi", "QualityLv")})
        if (task_[limit].number() != 0 && task_[limit].number() != hero[field].number())
            return false;
    for (const Value& limit : task_["limitHero"].items())
        if (limit["type"].integer() == limitedClass(hero["id"]) && limit["num"].integer() == 0)
            return false;
    return true;
}

std::string LineUp::whyCannotJoin(const Value& hero) const
{
    for (const Value& limit : task_["limitHero"].items()) {
        if (limit["type"].integer() != limitedClass(hero["id"]))
            continue;
        const auto sameClass = std::ranges::count_if(heroes_,
            [&](const Value& uid) { return heroClass(heroOf(uid)["id"]) == heroClass(hero["id"]); });
        if (sameClass >= limit["num"].integer())
            return "不符合任务限定阵容";
        break;
    }
    // Compares role ids, because two copies of a hero have different uids.
    if (std::ranges::any_of(heroes_, [&](const Value& uid) { return heroOf(uid)["id"].id() == hero["id"].id(); }))
        return "相同英雄不可同时上阵！";
    return count() >= unlockedPlaces() ? "当前上阵英雄数量已满!" : "";
}

void LineUp::remove(const Value& uid) { std::erase(heroes_, uid); }
bool LineUp::has(const Value& uid) const { return std::ranges::find(heroes_, uid) != heroes_.end(); }

std::vector<Value> LineUp::membersInOrder() const
{
    std::vector<Value> members{mainRoleUid()};
    members.insert(members.end(), heroes_.begin(), heroes_.end());
    // The highest standpri comes first. The sort is stable, so among equals the main role stays
    // first and the heroes keep the order in which they were added.
    std::ranges::stable_sort(members, std::greater(), [](const Value& uid) { return rowOf(uid)["standpri"].number(); });
    return members;
}

Value LineUp::heroesInOrder() const
{
    Value uids = Value::list();
    for (const Value& uid : membersInOrder())
        if (uid != mainRoleUid())
            uids.push(uid);
    return uids;
}

double LineUp::force() const
{
    double sum = RoleAttribute(gROLEDATA["RoleData"]["RoleType"], gCon.role_attributeCalculate_mainRole).getForceValue()
        + getGushenForceValue({});
    for (const Value& uid : heroes_)
        sum += isHired(uid)
            ? RoleAttribute(heroOf(uid)["id"], gCon.role_attributeCalculate_mercenary, heroOf(uid)["attriId"])
                  .getForceValue()
            : RoleAttribute(uid, gCon.role_attributeCalculate_grow).getForceValue();
    // Rounds the sum, not the parts: 10.6 + 10.6 gives 21, not 20.
    return std::floor(sum);
}

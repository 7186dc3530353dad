#include "scene/battle/item/moveitems.h"

#include "scene/battle/battlebase.h"
#include "tools/anitools.h"

#include <numbers>

namespace {

constexpr double flightDistance = 5000; // distance in points after which a piercing missile disappears

// Returns the clockwise angle of a direction in degrees. 0 points to the right.
double angleOf(Vec2 direction) { return -std::atan2(direction.y, direction.x) * 180 / std::numbers::pi; }

// Turns a node in the direction in which it moves. Nodes that move to the left are mirrored, so that they are never
// upside down.
void pointInDirection(Node& node, Vec2 direction)
{
    if (direction == Vec2())
        return;
    node.setMirrored(direction.x < 0);
    node.setRotation(angleOf(direction) - (direction.x < 0 ? 180 : 0));
}

double boneHeight(const roleBase& role, std::string_view bone)
{
    return std::abs(role.getBoneWorldPositionWithDirectionAndScale(bone).y);
}

// Returns the height of an arc after `part` (0 to 1) of the way. `height` is its greatest height, in the middle.
double arcHeight(double height, double part) { return height * 4 * part * (1 - part); }

Vec2 between(Vec2 from, Vec2 to, double part) { return from + (to - from) * part; }

// A missile or effect that moves over the ground. `logicPoint` is the point on the ground below it. This point decides
// the drawing order, so fighters nearer to the viewer are drawn in front of the missile.
class moveItem : public itemBase {
public:
    moveItem(roleBase& source, std::string_view name = {}) : itemBase(&source, name)
    {
        heightAboveGround = boneHeight(source, "fashedian");
    }
    bool isMoveItem() const override { return true; }

protected:
    // Starts a movement of `logicPoint` to `end`. Meanwhile `heightAboveGround` changes to `dstHeight`. Both reach
    // their goals at the same time.
    void moveTo(Vec2 end)
    {
        moveEndPoint = end;
        const double distance = std::abs(end.x - logicPoint.x);
        const double seconds = speed > 0 ? std::max(distance / speed, 1e-6) : 1e-6;
        moveStep = (end - logicPoint) * (1 / seconds);
        heightSpeed = (dstHeight - heightAboveGround) / seconds;
    }
    void place() { setPosition(logicPoint + Vec2{0, heightAboveGround}); }
    void move(double dt)
    {
        if (!moveEndPoint)
            return;
        const double before = logicPoint.x - moveEndPoint->x;
        logicPoint = logicPoint + moveStep * dt;
        heightAboveGround += heightSpeed * dt;
        if (const double after = logicPoint.x - moveEndPoint->x; after == 0 || (before < 0) != (after < 0))
            moveEndPoint.reset();
        place();
    }
    void update(double dt) override
    {
        move(dt);
        if (const BattleMap* map = CUR_MAP.get())
            setZ(map->zForY(logicPoint.y));
        itemBase::update(dt);
    }
    // Stops the missile where it is. The next update shows its last effect and removes it.
    void finish()
    {
        moveEndPoint.reset();
        waitDelete = true;
    }

    std::optional<Vec2> moveEndPoint;
    Vec2 moveStep;
    // Heights in points above the ground, and the change in points per second.
    double heightAboveGround = 0, dstHeight = 0, heightSpeed = 0;
};

class moveItemFollow : public moveItem {
public:
    moveItemFollow(roleBase& source, const SkillRef& row, roleBase& victim) : moveItem(source)
    {
        initDataBySkill(row);
        target = &victim;
        logicPoint = source.position() + Vec2{source.getBoneWorldPositionWithDirectionAndScale("fashedian").x, 0};
        place();
        toTheRight = victim.x() > x();
        pointInDirection(*this, victim.getWorldPosOfBone("shang") - position());
    }

    void update(double dt) override
    {
        if (!waitDelete && !chase())
            return;
        moveItem::update(dt);
    }

private:
    // Returns false if the missile has hit its target in this time step.
    bool chase()
    {
        BattleBase* scene = battleScene();
        if (!target || target->dead())
            target = scene && owner ? scene->findClosestEnemy(*owner, position()) : nullptr;
        if (!target) {
            waitDelete = true;
            return true;
        }
        const Vec2 aim = target->getWorldPosOfBone("shang"), ground{aim.x, target->y()};
        dstHeight = boneHeight(*target, "shang");
        if (toTheRight ? aim.x <= x() : aim.x >= x()) {
            setPosition(ground + Vec2{0, heightAboveGround});
            finish();
            if (BattleMap* map = CUR_MAP.get(); map && battle::pictures && !skillValue->flyobjhitshake.empty())
                SHAKEING(skillValue->flyobjhitshake, *map);
            if (owner)
                owner->instantHit(skillValue, target.get(), extraSP);
            return false;
        }
        moveTo(ground);
        pointInDirection(*this, ground + Vec2{0, dstHeight} - position());
        return true;
    }

    bool toTheRight;
};

class moveItemForward : public moveItem {
public:
    moveItemForward(roleBase& source, const SkillRef& row, Vec2 start, Vec2 groundStart) : moveItem(source)
    {
        initDataBySkill(row);
        setMirrored(source.mirrored());
        dstHeight = heightAboveGround = boneHeight(source, row->cobeginparam1.view());
        right = row->forwardrange;
        left = row->backrange;
        if (mirrored())
            std::swap(left, right);
        logicPoint = {start.x, groundStart.y};
        moveEndPoint = source.position() + Vec2{flightDistance * source.getDirection(), 0};
        moveStep = {speed * source.getDirection(), 0};
        setPosition(start);
    }

    void update(double dt) override
    {
        if (!waitDelete && owner) {
            if (skillValue->resettime != 0)
                touch();
            else
                hitPeriodically(dt);
        }
        if (!moveEndPoint || !owner)
            waitDelete = true;
        moveItem::update(dt);
    }

private:
    bool touches(const roleBase& enemy) const
    {
        return enemy.x() + enemy.getRadius() > x() - left && enemy.x() - enemy.getRadius() < x() + right;
    }
    bool wasHit(const roleBase& enemy) const { return enemy.hcList.contains(serialNum); }

    // Hits at most one enemy in each time step.
    void touch()
    {
        BattleBase* scene = battleScene();
        if (!scene)
            return;
        const RoleList& enemies = scene->getRoleEnemyList(*owner);
        const auto found = std::ranges::find_if(enemies,
            [this](const Ref<roleBase>& one) { return !wasHit(*one) && touches(*one); });
        if (found == enemies.end())
            return;
        const Ref<roleBase> enemy = *found;
        enemy->hcList[serialNum] = skillValue->resettime;
        const auto hit = std::ranges::count_if(enemies, [this](const Ref<roleBase>& one) { return wasHit(*one); });
        const bool last = hit == std::ssize(enemies);
        if (hit >= skillValue->traceItemMax || skillValue->hitremove)
            finish();
        if (last)
            cfCheck({.src = owner.get(), .target = enemy.get(), .gate = CF_CHECK_TYPE::CFTP_RANGEATK_LAST,
                .value = skillValue});
        owner->instantHit(skillValue, enemy.get(), extraSP, position());
    }

    void hitPeriodically(double dt)
    {
        if ((sinceLastHit += dt) <= skillValue->trigtime)
            return;
        sinceLastHit -= skillValue->trigtime;
        if (const SkillRef row = battle::skillRow(skillValue->trigId))
            owner->instantHit(row, nullptr, extraSP, position());
        if (battle::pictures)
            for (const battle::Effect& one : skillValue->trigres)
                playOnce(*parent(), one, position(), z(), 0.5);
    }

    double left, right, sinceLastHit = 0; // `left` and `right`: how far to both sides of the missile it hits enemies
};

class throwItem : public moveItem {
public:
    throwItem(roleBase& source, const SkillRef& row, Vec2 from, Vec2 to, Vec2 groundStart, roleBase* victim)
        : moveItem(source), ground(groundStart), landing(to)
    {
        initDataBySkill(row);
        target = victim;
        heightAboveGround = 0;
        start = from + Vec2{0, row->trInitHeight};
        setPosition(start);
        setMirrored(source.mirrored());
        seconds = lifeTime = std::max(lifeTime, 1e-3);
    }

    void update(double dt) override
    {
        const Vec2 before = position();
        if (waitDelete) {
            setPosition(landing);
            if (owner)
                owner->instantHit(skillValue, target.get(), extraSP, landing);
        } else {
            flownSeconds = std::min(flownSeconds + dt, seconds);
            const double part = flownSeconds / seconds;
            setPosition(between(start, landing, part) + Vec2{0, arcHeight(skillValue->trMaxHeight, part)});
            if (!skillValue->tranglelock)
                pointInDirection(*this, position() - before);
            logicPoint = between(ground, landing, part);
        }
        moveItem::update(dt);
    }

private:
    Vec2 start, ground, landing;
    double seconds, flownSeconds = 0;
};

class visionJump : public moveItem {
public:
    visionJump(roleBase& source, roleBase& receiver, std::string_view name, double flightSpeed) : moveItem(source, name)
    {
        play(res);
        target = &receiver;
        speed = flightSpeed;
        logicPoint = source.position();
        heightAboveGround = boneHeight(source, "shang");
        dstHeight = boneHeight(receiver, "shang");
        distance = (receiver.position() - logicPoint).length();
        toTheRight = receiver.x() > source.x();
        place();
    }

    void update(double dt) override
    {
        if (!waitDelete) {
            if (!target)
                return finish();
            const Vec2 end = target->position();
            if (toTheRight ? end.x <= logicPoint.x : end.x >= logicPoint.x) {
                setPosition(end + Vec2{0, heightAboveGround});
                return finish();
            }
            moveTo(end);
        }
        const Vec2 before = position();
        moveItem::update(dt);
        flownSeconds += dt;
        if (distance > 0 && !waitDelete) {
            setPosition(position() + Vec2{0, arcHeight(distance / 2, std::min(1.0, flownSeconds * speed / distance))});
            pointInDirection(*this, position() - before);
        }
    }

private:
    double distance, flownSeconds = 0;
    bool toTheRight;
};

class jumpItem : public itemBase {
public:
    jumpItem(roleBase& source, const SkillRef& row, double flightSpeed, Vec2 to)
        : itemBase(&source), start(source.getWorldPosOfBone("fashedian")), ground(source.position()), landing(to)
    {
        initDataBySkill(row);
        seconds = std::abs(landing.x - ground.x) / flightSpeed;
        setPosition(start);
    }
    bool isJumpItem() const override { return true; }

    void update(double dt) override
    {
        flownSeconds += dt;
        const double part = seconds > 0 ? std::min(1.0, flownSeconds / seconds) : 1;
        const Vec2 last = position();
        setPosition(between(start, landing, part) + Vec2{0, arcHeight(std::abs(landing.y - start.y) / 2, part)});
        pointInDirection(*this, position() - last);
        if (const BattleMap* map = CUR_MAP.get())
            setZ(map->zForY(between(ground, landing, part).y));
        itemBase::update(dt);
    }

private:
    Vec2 start, ground, landing;
    double seconds, flownSeconds = 0;
};

// A beam from one fighter to another. The animation of the beam is longer than the distance between them, so it is cut
// off at the target.
class bianchiItem : public itemBase {
public:
    bianchiItem(roleBase& source, roleBase* victim, const battle::Effect& beam, const SkillRef& row,
        std::string_view bone)
        : itemBase(&source), srcBone(bone)
    {
        skillValue = row; // this row has the effect that is shown when the beam ends
        target = victim;
        strip = &add(make<Panel>());
        strip->setClipping(true);
        spine = &addSkeleton(beam.res, beam.animation);
        spine->moveInto(*strip);
        spine->setPosition(startInset, thickness / 2);
        if (!beam.tail.empty()) {
            tail = &add(SP::create(beam.tail));
            tail->setAnimation(0, beam.tailAnimation, true);
        }
        updateBeam();
    }
    bool isBianchiItem() const override { return true; }

    void update(double dt) override
    {
        itemBase::update(dt);
        updateBeam();
    }

private:
    // The beam's animation is only visible inside `strip`, which is `thickness` points high and ends at the target. The
    // strip begins `startInset` points behind the start of the beam, so that the parts of the animation behind this
    // point are visible, too.
    static constexpr double startInset = 200, thickness = 1000;

    void updateBeam()
    {
        if (!target || !owner)
            return;
        const Vec2 from = owner->getWorldPosOfBone(srcBone), direction = target->getWorldPosOfBone("shang") - from;
        const double length = direction.length() / std::max(0.01, std::abs(scale()));
        setPosition(from);
        pointInDirection(*this, direction);
        strip->setSize(startInset + length, thickness);
        strip->setAnchor(startInset / (startInset + length), 0.5);
        if (tail)
            tail->setPosition(length, 0);
    }

    std::string srcBone;
    Panel* strip = nullptr;
    SP* tail = nullptr;
};

} // namespace

Ref<itemBase> makeMoveItemFollow(roleBase& owner, const SkillRef& row, roleBase& target)
{
    return make<moveItemFollow>(owner, row, target);
}

Ref<itemBase> makeMoveItemForward(roleBase& owner, const SkillRef& row, Vec2 start, Vec2 groundStart)
{
    return make<moveItemForward>(owner, row, start, groundStart);
}

Ref<itemBase> makeThrowItem(roleBase& owner, const SkillRef& row, Vec2 start, Vec2 landing, Vec2 groundStart,
    roleBase* target)
{
    return make<throwItem>(owner, row, start, landing, groundStart, target);
}

Ref<itemBase> makeJumpItem(roleBase& owner, const SkillRef& row, double speed, Vec2 landing)
{
    return make<jumpItem>(owner, row, speed, landing);
}

Ref<itemBase> makeVisionJump(roleBase& owner, roleBase& target, std::string_view res, double speed)
{
    return make<visionJump>(owner, target, res, speed);
}

Ref<itemBase> makeBianchiItem(roleBase& owner, roleBase* target, const battle::Effect& beam, const SkillRef& row,
    std::string_view srcBone)
{
    return make<bianchiItem>(owner, target, beam, row, srcBone);
}

void showCharge(const roleBase& attacker, const roleBase& victim)
{
    constexpr double thickness = 190, seconds = 0.3;
    Node* ground = attacker.parent();
    if (!battle::pictures || !ground)
        return;
    playOnce(*ground, {.res = "earth_dust", .animation = "1"}, attacker.position(), attacker.z() + 1, attacker.scale());
    const Vec2 from = attacker.getWorldPosOfBone("shang"), direction = victim.getWorldPosOfBone("shang") - from;
    Panel& streak = ground->create<Panel>(Size{direction.length(), thickness * attacker.scale()});
    streak.setPicture("battle/streak.png");
    streak.setAnchor(0.5, 0.5);
    streak.setPosition(from + direction * 0.5);
    streak.setZ(attacker.z() - 1);
    pointInDirection(streak, direction);
    streak.run(sequence({delay(0.1), fadeOut(seconds), removeSelf()}));
}

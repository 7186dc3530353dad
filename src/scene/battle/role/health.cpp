#include "scene/battle/role/rolebase.h"

#include "common/userdata.h"
#include "data/gamesetting.h"
#include "scene/battle/battlebase.h"
#include "tools/mathtools.h"

namespace {

constexpr double fullRage = 100, rageForKill = 30;
constexpr int jumpTag = 0x7a95; // tag of the action that throws a fighter into the air
constexpr double developerDamage = 99'999'999; // damage of each hit in the developers' test modes `god` and `dog`
// A hit that kills is an overkill if damage / (2 * remaining health) + damage / full health is above this limit.
constexpr double overkillFactor = 2;

// Triggers and buffs can answer a hit with another hit, which can be answered in turn. Such a chain ends after
// `maxHitChain` hits.
int hitChainLength = 0;
constexpr int maxHitChain = 8;
struct HitChain {
    HitChain() { ++hitChainLength; }
    ~HitChain() { --hitChainLength; }
    bool mayContinue() const { return hitChainLength <= maxHitChain; }
};

// Returns whether this is the dragon's first hit in the scripted first battle. It leaves the player's main role nearly
// dead. In that battle, the id of the main role can be the id of its class plus 1.
bool isScripted(const HitRecord& hit, const roleBase& victim)
{
    constexpr std::int64_t striker = 2012, skill = 700;
    const std::int64_t ownClass = gROLEDATA["RoleData"]["RoleType"].id();
    return hit.value && hit.value->id == skill && hit.src && hit.src->id == striker
        && (victim.id == ownClass || victim.id == ownClass + 1);
}

BattleStatistics* statisticsOf(const HitRecord& hit) { return hit.src ? battleScene()->getRoleTJData(*hit.src) : nullptr; }

} // namespace

double roleBase::roleHurt(HitRecord& hit, bool tick)
{
    if (!canBeHurt())
        return 0;
    hit.num = std::max(0.0, hit.num);
    if (hit.src.get() != this) // other team members take no share of the damage that a fighter does to itself
        hit.num = getTeamBuffAbsorb(hit.src.get(), hit.value, hit.num);
    return hurt(hit, tick);
}

bool roleBase::canBeHurt() const
{
    const BattleBase* scene = battleScene();
    return scene && !dead() && scene->getState() == GAME_STATE::FIGHT
        && !(isNewbieAni() && scene->mainRole.get() == this);
}

double roleBase::hurt(HitRecord& hit, bool tick)
{
    if (!canBeHurt())
        return 0;
    BattleBase& scene = *battleScene();
    if (state == SOILDER_STATE::STATE_SLEEP)
        scene.activeTeam(team);

    hit.num = std::max(0.0, hit.num);
    if (BattleStatistics* account = statisticsOf(hit))
        account->damage += hit.num;
    const double remaining = checkBuffAbsorb(hit.num);
    hit.absorb = std::floor(hit.num - remaining);
    const bool byMainRole = hit.src && hit.src.get() == scene.mainRole.get();
    const bool kills = (scene.god && byMainRole) || (scene.dog && team == SOILDER_TEAM::RED_TEAM);
    hit.num = floatRandom(kills ? developerDamage : remaining, battle::random);
    if (hit.num > 0)
        HurtCutMornitor();
    if (isScripted(hit, *this))
        hit.num = std::floor(0.95 * fullhp);

    const double before = hp;
    loseHealth(hit);
    const HitChain chain;
    if (chain.mayContinue())
        cfCheck({.src = this, .target = hit.src.get(), .gate = CF_CHECK_TYPE::CFTP_AFTER_GET_DEAMAGE,
            .value = hit.value, .damage = &hit});

    const double needed = std::min(hit.num, before > 0 ? before : 1);
    const bool overkill = byMainRole && hp == 0 && needed > 0
        && hit.num / (2 * needed) + hit.num / fullhp > overkillFactor;
    isOverKill = overkill;
    hit.isDamage = true;
    visuals->createFont(hit, true);
    if (overkill)
        visuals->showOverKill();
    if (byMainRole && hit.isbaoji && hit.id != hit.src->normalATKInfo->id)
        visuals->showCritical();
    updateHPBar(&hit);

    if (hp <= 0 && !dead() && !killer) {
        killer = hit.src;
        killvalue = hit.value;
    }
    const bool lived = !dead();
    deadCheck();
    if (lived && dead()) {
        scene.checkGameResult();
        if (overkill && hit.value && hit.value->deadbeatback)
            throwBody(*hit.value, hit.src.get());
    } else if (lived && chain.mayContinue()) {
        reciveCureFromOwner();
        reciveHurtFromOwner(hit);
        if (hit.beatback && hit.value && !dead())
            knockBack(hit);
    }
    if (hit.value)
        displayDamage(hit.src.get(), hit.value, hit.dang, hit.jian, hit.num, tick);
    return hit.num;
}

void roleBase::displayDamage(roleBase* source, const SkillRef& row, bool blocked, bool extraHit, double amount,
    bool fromBuff)
{
    if (source && source->beginSkill && source->skillcb) {
        source->beginSkill = false;
        std::exchange(source->skillcb, {})();
    }
    if (extraHit)
        return;
    const BattleBase* scene = battleScene();
    if (amount > 0)
        visuals->createHitEffect(row || !source || !source->curSkill ? row : source->curSkill->value);
    const bool byMainRole = source && scene && source == scene->mainRole.get();
    if (shownAnimation() == daijiName || (byMainRole && !isBoss && value["isdaduan"].integer() == 1)) {
        if (!fromBuff)
            play(blocked ? dangName : shangName);
    } else if (amount > 0) {
        visuals->shake();
    }
    if (amount > 0 && !fromBuff)
        visuals->playHitReaction(blocked);
}

// Reduces the fighter's health, and adds the health that was really lost to the attacker's statistics.
void roleBase::loseHealth(const HitRecord& hit)
{
    const double lost = std::min(hit.num, hp);
    if (BattleStatistics* account = statisticsOf(hit); account && battleScene()->countsInRanking(*this))
        account->effectDamage += lost;
    lostHpAddAnger(lost);
    hp -= hit.num;
    if (hp < 0)
        hp = hit.isBuff || nottarget ? 1 : 0;
    if (battleScene()->god && battleScene()->mainRole.get() == this)
        hp = std::max(1.0, hp);
}

void roleBase::throwBody(const SkillRow& row, const roleBase* source)
{
    if (!value["beatback"].integer() || row.deadbeattime <= 0)
        return;
    if (beatTime < row.deadbeattime)
        beatTime = row.deadbeattime + 0.01;
    driftFrom(source, row.deadbeatdis, row.deadbeattime);
    run(jumpBy(row.deadbeattime, {}, row.deadbeatheight), jumpTag);
}

void roleBase::knockBack(const HitRecord& hit)
{
    if (!value["beatback"].integer() || hit.beattime <= 0 || checkIgnoreBeatback())
        return;
    beatTime = std::max(beatTime, hit.beattime);
    if (hit.yztime != 0)
        yzTime = yzTime == -1 ? hit.yztime : yzTime + hit.yztime;
    driftFrom(hit.src.get(), hit.beatdis, hit.beattime);
    stopActions(jumpTag); // stops only the jump of the last hit, because a change of size may be running, too
    run(jumpBy(hit.beattime, {0, initPosY - y()}, hit.beatheight), jumpTag);
}

void roleBase::driftFrom(const roleBase* source, double distance, double seconds)
{
    const int direction = source ? source->getDirection() : -getDirection();
    movebyList = {{direction * distance / seconds, seconds}};
}

// --- healing ---

void roleBase::roleCure(HitRecord& heal)
{
    const double restored = restore(heal);
    if (BattleStatistics* account = statisticsOf(heal)) {
        account->cure += heal.num;
        account->effectCure += restored;
    }
    if (!heal.hidehit && heal.value)
        visuals->createHitEffect(heal.value);
}

void roleBase::roleCureIndirect(HitRecord& heal) { restore(heal); }

double roleBase::restore(HitRecord& heal)
{
    const double given = heal.src ? heal.src->getBuffCureAddRate() : 1;
    heal.num = std::max(0.0, floatRandom(heal.num * given * getBuffgetCureAddRate(), battle::random));
    const double restored = dead() ? 0 : std::clamp(fullhp - hp, 0.0, heal.num);
    hp += restored;
    heal.isDamage = false;
    visuals->createFont(heal, false);
    updateHPBar(&heal);
    return restored;
}

// --- setting the health ---

void roleBase::setHP(double amount)
{
    hp = amount;
    updateHPBar();
}

void roleBase::setHPPercent(double percent) { setHP(fullhp * percent / 100); }

void roleBase::updateHPBar(const HitRecord* hit)
{
    BattleBase* scene = battleScene();
    if (dead() || !scene)
        return;
    hp = std::max(0.0, hp);
    scene->hpUpdate(*this, hit);
    visuals->showHealthBar();
}

// --- death ---

void roleBase::deadCheck(bool force)
{
    BattleBase* scene = battleScene();
    if (!scene || dead() || (hp > 0 && !force))
        return;
    setState(SOILDER_STATE::STATE_DEAD);
    cfCheck({.src = this, .gate = CF_CHECK_TYPE::CFTP_DEAD});
    hp = 0;
    if (SP* body = std::exchange(deformer, nullptr)) {
        body->remove();
        spine->setVisible(true);
    }
    resumeSkeleton();
    scene->removeRoleFromList(*this);
    scene->pushToWaitRelive(*this);
    clearAllBuff();
    endMove();
    ++scene->waitDeleteNum; // the battle waits until the death animation has ended
    play(siName);
    clearHit();
    callList.clear();
    spine->stopActions();
    scene->BigSKillResume(*this);
    if (killer)
        killer->killEnemyAddAnger(*this);
}

bool roleBase::isAllEnemyDown() const
{
    BattleBase* scene = battleScene();
    return scene
        && scene->isTeamAllDead(team == SOILDER_TEAM::RED_TEAM ? SOILDER_TEAM::BLUE_TEAM : SOILDER_TEAM::RED_TEAM);
}

// --- rage ---

void roleBase::setAnger(double amount)
{
    anger = std::min(amount, fullRage);
    if (BattleBase* scene = battleScene())
        scene->angerUpdate(*this);
}

void roleBase::lostHpAddAnger(double lost)
{
    setAnger(anger + value["HPtransformRage"].number() * lost / fullhp * fullRage);
}

void roleBase::userSkillAddAnger(const SkillRow& row) { setAnger(anger + row.rageadd * fullRage); }

// A hero gains rage for a kill. For a kill by the main role, the heroes of its team share the rage.
void roleBase::killEnemyAddAnger(roleBase&)
{
    const auto addRage = [](roleBase& hero, double amount) {
        hero.setAnger(hero.anger + amount);
        hero.visuals->angerAddFont(amount);
    };
    if (dead())
        return;
    if (!isMainRole())
        return addRage(*this, rageForKill);
    const RoleList friends = battleScene()->getRoleTeamListWithoutCallUnit(*this);
    for (const Ref<roleBase>& member : friends)
        if (member->createValue != 1 && member->createValue != 2)
            addRage(*member, rageForKill / static_cast<double>(friends.size() - 1));
}

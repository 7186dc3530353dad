// Adds, updates and removes buffs.
#include "scene/battle/battlebase.h"

#include "data/gamesetting.h"
#include "tools/mathtools.h"

#include <algorithm>

namespace {

constexpr double resizeSeconds = 0.5;
constexpr int growTag = 0x6707;

// A negative duration such as -1 marks a buff without a time limit. Limited timers are clamped at
// 0 in buffMornitor, so counting down cannot turn them into unlimited ones.
constexpr bool isUnlimited(double time) { return time <= -0.9; }
// A buff is over when it has no layers or its time has run out. An unlimited buff can end only by
// losing its layers, which is also how dispelling works.
bool isOver(const ActiveBuffRecord& buff)
{
    return buff.layers <= 0 || (buff.time <= timeTolerance && !isUnlimited(buff.time));
}
// Type 1 holds a fixed pool of damage that is paid out in shares. Type 2 repeats its effects at an
// interval for as long as the buff lasts.
bool ticksPool(const ActiveBuffRecord& buff) { return buff.value->type == 1; }
bool ticksPeriodically(const ActiveBuffRecord& buff) { return buff.value->type == 2; }

std::int64_t idOf(const SkillRef& skill) { return skill ? skill->id : 0; }
// Without a role the factor is 1, so dividing by it changes nothing.
double hasteOf(const roleBase* role) { return role ? role->attributes.battle_getHasteInfo() : 1; }

} // namespace

// Reads a column that may grow with the level of the row's `growskill`. Without growth, or when
// the role is gone, the base value is used.
double getBuffValueByKey(const roleBase* role, const BuffRow& row, const battle::ScaledValue& column)
{
    return column.step == 0 || !role ? column.base : column.at(role->checkSkillLevel(row.growskill));
}

// --- adding ---

void roleBase::addBuff(std::int64_t buffId, double seconds, double dotDamage, roleBase* giver, const SkillRef& skill,
    std::optional<double> layers, double hotRate, int byLevel)
{
    if (buffId == 0)
        return;
    BattleBase* scene = battleScene();
    // In these two kinds of battle, buffs are accepted only in the four states listed here.
    if (scene && (scene->type == BATTLE_TYPE::SINGLE_DT || scene->type == BATTLE_TYPE::JINGJICHANG)) {
        const int now = scene->getState();
        if (now != GAME_STATE::WAIT && now != GAME_STATE::FIGHT && now != GAME_STATE::STATE_WAIT_CASTBUFF
            && now != GAME_STATE::FORWARD) {
            logInfo("battle", "增加BUFF失败, 不在战斗状态,也不在加起手buff状态!");
            return;
        }
    }
    const BuffRef row = battle::buffRow(buffId);
    if (!row) {
        logInfo("battle", "buff Id %d invalid", buffId);
        return;
    }
    // A dead fighter can still receive buffs that survive death. passesResistance must come last,
    // because it has effects of its own: it rolls for a hit, shows text and may dispel other
    // buffs.
    if ((dead() && row->deathremove) || !passesResistance(*row, giver, skill, byLevel))
        return;

    const auto buff = std::make_shared<ActiveBuffRecord>(ActiveBuffRecord{.value = row, .id = buffId, .time = seconds,
        .layers = layers.value_or(row->layers), .owner = giver, .skillvalue = skill,
        .dottimes = static_cast<double>(row->effectTimes), .hotrate = hotRate});
    // Keeps the arguments as they were given, because ticks and merges change the record itself.
    // `layers` stays empty if the caller gave none, so a copy falls back to the table's value
    // again.
    buff->backup = {.time = seconds, .dotdamage = dotDamage, .hotrate = hotRate, .layers = layers};
    // A pool counts `curTime` up from 0 towards its interval: 6 seconds with 3 effects gives one
    // every 2 seconds. A periodic buff counts down to its next effect instead, so its timer starts
    // with a full interval.
    if (ticksPool(*buff)) {
        buff->dotdamage = dotDamage;
        buff->doteffectinterval = seconds / std::max(1, row->effectTimes);
    } else {
        buff->doteffectinterval = row->effectTime;
        buff->curTime = row->effectTime / (row->hasteEnable ? hasteOf(giver) : 1);
    }
    buff->absorbTotal = shieldStrength(*row, giver);

    // If the fighter already has this buff, buffShow may merge the new record into the old one.
    // The new record is then dropped instead of joining the list.
    const auto [insert, showText] = buffShow(*buff);
    if (insert && scene) {
        // The buff must be in the list before applyBuff runs, because the new body size is
        // computed from the whole list.
        buffList.push_back(buff);
        applyBuff(buff);
    }
    updateFullhp();
    // These triggers are checked even if the buff was merged or the old one was kept.
    cfCheck({.src = this, .target = getTarget(), .gate = CF_CHECK_TYPE::CFTP_ADD_BUFF, .value = skill, .srcbuff = buffId});
    if (showText)
        visuals->addBuffEffectList(giver, *row);
    if (scene)
        scene->buffUpdate(*this);
    addBuffUIcheck(*row);
}

// Applies the buff anew with its original arguments, so the copy gets the full duration and
// damage, not what is left of them. The original giver stays its owner, and the receiver's
// resistance is checked as for other buffs.
void roleBase::copyBuff(const ActiveBuffRecord& buff)
{
    addBuff(buff.id, buff.backup.time, buff.backup.dotdamage, buff.owner.get(), buff.skillvalue, buff.backup.layers,
        buff.backup.hotrate);
}

// Returns whether the buff can be added to this fighter. It must pass the hit roll and the fighter's immunities. If the
// new buff dispels other buffs of the fighter, this function sets their `layers` to 0, which ends them.
bool roleBase::passesResistance(const BuffRow& row, roleBase* giver, const SkillRef& skill, int byLevel)
{
    // `byLevel` 1 rolls with the skill's hit rate and needs a skill. 2 rolls by role level and
    // uses an empty row if there is no skill. Other values skip the roll.
    if (giver && ((byLevel == 1 && skill) || byLevel == 2)) {
        static const SkillRow none{Value::record()};
        if (!RateCheck(giver->skillHitRate(skill ? *skill : none, *this, byLevel == 2), battle::random)) {
            nothit(*giver, skill);
            return false;
        }
    }
    // Buffs without a skill bypass immunity and also dispel nothing.
    if (!skill)
        return true;
    // This record is not a real hit; it only carries the flags for the text above the fighter.
    HitRecord notice{.src = giver, .id = skill->id, .isbaoji = true};
    if (checkBuffImmunity(row)) {
        notice.mianyi = true;
        visuals->createFont(notice, true);
        return false;
    }
    if (checkbuffdispel(row)) {
        notice.qusan = true;
        visuals->createFont(notice, true);
    }
    return true;
}

// Returns how much damage the buff's shield can absorb. Type 1 is a fixed amount, type 2 a share
// of this fighter's full health, types 3 and 4 a share of the giver's attack or magic, which is 0
// if the giver is gone. With a full health of 1000, a value of 0.1 and 2 layers that count, type 2
// gives 200.
double roleBase::shieldStrength(const BuffRow& row, const roleBase* giver) const
{
    const double part = getBuffValueByKey(this, row, row.absorbparam) * (row.islayerby ? row.layers : 1);
    switch (row.absorbtype) {
    case 1: return part;
    case 2: return fullhp * part;
    case 3: return giver ? giver->getAtkUpResult(giver->atk) * part : 0;
    case 4: return giver ? giver->getMagicUpResult(giver->magic) * part : 0;
    default: return 0;
    }
}

// Decides what happens when the fighter already has a buff with this id. The first result tells
// whether the new record joins the list, the second whether its text is shown. Merging changes the
// old record in place. The default lets both exist side by side.
std::pair<bool, bool> roleBase::buffShow(ActiveBuffRecord& added)
{
    const ActiveBuff old = checkBuffIdExist(added.id);
    if (!old)
        return {true, true};
    switch (added.value->mutexType) {
    case MUTEX_TYPE::KEEP_OLD: return {false, false};
    case MUTEX_TYPE::KEEP_NEW:
        old->time = added.time;
        old->layers = added.layers;
        return {false, true};
    case MUTEX_TYPE::DOT_TIEM_ADD:
        // Carries over what is left of the old buff, up to 30 percent of the new duration. For a
        // new duration of 10 seconds, 5 seconds left give 13, and 2 seconds left give 12.
        old->time = added.time + std::min(0.3 * added.time, old->time);
        return {false, true};
    case MUTEX_TYPE::DOT_DAMAGE_ADD:
        if (added.dotdamage == 0)
            return {true, true};
        // Joins the two pools and allows one interval and one effect more than the new buff has: 6
        // seconds with 3 effects become 8 seconds with 4. tickPool then divides the joined pool by
        // the new count.
        old->dotdamage += added.dotdamage;
        old->time = added.time + added.doteffectinterval;
        old->dottimes = added.dottimes + 1;
        return {false, true};
    case MUTEX_TYPE::LAY_ADD:
        old->time = added.time;
        // Adds the layers up to the row's limit: 2 and 2 with a limit of 3 give 3.
        old->layers = std::min<double>(old->layers + added.layers, added.value->maxlayers);
        return {false, true};
    default: return {true, true};
    }
}

// An active buff blocks the new one if it lists the new buff's type and its immunity priority is
// strictly higher than the new buff's priority. Equal priorities do not block.
bool roleBase::checkBuffImmunity(const BuffRow& row) const
{
    return std::ranges::any_of(buffList, [&row](const ActiveBuff& buff) {
        return buff->value->immunitypri > row.buffpri && battle::contains(buff->value->immunitytype, row.bufftype);
    });
}

// Marks weaker buffs of the listed types as dispelled and returns whether there were any. They
// stay in the list until the next update ends them, and `bqusan` then selects the trigger for
// dispelling. The new buff is not in the list yet, so it cannot dispel itself.
bool roleBase::checkbuffdispel(const BuffRow& row)
{
    bool any = false;
    for (const ActiveBuff& buff : buffList)
        if (buff->layers > 0 && buff->value->buffpri < row.dispelpri
            && battle::contains(row.dispeltype, buff->value->bufftype)) {
            buff->layers = 0;
            buff->bqusan = any = true;
        }
    return any;
}

bool roleBase::checkSilence() const
{
    return std::ranges::any_of(buffList, [](const ActiveBuff& buff) { return buff->value->isSilence; });
}

// --- immediate effects of a buff ---

void roleBase::applyBuff(const ActiveBuff& buff)
{
    const BuffRow& row = *buff->value;
    // Needs a running battle; addBuff calls this function only when there is a scene.
    BattleBase& scene = *battleScene();
    // Some skills depend on a certain buff, so the slots that name this one are refreshed.
    for (const SlotRef& slot : skillInfo)
        if (slot->value && slot->value->spbuffIdlimit == buff->id)
            scene.updateSkillEnable(*this, slot->id);
    if (row.isstun) {
        stunReset();
        if (!topAni.empty())
            play(topAni);
        play(stunName, true);
        // Pausing right after the stun animation has started holds the fighter in that pose.
        if (row.actionlock) {
            spine->pause();
            frozen = true;
        }
        // A transformed fighter keeps its state, so the stun does not overwrite the
        // transformation.
        if (state != SOILDER_STATE::STATE_DEFORM)
            setState(SOILDER_STATE::STATE_STUN);
    }
    if (row.scale != 1)
        updateSize();
    if (!row.deformres.empty())
        deform(buff);
    // Silence breaks off a magic skill that is in progress, unless the skill's row exempts it
    // through `outcontrol`.
    if (row.isSilence && curSkill && curSkill->value && curSkill->value->atkType == ATK_TYPE::MAGIC
        && !curSkill->value->outcontrol)
        interrupt();
    visuals->showBuff(*buff);
}

// Changes the size also in battles without pictures, because missiles start from the fighter's bones and fly at their
// height.
void roleBase::updateSize()
{
    // Stops a size change that is still running, so that two scale actions do not work against
    // each other.
    stopActions(growTag);
    run(scaleTo(resizeSeconds, getRoleScale()), growTag);
    visuals->udpateRoleEffectScale(resizeSeconds);
}

double roleBase::getRoleScale() const
{
    double all = value["scale"].number(1);
    // Each layer adds the same amount, and different buffs multiply. A scale of 1.2 with 2 layers
    // gives a factor of 1.4. A buff without layers gives 1, so it no longer counts even while it
    // is still in the list.
    for (const ActiveBuff& buff : buffList)
        all *= 1 + buff->layers * (buff->value->scale - 1);
    return all;
}

void roleBase::addBuffUIcheck(const BuffRow& row)
{
    BattleBase* scene = battleScene();
    if (row.effectskillid == 0 || !scene)
        return;
    const bool isMain = scene->mainRole.get() == this;
    BattleHud& hud = *scene->mainUI;
    // The cooldown is cleared for whichever fighter has the buff, but the interface is told only
    // for the living main role.
    if (row.clearskillcd) {
        if (isMain && !dead())
            hud.ClearSkillCD(row.effectskillid);
        const auto slot = std::ranges::find_if(skillInfo,
            [&row](const SlotRef& one) { return one->id == row.effectskillid; });
        if (slot != skillInfo.end())
            (*slot)->curCD = 0;
    }
    // What follows only changes the display of the main role's skills.
    if (!isMain)
        return;
    if (row.useskillnocd)
        hud.NextSkillFreeCD(row.effectskillid);
    if (row.freeskillsp)
        hud.freeSP(row.effectskillid);
    if (getBuffValueByKey(this, row, row.chatbyrate) != 1)
        hud.chantFast(row.effectskillid);
}

// Computes full health again from the initial value and all buffs in the list, so it must run
// after each change to the list. Fixed bonuses are added first, then the summed rates apply: 1000
// with a bonus of 200 and two rates of 0.1 gives 1440.
void roleBase::updateFullhp()
{
    double added = 0, rate = 1;
    for (const ActiveBuff& buff : buffList) {
        added += getBuffValueByKey(this, *buff->value, buff->value->toplifeadd);
        rate += getBuffValueByKey(this, *buff->value, buff->value->topliferate);
    }
    const double full = std::max(1.0, (initfullhp + added) * rate);
    if (full == fullhp)
        return;
    // Keeps the percentage of health, so it must be read before `fullhp` changes: 500 of 1000
    // becomes 720 of 1440.
    hp = full * getHPPercent();
    fullhp = full;
}

// --- each time step ---

void roleBase::buffMornitor(double dt)
{
    if (buffList.empty() || dead())
        return;
    // Iterates over a copy, because the effects of a buff can add and remove buffs. Added buffs are updated from the
    // next time step on.
    static std::vector<ActiveBuff> snapshot;
    // The vector is static and shared by all fighters, so no effect of a buff may enter
    // buffMornitor again while this loop runs.
    snapshot.assign(buffList.begin(), buffList.end());
    for (std::size_t i = 0; i < snapshot.size() && !dead(); ++i) {
        const ActiveBuff buff = snapshot[i];
        // An earlier buff in this step may have removed this one.
        if (std::ranges::find(buffList, buff) == buffList.end())
            continue;
        if (!isUnlimited(buff->time))
            buff->time = std::max(0.0, buff->time - dt);
        if (ticksPool(*buff))
            tickPool(*buff, dt);
        else if (ticksPeriodically(*buff))
            tickPeriodically(*buff, dt);
        // The effects above can kill the fighter. Its buffs then do not end in the normal way,
        // with triggers and a last effect.
        if (isOver(*buff) && !dead())
            endBuff(buff);
    }
    snapshot.clear();
}

void roleBase::tickPool(ActiveBuffRecord& buff, double dt)
{
    // The tolerance keeps rounding errors in the summed time steps from delaying an effect by a
    // whole step.
    if (buff.dotdamage == 0 || (buff.curTime += dt) <= buff.doteffectinterval - timeTolerance)
        return;
    const TriggerResultRecord changes = checkOwnerTriggers(buff, CF_CHECK_TYPE::CFTP_DOT_EFFECT);
    // The pool and the count shrink together, so the shares stay equal: 90 in 3 effects gives 30,
    // then 60 / 2, then 30 / 1. The lower limit of 1 avoids a division by 0. Triggers change the
    // hit, but not what is taken from the pool.
    const double amount = buff.dotdamage / std::max(1.0, buff.dottimes);
    buff.dotdamage -= amount;
    buff.curTime -= buff.doteffectinterval;
    --buff.dottimes;
    HitRecord hit{
        .num = amount * changes.damageby, .src = buff.owner, .id = buff.id, .value = buff.skillvalue, .isBuff = true};
    const double dealt = roleHurt(hit, true);
    checkOwnerTriggers(buff, CF_CHECK_TYPE::CFTP_AFTER_DOT_EFFECT, dealt);
}

void roleBase::tickPeriodically(ActiveBuffRecord& buff, double dt)
{
    if ((buff.curTime -= dt) > timeTolerance)
        return;
    const BuffRow& row = *buff.value;
    if (row.skillDamage)
        tickSkill(buff, 1, false);
    tickShare(buff, 1, false);
    if (row.hotaddnum.base != 0 || row.hotaddnum.step != 0) {
        const double amount = getBuffValueByKey(buff.owner.get(), row, row.hotaddnum);
        HitRecord heal{.num = amount * buff.layers * buff.hotrate, .src = this, .value = buff.skillvalue,
            .hidehit = row.hotneedskillhiteffect};
        if (amount > 0)
            roleCure(heal);
    }
    if (row.useskill != 0)
        tickCast(buff);
    if (row.skillpointchange != 0)
        changeSkillPoint(static_cast<int>(row.skillpointchange * buff.layers));

    const double interval = buff.doteffectinterval / (row.hasteEnable ? hasteOf(this) : 1);
    // Adding the interval instead of setting it keeps the overshoot of a long time step: with -0.1
    // on the timer and an interval of 2, the next effect follows after 1.9 seconds.
    buff.curTime += interval;
    // Stores how many intervals the buff still has. With 5 seconds left and an interval of 2 this
    // is 2.5, then 1.5, then 0.5 at later ticks. When the time runs out, endBuff applies the last
    // half. An unlimited buff gets 0 and so no partial effect.
    buff.dotparam = interval > 0 ? std::max(0.0, buff.time) / interval : 0;
}

// Repeats the damage or healing of the skill that gave the buff. `part` is 1 for a whole interval, or less for the rest
// of an interval when the buff ends (`closing`).
void roleBase::tickSkill(ActiveBuffRecord& buff, double part, bool closing)
{
    // Both the skill and its caster are needed to compute the amount, so this effect stops once
    // the caster is gone.
    roleBase* caster = buff.owner.get();
    if (!buff.skillvalue || !caster)
        return;
    std::optional<TriggerResultRecord> changes;
    if (!closing)
        changes = checkOwnerTriggers(buff, CF_CHECK_TYPE::CFTP_DOT_EFFECT);
    const TriggerResultRecord* modifiers = changes ? &*changes : nullptr;
    const bool heals = buff.skillvalue->isCure == 1;
    HitRecord hit = heals ? getCure(buff.skillvalue, *caster, modifiers, true)
                          : getDamage(buff.skillvalue, *caster, true, 0, modifiers);
    for (HitRecord& extra : hit.msList)
        extra.num *= part;
    hit.num *= part * buff.layers;
    hit.isBuff = closing;
    double dealt = 0;
    const auto apply = [&](HitRecord& single) {
        // Skips empty amounts, so they cause neither damage nor healing.
        if (single.num <= 0)
            return;
        if (heals)
            return roleCure(single);
        const double lost = roleHurt(single, true);
        dealt = closing ? lost : dealt + lost;
    };
    std::ranges::for_each(hit.msList, apply);
    apply(hit);
    if (!heals)
        checkOwnerTriggers(buff, CF_CHECK_TYPE::CFTP_AFTER_DOT_EFFECT, dealt);
}

// Heals or hurts by a share of the fighter's full health. The sign decides: above 0 heals, below 0
// does damage. A share of -0.02 with 1000 full health, 3 layers and half an interval does 30
// damage.
void roleBase::tickShare(ActiveBuffRecord& buff, double part, bool closing)
{
    const battle::ScaledValue& column = buff.value->hotaddrate;
    if (column.base == 0 && column.step == 0)
        return;
    const double share = getBuffValueByKey(buff.owner.get(), *buff.value, column);
    const double amount = std::abs(share) * fullhp * buff.layers * part;
    if (share > 0) {
        HitRecord heal{.num = amount * buff.hotrate, .src = this, .value = buff.skillvalue};
        closing ? roleCureIndirect(heal) : roleCure(heal);
    } else if (amount > 0) {
        HitRecord hit{
            .num = amount, .src = buff.owner, .id = idOf(buff.skillvalue), .value = buff.skillvalue, .isBuff = true};
        const double dealt = roleHurt(hit, true);
        checkOwnerTriggers(buff, CF_CHECK_TYPE::CFTP_AFTER_DOT_EFFECT, dealt);
    }
}

// Lets the fighter who gave the buff cast a skill on the fighter who has it.
void roleBase::tickCast(const ActiveBuffRecord& buff)
{
    roleBase* caster = buff.owner.get();
    if (!caster)
        return;
    // Prefers the caster's own version of the skill, because triggers may have changed it. The
    // table's row serves casters who do not have the skill.
    SkillRef skill = caster->findSkillValueByID(buff.value->useskill);
    if (!skill)
        skill = battle::skillRow(buff.value->useskill);
    if (!skill) {
        logInfo("battle", "skill id %d invalid in buff end", buff.value->useskill);
        return;
    }
    caster->visuals->createShifangEffect(skill, this, this);
    caster->instantHit(skill, this, 0, position());
}

void roleBase::changeSkillPoint(int change)
{
    // Skill points stay between 0 and 5, which matches the five marks above the fighter's head.
    skillPoint = std::clamp(skillPoint + change, 0, 5);
    visuals->updateSKillPoint(skillPoint);
    if (BattleBase* scene = battleScene()) {
        scene->mainUI->RoleHeadSkillPointUpdate();
        scene->updateSkillEnable(*this, 0);
    }
}

// Checks the triggers of the buff's giver, not those of the fighter who has the buff; that fighter
// is the target.
TriggerResultRecord roleBase::checkOwnerTriggers(const ActiveBuffRecord& buff, int gate, double amount)
{
    return cfCheck({.src = buff.owner.get(), .target = this, .gate = gate, .value = buff.skillvalue,
        .damagenum = amount, .srcbuff = buff.id});
}

// --- ending ---

void roleBase::endBuff(const ActiveBuff& buff)
{
    const BuffRow& row = *buff->value;
    // A dispelled buff and one that ended by itself fire different triggers.
    const int gate = buff->bqusan ? CF_CHECK_TYPE::CFTP_BUFF_QUSAN : CF_CHECK_TYPE::CFTP_BUFF_TIME_OVER;
    if (roleBase* giver = buff->owner.get())
        cfCheck({.src = giver, .target = giver->getTarget(), .gate = gate, .value = buff->skillvalue, .srcbuff = buff->id});
    // Some buffs do damage or heal at intervals. When such a buff ends within an interval, it has this effect for the
    // part that has already passed. Dispelled buffs have no layers left, so they lose this last effect.
    if (const double part = std::min(1.0, buff->dotparam);
        ticksPeriodically(*buff) && buff->layers > 0 && part > timeTolerance) {
        if (row.skillDamage)
            tickSkill(*buff, part, true);
        tickShare(*buff, part, true);
    }
    // Returns a share of the damage that the shield absorbed to the fighter's current target: 200
    // absorbed at a rate of 0.5 hits for 100.
    if (roleBase* victim = getTarget(); buff->absorbCur > 0 && row.absortbackrate != 0 && victim && !victim->dead()) {
        HitRecord hit{.num = buff->absorbCur * row.absortbackrate, .src = buff->owner, .id = idOf(buff->skillvalue),
            .value = buff->skillvalue};
        victim->roleHurt(hit, true);
    }
    spread(*buff, row.bufftimeovertype, row.bufftimeovereffect, row.bufftimeovereffectscale);
    removeBuffs({buff});
}

// Passes the buff on to a random friend for 1 or a random enemy for 2. Other values, or no
// candidate, end the buff without spreading it.
void roleBase::spread(const ActiveBuffRecord& buff, int toWhom, std::string_view effect, double effectScale)
{
    BattleBase* scene = battleScene();
    roleBase* next = nullptr;
    if (scene && toWhom == 1)
        next = scene->findRandFriend(*this);
    else if (scene && toWhom == 2)
        next = scene->findRandTarget(*this);
    if (next)
        next->buffinfect(buff, *this, effect, effectScale);
}

void roleBase::buffinfect(const ActiveBuffRecord& buff, roleBase& from, std::string_view effect, double effectScale)
{
    copyBuff(buff);
    visuals->showInfection(from, effect, effectScale);
}

// Removes these buffs from the list and undoes their changes to the fighter's size, colour and full health.
void roleBase::removeBuffs(const std::vector<ActiveBuff>& buffs)
{
    // The effects on size and colour are collected first and undone once after the loop, when the
    // list no longer holds the removed buffs. Otherwise the ended buffs would still count in the
    // new size.
    bool reshapes = false, tints = false;
    for (const ActiveBuff& buff : buffs) {
        // A buff that has already left the list is skipped, so its transformation is not cancelled
        // twice.
        if (std::erase(buffList, buff) == 0)
            continue;
        const BuffRow& row = *buff->value;
        visuals->fadeBuff(*buff);
        reshapes = reshapes || row.scale != 1;
        tints = tints || !row.changecolor.empty();
        if (!row.deformres.empty())
            cancelDeform();
    }
    if (buffs.empty())
        return;
    if (BattleBase* scene = battleScene())
        scene->buffUpdate(*this);
    if (reshapes)
        updateSize();
    if (tints)
        visuals->updateRoleEffectColor();
    updateFullhp();
}

// Removes finished buffs without endBuff, so no end triggers fire, no last partial effect is
// applied and nothing spreads. The buffs are collected first, because removeBuffs erases from the
// list that is read here.
void roleBase::buffRemoveMornitor()
{
    std::vector<ActiveBuff> expired;
    for (const ActiveBuff& buff : buffList)
        if (isOver(*buff)) {
            logInfo("battle", "战斗结束移除BUFF id=%d name = %s", buff->id, buff->value->name);
            expired.push_back(buff);
        }
    removeBuffs(expired);
}

// Removes the buffs that do not survive death, then lets them spread by the columns for death
// instead of those for running out. `removed` keeps the records alive after they have left the
// list.
void roleBase::clearAllBuff()
{
    std::vector<ActiveBuff> removed;
    std::ranges::copy_if(buffList, std::back_inserter(removed),
        [](const ActiveBuff& buff) { return buff->value->deathremove; });
    removeBuffs(removed);
    for (const ActiveBuff& buff : removed)
        spread(*buff, buff->value->deadinfectType, buff->value->deadinfectEffect, buff->value->deadinfectEffectscale);
}

void roleBase::removeBuffById(std::int64_t buffId, double count, bool dispel)
{
    if (const ActiveBuff buff = checkBuffIdExist(buffId)) {
        // A negative count takes all layers. The buff stays in the list even at 0 layers, so that
        // the next update can end it with its triggers.
        buff->layers = count < 0 ? 0 : std::max(0.0, buff->layers - count);
        buff->bqusan = dispel;
    }
    if (BattleBase* scene = battleScene())
        scene->buffUpdate(*this);
}

ActiveBuff roleBase::checkBuffIdExist(std::int64_t buffId, double minLayers) const
{
    const auto found = std::ranges::find_if(buffList,
        [=](const ActiveBuff& buff) { return buff->id == buffId && buff->layers >= minLayers; });
    return found == buffList.end() ? nullptr : *found;
}

// Sums the damage that this giver's buffs of one damage type have yet to do. A pool counts with
// what is left in it. A periodic buff counts with its remaining intervals: 50 basic damage, 6
// seconds left, an interval of 2 and a haste of 1 give 150. Unlimited buffs of that kind add 0.
double roleBase::dotquickEffect(const roleBase& giver, int damageType) const
{
    double all = 0;
    for (const ActiveBuff& buff : buffList) {
        if (buff->owner.get() != &giver || !buff->skillvalue || buff->skillvalue->damageType != damageType)
            continue;
        if (ticksPool(*buff))
            all += buff->dotdamage;
        else if (ticksPeriodically(*buff) && buff->doteffectinterval > 0)
            all += giver.getBasicDamage(*buff->skillvalue) * std::max(0.0, buff->time)
                * hasteOf(&giver) / buff->doteffectinterval;
    }
    return all;
}

void roleBase::skillUsedRemoveBuff(const SlotRef& slot)
{
    // Using the skill consumes one layer of each buff made for it, and the buff sets the factor
    // for the chant. If several buffs match, the last one in the list decides the factor. The test
    // for id 0 keeps an empty slot from matching buffs that name no skill.
    for (const ActiveBuff& buff : buffList)
        if (slot->id != 0 && buff->value->effectskillid == slot->id) {
            buff->layers = std::max(0.0, buff->layers - 1);
            slot->chattimerate = getBuffValueByKey(this, *buff->value, buff->value->chatbyrate);
            if (BattleBase* scene = battleScene())
                scene->buffUpdate(*this);
        }
}

// Takes layers from the buffs that wear off through hits. At 0 layers the buff is not erased here;
// it counts as over at the next update.
void roleBase::HurtCutMornitor()
{
    for (const ActiveBuff& buff : buffList)
        if (buff->value->hurtcutlayer != 0)
            buff->layers = std::max(0.0, buff->layers - buff->value->hurtcutlayer);
}

// How buffs land, work, and end.
#include "scene/battle/battlebase.h"

#include "data/gamesetting.h"
#include "tools/mathtools.h"

#include <algorithm>

namespace {

constexpr double resizeSeconds = 0.5; // seconds to another size
constexpr int growTag = 0x6707;

constexpr bool isUnlimited(double time) { return time <= -0.9; }
bool isOver(const ActiveBuffRecord& buff) { return buff.layers <= 0 || (buff.time <= timeTolerance && !isUnlimited(buff.time)); }
bool ticksPool(const ActiveBuffRecord& buff) { return buff.value->type == 1; }
bool ticksPeriodically(const ActiveBuffRecord& buff) { return buff.value->type == 2; }

std::int64_t idOf(const SkillRef& skill) { return skill ? skill->id : 0; }
double hasteOf(const roleBase* role) { return role ? role->attributes.battle_getHasteInfo() : 1; }

} // namespace

double getBuffValueByKey(const roleBase* role, const BuffRow& row, const battle::ScaledValue& column)
{
    return column.step == 0 || !role ? column.base : column.at(role->checkSkillLevel(row.growskill));
}

// --- landing ---

void roleBase::addBuff(std::int64_t buffId, double seconds, double dotDamage, roleBase* giver, const SkillRef& skill, std::optional<double> layers,
    double hotRate, int byLevel)
{
    if (buffId == 0)
        return;
    BattleBase* scene = battleScene();
    if (scene && (scene->type == BATTLE_TYPE::SINGLE_DT || scene->type == BATTLE_TYPE::JINGJICHANG)) {
        const int now = scene->getState();
        if (now != GAME_STATE::WAIT && now != GAME_STATE::FIGHT && now != GAME_STATE::STATE_WAIT_CASTBUFF && now != GAME_STATE::FORWARD) {
            logInfo("battle", "增加BUFF失败, 不在战斗状态,也不在加起手buff状态!");
            return;
        }
    }
    const BuffRef row = battle::buffRow(buffId);
    if (!row) {
        logInfo("battle", "buff Id %d invalid", buffId);
        return;
    }
    if ((dead() && row->deathremove) || !passesResistance(*row, giver, skill, byLevel))
        return;

    const auto buff = std::make_shared<ActiveBuffRecord>(ActiveBuffRecord{.value = row, .id = buffId, .time = seconds,
        .layers = layers.value_or(row->layers), .owner = giver, .skillvalue = skill, .dottimes = static_cast<double>(row->effectTimes), .hotrate = hotRate});
    buff->backup = {.time = seconds, .dotdamage = dotDamage, .hotrate = hotRate, .layers = layers};
    if (ticksPool(*buff)) {
        buff->dotdamage = dotDamage;
        buff->doteffectinterval = seconds / std::max(1, row->effectTimes);
    } else {
        buff->doteffectinterval = row->effectTime;
        buff->curTime = row->effectTime / (row->hasteEnable ? hasteOf(giver) : 1);
    }
    buff->absorbTotal = shieldStrength(*row, giver);

    const auto [insert, showText] = buffShow(*buff);
    if (insert && scene) {
        buffList.push_back(buff);
        applyBuff(buff);
    }
    updateFullhp();
    cfCheck({.src = this, .target = getTarget(), .gate = CF_CHECK_TYPE::CFTP_ADD_BUFF, .value = skill, .srcbuff = buffId});
    if (showText)
        visuals->addBuffEffectList(giver, *row);
    if (scene)
        scene->buffUpdate(*this);
    addBuffUIcheck(*row);
}

void roleBase::copyBuff(const ActiveBuffRecord& buff)
{
    addBuff(buff.id, buff.backup.time, buff.backup.dotdamage, buff.owner.get(), buff.skillvalue, buff.backup.layers, buff.backup.hotrate);
}

// Whether it gets past this one's level and immunities. What it drives out goes at once.
bool roleBase::passesResistance(const BuffRow& row, roleBase* giver, const SkillRef& skill, int byLevel)
{
    if (giver && ((byLevel == 1 && skill) || byLevel == 2)) {
        static const SkillRow none{Value::record()};
        if (!RateCheck(giver->skillHitRate(skill ? *skill : none, *this, byLevel == 2), battle::random)) {
            nothit(*giver, skill);
            return false;
        }
    }
    if (!skill)
        return true;
    HitRecord word{.src = giver, .id = skill->id, .isbaoji = true};
    if (checkBuffImmunity(row)) {
        word.mianyi = true;
        visuals->createFont(word, true);
        return false;
    }
    if (checkbuffdispel(row)) {
        word.qusan = true;
        visuals->createFont(word, true);
    }
    return true;
}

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

std::pair<bool, bool> roleBase::buffShow(ActiveBuffRecord& coming)
{
    const ActiveBuff old = checkBuffIdExist(coming.id);
    if (!old)
        return {true, true};
    switch (coming.value->mutexType) {
    case MUTEX_TYPE::KEEP_OLD: return {false, false};
    case MUTEX_TYPE::KEEP_NEW:
        old->time = coming.time;
        old->layers = coming.layers;
        return {false, true};
    case MUTEX_TYPE::DOT_TIEM_ADD:
        old->time = coming.time + std::min(0.3 * coming.time, old->time);
        return {false, true};
    case MUTEX_TYPE::DOT_DAMAGE_ADD:
        if (coming.dotdamage == 0)
            return {true, true};
        old->dotdamage += coming.dotdamage;
        old->time = coming.time + coming.doteffectinterval;
        old->dottimes = coming.dottimes + 1;
        return {false, true};
    case MUTEX_TYPE::LAY_ADD:
        old->time = coming.time;
        old->layers = std::min<double>(old->layers + coming.layers, coming.value->maxlayers);
        return {false, true};
    default: return {true, true};
    }
}

bool roleBase::checkBuffImmunity(const BuffRow& row) const
{
    return std::ranges::any_of(buffList, [&row](const ActiveBuff& one) {
        return one->value->immunitypri > row.buffpri && battle::contains(one->value->immunitytype, row.bufftype);
    });
}

bool roleBase::checkbuffdispel(const BuffRow& row)
{
    bool any = false;
    for (const ActiveBuff& one : buffList)
        if (one->layers > 0 && one->value->buffpri < row.dispelpri && battle::contains(row.dispeltype, one->value->bufftype)) {
            one->layers = 0;
            one->bqusan = any = true;
        }
    return any;
}

bool roleBase::checkSilence() const
{
    return std::ranges::any_of(buffList, [](const ActiveBuff& one) { return one->value->isSilence; });
}

// --- what it does to its bearer at once ---

void roleBase::applyBuff(const ActiveBuff& buff)
{
    const BuffRow& row = *buff->value;
    BattleBase& scene = *battleScene();
    for (const SlotRef& slot : skillInfo)
        if (slot->value && slot->value->spbuffIdlimit == buff->id)
            scene.updateSkillEnable(*this, slot->id);
    if (row.isstun) {
        stunReset();
        if (!topAni.empty())
            play(topAni);
        play(stunName, true);
        if (row.actionlock) {
            spine->pause();
            frozen = true;
        }
        if (state != SOILDER_STATE::STATE_DEFORM)
            setState(SOILDER_STATE::STATE_STUN);
    }
    if (row.scale != 1)
        updateSize();
    if (!row.deformres.empty())
        deform(buff);
    if (row.isSilence && curSkill && curSkill->value && curSkill->value->atkType == ATK_TYPE::MAGIC && !curSkill->value->outcontrol)
        interrupt();
    visuals->showBuff(*buff);
}

// Its size counts: missiles start from its bones, and fly at their height.
void roleBase::updateSize()
{
    stopActions(growTag);
    run(scaleTo(resizeSeconds, getRoleScale()), growTag);
    visuals->udpateRoleEffectScale(resizeSeconds);
}

double roleBase::getRoleScale() const
{
    double all = value["scale"].number(1);
    for (const ActiveBuff& one : buffList)
        all *= 1 + one->layers * (one->value->scale - 1);
    return all;
}

void roleBase::addBuffUIcheck(const BuffRow& row)
{
    BattleBase* scene = battleScene();
    if (row.effectskillid == 0 || !scene)
        return;
    const bool isMain = scene->mainRole.get() == this;
    BattleHud& hud = *scene->mainUI;
    if (row.clearskillcd) {
        if (isMain && !dead())
            hud.ClearSkillCD(row.effectskillid);
        const auto slot = std::ranges::find_if(skillInfo, [&row](const SlotRef& one) { return one->id == row.effectskillid; });
        if (slot != skillInfo.end())
            (*slot)->curCD = 0;
    }
    if (!isMain)
        return;
    if (row.useskillnocd)
        hud.NextSkillFreeCD(row.effectskillid);
    if (row.freeskillsp)
        hud.freeSP(row.effectskillid);
    if (getBuffValueByKey(this, row, row.chatbyrate) != 1)
        hud.chantFast(row.effectskillid);
}

void roleBase::updateFullhp()
{
    double more = 0, rate = 1;
    for (const ActiveBuff& one : buffList) {
        more += getBuffValueByKey(this, *one->value, one->value->toplifeadd);
        rate += getBuffValueByKey(this, *one->value, one->value->topliferate);
    }
    const double full = std::max(1.0, (initfullhp + more) * rate);
    if (full == fullhp)
        return;
    hp = full * getHPPercent();
    fullhp = full;
}

// --- every step ---

void roleBase::buffMornitor(double dt)
{
    if (buffList.empty() || dead())
        return;
    // What a buff sets off may add others and take some away: new ones begin with the next step.
    static std::vector<ActiveBuff> walked;
    walked.assign(buffList.begin(), buffList.end());
    for (std::size_t i = 0; i < walked.size() && !dead(); ++i) {
        const ActiveBuff buff = walked[i];
        if (std::ranges::find(buffList, buff) == buffList.end())
            continue;
        if (!isUnlimited(buff->time))
            buff->time = std::max(0.0, buff->time - dt);
        if (ticksPool(*buff))
            tickPool(*buff, dt);
        else if (ticksPeriodically(*buff))
            tickPeriodically(*buff, dt);
        if (isOver(*buff) && !dead())
            endBuff(buff);
    }
    walked.clear();
}

void roleBase::tickPool(ActiveBuffRecord& buff, double dt)
{
    if (buff.dotdamage == 0 || (buff.curTime += dt) <= buff.doteffectinterval - timeTolerance)
        return;
    const TriggerResultRecord said = checkOwnerTriggers(buff, CF_CHECK_TYPE::CFTP_DOT_EFFECT);
    const double amount = buff.dotdamage / std::max(1.0, buff.dottimes);
    buff.dotdamage -= amount;
    buff.curTime -= buff.doteffectinterval;
    --buff.dottimes;
    HitRecord hit{.num = amount * said.damageby, .src = buff.owner, .id = buff.id, .value = buff.skillvalue, .isBuff = true};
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
        HitRecord heal{.num = amount * buff.layers * buff.hotrate, .src = this, .value = buff.skillvalue, .hidehit = row.hotneedskillhiteffect};
        if (amount > 0)
            roleCure(heal);
    }
    if (row.useskill != 0)
        tickCast(buff);
    if (row.skillpointchange != 0)
        changeSkillPoint(static_cast<int>(row.skillpointchange * buff.layers));

    const double interval = buff.doteffectinterval / (row.hasteEnable ? hasteOf(this) : 1);
    buff.curTime += interval;
    buff.dotparam = interval > 0 ? std::max(0.0, buff.time) / interval : 0;
}

// The skill that gave the buff works again, over time. `part` is less than 1 for what is left at its end.
void roleBase::tickSkill(ActiveBuffRecord& buff, double part, bool closing)
{
    roleBase* caster = buff.owner.get();
    if (!buff.skillvalue || !caster)
        return;
    std::optional<TriggerResultRecord> said;
    if (!closing)
        said = checkOwnerTriggers(buff, CF_CHECK_TYPE::CFTP_DOT_EFFECT);
    const TriggerResultRecord* modifiers = said ? &*said : nullptr;
    const bool heals = buff.skillvalue->isCure == 1;
    HitRecord hit = heals ? getCure(buff.skillvalue, *caster, modifiers, true) : getDamage(buff.skillvalue, *caster, true, 0, modifiers);
    for (HitRecord& extra : hit.msList)
        extra.num *= part;
    hit.num *= part * buff.layers;
    hit.isBuff = closing;
    double dealt = 0;
    const auto apply = [&](HitRecord& one) {
        if (one.num <= 0)
            return;
        if (heals)
            return roleCure(one);
        const double lost = roleHurt(one, true);
        dealt = closing ? lost : dealt + lost;
    };
    std::ranges::for_each(hit.msList, apply);
    apply(hit);
    if (!heals)
        checkOwnerTriggers(buff, CF_CHECK_TYPE::CFTP_AFTER_DOT_EFFECT, dealt);
}

// A share of its full life, back or off.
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
        HitRecord hit{.num = amount, .src = buff.owner, .id = idOf(buff.skillvalue), .value = buff.skillvalue, .isBuff = true};
        const double dealt = roleHurt(hit, true);
        checkOwnerTriggers(buff, CF_CHECK_TYPE::CFTP_AFTER_DOT_EFFECT, dealt);
    }
}

// Its owner casts a skill on the bearer.
void roleBase::tickCast(const ActiveBuffRecord& buff)
{
    roleBase* caster = buff.owner.get();
    if (!caster)
        return;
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
    skillPoint = std::clamp(skillPoint + change, 0, 5);
    visuals->updateSKillPoint(skillPoint);
    if (BattleBase* scene = battleScene()) {
        scene->mainUI->RoleHeadSkillPointUpdate();
        scene->updateSkillEnable(*this, 0);
    }
}

TriggerResultRecord roleBase::checkOwnerTriggers(const ActiveBuffRecord& buff, int gate, double amount)
{
    return cfCheck({.src = buff.owner.get(), .target = this, .gate = gate, .value = buff.skillvalue, .damagenum = amount, .srcbuff = buff.id});
}

// --- the end ---

void roleBase::endBuff(const ActiveBuff& buff)
{
    const BuffRow& row = *buff->value;
    const int gate = buff->bqusan ? CF_CHECK_TYPE::CFTP_BUFF_QUSAN : CF_CHECK_TYPE::CFTP_BUFF_TIME_OVER;
    if (roleBase* giver = buff->owner.get())
        cfCheck({.src = giver, .target = giver->getTarget(), .gate = gate, .value = buff->skillvalue, .srcbuff = buff->id});
    // What has built up since the last tick. Of one that was driven out, nothing is left to do so.
    if (const double part = std::min(1.0, buff->dotparam); ticksPeriodically(*buff) && buff->layers > 0 && part > timeTolerance) {
        if (row.skillDamage)
            tickSkill(*buff, part, true);
        tickShare(*buff, part, true);
    }
    if (roleBase* victim = getTarget(); buff->absorbCur > 0 && row.absortbackrate != 0 && victim && !victim->dead()) {
        HitRecord hit{.num = buff->absorbCur * row.absortbackrate, .src = buff->owner, .id = idOf(buff->skillvalue), .value = buff->skillvalue};
        victim->roleHurt(hit, true);
    }
    spread(*buff, row.bufftimeovertype, row.bufftimeovereffect, row.bufftimeovereffectscale);
    removeBuffs({buff});
}

void roleBase::spread(const ActiveBuffRecord& buff, int toWhom, std::string_view effect, double effectScale)
{
    BattleBase* scene = battleScene();
    roleBase* next = !scene ? nullptr : toWhom == 1 ? scene->findRandFriend(*this) : toWhom == 2 ? scene->findRandTarget(*this) : nullptr;
    if (next)
        next->buffinfect(buff, *this, effect, effectScale);
}

void roleBase::buffinfect(const ActiveBuffRecord& buff, roleBase& from, std::string_view effect, double effectScale)
{
    copyBuff(buff);
    visuals->showInfection(from, effect, effectScale);
}

// Takes them off the list, and with them whatever they made of the fighter.
void roleBase::removeBuffs(const std::vector<ActiveBuff>& gone)
{
    bool reshapes = false, tints = false;
    for (const ActiveBuff& buff : gone) {
        if (std::erase(buffList, buff) == 0)
            continue;
        const BuffRow& row = *buff->value;
        visuals->fadeBuff(*buff);
        reshapes = reshapes || row.scale != 1;
        tints = tints || !row.changecolor.empty();
        if (!row.deformres.empty())
            cancelDeform();
    }
    if (gone.empty())
        return;
    if (BattleBase* scene = battleScene())
        scene->buffUpdate(*this);
    if (reshapes)
        updateSize();
    if (tints)
        visuals->updateRoleEffectColor();
    updateFullhp();
}

void roleBase::buffRemoveMornitor()
{
    std::vector<ActiveBuff> gone;
    for (const ActiveBuff& one : buffList)
        if (isOver(*one)) {
            logInfo("battle", "战斗结束移除BUFF id=%d name = %s", one->id, one->value->name);
            gone.push_back(one);
        }
    removeBuffs(gone);
}

void roleBase::clearAllBuff()
{
    std::vector<ActiveBuff> gone;
    std::ranges::copy_if(buffList, std::back_inserter(gone), [](const ActiveBuff& one) { return one->value->deathremove; });
    removeBuffs(gone);
    for (const ActiveBuff& one : gone)
        spread(*one, one->value->deadinfectType, one->value->deadinfectEffect, one->value->deadinfectEffectscale);
}

void roleBase::removeBuffById(std::int64_t buffId, double count, bool dispel)
{
    if (const ActiveBuff buff = checkBuffIdExist(buffId)) {
        buff->layers = count < 0 ? 0 : std::max(0.0, buff->layers - count);
        buff->bqusan = dispel;
    }
    if (BattleBase* scene = battleScene())
        scene->buffUpdate(*this);
}

ActiveBuff roleBase::checkBuffIdExist(std::int64_t buffId, double minLayers) const
{
    const auto found = std::ranges::find_if(buffList, [=](const ActiveBuff& one) { return one->id == buffId && one->layers >= minLayers; });
    return found == buffList.end() ? nullptr : *found;
}

double roleBase::dotquickEffect(const roleBase& giver, int damageType) const
{
    double all = 0;
    for (const ActiveBuff& one : buffList) {
        if (one->owner.get() != &giver || !one->skillvalue || one->skillvalue->damageType != damageType)
            continue;
        if (ticksPool(*one))
            all += one->dotdamage;
        else if (ticksPeriodically(*one) && one->doteffectinterval > 0)
            all += giver.getBasicDamage(*one->skillvalue) * std::max(0.0, one->time) * hasteOf(&giver) / one->doteffectinterval;
    }
    return all;
}

void roleBase::skillUsedRemoveBuff(const SlotRef& slot)
{
    for (const ActiveBuff& one : buffList)
        if (slot->id != 0 && one->value->effectskillid == slot->id) {
            one->layers = std::max(0.0, one->layers - 1);
            slot->chattimerate = getBuffValueByKey(this, *one->value, one->value->chatbyrate);
            if (BattleBase* scene = battleScene())
                scene->buffUpdate(*this);
        }
}

void roleBase::HurtCutMornitor()
{
    for (const ActiveBuff& one : buffList)
        if (one->value->hurtcutlayer != 0)
            one->layers = std::max(0.0, one->layers - one->value->hurtcutlayer);
}

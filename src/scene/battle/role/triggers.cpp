// Talents, passive skills and riders of skills: rules that fire when something happens to a
// fighter or by it. What they do may set off further events, and their rules before the next one.
#include "scene/battle/battlebase.h"

#include "tools/mathtools.h"

#include <algorithm>

namespace {

constexpr int maxDepth = 8; // of rules that set off each other: the tables have some that would never end

bool fits(const std::vector<int>& wanted, const Value& is) { return wanted.empty() || battle::contains(wanted, is.integer()); }

// A rule at work: who it belongs to, what happened, and the battle.
struct ActiveTrigger {
    const TriggerRow& rule;
    const TriggerCallRecord& call;
    roleBase& src;
    BattleBase& scene;
    std::vector<Ref<roleBase>> targets;
    std::optional<double> layers; // of the buff that it gives, by the points spent
    int pointsLeft = 0;

    double of(const battle::ScaledValue& column) const { return getCFValueByKey(&src, rule, column); }

    // --- does it fire ---

    bool isRelevant() const
    {
        if (src.cfBuffList.contains(rule.id) || !isRelevantSkill())
            return false;
        const auto learnt = [this](int talent) { return src.CheckTalentExist(talent); };
        if (!std::ranges::all_of(rule.needteskill, learnt) || std::ranges::any_of(rule.forbidtalent, learnt))
            return false;
        if (rule.needsex != 0 && src.value["sex"].integer() != rule.needsex)
            return false;
        if (!fits(rule.needarmortype, src.value["armorType"]) || !fits(rule.needjob, src.value["job"]) || !fits(rule.needlivingtype, src.value["livingType"]))
            return false;
        if (!rule.needfriendID.empty() && !scene.checkRoleExist(rule.needfriendID, src.getTeam()))
            return false;
        if (!rule.forbidfriendID.empty() && scene.checkRoleExist(rule.forbidfriendID, src.getTeam()))
            return false;
        if (rule.needlearnskill && src.value["heroDeal"].integer() != 0 && !src.isSkillLearnt(rule.learnskill))
            return false;
        return rule.needrolelevel == 0 || src.data["Lev"].integer() >= rule.needrolelevel;
    }

    bool isRelevantSkill() const
    {
        if (rule.needskill.empty())
            return true;
        if (call.call)
            return battle::contains(rule.needskill, call.call->id);
        if (!call.value)
            return false;
        return battle::contains(rule.needskill, call.value->id) || (rule.needskill.front() == -1 && src.coreSkill->id == call.value->id);
    }

    bool conditionsHold()
    {
        return healthFits() && !(rule.singleskill && call.value && call.value->targetnumMax > 1) && levelFits()
            && (rule.srcbufftype == 0 || (call.srcbuff != 0 && getBuffType(call.srcbuff) == rule.srcbufftype))
            && (rule.needbuff == 0 || src.checkBuffIdExist(rule.needbuff, rule.needbufflayers))
            && (rule.forbidbuff == 0 || !src.checkBuffIdExist(rule.forbidbuff)) && (rule.srcbuff == 0 || rule.srcbuff == call.srcbuff) && spentEnough()
            && (!rule.needcritical || (call.damage && call.damage->isbaoji))
            && (!rule.needsp || (src.skillPoint >= rule.needspmin && src.skillPoint <= rule.needspmax)) && (!rule.needblock || src.cfdang) && hasNoExcludedBuff()
            && RateCheck(of(rule.rate), battle::random);
    }

    bool healthFits() const
    {
        const auto within = [this](const roleBase& one) { return one.getHPPercent() >= rule.needhpmin && one.getHPPercent() <= rule.needhpmax; };
        const auto member = [&within](const Ref<roleBase>& one) { return within(*one); };
        switch (rule.hpchecktype) {
        case 0: return true;
        case 1: return within(src);
        case 2: return call.target && within(*call.target);
        case 3: return std::ranges::any_of(scene.getRoleTeamList(src), member);
        case 4: return std::ranges::all_of(scene.getRoleTeamList(src), member);
        default: return false;
        }
    }

    bool levelFits() const
    {
        const std::int64_t skill = rule.learnskill != 0 ? rule.learnskill : call.value ? call.value->id : 0;
        return rule.needskillrolelevel <= 0 || skill == 0 || src.checkSkillLevel(skill) >= rule.needskillrolelevel;
    }

    bool spentEnough()
    {
        if (rule.needexpendsp == 0)
            return true;
        if (src.usedSkillPoint < rule.needexpendsp)
            return false;
        layers = src.usedSkillPoint / rule.needexpendsp;
        pointsLeft = src.usedSkillPoint % rule.needexpendsp;
        return true;
    }

    bool hasNoExcludedBuff() const
    {
        if (rule.excepttype.empty())
            return true;
        if (!call.value)
            return false;
        const roleBase* bearer = rule.targetType == 2 ? call.target : rule.targetType == 1 ? &src : nullptr;
        return !bearer || std::ranges::none_of(bearer->buffList, [this](const ActiveBuff& one) {
            return one->skillvalue && battle::contains(rule.excepttype, one->skillvalue->damageType);
        });
    }

    // --- on whom ---

    bool findTargets()
    {
        const auto one = [this](roleBase* who) {
            if (who)
                targets.emplace_back(who);
        };
        switch (rule.targetType) {
        case 1: one(&src); break;
        case 2: one(call.target); break;
        case 3: targets = scene.getRoleTeamList(src); break;
        case 4: targets = scene.getRoleEnemyList(src); break;
        case 5: one(src.summoner.get()); break;
        case 6: call.call ? one(call.call) : void(targets = scene.findRoleCallUnit(src)); break;
        case 7: one(scene.findRandTarget(src)); break;
        case 8: one(weakest()); break;
        default: break;
        }
        std::erase_if(targets, [this](const Ref<roleBase>& who) {
            return (rule.targetId != 0 && who->id != rule.targetId) || (rule.relive == 1 && !who->relived) || (rule.relive == 2 && who->relived);
        });
        if (rule.needtargetbuff == 0)
            return true;
        const auto bears = [this](const roleBase* who) { return who && who->checkBuffIdExist(rule.needtargetbuff, rule.needtargetbufflayers); };
        if (rule.needtargetbuffiswho)
            return !call.target || bears(call.target);
        std::erase_if(targets, [&](const Ref<roleBase>& who) { return !bears(who->getTeam() == src.getTeam() ? src.getTarget() : who.get()); });
        return true;
    }

    roleBase* weakest() const
    {
        const RoleList& team = scene.getRoleTeamList(src);
        const auto found = std::ranges::min_element(team, {}, [](const Ref<roleBase>& who) { return who->getHPPercent(); });
        return found == team.end() ? nullptr : found->get();
    }

    // --- what it does, in this order ---

    void act(TriggerResultRecord& result)
    {
        logInfo("battle", "触发------------%s", rule.discrip);
        src.visuals->playSound(rule.needSound);
        // First, so that nothing that follows sets it off again.
        if (const double seconds = of(rule.cd); seconds != 0)
            src.cfBuffList[rule.id] = seconds;
        giveBuffs();
        givePoints();
        if (rule.cutcdTime != 0)
            for (const int skill : rule.cutcdSkills)
                cutCooldown(skill);
        mergeInto(result);
        stealHealth();
        reflectDamage();
        changeHealth();
        if (!rule.changeskin.empty())
            for (const auto& who : targets)
                who->setSkin(rule.changeskin);
        if (rule.interruptskill && src.checkIgnoreinterrupt())
            src.interrupt();
        if (!rule.talk.empty())
            src.visuals->speak(rule.talk);
        if (rule.changegcdg != 0)
            changeGroup();
        if (rule.ydtimeadd > 0)
            lengthenChannel();
        copyBuffs();
        if (rule.useskillId != 0)
            castSkill();
        if (rule.needexpendsp != 0)
            src.usedSkillPoint = pointsLeft;
    }

    void giveBuffs()
    {
        if (rule.removebuff != 0 && rule.removebufflayers != 0)
            for (const auto& who : targets)
                who->removeBuffById(rule.removebuff, rule.removebufflayers);
        if (rule.buffId == 0)
            return;
        const double seconds = of(rule.lasttime) + (call.value ? call.extraSP * call.value->extrasptimadd : 0);
        const double heals = rule.hotstrongbuff != 0 && src.checkBuffIdExist(rule.hotstrongbuff) ? rule.hotstrongbyrate : 1;
        const double pool = call.damage ? call.damage->num : 0;
        for (const auto& who : targets)
            who->addBuff(rule.buffId, seconds, pool, &src, call.value, layers, heals, rule.addbuffbylevel);
    }

    void givePoints()
    {
        for (const auto& who : targets) {
            if (who->dead())
                continue;
            if (rule.spadd != 0)
                who->changeSkillPoint(rule.spadd);
            if (rule.rageadd > 0) {
                who->visuals->angerAddFont(rule.rageadd);
                who->setAnger(who->anger + rule.rageadd);
            }
        }
    }

    // 0: of all its skills; -1: of the team's old god.
    void cutCooldown(int skill)
    {
        const auto cut = [this](const SlotRef& slot) { slot->curCD = std::max(0.0, slot->curCD - rule.cutcdTime); };
        if (skill == -1) {
            if (roleBase* hero = scene.getFriendMainRole(src.getTeam())) {
                cut(hero->gushenSkill);
                scene.skillCutTime(*hero, rule.cutcdTime);
            }
            return;
        }
        for (const auto* slots : {&src.skillInfo, &src.qteSkill})
            for (const SlotRef& slot : *slots)
                if (skill == 0 || slot->id == skill)
                    cut(slot);
        for (const SlotRef& slot : {src.coreSkill, src.normalATKInfo})
            if (skill == 0 || slot->id == skill)
                cut(slot);
        scene.skillCutTime(src, rule.cutcdTime);
    }

    void mergeInto(TriggerResultRecord& result) const
    {
        result.lessspcost += rule.lessspcost;
        result.critadd += of(rule.criticalrateadd);
        result.critby *= of(rule.criticalrateby);
        result.pdamagebyrate *= rule.pdamagebyrate;
        result.skillCDrate *= rule.skillCDrate;
        result.hitadd += of(rule.hitrateadd);
        result.hitby *= of(rule.hitrateby);
        result.cureby *= of(rule.curebyrate);
        result.armorIgnoreNum += of(rule.ignorearmornum);
        result.armorIgnoreRate = 1 - (1 - result.armorIgnoreRate) * (1 - of(rule.ignorearmorrate));
        result.damageby *= of(rule.damagetimesrate);
        result.chatTimeby *= of(rule.chatbyrate);
    }

    bool isOfType(const std::vector<int>& types) const { return call.value && battle::contains(types, call.value->damageType); }

    void stealHealth() const
    {
        if (!isOfType(rule.dtohptype) || targets.empty())
            return;
        const double amount = call.damagenum * of(rule.dtohprate) / (rule.equalDIvide ? static_cast<double>(targets.size()) : 1);
        for (const auto& who : targets)
            heal(*who, amount, &src);
    }

    void heal(roleBase& who, double amount, roleBase* healer) const
    {
        HitRecord record{.num = amount, .src = healer, .id = call.value ? call.value->id : 0, .value = call.value};
        who.roleCureIndirect(record);
    }

    void hurt(roleBase& who, double amount) const
    {
        HitRecord hit{.num = amount, .src = &src, .id = call.value ? call.value->id : 0};
        who.roleHurt(hit);
    }

    void reflectDamage() const
    {
        const double rate = of(rule.damagereboundrate);
        if (rate != 0 && call.target && isOfType(rule.damagereboundtype))
            hurt(*call.target, std::min(call.damagenum * rate, src.getHP()));
    }

    void changeHealth() const
    {
        const double amount = src.fullhp * of(rule.hpaddrate);
        if (amount != 0)
            for (const auto& who : targets)
                amount > 0 ? heal(*who, amount, who.get()) : hurt(*who, -amount);
    }

    // Frees a skill from a group that keeps it waiting.
    void changeGroup() const
    {
        constexpr double soon = 1.5;
        const auto slot = std::ranges::find_if(src.skillInfo, [this](const SlotRef& one) { return one->id == rule.changegcdgskill; });
        if (slot == src.skillInfo.end() || src.GCD[(*slot)->value->gcdg] <= soon || (*slot)->curCD >= soon)
            return;
        (*slot)->value->gcdg = rule.changegcdg;
        src.GCD[rule.changegcdg] = soon;
        scene.mainUI->skillCoodDown(src, *slot);
    }

    void lengthenChannel() const
    {
        if (src.yd_lastTime <= 0 || src.yd_ycTime > rule.ydtimeaddmax)
            return;
        src.yd_ycTime += rule.ydtimeadd;
        src.yd_lastTime += rule.ydtimeadd - std::max(0.0, src.yd_ycTime - rule.ydtimeaddmax);
        src.visuals->yindaoRefresh();
        if (scene.mainRole.get() == &src)
            scene.mainUI->yindaoShuaxin();
    }

    void copyBuffs() const
    {
        if (!call.target || !call.beginTarget)
            return;
        for (const int id : rule.buffinfectfromsrc)
            if (const ActiveBuff buff = call.beginTarget->checkBuffIdExist(id, 1))
                call.target->copyBuff(*buff);
    }

    void castSkill() const
    {
        SkillRef skill = src.findSkillValueByID(rule.useskillId);
        if (!skill)
            skill = battle::skillRow(rule.useskillId);
        if (skill)
            src.shifangLogic({}, skill);
        else
            logInfo("battle", "skill id %d invalid in chufa", rule.useskillId);
    }
};

} // namespace

double getCFValueByKey(const roleBase* role, const TriggerRow& rule, const battle::ScaledValue& column)
{
    return column.step == 0 || !role ? column.base : column.at(role->checkSkillLevel(rule.learnskill));
}

TriggerResultRecord cfCheck(const TriggerCallRecord& event)
{
    TriggerResultRecord result;
    BattleBase* scene = event.src ? battleScene() : nullptr;
    static int depth = 0;
    if (!scene || depth >= maxDepth)
        return result;
    struct Level {
        Level() { ++depth; }
        ~Level() { --depth; }
    } level;

    TriggerCallRecord call = event;
    if (call.damagenum == 0 && call.damage)
        call.damagenum = call.damage->num;
    const Ref<roleBase> src(call.src);
    for (const TriggerRef& rule : src->cfList) {
        if (rule->checkgate != call.gate)
            continue;
        ActiveTrigger firing{.rule = *rule, .call = call, .src = *src, .scene = *scene};
        if (firing.isRelevant() && firing.conditionsHold() && firing.findTargets())
            firing.act(result);
    }
    src->cfdang = false;
    return result;
}

// Triggers are rules of talents, passive skills and skills. They fire when something happens to a fighter, or when the
// fighter does something. The actions of a trigger can cause further events. The triggers for these further events fire
// first, and then the remaining triggers for the original event.
#include "scene/battle/battlebase.h"

#include "tools/mathtools.h"

#include <algorithm>

namespace {

// Maximum depth of triggers that fire each other. Without this limit, some triggers in the tables would never stop.
constexpr int maxDepth = 8;

// An empty list sets no condition, so it fits every value.
bool fits(const std::vector<int>& wanted, const Value& actual)
{
    return wanted.empty() || battle::contains(wanted, actual.integer());
}

// A trigger that is checked for an event (`call`). `src` is the fighter to whom the trigger belongs.
struct ActiveTrigger {
    // The references point to objects that cfCheck() holds, so an ActiveTrigger must not outlive
    // the loop there.
    const TriggerRow& rule;
    const TriggerCallRecord& call;
    roleBase& src;
    BattleBase& scene;
    // Holds references of its own, so that a fighter removed by one action is still a valid object
    // for the next one.
    std::vector<Ref<roleBase>> targets;
    std::optional<double> layers; // how often the trigger's buff is stacked; depends on the skill points spent
    // The skill points that remain after `layers` was computed. Set by spentEnough() and written
    // back at the end of act().
    int pointsLeft = 0;

    double levelValue(const battle::ScaledValue& column) const { return getCFValueByKey(&src, rule, column); }

    // --- conditions ---

    bool isRelevant() const
    {
        // `cfBuffList` holds the cooldowns of triggers by id. While an entry exists, the trigger
        // cannot fire.
        if (src.cfBuffList.contains(rule.id) || !isRelevantSkill())
            return false;
        const auto learnt = [this](int talent) { return src.CheckTalentExist(talent); };
        // The fighter needs every talent of the first list and must have none of the second. With
        // empty lists, both checks pass.
        if (!std::ranges::all_of(rule.needteskill, learnt) || std::ranges::any_of(rule.forbidtalent, learnt))
            return false;
        if (rule.needsex != 0 && src.value["sex"].integer() != rule.needsex)
            return false;
        if (!fits(rule.needarmortype, src.value["armorType"]) || !fits(rule.needjob, src.value["job"])
            || !fits(rule.needlivingtype, src.value["livingType"]))
            return false;
        if (!rule.needfriendID.empty() && !scene.checkRoleExist(rule.needfriendID, src.getTeam()))
            return false;
        if (!rule.forbidfriendID.empty() && scene.checkRoleExist(rule.forbidfriendID, src.getTeam()))
            return false;
        // The check for a learnt skill applies only to fighters whose "heroDeal" is not 0.
        if (rule.needlearnskill && src.value["heroDeal"].integer() != 0 && !src.isSkillLearnt(rule.learnskill))
            return false;
        return rule.needrolelevel == 0 || src.data["Lev"].integer() >= rule.needrolelevel;
    }

    // An event about a summoned creature is compared by the creature's id, otherwise by the
    // skill's id. A list that starts with -1 also accepts the fighter's core skill. An event with
    // neither fails if the list is not empty.
    bool isRelevantSkill() const
    {
        if (rule.needskill.empty())
            return true;
        if (call.call)
            return battle::contains(rule.needskill, call.call->id);
        if (!call.value)
            return false;
        return battle::contains(rule.needskill, call.value->id)
            || (rule.needskill.front() == -1 && src.coreSkill->id == call.value->id);
    }

    // In these checks, 0 in a column means that there is no condition. The random draw comes last,
    // so it is made only if everything else holds. The function is not const, because
    // spentEnough() stores its results.
    bool conditionsHold()
    {
        return healthFits() && !(rule.singleskill && call.value && call.value->targetnumMax > 1) && levelFits()
            && (rule.srcbufftype == 0 || (call.srcbuff != 0 && getBuffType(call.srcbuff) == rule.srcbufftype))
            && (rule.needbuff == 0 || src.checkBuffIdExist(rule.needbuff, rule.needbufflayers))
            && (rule.forbidbuff == 0 || !src.checkBuffIdExist(rule.forbidbuff))
            && (rule.srcbuff == 0 || rule.srcbuff == call.srcbuff) && spentEnough()
            && (!rule.needcritical || (call.damage && call.damage->isbaoji))
            && (!rule.needsp || (src.skillPoint >= rule.needspmin && src.skillPoint <= rule.needspmax))
            && (!rule.needblock || src.cfdang) && hasNoExcludedBuff()
            && RateCheck(levelValue(rule.rate), battle::random);
    }

    // Compares health with an inclusive range: of the fighter itself (1), of the event's target
    // (2), of at least one team member (3) or of the whole team (4). An unknown type never holds.
    bool healthFits() const
    {
        const auto within = [this](const roleBase& role) {
            return role.getHPPercent() >= rule.needhpmin && role.getHPPercent() <= rule.needhpmax;
        };
        const auto member = [&within](const Ref<roleBase>& role) { return within(*role); };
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
        // The skill named by the rule takes precedence over the skill of the event. Without
        // either, there is no level to compare, and the condition holds.
        const std::int64_t skill = rule.learnskill != 0 ? rule.learnskill : call.value ? call.value->id : 0;
        return rule.needskillrolelevel <= 0 || skill == 0 || src.checkSkillLevel(skill) >= rule.needskillrolelevel;
    }

    bool spentEnough()
    {
        if (rule.needexpendsp == 0)
            return true;
        if (src.usedSkillPoint < rule.needexpendsp)
            return false;
        // Whole layers are bought and the rest is kept: 7 points spent at 3 per layer give 2
        // layers and leave 1 point.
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
        // Only the target types 1 and 2 name a single bearer whose buffs can be checked here. For
        // the others, the condition holds as long as the event has a skill.
        const roleBase* bearer = rule.targetType == 2 ? call.target : rule.targetType == 1 ? &src : nullptr;
        return !bearer || std::ranges::none_of(bearer->buffList, [this](const ActiveBuff& buff) {
            return buff->skillvalue && battle::contains(rule.excepttype, buff->skillvalue->damageType);
        });
    }

    // --- targets ---

    bool findTargets()
    {
        const auto add = [this](roleBase* role) {
            if (role)
                targets.emplace_back(role);
        };
        switch (rule.targetType) {
        case 1: add(&src); break;
        case 2: add(call.target); break;
        case 3: targets = scene.getRoleTeamList(src); break;
        case 4: targets = scene.getRoleEnemyList(src); break;
        case 5: add(src.summoner.get()); break;
        // Uses the summoned creature of the event if there is one, otherwise the creatures that
        // the scene finds for the fighter.
        case 6: call.call ? add(call.call) : void(targets = scene.findRoleCallUnit(src)); break;
        case 7: add(scene.findRandTarget(src)); break;
        case 8: add(weakest()); break;
        default: break;
        }
        // `relive` selects by earlier revivals: 1 keeps only fighters who have been revived, 2
        // only those who have not, and other values keep both.
        std::erase_if(targets, [this](const Ref<roleBase>& role) {
            return (rule.targetId != 0 && role->id != rule.targetId) || (rule.relive == 1 && !role->relived)
                || (rule.relive == 2 && role->relived);
        });
        if (rule.needtargetbuff == 0)
            return true;
        const auto bears = [this](const roleBase* role) {
            return role && role->checkBuffIdExist(rule.needtargetbuff, rule.needtargetbufflayers);
        };
        // Here the buff of the event's target decides about the whole trigger, and the list of
        // targets stays as it is. An event without a target passes.
        if (rule.needtargetbuffiswho)
            return !call.target || bears(call.target);
        // For a target on the fighter's own side, the buff is looked for on the enemy or ally whom
        // `src` is targeting. For the other side, it is looked for on the target itself.
        std::erase_if(targets, [&](const Ref<roleBase>& role) {
            return !bears(role->getTeam() == src.getTeam() ? src.getTarget() : role.get());
        });
        return true;
    }

    roleBase* weakest() const
    {
        const RoleList& team = scene.getRoleTeamList(src);
        // If several members share the lowest percentage, the first in the list is returned. An
        // empty team gives null.
        const auto found = std::ranges::min_element(team, {},
            [](const Ref<roleBase>& role) { return role->getHPPercent(); });
        return found == team.end() ? nullptr : found->get();
    }

    // --- actions, in this order ---

    void act(TriggerResultRecord& result)
    {
        logInfo("battle", "触发------------%s", rule.discrip);
        src.visuals->playSound(rule.needSound);
        // Starts the cooldown first, so that the actions below cannot fire this trigger again.
        if (const double seconds = levelValue(rule.cd); seconds != 0)
            src.cfBuffList[rule.id] = seconds;
        giveBuffs();
        givePoints();
        if (rule.cutcdTime != 0)
            for (const int skill : rule.cutcdSkills)
                cutCooldown(skill);
        // Values in `result` only take effect through the caller of cfCheck(), while the other
        // actions here change the fighters at once.
        mergeInto(result);
        stealHealth();
        reflectDamage();
        changeHealth();
        if (!rule.changeskin.empty())
            for (const auto& role : targets)
                role->setSkin(rule.changeskin);
        // Here checkIgnoreinterrupt() has to return true for the interruption to happen.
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
        // Written after the actions, from the remainder that spentEnough() computed before them.
        // With 7 points spent at 3 per layer, 1 point is carried over to the next firing.
        if (rule.needexpendsp != 0)
            src.usedSkillPoint = pointsLeft;
    }

    void giveBuffs()
    {
        // Removal comes before adding, so a rule that names the same buff twice replaces it
        // instead of deleting the new one.
        if (rule.removebuff != 0 && rule.removebufflayers != 0)
            for (const auto& role : targets)
                role->removeBuffById(rule.removebuff, rule.removebufflayers);
        if (rule.buffId == 0)
            return;
        // Extra skill points in the event lengthen the buff: 5 seconds, 2 extra points and 1.5
        // seconds per point give 8 seconds.
        const double seconds = levelValue(rule.lasttime) + (call.value ? call.extraSP * call.value->extrasptimadd : 0);
        const bool healsMore = rule.hotstrongbuff != 0 && src.checkBuffIdExist(rule.hotstrongbuff);
        const double heals = healsMore ? rule.hotstrongbyrate : 1;
        const double pool = call.damage ? call.damage->num : 0;
        for (const auto& role : targets)
            role->addBuff(rule.buffId, seconds, pool, &src, call.value, layers, heals, rule.addbuffbylevel);
    }

    void givePoints()
    {
        for (const auto& role : targets) {
            if (role->dead())
                continue;
            // `spadd` may be negative and then takes points away, whereas anger is changed only by
            // positive values.
            if (rule.spadd != 0)
                role->changeSkillPoint(rule.spadd);
            if (rule.rageadd > 0) {
                role->visuals->angerAddFont(rule.rageadd);
                role->setAnger(role->anger + rule.rageadd);
            }
        }
    }

    // Shortens the cooldown of a skill. `skill` is the skill's id, 0 for all skills of the fighter, or -1 for the skill
    // of the old god that supports the team.
    void cutCooldown(int skill)
    {
        // The cooldown stops at 0: with 3 seconds left, a cut of 5 leaves 0 and not -2.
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
        // The scene is told about the cut as well, apart from the slots changed above. It is
        // called even if no slot has the id.
        scene.skillCutTime(src, rule.cutcdTime);
    }

    // Several triggers can fire for one event, so values are added or multiplied onto what earlier
    // ones left and must not be assigned.
    void mergeInto(TriggerResultRecord& result) const
    {
        result.lessspcost += rule.lessspcost;
        result.critadd += levelValue(rule.criticalrateadd);
        result.critby *= levelValue(rule.criticalrateby);
        result.pdamagebyrate *= rule.pdamagebyrate;
        result.skillCDrate *= rule.skillCDrate;
        result.hitadd += levelValue(rule.hitrateadd);
        result.hitby *= levelValue(rule.hitrateby);
        result.cureby *= levelValue(rule.curebyrate);
        result.armorIgnoreNum += levelValue(rule.ignorearmornum);
        // Each rate applies to the armor that the earlier ones left over. Rates of 0.5 and 0.2
        // give 1 - 0.5 * 0.8 = 0.6 and not 0.7, so rates up to 1 cannot exceed 1 together.
        result.armorIgnoreRate = 1 - (1 - result.armorIgnoreRate) * (1 - levelValue(rule.ignorearmorrate));
        result.damageby *= levelValue(rule.damagetimesrate);
        result.chatTimeby *= levelValue(rule.chatbyrate);
    }

    bool isOfType(const std::vector<int>& types) const
    {
        return call.value && battle::contains(types, call.value->damageType);
    }

    void stealHealth() const
    {
        // Also protects the division below, which would otherwise divide by zero for an empty
        // list.
        if (!isOfType(rule.dtohptype) || targets.empty())
            return;
        // With 600 damage, a rate of 0.5 and three targets, each gets 300, or 100 if `equalDIvide`
        // is set.
        const double amount = call.damagenum * levelValue(rule.dtohprate)
            / (rule.equalDIvide ? static_cast<double>(targets.size()) : 1);
        for (const auto& role : targets)
            heal(*role, amount, &src);
    }

    void heal(roleBase& role, double amount, roleBase* healer) const
    {
        HitRecord record{.num = amount, .src = healer, .id = call.value ? call.value->id : 0, .value = call.value};
        role.roleCureIndirect(record);
    }

    void hurt(roleBase& role, double amount) const
    {
        HitRecord hit{.num = amount, .src = &src, .id = call.value ? call.value->id : 0};
        role.roleHurt(hit);
    }

    void reflectDamage() const
    {
        const double rate = levelValue(rule.damagereboundrate);
        // The reflected damage is capped by the current health of `src`: 1000 damage at a rate of
        // 0.3 would return 300, but with 200 health left it returns 200.
        if (rate != 0 && call.target && isOfType(rule.damagereboundtype))
            hurt(*call.target, std::min(call.damagenum * rate, src.getHP()));
    }

    void changeHealth() const
    {
        // The amount is based on the maximum health of `src`, even if the targets are other
        // fighters. A positive amount heals, and each target then counts as its own healer. A
        // negative one hurts in the name of `src`.
        const double amount = src.fullhp * levelValue(rule.hpaddrate);
        if (amount != 0)
            for (const auto& role : targets)
                amount > 0 ? heal(*role, amount, role.get()) : hurt(*role, -amount);
    }

    // Skills of the same cooldown group wait for each other. If the skill `rule.changegcdgskill` must wait too long for
    // its group, this function moves it to another group, in which it is ready soon.
    void changeGroup() const
    {
        constexpr double shortCooldown = 1.5;
        const auto slot = std::ranges::find_if(src.skillInfo,
            [this](const SlotRef& one) { return one->id == rule.changegcdgskill; });
        // Moving makes sense only if the group is what delays the skill. A skill whose own
        // cooldown is 1.5 seconds or more would not be ready sooner in another group.
        if (slot == src.skillInfo.end() || src.GCD[(*slot)->value->gcdg] <= shortCooldown
            || (*slot)->curCD >= shortCooldown)
            return;
        (*slot)->value->gcdg = rule.changegcdg;
        // This is the wait of the whole new group, so it also applies to the other skills in it.
        // resetGCDG() later moves the skill back.
        src.GCD[rule.changegcdg] = shortCooldown;
        scene.mainUI->skillCoodDown(src, *slot);
    }

    void lengthenChannel() const
    {
        if (src.yd_lastTime <= 0 || src.yd_ycTime > rule.ydtimeaddmax)
            return;
        src.yd_ycTime += rule.ydtimeadd;
        // `yd_ycTime` sums up the extensions, and the part above the maximum is not granted. With
        // a maximum of 3, 2.5 seconds so far and 1 more, the sum is 3.5 and the channel grows by
        // only 0.5. Later calls return early.
        src.yd_lastTime += rule.ydtimeadd - std::max(0.0, src.yd_ycTime - rule.ydtimeaddmax);
        src.visuals->yindaoRefresh();
        if (scene.mainRole.get() == &src)
            scene.mainUI->yindaoShuaxin();
    }

    void copyBuffs() const
    {
        if (!call.target || !call.beginTarget)
            return;
        // Copies the listed buffs from the fighter who was targeted first to the current target.
        // Buffs that the first one does not bear are skipped.
        for (const int id : rule.buffinfectfromsrc)
            if (const ActiveBuff buff = call.beginTarget->checkBuffIdExist(id, 1))
                call.target->copyBuff(*buff);
    }

    void castSkill() const
    {
        // Prefers the fighter's own version of the skill and falls back to the general row for
        // skills that the fighter does not have.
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
    // A column without a step has the same value at every level, so the skill level is looked up
    // only if it matters.
    return column.step == 0 || !role ? column.base : column.at(role->checkSkillLevel(rule.learnskill));
}

// Fires all triggers of `event.src` that belong to the event's gate and returns their combined
// effect. Actions may call this function again through further events, and these calls finish
// before the loop goes on.
TriggerResultRecord cfCheck(const TriggerCallRecord& event)
{
    TriggerResultRecord result;
    BattleBase* scene = event.src ? battleScene() : nullptr;
    // Shared by all fighters, because a chain of triggers can pass from one fighter to another. At
    // the limit, the event returns an unchanged result.
    static int depth = 0;
    if (!scene || depth >= maxDepth)
        return result;
    // The destructor lowers the depth on every way out of the function, so the count cannot get
    // stuck.
    struct Level {
        Level() { ++depth; }
        ~Level() { --depth; }
    } level;

    TriggerCallRecord call = event;
    // Events may give the damage only as a record. The plain number is filled in here, because
    // stealHealth() and reflectDamage() read it.
    if (call.damagenum == 0 && call.damage)
        call.damagenum = call.damage->num;
    // An action can remove the fighter from the scene. This reference keeps it and its `cfList`
    // valid until the loop is over.
    const Ref<roleBase> src(call.src);
    for (const TriggerRef& rule : src->cfList) {
        if (rule->checkgate != call.gate)
            continue;
        ActiveTrigger firing{.rule = *rule, .call = call, .src = *src, .scene = *scene};
        // The order matters: findTargets() runs only for triggers that will otherwise fire, and
        // the random draw is not spent on irrelevant ones.
        if (firing.isRelevant() && firing.conditionsHold() && firing.findTargets())
            firing.act(result);
    }
    // `needblock` reads this flag during the loop, so it is cleared only afterwards. A block thus
    // does not count for later events.
    src->cfdang = false;
    return result;
}

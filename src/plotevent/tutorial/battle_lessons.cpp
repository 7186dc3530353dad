#include "plotevent/tutorial/battle_lessons.h"

#include "common/glocal.h"
#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "scene/battle/battlebase.h"

#include "engine/director.h"

#include <algorithm>
#include <array>

namespace {

constexpr Colour term{255, 240, 0}, danger{255, 0, 0}, gain{12, 255, 0}, mighty{235, 97, 0};
constexpr Colour cooldownColour{255, 192, 0}, rage{204, 102, 0};
constexpr double lockedCooldown = 99999; // seconds of cooldown; longer than any battle

// --- fighters and their skills ---

using ByClass = std::array<const char*, 4>; // mage, priest, warrior, assassin

std::size_t classOf(const BattleBase& battle)
{
    constexpr int first[] = {PROFESSION::MAGIAN, PROFESSION::PRIEST, PROFESSION::WARRIOR};
    return static_cast<std::size_t>(std::ranges::find(first, battle.mainRole->id) - first);
}

std::string nameOf(std::int64_t skill) { return cfg("skill", skill)["name"].text(); }
std::int64_t skillOf(const BattleBase& battle, int number) { return battle.mainRole->value[format("skill%d", number)].id(); }
bool canFight(const roleBase& role) { return !role.dead() && !role.nottarget; }
auto enemyCount(const BattleBase& battle)
{
    return std::ranges::count_if(battle.blueTeamList, [](const auto& role) { return canFight(*role); });
}

// Returns another living fighter of the player's team who has an ultimate skill, if possible one of those in
// `preferred`.
roleBase* findCompanion(const BattleBase& battle, const std::vector<std::int64_t>& preferred = {})
{
    roleBase* found = nullptr;
    for (const auto& role : battle.redTeamList)
        if (role.get() != battle.mainRole.get() && role->coreSkill->id != 0 && canFight(*role)
            && (!found || std::ranges::find(preferred, role->id) != preferred.end()))
            found = role.get();
    return found;
}

// --- These functions return the player's level at which the subject of a lesson was unlocked, or 0 if there is nothing
// to teach. ---

template <int number> int skill(const BattleBase& battle)
{
    const auto& slots = battle.mainRole->skillInfo;
    const auto found = std::ranges::find(slots, skillOf(battle, number), [](const SlotRef& slot) { return slot->id; });
    return found == slots.end() ? 0 : std::max(1, (*found)->value->unlockLevel);
}
template <int number> int system(const BattleBase&)
{
    return static_cast<int>(cfg("systemFunction", number)["clickLevel"].integer());
}
int skillAndSpeed(const BattleBase& battle)
{
    constexpr int doubleSpeed = 1003;
    return skill<3>(battle) == 0 ? 0 : std::max(skill<3>(battle), system<doubleSpeed>(battle));
}
int nothing(const BattleBase&) { return 0; }
int ultimates(const BattleBase& battle) { return findCompanion(battle) ? 3 : 0; }
int bosses(const BattleBase& battle) { return battle.mainUI->boss() ? 4 : 0; }

// --- These functions return whether a wave is suitable for a lesson. ---

bool any(const BattleBase&) { return true; }
bool never(const BattleBase&) { return false; } // other code starts this lesson
bool crowd(const BattleBase& battle) { return enemyCount(battle) >= 3; }
bool boss(const BattleBase& battle) { return battle.mainUI->boss() && canFight(*battle.mainUI->boss()); }

class battleLeaderSkill;
struct Lesson {
    const char* modulePath;
    int (*unlockedAtLevel)(const BattleBase&); // level at which its subject, such as a skill, is unlocked; 0: no lesson
    bool (*isSuitable)(const BattleBase&);
    void (battleLeaderSkill::*plan)(); // adds the lesson's steps to the script
    const char* after = nullptr; // path of a lesson that the player must have seen before this one
    bool hidesPortraits = false; // hides the heroes' portraits until the player has had the lesson about them
};

class battleLeaderSkill : public plotEventBase {
public:
    explicit battleLeaderSkill(const Lesson& lesson) : lesson_(lesson) {}
    void dispose() override
    {
        if (std::exchange(begun_, false))
            gLocal.setRoleParam(1, {"lessons", lesson_.modulePath});
        if (auto* const current = dynamic_cast<BattleBase*>(getBattle())) {
            resumeBattle(*current);
            unlockSkills(*current);
            if (std::exchange(hidesHeroes_, false))
                current->mainUI->SHOW_HERO_HEAD();
        }
        plotEventBase::dispose();
    }

    void firstSkill()
    {
        say("这样打，要打到天亮。\n使用技能，敌人倒得快。", 1.5);
        say({"%s烧得很疼，\n烧完还会再疼一会儿。", "%s能补伤口，\n谁疼就给谁。", "%s是全力一击，\n攒下的技能点会一起打出去。", "%s有毒，\n多划几刀，毒会越积越深。"}, 1);
        say("招式用过要歇一歇，\n冷却时间过了就能再用。");
        practiseSkill(1);
    }
    void secondSkill()
    {
        constexpr const char* learned = "升了级，手也巧了。\n你学会了%s。";
        say({learned, learned, learned, learned}, 2);
        say({"它会冻住一片敌人，\n让他们站着想一想。", "一次补好所有人，\n省得排队。", "盾一举，格挡变高，\n还能替同伴挨几下。", "一闪就到跟前，\n从不落空。"}, 2);
        addResumeStep(UITOUCH_TRGGER, 2);
    }
    void secondSkillAgain()
    {
        steps_.push_back(stepInFight([this] {
            begun_ = true;
            pauseBattle();
            pointAtSkill(2);
            showHint("给他们看看，\n升级升出了什么。");
        }));
        addResumeStep(UITOUCH_MASKUI);
    }
    void thirdSkillThenSpeed()
    {
        constexpr double delaySeconds = 3;
        steps_.push_back({[this] { lockSkill(fight(), 3); }, BATTLE_RUNACTION});
        say({"你刚学会%s，\n还没给人看过吧。", "本事见长，\n你学会了%s。", "你刚学会%s，\n正好有人来试。", "你学会了新招：\n%s。"}, 3);
        say({"站定三秒，天上就掉石头。\n被人打断可就没了。", "平时多攒些技能点，\n要用的时候才不心疼。", "冲过去撞晕一个，\n正在念咒的最怕这个。", "一排刀飞出去，\n站在路上的都有份。"}, 3);
        practiseSkill(3);
        steps_.push_back(stepInFight([this] {
            if (fight().timeScale > 1) // the player already uses the speed button
                return jumpToEnd();
            pauseBattle();
            line("嫌慢？左下角能加速。\n灯长说年轻人都爱按。");
        }, delaySeconds));
        steps_.push_back({[this] {
                              hideDialogueLayer();
                              pointAt("opraType/fast1");
                          },
            UITOUCH_TRGGER, 0.1});
        addResumeStep(UITOUCH_MASKUI);
    }
    void fourthSkill()
    {
        say({"%s能把你裹起来，\n打不穿就不疼。", "%s一念，\n大家都硬气三分。", "%s一出口，\n全队下手都更重。", "%s一散，\n谁也看不准你。"}, 4);
        say("它歇得久，要挑时候用。\n现在就是时候。");
        practiseSkill(4);
    }
    // The enemies speak while everybody stands still, because the battle would otherwise be over before they have said
    // everything.
    void againstMany()
    {
        constexpr double textSeconds = 1.8, pauseSeconds = 0.2;
        hidesHeroes_ = true;
        steps_.push_back(stepInFight([this] {
            begun_ = true;
            fight().FORCE_STAND(true);
            enemySays("几个人，几盏灯？", 0, textSeconds);
            enemySays("一盏一盏吹灭就行。", textSeconds + pauseSeconds, textSeconds);
        }));
        steps_.push_back({[this] {
                              pauseBattle();
                              line("敌人有点多，\n这样赢不轻松。");
                          },
            DIRECT, 2 * (textSeconds + pauseSeconds)});
        practiseUltimate({31003});
    }
    void againstBoss()
    {
        constexpr double secondsUntilDamage = 5;
        hidesHeroes_ = true;
        say("这个BOSS下手不轻。\n要赢他，得靠同伴的核心技能。", secondsUntilDamage);
        practiseUltimate({31001, 31002});
        constexpr double viewSeconds = 2;
        steps_.push_back({[] {}, DIRECT, viewSeconds});
    }
    void bossEnrages()
    {
        say("这个BOSS不会陪你慢慢打。\n拖久了他会发狂，趁早放倒。");
        addResumeStep(UITOUCH_TRGGER);
    }
    void fourthPlace()
    {
        say("第四个位置空出来了。\n下次出战，多带一个人。");
        addResumeStep(UITOUCH_TRGGER);
    }
    void autoBattle()
    {
        say("手酸了吧？\n自动战斗解锁了。", 2);
        constexpr const char* own = "它只替你出自己的招，同伴还得你点。\n按钮在左下角，去试试。";
        say({"它只替你念自己的咒，同伴还得你点。\n按钮在左下角，去试试。", "它只替你念自己的祷言，同伴还得你点。\n按钮在左下角，去试试。", own, own}, 1);
        addResumeStep(UITOUCH_TRGGER);
    }

private:
    static constexpr double defaultDelay = 0.5;

    BattleBase& fight() const { return battle<BattleBase>(); }
    Steps getStepList() override
    {
        const auto* const current = dynamic_cast<BattleBase*>(getBattle());
        if (!current || !current->mainRole)
            return {};
        const bool startedByStage = _plotEventID != 0; // true if a stage starts the lesson, false if a new level does
        if (lesson_.hidesPortraits && startedByStage && canStillBeGiven("battle_HeroSkill_1"))
            steps_.push_back({[this] { fight().mainUI->HIDE_HERO_HEAD(); }, BATTLE_RUNACTION});
        if (lesson_.unlockedAtLevel(*current) == 0)
            return std::move(steps_);
        key = {{"使用技能", term}, {"核心技能", term}, {"格挡", term}, {"冷却时间", cooldownColour}, {"技能点", rage},
            {"怒气", rage}, {"左下角", rage}, {"加速", gain}, {"解锁", gain}, {"自动战斗", danger}, {"BOSS", danger},
            {"发狂", danger}};
        constexpr Colour classColours[] = {{255, 0, 0}, {153, 51, 255}, {204, 102, 0}, {255, 240, 0}};
        for (int number = 1; number <= 4; ++number)
            key.emplace_back(nameOf(skillOf(*current, number)), classColours[classOf(*current)]);
        (this->*lesson_.plan)();
        return std::move(steps_);
    }

    // --- stopping the battle ---

    void pauseBattle()
    {
        if (fight().getState() == GAME_STATE::FORCE_STAND)
            fight().FORCE_STAND(false);
        fight().pauseAll();
        isPaused_ = true;
    }
    void resumeBattle(BattleBase& current)
    {
        if (current.getState() == GAME_STATE::FORCE_STAND)
            current.FORCE_STAND(false);
        if (std::exchange(isPaused_, false))
            current.resumeAll();
    }
    // Returns a step that first waits until there are enemies to fight. If a wave dies before its lesson has begun, the
    // lesson therefore starts with the next wave.
    PlotStepRecord stepInFight(std::function<void()> act, double delay = defaultDelay)
    {
        return {.callFun = [this, act = std::move(act)] { runInFight(act); },
            .type = BATTLE_RUNACTION, .delayTime = delay, .isLock = false, .doNext = false};
    }
    void runInFight(const std::function<void()>& act)
    {
        constexpr double retrySeconds = 0.1;
        if (ended())
            return;
        const auto* const current = dynamic_cast<BattleBase*>(getBattle());
        if (!current || current->isDecided())
            return jumpToEnd();
        if (current->getState() != GAME_STATE::FIGHT || enemyCount(*current) == 0 || !current->mainRole
            || current->mainRole->dead())
            return void(director().after(retrySeconds,
                [this, keepAlive = Ref<plotEventBase>(this), act] { runInFight(act); }));
        act();
        if (!ended())
            next();
    }

    void enemySays(std::string_view text, double delay, double duration)
    {
        const auto& foes = fight().blueTeamList;
        if (const auto foe = std::ranges::find_if(foes, [](const auto& role) { return canFight(*role); }); foe != foes.end())
            (*foe)->visuals->speak(text, delay, duration);
    }

    // --- dialogues ---

    void line(const std::string& text) { createDialogueLayer().setLeftText(text, key); }
    void say(const std::string& text, double delay = defaultDelay)
    {
        if (std::exchange(hasSpoken_, true))
            steps_.push_back({[this, text] { line(text); }, UITOUCH_TRGGER});
        else
            steps_.push_back(stepInFight([this, text] {
                begun_ = true;
                pauseBattle();
                line(text);
            }, delay));
    }
    void say(const ByClass& text, int number) { say(format(text[classOf(fight())], nameOf(skillOf(fight(), number)))); }
    void addResumeStep(int type, int withSkill = 0)
    {
        steps_.push_back({[this, withSkill] {
                              hideDialogueLayer();
                              resumeBattle(fight());
                              if (withSkill != 0)
                                  makeReady(withSkill);
                          },
            type});
    }

    // --- exercises ---

    void makeReady(int number) { fight().NBclearSkillCD(fight().mainRole->id, skillOf(fight(), number), true); }
    void pointAtSkill(int number)
    {
        constexpr int points = 3, assassinPoints = 5;
        const auto id = fight().mainRole->id;
        fight().addSkillPoint(id, id == PROFESSION::THIEF ? assassinPoints : points);
        makeReady(number);
        pointAt(format("skillList/skill_%d/skill", skillOf(fight(), number)));
    }
    void practiseSkill(int number)
    {
        steps_.push_back({[this, number] {
                              hideDialogueLayer();
                              pointAtSkill(number);
                          },
            UITOUCH_TRGGER, 0.1});
        addResumeStep(UITOUCH_MASKUI);
    }
    void practiseUltimate(const std::vector<std::int64_t>& preferred)
    {
        constexpr double arrivalSeconds = 1.25;
        steps_.push_back({[this, preferred] {
                              hero_ = findCompanion(fight(), preferred);
                              if (!hero_)
                                  return jumpToEnd();
                              const std::string name = hero_->value["name"].text();
                              const std::string ultimate = nameOf(hero_->coreSkill->id);
                              key.insert(key.end(), {{name, term}, {ultimate, mighty}});
                              line(format("%s的核心技能是%s，\n%s", name, ultimate, whatItDoes(hero_->id)));
                          },
            UITOUCH_TRGGER});
        steps_.push_back({[this] {
                              hideDialogueLayer();
                              createGuildUI();
                              for (const auto& role : fight().redTeamList)
                                  if (role.get() != fight().mainRole.get())
                                      fight().NBsetRage(role->id);
                              hidesHeroes_ = false;
                              fight().mainUI->SHOW_HERO_HEAD();
                          },
            UITOUCH_TRGGER});
        const auto pointAtHero = [this] { pointAt(format("heroSkillList/hero_%d/headbg", hero_ ? hero_->id : 0)); };
        steps_.push_back({pointAtHero, DIRECT, arrivalSeconds});
        steps_.push_back({[this] {
                              resumeBattle(fight());
                              // Uses the ultimate skill if the tap has not done so already.
                              director().after(0, [hero = hero_] {
                                  if (hero && hero->anger >= 100)
                                      hero->roleAction(hero->coreSkill->id);
                              });
                          },
            UITOUCH_MASKUI});
    }
    static const char* whatItDoes(std::int64_t hero)
    {
        switch (hero) {
        case 31001: return "盾一竖，大家都能躲。";
        case 31002: return "灯一亮，伤就好了一半。";
        case 31003: return "躲在哪儿都淋得着。";
        default: return "怒气满了就能用。";
        }
    }

    const Lesson& lesson_;
    Steps steps_;
    RoleWeak hero_;
    bool begun_ = false, isPaused_ = false, hasSpoken_ = false, hidesHeroes_ = false;
};

const std::vector<Lesson>& lessons()
{
    using Plan = battleLeaderSkill;
    constexpr int fourthPlace = 1006, automatically = 1001;
    static const std::vector<Lesson> all{
        {"battle_LeaderSkill_1and2", skill<1>, any, &Plan::firstSkill},
        {"battle_HeroSkill_1", ultimates, crowd, &Plan::againstMany},
        {"battle_StageStart_1_3_3", ultimates, boss, &Plan::againstBoss, "battle_HeroSkill_1"},
        {"battle_StageStart_1_2", skill<2>, any, &Plan::secondSkill},
        {"battle_StageStart_1_5a", skill<2>, any, &Plan::secondSkillAgain, "battle_StageStart_1_2"},
        {"battle_StageStart_1_6_2", bosses, boss, &Plan::bossEnrages, "battle_StageStart_1_3_3"},
        {"battle_StageStart_1_5", skillAndSpeed, any, &Plan::thirdSkillThenSpeed},
        {"process_HeroActive", system<fourthPlace>, any, &Plan::fourthPlace},
        {"battle_LeaderSkill_5", skill<4>, any, &Plan::fourthSkill},
        {"battle_StageStart_1_3", nothing, never, nullptr, nullptr, true},
        {"battle_AutoFight", system<automatically>, never, &Plan::autoBattle},
    };
    return all;
}

bool given(std::string_view lesson) { return gLocal.getRoleParam({"lessons", lesson}).integer() == 1; }

const RegisteredLessons<battleLeaderSkill> registered(lessons());

} // namespace

bool canStillBeGiven(std::string_view lesson)
{
    return battle::pictures && gFun.taskPanel->areTutorialsEnabled() && !given(lesson);
}

void lockSkill(BattleBase& battle, int number)
{
    battle.NBsetSkillCD(battle.mainRole->id, skillOf(battle, number), lockedCooldown);
}

void unlockSkills(BattleBase& battle)
{
    if (battle.mainRole)
        for (const SlotRef& slot : std::vector(battle.mainRole->skillInfo))
            if (slot->curCD > lockedCooldown / 2)
                battle.NBclearSkillCD(battle.mainRole->id, slot->id, true);
}

std::string dueLesson(const BattleBase& battle)
{
    constexpr int tooLate = 5; // no lesson about something that was unlocked at least this number of levels ago
    // Only one tutorial or dialogue runs at a time.
    if (!battle.mainRole || plotEventFunc.isNewBie() || battle.hasBossTalk(1))
        return "";
    const int level = gPLAYER.getRoleLevel();
    for (const Lesson& lesson : lessons()) {
        const int since = lesson.unlockedAtLevel(battle);
        if (since != 0 && level >= since && level < since + tooLate && canStillBeGiven(lesson.modulePath)
            && (!lesson.after || given(lesson.after)) && lesson.isSuitable(battle))
            return "plotevent/tutorial/" + std::string(lesson.modulePath);
    }
    return "";
}

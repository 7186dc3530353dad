#include "plotevent/tutorial/battle_lessons.h"

#include "common/glocal.h"
#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "plotevent/ploteventcomm.h"
#include "rules/systems.h"
#include "scene/battle/battlebase.h"

#include <algorithm>

namespace {

constexpr Colour term{255, 240, 0}, danger{255, 80, 80}, gain{12, 255, 0};
constexpr int red = SOILDER_TEAM::RED_TEAM;

std::int64_t skillOf(const BattleBase& battle, int number) { return battle.mainRole ? battle.mainRole->value[format("skill%d", number)].id() : 0; }
bool knows(const BattleBase& battle, int number)
{
    const auto id = skillOf(battle, number);
    return id != 0 && std::ranges::any_of(battle.mainRole->skillInfo, [id](const SlotRef& slot) { return slot->id == id; });
}
bool isOpen(int system) { return gPLAYER.getRoleLevel() >= cfg("systemFunction", system)["clickLevel"].integer(); }
roleBase* companion(const BattleBase& battle) // with an ultimate of his own
{
    for (const auto& role : battle.redTeamList)
        if (role.get() != battle.mainRole.get() && role->coreSkill->id != 0 && !role->dead())
            return role.get();
    return nullptr;
}
std::string button(const BattleBase& battle, int number) { return format("skillList/skill_%d/skill", skillOf(battle, number)); }

struct Lesson {
    const char* modulePath;
    bool (*due)(const BattleBase&);
    std::vector<const char*> lines;
    std::string (*control)(const BattleBase&) = nullptr; // that is tried at once
    void (*before)(BattleBase&) = nullptr;               // so that it can be
    void (*after)(BattleBase&) = nullptr;
};

enum { DoubleSpeed = 1003, FourthPlace = 1006 };

const std::vector<Lesson>& lessons()
{
    static const std::vector<Lesson> all{
        {"battle_LeaderSkill_1and2", [](const BattleBase& b) { return knows(b, 2); }, {"别光用剑柄敲。\n使用技能，敌人倒得快。", "招式用过要歇一歇，\n冷却时间过了就能再用。"},
            [](const BattleBase& b) { return button(b, 2); }, [](BattleBase& b) { b.NBclearSkillCD(b.mainRole->id, skillOf(b, 2), true); }},
        {"battle_HeroSkill_1", [](const BattleBase& b) { return gPLAYER.getRoleLevel() >= 6 && companion(b) != nullptr; }, {"敌人有点多。\n该请同伴出手了。", "左边头像亮了，\n就是核心技能攒满了。"},
            [](const BattleBase& b) { return format("heroSkillList/hero_%d", companion(b)->id); },
            [](BattleBase& b) {
                b.NBsetRage(companion(b)->id);
                b.mainUI->SHOW_HERO_HEAD();
            }},
        {"battle_StageStart_1_5", [](const BattleBase& b) { return knows(b, 3) && isOpen(DoubleSpeed); }, {"新学的招式，\n不用会忘。"}, [](const BattleBase& b) { return button(b, 3); },
            [](BattleBase& b) {
                b.addSkillPoint(b.mainRole->id, 3);
                b.NBclearSkillCD(b.mainRole->id, skillOf(b, 3), true);
            }},
        {"battle_StageStart_1_5a", [](const BattleBase&) { return isOpen(DoubleSpeed); }, {"嫌慢？左下角能加速。\n灯长说年轻人都爱按。"}, [](const BattleBase&) { return std::string("opraType/fast1"); }},
        {"process_HeroActive", [](const BattleBase&) { return isOpen(FourthPlace); }, {"第四个位置空出来了。\n下次出战，多带一个人。"}},
        {"battle_LeaderSkill_5", [](const BattleBase& b) { return knows(b, 4); }, {"这一招最狠，\n歇得也最久。", "看准时候再用，\n现在就是时候。"}, [](const BattleBase& b) { return button(b, 4); },
            [](BattleBase& b) {
                b.addSkillPoint(b.mainRole->id, 5);
                b.NBclearSkillCD(b.mainRole->id, skillOf(b, 4), true);
            }},
        {"battle_StageStart_1_6_2", [](const BattleBase& b) { return b.mainUI->boss() != nullptr && gPLAYER.getRoleLevel() >= 5; }, {"这个BOSS脾气不好。\n打久了会发狂，趁早放倒它。"}},
    };
    return all;
}

class battleLeaderSkill : public plotEventBase {
public:
    explicit battleLeaderSkill(const Lesson& lesson) : lesson_(lesson)
    {
        key = {{"使用技能", term}, {"冷却时间", term}, {"核心技能", term}, {"左下角", gain}, {"BOSS", danger}, {"发狂", danger}};
    }

private:
    Steps getStepList() override
    {
        constexpr double intoTheFight = 2;
        Steps steps;
        for (const char* text : lesson_.lines)
            steps.push_back({[this, text] {
                                 battle<BattleBase>().pauseAll();
                                 createDialogueLayer().setLeftText(text, key);
                             },
                steps.empty() ? BATTLE_RUNACTION : UITOUCH_TRGGER, steps.empty() ? intoTheFight : 0});
        if (lesson_.control)
            steps.push_back({[this] {
                                 hideDialogueLayer();
                                 if (lesson_.before)
                                     lesson_.before(battle<BattleBase>());
                                 pointAt(lesson_.control(battle<BattleBase>()));
                             },
                UITOUCH_TRGGER, 0.1});
        steps.push_back({[this] {
                             hideDialogueLayer();
                             battle<BattleBase>().resumeAll();
                         },
            lesson_.control ? UITOUCH_MASKUI : UITOUCH_TRGGER});
        return steps;
    }
    const Lesson& lesson_;
};

// --- what fighters call as they set out ---

class startBuff : public plotEventBase {
public:
    using Speak = void (*)(BattleBase&);
    explicit startBuff(Speak speak) : speak_(speak) {}

private:
    Steps getStepList() override
    {
        return {{[this] {
                     speak_(battle<BattleBase>());
                     plotEventFunc.setlockWinPropInfo(true);
                 },
            BATTLE_RUNACTION}};
    }
    Speak speak_;
};

void cry(BattleBase& battle) { battle.speak(red, battle.mainRole ? battle.mainRole->id : 0, "灯在我们后面，上！", 3.8); }
void healer(BattleBase& battle) { battle.speak(red, 31002, "别怕疼，疼了叫我。", 4); }
void guard(BattleBase& battle) { battle.speak(red, 31001, "站我后面，盾够宽。", 4); }
void anybody(BattleBase& battle)
{
    static base::Random dice;
    constexpr startBuff::Speak all[] = {cry, healer, guard};
    all[dice.whole(0, 2)](battle);
}

// Nothing to teach there any more.
struct nothing : plotEventBase {};

template <class Script, class With> void add(std::string_view name, const With& with)
{
    PlotEventFunc::addScript("plotevent/tutorial/" + std::string(name), [&with] { return Ref<plotEventBase>(make<Script>(with)); });
}

struct KnownLessons {
    KnownLessons()
    {
        static constexpr startBuff::Speak first = cry, second = guard, third = healer, any = anybody;
        for (const Lesson& lesson : lessons())
            add<battleLeaderSkill>(lesson.modulePath, lesson);
        add<startBuff>("battle_StartBuff", any);
        add<startBuff>("battle_StartBuff_1_1", first);
        add<startBuff>("battle_StartBuff_1_2", second);
        add<startBuff>("battle_StartBuff_1_3", third);
        for (const char* name : {"battle_StageStart_1_2", "battle_StageStart_1_3", "battle_StageStart_1_3_2", "battle_StageStart_1_3_3", "battle_StageStart_1_6", "battle_StageStart_1_7",
                 "battle_ClearSkillCD"})
            PlotEventFunc::addScript("plotevent/tutorial/" + std::string(name), [] { return Ref<plotEventBase>(make<nothing>()); });
    }
} const known;

} // namespace

// --- what opens with a level, told by the battle itself ---

class battle_AutoFight : public plotEventBase {
    Steps getStepList() override
    {
        key = {{"自动战斗", danger}, {"左下角", gain}};
        const auto say = [this](const char* text) {
            return [this, text] {
                battle<BattleBase>().FORCE_STAND(true);
                createDialogueLayer().setLeftText(text, key);
            };
        };
        return {{say("手酸了吧？\n自动战斗能用了。"), BATTLE_RUNACTION, 2}, {say("它只替你放自己的招式，\n按钮在左下角。"), UITOUCH_TRGGER},
            {[this] { battle<BattleBase>().FORCE_STAND(false); }, UITOUCH_TRGGER}};
    }
};
const KnownScript<battle_AutoFight> autoFight("plotevent/tutorial/battle_AutoFight");

class battle_DreamLand : public plotEventBase {
    Steps getStepList() override
    {
        if (gLocal.getRoleParam({"BATTLE", "firstDreamLand"}).isNull())
            gLocal.setRoleParam(1, {"BATTLE", "firstDreamLand"});
        return {};
    }
};
const KnownScript<battle_DreamLand> dreamLand("plotevent/tutorial/battle_DreamLand");

std::string dueLesson(const BattleBase& battle)
{
    if (!battle::pictures || gPLAYER.getRoleLevel() < 2)
        return "";
    for (const Lesson& lesson : lessons())
        if (gLocal.getRoleParam({"lessons", lesson.modulePath}).integer() != 1 && lesson.due(battle)) {
            gLocal.setRoleParam(1, {"lessons", lesson.modulePath});
            return "plotevent/tutorial/" + std::string(lesson.modulePath);
        }
    return "";
}

// --- after the first victories: the battle goes on at once, the guide waits for its result ---

class winRelay : public plotEventBase {
public:
    explicit winRelay(int next) : next_(next) {}
    void dispose() override
    {
        plotEventBase::dispose();
        gFun.plotEvent->execPlotScriptByID(next_, [] {});
    }

private:
    Steps getStepList() override { return {{pEComm::blank, BATTLE_RUNACTION}}; }
    int next_;
};

class winGuide : public plotEventBase {
public:
    explicit winGuide(const char* text) : text_(text) { createGuildUI(); }

private:
    Steps getStepList() override
    {
        return {{[this] { pointAt("Button_Settlement"); }, OPERATION_OVER},
            {[this] {
                 createGuildUI().setRectangleArea(0, 0, 1280, 720);
                 tell(text_);
             },
                UITOUCH_MASKUI, 1.5},
            {.callFun = pEComm::blank, .type = UITOUCH_MASKUI, .isLock = false}};
    }
    const char* text_;
};

struct KnownVictories {
    KnownVictories()
    {
        static constexpr int first = 1049, second = 1099;
        static constexpr const char *stars = "一个人都没倒下，\n就是三颗星。", *experience = "打赢了，英雄也长经验。";
        add<winRelay>("battle_win_1_1", first);
        add<winRelay>("battle_win_1_2", second);
        add<winGuide>("battle_win_1_1_next", stars);
        add<winGuide>("battle_win_1_2_next", experience);
    }
} const victories;

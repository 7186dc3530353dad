// What combatants pass to each other: hits, buffs, scheduled launches and what triggers say.
// Whoever may be gone by the time a record is read is held weakly.
#pragma once

#include "data/datadefine.h"
#include "rules/roleattribute.h"
#include "scene/battle/rows.h"

#include <map>
#include <optional>

class roleBase;
class itemBase;

using battle::BuffRef, battle::SkillRef, battle::SkillRow, battle::BuffRow, battle::TriggerRef, battle::TriggerRow;
using RoleWeak = Weak<roleBase>;
using RoleList = std::vector<Ref<roleBase>>;

struct ATK_TYPE {
    enum : int { PHYSICS = 1, MAGIC };
};
struct DAMAGE_TYPE {
    enum : int { WULI = 1 };
};
struct MUTEX_TYPE {
    enum : int { COMMON, KEEP_OLD, KEEP_NEW, USE_LONG_TIME, DOT_TIEM_ADD, DOT_DAMAGE_ADD, LAY_ADD };
};

constexpr double timeTolerance = 0.00001; // timers that are this near to 0 have run out

// One skill slot; an id of 0 is an empty one.
struct RoleSkillRecord {
    std::int64_t id = 0;
    SkillRef value;        // a copy of its own, but for the old god's
    double cd = 0, curCD = 0;
    int cutPoint = 0, extraSP = 0;
    std::optional<double> chattimerate;  // for the next chant alone
    std::vector<std::int64_t> idList;    // a normal attack's variants
    std::vector<SkillRef> valueList;
    explicit operator bool() const { return id != 0; }
};
using SlotRef = std::shared_ptr<RoleSkillRecord>;

// What the rules that fired have to say; neutral when none did.
struct TriggerResultRecord : BlowModifier {
    double damageby = 1, chatTimeby = 1, lessspcost = 0, pdamagebyrate = 1, skillCDrate = 1, hitadd = 0, hitby = 1, cureby = 1;
    int divide = 1; // how many a strike hits at once
};

// One blow or one heal.
struct HitRecord {
    double num = 0;
    RoleWeak src;
    std::int64_t id = 0;
    SkillRef value; // null when a rule made it without a skill
    double time = 0;
    bool isbaoji = false, dang = false, jian = false, isDamage = false, isBuff = false, isbuffct = false, hidehit = false;
    double dangnum = 0, absorb = 0;
    std::vector<HitRecord> msList;
    std::optional<TriggerResultRecord> info;
    bool beatback = false;
    double beattime = 0, beatheight = 0, beatdis = 0, yztime = 0;
    bool shanbi = false, weimingzhong = false, mianyi = false, qusan = false; // text alone
};

// An event, as the rules of whom it concerns see it.
struct TriggerCallRecord {
    roleBase* src = nullptr;
    roleBase* target = nullptr;
    int gate = 0;
    SkillRef value;
    const HitRecord* damage = nullptr;
    double extraSP = 0, damagenum = 0;
    std::int64_t srcbuff = 0;
    roleBase* beginTarget = nullptr;
    roleBase* call = nullptr; // who was summoned: its id stands in the skill's place
};

struct DelayedHitRecord {
    SkillRef value;
    double time = 0;
    RoleWeak target;
    double extraSP = 0;
    bool beatback = false;
    double beattime = 0, beatheight = 0, beatdis = 0, yztime = 0;
    std::optional<Vec2> srcPos;
    bool isyindao = false;
    RoleWeak beginTarget;
    std::optional<std::vector<RoleWeak>> targetList;
};

struct LaunchRecord {
    SkillRef value;
    RoleWeak target;
    double delaytime = 0, extraSP = 0;
    RoleWeak owner;
};

struct SummonRecord {
    double delayTime = 0;
    std::vector<int> CallId;
    Value callData;
    std::vector<double> callDelay;
    SkillRef value;
};

// One buff on one combatant.
struct ActiveBuffRecord {
    BuffRef value;
    std::int64_t id = 0;
    double time = 0, layers = 0;
    RoleWeak owner;
    SkillRef skillvalue;
    double curTime = 0, dotdamage = 0, dottimes = 0, doteffectinterval = 0, dotparam = 1, hotrate = 1;
    double absorbTotal = 0, absorbCur = 0;
    std::vector<Weak<itemBase>> spineList;
    bool bqusan = false;
    struct {
        double time = 0, dotdamage = 0, hotrate = 1;
        std::optional<double> layers;
    } backup; // what it was applied with: for the same on somebody else
};
using ActiveBuff = std::shared_ptr<ActiveBuffRecord>;

struct BattleStatistics {
    RoleWeak role;
    int team = 0;
    double power = 0; // the larger of its two, as it came
    double damage = 0, effectDamage = 0, cure = 0, effectCure = 0;
};

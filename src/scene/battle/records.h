// Records that fighters pass to each other: hits, buffs, delayed launches and the results of triggers. References are
// weak where the fighter may be gone before the record is read.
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

constexpr double timeTolerance = 0.00001; // in seconds; a timer this close to 0 counts as expired

// One skill slot. An id of 0 means that the slot is empty.
struct RoleSkillRecord {
    std::int64_t id = 0;
    // The slot's own copy of the table row, because triggers may change it. Only one slot uses the table's own row: the
    // slot for the skill of the player's old god (a god that supports the team).
    SkillRef value;
    double cd = 0, curCD = 0;
    int cutPoint = 0, extraSP = 0;
    std::optional<double> chattimerate; // factor for the duration of the next chant only
    std::vector<std::int64_t> idList;   // variants of the normal attack
    std::vector<SkillRef> valueList;
    explicit operator bool() const { return id != 0; }
};
using SlotRef = std::shared_ptr<RoleSkillRecord>;

// How the triggers that have fired for one event change a hit or a skill. The default values change nothing.
struct TriggerResultRecord : BlowModifier {
    double damageby = 1, chatTimeby = 1, lessspcost = 0, pdamagebyrate = 1, skillCDrate = 1, hitadd = 0, hitby = 1;
    double cureby = 1;
    int divide = 1; // number of targets that are hit at the same time; the damage of some skills is divided by it
};

// One hit or one heal.
struct HitRecord {
    double num = 0;
    RoleWeak src;
    std::int64_t id = 0;
    SkillRef value; // null if a trigger caused the hit without a skill
    double time = 0;
    bool isbaoji = false, dang = false, jian = false, isDamage = false, isBuff = false, isbuffct = false;
    bool hidehit = false;
    double dangnum = 0, absorb = 0;
    std::vector<HitRecord> msList;
    std::optional<TriggerResultRecord> info;
    bool beatback = false;
    double beattime = 0, beatheight = 0, beatdis = 0, yztime = 0;
    // The result of the hit, for the text above the victim: dodged, missed, immune, or buffs dispelled. These flags do
    // not change the damage.
    bool shanbi = false, weimingzhong = false, mianyi = false, qusan = false;
};

// An event for which triggers are checked. The triggers belong to `src`.
struct TriggerCallRecord {
    roleBase* src = nullptr;
    roleBase* target = nullptr;
    int gate = 0;
    SkillRef value;
    const HitRecord* damage = nullptr;
    double extraSP = 0, damagenum = 0;
    std::int64_t srcbuff = 0;
    roleBase* beginTarget = nullptr;
    // The summoned creature, if the event is about a summon. Triggers for this event compare the creature's id instead
    // of the skill's id.
    roleBase* call = nullptr;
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

// One active buff on one fighter.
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
    } backup; // the arguments with which the buff was applied, used to copy it to another fighter
};
using ActiveBuff = std::shared_ptr<ActiveBuffRecord>;

struct BattleStatistics {
    RoleWeak role;
    int team = 0;
    double power = 0; // the larger of physical and magic attack at the start of the battle
    double damage = 0, effectDamage = 0, cure = 0, effectCure = 0;
};

// Constants that many parts of the game share. The items of enumerations are plain integers, because records and tables
// contain them.
#pragma once

#include "enginenames.h"
#include "rules/colours.h"
#include "rules/itemid.h"

// --- the z order of a scene's children: higher ones are in front ---
constexpr int LOCAL_ZORDER_BASE_UI = 0;
constexpr int LOCAL_ZORDER_SCENE_UI_TOP = 100;
constexpr int LOCAL_ZORDER_KEZUAN_NOT_ENOUGH = 101;
constexpr int LOCAL_ACHIEVEMENT_BOX = 103;
constexpr int LOCAL_ZORER_NEWBIE_LAYER = 200;
constexpr int LOCAL_NOTICE_BOARD = 230;
constexpr int LOCAL_ZORDER_MESSAGE_BLOCK = 250; // a value for setGlobalZ(); the others are for setZ()
constexpr int LOCAL_ZORDER_NET = 1000;
constexpr int LOCAL_ZORDER_GAME_PAUSE = 5000;
constexpr int LOCAL_ZORDER_EXIT_BOX = 30000;
constexpr int LOCAL_ZORDER_GM = 40000;

struct MAP_LAYER_ZORER {
    enum : int { BUBBLING = 100000, ANGER = 200000, FONT = 300000, DROP = 300001, MASK = 400000, DARK_ORDER_CHANGE = 900000 };
};

constexpr Size LOGIC_SIZE{1280, 960};
constexpr int SCENE_TAG = 1;
constexpr int NEWBIE_END_CHENGJIU = 2214001; // the achievement for finishing the first tasks
inline int QUICK_VIP = 0;                    // the page that the mall shows when it is opened next; 0: its usual page

// --- battle ---
constexpr double ROLE_STAND_OUT_SCREEN = -740, MAP_EXTRA_ROAD = 640;
// MS_PARAM: the share of the normal damage that an extra strike does. DANG_PARAM: the share of the damage that a block
// removes.
constexpr double MS_PARAM = 0.4, DANG_PARAM = 0.3;
constexpr double SMALL_TO_NORMAL_SCALE = 0.72;
// When a boss loses health, a second, pale bar behind its health bar shrinks by this many percentage points per second.
constexpr double BOSS_HP_FOLLOW_SPEED = 90;
constexpr double PRI_SAVE_SKILL_TIME = 1;

constexpr double UI_SCALE_TIME = 0.3;
constexpr double UI_MOVE_SPEED = 3500; // points per second

struct PROFESSION {
    enum : int { MAGIAN = 200, PRIEST = 300, WARRIOR = 400, THIEF = 500 };
};
struct CAMP_TYPE {
    enum : int { HORDE = 1, ALIANCE };
};
struct DUNGEON_TYPE {
    enum : int { NORMAL = 1, HERO, DIFFCULT };
};
struct MALL_PAGE_TYPE {
    enum : int { CHARGE = 1, ADVICE, BLACK_MARKET, REXIAO, REWARD, WMCARDS };
};
constexpr int FromTypeTopBar = 999;
struct TopBarFunctionType {
    enum : int {
        ACHIEVEMET = 1, DAILY_TASK, HUAN_JING, ACTIVITY, RESTAURANT_CHEN, PRODUCE, DRAGON_TOWER, FRIEND,
        EVERY_DAY_ACTIVITY, REBIRTH, WORLD_BOSS
    };
};
constexpr double MESSAGE_COOL_TIME = 30;
struct NUMBER_UNLIMITED_TYPE {
    enum : std::int64_t { DEFAULT = 9999999999, PVP_USE = 99999 };
};

// The state of a fighter. SLEEP: does nothing, for example before its wave begins. QISHOU: casts its opening skill.
// ACTIVE, MOVE, ATTACK: looks for an enemy, walks forward until one is in reach, has a target. DEFORM: transformed, and
// can't act. CHONGFENG: charges at an enemy. WAIT_RELIVE: gets up after its revival. GOTO_CHEER_POS and WAIT_CHEER:
// walks to the place where it cheers after a victory, and has arrived there. QISHOU_WAIT and CHEER are not in use.
struct SOILDER_STATE {
    enum : int {
        STATE_SLEEP = 1, STATE_ACTIVE, STATE_QISHOU, STATE_QISHOU_WAIT, STATE_MOVE, STATE_DEFORM, STATE_ATTACK, STATE_STUN,
        STATE_CHONGFENG, STATE_DEAD, STATE_WAIT_RELIVE, STATE_GOTO_CHEER_POS, STATE_WAIT_CHEER, STATE_CHEER
    };
};
struct SOILDER_TEAM {
    enum : int { RED_TEAM = 1, BLUE_TEAM };
};
// The events at which triggers fire: the column `checkgate` of the table `cflist`, which cfg/skills.md explains.
struct CF_CHECK_TYPE {
    enum : int {
        CFTP_HIT = 1, CFTP_BEFORE_GET_DEAMAGE, CFTP_AFTER_GET_DEAMAGE, CFTP_ADD_BUFF, CFTP_DOT_EFFECT, CFTP_XI_XUE,
        CFTP_SKILL_SHIFANG, CFTP_KILL_ENEMY, CFTP_BUFF_TIME_OVER, CFTP_SKILL_USED, CFTP_RANGEATK_LAST, CFTP_BEFORE_HIT,
        CFTP_INIT_SKILL, CFTP_DEAD, CFTP_BUFF_QUSAN, CFTP_DODGE, CFTP_BE_INTERRUPT, CFTP_CALL, CFTP_DANG,
        CFTP_AFTER_DOT_EFFECT
    };
};
// The column `type` of the table `skill`, which cfg/skills.md explains.
struct SKILL_TYPE {
    enum : int {
        STP_INSTANT_HIT = 1, STP_CALL_TRACE_ITEM, STP_CALL_CREATURE, STP_DELAY_EXPLODE_ALL, STP_FLY_CRASH,
        STP_CHONGFENG, STP_THROW, STP_RELIVE
    };
};
struct SPECIES_TYPE {
    enum : int { HUMAN = 1, ANIMAL };
};
// The kind of a battle. SINGLE_DT: stages of the campaign, trials, encounters and floors of the dragon temple.
// JINGJICHANG: the arena. NEWBIE: the first battle of the story. UNION_BOSS: a guild raid. UNION_BATTLE: a duel of a
// guild war.
struct BATTLE_TYPE {
    enum : int { SINGLE_DT = 1, JINGJICHANG, DREAMLAND, NEWBIE, WORLD_BOSS, UNION_BOSS, UNION_BATTLE };
};
// The state of a battle. Most stages go through these states:
//   WAIT                 begins
//   STATE_WAIT_CASTBUFF  the team walks in
//   FORWARD              the team casts its opening skills, and walks to the next wave of enemies
//   FIGHT                the team fights
//   WAIT_GO              the wave is defeated, but it was not the last one; then WAIT and FORWARD again
//   WIN, or LOSE         the result is decided
//   WAIT_CHEER, CHEER    the winners walk to their places; they cheer
//   OVER                 the result is reported to the server
// FORCE_STAND: a tutorial has stopped the fight. TIME_OUT: the time of a duel in a guild war has ended. NONE: waits for
// a script or an animation. Only in dreams: MACHINE_WAIT waits after a wave, WAIT_MASK_DOWN sets up the next one while
// a mask hides the battle, and ENEMYWALK lets the enemies of the machine dream walk in. FACETOFACE, STATE_CASTBUFF,
// MOVE_CAMERA and WAIT_OVER are not in use.
struct GAME_STATE {
    enum : int {
        NONE = 1, WAIT, FORWARD, FACETOFACE, STATE_WAIT_CASTBUFF, STATE_CASTBUFF, FIGHT, FORCE_STAND, MOVE_CAMERA, WAIT_OVER,
        WAIT_GO, WAIT_CHEER, WIN, LOSE, CHEER, OVER, MACHINE_WAIT, WAIT_MASK_DOWN, ENEMYWALK, TIME_OUT
    };
};
struct BATTLE_RESULT {
    enum : int { VICTORY = 1, FAILURE };
};
struct bubbling_type {
    enum : int { FAIRY = 1, LM, BL, BOSS };
};

// --- screens and items ---
struct PathTypeEnum {
    enum : int {
        DUNGEON = 1, HERO_DUNGEON, ARENA, SHOP, ACTIVITY, TASK, TRIALS, OTHER, KAOGU, DRAGON_TOWER, PRODUCE, DAILY_TASK,
        HUAN_JING, GOBLIN_MALL, DIFFCULT_DUNGION, WORLD_BOSS, WONDERFUL_ACTIVITY, PURE_TEXT
    };
};
struct RoleGrowTypeEnum {
    enum : int { UP_STAGE = 1, UP_STAR, UP_GRADE, SKILL, PASSIVE_SKILL, TALENT, GLYPHS, FUMO, CHANGE_CLOTHES };
};
struct OBJID {
    enum : int {
        FENCHEN = ItemId::Dust,
        GOLD = ItemId::Gold,
        KEJIN = ItemId::Diamonds,
        LONGBI = ItemId::DragonCoins,
        SUIPIAN = ItemId::Fragments,
        JINHUASHI = ItemId::EvolveStones,
        XINDE = ItemId::CraftsmanPoints,
        RONGYU = ItemId::Honour,
        EXP_QUAN = 1332001
    };
};

// --- activities ---
// Ids of activities. They are keys in the file for activities, and in the role's record for counters and claimed
// rewards.
struct ACTIVITY_DATA_KEY {
    static constexpr const char *ACTIVITY = "0", *ALL_ATHLETICS = "1", *OPEN_SEVER_CHONG = "2", *BAOXIAN_FANLI = "3",
        *BAOXIAO_BAOZHANG = "4", *QUANMING_FULI = "5", *CHONGZHI_DALI = "6", *MEIR_LEIJI_CHONGZHI = "7",
        *QUANFU_LEIJI_XIAOFEI = "8", *SHOUCHONG_TUANGOU = "9", *VIP_TUANGOU = "10", *CHAOJI_VIP_TUANGOU = "11",
        *VIP_FANTILI = "12", *ZHONGSHENKA_TUANGOU = "13", *ZHANGLI_JUELUN = "14", *SHUIYU_ZHENGFENG = "15",
        *ZUIQIANG_GONGHUI = "16", *LEIJI_DENG1 = "17", *LEIJI_DENG2 = "18", *BREAK_PLAN = "19",
        *XIAOFEI_FANLI = "20", *XIANSHI_LEICHONG = "21", *MREIR_CHONGZHI_ZHEKOU1 = "22",
        *MREIR_CHONGZHI_ZHEKOU2 = "23", *MREIR_CHONGZHI_ZHEKOU3 = "24", *GUOQING_LEIJI_DENGLU = "25";
};
struct ACTIVE_TYPE {
    enum : int {
        MONTH_SIGN = 1, ALL_ATHLETICS, OPEN_SERVER_CHONG, INSURANCE, WELFARE, CHONGZHI_DALI, MEIR_LEIJI_CHONGZHI,
        QUANFU_LEIJI_XIAOFEI, SHOUCHONG_TUANGOU, VIP_TUANGOU, CHAOJI_VIP_TUANGOU, VIP_FANTILI, ZHONGSHENKA_TUANGOU,
        ZHANGLI_JUELUN, SHUIYU_ZHENGFENG, ZUIQIANG_GONGHUI, MEIR_JIHUA, XIANSHI_DAZHE, MEIR_ZHEKOU, LEIJI_DENG1,
        LEIJI_DENG2, BREAK_PLAN, XIAOFEI_FANLI, XIANSHI_LEICHONG, MREIR_CHONGZHI_ZHEKOU1, MREIR_CHONGZHI_ZHEKOU2,
        MREIR_CHONGZHI_ZHEKOU3, JIFEN_SHANGCHENG, GUOQING_LEIJI_DENGLU
    };
};
// If the entry for an ACTIVE_TYPE is 0, activities of this type are never listed. The other values have no meaning.
constexpr int ACTIVE_isOpne[] = {
    0, 1, 3, 2, 4, 5, 6, 7, 0, 0, 0, 0, 0, 0, 0, 0, 0, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29};
struct ACT_CATEGORY {
    enum : int { ACT_FUNC, ACT_ACT, ACT_LOOP };
};
struct LOOPING_ACTIVITY_TYPE {
    enum : int { ACCUMULATE_CONSUME = 1, ACCUMULATE_CHARGE, SINGLE_CHARGE };
};
// Keys of the repeating activities of the types 1 to 3.
constexpr const char* LoopActivityKey[] = {"1111", "2222", "3333"};

int ALLOT_SERIAL(); // returns a new number for an effect or a missile in a battle: 1, 2, 3 ...
Value OBJ_INFO();   // returns a fighter's attributes with default values

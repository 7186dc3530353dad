// gCon contains constants of the game. It also has the names and colours with which players see qualities, classes,
// races, attributes and so on. These are numbered from 1, as in the tables. For an unknown number, the name is empty
// and the colour is white. getAttrValueStringById() returns an attribute's value as players see it.
#pragma once

#include "rules/colours.h"
#include "rules/basenames.h"

#include <span>

struct GameConfigData {
    using Colour = engine::Colour;

    // servers and items
    int ServerStatus_new = 1, ServerStatus_normal = 2, ServerStatus_hot = 3;
    int objectQuality_NUMBER = 5;
    int ojbectType_Medicament = 9, ojbectType_Food = 10, ojbectType_ExpMedicament = 11, ojbectType_Mixture = 19,
        ojbectType_BattleMixture = 20, ojbectType_Gold = 21, ojbectType_Kejin = 22, ojbectType_Exp = 23,
        ojbectType_Gift = 26, ojbectType_DeleteFriend = 27;
    int CALL_STONE_Type = 16;
    int BagGridMax = 300;
    int ArenaFlushCost = 50;

    // campaign and line-ups
    int dungeonStar_NUMBER = 3;
    int missionType_Normal = 1, missionType_Elite = 2, missionType_Boss = 3;
    int EnemyIconType_Normal = 1, EnemyIconType_Boss = 2;
    int EmbattleRole_MAXNUMBER = 5;
    int RoleType_MainRole = 1, RoleType_Hero = 2;

    // roles
    int Role_Level_Max = 60;
    int RoleStarLevel_MAXNUM = 7, UpStar_levelMax = 7;
    int UpStar_PropNum = 3;
    int GlyphsCarvedMaxLevel = 50;
    int SpecializationType_Defense = 1, SpecializationType_Output = 2, SpecializationType_Treatment = 3;
    int RoleCreateValue_EnableLocked = 1, RoleCreateValue_EnableUnLocked = 2, RoleCreateValue_UnEnable = 3;
    int RoleCamp_Tribe = 1, RoleCamp_Alliance = 2;
    int Role_quality_white = 1, Role_quality_green = 2, Role_quality_blue = 3, Role_quality_purple = 4,
        Role_quality_golden = 5;
    int Role_rarity_Nomal = 1, Role_rarity_Silver = 2, Role_rarity_Golden = 3;
    int Equipset_num = 8;
    int Equipset_type_head = 1, Equipset_type_shoulder = 2, Equipset_type_breastplate = 3, Equipset_type_wrist = 4,
        Equipset_type_hand = 5, Equipset_type_waist = 6, Equipset_type_leg = 7, Equipset_type_foot = 8;
    int role_attributeCalculate_init = 1, role_attributeCalculate_grow = 2, role_attributeCalculate_mainRole = 3,
        role_attributeCalculate_battle = 4, role_attributeCalculate_mercenary = 5, role_attributeCalculate_GuShen = 6;

    std::string_view Equipset_typeForName(int type) const; // returns "head", "foot" and so on
    int Equipset_nameForType(std::string_view name) const;

    std::string_view RoleJobName(std::int64_t job) const;
    // Returns the name of a class. The names of warriors, mages and priests (`job` 1 to 3) begin with a race, such as
    // "人类战士" (human warrior). The race is always the same for a class.
    std::string RoleJobNameList(std::int64_t job) const;
    Colour RoleJobColor(std::int64_t job) const;
    Colour ColorTabByJob(std::int64_t job) const;
    std::string_view RoleSpeciesName(std::int64_t race) const;
    Colour Role_qualityColor(std::int64_t quality) const { return qualityColour(quality); }
    std::string_view Role_qualityName(std::int64_t quality) const;
    Colour Equip_qualityColor(std::int64_t quality) const;
    Colour DailyTaskQualityColor(std::int64_t quality) const;
    std::string_view RolePosTypeName(std::int64_t printType) const;
    Colour RolePosTypeColor(std::int64_t printType) const;
    std::string_view RoleRarityName(std::int64_t rarity) const;
    Colour RoleRarityColor(std::int64_t rarity) const;
    Colour AtrriColor(std::int64_t attribute) const;

    // Each quality has as many stages as its number: quality 1 has one stage, quality 5 has five. A grade is the number
    // of a stage among the stages of all qualities, from 1 to 15.
    struct QualityStage {
        int quality, stage;
    };
    int topGrade = 15;
    int qualityStageOfLevel(std::int64_t quality, std::int64_t stage) const; // the grade; 0 if there is no such stage
    QualityStage levelOfQualityStage(std::int64_t grade) const;
    std::string qualityStageToEquipSet(std::int64_t quality, std::int64_t stage) const; // returns a text like "purple3"
    std::string qualityStageOfName(std::int64_t quality, std::int64_t stage) const;     // returns a text like "紫色+2"

    // attributes
    int AttriBaseCount = 5;
    std::string_view AttriIdForKey(std::int64_t id) const;  // returns a key like "attack"
    int AttriKeyForId(std::string_view key) const;          // returns an id like 101
    std::string_view AttriIdForName(std::int64_t id) const; // returns a name like "攻击强度"
    std::span<const int> AttriIdArray() const;              // in ascending order
    std::span<const int> AttriIdArraySort() const;          // in the order in which players see the attributes
    bool AttrPercentTab(std::int64_t id) const;             // true: the attribute is shown as a percentage

    // chat
    struct Channels {
        int public_ = 1, union_ = 2, system = 3, private_ = 4, zonghe = 5;
    } MessageBtnTag;
    int MessageMaxLine = 150, MessgaePrivateNum = 5;
    const char *MesAddPrivatePromPT = "已选择该玩家，不可重复选择", *MesScreenPTStr = "已屏蔽该玩家", *MesScreenNoCallPT = "已屏蔽该玩家，不可@TA",
               *MesSelectIsMax = "选择人数达到上限", *MesNoOPenPT = "功能暂未开放";

    // handbook
    int TujianResolveMaxNum = 99;
    int TujianResolveNumTab(std::int64_t rarity) const { return rarity == 1 ? 10 : rarity == 2 ? 20 : rarity == 3 ? 40 : 0; }
    const char* CallBookGetMethod = "通过每日任务、商城、活动等方式获取召唤书，召唤书的品质越好，开出的英雄和道具的稀有度就会越高！";
    const char* CallBookDesc = "开启召唤书可以获得3张卡牌，每张卡牌背后都可能是一个很大的惊喜，6星稀有精英们正在的等着你的召唤！";

    // tasks
    int TaskClueType_Trunk = 1, TaskClueType_Branch = 2, TaskClueType_Daliy = 3000;
    int TaskType_pveDungeonEnemy = 0, TaskType_enemyCollectionProps = 1, TaskType_collect = 2, TaskType_othenEnemy = 3,
        TaskType_plot = 4, TaskType_professional = 5;
    int TaskConditionsType_null = 0, TaskConditionsType_role = 1, TaskConditionsType_prop = 2;
    int Task_limitHero_nil = 0, Task_limitHero_FangYu = 1, Task_limitHero_ShuChu = 2, Task_limitHero_ZhiLiao = 3;
    int DailyTask_Battle = 1, DailyTask_Escort = 2, DailyTask_Collect = 3;
};

inline constexpr GameConfigData gCon;

std::string getAttrValueStringById(std::int64_t attribute, double value); // returns a text such as "15%" or "1520"

// gBattleModule opens a battle. When the server has allowed the fight, the calling screen builds the set-up record and
// names the battle's mode:
//
//   gBattleModule.begin(battleMode::stage, setUp, gBattleModule.prepareSTDBattle(missionId));
//
// A loading screen then loads the fighters' skeletons and opens the battle.
//
// Fields of the set-up record for stages, dreams and guild raids:
//   missionId        the stage, a row of `mission`; for guild raids, a row of `guildmission`
//   mercenaryList    uids of the player's heroes, without the main role
//   dropList         loot of each enemy, in the order in which they appear: [{dropList, overKill}]. Dreams without a
//                    stage also take the enemies from this list: [{monsterId, dropList}].
//   hash, zdInfo     the fight's token and data from the server, which are sent back with the result
//   Hp               only guild raids: the boss's remaining health
// A stage is an ordinary fight of the campaign, unless it has one of these fields:
//   taskType, taskId     the fight is for this task
//   shiLianId, nanDu     trial and its difficulty
//   huanjingId           dream, a row of `dreamland_level`
//   eventUid             encounter of the dig site, a key of the role's field `KaoGu.QiYu`
//   dragonTemple         true on the next floor of the dragon temple
// An arena fight has `redList`, the uids of the player's heroes, and `blueData`, the opponent's record.
// A fight with a world boss has the fields from battleData() in worldboss/battle_rukou_layer.cpp and from
// beginWorldBoss() in embattle/battlestart.cpp.
// A duel of a guild war has the fields of the server's reply to CLI_UNION_BATTLE_FIGHT_DATA.
#pragma once

#include "enginenames.h"

// Names under which common/screens.h finds the battles.
namespace battleMode {
constexpr const char* stage = "scene/battle/SDTBattle/SDTBattle";
constexpr const char* dreamland = "scene/battle/dreamlandBattle/dreamlandBattle";
constexpr const char* arena = "scene/battle/sPVPBattle/spvpBattle";
constexpr const char* guildRaid = "scene/battle/unionBattle/unionBattle";
constexpr const char* worldBoss = "scene/battle/worldBossBattle/worldBossBattle";
constexpr const char* guildWar = "scene/battle/gonghuizhanBattle/scene";
}

struct BattleModule {
    // These functions return the fighters whose skeletons the loading screen loads, as `rolelist` ids in order of
    // appearance. begin() adds the player's own team.
    Value prepareSTDBattle(const Value& missionId) const;
    Value prepareUnionBattle(const Value& guildMissionId) const;
    Value prepareWordBoss(const Value& record) const;
    Value preparePVPBattle(const Value& heroes, const Value& opponent) const;
    Value prepareDreamLandBattle(const Value& missionId, const Value& monsters) const;

    // Above: the calling screen stays below the battle. Instead: the battle replaces the calling screen.
    enum Place { Above, Instead };
    void begin(std::string_view mode, const Value& setUp, const Value& roles, Place place = Above) const;
};

inline constexpr BattleModule gBattleModule;

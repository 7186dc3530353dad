// gBattleModule opens a battle. When the server has allowed the fight, the calling screen builds the set-up record and
// names the battle's mode:
//
//   gBattleModule.begin(battleMode::stage, setUp, gBattleModule.prepareSTDBattle(missionId));
//
// A loading screen then loads the fighters' skeletons and opens the battle.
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

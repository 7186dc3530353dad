// gBattleModule sends the player into a battle. A screen that has got the server's yes writes the
// set-up record and says which battle it is for:
//
//   gBattleModule.begin(battleMode::stage, setUp, gBattleModule.prepareSTDBattle(missionId));
//
// A loading screen makes everybody ready and gives way to the battle.
#pragma once

#include "house.h"

// Under these names the battles are found in common/screens.h.
namespace battleMode {
constexpr const char *stage = "scene/battle/SDTBattle/SDTBattle", *dreamland = "scene/battle/dreamlandBattle/dreamlandBattle",
                     *arena = "scene/battle/sPVPBattle/spvpBattle", *guildRaid = "scene/battle/unionBattle/unionBattle",
                     *worldBoss = "scene/battle/worldBossBattle/worldBossBattle", *guildWar = "scene/battle/gonghuizhanBattle/scene";
}

struct BattleModule {
    // Whose figures are needed: ids of `rolelist`, in the order in which they come. begin() adds
    // the party's own.
    Value prepareSTDBattle(const Value& missionId) const;
    Value prepareUnionBattle(const Value& guildMissionId) const;
    Value prepareWordBoss(const Value& record) const;
    Value preparePVPBattle(const Value& heroes, const Value& opponent) const;
    Value prepareDreamLandBattle(const Value& missionId, const Value& monsters) const;

    // The screen that calls stays below the battle, or makes room for it.
    enum Place { Above, Instead };
    void begin(std::string_view mode, const Value& setUp, const Value& roles, Place place = Above) const;
};

inline constexpr BattleModule gBattleModule;

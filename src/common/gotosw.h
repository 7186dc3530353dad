// Functions that open the screens of all features, such as the arena. If the player's level is too low, a message says
// so, and the result is false.
#pragma once

#include "enginenames.h"

// Opens the screen where an item can be obtained; `id`: a row of the table `path`.
void gotoSWWithPathId(const Value& id);
// Returns a text that says how to unlock a map. `map` is its row in `chapterMap`.
std::string mapUnlockText(const Value& map);

bool gotoYuanZheng();
bool goArena(int kind); // 1: the arena, 2: its honour shop, 3: its page with rewards, 4: its tier shop
bool gotoMallById(int id);
bool gotoMallByType(int page);
// Opens another mall on this page, even if one is already open, so that Back returns to the screen or the page that was
// open before. `page` is a MALL_PAGE_TYPE.
bool pushMall(int page);
void gotoRecharge(); // opens the page for payments, even if the mall is already open

bool gotoPveDungeonById(const Value& missionId);
bool gotoHeroPveDungeonById(const Value& missionId);
bool gotoDifficultPveDungeonById(const Value& missionId);
bool gotoPveDungeonByMapId(const Value& mapId);
bool gotoHeroPveDungeonByMapId(const Value& mapId);
bool gotoDungeonById(const Value& missionId); // opens the map with this stage, and points at the stage
bool gotoHeroDungeonById(const Value& missionId);

bool gotGoblinMallByMapid(const Value& mapId);
bool gotGoblinMallByid(const Value& id);
bool gotoActivityBy(std::string_view key);
bool gotoRestaurantChen();
bool gotoShouShiZhiZao();
bool gotodragonTower();
bool gotoArchaeology();
bool gotoFriend();
bool gotoEveryDayActivity();
bool gotoWorldBoss();
bool gotoTuJian();
bool gotoDianjinshou();
bool gotoAiRenXunBao();
bool gotoRankList();
bool gotoReputation();
bool gotoRoleGrowByUidAndType(const Value& uid, bool mainRole = false, int panel = 0);
bool gotoChongsheng();

// These functions return to the main city and open a panel there.
void gotoTopBarFunctionByType(int type);
void gotoDailytask();
void gotoTwoDoor();
inline void gotoSWWithType(int) {}

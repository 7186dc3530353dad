// The way to every system of the game: the level that opens it, the screen to push, and what that
// screen is to open first. What is still closed says so in a toast; false is given then.
#pragma once

#include "house.h"

void gotoSWWithPathId(const Value& id); // a row of the table `path`: where something can be got
bool hasWay(const Value& path);         // whether such a row's screen is there
std::string whatOpensMap(const Value& map); // what a row of `chapterMap` that is still closed waits for

bool gotoYuanZheng();
bool goArena(int kind); // 1 the arena, 2 its honour shop, 3 its rewards, 4 the shop of its tiers
bool gotoMallById(int id);
bool gotoMallByType(int page);
void gotoRecharge(); // also from within the mall

bool gotoPveDungeonById(const Value& missionId);
bool gotoHeroPveDungeonById(const Value& missionId);
bool gotoDifficultPveDungeonById(const Value& missionId);
bool gotoPveDungeonByMapId(const Value& mapId);
bool gotoHeroPveDungeonByMapId(const Value& mapId);
bool gotoDungeonById(const Value& missionId); // its map, with a guide to it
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
bool gotoReputation(); // what others think of the player
bool gotoRoleGrowByUidAndType(const Value& uid, bool mainRole = false, int panel = 0);
bool gotoChongsheng();

// Back to the main city, which opens something there.
void gotoTopBarFunctionByType(int type);
void gotoDailytask();
void gotoTwoDoor();
inline void gotoSWWithType(int) {}

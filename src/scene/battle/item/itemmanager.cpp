#include "scene/battle/item/itembase.h"

#include "scene/battle/battlebase.h"

void ItemManager::pop(itemBase& item) {}
void ItemManager::removeLastBattleItems() {}
void ItemManager::targetDeadCheck(roleBase& role) {}
void ItemManager::pauseAllItem(roleBase* except) {}
void ItemManager::resumeAllItem() {}

// Systems are parts of the game, such as the arena, that unlock when the main role reaches a certain level. The levels
// are in the table `systemFunction`. The client shows which systems are unlocked (common/systems.h), and the server
// refuses requests for systems that are still locked (Player::requireSystem).
//
// To add a system:
// - Add its number here, and its row to `systemFunction`. Then run `build/tables write`, so that the level-up popup
//   announces it.
// - Add its entry in src/scene/maincity/. In the menu at the right edge, an entry is a TopBarFunctionType and a line in
//   topbuttonbar.cpp.
// - Add its icon to the list in standin/signs/systems.cpp. Without one, it gets the last icon of the list.
#pragma once

struct OPEN_SYSTEM_LEVEL_TYPE {
    enum : int {
        BAG = 1, DUNGION, MALL, ROLE_UP_LEVEL, ROEL_UPSTAGE, ROEL_SKILL, ONLINE_REWARD, ACHIEVEMET, FIRST_CHARGE,
        LOGIN_GIFT, TU_JIAN, HERO_DUNGION, ROLE_TALENT, ARENA, HUAN_JING, NEW_DAILY_TASK, TRIALS, FRIEND,
        MONTH_WEEK_CARD, MAIL, MESSAGE, PLAYER_INFO, ACTIVITY, ROEL_EVOLVE, ROLE_PASSIVE_SKILL, DAILY_TASK = 27,
        GOBLIN_MALL, NEW_ACTIVITY, GROW_BOOK, R0LE_GLYPHS, UNION, RESTAURANT_CHEN, PRODUCE, FUMO, CHANGE_CLOTHES,
        DRAGON_TOWER, KAOGU, EVERY_DAY_ACTIVITY, REBIRTH, TU_PO, SHANG_CHENG, TRUE_FU_MO, GLYPHS_CARVED,
        GLYPHS_UP_STAGE, KAOGU_SHOP, DIAN_JIN_SHOU, DIFFCULT_DUNGION, WORLD_BOSS, AIREN_XUNBAO, RANK_LIST, OLD_GOD
    };
};

// Systems that open with the main role's level: rows of the table `systemFunction`. The client shows what is open
// (common/systems.h), the server lets nobody else in (Player::needs).
//
// A new one has its number here, its row there (`build/tables write` then tells players of it), its screen in screenOf()
// of common/systems.cpp, and its entry in src/scene/maincity/: behind the opener at the right edge a TopBarFunctionType and
// a line in topbuttonbar.cpp. standin/signs/systems.cpp lists the sign of each entry; one without wears the list's last.
#pragma once

struct OPEN_SYSTEM_LEVEL_TYPE {
    enum : int {
        BAG = 1, DUNGION, MALL, ROLE_UP_LEVEL, ROEL_UPSTAGE, ROEL_SKILL, ONLINE_REWARD, ACHIEVEMET, FIRST_CHARGE, LOGIN_GIFT, TU_JIAN,
        HERO_DUNGION, ROLE_TALENT, ARENA, HUAN_JING, NEW_DAILY_TASK, TRIALS, FRIEND, MONTH_WEEK_CARD, MAIL, MESSAGE, PLAYER_INFO, ACTIVITY,
        ROEL_EVOLVE, ROLE_PASSIVE_SKILL, DAILY_TASK = 27, GOBLIN_MALL, NEW_ACTIVITY, GROW_BOOK, R0LE_GLYPHS, UNION, RESTAURANT_CHEN, PRODUCE,
        FUMO, CHANGE_CLOTHES, DRAGON_TOWER, KAOGU, EVERY_DAY_ACTIVITY, REBIRTH, TU_PO, SHANG_CHENG, TRUE_FU_MO, GLYPHS_CARVED,
        GLYPHS_UP_STAGE, KAOGU_SHOP, DIAN_JIN_SHOU, DIFFCULT_DUNGION, WORLD_BOSS, AIREN_XUNBAO, RANK_LIST, OLD_GOD
    };
};

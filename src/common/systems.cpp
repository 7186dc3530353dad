#include "common/systems.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"

#include <map>

namespace {

bool isLevelReached(int id, std::string_view column)
{
    const Value row = getSystemFunctionValue(id);
    return row.isRecord() && hasScreen(id) && gPLAYER.getRoleLevel() >= row[column].integer();
}

} // namespace

std::string_view screenOf(int id)
{
    using System = OPEN_SYSTEM_LEVEL_TYPE;
    enum Part { DownloadGift = 1010, Worship, GuildWar, GuildRaid, AutoDig = 1008 };
    static const std::map<int, std::string_view> screens{{System::BAG, "bagScene"}, {System::MALL, "mallScene"},
        {System::ACHIEVEMET, "AchievementUI"}, {System::FIRST_CHARGE, "FirstCharge"},
        {System::LOGIN_GIFT, "sevenDayUI"}, {System::TU_JIAN, "tujianScene"}, {System::ARENA, "pvpScene"},
        {System::HUAN_JING, "HuanJingUI"}, {System::TRIALS, "shilianScene"}, {System::FRIEND, "friendsScene"},
        {System::MONTH_WEEK_CARD, "wmcardUI"}, {System::MAIL, "emailUI"}, {System::MESSAGE, "messageUI"},
        {System::ACTIVITY, "Activity_scene"}, {System::DAILY_TASK, "dailyTaskUI"},
        {System::GOBLIN_MALL, "goblin_mall_scene"}, {System::NEW_ACTIVITY, "Activity_scene"},
        {System::GROW_BOOK, "GrowBook_scene"}, {System::UNION, "createUnionScene"},
        {System::RESTAURANT_CHEN, "Restaurant_scene"}, {System::PRODUCE, "jewelScene"},
        {System::DRAGON_TOWER, "dragonTemple"}, {System::KAOGU, "archeaScene"},
        {System::EVERY_DAY_ACTIVITY, "Every_Day_Activity_scene"}, {System::REBIRTH, "Rebrith_UI"},
        {System::SHANG_CHENG, "shopUI"}, {System::KAOGU_SHOP, "digScene"}, {System::DIAN_JIN_SHOU, "dianjinScene"},
        {System::WORLD_BOSS, "worldBossScene"}, {System::AIREN_XUNBAO, "Airenxunbao_scene"},
        {System::RANK_LIST, "rankScene"}, {System::OLD_GOD, "gushen"}, {AutoDig, "archeaScene"},
        {DownloadGift, "downgiftMain"}, {Worship, "rankScene"}, {GuildWar, "unionScene"}, {GuildRaid, "unionScene"}};
    const auto found = screens.find(id);
    return found == screens.end() ? std::string_view() : found->second;
}

bool hasScreen(int id) { return screenOf(id).empty() || screens::has(screenOf(id)); }

std::string_view mallPageName(int page)
{
    constexpr std::string_view names[] = {"chongzhiUI", "tuijianUI", "heishiUI", "rexiaoUI", "fanliUI", "wmcardUI"};
    return page >= 1 && page <= static_cast<int>(std::size(names)) ? names[page - 1] : std::string_view();
}

bool hasMallPage(int page) { return hasScreen(OPEN_SYSTEM_LEVEL_TYPE::MALL) && screens::has(mallPageName(page)); }

Value getSystemFunctionValue(int id)
{
    const Value row = cfg("systemFunction", id);
    if (row.missing())
        logError("the table systemFunction has no system %d", id);
    return row;
}

// A feature without a row in the table systemFunction stays locked.
bool isOpenBySystemType(int id) { return isLevelReached(id, "unLockLevel"); }
bool isCanClickSystemByType(int id) { return isLevelReached(id, "clickLevel"); }
std::string getClickTextByType(int id)
{
    return hasScreen(id) ? getSystemFunctionValue(id)["clickTxt"].toText() : gCon.MesNoOPenPT;
}

Value getOpenSysFunList(std::int64_t level)
{
    const Value open = Value::record();
    for (const auto& [id, row] : cfg("systemFunction").fields())
        if (row["unLockLevel"].integer() <= level && hasScreen(static_cast<int>(id.id())))
            open.set(id, id.id());
    return open;
}

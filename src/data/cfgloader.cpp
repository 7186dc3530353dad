/*
 * Keeps the configuration tables in memory by name and loads a table when it is first asked for. A
 * lookup enters through the function stored in clientTables(), which searches CFG_LIST() and turns
 * to reloadCfgTable() for a table that isn't there. That function tries a file on the search paths
 * before the table that comes with the game, and stores its result in CFG_LIST() for later
 * lookups. loadCfgTable() bypasses both the stored tables and such files.
 */
#include "data/cfgloader.h"

#include "cfg/columnwatch.h"
#include "core/modules.h"
#include "core/resources.h"
#include "rules/temporaryrole.h"

#include "base/json.h"
#include "engine/files.h"

#include <unordered_map>

namespace {

// A static inside the function is created at the first call, so lookups work even while the global
// variables of other files are still being initialized.
std::unordered_map<std::string, Value>& CFG_LIST()
{
    static std::unordered_map<std::string, Value> tables;
    return tables;
}

// The list doesn't limit what can be loaded: a table that isn't named here is loaded at its first
// lookup.
constexpr std::string_view tableList[] = {
    "map", "maplayer", "job", "initpos", "red", "commondata", "chapter", "chapterMap", "mission", "enemyWave",
    "missionrefresh", "specializationlist", "buff", "shake", "roleattribute", "newstargrow", "newstagegrow",
    "suitEquip", "attribultSet", "propsSet", "dayActive", "race", "zhuxiantask", "zhixiantask", "plot", "monthSign",
    "droplist", "baglist", "cooking", "charge", "recommend", "VIP", "blackmarket", "blackmarketrefresh", "hotsale",
    "emote", "firstCharge", "dailytask", "dailytaskrefreshcost", "enemyset", "skilltransform", "friendFreeDelete",
    "achievement", "honormarket", "honormarketrefresh", "talent", "skillReplacement", "talentdescolor", "bgmusic",
    "lifetype", "newDaliyTask", "dreamland_enemy_attribute", "dreamland", "dreamland_level", "goblin_mall",
    "goblin_goods", "goblin_currency", "pvprefresh", "heromissionrefresh", "Additiona", "summonbook", "shuoming",
    "activecommon", "targetstage", "target", "glyphs", "glyphsGroup", "StrengthenConsume", "CarvedExp",
    "StrengthenMaster", "CarvedMaster", "gilde", "gilde_lv", "kezuan_donation", "jinbi_donation", "roll_shaizi",
    "buypower", "Trialrefresh", "food", "craftsman", "BuildConsumption", "RankAttribute", "CloakExchange",
    "huanhua", "EnchantMaterial", "suit", "Roleexclusive", "shangpin", "dragonTemple", "dragonMarket",
    "dragonMarketRefresh", "dragonTempleBuyChance", "dragonTempleFloorRefresh", "dragonTemplePropGroup",
    "uieffectMap", "stagemarket", "archaeology", "archaeologySurprise", "archaeologyTimesBuyCost",
    "archaeologyEvent", "archaeologyBattleEvent", "archaeologyChestEvent", "archaeologyChest3Event",
    "archaeologyMarketEvent", "archaeologyMarketRefresh", "extraattribute", "newstargrowset", "plan1", "plan2",
    "plan3", "plan2", "plan4", "plan5", "plan6", "library", "dailydiscount", "everyday_active_require",
    "everyday_active", "shopSystem", "libao", "uieffect", "orangePackWeeklyHotSale", "loadingdesc", "missiontalk",
    "newsummonbook", "object", "roleLevel", "cflist", "skillLevel", "skill", "rolelist", "tupo", "tupocailiao",
    "zjtupocailiao", "arenarank", "treasure", "Worship", "EverydayPrestige", "CumulativePrestige"};

} // namespace

std::span<const std::string_view> CFG_TABLE_LIST() { return tableList; }

Value loadCfgTable(std::string_view name) { return modules::load("cfg/" + std::string(name)); }

namespace {

// The variable exists for the side effect of its initializer, which installs the lookup.
const bool registered = [] {
    clientTables() = [](std::string_view name) {
        // The test is for the key, not for a usable value, so a table that couldn't be loaded
        // isn't tried again here.
        const auto loaded = CFG_LIST().find(std::string(name));
        return loaded != CFG_LIST().end() ? loaded->second : reloadCfgTable(name);
    };
    return true;
}();

} // namespace

Value reloadCfgTable(std::string_view name)
{
    const std::string key(name);
    const std::string file = "src/cfg/" + key + ".json";
    Value table;
    if (!files::find(file).empty())
        if (const auto text = files::read(file))
            table = readJson(*text, file);
    // A file that holds just a number or a string is passed over, too.
    if (!table.isRecord() && !table.isList()) // there is no such file, or it can't be read
        table = loadCfgTable(name);
#ifdef WATCH_COLUMNS
    // This comes after the choice between the two sources, so that the watched rows are the ones
    // that lookups return.
    tables::watchColumns(tables::Reader::Client, shippedFolder() + "cfg/", name, table);
#endif
    return CFG_LIST()[key] = table; // a missing table is stored, too, so that the error is logged only once
}

void reloadCfgTables()
{
    // Other tables keep their stored contents until reloadCfgTable() is called with their name.
    for (const char* name : {"rolelist", "buff", "cflist", "skill", "mission", "enemyWave", "missiontalk", "initpos"})
        reloadCfgTable(name);
}

/*
 * Looks up rows in the configuration tables and entries in the player's data, and combines them
 * where a screen needs both. Ids are mostly compared as numbers through `id()`.
 */
#include "tools/records.h"

#include "common/userdata.h"
#include "data/cfgloader.h"

Value GET_CALL_ROLE_DATA(const Value& roleId, bool owned)
{
    const Value row = cfg("rolelist", roleId);
    Value hero = owned ? sMercenaryData.getItemByMember("id", roleId.id()) : Value();
    // The placeholder takes quality, star and rarity from the hero's row, so a card can show a
    // hero whom the player doesn't have.
    if (hero.missing())
        hero = Value::record({{"Lev", 0}, {"QualityLv", row["qualityLv"]}, {"Star", row["initStar"]},
            {"Rarity", row["rarity"]}});
    return Value::record({{"jsonData", row}, {"data", hero}, {"isGoBattble", 0}});
}

bool isMainRoleById(const Value& roleId) { return cfg("rolelist", roleId)["createValue"].integer() == 2; }

Value getGlyphsDataByIdAndStage(const Value& idNum, const Value& stage)
{
    for (const Value& row : cfg("glyphs").items())
        // Compares numbers, because rows of stage 0 have no value in the column `stage`. A missing value counts as 0.
        if (row["idNum"].id() == idNum.id() && row["stage"].id() == stage.id())
            return row;
    return {};
}

double getGoblinCurrencyByType(const Value& type)
{
    constexpr int evolveStones = 10000;
    const Value currencies = gROLEDATA["DataBuff"]["Goblin"];
    if (!currencies.isRecord())
        return 0;
    // Evolve stones are counted by the player object instead of the `Goblin` record. The check
    // above applies to them too: without that record, their amount is 0 as well.
    return type.id() == evolveStones ? gPLAYER.getEvolveStoneCount() : currencies[type].number();
}

bool isCurrPveEmbattle(const Value& uid) { return sPVEEmbattle.indexOf(uid) >= 0; }

Value getStageGrowItem(const Value& roleId, const Value& rarity)
{
    // Follows three tables: the hero's row names a row in `roleattribute`, and its column for the
    // rarity, such as `newStageGrowId3` for rarity 3, names the row to return.
    return cfg("newstagegrow",
        cfg("roleattribute", cfg("rolelist", roleId)["attribute"])[format("newStageGrowId%d", rarity.integer())]);
}

Value getSkillInfo(const Value& roleId, bool fiveSkills)
{
    const Value row = cfg("rolelist", roleId);
    // An unknown hero gives a missing value rather than a list of five empty entries.
    if (!row.isRecord())
        return {};
    const Value last = row[fiveSkills ? "skill5" : "coreskill"];
    return Value::list({row["skill1"], row["skill2"], row["skill3"], row["skill4"], last});
}

Value getAchDataByKey(const Value& id) { return gROLEDATA["DataBuff"]["ChengJiu"][id]; }

/*
 * Connects the item id of a currency with the place of its amount in the role's record and with
 * the command that reports a change. Callers get an entry from currencyFieldOf(), check it for
 * null and pass it to currencyRecord(), whose result holds the amount under `field`.
 */
#include "rules/commands.h"
#include "rules/itemid.h"
#include "rules/currencies.h"

#include <algorithm>

namespace {

// Fragments and Relics share a command, so the command alone does not identify a currency.
constexpr CurrencyField currencyFields[] = {
    {ItemId::Dust, "RoleData", "", "FenChen", CLI_CHANGE_FEN_CHEN},
    {ItemId::Stamina, "DataBuff", "ShiLian", "TiaoZhanCount", CLI_CHANGE_TILI, "LastTime"},
    {ItemId::Gold, "RoleData", "", "Gold", CLI_CHANGE_GOLD},
    {ItemId::Diamonds, "RoleData", "", "KeJin", CLI_CHANGE_KEJIN},
    {ItemId::DragonCoins, "DataBuff", "", "LongBi", CLI_CHANGE_LONGBI},
    {ItemId::Fragments, "DataBuff", "", "KaoGuSuiPian", CLI_CHANGE_SUIPIAN},
    {ItemId::EvolveStones, "DataBuff", "", "JinHuaShi", CLI_CHANGE_JINHUASHI},
    {ItemId::Essence, "RoleData", "", "ZhiHuiJingHua", CLI_CHANGE_ZHIHUIJINGHUA},
    {ItemId::Relics, "DataBuff", "", "ShengWuSuiPian", CLI_CHANGE_SUIPIAN},
    {ItemId::CraftsmanPoints, "DataBuff", "DaZao", "XinDe", CLI_CHANGE_XINDE},
    {ItemId::Honour, "RoleData", "", "RongYu", CLI_ADD_RONGYU},
    {ItemId::DungeonRuns, "DataBuff", "ShuaBen", "ShuaXinCount", CLI_CHANGE_FUBEN_SHUAXIN_COUNT, "ShuaXinCountTime"},
    {-2, "RoleData", "", "ShengWang", CLI_CHANGE_SHENGWANG}, // currencies without a row in `object` have a negative id
    {-3, "RoleData", "", "GQJiFen", CLI_CHANGE_GQJIFEN},
};

} // namespace

const CurrencyField* currencyFieldOf(std::int64_t item)
{
    // The result points into the constant table, so it stays valid and nobody has to free it.
    const auto found = std::ranges::find(currencyFields, item, &CurrencyField::item);
    return found == std::end(currencyFields) ? nullptr : found;
}

base::Value currencyRecord(const base::Value& role, const CurrencyField& currency)
{
    // For Stamina, this leads to role["DataBuff"]["ShiLian"].
    const base::Value part = role.ensureRecord(currency.part);
    return *currency.record ? part.ensureRecord(currency.record) : part;
}

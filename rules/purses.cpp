/*
 * Connects the id of an item with the place in the role's record where its amount is kept.
 * purseOf() finds the entry in a fixed table, and openedIn() follows it to the record that
 * contains the field.
 */
#include "rules/commands.h"
#include "rules/purses.h"

#include <algorithm>

namespace {

// Items 52 and 72 share a command, so the command alone does not identify the purse.
constexpr Purse purses[] = {
    {17, "RoleData", "", "FenChen", CLI_CHANGE_FEN_CHEN},
    {47, "DataBuff", "ShiLian", "TiaoZhanCount", CLI_CHANGE_TILI, "LastTime"},
    {48, "RoleData", "", "Gold", CLI_CHANGE_GOLD},
    {49, "RoleData", "", "KeJin", CLI_CHANGE_KEJIN},
    {51, "DataBuff", "", "LongBi", CLI_CHANGE_LONGBI},
    {52, "DataBuff", "", "KaoGuSuiPian", CLI_CHANGE_SUIPIAN},
    {53, "DataBuff", "", "JinHuaShi", CLI_CHANGE_JINHUASHI},
    {71, "RoleData", "", "ZhiHuiJingHua", CLI_CHANGE_ZHIHUIJINGHUA},
    {72, "DataBuff", "", "ShengWuSuiPian", CLI_CHANGE_SUIPIAN},
    {91, "DataBuff", "DaZao", "XinDe", CLI_CHANGE_XINDE},
    {95, "RoleData", "", "RongYu", CLI_ADD_RONGYU},
    {98, "DataBuff", "ShuaBen", "ShuaXinCount", CLI_CHANGE_FUBEN_SHUAXIN_COUNT, "ShuaXinCountTime"},
    {-2, "RoleData", "", "ShengWang", CLI_CHANGE_SHENGWANG}, // no item stands for these two
    {-3, "RoleData", "", "GQJiFen", CLI_CHANGE_GQJIFEN},
};

} // namespace

const Purse* purseOf(std::int64_t item)
{
    const auto found = std::ranges::find(purses, item, &Purse::item);
    return found == std::end(purses) ? nullptr : found;
}

base::Value openedIn(const base::Value& role, const Purse& purse)
{
    const base::Value part = role.needRecord(purse.part);
    // An empty record name means that the field lies directly in the part: gold is in RoleData
    // itself, but item 47 is one level deeper, in ShiLian of DataBuff.
    return *purse.record ? part.needRecord(purse.record) : part;
}

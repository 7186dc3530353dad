#include "tools/formulatools.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/gameconfigdata.h"
#include "refresh/refreshnode.h"
#include "timeupdate/timeupdate.h"
#include "timeupdate/timeutil.h"
#include "tools/commontools.h"

double getHavePropNum(const Value& id)
{
    if (id.isNull())
        return 0;
    const double held = sProps.getItemByMember("id", id.id())["count"].number();
    return held != 0 ? held : getTheSumById(id);
}

double getTheSumById(const Value& id)
{
    switch (const auto item = id.id()) {
    case OBJID::FENCHEN: return gPLAYER.getArcaneStive();
    case OBJID::GOLD: return gPLAYER.getGold();
    case OBJID::KEJIN: return gPLAYER.getKeJin();
    default:
        if (item < 101 || item > 110)
            return 0;
        const std::string currency = getGoblinCurrencyid(id);
        return currency.empty() ? 0 : getGoblinCurrencyByType(currency);
    }
}

std::string getGoblinCurrencyid(const Value& propId)
{
    for (const auto& [key, row] : cfg("goblin_currency").fields())
        if (row["prop_id"].id() == propId.id())
            return key.shown();
    return "";
}

std::size_t getBagSum() { return sProps.getItemsNum(); }

namespace {

constexpr int deepestRecipe = 20; // recipes form no circle; a broken table may

PropState propState(const Value& id, int depth)
{
    PropState result;
    const double held = sProps.getItemByMember("id", id.id())["count"].number();
    double craftable = 0;
    const Value item = cfg("object", id);
    if (item.missing())
        logError("no item has the number %s", id.shown());
    if (item["composition"].id() != 0 && depth < deepestRecipe) {
        Value recipe;
        for (const Value& row : cfg("composition").items())
            if (row["propid"].id() == id.id()) {
                recipe = row;
                break;
            }
        if (recipe.missing())
            logError("no recipe makes item %s", id.shown());
        else {
            result.cost = recipe["cost"].number();
            craftable = 10000000;
            for (int at = 1; at <= 4 && recipe[format("materialID%d", at)].id() != 0; ++at) {
                const PropState material = propState(recipe[format("materialID%d", at)], depth + 1);
                const double need = std::max(1.0, recipe[format("material_num%d", at)].number());
                result.cost += material.cost;
                if (material.state == PropState::None || material.count < need)
                    craftable = 0;
                else
                    craftable = std::min(craftable, material.count);
            }
        }
    }
    result.count = held + craftable;
    result.state = held > 0 ? (craftable > 0 ? PropState::HeldAndCraftable : PropState::Held) : craftable > 0 ? PropState::Craftable : PropState::None;
    return result;
}

Value sevenDays()
{
    const Value record = gROLEDATA.needRecord("DataBuff").needRecord("QiDay");
    for (const char* name : {"awardIndex", "lastGetTime", "reaward"})
        if (record[name].isNull())
            record.set(name, 0);
    return record;
}

double force(const Value& lineUp)
{
    double sum = gFun.attributes->force({}, gCon.role_attributeCalculate_mainRole);
    for (const Value& uid : lineUp.items())
        sum += gFun.attributes->force(uid.view(), gCon.role_attributeCalculate_grow);
    return sum;
}

} // namespace

PropState GetPropState(const Value& id) { return propState(id, 0); }

// The last claim is a moment, as the main city's entry reads it too.
bool isCanGetSevenDayReward()
{
    const Value record = sevenDays();
    const double last = record["lastGetTime"].number();
    if (last == 0 && record["awardIndex"].integer() == 0)
        return true;
    return record["awardIndex"].integer() < 7 && !TimeUtil::sameDay(last, gTime.getServerTime());
}
bool isReawardSevenDayReward() { return sevenDays()["reaward"].integer() > sevenDays()["awardIndex"].integer(); }
bool isReawardByid(int index) { return index < sevenDays()["reaward"].integer(); }

void addNewRoleData(const Value& uid, const Value& roleId)
{
    const Value quality = cfg("object", cfg("rolelist", roleId)["stone_id"])["quality"];
    sMercenaryData.insertItemForKey(uid, Value::record({{"uid", uid}, {"id", roleId}, {"Exp", 0}, {"IsNew", 1}, {"Lev", 1}, {"Stage", 1}, {"Star", 1},
                                             {"QualityLv", quality}}));
    gFun.refreshNodes->refresh(MOD_MERCENARY_LIST);
    gFun.refreshNodes->refresh(MOD_TUJIAN);
}

double getPvezhanli() { return force(sPVEEmbattle); }
double getPvpZhanli() { return force(sPVPEmbattle); }
Value getRoleInfoById(const Value&) { return OBJ_INFO(); }
double dateStringToTime(std::string_view text) { return GetTimeByDate(text); }

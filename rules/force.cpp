/*
 * Adds up power as products of levels or attribute values with weights from the tables, plus fixed
 * amounts for talents. getForceValue() does this for any attribute calculation. godPower() covers
 * the wake-up and talents of a GuShen and is shared by the two functions at the end; the UI
 * variant also calls getForceValue() for the GuShen's attributes and rounds the sum up.
 */
#include "rules/gameconfigdata.h"
#include "rules/temporaryrole.h"
#include "rules/roleattribute.h"
#include "rules/skills.h"

#include <cmath>

// Calculates the power of a role, a single number for its total strength. It is the weighted sum of the role's
// attributes, skills and talents.

double RoleAttributeCalc::getForceValue() const
{
    double power = 0;
    // An attribute whose weight is not a number in the specialization adds nothing.
    for (const int attribute : gCon.AttriIdArray())
        if (const Value weight = specialization_["attribute" + std::to_string(attribute) + "Value"]; weight.isNumber())
            power += value(attribute) * weight.number();

    // The loop ends at the first missing column, so the numbering must have no gap. An id of 0 is
    // only an empty place and is skipped.
    for (int at = 1; config.has(format("skill%d", at)); ++at)
        if (const Value skill = config[format("skill%d", at)]; skill.id() != 0)
            power += learntLevel(data, skill) * config[format("skill%dValue", at)].number(1);
    if (const Value core = config["coreskill"]; core.id() != 0)
        power += learntLevel(data, core) * config["coreskillValue"].number();
    for (const Value& talent : data["StudiedTalent"].items())
        if (talent.id() != 0)
            power += cfg("talent", talent)["talentValue"].number();
    // Here the talent ids are the keys and a nonzero value means learnt, whereas StudiedTalent
    // lists the ids themselves.
    for (const auto& [passive, learnt] : data["StudiedPassiveSkill"].fields())
        if (learnt.number() != 0)
            power += cfg("talent", passive)["talentValue"].number();
    if (calculateType == gCon.role_attributeCalculate_mainRole)
        power += wornOutfit(data)["zhandouli"].number();
    return power;
}

namespace {

double godPower(const Value& godId)
{
    const Value god = gROLEDATA["RoleData"]["GuShen"][godId], row = cfg("godmain", godId);
    if (!god.isRecord())
        return 0;
    double power = row["wakeupforce"].number();
    // With 3 stars and unlock values 1, 3, 5 and 7, the first two talents count.
    for (int at = 1; at <= 4; ++at)
        if (row[format("unlock%d", at)].integer() <= god["star"].integer())
            power += cfg("talent", row[format("talent%did", at)])["talentValue"].number();
    return power;
}

} // namespace

double getGushenForceValue(const Value& godId)
{
    return godId.isNull() || gROLEDATA["RoleData"]["activedGuShen"].isNull() ? 0 : godPower(godId);
}

double getGushenForceValueUI(const Value& godId)
{
    if (!gROLEDATA["RoleData"].isRecord())
        return 0;
    return std::ceil(godPower(godId) + RoleAttribute({}, gCon.role_attributeCalculate_GuShen, godId).getForceValue());
}

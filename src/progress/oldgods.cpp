/*
 * Determines which skill an old god has and how strong its attack is. The skill depends on the
 * god's stars, the attack on the average strength and the size of the party.
 */
#include "progress/oldgods.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/cells.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"

#include <numeric>
#include <stdexcept>

std::int64_t getOldGodSkill(std::int64_t god)
{
    if (god == 0)
        return 0;
    if (god < 1 || god > 6)
        throw std::runtime_error("id is invalid" + std::to_string(god));
    const Value row = cfg("godmain", god), owned = gROLEDATA["RoleData"]["GuShen"][god];
    int skill = 1;
    // The last condition that is met wins. With unlock values of 1, 3, 5 and 7, a god with 4 stars
    // has skill 3; one that the player doesn't own has skill 1.
    for (int at = 1; at <= 4; ++at)
        if (owned.isRecord() && row[format("unlock%d", at)].integer() <= owned["star"].integer())
            skill = at + 1;
    return row[format("skill%dID", skill)].id();
}

double getOldSkillAttack()
{
    std::vector<double> party;
    const auto add = [&party](const RoleAttributeCalc& attributes) {
        // Each member counts with the higher of the two attributes.
        party.push_back(std::max(attributes.value(101), attributes.value(102)));
    };
    add(RoleAttribute({}, gCon.role_attributeCalculate_mainRole));
    for (const Value& uid : sPVEEmbattle.items())
        add(RoleAttribute(uid, gCon.role_attributeCalculate_grow));
    return oldGodAttack(party);
}

double oldGodAttack(const std::vector<double>& party)
{
    const auto members = static_cast<int>(party.size());
    if (members == 0)
        return 0;
    const double average = std::accumulate(party.begin(), party.end(), 0.0) / members;
    // The factor depends on the number of members. Attacks of 100, 200 and 300 average 200, and a
    // factor of 1.5 for three members gives 300.
    return average * cell(cfg("commondata", "godSkillDamageMultiply")["value"], members).number();
}

/*
 * Writes a main role and a list of heroes into the global game data and returns a battle set-up
 * that names these heroes only by their uid, so their records must be looked up in sMercenaryData.
 */
#include "tools/trialparty.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "tools/commontools.h"

#include "base/number.h"

namespace {

// `id` is a row of `rolelist`, which supplies the rarity. Apart from the level, the fighter gets
// fixed starting values and nothing studied.
Value fighter(std::int64_t id, std::int64_t level, const Value& uid)
{
    return Value::record({{"uid", uid}, {"id", id}, {"RoleType", id}, {"Lev", level}, {"QualityLv", 1}, {"Stage", 1}, {"Star", 1}, {"StarStage", 0},
        {"Rarity", cfg("rolelist", id)["rarity"]}, {"StudiedSkill", Value::record()}, {"StudiedTalent", Value::list()}});
}

} // namespace

Value trialParty(std::int64_t stage, std::int64_t level, std::string_view heroes, std::int64_t mainRole)
{
    gLocal.readRole(Value::record({{"AccountID", "trial"}, {"IP", "127.0.0.1"}, {"Port", 1}}), 1);
    gROLEDATA.set("RoleData", fighter(mainRole, level, "0"));
    Value party = Value::list();
    for (const std::string& id : split(heroes, ","))
        if (const auto number = parseInteger(id)) {
            // The uid follows the position in the party, so the same hero can be listed twice.
            // Entries that are not numbers use up no uid: "12,x,15" gives 100000000 and 100000001.
            const Value uid = std::to_string(100000000 + party.size());
            sMercenaryData.insertItemForKey(uid, fighter(*number, level, uid));
            party.push(uid);
        }
    return Value::record({{"missionId", stage}, {"mercenaryList", party}});
}

/*
 * Loads a player's record as a temporary role and has the rules code compute the force value.
 */
#include "server/strength.h"

#include "rules/gameconfigdata.h"
#include "rules/temporaryrole.h"
#include "rules/roleattribute.h"

namespace server {

double strengthOf(const Player& player, const Value& uid)
{
    // RoleAttribute gets no player, so this object must outlive the calculation.
    const TemporaryRole temporaryRole(player.record,
        [&player](std::string_view table) { return player.tables(table); });
    const int kind = uid.view().empty() ? gCon.role_attributeCalculate_mainRole : gCon.role_attributeCalculate_grow;
    return RoleAttribute(uid, kind).getForceValue();
}

} // namespace server

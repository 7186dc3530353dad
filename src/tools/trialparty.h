// A party out of nothing, for the programs that try battles: no account, no server.
#pragma once

#include "house.h"

// Makes the role's record and his heroes; gives the set-up of a battle on this stage.
Value trialParty(std::int64_t stage, std::int64_t level, std::string_view heroes, std::int64_t mainRole = 400);

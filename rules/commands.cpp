/*
 * Turns a command number into the name of its constant, or into decimal digits if it is unknown.
 */
#include "rules/commands.h"

std::string commandName(int command)
{
    switch (command) {
#define NAME(known) \
    case known: return #known;
        CLIENT_COMMANDS(NAME)
        NAME(CLI_GM_CHANGEITEM) NAME(CLI_GM_SET_LEVEL) NAME(CLI_GM_COMPLETE_ALL_MISSION) NAME(CLI_GM_RECHARGE_SIMULATOR)
        NAME(CLI_GM_GOTO_TASK) NAME(CLI_GM_PROXY)
#undef NAME
    default: return std::to_string(command);
    }
}

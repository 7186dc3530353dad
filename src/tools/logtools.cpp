/*
 * Switches log channels on and off and writes one line per packet sent or received. The empty
 * channel name addresses the log as a whole, "net" only the packets.
 */
#include "tools/logtools.h"

#include "data/gamesetting.h"
#include "rules/commands.h"

void applyLogSwitches()
{
    // The general switch must come first, so that the packet channel can then be set separately
    // when debug output is off.
    setLogChannelEnabled("", PRINT_DEBUG);
    if (!PRINT_DEBUG)
        setLogChannelEnabled("net", PRINT_NET_LOG);
}

void openLog() { setLogChannelEnabled("", true); }

void printNetLog(const Value& packet)
{
    const auto result = packet["result"].integer();
    const std::string command = commandName(static_cast<int>(packet["cmd"].integer(-9999)));
    // A lost connection is tested before `result`, so it is reported as such whatever `result`
    // contains.
    if (packet.has("_sys_error"))
        logError("the connection was lost: %s", packet["_sys_error"].toText());
    else if (result != 0)
        logWarning("the server has refused %s %s: result %d", command, packet["serialNum"].toText(), result);
    else
        logInfo("net", "<- %s %s", command, packet["serialNum"].toText());
}

void printSendLog(const Value& packet)
{
    if (!packet.has("cmd"))
        return logError("sendData.cmd is nil");
    logInfo("net", "-> %s %s", commandName(static_cast<int>(packet["cmd"].integer())), packet["serialNum"].toText());
}

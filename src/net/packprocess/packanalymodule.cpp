/*
 * Keeps a table from command numbers to handlers and passes a received packet to the one entry
 * that matches its `cmd`. The modules in receive/ fill the table through onReceive() when
 * registerReceiveModules() runs, which has to happen before the first packet is analysed.
 */
#include "net/packprocess/packanalymodule.h"

#include "net/packprocess/receive/receivemodules.h"
#include "rules/commands.h"

#include <map>
#include <stdexcept>

namespace {

std::map<int, ReceiveHandler>& receiveList()
{
    // Created on the first call, so it exists whenever a module registers.
    static std::map<int, ReceiveHandler> handlers;
    return handlers;
}

} // namespace

void onReceive(Command command, ReceiveHandler handler)
{
    // emplace() leaves an existing entry untouched, so the first handler stays.
    if (!receiveList().emplace(command, std::move(handler)).second)
        throw std::logic_error("two functions handle packets with the command " + commandName(command));
}

bool analyPack(const Value& packet)
{
    const auto found = receiveList().find(static_cast<int>(packet["cmd"].integer()));
    if (found == receiveList().end())
        return false;
    // The return value tells only that a handler exists, not that it succeeded.
    callAndLogErrors("packet handler", nullptr, [&] { found->second(packet); });
    return true;
}

void registerReceiveModules() noexcept
{
    static const bool once = [] {
        for (const auto module :
            {recComAnalyPack, recLoginAnalyPack, recMallAnalyPack, recZaiXianJiangLiAnalyPack, recShiLianAnalyPack,
                recHuanJingAnalyPack, recRoleGrowAnalyPack, recActivePack, recUnionPack, recJewelPack, recDragonTemple,
                recArchaeologyPack, recWorldBossPack, recFriendsPack, recMailPack, recChatDataAnalyPack})
            module();
        return true;
    }();
    (void)once;
}

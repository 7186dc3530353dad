/*
 * Starts the registry with default objects, so that its pointers are valid before any part
 * registers, and passes sign-out, Escape and scene changes on to the parts.
 */
#include "common/gfun.h"

#include "common/userdata.h"
#include "data/gamesetting.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "timeupdate/timeupdate.h"

Registry gFun;

namespace {

// There is one static object per interface. The registry does not own what its pointers refer to
// and deletes nothing.
template <class T> T* emptyImplementation()
{
    static T instance;
    return &instance;
}

// Created at first use, because static ClearedAtSignOut objects in other files may be constructed
// before this file's variables.
std::vector<std::function<void()>>& signOutFunctions()
{
    static std::vector<std::function<void()>> all;
    return all;
}

} // namespace

ClearedAtSignOut::ClearedAtSignOut(std::function<void()> clear) { signOutFunctions().push_back(std::move(clear)); }

Value ChannelSdk::workAuthMark() { return Value::record({{"cmd", CLI_AUTH}, {"reconnect", 0}, {"platform", 0}}); }

Registry::Registry()
    : task(emptyImplementation<TaskFunctions>()), taskPanel(emptyImplementation<TaskPanel>()),
      vip(emptyImplementation<VipFunctions>()), plotEvent(emptyImplementation<PlotEngine>()),
      simNet(emptyImplementation<SimulatedServer>()), sdk(emptyImplementation<ChannelSdk>()),
      charge(emptyImplementation<ChargeModule>()), activity(emptyImplementation<ActiveModule>()),
      refreshNodes(emptyImplementation<RedPoints>()), chat(emptyImplementation<ChatStore>()),
      attributes(emptyImplementation<RoleAttributes>()), scene(emptyImplementation<SceneStack>())
{
}

void Registry::dispose()
{
    gNet.dispose();
    task->dispose();
    charge->dispose();
    // Must come before clearRoleData(), because the chat still saves into the role's record.
    chat->dispose();
    plotEvent->endPlot();
    plotEvent->setSim(false);
    scene->dispose();
    gTime.dispose();
    clearRoleData();
    for (const auto& clear : signOutFunctions())
        callAndLogErrors("sign-out function", nullptr, clear);
}

// Unlike dispose(), keeps the role's data and does not run the sign-out functions.
void Registry::escDispose()
{
    setNetSimulatorState(false);
    task->escDispose();
    plotEvent->escDispose();
    scene->escDispose();
}

void Registry::switchToNewScene(Node& layer)
{
    scene->switchToNewScene(layer);
    plotEvent->switchToNewScene(layer);
    gNet.switchToNewScene(layer);
}

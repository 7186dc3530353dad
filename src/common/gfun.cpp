#include "common/gfun.h"

#include "common/userdata.h"
#include "data/gamesetting.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "timeupdate/timeupdate.h"

Registry gFun;

namespace {

template <class T> T* nobody()
{
    static T one;
    return &one;
}

std::vector<std::function<void()>>& endings()
{
    static std::vector<std::function<void()>> all;
    return all;
}

} // namespace

EndsWithRole::EndsWithRole(std::function<void()> end) { endings().push_back(std::move(end)); }

Value ChannelSdk::workAuthMark() { return Value::record({{"cmd", CLI_AUTH}, {"reconnect", 0}, {"platform", 0}}); }

Registry::Registry()
    : task(nobody<TaskFunctions>()), taskPanel(nobody<TaskPanel>()), vip(nobody<VipFunctions>()), plotEvent(nobody<PlotEngine>()), simNet(nobody<SimulatedServer>()),
      sdk(nobody<ChannelSdk>()), charge(nobody<ChargeModule>()), activity(nobody<ActiveModule>()),
      refreshNodes(nobody<RedDots>()), chat(nobody<ChatStore>()), attributes(nobody<RoleAttributes>()),
      scene(nobody<SceneStack>())
{
}

void Registry::dispose()
{
    gNet.dispose();
    task->dispose();
    charge->dispose();
    chat->dispose();
    plotEvent->endPlot();
    plotEvent->setSim(false);
    scene->dispose();
    gTime.dispose();
    forgetRole();
    for (const auto& end : endings())
        callAndLogErrors("end of a role's time", nullptr, end);
}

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

#include "plotevent/element/elementfun.h"

#include "net/gnet.h"
#include "plotevent/ploteventdefine.h"
#include "rules/task.h"
#include "scene/maincity/mainbottomui.h"
#include "scene/maincity/mainscene.h"
#include "scene/scenefun.h"
#include "scene/task/task_data.h"

namespace {

// The bar may still be on its way in.
void openSystems(mainScene& city)
{
    const Node& bar = city.bottomNode->node();
    if ((bar.position() - bar.rest()).length() > 1)
        city.after(0.1, [&city] { openSystems(city); });
    else
        city.bottomNode->updateFunButton(1);
}

} // namespace

void elementFun::sendJuQingTaskFinish(int taskType, std::int64_t taskId, bool isFight)
{
    const Value request = Value::record({{"cmd", CLI_TASK_JUQING_OK}, {"taskType", taskType}, {"taskId", taskId}});
    if (isFight)
        request.set("TiaoZhanCount", 1);
    gNet.SendPack(request);
}

int elementFun::isTaskFinish(int taskType, std::int64_t taskId)
{
    return gTask.IsTaskFinish(taskType, taskId) ? PLOTEVENT_STATUS::FINISH : PLOTEVENT_STATUS::START;
}

void elementFun::showFunOpenEffect()
{
    if (const auto city = dynamic_cast<mainScene*>(sceneFun.current())) {
        openSystems(*city);
        task_data.IsAutoOpenFun = true;
    }
}

void elementFun::disableAutoOpenFun() { task_data.IsAutoOpenFun = false; }

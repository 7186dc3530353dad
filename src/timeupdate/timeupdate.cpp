#include "timeupdate/timeupdate.h"

#include "common/gfun.h"
#include "rules/timeutil.h"

#include "base/clock.h"
#include "base/log.h"

#include <cmath>

ServerClock gTime;

namespace {

std::vector<Ref<Node>> waitingForRemoval;

} // namespace

void ServerClock::synchronise(double time)
{
    constexpr double earliest = 946'684'800, latest = 4'102'444'800; // 2000 to 2100
    if (!(time >= earliest && time < latest))
        return base::logWarning("ignored the server's time %s: it is not between the years 2000 and 2100",
            Value(time).toText());
    setServerTimeBegin(time);
    setStartOSTime(clock::monotonic());
}

double ServerClock::getServerTime() const
{
    if (serverTimeBegin_ < 0)
        return std::floor(clock::wall());
    return serverTimeBegin_ + clock::monotonic() - startOSTime_;
}

double ServerClock::getOpenServerTimeFromZeroClock() const { return TimeUtil::midnight(openServerTime_); }

int ServerClock::getDayNum() const { return TimeUtil::dayOfYear(getServerTime()); }
std::string TimeUtil::getCountdownStr(double time) { return getNowCountdownStr(gTime.getServerTime() - time); }

void ServerClock::update(double)
{
    if (!gFun.scene->hasEntered())
        return;
    deliverEvent();
    runMonitors();
    clearWaitRemoveList();
}

void ServerClock::deliverEvent()
{
    const Node* scene = gFun.scene->getCurScene();
    for (const auto& event : std::vector(events_)) { // a copy, because a condition may add or clear events
        if (!event->scene.empty() && (!scene || event->scene != scene->name()))
            continue;
        bool due = !event->condition;
        if (!due) // if the condition throws, later events can still be sent
            callAndLogErrors("condition of a scene event", scene, [&] { due = event->condition(); });
        // Removed before the call, because the event's handler may register the event again.
        if (!due || std::erase(events_, event) == 0)
            continue;
        callAndLogErrors("scene event", scene, [&] { gFun.scene->dispatchEvent(event->name, event->data); });
        return;
    }
}

void ServerClock::runMonitors()
{
    const double now = getServerTime();
    for (std::size_t at = 0; at < monitors_.size(); ++at) {
        double& since = monitors_[at].beginTime;
        since = std::min(since, now); // the server's clock may be set back
        const double passed = now - since;
        const Monitor running = monitors_[at]; // a copy, because the function may remove all monitors
        if (passed <= running.frequency)
            continue;
        // If the calls are regular, the next one is due exactly `frequency` seconds after the time at which this one
        // was due. Otherwise, each step of the game loop would add a small delay.
        const bool isRegular = passed < 2 * running.frequency;
        since = isRegular ? since + running.frequency : now;
        callAndLogErrors(running.name.c_str(), nullptr,
            [&] { running.function(isRegular ? running.frequency : passed); });
    }
}

void ServerClock::registerEvent(std::string_view eventName, std::string_view sceneName,
    std::function<bool()> condition, Value data)
{
    std::erase_if(events_, [eventName](const auto& event) { return event->name == eventName; });
    events_.push_back(std::make_shared<const PendingEvent>(PendingEvent{
        std::string(eventName), std::string(sceneName), std::move(condition), std::move(data)}));
}

void ServerClock::registerMornitorFun(std::string_view name, std::function<void(double)> function, double frequency)
{
    for (const Monitor& monitor : monitors_)
        if (monitor.name == name)
            return;
    monitors_.push_back({std::string(name), std::move(function), frequency, getServerTime()});
}

void ServerClock::dispose()
{
    monitors_.clear();
    events_.clear();
}

void REMOVE(Node& node)
{
    for (const Ref<Node>& waiting : waitingForRemoval)
        if (waiting == &node)
            return;
    node.setPaused(true);
    waitingForRemoval.emplace_back(&node);
}

void clearWaitRemoveList()
{
    for (const Ref<Node>& node : std::exchange(waitingForRemoval, {}))
        node->remove();
}

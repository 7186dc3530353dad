// The server's clock, events for screens that may not be open yet, and functions that are called regularly.
#pragma once

#include "enginenames.h"

#include <functional>
#include <memory>

class ServerClock {
public:
    // synchronise() sets these two values when the server has sent its time.
    void setServerTimeBegin(double time) { serverTimeBegin_ = time; }
    void setStartOSTime(double now) { startOSTime_ = now; } // `now`: clock::monotonic()
    void synchronise(double time); // ignores times that are not between the years 2000 and 2100
    double getServerTime() const; // before the server has sent its time, returns the device's time
    void setOpenServerTime(double time) { openServerTime_ = time; }
    double getOpenServerTime() const { return openServerTime_; }
    double getOpenServerTimeFromZeroClock() const; // midnight of the day on which the server opened
    int getDayNum() const;                         // the day of the year, from 0

    void update(double dt); // called in each step of the game loop, after the connection has been updated

    // Sends an event to the scene with this name as soon as the scene is open and the condition is true. If the name is
    // "", any scene gets the event. At most one event is sent in each step of the game loop. An event replaces a
    // waiting one with the same name.
    void registerEvent(std::string_view eventName, std::string_view sceneName = {},
        std::function<bool()> condition = {}, Value data = {});
    // Calls the function each time `frequency` seconds have passed, but at most once in each step of the game loop. It
    // receives the number of seconds since the last call, which can be more if the device was asleep. If the name is
    // already registered, nothing changes.
    void registerMornitorFun(std::string_view name, std::function<void(double passed)> function, double frequency = 0.2);
    void dispose(); // called when the role signs out, so that nothing pending affects the next role
    std::size_t pendingEvents() const { return events_.size(); }

private:
    struct PendingEvent {
        std::string name, scene;
        std::function<bool()> condition;
        Value data;
    };
    struct Monitor {
        std::string name;
        std::function<void(double)> function;
        double frequency, beginTime;
    };
    void deliverEvent();
    void runMonitors();

    double serverTimeBegin_ = -1, startOSTime_ = 0, openServerTime_ = 0;
    std::vector<std::shared_ptr<const PendingEvent>> events_;
    std::vector<Monitor> monitors_;
};

extern ServerClock gTime;
namespace TimeUtil {
std::string getCountdownStr(double time); // returns how long ago `time` was, such as "5分钟前" (5 minutes ago)
}

// Removes a node in the next step of the game loop, and pauses it until then. Further calls for the same node do
// nothing.
void REMOVE(Node& node);
void clearWaitRemoveList();

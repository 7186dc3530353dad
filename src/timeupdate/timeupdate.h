// The server's clock, and what hangs on it: events left for screens that may not exist yet, and
// functions that run again and again.
#pragma once

#include "house.h"

#include <functional>
#include <memory>

class ServerClock {
public:
    // Both are set together, whenever the server says its time.
    void setServerTimeBegin(double time) { serverTimeBegin_ = time; }
    void setStartOSTime(double now) { startOSTime_ = now; } // clock::monotonic()
    void synchronise(double time); // does nothing with what is no time of this century
    double getServerTime() const; // the device's, until the server has spoken
    void setOpenServerTime(double time) { openServerTime_ = time; }
    double getOpenServerTime() const { return openServerTime_; }
    double getOpenServerTimeFromZeroClock() const; // midnight of the day on which the server opened
    int getDayNum() const;                         // of the year, from 0

    void update(double dt); // once a step, after the connection's

    // For the scene of this name, or any when it is "". One event a step; a second one of the same
    // name replaces the first.
    void registerEvent(std::string_view eventName, std::string_view sceneName = {}, std::function<bool()> condition = {}, Value data = {});
    // Runs each time so many seconds have passed, at most once a step, and is told how many it were: after a long sleep
    // there are more. Names count once.
    void registerMornitorFun(std::string_view name, std::function<void(double passed)> function, double frequency = 0.2);
    void dispose(); // at the end of a role's time: nothing pending reaches the next one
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
std::string getCountdownStr(double time); // "5分钟前": how long ago it was
}

// Takes a node out with the next step; until then it stands still. Twice is once.
void REMOVE(Node& node);
void clearWaitRemoveList();

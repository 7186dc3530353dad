// Messages for later, as a phone shows them while the game is away. On the desktop each is
// written to the log when its time comes.
#pragma once

#include "base/value.h"

#include <vector>

namespace native {

class Notifications {
public:
    // A JSON list of {time, onlytime, hour, minute, title, text}: `time` seconds from now, or else
    // every day at an hour and minute of the device's clock. Replaces the earlier list.
    void PushTimeTask(std::string_view tasks);
    void StopTimeTask() { tasks_.clear(); }
    void update(); // once a step
    std::size_t waiting() const { return tasks_.size(); }

private:
    struct Task {
        double due;   // on the wall clock
        double again; // seconds until it comes again, 0 for never
        std::string title, text;
    };
    std::vector<Task> tasks_;
};

} // namespace native

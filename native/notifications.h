// Notifications that a phone shows at a certain time, even when the game isn't running. On the desktop, each
// notification is written to the log at its time.
#pragma once

#include "base/value.h"

#include <vector>

namespace native {

class Notifications {
public:
    // Replaces all scheduled notifications. `tasks` is a JSON list of {time, onlytime, hour, minute, title, text};
    // `onlytime` is ignored. If `time` is above 0, the notification is shown once, after this number of seconds. If
    // `time` is 0, it is shown every day at `hour`:`minute` in the device's time zone.
    void PushTimeTask(std::string_view tasks);
    void StopTimeTask() { tasks_.clear(); }
    void update(); // logs the notifications that are due; call it in every step of the main loop
    std::size_t scheduledCount() const { return tasks_.size(); }

private:
    struct Task {
        double dueTime;       // seconds since 1970
        double repeatSeconds; // time until the notification is shown again; 0: it is shown only once
        std::string title, text;
    };
    std::vector<Task> tasks_;
};

} // namespace native

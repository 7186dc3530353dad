// Every feature's commands. Called once.
#pragma once

namespace server {

void roleCommands(); // making, loading and selecting roles
void timeCommands(); // the clock and what belongs to days
void paymentCommands();

inline void registerFeatures()
{
    static const bool once = [] {
        for (const auto feature : {roleCommands, timeCommands, paymentCommands})
            feature();
        return true;
    }();
    (void)once;
}

} // namespace server

// After a chat message to all players, the player must wait before sending the next one. Counts these seconds down,
// whichever screen is open.
#pragma once

#include "data/datadefine.h"
#include "net/gnet.h"

#include <algorithm>
#include <cmath>

class MessageTimer {
public:
    void setCoolTime(int seconds) { secondsLeft_ = seconds; }
    // Starts the wait after a message to all players. If the server has refused the message because the player must
    // still wait, `rest` in its reply has the remaining seconds.
    void handleReply(const Value& reply)
    {
        const auto rest = static_cast<int>(reply["rest"].integer());
        if (isSuccess(reply) || rest > 0)
            setCoolTime(isSuccess(reply) ? static_cast<int>(MESSAGE_COOL_TIME) : rest);
    }
    int getCoolTime() const { return static_cast<int>(std::ceil(secondsLeft_)); }
    void updateCoolTime(double passed) { secondsLeft_ = std::max(0.0, secondsLeft_ - passed); }

private:
    double secondsLeft_ = 0;
};

inline MessageTimer gMessageTimer;

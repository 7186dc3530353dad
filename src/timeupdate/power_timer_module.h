// The player's stamina regenerates over time. This class increases the number that the client shows, whichever screen
// is open. It uses the same rules as the server, which sends the real number from time to time.
#pragma once

class PowerTimer {
public:
    void begin();
    void checkPowerPointsTime(); // called once a second
    double getRecoverTime() const; // seconds until more stamina is added
};

inline PowerTimer gPowerTimer;

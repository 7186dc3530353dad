// The player's stamina regenerates over time. This class adds it on every screen. The rules are the same as on the
// server, which sends the real number from time to time.
#pragma once

class PowerTimer {
public:
    void begin();
    void checkPowerPointsTime(); // called once a second
    double getRecoverTime() const; // seconds until more stamina is added
};

inline PowerTimer gPowerTimer;

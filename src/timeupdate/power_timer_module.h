// Lets stamina grow back as the server does, which says from time to time what there really is.
// It goes on in every screen.
#pragma once

class PowerTimer {
public:
    void begin();
    void checkPowerPointsTime(); // each second
    double getRecoverTime() const; // seconds until more comes
};

inline PowerTimer gPowerTimer;

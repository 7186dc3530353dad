// Adds the attempts at dungeons and at the dig site that regenerate over time, whatever screen is open. The rules are
// the same as on the server, which sends the real numbers from time to time.
#pragma once

class DungeonCount {
public:
    void begin();
    void checkSPointsGeTime(); // called once a second
};

inline DungeonCount gDungeonCount;

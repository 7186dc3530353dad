// The player's attempts at dungeons and at the dig site regenerate over time. This class adds them on every screen. The
// rules are the same as on the server, which sends the real numbers from time to time.
#pragma once

class DungeonCount {
public:
    void begin();
    void checkSPointsGeTime(); // called once a second
};

inline DungeonCount gDungeonCount;

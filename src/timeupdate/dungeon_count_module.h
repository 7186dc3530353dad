// The player's attempts at dungeons and at the dig site regenerate over time. This class increases the numbers that the
// client shows, whichever screen is open. It uses the same rules as the server, which sends the real numbers from time
// to time.
#pragma once

class DungeonCount {
public:
    void begin();
    void checkSPointsGeTime(); // called once a second
};

inline DungeonCount gDungeonCount;

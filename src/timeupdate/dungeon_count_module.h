// Lets dungeon runs and digs grow back as the server does, which says from time to time what there really is.
// It goes on in every screen.
#pragma once

class DungeonCount {
public:
    void begin();
    void checkSPointsGeTime(); // each second
};

inline DungeonCount gDungeonCount;

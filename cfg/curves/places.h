// The places that players fight their way through, with who waits there and what is told about each stage.
#pragma once

#include <vector>

namespace tables {

struct Stage {
    const char *name, *tale;
    // Who is met, wave by wave, in the order in which they stand: 0 to 3 as in `enemies`, from 4 on those who lead,
    // 9 the boss; who has ! before him jumps out when the party is there. By turns when it is empty.
    const char* met = "";
    int ground = 0; // another battle map than the place's
    int harder = 0; // levels by which they are stronger
};

struct Place {
    const char* name;
    int level, night, depths; // of the main role, from which it is open by day, by night and to its end
    // By how many levels enemies are ahead of that first one: in common stages, in each fifth and the last before the boss,
    // and with him. Measured: who has not kept up for four levels loses the latter.
    int ahead, hardAhead, bossAhead;
    int ground;     // the battle map
    int enemies[4]; // common, common, casting, tough
    const char* leaders; // who leads a stage that is led: the one that its tale tells of
    int boss;
    std::vector<Stage> stages; // fifteen
};

const std::vector<Place>& places();

} // namespace tables

// The places that players fight their way through, with who waits there and what is told about each stage.
#pragma once

#include <vector>

namespace tables {

struct Stage {
    const char *name, *tale;
};

struct Place {
    const char* name;
    int level, night, depths; // of the main role, from which it is open by day, by night and to its end
    int ground;     // the battle map
    int enemies[4]; // common, common, casting, tough
    const char* leaders; // which of them leads a stage that is led: the one that its tale tells of
    int boss;
    std::vector<Stage> stages; // fifteen
};

const std::vector<Place>& places();

} // namespace tables

// The first screen after an arena fight. It shows the word for victory or defeat, and after a victory the progress to
// the chest for three victories. A tap opens Arena_result.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class Arena_over : public baseUI {
public:
    Arena_over(pvpScene& arena, bool won);

private:
    void showChest(std::int64_t victories);
};

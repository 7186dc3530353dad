// The first screen after an arena fight. It shows the word for victory or defeat. After a victory, it also shows the
// progress to the next chest, which every third victory opens. A tap opens Arena_result.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class Arena_over : public baseUI {
public:
    Arena_over(pvpScene& arena, bool won);

private:
    void showChest(std::int64_t victories);
};

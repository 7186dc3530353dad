// Won or lost: the great word, and how far it is to the chest for three victories. A tap goes on to Arena_result.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class Arena_over : public baseUI {
public:
    Arena_over(pvpScene& arena, bool won);

private:
    void showChest(std::int64_t victories);
};

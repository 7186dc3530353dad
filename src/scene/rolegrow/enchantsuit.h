// The suits that a role could wear: what he wears of each is in colour, and a whole one counts.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/enchantrules.h"

class enchantSuit : public baseUI {
public:
    enchantSuit(Node* scene, const GrowRole& role);

private:
    static Ref<Widget> rowOf(const enchanting::SuitPackage& package);
    static void fill(Node& line, const enchanting::SuitEntry& entry);
};

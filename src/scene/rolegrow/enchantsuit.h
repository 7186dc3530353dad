// The list of the suits (sets of matching gear) that a role can wear. Pieces that the role wears are in colour, the
// others are grey. A complete suit gives its bonuses.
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

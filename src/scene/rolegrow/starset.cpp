/*
 * Works out how far a role is on the way to its next star. starSet() looks up the step and the
 * equipment for the current star and stage, and classifies each piece with statusOf(). The result
 * is a snapshot that must be made again after a piece has been worn or crafted; only canPay()
 * reads the player's current stones and gold.
 */
#include "scene/rolegrow/starset.h"

#include "data/cfgloader.h"
#include "rules/cells.h"
#include "rules/gameconfigdata.h"
#include "tools/formulatools.h"

#include <algorithm>

namespace {

StarSet::Status statusOf(const Value& piece, const Value& worn)
{
    // The order decides: a worn piece counts as worn even if another lies in the bag, and a held
    // piece is not offered for crafting. A craftable piece that costs 500 becomes status_nothing
    // with 499 gold.
    if (worn.id() != 0)
        return StarSet::status_in;
    const PropState state = GetPropState(piece);
    if (state.state == PropState::Held || state.state == PropState::HeldAndCraftable)
        return StarSet::status_have;
    return state.state == PropState::Craftable && state.cost <= gPLAYER.getGold() ? StarSet::status_canCom
                                                                                  : StarSet::status_nothing;
}

// The role's level matters for wearing a piece, not for crafting it.
bool isWearable(const StarSet::Piece& piece) { return piece.status == StarSet::status_have && piece.isLevelReached; }
bool isCraftable(const StarSet::Piece& piece) { return piece.status == StarSet::status_canCom; }

} // namespace

StarStage starOf(const GrowRole& role)
{
    return {static_cast<int>(role.data["Star"].integer()), static_cast<int>(role.data["StarStage"].integer())};
}
std::string starText(const StarStage& stage) { return format("%d星%d级", stage.star, stage.stage); }

StarSet starSet(const GrowRole& role)
{
    const Value step = getUpStarDataBy(role.roleId(), starOf(role)), pieces = getEquipset(role.roleId(), starOf(role));
    StarSet set;
    std::vector<Value> craftable;
    set.stones = step["resourceNum"].number();
    set.gold = step["resourceGold"].number();
    if (!pieces.isRecord())
        logWarning("config error:equip set not find!!!");
    // Without a table row the list stays empty, which exists() reports.
    for (int slot = 1; slot <= gCon.Equipset_num && pieces.isRecord(); ++slot) {
        const Value id = pieces[format("equip%d", slot)];
        set.pieces.push_back({id, statusOf(id, cell(role.data["UpStageEquip"], slot)),
            cfg("object", id)["Equipment_level"].integer() <= role.data["Lev"].integer()});
        if (isCraftable(set.pieces.back()))
            craftable.push_back(id);
    }
    set.craftingGold = craftingCost(craftable);
    return set;
}

bool StarSet::isFilled() const
{
    // all_of() is true for an empty list, so without exists() a missing set would count as filled.
    return exists() && std::ranges::all_of(pieces, [](const Piece& piece) { return piece.status == status_in; });
}

bool StarSet::canBeFilled() const
{
    return exists() && std::ranges::all_of(pieces, [](const Piece& piece) {
        return piece.status == status_in || isWearable(piece);
    });
}

bool StarSet::canEquip() const { return firstWearable() || firstCraftable(); }

const StarSet::Piece* StarSet::findFirst(bool (*fits)(const Piece&)) const
{
    const auto found = std::ranges::find_if(pieces, fits);
    // The pointer leads into `pieces`, so it is valid only while this StarSet exists and its list
    // is unchanged.
    return found == pieces.end() ? nullptr : &*found;
}

const StarSet::Piece* StarSet::firstCraftable() const { return findFirst(isCraftable); }
const StarSet::Piece* StarSet::firstWearable() const { return findFirst(isWearable); }

bool StarSet::canPay() const { return stones <= gPLAYER.getEvolveStoneCount() && gold <= gPLAYER.getGold(); }

void showStars(Node& panel, const Value& roleId, StarStage stage)
{
    constexpr int lastSmall = 9;
    const bool seven = getRoleMaxNum(roleId) == 7;
    Node &longer = childNode(panel, "star_node"), &shorter = childNode(panel, "star_node_1");
    longer.setVisible(seven);
    shorter.setVisible(!seven);
    // Stage 2星4级 lights two large and four small stars.
    for (int star = 1; star <= (seven ? 7 : 6); ++star)
        childNode(seven ? longer : shorter, format("star_%d", star)).setVisible(star <= stage.star);
    for (int star = 1; star <= lastSmall; ++star)
        childNode(childNode(panel, "Panel_small_star"), format("small_star%d", star)).setVisible(star <= stage.stage);
}

/*
 * Keeps one chosen item id for each slot and mirrors the effects of two of the slots as icons.
 * candidates() filters the bag, choose() swaps the item together with its icon, and uids() looks
 * the choices up in the bag again. The order of buffs_ is the order of the icons on the field:
 * entry 0 belongs at NodeBuffPos_1.
 */
#include "scene/embattle/carry.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "scene/common/heroes/bufficon.h"

namespace {

std::vector<int> typesOf(CarriedItems::Place place)
{
    switch (place) {
    case CarriedItems::Mixture: return {gCon.ojbectType_Mixture};
    case CarriedItems::Food: return {gCon.ojbectType_Food};
    default: return {gCon.ojbectType_Medicament, gCon.ojbectType_BattleMixture};
    }
}

Value buffOf(const Value& item) { return cfg("object", item)["addBuff"]; }

} // namespace

Value CarriedItems::candidates(Place place) const
{
    const std::vector<int> types = typesOf(place);
    // An item chosen for one potion slot is not offered for the other. The remaining slots compare
    // with 0, which stands for no item.
    const Value other = place == Prop1 ? chosen_[Prop2] : place == Prop2 ? chosen_[Prop1] : Value(0);
    const Value found = Value::list();
    for (const Value& entry : sProps.value().items())
        if (std::ranges::find(types, cfg("object", entry["id"])["type"].integer()) != types.end()
            && entry["id"].id() != other.id())
            found.push(entry["id"]);
    return found;
}

void CarriedItems::choose(Place place, const Value& itemId)
{
    const bool hasBuff = place == Mixture || place == Food;
    // The old icon must go before chosen_ is overwritten, because the old item is what leads to
    // its effect. An itemId of 0 just empties the slot.
    if (hasBuff && chosen_[place].id())
        removeBuff(buffOf(chosen_[place]));
    chosen_[place] = itemId;
    if (hasBuff && itemId.id())
        addBuff(buffOf(itemId));
}

Value CarriedItems::uids() const
{
    // Empty slots and items that have left the bag are skipped, so a position in the result does
    // not tell the slot.
    const Value uids = Value::list();
    for (const Value& item : chosen_)
        if (const Value entry = item.id() ? sProps.getItemByMember("id", item) : Value(); entry.isRecord())
            uids.push(entry["uid"]);
    return uids;
}

void CarriedItems::addBuff(const Value& id)
{
    // Without an effect or a free place, neither an icon nor an entry is added. removeBuff()
    // accepts that an effect has no entry.
    const Node* place = field_->find(format("NodeBuffPos_%d", static_cast<int>(buffs_.size()) + 1));
    if (!id.id() || !place)
        return;
    buffIcon& icon = createWidget<buffIcon>(*field_);
    icon.setInfo(id);
    icon.node().setPosition(place->position());
    icon.addClickCallFun([](buffIcon& touched, TouchPhase phase) {
        if (phase == TouchPhase::Began)
            buffSimpleInfo::at(touched.node(), touched.buffId());
    });
    buffs_.push_back({id, Ref<Node>(&icon.node())});
}

// Removes the icon of an effect. The icons after it move up.
void CarriedItems::removeBuff(const Value& id)
{
    const auto removed = std::ranges::find_if(buffs_, [&id](const Buff& buff) { return buff.id.id() == id.id(); });
    if (removed == buffs_.end())
        return;
    removed->icon->remove();
    buffs_.erase(removed);
    // When the first of two icons is removed, the second becomes entry 0 and glides from
    // NodeBuffPos_2 to NodeBuffPos_1.
    for (std::size_t at = 0; at < buffs_.size(); ++at) {
        const Node& place = childNode(*field_, format("NodeBuffPos_%d", static_cast<int>(at) + 1));
        buffs_[at].icon->run(moveTo(0.2, place.position()));
    }
}

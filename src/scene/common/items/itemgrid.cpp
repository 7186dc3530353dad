/*
 * Shows entries as rows of five icons and remembers the selected one by its id, not by its
 * position. show() and choose() change the state and then refresh the list, which has fill() write
 * the rows from entries_ and chosen_. A tap on an icon selects its entry through choose() and then
 * tells the owner. onAttach() must have run first, because the other methods use list_.
 */
#include "scene/common/items/itemgrid.h"

#include "data/cfgloader.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/listviewex.h"

#include <algorithm>

namespace {

constexpr int perRow = 5;

} // namespace

void itemGrid::onAttach()
{
    list_ = &binding<listViewEx>(node());
    list_->setDataChangeCallback([this](Node& row, int number) { fill(row, number); });
}

void itemGrid::setMask(Node& up, Node& down) { list_->setMask(&up, &down); }
void itemGrid::jumpToTop() { list_->list().jumpToTop(); }

void itemGrid::show(const std::vector<Value>& entries)
{
    entries_ = entries;
    const auto same = std::ranges::find(entries_, chosen_["id"].id(),
        [](const Value& entry) { return entry["id"].id(); });
    // Takes the new entry, because its count may differ from the old one. If the id is gone, the
    // selection is cleared without a call of the owner's function.
    chosen_ = chosen_.missing() || same == entries_.end() ? Value() : *same;
    // Rounds up, so 11 entries need 3 rows and an empty list needs none.
    list_->setTotalNum((entries_.size() + perRow - 1) / perRow);
    list_->refresh();
}

void itemGrid::choose(const Value& entry)
{
    chosen_ = entry;
    list_->refresh();
}

void itemGrid::fill(Node& row, int number)
{
    for (int at = 0; at < perRow; ++at) {
        Node& place = childNode(row, format("obj%d", at + 1));
        // Row numbers start at 1. The first place in row 3 has index (3 - 1) * 5 + 0 = 10, which
        // is the eleventh entry.
        const std::size_t index = static_cast<std::size_t>((number - 1) * perRow + at);
        Label& level = child<Label>(row, format("level%d", at + 1));
        place.setVisible(index < entries_.size());
        level.setVisible(index < entries_.size());
        if (index >= entries_.size())
            continue;
        // A place that is filled again keeps its icon, so the handlers and the frame are added
        // just once.
        if (!place.findAttachment<propIcon>())
            bindIcon(place);
        const Value& entry = entries_[index];
        place.findAttachment<propIcon>()->setPropInfo(entry["id"], entry["count"]);
        const Value enchanted = cfg("object", entry["id"])["Enchantlevel"];
        // Shows the enchantment level, because some pieces of equipment differ only in this.
        level.setText(enchanted.integer() > 0 ? "lv." + enchanted.toText() : "");
        childNode(place, "chosen").setVisible(!chosen_.missing() && chosen_["id"].id() == entry["id"].id());
    }
}

void itemGrid::bindIcon(Node& place)
{
    propIcon& icon = binding<propIcon>(place);
    icon.clickScaleEnable(true, false);
    icon.setMoveClickEnable(false);
    icon.addPressOnCallFun([](propIcon& touched, TouchPhase phase) {
        if (phase == TouchPhase::Began)
            Prop_tips_UI::open(touched.PropId());
    });
    icon.onTap([this](const Value& id) {
        // Looks the entry up at the time of the tap, because the place may show another item by
        // then and the entry may be gone.
        const auto entry = std::ranges::find(entries_, id.id(),
            [](const Value& candidate) { return candidate["id"].id(); });
        if (entry == entries_.end())
            return;
        choose(*entry);
        // The copy keeps the function alive even if it calls onChoose() to replace itself.
        if (const auto function = onChoose_)
            function(chosen_);
    });
    Sprite& frame = place.create<Sprite>("theme/chosen.png");
    frame.setName("chosen");
    frame.setSize(122, 122);
    frame.setPosition(place.width() / 2, place.height() / 2);
}

Node* itemGrid::iconOf(const Value& entry) const
{
    // Rows count from 0 here, unlike in fill(): index 7 is in row 1 at `obj3`.
    for (std::size_t index = 0; index < entries_.size(); ++index)
        if (entries_[index]["id"].id() == entry["id"].id())
            if (Node* row = list_->list().rowOf(index / perRow))
                return &childNode(*row, format("obj%d", index % perRow + 1));
    return nullptr;
}

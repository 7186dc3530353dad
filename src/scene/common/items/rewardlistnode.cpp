/*
 * Builds two displays of rewards. The first clones a template cell for each pair and moves the
 * cells apart from a common middle, at distances that depend on their number. The second fills a
 * list view from its own first row, and its button starts a closing animation that ends with the
 * stored callback and the node's removal.
 */
#include "scene/common/items/rewardlistnode.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/propicon.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

#include <algorithm>

// Up to six rewards keep the full distances. Each further one narrows them by 10 and 12, so eight
// rewards start 124 apart and end 142 apart.
rewardListNode::Spacing rewardListNode::spacingOf(std::size_t count)
{
    const double beyond = count > 6 ? static_cast<double>(count - 6) : 0;
    return {144 - 10 * beyond, 166 - 12 * beyond};
}

void rewardListNode::setInfo(const Value& pairs)
{
    constexpr double spreadSeconds = 0.5;
    constexpr Vec2 middle{450, 100};
    Node& panel = getChildByName("Panel_mian");
    // The Ref keeps the template alive for cloning after it has left the panel.
    const Ref<Node> model(&child(panel, "Panel_item"));
    model->remove();
    const Spacing spread = spacingOf(pairs.size());
    for (int at = 0; at < static_cast<int>(pairs.size()); ++at) {
        Node& cell = panel.add(model->clone());
        const Vec2 centre{cell.width() / 2, cell.height() / 2};
        propIcon& icon = createWidget<propIcon>(cell);
        icon.setPropInfo(pairs[at][0], pairs[at][1]);
        icon.setItemCanEnable(false);
        icon.node().setPosition(centre);
        // Columns are centred on zero: three rewards get -1, 0 and 1, so they end at x 284, 450
        // and 616.
        const double column = at - (static_cast<double>(pairs.size()) - 1) / 2;
        cell.setPosition(middle + Vec2{column * spread.from, 0});
        cell.run(moveTo(spreadSeconds, middle + Vec2{column * spread.to, 0}));
        SP& sparkle = cell.add(SP::create("ui_0371"));
        sparkle.setPosition(centre);
        sparkle.setAnimation(0, "1");
    }
    for (const char* name : {"lineup", "linedown"}) {
        Node& line = child(panel, name);
        line.setOpacity(0);
        line.setVisible(true);
        line.run(fadeIn(spreadSeconds));
    }
    panel.run(scaleTo(spreadSeconds, 1.1));
}

// --- the list with a button ---

void rewardwithok::onAttach()
{
    Node &mask = getChildByName("mask"), &panel = getChildByName("panel");
    ListView& list = child<ListView>(child(panel, "bg"), "list");
    list.setItemTemplate(list.item(0));
    list.removeItems();
    mask.setOpacity(0);
    mask.run(fadeTo(0.2, 127.5));
    SCALE_OPEN(panel);
    child<Widget>(panel, "ok").onTap([this] {
        BUTTON_SOUND();
        close();
    });
}

void rewardwithok::setData(const Value& entries)
{
    ListView& list = child<ListView>(child(getChildByName("panel"), "bg"), "list");
    for (const Value& entry : entries.items()) {
        Node& item = list.pushNewItem();
        propClone& icon = createWidget<propClone>(item);
        icon.setInfo(entry["id"], entry["num"]);
        icon.node().setPosition(item.width() / 2, item.height() / 2 + 15);
        itemlook::showName(child<Label>(item, "name"), cfg("object", entry["id"]));
    }
    // Up to four entries shrink the list to their total width. An empty list has no item 0 to
    // measure.
    if (entries.size() <= 4 && !entries.empty())
        list.setSize(list.item(0)->width() * static_cast<double>(entries.size()), 130);
}

void rewardwithok::close()
{
    getChildByName("mask").run(fadeOut(0.2));
    SCALE_CLOSE(getChildByName("panel"), [this] {
        // The callback leaves the member before it runs, so it can't run twice. The removal comes
        // last because it may destroy this object.
        if (const auto closed = std::exchange(closed_, nullptr))
            closed();
        node().remove();
    });
}

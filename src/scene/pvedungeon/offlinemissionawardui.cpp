/*
 * Adds up rewards and shows them in two steps. The constructor fills the sums, builds each row
 * with hidden icons, schedules its reveal, and prepares a second set of icons in PanelAction for
 * the end. The button then swaps the list for that panel, and the box removes itself when the
 * animation is over. rows_ and flyingIcons_ only point to icons inside the box's own nodes.
 */
#include "scene/pvedungeon/offlinemissionawardui.h"

#include "common/spine.h"
#include "data/datadefine.h"
#include "rules/itemid.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

#include <algorithm>

// Items keep the order in which they first appear. The list {A, 2}, {gold, 100}, {A, 3} gives 100
// gold and a single item A with a count of 5.
SweepRewards::SweepRewards(const Value& rewards)
{
    for (const Value& reward : rewards.items()) {
        const double count = reward["count"].number();
        // The search runs anew for each reward, because push_back below can invalidate iterators
        // into `items`.
        const auto known = std::ranges::find_if(items,
            [&reward](const Item& item) { return item.id.id() == reward["id"].id(); });
        if (reward["id"].id() == ItemId::RoleExperience)
            exp += count;
        else if (reward["id"].id() == OBJID::GOLD)
            gold += count;
        else if (known != items.end())
            known->count += count;
        else
            items.push_back({reward["id"], count});
    }
}

double missionMapRewardUI::stepsFromMiddle(std::size_t at, std::size_t count)
{
    // Five items get the steps 0, -1, 1, -2, 2. Four items have none in the middle and get -0.5,
    // 0.5, -1.5, 1.5. Adding `count` to the parity makes the last item of a row land on the right
    // in both cases.
    const double side = (at + count) % 2 == 0 ? -1 : 1; // alternates between left and right
    return side * (count % 2 == 1 ? static_cast<double>((at + 1) / 2) : static_cast<double>(at / 2) + 0.5);
}

missionMapRewardUI::missionMapRewardUI(Node* scene, const SweepRewards& rewards)
    : baseUI("ui_pvedungeon/l_offlinemissionawardui", scene)
{
    // Longer than the reveal of a full row, which takes 0.2 s of scrolling and 5 * 0.1 s for the
    // icons, so that one row is complete before the next starts.
    constexpr double betweenRows = 0.8;
    Node& base = getChildByName("PanelBase");
    child<Label>(childNode(base, "ImageExpBg"), "TextNum").setText(Value(rewards.exp).toText());
    child<Label>(childNode(base, "ImageGoldBg"), "TextNum").setText(Value(rewards.gold).toText());
    child<Widget>(base, "ButtonSure").onTap([this] {
        BUTTON_SOUND();
        fly();
    });
    for (std::size_t row = 0; row < rewards.rows(); ++row) {
        addRow(rewards, row);
        after(betweenRows * static_cast<double>(row), [this, row] { reveal(row); });
    }
    // Has to happen here, because the box does not keep `rewards`. For the same reason, the
    // callbacks above capture only `this` and the row.
    prepareFlight(rewards);
}

void missionMapRewardUI::open(const SweepRewards& rewards)
{
    Node* scene = sceneFun.getCurScene();
    scene->add(make<missionMapRewardUI>(scene, rewards), LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

void missionMapRewardUI::addRow(const SweepRewards& rewards, std::size_t row)
{
    const std::size_t first = row * SweepRewards::perRow;
    // With 7 items, row 1 starts at item 5 and holds min(5, 2) = 2. `row` must be less than
    // rows(), or the unsigned subtraction could wrap around.
    const std::size_t count = std::min(SweepRewards::perRow, rewards.items.size() - first);
    const Ref<Widget> line = widgetLayout("ui_pvedungeon/n_offlinemissionawarditem");
    Node& panel = childNode(*line, "PanelBase");
    // Taken from the layout before the loop below moves these places.
    const double step = childNode(panel, "Prop_2").x() - childNode(panel, "Prop_1").x();
    std::vector<propIcon*> icons;
    for (std::size_t at = 0; at < SweepRewards::perRow; ++at) {
        Node& place = childNode(panel, format("Prop_%d", static_cast<int>(at) + 1));
        place.setVisible(false);
        if (at >= count)
            continue;
        place.setX(panel.width() / 2 + stepsFromMiddle(at, count) * step);
        propIcon& icon = binding<propIcon>(place);
        icon.setPropInfo(rewards.items[first + at].id, rewards.items[first + at].count);
        icon.clickScaleEnable(true, false);
        icon.onTap([](const Value& id) { Prop_tips_UI::open(id); });
        icons.push_back(&icon);
    }
    child<ListView>(getChildByName("PanelBase"), "ListView").push(line);
    // reveal uses the row number as an index into rows_, so rows have to be added in order,
    // starting at 0.
    rows_.push_back(std::move(icons));
}

void missionMapRewardUI::reveal(std::size_t row)
{
    constexpr double scrolling = 0.2, revealSeconds = 0.1;
    ListView& list = child<ListView>(getChildByName("PanelBase"), "ListView");
    list.placeItems();
    const double hidden = list.inner().height() - list.height();
    // Scrolls just far enough to show the bottom of this row. If the list is 300 high, its content
    // 600 and a row 120, row 3 ends at 480, and (480 - 300) / 300 gives 60 percent. The test for
    // `hidden` also prevents a division by zero.
    const double bottom = list.rowDistance() * static_cast<double>(row + 1);
    if (hidden > 0 && bottom > list.height())
        list.scrollTo(0, std::min(100.0, (bottom - list.height()) / hidden * 100), scrolling);
    // The first row needs no scrolling, so its icons start at once. Each further icon starts when
    // the one before it is done.
    double startDelay = row == 0 ? 0 : scrolling;
    for (propIcon* icon : rows_[row]) {
        Node& node = icon->node();
        // Read before the icon is enlarged, because the animation has to return to this scale.
        const double scale = node.scale();
        node.setOpacity(50);
        node.setScale(scale * 1.5);
        node.run(sequence({delay(startDelay), show(), together({fadeIn(revealSeconds), scaleTo(revealSeconds, scale)})}));
        startDelay += revealSeconds;
    }
}

// --- the end: all items in the middle, with sparkles ---

void missionMapRewardUI::prepareFlight(const SweepRewards& rewards)
{
    constexpr double columnDistance = 160, lineDistance = 140, frame = 80;
    Node& panel = getChildByName("PanelAction");
    // Centres the rows vertically: three rows lie at +140, 0 and -140 from the middle. The number
    // of rows becomes a double before 1 is subtracted, so that zero rows give -1 and not a huge
    // unsigned number.
    const double top = panel.height() / 2 + (static_cast<double>(rewards.rows()) - 1) * lineDistance / 2;
    for (std::size_t at = 0; at < rewards.items.size(); ++at) {
        const std::size_t row = at / SweepRewards::perRow;
        const std::size_t count = std::min(SweepRewards::perRow, rewards.items.size() - row * SweepRewards::perRow);
        propIcon& icon = createWidget<propIcon>(panel);
        icon.setPropInfo(rewards.items[at].id, rewards.items[at].count);
        icon.setItemCanEnable(false);
        icon.node().setPosition(panel.width() / 2 + stepsFromMiddle(at % SweepRewards::perRow, count) * columnDistance,
            top - lineDistance * static_cast<double>(row));
        flyingIcons_.push_back(&icon);
    }
    childNode(panel, "Sprite_Top").setY(top + frame);
    childNode(panel, "Sprite_Bottom")
        .setY(top - lineDistance * std::max(0.0, static_cast<double>(rewards.rows()) - 1) - frame);
}

void missionMapRewardUI::fly()
{
    constexpr double growing = 0.2, sparkling = 2, fading = 0.5;
    // This also hides ButtonSure, which lies inside PanelBase.
    getChildByName("PanelBase").setVisible(false);
    Node& panel = getChildByName("PanelAction");
    panel.setVisible(true);
    panel.setScale(0.1);
    // The sparkles are added only when the panel has its full size. remove() comes last, because
    // the steps before it still use the box and its icons.
    panel.run(sequence({scaleTo(growing, 1), [this, &panel] {
        for (const propIcon* icon : flyingIcons_) {
            SP& sparkle = panel.add(SP::create("ui_0371"), 1);
            sparkle.setPosition(icon->node().position());
            sparkle.setAnimation(0, "1");
        }
    }, delay(sparkling), fadeOut(fading), [this] { remove(); }}));
}

/*
 * Queues notices and starts them 0.2 seconds apart, so that they follow each other although their
 * animations overlap. push() adds the node to the scene at once, but hidden, and myUpdate() later
 * takes it from the queue and lets start() animate it. Every animation ends by removing its node.
 * The free functions build the nodes that callers push.
 */
#include "scene/common/catapult/catapult.h"

#include "rules/gameconfigdata.h"

#include "engine/director.h"

namespace {

// Marks attribute lines, so that they can still be found after they have left waiting_.
constexpr int lineTag = 999;
constexpr double secondsBetween = 0.2;

} // namespace

void catapult::push(const Ref<Node>& element, Kind kind)
{
    element->setVisible(false);
    element->setPosition(getChildByName("NodeOutPos").position());
    if (kind == AttributeLine)
        element->setTag(lineTag);
    node().add(element);
    waiting_.emplace_back(element, kind);
}

void catapult::removeAllElement()
{
    for (const auto& [element, kind] : std::exchange(waiting_, {}))
        element->remove();
    // Lines that are already playing are no longer in the queue, so they are removed by their tag.
    node().removeChildren(lineTag);
    node().setVisible(false);
    node().after(0.8, [node = &node()] { node->setVisible(true); });
}

void catapult::skipWaitingAttributes()
{
    // push() has already added these nodes to the scene, so they have to be removed there as well
    // as from the queue.
    std::erase_if(waiting_, [](const auto& notice) {
        if (notice.second == AttributeLine)
            notice.first->remove();
        return notice.second == AttributeLine;
    });
}

void catapult::myUpdate(double dt)
{
    if (waiting_.empty()) {
        // The first notice after an empty queue starts without a wait.
        time_ = 0;
        return;
    }
    if (time_ <= stepTime / 2) { // not "<= 0", because of rounding errors
        // This is a copy, because pop_front() destroys the entry while start() still needs the
        // element.
        const auto [element, kind] = waiting_.front();
        waiting_.pop_front();
        start(*element, kind);
        time_ = secondsBetween;
    }
    time_ = std::max(0.0, time_ - dt);
}

void catapult::start(Node& element, Kind kind)
{
    element.setVisible(true);
    switch (kind) {
    case AttributeLine:
        // The line pops up from nothing to 1.3 times its size, settles at 1, and rises by 80 and
        // then by 40 more while it fades. This takes 0.87 seconds in all.
        element.setScale(0);
        element.setOpacity(0);
        element.run(sequence({together({fadeIn(0.12), scaleTo(0.12, 1.3)}), scaleTo(0.1, 1), moveBy(0.5, {0, 80}),
            together({moveBy(0.15, {0, 40}), fadeOut(0.15)}), removeSelf()}));
        break;
    case TextBox: element.run(sequence({delay(0.8), fadeOut(0.2), removeSelf()})); break;
    case RisingText: element.run(sequence({moveBy(0.5, {0, 50}), removeSelf()})); break;
    }
}

std::string attributeChange(int id, double change)
{
    // Percentages are stored as fractions, so 0.015 becomes "+1.5%". Other values lose their
    // decimals: 12.9 becomes "+12", and -0.5 becomes "0". Negative numbers bring their own sign.
    const std::string number = gCon.AttrPercentTab(id) ? format("%3.1f%%", change * 100)
                                                       : format("%d", static_cast<std::int64_t>(change));
    return change >= 0 ? "+" + number : number;
}

Ref<Node> attributeLine(int id, double change)
{
    const Ref<Widget> element = widgetLayout("ui_common/catapult/n_elementattrinum");
    const Node& row = child(*element, "ListView");
    Label &name = child<Label>(row, "TextName"), &number = child<Label>(row, "TextNum");
    name.setText(gCon.AttriIdForName(id));
    number.setText(attributeChange(id, change));
    const double width = name.width() + number.width();
    // Centres name and number together around 0. With widths of 60 and 40, the name starts at -50
    // and the number at 10.
    double x = -width / 2;
    for (Label* label : {&name, &number}) {
        label->setOutline(2, {0, 0, 0});
        label->setColour(change >= 0 ? Colour(0, 255, 0) : Colour(255, 0, 0));
        label->setAnchor(0, 0.5);
        label->setPosition(x, 0);
        x += label->width();
    }
    return element;
}

Ref<Node> textBox(std::string_view text)
{
    constexpr double margin = 15;
    const Ref<Widget> element = widgetLayout("ui_common/catapult/n_elementtext1");
    Node& ground = child(*element, "ImageBg");
    Label& label = child<Label>(*element, "Text");
    label.setBox({ground.width() - 2 * margin, 0});
    label.setText(text);
    label.setPosition(ground.position());
    // The height is known only after the text has been wrapped to the width between the margins. A
    // text 40 high gives a box 70 high.
    ground.setSize(ground.width(), label.height() + 2 * margin);
    return element;
}

Ref<Node> risingText(std::string_view text)
{
    const Ref<Widget> element = widgetLayout("ui_common/catapult/n_elementtext2");
    Label& label = child<Label>(*element, "Text");
    label.setText(text);
    label.setOutline(2, {0, 0, 0});
    return element;
}

/*
 * Packs the amounts that are not 0 into the first lines of the clip node, then lays them out or
 * scrolls them. Call setInfo before slideShow, which depends on count_ and on the positions that
 * reset restores.
 */
#include "scene/task/taskreward.h"

#include "engine/label.h"

namespace {
constexpr int lines = 3;
}

void taskReward::reset()
{
    count_ = 0;
    for (int line = 1; line <= lines; ++line) {
        Node& node = childNode(clip(), format("Node_%d", line));
        node.stopActions();
        node.addOffset(node.basePosition() - node.position());
        node.setVisible(false);
    }
}

void taskReward::setInfo(double gold, double exp, double token)
{
    reset();
    const double amounts[] = {gold, exp, token};
    for (int kind = 0; kind < lines; ++kind) {
        if (amounts[kind] == 0)
            continue;
        // For gold 0, exp 50 and token 2, Node_1 shows exp, Node_2 shows token and count_ is 2.
        Node& line = childNode(clip(), format("Node_%d", ++count_));
        line.setVisible(true);
        // The icons "1" to "3" must be in the same order as `amounts`.
        for (int icon = 0; icon < lines; ++icon)
            childNode(line, std::to_string(icon + 1)).setVisible(icon == kind);
        child<Label>(line, "num").setText(Value(amounts[kind]).toText());
    }
}

void taskReward::slideShow(bool enable)
{
    constexpr double pauseSeconds = 3, moveSeconds = 0.5, apart = 118, nextLine = 56;
    clip().setClipping(enable);
    if (count_ < lines)
        return;
    if (!enable) { // all three amounts fit side by side
        for (int line = 1; line <= lines; ++line) {
            Node& node = childNode(clip(), format("Node_%d", line));
            node.addOffset(Vec2{(line - 1) * apart, 0} - node.position());
        }
        return;
    }
    // One round takes 3 + 0.5 + 3 + 0.5 = 7 seconds and ends where it began, so the lines don't
    // drift.
    for (int line = 1; line <= lines; ++line)
        childNode(clip(), format("Node_%d", line))
            .run(forever(sequence({delay(pauseSeconds), moveBy(moveSeconds, {0, nextLine}), delay(pauseSeconds),
                moveBy(moveSeconds, {0, -nextLine})})));
}

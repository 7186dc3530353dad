/*
 * Plays the reward of a finished task as a timed sequence. The constructor fills and hides the
 * amounts and the rows of items, then schedules the steps by adding up delays in seconds: the
 * amounts, the rows, and last the removal of the popup. The steps run after the constructor has
 * returned, so they work with rows_, scene_ and onEnd_ and not with its local variables. Even
 * without a reward the removal is 0.7 seconds away, which leaves the caller time to set the end
 * callback.
 */
#include "scene/task/taskfinishui.h"

#include "common/gfun.h"
#include "common/spine.h"
#include "core/corebasescene.h"
#include "engine/label.h"
#include "scene/common/items/propicon.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/mainui.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

namespace {

constexpr std::size_t perRow = 4;
constexpr double secondsBetween = 0.5;

Node& itemLine(const baseUI& popup, int row) { return popup.getChildByName(format("PanelPropLine%d", row + 1)); }

} // namespace

taskfinishui::taskfinishui(mainScene& scene, int taskType, std::int64_t taskId, const Value& reply)
    : baseUI("ui_task/l_taskfinishui", &scene), scene_(scene)
{
    constexpr double firstDelay = 0.2, afterRow = 2;
    const TaskFacts task(taskType, taskId);
    std::vector<Amount> shown;
    const Node& amounts = getChildByName("amounts");
    for (const Amount& entry : {Amount{&childNode(amounts, "SpriteToken"), task.token(), &mainScene::addToTokenAction},
             Amount{&childNode(amounts, "SpriteGold"), task.gold(), &mainScene::addToGoldAction},
             Amount{&childNode(amounts, "SpriteExp"), task.exp(), nullptr}}) {
        entry.node->setVisible(false);
        child<Label>(*entry.node, "TextNum").setText(Value(entry.amount).toText());
        // An amount of 0 stays hidden and takes up neither a place nor any time.
        if (entry.amount != 0)
            shown.push_back(entry);
    }
    placeAmounts(shown);
    std::vector<TaskFacts::RewardItem> items = task.rewardItems(reply["known"]);
    // After a choice, the other items are dropped before the rows are filled, so the remaining one
    // is centred.
    if (const Value itemId = reply["itemId"]; itemId.id() != 0)
        std::erase_if(items, [&itemId](const TaskFacts::RewardItem& item) { return item.id != itemId.id(); });
    placeItems(items);

    SP::playOnce(getChildByName("NodeTitleEffect"), "ui_0265", "1");

    double startDelay = firstDelay;
    // Goes backwards, from the amount placed last. Each step holds a copy of its entry, because
    // `shown` is gone by the time it runs. Three amounts appear at 0.2, 0.7 and 1.2 seconds, and
    // the items follow at 2.2.
    for (auto amount = shown.rbegin(); amount != shown.rend(); ++amount, startDelay += secondsBetween)
        after(startDelay, [this, entry = *amount] { revealAmount(entry); });
    startDelay += secondsBetween;
    for (int row = 0; row < 2; ++row)
        if (!rows_[row].empty()) {
            after(startDelay + row * secondsBetween, [this, row] { revealRow(row); });
            // Only the last filled row moves the end; otherwise the second row would start too
            // late. With rows at 2.2 and 2.7 the popup closes at 4.7, and with a single row at
            // 4.2.
            if (row == 1 || rows_[1].empty())
                startDelay += row * secondsBetween + afterRow;
        }
    after(startDelay, [this] { removeAndNotify(); });
}

// Places the amounts (diamonds, gold, experience) one below the other, centred at the position of the gold.
void taskfinishui::placeAmounts(const std::vector<Amount>& shown)
{
    const Node& amounts = getChildByName("amounts");
    const Vec2 first = childNode(amounts, "SpriteToken").position();
    const Vec2 middle = childNode(amounts, "SpriteGold").position();
    const double step = first.y - middle.y;
    // Spreads the amounts evenly around the middle: one is at 0 steps, two are at +0.5 and -0.5,
    // three at +1, 0 and -1.
    for (std::size_t at = 0; at < shown.size(); ++at)
        shown[at].node->setPosition(first.x,
            middle.y + step * (static_cast<double>(shown.size() - 1) / 2 - static_cast<double>(at)));
}

void taskfinishui::placeItems(const std::vector<TaskFacts::RewardItem>& items)
{
    for (int row = 0; row < 2; ++row) {
        Node& line = itemLine(*this, row);
        line.setVisible(false);
        const double first = childNode(line, "Prop_1").x(), step = childNode(line, "Prop_2").x() - first;
        const double middle = line.width() / 2;
        const std::size_t from = static_cast<std::size_t>(row) * perRow;
        // The inner min keeps the unsigned subtraction from wrapping round when there are fewer
        // items than `from`: 3 items are split into 3 and 0, and 6 into 4 and 2.
        const std::size_t count = std::min(perRow, items.size() - std::min(items.size(), from));
        for (std::size_t at = 0; at < perRow; ++at) {
            Node& node = childNode(line, format("Prop_%d", at + 1));
            node.setVisible(at < count);
            if (at >= count)
                continue;
            binding<propIcon>(node).setPropInfo(items[from + at].id, items[from + at].count);
            // Centres the row: two items are half a step to either side of the middle.
            node.setX(middle + step * (static_cast<double>(at) - static_cast<double>(count - 1) / 2));
            rows_[row].emplace_back(&node);
        }
    }
}

void taskfinishui::revealAmount(const Amount& amount)
{
    constexpr double growSeconds = 0.2, riseSeconds = 0.5, fadeSeconds = 0.3, height = 20;
    Node& node = *amount.node;
    // The effect plays in the parent, so it isn't scaled, moved or faded together with the amount.
    SP::playOnce(*node.parent(), "ui_0260", "1_2", node.position());
    node.setVisible(true);
    node.run(sequence({pressScaleTo(growSeconds, 0.6, 1.2), [&scene = scene_, fly = amount.fly, &node] {
                           if (!fly)
                               return gTime.registerEvent("expAdd", "mainScene");
                           // A clone flies, so the icon itself stays and fades out with its
                           // amount.
                           const Ref<Node> coin = childNode(node, "SpriteIcon").clone();
                           node.add(coin); // the coin starts its flight at the icon of this amount
                           (scene.*fly)(coin);
                       },
        pressScaleTo(growSeconds, 1.2, 1), moveBy(riseSeconds, {0, height}), fadeOut(fadeSeconds)}));
}

void taskfinishui::revealRow(int row)
{
    // The second row waits longer so that it carries on the rhythm of the first. If full rows
    // start at 2.2 and 2.7, the first sends its items off from 3.3 to 3.9 and the second from 4.1,
    // all 0.2 apart.
    constexpr double growSeconds = 0.2, riseSeconds = 0.5, height = 75, secondsBetweenItems = 0.2, first[] = {0.2, 0.5};
    Node& line = itemLine(*this, row);
    line.setVisible(true);
    line.run(sequence({pressScaleTo(growSeconds, 0.6, 1.2), pressScaleTo(growSeconds, 1.2, 1),
        moveBy(riseSeconds, {0, height}), [&line] { childNode(line, "SpritePropBg").run(fadeOut(0.5)); }}));
    double startDelay = growSeconds * 2 + riseSeconds + first[row];
    for (const Ref<Node>& icon : rows_[row]) {
        after(startDelay, [this, icon] { scene_.addToBagAction(icon); });
        startDelay += secondsBetweenItems;
    }
}

void taskfinishui::removeAndNotify()
{
    gFun.task->updateCurTask();
    scene_.mainui->freezeMoneyDisplay(false);
    // Keeps the popup alive until the end of this method, even if the callback drops other
    // references to it.
    const Ref<Node> self(this);
    if (onEnd_)
        onEnd_();
    remove();
}

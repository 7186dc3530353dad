/*
 * Helps screens to grey out nodes, scroll lists, and show texts, message boxes and version labels.
 * Boxes and moved nodes go to the current scene from `sceneFun`; the other functions work on the
 * node that they are given. `addGameInfoToScene` has to run before `refreshServerTime`, which
 * finds its label by name.
 */
#include "tools/scenetools.h"

#include "common/richtext.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "core/config.h"
#include "data/datadefine.h"
#include "data/gamesetting.h"
#include "extra/gameversion.h"
#include "rules/timeutil.h"
#include "scene/base/messageboxes.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

#include "engine/screen.h"
#include "native/device.h"

void GRAY_MAKER_ALL(Node& node) { node.setDescendantsGrey(true); }

void GRAY_CANCEL_All(Node& node)
{
    node.setGrey(false);
    node.setDescendantsGrey(false);
    // Clears both settings at every level, so that a grey set separately on a node further down
    // disappears too.
    for (const Ref<Node>& below : node.children())
        GRAY_CANCEL_All(*below);
}

void moveNodeToNewScene(Node& node)
{
    // Does nothing without a current scene, or if the node is already directly in it.
    if (Node* scene = sceneFun.getCurScene(); scene && node.parent() != scene)
        node.moveInto(*scene);
}

void DO_LISTVIEW(ListView& list, std::size_t selected)
{
    constexpr double speed = 1000;
    const Node* item = list.item(selected);
    const double range = list.inner().width() - list.width();
    // `range` is how far the list can scroll. At 0 or less everything fits, and the division below
    // would not work.
    if (!item || range <= 0)
        return;
    // Converts the item's edges to the visible part of the list, where 0 is the left border.
    // `inner().x()` becomes negative as the list scrolls.
    const double left = item->boundingBox().x + list.inner().x(), right = left + item->width();
    if (left >= 0 && right <= list.width())
        return;
    // Scrolls just far enough to bring the hidden edge to the border. With a list 500 wide,
    // contents 1200 wide at -100 and an item from 600 to 750, `right` is 650 and `offset` 150. The
    // target is (150 + 100) / 700, about 36 %, reached in 0.15 seconds.
    const double offset = left <= 0 ? left : right - list.width();
    list.scrollTo((offset - list.inner().x()) / range * 100, 0, std::abs(offset) / speed);
}

richText& createFontForNode(Node& parent, std::string_view text, double interval, std::function<void()> done)
{
    const Ref<richText> made = richText::create(35, {}, {1066.67, 650}, 13);
    made->setStringWithKeyword(text);
    made->enableOutline({0, 0, 0}, 2);
    made->setAnchor(0.5, 0.5);
    made->setPosition(canvasSize.width / 2, canvasSize.height / 4);
    made->showOneByOne(interval, std::move(done));
    return parent.add(made, LOCAL_ZORDER_SCENE_UI_TOP);
}

void SHOW_GOLDEN_NOT_ENOUGH()
{
    const auto box = make<golden_not_enough_box>();
    sceneFun.getCurScene()->add(box, LOCAL_ZORDER_KEZUAN_NOT_ENOUGH);
}

void showGetRewardBox(const Value& list)
{
    const Value pairs = Value::list();
    // The effect screen expects pairs of id and count instead of records.
    for (const Value& entry : list.items())
        pairs.push(Value::list({entry["id"], entry["count"]}));
    screens::show("get_reward_effect", Value::record({{"list", pairs}}));
}

// --- versions ---

namespace {

Label& corner(Node& parent, std::string_view text, Vec2 place, Vec2 anchor)
{
    Label& label = parent.add(make<Label>(text, 18), LOCAL_ZORER_BLINDS + 1);
    label.setAnchor(anchor);
    label.setPosition(place);
    return label;
}

} // namespace

void addGameInfoToScene(Node& scene)
{
    if (!MY_SHOW_SVN_VERSION)
        return;
    constexpr Vec2 topLeft{0, 1}, topRight{1, 1};
    // Places the labels relative to the visible band, so they stay within it.
    const Rect band = screen::visibleBand();
    const double top = band.top() - 20, right = band.right() - 10;
    corner(scene, format("SVN线上版本号:%d", SVN_CLIENT_VERSION), {right, top}, topRight);
    corner(scene, format("SVN本地版本号:%d", SVN_CURRENT_CLIENT_VERSION), {right, top - 25}, topRight);
    corner(scene, "", {right, top - 50}, topRight);
    Label& time = corner(scene, "服务器时间：", {0, top}, topLeft);
    // A child of the caption, placed at its right end. `refreshServerTime` searches for this name,
    // so both must be changed together.
    corner(time, "", {time.width(), 0}, {0, 0}).setName("serverTime");
    if (const Value name = AccountData["ItemData"]["ServerName"]; !name.isNull())
        corner(scene, "当前服务器：" + name.toText(), {0, top - 25}, topLeft);
    // The two versions of the server are shown only on Windows, and only if the account data
    // contains them.
    if (native::platform() != "windows" || AccountData["cfgVer"].isNull())
        return;
    corner(scene, "服务器脚本版本号：" + AccountData["cfgVer"].toText(), {300, top}, topLeft);
    corner(scene, "服务器执行程序版本号：" + AccountData["exeVer"].toText(), {300, top - 30}, topLeft);
}

void refreshServerTime(Node& scene)
{
    if (!MY_SHOW_SVN_VERSION)
        return;
    if (const auto label = dynamic_cast<Label*>(scene.findDeep("serverTime")))
        label->setText(TimeUtil::fmtTime(gTime.getServerTime()));
}

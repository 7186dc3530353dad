#include "common/gotosw.h"
#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/activeness.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "scene/active/specialgoods.h"
#include "scene/base/basescene.h"
#include "scene/common/items/gotpropsui.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/sprite.h"
#include "engine/tapguard.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

constexpr std::int64_t upgradeCard = 66;
constexpr int hiddenTask = 6; // id of a daily task that gives points, but is not shown on the board

Value record() { return gROLEDATA["DataBuff"]["EverydayActive"]; }
bool isDone(const Value& task) { return activeness::isTaskDone(record()["Cards"], task); }
bool isOpen(const Value& task) { return isCanClickSystemByType(static_cast<int>(task["system"].integer())); }

// Opens the screen on which a daily task can be done. `target` is the task's `goto_type`.
void openTaskScreen(std::int64_t target)
{
    switch (target) {
    case 1: gotoShouShiZhiZao(); break;
    case 2: gotoMallByType(MALL_PAGE_TYPE::ADVICE); break;
    case 3: gotoRoleGrowByUidAndType({}, true, RoleGrowTypeEnum::FUMO); break;
    case 4: gotoFriend(); break;
    case 5: gotoRestaurantChen(); break;
    case 6: gotoTopBarFunctionByType(TopBarFunctionType::HUAN_JING); break;
    case 7: goArena(1); break;
    case 8: gotoArchaeology(); break;
    case 9: gotoTwoDoor(); break;
    case 10: gotoYuanZheng(); break;
    case 11: gotoPveDungeonByMapId(dungeon::getCurrMapIdByType(DUNGEON_TYPE::NORMAL)); break;
    case 12: gotoDianjinshou(); break;
    default: break;
    }
}

} // namespace

// The daily tasks, shown as sheets on a board. Each finished task gives points, shown as oil that fills a lamp. The
// points open five chests.
class everydayActiveScene : public baseScene {
public:
    everydayActiveScene();
    void update(double dt) override;

private:
    Node& part(std::string_view name) const { return child(getChildByName("main"), name); }
    Node& sheet(std::size_t at) const { return part(format("card_%d", at + 1)); }
    void load();
    void show();
    void sortTasks();
    void fill(Node& sheet, const Value& task);
    void showChests();
    void pressChest(int chest);
    void claim(int chest);
    void upgrade();
    void flyOilDrop(const Node& from);
    double points() const { return activeness::points(record()["Cards"], cfg("everyday_active")); }

    static constexpr std::size_t sheets = 11;
    std::vector<Value> tasks_; // the daily tasks, in the order in which their paper sheets hang on the board
    Value chosen_;
    std::set<std::int64_t> shownAsDone_; // ids of the tasks that were already shown as finished
    bool isFilled_ = false;
    goldAndToken* money_ = nullptr;
};

const screens::Registered<everydayActiveScene> registered("Every_Day_Activity_scene");

everydayActiveScene::everydayActiveScene() : baseScene("ui_everydayactive/s_everydayactive_scene")
{
    setName("Every_Day_Activity_scene");
    money_ = &binding<goldAndToken>(getChildByName("money"));
    getChildByName<Widget>("close").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    show();
    for (std::size_t at = 0; at < sheets; ++at) {
        dynamic_cast<Widget&>(sheet(at)).onTap([this, at] {
            BUTTON_SOUND();
            chosen_ = tasks_[at]["id"];
            show();
        });
        child<Widget>(sheet(at), "go").onTap([this, at] {
            GO_CLICK_SOUND();
            openTaskScreen(tasks_[at]["goto_type"].integer());
        });
    }
    for (int chest = 1; chest <= activeness::chestCount; ++chest) {
        Node& place = part(format("chest_%d", chest));
        child<Sprite>(place, "chest").setPicture(format("images/duty/chest-%d.png", chest));
        child<Label>(child(place, "need"), "num")
            .setText(Value(activeness::pointsForChest(cfg("everyday_active_require", 1), chest)).toText());
        dynamic_cast<Widget&>(place).onTap([this, chest] {
            BUTTON_SOUND();
            pressChest(chest);
        });
    }
    child<Widget>(part("upgrade"), "use").onTap([this] {
        BUTTON_SOUND();
        upgrade();
    });
    child<Widget>(part("upgrade"), "add").onTap([this] {
        BUTTON_SOUND();
        offerSpecialGoods(*this, upgradeCard, "要买一张活跃升级卡吗？", [this] { show(); });
    });
    keepUpToDate(*this, [this] { load(); });
}

// Updates the bar that shows the player's points from daily tasks. The bar fills slowly, so that the player can see how
// the points increase.
void everydayActiveScene::update(double dt)
{
    constexpr double percentPerSecond = 60;
    baseScene::update(dt);
    LoadingBar& fill = child<LoadingBar>(part("bar"), "fill");
    const auto required = activeness::pointsForChest(cfg("everyday_active_require", 1), activeness::chestCount);
    const double full = 100 * std::min(1.0, points() / required);
    if (fill.percent() < full)
        fill.setPercent(std::min(full, fill.percent() + percentPerSecond * dt));
    else
        fill.setPercent(full);
}

void everydayActiveScene::load()
{
    gNet.request(
        *this, Value::record({{"cmd", CLI_LOAD_EVERYDAY_ACTIVE_DATA}}), [this](const Value&) { show(); },
        GameConnection::withoutLock);
}

// Sorts the daily tasks. Tasks that need a higher level come last. If the chosen task is finished, chooses the first
// task that can be done now.
void everydayActiveScene::sortTasks()
{
    tasks_.clear();
    for (const Value& id : cfg("everyday_active").keysById())
        if (id.id() != hiddenTask)
            tasks_.push_back(cfg("everyday_active", id));
    std::ranges::stable_sort(tasks_, {}, [](const Value& task) {
        const Value system = getSystemFunctionValue(static_cast<int>(task["system"].integer()));
        return isOpen(task) ? 0 : system["clickLevel"].integer();
    });
    const auto open = [](const Value& task) { return isOpen(task) && !isDone(task); };
    const auto chosen = std::ranges::find_if(tasks_, [this](const Value& task) { return task["id"] == chosen_; });
    if (chosen == tasks_.end() || !open(*chosen)) {
        const auto first = std::ranges::find_if(tasks_, open);
        chosen_ = first == tasks_.end() ? Value() : (*first)["id"];
    }
}

void everydayActiveScene::show()
{
    sortTasks();
    for (std::size_t at = 0; at < sheets; ++at) {
        sheet(at).setVisible(at < tasks_.size());
        if (at < tasks_.size())
            fill(sheet(at), tasks_[at]);
    }
    isFilled_ = true;
    child<Label>(part("upgrade"), "num").setText(Value(getHavePropNum(upgradeCard)).toText());
    child<Label>(getChildByName("main"), "active").setText(Value(points()).toText());
    showChests();
    money_->updateInfo();
}

void everydayActiveScene::fill(Node& sheet, const Value& task)
{
    constexpr Colour green{0x3a, 0x8a, 0x3a}, brown{0x7a, 0x56, 0x38};
    const bool done = isDone(task), open = isOpen(task), chosen = task["id"] == chosen_;
    const char* const background = chosen
        ? "images/ui/everydayactive/item_selected_bg%d.png"
        : "images/ui/everydayactive/item_bg%d.png";
    child<Sprite>(sheet, "bg").setPicture(format(background, task["quality"].integer() + (done ? 1 : 0)));
    child<Sprite>(sheet, "icon").setPicture("images/ui/mainUI/" + task["icon"].text());
    child<Label>(sheet, "value").setText("+" + task["active_value"].toText());
    child<Label>(sheet, "name").setText(task["name"].toText());
    const auto stateText = [&]() -> std::string {
        if (done)
            return "完成";
        if (!open)
            return getSystemFunctionValue(static_cast<int>(task["system"].integer()))["clickLevel"].toText() + "级开启";
        const Value card = record()["Cards"][task["id"].toText()];
        return format("%d/%d次", card["curr"].integer(), task["quality_value1"].integer());
    };
    Label& count = child<Label>(sheet, "num");
    count.setText(stateText());
    count.setColour(done ? green : brown);
    const bool hasLink = chosen && open && !done && task["goto_type"].integer() != 0;
    count.setVisible(!hasLink);
    child(sheet, "go").setVisible(hasLink);
    child(sheet, "icon").setGrey(!open);
    if (!done)
        shownAsDone_.erase(task["id"].id()); // a new day has begun
    else if (shownAsDone_.insert(task["id"].id()).second && isFilled_)
        flyOilDrop(child(sheet, "drop"));
}

// Shows that a finished task has given points: a drop of oil flies from the task to the lamp, which is filled by the
// points.
void everydayActiveScene::flyOilDrop(const Node& from)
{
    constexpr double flySeconds = 0.5;
    Node& main = getChildByName("main");
    const Ref<Node> drop = from.clone();
    Node& flying = main.add(drop, 10);
    flying.setPosition(main.fromScreen(from.centreInScreenSpace()));
    flying.run(sequence({moveTo(flySeconds, part("lamp").position()).ease(sineIn), [] { TICK_SOUND(); }, removeSelf()}));
}

// --- chests ---

void everydayActiveScene::showChests()
{
    const auto taken = record()["lingQu"].integer();
    const int reached = activeness::lastReachedChest(cfg("everyday_active_require", 1), points());
    for (int chest = 1; chest <= activeness::chestCount; ++chest) {
        Node& place = part(format("chest_%d", chest));
        child(place, "got").setVisible(chest <= taken);
        Node &get = child(place, "get"), &picture = child(place, "chest");
        const bool canOpen = chest > taken && chest <= reached;
        if (canOpen && !get.visible()) // shakes the chest once, as soon as it can be opened
            picture.run(sequence({rotateTo(0.06, -8), rotateTo(0.12, 8), rotateTo(0.12, -8), rotateTo(0.06, 0)}));
        get.setVisible(canOpen);
    }
}

void everydayActiveScene::pressChest(int chest)
{
    const auto taken = record()["lingQu"].integer();
    const int reached = activeness::lastReachedChest(cfg("everyday_active_require", 1), points());
    if (chest == taken + 1 && chest <= reached)
        return claim(chest);
    if (chest > taken && chest <= reached) // the server gives the chests only in their order
        return sceneFun.toast("请先领取前面的宝箱");
    showChest("images/ui/everydayactive/title.png",
        chestItems(cfg("everyday_active_require", 1)[format("re%d", chest)]), chest <= taken ? Taken : Closed, {});
}

void everydayActiveScene::claim(int chest)
{
    gNet.request(*this, Value::record({{"cmd", CLI_GET_EVERYDAY_ACTIVE_REWARD}, {"id", chest}}),
        [this, chest](const Value& reply) {
            if (isSuccess(reply)) {
                CHESTS_SOUND();
                showGetRewardBox(chestItems(cfg("everyday_active_require", 1)[format("re%d", chest)]));
            }
            load();
        });
}

// --- using an item that finishes the chosen task at once ---

void everydayActiveScene::upgrade()
{
    if (chosen_.missing())
        return sceneFun.toast("能做的都做完了");
    if (getHavePropNum(upgradeCard) < 1)
        return offerSpecialGoods(*this, upgradeCard, "活跃升级卡不足，要买一张吗？", [this] { show(); });
    gNet.request(*this, Value::record({{"cmd", CLI_UPGRAD_EVERYDAY_ACTIVE_TASK}, {"ssid", chosen_}}),
        [this](const Value&) {
            // The page now chooses the next task by itself. A second quick tap would use another item for it.
            tapGuard().ignoreQuickTaps();
            load();
        });
}

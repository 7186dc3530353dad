/*
 * Shows a loading screen with a random picture and tip, prepares what a battle needs, then
 * replaces itself with the battle scene. Work starts when the event "dstScene" delivers the target
 * scene, its data and a list of resources. beginLoadRes() and load() then work through that list
 * one entry per timer callback, with curIndex as the position. UpatePercent() draws the progress
 * and, at 100 percent, schedules open().
 */
#include "scene/battle/battleloading/battleloadingscene.h"

#include "common/screens.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "scene/battle/battlebase.h"
#include "scene/scenefun.h"

#include "native/device.h"

namespace {

constexpr int backgrounds = 7;
constexpr double toastDelay = 0.2;

// Tables that are loaded again before a battle, because an update may have changed them since the game was started.
constexpr const char* changeList[] = {"rolelist", "buff", "cflist", "skill", "mission", "enemyWave", "missiontalk",
    "object", "roleLevel", "monsterattribute", "skillLevelTransform", "skillReplacement", "talent", "commondata",
    "attribultSet", "inherit", "StrengthenMaster", "glyphs", "huanhua", "Additiona", "BOSSlevel", "extraattribute",
    "newstargrowset", "newstargrow", "newstagegrow", "roleattribute", "Roleexclusive", "suit", "suitEquip",
    "specializationlist"};

} // namespace

battleLoadingScene::battleLoadingScene() : baseScene("ui_battleLoading/battleScene")
{
    setName("battleLoadingScene");
    getChildByName<ImageView>("bg")
        .setPicture(format("images/loading/%d.jpg", base::visualRandom().integer(1, backgrounds)));
    child<Label>(getChildByName("ldbg"), "desc").setText(getDesc());
    UpatePercent();
}

// Picks one row at random by counting through the table. With an empty table the range is still
// valid (0 to 0), the loop finds nothing and the text is empty.
std::string battleLoadingScene::getDesc()
{
    const Value tips = cfg("loadingdesc");
    const auto count = std::max<std::int64_t>(1, static_cast<std::int64_t>(tips.size()));
    const auto chosen = base::visualRandom().integer(0, count - 1);
    std::int64_t at = 0;
    for (const Value& tip : tips.items())
        if (at++ == chosen)
            return tip["desc"].text();
    return "";
}

void battleLoadingScene::dispatchEvent(std::string_view name, const Value& request)
{
    if (name != "dstScene" || ready)
        return baseScene::dispatchEvent(name, request);
    sceneFile = request["str"].text();
    sceneData = request["data"];
    // Cloned because table names are appended below, which must not change the sender's list.
    resList = request["roleList"].isList() ? request["roleList"].clone() : Value::list();
    if (!request["isNewbie"].boolean() && native::platform() != "windows")
        for (const char* table : changeList)
            resList.push(table);
    beginLoadRes();
}

void battleLoadingScene::beginLoadRes()
{
    // With 40 entries and curIndex at 10, this gives 25. An empty list counts as finished, which
    // also avoids dividing by zero.
    percent = resList.empty() ? 100 : static_cast<double>(curIndex) * 100 / static_cast<double>(resList.size());
    UpatePercent();
    if (percent < 100)
        after(0, [this] {
            load(resList[curIndex++]);
            beginLoadRes();
        });
}

// A text entry names a table to reload; other entries are looked up as `rolelist` ids and skipped
// if there is no such row.
void battleLoadingScene::load(const Value& item)
{
    if (item.isText()) {
        reloadCfgTable(item.view());
        // Cached rows could otherwise still hold values from before the reload.
        battle::clearRowCache();
    } else if (const Value row = cfg("rolelist", item); row.isRecord()) {
        // Adds an invisible figure, which keeps the skeleton in memory until the battle creates its own.
        add(SP::create("-" + row["res"][0].toText())).setVisible(false);
    }
}

void battleLoadingScene::UpatePercent()
{
    const Node& ground = getChildByName("ldbg");
    LoadingBar& bar = child<LoadingBar>(ground, "LoadingBar");
    bar.setPercent(percent);
    child(bar, "light").setX(bar.width() * percent / 100);
    child<Label>(ground, "num").setText(format("%d%%", static_cast<int>(percent)));
    // `ready` lets open() be scheduled only once.
    if (percent >= 100 && !std::exchange(ready, true))
        after(0.1, [this] { open(); });
}

void battleLoadingScene::open()
{
    // Must come before the scene is created, so that random numbers drawn during its creation
    // already use the new seed.
    battle::random.reseed(base::gameRandom().next());
    bool made = false;
    try {
        made = screens::replace(sceneFile, sceneData);
    } catch (const std::exception& error) {
        logError("cannot open the battle %s: %s", sceneFile, error.what());
    }
    if (made)
        return;
    sceneFun.popScene();
    // Uses the director's timer and captures nothing, so the message does not depend on the scene
    // just popped.
    director().after(toastDelay, [] { sceneFun.toast("战斗加载失败，请稍后再试"); });
}

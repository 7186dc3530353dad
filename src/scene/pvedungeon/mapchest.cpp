/*
 * Finds out whether a chest can be claimed, shows its reward in a box and sends the claim. A star
 * chest is marked as taken only after the server has confirmed it, whereas the chest of a stage
 * sends its command and closes the box at once. `Map_chest` creates its animation in `onAttach`,
 * which must run before `setChest`.
 */
#include "scene/pvedungeon/mapchest.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "rules/rewards.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

ChestState starChestState(const Value& map)
{
    const Value record = sMissionMap.getItemByKey(map["id"].toText());
    if (record["isGetRewards"].integer() == 1)
        return Taken;
    const dungeon::Id id = map["id"].id();
    const bool hasAllStars = dungeon::getMissionMapStarNum(id) >= dungeon::getMissionMapStarMax(id);
    // A map without a record stays closed, whatever its star counts are.
    return record.isRecord() && hasAllStars ? Claimable : Closed;
}

void showStarChest(const Value& map, Node& owner, std::function<void()> onClaimed)
{
    // The reply can arrive after the map's item or the box has gone, so both are held weakly and
    // tested before use.
    const auto claim = [map, weakOwner = Weak<Node>(&owner), claimed = std::move(onClaimed)](gotPropsUI& box) {
        const Value request = Value::record({{"cmd", CLI_PVEDUNGEON_GETREWARD}, {"missionMapId", map["id"]}});
        gNet.request(*sceneFun.getCurScene(), request,
            [map, weakOwner, claimed, box = Weak<gotPropsUI>(&box)](const Value& reply) {
                if (isSuccess(reply)) {
                    // Must precede `claimed`, whose redraw asks `starChestState` again and hides
                    // the chest in the map list.
                    sMissionMap.getItemByKey(map["id"].toText()).set("isGetRewards", 1);
                    if (weakOwner)
                        claimed();
                }
                if (box)
                    isSuccess(reply) ? box->gotAction() : box->closeUI();
            });
    };
    showChest("images/ui/pvedungeon/image30.png", chestItems(map["awardProps"]), starChestState(map), claim);
}

void Map_chest::onAttach()
{
    Widget& panel = getChildByName<Widget>("Panel_main");
    chest_ = &panel.add(SP::create("ui_0030"));
    chest_->setPosition(panel.width() / 2, panel.height() / 2);
    panel.setSwallows(false);
    panel.onTap([this] { handleTap(); });
}

void Map_chest::setChest(const Value& missionId)
{
    // The chest's state is the index, so this order must match the values of `ChestState`.
    constexpr const char* animations[] = {"1_1", "1_3", "1_2"};
    missionId_ = missionId;
    chest_->setAnimation(0, animations[dungeon::getMissionChestState(missionId.id())], true);
}

void Map_chest::handleTap()
{
    BUTTON_SOUND();
    // The id is copied into the callback, which therefore doesn't depend on this chest while the
    // box is open.
    showChest("images/ui/pvedungeon/33.png", chestItems(cfg("mission", missionId_)["mapchest"]),
        dungeon::getMissionChestState(missionId_.id()), [id = missionId_](gotPropsUI& box) {
            gNet.SendPack(Value::record({{"cmd", CLI_FUBEN_BAOXIANG_LINGQU}, {"id", id}}));
            box.closeUI();
        });
}

/*
 * Shows one campaign map: its stages, chests, clouds and controls. setMissionId chooses the row of
 * the table, and updateUI rebuilds the picture from it, refreshes the counters and scrolls to the
 * stage that matters now. refresh keeps the map current: it rebuilds only if progress() differs
 * from the text stored by the last build, and otherwise updates just counts and buttons. picture_
 * and the widgets in it are replaced by every build, so the other methods look stages and chests
 * up again through the names of their anchors.
 */
#include "scene/pvedungeon/stagemap.h"

#include "common/gotosw.h"
#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "refresh/refreshnode.h"
#include "rules/dungeon.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/buytimes.h"
#include "scene/pvedungeon/mapchest.h"
#include "scene/pvedungeon/missionnode.h"
#include "scene/pvedungeon/pvedungeonscene.h"
#include "scene/scenefun.h"

#include "base/random.h"
#include "engine/particles.h"
#include "engine/scroll.h"

namespace {

// These numbers must fit the names in the layouts: Node_1 to Node_15 for stages, Node_box_1 to
// Node_box_5 for chests (15 / 3), and ImageYun_1 to ImageYun_3 for clouds.
constexpr int stagesPerMap = 15, stagesPerChest = 3, cloudCount = 3;

// The two moves cancel each other out, so the node does not wander. Because they are relative,
// they can run together with the moves in slideControlsIn.
void floatUpAndDown(Node& node)
{
    node.run(forever(sequence({moveBy(2, {0, 10}).ease(sineInOut), moveBy(2, {0, -10}).ease(sineInOut)})));
}

void showAsNight(Node& land)
{
    childNode(land, "MapBg").setTint({120, 122, 200});
    // The z of 2000 puts the light and the particles in front of the stages, whose z is 1000 minus
    // their height on the map.
    SP& moonlight = land.add(SP::create("ui_0102"), 2000);
    moonlight.setPosition(640, 360);
    moonlight.setAnimation(0, "1", true);
    land.add(make<Particles>("particle/guanqiatitu.plist"), 2000).setPosition(land.width() / 2, land.height() / 2);
}

void addLight(Node& node, std::string_view name, double z)
{
    SP& light = node.add(SP::create(name), z);
    light.setPosition(node.width() / 2, node.height() / 2);
    light.setAnimation(0, "1", true);
}

} // namespace

mapUI::mapUI(pveDungeonScene& scene, const Value& mapId)
    : baseUI("ui_pvedungeon/l_missionmapui", &scene), scene_(&scene)
{
    Node& box = getChildByName("PanelBox");
    addLight(childNode(box, "RewardBoxEnable"), "ui_0378", 1);
    addLight(childNode(box, "ImageBoxBg"), "ui_0377", -1);
    bindButtons();
    // Must be read before setMissionId, which sets the opacity to 0 for the entry animation. Read
    // later, it would be 0 and the mist would fade in to nothing.
    mistOpacity_ = getChildByName("PanelYun").opacity();
    addLight(getChildByName("Button_goblin"), "ui_0029", -1);
    setMissionId(mapId);
    driftClouds();
    floatUpAndDown(box);
    floatUpAndDown(getChildByName("ButtonRoleFun"));
    // Comes after setMissionId, because refresh needs row_ and picture_.
    keepUpToDate(*this, [this] { refresh(); });
}

void mapUI::bindButtons()
{
    onTapWithZoom(getChildByName<Widget>("ButtonBack"), [this] {
        dungeon_data.clearGuideMissionInfo();
        // guidedStage_ is a copy from the last updateUI and is still set after the guide was
        // cleared above. A guided player returns to the screen that led here, all others to the
        // list of chapters.
        if (!guidedStage_.isNull())
            return sceneFun.popScene();
        scene_->showChapterListUI(0);
        scene_->hideMissionMapUI();
    });
    onTapWithZoom(child<Widget>(getChildByName("Panel_count"), "ButtonAddTime"), [] {
        if (gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number() >= rule("shuaBenCountMax"))
            return sceneFun.toast("副本次数已达上限！");
        promptBoxBuyTimeUI();
    });
    getChildByName<Widget>("ButtonRoleFun").onTouch([](Widget& heroes, TouchPhase phase) {
        // A finger that moves changes nothing. Any end of the touch restores the size and the
        // animation, but only Ended opens the other screen, so a cancelled touch has no effect.
        if (phase == TouchPhase::Moved)
            return;
        const bool pressed = phase == TouchPhase::Began;
        heroes.setPressScale(pressed ? 1.2 : 1);
        child<SP>(heroes, "helmet").setAnimation(0, pressed ? "dong" : "static", true);
        if (phase != TouchPhase::Ended)
            return;
        BUTTON_SOUND();
        gotoRoleGrowByUidAndType({}, true);
    });
    onTapWithZoom(getChildByName<Widget>("Button_goblin"), [this] { gotGoblinMallByMapid(row_["id"]); });
    onTapWithZoom(
        getChildByName<Widget>("PanelBox"),
        [this] { showStarChest(row_, *this, [this] { updateStarChest(); }); }, 1.05);
}

void mapUI::refresh()
{
    if (progress() != shownProgress_) // the player has won a stage on another screen
        return updateUI(false);
    updateCount();
    updateButtons();
}

// Returns a text with the stars of all stages. It changes if a stage opens or gets more stars.
std::string mapUI::progress() const
{
    // Stages with 3 stars, with 0 stars and without a record give "30-". Winning the second with 2
    // stars changes this to "32-". Empty slots also add "-", which keeps the length fixed.
    std::string stars;
    for (int slot = 1; slot <= stagesPerMap; ++slot) {
        const Value record = sMission.getItemByKey(row_[format("MissionId%d", slot)].toText());
        stars += record.isRecord() ? record["getStarNum"].toText() : "-";
    }
    return stars;
}

void mapUI::setMissionId(const Value& mapId)
{
    row_ = cfg("chapterMap", mapId);
    updateUI(true);
}

void mapUI::updateUI(bool enters)
{
    // The guide has to be read before build, which passes it to the stages, and before
    // scrollToNextStage and updateButtons. Scrolling in turn needs the picture that build creates.
    guidedStage_ = dungeon_data.GuideMissionInfo["missionId"];
    build();
    updateStarChest();
    updateCount();
    updateButtons();
    scrollToNextStage();
    if (enters)
        slideControlsIn();
}

// Fades the map in, and then slides the controls in from the edges.
void mapUI::slideControlsIn()
{
    constexpr double seconds = 0.5;
    const struct {
        const char* name;
        Vec2 from;
    } controls[] = {{"PanelBox", {0, -250}}, {"ButtonRoleFun", {0, -250}}, {"Panel_count", {0, -180}},
        {"ButtonBack", {0, 250}}, {"Button_goblin", {0, 250}}};
    for (const auto& [name, from] : controls) {
        Node& node = getChildByName(name);
        // Each control is first shifted out and then moved back by the same distance, so it ends
        // where the layout puts it. ButtonBack, for example, goes up by 250 and comes down by 250.
        node.addOffset(from);
        node.run(sequence({delay(seconds), moveBy(seconds, from * -1.0).ease(sineOut)}));
    }
    picture_->setOpacity(0);
    picture_->run(fadeIn(seconds));
    Node& mist = getChildByName("PanelYun");
    // Unlike the picture, the mist is kept when the map changes, so a fade from the previous entry
    // may still be running.
    mist.stopActions();
    mist.setOpacity(0);
    mist.run(sequence({delay(seconds), fadeTo(seconds, mistOpacity_)}));
}

void mapUI::build()
{
    // Stored at the start of each build, so that refresh compares against what is really shown.
    shownProgress_ = progress();
    ScrollView& view = getChildByName<ScrollView>("ScrollView");
    view.removeChildren();
    const std::string file = row_["mapRes"].text();
    // Cuts off the file's extension: "a.b" becomes "a". A name without a dot is kept whole,
    // because find then returns npos.
    const Ref<Widget> picture = widgetLayout("ui_dungeon_map/" + file.substr(0, file.find('.')));
    // Wide screens show less of the picture's height. They cut off its top, which is only sky.
    view.setInnerSize({picture->width(), view.height()});
    view.add(picture);
    picture_ = picture.get();
    child<Label>(*picture, "FontLabelName").setText(row_["name"].text());
    // Every map that is not NORMAL is treated as a hero map, shown at night and without mist.
    const bool day = dungeon::getTypeByMapId(row_["id"].id()) == DUNGEON_TYPE::NORMAL;
    const Value current = dungeon::getCurrMissionIdByType(day ? DUNGEON_TYPE::NORMAL : DUNGEON_TYPE::HERO);
    int made = 0;
    for (int slot = 1; slot <= stagesPerMap; ++slot) {
        const Value mission = row_[format("MissionId%d", slot)];
        Node& anchor = childNode(*picture, format("Node_%d", slot));
        // Nodes lower on the picture are drawn in front: y = 100 gives z = 900, and y = 300 gives
        // z = 700.
        anchor.setZ(1000 - anchor.y());
        if (!mission.id())
            continue;
        missionNode& node = createWidget<missionNode>(anchor);
        node.setInfo(mission, current, guidedStage_, *scene_);
        node.node().setScale(day ? 1 : 0.68); // hero maps show an enemy at every stage, so their figures are smaller
        // Counts stages, not slots. If only the slots 1, 2 and 4 are filled so far, slot 4 holds
        // the third stage, and the first chest belongs to it.
        if (++made % stagesPerChest != 0)
            continue;
        Node& place = childNode(*picture, format("Node_box_%d", made / stagesPerChest));
        place.setZ(1000 - place.y());
        createWidget<Map_chest>(place).setChest(mission);
    }
    getChildByName("PanelYun").setVisible(day);
    if (!day)
        showAsNight(*picture);
}

void mapUI::scrollToNextStage()
{
    // Used if no stage matches, for example when all open stages have stars. The loop runs
    // backwards, so the match with the lowest slot wins.
    int next = stagesPerMap;
    for (int slot = stagesPerMap; slot >= 1; --slot) {
        const Value mission = row_[format("MissionId%d", slot)];
        const Value record = sMission.getItemByKey(mission.toText());
        if (guidedStage_.isNull() ? record.isRecord() && record["getStarNum"].integer() == 0
                                  : mission.id() == guidedStage_.id())
            next = slot;
    }
    ScrollView& view = getChildByName<ScrollView>("ScrollView");
    const double room = picture_->width() - view.width();
    // Puts the stage in the middle of the view where possible. With a picture 3000 wide, a view of
    // 1280 and x = 1500, the result is (1500 - 640) / 1720, or 50 percent. Stages near an edge are
    // clamped to 0 or 100, and a picture that is no wider than the view is not scrolled.
    const double x = childNode(*picture_, format("Node_%d", next)).x();
    // Scrolls down to the bottom of the map (100 percent), so that wide screens cut off only the sky at its top.
    view.jumpTo(room > 0 ? std::clamp((x - view.width() / 2) / room * 100, 0.0, 100.0) : 0, 100);
}

void mapUI::updateCount()
{
    Node& panel = getChildByName("Panel_count");
    const auto left = gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].integer();
    const auto maxRuns = static_cast<std::int64_t>(rule("shuaBenCountMax"));
    child<Label>(panel, "TextTimeNum").setText(format("%d/%d", left, maxRuns));
    child<Label>(panel, "Text_desc_time").setText(format("%d分钟", static_cast<int>(rule("pvecd"))));
    // The texts about the next play are hidden once the maximum is reached.
    for (const char* part : {"Text_desc_time", "regrows"})
        childNode(panel, part).setVisible(left < maxRuns);
    // Sweeps change how many plays a stage has left, so the number at each stage is updated here,
    // too. Empty slots have no missionNode and are passed over.
    for (int slot = 1; slot <= stagesPerMap; ++slot)
        for (const Ref<Node>& made : childNode(*picture_, format("Node_%d", slot)).children())
            if (missionNode* const node = made->findAttachment<missionNode>())
                node->showSweeps(row_[format("MissionId%d", slot)]);
}

// Updates the red dot of the button for heroes. Shows the button for the goblin's shop on maps for hero dungeons.
void mapUI::updateButtons()
{
    childNode(getChildByName("ButtonRoleFun"), "tishi").setVisible(refreshRedPoint(MOD_ROLE));
    const bool trades = dungeon::getTypeByMapId(row_["id"].id()) == DUNGEON_TYPE::HERO
        && isOpenBySystemType(OPEN_SYSTEM_LEVEL_TYPE::GOBLIN_MALL);
    // The shop stays hidden while the player is guided to a stage.
    getChildByName("Button_goblin").setVisible(trades && guidedStage_.isNull());
}

// Moves the clouds to the left. A cloud that has left the screen comes back on the right. Each cloud has a shadow below
// it.
void mapUI::driftClouds()
{
    constexpr double speeds[cloudCount] = {17, 25, 17}, shadowScale = 0.8;
    const double width = rootLayout()->width();
    for (int number = 1; number <= cloudCount; ++number) {
        Sprite& cloud = child<Sprite>(getChildByName("PanelYun"), format("ImageYun_%d", number));
        const double half = cloud.width() * cloud.scale() / 2, speed = speeds[number - 1];
        // The random shift of up to 200 makes the clouds start in a different arrangement each
        // time.
        const double begin = cloud.x() + static_cast<double>(base::visualRandom().integer(-200, 200));
        // Cloned before the shadow is added, so the shadow has none of its own. As a child of the
        // cloud, it moves along without actions.
        const Ref<Node> shadow = cloud.clone();
        shadow->setTint({20, 16, 48});
        shadow->setScale(shadowScale);
        shadow->setPosition(cloud.width() * 0.75, -cloud.height() / 2 / cloud.scale());
        cloud.add(shadow, -1);
        cloud.setX(begin);
        const auto crossForever = [&cloud, width, half, speed] {
            // Dividing the distance by the speed keeps the pace even. At a width of 1280, a half
            // of 100 and a speed of 25, one crossing covers 1480 in 59.2 seconds.
            const Action crossing = moveBy((width + 2 * half) / speed, {-width - 2 * half, 0});
            cloud.run(forever(sequence({placeAt({width + half, cloud.y()}), crossing})));
        };
        // The first trip starts inside the screen and is shorter, so it gets its own duration at
        // the same speed. The endless loop starts only when the cloud has left on the left side.
        cloud.run(sequence({moveBy((begin + half) / speed, {-begin - half, 0}), crossForever}));
    }
}

// --- rewards of the map ---

void mapUI::updateStarChest()
{
    const dungeon::Id map = row_["id"].id();
    // Exactly one of the three pictures of the chest is visible, and the chain belongs to the
    // closed one.
    const ChestState state = starChestState(row_);
    Node& box = getChildByName("PanelBox");
    childNode(box, "RewardBoxOpen").setVisible(state == Taken);
    childNode(box, "RewardBoxEnable").setVisible(state == Claimable);
    childNode(box, "RewardBoxClose").setVisible(state == Closed);
    childNode(box, "Panel_chain").setVisible(state == Closed);
    child<Label>(box, "Text_count")
        .setText(format("%d/%d", dungeon::getMissionMapStarNum(map), dungeon::getMissionMapStarMax(map)));
    child<Label>(box, "hint").setText(state == Taken ? "宝箱已领取" : state == Claimable ? "点击打开宝箱" : "集满首领的星星开宝箱");
}

void mapUI::updateChest(const Value& missionId)
{
    // Looks for the chest by the id of its stage, as its number does not follow from the id. The
    // caller must have marked the record as taken before.
    for (int number = 1; number <= stagesPerMap / stagesPerChest; ++number)
        for (const Ref<Node>& made : childNode(*picture_, format("Node_box_%d", number)).children())
            if (Map_chest* chest = made->findAttachment<Map_chest>(); chest && chest->getid().id() == missionId.id())
                chest->setChest(missionId);
    // The rewards shown come from the stage's row in the table, not from the server's reply.
    NewGetPropsUI::open(chestItems(cfg("mission", missionId)["mapchest"]));
}

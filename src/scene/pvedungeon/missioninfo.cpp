/*
 * Runs the dialog of one stage: its stars, enemies, drops and remaining plays, and the buttons to
 * fight, sweep, buy plays and end a wait. `updateUI` loads the player's record and the table row
 * into members, and `runs` combines them with the role's shared counts into a `StageRuns`. Its
 * check functions choose a `StageStep`, which `carryOut` turns into an action or a message. The
 * record and row must therefore be loaded before a button or a part of the display asks for the
 * plays.
 */
#include "scene/pvedungeon/missioninfo.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/task.h"
#include "progress/vip.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "scene/base/press.h"
#include "scene/common/helptips.h"
#include "scene/common/heroes/heroshow.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/buytimes.h"
#include "scene/pvedungeon/missionroleinfo.h"
#include "scene/pvedungeon/promptboxclearcooldowntime.h"
#include "scene/pvedungeon/stagehost.h"
#include "scene/scenefun.h"
#include "scene/task/taskfacts.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

#include <cmath>

namespace {

constexpr int maxEnemies = 4, maxDrops = 20;

// Goes through `ensureRecord` instead of plain lookups because the constructor also writes to this
// record.
Value shuaBen() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("ShuaBen"); }

void shine(Node& button, const char* animation)
{
    // The scale fits the effect to the button's width: a button 150 wide gets 0.5.
    SP::loopInMiddle(button, "ui_0381", animation, -1).setScale(button.width() / 300);
}

} // namespace

// Swaps certain stages for a version made for the role's class. A warrior gets 9101 for 10101 and
// 9102 for 10102; a thief gets 9202 for 10102. If the replacement has no row in `mission`, or for
// any other class or stage, the given id comes back unchanged.
Value missionInfoUI::classVersionOf(const Value& mission)
{
    const std::int64_t type = gROLEDATA["RoleData"]["RoleType"].id();
    if (type == PROFESSION::WARRIOR && (mission.id() == 10101 || mission.id() == 10102))
        return cfg("mission", mission.id() - 1000).isRecord() ? Value(mission.id() - 1000) : mission;
    const bool hasThiefVersion = mission.id() == 10102 && cfg("mission", 9202).isRecord();
    return type == PROFESSION::THIEF && hasThiefVersion ? Value(9202) : mission;
}

// --- remaining plays ---

bool StageRuns::hasOwnLimit() const { return type != gCon.missionType_Normal; }

// Decides for a stage with its own limit whether more plays can be bought. That needs an empty
// count, and an elite stage must also be the only one that the scene shows. With one play left the
// answer is `NoMoreRuns`.
StageStep StageRuns::checkOwnPurchase() const
{
    return left > 0 || (isElite && !isSingleStage) ? StageStep::NoMoreRuns : StageStep::BuyStageRuns;
}

// The order of the tests decides which message the player sees when several limits are reached. A
// closed stage comes first, and the shared count comes last, but it applies to stages with their
// own limit too.
StageStep StageRuns::checkFight() const
{
    if (isClosed)
        return StageStep::Closed;
    const bool noElite = isElite && eliteLeft <= 0;
    // If both the stage's plays and the elite runs are used up, a scene with a single stage falls
    // through to `NoEliteRuns`, so it doesn't offer plays that couldn't be used. Elsewhere the
    // same elite stage gives `NoMoreRuns`.
    if (hasOwnLimit() && left <= 0 && !(isSingleStage && noElite))
        return checkOwnPurchase();
    if (noElite)
        return StageStep::NoEliteRuns;
    return sharedLeft > 0 ? StageStep::Go : StageStep::BuyRuns;
}

// A sweep uses all remaining plays of the stage at once, so the shared count must cover all of
// them. With 3 left and 2 shared, the player is asked to buy runs; with 5 shared, the sweep can
// go.
StageStep StageRuns::checkSweep() const
{
    if (left <= 0)
        return checkOwnPurchase();
    return left <= sharedLeft ? StageStep::Go : StageStep::BuyRuns;
}

// For the button that adds plays. Elite stages are refused before anything else, even where
// `checkFight` would offer a purchase for the same stage. None of the paths returns `Go`.
StageStep StageRuns::checkPurchase() const
{
    if (isElite)
        return StageStep::NoElitePurchases;
    if (hasOwnLimit())
        return checkOwnPurchase();
    return sharedLeft < maxShared ? StageStep::BuyRuns : StageStep::NoMoreRuns;
}

// --- the dialog ---

missionInfoUI::missionInfoUI(StageHost& scene, const Value& missionId)
    : baseUI("ui_pvedungeon/l_missioninfoui", &scene), scene_(&scene), missionId_(missionId)
{
    shuaBen().set("ShuaXinTime", 0);
    bindButtons();
    shine(childNode(background(), "ButtonGo"), "1_2");
    if (gVip.getVipLevel() > 0)
        shine(childNode(background(), "ButtonGuaJi"), "1_1");
    Node& lightPlace = childNode(childNode(background(), "ImageCoolDownBg"), "NodeEffect");
    // The effect and the name of its animation belong together, so both choices must use the same
    // condition.
    SP& light = lightPlace.add(SP::create(scene.showsOneStage() ? "tiaodongwenzi" : "ui_0212"));
    light.setAnimation(0, scene.showsOneStage() ? "tiaodongwenzi_1" : "1", true);
    // The first content also comes from `updateUI`, so the buttons and effects are set up before
    // it is registered.
    keepUpToDate(*this, [this] { updateUI(); });
}

// The handlers call `runs` at the moment of the tap instead of capturing its result, so they use
// the counts of that moment.
void missionInfoUI::bindButtons()
{
    Node& bg = background();
    onTapWithSound(bg, "ButtonClose", [this] { scene_->closeMissionInfoUI(missionId_); });
    onTapWithSound(bg, "ButtonGo", [this] {
        carryOut(runs().checkFight(), [this] {
            scene_->showEmbattleUI(missionId_);
            scene_->hideMissionInfoUI();
        });
    });
    onTapWithSound(bg, "ButtonGuaJi",
        [this] { carryOut(runs().checkSweep(), [this] { scene_->sendShuaBenStart(missionId_, runs().left); }); });
    // The empty function is never called, because `checkPurchase` doesn't return `Go`.
    onTapWithSound(bg, "ButtonAddTime", [this] { carryOut(runs().checkPurchase(), {}); });
    onTapWithSound(childNode(bg, "ImageCoolDownBg"), "ButtonSpeedUp", [this] { skipCooldown(); });
}

StageRuns missionInfoUI::runs() const
{
    // The values are matched to the fields of `StageRuns` by position, so a change of order there
    // must be repeated here. The stage's own count is derived: a maximum of 5 and 2 plays give 3
    // left.
    return {static_cast<int>(row_["type"].integer()),
        dungeon::getTypeByMissionId(missionId_.id()) == DUNGEON_TYPE::DIFFCULT,
        row_["performNumMax"].number() - record_["count"].number(), shuaBen()["ShuaXinCount"].number(),
        rule("shuaBenCountMax"), shuaBen()["JingYingCount"].number(), scene_->showsOneStage(),
        gTask.isClosed(missionId_)};
}

// Calls `go` only for `StageStep::Go`. All other steps end in a message or an offer to buy, so a
// caller needs no checks of its own.
void missionInfoUI::carryOut(StageStep step, const std::function<void()>& go)
{
    switch (step) {
    case StageStep::Go: return go();
    case StageStep::Closed: return sceneFun.toast("普通关卡只能通关一次!");
    case StageStep::BuyStageRuns: return buyHeroBossTimes(missionId_);
    case StageStep::BuyRuns: return promptBoxBuyTimeUI();
    case StageStep::NoMoreRuns: return sceneFun.toast("副本次数已达上限！");
    case StageStep::NoEliteRuns: return sceneFun.toast("精英副本挑战次数不足！");
    case StageStep::NoElitePurchases: return sceneFun.toast("精英副本不能购买挑战次数");
    }
}

void missionInfoUI::updateUI(const Value& missionId)
{
    // An id of 0 keeps the current stage, so the same method serves to refresh the dialog and to
    // switch it to another stage.
    if (missionId.id())
        missionId_ = missionId;
    // `showEnemies`, `showDrops` and `showRunsLeft` read these members, so both are loaded before
    // anything is drawn.
    record_ = sMission.getItemByKey(missionId_.toText());
    row_ = cfg("mission", missionId_);
    if (!row_.isRecord())
        return logError("invalid mission id = %s", missionId_.toText());
    Node& bg = background();
    child<Label>(bg, "FontLabelName").setText(row_["name"].text());
    child<Label>(bg, "TextDesc").setText(row_["describe"].text());
    const int stars = static_cast<int>(record_["getStarNum"].integer());
    const int type = dungeon::getTypeByMissionId(missionId_.id());
    for (int star = 1; star <= gCon.dungeonStar_NUMBER; ++star)
        childNode(bg, format("ImageStar%d", star)).setVisible(star <= stars);
    Node& stand = childNode(bg, "stand");
    const Value map = cfg("chapterMap", dungeon::getMapIdByMissionId(missionId_.id()));
    child<Sprite>(stand, "land").setPicture("images/dungeon/" + map["iconImage"].text("dungeonmap_1.png"));
    showHeroPicture(child<Sprite>(stand, "foe"), row_["uiEnemyId"]);
    childNode(bg, "SpriteHero").setVisible(type == DUNGEON_TYPE::HERO);
    childNode(bg, "SpriteDiffcult").setVisible(type == DUNGEON_TYPE::DIFFCULT);
    showEnemies();
    showDrops();
    showRunsLeft();
}

// --- plays and sweeps ---

void missionInfoUI::showRunsLeft()
{
    Node& bg = background();
    const StageRuns now = runs();
    const bool ownLimit = now.hasOwnLimit();
    // The label shows the limit that belongs to the stage: its own plays if it has a limit,
    // otherwise the count shared by the normal stages.
    const double left = ownLimit ? now.left : now.sharedLeft;
    const double maxRuns = ownLimit ? row_["performNumMax"].number() : now.maxShared;
    child<Label>(bg, "TextLastTimeNum").setText(format("%d/%d", static_cast<int>(left), static_cast<int>(maxRuns)));
    // With no plays left, the button is always there. With some left, it needs the shared count or
    // a scene with a single stage: 40/50 shared shows it, 2/3 of a stage's own plays in the
    // campaign doesn't.
    childNode(bg, "ButtonAddTime").setVisible(left <= 0 || (left < maxRuns && (!ownLimit || now.isSingleStage)));
    Node& badge = childNode(childNode(bg, "ButtonGuaJi"), "badge");
    // The badge counts the stage's own plays, even when the label shows the shared ones, because
    // that is the number a sweep uses.
    badge.setVisible(now.left > 0);
    child<Label>(badge, "num").setText(std::to_string(static_cast<int>(now.left)));
    // Shows the button for sweeps (rewards without a fight) only if the stage has its own limit of plays, and the
    // player has already won it. Elite stages have no sweeps.
    if (ownLimit && !now.isElite && record_["getStarNum"].integer() > 0)
        return updateTimeUI();
    // `updateTimeUI` isn't reached in this case, so both the button and the waiting time must be
    // hidden here.
    childNode(bg, "ButtonGuaJi").setVisible(false);
    childNode(bg, "ImageCoolDownBg").setVisible(false);
}

// Shows the button for sweeps, which give a stage's rewards without a fight. While the player has to wait before the
// next sweep, shows instead the remaining time and a button that ends the wait.
void missionInfoUI::updateTimeUI()
{
    // `ShuaXinTime` is the end of the waiting time. It can be in the past, because a new role starts with the time of
    // its creation.
    const double left = shuaBen()["ShuaXinTime"].number() - gTime.getServerTime();
    Node &sweep = childNode(background(), "ButtonGuaJi"), &rest = childNode(background(), "ImageCoolDownBg");
    sweep.setVisible(left <= 0);
    rest.setVisible(left > 0);
    // Rounded up, so 61 seconds are shown as 2 minutes, and the text never says 0 while the wait
    // lasts.
    if (left > 0)
        child<Label>(rest, "TextTime").setText(format("%d分钟", static_cast<int>(std::ceil(left / 60))));
    // `std::exchange` stores the new state and returns the old one, and the right side of `&&`
    // then reads the new one. The effect thus plays once, in the refresh where the wait ends, and
    // not in later refreshes.
    if (std::exchange(IsCoolDown_, left > 0) && !IsCoolDown_)
        SP::playOnce(sweep, "ui_0213", "1", {sweep.width() / 2, sweep.height() / 2});
}

// Three cases: a VIP level without this right gets a hint with the lowest level that has it, a
// level with free use ends the wait at once, and the others get a dialog that is given the
// remaining minutes.
void missionInfoUI::skipCooldown()
{
    if (!gVip.isCanMissionAcceleration()) {
        vip_fun_open_tips& box = scene_->add(make<vip_fun_open_tips>(scene_));
        return box.setString(format("VIP%d", lowestVipWith("missionAcceleration")));
    }
    if (gVip.isCanFreeMissionAcceleration())
        return scene_->sendShuaBenEnd(true);
    const double left = shuaBen()["ShuaXinTime"].number() - gTime.getServerTime();
    // The wait can run out while the button is still visible; the lower bound of 0 then prevents a
    // negative number of minutes.
    promptBoxClearCoolDownTimeUI::open(*scene_, std::max(0.0, std::ceil(left / 60)));
}

// --- enemies and drops ---

// Shows the portraits of the enemies. The boss is above the others, beside the description of the stage. Without a
// boss, the other enemies move up, and the description is below them.
void missionInfoUI::showEnemies()
{
    constexpr double rowDistance = 145;
    // Measured at the boss's icon, the one icon that this method doesn't move. Repeated refreshes
    // therefore start from the same height and don't shift the row further each time.
    const double top = childNode(background(), format("EnemyIcon_%d", maxEnemies + 1)).y();
    // With a boss, the other enemies stand 145 below its icon; without one, they take its height.
    const double place = row_["boss"].id() ? top - rowDistance : top;
    childNode(background(), "enemies").setY(place + 68);
    Label& description = child<Label>(background(), "TextDesc");
    description.setPosition(row_["boss"].id() ? Vec2{506, top + 32} : Vec2{386, top - 84});
    description.setSize(row_["boss"].id() ? 520 : 634, 0);
    // The slots 1 to 4 are the team, and slot 5 is the boss, which has its own columns in the
    // table.
    for (int slot = 1; slot <= maxEnemies + 1; ++slot) {
        const bool boss = slot > maxEnemies;
        const Value id = row_[boss ? "boss" : format("enemyTeam%d", slot)];
        Node& icon = childNode(background(), format("EnemyIcon_%d", slot));
        icon.setVisible(id.id() != 0);
        if (!boss)
            icon.setY(place);
        if (!id.id())
            continue;
        Node& holder = childNode(icon, "RoleHeadIcon");
        // A refresh reuses the portrait that is already attached, so that a holder doesn't get a
        // second one.
        roleHeadIcon* const known = holder.findAttachment<roleHeadIcon>();
        roleHeadIcon& head = known ? *known : binding<roleHeadIcon>(holder);
        head.setInfo(id);
        head.setRarityFrim(row_[boss ? "rarityboss" : format("rarity%d", slot)]);
        // The id is captured by value, because `id` changes with each slot and the tap comes long
        // after the loop.
        head.addClickCallFun([this, id](roleHeadIcon&, TouchPhase phase) {
            if (phase == TouchPhase::Ended)
                make<missionRoleInfoUI>(owner(), id)->open();
        });
        childNode(icon, "BossIcon").setVisible(boss);
    }
}

void missionInfoUI::showDrops()
{
    ListView& list = child<ListView>(background(), "ListView_prop");
    // The list itself remembers for which stage it was filled, so a refresh for the same stage
    // leaves it alone.
    const Value before = list.data()["stage"];
    if (before == missionId_)
        return; // keeps the place to which the player has scrolled
    // Only on the first call does the list still hold the item from the layout. It becomes the
    // template before `removeItems` deletes it.
    if (before.missing())
        list.setItemTemplate(list.item(0)->clone());
    list.data().set("stage", missionId_);
    list.removeItems();
    // The first empty column ends the list, so the drops must fill the columns without gaps.
    for (int drop = 1; drop <= maxDrops; ++drop) {
        const Value id = row_[format("dropPropsId%d", drop)];
        if (!id.id())
            break;
        Prop_icon_x& icon = binding<Prop_icon_x>(childNode(list.pushNewItem(), "icon"));
        icon.setIcon(id, 1);
        icon.setShowPropInfoBox(true);
        // Lets touches through, so the list can be dragged by its icons.
        icon.setSwallowEnabled(false);
    }
}

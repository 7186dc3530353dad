/*
 * Builds a row for each hero or friend who could fill one slot of an expedition's team, and hands
 * the tapped one to the host. setSelectRoleInfo has to store the task and the slot first, because
 * the filters and marks read both. Heroes come straight from local data after the opening slide.
 * For friends, updateFriend requests the missing entries, and backdata builds the rows when no
 * request is open. Both paths end in updatelist, whose rows call chosen when tapped.
 */
#include "scene/dailytask/selectrolelist.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/label.h"
#include "rules/expedition.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "rules/timeutil.h"
#include "scene/base/basescene.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <algorithm>

// --- a row ---

void selectRoleItem::onAttach()
{
    head_ = &binding<roleHeadIcon>(part("RoleIcon"));
    head_->clickEnable(false);
    skill_ = &binding<skillIcon>(part("SkillIcon"));
    skill_->setClickEnable(false);
    setIsSelected(false);
}

void selectRoleItem::setInfo(int kind, const Value& info, const Value& openObstacles)
{
    ItemType = kind;
    ItemInfo = info;
    IsCanSelect = true;
    IsInLengQue = false;
    part("FriendIcon").setVisible(kind == FriendSlot);
    part("PanelCooling").setVisible(false);
    part("Panel_1").setVisible(false);
    if (kind == FriendSlot)
        return showFriend(openObstacles);
    const Value hero = sMercenaryData.getItemByKey(info), row = cfg("rolelist", hero["id"]);
    child<Label>(getChildByName("PanelBase"), "TextName").setText(row["name"].toText());
    child<Label>(getChildByName("PanelBase"), "TextName")
        .setColour(gCon.Role_qualityColor(hero["QualityLv"].integer()));
    head_->showHero(hero);
    showSkill(row["dailytask"], openObstacles);
}

// The required value itself is enough: with a friendlyRequire of 50, a HaoGanDu of 50 passes and
// 49 shows Panel_1. A lengQueTime later than the server's time blocks the friend until it has
// passed.
void selectRoleItem::showFriend(const Value& openObstacles)
{
    const Value friendInfo = ItemInfo["info"];
    const Value requiredAffinity = DailyTaskData::row(dailytask_data.CurSelectDailyTaskId)["friendlyRequire"];
    IsInLengQue = ItemInfo["lengQueTime"].number() > gTime.getServerTime();
    IsCanSelect = ItemInfo["HaoGanDu"].number() >= requiredAffinity.number();
    part("PanelCooling").setVisible(IsInLengQue);
    part("Panel_1").setVisible(!IsCanSelect);
    child<Label>(childNode(part("Panel_1"), "SpriteHaoGaoDuBg"), "TextHaoGanDu")
        .setText(ItemInfo["HaoGanDu"].number() > 0 ? ItemInfo["HaoGanDu"].toText() : "0");
    child<Label>(getChildByName("PanelBase"), "TextName").setText(friendInfo["RoleName"].toText());
    child<Label>(getChildByName("PanelBase"), "TextName")
        .setColour(gCon.Role_qualityColor(friendInfo["QualityLv"].integer()));
    head_->setInfo(friendInfo["RoleType"], friendInfo["Lev"], friendInfo["QualityLv"], friendInfo["Stage"], {}, {}, 0,
        friendInfo["Rarity"]);
    showSkill(DailyTaskData::friendSkill(friendInfo), openObstacles);
    // Zero lets myUpdate pass its limit of one second, so the remaining time appears together with
    // the row.
    refreshTime = 0;
    myUpdate(0);
}

void selectRoleItem::showSkill(const Value& skill, const Value& openObstacles)
{
    skill_->initSkillInfo(skill);
    child<Label>(getChildByName("PanelBase"), "Text_10")
        .setText(skill.id() == 0 ? "" : cfg("skill", skill)["name"].view());
    const Value transform = cfg("skilltransform");
    bool overcomes = false;
    for (const Value& obstacle : openObstacles.items())
        overcomes = overcomes || expedition::overcomes(transform, skill, obstacle);
    part("Sprite_2").setVisible(overcomes);
}

void selectRoleItem::myUpdate(double)
{
    const double now = gTime.getServerTime();
    if (!IsInLengQue || now - refreshTime < 1)
        return;
    refreshTime = now;
    const double left = ItemInfo["lengQueTime"].number() - now;
    // When the time has run out, this clears the flag. That hides the panel, lets chosen accept
    // the row without a new list, and makes later calls return at once.
    IsInLengQue = left >= 0;
    part("PanelCooling").setVisible(IsInLengQue);
    child<Label>(part("PanelCooling"), "TextTime").setText(TimeUtil::durationText(left));
}

// --- the list ---

void selectRoleList::onAttach()
{
    constexpr double slideSeconds = 0.2, closeSeconds = 0.3, hiddenY = -360;
    base().addOffset({0, hiddenY});
    base().run(moveBy(slideSeconds, {0, -hiddenY}));
    getChildByName<Widget>("PanelMask").onTap([this] {
        // The flag stays true from here on, so further taps on the mask or the tabs do nothing
        // while the list closes.
        if (std::exchange(moving_, true))
            return;
        base().run(moveBy(slideSeconds, {0, hiddenY}));
        node().after(closeSeconds, host_.close);
    });
    for (const auto& [page, name] : {std::pair{Heroes, "Hero"}, {Friends, "Friend"}})
        for (const char* state : {"select", "unselect"})
            child<Widget>(base(), format("Image_%s_%s", name, state)).onTap([this, page = page] {
                BUTTON_SOUND();
                if (page != page_ && !moving_)
                    switchToPage(page);
            });
}

// `slot` must be a valid index into the task's assembly, because addRow indexes with it. The
// heroes follow after 0.25 seconds, when the opening slide of 0.2 seconds is over.
void selectRoleList::setSelectRoleInfo(std::int64_t taskId, std::size_t slot)
{
    constexpr double afterOpening = 0.25;
    taskId_ = taskId;
    slot_ = slot;
    child<Label>(childNode(base(), "haogandu_sp"), "Text_1")
        .setText(DailyTaskData::row(taskId)["friendlyRequire"].toText());
    page_ = Heroes;
    updateRoleListTitle();
    node().after(afterOpening, [this] { updateMercenary(); });
}

// Changes the page at the lowest point of a dip. moving_ blocks the tabs and the mask for the
// whole 0.3 seconds, so that neither a second dip nor the closing slide can start in between.
void selectRoleList::switchToPage(Page page)
{
    constexpr double dipSeconds = 0.15, dipDistance = -360;
    moving_ = true;
    base().run(sequence({moveBy(dipSeconds, {0, dipDistance}), [this, page] {
                             page_ = page;
                             updateRoleListTitle();
                             if (page == Friends)
                                 updateFriend();
                         },
        moveBy(dipSeconds, {0, -dipDistance}), [this] { moving_ = false; }}));
}

void selectRoleList::updateRoleListTitle()
{
    for (const auto& [page, name] : {std::pair{Heroes, "Hero"}, {Friends, "Friend"}}) {
        childNode(base(), format("Image_%s_select", name)).setVisible(page == page_);
        childNode(base(), format("Image_%s_unselect", name)).setVisible(page != page_);
        list(page).setVisible(page == page_);
    }
    childNode(base(), "haogandu_sp").setVisible(page_ == Friends);
}

// Returns whether a hero or friend can join the team in this slot. They can't if they are in another slot of the team,
// or on an expedition.
bool selectRoleList::isAvailable(int kind, const Value& uid) const
{
    const Assembly& team = dailytask_data.assembly(taskId_);
    // The slot being filled is skipped, so this test does not exclude its present member, whom
    // addRow can then mark.
    for (std::size_t at = 0; at < team.size(); ++at)
        if (at != slot_ && team[at].type == kind && team[at].uid.toText() == uid.toText())
            return false;
    return !DailyTaskData::isOnExpedition(kind, uid);
}

void selectRoleList::updateMercenary()
{
    struct Hero {
        Value uid;
        std::int64_t level;
        double power;
    };
    std::vector<Hero> heroes;
    for (const auto& [uid, hero] : sMercenaryData.value().fields())
        if (isAvailable(OwnHeroSlot, uid)) {
            // Only heroes at the player's level or above get their force value. The others have 0,
            // so the stable sort leaves those of equal level in their former order.
            const bool grown = hero["Lev"].integer() >= gPLAYER.getRoleLevel();
            heroes.push_back({uid, hero["Lev"].integer(),
                grown ? RoleAttribute(uid, gCon.role_attributeCalculate_grow).getForceValue() : 0});
        }
    // Higher levels come first, but within a level the smaller force does: level 50 with 700,
    // level 50 with 900, then level 48.
    std::ranges::stable_sort(heroes,
        [](const Hero& a, const Hero& b) { return a.level != b.level ? a.level > b.level : a.power > b.power; });
    std::vector<Value> uids;
    for (const Hero& hero : heroes)
        uids.push_back(hero.uid);
    updatelist(Heroes, uids);
}

void selectRoleList::updateFriend()
{
    waitsForFriends_ = true;
    for (const auto& [id, friendRecord] : gLogicData["FriendConfirmedListData"].fields())
        if (dailytask_data.friendEntry(id).missing())
            dailytask_data.sendGetPlayInfo(friendRecord["UserID"]);
    // If no entry was missing, there is no reply to wait for, so this call builds the list. With
    // requests open, it returns and leaves the flag set for a later call.
    backdata();
}

// Builds the list at most once for each updateFriend, because it clears the flag. Friends who
// still have no entry are left out.
void selectRoleList::backdata()
{
    if (!waitsForFriends_ || !dailytask_data.requestedFriends.empty())
        return;
    waitsForFriends_ = false;
    std::vector<Value> friends;
    for (const auto& [id, friendRecord] : gLogicData["FriendConfirmedListData"].fields())
        if (const Value entry = dailytask_data.friendEntry(id); !entry.missing() && isAvailable(FriendSlot, id))
            friends.push_back(entry);
    std::ranges::stable_sort(friends, [](const Value& a, const Value& b) {
        return a["info"]["mainRoleForce"].number() > b["info"]["mainRoleForce"].number();
    });
    updatelist(Friends, friends);
}

// Adds the visible rows first and the others a moment later, so that the list appears without delay.
void selectRoleList::updatelist(Page page, const std::vector<Value>& entries)
{
    constexpr std::size_t visibleRows = 8;
    constexpr double restDelay = 0.3;
    list(page).removeItems();
    // Drops the rows that an earlier call still has to add. They would otherwise be appended to
    // the new list.
    node().cancel(rowTimers_[page]);
    childNode(base(), "TextEmpty").setVisible(entries.empty() && page == page_);
    for (std::size_t at = 0; at < std::min(visibleRows, entries.size()); ++at)
        addRow(page, entries[at]);
    // The rest is copied because `entries` belongs to the caller and can be gone when the timer
    // fires. Of 20 entries, 12 wait here.
    if (entries.size() > visibleRows)
        rowTimers_[page] = node().after(restDelay,
            [this, page, rest = std::vector<Value>(entries.begin() + visibleRows, entries.end())] {
                for (const Value& entry : rest)
                    addRow(page, entry);
            });
}

// `page` also serves as the kind of slot, here and in setInfo, so the values of Page have to match
// OwnHeroSlot and FriendSlot. `entry` is a uid for a hero but a record for a friend.
void selectRoleList::addRow(Page page, const Value& entry)
{
    const Ref<Widget> row = makeWidget<selectRoleItem>();
    selectRoleItem& item = *row->findAttachment<selectRoleItem>();
    item.setInfo(page, entry, openObstacles());
    const AssembleSlot& current = dailytask_data.assembly(taskId_)[slot_];
    item.setIsSelected(current.type == page
        && current.uid.toText() == (page == Heroes ? entry : entry["info"]["playerId"]).toText());
    row->setSwallows(false);
    row->onTap([this, &item] {
        if (!sceneFun.current()->dragged())
            chosen(item);
    });
    list(page).push(row);
}

void selectRoleList::chosen(const selectRoleItem& item)
{
    BUTTON_SOUND();
    if (item.IsInLengQue)
        return sceneFun.toast("当前角色正在冷却中!");
    if (!item.IsCanSelect)
        return sceneFun.toast("当前角色未达到上阵条件!");
    // The callbacks can remove this list. The reference keeps it alive, and host_ with it, until
    // close has returned.
    const Ref<Node> keepAlive(&node());
    host_.chosen(item.ItemType, item.ItemInfo);
    host_.close();
}

// Returns the enemies' skills that the members in the other slots of the team do not overcome. A member with a suitable
// skill for one of them is useful in this slot.
Value selectRoleList::openObstacles() const
{
    const Value enemies = cfg("enemyset", DailyTaskData::row(taskId_)["enemySet"]), open = Value::list();
    const Assembly& team = dailytask_data.assembly(taskId_);
    // Enemies count from 1, as kezhi does. If slot_ is 0 and the member in slot 1 has kezhi 2, the
    // skill of enemy 2 is left out. The kezhi of slot_ itself is ignored, because the choice made
    // here replaces that member.
    for (int enemy = 1; enemy <= static_cast<int>(team.size()); ++enemy) {
        bool taken = false;
        for (std::size_t at = 0; at < team.size(); ++at)
            taken = taken || (at != slot_ && team[at].kezhi == enemy);
        if (const Value skill = enemies[format("monster%dskill", enemy)]; !taken && skill.id() != 0)
            open.push(skill);
    }
    return open;
}

/*
 * Shows the account's roles in a fixed set of list rows, with the figure of the selected one, and
 * sends the server the requests to play or delete it. roleSelectUI::updateUI() fills the rows from
 * gPLAYER.RoleList and chooses SelectRoleItem; updateSelectRole() then brings the buttons, name,
 * background and figure in line with it. A tap on another role needs only that second step.
 * Results of requests arrive separately: the scene polls gNet.pdata in update() and passes each
 * record to handleReply(), which refreshes the list or enters the city.
 */
#include "scene/rolelist/rolelistscene.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "data/globaldefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/base/promptbox.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

namespace rolelist {

namespace {

constexpr int slotCount = 6;
constexpr double fadeSeconds = 0.2;

} // namespace

// --- a slot ---

void roleSelectItem::updateUI(const Value& newRole)
{
    role = newRole;
    const Node& panel = getChildByName("Panel");
    Node &taken = child(panel, "HaveRoleItemBg"), &open = child(panel, "CreateRoleBg");
    taken.setVisible(role.isRecord());
    open.setVisible(!role.isRecord());
    child<Label>(open, "Text_1").setOutline(3, {0, 0, 0});
    // Slots are filled again after a deletion, so a highlight or a bad mark from the previous role
    // must be cleared before the early return for a free slot.
    setIsSelected(false);
    isBad = false;
    if (!role.isRecord())
        return;
    const Value data = role["RoleData"], row = cfg("rolelist", data["RoleType"]);
    isBad = !row.isRecord();
    Label &level = child<Label>(taken, "Level"), &job = child<Label>(taken, "job");
    // For a corrupt role the two labels together read "bad data" in place of the level and the
    // job.
    level.setText(isBad ? "坏的" : format("LV.%d", data["Lev"].integer()));
    job.setText(isBad ? "数据" : gCon.RoleJobNameList(row["job"].integer()));
    for (Label* text : {&level, &job}) {
        text->setColour(gCon.Role_qualityColor(data["QualityLv"].integer()));
        text->setOutline(2, {0, 0, 0});
    }
}

void roleSelectItem::setIsSelected(bool selected)
{
    const Node& taken = child(getChildByName("Panel"), "HaveRoleItemBg");
    child(taken, "Sprite_Select_n").setVisible(!selected);
    child(taken, "Sprite_Select_s").setVisible(selected);
}

// --- the list of roles ---

roleSelectUI::roleSelectUI(const Ref<Widget>& root, baseScene& scene) : baseUI(root, &scene)
{
    // The panel starts 690 units off its place, waits 1.3 seconds and slides back by the same
    // distance, so it ends exactly where the layout put it. The easing overshoots slightly before
    // it settles.
    constexpr double away = 690;
    Node& panel = getChildByName("Panel_RoleList");
    panel.setY(panel.y() + away);
    panel.run(sequence({delay(1.3), moveBy(0.3, {0, -away}).ease(backOut)}));
    ListView& list = child<ListView>(panel, "ListView");
    list.setMargin(-10);
    Node& model = child(panel, "Panel_model");
    // The rows are created once and only refilled later. The tap handlers, slots_ and
    // SelectRoleItem all hold plain pointers or references to these items, so a row must not be
    // destroyed while the screen is in use.
    for (int slot = 0; slot < slotCount; ++slot) {
        const Ref<Node> row = model.clone();
        row->setVisible(true);
        roleSelectItem& item = createWidget<roleSelectItem>(*row);
        item.getChildByName<Widget>("Panel").onTap([this, &item] { tapSlot(item); });
        slots_.push_back(&item);
        list.push(row);
    }
    model.setVisible(false);
    list.jumpToTop();
    for (const char* mask : {"Image_top", "Image_bottom"})
        child(panel, mask).setVisible(false);
    list.onScroll([this](ScrollView::Event) { showMasks(); });

    getChildByName<Widget>("Button_Delete").onTap([this] { onDelete(); });
    getChildByName<Widget>("Button_Begin").onTap([this] { onBegin(); });
    getChildByName<Widget>("Button_back").onTap([] {
        BUTTON_SOUND();
        sceneFun.popScene();
    });
}

// Shows a mask at each end of the list beyond which more than one unit of content is hidden. With
// content 900 high, a list 500 high and the content at y = -100, 100 units are hidden below and
// 900 - 500 - 100 = 300 above, so both masks appear.
void roleSelectUI::showMasks()
{
    const Node& panel = getChildByName("Panel_RoleList");
    const ListView& list = child<ListView>(panel, "ListView");
    const double below = -list.inner().y(), above = list.inner().height() - list.height() - below;
    child(panel, "Image_top").setVisible(above > 1);
    child(panel, "Image_bottom").setVisible(below > 1);
}

void roleSelectUI::updateUI(std::string_view roleName)
{
    SelectRoleItem = nullptr;
    const Value roles = gPLAYER.RoleList, last = gLocal.getAccountParam({"selectRole"});
    for (std::size_t at = 0; at < slots_.size(); ++at) {
        roleSelectItem& slot = *slots_[at];
        slot.updateUI(roles[at]);
        // Without a name, the role is matched by the id that onBegin() stored under "selectRole".
        const bool wanted = roleName.empty() ? slot.role["UserID"] == last
                                             : slot.role["RoleData"]["RoleName"].view() == roleName;
        // The first match wins, and a corrupt role is passed over even if it was the last one
        // played.
        if (!SelectRoleItem && slot.role.isRecord() && !slot.isBad && wanted)
            SelectRoleItem = &slot;
    }
    if (!SelectRoleItem && !roles.empty()) {
        const auto good = std::ranges::find_if(slots_,
            [](const roleSelectItem* slot) { return slot->role.isRecord() && !slot->isBad; });
        // A role whose saved data are corrupt is selected only if the account has no other role. The player can then
        // delete it.
        SelectRoleItem = good == slots_.end() ? slots_.front() : *good;
    }
    updateSelectRole();
}

void roleSelectUI::updateSelectRole()
{
    for (roleSelectItem* slot : slots_)
        if (slot->role.isRecord())
            slot->setIsSelected(slot == SelectRoleItem);
    for (const char* button : {"Button_Delete", "Button_Begin"})
        getChildByName(button).setVisible(SelectRoleItem);
    // The player may switch roles faster than a fade lasts. Removing the figure that is still
    // fading first keeps at most two on the stand: one going and one coming.
    if (fadingFigure_)
        fadingFigure_->remove();
    fadingFigure_ = std::exchange(figure_, nullptr);
    if (fadingFigure_)
        fadingFigure_->run(sequence({fadeTo(fadeSeconds, 0), [node = fadingFigure_] { node->remove(); }}));
    Label& name = getChildByName<Label>("Text_RoleName");
    name.setText(SelectRoleItem ? SelectRoleItem->role["RoleData"]["RoleName"].text() : "");
    name.setOutline(2, {0, 0, 0});
    if (!SelectRoleItem)
        return;
    const Value row = cfg("rolelist", SelectRoleItem->role["RoleData"]["RoleType"]);
    Node& ground = getChildByName("bg");
    const bool horde = row["camp"].integer() == CAMP_TYPE::HORDE;
    for (const auto& [camp, shown] : {std::pair{"horde", horde}, {"aliance", !horde}})
        child(ground, camp).run(fadeTo(fadeSeconds, shown ? 255 : 0));
    if (!row.isRecord())
        return;
    const Ref<SP> figure = SP::create(row["id"].toText(), 0, true);
    figure->setScale(2);
    figure->setAnimation(0, "daiji", true);
    figure->setOpacity(0);
    // The wait equals the fade-out of the old figure, so the new one begins to appear at 0.2
    // seconds and is fully visible at 0.4.
    figure->run(sequence({delay(fadeSeconds), fadeTo(fadeSeconds, 255)}));
    child(getChildByName("bg"), "stand").add(figure);
    getChildByName<Widget>("Panel_model_touch").onTap([figure, row] { figure->reactToTap(row["clickAction"], "daiji"); });
    figure_ = figure;
}

void roleSelectUI::tapSlot(roleSelectItem& slot)
{
    BUTTON_SOUND();
    if (slot.role.isRecord()) {
        // A second tap on the selected role does nothing; otherwise its figure would fade out and
        // be built again.
        if (SelectRoleItem != &slot) {
            SelectRoleItem = &slot;
            updateSelectRole();
        }
        return;
    }
    // A free slot leads to role creation only while the account has no role at all.
    if (!gPLAYER.RoleList.empty())
        return sceneFun.toast("暂不支持第二个角色的创建!");
    sceneFun.replaceScene(screens::scene("createRoleScene"), 1);
}

void roleSelectUI::onDelete()
{
    BUTTON_SOUND();
    if (!SelectRoleItem)
        return;
    // Reaching the limit is enough to refuse: if NewbieEndLevel were 20, a MaxLevel of 19 would
    // pass and 20 would not.
    if (gPLAYER.RoleList[0]["MaxLevel"].number() >= cfg("commondata", "NewbieEndLevel")["value"].number())
        return sceneFun.toast("暂不支持完成新手任务后创建新角色!");
    const Value role = SelectRoleItem->role["RoleData"];
    const auto box = suer_cancel_box(format("是否确定删除该角色\n%s  LV.%d", role["RoleName"].toText(), role["Lev"].integer()));
    box->showAsDangerous("删除");
    // The id is captured now, so the answer applies to the role named in the box even if the
    // selection changes meanwhile. The box is captured as a plain pointer, because a counted
    // reference inside its own callback would keep it alive forever. The slot itself changes only
    // when the server's reply reaches handleReply().
    box->setSureCallback([box = box.get(), id = SelectRoleItem->role["UserID"]] {
        gNet.SendPack(Value::record({{"cmd", CLI_REMOVE_USER}, {"playerId", id}}));
        box->remove();
    });
    box->setCancelCallback([box = box.get()] { box->remove(); });
    owner()->add(box).setVisible(true);
}

void roleSelectUI::onBegin()
{
    // The Enter key also leads here, so the hidden button alone does not rule out an empty
    // selection.
    if (!SelectRoleItem)
        return;
    // A corrupt role can be selected so that it can be deleted, but it cannot be played.
    if (SelectRoleItem->isBad)
        return sceneFun.toast("加载角色数据失败!");
    SELECT_CREATE_ROLE_CLICK_SOUND();
    const Value id = SelectRoleItem->role["UserID"];
    gNet.SendPack(Value::record({{"cmd", CLI_SELECT_USER}, {"playerId", id}}));
    gLocal.readRole(AccountData, id);
    gLocal.setAccountParam(id, {"selectRole"});
}

void roleSelectUI::handleReply(const Value& reply)
{
    if (!isSuccess(reply)) {
        // Only a failed selection is reported to the player; other failed replies are dropped
        // without a message.
        if (reply["cmd"].integer() == CLI_SELECT_USER)
            sceneFun.toast("加载角色数据失败!");
        return;
    }
    if (reply["cmd"].integer() == CLI_REMOVE_USER) {
        const Value roles = gPLAYER.RoleList;
        for (std::size_t at = 0; at < roles.size(); ++at)
            if (roles[at]["UserID"] == reply["playerId"]) {
                roles.removeAt(at);
                // The entries behind the removed one move up, so the loop must not go on with its
                // old index and size.
                break;
            }
        updateUI(NEW_USER);
        after(0.4, [] { sceneFun.toast("删除角色成功"); });
    } else if (reply["cmd"].integer() == CLI_LOAD_SAVENDAY_ACTVE) {
        // A successful reply to CLI_SELECT_USER has no branch of its own; the city is entered only
        // on this later one. Tasks and refresh nodes are brought up to date first, since
        // enterCity() replaces this screen.
        gFun.task->updateCurTask();
        gFun.refreshNodes->refreshAll();
        sceneFun.enterCity();
    }
}

// --- the screen ---

const screens::Registered<roleListScene> registered("roleListScene");

roleListScene::roleListScene() : baseScene("ui_roleList/roleListScene")
{
    setName("roleListScene");
    ui_ = &add(make<roleSelectUI>(&getChildByName<Widget>("ui"), *this));
    ui_->setVisible(true);
    ui_->updateUI(NEW_USER);
    // The push is deferred because this scene is still being constructed and is not yet on the
    // director's stack. The creation screen then lies on top of it.
    if (gPLAYER.RoleList.empty())
        after(0, [] { screens::push("createRoleScene"); });
}

void roleListScene::update(double dt)
{
    baseScene::update(dt);
    if (gNet.pdata.isRecord())
        ui_->handleReply(gNet.pdata);
}

// SceneFun::keyPressed() forwards keys only while gNet is not locked. If a PromptBox is the front
// panel, it gives Enter to that box instead, so confirming a box does not also start the game.
void roleListScene::onKeyPressed(Key key)
{
    if (key == Key::Enter)
        ui_->onBegin();
}

} // namespace rolelist

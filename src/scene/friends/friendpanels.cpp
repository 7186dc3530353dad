/*
 * Fills the side panels from player records and turns their buttons into calls on the friends
 * scene, which does the requests. Both panels bind their child widgets and buttons once in
 * onAttach(); after that, a setter stores new data and refresh() redraws from it. The button
 * handlers read the stored data only when they are tapped, so they need no new binding when
 * another player is shown. The box for the VIP levels stands apart: it is built once from the
 * table `VIP` in its constructor.
 */
#include "scene/friends/friendpanels.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/scroll.h"
#include "scene/base/press.h"
#include "scene/common/heroes/herobadges.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/otherplayinfo.h"
#include "scene/common/sliderbar.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "base/number.h"

namespace {

constexpr int suggestedCount = 6;

} // namespace

// --- finding new friends ---

void friendsAdd::onAttach()
{
    const Node& base = getChildByName("PanelBase");
    onTapWithSound(base, "Button_Add", [this] { addTyped(); });
    onTapWithSound(base, "Button_Refresh", [this] { scene_.requestSuggestions(); });
    for (int at = 0; at < suggestedCount; ++at) {
        const Node& icon = childNode(base, format("icon_%d", at + 1));
        binding<mainRoleHeadIcon>(childNode(childNode(icon, "PanelBase"), "HeadIcon"));
        // The player is looked up at the time of the tap, because the suggestions in this place
        // can have changed since. Players with a friend record are skipped: they are friends
        // already, or a request is open.
        onTapWithSound(icon, "PanelBase", [this, at] {
            if (const Value player = players_[at]; friends::find(player["UserID"]).missing())
                scene_.confirmFriendRequest(player["UserID"], player["RoleName"]);
        });
    }
}

void friendsAdd::setFriendList(const Value& players)
{
    players_ = players;
    refresh();
}

void friendsAdd::refresh()
{
    for (int at = 0; at < suggestedCount; ++at) {
        Node& icon = childNode(getChildByName("PanelBase"), format("icon_%d", at + 1));
        // The server may suggest fewer than six players. With four, places 4 and 5 hold no record
        // and their icons are hidden.
        const Value player = players_[at];
        icon.setVisible(player.isRecord());
        if (!player.isRecord())
            continue;
        const Node& base = childNode(icon, "PanelBase");
        mainRoleHeadIcon& head = *childNode(base, "HeadIcon").findAttachment<mainRoleHeadIcon>();
        head.setRoleId(player["RoleType"], true);
        head.setLevel(player["Lev"]);
        head.setQuality(player["QualityLv"]);
        child<Label>(base, "TextName").setText(player["RoleName"].toText());
        // A record of any kind counts here, so a player who has sent the user a request is marked
        // as well.
        const bool hasRecord = !friends::find(player["UserID"]).missing();
        childNode(base, "Image_added").setVisible(hasRecord);
        childNode(base, "Image_add").setVisible(!hasRecord);
    }
}

void friendsAdd::addTyped()
{
    TextField& field = child<TextField>(getChildByName("PanelBase"), "TextField");
    if (field.text().empty())
        return sceneFun.toast("请输入玩家ID!");
    // Text that is not a number becomes id 0.
    const Value id = Value(static_cast<double>(base::parseInteger(field.text()).value_or(0)));
    // If the typed player has already asked for friendship, their request is accepted instead of
    // sending one back. Any other record means that a request would be pointless, and only a toast
    // tells why.
    if (const Value friendRecord = friends::find(id); friends::hasSentRequest(friendRecord))
        return scene_.answerRequest(id, true);
    else if (friendRecord.isRecord())
        return sceneFun.toast(friends::isFriend(friendRecord) ? "你们已经是好友了!" : "您已发送过申请,请等待审核吧!");
    scene_.request(id);
}

// --- information about one player ---

void friendInfoInfo::onAttach()
{
    const Node& base = getChildByName("PanelBase");
    binding<otherPlayInfo>(childNode(base, "other_info"));
    // This is a function and not a value, because `record_` is still empty now and changes with
    // each player shown.
    const auto id = [this] { return record_["UserID"]; };
    // Each of the four panels has its own chat button with the same name, so all of them are
    // bound.
    for (const char* panel : {"PanelFriend", "PanelRequest", "PanelReply", "PanelStranger"})
        onTapWithSound(childNode(base, panel), "ButtonChat", [this, id] { scene_.talk(id()); });
    onTapWithSound(childNode(base, "PanelFriend"), "ButtonGive", [this] { scene_.openGiftBox(record_); });
    onTapWithSound(childNode(base, "PanelFriend"), "ButtonDelete", [this] { scene_.confirmFriendshipEnd(record_); });
    onTapWithSound(childNode(base, "PanelReply"), "ButtonAgree", [this, id] { scene_.answerRequest(id(), true); });
    onTapWithSound(childNode(base, "PanelReply"), "ButtonIgnore", [this, id] { scene_.answerRequest(id(), false); });
    onTapWithSound(childNode(base, "PanelStranger"), "ButtonAdd", [this, id] { scene_.request(id()); });
    onTapWithSound(childNode(base, "PanelStranger"), "ButtonDelete", [this, id] { scene_.removeStranger(id()); });
}

void friendInfoInfo::setPlayInfo(const Value& player, const Value& record, FriendRow kind)
{
    record_ = record;
    kind_ = kind;
    childNode(getChildByName("PanelBase"), "other_info").findAttachment<otherPlayInfo>()->setPlayInfo(player);
    refresh();
}

void friendInfoInfo::refresh()
{
    const Node& base = getChildByName("PanelBase");
    // Friendship in the record outranks the kind given when the panel was opened. After a received
    // request is accepted, for example, `kind_` is still Received, but the buttons for a friend
    // appear.
    const FriendRow kind = friends::isFriend(record_) ? FriendRow::Friend : kind_;
    childNode(base, "other_info").findAttachment<otherPlayInfo>()->setHaoGaoDu(record_["HaoGanDu"].number());
    for (const auto& [panel, of] : {std::pair{"PanelFriend", FriendRow::Friend}, {"PanelRequest", FriendRow::Sent},
             {"PanelReply", FriendRow::Received}})
        childNode(base, panel).setVisible(of == kind);
    Node& stranger = childNode(base, "PanelStranger");
    // Both kinds share this panel, but only a player from the list of strangers can be deleted
    // from it.
    stranger.setVisible(kind == FriendRow::Other || kind == FriendRow::Stranger);
    childNode(stranger, "ButtonDelete").setVisible(kind == FriendRow::Stranger);
}

// --- how many friends a player can have ---

friendsCountInfoUI::friendsCountInfoUI(Node* scene) : baseUI("ui_friends/l_friendscountinfoui", scene)
{
    Node& dialog = getChildByName("dialog");
    closedBy(dialog, {"mask", "Button_close"});
    child<Label>(dialog, "Text_now").setText(format("您当前好友数量上限%d", friends::maxCount()));
    ListView& list = child<ListView>(dialog, "ListView");
    const Value levels = cfg("VIP");
    // Each row holds two levels, and the loop ends at the first even level that the table lacks.
    // With levels 0 to 4, the rows are 0 and 1, 2 and 3, and 4 with its right half hidden.
    for (int level = 0; levels.has(std::to_string(level)); level += 2) {
        const Ref<Widget> row = widgetLayout("ui_friends/n_friendscountitem");
        for (int half = 0; half < 2; ++half) {
            Node& place = childNode(*row, format("half_%d", half + 1));
            const Value vipRow = levels[std::to_string(level + half)];
            place.setVisible(vipRow.isRecord());
            binding<vipNode>(childNode(place, "vip")).setLevel(level + half);
            child<Label>(place, "Text").setText(format("等级用户好友数量上限%d人", vipRow["friendsNumMax"].integer()));
        }
        list.push(row);
    }
    sliderBar& bar = binding<sliderBar>(childNode(dialog, "slider"));
    bar.setInfo(list);
    bar.keepVisible();
    showScaleEffect(&dialog);
}

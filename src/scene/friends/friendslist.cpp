/*
 * Shows the player's friends, guild friends, requests and strangers as four tabs over three
 * panels. refresh() is the centre: it corrects the tab, collects and sorts the rows into `rows_`,
 * and lets the list view fill its row widgets from there through friendItem::setInfo(). A tap on a
 * row comes back through the callback given to each friendItem, which marks the row and opens the
 * player's information. Buttons in the panels and rows call the friends scene, which owns the
 * strangers and sends the requests. Gifts and payments for heroes are both handled as parcels,
 * told apart by their kind.
 */
#include "scene/friends/friendslist.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/scroll.h"
#include "rules/cells.h"
#include "rules/gameconfigdata.h"
#include "scene/base/press.h"
#include "scene/chat/chat_data_process.h"
#include "scene/common/otherplayinfo.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include <algorithm>
#include <array>

using friends::Parcel;

namespace {

// These names are also parts of node names: "Friend" leads to Image_Friend_select and
// Image_Friend_Unselect.
constexpr std::string_view tabs[] = {"Friend", "Guild", "Request", "Stranger"};

Value guild() { return gROLEDATA["DataBuff"]["GongHui"]["id"]; }

// Returns the gifts, or the payments for a borrowed hero, that a friend has sent and that the player has not taken yet.
Value parcelsFrom(Parcel kind, const Value& userId)
{
    const Value fromFriend = Value::list();
    for (const Value& parcel : friends::parcels(kind).items())
        if (parcel["from"] == userId)
            fromFriend.push(parcel);
    return fromFriend;
}

FriendRow kindOf(std::string_view tab, const Value& player)
{
    if (tab == "Stranger") // friends::find() only finds strangers to whom the user has sent a friend request
        return friends::find(player["UserID"]).isRecord() ? FriendRow::Sent : FriendRow::Stranger;
    // The guild tab falls under Friend too, because rowsOf() lets only guild members who are
    // friends into it.
    return tab == "Request" ? FriendRow::Received : FriendRow::Friend;
}

} // namespace

// --- the lists ---

void friendList::onAttach()
{
    for (const std::string_view tab : tabs)
        for (const char* look : {"Image_%s_Unselect", "Image_%s_select"})
            child<Widget>(base(), format(look, tab)).onTap([this, tab] {
                BUTTON_SOUND();
                tapTab(tab);
            });
    const auto press = [this](std::string_view panel, std::string_view name, std::function<void()> handler) {
        onTapWithSound(child<Widget>(child(base(), panel), name), std::move(handler));
    };
    for (const char* panel : {"PanelFriend", "PanelRequest", "PanelStranger"})
        press(panel, "Button_Add", [this] { scene_.toggleAdd(); });
    for (const char* panel : {"PanelFriend", "PanelRequest"})
        press(panel, "ButtonInfo", [this] { scene_.showLimits(); });
    press("PanelFriend", "Button_Receive", [this] { claimAll(); });
    press("PanelRequest", "Button_Ignore", [this] {
        // rowsOf() builds a new list, so the loop does not run over the stored friend records
        // while requests are being answered.
        const Value requests = rowsOf("Request");
        if (requests.empty())
            sceneFun.toast("现在没有好友申请");
        for (const Value& player : requests.items())
            scene_.answerRequest(player["UserID"], false);
    });
    press("PanelStranger", "Button_Clear", [this] {
        for (const Value& player : rowsOf("Stranger").items())
            scene_.removeStranger(player["UserID"]);
    });
    for (const char* panel : {"PanelFriend", "PanelRequest", "PanelStranger"}) {
        ListView& list = child<ListView>(child(base(), panel), "ListView");
        // The row widgets are bound once here and used again for different players, so what they
        // show has to come from setInfo().
        for (Node* row : list.items())
            binding<friendItem>(*row, scene_, [this](const Value& record) {
                // The row is marked by the player's id and not by its position, so the mark stays
                // with the player when the order changes.
                select(record["UserID"]);
                scene_.showInfo(record, kindOf(tab_, record));
            });
    }
}

void friendList::tapTab(std::string_view tab)
{
    // A guild id of 0 means that the player is in no guild. The tab then does not open.
    if (tab == "Guild" && guild().id() == 0)
        return sceneFun.toast("您还未加入任何公会哦！");
    choose(tab);
}

void friendList::choose(std::string_view tab)
{
    tab_ = tab;
    // A selection belongs to one tab, and is dropped before refresh() draws the new rows.
    selected_ = {};
    refresh();
    child<ListView>(child(base(), panelOf(tab_)), "ListView").jumpToTop();
}

void friendList::select(const Value& userId)
{
    selected_ = userId;
    // Only the rows are filled again, to move the mark. `rows_` is not sorted anew, so no row
    // jumps away under the finger.
    child<ListView>(child(base(), panelOf(tab_)), "ListView").refillRows();
}

void friendList::nameAddButtons(bool isPanelOpen)
{
    for (const char* panel : {"PanelFriend", "PanelRequest", "PanelStranger"})
        child<Button>(child(base(), panel), "Button_Add").setCaption(isPanelOpen ? "收起" : "添加");
}

std::string_view friendList::panelOf(std::string_view tab) const
{
    // The friend and guild tabs share a panel and differ only in their rows.
    return tab == "Request" ? "PanelRequest" : tab == "Stranger" ? "PanelStranger" : "PanelFriend";
}

Value friendList::rowsOf(std::string_view tab) const
{
    if (tab == "Stranger") {
        const Value rows = Value::list();
        for (const Value& player : scene_.strangers().items())
            rows.push(player);
        return rows;
    }
    // Players are compared by the first of these numbers in which they differ. The player with the larger number comes
    // first.
    using Weights = std::array<double, 6>;
    const auto weigh = [&](const Value& player) -> Weights {
        const Value id = player["UserID"];
        // The newest request comes first. The weights left out are 0 and thus equal for all
        // requests.
        if (tab == "Request")
            return {player["RequestTime"].number(), -id.number()};
        const bool hasParcels = !parcelsFrom(Parcel::Gift, id).empty() || !parcelsFrom(Parcel::Help, id).empty();
        // Someone online with 2 unread messages and affinity 10 comes before someone online with
        // no messages and affinity 500, as the messages are compared first. The negative id puts
        // the smaller id first and settles ties, so the order does not depend on how the sort
        // treats equal players.
        return {scene_.isOnline(id) ? 1.0 : 0.0, static_cast<double>(chat_data_process.getNewMessDataById(id).size()),
            player["HaoGanDu"].number(), hasParcels ? 1.0 : 0.0, player["Lev"].number(), -id.number()};
    };
    std::vector<std::pair<Weights, Value>> rows;
    // Open requests go only to the request tab. The guild tab takes the friends whose guild is the
    // player's own.
    for (const Value& player : friends::all().items())
        if (tab == "Request" ? friends::hasSentRequest(player)
                             : friends::isFriend(player) && (tab == "Friend" || player["GongHuiId"] == guild()))
            rows.emplace_back(weigh(player), player);
    // Only the weights are compared; the player records just travel along.
    std::ranges::sort(rows, [](const auto& player, const auto& other) { return player.first > other.first; });
    const Value sorted = Value::list();
    for (const auto& [weights, player] : rows)
        sorted.push(player);
    return sorted;
}

void friendList::refresh()
{
    const bool hasStrangers = !scene_.strangers().empty();
    // When the last stranger is gone, their tab disappears, so the list has to fall back to the
    // friends. This must happen before anything below uses `tab_`.
    if (tab_ == "Stranger" && !hasStrangers)
        tab_ = "Friend";
    for (const std::string_view tab : tabs) {
        // Both pictures of the stranger tab are hidden while there are no strangers. Of each other
        // tab, exactly one is visible.
        const bool present = tab != "Stranger" || hasStrangers;
        child(base(), format("Image_%s_select", tab)).setVisible(present && tab == tab_);
        child(base(), format("Image_%s_Unselect", tab)).setVisible(present && tab != tab_);
    }
    for (const char* panel : {"PanelFriend", "PanelRequest", "PanelStranger"})
        child(base(), panel).setVisible(panel == panelOf(tab_));
    // This depends on all friend records and not on the open tab, so it shows waiting requests
    // from any tab.
    child(base(), "Image_bg").setVisible(anyOf(friends::all(), friends::hasSentRequest));

    // The rows are kept in a member because the callback below reads them again when rows are
    // refilled, after this method has returned.
    rows_ = rowsOf(tab_);
    Node& panel = child(base(), panelOf(tab_));
    child<ListView>(panel, "ListView").showEntries(rows_.size(), [this](Node& row, std::size_t entry) {
        const Value record = rows_[entry];
        row.findAttachment<friendItem>()->setInfo(record, kindOf(tab_, record), record["UserID"] == selected_);
    });
    // The count is optional in a panel, so a missing label is simply passed over.
    if (Label* number = childOrNull<Label>(panel, "TextNum"))
        number->setText(format("(%d/%d)", static_cast<std::int64_t>(rows_.size()), friends::maxCount()));
    childNode(panel, "Text_empty").setVisible(rows_.empty());
    constexpr std::size_t visibleRows = 4;
    // The fade appears only when there are more than four rows, which means that some are out of
    // view.
    if (Node* fade = panel.find("fade"))
        fade->setVisible(rows_.size() > visibleRows);

    // The button shines while any parcel waits, including parcels from friends in the other tab.
    // The effect is added only to an empty node; otherwise each refresh would put one more on top.
    Node& shine = child(child(base(), "PanelFriend"), "Node_receive");
    const bool hasParcels = !friends::parcels(Parcel::Gift).empty() || !friends::parcels(Parcel::Help).empty();
    if (!hasParcels)
        shine.removeChildren();
    else if (shine.children().empty())
        shine.add(SP::create("ui_0061")).setAnimation(0, "1_3", true);
}

void friendList::claimAll()
{
    // Both lists are fetched before the first claim, so the check for the toast below sees what
    // was there at the time of the tap.
    const Value gifts = friends::parcels(Parcel::Gift), helps = friends::parcels(Parcel::Help);
    scene_.claimParcels(Parcel::Gift, gifts);
    scene_.claimParcels(Parcel::Help, helps);
    if (gifts.empty() && helps.empty())
        sceneFun.toast("目前没有收到新的礼物和日常奖励！");
}

// --- a row ---

void friendItem::onAttach()
{
    static constexpr const char* buttons[] = {"ButtonChat", "ButtonGive", "ButtonTake", "ButtonAdd"};
    const auto press = [this](std::string_view name, std::function<void()> handler) {
        Widget& button = getChildByName<Widget>(name);
        button.setSwallows(false); // so that a drag that starts on the button scrolls the list
        button.onTap([handler = std::move(handler)] {
            // The finger may have scrolled the list, since the button lets touches through. Such a
            // tap must not trigger the button.
            if (sceneFun.current()->dragged())
                return;
            BUTTON_SOUND();
            handler();
        });
    };
    press("ButtonChat", [this] { scene_.talk(record_["UserID"]); });
    press("ButtonGive", [this] { scene_.openGiftBox(record_); });
    press("ButtonAdd", [this] { scene_.request(record_["UserID"]); });
    press("ButtonTake", [this] {
        // Payments for heroes go before gifts. Each tap takes one parcel, the last in its list:
        // with one payment and two gifts, three taps are needed.
        const Parcel kind = parcelsFrom(Parcel::Help, record_["UserID"]).empty() ? Parcel::Gift : Parcel::Help;
        const Value waiting = parcelsFrom(kind, record_["UserID"]);
        if (!waiting.empty())
            scene_.claimParcels(kind, Value::list({waiting[waiting.size() - 1]}));
    });
    Widget& row = getChildByName<Widget>("Image_bg");
    row.setTouchable(true);
    row.setSwallows(false);
    // Because the buttons do not swallow touches, a tap on one of them reaches the row as well.
    // The row ignores it, or the information would open along with the button's own action. A
    // hidden button does not count, so its area belongs to the row.
    row.onTap([this, &row] {
        const Vec2 finger = row.lastTouch().position;
        const bool onButton = std::ranges::any_of(buttons, [&](const char* name) {
            return getChildByName(name).visible() && getChildByName<Widget>(name).hitTest(finger);
        });
        if (onButton || sceneFun.current()->dragged())
            return;
        BUTTON_SOUND();
        tapped_(record_);
    });
}

// The same widget shows different players over time, so each call sets every part anew, including
// those that are to be hidden.
void friendItem::setInfo(const Value& record, FriendRow kind, bool selected)
{
    record_ = record;
    kind_ = kind;
    getChildByName("Image_select").setVisible(selected);
    showRoundHead(getChildByName("HeadIcon"), record["RoleType"], record["HuanHua"]["Select"]);
    const auto write = [this](std::string_view name, std::string_view text) -> Label& {
        Label& label = getChildByName<Label>(name);
        label.setText(text);
        return label;
    };
    write("TextName", record["RoleName"].toText()).setColour(gCon.Role_qualityColor(record["QualityLv"].integer(1)));
    write("TextLevel", "等级:" + record["Lev"].toText());
    write("TextJob", cfg("job", cfg("rolelist", record["RoleType"])["job"])["name"].toText());
    write("Text_HaoGanDuNum", Value(record["HaoGanDu"].number()).toText());
    write("TextVip", format("VIP%d", record["VipLev"].integer()));
    // This comes after the name got its quality colour, because the grey of an offline friend has
    // to replace it.
    showState();
    showButtons();
}

// Shows friends who are offline in grey, and all other players with golden texts.
void friendItem::showState()
{
    constexpr Colour gold{255, 228, 173}, grey{192, 192, 192};
    // The online state matters only for friends. Players of the other kinds are drawn as if they
    // were online.
    const bool isOnline = kind_ != FriendRow::Friend || scene_.isOnline(record_["UserID"]);
    getChildByName("HeadIcon").setTint(isOnline ? Colour{} : Colour::hex(0x7a7a8e));
    if (!isOnline)
        getChildByName<Label>("TextName").setColour(grey);
    for (const char* text : {"TextLevel", "TextJob", "TextHaoGanDu", "Text_HaoGanDuNum"})
        getChildByName<Label>(text).setColour(isOnline ? gold : grey);
}

void friendItem::showButtons()
{
    constexpr std::size_t maxShown = 99;
    const Value id = record_["UserID"];
    const std::size_t unread = chat_data_process.getNewMessDataById(id).size();
    Node& number = child(getChildByName("ButtonChat"), "Image_num");
    number.setVisible(unread > 0);
    // The label stops at 99: 120 unread messages are shown as 99.
    child<Label>(number, "Text").setText(std::to_string(std::min(unread, maxShown)));
    glow("Node_chat_effect", "1_1", unread > 0);
    // Parcels are looked up only for friends. For them, one button takes the place of the other:
    // while something waits to be taken, the button for giving is hidden.
    const bool hasParcels = kind_ == FriendRow::Friend
        && (!parcelsFrom(Parcel::Gift, id).empty() || !parcelsFrom(Parcel::Help, id).empty());
    getChildByName("ButtonGive").setVisible(kind_ == FriendRow::Friend && !hasParcels);
    getChildByName("ButtonTake").setVisible(hasParcels);
    glow("Node_take_effect", "1_2", hasParcels);
    getChildByName("ButtonAdd").setVisible(kind_ == FriendRow::Other || kind_ == FriendRow::Stranger);
    getChildByName("Image_wait_reply").setVisible(kind_ == FriendRow::Sent);
    getChildByName("Image_wait_examine").setVisible(kind_ == FriendRow::Received);
}

void friendItem::glow(std::string_view place, const char* animation, bool shown)
{
    Node& holder = getChildByName(place);
    // An effect that is already running is left alone, so that filling the row again does not
    // restart it. Removing it when it is not wanted matters because the row may have shone for
    // another player before.
    if (!shown)
        holder.removeChildren();
    else if (holder.children().empty())
        holder.add(SP::create("ui_0061")).setAnimation(0, animation, true);
}

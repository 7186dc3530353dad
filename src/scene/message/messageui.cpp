/*
 * Moves chat lines from chat_data_process into list views and sends what the player types. For
 * reading, update() polls while the window is visible, showNewLines() fetches the lines and
 * addLine() builds their rows. For writing, send() checks the text and then takes one of two
 * paths: private messages if recipients_ has entries, otherwise one message to targetChannel_. The
 * channel shown and the channel written to are separate: showing world or guild also makes it the
 * target, but choosing a target leaves the shown tab alone.
 */
#include "scene/message/messageui.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "data/gamesetting.h"
#include "engine/rich_text.h"
#include "engine/tapguard.h"
#include "extra/gmcommands.h"
#include "native/forbiddenwords.h"
#include "net/gnet.h"
#include "progress/friends.h"
#include "rules/cells.h"
#include "rules/chattext.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/base/basescene.h"
#include "scene/base/press.h"
#include "scene/chat/chat_data_process.h"
#include "scene/chat/chat_ui.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"
#include "timeupdate/message_timer_module.h"
#include "tools/soundtools.h"

#include "base/utf8.h"

#include <algorithm>

namespace {

constexpr std::size_t maxRecentTexts = 10;

const screens::Registered<messageUI> registered("messageUI");

struct ChannelLook {
    const char* prefix;
    Colour colour;
};
// Channels 1 to 4 pick entries 0 to 3. Other numbers are clamped, so 0 looks like channel 1 and 9
// like channel 4.
const ChannelLook& lookOf(std::int64_t channel)
{
    static const ChannelLook looks[] = {
        {"[世界]", {255, 255, 255}}, {"[公会]", {12, 255, 0}}, {"[系统]", {255, 90, 74}}, {"", {255, 192, 0}}};
    return looks[std::clamp<std::int64_t>(channel, 1, 4) - 1];
}

// Tells the player about a missing guild itself, so callers just stop when it returns false.
bool inGuild()
{
    if (gROLEDATA["DataBuff"]["GongHui"]["id"].id())
        return true;
    sceneFun.toast("您还未加入公会哦！");
    return false;
}

// The sender's name and the text share 29 characters: a name of 6 leaves 23 for the text. Names
// count as 20 at most, so at least 9 remain and the unsigned subtraction can't wrap around.
std::size_t maxTextLength()
{
    return 29 - std::min<std::size_t>(20, base::utf8::length(gROLEDATA["RoleData"]["RoleName"].view()));
}

// Gathers contacts without repeats. An id found in several sources keeps the place and the name of
// the first one: players written to before, then friends, then recent speakers. The player's own
// id and entries without an id, such as lines that no player wrote, are left out.
std::vector<Value> contactsOf(bool guild, const Value& speakers)
{
    std::vector<Value> all;
    const auto add = [&](const Value& id, const Value& name) {
        const bool isListed = std::ranges::any_of(all, [&](const Value& contact) { return contact["playerId"] == id; });
        if (id.id() && !isListed && !(id == gROLEDATA["UserID"]))
            all.push_back(Value::record({{"playerId", id}, {"name", name}}));
    };
    if (guild) {
        for (const Value& member : sceneFun.getUnionData()["Members"].items())
            add(member["id"], member["Name"]);
        return all;
    }
    for (const Value& contact : gLocal.getRoleParam({"Message_ATTEN_Tab"}).items())
        add(contact["playerId"], contact["name"]);
    for (const Value& contact : friends::all().items())
        if (friends::isFriend(contact))
            add(contact["UserID"], contact["RoleName"]);
    for (const Value& contact : speakers.items())
        add(contact["playerId"], contact["name"]);
    return all;
}

} // namespace

bool isTooSimilar(std::string_view text, std::string_view earlierText)
{
    constexpr double minSimilarity = 0.25;
    const std::u32string newText = base::utf8::toUtf32(text), oldText = base::utf8::toUtf32(earlierText);
    // An empty text has no last character, and its length would be a divisor of zero below.
    if (newText.empty())
        return false;
    // Characters are compared position by position, so shifted text counts as different: "xabcd"
    // and "abcd" have no equal position.
    double equalCharacters = 0;
    for (std::size_t at = 0; at < std::min(newText.size(), oldText.size()); ++at)
        equalCharacters += newText[at] == oldText[at];
    // Like `equalCharacters`, but without counting the last character of `text`.
    const double equalBeforeLast = equalCharacters
        - (oldText.size() >= newText.size() && oldText[newText.size() - 1] == newText.back());
    const double length = static_cast<double>(newText.size());
    // With 4 characters of which 2 are equal, neither of them the last, the result is 0.5 * 0.5 =
    // 0.25, which is too similar. If the last is one of the two, it is 0.5 * 0.25 = 0.125, which
    // passes. Only the new text's length counts, so a short text that repeats the start of a
    // longer one is caught.
    return equalCharacters / length * (equalBeforeLast / length) >= minSimilarity;
}

messageUI::messageUI(Node* scene) : baseUI("ui_message/U_MessageUI", scene)
{
    onTapWithSound(part("close_btn"), [this] { close(); });
    onTapWithSound(part("send_btn"), [this] { send(); });
    onTapWithSound(part("backdrop"), [this] { showPanel(""); });
    onTapWithSound(part("cur_Input_channel"), [this] { showPanel("channel_list"); });
    // With just two channels to write in, the button in the list needs no channel of its own: it
    // switches to the one that is not the target.
    onTapWithSound(child<Widget>(part("channel_list"), "btn"),
        [this] { chooseTarget(targetChannel_ == World ? Guild : World); });
    onTapWithSound(part("at_btn"), [this] {
        showPanel("contact_info");
        showContacts(false);
    });
    onTapWithSound(part("Button_1"), [this] {
        showPanel("panel_black");
        showBlocked();
    });
    for (int channel = World; channel <= All; ++channel)
        onTapWithSound(child<Widget>(tab(channel), format("channel_%d", channel)),
            [this, channel] { showChannel(channel); });
    for (const bool guild : {false, true}) {
        const Node& tag = child(part("contact_info"), guild ? "tag_2" : "tag_1");
        onTapWithSound(child<Widget>(tag, guild ? "tagBtn_2" : "tagBtn_1"), [this, guild] { showContacts(guild); });
    }
    field().onEvent([this](TextField::Event event) {
        if (event == TextField::Event::Enter)
            send();
        else
            limitText();
    });
    getChildByName<Label>("need_money").setText(Value(worldMessagePrice).toText());
    show();
}

void messageUI::show()
{
    constexpr double slideDistance = 1249, slides = 0.2;
    // Each opening starts without recipients, writing to the world channel and showing all lines.
    // showChannel(All) does not touch the target, so the choice of World stands.
    recipients_ = Value::list();
    showRecipients();
    showPanel("");
    chooseTarget(World);
    showChannel(All);
    setVisible(true);
    UI_OPEN_SOUND();
    // A slide still running from an earlier opening would compete with the new one for the
    // position.
    rootLayout()->stopActions();
    rootLayout()->setX(-slideDistance);
    rootLayout()->run(moveTo(slides, {0, rootLayout()->y()}).ease(sineOut));
}

void messageUI::close()
{
    UI_CLOSE_SOUND();
    setVisible(false);
}

void messageUI::showPanel(std::string_view name)
{
    // Asking for the panel that is already open closes it, so the buttons that open panels work as
    // toggles. The visibility must be read before the loop below changes it.
    const bool opens = !name.empty() && !getChildByName(name).visible();
    for (const char* panel : {"channel_list", "contact_info", "panel_black"})
        getChildByName(panel).setVisible(opens && panel == name);
    getChildByName("backdrop").setVisible(opens);
}

// --- reading ---

void messageUI::update(double dt)
{
    constexpr double pollSeconds = 0.1;
    baseUI::update(dt);
    const int cooldown = gMessageTimer.getCoolTime();
    Node& cooldownPanel = getChildByName("Panel_time");
    // The wait concerns messages to the whole world channel, so it is hidden while a guild message
    // or private messages would be sent.
    cooldownPanel.setVisible(cooldown > 0 && targetChannel_ == World && recipients_.empty());
    if (cooldownPanel.visible())
        child<Label>(cooldownPanel, "Text_1").setText(format("%d秒", cooldown));
    // Time adds up only while the window is visible, as the first condition cuts off the addition.
    if (visible() && (sinceLastPoll_ += dt) >= pollSeconds) {
        sinceLastPoll_ = 0;
        showNewLines();
        if (polled)
            polled();
    }
    showMarks();
    for (const int channel : {System, Private})
        getChildByName(format("Text_empty_%d", channel))
            .setVisible(shownChannel_ == channel && list(channel).items().empty());
}

// Takes at most one line from each channel in a poll. Channels whose tab is not shown are not
// asked, unless the tab with all lines is open, so their new lines wait until a tab that includes
// them is shown.
void messageUI::showNewLines()
{
    constexpr std::size_t maxSenders = 20;
    for (int channel = World; channel <= Private; ++channel)
        if (shownChannel_ == All || shownChannel_ == channel)
            if (const Value line = chat_data_process.getPublicMessByChannelId(channel); line.isRecord()) {
                // Each line goes into two lists, so switching between the channel's own tab and
                // the tab of all lines needs no copying.
                for (const int into : {channel, All})
                    addLine(into, line);
                // The newest sender comes first. A player who writes twice is entered twice, so
                // the limit counts lines and not players; contactsOf() drops the repeats.
                recentSenders_.insert(0, Value::record({{"playerId", line["playerId"]}, {"name", line["RoleName"]}}));
                if (recentSenders_.size() > maxSenders)
                    recentSenders_.removeAt(maxSenders);
            }
}

void messageUI::showMarks()
{
    for (int channel = World; channel <= Private; ++channel)
        childNode(tab(channel), "tishi").setVisible(chat_data_process.hasPublicMess(channel));
}

void messageUI::addLine(int channel, const Value& line)
{
    constexpr double width = 1096, size = 28, rowDistance = 6;
    // The look follows the line's own type and not `channel`, because the list of all lines mixes
    // types.
    const ChannelLook& look = lookOf(line["type"].integer());
    const Ref<RichText> text = make<RichText>(width, size);
    text->setOutline(2);
    text->add(look.prefix, look.colour);
    if (line["type"].integer() != System && line.has("RoleName"))
        text->add((*look.prefix ? " [" : "[") + line["RoleName"].toText() + "] : ",
            gCon.RoleJobColor(cfg("rolelist", line["RoleType"])["job"].integer()));
    if (line["type"].integer() == Private)
        text->add("@[我] ", look.colour);
    const double messageX = text->naturalWidth(); // x at which the message begins, behind the name of its sender
    Value item;
    for (const ChatPart& piece : chatParts(line["mess"].view())) {
        const bool isItem = piece.kind == static_cast<int>(ChatPartKind::Item);
        // An id without a row in `object` adds nothing to the text.
        const Value itemRow = isItem ? cfg("object", piece.value) : Value();
        if (piece.kind == static_cast<int>(ChatPartKind::Words))
            text->add((line["type"].integer() == System ? " " : "") + std::string(piece.value), look.colour);
        else if (piece.kind == static_cast<int>(ChatPartKind::Emote))
            text->add(cfg("emote", piece.value)["content"].view(), look.colour);
        else if (itemRow.isRecord()) {
            // With several items in one message, a tap opens the last of them.
            item = itemRow["id"];
            text->add("[" + itemRow["name"].text() + "]", gCon.Role_qualityColor(itemRow["quality"].integer(1)));
        }
    }
    const Ref<Panel> row = make<Panel>(Size{width, text->height() + rowDistance});
    row->add(text);
    row->setTouchable(true);
    // Touches pass through the row, so the list can still be dragged by it. The tap handler
    // therefore ignores touches that were drags.
    row->setSwallows(false);
    // The handler holds a plain pointer to the row. A Ref here would make the row own itself
    // through its own handler, and it would not be freed.
    row->onTap([line, item, messageX, row = row.get()] {
        if (sceneFun.current()->dragged())
            return;
        // A tap to the right of the sender's name opens the item, if there is one. Other taps open
        // a chat with the sender, except on the player's own lines and on lines without a player.
        if (item.id() && row->fromScreen(row->lastTouch().position).x > messageX) {
            BUTTON_SOUND();
            Prop_tips_UI::open(item);
        } else if (line["playerId"].id() && !(line["playerId"] == gROLEDATA["UserID"])) {
            BUTTON_SOUND();
            screens::show("chatWithInfo", line["playerId"]);
        }
    });
    ListView& lines = list(channel);
    lines.push(row);
    if (lines.items().size() > static_cast<std::size_t>(gCon.MessageMaxLine))
        lines.removeItem(0);
    // A player who is dragging the list to read older lines is not pulled away from them.
    if (!lines.dragging())
        lines.jumpToBottom();
}

void messageUI::showChannel(int channel)
{
    // The check comes before any change, so a player without a guild stays on the tab shown
    // before.
    if (channel == Guild && !inGuild())
        return showPanel("");
    shownChannel_ = channel;
    for (int each = World; each <= All; ++each) {
        list(each).setVisible(each == channel);
        child(tab(each), "select_bg").setVisible(each == channel);
        Widget& button = child<Widget>(tab(each), format("channel_%d", each));
        button.setTouchable(each != channel);
        button.setBright(each != channel);
    }
    list(channel).jumpToBottom();
    // The other tabs can't be written to from here, so showing them keeps the target as it was.
    if (channel == World || channel == Guild)
        chooseTarget(channel);
}

// --- writing ---

void messageUI::chooseTarget(int channel)
{
    if (channel == Guild && !inGuild())
        return showPanel("");
    targetChannel_ = channel;
    child<Label>(child(part("cur_Input_channel"), "btn"), "Text").setText(channel == World ? "世界" : "公会");
    // The list offers the channel that is not the target.
    child<Label>(child(part("channel_list"), "btn"), "Text").setText(channel == World ? "公会" : "世界");
    showPrice();
    showPanel("");
}

void messageUI::limitText()
{
    std::string text = field().text();
    // Spaces don't count towards the limit, but they are lost once it is exceeded. With a limit of
    // 23, 23 letters and 4 spaces stay as typed, while 24 letters with spaces are cut to the first
    // 23 letters without any.
    std::erase(text, ' ');
    if (base::utf8::length(text) <= maxTextLength())
        return;
    field().setText(base::utf8::substring(text, 0, maxTextLength()));
    sceneFun.toast(format("最多只能输入%d个中文或英文字符哦！", static_cast<int>(maxTextLength())));
}

void messageUI::send()
{
    const std::string text = field().text();
    // While a public message waits for its reply, further attempts are dropped without a notice.
    if (isSending_)
        return;
    if (text.empty())
        return sceneFun.toast("请不要发送空的内容");
    if (std::ranges::any_of(recentTexts_,
            [&](const std::string& earlierText) { return isTooSimilar(text, earlierText); }))
        return sceneFun.toast("警告:发送失败!请勿发送重复、相似信息!");
    // Such text is passed on without its prefix and does not reach the chat. With the flag off, it
    // goes out as an ordinary message.
    if (MY_SHOW_SVN_VERSION && text.starts_with(gm::prefix))
        return static_cast<void>(gm::send(text.substr(gm::prefix.size())));
    const std::string message = chatText(ChatPartKind::Words,
        native::forbiddenWords(cfg("forbidden")).dict_isReplace(text));
    // This comes before the price check, so private messages cost no gold even if the world
    // channel is the target.
    if (!recipients_.empty())
        return sendToRecipients(message);
    if (targetChannel_ == World && !afford(OBJID::GOLD, worldMessagePrice))
        return;
    isSending_ = true;
    gNet.request(*this, Value::record({{"cmd", CLI_CHAT_PUBLIC}, {"type", targetChannel_}, {"mess", message}}),
        [this, text, world = targetChannel_ == World](const Value& reply) {
            // This must come before the return for a failure, or one failed message would block
            // all later ones.
            isSending_ = false;
            if (world)
                gMessageTimer.handleReply(reply);
            if (!isSuccess(reply))
                return sceneFun.toast(reply["rest"].integer() > 0 ? "世界频道要歇一会儿才能再说。" : "消息发送失败!");
            // Only a message that went through is remembered, so a failed one can be sent again at
            // once.
            rememberText(text);
            removeSentText(field(), text);
        });
}

// Sends the text as a private message to each of the chosen players, and not to a public channel. The text stays in the
// input field. In the world channel, the player must then wait as after a message to all players.
void messageUI::sendToRecipients(const std::string& text)
{
    tapGuard().ignoreQuickTaps(); // otherwise, a double tap could also send the text to a public channel
    Value knownContacts = gLocal.getRoleParam({"Message_ATTEN_Tab"});
    // Nothing usable may be stored yet, for example before the first private message, so the list
    // then starts empty.
    if (!knownContacts.isList())
        knownContacts = Value::list();
    for (const Value& contact : recipients_.items()) {
        gNet.request(*this,
            Value::record({{"cmd", CLI_CHAT_PRIVATE}, {"playerId", contact["playerId"]}, {"mess", text}}),
            [contact](const Value& reply) {
                if (!isSuccess(reply))
                    sceneFun.toast(format("%s没有听见。", contact["name"].toText()));
            });
        // Players written to are stored once each, and contactsOf() lists them first from then on.
        if (!anyOf(knownContacts, [&](const Value& known) { return known["playerId"] == contact["playerId"]; }))
            knownContacts.push(contact);
    }
    gLocal.setRoleParam(knownContacts, {"Message_ATTEN_Tab"});
    // The number is read before the recipients are cleared. The replies are still to come, so a
    // failure is reported later by a toast of its own.
    sceneFun.toast(format("已经对%d个人说了。", static_cast<int>(recipients_.size())));
    recipients_ = Value::list();
    showRecipients();
    // The field is read again because `text` has already been filtered and converted for sending,
    // while send() compares texts as typed.
    rememberText(field().text());
    if (targetChannel_ == World)
        gMessageTimer.setCoolTime(static_cast<int>(MESSAGE_COOL_TIME));
}

// Remembers a text that has been sent, so that it can't be sent again soon.
void messageUI::rememberText(const std::string& text)
{
    recentTexts_.push_back(text);
    if (recentTexts_.size() > maxRecentTexts)
        recentTexts_.pop_front();
}

// --- choosing players to write to ---

void messageUI::showContacts(bool guild)
{
    const Node& panel = getChildByName("contact_info");
    for (const bool second : {false, true}) {
        Widget& button = child<Widget>(child(panel, second ? "tag_2" : "tag_1"), second ? "tagBtn_2" : "tagBtn_1");
        button.setTouchable(second != guild);
        button.setBright(second != guild);
    }
    ListView& rows = child<ListView>(panel, "list_view");
    rows.removeItems();
    for (const Value& contact : contactsOf(guild, recentSenders_)) {
        const Ref<Widget> row = widgetLayout("ui_message/contact");
        child<Label>(*row, "name_txt").setText(contact["name"].toText());
        // Rows are built anew at each call, so the mark is taken from recipients_. A choice thus
        // survives a change between the two tabs.
        child(*row, "select_bg").setVisible(anyOf(recipients_, [&](const Value& recipient) {
            return recipient["playerId"] == contact["playerId"];
        }));
        row->setSwallows(false);
        row->onTap([this, contact, row = row.get()] {
            if (sceneFun.current()->dragged())
                return;
            BUTTON_SOUND();
            toggleContact(*row, contact);
        });
        rows.push(row);
    }
    child(panel, "Text_empty").setVisible(rows.items().empty());
}

void messageUI::toggleContact(Node& row, const Value& contact)
{
    // Removal is tried first, so the limit and the check for blocked players apply only to
    // additions, and a chosen player can be taken out even when the limit is reached.
    for (std::size_t at = 0; at < recipients_.size(); ++at)
        if (recipients_[at]["playerId"] == contact["playerId"]) {
            recipients_.removeAt(at);
            child(row, "select_bg").setVisible(false);
            return showRecipients();
        }
    if (static_cast<int>(recipients_.size()) >= gCon.MessgaePrivateNum)
        return sceneFun.toast("选择人数达到上限");
    if (isBlocked(contact["playerId"]))
        return sceneFun.toast("已屏蔽该玩家，不可@TA");
    recipients_.push(contact);
    child(row, "select_bg").setVisible(true);
    showRecipients();
}

void messageUI::showRecipients()
{
    Node& number = child(part("at_btn"), "Image_num");
    number.setVisible(!recipients_.empty());
    child<Label>(number, "Text").setText(std::to_string(recipients_.size()));
    // Having recipients makes the message free, so the price must follow each change of the list.
    showPrice();
}

void messageUI::showPrice()
{
    constexpr double textXBesidePrice = 78;
    // Both the target and the recipients decide this, so chooseTarget() and showRecipients() each
    // call this method after a change.
    const bool costs = targetChannel_ == World && recipients_.empty();
    getChildByName("need_money").setVisible(costs);
    child(part("send_btn"), "coin").setVisible(costs);
    // Without the coin beside it, the text moves to the middle: at x 100 on a button 200 wide.
    child(part("send_btn"), "Text").setX(costs ? textXBesidePrice : part("send_btn").width() / 2);
}

// --- blocked players ---

void messageUI::showBlocked()
{
    // The rows are rebuilt from blockedPlayers(), also after each unblocking, which keeps the
    // notice for an empty list in step as well.
    ListView& rows = child<ListView>(getChildByName("panel_black"), "list_view");
    rows.removeItems();
    for (const Value& player : blockedPlayers().items()) {
        const Ref<Widget> row = widgetLayout("ui_message/blocked");
        child<Label>(*row, "name_txt").setText(player["name"].toText());
        child<Widget>(*row, "Button_del").onTap([this, id = player["id"]] {
            BUTTON_SOUND();
            unblockPlayer(id);
            showBlocked();
        });
        rows.push(row);
    }
    child(getChildByName("panel_black"), "Text_empty").setVisible(rows.items().empty());
}

/*
 * Shows a private conversation with one player and sends messages and emotes to them. The messages
 * belong to chat_data_process; this window keeps the peer, the number of messages shown and the
 * chosen emote. setPlayerId must choose the peer first. It marks the unread messages as read and
 * fills the list, and scrolling to the bottom adds older ones. Each update looks for new unread
 * messages and puts them on top. The player's own messages take the same way: after the server
 * accepts one, send stores it as unread and the next update shows it.
 */
#include "scene/chat/chat_ui.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "native/forbiddenwords.h"
#include "net/gnet.h"
#include "rules/chattext.h"
#include "rules/commands.h"
#include "scene/chat/chat_data_process.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/otherplayinfo.h"
#include "scene/common/sliderbar.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "base/utf8.h"

namespace {

constexpr std::size_t pageSize = 4;

struct MessageText {
    std::string text;
    bool emote = false;
};

// Returns the text of a message, or of its emote. If the message has several parts, only the last one counts.
MessageText textOf(const Value& message)
{
    // Each part overwrites the one before it. Parts of other kinds are skipped, and a message
    // without words or emotes gives an empty text.
    MessageText shown;
    for (const ChatPart& part : chatParts(message["content"].view()))
        if (part.kind == static_cast<int>(ChatPartKind::Emote))
            shown = {cfg("emote", part.value)["content"].text(), true};
        else if (part.kind == static_cast<int>(ChatPartKind::Words))
            shown = {std::string(part.value), false};
    return shown;
}

} // namespace

Ref<Node> chatBubble(const Value& message)
{
    constexpr double maxWidth = 264, bubbleMargin = 68, lineHeight = 28, textMargin = 30, minHeight = 80;
    constexpr Colour orange = {192, 90, 0};
    const bool own = message["isMe"].integer() == 1;
    const Ref<Widget> row = widgetLayout(own ? "ui_chat/n_chat_own" : "ui_chat/n_chat_item");
    Node& panel = childNode(*row, "Panel_main");
    const MessageText shown = textOf(message);
    Label& text = child<Label>(panel, "Text_content");
    text.setText(shown.text);
    // The text wraps only if it is too wide for one line. The line count is read after this,
    // because the bubble's height depends on it.
    if (text.naturalWidth() > maxWidth)
        text.setBox({maxWidth, 0});
    if (shown.emote)
        text.setColour(orange);
    if (message["RoleType"].id())
        showRoundHead(childNode(panel, "head_icon"), message["RoleType"]);
    const double bubbleHeight = lineHeight * static_cast<double>(text.lineCount()) + textMargin;
    childNode(panel, "Image_chat_bg").setSize({std::min(maxWidth, text.naturalWidth()) + bubbleMargin, bubbleHeight});
    // Two lines give a bubble of 28 * 2 + 30 = 86 and a row of 100. One line gives 58, and 58 + 14
    // = 72 is raised to the minimum of 80.
    for (Node* const node : {static_cast<Node*>(row.get()), &panel})
        node->setSize({row->width(), std::max(minHeight, bubbleHeight + 14)});
    row->relayout();
    return row;
}

void removeSentText(TextField& field, std::string_view sentText)
{
    // The player can go on typing while the message is on its way. If "hi" was sent and the field
    // now contains "hi there", " there" remains. A field that no longer starts with the sent text
    // is left alone.
    if (const std::string text = field.text(); text.starts_with(sentText))
        field.setText(text.substr(sentText.size()));
}

void chatUI::onAttach()
{
    sliderBar& bar = binding<sliderBar>(part("slider"));
    bar.setInfo(list());
    bar.keepVisible();
    list().onScroll([this](ScrollView::Event event) {
        if (event == ScrollView::Event::Bottom)
            showOlder();
    });
    child<Widget>(getChildByName("Panel_main"), "Button_emote").onTap([this] {
        BUTTON_SOUND();
        toggleEmotes();
    });
    child<Widget>(getChildByName("Panel_main"), "Button_send").onTap([this] {
        BUTTON_SOUND();
        send();
    });
    // The role is loaded again after the connection was lost. Messages may have been sent to the player meanwhile.
    onRoleReloaded(node(),
        [] { gNet.SendPack(Value::record({{"cmd", CLI_CHAT_PRIVATE_LIST}}), GameConnection::withoutLock); });
    field().onEvent([this](TextField::Event event) {
        if (event == TextField::Event::Insert || event == TextField::Event::Delete)
            handleTyping();
        else if (event == TextField::Event::Enter)
            send();
    });
}

// Also unloads the conversations; they are read from their files again when needed.
void chatUI::onExit() { chat_data_process.saveMess(); }

void chatUI::setPlayerId(const Value& peer)
{
    // Opening the same conversation again keeps the draft. For another player it is cleared, so
    // that it is not sent to the wrong person.
    if (!(peer == peer_)) {
        field().setText("");
        emote_ = {};
    }
    peer_ = peer;
    shownCount_ = 0;
    list().removeItems();
    // Must come before showOlder, which takes its rows from the read messages and would miss the
    // unread ones.
    chat_data_process.addMessToMessData(peer);
    showOlder();
    list().jumpToTop();
}

void chatUI::showOlder()
{
    const Value messages = chat_data_process.readMessById(peer_);
    // Adds `pageSize` older messages. If the list was empty, more messages are added until they fill it.
    double height = list().items().empty() ? 0 : list().height();
    // In an empty list that is 500 high, rows of 80 are added until seven of them reach 560. In a
    // filled list, `height` starts at the full height, so four rows are added at most. `left` is
    // unsigned and therefore stops at 0 instead of wrapping around.
    for (std::size_t left = pageSize; shownCount_ < messages.size() && (left > 0 || height < list().height());
        left -= left > 0) {
        const Ref<Node> row = chatBubble(messages[shownCount_++]);
        height += row->height();
        list().push(row);
    }
    part("Text_empty").setVisible(messages.empty());
}

void chatUI::myUpdate(double)
{
    // While the window is hidden, new messages stay unread, so other screens can still find them
    // as unread.
    if (node().visibleInTree() && peer_.id() && !chat_data_process.getNewMessDataById(peer_).empty())
        showNew();
}

void chatUI::showNew()
{
    const Value fresh = chat_data_process.getNewMessDataById(peer_);
    // The newest message is first in `fresh`, so inserting at 0, 1, 2 and so on keeps the newest
    // on top.
    for (std::size_t at = 0; at < fresh.size(); ++at)
        list().insert(chatBubble(fresh[at]), at);
    // The new messages go to the front of the conversation and move the older ones back. The count
    // must grow with them, or showOlder would repeat rows.
    shownCount_ += fresh.size();
    chat_data_process.addMessToMessData(peer_);
    part("Text_empty").setVisible(false);
    list().jumpToTop();
}

// --- sending a message ---

void chatUI::toggleEmotes()
{
    // A second tap on the emote button closes the open picker.
    if (emotePanel_)
        return emotePanel_->remove();
    constexpr double height = 58, gap = 12, characterWidth = 23, buttonMargin = 40;
    Widget& picker = part("Node_emote").add(widgetLayout("ui_chat/n_chat_emote"));
    emotePanel_ = &picker;
    ScrollView& view = child<ScrollView>(picker, "ScrollView");
    // The model is taken out of the view, so it is copied for each emote but does not appear
    // itself.
    const Ref<Node> model = child(view, "Button_model").detach();
    // The next free x of the two rows of buttons: index 0 for odd ids, index 1 for even ids. A
    // name_length of 3 gives a button 40 + 23 * 3 = 109 wide, so the next one in that row starts
    // 121 further on.
    double across[2] = {0, 0};
    for (const Value& row : cfg("emote").items()) {
        double& x = across[row["id"].id() % 2 == 0];
        Button& button = static_cast<Button&>(view.add(model->clone()));
        button.setSize(Size{buttonMargin + characterWidth * row["name_length"].number(), height});
        button.setCaption(row["name"].view());
        button.setPosition(x, row["id"].id() % 2 ? view.height() - height / 2 - 6 : height / 2 + 6);
        button.onTap([this, id = row["id"]] {
            BUTTON_SOUND();
            selectEmote(id);
            emotePanel_->remove();
        });
        x += button.width() + gap;
    }
    // The longer row decides how far the view can scroll.
    view.setInnerSize({std::max(across[0], across[1]), view.height()});
}

void chatUI::selectEmote(const Value& emoteId)
{
    // `emote_` is what will be sent; the text in the field is just a preview of it.
    emote_ = emoteId;
    preview_ = cfg("emote", emoteId)["content"].text();
    field().setText(preview_);
}

// Removes the chosen emote when the player types something, because a message is either an emote or a text.
void chatUI::handleTyping()
{
    if (emote_.isNull())
        return;
    emote_ = {};
    field().setText("");
}

void chatUI::send()
{
    const std::string text = field().text();
    // One message at a time: further taps do nothing until the reply has reset the flag.
    if (isSending_)
        return;
    if (text.empty())
        return sceneFun.toast("请不要发送空的内容");
    // Counts characters, not bytes, because a Chinese character takes three bytes in UTF-8.
    if (base::utf8::length(text) > maxMessageLength)
        return sceneFun.toast(format("发送的字符不能超过%d", static_cast<int>(maxMessageLength)));
    // An emote is sent as its id, and words go through the filter for forbidden words first.
    // `text` keeps what was typed, because removeSentText compares it with the field later.
    const std::string content = emote_.isNull()
        ? chatText(ChatPartKind::Words, native::forbiddenWords(cfg("forbidden")).dict_isReplace(text))
        : chatText(ChatPartKind::Emote, emote_.toText());
    isSending_ = true;
    // The player may open another conversation before the reply comes, so the callback keeps its
    // own copy of the peer.
    gNet.request(node(), Value::record({{"cmd", CLI_CHAT_PRIVATE}, {"playerId", peer_}, {"mess", content}}),
        [this, text, content, peer = peer_](const Value& reply) {
            enum { NoSuchPlayer = 2, TooOften = 3 };
            isSending_ = false;
            if (!isSuccess(reply)) {
                if (resultOf(reply) == NoSuchPlayer)
                    return sceneFun.toast("该玩家不存在");
                return sceneFun.toast(resultOf(reply) == TooOften ? "说得太快了，喝口水再说。" : "消息发送失败!");
            }
            const Value message = Value::record({{"playerId", peer}, {"name", "system"}, {"content", content},
                {"recvtime", std::floor(gTime.getServerTime())}, {"isMe", 1}});
            for (const char* name : {"QualityLv", "RoleType", "Lev"})
                message.set(name, gROLEDATA["RoleData"][name]);
            // Stored under the peer to whom it was sent, even if another conversation is open now.
            // In that case the field contains a different draft and must not be touched.
            chat_data_process.addDataToNewMessData(message, peer);
            if (!(peer == peer_))
                return;
            // Without this reset, the next typed character would make handleTyping clear the
            // field.
            emote_ = {};
            removeSentText(field(), text);
        });
}

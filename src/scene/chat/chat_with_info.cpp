/*
 * Fills a box with another player's profile and handles its buttons. The constructor wires the
 * buttons and accepts either a complete record or an id; with an id it first asks the server while
 * the panel stays hidden. Both ways lead to setData(), which fills the card and shows the panel.
 * The button handlers later read the player from the card, so the card has to be filled before
 * they are used.
 */
#include "scene/chat/chat_with_info.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "progress/friends.h"
#include "data/datadefine.h"
#include "rules/commands.h"
#include "scene/chat/chat_data_process.h"
#include "scene/chat/chat_ui.h"
#include "scene/common/otherplayinfo.h"
#include "scene/message/messagemenuui.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

namespace {

// Distances in points by which the chat and the box with the player's profile slide apart.
constexpr double chatDistance = 751, cardDistance = 247;

const screens::Registered<chatWithInfo> registered("chatWithInfo");

} // namespace

chatWithInfo::chatWithInfo(Node* scene, const Value& player)
    : baseUI("ui_chat/l_chat_with_info", scene), card_(binding<otherPlayInfo>(child(main(), "other_info"))),
      chat_(binding<chatUI>(child(main(), "chat")))
{
    closedBy(*rootLayout(), {"Panel_mask"});
    const auto tap = [this](std::string_view name, void (chatWithInfo::*handler)()) {
        static_cast<Widget&>(actionButton(name)).onTap([this, handler] {
            BUTTON_SOUND();
            (this->*handler)();
        });
    };
    tap("ButtonChat", &chatWithInfo::slideChat);
    tap("ButtonAddFriend", &chatWithInfo::addFriend);
    tap("ButtonBlock", &chatWithInfo::block);
    if (player.isRecord()) {
        setData(player);
        return;
    }
    main().setVisible(false);
    gNet.request(*this, Value::record({{"cmd", CLI_GET_PLAYER_INFO}, {"dstId", player}}), [this](const Value& reply) {
        if (isSuccess(reply))
            return setData(reply);
        sceneFun.toast("该玩家不存在");
        close();
    });
}

void chatWithInfo::setData(const Value& record)
{
    const Value id = record["playerId"], friendRecord = friends::find(id);
    const bool isOwn = id == gROLEDATA["UserID"];
    card_.setPlayInfo(record);
    card_.setHaoGaoDu(friendRecord["HaoGanDu"].number());
    // The three action buttons are children of "deeds", so hiding it on the player's own profile
    // removes them together.
    child(main(), "deeds").setVisible(!isOwn);
    // Any record from friends::find() hides this button, while the block button goes only for
    // isFriend() or a player who is already blocked.
    actionButton("ButtonAddFriend").setVisible(friendRecord.missing());
    actionButton("ButtonAddFriend").setDescendantsGrey(record["Lev"].integer() < friends::minLevel());
    actionButton("ButtonBlock").setVisible(!friends::isFriend(friendRecord) && !isBlocked(id));
    main().setVisible(true);
    showScaleEffect(&main());
}

void chatWithInfo::slideChat()
{
    constexpr double slideSeconds = 0.2;
    Node& chat = chat_.node();
    // Flipped first, because the direction and the end of the slide depend on it. The moves are
    // relative: opening shifts the chat by +751 and the other parts by +247, and closing takes the
    // same distances back.
    isChatOpen_ = !isChatOpen_;
    const double direction = isChatOpen_ ? 1 : -1;
    if (isChatOpen_) {
        chat_.setPlayerId(card_.PlayInfo()["playerId"]);
        chat.setVisible(true);
    }
    // The flag is read when the slide ends, not when it starts. If the chat is opened again during
    // the closing slide, the older callback therefore leaves it visible.
    chat.run(sequence({moveBy(slideSeconds, {direction * chatDistance, 0}).ease(sineOut),
        [this, &chat] { chat.setVisible(isChatOpen_); }}));
    for (const char* part : {"other_info", "deeds"})
        child(main(), part).run(moveBy(slideSeconds, {direction * cardDistance, 0}).ease(sineOut));
}

void chatWithInfo::addFriend()
{
    friends::request(*this, card_.PlayInfo()["playerId"],
        [this] { actionButton("ButtonAddFriend").setVisible(false); }, "请求发送成功");
}

void chatWithInfo::block()
{
    // The menu belongs to the owner and can outlive this box, so the callback checks a weak
    // reference before it touches the button.
    owner()->add(make<messageMenuUI>(owner(), card_.PlayInfo(), [this, card = Weak<Node>(this)] {
        if (card)
            actionButton("ButtonBlock").setVisible(false);
    }), LOCAL_ZORDER_SCENE_UI_TOP);
}

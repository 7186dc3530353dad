// This box is not in use: no code opens it. The page behind it sells the same packs.
// It exchanges tickets for blue card packs, one pack or ten. The box closes when the player exchanges something, and the
// page behind it shows the cards.
#include "common/drawncards.h"
#include "common/screens.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/packs.h"
#include "scene/base/baseui.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

class greenCardBuyDaoJu : public baseUI {
public:
    explicit greenCardBuyDaoJu(Node* scene);

private:
    void exchange(int packCount);
};

const screens::Registered<greenCardBuyDaoJu> registered("greenCardBuyDaoJu");

greenCardBuyDaoJu::greenCardBuyDaoJu(Node* scene) : baseUI("ui_mall/greenCardBuy_0", scene)
{
    closedBy(*rootLayout(), {"mask"});
    Node& bg = getChildByName("bg");
    const Value offer = cfg("recommend", packs::ticketPackOffer);
    const double owned = getHavePropNum(offer["type"]);
    child<Label>(child(bg, "count"), "num").setText(Value(owned).toText());
    for (const auto& [name, packCount] : {std::pair{"card_1", 1}, {"card_10", 10}}) {
        const double price = packCount * offer["cost"].number();
        Node& card = child(child(bg, "img"), name);
        child<Label>(child(card, "cost"), "num").setText(Value(price).toText());
        Widget& button = child<Widget>(card, "buy");
        setButtonEnable(button, owned >= price);
        button.onTap([this, packCount = packCount] { exchange(packCount); });
    }
    showScaleEffect(&bg);
}

void greenCardBuyDaoJu::exchange(int packCount)
{
    BUTTON_SOUND();
    storeOwnedCards();
    const int type = packCount == 1 ? 1 : 0; // 0 is a free draw for other packs, but means ten packs for tickets
    gNet.SendPack(Value::record({{"cmd", CLI_TUIJIAN_BUY}, {"id", packs::ticketPackOffer}, {"buyType", type}}));
    close();
}

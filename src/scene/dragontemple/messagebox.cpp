/*
 * Asks the player to confirm a purchase and sends the matching request. The mode picks the texts,
 * the price table and the command, while the count of earlier purchases in the shared temple
 * record sets the price. Other screens open the box by its registered name and pass the mode as a
 * number.
 */
#include "common/screens.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/prices.h"
#include "scene/base/baseui.h"
#include "scene/common/shops/afford.h"
#include "scene/dragontemple/temple.h"

// Box of the dragon temple in which the player buys another attempt, or starts again at the first floor, for diamonds.
// The screen behind the box handles the server's reply.

class dragonMessageBox : public baseUI {
public:
    // climb() and reset() in the scene pass these values as the plain numbers 1 and 2, so they
    // must not change.
    enum Mode { Attempt = 1, Reset };

    dragonMessageBox(Node* scene, const Value& mode)
        : baseUI("ui_dragonTemple/l_buy", scene), mode_(static_cast<Mode>(mode.integer()))
    {
        Node& box = getChildByName("dlg");
        if (mode_ == Reset) {
            child<Label>(child(box, "ribbon"), "title").setText("重新爬起");
            child<Label>(box, "text").setText("今天的重置用完了，买一次？");
        }
        child<Label>(box, "price").setText(Value(price()).toText());
        closedBy(*rootLayout(), {"mask"});
        closedBy(box, {"cancel"});
        child<Widget>(box, "sure").onTap([this] { buy(); });
    }

private:
    double price() const
    {
        const Value state = temple::record();
        return mode_ == Reset ? prices::nextPrice(cfg("dragonTempleFloorRefresh"), state["ChongZhiBuyCount"].number())
                              : prices::nextPrice(cfg("dragonTempleBuyChance"), state["TiaoZhanBuyCount"].number());
    }
    void buy()
    {
        // The price is worked out again at the tap, so it follows the purchase count of that
        // moment.
        if (!afford(OBJID::KEJIN, price()))
            return;
        gNet.SendPack(mode_ == Reset
                ? Value::record({{"cmd", CLI_LMSD_CHONG_ZHI}})
                : Value::record({{"cmd", CLI_LMSD_START}, {"money", 1}, {"SkillBuff", temple::record()["SkillBuff"]}}));
        close();
    }
    Mode mode_;
};
const screens::Registered<dragonMessageBox> registeredDragonMessageBox("dragonMessageBox");

#include "scene/mall/mallscene.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/propicon.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/buyobj.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"
#include "rules/commands.h"

#include <algorithm>
#include <cmath>

// The page of the mall with its best sellers. The goods never change, and the player can buy several of them at once.
class rexiaoUI : public mallPage {
public:
    explicit rexiaoUI(Node* mall);
    void update(double dt) override;

private:
    void addGoods();
    void select(std::size_t place);
    void showOwned();
    void changeAmount(double by);
    void repeatWhileHeld(std::string_view button, int direction);
    void showArrows();
    void buy();
    int count() const { return static_cast<int>(amount_); }
    ListView& list() const { return part<ListView>("list"); }
    template <class T = Node> T& cost(std::string_view name) const { return child<T>(part("cost"), name); }

    std::vector<Value> goods_; // rows of the table `hotsale`
    Value chosen_;
    double amount_ = 1, heldSeconds_ = 0; // `heldSeconds_`: seconds since the plus or minus button was pressed
    int direction_ = 0;
};

const screens::Registered<rexiaoUI> registered("rexiaoUI");

rexiaoUI::rexiaoUI(Node* mall) : mallPage("ui_mall/rexiaoUI", mall)
{
    binding<propClone>(child(part("info"), "obj"));
    addGoods();
    list().onSelect([this](std::size_t place) {
        BUTTON_SOUND();
        DO_LISTVIEW(list(), place);
        if (chosen_.missing() || goods_[place]["ID"] != chosen_["ID"])
            select(place);
    });
    list().onScroll([this](ScrollView::Event) { showArrows(); });
    repeatWhileHeld("jia", 1);
    repeatWhileHeld("jian", -1);
    cost<Widget>("buy").onTap([this] {
        BUTTON_SOUND();
        buy();
    });
    keepUpToDate(*this, [this] { showOwned(); });
}

void rexiaoUI::addGoods()
{
    const Ref<Node> model(list().item(0));
    list().removeItems();
    for (const Value& id : cfg("hotsale").keysById()) {
        const Value row = cfg("hotsale", id);
        const Ref<Node> item = goods_.empty() ? model : model->clone();
        goods_.push_back(row);
        list().push(item);
        mallObj& cell = binding<mallObj>(child(*item, "obj"));
        cell.setInfo(row["propID"], row["cost"].number(), row["costType"].id(),
            static_cast<int>(row["iconType"].integer()), {}, goods_.size());
        cell.getChildByName<Widget>("bg").setTouchable(false); // so that the list receives the taps
    }
}

void rexiaoUI::showArrows()
{
    const double x = list().inner().x();
    part("left").setVisible(x < -0.5);
    part("right").setVisible(x > list().width() - list().inner().width() + 0.5);
}

void rexiaoUI::select(std::size_t place)
{
    chosen_ = goods_[place];
    for (std::size_t at = 0; at < goods_.size(); ++at)
        child(*list().item(at), "obj").findAttachment<mallObj>()->select(at == place);
    for (const char* panel : {"info", "cost"}) {
        part(panel).setVisible(true);
        part(std::string(panel) + "_none").setVisible(false);
    }
    const Node& info = part("info");
    const Value item = cfg("object", chosen_["propID"]);
    child(info, "obj").findAttachment<propClone>()->setInfo(chosen_["propID"], 1);
    itemlook::showName(child<Label>(info, "name"), item);
    child<Label>(info, "desc").setText(item["desc"].toText());
    showOwned();
    cost("gold").setVisible(chosen_["costType"].id() == OBJID::GOLD);
    cost("KeJin").setVisible(chosen_["costType"].id() != OBJID::GOLD);
    amount_ = 1;
    changeAmount(0);
}

// Shows how many pieces of the chosen item the player has.
void rexiaoUI::showOwned()
{
    if (!chosen_.missing())
        child<Label>(part("info"), "num").setText(Value(getHavePropNum(chosen_["propID"])).toText());
}

void rexiaoUI::changeAmount(double by)
{
    if (chosen_.missing())
        return;
    amount_ = std::clamp(amount_ + by, 1.0, chosen_["maxNum"].number(1));
    cost<Label>("num").setText(std::to_string(count()));
    cost<Label>("total").setText(Value(count() * chosen_["cost"].number()).toText());
}

void rexiaoUI::repeatWhileHeld(std::string_view button, int direction)
{
    cost<Widget>(button).onTouch([this, direction](Widget&, TouchPhase phase) {
        if (phase == TouchPhase::Moved)
            return;
        direction_ = phase == TouchPhase::Began ? direction : 0;
        heldSeconds_ = 0;
        if (direction_ != 0)
            changeAmount(direction);
        else
            BUTTON_SOUND();
    });
}

void rexiaoUI::update(double dt)
{
    // After `repeatDelaySeconds` seconds, a pressed button starts to change the amount by `piecesPerSecond` per second.
    constexpr double repeatDelaySeconds = 0.5, piecesPerSecond = 10;
    if (direction_ != 0 && (heldSeconds_ += dt) > repeatDelaySeconds)
        changeAmount(direction_ * piecesPerSecond * dt);
}

void rexiaoUI::buy()
{
    const Value row = chosen_;
    const int wanted = count();
    if (!afford(row["costType"], row["cost"].number() * wanted))
        return;
    gNet.request(*this, Value::record({{"cmd", CLI_REXIAO_BUY}, {"id", row["ID"]}, {"num", wanted}}),
        [this, row, wanted](const Value& reply) {
            if (isSuccess(reply)) {
                const double received = wanted * row["propnum"].number(1);
                NewGetPropsUI::open(Value::list({Value::record({{"id", row["propID"]}, {"count", received}})}));
            } else {
                sceneFun.toast("购买失败");
            }
            for (std::size_t place = 0; place < goods_.size(); ++place)
                if (goods_[place]["ID"] == chosen_["ID"])
                    select(place);
        });
}

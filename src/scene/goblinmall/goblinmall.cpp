/*
 * Fills a list with the shops of the goblin_mall table and eight goods cells with what the
 * selected shop sells. A tap on a list entry, or an openGoblinMall event, goes through
 * seletMallByid, which refuses locked shops and otherwise sets shownShop_ and calls refresh. A tap
 * on a cell opens a purchase box, whose callback checks the evolve stones, sends the request and
 * refreshes the shop after success. shops_, the list entries and shownShop_ share one index, so
 * their order must stay the same.
 */
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/stars.h"
#include "scene/base/basescene.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/buy_more_than_one.h"
#include "scene/common/shops/buyobj.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"
#include "rules/commands.h"

#include <array>

// The goblin's shops, one for each chapter of the campaign. The player pays with evolve stones.
class goblinMallClass : public baseUI {
public:
    explicit goblinMallClass(Node* scene);
    void seletMallByid(int shopNumber); // from 1

private:
    // The layout names its cells goods_1 to goods_8. Goods after the eighth in a shop's set are
    // not shown.
    static constexpr int places = 8;
    static bool isUnlock(const Value& row);
    void refresh();
    void setGoodsPanel();
    void showBuyBox(const Value& goods);
    void showScrollArrows();
    Node& part(std::string_view name) const { return child(getChildByName("Panel_main"), name); }
    Node& shop(std::string_view name) const { return child(part("shop"), name); }
    ListView& list() const { return dynamic_cast<ListView&>(part("list")); }

    std::vector<Value> shops_;
    std::array<mallObj*, places> cells_{};
    // Becomes empty when the box is gone, so that showBuyBox can open the next one.
    Weak<Node> box_;
    // Counts from 0, unlike the shop numbers that seletMallByid takes.
    std::size_t shownShop_ = 0;
};

class goblin_mall : public baseScene {
public:
    goblin_mall() : baseScene("ui_goblin_mall/s_goblin_mall"), panel_(&add(make<goblinMallClass>(this)))
    {
        setName("goblin_mall_scene");
        panel_->setVisible(true);
    }
    void dispatchEvent(std::string_view name, const Value& data) override
    {
        if (name == "openGoblinMall")
            panel_->seletMallByid(static_cast<int>(data.integer()));
    }

private:
    goblinMallClass* panel_;
};
const screens::Registered<goblin_mall> registered("goblin_mall_scene");

goblinMallClass::goblinMallClass(Node* scene) : baseUI("ui_goblin_mall/l_goblin_mall_ui", scene)
{
    // The Ref keeps the model alive when removeItems empties the list.
    const Ref<Node> model(list().item(0));
    list().removeItems();
    for (const Value& id : cfg("goblin_mall").keysById()) {
        const Value row = cfg("goblin_mall", id);
        // The first shop uses the model itself. Later clones therefore start with the first shop's
        // picture and texts, so whatever differs between shops must be set for each entry.
        const Ref<Node> label = shops_.empty() ? model : model->clone();
        shops_.push_back(row);
        child<Sprite>(*label, "img").setPicture("images/ui/goblinmall/" + row["icon"].text());
        child<Label>(*label, "name").setText(row["name"].toText());
        child<Label>(*label, "lock_text").setText(row["unlock_wenzi"].toText());
        list().push(label);
    }
    list().onSelect([this](std::size_t place) {
        BUTTON_SOUND();
        seletMallByid(static_cast<int>(place) + 1);
    });
    list().onScroll([this](ScrollView::Event) { showScrollArrows(); });
    for (std::size_t place = 0; place < places; ++place) {
        cells_[place] = &binding<mallObj>(shop(format("goods_%d", place + 1)));
        cells_[place]->getChildByName<Widget>("bg").onTap([this, place] {
            BUTTON_SOUND();
            // The goods are looked up at the time of the tap, so a cell sells what the shop shown
            // at that moment has in this place.
            showBuyBox(cfg("goblin_goods", shops_[shownShop_]["sale_goods_set"][place][0]));
        });
    }
    dynamic_cast<Widget&>(part("close")).onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    // refresh uses the list entries and cells_, so it is handed over after both are complete.
    keepUpToDate(*this, [this] { refresh(); });
}

bool goblinMallClass::isUnlock(const Value& row)
{
    // A mission id of 0 means that the shop has no condition.
    return row["unlock_mission_id"].id() == 0 || gPLAYER.isMissionFinished(row["unlock_mission_id"]);
}

void goblinMallClass::seletMallByid(int shopNumber)
{
    // Shop number 0 wraps round to a huge place, so one comparison refuses it along with numbers
    // that are too high. With 3 shops, number 3 gives place 2, and number 4 gives place 3, which
    // is refused.
    const auto place = static_cast<std::size_t>(shopNumber) - 1;
    if (place >= shops_.size() || !isUnlock(shops_[place]))
        return sceneFun.toast("该商城还没有解锁");
    shownShop_ = place;
    refresh();
}

void goblinMallClass::refresh()
{
    for (std::size_t place = 0; place < shops_.size(); ++place) {
        Node& label = *list().item(place);
        const bool open = isUnlock(shops_[place]);
        child(label, "img").setGrey(!open);
        child(label, "name").setVisible(open);
        for (const char* lock : {"lock", "lock_text"})
            child(label, lock).setVisible(!open);
        child(label, "select").setVisible(place == shownShop_);
    }
    setGoodsPanel();
    showScrollArrows();
}

void goblinMallClass::setGoodsPanel()
{
    constexpr Colour enough{255, 255, 255}, tooFew{255, 90, 90};
    const Value shopRow = shops_[shownShop_], goods = shopRow["sale_goods_set"];
    const double stones = gPLAYER.getEvolveStoneCount();
    for (std::size_t place = 0; place < places; ++place) {
        // A set of 5 goods fills places 0 to 4 and hides 5 to 7. Hidden cells keep their old
        // contents.
        cells_[place]->node().setVisible(place < goods.size());
        if (place >= goods.size())
            continue;
        // An element of the set is itself a list, and its first entry is the id of the goods.
        const Value row = cfg("goblin_goods", goods[place][0]);
        cells_[place]->setInfo(row["prop_id"], row["price"].number(), OBJID::JINHUASHI,
            static_cast<int>(row["goods_type"].integer()), {});
        cells_[place]->showTishi(!getHeroListCanUseEqu(row["prop_id"]).empty());
        // Owning exactly the price is enough: at a price of 50, 50 stones give white and 49 give
        // red.
        child<Label>(cells_[place]->getChildByName("costbg"), "num")
            .setColour(stones < row["price"].number() ? tooFew : enough);
    }
    child<Label>(shop("bottom"), "num").setText(Value(stones).toText());
    child<Label>(shop("bottom"), "tips").setText(shopRow["ui_tips"].toText());
}

void goblinMallClass::showBuyBox(const Value& goods)
{
    if (box_ || sceneFun.current()->dragged())
        return;
    buy_goblin_goods_box& box = buy_goblin_goods_box::open(goods["prop_id"], OBJID::JINHUASHI, goods["price"].number());
    box_ = Weak<Node>(&box);
    // goods is captured by value, because the callback runs after this function has returned.
    box.setCallback([this, goods, &box](int count) {
        // The total is compared, so 3 pieces at 20 need 60 stones. If they are missing, no request
        // is sent.
        if (count * goods["price"].number() > gPLAYER.getEvolveStoneCount())
            return sceneFun.toast("进化石不足!");
        gNet.request(box,
            Value::record({{"cmd", CLI_BUY_DIJING}, {"shopid", shops_[shownShop_]["id"]}, {"propid", goods["id"]},
                {"num", count}}),
            [this, goods, &box](const Value& reply) {
                if (!isSuccess(reply))
                    return sceneFun.toast("购买失败");
                box.close();
                refresh();
                // The count comes from the reply and not from the request, so the notice shows
                // what the server reports.
                NewGetPropsUI::open(Value::list({Value::record({{"id", goods["prop_id"]}, {"count", reply["num"]}})}));
            });
    });
}

// The margin of half a unit lets small rounding errors count as the end of the list: -0.3 hides
// the arrow, -40 shows it.
void goblinMallClass::showScrollArrows() { part("down").setVisible(list().inner().y() < -0.5); }

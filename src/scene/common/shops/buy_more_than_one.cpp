/*
 * Lets the player choose a number of pieces and hands it to a callback. open() creates the box and
 * calls setInfo(), which fills the widgets bound in the constructor. The counter buttons all go
 * through change(), which keeps sum_ in range and redraws. The balance is read only in setInfo(),
 * so the limit does not follow later changes of the currency.
 */
#include "scene/common/shops/buy_more_than_one.h"

#include "common/gfun.h"
#include "data/datadefine.h"
#include "rules/prices.h"
#include "scene/base/press.h"
#include "scene/common/items/propinfoui.h"
#include "scene/common/shops/buyobj.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

#include "engine/label.h"

#include <algorithm>

namespace {

constexpr Colour affordable{234, 60, 255}, tooDear{255, 0, 0};

} // namespace

buy_goblin_goods_box::buy_goblin_goods_box(Node* scene) : baseUI("ui_common/l_buyMoreThanOne", scene)
{
    binding<propInfoUI>(child(main(), "prop_info"));
    closedBy(main(), {"Panel_mask"});
    onTapWithSound(counter("Button_sub"), [this] { change(-1); });
    onTapWithSound(counter("Button_add"), [this] { change(1); });
    // Adds more than needed and lets change() cut it back: from 3 with a maximum of 10, 13 becomes
    // 10.
    onTapWithSound(counter("Button_max"), [this] { change(maxCount()); });
    onTapWithSound(child<Widget>(main(), "Button_ok"), [this] {
        // The copy keeps the function alive if it removes the box, and callback_ with it, while it
        // runs.
        if (const auto callback = callback_)
            callback(sum_);
    });
}

buy_goblin_goods_box& buy_goblin_goods_box::open(const Value& itemId, std::int64_t currency, double price)
{
    Node* scene = gFun.scene->getCurScene();
    buy_goblin_goods_box& box = scene->add(make<buy_goblin_goods_box>(scene), LOCAL_ZORDER_SCENE_UI_TOP);
    box.setInfo(itemId, currency, price);
    box.showScaleEffect(&box.main());
    return box;
}

void buy_goblin_goods_box::setInfo(const Value& itemId, std::int64_t currency, double price)
{
    price_ = price;
    balance_ = getTheSumById(currency);
    child<Sprite>(child(main(), "Panel_label"), "coin")
        .setPicture(currency == OBJID::JINHUASHI ? "currency/11.png" : "currency/xinde.png");
    sum_ = 1;
    child(main(), "prop_info").findAttachment<propInfoUI>()->showInfoFunc(itemId);
    Node& heroes = child(main(), "Panel_horeList");
    heroes.setVisible(showHeroesThatUse(itemId, heroes));
    const bool enough = maxCount() >= 1;
    // Only dims the button. A tap still passes 1 to the callback, so the caller has to check the
    // price itself.
    child<Widget>(main(), "Button_ok").setBright(enough);
    child<Label>(child(main(), "Panel_label"), "cost").setColour(enough ? affordable : tooDear);
    // Changes no number, but draws the count, the total and the button states for the first time.
    change(0);
}

int buy_goblin_goods_box::maxCount() const
{
    // A balance of 1000 at a price of 300 allows 3. A price of 0 gives 0 and avoids the division.
    return price_ > 0 ? static_cast<int>(std::min<double>(prices::maxAtOnce, std::floor(balance_ / price_))) : 0;
}

// Changes the number. Buttons that would change nothing are dimmed, but can still be tapped.
void buy_goblin_goods_box::change(int by)
{
    // The upper limit is at least 1, so the box shows one piece and its price even if the player
    // cannot pay for it.
    sum_ = std::clamp(sum_ + by, 1, std::max(1, maxCount()));
    counter("Button_sub").setBright(sum_ > 1);
    for (const char* more : {"Button_add", "Button_max"})
        counter(more).setBright(sum_ < maxCount());
    child<Label>(child(main(), "Panel_count_widget"), "Text_sum_sum").setText(Value(sum_).toText());
    child<Label>(child(main(), "Panel_label"), "cost").setText(Value(sum_ * price_).toText());
}

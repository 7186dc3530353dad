#include "common/screens.h"
#include "engine/label.h"
#include "scene/base/baseui.h"
#include "scene/common/shops/refreshshop.h"
#include "scene/dragontemple/temple.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "base/number.h"
#include "rules/commands.h"

// The shop of the dragon temple. Its first page is always open. The other pages open when the player has cleared
// certain floors.

class dragonShop : public baseUI {
public:
    explicit dragonShop(Node* temple);

private:
    static Value page(int number) { return cfg("dragonMarket", number); }
    static bool isOpen(int number)
    {
        return page(number).isRecord() && page(number)["floor"].integer() <= temple::record()["MaxLayer"].integer();
    }
    void turn(int by);
    void show();
    // Updates the number of coins all the time. The player may get more while the shop is open, because an automatic
    // sweep of the tower (clearing floors without fights) may end.
    void update(double) override { child<Label>(getChildByName("money"), "txt").setText(numberText(gPLAYER.getLongBi())); }

    RefreshShopWidget* goods_ = nullptr;
    int page_ = 1;
};
const screens::Registered<dragonShop> registeredDragonShop("dragonShop");

dragonShop::dragonShop(Node* temple) : baseUI("ui_dragonTemple/l_shop", temple)
{
    while (isOpen(page_ + 1))
        ++page_;
    constexpr RefreshShop shop{"LMSDShop", "dragonMarket", "dragonMarketRefresh", CLI_GET_LMSDSHOP_LIST,
        CLI_LMSDSHOP_BUY, CLI_LMSDSHOP_SHUAXIN, true};
    goods_ = &binding<RefreshShopWidget>(*rootLayout(), shop, "box/goods_%d", "refresh");
    for (const auto& [name, by] : {std::pair{"left", -1}, {"right", 1}})
        child<Widget>(getChildByName("box"), name).onTap([this, by] { turn(by); });
    getChildByName<Widget>("back").onTap([this] {
        UI_CLOSE_SOUND();
        close();
    });
    show();
}

void dragonShop::turn(int by)
{
    UI_PAGECHANGE_SOUND();
    if (!isOpen(page_ + by))
        return sceneFun.toast(page(page_ + by)["txt"].text());
    page_ += by;
    show();
}

void dragonShop::show()
{
    goods_->setPage(page_);
    child<Label>(getChildByName("page"), "Text").setText(format("LV%d解锁", page(page_)["floor"].integer()));
    child(getChildByName("box"), "left").setVisible(page_ > 1);
    child(getChildByName("box"), "right").setVisible(page(page_ + 1).isRecord());
}

/*
 * Sets up the generic refreshable shop with the tables and commands of archaeology, and adds a
 * back button and the player's fragments.
 */
#include "common/screens.h"
#include "engine/label.h"
#include "scene/archaeology/archaeology.h"
#include "scene/base/baseui.h"
#include "scene/common/shops/refreshshop.h"
#include "tools/soundtools.h"

#include "base/number.h"
#include "rules/commands.h"

// Shop in which the player pays with fragments from archaeology.

class digShop : public baseUI {
public:
    explicit digShop(Node* scene) : baseUI("ui_archeaology/l_shop", scene)
    {
        constexpr RefreshShop shop{"WuQiShop", "archaeologyMarket", "archaeologyMarketRefresh", CLI_GET_KAOGU_LIST,
            CLI_KAOGU_BUY, CLI_KAOGU_SHUAXIN};
        // The widget reports changes through this callback, which keeps the amount current; the
        // direct call below supplies the first value.
        binding<RefreshShopWidget>(*rootLayout(), shop, "box/goods_%d", "refresh")
            .onChange([this] { showFragments(); });
        getChildByName<Widget>("back").onTap([this] {
            UI_CLOSE_SOUND();
            close();
        });
        showFragments();
    }

private:
    void showFragments() { child<Label>(getChildByName("money"), "txt").setText(numberText(gPLAYER.getSuiPian())); }
};
// Being a global object, it registers the name at program start, before screens::show("digShop")
// can ask for it.
const screens::Registered<digShop> registeredDigShop("digShop");

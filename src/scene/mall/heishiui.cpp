#include "scene/mall/mallscene.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "rules/commands.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/refreshshop.h"
#include "timeupdate/timeupdate.h"

// The page of the mall with the black market: eight goods, which change a few times a day.
class heishiUI : public mallPage {
public:
    explicit heishiUI(Node* mall) : mallPage("ui_mall/heishiUI", mall)
    {
        constexpr RefreshShop blackMarket{"heiShi", "blackmarket", "blackmarketrefresh", CLI_GET_HEISHI_LIST,
            CLI_HEISHI_BUY, CLI_HEISHI_SHUAXIN};
        binding<RefreshShopWidget>(part("shop"), blackMarket, "goods_%d", "bottom");
        keepUpToDate(*this, [] { gLocal.setAccountParam(gTime.getServerTime(), {"mallInfo", "heishiopentime"}); });
    }
};

const screens::Registered<heishiUI> registered("heishiUI");

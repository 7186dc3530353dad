/*
 * Shows the price and the gold of the next exchange, sends requests for one or several exchanges,
 * and opens the result panel with the outcome. Both the captions and the checks before a request
 * start from usedTimes, which selects the row of the goldenHand table and gives the number of
 * exchanges left. A reply refreshes the captions before its results are shown. The scene is
 * registered by name and holds just this panel over the camp background.
 */
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/goldenhand.h"
#include "scene/base/basescene.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/huanjing/huanjingresultui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

// Panel that exchanges diamonds for gold. The player can make several exchanges with one tap, each for the price that
// the panel shows. Critical hits multiply the gold.
class dianjinshouUI : public baseUI {
public:
    explicit dianjinshouUI(Node* scene);

private:
    void RefreshUI();
    void requestExchange(int count);
    static double usedTimes(); // number of exchanges that the player has made today
    static double exchangesLeft() { return gPLAYER.getVipValue()["MidasMax"].number() - usedTimes(); }
    // The lower bound of 1 keeps the count usable when nothing is left, or when exchangesLeft is
    // negative. RefreshUI then hides Button_10, as it does when exactly one exchange is left.
    static int timesAtOnce() { return static_cast<int>(std::clamp<double>(exchangesLeft(), 1, goldenHand::maxAtOnce)); }
    Node& part(std::string_view name) const { return child(child(getChildByName("PanelBase"), "bj"), name); }

    goldAndToken* money_;
    bool isRequesting_ = false;
};

struct dianjinScene : baseScene {
    dianjinScene() : baseScene("ui_dianjinshou/scene")
    {
        setName("dianjinScene");
        showCampBg();
        add(make<dianjinshouUI>(this));
    }
};
const screens::Registered<dianjinScene> registered("dianjinScene");

dianjinshouUI::dianjinshouUI(Node* scene)
    : baseUI("ui_dianjinshou/l_dianjinshou", scene),
      money_(&binding<goldAndToken>(child(getChildByName("PanelBase"), "ProjectNode_1")))
{
    // Each button stores a function, not a number, so the count is worked out at the tap and
    // follows the exchanges left by then. The plus sign turns the lambda into a function pointer,
    // which gives both pairs one type.
    for (const auto& [button, count] : {std::pair{"Button_1", +[] { return 1; }}, {"Button_10", timesAtOnce}})
        dynamic_cast<Widget&>(part(button)).onTap([this, count = count] {
            BUTTON_SOUND();
            requestExchange(count());
        });
    getChildByName<Widget>("PanelMask").onTap([] {
        BUTTON_SOUND();
        sceneFun.popScene();
    });
    showScaleEffect(&child(getChildByName("PanelBase"), "bj"));
    keepUpToDate(*this, [this] { RefreshUI(); });
}

double dianjinshouUI::usedTimes()
{
    const Value record = gROLEDATA["DataBuff"]["DianJinShou"];
    // The stored count holds only for the day in LastTime. A count of 5 from yesterday gives 0
    // today, and so does a record without LastTime, which reads as -1.
    return record["LastTime"].integer(-1) == gTime.getDayNum() ? record["count"].number() : 0;
}

void dianjinshouUI::RefreshUI()
{
    const Value row = goldenHand::rowForNextUse(cfg("goldenHand"), usedTimes());
    const auto text = [this](const char* name, std::string_view caption) {
        dynamic_cast<Label&>(part(name)).setText(caption);
    };
    const Value left = std::max(0.0, exchangesLeft()), dailyLimit = gPLAYER.getVipValue()["MidasMax"];
    text("Text_Num", format("今日剩余:%s/%s 次", left.toText(), dailyLimit.toText()));
    text("Text_KeJin", row["cost"].toText());
    text("Text_Gold", Value(goldenHand::goldFor(row, static_cast<double>(gPLAYER.getRoleLevel()))).toText());
    const bool several = timesAtOnce() > 1;
    part("Button_10").setVisible(several);
    child<Label>(part("Button_10"), "num").setText(std::to_string(timesAtOnce()));
    // All exchanges of one tap cost the same as the next one: at a cost of 20, ten cost 200.
    // requestExchange checks the same product.
    child<Label>(part("Button_10"), "cost").setText(Value(row["cost"].number() * timesAtOnce()).toText());
    part("Button_1").setX(several ? 262 : 420);
    money_->updateInfo();
}

void dianjinshouUI::requestExchange(int count)
{
    if (isRequesting_)
        return;
    if (exchangesLeft() < count)
        return sceneFun.toast("今日点金次数不足，提高VIP等级可增加每日点金次数!");
    if (!afford(OBJID::KEJIN, goldenHand::rowForNextUse(cfg("goldenHand"), usedTimes())["cost"].number() * count))
        return;
    isRequesting_ = true;
    gNet.request(*this, Value::record({{"cmd", CLI_DIAN_JIN_SHOU}, {"count", count}}), [this](const Value& reply) {
        // Cleared before the result is examined, so that the player can try again after a failed
        // reply.
        isRequesting_ = false;
        RefreshUI();
        if (!isSuccess(reply))
            return sceneFun.toast("没有点成，请再试一次");
        std::vector<huanjingresultUI::Attempt> attempts;
        for (const Value& entry : reply["data"].items())
            attempts.push_back({entry["gold"].number(), static_cast<int>(entry["baoJi"].integer())});
        huanjingresultUI::open("点金手", "次点金......", OBJID::GOLD, std::move(attempts));
    });
}

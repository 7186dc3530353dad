#include "net/packprocess/receive/receivemodules.h"

#include "common/copyfields.h"
#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "rules/commands.h"
#include "rules/packs.h"
#include "timeupdate/timeupdate.h"

#include "native/device.h"

// Packet handlers for payments, monthly cards, shop offers and summoning books.

namespace {

enum Kind : int { PremiumCurrency = 1, Card, Outfit }; // products that are sold for real money; Card: a monthly card

Value buff() { return gROLEDATA.ensureRecord("DataBuff"); }
Value role() { return gROLEDATA.ensureRecord("RoleData"); }
void storeGold(const Value& packet) { copyFields(packet, role(), {"Gold"}); }

void storeProduct(const Value& reply, const Value& product)
{
    switch (product["type"].integer()) {
    case PremiumCurrency: copyFields(reply, buff(), {"ChongZhiBuff"}); break;
    case Card: copyFields(reply, buff(), {"ZhongShenCard", "MonthCard"}); break;
    case Outfit: {
        if (!reply.has("Rarity"))
            return;
        const Value outfits = role().ensureRecord("HuanHua");
        outfits.set("Select", reply["Rarity"]);
        outfits.ensureRecord("Rarity").set(reply["Rarity"].toText(), reply["time"]);
        gFun.scene->setChangeClothes(true);
        break;
    }
    }
}

void paymentCredited(const Value& reply)
{
    if (!isSuccess(reply))
        return gFun.charge->sendDelayCheckChargeResult(2);
    gFun.charge->paymentCredited(reply);
    copyFields(reply, buff().ensureRecord("Vip"), {"Lev", "Exp", "MoneyExp"});
    copyFields(reply, role(), {"KeJin"}); // diamonds; players also get some for large payments for other products
    const Value product = cfg("shangpin", reply["id"]);
    storeProduct(reply, product);
    gNet.SendPack(Value::record({{"cmd", CLI_GET_FIRST_CHARGE_STATE}}), GameConnection::withoutLock);
    gFun.vip->refresh();
    gTime.registerEvent("chargeOK", "mainScene");
    gPLAYER.rechargeEffect(reply["thisExp"]);
    gFun.scene->toast(product["type"].integer() == PremiumCurrency ? "充值成功!" : product["name"].text() + "购买成功!");
}

// The server reports a payment that the app store has confirmed. On other platforms than iOS this is ignored, because
// there the channel's SDK reports payments to the client.
void paymentReceived(const Value& push)
{
    if (native::platform() == "ios")
        gFun.charge->paymentReceived(push);
}

void cardClaimed(const Value& reply)
{
    if (isSuccess(reply))
        buff().set(reply["type"].integer() == 1 ? "ZhongShenCardLingQuTime" : "MonthCardLingQuTime", gTime.getDayNum());
}

void orderMade(const Value& reply)
{
    if (isSuccess(reply))
        gFun.charge->orderMade(reply["outtradeno"]);
    gFun.sdk->setPayCallBack([](const Value& payment) { gFun.charge->setPayBuff(payment); });
    gFun.sdk->pay(reply);
}

void packBought(const Value& reply)
{
    const Value pack = buff()["tuiJian"][reply["id"].integer() - 1];
    if (!pack.isRecord())
        return;
    if (reply["id"].integer() <= 3)
        copyFields(reply, pack, {"LengQueTime"});
    copyFields(reply, pack, {{"count", "BuyCount"}});
    storeGold(reply);
}

// Updates the number of summoning books and the list of the books that were opened last. The screen that has sent the
// request shows the cards from the book.
void booksOpened(const Value& reply)
{
    if (isSuccess(reply) && reply["id"].integer() == packs::Gift)
        buff().set("NewbieCards", 1);
    for (int slot = 0; slot < 4; ++slot) {
        const Value now = reply["ZhaoHuanShu"][slot], known = ZhaohuanshuList.value()[slot];
        if (now.isList() && known.isList())
            known.set(0, now[0]), known.set(1, now[1]);
    }
    copyFields(reply, buff(), {"RecodeZhaoHuanShu"});
}

} // namespace

void recMallAnalyPack()
{
    onReceive(CLI_CHONG_ZHI, paymentCredited);
    onReceive(CLI_POST_CHONGZHI_RET, paymentReceived);
    onReceive(CLI_GET_FIRST_CHARGE_STATE, [](const Value& reply) { copyFields(reply, buff(), {"ShouChong"}); });
    onReceive(CLI_GET_FIRST_CHARGE_REWARD, [](const Value& reply) {
        if (isSuccess(reply) && reply["id"].integer() > 0)
            buff().ensureList("ShouChong").set(reply["id"].integer() - 1, 2);
    });
    onReceive(CLI_CARD_LINGQU, cardClaimed);
    onReceive(CLI_REQUEST_TRADE_NO, orderMade);
    onReceive(CLI_TUIJIAN_BUY, packBought);
    // Nothing to do here, because the black market's screen reads this reply.
    onReceive(CLI_GET_HEISHI_LIST, [](const Value&) {});
    for (const Command command : {CLI_HEISHI_SHUAXIN, CLI_HEISHI_BUY, CLI_REXIAO_BUY})
        onReceive(command, storeGold);
    onReceive(CLI_VIP_MEI_RI, [](const Value& reply) {
        if (!isSuccess(reply))
            return;
        storeGold(reply);
        buff().ensureRecord("Vip").set("EveryDay", gTime.getServerTime());
    });
    onReceive(CLI_VIP_LI_BAO, [](const Value& reply) { copyFields(reply, buff().ensureRecord("Vip"), {"liBaoList"}); });
    onReceive(CLI_ZHAOHUANSHU_CHOUQU, booksOpened);
}

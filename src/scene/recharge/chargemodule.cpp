#include "scene/recharge/chargemodule.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

#include "base/clock.h"
#include "rules/commands.h"

chargeModule gCharge;

namespace {

constexpr int maxAttempts = 15;
// After this number of seconds, an order that no store has confirmed is deleted.
constexpr double unconfirmedSeconds = 7 * 86400;

// Returns the ids of the server and of the role that is playing. They are saved with each order, so that the goods go
// to the role that has paid, even if another role is playing when the store answers.
std::string currentOwner() { return AccountData["ItemData"]["ServerID"].toText() + "/" + gROLEDATA["UserID"].toText(); }

Value orders()
{
    const Value saved = gLocal.getCommParam({"orders"});
    return saved.isList() ? saved : Value::list();
}

void saveOrders(const Value& all) { gLocal.setCommParam(all, {"orders"}); }

// Returns the payment order with this number. If there is none, adds one for the role that is playing if
// `createIfMissing` is true, otherwise returns a missing value.
Value findOrder(const Value& tradeNumber, bool createIfMissing = false)
{
    const Value all = orders();
    for (const Value& order : all.items())
        if (order["trade_no"].toText() == tradeNumber.toText())
            return order;
    if (!createIfMissing)
        return {};
    const Value order = Value::record({{"trade_no", tradeNumber}, {"owner", currentOwner()}, {"time", clock::wall()},
        {"paid", false}});
    all.push(order);
    saveOrders(all);
    return order;
}

} // namespace

void chargeModule::startMonitor()
{
    gTime.registerMornitorFun("chargeMornitor", [this](double) { chargeMornitor(); }, 0.5);
}

void chargeModule::dispose()
{
    attempts_.clear();
    askedOrder_.clear();
    nextRequestTime_ = nextOrderTime_ = 0;
}

void chargeModule::order(const Value& product)
{
    constexpr double minPause = 1; // in seconds, between two taps that both order a product
    const double now = clock::monotonic();
    if (now < std::exchange(nextOrderTime_, now + minPause))
        return;
    gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", product}}));
}

// Saves a new order. The store has not confirmed the payment yet, so the server is not asked about this order before
// the next sign-in.
void chargeModule::orderMade(const Value& tradeNumber)
{
    findOrder(tradeNumber, true);
    attempts_[tradeNumber.toText()] = maxAttempts;
}

void chargeModule::setPayBuff(const Value& payment)
{
    if (payment["isOK"].boolean()) {
        const Value order = findOrder(payment["trade_no"], true);
        order.set("out_trade_no", payment["out_trade_no"]);
        order.set("paid", true);
        gLocal.saveComm();
        attempts_.erase(payment["trade_no"].toText());
    } else if (payment["isActiveCancel"].boolean()) {
        // The store says that the player has cancelled the payment. Stores have been wrong about this, so the server is
        // asked once more after the next sign-in. The time 0 means that the order is deleted after that.
        if (const Value order = findOrder(payment["trade_no"]); order.isRecord()) {
            order.set("time", 0);
            gLocal.saveComm();
        }
    }
    unreportedPayment_ = payment;
}

void chargeModule::paymentReceived(const Value& push)
{
    const Value order = findOrder(push["trade_no"], true);
    order.set("out_trade_no", push["out_trade_no"]);
    order.set("paid", true);
    gLocal.saveComm();
    attempts_.erase(push["trade_no"].toText());
    if (askedOrder_.empty())
        requestStatus(order);
}

std::size_t chargeModule::uncreditedOrders() const
{
    std::size_t count = 0;
    for (const Value& order : orders().items())
        count += order["paid"].boolean() && order["owner"].view() == currentOwner();
    return count;
}

void chargeModule::chargeMornitor()
{
    const Value payment = std::exchange(unreportedPayment_, Value());
    if (payment["isOK"].boolean())
        sceneFun.toast("正在提交服务器处理,请稍后...");
    else if (payment.isRecord() && !payment["isActiveCancel"].boolean())
        sceneFun.showBox("充值异常! 如已付款，请重新登录查看结果，若依然有问题请联系客服查询处理。谢谢! ", {});
    if (!gNet.IsConnect())
        return;
    // If the connection broke before the server replied, the attempt does not count.
    if (!askedOrder_.empty() && gNet.queuedRequests() == 0)
        --attempts_[std::exchange(askedOrder_, "")];
    if (!askedOrder_.empty() || clock::monotonic() < nextRequestTime_)
        return;
    // Chooses the order with the fewest attempts, so that an order that is refused does not delay the others.
    Value next;
    int fewest = maxAttempts;
    for (const Value& order : orders().items())
        if (const int attempts = attempts_[order["trade_no"].toText()];
            attempts < fewest && order["owner"].view() == currentOwner()) {
            fewest = attempts;
            next = order;
        }
    if (next.isRecord())
        requestStatus(next);
}

void chargeModule::requestStatus(const Value& order)
{
    askedOrder_ = order["trade_no"].toText();
    // If no store has confirmed the order, the server is asked only once after each sign-in.
    attempts_[askedOrder_] = order["paid"].boolean() ? attempts_[askedOrder_] + 1 : maxAttempts;
    const Value storeNumber = order["out_trade_no"];
    const Value request = Value::record({{"cmd", CLI_CHONG_ZHI},
        {"outtradeno", storeNumber.isNull() ? "" : storeNumber}, {"intradeno", order["trade_no"]}});
    gNet.SendPack(request, GameConnection::withoutLock);
}

void chargeModule::sendDelayCheckChargeResult(double delay)
{
    nextRequestTime_ = clock::monotonic() + delay;
    const Value order = findOrder(std::exchange(askedOrder_, ""));
    if (!order.isRecord())
        return;
    if (!order["paid"].boolean()) {
        if (clock::wall() - order["time"].number() > unconfirmedSeconds)
            deleteOrder(order["trade_no"].toText());
    } else if (attempts_[order["trade_no"].toText()] >= maxAttempts) {
        // The order stays saved, and the server is asked again after the next sign-in.
        sceneFun.showBox("核对充值结果失败! 请重新登录查看结果,若依然有问题请联系客服查询处理，谢谢!", {});
    }
}

void chargeModule::deleteOrder(std::string_view tradeNumber)
{
    const Value all = orders();
    for (std::size_t at = 0; at < all.size(); ++at)
        if (all[at]["trade_no"].toText() == tradeNumber) {
            all.removeAt(at);
            return saveOrders(all);
        }
}

void chargeModule::paymentCredited(const Value& reply)
{
    const std::string order = std::exchange(askedOrder_, "");
    deleteOrder(reply["intradeno"].isNull() ? order : reply["intradeno"].toText());
}

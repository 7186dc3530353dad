#include "scene/recharge/chargemodule.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/commontools.h"

chargeModule gCharge;

namespace {

constexpr int mostAttempts = 15;

} // namespace

void chargeModule::begin()
{
    attempts_ = 0;
    asking_ = false;
    gTime.registerMornitorFun("chargeMornitor", [this] { chargeMornitor(); }, 0.5);
}

// Of this role: another one's orders are credited when that one plays.
Value chargeModule::paid() const
{
    const Value orders = gLocal.getRoleParam({"paidOrders"});
    return orders.isList() ? orders : Value::list();
}

void chargeModule::setPayBuff(const Value& payment)
{
    if (payment["isOK"].boolean()) {
        const Value orders = paid();
        for (const Value& order : orders.items())
            if (order["trade_no"] == payment["trade_no"])
                return;
        orders.push(Value::record({{"trade_no", payment["trade_no"]}, {"out_trade_no", payment["out_trade_no"]}}));
        gLocal.setRoleParam(orders, {"paidOrders"});
    }
    pending_ = payment;
}

void chargeModule::chargeMornitor()
{
    const Value payment = std::exchange(pending_, Value());
    if (payment.isRecord() && !payment["isOK"].boolean() && !payment["isActiveCancel"].boolean())
        sceneFun.showBox("充值异常! 如已付款，请重新登录查看结果，若依然有问题请联系客服查询处理。谢谢! ", {});
    if (payment["isOK"].boolean()) {
        sceneFun.toast("正在提交服务器处理,请稍后...");
        attempts_ = asking_ ? attempts_ : 0;
    }
    if (asking_ || paid().empty() || attempts_ > mostAttempts)
        return;
    attempts_ = 0;
    sendDelayCheckChargeResult(0);
}

void chargeModule::sendDelayCheckChargeResult(double delay)
{
    asking_ = false;
    const Value orders = paid();
    if (orders.empty())
        return;
    if (delay > 0 && orders.size() > 1) { // one that is refused does not keep the others waiting
        const Value refused = orders[0];
        orders.removeAt(0);
        orders.push(refused);
    }
    if (++attempts_ > mostAttempts) // the order stays, and is asked about again after the next sign-in
        return sceneFun.showBox("核对充值结果失败! 请重新登录查看结果,若依然有问题请联系客服查询处理，谢谢!", {});
    asking_ = true;
    performWithDelayGlobal([this] { ask(); }, delay);
}

void chargeModule::ask()
{
    const Value order = paid()[0];
    if (!order.isRecord()) {
        asking_ = false;
        return;
    }
    gNet.SendPack(Value::record({{"cmd", CLI_CHONG_ZHI}, {"outtradeno", order["out_trade_no"]}, {"intradeno", order["trade_no"]}}));
}

void chargeModule::confirmed(const Value& reply)
{
    const Value orders = paid();
    for (std::size_t at = 0; at < orders.size(); ++at)
        if (orders[at]["trade_no"] == reply["intradeno"] || (reply["intradeno"].missing() && at == 0)) {
            orders.removeAt(at);
            break;
        }
    gLocal.setRoleParam(orders, {"paidOrders"});
    asking_ = false;
    attempts_ = 0;
}

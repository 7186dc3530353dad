/*
 * Fills a box that holds three alternative panels, shows one of them, and sends a single request
 * that states how many daily quests to finish. The constructor draws the offer once and passes the
 * same drawing step to keepUpToDate(), so the prices, the counts and the tap handlers are set
 * together from the same player data. A tap goes through the price check before anything reaches
 * the server.
 */
#include "scene/task/quickfinishui.h"

#include "common/userdata.h"
#include "engine/label.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/messageboxes.h"
#include "scene/common/keepuptodate.h"
#include "scene/task/taskfacts.h"
#include "tools/soundtools.h"

namespace {

void sendQuickComplete(int count, double price)
{
    // A price equal to the balance passes. Players with the free privilege arrive with price 0.
    if (price > gPLAYER.getKeJin())
        return keZhuanNotEnough::open();
    gNet.SendPack(Value::record({{"cmd", CLI_NEW_DALIY_TASK_LINGQU}, {"count", count}}));
}

} // namespace

quickFinishiUI::quickFinishiUI(Node* scene) : baseUI("ui_task/l_qickFinishUI", scene)
{
    for (int variant = 1; variant <= 3; ++variant) {
        const std::string panel = format("bg%d", variant);
        closedBy(getChildByName(panel), {panel, "PanelMask"});
    }
    showScaleEffect(&showOffer());
    keepUpToDate(*this, [this] { showOffer(); });
}

Node& quickFinishiUI::showOffer()
{
    const Value vip = gPLAYER.getVipValue();
    const bool batch = vip["newDTQuickFinish10"].integer() == 1, free = vip["newDTQuickFinishFree"].integer() == 1;
    // Panel 1 is used without the batch privilege, even if finishing is free; panel 2 offers the
    // batch for a price, and panel 3 offers it free.
    const int all = DailyQuest().questsLeft(), chosen = !batch ? 1 : !free ? 2 : 3;
    const double price = rule("newDaliyTaskCost");
    for (int variant = 1; variant <= 3; ++variant) {
        Widget& panel = getChildByName<Widget>(format("bg%d", variant));
        panel.setVisible(variant == chosen);
        if (Node* const text = panel.find("free"))
            dynamic_cast<Label&>(*text).setText(format("(VIP%d及以上玩家免费)", lowestVipWith("newDTQuickFinishFree")));
        // The panels differ in their parts, so a missing strip is skipped. With a cost of 10 and 7
        // quests left, `redbg` shows 10 and `redbg1` shows 70.
        for (const auto& [strip, times] : {std::pair("redbg", 1), std::pair("redbg1", all)})
            if (Node* const cost = panel.find(strip))
                child<Label>(*cost, "cost").setText(Value(price * times).toText());
        // Each handler keeps the count and cost from the moment of drawing, so a change in either
        // takes effect only after showOffer() has run again.
        for (const auto& [button, times] : {std::pair("ok", 1), std::pair("onetime", 1), std::pair("tentime", all)})
            if (Node* const found = panel.find(button))
                dynamic_cast<Widget&>(*found).onTap([times, cost = free ? 0 : price * times] {
                    BUTTON_SOUND();
                    sendQuickComplete(times, cost);
                });
        if (Node* const finishAll = panel.find("tentime"))
            child<Label>(*finishAll, "txt").setText(format("%d次", all));
    }
    return getChildByName(format("bg%d", chosen));
}

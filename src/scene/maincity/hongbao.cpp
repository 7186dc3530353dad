/*
 * Runs the sending and grabbing of red packets as a chain of small dialogs. hongbaoInfo sends the
 * request to create a packet. hongbaoQiang asks the server for a share, and handleGrab turns the
 * reply into hongbaoGet, hongbaoOver or a toast. Both asking dialogs close right after the tap,
 * without waiting for the server. The packet's notice travels along the chain, so the result can
 * still show its sender and remove its entry from the city.
 */
#include "scene/maincity/hongbao.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/itemid.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/mainui.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

namespace {

Colour senderColour(const Value& notice) { return gCon.Role_qualityColor(notice["QualityLv"].integer(1)); }

// Result 0 is a successful grab, and 1 or 2 opens the dialog for an empty packet. Everything else,
// including negative results, tells the player that this packet has already been grabbed.
void handleGrab(const Value& notice, const Value& reply)
{
    constexpr int emptyResult = 2;
    const std::int64_t result = resultOf(reply);
    if (result == 0) {
        screens::show("hongbaoGet", Value::record({{"notice", notice}, {"Num", reply["Num"]}}));
        // The reply's counters replace the stored ones; they are not added to them.
        for (const char* field : {"HongBaoCount", "JBHongBaoCount"})
            gROLEDATA["DataBuff"].set(field, reply[field]);
    } else if (result > 0 && result <= emptyResult)
        screens::show("hongbaoOver");
    else
        sceneFun.toast("您已抢过此红包");
}

// handleGrab opens the last two dialogs by these names, so a name must be changed in both places.
const screens::Registered<hongbaoInfo> registeredInfo("hongbaoInfo");
const screens::Registered<hongbaoQiang> registeredGrab("hongbaoQiang");
const screens::Registered<hongbaoGet> registeredResult("hongbaoGet");
const screens::Registered<hongbaoOver> registeredOver("hongbaoOver");

} // namespace

hongbaoBox::hongbaoBox(std::string_view layout, Node* scene) : baseUI(layout, scene)
{
    closedBy(bg(), {"mask"});
}

void hongbaoBox::onEnter()
{
    baseUI::onEnter();
    showScaleEffect(&bg());
}

void hongbaoBox::showCurrency(const Value& kind, std::initializer_list<std::string_view> texts)
{
    // Any currency other than gold is shown with the "kejin" icons and the second colour.
    const bool gold = kind["RedType"].integer() == ItemId::Gold;
    for (const auto& [name, shown] : {std::pair{"gold", gold}, {"gold1", gold}, {"kejin", !gold}, {"kejin1", !gold}})
        if (Node* icon = bg().find(name))
            icon->setVisible(shown);
    for (const std::string_view text : texts)
        child<Label>(bg(), text).setColour(gold ? Colour(255, 255, 0) : Colour(255, 20, 255));
}

hongbaoInfo::hongbaoInfo(Node* scene, const Value& itemId) : hongbaoBox("ui_main/l_hongbaoInfo", scene)
{
    const Value kind = cfg("red", itemId);
    showCurrency(kind, {"name", "num", "num2"});
    child<Label>(bg(), "name").setText(cfg("object", itemId)["name"].toText());
    for (const auto& [text, column] :
        {std::pair{"num", "RedTotalAmount"}, {"num1", "SendNum"}, {"num2", "RedExtrasend"}})
        child<Label>(bg(), text).setText(kind[column].toText());
    childNode(childNode(bg(), "send"), "node").add(SP::create("ui_0522")).setAnimation(0, "5", true);
    // The handler copies itemId, because the constructor's reference may be gone by the time of
    // the tap.
    child<Widget>(bg(), "send").onTap([this, itemId] {
        BUTTON_SOUND();
        gNet.SendPack(Value::record({{"cmd", CLI_HONG_BAO_CREATE}, {"id", itemId}}));
        remove();
    });
}

hongbaoQiang::hongbaoQiang(Node* scene, const Value& notice) : hongbaoBox("ui_main/l_hongbaoQiang", scene)
{
    Label& name = child<Label>(bg(), "name");
    name.setText(notice["Name"].toText());
    name.setColour(senderColour(notice));
    child<Widget>(bg(), "qiang").onTap([this, notice] {
        BUTTON_SOUND();
        // The request is given owner(), and the callback captures the notice but not `this`,
        // because the dialog is removed right after sending and the reply comes later.
        gNet.request(*owner(), Value::record({{"cmd", CLI_HONG_BAO_QIANG}, {"Flag", notice["Flag"]}}),
            [notice](const Value& reply) { handleGrab(notice, reply); });
        remove();
    });
}

hongbaoGet::hongbaoGet(Node* scene, const Value& noticeAndAmount) : hongbaoBox("ui_main/l_hongbaoGet", scene)
{
    const Value notice = noticeAndAmount["notice"], kind = cfg("red", notice["id"]);
    showCurrency(kind, {"num"});
    child<Label>(bg(), "num").setText(noticeAndAmount["Num"].toText());
    Label& name = child<Label>(bg(), "name");
    name.setText(notice["Name"].toText());
    name.setColour(senderColour(notice));
    mainRoleHeadIcon& head = binding<mainRoleHeadIcon>(childNode(bg(), "head"));
    head.setRoleId(notice["RoleType"]);
    head.setQuality(notice["QualityLv"]);
    SP::playOnce(childNode(bg(), "node"), "ui_0522", Value(kind["action"].integer(1)).toText());
    MONEY_SOUND();
    // When the dialog was opened above another scene, the cast gives null and there is no entry to
    // hide.
    if (const auto city = dynamic_cast<mainScene*>(scene))
        city->mainui->hideHongbao(notice["Flag"]);
}

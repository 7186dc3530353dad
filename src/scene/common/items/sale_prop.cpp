/*
 * Lets the player pick how many pieces of one bag item to give away, and sends that number to the
 * server. The buttons for the number change only choice_, and updateTexts() then redraws the
 * numbers and the brightness of the buttons from it. updataUI() rebuilds choice_ from the bag,
 * which sets the chosen number back to zero. The mode for stones decides the labels, the source of
 * the price and the command that is sent.
 */
#include "scene/common/items/sale_prop.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/base/press.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/prop_icon_x.h"
#include "tools/soundtools.h"

#include "engine/label.h"

namespace {

// Entries with a count of zero are skipped. Without a match, the result is an empty Value.
Value bagEntryOf(const Value& id)
{
    for (const Value& entry : sProps.value().items())
        if (entry["id"].id() == id.id() && entry["count"].number() > 0)
            return entry;
    return {};
}

} // namespace

Sale_prop::Sale_prop(Node* scene) : baseUI("ui_common/l_sale_porp", scene)
{
    binding<Prop_icon_x>(child(Panel_main(), "prop"));
    for (const char* dust : {"Image_fencheng", "Image_fencheng_2"})
        child(Panel_main(), dust).setVisible(false);
    const auto onTap = [this](std::string_view button, std::function<void()> act) {
        onTapWithSound(child<Widget>(Panel_main(), button), std::move(act));
    };
    const auto count = [this](int by) {
        choice_.change(by);
        updateTexts();
    };
    onTap("Button_sub", [count] { count(-1); });
    onTap("Button_add", [count] { count(1); });
    // Adding the whole maximum reaches it from any number, because change() clamps: with 3 of 10
    // chosen, 13 becomes 10.
    onTap("Button_max", [this, count] { count(choice_.maxCount); });
    onTap("Button_ok", [this] { send(); });
    closedBy(Panel_main(), {"Panel_mask"});
}

void Sale_prop::setStoneTitle()
{
    isStone_ = true;
    text("Text_danjia").setText("分解单个:");
    text("Text_tips").setText("选择分解数量:");
    text("Text_des").setText("获得粉尘:");
    for (const auto& [name, shown] :
        {std::pair{"Image_fencheng", true}, {"Image_fencheng_2", true}, {"Image_coin", false}, {"Image_coin_2", false}})
        child(Panel_main(), name).setVisible(shown);
}

// The mode for stones must be set before updataUI(), which picks the price by it. It is not set
// back, so later calls of updataUI() keep it.
void Sale_prop::setUIInfo(const Value& id, bool isStone)
{
    if (isStone)
        setStoneTitle();
    child(Panel_main(), "prop").findAttachment<Prop_icon_x>()->setIcon(id, 1);
    updataUI(id);
}

void Sale_prop::updataUI(const Value& id)
{
    const Value row = itemlook::rowOf(id), bagEntry = bagEntryOf(id);
    choice_ = {bagEntry["uid"], static_cast<int>(bagEntry["count"].integer()), 0,
        isStone_ ? gCon.TujianResolveNumTab(row["rarity"].integer()) : row["sell_price"].number()};
    itemlook::showName(text("Text_name"), row);
    text("Text_sum").setText(Value(choice_.maxCount).toText());
    text("Text_danjia_num").setText(Value(choice_.pricePerPiece).toText());
    updateTexts();
}

void Sale_prop::updateTexts()
{
    text("Text_sum_sum").setText(format("%d/%d", choice_.selectedCount, choice_.maxCount));
    child<Widget>(Panel_main(), "Button_sub").setBright(choice_.selectedCount > 0);
    for (const char* more : {"Button_add", "Button_max"})
        child<Widget>(Panel_main(), more).setBright(choice_.selectedCount < choice_.maxCount);
    // Four pieces at 50 each show 200.
    text("Text_count").setText(Value(choice_.selectedCount * choice_.pricePerPiece).toText());
}

void Sale_prop::send()
{
    // With nothing chosen, the player gets a message and no packet is sent.
    if (choice_.selectedCount == 0)
        return gFun.scene->toast("数量不能为0");
    gNet.SendPack(Value::record({{"cmd", isStone_ ? CLI_RESOLVE_SINGLE_CALL_STONE : CLI_SALE_PROPS},
        {"uid", choice_.uid}, {"count", choice_.selectedCount}}));
}

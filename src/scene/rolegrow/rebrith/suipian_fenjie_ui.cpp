/*
 * Turns shards from the bag into dust. The grid keeps the chosen kind of shard and amount_ keeps
 * how many to turn in, while setAmount() brings the labels and buttons in line with both. A tap on
 * the main button sends them to the server, and the reply leads either to the reward box and a
 * reloaded grid or to a failure message. Limits and gain are read from the grid's choice, so
 * setAmount() has to run again after that choice or the bag changes.
 */
#include "scene/rolegrow/rebrith/suipian_fenjie_ui.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/common/items/itemgrid.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/rolegrow/rebrith/rebirth_data_process.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include <algorithm>

SuiPian_FenJie::SuiPian_FenJie()
    : RebirthTab("ui_rolegrow/ui_rebrith/n_suipian_fenjie"), grid_(&binding<itemGrid>(part("listview")))
{
    grid_->setMask(part("up"), part("down"));
    grid_->onChoose([this](const Value&) { setAmount(1); });
    // Takes a function instead of a number, so that the amount is worked out at the tap. It may go
    // one step out of range, because setAmount() clamps it.
    const auto button = [this](const char* name, std::function<double()> amount) {
        child<Widget>(part("Panel_count"), name).onTap([this, amount = std::move(amount)] {
            BUTTON_SOUND();
            setAmount(amount());
        });
    };
    button("Button_sub", [this] { return amount_ - 1; });
    button("Button_add", [this] { return amount_ + 1; });
    button("Button_max", [this] { return grid_->chosen()["count"].number(); });
    part<Widget>("fenjie").onTap([this] {
        BUTTON_SOUND();
        requestDust();
    });
}

void SuiPian_FenJie::refresh()
{
    grid_->show(rebirth::shardsInBag());
    part("Image_no").setVisible(grid_->empty());
    // Sends the old amount through the clamp again, because the reloaded bag may hold fewer shards
    // of the chosen kind.
    setAmount(amount_);
}

double SuiPian_FenJie::dustPerShard() const { return cfg("object", grid_->chosen()["id"])["quantity"].number(); }

void SuiPian_FenJie::setAmount(double amount)
{
    const double maxAmount = grid_->chosen()["count"].number();
    amount_ = std::clamp(amount, 0.0, maxAmount);
    for (const auto& [button, changes] : {std::pair{"Button_sub", amount_ > 0}, {"Button_add", amount_ < maxAmount},
             {"Button_max", amount_ < maxAmount}})
        child<Widget>(part("Panel_count"), button).setBright(changes);
    part<Widget>("fenjie").setBright(amount_ > 0); // a tap on the dimmed button says that nothing is chosen
    child<Label>(part("Panel_count"), "Text_count").setText(Value(amount_).toText());
    child<Label>(part("Panel_fenchen"), "Text_count")
        .setText(Value(grid_->chosen().missing() ? 0 : dustPerShard() * amount_).toText());
}

void SuiPian_FenJie::requestDust()
{
    if (amount_ <= 0)
        return sceneFun.toast("没有选择要分解的碎片！");
    // Worked out before sending, because the choice and amount_ may change until the reply
    // arrives. For example, 3 shards at 20 dust each give a count of 60.
    const Value gain = Value::record({{"id", 17}, {"count", dustPerShard() * amount_}});
    gNet.request(*this,
        Value::record({{"cmd", CLI_RESOLVE_SINGLE_CALL_STONE}, {"uid", grid_->chosen()["uid"]}, {"count", amount_}}),
        [this, gain](const Value& reply) {
            isSuccess(reply) ? showDust(gain, reply) : sceneFun.toast("分解失败，请再试一次");
        });
}

void SuiPian_FenJie::showDust(const Value& gain, const Value& reply)
{
    if (reply.has("FenChen"))
        gPLAYER.setArcaneStive(reply["FenChen"]);
    NewGetPropsUI::open(Value::list({gain}));
    grid_->choose({});
    refresh();
}

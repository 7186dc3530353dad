/*
 * Lets a guild pick a banner from those that the server reports as free. open() fetches the list
 * and creates the box only if that succeeds. In the box, choose() keeps the highlighted place and
 * the chosen id in step, and send() submits that id. After a successful reply the guild's record,
 * the scene's flag and the war's data are brought up to date, and the box closes.
 */
#include "scene/unionwar/banners.h"

#include "engine/scroll.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/scenefun.h"
#include "scene/unionwar/sign.h"
#include "tools/soundtools.h"

namespace {

constexpr int maxBanners = 105, perRow = 7;
constexpr double rowHeight = 117, listWidth = 800;

} // namespace

void union_battle_choose_sign::open(Node& requester, unionbattle& war, std::function<void()> confirmed)
{
    gNet.request(requester, Value::record({{"cmd", CLI_UNION_LOAD_FLAG_LIST}}),
        [&war, confirmed = std::move(confirmed)](const Value& reply) {
            if (!isSuccess(reply))
                return sceneFun.toast("现在选不了旗帜，请稍后再试！");
            war.open<union_battle_choose_sign>(war, reply["data"], confirmed);
        });
}

Node& union_battle_choose_sign::bannersPanel() const
{
    return child(child<ScrollView>(getChildByName("Image_bg"), "ScrollView").inner(), "Panel_signs");
}

union_battle_choose_sign::union_battle_choose_sign(unionbattle& war, const Value& ids, std::function<void()> confirmed)
    : baseUI("ui_union/l_union_choose_sign", &war.guildScene()), war_(war), freeBanners_(ids), chosen_(ids[0]),
      onConfirm_(std::move(confirmed))
{
    Node& box = getChildByName("Image_bg");
    // Incomplete rows count as full ones: 15 banners need 3 rows, which gives a height of 351.
    const double height = std::ceil(static_cast<double>(ids.size()) / perRow) * rowHeight;
    child<ScrollView>(box, "ScrollView").setInnerSize({listWidth, height});
    // If the rows are lower than the view, the view's height is used, so that a short list does
    // not start further down.
    bannersPanel().setY(std::max(height, child(box, "ScrollView").height()));
    for (int slot = 1; slot <= maxBanners; ++slot) {
        Node& place = child(bannersPanel(), format("ProjectNode_%d", slot));
        // Places are numbered from 1, ids from 0. Places without an id are hidden and get no sign.
        const Value id = ids[slot - 1];
        place.setVisible(!id.missing());
        if (id.missing())
            continue;
        sign& banner = binding<sign>(place);
        banner.showGuild(id);
        banner.letTouchesThrough();
        banner.onTap([this, slot] {
            BUTTON_SOUND();
            choose(slot);
        });
    }
    child<Widget>(box, "Button_ok").onTap([this] {
        BUTTON_SOUND();
        send();
    });
    closedBy(box, {"Button_close"});
    // Comes after the loop, because choose() needs the sign that is bound there. With an empty
    // list no place has one.
    if (!ids.empty())
        choose(1);
    showScaleEffect(&box);
}

void union_battle_choose_sign::choose(int slot)
{
    const auto select = [this](int which, bool on) {
        if (which > 0)
            child(bannersPanel(), format("ProjectNode_%d", which)).findAttachment<sign>()->set_select(on);
    };
    // The old place is cleared before the new one is marked, so a second tap on the same banner
    // leaves it selected. At first the old place is 0, which `select` skips.
    select(std::exchange(selectedSlot_, slot), false);
    select(slot, true);
    chosen_ = freeBanners_[slot - 1];
}

void union_battle_choose_sign::send()
{
    // Calls `confirmed` only when the player taps the button for the first time. If the request fails and the player
    // tries again, the object to which `confirmed` belongs may not exist any more.
    if (const auto confirmed = std::exchange(onConfirm_, {}))
        confirmed();
    const Value request = Value::record({{"cmd", CLI_UNION_CHANGE_LOGO}});
    request.set("id", chosen_);
    gNet.request(*this, request, [this](const Value& reply) {
        // After a failure the box stays open, so the player can choose another banner and send
        // again.
        if (!isSuccess(reply))
            return sceneFun.toast("当前公会徽章已被占用，请选择其他图标！");
        war_.guild().set("flag", reply["id"]);
        war_.guildScene().updateUnionFlag(reply["id"]);
        war_.getUnionBattleinfo();
        sceneFun.toast("公会换上了新旗帜！");
        close();
    });
}

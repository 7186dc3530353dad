/*
 * Fills a box with three offers for the same day's hero and passes the chosen one to the caller's
 * function. The constructor builds one card per tier from the boss's row in `mercenary`, and
 * select() records the tapped tier in `tier_`, which the hire button reads when it is tapped. Each
 * card looks up its own data in initData(): the weekday picks the hero, and the boss's level picks
 * his strength. Paying and closing after a hire are left to the callback.
 */
#include "scene/worldboss/guyong_layer.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/shops/afford.h"
#include "timeupdate/timeupdate.h"

#include <cmath>

namespace {

constexpr int tiers = 3;

} // namespace

guyong_layer::guyong_layer(Node* scene, int boss, const Value& level, HireCallback onHire)
    : baseUI("ui_worldboss/guyong_Layer", scene)
{
    const Node& box = getChildByName("box");
    const Value offers = cfg("mercenary", boss);
    for (int tier = 1; tier <= tiers; ++tier) {
        Node& place = child(box, format("Panel_%d", tier));
        guyong_item_node& card = createWidget<guyong_item_node>(place);
        card.node().setPosition(place.width() / 2, place.height() / 2);
        card.initData(tier, level, boss);
        child<Label>(child(place, "tier"), "Text").setText(offers[format("mercenary%dname", tier)].text());
        // The tap area is a node of its own, `Panel_1_N`, so the scaling that select() applies to
        // `Panel_N` does not change it.
        child<Widget>(box, format("Panel_1_%d", tier)).onTap([this, tier] {
            BUTTON_SOUND();
            select(tier);
        });
    }
    // The function outlives the constructor, so it keeps its own `offers` and `onHire`. It reads
    // `tier_` through `this` at the time of the tap; a copy made here would stay at tier 1.
    auto hire = [this, offers, onHire = std::move(onHire)] {
        const Value currency = offers[format("mercenary%dCurrency", tier_)];
        if (afford(currency, offers[format("mercenary%dPrice", tier_)].number(), GoldMessage::Box))
            onHire(*this, tier_);
    };
    onTapWithZoom(child<Widget>(box, "guyong_btn"), std::move(hire), 1.03);
    closedBy(box, {"close_btn"});
    // The initial value of `tier_` does not mark a card by itself; this call also sets the markers
    // and scales.
    select(1);
    setVisible(true);
    showScaleEffect(&getChildByName("box"));
}

void guyong_layer::select(int tier)
{
    constexpr double chosen = 1.1;
    tier_ = tier;
    for (int other = 1; other <= tiers; ++other) {
        child(getChildByName("box"), format("select_sp%d", other)).setVisible(other == tier);
        child(getChildByName("box"), format("Panel_%d", other)).setScale(other == tier ? chosen : 1);
    }
}

void guyong_item_node::initData(int tier, const Value& level, int boss)
{
    const Value offer = cfg("mercenary", boss);
    // The column holds a list with one hero for each weekday. Days count from 1 to 7 with Sunday
    // as 7, so Sunday reads index 6.
    const Value id = offer[format("mercenary%did", tier)][TimeUtil::dateOf(gTime.getServerTime()).wday - 1];
    const Value row = cfg("rolelist", id);
    // The hero's strength does not depend on the day: the row for the boss's level names a row of
    // `monsterattribute`, which gives quality, level and force below.
    const Value attribute = cfg("BOSSlevel", level)[format("mercenary%dmercenary", tier)];
    const Value attributes = cfg("monsterattribute", attribute);
    const Node& card = getChildByName("Panel_main");
    const Node& portrait = child(card, "role_img_panel");
    child<Sprite>(portrait, "bg").setPicture(format("images/tujian_role_job_bg/job_bg_%s.png", row["job"].toText()));
    child<Sprite>(portrait, "job_frame_img")
        .setPicture(format("images/tujian_job_frame/job_frame_%s.png", row["job"].toText()));
    child<Sprite>(portrait, "img").setPicture("images/head/" + row["img1"].text());
    child<Sprite>(child(card, "job_img_frame"), "job_img")
        .setPicture("images/job/" + cfg("job", row["job"])["job_icon"].text());
    child<Sprite>(card, "rarity_img").setPicture(format("images/role_rarity/rarity_%s.png", row["rarity"].toText()));
    Label& name = child<Label>(child(card, "bottom_img"), "name_txt");
    name.setText(row["name"].text());
    name.setColour(gCon.Role_qualityColor(attributes["quality"].integer(1)));
    // A level of 0 or a missing one hides the whole frame, so the text set next is not seen then.
    child(card, "frame_lv").setVisible(attributes["lvl"].integer() > 0);
    child<Label>(child(card, "frame_lv"), "lv_txt").setText(attributes["lvl"].toText());
    // The force is calculated from the hero and the tier's attribute row, then rounded down:
    // 4321.8 is shown as 4321.
    child<Label>(child(card, "ImageForceBg"), "AtlasLabelForceNum").setText(
        Value(std::floor(RoleAttribute(id, gCon.role_attributeCalculate_mercenary, attribute).getForceValue())).toText());
    Sprite& coin = child<Sprite>(card, "huobi_sp");
    coin.setPicture(offer[format("mercenary%dCurrency", tier)].id() == OBJID::GOLD ? "images/ui/common/icon_jinbi.png"
                                                                                   : "images/ui/common/icon_kejin.png");
    child<Label>(coin, "huobi_cost").setText(offer[format("mercenary%dPrice", tier)].toText());
}

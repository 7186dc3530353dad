/*
 * Lets the player pick a gift and an amount, sends both to the server and plays the result. fill()
 * builds the icons once from the table `object`, and updateUI() refreshes how many the player has.
 * choose() and change() only alter `chosen_` and `count_`; showNumbers() then limits the count and
 * redraws all that depends on it, so it has to follow each change of either. After a successful
 * reply, showGiftResult() counts the affinity up and clears the choice for the next gift.
 */
#include "scene/friends/friendsgiftgivingui.h"

#include "common/gotosw.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/prices.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/propicon.h"
#include "scene/common/sliderbar.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int perRow = 5;

std::string giftDescription(const Value& gift)
{
    std::string items;
    // The separator goes before each item but the first, so that none is left over at the end.
    for (const Value& part : cfg("propsSet", gift["addBuff"])["props"].items())
        items += (items.empty() ? "" : "、") + cfg("object", part[0])["name"].text() + " " + part[1].toText();
    return format("%s：好感度 +%s\n他会收到 %s", gift["name"].text(), gift["addAttri"].toText(), items);
}

} // namespace

friendsGiftGivePackUI::friendsGiftGivePackUI(friendsScene& scene, const Value& record)
    : baseUI("ui_friends/l_friendsgiftgivingui", &scene), record_(record)
{
    closedBy(*rootLayout(), {"Panel_Mask"});
    closedBy(base(), {"Button_close"});
    mainRoleHeadIcon& head = binding<mainRoleHeadIcon>(childNode(base(), "HeadIcon"));
    head.setRoleId(record["RoleType"]);
    head.setQuality(record["QualityLv"]);
    // The skin that the friend has selected is applied after the role and its quality.
    head.setHuanHua(record["RoleType"], record["HuanHua"]["Select"]);
    // Only the button that gives the gift uses the click sound; plus and minus stay silent.
    const auto press = [this](std::string_view name, std::function<void()> handler, bool hasSound) {
        child<Widget>(base(), name).onTap([handler = std::move(handler), hasSound] {
            if (hasSound)
                BUTTON_SOUND();
            handler();
        });
    };
    press("Button_minus", [this] { change(-1); }, false);
    press("Button_plus", [this] { change(1); }, false);
    press("Button_give", [this] { give(); }, true);
    fill();
    showAffinity(record["HaoGanDu"].number());
    showNumbers();
    showScaleEffect(&base());
}

void friendsGiftGivePackUI::fill()
{
    for (const Value& row : cfg("object").items())
        if (row["type"].integer() == gCon.ojbectType_Gift)
            gifts_.push_back(row);
    // The best quality comes first. A stable sort keeps gifts of equal quality in the order of the
    // table.
    std::ranges::stable_sort(gifts_,
        [](const Value& one, const Value& other) { return one["quality"].integer() > other["quality"].integer(); });
    ListView& list = child<ListView>(base(), "ListView");
    Ref<Widget> line;
    // The count is rounded up to full lines, because each line brings five icons that must be
    // filled or hidden. Seven gifts give (7 + 4) / 5 * 5 = 10 places: two lines, with the last
    // three icons hidden.
    for (std::size_t at = 0; at < (gifts_.size() + perRow - 1) / perRow * perRow; ++at) {
        const int place = static_cast<int>(at % perRow);
        if (place == 0)
            list.push(line = widgetLayout("ui_friends/n_friendsgiveline"));
        Node& icon = childNode(*line, format("PropIcon_%d", place + 1));
        icon.setVisible(at < gifts_.size());
        // Hidden icons never get into `icons_`, so an index means the same gift in `icons_` and
        // `gifts_`.
        if (at >= gifts_.size())
            continue;
        propIcon& prop = binding<propIcon>(childNode(icon, "PropIcon"));
        prop.clickScaleEnable(true, false);
        prop.setMoveClickEnable(false);
        prop.onTap([this](const Value& id) { choose(id); });
        icons_.push_back(&icon);
    }
    sliderBar& bar = binding<sliderBar>(childNode(base(), "slider"));
    bar.setInfo(list);
    bar.keepVisible();
    updateUI();
}

void friendsGiftGivePackUI::updateUI()
{
    constexpr double dimmedOpacity = 110;
    for (std::size_t at = 0; at < icons_.size(); ++at) {
        const double has = getHavePropNum(gifts_[at]["id"]);
        childNode(*icons_[at], "PropIcon").findAttachment<propIcon>()->setPropInfo(gifts_[at]["id"], has);
        childNode(*icons_[at], "PropIcon").setOpacity(has > 0 ? 255 : dimmedOpacity);
    }
}

void friendsGiftGivePackUI::choose(const Value& giftId)
{
    constexpr int shopPage = 4;
    const Value row = cfg("object", giftId);
    // A tap on a gift that the player has run out of leads to the shop instead of choosing it.
    if (getHavePropNum(giftId) <= 0) {
        close();
        gotoMallById(shopPage);
        return;
    }
    if (chosen_["id"] == row["id"])
        return;
    chosen_ = row;
    // The first choice starts with one piece. A later choice keeps the count, which showNumbers()
    // cuts to what is owned: 8 of one gift become 3 if the player has only 3 of the next.
    count_ = std::max(1.0, count_);
    for (std::size_t at = 0; at < icons_.size(); ++at)
        for (const char* mark : {"Image_select", "Image_halo"})
            childNode(*icons_[at], mark).setVisible(gifts_[at]["id"] == row["id"]);
    const Node& number = childNode(base(), "PanelNum");
    SP::playOnce(base(), "ui_0061", "1_7", number.position() + Vec2{number.width() / 2, number.height() / 2}, 1);
    showNumbers();
}

double friendsGiftGivePackUI::owned() const
{
    // Without a chosen gift this is 0, which also forces the count to 0 in showNumbers().
    return chosen_.isRecord() ? std::min<double>(prices::maxAtOnce, getHavePropNum(chosen_["id"])) : 0;
}
double friendsGiftGivePackUI::totalAffinity() const { return count_ * chosen_["addAttri"].number(); }

void friendsGiftGivePackUI::change(int by)
{
    if (!chosen_.isRecord())
        return sceneFun.toast("您还未选择礼物哦！");
    // The sum may leave the range for a moment. With 3 owned and 3 chosen, plus gives 4 and
    // showNumbers() sets it back to 3.
    count_ += by;
    showNumbers();
}

void friendsGiftGivePackUI::showNumbers()
{
    // This must come first, since the texts, the buttons and the total below all use the limited
    // count.
    count_ = std::clamp(count_, 0.0, owned());
    child<Label>(base(), "Text_gift").setText(chosen_.isRecord() ? giftDescription(chosen_) : "挑一件，他会记得是谁送的。");
    child<Label>(base(), "Text_amount").setText(Value(count_).toText());
    child<Widget>(base(), "Button_minus").setBright(count_ > 0);
    child<Widget>(base(), "Button_plus").setBright(count_ < owned());
    Node& frame = childNode(base(), "PanelNum");
    frame.setVisible(totalAffinity() > 0);
    Label &plus = child<Label>(frame, "Text_plus"), &number = child<Label>(frame, "Text_num");
    number.setText(Value(totalAffinity()).toText());
    // Centres the plus sign and the number as one block. In a frame of 200 with widths 20 and 60,
    // `left` is 60, so the sign is placed at 70 by its middle and the number starts at 80. The
    // number's text has to be set before, as its width is used here.
    const double left = (frame.width() - plus.width() - number.width()) / 2;
    plus.setX(left + plus.width() / 2);
    number.setX(left + plus.width());
}

void friendsGiftGivePackUI::showAffinity(double affinity)
{
    // The running animation passes fractions, and only whole points are shown.
    child<Label>(base(), "TextHaoGanDu").setText("好感度:" + Value(std::floor(affinity)).toText());
}

void friendsGiftGivePackUI::give()
{
    if (!chosen_.isRecord())
        return sceneFun.toast("您还未选择礼物哦！");
    if (count_ <= 0)
        return sceneFun.toast("请选择礼物的数量！");
    // The server wants the uid of the item in the player's bag, not the id of its row in the
    // table.
    const Value uid = sProps.getItemByMember("id", chosen_["id"].id())["uid"];
    const Value request = Value::record({{"cmd", CLI_SEND_FRIEND_LIWU}, {"dstId", record_["UserID"]},
        {"data", Value::list({Value::list({uid, count_})})}});
    // The panel is shown while the request is under way, and hidden again whether the reply is
    // good or bad.
    getChildByName("Panel_block").setVisible(true);
    // The affinity is noted when the request is sent, as the start value for counting up to the
    // one in the record after the reply.
    gNet.request(*this, request, [this, before = record_["HaoGanDu"].number()](const Value& reply) {
        getChildByName("Panel_block").setVisible(false);
        if (isSuccess(reply))
            return showGiftResult(before);
        sceneFun.toast("礼物没有送出去，再试一次吧。");
    });
}

void friendsGiftGivePackUI::showGiftResult(double affinityBefore)
{
    constexpr double countSeconds = 1;
    // The icon is found through `chosen_`, so this has to happen before the choice is cleared
    // below.
    for (std::size_t at = 0; at < icons_.size(); ++at)
        if (gifts_[at]["id"] == chosen_["id"])
            SP::playOnce(*icons_[at], "ui_0061", "1_6", {icons_[at]->width() / 2, icons_[at]->height() / 2}, 1);
    SP::playOnce(childNode(base(), "Node_add_effect"), "ui_0061", "1_8").setScale(0.8);
    after(countSeconds, [] { sceneFun.toast("礼物赠送成功"); });
    run(animateValue(countSeconds, affinityBefore, record_["HaoGanDu"].number(),
        [this](double affinity) { showAffinity(affinity); }));
    chosen_ = {};
    count_ = 0;
    for (const Node* icon : icons_)
        for (const char* mark : {"Image_select", "Image_halo"})
            childNode(*icon, mark).setVisible(false);
    // Gifts that were just used up are dimmed, and then the empty choice resets the texts and the
    // count.
    updateUI();
    showNumbers();
}

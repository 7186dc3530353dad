#include "scene/tujian/tujian_role_card.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "scene/common/itemlook.h"
#include "scene/common/propicon.h"
#include "scene/tujian/cardwaking.h"
#include "tools/scenetools.h"

void Tujian_role_card::initRoleItemUI(const Value& record)
{
    initRoleData(record);
    setRedPoint(false);
    const Value hero = record["data"];
    GRAY_CANCEL_All(item());
    if (hero["Lev"].integer() == 0 || hero["QualityLv"].integer() == 0)
        GRAY_MAKER_ALL(item());
}

void Tujian_role_card::setImageColor()
{
    GRAY_CANCEL_All(item());
    const Node& picture = child(item(), "role_img_panel");
    for (const char* part : {"bg", "img"})
        child(picture, part).setGrey(true);
}

void Tujian_role_card::setNoContent(bool known)
{
    for (const char* part : {"rarity_img", "job_img_frame", "frame_lv", "new_frame_img", "go_battle"})
        child(item(), part).setVisible(known);
    child(child(item(), "bottom_img"), "name_txt").setVisible(known);
    portrait().setVisible(known);
    child(item(), "Image_wenhao").setVisible(!known);
    setRedPoint(false);
}

void Tujian_role_card::fenjie(const Value& instead, std::function<void()> done)
{
    for (const char* part : {"rarity_img", "job_img_frame"})
        child(item(), part).setVisible(false);
    SP& dust = node().add(SP::create("ui_0126"), 2);
    dust.setPosition(node().width() / 2, node().height() / 2);
    dust.setAnimation(0, "ui_0126");
    dust.registerSpineEventHandler([this, instead](const Skeleton::Happening& event) {
        if (event.name == "xiaoshi")
            item().setVisible(false);
        else if (event.name == "chuxian1")
            showInstead(instead);
    }, SP::Event::Custom);
    dust.onComplete([&dust, done = std::move(done)] {
        dust.remove();
        done();
    });
}

void Tujian_role_card::showInstead(const Value& pair)
{
    if (!pair.isList())
        return item().setVisible(true);
    propCard& thing = createWidget<propCard>(node());
    thing.node().setPosition(node().width() / 2, node().height() / 2);
    thing.setInfo(pair[0], pair[1]);
    thing.setyifenjie(true);
}

void Tujian_role_card::zhaohuanEffect(std::function<void()> done)
{
    const Value hero = record()["data"], row = record()["jsonData"];
    Label& level = child<Label>(child(item(), "frame_lv"), "lv_txt");
    level.setText(std::to_string(std::max<std::int64_t>(1, hero["Lev"].integer())));
    level.setColour({255, 255, 0});
    const auto rarity = static_cast<int>(hero["Rarity"].integer(row["rarity"].integer(1)));
    waking_ = Weak<cardWaking>(&cardWaking::begin({item(), rarity, "job_img_frame", "frame_lv", row["id"]}, [this, done = std::move(done)] {
        if (titled_)
            showTitle();
        if (done)
            done();
    }));
}

bool Tujian_role_card::finishEffect()
{
    if (!waking_ || !waking_->parent())
        return false;
    waking_->finish();
    return true;
}

void Tujian_role_card::showTitle()
{
    const auto rarity = record()["jsonData"]["rarity"].integer();
    if (rarity < 2)
        return;
    SP& title = child(item(), "Node_title_pos").add(SP::create("ui_0249"));
    child(item(), "Node_title_pos").setZ(100);
    title.setAnimation(0, rarity == 2 ? "1_3" : "1_5");
    title.after(1, [&title, rarity] { title.setAnimation(0, rarity == 2 ? "1_7" : "1_9", true); });
}

// --- things ---

void propCard::onAttach()
{
    prop_ = &binding<propIcon>(child(getChildByName("Panel_main"), "prop"));
    setyifenjie(false);
}

void propCard::setInfo(const Value& itemId, const Value& count)
{
    id_ = itemId;
    const Value row = cfg("object", itemId);
    const Node& main = getChildByName("Panel_main");
    child<Sprite>(main, "ground").setPicture(format("images/card/thing-%d.png", itemlook::quality(row)));
    itemlook::showName(child<Label>(main, "name"), row);
    prop_->setPropInfo(itemId, count);
}

void propCard::setyifenjie(bool resolved) { child(getChildByName("Panel_main"), "Image_yifenjie").setVisible(resolved); }

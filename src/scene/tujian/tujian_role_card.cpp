/*
 * Fills the cards for heroes, creatures and items, and plays the effects in which a card is
 * revealed or crumbles to dust. An init method writes the record into the card's nodes and sets
 * its grey state. A reveal then asks the concrete card for its revealOptions(), passes them to
 * CardReveal, and shows a title when that has ended. The reveal is held only by a weak reference,
 * through which it can be queried or ended early. Crumbling takes its timing from events in the
 * dust animation, which swap the card's face for a propCard.
 */
#include "scene/tujian/tujian_role_card.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "progress/summoning.h"
#include "rules/creatures.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/propicon.h"
#include "scene/tujian/cardreveal.h"
#include "tools/scenetools.h"

// --- effects ---

void RevealedCard::zhaohuanEffect(std::function<void()> done)
{
    // The options are read once and copied into the callback, so the title matches the rarity with
    // which the reveal began. For a hero, this call also rewrites the level label.
    const RevealOptions options = revealOptions();
    reveal_ = Weak<CardReveal>(
        &CardReveal::begin({card().item(), options.rarity, options.lowerLeftPart, options.upperLeftPart, options.hero},
            [this, options, done = std::move(done)] {
                if (showsTitle_)
                    showTitle(options);
                if (done)
                    done();
            }));
}

// The weak reference may be empty, or the reveal may already be detached from the card; both count
// as not playing.
bool RevealedCard::isEffectPlaying() const { return reveal_ && reveal_->parent(); }

bool RevealedCard::finishEffect()
{
    if (!isEffectPlaying())
        return false;
    reveal_->finish();
    return true;
}

void RevealedCard::showTitle(const RevealOptions& options)
{
    constexpr double titleZ = 100;
    // Lower rarities have no title, and the index below would be negative for them. Rarity 2 reads
    // element 0 of both arrays, and rarity 3 reads element 1.
    if (options.rarity < 2)
        return;
    Node& place = child(card().item(), "Node_title_pos");
    place.setZ(titleZ);
    SP& title = place.add(SP::create("ui_0249"));
    title.setAnimation(0, options.appearAnimations[options.rarity - 2]);
    title.after(1, [&title, idleAnimation = options.idleAnimations[options.rarity - 2]] {
        title.setAnimation(0, idleAnimation, true);
    });
}

// Unlike in zhaohuanEffect(), `done` is called without a test, so it must not be empty.
void RevealedCard::fenjie(const Value& replacement, std::function<void()> done)
{
    Node &node = card().node(), &face = card().item();
    // Hero and creature cards have different signs, hence find() and the null test instead of
    // child().
    for (const char* part : {"rarity_img", "job_img_frame", "icon"})
        if (Node* sign = face.find(part))
            sign->setVisible(false);
    // The dust hangs on the outer node, not on the face. The event "xiaoshi" hides the face, and
    // anything inside it would vanish too.
    SP& dust = node.add(SP::create("ui_0126"), 2);
    dust.setPosition(node.width() / 2, node.height() / 2);
    dust.setAnimation(0, "ui_0126");
    dust.registerSpineEventHandler([this, replacement](const Skeleton::EventInfo& event) {
        if (event.name == "xiaoshi")
            card().item().setVisible(false);
        else if (event.name == "chuxian1")
            showReplacement(replacement);
    }, SP::Event::Custom);
    dust.onComplete([&dust, done = std::move(done)] {
        dust.remove();
        done();
    });
}

void RevealedCard::showReplacement(const Value& pair)
{
    if (!pair.isList())
        return;
    Node& node = card().node();
    propCard& itemCard = createWidget<propCard>(node);
    itemCard.node().setPosition(node.width() / 2, node.height() / 2);
    itemCard.setInfo(pair[0], pair[1]);
    // onAttach() hides this mark, so it is switched on here.
    itemCard.setyifenjie(true);
}

// --- heroes ---

void Tujian_role_card::initRoleItemUI(const Value& record)
{
    initRoleData(record);
    setRedPoint(false);
    const Value hero = record["data"];
    GRAY_CANCEL_All(item());
    // Both levels must be non-zero for full colours: a hero with Lev 1 and QualityLv 0 stays grey.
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
    // The red point goes off in both cases, so a caller who wants it must set it after this call.
    setRedPoint(false);
}

RevealedCard::RevealOptions Tujian_role_card::revealOptions()
{
    const Value hero = record()["data"], row = record()["jsonData"];
    Label& level = child<Label>(child(item(), "frame_lv"), "lv_txt");
    // A hero without a level is revealed as level 1, not 0.
    level.setText(std::to_string(std::max<std::int64_t>(1, hero["Lev"].integer())));
    level.setColour({255, 255, 0});
    // The rarity of the player's hero comes first, then that of the row, then 1.
    return {static_cast<int>(hero["Rarity"].integer(row["rarity"].integer(1))), "job_img_frame", "frame_lv", row["id"],
        {"1_3", "1_5"}, {"1_7", "1_9"}};
}

// --- creatures ---

void Tujian_life_card::initRoleData(const Value& record)
{
    tuJianLife::initRoleData(record);
    const Value row = record["jsonData"], life = record["data"];
    child<Label>(child(item(), "yueli_img"), "yueli_txt").setText(row["cost_yueli"].toText());
    child<Sprite>(child(item(), "icon"), "life_type")
        .setPicture("images/lifetype/" + cfg("lifetype", row["life_type"])["race_icon"].text());
    for (const char* part : {"yueli_img", "icon"})
        child(item(), part).setVisible(true);
    // Only initLifeItemUI() can switch this mark on again, so it has to call this method before it
    // sets the mark.
    child(item(), "new_flag").setVisible(false);
    activeMark().setVisible(creatures::isActive(life));
    setBottom(record);
}

void Tujian_life_card::initLifeItemUI(const Value& record)
{
    initRoleData(record);
    const Value life = record["data"];
    GRAY_CANCEL_All(item());
    if (!life.isRecord())
        GRAY_MAKER_ALL(item());
    // If the creature can't be summoned, the text stays as initRoleData() left it.
    if (canSummonCreature(record["jsonData"]))
        child<Label>(child(item(), "bottom_img"), "add_txt").setText("可召唤");
    child(item(), "new_frame_img").setVisible(life["IsNew"].integer() == 1);
    child(item(), "new_flag").setVisible(canActivate(life));
}

RevealedCard::RevealOptions Tujian_life_card::revealOptions()
{
    // The rarity comes from the row alone, with 1 as the fallback. The empty third-last value
    // means that no hero's voice is played.
    return {static_cast<int>(record()["jsonData"]["rarity"].integer(1)), "icon", "yueli_img", {}, {"1_2", "1_4"},
        {"1_6", "1_8"}};
}

// --- items ---

void propCard::onAttach()
{
    // setInfo() uses this pointer without a test, so the card must be attached before it gets an
    // item.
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

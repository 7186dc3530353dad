/*
 * Plays the opening of a card pack as a chain of animations in which each step starts the next
 * from its callback. The pack or book leads to showCardBacks, which fills placedCards_; from then
 * on a card is known by its index there. Each card is turned by turnCard or deal, shown by
 * showCard, and reported to handleCardDone, after an effect or a change into an item if it needs
 * one. When the last card has been reported, the close button appears. stage_ tells which taps
 * count at the moment, and revealIndex_ lets one effect play at a time.
 */
#include "scene/openpack/open_callbook.h"

#include "common/drawncards.h"
#include "common/richtext.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "scene/base/basescene.h"
#include "scene/common/items/itemlook.h"
#include "scene/scenefun.h"
#include "scene/tujian/tujian_role_card.h"
#include "tools/records.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "base/random.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "rules/commands.h"
#include "rules/itemid.h"

const screens::Registered<openCallBookUI> registered("open_callbook");

namespace {

constexpr double largeScale = 1.3, growSeconds = 0.37, pauseSeconds = 0.3;
constexpr std::size_t perRow = 5, perPage = 10, maxCards = 30;
constexpr const char* tenPacksAnimations[] = {"ui_0475", "ui_0475_2", "ui_0475_3"}; // TenViolet, TenGreen, TenBlue
constexpr int cardType = 16, heroCallType = 1; // values of `type` and `call_type` in the table `object`

// The animations with which a card is turned over, by the card's quality. The better the card, the longer it trembles.
struct TurnAnimation {
    const char *skeleton, *bookSkeleton, *colour;
};
constexpr TurnAnimation turnAnimations[] = {{"ui_0229", "tujian_zhaohuanshu07", "baise"},
    {"ui_0233", "tujian_zhaohuanshu08", "lvse"}, {"ui_0237", "tujian_zhaohuanshu09", "lanse"},
    {"ui_0241", "tujian_zhaohuanshu10", "zise"}, {"ui_0245", "tujian_zhaohuanshu11", "huangse"}};

// Returns the first `maxCount` items from the opened packs. Items that are missing in the tables are left out.
Value visibleItems(const Value& drawn, std::size_t maxCount)
{
    // Items without a table row take up no place. With a limit of 3, the list A, unknown, B, C
    // gives A, B, C.
    const Value shown = Value::list();
    for (const Value& item : drawn.items())
        if (itemlook::rowOf(item["id"]).isRecord() && shown.size() < maxCount)
            shown.push(item);
    return shown;
}

Vec2 middleOf(const Node& node) { return {node.width() / 2, node.height() / 2}; }

} // namespace

openCallBookUI::openCallBookUI(Node* scene, const Value& argument)
    : baseUI("ui_tujian/U_TujianCardSpineUI", scene),
      kind_(static_cast<packs::Kind>(argument["look"].integer(packs::Green))), drawnItems_(argument["list"]),
      isBook_(!argument["list"].isList()), dust_(dustBeforeDraw)
{
    getChildByName<Widget>("bg").onTap([this] { skipEffects(); });
    opensTenPacks() ? closedBy(*rootLayout(), {"ok"}) : closedBy(getChildByName("spine_node"), {"finish_btn"});
    const Ref<richText> tip = richText::create(26, {}, {750, 34}, 7);
    tip->setStringWithKeyword("重复获得的英雄将被转化为召唤粉尘", {{"英雄", {255, 200, 0}}, {"召唤粉尘", {50, 255, 250}}});
    tip->adaptWidth();
    tip->setAnchor(0.5, 0.5);
    Node& ground = getChildByName("Image_tipsbg");
    tip->setPosition(middleOf(ground));
    ground.add(tip);
    // A count of 0 writes the current amount without an effect or animation.
    addDust(0);
}

void openCallBookUI::onEnter()
{
    // Entering again must not restart the pack, because showCardBacks would then add the cards to
    // placedCards_ a second time.
    if (std::exchange(hasEntered_, true))
        return;
    if (baseScene* scene = sceneFun.current())
        scene->delayAchievements(*this);
    setVisible(true);
    showPack();
}

// --- the pack ---

SP& openCallBookUI::play(std::string_view skeleton, std::string_view animation, std::function<void()> done)
{
    // One pack animation is shown at a time, so the previous one is taken away first. spine_ is a
    // weak reference and does not keep a removed animation alive.
    if (spine_)
        spine_->remove();
    SP& shown = getChildByName("spine_node").add(SP::create(skeleton), -1);
    shown.setFadeInTime(0);
    shown.setAnimation(0, animation);
    shown.onComplete([done = std::move(done)] { done(); });
    spine_ = Weak<SP>(&shown);
    return shown;
}

void openCallBookUI::showPack()
{
    if (isBook_)
        play("tujian_zhaohuanshu01", format("kabao_chuxian%d", kind_), [this] { showClosedBook(); });
    else if (opensTenPacks())
        play("ui_0475", tenPacksAnimations[kind_ - packs::TenViolet], [this] { open(); });
    else {
        // Kind 2, for example, plays the animation "ui_0222" of the skeleton of the same name.
        const std::string pack = format("ui_022%d", kind_);
        play(pack, pack, [this] { open(); });
    }
}

void openCallBookUI::showClosedBook()
{
    constexpr const char* books[] = {"lv", "lan", "zi", "cheng"};
    // In this stage skipEffects does nothing, so a tap on the background cannot pass over the
    // request for the cards.
    stage_ = Shut;
    // The clamp keeps the index within the four names: kind 1 gives "lv", kind 4 and above give
    // "cheng".
    const std::string picture = format("images/ui/common/kb_%s.png", books[std::clamp<int>(kind_, 1, 4) - 1]);
    Sprite& shut = getChildByName("spine_node").add(make<Sprite>(picture), -1);
    // drawFromBook finds the picture by this name when it has to remove it.
    shut.setName("shut");
    shut.setScale(1.2);
    // One swing takes 0.4 seconds and the rest 0.6, so the book shakes once a second.
    shut.setMotion(forever(sequence({rotateTo(0.1, 3), rotateTo(0.2, -3), rotateTo(0.1, 0), delay(0.6)})));
    Widget& around = getChildByName<Widget>("touch_bg");
    around.setVisible(true);
    // A tap beside the book closes the screen and leaves the book unopened.
    around.onTap([this] {
        BUTTON_SOUND();
        close();
    });
    child<Widget>(around, "open_btn").onTap([this] { drawFromBook(); });
}

void openCallBookUI::drawFromBook()
{
    BUTTON_SOUND();
    storeOwnedCards();
    // The constructor read the amount when the screen opened. It is read again here, after
    // storeOwnedCards, so that the counter starts from the amount just before this draw.
    dust_ = dustBeforeDraw;
    addDust(0);
    gNet.request(*this, Value::record({{"cmd", CLI_ZHAOHUANSHU_CHOUQU}, {"id", kind_}}), [this](const Value& reply) {
        // After a failure the shut book and its buttons stay as they are, so the player can try
        // again or leave.
        if (!isSuccess(reply))
            return sceneFun.toast("打开失败，请再试一次");
        getChildByName("touch_bg").setVisible(false);
        getChildByName("spine_node").find("shut")->remove();
        drawnItems_ = reply["props"];
        open();
    });
}

void openCallBookUI::open()
{
    stage_ = Opening;
    if (isBook_) {
        // A book of kind 2 plays "tujian_zhaohuanshu03" first and then "kabao_baokai2", and the
        // card backs follow.
        const std::string animation = format("tujian_zhaohuanshu0%d", kind_ + 1);
        play(animation, animation,
            [this] { play("tujian_zhaohuanshu06", format("kabao_baokai%d", kind_), [this] { showCardBacks(); }); });
    } else if (opensTenPacks()) {
        // This effect runs beside the main animation. It is not stored in spine_, and nothing
        // waits for it.
        SP::playOnce(getChildByName("spine_node"), "ui_0476", "ui_0476");
        play("ui_0477", "ui_0477", [this] { showCardBacks(); });
    } else
        play("ui_0225", format("ui_0225_%d", kind_), [this] { showCardBacks(); });
}

// --- the cards ---

void openCallBookUI::showCardBacks()
{
    constexpr double secondsBetween = 0.2;
    // After a tap that skips the opening, the pack animation may still be running here.
    if (spine_)
        spine_->remove();
    // The new stage also keeps further taps from calling this method again through skipEffects.
    stage_ = Turning;
    getChildByName("fenchen").setVisible(true);
    const Value shown = visibleItems(drawnItems_, opensTenPacks() ? maxCards : 3);
    if (opensTenPacks()) {
        getChildByName("listbg").setVisible(true);
        ListView& list = child<ListView>(getChildByName("listbg"), "listview");
        list.setEnabled(false);   // no scrolling until all cards are turned over
        list.setTouchable(false); // taps go through to the background, which skips the effects
        for (std::size_t at = 0; at < shown.size(); ++at) {
            // Card 7 lies in row 1, cell "3": 7 / 5 is 1, and 7 % 5 + 1 is 3. Rows count from 0,
            // the names of the cells from 1.
            Node& cell = child(*list.item(at / perRow), std::to_string(at % perRow + 1));
            Sprite& back = child<Sprite>(cell, "1");
            back.setPicture(format("images/ui/tujian/kapai_%d.png", packs::singleKindOf(kind_)));
            // The middle is left at zero, because here the card is added to a node of its own
            // inside the cell and sits at its origin.
            placedCards_.push_back({&child(cell, "node"), &cell, &back, {}, back.scale(), shown[at]});
        }
        return deal();
    }
    constexpr const char* order[] = {"item_2", "item_1", "item_3"}; // from left to right
    slots().setVisible(true);
    for (std::size_t at = 0; at < std::size(order); ++at) {
        Widget& slot = child<Widget>(slots(), order[at]);
        // With two cards, "item_3" is hidden and the loop goes on without adding a place for it.
        slot.setVisible(at < shown.size());
        if (at >= shown.size())
            continue;
        child<Sprite>(slot, "Image_").setPicture(format("images/ui/tujian/kapai_%d.png", kind_));
        placedCards_.push_back({&slot, &slot, &child(slot, "Image_"), middleOf(slot), largeScale, shown[at]});
        // The first tap turns the card over; later taps on it act like taps on the background.
        slot.onTap([this, at] { placedCards_[at].turned ? skipEffects() : turnCard(at); });
        if (!isBook_) // the player turns over the cards of a summoning book by taps
            after(secondsBetween * static_cast<double>(at), [this, at] { turnCard(at); });
    }
}

void openCallBookUI::turnCard(std::size_t at)
{
    PlacedCard& place = placedCards_[at];
    // Timers, taps and skipEffects may all ask for the same card. The flag is set on the first
    // call, so the card is shown once.
    if (std::exchange(place.turned, true))
        return;
    place.back->setVisible(false);
    if (effectsSkipped_)
        return showCard(at);
    // Quality counts from 1 and has to stay within the five entries of the table.
    const TurnAnimation& turn = turnAnimations[itemlook::quality(itemlook::rowOf(place.drawnItem["id"])) - 1];
    SP& turning = place.frame->add(SP::create(isBook_ ? turn.bookSkeleton : turn.skeleton), 1);
    turning.setPosition(place.middle);
    turning.setFadeInTime(0);
    // For kind 3 and quality 2, a book plays "kaipai_lvse3" and a pack plays "ui_0233_3".
    turning.setAnimation(0,
        isBook_ ? format("kaipai_%s%d", turn.colour, kind_) : format("%s_%d", turn.skeleton, kind_));
    // The card appears at the event "huankapai" inside the animation, not at its end. A skeleton
    // without this event would leave the card unshown and not done, and the close button would not
    // come.
    turning.registerSpineEventHandler([this, at](const Skeleton::EventInfo& event) {
        if (event.name == "huankapai")
            showCard(at);
    }, SP::Event::Custom);
    turning.onComplete([&turning] { turning.remove(); });
}

void openCallBookUI::showCard(std::size_t at)
{
    const Value row = itemlook::rowOf(placedCards_[at].drawnItem["id"]);
    if (row["type"].integer() == cardType)
        return showHeroOrCreature(at, row);
    showItem(placedCards_[at]);
    // The wait is as long as the growth in showItem, so the card counts as done when it has its
    // full size.
    after(growSeconds, [this, at] { handleCardDone(at); });
}

void openCallBookUI::showItem(PlacedCard& place)
{
    propCard& card = createWidget<propCard>(*place.node);
    card.setInfo(place.drawnItem["id"], place.drawnItem["count"]);
    card.node().setPosition(place.middle);
    // The card starts with no width and its full height, and then widens, which looks like the
    // second half of a turn.
    card.node().setScale(0, place.scale);
    card.node().run(scaleTo(growSeconds, place.scale).ease(backOut));
    // Dust drawn as an item is counted here; dust from cards that the player already has is added
    // in turnIntoItem.
    if (place.drawnItem["id"].id() == ItemId::Dust)
        addDust(place.drawnItem["count"].number());
}

// Call this once per card, because it also records the id. If a pack holds the same new hero
// twice, the first call returns false, and the second returns true, so the second card is turned
// into an item.
bool openCallBookUI::isOwnedOrShown(const Value& row)
{
    const ServerList& owned = row["call_type"].integer() == heroCallType ? roletemptab : lifetemptab;
    return !shownIds_.insert(row["id"].id()).second || owned.getItemByMember("id", row["role_id"].id()).isRecord();
}

void openCallBookUI::showHeroOrCreature(std::size_t at, const Value& row)
{
    PlacedCard& place = placedCards_[at];
    // Decided before the animation starts, so that the order in which cards are shown settles
    // which of two equal cards is the new one.
    const bool isKnown = isOwnedOrShown(row);
    Node* node = nullptr;
    if (row["call_type"].integer() == heroCallType) {
        Tujian_role_card& card = createWidget<Tujian_role_card>(*place.node);
        card.initRoleItemUI(GET_CALL_ROLE_DATA(row["role_id"]));
        // Both kinds of card are kept as a RevealedCard, so the later steps need not tell heroes
        // from creatures.
        place.card = &card;
        node = &card.node();
    } else {
        Tujian_life_card& card = createWidget<Tujian_life_card>(*place.node);
        card.initLifeItemUI(Value::record({{"jsonData", cfg("hLife", row["role_id"])}}));
        place.card = &card;
        node = &card.node();
    }
    if (isKnown)
        GRAY_CANCEL_All(place.card->card().item());
    node->setPosition(place.middle);
    node->setScale(0, place.scale);
    node->run(sequence({scaleTo(growSeconds, place.scale), delay(pauseSeconds),
        [this, at, row, isKnown] { isKnown ? turnIntoItem(at, row) : queueReveal(at); }}));
}

// --- new heroes and creatures ---

void openCallBookUI::queueReveal(std::size_t at)
{
    // If an effect is playing, the card only waits in the queue; endReveal starts the next one.
    pendingReveals_.push_back(at);
    if (revealIndex_ < 0)
        revealNext();
}

// Plays the effect of the next new hero or creature. If there are only three cards, the card stays in its place, but
// comes to the front, because the effect darkens everything behind it. If there are thirty, the card first flies to the
// middle of the screen.
void openCallBookUI::revealNext()
{
    constexpr double flySeconds = 0.25, frontZ = 5;
    if (pendingReveals_.empty())
        return;
    const std::size_t at = pendingReveals_.front();
    pendingReveals_.pop_front();
    // Set before the flight begins, so cards that become ready during the flight are queued behind
    // this one.
    revealIndex_ = static_cast<int>(at);
    PlacedCard& place = placedCards_[at];
    Node& node = place.card->card().node();
    const auto begin = [this, at] { placedCards_[at].card->zhaohuanEffect([this, at] { endReveal(at); }); };
    place.frame->setZ(frontZ);
    if (!opensTenPacks())
        return begin();
    place.card->setCallType(0); // no title on the card, because it would cover the cards below
    // The card leaves its cell for the screen itself, so that it can fly in the coordinates that
    // fromScreen gives.
    node.moveInto(*this, true);
    node.setZ(frontZ);
    const Vec2 middle = fromScreen(getChildByName("bg").centreInScreenSpace());
    const Action flight = together(
        {moveTo(flySeconds, middle).ease(sineOut), scaleTo(flySeconds, largeScale * 1.1).ease(sineOut)});
    node.run(sequence({flight, begin}));
}

void openCallBookUI::endReveal(std::size_t at)
{
    constexpr double flySeconds = 0.2;
    PlacedCard& place = placedCards_[at];
    const auto done = [this, at] {
        // The index is reset before revealNext runs. If the queue is empty it stays at -1, and the
        // next call of queueReveal starts its effect at once.
        placedCards_[at].frame->setZ(0);
        revealIndex_ = -1;
        handleCardDone(at);
        revealNext();
    };
    if (!opensTenPacks())
        return done();
    Node& node = place.card->card().node();
    // The target is the card's place in its cell, converted to the coordinates of the screen. Once
    // the card is back in the cell, its position has to be set again in the cell's own
    // coordinates.
    node.run(sequence({delay(pauseSeconds),
        together({moveTo(flySeconds, place.node->toNode(*this, place.middle)).ease(sineIn),
            scaleTo(flySeconds, place.scale)}),
        [&node, &place, done] {
            node.moveInto(*place.node);
            node.setPosition(place.middle);
            done();
        }}));
}

void openCallBookUI::turnIntoItem(std::size_t at, const Value& row)
{
    getChildByName("Image_tipsbg").setVisible(true);
    Value item = cfg("propsSet", row["fenjieid"])["props"][0];
    if (item.missing()) // if the table has no other item for it, the card is replaced with dust
        item = Value::list({ItemId::Dust, row["quantity"]});
    // The card is done when the change into the item has ended, so the close button cannot appear
    // before that.
    placedCards_[at].card->fenjie(item, [this, at, row] {
        addDust(row["quantity"].number());
        handleCardDone(at);
    });
}

void openCallBookUI::addDust(double count)
{
    constexpr double countSeconds = 0.5;
    const Node& pill = getChildByName("fenchen");
    Label& label = child<Label>(pill, "fenchen_txt");
    const auto showAmount = [&label](double now) { label.setText(Value(std::round(now)).toText()); };
    // dust_ takes the new total at once, while the label counts up to it. With 120 shown and 30
    // added, the label runs from 120 to 150, and a call in the meantime already starts from 150.
    const double previousDust = std::exchange(dust_, dust_ + count);
    if (count <= 0)
        return showAmount(dust_);
    SP::playOnce(child(pill, "node"), "ui_0260", "1_6");
    label.run(animateValue(countSeconds, previousDust, dust_, showAmount));
}

void openCallBookUI::handleCardDone(std::size_t at)
{
    placedCards_[at].done = true;
    // Thirty cards come in groups, so being done may mean that the next group is due rather than
    // that the screen is finished.
    if (opensTenPacks())
        return scrollToNextRows();
    if (std::ranges::all_of(placedCards_, &PlacedCard::done))
        showCloseButton();
}

// --- thirty cards ---

void openCallBookUI::deal()
{
    constexpr double secondsBetween = 0.05, narrowSeconds = 0.2;
    if (placedCards_.empty())
        return showCloseButton();
    // Each call turns one card and schedules the next, but stops after every tenth;
    // scrollToNextRows then goes on. With 23 cards, it stops at 10, 20 and 23.
    const std::size_t at = dealtCount_++;
    PlacedCard& place = placedCards_[at];
    place.turned = true;
    // The back narrows to nothing before the card widens in its place. Once effects are skipped,
    // the narrowing takes no time.
    place.back->run(sequence({scaleTo(effectsSkipped_ ? 0 : narrowSeconds, 0, 1), hide(), [this, at] { showCard(at); }}));
    if (dealtCount_ < placedCards_.size() && dealtCount_ % perPage != 0)
        after(effectsSkipped_ ? 0 : secondsBetween, [this] { deal(); });
}

// When all cards of the current two rows are done, scrolls to the next two rows and deals their cards.
void openCallBookUI::scrollToNextRows()
{
    constexpr double waitSeconds = 0.3, scrollSeconds = 0.25;
    // Cards finish in any order, since new heroes wait for their effects. The check therefore runs
    // after each card and covers the ones dealt so far.
    if (!std::all_of(placedCards_.begin(), placedCards_.begin() + static_cast<std::ptrdiff_t>(dealtCount_),
            [](const PlacedCard& place) { return place.done; }))
        return;
    if (dealtCount_ == placedCards_.size())
        return showCloseButton();
    // The cards dealt so far may all be done while their group is still being dealt; deal
    // continues by itself then.
    if (dealtCount_ % perPage != 0)
        return;
    after(waitSeconds, [this] {
        // Thirty cards make three pages and so two steps: after 10 cards the list scrolls to 50
        // percent, after 20 to 100.
        const double pages = static_cast<double>(maxCards / perPage - 1);
        child<ListView>(getChildByName("listbg"), "listview")
            .scrollTo(0, 100 * static_cast<double>(dealtCount_ / perPage) / pages, scrollSeconds);
        after(scrollSeconds, [this] { deal(); });
    });
}

// --- the end ---

void openCallBookUI::skipEffects()
{
    if (stage_ == Arriving || stage_ == Opening) {
        // A book that is still arriving cannot be skipped, because its cards have not been
        // requested yet.
        if (!isBook_ || stage_ == Opening)
            showCardBacks();
        return;
    }
    if (stage_ != Turning)
        return;
    // While a new hero or creature is being revealed, a tap ends just that effect. Another tap is
    // needed to skip the rest.
    if (revealIndex_ >= 0)
        return void(placedCards_[static_cast<std::size_t>(revealIndex_)].card->finishEffect());
    // Cards still to come then appear without the turning animation. deal reads this flag by
    // itself, but three cards have to be turned here.
    effectsSkipped_ = true;
    if (!opensTenPacks())
        for (std::size_t at = 0; at < placedCards_.size(); ++at)
            turnCard(at);
}

void openCallBookUI::showCloseButton()
{
    // Setting the stage first makes a second call return without adding another button effect.
    if (std::exchange(stage_, Shown) == Shown)
        return;
    if (opensTenPacks())
        child<ListView>(getChildByName("listbg"), "listview").setEnabled(true);
    Widget& button = finishButton();
    button.setOpacity(0);
    button.setVisible(true);
    button.run(fadeIn(0.3));
    button.onTap([this] {
        BUTTON_SOUND();
        closeWithEffect();
    });
    // Players skip effects with quick taps. The button ignores taps while it appears, because such a tap would otherwise
    // close the screen before the player has seen the last card.
    button.setTouchable(false);
    SP::playOnce(*button.parent(), "ui_0258", "ui_0258_1", button.position(), button.z()).onComplete([this] {
        finishButton().setTouchable(true);
        gFun.plotEvent->runUICallbackFun();
    });
    if (!opensTenPacks())
        for (const PlacedCard& place : placedCards_) {
            // Each card sways along a diagonal, starting at random in one of two directions. The
            // four moves add up to zero, so the card does not drift.
            const Vec2 offset = base::gameRandom().integer(0, 1) ? Vec2{2, 2} : Vec2{-2, -2};
            place.frame->setMotion(forever(sequence({moveBy(0.7, offset), moveBy(0.7, offset * -1),
                moveBy(0.7, offset * -1), moveBy(0.7, offset)})));
        }
}

void openCallBookUI::closeWithEffect()
{
    // A second tap during the closing effect is ignored, and canBeClosed returns false from here
    // on.
    if (std::exchange(stage_, Leaving) == Leaving)
        return;
    if (opensTenPacks())
        return close();
    Widget& button = finishButton();
    button.setVisible(false);
    // The screen closes when the button's effect has ended, while the cards fade out beside it.
    SP::playOnce(*button.parent(), "ui_0258", "ui_0258_2", button.position(), button.z()).onComplete([this] {
        close();
    });
    getChildByName("Image_tipsbg").setVisible(false);
    for (const PlacedCard& place : placedCards_) {
        SP::playOnce(*place.frame, "ui_0249", "1_1", place.middle, -1);
        place.frame->run(sequence({delay(0.13), fadeOut(0.5)}));
    }
}

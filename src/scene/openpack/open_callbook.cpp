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

const screens::Registered<openCallBookUI> known("open_callbook");

namespace {

constexpr double large = 1.3, grows = 0.37, holds = 0.3;
constexpr std::size_t perRow = 5, perPage = 10, mostCards = 30;
constexpr int cards = 16, hero = 1; // values of `type` and `call_type` in the table `object`

// The animations with which a card is turned over, by the card's quality. The better the card, the longer it trembles.
struct Turn {
    const char *skeleton, *ofBook, *colour;
};
constexpr Turn turns[] = {{"ui_0229", "tujian_zhaohuanshu07", "baise"}, {"ui_0233", "tujian_zhaohuanshu08", "lvse"}, {"ui_0237", "tujian_zhaohuanshu09", "lanse"},
    {"ui_0241", "tujian_zhaohuanshu10", "zise"}, {"ui_0245", "tujian_zhaohuanshu11", "huangse"}};

// Returns the first `most` items from the opened packs. Items that are missing in the tables are left out.
Value shownOf(const Value& drawn, std::size_t most)
{
    const Value shown = Value::list();
    for (const Value& thing : drawn.items())
        if (itemlook::rowOf(thing["id"]).isRecord() && shown.size() < most)
            shown.push(thing);
    return shown;
}

Vec2 middleOf(const Node& node) { return {node.width() / 2, node.height() / 2}; }

} // namespace

openCallBookUI::openCallBookUI(Node* scene, const Value& with)
    : baseUI("ui_tujian/U_TujianCardSpineUI", scene), look_(static_cast<packs::Kind>(with["look"].integer(packs::Green))), drawn_(with["list"]), book_(!with["list"].isList()), dust_(dustBeforeDraw)
{
    getChildByName<Widget>("bg").onTap([this] { ahead(); });
    many() ? closedBy(*rootLayout(), {"ok"}) : closedBy(getChildByName("spine_node"), {"finish_btn"});
    const Ref<richText> tip = richText::create(26, {}, {750, 34}, 7);
    tip->setStringWithKeyword("重复获得的英雄将被转化为召唤粉尘", {{"英雄", {255, 200, 0}}, {"召唤粉尘", {50, 255, 250}}});
    tip->adaptWidth();
    tip->setAnchor(0.5, 0.5);
    Node& ground = getChildByName("Image_tipsbg");
    tip->setPosition(middleOf(ground));
    ground.add(tip);
    addDust(0);
}

void openCallBookUI::onEnter()
{
    if (std::exchange(entered_, true))
        return;
    if (baseScene* scene = sceneFun.current())
        scene->keepClear(*this);
    setVisible(true);
    arrive();
}

// --- the pack ---

SP& openCallBookUI::play(std::string_view skeleton, std::string_view animation, std::function<void()> done)
{
    if (spine_)
        spine_->remove();
    SP& shown = getChildByName("spine_node").add(SP::create(skeleton), -1);
    shown.setFadeInTime(0);
    shown.setAnimation(0, animation);
    shown.onComplete([done = std::move(done)] { done(); });
    spine_ = Weak<SP>(&shown);
    return shown;
}

void openCallBookUI::arrive()
{
    if (book_)
        play("tujian_zhaohuanshu01", format("kabao_chuxian%d", look_), [this] { offerToOpen(); });
    else if (many())
        play("ui_0475", look_ == packs::TenViolet ? "ui_0475" : "ui_0475_2", [this] { open(); });
    else {
        const std::string pack = format("ui_022%d", look_);
        play(pack, pack, [this] { open(); });
    }
}

void openCallBookUI::offerToOpen()
{
    constexpr const char* books[] = {"lv", "lan", "zi", "cheng"};
    stage_ = Shut;
    Sprite& shut = getChildByName("spine_node").add(make<Sprite>(format("images/ui/common/kb_%s.png", books[std::clamp<int>(look_, 1, 4) - 1])), -1);
    shut.setName("shut");
    shut.setScale(1.2);
    shut.setMotion(forever(sequence({rotateTo(0.1, 3), rotateTo(0.2, -3), rotateTo(0.1, 0), delay(0.6)})));
    Widget& around = getChildByName<Widget>("touch_bg");
    around.setVisible(true);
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
    dust_ = dustBeforeDraw;
    addDust(0);
    gNet.ask(*this, Value::record({{"cmd", CLI_ZHAOHUANSHU_CHOUQU}, {"id", look_}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("打开失败，请再试一次");
        getChildByName("touch_bg").setVisible(false);
        getChildByName("spine_node").find("shut")->remove();
        drawn_ = reply["props"];
        open();
    });
}

void openCallBookUI::open()
{
    stage_ = Opening;
    if (book_) {
        const std::string opens = format("tujian_zhaohuanshu0%d", look_ + 1);
        play(opens, opens, [this] { play("tujian_zhaohuanshu06", format("kabao_baokai%d", look_), [this] { layCards(); }); });
    } else if (many()) {
        SP::playOnce(getChildByName("spine_node"), "ui_0476", "ui_0476");
        play("ui_0477", "ui_0477", [this] { layCards(); });
    } else
        play("ui_0225", format("ui_0225_%d", look_), [this] { layCards(); });
}

// --- the cards ---

void openCallBookUI::layCards()
{
    constexpr double apart = 0.2;
    if (spine_)
        spine_->remove();
    stage_ = Turning;
    getChildByName("fenchen").setVisible(true);
    const Value shown = shownOf(drawn_, many() ? mostCards : 3);
    if (many()) {
        getChildByName("listbg").setVisible(true);
        ListView& list = child<ListView>(getChildByName("listbg"), "listview");
        list.setEnabled(false);   // no scrolling until all cards are turned over
        list.setTouchable(false); // taps go through to the background, which skips the effects
        for (std::size_t at = 0; at < shown.size(); ++at) {
            Node& cell = child(*list.item(at / perRow), std::to_string(at % perRow + 1));
            Sprite& back = child<Sprite>(cell, "1");
            back.setPicture(format("images/ui/tujian/kapai_%d.png", packs::singleKindOf(look_)));
            places_.push_back({&child(cell, "node"), &cell, &back, {}, back.scale(), shown[at]});
        }
        return deal();
    }
    constexpr const char* order[] = {"item_2", "item_1", "item_3"}; // from left to right
    slots().setVisible(true);
    for (std::size_t at = 0; at < std::size(order); ++at) {
        Widget& slot = child<Widget>(slots(), order[at]);
        slot.setVisible(at < shown.size());
        if (at >= shown.size())
            continue;
        child<Sprite>(slot, "Image_").setPicture(format("images/ui/tujian/kapai_%d.png", look_));
        places_.push_back({&slot, &slot, &child(slot, "Image_"), middleOf(slot), large, shown[at]});
        slot.onTap([this, at] { places_[at].turned ? ahead() : turn(at); });
        if (!book_) // the cards of a book are turned over by the player
            after(apart * static_cast<double>(at), [this, at] { turn(at); });
    }
}

void openCallBookUI::turn(std::size_t at)
{
    Place& place = places_[at];
    if (std::exchange(place.turned, true))
        return;
    place.back->setVisible(false);
    if (hurried_)
        return show(at);
    const Turn& turn = turns[itemlook::quality(itemlook::rowOf(place.drawn["id"])) - 1];
    SP& turning = place.frame->add(SP::create(book_ ? turn.ofBook : turn.skeleton), 1);
    turning.setPosition(place.middle);
    turning.setFadeInTime(0);
    turning.setAnimation(0, book_ ? format("kaipai_%s%d", turn.colour, look_) : format("%s_%d", turn.skeleton, look_));
    turning.registerSpineEventHandler([this, at](const Skeleton::EventInfo& event) {
        if (event.name == "huankapai")
            show(at);
    }, SP::Event::Custom);
    turning.onComplete([&turning] { turning.remove(); });
}

void openCallBookUI::show(std::size_t at)
{
    const Value row = itemlook::rowOf(places_[at].drawn["id"]);
    if (row["type"].integer() == cards)
        return showSomebody(at, row);
    showThing(places_[at]);
    after(grows, [this, at] { finished(at); });
}

void openCallBookUI::showThing(Place& place)
{
    propCard& thing = createWidget<propCard>(*place.node);
    thing.setInfo(place.drawn["id"], place.drawn["count"]);
    thing.node().setPosition(place.middle);
    thing.node().setScale(0, place.scale);
    thing.node().run(scaleTo(grows, place.scale).ease(backOut));
    if (place.drawn["id"].id() == ItemId::Dust)
        addDust(place.drawn["count"].number());
}

bool openCallBookUI::isKnown(const Value& row)
{
    const ServerList& before = row["call_type"].integer() == hero ? roletemptab : lifetemptab;
    return !seen_.insert(row["id"].id()).second || before.getItemByMember("id", row["role_id"].id()).isRecord();
}

void openCallBookUI::showSomebody(std::size_t at, const Value& row)
{
    Place& place = places_[at];
    const bool met = isKnown(row);
    Node* node = nullptr;
    if (row["call_type"].integer() == hero) {
        Tujian_role_card& card = createWidget<Tujian_role_card>(*place.node);
        card.initRoleItemUI(GET_CALL_ROLE_DATA(row["role_id"]));
        place.card = &card;
        node = &card.node();
    } else {
        Tujian_life_card& card = createWidget<Tujian_life_card>(*place.node);
        card.initLifeItemUI(Value::record({{"jsonData", cfg("hLife", row["role_id"])}}));
        place.card = &card;
        node = &card.node();
    }
    if (met)
        GRAY_CANCEL_All(place.card->card().item());
    node->setPosition(place.middle);
    node->setScale(0, place.scale);
    node->run(sequence({scaleTo(grows, place.scale), delay(holds), [this, at, row, met] { met ? crumble(at, row) : wake(at); }}));
}

// --- new heroes and creatures ---

void openCallBookUI::wake(std::size_t at)
{
    waiting_.push_back(at);
    if (waking_ < 0)
        wakeNext();
}

// Plays the effect of the next new hero or creature. One of three cards stays in its place, in front of its neighbours,
// so that the effect darkens them. One of thirty cards flies to the middle of the screen first.
void openCallBookUI::wakeNext()
{
    constexpr double flies = 0.25, forward = 5;
    if (waiting_.empty())
        return;
    const std::size_t at = waiting_.front();
    waiting_.pop_front();
    waking_ = static_cast<int>(at);
    Place& place = places_[at];
    Node& node = place.card->card().node();
    const auto begin = [this, at] { places_[at].card->zhaohuanEffect([this, at] { awake(at); }); };
    place.frame->setZ(forward);
    if (!many())
        return begin();
    place.card->setCallType(0); // no title, because it would cover the row below
    node.moveInto(*this, true);
    node.setZ(forward);
    node.run(sequence({together({moveTo(flies, fromScreen(getChildByName("bg").centreInScreenSpace())).ease(sineOut), scaleTo(flies, large * 1.1).ease(sineOut)}), begin}));
}

void openCallBookUI::awake(std::size_t at)
{
    constexpr double flies = 0.2;
    Place& place = places_[at];
    const auto done = [this, at] {
        places_[at].frame->setZ(0);
        waking_ = -1;
        finished(at);
        wakeNext();
    };
    if (!many())
        return done();
    Node& node = place.card->card().node();
    node.run(sequence({delay(holds), together({moveTo(flies, place.node->toNode(*this, place.middle)).ease(sineIn), scaleTo(flies, place.scale)}), [&node, &place, done] {
                           node.moveInto(*place.node);
                           node.setPosition(place.middle);
                           done();
                       }}));
}

void openCallBookUI::crumble(std::size_t at, const Value& row)
{
    getChildByName("Image_tipsbg").setVisible(true);
    Value left = cfg("propsSet", row["fenjieid"])["props"][0];
    if (left.missing()) // the card gives only dust
        left = Value::list({ItemId::Dust, row["quantity"]});
    places_[at].card->fenjie(left, [this, at, row] {
        addDust(row["quantity"].number());
        finished(at);
    });
}

void openCallBookUI::addDust(double count)
{
    constexpr double counts = 0.5;
    const Node& pill = getChildByName("fenchen");
    Label& label = child<Label>(pill, "fenchen_txt");
    const auto tell = [&label](double now) { label.setText(Value(std::round(now)).toText()); };
    const double before = std::exchange(dust_, dust_ + count);
    if (count <= 0)
        return tell(dust_);
    SP::playOnce(child(pill, "node"), "ui_0260", "1_6");
    label.run(animateValue(counts, before, dust_, tell));
}

void openCallBookUI::finished(std::size_t at)
{
    places_[at].done = true;
    if (many())
        return scrollOn();
    if (std::ranges::all_of(places_, &Place::done))
        offerToLeave();
}

// --- thirty cards ---

void openCallBookUI::deal()
{
    constexpr double apart = 0.05, narrows = 0.2;
    if (places_.empty())
        return offerToLeave();
    const std::size_t at = dealt_++;
    Place& place = places_[at];
    place.turned = true;
    place.back->run(sequence({scaleTo(hurried_ ? 0 : narrows, 0, 1), hide(), [this, at] { show(at); }}));
    if (dealt_ < places_.size() && dealt_ % perPage != 0)
        after(hurried_ ? 0 : apart, [this] { deal(); });
}

// Scrolls to the next two rows and deals them when all cards of the current two rows are done.
void openCallBookUI::scrollOn()
{
    constexpr double waits = 0.3, moves = 0.25;
    if (!std::all_of(places_.begin(), places_.begin() + static_cast<std::ptrdiff_t>(dealt_), [](const Place& place) { return place.done; }))
        return;
    if (dealt_ == places_.size())
        return offerToLeave();
    if (dealt_ % perPage != 0)
        return;
    after(waits, [this] {
        const double pages = static_cast<double>(mostCards / perPage - 1);
        child<ListView>(getChildByName("listbg"), "listview").scrollTo(0, 100 * static_cast<double>(dealt_ / perPage) / pages, moves);
        after(moves, [this] { deal(); });
    });
}

// --- the end ---

void openCallBookUI::ahead()
{
    if (stage_ == Arriving || stage_ == Opening) {
        if (!book_ || stage_ == Opening)
            layCards();
        return;
    }
    if (stage_ != Turning)
        return;
    if (waking_ >= 0)
        return void(places_[static_cast<std::size_t>(waking_)].card->finishEffect());
    hurried_ = true;
    if (!many())
        for (std::size_t at = 0; at < places_.size(); ++at)
            turn(at);
}

void openCallBookUI::offerToLeave()
{
    if (std::exchange(stage_, Shown) == Shown)
        return;
    if (many())
        child<ListView>(getChildByName("listbg"), "listview").setEnabled(true);
    Widget& button = finish();
    SP::playOnce(*button.parent(), "ui_0258", "ui_0258_1", button.position(), button.z());
    button.setOpacity(0);
    button.setVisible(true);
    button.run(fadeIn(0.3));
    button.onTap([this] {
        BUTTON_SOUND();
        leave();
    });
    if (!many())
        for (const Place& place : places_) {
            const Vec2 way = base::gameRandom().integer(0, 1) ? Vec2{2, 2} : Vec2{-2, -2};
            place.frame->setMotion(forever(sequence({moveBy(0.7, way), moveBy(0.7, way * -1), moveBy(0.7, way * -1), moveBy(0.7, way)})));
        }
    gFun.plotEvent->runUICallbackFun();
}

void openCallBookUI::leave()
{
    if (std::exchange(stage_, Leaving) == Leaving)
        return;
    if (many())
        return close();
    finish().setVisible(false);
    getChildByName("Image_tipsbg").setVisible(false);
    for (const Place& place : places_) {
        SP::playOnce(*place.frame, "ui_0249", "1_1", place.middle, -1);
        place.frame->run(sequence({delay(0.13), fadeOut(0.5)}));
    }
    after(0.7, [this] { close(); });
}

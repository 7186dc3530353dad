// The screen on which a card pack is opened and its cards are turned over: three cards, or thirty if ten packs are
// opened at once. New heroes and creatures appear with an effect, one after the other. Heroes and creatures that the
// player already has are turned into an item. A tap skips the effects.
//
//   screens::show("open_callbook", Value::record({{"look", packs::Violet}, {"list", reply["props"]}}));
//
// Before the request that draws the cards, call storeOwnedCards() (common/drawncards.h). Without "list", the screen shows a
// closed summoning book, and draws the cards itself when the player opens it.
#pragma once

#include "scene/base/baseui.h"

#include "rules/packs.h"

#include <deque>
#include <set>

class SP;
class comingCard;

class openCallBookUI : public baseUI {
public:
    openCallBookUI(Node* scene, const Value& with);
    void onEnter() override;

    bool offered() const { return stage_ == Shown; } // all cards are turned over, and the player can close the screen
    void ahead();

private:
    enum Stage { Arriving, Shut, Opening, Turning, Shown, Leaving };
    // A card with its place on the screen.
    struct Place {
        Node* node;  // the card is added to this node
        Node* frame; // the node that sways at the end, and that comes to the front while the card's effect plays
        Node* back;
        Vec2 middle;
        double scale;
        Value drawn;
        comingCard* card = nullptr;
        bool turned = false, done = false;
    };
    bool many() const { return look_ == packs::TenViolet || look_ == packs::TenGreen; }
    SP& play(std::string_view skeleton, std::string_view animation, std::function<void()> done);

    void arrive();
    void offerToOpen();
    void drawFromBook();
    void open();
    void layCards();
    void turn(std::size_t at);
    void show(std::size_t at);
    void showThing(Place& place);
    void showSomebody(std::size_t at, const Value& row);
    bool isKnown(const Value& row);
    void wake(std::size_t at);
    void wakeNext();
    void awake(std::size_t at);
    void crumble(std::size_t at, const Value& row);
    void finished(std::size_t at);
    void addDust(double count);

    void deal();
    void scrollOn();

    void offerToLeave();
    void leave();
    Node& slots() const { return getChildByName("open_panel"); }
    Widget& finish() const { return getChildByName<Widget>(many() ? "ok" : "finish_btn", many() ? nullptr : &getChildByName("spine_node")); }

    packs::Kind look_;
    Value drawn_;
    bool book_;
    Stage stage_ = Arriving;
    Weak<SP> spine_; // the current animation of the pack
    std::vector<Place> places_;
    std::deque<std::size_t> waiting_; // indexes of the cards whose effect has to wait
    std::set<std::int64_t> seen_;     // ids of the cards that this pack has already shown
    std::size_t dealt_ = 0;
    int waking_ = -1;
    double dust_;
    bool entered_ = false, hurried_ = false;
};

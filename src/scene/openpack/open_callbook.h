// A card pack is opened, and what was in it is turned over: three cards, or thirty of ten packs in two rows at a time.
// Heroes and creatures who are new wake, one after the other; who is there already crumbles into something. Whoever
// taps ahead gets there at once.
//
//   screens::show("open_callbook", Value::record({{"look", packs::Violet}, {"list", reply["props"]}}));
//
// What is needed before the draw stands in common/drawncards.h. Without a list it is a call book that the player opens
// himself: the cards are drawn then.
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

    bool offered() const { return stage_ == Shown; } // all is turned over, and the player may go
    void ahead();

private:
    enum Stage { Arriving, Shut, Opening, Turning, Shown, Leaving };
    // Where one card lies.
    struct Place {
        Node* node;  // it is added here
        Node* frame; // what wobbles, and comes forward while somebody wakes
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

    packs::Look look_;
    Value drawn_;
    bool book_;
    Stage stage_ = Arriving;
    Weak<SP> spine_; // the pack, while it moves
    std::vector<Place> places_;
    std::deque<std::size_t> waiting_; // who wakes next
    std::set<std::int64_t> seen_;     // cards of this pack
    std::size_t dealt_ = 0;
    int waking_ = -1;
    double dust_;
    bool entered_ = false, hurried_ = false;
};

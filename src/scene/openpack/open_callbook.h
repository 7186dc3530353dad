// The screen on which a card pack is opened and its cards are turned over: three cards, or thirty if ten packs are
// opened at once. New heroes and creatures appear with an effect, one after the other. Heroes and creatures that the
// player already has are turned into an item. A tap skips the effects.
//
//   screens::show("open_callbook", Value::record({{"look", packs::Violet}, {"list", reply["props"]}}));
//
// Before the request that opens a pack, call storeOwnedCards() (common/drawncards.h), so that new cards can be
// recognised. Without "list", the screen shows a closed summoning book, and requests its cards when the player opens
// it.
#pragma once

#include "scene/base/baseui.h"

#include "rules/packs.h"

#include <deque>
#include <set>

class SP;
class RevealedCard;

class openCallBookUI : public baseUI {
public:
    openCallBookUI(Node* scene, const Value& argument);
    void onEnter() override;

    // Returns whether all cards are turned over and the player can close the screen.
    bool canBeClosed() const { return stage_ == Shown && finishButton().touchable(); }
    void skipEffects();

private:
    enum Stage { Arriving, Shut, Opening, Turning, Shown, Leaving };
    // A card with its place on the screen.
    struct PlacedCard {
        Node* node;  // the card is added to this node
        // The node that sways when all cards are shown, and that comes to the front while the card's effect plays.
        Node* frame;
        Node* back; // the picture of the card's back
        Vec2 middle;
        double scale;
        Value drawnItem;
        RevealedCard* card = nullptr;
        bool turned = false, done = false;
    };
    bool opensTenPacks() const { return packs::singleKindOf(kind_) != kind_; }
    SP& play(std::string_view skeleton, std::string_view animation, std::function<void()> done);

    void showPack();
    void showClosedBook();
    void drawFromBook();
    void open();
    void showCardBacks();
    void turnCard(std::size_t at);
    void showCard(std::size_t at);
    void showItem(PlacedCard& place);
    void showHeroOrCreature(std::size_t at, const Value& row);
    bool isOwnedOrShown(const Value& row);
    void queueReveal(std::size_t at);
    void revealNext();
    void endReveal(std::size_t at);
    void turnIntoItem(std::size_t at, const Value& row);
    void handleCardDone(std::size_t at);
    void addDust(double count);

    void deal();
    void scrollToNextRows();

    void showCloseButton();
    void closeWithEffect();
    Node& slots() const { return getChildByName("open_panel"); }
    Widget& finishButton() const
    {
        return getChildByName<Widget>(opensTenPacks() ? "ok" : "finish_btn",
            opensTenPacks() ? nullptr : &getChildByName("spine_node"));
    }

    packs::Kind kind_;
    Value drawnItems_;
    bool isBook_;
    Stage stage_ = Arriving;
    Weak<SP> spine_; // the current animation of the pack
    std::vector<PlacedCard> placedCards_;
    std::deque<std::size_t> pendingReveals_; // indexes of the cards whose effect has to wait
    std::set<std::int64_t> shownIds_;        // ids of the cards that this pack has already shown
    std::size_t dealtCount_ = 0;             // how many of up to thirty cards have been turned over
    int revealIndex_ = -1;                   // index of the card whose effect is playing, or -1
    double dust_;                            // the amount of summoning dust that is shown
    bool hasEntered_ = false, effectsSkipped_ = false;
};

// The base of popups about a hero or a creature. The card flies in from the icon that was tapped, and flies back when
// the popup closes. Texts appear beside the card, and below them an action, for example a button.
#pragma once

#include "scene/base/baseui.h"

class RevealedCard;

// Returns the centre of `node` on the screen as [x, y], to be passed to a popup as "from" or "to".
Value screenCentreOf(const Node& node);

class cardPopup : public baseUI {
public:
    void onEnter() override;
    void close() override; // does nothing while the popup is still opening
    bool isOpen() const { return isOpen_; }

protected:
    // `argument` can have "from" and "to": the points on the screen where the card's flight starts and ends.
    cardPopup(std::string_view layout, Node* scene, const Value& argument);
    struct Parts {
        std::vector<const char*> firstParts; // nodes around the card, which fade in first
        const char* lastPart;                // the node that appears last
        Node* action;
        RevealedCard* card;
        // Scale of the card at both ends of its flight. 0: the card grows from a point, and fades out at the end.
        double flightScale;
    };
    virtual Parts parts() = 0;
    virtual void handleFlightStart() {} // called when the card starts to fly
    virtual void handleClosed() {}
    void handleTap(); // a tap on the background: ends the card's effect, or closes the popup if none plays

    Node& panel() const { return getChildByName("panel"); }
    Node& part(std::string_view name) const { return child(panel(), name); }
    const Value& options() const { return options_; }

private:
    void open();
    Vec2 flightPoint(std::string_view which) const;

    Value options_;
    Parts parts_;
    Vec2 cardPosition_;
    bool hasEntered_ = false, isOpen_ = false;
};

// A popup about somebody: his card flies here out of what was tapped, and back into it. Beside it words come in, below
// them the one thing to do.
#pragma once

#include "scene/base/baseui.h"

class comingCard;

Value placeOf(const Node& node); // on the screen, for "from" and "to"

class cardPopup : public baseUI {
public:
    void onEnter() override;
    void close() override; // once it is open
    bool opened() const { return accepts_; }

protected:
    // `with` may hold "from" and "to": places on the screen where the card comes from and goes in the end.
    cardPopup(std::string_view layout, Node* scene, const Value& with);
    struct Parts {
        std::vector<const char*> behind; // what stands around the card
        const char* late;                // comes last
        Node* action;
        comingCard* card;
        double small; // the card, where it comes from; 0: it grows out of nothing
    };
    virtual Parts parts() = 0;
    virtual void begun() {} // the card is on its way
    virtual void gone() {}
    void tapped(); // beside everything: on to the end of what happens, then away

    Node& panel() const { return getChildByName("panel"); }
    Node& part(std::string_view name) const { return child(panel(), name); }
    const Value& with() const { return with_; }

private:
    void open();
    Vec2 place(std::string_view which) const;

    Value with_;
    Parts parts_;
    Vec2 home_;
    bool entered_ = false, accepts_ = false;
};

// The page with the enchanted gear of the selected role: eight slots, a button that puts on the best pieces of the bag,
// and a button for the list of suits (sets of matching gear).
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

class enchant;
class enchantDo;
class enchantEquip;

// A slot for enchanted gear. A picture of two doors covers the slot until the main role's level is high enough.
class enchantItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "enchantItem", *_bindRes = "ui_rolegrow/n_enchantItem";
    void onAttach() override;

    void showMask(bool closed);
    bool isMaskShow() const { return closed_; }
    void open(); // opens the doors with an animation
    void showAdd(bool shown) { getChildByName("add").setVisible(shown); }
    void showRed(bool shown) { getChildByName("red").setVisible(shown); }
    void setName(std::string_view name);
    void setLevelLimit(int level);
    void setPlace(int place);
    // `item`: id of the gear in the slot, or 0 if the slot is empty. `changed`: shows with an effect that the gear is
    // new. `inSuit`: lets the gear glow, because it belongs to a complete suit.
    void setInfo(const Value& item, bool changed, bool inSuit);
    void onTap(std::function<void()> tapped);

private:
    Value item_ = 0;
    bool closed_ = false;
    Weak<Node> glow_;
};

class enchant : public GrowPage {
public:
    explicit enchant(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;

    const GrowRole& owner() const { return role(); }
    void choosePiece(int slot);
    void install(const Value& pieces) const; // `pieces`: item ids for all eight slots; 0: empty
    void upgrade(int slot) const;
    void dismantle(const Value& item) const;

private:
    void drawSlot(int slot, bool inSuit);
    void handleTap(int slot);
    void equipBest();
    bool wasOpenedBefore(int slot);
    enchantItem& slotItem(int slot) const { return *part(std::to_string(slot)).findAttachment<enchantItem>(); }

    Value shownGear_; // the gear that the role wore when the page was last updated
    std::string shownRole_;
    Weak<enchantEquip> picker_;
    Weak<enchantDo> popup_;
};

struct enchantRule : baseUI {
    explicit enchantRule(Node* scene);
};

// What the chosen role wears of enchanted gear: eight places, the best of the bag by one touch, and the suits.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

class enchant;
class enchantDo;
class enchantEquip;

// One place, closed by doors until the main role's level opens it.
class enchantItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "enchantItem", *_bindRes = "ui_rolegrow/n_enchantItem";
    void onAttach() override;

    void showMask(bool closed);
    bool isMaskShow() const { return closed_; }
    void open(); // the doors part, once
    void showAdd(bool shown) { getChildByName("add").setVisible(shown); }
    void showRed(bool shown) { getChildByName("red").setVisible(shown); }
    void setName(std::string_view name);
    void setLevelLimit(int level);
    void setPlace(int place);
    void setInfo(const Value& item, bool changed, bool inSuit); // 0: nothing is worn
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
    void install(const Value& pieces) const; // all eight
    void raise(int slot) const;
    void takeApart(const Value& item) const;

private:
    void drawSlot(int slot, bool inSuit);
    void tap(int slot);
    void equipBest();
    bool openedBefore(int slot);
    enchantItem& place(int slot) const { return *part(std::to_string(slot)).attached<enchantItem>(); }

    Value drawn_; // what was worn when it was last drawn
    std::string whose_;
    Weak<enchantEquip> picker_;
    Weak<enchantDo> popup_;
};

struct enchantRule : baseUI {
    explicit enchantRule(Node* scene);
};

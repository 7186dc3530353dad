// The cards on which new heroes, creatures and items are shown. Heroes and creatures are grey until the player has
// them.
//
//   auto& card = binding<Tujian_role_card>(node);         // `node` includes ui_tujian/n_role_card
//   card.initRoleItemUI(GET_CALL_ROLE_DATA(31021));
//   card.zhaohuanEffect([this] { close(); });             // the card gets its colours
//
//   createWidget<propCard>(place).setInfo(1210401, 10);
#pragma once

#include "scene/common/heroes/tujianrole.h"

class CardReveal;
class propIcon;

// The effects that a card of a hero or a creature can play.
class RevealedCard {
public:
    virtual ~RevealedCard() = default;
    virtual handbookCard& card() = 0;

    // `type` says for what the card is shown (tujian_role_showui.h lists the types). With type 1 (the player recruits
    // the hero), a title appears on the card at the end of its effect. The other types have no title.
    void setCallType(int type) { showsTitle_ = type == 1; }
    void zhaohuanEffect(std::function<void()> done = {});
    bool isEffectPlaying() const;
    bool finishEffect(); // ends the effect early; false if none plays
    // Called for a hero or creature that the player already has. The card crumbles to dust, and an item appears, which
    // the player gets instead. `replacement` is this item as [id, count], or missing if there is none.
    void fenjie(const Value& replacement, std::function<void()> done);

protected:
    struct RevealOptions {
        int rarity;
        std::string_view lowerLeftPart, upperLeftPart; // names of the nodes at the card's lower left and upper left
        Value hero;                                    // id of the hero whose voice is played; missing for creatures
        // The title's animations, for silver and golden cards: `appearAnimations` when it appears, `idleAnimations`
        // afterwards.
        const char *appearAnimations[2], *idleAnimations[2];
    };
    virtual RevealOptions revealOptions() = 0;

private:
    void showTitle(const RevealOptions& options);
    void showReplacement(const Value& pair);
    Weak<CardReveal> reveal_;
    bool showsTitle_ = true;
};

class Tujian_role_card : public tuJianRole, public RevealedCard {
public:
    static constexpr const char *_name = "Tujian_role_card", *_bindRes = "ui_tujian/n_role_card";
    Tujian_role_card() : tuJianRole("Panel_main") {}

    void initRoleItemUI(const Value& record); // grey if the player does not have the hero
    void setImageColor();                     // makes only the portrait grey
    void setNoContent(bool known);            // false: shows a question mark instead of the hero
    void setPanelTouchEnable(bool touchable) { item().setTouchable(touchable); }
    void setRedPoint(bool shown) { child(item(), "new_flag").setVisible(shown); }
    handbookCard& card() override { return *this; }

protected:
    RevealOptions revealOptions() override;
};

class Tujian_life_card : public tuJianLife, public RevealedCard {
public:
    static constexpr const char *_name = "Tujian_life_card", *_bindRes = "ui_tujian/n_life_card";
    Tujian_life_card() : tuJianLife("Panel_main") {}

    void initRoleData(const Value& record) override;
    // The card is grey if the player does not have the creature, and has a mark if the player can activate it.
    void initLifeItemUI(const Value& record);
    Node& activeMark() const { return child(item(), "active_flag"); }
    handbookCard& card() override { return *this; }

protected:
    RevealOptions revealOptions() override;
};

class propCard : public baseCustomWidget {
public:
    static constexpr const char *_name = "propCard", *_bindRes = "ui_tujian/n_prop_card";

    void onAttach() override;
    void setInfo(const Value& itemId, const Value& count);
    // True: shows a mark, because the player gets this item instead of a hero or creature that they already have.
    void setyifenjie(bool resolved);
    const Value& getId() const { return id_; }
    propIcon& prop() const { return *prop_; }

private:
    propIcon* prop_ = nullptr;
    Value id_;
};

// The cards on which somebody comes: heroes and creatures, grey until they are there, and things.
//
//   auto& card = binding<Tujian_role_card>(layoutNode);   a node that includes ui_tujian/n_role_card
//   card.initRoleItemUI(GET_CALL_ROLE_DATA(31021));
//   card.zhaohuanEffect([this] { close(); });             he wakes
//
//   createWidget<propCard>(place).setInfo(1210401, 10);
#pragma once

#include "scene/common/heroes/tujianrole.h"

class cardWaking;
class propIcon;

// What happens on a card.
class comingCard {
public:
    virtual ~comingCard() = default;
    virtual handbookCard& card() = 0;

    void setCallType(int type) { titled_ = type == 1; } // of the hero popup: only who is called gets a title
    void zhaohuanEffect(std::function<void()> done = {});
    bool finishEffect(); // for whoever taps ahead; false when it is awake
    // Somebody who is there already crumbles, and is what the card gives then: [id, count], or nothing.
    void fenjie(const Value& instead, std::function<void()> done);

protected:
    struct Waking {
        int rarity;
        std::string_view sign, badge;      // the parts that strike it first
        Value hero;                        // who is heard
        const char *comes[2], *stays[2];   // the titles of silver and gold
    };
    virtual Waking waking() = 0;

private:
    void showTitle(const Waking& how);
    void showInstead(const Value& pair);
    Weak<cardWaking> waking_;
    bool titled_ = true;
};

class Tujian_role_card : public tuJianRole, public comingCard {
public:
    static constexpr const char *_name = "Tujian_role_card", *_bindRes = "ui_tujian/n_role_card";
    Tujian_role_card() : tuJianRole("Panel_main") {}

    void initRoleItemUI(const Value& record); // grey while he has no level
    void setImageColor();                     // only his face is grey: he can be had
    void setNoContent(bool known);            // an unknown one has a question mark
    void setPanelTouchEnable(bool touchable) { item().setTouchable(touchable); }
    void setRedPoint(bool shown) { child(item(), "new_flag").setVisible(shown); }
    handbookCard& card() override { return *this; }

protected:
    Waking waking() override;
};

class Tujian_life_card : public tuJianLife, public comingCard {
public:
    static constexpr const char *_name = "Tujian_life_card", *_bindRes = "ui_tujian/n_life_card";
    Tujian_life_card() : tuJianLife("Panel_main") {}

    void initRoleData(const Value& record) override;
    void initLifeItemUI(const Value& record); // grey while it isn't owned; marks one that could be awake
    Node& active() const { return child(item(), "active_flag"); }
    handbookCard& card() override { return *this; }

protected:
    Waking waking() override;
};

class propCard : public baseCustomWidget {
public:
    static constexpr const char *_name = "propCard", *_bindRes = "ui_tujian/n_prop_card";

    void onAttach() override;
    void setInfo(const Value& itemId, const Value& count);
    void setyifenjie(bool resolved); // it was somebody who is known already
    const Value& getId() const { return id_; }
    propIcon& prop() const { return *prop_; }

private:
    propIcon* prop_ = nullptr;
    Value id_;
};

// The cards on which heroes come: a hero's, grey until he is there, and a thing's.
//
//   auto& card = binding<Tujian_role_card>(layoutNode);   a node that includes ui_tujian/n_role_card
//   card.initRoleItemUI(GET_CALL_ROLE_DATA(31021));
//   card.zhaohuanEffect([this] { close(); });             he wakes
//
//   createWidget<propCard>(place).setInfo(1210401, 10);
#pragma once

#include "scene/common/tujianrole.h"

class propIcon;
class cardWaking;

class Tujian_role_card : public tuJianRole {
public:
    static constexpr const char *_name = "Tujian_role_card", *_bindRes = "ui_tujian/n_role_card";
    Tujian_role_card() : tuJianRole("Panel_main") {}

    void initRoleItemUI(const Value& record); // grey while he has no level
    void setImageColor();                     // only his face is grey: he can be had
    void setNoContent(bool known);            // an unknown one has a question mark
    // Somebody who is there already crumbles, and is what his card gives then: [id, count], or nothing.
    void fenjie(const Value& instead, std::function<void()> done);
    void setPanelTouchEnable(bool touchable) { item().setTouchable(touchable); }
    void setNewFlag(bool shown) { child(item(), "new_frame_img").setVisible(shown); }
    void setRedPoint(bool shown) { child(item(), "new_flag").setVisible(shown); }
    void setCallType(int type) { titled_ = type == 1; } // of the hero popup: only a hero who is called gets his title

    void zhaohuanEffect(std::function<void()> done = {});
    bool finishEffect(); // for whoever taps ahead; false when he is awake

private:
    void showTitle();
    void showInstead(const Value& pair);
    Weak<cardWaking> waking_;
    bool titled_ = true;
};

class propCard : public baseCustomWidget {
public:
    static constexpr const char *_name = "propCard", *_bindRes = "ui_tujian/n_prop_card";

    void onAttach() override;
    void setInfo(const Value& itemId, const Value& count);
    void setyifenjie(bool resolved); // it was a hero who is known already
    const Value& getId() const { return id_; }
    propIcon& prop() const { return *prop_; }

private:
    propIcon* prop_ = nullptr;
    Value id_;
};

// The buttons at the left edge of the main city: gifts for the first payments, gifts for the first seven days,
// activities and the chat.
#pragma once

#include "scene/base/baseui.h"

class SP;

struct PaymentPanel { // a panel with the gifts for the first payments
    virtual ~PaymentPanel() = default;
    virtual void redraw() = 0; // called when the player's record of these gifts has changed
};

class mainLeftUI : public baseCustomWidget {
public:
    static constexpr const char* _name = "mainLeftUI";

    void onAttach() override;

    void onEnterCity();
    void upData() { updateBtnState(); }
    void updateBtnState();
    void isShowSevenDay(); // opens the panel of the seven-day gifts if a gift can be claimed
    bool isHaveSevenDayActivity() const { return sevenDayUI.get() != nullptr; }
    void updateFirstCharge();
    void messgaeFilter();

    Weak<Node> messageUI, charge, sevenDayUI; // the open panels; null while closed

private:
    Widget& entry(std::string_view name) const;
    void openSevenDay();
    void openMessages();
    void openFirstCharge();

    SP *activity_ = nullptr, *gifts_ = nullptr; // the animated icons of the activities and the seven-day gifts
};

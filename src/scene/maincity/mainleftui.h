// The entries at the city's left edge: gifts of the first days, activities, the chat.
#pragma once

#include "scene/base/baseui.h"

class SP;
class mainScene;

struct PaymentPanel { // the gifts for the first payments
    virtual ~PaymentPanel() = default;
    virtual void redraw() = 0; // the record has changed
};

class mainLeftUI : public baseCustomWidget {
public:
    static constexpr const char* _name = "mainLeftUI";

    explicit mainLeftUI(mainScene& scene) : scene_(scene) {}
    void onAttach() override;

    void onEnterCity();
    void upData() { updateBtnState(); }
    void updateBtnState();
    void isShowSevenDay(); // opens the gifts by themselves when one waits
    bool isHaveSevenDayActivity() const { return sevenDayUI.get() != nullptr; }
    void updateFirstCharge();
    void messgaeFilter();

    Weak<Node> messageUI, charge, sevenDayUI; // panels while they are there

private:
    Widget& entry(std::string_view name) const;
    void openSevenDay();
    void openMessages();
    void openFirstCharge();

    mainScene& scene_;
    SP *activity_ = nullptr, *gifts_ = nullptr; // their symbols
};

// A header for the player's own main role, with portrait, class, name, level and a bar:
//
//   rolehead& header = binding<rolehead>(layoutNode);       // in battles; the bar shows health
//   rolehead& header = binding<cityRolehead>(layoutNode);   // in the city; the bar shows stamina, which can be bought
//   header.setTouchFun([](TouchPhase phase) { ... });
#pragma once

#include "scene/base/baseui.h"

class rolehead : public baseCustomWidget {
public:
    static constexpr const char *_name = "rolehead", *_bindRes = "ui_common/n_roleHead";

    void onAttach() override;
    void setTouchFun(std::function<void(TouchPhase)> touched) { touched_ = std::move(touched); }
    void setHP(double percent);
    virtual void updateData(); // updates level and name; in the city, also stamina and portrait

protected:
    void showHead(); // shows the portrait in the current outfit
    virtual std::string headPicture(const Value& role, std::int64_t outfit) const;
    std::function<void(TouchPhase)> touched_;
};

class cityRolehead : public rolehead {
public:
    static constexpr const char* _bindRes = "ui_common/n_main_role_head";

    void onAttach() override;
    void updateData() override; // also called every second
    void addPowerSpine();       // plays an effect after stamina was bought
    std::string headPicture(const Value& role, std::int64_t outfit) const override; // a round portrait
    static double staminaPercent(double stamina, double maxStamina)
    {
        return stamina >= maxStamina ? 100 : std::floor(stamina / maxStamina * 100);
    }
};

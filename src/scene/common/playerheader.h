// The player's own main role as a header: head, class, name, level and a bar.
//
//   rolehead& header = binding<rolehead>(layoutNode);       in battles: the bar is his life
//   rolehead& header = binding<cityRolehead>(layoutNode);   in the city: the bar is stamina, and can be filled up
//   header.setTouchFun([](TouchPhase phase) { ... });
#pragma once

#include "scene/base/baseui.h"

class rolehead : public baseCustomWidget {
public:
    static constexpr const char *_name = "rolehead", *_bindRes = "ui_common/n_roleHead";

    void onAttach() override;
    void setTouchFun(std::function<void(TouchPhase)> touched) { touched_ = std::move(touched); }
    void setHP(double percent);
    virtual void updateData(); // level and name; the city's also stamina and head

protected:
    void showHead(); // in the outfit that is worn
    virtual std::string headPicture(const Value& role, std::int64_t outfit) const;
    std::function<void(TouchPhase)> touched_;
};

class cityRolehead : public rolehead {
public:
    static constexpr const char* _bindRes = "ui_common/n_main_role_head";

    void onAttach() override;
    void updateData() override; // also by itself, each second
    void addPowerSpine();       // stamina has been bought
    std::string headPicture(const Value& role, std::int64_t outfit) const override; // round
    static double staminaPercent(double stamina, double most) { return stamina >= most ? 100 : std::floor(stamina / most * 100); }
};

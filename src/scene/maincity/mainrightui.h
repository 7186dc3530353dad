// The entries at the city's right edge: the next goal, the shops, old gods, and what else there is.
#pragma once

#include "scene/base/baseui.h"

class SP;
class mainScene;

class mainRightUI : public baseCustomWidget {
public:
    static constexpr const char* _name = "mainRightUI";

    explicit mainRightUI(mainScene& scene) : scene_(scene) {}
    void onAttach() override;

    void updateGoblinRedPoint(); // all but the opener
    void updateTopBar();         // the opener of further systems
    Widget& button1() const { return *button1_; }

private:
    Widget& entry(std::string_view name) const;
    void updateGrowBook();

    mainScene& scene_;
    Widget* button1_ = nullptr;
    SP *shops_ = nullptr, *gods_ = nullptr, *goal_ = nullptr; // their symbols; the light around the next goal
};

// The bar of systems below the main city, and the main role's experience. A button shows as soon as
// anything behind it is open at the role's level; seven share a row without gaps.
#pragma once

#include "scene/base/baseui.h"

#include <array>

class SP;
class catapult;
class mainScene;

class mainBottomUI : public baseCustomWidget {
public:
    static constexpr const char* _name = "mainBottomUI";
    static constexpr int count = 9;
    enum Button : int { Handbook = 1, Growth, Expedition, Arena, Bag, Dig, Mall, Guild, Dungeon };

    mainBottomUI(mainScene& scene, Node& mask) : scene_(scene), mask_(mask) {}
    void onAttach() override;

    void updateFunButton(int levelsGained = 0); // what these levels have opened comes with a flourish
    void updateBtnState();
    void updateMallRed(bool marked) { mark(Mall, marked); }
    void UpdateDowntownCount();
    void updateExpBar();
    int addToExpAction(); // plays, keeps the new level, and says how many were gained
    void addToBagAction(const Ref<Node>& reward);
    void popTipText(std::string_view text);
    void showDungeonDoor();
    Widget& button(int index) const { return *buttons_[static_cast<std::size_t>(index) - 1]; } // rewards fly there
    bool PlayNewFunEffect = false;

private:
    void open(int button);
    void mark(int button, bool marked);
    void showCount(int button, double number, bool lively);
    void setLively(int button, bool lively); // who has something to do for the player moves a little
    void playNewFunEffect(Widget& button);

    mainScene& scene_;
    Node& mask_;
    std::array<Widget*, count> buttons_{};
    std::array<SP*, count> symbols_{};
    std::vector<Vec2> places_; // of the row, from the left
    catapult* tips_ = nullptr;
};

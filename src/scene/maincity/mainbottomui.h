// The bar at the bottom of the main city. It has the main role's experience and buttons that open features of the game,
// such as the bag or the mall. A button is visible as soon as the role's level has unlocked one of its features. Seven
// of the buttons are in a row, in which hidden buttons leave no gaps.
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

    // Shows the buttons that the role's level has unlocked. Buttons that were unlocked by the last `levelsGained`
    // levels appear with an effect.
    void updateFunButton(int levelsGained = 0);
    void updateBtnState();
    void updateMallRed(bool marked) { setMarked(Mall, marked); }
    void UpdateDowntownCount();
    void updateExpBar();
    // Plays an effect on the experience bar, stores the new level, and returns how many levels were gained.
    int addToExpAction();
    void addToBagAction(const Ref<Node>& reward);
    void popTipText(std::string_view text);
    void showDungeonDoor();
    // Returns a button by its number in the enumeration `Button`. Other panels use the buttons as targets for rewards
    // that fly to them.
    Widget& button(int index) const { return *buttons_[static_cast<std::size_t>(index) - 1]; }
    bool PlayNewFunEffect = false;

private:
    void open(int button);
    void setMarked(int button, bool marked);
    void showCount(int button, double number, bool moving);
    void setSymbolMoving(int button, bool moving); // plays the moving or the idle animation of the button's icon
    void playNewFunEffect(Widget& button);

    mainScene& scene_;
    Node& mask_;
    std::array<Widget*, count> buttons_{};
    std::array<SP*, count> symbols_{};
    std::vector<Vec2> places_; // the positions that buttons can have in the row, from the left
    catapult* tips_ = nullptr;
};

// A place of the set that a role's star asks for: the piece, and a sign of what can be done about it.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/starset.h"

class propIcon;

class equipIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "equipIcon", *_bindRes = "ui_rolegrow/n_equipicon";

    void onAttach() override;
    void setEquipInfo(const StarSet::Piece& piece);
    void onTap(std::function<void()> tapped);

    void showEffectForScale(); // it has been put on
    void showBeginSpine();     // it goes up in light
    void showFadeOutSpine();
    void fadeInAction();
    void fadeOutAction();
    void stop(); // whatever of these runs

private:
    Widget& base() const { return getChildByName<Widget>("PanelBase"); }
    void play(std::string_view effect, std::string_view animation, double timeScale = 1);
    propIcon* icon_ = nullptr;
};

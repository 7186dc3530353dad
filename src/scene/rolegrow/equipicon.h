// The icon of a piece of equipment that a role needs for its next star. A sign shows whether the role can put it on, or
// whether it can be crafted.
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

    void showEffectForScale(); // plays the effect of a piece that the role puts on
    void showBeginSpine();     // plays the effect of a piece that is used up when the role gets its next star
    void showFadeOutSpine();
    void fadeInAction();
    void fadeOutAction();
    void stop(); // stops all effects of this icon

private:
    Widget& base() const { return getChildByName<Widget>("PanelBase"); }
    void play(std::string_view effect, std::string_view animation, double timeScale = 1);
    propIcon* icon_ = nullptr;
};

/*
 * Draws a piece of equipment according to its status and animates it when it is put on, used up or
 * faded. onAttach() has to run first, because it finds the icon that setEquipInfo() fills. The
 * animations change the whole panel, while the dimming of unworn pieces changes the icon inside
 * it, so stop() does not undo the dimming.
 */
#include "scene/rolegrow/equipicon.h"

#include "common/spine.h"
#include "scene/base/press.h"
#include "scene/common/items/propicon.h"

namespace {

constexpr double fadeSeconds = 0.33;

} // namespace

void equipIcon::onAttach()
{
    icon_ = &binding<propIcon>(child(base(), "PropIcon"));
    icon_->setItemCanEnable(false);
    child(base(), "Text_2").setVisible(false);
}

void equipIcon::setEquipInfo(const StarSet::Piece& piece)
{
    constexpr double faded = 190; // opacity of equipment that is not worn
    const bool worn = piece.status == StarSet::status_in, owned = piece.status == StarSet::status_have;
    // A piece that is not worn is made grey first. Owned and craftable pieces then get their
    // colour back, which leaves grey for the other statuses.
    worn ? icon_->setPropInfo(piece.id) : icon_->setPropGray(piece.id);
    if (owned || piece.status == StarSet::status_canCom)
        icon_->setGrayEnable(false);
    icon_->Base().setOpacity(worn ? 255 : faded);
    child(base(), "AddIcon").setVisible(owned && piece.isLevelReached);
    child(base(), "UnLevelIcon").setVisible(owned && !piece.isLevelReached);
    child(base(), "CanCompoundIcon").setVisible(piece.status == StarSet::status_canCom);
}

void equipIcon::onTap(std::function<void()> tapped) { onTapWithZoom(base(), std::move(tapped)); }

void equipIcon::play(std::string_view effect, std::string_view animation, double timeScale)
{
    SP& shown = getChildByName("NodeEffectPos").add(SP::create(effect));
    shown.setTimeScale(timeScale);
    shown.setAnimation(0, animation);
    // The effect removes itself at its end, so repeated plays do not pile up.
    shown.onComplete([&shown] { shown.remove(); });
}

void equipIcon::showEffectForScale()
{
    play("ui_0391", "1", 2);
    // The icon stays too small to see for 0.3 seconds, then grows within 0.2 seconds, slightly
    // past full size and back.
    base().setScale(0.001);
    base().run(sequence({delay(0.3), scaleTo(0.2, 1).ease(backOut)}));
}

void equipIcon::showBeginSpine() { play("ui_0099", "1_1"); }
void equipIcon::showFadeOutSpine() { play("ui_0300", "1_2"); }
void equipIcon::fadeInAction() { base().run(fadeIn(fadeSeconds)); }
void equipIcon::fadeOutAction() { base().run(fadeOut(fadeSeconds)); }

void equipIcon::stop()
{
    // Stopping an action freezes the values it had reached, so scale and opacity are reset
    // afterwards.
    base().stopActions();
    base().setScale(1);
    base().setOpacity(255);
}

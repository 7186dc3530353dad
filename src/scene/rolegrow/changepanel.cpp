/*
 * Replaces the figure of the role with a new one for the given data and plays an effect once at
 * the change.
 */
#include "scene/rolegrow/changepanel.h"

#include "common/spine.h"
#include "scene/common/heroes/heroshow.h"

void ChangePanel::setModelInfo(const Value& roleData)
{
    constexpr double large = 1.7;
    // Before the first call there is no figure to remove.
    if (model_)
        model_->remove();
    Node& model = addHeroFigure(node(), roleData["RoleType"], roleData, dynamic_cast<Widget&>(node()));
    model.setZ(1);
    model.setPosition(getChildByName("ModelPos").position());
    model.setScale(large);
    model_ = &model;
    SP::playOnce(getChildByName("EffectPos"), "hz", "hz");
}

#include "scene/rolegrow/changepanel.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "scene/battle/role/rolebase.h"
#include "tools/soundtools.h"

void ChangePanel::onAttach()
{
    dynamic_cast<Widget&>(node()).onTap([this] { tapped(); });
}

void ChangePanel::setModelInfo(const Value& roleData)
{
    constexpr double large = 1.7;
    row_ = cfg("rolelist", roleData["RoleType"]);
    if (model_)
        model_->remove();
    roleBase& model = node().add(roleBase::create(roleData["RoleType"].id(), roleData), 1);
    model.notForBattle();
    model.setPosition(getChildByName("ModelPos").position());
    model.setScale(large);
    model_ = &model;
    SP::once(getChildByName("EffectPos"), "hz", "hz");
}

void ChangePanel::tapped()
{
    BUTTON_SOUND();
    if (model_ && model_->spine)
        model_->spine->answerTap(row_["clickAction"], row_["daijiName"].view());
}

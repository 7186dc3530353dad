#include "scene/rolegrow/changepanel.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "scene/battle/role/rolebase.h"
#include "tools/soundtools.h"

#include "base/random.h"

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
    const Value actions = row_["clickAction"];
    const std::string idle = row_["daijiName"].text();
    if (!model_ || !model_->spine || actions.empty() || model_->getCurAnimationName() != idle)
        return;
    model_->spine->setAnimation(0, actions[base::play().whole(0, static_cast<std::int64_t>(actions.size()) - 1)].view(), false);
    model_->spine->addAnimation(0, idle, true);
}

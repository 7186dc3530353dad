#include "scene/rolegrow/rolegrowscene.h"

#include "net/gnet.h"
#include "scene/rolegrow/rolegrowmainui.h"

roleGrowScene::roleGrowScene(const Value& asked) : baseScene("ui_rolegrow/s_rolegrowscene")
{
    setName("roleGrowScene");
    main_ = &add(make<roleGrowMainUI>(this, roleGrowMainUI::Asked{asked["uid"].shown(), static_cast<int>(asked["panel"].integer())}));
}

void roleGrowScene::onEnter()
{
    baseScene::onEnter();
    main_->updateUI();
}

void roleGrowScene::update(double dt)
{
    baseScene::update(dt);
    if (gNet.pdata.isRecord())
        main_->receive(gNet.pdata);
}

#include "scene/loadcfg/loadcfgscene.h"

#include "common/screens.h"
#include "data/cfgloader.h"

loadcfgScene::loadcfgScene() : baseScene("ui_loadcfg/Scene")
{
    setName("loadcfgScene");
}

// The number is that of the table being loaded, so it is shown a step before its work is done.
void loadcfgScene::update(double)
{
    const auto tables = CFG_TABLE_LIST();
    if (loaded_ > 0 && loaded_ <= tables.size())
        cfgAnew(tables[loaded_ - 1]);
    if (loaded_++ == tables.size())
        return loadOver();
    if (loaded_ <= tables.size()) {
        const auto percent = loaded_ * 100 / tables.size();
        child<Label>(getChildByName("bg"), "now").setText(format("%d%%", percent));
        if (const auto bar = dynamic_cast<LoadingBar*>(rootNode()->findDeep("LoadingBar")))
            bar->setPercent(static_cast<double>(percent));
    }
}

void loadcfgScene::loadOver()
{
    if (const Ref<Scene> login = screens::scene("loginScene"))
        director().replace(login);
}

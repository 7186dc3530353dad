#include "scene/loadcfg/loadcfgscene.h"

#include "common/screens.h"
#include "data/cfgloader.h"

loadcfgScene::loadcfgScene() : baseScene("ui_loadcfg/Scene")
{
    setName("loadcfgScene");
}

// Loads some tables in each game step. The percentage on the screen already includes the tables of the next step.
// Otherwise, it would be too low while these tables are loaded, because the screen is not updated during this time.
void loadcfgScene::update(double)
{
    constexpr std::size_t tablesPerStep = 10; // most tables take less than a millisecond
    const auto tables = CFG_TABLE_LIST();
    for (; loadedTables_ < shownTables_; ++loadedTables_)
        reloadCfgTable(tables[loadedTables_]);
    if (loadedTables_ == tables.size())
        return loadOver();
    shownTables_ = std::min(tables.size(), loadedTables_ + tablesPerStep);
    const auto percent = shownTables_ * 100 / tables.size();
    child<Label>(getChildByName("bg"), "now").setText(format("%d%%", percent));
    if (const auto bar = dynamic_cast<LoadingBar*>(rootNode()->findDeep("LoadingBar")))
        bar->setPercent(static_cast<double>(percent));
}

void loadcfgScene::loadOver()
{
    if (!std::exchange(hasEnded_, true))
        director().replace(screens::scene("loginScene"));
}

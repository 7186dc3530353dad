/*
 * Adds the victory panel on the first onEnter() only: `shown_` keeps a later entry, such as a
 * return from another scene, from adding a second panel on top of the first.
 */
#include "scene/battle/sdtbattle/settlementscene.h"

#include "data/datadefine.h"
#include "scene/battle/sdtbattle/settlementvictory.h"

settlementScene::settlementScene(std::string_view layout, const Value& record) : baseScene(layout), record_(record)
{
    setName("settlementScene");
}

void settlementScene::onEnter()
{
    baseScene::onEnter();
    if (std::exchange(shown_, true))
        return;
    if (!record_.isRecord())
        return logError("cannot show the victory: the record of the result is missing");
    const auto victory = make<settlementVictoryUI>(this, record_);
    rootNode()->add(victory, LOCAL_ZORDER_SCENE_UI_TOP);
    victory->setVisible(true);
}

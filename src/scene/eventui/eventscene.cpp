/*
 * Builds a scene whose dialogue box is visible from the start, with an ellipsis as the left
 * speaker's text.
 */
#include "scene/eventui/eventscene.h"

#include "data/datadefine.h"
#include "scene/eventui/dialogueui.h"

eventScene::eventScene(std::string_view layout) : baseScene(layout)
{
    constexpr std::int64_t left = 10, right = 300;
    setName("eventScene");
    dialogue_ = &add(make<dialogueUI>(this, left, right), LOCAL_ZORER_NEWBIE_LAYER + 1);
    dialogue_->setLeftText("……");
    dialogue_->setVisible(true);
}

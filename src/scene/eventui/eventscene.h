// These classes are not in use: none of the scripted stories in the game shows them.
// Backgrounds for stories that do not take place on a screen of the game. eventScene is a dark screen on which two
// people talk. eventUI is an empty layer in front of a screen.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

class dialogueUI;

class eventScene : public baseScene {
public:
    explicit eventScene(std::string_view layout = "ui_event/s_eventscene");
    dialogueUI& dialogue() const { return *dialogue_; }

private:
    dialogueUI* dialogue_;
};

class eventUI : public baseUI {
public:
    explicit eventUI(Node* scene) : baseUI("ui_event/l_eventui", scene), Base(getChildByName("PanelBase")) {}

    Node& Base; // the parent of everything that the story shows
};

// Not in use: no story asks for it.
// Where stories play that need a place of their own: eventScene is a dark stage on which two people
// talk, eventUI an empty layer over a screen.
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

    Node& Base; // whatever the story puts there
};

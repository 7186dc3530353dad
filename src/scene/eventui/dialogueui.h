// dialogueUI is the dialogue box of stories and tutorials. The speaker is brighter than the listener, and the text
// appears letter by letter. The first tap shows the whole text, and the next tap continues.
#pragma once

#include "common/richtext.h"
#include "scene/base/baseui.h"
#include "scene/common/dialoguebox.h"
#include "scene/eventui/touchtrigger.h"

#include "engine/label.h"
#include "engine/sprite.h"

// Returns the path of a speaker's picture. `animation` selects the pose.
std::string speakerPicture(std::int64_t roleId, std::string_view animation = "daiji");

// One side of the dialogue box: a speaker's picture, name and text.
class speakerDialogue {
public:
    explicit speakerDialogue(Node& panel);

    void setRole(std::int64_t roleId);
    std::int64_t role() const { return roleId_; }
    void setText(std::string_view text, const richText::Keywords& keywords);
    void setSpeaking(bool speaks); // true: brightens the picture and shows the text; false: the opposite
    void beginAction();    // slides the bubble in; the text starts after that
    bool isFinish();
    Node& panel() const { return panel_; }
    void play(std::string_view animation);
    void setRoleScale(double scale) { figure_->setScale(scale_ * scale); }
    void setOffset(Vec2 offset) { figure_->shift(offset); }

private:
    void doFinish();

    Node &panel_, &bubble_, &textPlace_, &arrow_;
    Sprite* figure_;
    Node* namePlate_;
    Label* name_;
    Node* light_;
    Ref<richText> text_;
    std::int64_t roleId_ = 0;
    std::string picture_;
    double scale_;
    Vec2 bubblePosition_;
    bool hasSlidIn_ = true;
};

// A speaker without the dialogue box, for scenes that place their speakers themselves.
class sideDialogue : public Node {
public:
    sideDialogue(std::string_view layout, std::int64_t roleId);
    speakerDialogue speaker;
};
class leftDialogue : public sideDialogue {
public:
    explicit leftDialogue(std::int64_t roleId) : sideDialogue("ui_event/n_leftdialogue", roleId) {}
};
class rightDialogue : public sideDialogue {
public:
    explicit rightDialogue(std::int64_t roleId) : sideDialogue("ui_event/n_rightdialogue", roleId) {}
};

class dialogueUI : public baseUI, public DialogueBox {
public:
    using Keywords = richText::Keywords;
    dialogueUI(Node* scene, std::int64_t leftRole, std::int64_t rightRole); // role 0: nobody on this side

    void hideMaskUI() override;
    void resetId(std::int64_t leftRole, std::int64_t rightRole = 0) override;
    void setLeftText(std::string_view text, const Keywords& keywords) { setText(left_, right_, text, keywords); }
    void setRightText(std::string_view text, const Keywords& keywords) { setText(right_, left_, text, keywords); }
    void setLeftText(std::string_view text) override { setLeftText(text, {}); }
    void setRightText(std::string_view text) override { setRightText(text, {}); }
    void setLeftRoleScale(double scale) { left_.setRoleScale(scale); }
    void setRightRoleScale(double scale) { right_.setRoleScale(scale); }
    void setRoleScale(double scale) override;
    void setOffset(Vec2 offset) override;
    void play(std::string_view animation, bool loop = true) override; // changes the speaker's pose
    bool isFinish() override;

    // Calls the function once, with the first tap after the whole text is shown.
    void onTapped(std::function<void()> tapped);

private:
    void setText(speakerDialogue& speaker, speakerDialogue& other, std::string_view text, const Keywords& keywords);

    speakerDialogue left_, right_;
    speakerDialogue *speaker_ = nullptr, *chosen_ = nullptr; // chosen_ is the speaker that resetId() has set
    touchTrigger& touchTrigger_;
};

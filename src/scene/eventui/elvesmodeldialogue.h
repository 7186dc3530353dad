// elvesModelDialogueModel is the tutorial fairy: a figure that stands beside the control that the player should tap,
// and explains it in a speech bubble.
#pragma once

#include "common/richtext.h"

class roleBase;

class elvesModelDialogueModel : public Node {
public:
    explicit elvesModelDialogueModel(std::int64_t roleId = 2000);

    void show(); // the figure grows, then its speech bubble appears
    void hide() { setVisible(false); }
    void setRoleId(std::int64_t roleId); // 0: no change
    void setText(std::string_view text, const richText::Keywords& keywords = {});
    void setIsFlip(bool flipped); // true: the figure looks to the left, and its speech bubble is on the left
    double speechWidth() const { return bubble_.width(); }
    void setJingLingScale(double factor);

    void update(double dt) override;

private:
    void placeText();
    Ref<Widget> root_;
    Node &place_, &bubble_;
    Ref<richText> text_;
    Ref<roleBase> figure_;
    std::int64_t roleId_ = 0;
    double scale_ = 1, factor_ = 1;
    bool flipped_ = false;
};

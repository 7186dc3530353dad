// bubblingDialogue is a speech bubble with one of four looks. It grows with its text and can be mirrored. The tip of
// its tail is at its node's position.
#pragma once

#include "scene/base/baseui.h"

#include "data/datadefine.h"

class bubblingDialogue : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "ui_common/n_bubblingdialogue";
    explicit bubblingDialogue(int look = bubbling_type::LM) : look_(look) {}

    void onAttach() override;
    // If `fontSize` is 0, the font size does not change. `maxWidth` is the greatest width of the text; 0: the text is
    // not wrapped.
    void setText(std::string_view text, double fontSize = 0, double maxWidth = 0);
    void setDirection(int direction); // -1: mirrored
    double height() const { return body_->height(); }
    void scaleInAction(); // makes the bubble appear and disappear again and again
    void scaleOutAction();

private:
    bool breakAtPause(std::string_view text, double maxWidth);

    int look_;
    Widget* body_ = nullptr;
    Label* text_ = nullptr;
    Size minSize_;
    double lineHeight_ = 0, tailX_ = 0;
};

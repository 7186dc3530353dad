// bubblingDialogue is a speech bubble: it has one of four looks, grows with its text, and can face
// either way. Its tail's tip stands at its node's place.
#pragma once

#include "scene/base/baseui.h"

#include "data/datadefine.h"

class bubblingDialogue : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "ui_common/n_bubblingdialogue";
    explicit bubblingDialogue(int look = bubbling_type::LM) : look_(look) {}

    void onAttach() override;
    void setText(std::string_view text, double fontSize = 0, double widest = 0); // 0: as it was; in one line
    void setDirection(int direction);                         // -1: the other way
    double height() const { return body_->height(); }
    void scaleInAction(); // pops in and out again and again
    void scaleOutAction();

private:
    bool breakAtPause(std::string_view text, double widest);

    int look_;
    Widget* body_ = nullptr;
    Label* text_ = nullptr;
    Size least_;
    double line_ = 0, tail_ = 0;
};

// The interface of the dialogue box, for code that only needs to show a text. The implementation is the panel
// "dialogueUI" of common/screens.h, which is created with {"left": role, "right": role}.
#pragma once

#include "enginenames.h"

class DialogueBox {
public:
    virtual ~DialogueBox() = default;
    virtual void hideMaskUI() {} // stops the box from darkening the screen behind it
    // Shows only the speaker on the left or, if `leftRole` is 0, only the one on the right.
    virtual void resetId(std::int64_t leftRole, std::int64_t rightRole) = 0;
    virtual void setLeftText(std::string_view text) = 0;
    virtual void setRightText(std::string_view text) = 0;
    // The following functions apply to the speaker that was set last by resetId().
    virtual void setRoleScale(double scale) = 0;
    virtual void setOffset(Vec2 offset) = 0;
    virtual void play(std::string_view animation, bool loop) = 0;
    virtual bool isFinish() = 0; // if the text is not complete yet, completes it and returns false
};

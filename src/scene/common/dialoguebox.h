// A box in which somebody speaks, as those see it who have something to say. The real one derives
// from this and is the panel "dialogueUI" of common/screens.h, made with {"left": role, "right": role}.
#pragma once

#include "house.h"

class DialogueBox {
public:
    virtual ~DialogueBox() = default;
    virtual void hideMaskUI() {} // its own, which keeps touches away
    virtual void resetId(std::int64_t leftRole, std::int64_t rightRole) = 0; // 0 for nobody
    virtual void setLeftText(std::string_view text) = 0;
    virtual void setRightText(std::string_view text) = 0;
    // Of whoever was set last.
    virtual void setRoleScale(double scale) = 0;
    virtual void setOffset(Vec2 offset) = 0;
    virtual void play(std::string_view animation, bool loop) = 0;
    virtual bool isFinish() = 0; // false: it was still showing the line, and has finished it now
};

// The toast: a short message that comes and goes in the middle of the screen. A new one takes the
// place of the last on the same screen.
#pragma once

#include "scene/base/baseui.h"

class systemPromptUI : public baseUI {
public:
    static void create(std::string_view text, double seconds = 1);
    explicit systemPromptUI(std::string_view text);

private:
    void layOut(std::string_view text);
    void show(double seconds);
};

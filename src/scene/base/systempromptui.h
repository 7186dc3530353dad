// A toast: a short message in the middle of the screen that disappears by itself. A new toast replaces the last one on
// the same screen. A long text is shown for longer than `seconds`.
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

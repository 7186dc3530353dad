// Replaces a screen or panel of the game by the test's own. The destructor puts the game's one back.
#pragma once

#include "common/screens.h"

struct Instead {
    Instead(std::string_view name, screens::MakeScene make) : Instead(name) { screens::addScene(name, std::move(make)); }
    Instead(std::string_view name, screens::MakeNode make) : Instead(name) { screens::addPanel(name, std::move(make)); }
    ~Instead()
    {
        screens::unregister(name_);
        back_();
    }
    Instead(const Instead&) = delete;
    Instead& operator=(const Instead&) = delete;

private:
    explicit Instead(std::string_view name) : name_(name), back_(screens::unregister(name)) {}
    std::string name_;
    std::function<void()> back_;
};

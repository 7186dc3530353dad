// Replaces a screen or panel of the game by one of the test. The destructor restores the game's own.
#pragma once

#include "common/screens.h"

struct TemporaryScreen {
    TemporaryScreen(std::string_view name, screens::MakeScene make) : TemporaryScreen(name)
    {
        screens::addScene(name, std::move(make));
    }
    TemporaryScreen(std::string_view name, screens::MakeNode make) : TemporaryScreen(name)
    {
        screens::addPanel(name, std::move(make));
    }
    ~TemporaryScreen()
    {
        screens::unregister(name_);
        restore_();
    }
    TemporaryScreen(const TemporaryScreen&) = delete;
    TemporaryScreen& operator=(const TemporaryScreen&) = delete;

private:
    explicit TemporaryScreen(std::string_view name) : name_(name), restore_(screens::unregister(name)) {}
    std::string name_;
    std::function<void()> restore_;
};

// The window on the desktop, and the loop that turns real time into steps. Headless, it draws
// into memory, and steps may run as fast as they can.
#pragma once

#include "engine/geometry.h"
#include "engine/keys.h"

#include <functional>
#include <memory>
#include <string>

struct SDL_Window;
union SDL_Event;

namespace engine {

class Renderer;

class Window {
public:
    struct Options {
        std::string title;
        int width = 1280, height = 720;
        bool headless = false;
    };
    explicit Window(const Options& options); // throws where there is no graphics
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    void run();           // until the director ends; the title tells how fast it draws
    // As fast as it can, without drawing; ends early with the director. Loading takes no steps, so
    // that the same run shows the same on every machine.
    void run(int steps);
    void draw();

    // Said when the game goes out of sight and comes back.
    std::function<void(bool away)> onAway;

private:
    void takeEvents();
    void take(const SDL_Event& event);
    void resized(); // the picture keeps the shape that the window began with, since all is laid out for that
    Vec2 toCanvas(double x, double y) const;
    double pointsPerPoint() const;
    void startTyping() const;

    std::string title_;
    SDL_Window* window_ = nullptr;
    void* context_ = nullptr;
    std::unique_ptr<Renderer> renderer_;
    double shape_ = 0; // width by height
    bool typing_ = false, away_ = false;
};

// "escape", "enter", "up", "a", "f5"; None for any other name.
Key keyNamed(std::string_view name);

} // namespace engine

// The window on the desktop, and the loop that runs the game's steps in real time. A headless window draws into memory
// only, and can run faster than real time.
#pragma once

#include "engine/geometry.h"
#include "engine/keys.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

struct SDL_Window;
union SDL_Event;

namespace engine {

class Renderer;

class Window {
public:
    struct Options {
        std::string title; // also the program's name in the volume mixer
        // The name by which desktops group windows and find their settings (WM_CLASS, or the app id in Wayland). If
        // empty, the name of the program's file is used.
        std::string desktopName;
        std::string icon; // name of the picture that the desktop shows for the window
        int width = 1280, height = 720;
        bool headless = false;
    };
    explicit Window(const Options& options); // throws if there is no display or no OpenGL ES 2
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    void run();           // runs until the director ends; shows the frame rate in the window's title
    // Runs this number of game steps as fast as possible, without drawing. Stops earlier if the director ends. Before
    // each step, waits for everything that is being loaded, so that a run gives the same result on every machine.
    void run(int steps);
    void draw();

    // Called with true when the window is minimized, and with false when it is restored.
    std::function<void(bool minimized)> onMinimized;

private:
    void handleEvents();
    void handleEvent(const SDL_Event& event);
    // Adapts the drawn area to the window's new size. Keeps the proportions of the size in the options, because all
    // screens were designed for them.
    void handleResize();
    Vec2 toCanvas(double x, double y) const;
    double windowUnitsPerPoint() const;
    void updateTextInput();

    std::string title_;
    SDL_Window* window_ = nullptr;
    void* context_ = nullptr;
    std::unique_ptr<Renderer> renderer_;
    double aspectRatio_; // width divided by height
    std::optional<Rect> typingPlace_; // the open text field's box in window units, or nothing if no field is open
    bool minimized_ = false;
};

// Returns the key for a name, such as "escape", "enter", "up", "a" or "f5", or None if there is no such key.
Key keyNamed(std::string_view name);

} // namespace engine

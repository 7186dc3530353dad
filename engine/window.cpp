#include "engine/window.h"

#include "base/clock.h"
#include "base/log.h"
#include "engine/director.h"
#include "engine/renderer.h"
#include "engine/screen.h"
#include "engine/sound.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <stdexcept>

#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>

namespace engine {

namespace {

// Returns whether the key acts on a text field, but adds no character to its text.
bool typesNothing(SDL_Keycode code)
{
    constexpr SDL_Keycode codes[] = {SDLK_RETURN, SDLK_KP_ENTER, SDLK_BACKSPACE, SDLK_DELETE, SDLK_TAB, SDLK_ESCAPE,
        SDLK_LEFT, SDLK_RIGHT, SDLK_HOME, SDLK_END};
    return std::ranges::find(codes, code) != std::end(codes);
}

Size currentFrameSize{1280, 720};
Renderer* activeRenderer = nullptr; // the renderer of the window, or null if there is no window

// Removes a text from SDL's queue if the player finished it before pressing the key that is handled now. SDL reports
// the keys of a frame first, and the finished text of an input method after them. Without this function, Enter would
// send a chat message without its last word if it was pressed in the same frame.
bool takeEarlierText(SDL_Event& text)
{
    SDL_Event next[16];
    const int count = SDL_PeepEvents(next, 16, SDL_PEEKEVENT, SDL_KEYDOWN, SDL_TEXTINPUT);
    for (int at = 0; at < count; ++at) {
        if (next[at].type == SDL_TEXTINPUT)
            return SDL_PeepEvents(&text, 1, SDL_GETEVENT, SDL_TEXTINPUT, SDL_TEXTINPUT) == 1;
        if (next[at].type == SDL_KEYDOWN && !typesNothing(next[at].key.keysym.sym))
            return false; // the text belongs to this key
    }
    return false;
}

// Returns whether the key that is handled now has typed a text. SDL reports the text directly after the key.
bool typesText()
{
    SDL_Event next;
    return SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_KEYDOWN, SDL_TEXTINPUT) == 1 && next.type == SDL_TEXTINPUT;
}

// Copies an image into a new surface, or returns null if that fails. The surface's colours are not premultiplied with
// alpha, because PNG files and window icons are stored that way.
SDL_Surface* surfaceOf(const Image& image)
{
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, image.width, image.height, 32, SDL_PIXELFORMAT_RGBA32);
    if (!surface)
        return nullptr;
    auto* to = static_cast<std::uint8_t*>(surface->pixels); // rows have no padding, because each pixel has 4 bytes
    for (std::size_t at = 0; at < image.pixels.size(); at += 4) {
        const int alpha = image.pixels[at + 3];
        for (std::size_t part = 0; part < 3; ++part) {
            const int value = image.pixels[at + part];
            to[at + part] = static_cast<std::uint8_t>(alpha > 0 ? std::min(255, value * 255 / alpha) : value);
        }
        to[at + 3] = static_cast<std::uint8_t>(alpha);
    }
    return surface;
}

Key keyOf(SDL_Keycode code)
{
    constexpr std::pair<SDL_Keycode, Key> keys[] = {{SDLK_AC_BACK, Key::Back}, {SDLK_ESCAPE, Key::Escape},
        {SDLK_RETURN, Key::Enter}, {SDLK_KP_ENTER, Key::Enter}, {SDLK_UP, Key::Up}, {SDLK_DOWN, Key::Down},
        {SDLK_LEFT, Key::Left}, {SDLK_RIGHT, Key::Right}, {SDLK_HOME, Key::Home}, {SDLK_END, Key::End},
        {SDLK_PAGEUP, Key::PageUp}, {SDLK_PAGEDOWN, Key::PageDown}, {SDLK_INSERT, Key::Insert}, {SDLK_DELETE, Key::Delete},
        {SDLK_BACKSPACE, Key::Backspace}, {SDLK_TAB, Key::Tab}, {SDLK_SPACE, Key::Space}, {SDLK_LSHIFT, Key::Shift},
        {SDLK_RSHIFT, Key::Shift}, {SDLK_LCTRL, Key::Control}, {SDLK_RCTRL, Key::Control}, {SDLK_LALT, Key::LeftAlt},
        {SDLK_RALT, Key::RightAlt}};
    const auto keyAfter = [](Key first, int steps) { return static_cast<Key>(static_cast<int>(first) + steps); };
    if (code >= SDLK_0 && code <= SDLK_9)
        return keyAfter(Key::Digit0, code - SDLK_0);
    if (code >= SDLK_a && code <= SDLK_z)
        return keyAfter(Key::A, code - SDLK_a);
    if (code >= SDLK_F1 && code <= SDLK_F12)
        return keyAfter(Key::F1, code - SDLK_F1);
    for (const auto& [sdlCode, key] : keys)
        if (sdlCode == code)
            return key;
    return Key::None;
}

// Returns the factor by which a window must be made smaller, so that it and its title bar fit between the panels of the
// desktop. The factor is 1 if the window already fits.
double scaleForDesktop(int width, int height)
{
    constexpr int titleBarHeight = 40;
    SDL_Rect free{};
    if (SDL_GetDisplayUsableBounds(0, &free) != 0)
        return 1;
    return std::min({1.0, double(free.w) / width, double(free.h - titleBarHeight) / height});
}

} // namespace

Key keyNamed(std::string_view name)
{
    if (name == "enter" || name == "back")
        return name == "enter" ? Key::Enter : Key::Back;
    return keyOf(SDL_GetKeyFromName(std::string(name).c_str()));
}

namespace screen {

Size frameSize() { return currentFrameSize; }
void setFrameSize(Size pixels) { currentFrameSize = {std::max(1.0, pixels.width), std::max(1.0, pixels.height)}; }
double pixelsPerPoint()
{
    return std::max(currentFrameSize.width / canvasSize.width, currentFrameSize.height / canvasSize.height);
}

Rect visibleBand()
{
    const double height = std::min(720.0, currentFrameSize.height / (currentFrameSize.width / canvasSize.width));
    return {0, (canvasSize.height - height) / 2, canvasSize.width, height};
}

// Draws the frame again before it is read, because the driver may have deleted the pixels of the last frame.
Image capture()
{
    if (!activeRenderer)
        return {};
    activeRenderer->drawFrame();
    return activeRenderer->readPixels();
}

base::Ref<Picture> pictureOf(Node& node, Size size)
{
    return pictures().make(activeRenderer ? activeRenderer->draw(node, size) : Image(), node.name());
}

// Applies a box filter three times in both directions, which is close to a Gaussian blur. The image is first made
// smaller, because this is faster and the result looks the same.
Image blurred(const Image& image, int strength)
{
    if (image.empty())
        return {};
    const int step = std::clamp(strength / 4, 1, 8);
    Image small(std::max(1, image.width / step), std::max(1, image.height / step));
    const auto pixel = [](auto& of, int x, int y) {
        const std::size_t rowStart = static_cast<std::size_t>(y) * static_cast<std::size_t>(of.width);
        return &of.pixels[(rowStart + static_cast<std::size_t>(x)) * 4];
    };
    for (int y = 0; y < small.height; ++y)
        for (int x = 0; x < small.width; ++x)
            for (int part = 0; part < 4; ++part) {
                int sum = 0;
                for (int dy = 0; dy < step; ++dy) {
                    const int fromY = std::min(y * step + dy, image.height - 1);
                    for (int dx = 0; dx < step; ++dx)
                        sum += pixel(image, std::min(x * step + dx, image.width - 1), fromY)[part];
                }
                pixel(small, x, y)[part] = static_cast<std::uint8_t>(sum / (step * step));
            }
    const int reach = std::max(1, strength / step / 2);
    for (int round = 0; round < 6; ++round) {
        const bool across = round % 2 == 0;
        Image next(small.width, small.height);
        const int length = across ? small.width : small.height, lines = across ? small.height : small.width;
        for (int line = 0; line < lines; ++line)
            for (int part = 0; part < 4; ++part) {
                const auto at = [&](int i) {
                    i = std::clamp(i, 0, length - 1);
                    return static_cast<int>((across ? pixel(small, i, line) : pixel(small, line, i))[part]);
                };
                int sum = 0;
                for (int i = -reach; i <= reach; ++i)
                    sum += at(i);
                for (int i = 0; i < length; ++i, sum += at(i + reach) - at(i - reach - 1)) {
                    std::uint8_t* const to = across ? pixel(next, i, line) : pixel(next, line, i);
                    to[part] = static_cast<std::uint8_t>(sum / (2 * reach + 1));
                }
            }
        small = std::move(next);
    }
    return small;
}

bool writePng(const Image& image, const std::string& path)
{
    if (image.empty())
        return false;
    SDL_Surface* surface = surfaceOf(image);
    const bool good = surface && IMG_SavePNG(surface, path.c_str()) == 0;
    SDL_FreeSurface(surface);
    if (!good)
        base::logError("cannot save the picture %s: %s", path, SDL_GetError());
    return good;
}

} // namespace screen

Window::Window(const Options& options) : title_(options.title), aspectRatio_(double(options.width) / options.height)
{
    const auto failed = [](const char* what) { throw std::runtime_error(std::string(what) + ": " + SDL_GetError()); };
    if (options.headless)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // otherwise, SDL splits or shortens long unfinished texts
    // Otherwise, the first click on the window would be lost if the player has just used another program.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    // Otherwise, KDE turns off transparency and all other effects of the whole desktop while the window is open.
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());
    if (!options.desktopName.empty())
        for (const char* variable : {"SDL_VIDEO_X11_WMCLASS", "SDL_VIDEO_WAYLAND_WMCLASS"})
            SDL_setenv(variable, options.desktopName.c_str(), 0); // SDL has no other way to set this name
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        failed("cannot use a display");
    // Without a display, SDL chooses a driver that shows no window. The player would see nothing, so this is an error.
    if (const std::string driver = SDL_GetCurrentVideoDriver();
        !options.headless && !SDL_GetHint(SDL_HINT_VIDEODRIVER) && (driver == "offscreen" || driver == "dummy"))
        throw std::runtime_error("there is no display, but the game needs one");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    SDL_GL_SetAttribute(SDL_GL_ALPHA_SIZE, 8);
    const double scale = options.headless ? 1 : scaleForDesktop(options.width, options.height);
    window_ = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
        static_cast<int>(options.width * scale), static_cast<int>(options.height * scale),
        SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window_)
        failed("cannot open a window");
    // A window that had to become smaller uses the whole desktop. It gets its smaller size when the player restores it.
    // With the flag SDL_WINDOW_MAXIMIZED instead, SDL 2.26 would first draw a frame of the original size. Wayland
    // desktops may end the program for that.
    if (scale < 1)
        SDL_MaximizeWindow(window_);
    context_ = SDL_GL_CreateContext(window_);
    if (!context_)
        failed("cannot use OpenGL ES 2");
    SDL_GL_SetSwapInterval(0); // drawing does not wait for the display, because run() controls the speed
    SDL_StopTextInput();
    if (!options.icon.empty()) {
        SDL_Surface* icon = surfaceOf(pictures().read(options.icon));
        SDL_SetWindowIcon(window_, icon);
        SDL_FreeSurface(icon);
    }
    renderer_ = std::make_unique<Renderer>();
    handleResize();
    activeRenderer = renderer_.get();
}

Window::~Window()
{
    activeRenderer = nullptr;
    renderer_.reset();
    if (context_)
        SDL_GL_DeleteContext(context_);
    if (window_)
        SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::handleResize()
{
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window_, &width, &height);
    const int shownWidth = std::min(width, static_cast<int>(std::lround(height * aspectRatio_)));
    const int shownHeight = std::min(height, static_cast<int>(std::lround(width / aspectRatio_)));
    screen::setFrameSize({double(shownWidth), double(shownHeight)});
    renderer_->frameOrigin = {(width - shownWidth) / 2, (height - shownHeight) / 2};
}

// Returns the length of one point of the canvas in the window's units. On high-resolution displays, such a unit is
// several pixels long.
double Window::windowUnitsPerPoint() const
{
    int width = 1, height = 1, pixels = 1, high = 1;
    SDL_GetWindowSize(window_, &width, &height);
    SDL_GL_GetDrawableSize(window_, &pixels, &high);
    return screen::pixelsPerPoint() * width / std::max(1, pixels);
}

Vec2 Window::toCanvas(double x, double y) const
{
    int width = 1, height = 1;
    SDL_GetWindowSize(window_, &width, &height);
    const double scale = windowUnitsPerPoint();
    return {(x - width / 2.0) / scale + canvasSize.width / 2, (height / 2.0 - y) / scale + canvasSize.height / 2};
}

void Window::run()
{
    double nextStep = base::clock::monotonic(), lastReport = nextStep, busySeconds = 0;
    int frames = 0;
    bool drawn = true;
    while (!director().ending()) {
        handleEvents();
        const double now = base::clock::monotonic();
        // Skips the game steps that were missed during a long pause, for example in a debugger.
        if (now - nextStep > 0.25)
            nextStep = now;
        for (; nextStep <= now && !director().ending(); nextStep += stepTime) {
            director().step();
            drawn = false;
        }
        // If pictures are still being decoded, for example those of a new screen, no new frame is drawn until they are
        // ready. The game itself continues to run meanwhile. A minimized window is not drawn, because nobody sees its
        // frames, and drawing them would use as much power as in a visible window.
        const bool loading = !drawn && !minimized_ && !director().fading() && pictures().isDecoding();
        if (minimized_) { // Measures the frame rate again. Otherwise, the restored window's title would show 0 fps.
            lastReport = now;
            busySeconds = 0;
            frames = 0;
        }
        if (drawn || loading || minimized_) {
            SDL_Delay(loading ? 1 : static_cast<unsigned>(std::max(0.0, nextStep - now) * 1000) + 1);
            continue;
        }
        draw();
        drawn = true;
        ++frames;
        const double after = base::clock::monotonic();
        busySeconds += after - now;
        if (after - lastReport < 1)
            continue;
        char text[64];
        std::snprintf(text, sizeof text, "  (%.0f fps, %.1f ms)", frames / (after - lastReport),
            busySeconds / frames * 1000);
        SDL_SetWindowTitle(window_, (title_ + text).c_str());
        lastReport = after;
        busySeconds = 0;
        frames = 0;
    }
}

void Window::run(int steps)
{
    for (; steps > 0 && !director().ending(); --steps) {
        handleEvents();
        director().waitForWorkers();
        director().step();
    }
}

void Window::draw()
{
    renderer_->drawFrame();
    SDL_GL_SwapWindow(window_);
}

// Starts or stops the input method when a text field was opened or closed. Also does this when another field was opened
// or the window's size has changed, so that the suggestions appear beside the field.
void Window::updateTextInput()
{
    std::optional<Rect> place;
    if (director().onText) {
        int width = 1, height = 1;
        SDL_GetWindowSize(window_, &width, &height);
        const double scale = windowUnitsPerPoint();
        const Rect box = director().textFieldBox;
        place = {(box.x - canvasSize.width / 2) * scale + width / 2.0,
            height / 2.0 - (box.top() - canvasSize.height / 2) * scale, box.width * scale, box.height * scale};
    }
    if (place == typingPlace_)
        return;
    if (typingPlace_)
        SDL_StopTextInput(); // also cancels an unfinished text, so that it does not continue in another field
    typingPlace_ = place;
    if (!place)
        return;
    const SDL_Rect rect{static_cast<int>(place->x), static_cast<int>(place->y), static_cast<int>(place->width),
        static_cast<int>(place->height)};
    SDL_SetTextInputRect(&rect);
    SDL_StartTextInput();
}

void Window::handleEvents()
{
    updateTextInput();
    SDL_Event event;
    while (SDL_PollEvent(&event))
        handleEvent(event);
}

void Window::handleEvent(const SDL_Event& event)
{
    using Pointer = Director::Pointer;
    switch (event.type) {
    case SDL_QUIT: director().end(); break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT)
            director().sendPointer(event.type == SDL_MOUSEBUTTONDOWN ? Pointer::Down : Pointer::Up,
                toCanvas(event.button.x, event.button.y));
        break;
    case SDL_MOUSEMOTION:
        if (event.motion.state & SDL_BUTTON_LMASK)
            director().sendPointer(Pointer::Move, toCanvas(event.motion.x, event.motion.y));
        break;
    case SDL_MOUSEWHEEL: {
        int x = 0, y = 0;
        SDL_GetMouseState(&x, &y);
        director().sendWheel(toCanvas(x, y), event.wheel.preciseY);
        break;
    }
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        // If the player has pressed Ctrl while an input method was composing a text, SDL may miss the release of Ctrl.
        // Letters that are typed later then also seem to be pressed with Ctrl. So a key that has typed a text is no
        // shortcut.
        if (event.type == SDL_KEYDOWN && (event.key.keysym.mod & (KMOD_CTRL | KMOD_GUI)) && director().onText
            && !typesText()) {
            if (event.key.keysym.sym == SDLK_a) {
                director().sendKey(Key::SelectAll, true);
                director().sendKey(Key::SelectAll, false);
                break;
            }
            if (event.key.keysym.sym == SDLK_v) {
                if (char* pasted = SDL_GetClipboardText()) {
                    director().sendText(pasted);
                    SDL_free(pasted);
                }
                break;
            }
        }
        if (SDL_Event text; event.type == SDL_KEYDOWN && typesNothing(event.key.keysym.sym))
            while (takeEarlierText(text))
                handleEvent(text);
        if (const Key key = keyOf(event.key.keysym.sym);
            key != Key::None && (!event.key.repeat || director().onTextKey))
            director().sendKey(key, event.type == SDL_KEYDOWN);
        break;
    case SDL_TEXTINPUT: director().sendText(event.text.text); break;
    case SDL_TEXTEDITING: director().sendComposition(event.edit.text); break;
    case SDL_TEXTEDITING_EXT:
        director().sendComposition(event.editExt.text);
        SDL_free(event.editExt.text);
        break;
    case SDL_WINDOWEVENT:
        switch (event.window.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: handleResize(); break;
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_RESTORED:
            // Compares with the last state, because SDL also sends "restored" when a maximized window gets smaller.
            if (const bool minimizes = event.window.event == SDL_WINDOWEVENT_MINIMIZED;
                std::exchange(minimized_, minimizes) != minimizes) {
                director().sendPointer(Pointer::Cancel, {});
                if (onMinimized)
                    callAndLogErrors("handler for a minimized window", nullptr, [&] { onMinimized(minimizes); });
            }
            break;
        default: break;
        }
        break;
    case SDL_AUDIODEVICEREMOVED:
        if (event.adevice.which != 0) // the id is 0 for devices that were not in use
            sound::handleLostDevice();
        break;
    default: break;
    }
}

} // namespace engine

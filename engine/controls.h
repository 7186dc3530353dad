// The things on a screen that a player looks at and presses.
#pragma once

#include "engine/label.h"
#include "engine/sprite.h"

#include <algorithm>
#include <array>

namespace engine {

// A box with or without a colour or picture of its own, which can cut its children to itself.
class Panel : public Widget {
public:
    explicit Panel(Size size = {});
    void setColour(Colour colour) { colour_ = colour; } // alpha 0 for none
    Colour colour() const { return colour_; }
    void setPicture(std::string_view name, std::optional<Rect> stretch = {}); // stretched over the panel
    void setClipping(bool clipping) { clipping_ = clipping; }
    bool clipping() const { return clipping_; }

    void draw(Canvas& canvas) override;
    const Clip* clip() const override;

protected:
    Ref<Node> blank() const override { return make<Panel>(); }
    void copyLook(const Node& from) override;

private:
    Colour colour_{0, 0, 0, 0};
    Ref<Picture> picture_;
    std::optional<Rect> stretch_;
    mutable Clip clip_;
    bool clipping_ = false;
};

// A picture in a box that keeps its size, whatever is shown in it.
class ImageView : public Sprite {
public:
    explicit ImageView(std::string_view picture = {});

protected:
    Ref<Node> blank() const override { return make<ImageView>(); }
};

class Button : public Widget {
public:
    explicit Button(std::string_view normal = {}, std::string_view pressed = {}, std::string_view disabled = {});
    void setPictures(std::string_view normal, std::string_view pressed = {}, std::string_view disabled = {});
    void setStretch(std::optional<Rect> inside) { stretch_ = inside; }
    void setCaption(std::string_view text);
    Label& caption(); // made when first asked for; gets smaller when the button is too narrow
    // How much it grows while pressed: -0.06 from the start, 0 for not at all.
    void setZoom(double zoom) { zoom_ = zoom; }
    void setBright(bool bright) override; // without a disabled picture it turns grey

    void setSize(Size size) override;
    using Node::setSize;
    void draw(Canvas& canvas) override;
    void onExit() override;

protected:
    Ref<Node> blank() const override { return make<Button>(); }
    void copyLook(const Node& from) override;
    void touched(TouchPhase phase) override;

private:
    void placeCaption();
    enum Look { Normal, Pressed, Disabled };
    std::array<Ref<Picture>, 3> pictures_;
    std::optional<Rect> stretch_;
    double zoom_ = -0.06;
    bool pressed_ = false, off_ = false;
};

class CheckBox : public Widget {
public:
    CheckBox(std::string_view box = "theme/checkbox.png", std::string_view mark = "theme/check.png");
    void setChecked(bool checked) { checked_ = checked; } // tells nobody
    bool checked() const { return checked_; }
    void onChange(std::function<void(bool checked)> handler) { changed_ = std::move(handler); }
    void draw(Canvas& canvas) override;

protected:
    Ref<Node> blank() const override { return make<CheckBox>(box_->name, mark_->name); }
    void copyLook(const Node& from) override;
    void touched(TouchPhase phase) override;

private:
    Ref<Picture> box_, mark_;
    std::function<void(bool)> changed_;
    bool checked_ = false;
};

// A bar that is filled from one side. Percentages keep their fractions.
class LoadingBar : public Widget {
public:
    explicit LoadingBar(std::string_view picture = {});
    void setPicture(std::string_view name, std::optional<Rect> stretch = {});
    void setPercent(double percent) { percent_ = std::clamp(percent, 0.0, 100.0); }
    double percent() const { return percent_; }
    void draw(Canvas& canvas) override;

protected:
    Ref<Node> blank() const override { return make<LoadingBar>(); }
    void copyLook(const Node& from) override;

private:
    Ref<Picture> picture_;
    std::optional<Rect> stretch_;
    double percent_ = 100;
};

class Slider : public Widget {
public:
    Slider(std::string_view track = "theme/slider.png", std::string_view fill = "theme/slider-fill.png",
        std::string_view knob = "theme/knob.png");
    void setPercent(double percent); // tells nobody
    double percent() const { return percent_; }
    void onChange(std::function<void(double percent)> handler) { changed_ = std::move(handler); }
    void draw(Canvas& canvas) override;
    bool hit(Vec2 screenPoint) const override; // a little around it, too: knobs are small

protected:
    Ref<Node> blank() const override { return make<Slider>(track_->name, fill_->name, knob_->name); }
    void copyLook(const Node& from) override;
    void touched(TouchPhase phase) override;

private:
    Ref<Picture> track_, fill_, knob_;
    std::function<void(double)> changed_;
    double percent_ = 0;
};

// A line that the player writes. Setting its text from code fires no event. A touch elsewhere
// closes it before anything else hears of that touch.
class TextField : public Widget {
public:
    enum class Event { Open, Close, Insert, Delete, Enter }; // Enter comes after its Close

    explicit TextField(std::string_view placeholder = {}, double fontSize = 20);
    ~TextField() override;
    void setText(std::string_view text);
    const std::string& text() const { return text_; }
    void setLongest(std::size_t characters) { longest_ = characters; } // 0 for no limit
    void setPassword(bool password);
    void setPlaceholder(std::string_view text); // shown as long as nothing is written
    void setColour(Colour colour);
    void onEvent(std::function<void(Event)> handler) { event_ = std::move(handler); }

    void open(); // the keyboard writes here
    void close();
    bool isOpen() const;

    void setSize(Size size) override;
    using Node::setSize;
    void draw(Canvas& canvas) override;
    const Clip* clip() const override;
    void onExit() override { close(); }

protected:
    Ref<Node> blank() const override { return make<TextField>(); }
    void copyLook(const Node& from) override;
    void copyChildren(const Node& from) override;
    void touched(TouchPhase phase) override;

private:
    void typed(std::string_view text);
    bool pressed(Key key);
    void show();
    void tell(Event event);

    std::string text_, placeholder_;
    std::function<void(Event)> event_;
    Ref<Label> label_;
    Ref<Node> outside_; // hears of touches elsewhere
    mutable Clip clip_;
    Colour colour_;
    std::size_t longest_ = 0;
    bool password_ = false;
};

} // namespace engine

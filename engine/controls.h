// Controls: panels, buttons, check boxes, progress bars, sliders and text fields.
#pragma once

#include "engine/label.h"
#include "engine/sprite.h"

#include <algorithm>
#include <array>

namespace engine {

// A rectangle that can have a background colour, a background picture, or both. It can clip its children to its box.
class Panel : public Widget {
public:
    explicit Panel(Size size = {});
    void setColour(Colour colour) { colour_ = colour; } // alpha 0: no background colour
    Colour colour() const { return colour_; }
    // Sets the background picture, which is scaled to the panel's size. `stretch` is the middle part that is stretched,
    // while the borders around it keep their size. It is in the picture's pixels, measured from the upper left corner.
    // Without it, the whole picture is stretched.
    void setPicture(std::string_view name, std::optional<Rect> stretch = {});
    void setClipping(bool clipping) { clipping_ = clipping; }
    bool clipping() const { return clipping_; }

    void draw(Canvas& canvas) override;
    const Clip* clip() const override;

protected:
    Ref<Node> createSameType() const override { return make<Panel>(); }
    void copyProperties(const Node& from) override;

private:
    Colour colour_{0, 0, 0, 0};
    Ref<Picture> picture_;
    std::optional<Rect> stretch_;
    mutable Clip clip_;
    bool clipping_ = false;
};

// A sprite that keeps its size when its picture changes.
class ImageView : public Sprite {
public:
    explicit ImageView(std::string_view picture = {});

protected:
    Ref<Node> createSameType() const override { return make<ImageView>(); }
};

class Button : public Widget {
public:
    explicit Button(std::string_view normal = {}, std::string_view pressed = {}, std::string_view disabled = {});
    void setPictures(std::string_view normal, std::string_view pressed = {}, std::string_view disabled = {});
    // Sets the middle part of the pictures that is stretched, while the borders around it keep their size. It is in the
    // pictures' pixels, measured from the upper left corner.
    void setStretch(std::optional<Rect> middle) { stretch_ = middle; }
    void setCaption(std::string_view text);
    Label& caption(); // created by the first call; a text that is too wide for the button is made smaller
    // Sets how much larger the button gets while it is pressed, as a share of its size. The default is -0.06: the
    // button gets 6 % smaller. 0: its size does not change.
    void setZoom(double zoom) { zoom_ = zoom; }
    void setBright(bool bright) override; // false: shows the disabled picture; without one, the normal picture in grey

    void setSize(Size size) override;
    using Node::setSize;
    void draw(Canvas& canvas) override;
    void onExit() override;

protected:
    Ref<Node> createSameType() const override { return make<Button>(); }
    void copyProperties(const Node& from) override;
    void handleTouch(TouchPhase phase) override;

private:
    void placeCaption();
    enum Look { Normal, Pressed, Disabled };
    std::array<Ref<Picture>, 3> pictures_;
    std::optional<Rect> stretch_;
    double zoom_ = -0.06;
    bool pressed_ = false, looksDisabled_ = false;
};

class CheckBox : public Widget {
public:
    CheckBox(std::string_view box = "theme/checkbox.png", std::string_view mark = "theme/check.png");
    void setChecked(bool checked) { checked_ = checked; } // does not call the handler of onChange()
    bool checked() const { return checked_; }
    void onChange(std::function<void(bool checked)> handler) { changeHandler_ = std::move(handler); }
    void draw(Canvas& canvas) override;

protected:
    Ref<Node> createSameType() const override { return make<CheckBox>(box_->name, mark_->name); }
    void copyProperties(const Node& from) override;
    void handleTouch(TouchPhase phase) override;

private:
    Ref<Picture> box_, mark_;
    std::function<void(bool)> changeHandler_;
    bool checked_ = false;
};

// A progress bar that is filled from the left.
class LoadingBar : public Widget {
public:
    explicit LoadingBar(std::string_view picture = {});
    void setPicture(std::string_view name, std::optional<Rect> stretch = {});
    void setPercent(double percent) { percent_ = std::clamp(percent, 0.0, 100.0); }
    double percent() const { return percent_; }
    void draw(Canvas& canvas) override;

protected:
    Ref<Node> createSameType() const override { return make<LoadingBar>(); }
    void copyProperties(const Node& from) override;

private:
    Ref<Picture> picture_;
    std::optional<Rect> stretch_;
    double percent_ = 100;
};

class Slider : public Widget {
public:
    Slider(std::string_view track = "theme/slider.png", std::string_view fill = "theme/slider-fill.png",
        std::string_view knob = "theme/knob.png");
    void setPercent(double percent); // does not call the handler of onChange()
    double percent() const { return percent_; }
    void onChange(std::function<void(double percent)> handler) { changeHandler_ = std::move(handler); }
    void draw(Canvas& canvas) override;
    // Also returns true for points a little outside the slider, because its knob is small.
    bool hitTest(Vec2 screenPoint) const override;

protected:
    Ref<Node> createSameType() const override { return make<Slider>(track_->name, fill_->name, knob_->name); }
    void copyProperties(const Node& from) override;
    void handleTouch(TouchPhase phase) override;

private:
    Ref<Picture> track_, fill_, knob_;
    std::function<void(double)> changeHandler_;
    double percent_ = 0;
};

// A text input with one line. Only one field can be open for typing. setText() sends no event. A touch outside the
// field closes the field, before any other node receives this touch. The arrow keys, Home, End and taps move the
// cursor, and Ctrl+A selects the whole text.
class TextField : public Widget {
public:
    enum class Event { Open, Close, Insert, Delete, Enter }; // Enter is sent after Close

    explicit TextField(std::string_view placeholder = {}, double fontSize = 20);
    ~TextField() override;
    void setText(std::string_view text);
    const std::string& text() const { return text_; }
    // Returns the text as the field shows it, with the unfinished text of an input method at the cursor. `cursor` is a
    // text for the cursor itself, for screens that show the text of an invisible field in a label.
    std::string textWithComposition(std::string_view cursor = {}) const;
    bool isSelected() const { return isSelected_; } // true if the whole text is selected
    void setMaxLength(std::size_t characters) { maxLength_ = characters; } // 0: no limit
    void setPassword(bool password);
    void setPlaceholder(std::string_view text); // shown while the text is empty
    void setColour(Colour colour);
    void onEvent(std::function<void(Event)> handler) { eventHandler_ = std::move(handler); }

    void open(); // opens the field for typing
    void close();
    bool isOpen() const;

    void setSize(Size size) override;
    using Node::setSize;
    void draw(Canvas& canvas) override;
    const Clip* clip() const override;
    void onExit() override { close(); }

protected:
    Ref<Node> createSameType() const override { return make<TextField>(); }
    void copyProperties(const Node& from) override;
    void copyChildren(const Node& from) override;
    void handleTouch(TouchPhase phase) override;

private:
    void insertTyped(std::string_view text);
    void showComposition(std::string_view text);
    bool handleKey(Key key);
    void erase(Key key); // Backspace or Delete
    void moveCursor(std::size_t charactersAfter);
    std::string_view beforeCursor() const;
    double showPart(std::string_view text); // shows only this part of the text, and returns its width
    void updateLabel();
    void sendEvent(Event event);

    std::string text_, placeholder_, composition_;
    std::function<void(Event)> eventHandler_;
    Ref<Label> label_; // shows the text and the composition
    Ref<Node> outsideTouchNode_; // receives touches outside the field
    mutable Clip clip_;
    Colour colour_;
    std::size_t afterCursor_ = 0; // the number of characters after the cursor
    bool isSelected_ = false; // true if the whole text is selected. The next input then replaces it.
    double compositionX_ = 0, cursorX_ = 0; // distances from the beginning of the text; equal without a composition
    std::size_t maxLength_ = 0;
    bool password_ = false;
};

} // namespace engine

/*
 * Implements the widgets that a player sees and touches: filled boxes, pictures, buttons, check
 * boxes, bars, sliders and text fields. Their state lives in members that setters or handleTouch()
 * change and that draw() reads to fill a box from (0, 0) to the widget's size. A text field shows
 * its text through a child label instead, which has to be rebuilt after each change. While it is
 * open, the director's callbacks lead typed text, compositions and keys to it. These callbacks and
 * openField are shared by all text fields, so opening one first closes the other.
 */
#include "engine/controls.h"

#include "base/clock.h"
#include "base/utf8.h"
#include "engine/director.h"

namespace engine {

namespace {

constexpr std::string_view captionName = "#caption";

// Draws nothing for a null or missing picture, so callers need no check of their own. `stretch` is
// the middle part for nineSlice(); without it, the whole picture is scaled to `where`.
void drawStretched(Canvas& canvas, const Ref<Picture>& picture, const std::optional<Rect>& stretch, const Rect& where)
{
    if (!picture || picture->missing)
        return;
    if (stretch)
        canvas.nineSlice(*picture, *stretch, where);
    else
        canvas.picture(*picture, where);
}

// An empty name means "no picture" and gives a null reference, which draw() and the button's
// choice of pictures test for.
Ref<Picture> pictureOrNull(std::string_view name) { return name.empty() ? Ref<Picture>() : pictures().get(name); }

} // namespace

// --- panel ---

Panel::Panel(Size size) { setSize(size); }

void Panel::setPicture(std::string_view name, std::optional<Rect> stretch)
{
    picture_ = pictureOrNull(name);
    stretch_ = stretch;
}

void Panel::draw(Canvas& canvas)
{
    const Rect box{0, 0, width(), height()};
    if (colour_.a > 0)
        canvas.rectangle(box, colour_);
    drawStretched(canvas, picture_, stretch_, box);
}

const Clip* Panel::clip() const
{
    if (!clipping_)
        return nullptr;
    // The box is refreshed on each call, so a panel that was resized needs no other update. The
    // result points to a member, so it is valid only as long as the panel exists.
    clip_.box = {0, 0, width(), height()};
    return &clip_;
}

void Panel::copyProperties(const Node& from)
{
    Widget::copyProperties(from);
    // The cast is not checked: `from` must be a Panel, too. The same holds for the other
    // copyProperties() methods and their own classes.
    const auto& other = static_cast<const Panel&>(from);
    colour_ = other.colour_;
    picture_ = other.picture_;
    stretch_ = other.stretch_;
    clipping_ = other.clipping_;
}

ImageView::ImageView(std::string_view picture)
{
    setPicture(picture);
    setKeepsSize(true);
}

// --- button ---

Button::Button(std::string_view normal, std::string_view pressed, std::string_view disabled)
{
    setAnchor(0.5, 0.5);
    setPictures(normal, pressed, disabled);
    if (pictures_[Normal])
        setSize(pictures_[Normal]->size);
    setTouchable(true);
}

void Button::setPictures(std::string_view normal, std::string_view pressed, std::string_view disabled)
{
    pictures_ = {pictureOrNull(normal), pictureOrNull(pressed), pictureOrNull(disabled)};
}

// Creates the label on first use, so a button without a caption has no such child. The name is how
// later calls and placeCaption() find it. Another kind of node with this name makes the cast throw
// std::bad_cast.
Label& Button::caption()
{
    if (Node* found = find(captionName))
        return dynamic_cast<Label&>(*found);
    Label& label = create<Label>("", 24, Colour::hex(0xfff6de));
    label.setName(captionName);
    label.setOutline(2);
    label.setFit(Label::Fit::Shrink);
    placeCaption();
    return label;
}

void Button::placeCaption()
{
    // Uses find() and not caption(), because caption() would create a label for each button that
    // is resized.
    auto* label = dynamic_cast<Label*>(find(captionName));
    if (!label)
        return;
    label->setPosition(width() / 2, height() / 2);
    // Leaves a margin of 20% of the width, but at most 28 in total: a width of 100 leaves 80 for
    // the text, and a width of 200 leaves 172. A button without a width gets no box.
    if (const double room = width() - std::min(28.0, width() * 0.2); room > 0)
        label->setBox({room, 0});
}

void Button::setCaption(std::string_view text) { caption().setText(text); }

void Button::setSize(Size size)
{
    Node::setSize(size);
    placeCaption();
}

void Button::setBright(bool bright)
{
    looksDisabled_ = !bright;
    // Dimming replaces a disabled picture that does not exist. This is decided here and not in
    // draw(), so the pictures should be set before this call.
    setDimmed(looksDisabled_ && !pictures_[Disabled]);
}

void Button::handleTouch(TouchPhase phase)
{
    // A finger that slides off the button ends the pressed look, and sliding back restores it. The
    // phases Ended and Cancelled match neither condition, so they end it, too.
    pressed_ = phase == TouchPhase::Began || (phase == TouchPhase::Moved && hitTest(lastTouch().position));
    setPressScale(pressed_ ? 1 + zoom_ : 1);
}

// Ends the pressed look, because a button that leaves the screen while it is pressed does not receive the end of the
// touch.
void Button::onExit()
{
    pressed_ = false;
    setPressScale(1);
}

void Button::draw(Canvas& canvas)
{
    // Disabled goes before pressed. A look without a picture of its own falls back to the normal
    // one, so a button with a single picture works in each state.
    const Look look = looksDisabled_ && pictures_[Disabled] ? Disabled : pressed_ && pictures_[Pressed] ? Pressed : Normal;
    drawStretched(canvas, pictures_[look], stretch_, {0, 0, width(), height()});
}

void Button::copyProperties(const Node& from)
{
    Widget::copyProperties(from);
    const auto& other = static_cast<const Button&>(from);
    // pressed_ is left out, because a touch on the original does not press the copy.
    pictures_ = other.pictures_;
    stretch_ = other.stretch_;
    zoom_ = other.zoom_;
    looksDisabled_ = other.looksDisabled_;
}

// --- check box ---

CheckBox::CheckBox(std::string_view box, std::string_view mark) : box_(pictures().get(box)), mark_(pictures().get(mark))
{
    setAnchor(0.5, 0.5);
    setSize(box_->size);
    setTouchable(true);
}

void CheckBox::handleTouch(TouchPhase phase)
{
    if (phase != TouchPhase::Ended)
        return;
    // The state changes before the handler runs, so a handler that asks the check box sees the
    // same value as its argument. The handler is called through a copy, so it may replace itself.
    checked_ = !checked_;
    if (const auto handler = changeHandler_)
        handler(checked_);
}

void CheckBox::draw(Canvas& canvas)
{
    const Rect where{0, 0, width(), height()};
    canvas.picture(*box_, where);
    if (checked_)
        canvas.picture(*mark_, where);
}

void CheckBox::copyProperties(const Node& from)
{
    Widget::copyProperties(from);
    checked_ = static_cast<const CheckBox&>(from).checked_;
}

// --- progress bar and slider ---

LoadingBar::LoadingBar(std::string_view picture)
{
    setAnchor(0.5, 0.5);
    setPicture(picture);
    if (picture_)
        setSize(picture_->size);
}

void LoadingBar::setPicture(std::string_view name, std::optional<Rect> stretch)
{
    picture_ = pictureOrNull(name);
    stretch_ = stretch;
}

void LoadingBar::draw(Canvas& canvas)
{
    const double fraction = percent_ / 100;
    if (!picture_ || picture_->missing || fraction <= 0)
        return;
    // With `stretch_`, the whole picture is squeezed into the filled part, so both of its ends
    // stay visible. Otherwise, the picture is cut off and keeps its scale: at 25%, a picture 200
    // pixels wide on a bar of width 400 shows its first 50 pixels over a width of 100.
    const Rect where{0, 0, width() * fraction, height()};
    if (stretch_)
        return canvas.nineSlice(*picture_, *stretch_, where);
    const double pictureWidth = picture_->region.width;
    canvas.picture(*picture_, {0, 0, pictureWidth * fraction, picture_->region.height}, where);
}

void LoadingBar::copyProperties(const Node& from)
{
    Widget::copyProperties(from);
    const auto& other = static_cast<const LoadingBar&>(from);
    picture_ = other.picture_;
    stretch_ = other.stretch_;
    percent_ = other.percent_;
}

Slider::Slider(std::string_view track, std::string_view fill, std::string_view knob)
    : track_(pictures().get(track)), fill_(pictures().get(fill)), knob_(pictures().get(knob))
{
    setAnchor(0.5, 0.5);
    setSize(track_->size);
    setTouchable(true);
}

void Slider::setPercent(double percent) { percent_ = std::clamp(percent, 0.0, 100.0); }

// Accepts touches up to 20 units outside the track, so that a thin slider is easy to grab. The
// margin is in the slider's own space, so it grows and shrinks with the slider's scale.
bool Slider::hitTest(Vec2 screenPoint) const
{
    const Vec2 point = fromScreen(screenPoint);
    const double margin = 20;
    return Rect{-margin, -margin, width() + 2 * margin, height() + 2 * margin}.contains(point)
        && isVisibleAt(screenPoint);
}

void Slider::handleTouch(TouchPhase phase)
{
    if (phase == TouchPhase::Cancelled)
        return;
    const double before = percent_;
    // The knob jumps to the finger in each phase except Cancelled. On a slider of width 200, x =
    // 50 gives 25%, and x = 230 gives 115%, which setPercent() limits to 100. The max() prevents a
    // division by zero.
    setPercent(fromScreen(lastTouch().position).x / std::max(1.0, width()) * 100);
    // Compares after the limiting, so dragging on beyond an end does not call the handler again.
    if (percent_ != before && changeHandler_) {
        const auto handler = changeHandler_; // a copy, because the handler may replace itself
        handler(percent_);
    }
}

void Slider::draw(Canvas& canvas)
{
    const double fraction = percent_ / 100;
    // The middle third in both directions is the part that stretches: for a picture of 30 x 30
    // pixels, this is the square of 10 x 10 that starts at (10, 10).
    const auto thirds = [](const Picture& picture) {
        const double width = picture.region.width / 3, height = picture.region.height / 3;
        return Rect{width, height, width, height};
    };
    canvas.nineSlice(*track_, thirds(*track_), {0, 0, width(), height()});
    if (fraction > 0)
        canvas.nineSlice(*fill_, thirds(*fill_), {0, 0, width() * fraction, height()});
    // The centre of the knob is on the end of the filled part, so at 0% and 100% half of the knob
    // is outside the slider's box.
    const Size size = knob_->size;
    canvas.picture(*knob_,
        {width() * fraction - size.width / 2, (height() - size.height) / 2, size.width, size.height});
}

void Slider::copyProperties(const Node& from)
{
    Widget::copyProperties(from);
    percent_ = static_cast<const Slider&>(from).percent_;
}

// --- text field ---

namespace {

Weak<TextField> openField; // the text field that is open and receives typed text; null if none is open
double cursorMovedAt = 0; // time of the last change of the open text field's text or cursor

} // namespace

TextField::TextField(std::string_view placeholder, double fontSize) : placeholder_(placeholder)
{
    setAnchor(0.5, 0.5);
    label_ = make<Label>("", fontSize);
    label_->setAnchor(0, 0.5);
    Node::addChild(label_, 0);
    // Watches for touches outside the open field, which handleTouch() does not get. The listener
    // returns false even when it closes the field, because it does not want the touch for itself:
    // a tap on a button must still reach that button.
    outsideTouchNode_ = make<Node>();
    outsideTouchNode_->setGlobalZ(1e9);
    outsideTouchNode_->listen({.began = [this](const Touch& touch) {
        if (isOpen() && !hitTest(touch.position)) {
            // Keeps the unfinished text of an input method. Otherwise, a tap on "Send" would send the message without
            // it.
            insertTyped(std::exchange(composition_, {}));
            close();
        }
        return false;
    }});
    Node::addChild(outsideTouchNode_, 0);
    setSize(200, fontSize * 1.6);
    setTouchable(true);
    updateLabel();
}

TextField::~TextField()
{
    if (isOpen()) {
        director().onText = nullptr;
        director().onComposition = nullptr;
        director().onTextKey = nullptr;
    }
}

void TextField::setText(std::string_view text)
{
    // The cursor stays at the end, or behind the same number of characters.
    const std::size_t before = afterCursor_ > 0 ? base::utf8::length(beforeCursor()) : std::string_view::npos;
    text_ = text;
    const std::size_t length = base::utf8::length(text_);
    afterCursor_ = length - std::min(before, length);
    isSelected_ = false;
    updateLabel();
}

void TextField::setPassword(bool password)
{
    password_ = password;
    updateLabel();
}

void TextField::setPlaceholder(std::string_view text)
{
    placeholder_ = text;
    updateLabel();
}

void TextField::setColour(Colour colour)
{
    colour_ = colour;
    updateLabel();
}

void TextField::setSize(Size size)
{
    Node::setSize(size);
    updateLabel();
}

// afterCursor_ counts characters from the end of the text, while the size of this result is the
// cursor's place in bytes, as std::string::insert() needs it. The view points into text_, so it
// must not be used after text_ has changed.
std::string_view TextField::beforeCursor() const
{
    return base::utf8::substring(text_, 0, base::utf8::length(text_) - afterCursor_);
}

std::string TextField::textWithComposition(std::string_view cursor) const
{
    return std::string(text_).insert(beforeCursor().size(), composition_ + std::string(cursor));
}

// Measures a text by putting it into the label, so it overwrites what the label shows. Callers
// must restore the label afterwards, usually with updateLabel(). A password is measured as its
// asterisks, so the cursor fits what the player sees.
double TextField::showPart(std::string_view text)
{
    label_->setText(password_ ? std::string(base::utf8::length(text), '*') : std::string(text));
    return text.empty() ? 0 : label_->width();
}

// Rebuilds everything that depends on the text, cursor, composition, colour or size. Each method
// that changes one of these has to call it, or the label and the positions that draw() uses become
// outdated.
void TextField::updateLabel()
{
    const std::string before(beforeCursor());
    // The order matters: the first two calls only measure where the composition begins and ends,
    // and the last one leaves the full text in the label.
    compositionX_ = showPart(before);
    cursorX_ = showPart(before + composition_);
    const std::string shown = textWithComposition();
    showPart(shown);
    const bool empty = shown.empty();
    if (empty)
        label_->setText(placeholder_);
    // The placeholder has the text's colour, but is partly transparent. So it is readable on any background.
    label_->setColour(empty ? Colour(colour_.r, colour_.g, colour_.b, 150) : colour_);
    // While the field is open, a text that is too long is moved, so that the player sees the cursor.
    constexpr double margin = 4;
    // At least `margin`, because std::clamp() requires that its lower limit is not above the upper
    // one.
    const double room = std::max(margin, width() - 2 * margin);
    double x = margin;
    // The inner clamp moves the label just far enough to show the cursor, and the outer one
    // prevents a gap at either end. With a field width of 200, `room` is 192. If the text is 300
    // wide and the cursor is at its end, x goes from 4 to -108, which puts the cursor at 192.
    if (isOpen() && label_->width() > room)
        x = std::clamp(std::clamp(label_->x(), margin - cursorX_, room - cursorX_), room - label_->width(), margin);
    label_->setPosition(x, height() / 2);
    if (isOpen())
        cursorMovedAt = base::clock::monotonic();
}

bool TextField::isOpen() const { return openField.get() == this; }

void TextField::open()
{
    if (isOpen())
        return;
    // Must happen before the callbacks are set, because close() of the other field resets them.
    if (const Ref<TextField> other = openField.lock())
        other->close();
    openField = this;
    afterCursor_ = 0;
    const Vec2 low = toScreen({0, 0}), high = toScreen({width(), height()});
    director().textFieldBox = {low.x, low.y, high.x - low.x, high.y - low.y};
    // The callbacks hold a plain `this` and do not keep the field alive, so they have to be reset
    // when it closes.
    director().onText = [this](std::string_view text) { insertTyped(text); };
    director().onComposition = [this](std::string_view text) { showComposition(text); };
    director().onTextKey = [this](Key key) { return handleKey(key); };
    updateLabel();
    sendEvent(Event::Open);
}

void TextField::close()
{
    if (!isOpen())
        return;
    // Cleared before updateLabel(), so that the label goes back to its beginning, and before the
    // event, so that the handler already sees a closed field and may open one.
    openField = nullptr;
    director().onText = nullptr;
    director().onComposition = nullptr;
    director().onTextKey = nullptr;
    composition_.clear();
    isSelected_ = false;
    updateLabel();
    sendEvent(Event::Close);
}

void TextField::sendEvent(Event event)
{
    // The handler may remove the field or set another handler. The reference and the copy keep
    // both alive until the call has returned.
    const Ref<Node> keepAlive = this;
    if (const auto handler = eventHandler_)
        handler(event);
}

// Returns whether the character is an emoji, or modifies or joins emojis. Text fields ignore such characters, because
// the fonts have no emojis, and players would see empty boxes. The few symbols from 0x2600 to 0x27bf that the fonts do
// have are not counted as emojis.
static bool isEmoji(char32_t character)
{
    const auto within = [character](char32_t from, char32_t to) { return character >= from && character <= to; };
    // This range is decided here alone: a listed symbol such as ★ is kept, and any other character
    // of the range is dropped.
    if (within(0x2600, 0x27bf))
        return std::u32string_view(U"★☆♀♂♠♡♢♣♤♥♦♧♩♪♫♬♭♮♯").find(character) == std::u32string_view::npos;
    return within(0x1f000, 0x1ffff) || within(0x231a, 0x231b) || within(0x23e9, 0x23fa) || within(0x2b00, 0x2bff)
        || within(0xfe00, 0xfe0f) || character == 0x200d || character == 0x20e3 || character >= 0xe0000;
}

void TextField::insertTyped(std::string_view text)
{
    std::u32string added;
    for (const char32_t character : base::utf8::toUtf32(text))
        if (character >= 0x20 && character != 0x7f && !isEmoji(character))
            added += character;
    // Typing replaces a selected text, but only if a character is left after the filter. This
    // comes before the length is read, so the erased characters make room again.
    if (isSelected_ && !added.empty())
        erase(Key::Delete);
    const std::size_t length = base::utf8::length(text_);
    // Takes only what still fits: with a limit of 10 and a text of 8 characters, 2 of 5 typed
    // characters are added. A limit of 0 means no limit.
    if (maxLength_ > 0)
        added = added.substr(0, length < maxLength_ ? maxLength_ - length : 0);
    if (added.empty())
        return;
    // afterCursor_ stays the same, which puts the cursor behind the added text.
    text_.insert(beforeCursor().size(), base::utf8::fromUtf32(added));
    updateLabel();
    sendEvent(Event::Insert);
}

void TextField::showComposition(std::string_view text)
{
    if (isSelected_ && !text.empty())
        erase(Key::Delete);
    // The composition is kept apart from text_ until it is typed for good. So it does not count
    // towards maxLength_ and sends no Insert event.
    composition_ = text;
    updateLabel();
}

bool TextField::handleKey(Key key)
{
    if (key == Key::Enter || key == Key::Escape) {
        // The handler of the Close event may remove the field, but the Enter event still has to be
        // sent afterwards.
        const Ref<Node> keepAlive = this;
        close();
        if (key == Key::Enter)
            sendEvent(Event::Enter);
        return true;
    }
    if (key == Key::Tab) {
        const Ref<Node> keepAlive = this;
        bool foundThis = false;
        // Goes to the next usable text field among the siblings, without starting again at the
        // first. If there is none, this field stays open. open() closes this field and runs
        // handlers that may change the siblings, so the loop must end directly after it.
        for (const Ref<Node>& sibling : parent()->children())
            if (auto* field = dynamic_cast<TextField*>(sibling.get()); field == this)
                foundThis = true;
            else if (field && foundThis && field->visible() && field->touchable()) {
                field->open();
                break;
            }
        return true;
    }
    const std::size_t length = base::utf8::length(text_);
    switch (key) {
    case Key::Backspace:
    case Key::Delete: erase(key); break;
    case Key::SelectAll: isSelected_ = length > 0; break;
    // From a selected text, the cursor goes to the beginning or to the end.
    case Key::Left: moveCursor(isSelected_ ? length : std::min(afterCursor_ + 1, length)); break;
    // The min() keeps the unsigned count from wrapping round when the cursor is already at the
    // end.
    case Key::Right: moveCursor(isSelected_ ? 0 : afterCursor_ - std::min<std::size_t>(afterCursor_, 1)); break;
    case Key::Home: moveCursor(length); break;
    case Key::End: moveCursor(0); break;
    default: break;
    }
    return true; // letters count as used, too, because they would otherwise trigger the game's keyboard shortcuts
}

void TextField::moveCursor(std::size_t charactersAfter)
{
    afterCursor_ = charactersAfter;
    isSelected_ = false;
    updateLabel();
}

void TextField::erase(Key key)
{
    const std::size_t cursor = base::utf8::length(text_) - afterCursor_;
    // A selection covers the whole text, so either key clears everything.
    if (std::exchange(isSelected_, false)) {
        text_.clear();
        afterCursor_ = 0;
    } else if (key == Key::Backspace && cursor > 0) {
        // With "abcd" and the cursor before "d", Backspace gives "abd" and Delete gives "abc".
        // Only Delete shortens the part after the cursor, so only it changes afterCursor_. The new
        // text is built completely before it replaces text_, because its parts are read from
        // there.
        text_ = std::string(base::utf8::substring(text_, 0, cursor - 1)).append(base::utf8::substring(text_, cursor));
    } else if (key == Key::Delete && afterCursor_ > 0) {
        text_ = std::string(beforeCursor()).append(base::utf8::substring(text_, cursor + 1));
        --afterCursor_;
    } else {
        // Nothing was erased, so no event is sent.
        return;
    }
    updateLabel();
    sendEvent(Event::Delete);
}

void TextField::handleTouch(TouchPhase phase)
{
    if (phase != TouchPhase::Ended)
        return;
    // A closed field shows the beginning of a long text, and open() shows its end. The text must not move under
    // the tap.
    const double labelX = label_->x();
    open();
    label_->setX(labelX);
    // Moves the cursor to the tapped place: behind the last character whose middle is to the left of it.
    const double x = fromScreen(lastTouch().position).x - label_->x();
    const std::size_t length = base::utf8::length(text_);
    std::size_t before = 0;
    // With characters of width 10 and x = 17, the middles are at 5, 15 and 25. The loop stops at
    // the third, so the cursor goes behind the second. moveCursor() then restores the label, which
    // showPart() has changed.
    for (double left = 0, right = 0; before < length; ++before, left = right) {
        right = showPart(base::utf8::substring(text_, 0, before + 1));
        if ((left + right) / 2 > x)
            break;
    }
    moveCursor(length - before);
}

const Clip* TextField::clip() const
{
    clip_.box = {0, 0, width(), height()};
    return &clip_;
}

void TextField::draw(Canvas& canvas)
{
    const double cursorHeight = label_->fontSize() * 1.1, bottom = (height() - cursorHeight) / 2;
    if (isSelected_)
        canvas.rectangle({label_->x(), bottom, label_->width(), cursorHeight}, {colour_.r, colour_.g, colour_.b, 90});
    if (!composition_.empty())
        canvas.rectangle({label_->x() + compositionX_, std::max(0.0, bottom), cursorX_ - compositionX_, 2}, colour_);
    // The cursor blinks, but is visible directly after each change, so that the player sees where an arrow key moves
    // it.
    if (isOpen() && std::fmod(base::clock::monotonic() - cursorMovedAt, 1) <= 0.5)
        canvas.rectangle({label_->x() + cursorX_ + 1, bottom, 2, cursorHeight}, colour_);
}

void TextField::copyProperties(const Node& from)
{
    const auto& other = static_cast<const TextField&>(from);
    text_ = other.text_;
    placeholder_ = other.placeholder_;
    maxLength_ = other.maxLength_;
    password_ = other.password_;
    colour_ = other.colour_;
    label_->setFontSize(other.label_->fontSize());
    Widget::copyProperties(from);
    // The label is not copied, but built again from the copied values.
    updateLabel();
}

void TextField::copyChildren(const Node& from)
{
    // The constructor gives each text field its own label and touch node, so cloning these two
    // would double them.
    for (const Ref<Node>& child : from.children())
        if (child != static_cast<const TextField&>(from).label_
            && child != static_cast<const TextField&>(from).outsideTouchNode_)
            add(child->clone(), child->z());
}

} // namespace engine

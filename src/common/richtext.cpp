/*
 * Builds a text from a list of pieces, where a piece is a run of one colour or a node, and hands
 * the whole list to the engine's text again after a change. The functions that change the content,
 * outline, spacing or box store the change first and then call layOut(), so pieces_ is the source
 * and text_ only its display. For a text that appears letter by letter, visibleLength_ counts the
 * letters shown so far. update() raises this count, and layOut() applies it again after a rebuild.
 */
#include "common/richtext.h"

#include <algorithm>
#include <cmath>

namespace {

// Softens the fully saturated colours that tables use for keywords. They keep their hue, but are only as bright as the
// text around them, and dark if this text is dark. Magenta becomes violet and yellow becomes gold.
Colour softenedColour(Colour colour, Colour textColour)
{
    // The hue is measured in sixths of the colour circle: red is 0, green 2 and blue 4. For light
    // text, (255, 120, 0) has the hue 0.47 and becomes (244, 180, 123).
    const double r = colour.r / 255.0, g = colour.g / 255.0, b = colour.b / 255.0;
    const double highest = std::max({r, g, b}), range = highest - std::min({r, g, b});
    if (range < 0.7)
        return colour; // not saturated, so it can stay
    double hue = 0;
    if (highest == r)
        hue = (g - b) / range;
    else if (highest == g)
        hue = 2 + (b - r) / range;
    else
        hue = 4 + (r - g) / range;
    // Reds with more blue than green come out negative. (255, 0, 153) gives -0.6, which becomes
    // 5.4; without this step it would miss the magenta range below.
    if (hue < 0)
        hue += 6;
    if (hue > 4.6 && hue < 5.5)
        hue = 4.6;
    else if (hue > 0.75 && hue < 1.1)
        hue = 0.75; // yellow becomes gold
    const bool isTextDark = textColour.r + textColour.g + textColour.b < 300;
    const double light = isTextDark ? 0.38 : 0.72, strength = isTextDark ? 0.62 : 0.85;
    const double spread = strength * std::min(light, 1 - light);
    const auto channel = [&](double turn) {
        const double k = std::fmod(turn + 2 * hue, 12);
        return static_cast<int>(std::lround(255 * (light - spread * std::max(-1.0, std::min({k - 3, 9 - k, 1.0})))));
    };
    return {channel(0), channel(8), channel(4), colour.a};
}

} // namespace

Ref<richText> richText::create(double fontSize, Colour colour, Size size, double rowSpace)
{
    return make<richText>(fontSize == 30 ? 29.5 : fontSize, colour, size, std::floor(rowSpace));
}

richText::richText(double fontSize, Colour colour, Size size, double rowSpace)
    : text_(make<RichText>(size.width, fontSize)), colour_(colour), fontSize_(fontSize), rowSpace_(rowSpace),
      maxWidth_(size.width)
{
    Node::setSize(size);
    text_->setSpacing(0, rowSpace);
    // The text hangs from its top left corner, which layOut() puts at the top of the box, so the
    // first row stays at the top whatever the height.
    text_->setAnchor(0, 1);
    add(text_);
    setUpdating(true);
    layOut();
}

void richText::layOut()
{
    text_->clear();
    for (const RichText::Piece& piece : pieces_)
        text_->add(piece);
    if (adaptsHeight_)
        Node::setSize(Size{width(), std::max(fontSize_, text_->height())});
    // maxWidth_ keeps the width from creation, so a box that has shrunk around a short text can
    // grow again for a longer one, but not beyond that width.
    if (adaptsWidth_)
        Node::setSize(Size{std::min(maxWidth_, text_->naturalWidth()), height()});
    // This must follow the resizing above, because the position depends on the new height.
    text_->setPosition(0, height());
    text_->setVisibleLength(revealing_ ? visibleLength_ : std::string::npos);
    // If all 10 letters are visible and 3 are added, update() goes on with the 11th and calls
    // done_ again after the 13th.
    if (revealing_ && visibleLength_ < text_->length()) // text was added after everything had appeared
        finished_ = false;
}

void richText::clear()
{
    pieces_.clear();
    visibleLength_ = 0;
    layOut();
}

// Only adds to pieces_; the caller must call layOut() afterwards.
void richText::append(std::string_view text, Colour colour)
{
    std::string plain(text);
    std::ranges::replace(plain, '\r', '\n');
    if (!plain.empty())
        pieces_.push_back({.text = plain, .colour = colour, .size = fontSize_});
}

void richText::setStringWithKeyword(std::string_view text, const Keywords& keywords)
{
    pieces_.clear();
    visibleLength_ = 0; // if the text appears letter by letter, it starts again with its first letter
    Keywords literal = keywords;
    // The position moves past the "%" that stays, so "%%%%" becomes "%%" and not "%".
    for (auto& [word, colour] : literal)
        for (std::size_t at = 0; (at = word.find("%%", at)) != word.npos; ++at)
            word.erase(at, 1);
    // Each round cuts off the text up to and including the nearest keyword. With the keywords
    // "fire" and "fire damage", "10 fire damage now" becomes "10 ", "fire damage" and " now".
    while (!text.empty()) {
        std::size_t first = text.npos, length = 0;
        Colour colour;
        for (const auto& [word, wordColour] : literal) {
            // An empty keyword would match at the start with length 0, and the loop would never
            // end.
            const std::size_t at = word.empty() ? text.npos : text.find(word);
            if (at < first || (at == first && at != text.npos && word.size() > length))
                first = at, length = word.size(), colour = wordColour;
        }
        append(text.substr(0, first), colour_);
        if (first == text.npos)
            break;
        append(text.substr(first, length), softenedColour(colour, colour_));
        text.remove_prefix(first + length);
    }
    layOut();
}

// Searches each piece by itself, so a placeholder that is split between two colours isn't found.
// Repeated calls fill repeated placeholders from left to right: "@ + @" with "1" and then "2"
// becomes "1 + 2".
void richText::replace(std::string_view placeholder, std::string_view with)
{
    for (RichText::Piece& piece : pieces_)
        if (const std::size_t at = placeholder.empty() ? piece.text.npos : piece.text.find(placeholder);
            at != piece.text.npos) {
            piece.text.replace(at, placeholder.size(), with);
            return layOut();
        }
}

void richText::addText(std::string_view text, Colour colour)
{
    append(text, colour);
    layOut();
}

void richText::addWidget(const Ref<Node>& node)
{
    pieces_.push_back({.node = node});
    layOut();
}

void richText::enableOutline(Colour colour, double width)
{
    text_->setOutline(width, colour);
    layOut();
}

void richText::setAdditionalKerning(double kerning)
{
    text_->setSpacing(kerning, rowSpace_);
    layOut();
}

void richText::adaptHeight()
{
    adaptsHeight_ = true;
    layOut();
}

void richText::adaptWidth()
{
    adaptsWidth_ = true;
    layOut();
}

std::string richText::text() const { return text_->plainText(); }

// --- letter by letter ---

void richText::showOneByOne(double interval, std::function<void()> done)
{
    interval_ = interval;
    done_ = std::move(done);
    sinceLastLetter_ = 0;
    visibleLength_ = 0;
    finished_ = false;
    revealing_ = true;
    text_->setVisibleLength(0);
}

void richText::update(double dt)
{
    // The time is added last in this condition, so it doesn't run while the text is empty or
    // finished. At most one letter appears per call: with an interval of 0.05 and steps of 0.03
    // seconds, one appears at every second call.
    if (!revealing_ || finished_ || text_->length() == 0 || (sinceLastLetter_ += dt) <= interval_)
        return;
    sinceLastLetter_ = 0;
    text_->setVisibleLength(++visibleLength_);
    if (visibleLength_ >= text_->length())
        showAtOnce();
}

void richText::showAtOnce()
{
    // Must be set before done_ is called. Otherwise a call of isFinish() from there would come
    // back here and call done_ again.
    finished_ = true;
    visibleLength_ = text_->length();
    text_->setVisibleLength(std::string::npos);
    if (const auto done = done_) // a copy, because the call may delete this node
        done();
}

bool richText::isFinish()
{
    if (finished_)
        return true;
    showAtOnce();
    return false;
}

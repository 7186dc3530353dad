/*
 * Text is drawn in two stages here. A change that can move letters runs layOut() at once, which
 * breaks the text into lines, fits them into the box and sets the node's size. A change of looks
 * only sets builtScale_ to 0, and the next draw() then lets buildBatches() turn the lines into
 * textured triangles, layer by layer. The same happens when the screen's pixels per point change.
 * The two picture-based labels keep no triangles: they look up a part of their picture for each
 * character whenever they are drawn.
 */
#include "engine/label.h"

#include "base/json.h"
#include "base/log.h"
#include "base/utf8.h"
#include "engine/files.h"
#include "engine/screen.h"
#include "engine/texture.h"

#include <algorithm>
#include <map>

namespace engine {

Label::Label(std::string_view text, double fontSize, Colour colour) : colour_(colour), bottomColour_(colour)
{
    setAnchor(0.5, 0.5);
    style_.size = fontSize;
    text_ = text;
    characters_ = base::utf8::toUtf32(text);
    layOut();
}

void Label::setText(std::string_view text)
{
    // Setting the same text again changes nothing, not even a visible length that was set for a
    // typewriter effect. A new text is shown in full.
    if (text == text_)
        return;
    text_ = text;
    characters_ = base::utf8::toUtf32(text);
    visibleLength_ = std::string::npos;
    layOut();
}

void Label::setFontSize(double size)
{
    style_.size = std::clamp(size, 1.0, 300.0);
    layOut();
}

void Label::setColour(Colour top, Colour bottom)
{
    // The colours are stored in the corners of the triangles and do not affect line widths, so new
    // triangles are enough.
    colour_ = top;
    bottomColour_ = bottom;
    builtScale_ = 0;
}

void Label::setSlant(double degrees)
{
    // At 60 degrees, the tangent in addGlyph() is about 1.7. Towards 90 degrees it would grow
    // without limit.
    slant_ = std::clamp(degrees, -60.0, 60.0);
    builtScale_ = 0;
}

void Label::setOutline(double width, Colour colour)
{
    // The outline takes its width from the box on both sides, so the text may have to wrap
    // differently.
    style_.outline = std::max(0.0, width);
    outlineColour_ = colour;
    layOut();
}

void Label::setShadow(Vec2 offset, Colour colour)
{
    shadow_ = offset;
    shadowColour_ = colour;
    builtScale_ = 0;
}

void Label::setBold(bool bold)
{
    style_.bold = bold;
    builtScale_ = 0;
}

void Label::setSpacing(double characters, double lines)
{
    style_.spacing = characters;
    style_.lineSpacing = lines;
    layOut();
}

void Label::setBox(Size box)
{
    box_ = box;
    layOut();
}

void Label::setAlign(Align horizontal, Align vertical)
{
    horizontalAlign_ = horizontal;
    verticalAlign_ = vertical;
    layOut();
}

void Label::setFit(Fit fit)
{
    fit_ = fit;
    layOut();
}

void Label::setVisibleLength(std::size_t characters)
{
    // The lines stay as they are, so words do not jump to another line while a typewriter effect
    // goes on.
    visibleLength_ = characters;
    builtScale_ = 0;
}

double Label::naturalWidth() const
{
    // Measures characters_, not fittedText_, so a text that was cut off still reports its full
    // width.
    double width = 0;
    for (const TextLine& line : breakText(characters_, style_))
        width = std::max(width, line.width);
    return width + style_.outline * 2;
}

// Makes the lines of a centred text about equally long, so that the last line is not just a single word.
void Label::balanceLines(double room)
{
    constexpr double precision = 4; // in points
    // A binary search for the smallest width that keeps the number of lines. `fits` starts as the
    // full room and only moves to widths that passed the test. With a room of 200, the first width
    // tried is 150, and the search ends after five halvings, when the bounds are about 3 points
    // apart.
    double tooNarrow = room / 2, fits = room;
    while (fits - tooNarrow > precision) {
        const double middle = (fits + tooNarrow) / 2;
        const std::vector<TextLine> lines = breakText(fittedText_, style_, middle);
        const bool sameLineCount = lines.size() == lines_.size()
            && std::ranges::all_of(lines, [&](const TextLine& line) { return line.width <= middle; });
        (sameLineCount ? fits : tooNarrow) = middle;
    }
    // The last width tried may have been too narrow, so the text is broken once more at the width
    // that fits.
    lines_ = breakText(fittedText_, style_, fits);
}

void Label::layOut()
{
    builtScale_ = 0;
    // Undoes the previous fit, so that a text that was shrunk or cut off gets its full size and
    // length back when the box becomes wider.
    textScale_ = 1;
    fittedText_ = characters_;
    // Without a box width, this is 0, which turns off wrapping, shrinking and cutting.
    const double room = std::max(0.0, box_.width - style_.outline * 2);
    lines_ = breakText(fittedText_, style_, fit_ == Fit::Wrap ? room : 0);
    if (horizontalAlign_ == Align::Middle && fit_ == Fit::Wrap && lines_.size() > 1)
        balanceLines(room);
    double textWidth = 0;
    for (const TextLine& line : lines_)
        textWidth = std::max(textWidth, line.width);
    if (fit_ == Fit::Shrink && room > 0 && textWidth > room) {
        // A text 200 wide in a room of 150 gets the scale 0.75. The font size itself does not
        // change.
        textScale_ = room / textWidth;
        textWidth = room;
    } else if (fit_ == Fit::Cut && room > 0 && textWidth > room) {
        // Only the first line remains, even if the text had several.
        fittedText_ = fittedText_.substr(0, lines_.front().to);
        do {
            // Each round drops one character before the "…": "Hello" becomes "Hell…", then "Hel…".
            // The size test keeps the subtraction below from going under 0 when the text is just
            // "…".
            const bool hasEllipsis = fittedText_.ends_with(U'…') && fittedText_.size() > 1;
            fittedText_ = fittedText_.substr(0, fittedText_.size() - 1 - hasEllipsis) + U"…";
            lines_ = breakText(fittedText_, style_);
        } while (lines_.front().width > room && fittedText_.size() > 1);
        textWidth = lines_.front().width;
    }
    const double count = static_cast<double>(lines_.size());
    // Spacing is added only between lines: three lines of height 24 with a spacing of 2 are 76
    // high.
    const double textHeight = (font().lineHeight(style_.size) * count + style_.lineSpacing * (count - 1)) * textScale_;
    // This must be Node's setSize(). The label's own version calls setBox(), which would call
    // layOut() again without end.
    Node::setSize({box_.width > 0 ? box_.width : textWidth + style_.outline * 2,
        box_.height > 0 ? box_.height : textHeight + style_.outline * 2});
}

void Label::addGlyph(const Glyph& glyph, Vec2 start, Gradient gradient, std::size_t firstBatch)
{
    // Such a glyph draws nothing, but addLayer() still moves on by its advance.
    if (!glyph.picture)
        return;
    const Picture& picture = *glyph.picture;
    glyphPictures_.push_back(glyph.picture);
    // A text consists of layers that are drawn one after the other: shadow, outline, and the text itself. Each layer
    // has its own batches, which start at index `firstBatch`.
    std::size_t at = firstBatch;
    // The search skips the batches of earlier layers, because a glyph that joined one of them
    // would be drawn too early, for example beneath the outline.
    while (at < batches_.size() && batches_[at].page->texture != picture.texture)
        ++at;
    if (at == batches_.size()) {
        const auto page = make<Picture>();
        page->texture = picture.texture;
        page->region = {0, 0, double(picture.texture->width()), double(picture.texture->height())};
        batches_.push_back({page, {}, {}});
    }
    Batch& batch = batches_[at];
    // The rest of a very long text is not drawn, because triangles refer to corners by 16-bit numbers.
    if (batch.corners.size() > 20000)
        return;
    const Rect& from = picture.region;
    const Vec2 low = start + glyph.offset * textScale_;
    const Vec2 high = low + Vec2{glyph.size.width, glyph.size.height} * textScale_;
    // The check above lets a batch grow to 20004 corners at most, so the index fits into 16 bits.
    const auto first = static_cast<std::uint16_t>(batch.corners.size());
    const double slant = std::tan(radians(slant_)), size = style_.size * textScale_;
    const auto add = [&](Vec2 place, double u, double v) {
        // The height of this corner within its character: 0 at the top, 1 at the bottom. Needed for the colour
        // gradient.
        const double down = std::clamp(0.85 - (place.y - start.y) / size, 0.0, 1.0);
        // At size 40, a corner 34 points above the baseline gives `down` = 0 and the top colour,
        // and a corner 6 points below it gives 1 and the bottom colour.
        const auto mixed = [down](int top, int bottom) {
            return static_cast<int>(std::lround(top + (bottom - top) * down));
        };
        const Colour colour{mixed(gradient.top.r, gradient.bottom.r), mixed(gradient.top.g, gradient.bottom.g),
            mixed(gradient.top.b, gradient.bottom.b), mixed(gradient.top.a, gradient.bottom.a)};
        // The lean grows with the height above the baseline, so points on the baseline stay in
        // place. At 45 degrees, a corner 10 points above it moves 10 points to the right.
        batch.corners.push_back({{place.x + (place.y - start.y) * slant, place.y},
            {from.x + from.width * u, from.y + from.height * v}, colour});
    };
    add(low, 0, 1);
    add({high.x, low.y}, 1, 1);
    add({low.x, high.y}, 0, 0);
    add(high, 1, 0);
    // Corners 1 and 2 are shared by both triangles of the rectangle.
    for (const int corner : {0, 1, 2, 2, 1, 3})
        batch.triangles.push_back(static_cast<std::uint16_t>(first + corner));
}

void Label::addLayer(double outline, Gradient gradient, Vec2 offset)
{
    const std::size_t firstBatch = batches_.size();
    const double lineDistance = (font().lineHeight(style_.size) + style_.lineSpacing) * textScale_;
    const double textHeight = lineDistance * static_cast<double>(lines_.size()) - style_.lineSpacing * textScale_;
    // `room` is negative if the text is larger than its box. A centred text then sticks out
    // equally on both sides.
    const auto spaceBefore = [](double room, Align align) {
        return align == Align::Start ? 0 : align == Align::Middle ? room / 2 : room;
    };
    const double spaceAbove = spaceBefore(height() - style_.outline * 2 - textHeight, verticalAlign_);
    const double top = height() - style_.outline - spaceAbove;
    // Lines start at whole pixels, because the letters would otherwise be blurred.
    const double pixel = screen::pixelsPerPoint();
    // With 2 pixels per point, 10.3 becomes 10.5.
    const auto toWholePixel = [pixel](double place) { return std::round(place * pixel) / pixel; };
    for (std::size_t row = 0; row < lines_.size(); ++row) {
        const TextLine& line = lines_[row];
        const double room = width() - style_.outline * 2 - line.width * textScale_;
        double x = toWholePixel(style_.outline + spaceBefore(room, horizontalAlign_));
        const double firstBaseline = top - font().ascent(style_.size) * textScale_;
        const double y = toWholePixel(firstBaseline - lineDistance * static_cast<double>(row));
        // `at` counts through the whole text, so the visible length continues from line to line.
        // The line's full width was used for the alignment, so letters do not move as more of them
        // appear.
        for (std::size_t at = line.from; at < line.to && at < visibleLength_; ++at) {
            if (at > line.from)
                x += (font().kerning(fittedText_[at - 1], fittedText_[at], style_.size) + style_.spacing) * textScale_;
            addGlyph(font().glyph(fittedText_[at], style_.size, outline, style_.bold),
                Vec2{x, y} + offset, gradient, firstBatch);
            // The advance does not depend on the outline, so the letters of all layers lie exactly
            // on each other.
            x += font().advance(fittedText_[at], style_.size) * textScale_;
        }
    }
}

void Label::buildBatches()
{
    batches_.clear();
    // Keeps the old glyphs in memory until the new ones have been requested, because most of them are used again.
    const std::vector<Ref<Picture>> before = std::move(glyphPictures_);
    glyphPictures_.clear();
    // The shadow uses the outline's width too, so it has the shape of the outlined text.
    if (!(shadow_ == Vec2{}))
        addLayer(style_.outline, {shadowColour_, shadowColour_}, shadow_);
    if (style_.outline > 0)
        addLayer(style_.outline, {outlineColour_, outlineColour_}, {});
    addLayer(0, {colour_, bottomColour_}, {});
    builtScale_ = screen::pixelsPerPoint();
}

void Label::draw(Canvas& canvas)
{
    if (builtScale_ != screen::pixelsPerPoint())
        buildBatches();
    for (const Batch& batch : batches_)
        canvas.mesh(batch.page.get(), batch.corners, batch.triangles);
}

void Label::copyProperties(const Node& from)
{
    // The cast is not checked, so `from` must be a Label. Lines and triangles are not copied,
    // because layOut() computes them from the copied properties.
    const auto& other = static_cast<const Label&>(from);
    Widget::copyProperties(from);
    text_ = other.text_;
    characters_ = other.characters_;
    style_ = other.style_;
    colour_ = other.colour_;
    bottomColour_ = other.bottomColour_;
    slant_ = other.slant_;
    outlineColour_ = other.outlineColour_;
    shadowColour_ = other.shadowColour_;
    shadow_ = other.shadow_;
    box_ = other.box_;
    horizontalAlign_ = other.horizontalAlign_;
    verticalAlign_ = other.verticalAlign_;
    fit_ = other.fit_;
    layOut();
}

// --- AtlasLabel ---

AtlasLabel::AtlasLabel(std::string_view text, std::string_view picture, Size cell, char32_t first)
    : picture_(pictures().get(picture)), cell_(cell), first_(first)
{
    setAnchor(0.5, 0.5);
    setText(text);
}

void AtlasLabel::setText(std::string_view text)
{
    text_ = text;
    setSize(cell_.width * static_cast<double>(base::utf8::length(text)), cell_.height);
}

void AtlasLabel::draw(Canvas& canvas)
{
    // At least 1, because the cell number is divided by it in the loop.
    const int columns = std::max(1, static_cast<int>(picture_->region.width / cell_.width));
    double x = 0;
    for (const char32_t character : base::utf8::toUtf32(text_)) {
        // If the first character is '0' and the picture has 5 columns, '7' is cell 7, in column 2
        // of row 1. Characters before the first one or below the picture's last row are not drawn,
        // but still take up a cell's width.
        const int cell = static_cast<int>(character) - static_cast<int>(first_);
        const Rect part{cell % columns * cell_.width, cell / columns * cell_.height, cell_.width, cell_.height};
        if (cell >= 0 && part.y + part.height <= picture_->region.height + 0.5)
            canvas.picture(*picture_, part, {x, 0, cell_.width, cell_.height});
        x += cell_.width;
    }
}

// --- BitmapLabel ---

BitmapLabel::BitmapLabel(std::string_view text, std::string_view font) : font_(font)
{
    // Shared by all labels. A missing font is stored as an empty value, so its file is looked for
    // and the warning logged only once.
    static std::map<std::string, Value, std::less<>> known;
    auto found = known.find(font);
    if (found == known.end()) {
        const auto file = files::read(font);
        if (!file)
            base::logWarning("%s: this bitmap font is missing, so its texts are shown in the normal font", font);
        found = known.emplace(font, file ? base::readJson(*file, font) : Value()).first;
    }
    description_ = found->second;
    picture_ = pictures().get(description_["picture"].view("fonts/none.png"));
    setAnchor(0.5, 0.5);
    setText(text);
}

Value BitmapLabel::glyph(char32_t character) const
{
    std::string name;
    base::utf8::append(name, character);
    return description_["glyphs"][name];
}

void BitmapLabel::setText(std::string_view text)
{
    text_ = text;
    // Without a description, a child label shows the text. It is found again by its name, so later
    // calls change it instead of adding another one.
    if (!description_.isRecord()) {
        constexpr std::string_view name = "#plain";
        Node* found = find(name);
        Label& plain = found ? dynamic_cast<Label&>(*found) : create<Label>("", 40);
        plain.setName(name);
        plain.setBold(true);
        plain.setOutline(3);
        plain.setText(text);
        setSize(plain.size());
        plain.setPosition(width() / 2, height() / 2);
        return;
    }
    double width = 0;
    // The advance, or the width if there is none. draw() must move on by the same distance, or the
    // text would not match the label's size.
    for (const char32_t character : base::utf8::toUtf32(text))
        width += glyph(character)[4].number(glyph(character)[2].number());
    setSize(width, description_["height"].number());
}

void BitmapLabel::draw(Canvas& canvas)
{
    double x = 0;
    for (const char32_t character : base::utf8::toUtf32(text_)) {
        const Value cell = glyph(character);
        const Rect part{cell[0].number(), cell[1].number(), cell[2].number(), cell[3].number()};
        // A glyph without a width can serve as a space: [0, 0, 0, 0, 12] draws nothing and moves
        // on by 12.
        if (part.width > 0)
            canvas.picture(*picture_, part, {x, 0, part.width, part.height});
        x += cell[4].number(part.width);
    }
}

// The constructor gets everything it needs to work out the size again.
Ref<Node> AtlasLabel::createSameType() const { return make<AtlasLabel>(text_, picture_->name, cell_, first_); }

} // namespace engine

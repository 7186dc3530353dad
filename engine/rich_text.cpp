/*
 * Turns a list of text and node pieces into wrapped, aligned lines of child nodes. Each setter
 * here stores its value and then calls layOut(), which throws away the previous labels and builds
 * all lines again. layOut() asks atoms() for the smallest unbreakable parts with their widths,
 * chooses the line breaks, and hands each line to placeLine(), which creates the labels and adds
 * the nodes. Atoms refer to pieces by index, so the pieces must not change during a layout.
 */
#include "engine/rich_text.h"

#include "base/utf8.h"

namespace engine {

RichText::RichText(double width, double fontSize) : width_(width) { style_.size = fontSize; }

void RichText::add(Piece piece)
{
    pieces_.push_back(std::move(piece));
    layOut();
}

void RichText::clear()
{
    pieces_.clear();
    layOut();
}

void RichText::replace(std::size_t index, Piece piece)
{
    // at() throws std::out_of_range for a wrong index, before anything has changed.
    pieces_.at(index) = std::move(piece);
    layOut();
}

std::string RichText::plainText() const
{
    std::string all;
    for (const Piece& piece : pieces_)
        all += piece.text;
    return all;
}

void RichText::setSize(Size box)
{
    width_ = box.width;
    fixedHeight_ = box.height;
    layOut();
}

void RichText::setFixedHeight(double height)
{
    fixedHeight_ = height;
    layOut();
}

void RichText::setOutline(double width, Colour colour)
{
    style_.outline = width;
    outlineColour_ = colour;
    layOut();
}

void RichText::setSpacing(double characters, double lines)
{
    style_.spacing = characters;
    style_.lineSpacing = lines;
    layOut();
}

void RichText::setAlign(Align horizontal)
{
    horizontalAlign_ = horizontal;
    layOut();
}

void RichText::setVisibleLength(std::size_t characters)
{
    // Line breaks are still computed from the whole text, so characters that are already visible
    // do not move when more appear.
    visibleLength_ = characters;
    layOut();
}

std::size_t RichText::length() const
{
    std::size_t count = 0;
    // A node counts as one character, because placeLine() also uses up one for it.
    for (const Piece& piece : pieces_)
        count += piece.node ? 1 : base::utf8::length(piece.text);
    return count;
}

double RichText::naturalWidth() const
{
    double widest = 0, line = 0;
    for (const Atom& atom : atoms()) {
        // A line end starts again at 0, so "ab\nabc" yields the width of "abc".
        line = atom.endsLine ? 0 : line + atom.width;
        widest = std::max(widest, line);
    }
    return widest;
}

std::vector<RichText::Atom> RichText::atoms() const
{
    std::vector<Atom> all;
    for (std::size_t at = 0; at < pieces_.size(); ++at) {
        const Piece& piece = pieces_[at];
        if (piece.node) {
            all.push_back({at, 0, piece.node->width() * piece.node->scaleX(), false});
            continue;
        }
        char32_t before = 0;
        for (const char32_t character : base::utf8::toUtf32(piece.text)) {
            const bool ends = character == '\n' || character == '\r';
            // "\r\n" within a piece gives one line end: the '\r' creates it, and the '\n' after it
            // is skipped.
            if (!(character == '\n' && before == '\r')) {
                const double width = ends ? 0 : font().advance(character, fontSizeOf(piece)) + style_.spacing;
                all.push_back({at, character, width, ends});
            }
            before = character;
        }
    }
    return all;
}

void RichText::layOut()
{
    for (const Piece& piece : pieces_)
        if (piece.node && piece.node->parent() == this)
            piece.node->detach(); // not remove(), so that its actions continue
    // Removes the old labels, and also nodes whose piece was replaced or cleared, because the loop
    // above no longer finds those.
    removeChildren();
    const std::vector<Atom> all = atoms();
    std::size_t charactersLeft = visibleLength_;
    lineCount_ = 0;
    double top = 0;
    // The lines are first placed below y = 0, because the total height is not known yet. At the end, all lines are
    // moved up by the total height.
    const auto finish = [&](std::size_t from, std::size_t to) {
        top -= placeLine(all, from, to, top, charactersLeft) + style_.lineSpacing;
        ++lineCount_;
    };
    std::size_t from = 0, breakAt = 0;
    double sum = 0;
    for (std::size_t at = 0; at < all.size(); ++at) {
        if (all[at].endsLine) {
            finish(from, at);
            from = breakAt = at + 1;
            sum = 0;
            continue;
        }
        const char32_t previous = at > from ? all[at - 1].character : 0, character = all[at].character;
        // A line may always break before and after a node; between two characters,
        // mayBreakBetween() decides.
        if (at > from && (!previous || !character || mayBreakBetween(previous, character)))
            breakAt = at;
        sum += all[at].width;
        // The first atom of a line stays even if it is too wide, as the loop would otherwise not
        // advance. A space may stick out, so it does not cause a break itself. The 0.01 absorbs
        // rounding errors.
        if (width_ <= 0 || sum <= width_ + 0.01 || at == from || character == ' ')
            continue;
        // The line has no allowed break, for example in a very long word, so it is broken before
        // the atom that no longer fits.
        if (breakAt == from)
            breakAt = at;
        finish(from, breakAt);
        // Goes back to the break and measures the rest again. If each atom is 1 wide, width_ is 5
        // and "aa bbb" may break after the space, the last b (at = 5) makes the sum 6. The line
        // gets atoms 0 to 2, and the next one starts at atom 3 with sum 1.
        at = from = breakAt;
        sum = all[at].width;
    }
    // An empty text still gets one line, but a line end at the very end of the text does not add
    // another.
    if (from < all.size() || all.empty())
        finish(from, all.size());
    // The last line has no spacing below it: two lines of height 20 with spacing 4 leave top at
    // -48, so the height is 44.
    const double textHeight = fixedHeight_ > 0 ? fixedHeight_ : std::max(0.0, -top - style_.lineSpacing);
    // Calls the base class directly, because this class's setSize() would start another layout
    // without end.
    Node::setSize({width_ > 0 ? width_ : naturalWidth(), textHeight});
    for (const Ref<Node>& child : children())
        child->setY(child->y() + textHeight);
}

double RichText::placeLine(const std::vector<Atom>& all, std::size_t from, std::size_t to, double top,
    std::size_t& charactersLeft)
{
    // An empty line is as high as a line of the default font size.
    double textHeight = from == to ? font().lineHeight(style_.size) : 0, lineHeight = 0, lineWidth = 0;
    for (std::size_t at = from; at < to; ++at) {
        const Piece& piece = pieces_[all[at].piece];
        double& tallest = piece.node ? lineHeight : textHeight;
        tallest = std::max(tallest,
            piece.node ? piece.node->height() * piece.node->scaleY() : font().lineHeight(fontSizeOf(piece)));
        lineWidth += all[at].width;
    }
    // Text height is kept apart from line height for the centring: with a picture of height 40 and
    // text of height 20, the text's bottom is 30 below the line's top.
    lineHeight = std::max(lineHeight, textHeight);
    // Texts and pictures are centred vertically in their line.
    const double textBottom = top - (lineHeight + textHeight) / 2;
    // Without a width, or if the line is too wide, no room is left, so the line starts at x = 0
    // for every alignment.
    const double room = std::max(0.0, width_ - lineWidth);
    double x = horizontalAlign_ == Align::Start ? 0 : horizontalAlign_ == Align::Middle ? room / 2 : room;
    for (std::size_t at = from; at < to;) {
        const Piece& piece = pieces_[all[at].piece];
        if (piece.node) {
            piece.node->setVisible(charactersLeft > 0);
            piece.node->setAnchor(0, 0);
            piece.node->setPosition(x, top - (lineHeight + piece.node->height() * piece.node->scaleY()) / 2);
            Node::add(piece.node);
            // Subtracts 1 only if the count is neither 0, which would wrap around, nor npos, which
            // means no limit.
            charactersLeft -= charactersLeft > 0 && charactersLeft != std::string::npos;
            x += all[at++].width;
            continue;
        }
        std::u32string run;
        double width = 0;
        // Neighbouring atoms of the same piece share one label.
        for (const std::size_t index = all[at].piece; at < to && all[at].piece == index; ++at) {
            run += all[at].character;
            width += all[at].width;
        }
        const std::size_t visible = std::min(charactersLeft, run.size());
        if (charactersLeft != std::string::npos)
            charactersLeft -= visible;
        Label& label = create<Label>(base::utf8::fromUtf32(run.substr(0, visible)), fontSizeOf(piece), piece.colour);
        const double outline = piece.outline >= 0 ? piece.outline : style_.outline;
        label.setOutline(outline, outlineColour_);
        label.setSpacing(style_.spacing);
        label.setAnchor(0, 0);
        // Atom widths do not include the outline, so the label is shifted by it and x is not
        // advanced for it.
        label.setPosition(x - outline, textBottom - outline);
        // Advances by the full width, including characters that are still hidden.
        x += width;
    }
    return lineHeight;
}

void RichText::copyProperties(const Node& from)
{
    const auto& other = static_cast<const RichText&>(from);
    Widget::copyProperties(from);
    style_ = other.style_;
    outlineColour_ = other.outlineColour_;
    width_ = other.width_;
    fixedHeight_ = other.fixedHeight_;
    horizontalAlign_ = other.horizontalAlign_;
    pieces_ = other.pieces_;
    // A node has only one parent, so the copy needs its own nodes before layOut() adds them;
    // otherwise it would take those of the original.
    for (Piece& piece : pieces_)
        if (piece.node)
            piece.node = piece.node->clone();
    layOut();
}

} // namespace engine

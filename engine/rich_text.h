// A text that consists of several pieces, which can have different colours and sizes. Pieces can also be pictures and
// other nodes. The text wraps at a fixed width, and its height depends on the number of lines.
#pragma once

#include "engine/label.h"

namespace engine {

class RichText : public Widget {
public:
    struct Piece {
        std::string text = {};
        Colour colour = {};
        double size = 0;        // 0: the font size that was passed to the constructor
        double outline = -1;    // below 0: the outline that setOutline() has set for the whole text
        Ref<Node> node = {};    // a picture or another node, which is shown instead of a text
    };

    explicit RichText(double width = 0, double fontSize = 20); // width 0: lines do not wrap
    void add(Piece piece);
    void add(std::string_view text, Colour colour = {}) { add(Piece{.text = std::string(text), .colour = colour}); }
    void clear();
    const std::vector<Piece>& pieces() const { return pieces_; }
    void replace(std::size_t index, Piece piece); // replaces one piece; `index` counts from 0
    std::string plainText() const;

    void setSize(Size box) override; // lines wrap at the box's width; with height 0, the box is as high as the text
    using Node::setSize;
    // Sets the height of the text's box, and places the text at its top. 0: the box is as high as the text.
    void setFixedHeight(double height);
    void setOutline(double width, Colour colour = Colour::hex(0x2a1f33));
    void setSpacing(double characters, double lines); // added between characters and between lines, in points
    void setAlign(Align horizontal);
    double naturalWidth() const; // the text's width without wrapping
    std::size_t lineCount() const { return lineCount_; }

    // Shows only the first `characters` characters, for a typewriter effect.
    void setVisibleLength(std::size_t characters);
    std::size_t length() const;

protected:
    Ref<Node> createSameType() const override { return make<RichText>(); }
    Size requestedSize() const override { return {width_, fixedHeight_}; }
    void copyProperties(const Node& from) override;
    void copyChildren(const Node&) override {} // does nothing, because layOut() creates the children

private:
    // A part of the text that is never broken into two lines: a character, or a picture or other node that is shown
    // instead of a text.
    struct Atom {
        std::size_t piece; // the piece's index
        char32_t character; // 0 for a node
        double width;
        bool endsLine;
    };
    double fontSizeOf(const Piece& piece) const { return piece.size > 0 ? piece.size : style_.size; }
    std::vector<Atom> atoms() const;
    void layOut();
    double placeLine(const std::vector<Atom>& atoms, std::size_t from, std::size_t to, double top,
        std::size_t& charactersLeft);

    std::vector<Piece> pieces_;
    TextStyle style_;
    Colour outlineColour_ = Colour::hex(0x2a1f33);
    double width_, fixedHeight_ = 0;
    Align horizontalAlign_ = Align::Start;
    std::size_t visibleLength_ = std::string::npos, lineCount_ = 0;
};

} // namespace engine

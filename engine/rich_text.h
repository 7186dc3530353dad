// Text in which colours, sizes, pictures and other nodes change from piece to piece, wrapped
// to a fixed width; its height follows.
#pragma once

#include "engine/label.h"

namespace engine {

class RichText : public Widget {
public:
    struct Piece {
        std::string text = {};
        Colour colour = {};
        double size = 0;        // 0: the text's own
        double outline = -1;    // less than 0: the text's own
        Ref<Node> node = {};    // instead of text: a picture or any other, at its size
    };

    explicit RichText(double width = 0, double fontSize = 20); // width 0: one line for each paragraph
    void add(Piece piece);
    void add(std::string_view text, Colour colour = {}) { add(Piece{.text = std::string(text), .colour = colour}); }
    void clear();
    const std::vector<Piece>& pieces() const { return pieces_; }
    void replace(std::size_t piece, Piece with); // other text or colour, same place
    std::string plainText() const;

    void setSize(Size box) override; // a width to wrap in, and a fixed height or 0
    using Node::setSize;
    void setFixedHeight(double height); // of a box at whose top the text begins; 0: as high as the text
    void setOutline(double width, Colour colour = Colour::hex(0x2a1f33));
    void setSpacing(double between, double lines);
    void setAlign(Align across);
    double naturalWidth() const; // unwrapped
    std::size_t lines() const { return lineCount_; }

    void setShown(std::size_t characters); // as if somebody were typing
    std::size_t length() const;

protected:
    Ref<Node> blank() const override { return make<RichText>(); }
    Size askedSize() const override { return {width_, fixedHeight_}; }
    void copyLook(const Node& from) override;
    void copyChildren(const Node&) override {} // they come from the pieces

private:
    struct Atom {
        std::size_t piece;
        char32_t character; // 0 for pictures and nodes
        double width;
        bool endsLine;
    };
    double sizeOf(const Piece& piece) const { return piece.size > 0 ? piece.size : style_.size; }
    std::vector<Atom> atoms() const;
    void layOut();
    double placeLine(const std::vector<Atom>& atoms, std::size_t from, std::size_t to, double top, std::size_t& shown);

    std::vector<Piece> pieces_;
    TextStyle style_;
    Colour outlineColour_ = Colour::hex(0x2a1f33);
    double width_, fixedHeight_ = 0;
    Align across_ = Align::Start;
    std::size_t shown_ = std::string::npos, lineCount_ = 0;
};

} // namespace engine

// Text on the screen. setText() also updates the label's size.
#pragma once

#include "engine/canvas.h"
#include "engine/font.h"
#include "engine/widget.h"

namespace engine {

enum class Align { Start, Middle, End }; // Start: left or top; End: right or bottom

class Label : public Widget {
public:
    explicit Label(std::string_view text = {}, double fontSize = 20, Colour colour = {});

    void setText(std::string_view text);
    const std::string& text() const { return text_; }
    void setFontSize(double size);
    double fontSize() const { return style_.size; }
    void setColour(Colour colour) { setColour(colour, colour); }
    void setColour(Colour top, Colour bottom); // a gradient from top to bottom, the same in each line
    Colour colour() const { return colour_; }
    void setOutline(double width, Colour colour = Colour::hex(0x2a1f33)); // 0: no outline
    double outline() const { return style_.outline; }
    void setShadow(Vec2 offset, Colour colour = {0, 0, 0, 128}); // {}: no shadow
    void setBold(bool bold);
    void setSlant(double degrees);           // leans the text to the right, like italics
    void setSpacing(double characters, double lines = 0); // added between characters and between lines, in points
    const TextStyle& style() const { return style_; }

    // Sets the box in which the text is placed. The text wraps at the box's width. If the width or height is 0, the
    // label is as wide or as high as its text.
    void setBox(Size box);
    Size box() const { return box_; }
    void setAlign(Align horizontal, Align vertical = Align::Middle);
    Align align() const { return horizontalAlign_; }
    // Sets how a text is fitted into its box if it is too wide: it wraps, gets smaller, or is cut off and ends with
    // "…".
    enum class Fit { Wrap, Shrink, Cut };
    void setFit(Fit fit);

    double naturalWidth() const; // the text's width without wrapping
    std::size_t lineCount() const { return lines_.size(); }
    // Shows only the first `characters` characters of the text, for a typewriter effect.
    void setVisibleLength(std::size_t characters);
    std::size_t length() const { return characters_.size(); }

    void setSize(Size size) override { setBox(size); }
    using Node::setSize;
    void draw(Canvas& canvas) override;

protected:
    Ref<Node> createSameType() const override { return make<Label>(); }
    void copyProperties(const Node& from) override;
    Size requestedSize() const override { return box_; }

private:
    // The glyphs that are in the same texture. They are drawn together, as triangles.
    struct Batch {
        Ref<Picture> page; // shows the whole texture
        std::vector<Vertex> corners;
        std::vector<std::uint16_t> triangles;
    };
    void layOut();
    void balanceLines(double room);
    void buildBatches();
    struct Gradient {
        Colour top, bottom;
    };
    void addLayer(double outline, Gradient gradient, Vec2 offset);
    void addGlyph(const Glyph& glyph, Vec2 start, Gradient gradient, std::size_t firstBatch);

    std::string text_;
    std::u32string characters_; // text_ in UTF-32
    std::u32string fittedText_; // the text that is drawn: characters_, or less if the text was cut off
    TextStyle style_;
    double textScale_ = 1;
    Colour colour_, bottomColour_, outlineColour_, shadowColour_;
    double slant_ = 0;
    Vec2 shadow_;
    Size box_;
    Align horizontalAlign_ = Align::Middle, verticalAlign_ = Align::Middle;
    Fit fit_ = Fit::Wrap;
    std::vector<TextLine> lines_;
    std::vector<Batch> batches_;
    std::vector<Ref<Picture>> glyphPictures_; // the glyphs of the current text, so that they stay in memory
    std::size_t visibleLength_ = std::string::npos;
    double builtScale_ = 0; // screen::pixelsPerPoint() when batches_ was built; 0: it must be built again
};

// Text whose characters are cells of one picture, all of the same size. The first cell contains the character `first`,
// the next cells the characters that follow it in Unicode.
class AtlasLabel : public Widget {
public:
    AtlasLabel(std::string_view text, std::string_view picture, Size cell, char32_t first);
    void setText(std::string_view text);
    const std::string& text() const { return text_; }
    void draw(Canvas& canvas) override;

protected:
    Ref<Node> createSameType() const override;

private:
    std::string text_;
    Ref<Picture> picture_;
    Size cell_;
    char32_t first_;
};

// Text in a bitmap font: a picture with all glyphs, and a JSON file that describes it:
// {"picture": "fonts/damage.png", "height": 46, "glyphs": {"0": [x, y, width, height, advance], ...}}
// "advance" is the distance to the next character; if it is missing, the width is used. If the file is missing, the
// text is shown in the normal font.
class BitmapLabel : public Widget {
public:
    BitmapLabel(std::string_view text, std::string_view font);
    void setText(std::string_view text);
    const std::string& text() const { return text_; }
    void draw(Canvas& canvas) override;

protected:
    Ref<Node> createSameType() const override { return make<BitmapLabel>(text_, font_); }

private:
    Value glyph(char32_t character) const;
    std::string text_, font_;
    Value description_;
    Ref<Picture> picture_;
};

} // namespace engine

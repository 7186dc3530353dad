// The one font for everything: "fonts/wqyhei.ttf" where it is delivered, else a font of the
// system that has Chinese. Measures do not depend on the window; glyphs are drawn as sharp as
// the window shows them.
#pragma once

#include "engine/picture.h"

#include <memory>
#include <string_view>
#include <vector>

namespace engine {

struct Glyph {
    base::Ref<Picture> picture; // null for blanks
    Vec2 offset;                // of its lower left corner from the pen, in points
    Size size;                  // in points
};

class Font {
public:
    virtual ~Font() = default;

    virtual double advance(char32_t character, double size) = 0;
    virtual double kerning(char32_t left, char32_t right, double size) = 0;
    virtual double ascent(double size) const = 0; // from the base line to the top of a line
    virtual double lineHeight(double size) const = 0;
    // `outline` is how far, in points, the outlined form reaches beyond the plain one; 0 for the plain one.
    virtual const Glyph& glyph(char32_t character, double size, double outline, bool bold) = 0;
    virtual void releaseUnused() = 0;
};

Font& font();

struct TextStyle {
    double size = 20;
    double outline = 0;
    double spacing = 0;     // added between characters; may be negative
    double lineSpacing = 0; // added between lines
    bool bold = false;
};

// A line of a text: its characters, without the blanks at its end, and its width.
struct TextLine {
    std::size_t from, to;
    double width;
};

// Breaks at line ends, and where a width is given also between words and between Chinese
// characters, but not before closing or after opening punctuation.
std::vector<TextLine> breakText(std::u32string_view text, const TextStyle& style, double width = 0);
// Whether a line may end between these two characters.
bool mayBreakBetween(char32_t left, char32_t right);

} // namespace engine

/*
 * Measures and paints characters with FreeType and splits texts into lines. Widths come from
 * unscaled font units, so line breaks do not depend on the window's resolution, while glyphs are
 * painted and cached for each pixel size. breakText() measures through the single object behind
 * font(). That object's face, stroker and caches have no lock, so calls must not overlap on
 * several threads.
 */
#include "engine/font.h"

#include "base/log.h"
#include "base/utf8.h"
#include "engine/files.h"
#include "engine/screen.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>
#include <stdexcept>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace engine {

namespace {

constexpr const char* systemFonts[] = {"/usr/share/fonts/truetype/wqy/wqy-zenhei.ttc",
    "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc", "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc",
    "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"};

// Returns the font files in the order in which they are tried. The font that is delivered with the game comes first.
std::vector<std::string> fontFiles()
{
    std::vector<std::string> all(std::begin(systemFonts), std::end(systemFonts));
    if (const std::string delivered = files::find("fonts/wqyhei.ttf"); !delivered.empty())
        all.insert(all.begin(), delivered);
    return all;
}

class FreeTypeFont : public Font {
public:
    FreeTypeFont()
    {
        if (FT_Init_FreeType(&library_) != 0)
            throw std::runtime_error("cannot initialize the font library FreeType");
        // The first file that opens serves all characters. Later files are not consulted for
        // characters that it lacks.
        for (const std::string& path : fontFiles())
            if (open(path))
                break;
        if (!face_)
            throw std::runtime_error("cannot find a font: install the package fonts-wqy-zenhei");
        FT_Stroker_New(library_, &stroker_);
        // With 1000 units per em, an advance of 500 units becomes 0.5, which is 10 points at text
        // size 20.
        unitLength_ = 1.0 / face_->units_per_EM;
    }

    double advance(char32_t character, double size) override
    {
        const auto known = advances_.find(character);
        if (known != advances_.end())
            return known->second * size;
        double width = 0;
        // Control characters keep width 0 and are not looked up, so they cause no warning about
        // missing characters. The width is cached for text size 1, so one entry serves all sizes.
        if (character >= 0x20 && FT_Load_Glyph(face_, index(character), FT_LOAD_NO_SCALE) == 0)
            width = static_cast<double>(face_->glyph->advance.x) * unitLength_;
        return (advances_[character] = width) * size;
    }

    double kerning(char32_t left, char32_t right, double size) override
    {
        // Kerning matters only between Latin letters and signs, so other characters are skipped.
        if (!FT_HAS_KERNING(face_) || left < 0x21 || right < 0x21 || left >= 0x250 || right >= 0x250)
            return 0;
        FT_Vector kerning{};
        // Unscaled kerning does not depend on the pixel size that paint() has last set on the
        // shared face.
        FT_Get_Kerning(face_, index(left), index(right), FT_KERNING_UNSCALED, &kerning);
        return static_cast<double>(kerning.x) * unitLength_ * size;
    }

    double ascent(double size) const override { return size * 0.95; }
    double lineHeight(double size) const override { return size * 1.2; }

    const Glyph& glyph(char32_t character, double size, double outline, bool bold) override
    {
        const double scale = screen::pixelsPerPoint();
        // Rounding to eighths of a pixel lets nearly equal sizes share a glyph. Size 20 at 1.5
        // pixels per point is 30 pixels, stored as 240.
        const Key key{character, static_cast<int>(std::lround(size * scale * 8)),
            static_cast<int>(std::lround(outline * scale * 8)), bold, scale};
        // A std::map does not move its entries, so the returned reference survives later
        // insertions. It ends when releaseUnused() erases the entry.
        const auto [place, isNew] = glyphs_.try_emplace(key);
        if (isNew)
            place->second = paint(character, size * scale, outline * scale, bold, 1 / scale);
        return place->second;
    }

    void releaseUnused() override
    {
        // A count of 1 means that only this cache still holds the picture. Entries without a
        // picture stay.
        std::erase_if(glyphs_,
            [](const auto& entry) { return entry.second.picture && entry.second.picture->references() == 1; });
    }

private:
    struct Key {
        char32_t character;
        int size, outline; // in eighths of a pixel
        bool bold;
        // Pixels per point. After the window has been resized, a glyph with the same number of pixels has another size
        // in points, so it needs an entry of its own.
        double scale;
        auto operator<=>(const Key&) const = default;
    };

    bool open(const std::string& path)
    {
        if (!std::filesystem::exists(path))
            return false;
        // Opening even a large font is fast, because the file is mapped into memory and only small parts of it are
        // read.
        const bool opened = FT_New_Face(library_, path.c_str(), 0, &face_) == 0;
        if (opened && FT_IS_SCALABLE(face_))
            return true;
        if (opened)
            FT_Done_Face(face_);
        // The constructor tests face_ to see whether any font was opened, so a rejected file must
        // not leave a pointer behind.
        face_ = nullptr;
        base::logError("%s: this file cannot be read as a font, so another font is used", path);
        return false;
    }

    FT_UInt index(char32_t character)
    {
        // FreeType returns 0 for a character that the font lacks. Glyph 0 is the font's
        // replacement sign, which is then measured and painted like any other.
        const FT_UInt found = FT_Get_Char_Index(face_, character);
        if (!found && character >= 0x20 && missing_.insert(character).second)
            base::logWarning("the font lacks the character U+%04X", character);
        return found;
    }

    Glyph paint(char32_t character, double size, double outline, bool bold, double pointsPerPixel)
    {
        Glyph result;
        if (character < 0x21 || character == 0x3000 || character == 0xa0)
            return result;
        // FreeType counts in 1/64 point, and at 72 dpi a point is a pixel, so 20 pixels are passed
        // as 1280. The size is kept between 1 and 400 pixels.
        FT_Set_Char_Size(face_, 0, std::clamp(std::lround(size * 64), 64L, 64L * 400), 72, 72);
        // Embedded bitmaps are refused because emboldening and stroking need an outline.
        if (FT_Load_Glyph(face_, index(character), FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0)
            return result;
        // The strength is 1/24 of the size, so 2 pixels at 48. advance() does not know about bold,
        // so bold text is laid out as wide as plain text.
        if (bold)
            FT_Outline_Embolden(&face_->glyph->outline, std::lround(size * 64 / 24));
        FT_Glyph shape;
        if (FT_Get_Glyph(face_->glyph, &shape) != 0)
            return result;
        if (outline > 0) {
            FT_Stroker_Set(stroker_, std::lround(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
            // The outer border, when filled, is the whole thickened glyph. The last argument frees
            // the old shape, which the new one replaces.
            FT_Glyph_StrokeBorder(&shape, stroker_, false, true);
        }
        if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
            const auto* painted = reinterpret_cast<FT_BitmapGlyph>(shape);
            const FT_Bitmap& bitmap = painted->bitmap;
            Image image(static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows));
            for (unsigned y = 0; y < bitmap.rows; ++y)
                for (unsigned x = 0; x < bitmap.width; ++x) {
                    // Rows are `pitch` bytes apart, which can be more than the width.
                    const std::uint8_t covered = bitmap.buffer[static_cast<std::ptrdiff_t>(y) * bitmap.pitch + x];
                    // The coverage goes into all four channels, which gives white with
                    // premultiplied alpha: half covered is 128, 128, 128, 128.
                    std::fill_n(&image.pixels[(static_cast<std::size_t>(y) * bitmap.width + x) * 4], 4, covered);
                }
            // `top` is the height of the upper edge above the baseline. With top 20 and height 26,
            // the lower edge is at -6 pixels, or -3 points at 2 pixels per point.
            if (!image.empty())
                result = {pictures().make(image),
                    {painted->left * pointsPerPixel, (painted->top - image.height) * pointsPerPixel},
                    {image.width * pointsPerPixel, image.height * pointsPerPixel}};
        }
        FT_Done_Glyph(shape);
        return result;
    }

    FT_Library library_{};
    FT_Face face_{};
    FT_Stroker stroker_{};
    double unitLength_; // the length of one unit of the font file, as a share of the text size
    std::map<char32_t, double> advances_;
    std::map<Key, Glyph> glyphs_;
    std::set<char32_t> missing_; // characters that the font lacks; each is logged only once
};

// Characters from 0x2000 up, including Chinese ones, are not held together as words. Excluding "/"
// lets a long path break beside it.
bool isPartOfWord(char32_t character) { return character > 0x20 && character < 0x2000 && character != '/'; }
bool cannotStartLine(char32_t character)
{
    return std::u32string_view(U"，。、；：？！）】》」』”’…—·%,.;:?!)]}>").find(character) != std::u32string_view::npos;
}
bool cannotEndLine(char32_t character)
{
    return std::u32string_view(U"（【《「『“‘([{<").find(character) != std::u32string_view::npos;
}

} // namespace

bool mayBreakBetween(char32_t left, char32_t right)
{
    // In a run of spaces, the break comes only after the last one, so the whole run stays on the
    // upper line. The punctuation rules are not applied after a space.
    if (left == ' ' || left == 0x3000)
        return right != ' ';
    return !(isPartOfWord(left) && isPartOfWord(right)) && !cannotStartLine(right) && !cannotEndLine(left)
        && right != ' ';
}

Font& font()
{
    static FreeTypeFont* instance = new FreeTypeFont;
    return *instance;
}

std::vector<TextLine> breakText(std::u32string_view text, const TextStyle& style, double width)
{
    std::vector<TextLine> lines;
    // Measures the line afresh, because dropped spaces must not count in its width. Spacing and
    // kerning apply only between two characters, so the first one gets none.
    const auto finish = [&](std::size_t from, std::size_t to) {
        while (to > from && text[to - 1] == ' ' && width > 0)
            --to;
        double sum = 0;
        for (std::size_t at = from; at < to; ++at)
            sum += font().advance(text[at], style.size)
                + (at > from ? font().kerning(text[at - 1], text[at], style.size) + style.spacing : 0);
        lines.push_back({from, to, sum});
    };
    // `breakAt` is the last permitted break in the current line; equal to `from`, it means that
    // there is none yet.
    std::size_t from = 0, breakAt = 0;
    double sum = 0;
    for (std::size_t at = 0; at < text.size(); ++at) {
        if (text[at] == '\n' || text[at] == '\r') {
            finish(from, at);
            if (text[at] == '\r' && at + 1 < text.size() && text[at + 1] == '\n')
                ++at;
            from = breakAt = at + 1;
            sum = 0;
            continue;
        }
        if (at > from && mayBreakBetween(text[at - 1], text[at]))
            breakAt = at;
        sum += font().advance(text[at], style.size)
            + (at > from ? font().kerning(text[at - 1], text[at], style.size) + style.spacing : 0);
        // The first character is accepted even if it is too wide, as otherwise an empty line would
        // result. A space may stick out, because finish() removes it.
        if (width <= 0 || sum <= width + 0.01 || at == from || text[at] == ' ')
            continue;
        if (breakAt == from)
            breakAt = at; // a single word is longer than the line, so the word is split
        finish(from, breakAt);
        // Goes back to the start of the new line, whose first character is already counted in
        // `sum`. With characters 10 wide and width 50, "aaa bbb" overflows at index 5, is cut at
        // 4, and resumes with sum 10.
        at = from = breakAt;
        sum = font().advance(text[at], style.size);
    }
    // Also runs for an empty text or after a final line break, so the result has at least one
    // line.
    finish(from, text.size());
    return lines;
}

} // namespace engine

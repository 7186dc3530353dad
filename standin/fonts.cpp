#include "standin/fonts.h"

#include "standin/pictures.h"

#include "base/json.h"
#include "base/utf8.h"

namespace standin {

using base::Value;

namespace {

// Paints the digits in cells of equal width. They are white, because the game tints them in different colours.
template <char First> void digits(Brush& b, const Box& box, const PictureRequest&)
{
    const int count = '9' - First + 1;
    const double cell = box.width / count, size = std::min(box.height * 1.1, cell * 1.42), capitals = 0.72 * size;
    for (int at = 0; at < count; ++at)
        b.label((at + 0.5) * cell, (box.height + capitals) / 2, size, std::string(1, static_cast<char>(First + at)),
            {1, 1, 1}, 0.5, 4);
}

// All characters of the words that appear in battles, such as "(闪避)" (dodged). Each character fills only the lower half
// of its line, because the code that positions the words expects that.
constexpr std::u32string_view wordSigns = U"()驱散闪避未命中免疫被吸收格挡";
constexpr int signSize = 88, bracketWidth = 44;

int widthOf(char32_t sign) { return sign < 128 ? bracketWidth : signSize; }

void wordGlyphs(Brush& b, const Box&, const PictureRequest&)
{
    double x = 0;
    for (const char32_t sign : wordSigns) {
        std::string text;
        base::utf8::append(text, sign);
        b.label(x + widthOf(sign) / 2.0, signSize * 0.82, signSize * 0.86, text, {1, 1, 1}, 0.5, 6);
        x += widthOf(sign);
    }
}

} // namespace

std::string wordsFontFile()
{
    const Value glyphs = Value::record();
    int x = 0;
    for (const char32_t sign : wordSigns) {
        std::string name;
        base::utf8::append(name, sign);
        glyphs.set(name, Value::list({x, 0, widthOf(sign), signSize}));
        x += widthOf(sign);
    }
    return base::writeJson(Value::record({{"picture", "fonts/fightFont.png"}, {"height", 2 * signSize}, {"glyphs", glyphs}}));
}

PicturePainters fontsPictures()
{
    static constexpr PicturePainter all[] = {
        {"fonts/", 25 * 10, 46, digits<'0'>},
        {"fonts/vipnum", 24 * 12, 29, digits<'.'>},
        {"fonts/fightFont", static_cast<int>(wordSigns.size() - 2) * signSize + 2 * bracketWidth, signSize, wordGlyphs},
    };
    return all;
}

} // namespace standin

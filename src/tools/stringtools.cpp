/*
 * Builds texts for the screen from table data: a rich text is put together piece by piece in the
 * order of its elements, and the other functions are independent helpers that share no state.
 */
#include "tools/stringtools.h"

#include "base/number.h"
#include "engine/sprite.h"

Ref<RichText> FormatRichText(const Value& description, double width, double height, double size)
{
    // A positive `size` overrides the one in the description.
    const auto made = make<RichText>(width, size > 0 ? size : description["cfg"]["size"].number(20));
    made->setName("FormatRichText");
    for (const Value& element : description["element"].items()) {
        const Value colour = element["color"];
        RichText::Piece piece;
        const auto channel = [&](int at) { return static_cast<int>(colour[at].integer(255)); };
        piece.colour = {channel(0), channel(1), channel(2), static_cast<int>(element["opacity"].integer(255))};
        // Elements of any type other than 0 and 1 are skipped and add no piece.
        if (element["type"].integer() == 0)
            piece.text = element["text"].toText();
        else if (element["type"].integer() == 1) {
            const auto picture = make<Sprite>("img/" + element["img"].toText());
            picture->setTint({channel(0), channel(1), channel(2)});
            picture->setOpacity(piece.colour.a);
            piece.node = picture;
        } else
            continue;
        made->add(piece);
    }
    made->setFixedHeight(height);
    return made;
}

// "a/b/c" gives "a" and "b", and a text without "/" gives nothing, so the last entry also needs a
// "/" behind it. Empty parts are kept: "a//" gives "a" and "".
std::vector<std::string> ParseMessageStringToTable(std::string_view text)
{
    std::vector<std::string> pieces;
    for (std::size_t at; (at = text.find('/')) != std::string_view::npos; text.remove_prefix(at + 1))
        pieces.emplace_back(text.substr(0, at));
    return pieces;
}

void textAddOutLine(Label& label, Colour colour, double width) { label.setOutline(width, colour); }

std::string craeteFormatPercentString(const Value& current, const Value& maximum, double limit)
{
    // Only the maximum is compared: with a limit of 100, "5/99" stays a number, but a maximum of
    // 100 gives "5/∞".
    return numberText(current.number()) + "/" + (maximum.number() >= limit ? "∞" : numberText(maximum.number()));
}

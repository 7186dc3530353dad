#include "engine/director.h"
#include "engine/rich_text.h"

#include "base/file.h"
#include "base/log.h"
#include "base/utf8.h"
#include "engine/files.h"
#include "engine/screen.h"

#include <filesystem>

#include <unistd.h>

#include <gtest/gtest.h>

using namespace engine;

namespace {

// Ends each line with a bar, so that empty lines show up too. The text is converted first because
// the line's limits count characters, not bytes.
std::string wrapped(std::string_view text, double width)
{
    const std::u32string characters = base::utf8::toUtf32(text);
    std::string lines;
    for (const TextLine& line : breakText(characters, {.size = 20}, width))
        lines += base::utf8::fromUtf32(characters.substr(line.from, line.to - line.from)) + "|";
    return lines;
}

} // namespace

TEST(Text, LinesBreakBetweenWordsAndNotBeforePunctuation)
{
    EXPECT_EQ(wrapped("一二三四五六", 60), "一二三|四五六|");
    EXPECT_EQ(wrapped("一二三，四五", 60), "一二|三，四|五|"); // no line begins with a comma
    // The opening bracket would still fit behind 一二 but may not end a line, so it moves down,
    // where （三） fills the 60 exactly.
    EXPECT_EQ(wrapped("一二（三）四", 60), "一二|（三）|四|");
    EXPECT_EQ(wrapped("ab cdef gh", 60), "ab|cdef|gh|");
    // Width 0 sets no limit, and \r\n counts as one break.
    EXPECT_EQ(wrapped("a\r\nb\n\nc", 0), "a|b||c|");
    EXPECT_EQ(wrapped("", 60), "|");
    EXPECT_EQ(wrapped("一二", 5), "一|二|"); // narrower than any character
}

TEST(Text, ALabelHasItsNewSizeAtOnce)
{
    Label label("一二三", 20);
    EXPECT_NEAR(label.width(), 60, 0.5);
    EXPECT_NEAR(label.height(), 24, 0.5);
    label.setOutline(2);
    // The outline adds 2 on each side: 60 + 2 * 2.
    EXPECT_NEAR(label.width(), 64, 0.5);
    label.setText("一二三四五六");
    label.setBox({64, 0});
    // The outline leaves 60 of the 64 for characters, so three fit on a line. The height is 2 * 24
    // + 4 = 52, and the width without wrapping 6 * 20 + 4 = 124.
    EXPECT_EQ(label.lineCount(), 2u);
    EXPECT_NEAR(label.height(), 52, 0.5);
    EXPECT_NEAR(label.naturalWidth(), 124, 0.5);
    label.setFit(Label::Fit::Cut);
    EXPECT_EQ(label.lineCount(), 1u);
    // The byte 0xff never occurs in valid UTF-8.
    label.setText("\xff\x01");
    label.setText("");
    EXPECT_EQ(label.lineCount(), 1u);
}

TEST(Text, LettersKeepTheirSizeWhenTheWindowIsResized)
{
    const Size before = screen::frameSize();
    screen::setFrameSize({1280, 960});
    const Glyph small = font().glyph(U'8', 20, 0, false);
    screen::setFrameSize({640, 480});
    const Glyph large = font().glyph(U'8', 40, 0, false); // as many pixels as the small letter had
    EXPECT_NEAR(large.size.height, small.size.height * 2, 0.01);
    EXPECT_NEAR(large.offset.x, small.offset.x * 2, 0.01);
    screen::setFrameSize(before);
}

TEST(Text, AFontCanBeMadeFromAPicture)
{
    const std::string folder = std::filesystem::temp_directory_path() / ("font-" + std::to_string(::getpid()));
    base::writeFile(folder + "/f.json",
        R"({"picture": "none.png", "height": 30, "glyphs": {"0": [0, 0, 20, 30], "-": [20, 0, 10, 30, 12]}})");
    files::setSearchPaths({folder});
    base::LogCapture log;
    BitmapLabel label("-00?", "f.json");
    // The fifth number of "-" counts instead of its width of 10, and the unknown "?" adds nothing:
    // 12 + 20 + 20 = 52.
    EXPECT_EQ(label.width(), 52);
    EXPECT_GT(BitmapLabel("(闪避)", "no.json").width(), 100); // a missing picture font is replaced by the normal font
    files::setSearchPaths({});
    std::filesystem::remove_all(folder);
}

TEST(Text, RichTextWrapsInsideItsPieces)
{
    RichText text(100, 20);
    text.add("获得", {255, 255, 255});
    text.add("橙色英雄", {255, 150, 0});
    text.add("一名");
    // Five characters fit into 100, so the lines are 获得橙色英 and 雄一名.
    EXPECT_EQ(text.lineCount(), 2u);
    EXPECT_NEAR(text.height(), 48, 0.5);
    EXPECT_EQ(text.children().size(), 4u); // the line break splits the coloured text into two labels
    EXPECT_NEAR(text.naturalWidth(), 160, 0.5);
    text.setVisibleLength(3);
    std::string visible;
    for (const auto& child : text.children())
        visible += dynamic_cast<Label&>(*child).text();
    EXPECT_EQ(visible, "获得橙");
    // The visible length limits what the labels show, not the stored text.
    EXPECT_EQ(text.plainText(), "获得橙色英雄一名");
    const Ref<Node> copy = text.clone();
    EXPECT_EQ(dynamic_cast<RichText&>(*copy).plainText(), "获得橙色英雄一名");
    EXPECT_EQ(copy->children().size(), 4u);
}

TEST(Text, TextIsCentredBesideATallPicture)
{
    RichText text(300, 20);
    const auto picture = make<Node>();
    picture->setSize(60, 60);
    text.add("获得");
    text.add(RichText::Piece{.node = picture});
    EXPECT_EQ(text.height(), 60);
    EXPECT_EQ(picture->y(), 0);
    const Rect words = text.children()[0]->boundingBox();
    EXPECT_NEAR(words.y + words.height / 2, 30, 0.01);
}

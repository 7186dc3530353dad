// A text with coloured keywords, placeholders for numbers, and pictures between the words. It can appear letter by
// letter.
//
//   const auto text = richText::create(24, {}, {400, 150});
//   text->setStringWithKeyword("造成@点火焰伤害", {{"火焰伤害", Colour(255, 120, 0)}});
//   text->replace("@", "120");
#pragma once

#include "enginenames.h"

#include "engine/rich_text.h"

class richText : public Widget {
public:
    using Keywords = std::vector<std::pair<std::string, Colour>>;

    static Ref<richText> create(double fontSize, Colour colour, Size size, double rowSpace = 4);
    richText(double fontSize, Colour colour, Size size, double rowSpace);

    // Sets the text and colours the keywords in it. If two keywords start at the same position, the longer one is
    // coloured. "%%" in a keyword means "%".
    void setStringWithKeyword(std::string_view text, const Keywords& keywords = {});
    // Replaces the first occurrence of the placeholder. The new text gets the placeholder's colour.
    void replace(std::string_view placeholder, std::string_view with);
    void addText(std::string_view text, Colour colour);
    void addText(std::string_view text) { addText(text, colour_); }
    void addWidget(const Ref<Node>& node);
    void clear();

    void enableOutline(Colour colour, double width);
    void setAdditionalKerning(double kerning);
    void adaptHeight(); // makes the box as high as its text
    void adaptWidth();

    void showOneByOne(double interval, std::function<void()> done = {});
    void showAtOnce();
    bool isFinish(); // if the text is still appearing, shows all of it and returns false
    std::string text() const;
    std::size_t lines() const { return text_->lineCount(); }

    void update(double dt) override;

private:
    void layOut();
    void append(std::string_view text, Colour colour);

    Ref<RichText> text_;
    std::vector<RichText::Piece> pieces_;
    Colour colour_;
    double fontSize_, rowSpace_, maxWidth_, interval_ = 0, sinceLastLetter_ = 0;
    std::size_t visibleLength_ = 0;
    std::function<void()> done_;
    bool adaptsHeight_ = false, adaptsWidth_ = false, revealing_ = false, finished_ = false;
};

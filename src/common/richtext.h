// A text with coloured keywords, numbers that are filled in, and pictures among the words; it can
// appear letter by letter.
//
//   const auto text = richText::create(24, {}, {400, 150});
//   text->setStringWithKeyword("造成@点火焰伤害", {{"火焰伤害", Colour(255, 120, 0)}});
//   text->replace("@", "120");
#pragma once

#include "house.h"

#include "engine/rich_text.h"

class richText : public Widget {
public:
    using Keywords = std::vector<std::pair<std::string, Colour>>;

    static Ref<richText> create(double fontSize, Colour colour, Size size, double rowSpace = 4);
    richText(double fontSize, Colour colour, Size size, double rowSpace);

    // The earliest keyword colours first, the longest of those that begin together; "%%" in one is a "%".
    void setStringWithKeyword(std::string_view text, const Keywords& keywords = {});
    void replace(std::string_view placeholder, std::string_view with); // the first one, in its own colour
    void addText(std::string_view text, Colour colour);
    void addText(std::string_view text) { addText(text, colour_); }
    void addWidget(const Ref<Node>& node);
    void clear();

    void enableOutline(Colour colour, double width);
    void setAdditionalKerning(double kerning);
    void adaptHeight(); // the box is as high as its text
    void adaptWidth();

    void showOneByOne(double interval, std::function<void()> done = {});
    void showAtOnce();
    bool isFinish(); // false the first time: now it is all there
    std::string text() const;
    std::size_t lines() const { return text_->lines(); }

    void update(double dt) override;

private:
    void layOut();
    void append(std::string_view text, Colour colour);

    Ref<RichText> text_;
    std::vector<RichText::Piece> pieces_;
    Colour colour_;
    double fontSize_, rowSpace_, widest_, interval_ = 0, waited_ = 0;
    std::size_t shown_ = 0;
    std::function<void()> done_;
    bool adaptsHeight_ = false, adaptsWidth_ = false, revealing_ = false, finished_ = false;
};

#include "scene/common/bubblingdialogue.h"

namespace {

// One of the four shapes of the speech bubble. `body` is the name of its node in the layout. `bottomSpace` is the
// height of the part below the text, and `sideSpace` an additional margin on the left and right.
struct Look {
    const char* body;
    double bottomSpace, sideSpace;
};
// The shapes in the order of bubbling_type, whose values start at 1.
constexpr Look looks[] = {{"lm_h", 0, 10}, {"lm_n", 13, 0}, {"bl_n", 13, 0}, {"bl_h", 0, 10}};

constexpr double popTime = 0.3, shownTime = 5, hiddenTime = 15;

const Look& lookOf(int type)
{
    return looks[(type >= bubbling_type::FAIRY && type <= bubbling_type::BOSS ? type : bubbling_type::LM) - 1];
}

} // namespace

void bubblingDialogue::onAttach()
{
    for (const Look& look : looks)
        getChildByName(look.body).setVisible(false);
    body_ = &getChildByName<Widget>(lookOf(look_).body);
    body_->setVisible(true);
    text_ = &child<Label>(*body_, "Text");
    minSize_ = body_->size();
    lineHeight_ = text_->height();
    tailX_ = body_->anchor().x * minSize_.width;
}

void bubblingDialogue::setText(std::string_view text, double fontSize, double maxWidth)
{
    if (fontSize > 0) {
        text_->setFontSize(fontSize);
        text_->setText("你好");
        lineHeight_ = text_->height();
    }
    const Look& look = lookOf(look_);
    text_->setBox({});
    text_->setText(text);
    if (maxWidth > 0 && text_->width() > maxWidth && !breakAtPause(text, maxWidth))
        text_->setBox({maxWidth, 0});
    const Size size{std::max(minSize_.width, text_->width() + 2 * (lineHeight_ + look.sideSpace)),
        std::max(minSize_.height, text_->height() + lineHeight_)};
    body_->setSize(size);
    body_->setAnchor(tailX_ / size.width, body_->anchor().y);
    text_->setPosition(size.width / 2, (size.height - look.bottomSpace) / 2 + look.bottomSpace);
}

// Breaks the text after its first comma or colon, so that it reads naturally. If the lines are still wider than
// `maxWidth`, restores the text and returns false.
bool bubblingDialogue::breakAtPause(std::string_view text, double maxWidth)
{
    for (const std::string_view pause : {"，", "："})
        if (const auto at = text.find(pause); at != text.npos) {
            const auto second = at + pause.size();
            text_->setText(std::string(text.substr(0, second)) + "\n" + std::string(text.substr(second)));
            if (text_->width() <= maxWidth)
                return true;
        }
    text_->setText(text);
    return false;
}

void bubblingDialogue::setDirection(int direction)
{
    body_->setMirrored(direction == -1);
    text_->setMirrored(direction == -1);
}

void bubblingDialogue::scaleInAction()
{
    node().setVisible(true);
    body_->stopActions();
    body_->setScale(0);
    body_->run(forever(sequence({scaleTo(popTime, 1).ease(backOut), delay(shownTime), scaleTo(popTime, 0).ease(backIn),
        delay(hiddenTime)})));
}

void bubblingDialogue::scaleOutAction()
{
    body_->stopActions();
    body_->run(sequence({scaleTo(popTime, 0.1).ease(backIn), [this] { node().setVisible(false); }}));
}

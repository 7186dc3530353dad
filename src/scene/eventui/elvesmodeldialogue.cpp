/*
 * Shows a figure with a speech bubble that keeps pointing at its head. setText() sizes the bubble
 * around the text, show() reveals it once the growing animation is over, and update() moves it
 * along with the figure. Mirroring affects figure, bubble and text, so the text's position depends
 * on both the bubble's size and the side.
 */
#include "scene/eventui/elvesmodeldialogue.h"

#include "core/corebasescene.h"
#include "scene/battle/role/rolebase.h"

#include "engine/layout.h"

namespace {

// `tail` is the height of the bubble's tail, and `tip` the distance from the tail's tip to the bubble's edge.
constexpr double growTime = 0.4, maxTextWidth = 400, minWidth = 150, margin = 26, tail = 28, tip = 27;

} // namespace

elvesModelDialogueModel::elvesModelDialogueModel(std::int64_t roleId)
    : root_(loadLayout("ui_event/n_elvesmodeldialogue")), place_(childNode(*root_, "Node_RoleModel")),
      bubble_(childNode(*root_, "Bubbling"))
{
    add(root_);
    text_ = richText::create(24, Colour::hex(0x3a2a44), {maxTextWidth, 0}, 8);
    text_->adaptHeight();
    text_->adaptWidth();
    bubble_.add(text_);
    setRoleId(roleId);
    setUpdating(true);
}

void elvesModelDialogueModel::setRoleId(std::int64_t roleId)
{
    if (roleId == 0 || roleId == roleId_)
        return;
    place_.removeChildren();
    figure_ = roleBase::create(roleId);
    figure_->notForBattle();
    place_.add(figure_);
    // Only the first figure's own scale is stored. Later figures take it over, so the size stays
    // the same when the role changes.
    scale_ = roleId_ == 0 ? figure_->scale() : scale_;
    roleId_ = roleId;
    figure_->setScale(scale_ * factor_);
    figure_->play("daiji1", true);
}

void elvesModelDialogueModel::show()
{
    setVisible(true);
    bubble_.setVisible(false);
    figure_->play("daiji1_grow");
    constexpr int speechTag = 1;
    // Without this, a second call within growTime would let the earlier sequence show the bubble
    // too soon.
    stopActions(speechTag);
    run(sequence({delay(growTime), [this] {
                      figure_->play("daiji1", true);
                      bubble_.setVisible(!text_->text().empty());
                      bubble_.run(pressScaleTo(0.15, 0.2, 1).ease(backOut));
                  }}), speechTag);
}

void elvesModelDialogueModel::setText(std::string_view text, const richText::Keywords& keywords)
{
    constexpr int maxBrightness = 1300;
    richText::Keywords onPaper = keywords; // the bubble is light, so light colours of keywords are darkened
    for (auto& [word, colour] : onPaper)
        if (3 * colour.r + 6 * colour.g + colour.b > maxBrightness)
            colour = {colour.r / 2, colour.g / 2, colour.b / 2};
    text_->setStringWithKeyword(text, onPaper);
    const Size size{std::max(minWidth, text_->width() + 2 * margin), text_->height() + margin + tail};
    bubble_.setSize(size);
    // The anchor lies at the tail's tip, so the tip stays on the head at any width. Text 200 wide
    // gives a bubble 252 wide and an anchor of 27 / 252.
    bubble_.setAnchor(tip / size.width, 0);
    placeText();
}

void elvesModelDialogueModel::placeText()
{
    // Mirrored text extends to the left of its position. In a bubble 252 wide, text 200 wide
    // starts at 26, or at 226 if flipped.
    text_->setPosition((bubble_.width() + (flipped_ ? 1 : -1) * text_->width()) / 2, tail + 2);
}

void elvesModelDialogueModel::setIsFlip(bool flipped)
{
    flipped_ = flipped;
    place_.setMirrored(flipped);
    bubble_.setMirrored(flipped);
    text_->setMirrored(flipped); // mirrored a second time, so that the text stays readable
    placeText();
}

void elvesModelDialogueModel::setJingLingScale(double factor)
{
    factor_ = factor;
    figure_->setScale(scale_ * factor);
}

void elvesModelDialogueModel::update(double)
{
    const Vec2 head = figure_->getWorldPosOfBone("touding");
    // The bubble is not inside the mirrored place_, so the head's x is negated here.
    bubble_.setPosition(place_.x() + (flipped_ ? -head.x : head.x), place_.y() + head.y);
}

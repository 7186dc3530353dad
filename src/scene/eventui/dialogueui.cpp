/*
 * Shows a conversation between a left and a right speaker, whose text appears letter by letter. A
 * speakerDialogue controls one side: its figure, name, bubble and text. dialogueUI decides which
 * side speaks and passes calls on to it, while sideDialogue shows a single speaker without the
 * box. The bubble first slides in with the text paused, and doFinish() ends this phase, called
 * either by the animation or by isFinish().
 */
#include "scene/eventui/dialogueui.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"

#include "engine/label.h"
#include "engine/sprite.h"

namespace {

constexpr Colour listening = Colour::hex(0x7d78a0), spoken(255, 246, 222);
constexpr double lineWidth = 1010, letterTime = 0.05, rowSpace = 13, textSize = 30;

// The id after the player's own also stands for the player, so both get the player's name and
// picture.
bool isPlayer(std::int64_t roleId) { return roleId == gPLAYER.getRoleID() || roleId == gPLAYER.getRoleID() + 1; }

} // namespace

std::string speakerPicture(std::int64_t roleId, std::string_view animation)
{
    constexpr std::pair<std::string_view, std::string_view> poses[] = {{"daiji", "rest"}, {"daiji1", "rest"},
        {"yun", "hurt"}, {"sgs", "brave"}, {"jingya", "hurt"}, {"tanqi", "look"}};
    // Names that are not in the table are used as the pose unchanged. For role 3005, "yun" gives
    // story/speaker-3005-hurt.png.
    for (const auto& [animationName, pose] : poses)
        if (animationName == animation)
            animation = pose;
    return format("story/speaker-%s-%s.png",
        isPlayer(roleId) ? gPLAYER.playerPictureName() : Value(roleId).toText(), animation);
}

// --- a speaker ---

speakerDialogue::speakerDialogue(Node& panel)
    : panel_(panel), bubble_(childNode(panel, "SpriteTextBg")), textPlace_(childNode(panel, "Text")),
      arrow_(childNode(panel, "arrowNode")), light_(panel.find("light"))
{
    Node& head = childNode(panel, "BigHead");
    figure_ = &child<Sprite>(childNode(head, "SpriteClip"), "role");
    namePlate_ = &childNode(head, "plate");
    name_ = &child<Label>(*namePlate_, "Text_name");
    // The scale and the position from the layout are kept, because setRole() and doFinish() return
    // to them after changes.
    scale_ = figure_->scale();
    bubblePosition_ = bubble_.position();
    text_ = richText::create(textSize, spoken, {lineWidth, 0}, rowSpace);
    text_->setAnchor(0, 1);
    text_->enableOutline(Colour::hex(0x1a1230), 2);
    text_->showOneByOne(letterTime, [this] { arrow_.setVisible(true); });
    textPlace_.add(text_);
    textPlace_.setVisible(true);
    panel.setVisible(false);
}

void speakerDialogue::setRole(std::int64_t roleId)
{
    if (roleId == roleId_)
        return;
    roleId_ = roleId;
    // Removes the scale that was set for the previous role. A repeated call with the same role
    // returns earlier and keeps it.
    figure_->setScale(scale_);
    figure_->setPictureAsync(picture_ = speakerPicture(roleId));
    name_->setText(isPlayer(roleId) ? gROLEDATA["RoleData"]["RoleName"].toText()
                                    : cfg("rolelist", roleId)["name"].toText());
}

void speakerDialogue::play(std::string_view animation)
{
    constexpr bool hidesWhileLoading = false;
    const std::string picture = speakerPicture(roleId_, animation);
    // Loads a picture only if it differs from the current one: "yun" followed by "jingya" changes
    // nothing, as both give "hurt". The old figure stays visible during loading, so it does not
    // flicker.
    if (std::exchange(picture_, picture) != picture)
        figure_->setPictureAsync(picture, hidesWhileLoading);
}

void speakerDialogue::setSpeaking(bool speaks)
{
    constexpr double step = 12;
    bubble_.setVisible(speaks);
    textPlace_.setVisible(speaks);
    // The arrow stays hidden until the text has appeared completely.
    arrow_.setVisible(false);
    if (light_)
        light_->setVisible(speaks);
    for (Node* const part : {static_cast<Node*>(figure_), namePlate_})
        part->setTint(speaks ? Colour(255, 255, 255) : listening);
    panel_.setZ(speaks ? 10 : 9);
    // The figure hops up by 12 and back down, so its position does not drift. It does not hop
    // before the bubble has slid in.
    if (speaks && hasSlidIn_)
        figure_->run(sequence({moveBy(0.07, {0, step}).ease(sineOut), moveBy(0.08, {0, -step}).ease(sineIn)}));
}

void speakerDialogue::setText(std::string_view text, const richText::Keywords& keywords)
{
    text_->setStringWithKeyword(text, keywords);
    text_->showOneByOne(letterTime, [this] { arrow_.setVisible(true); });
}

void speakerDialogue::beginAction()
{
    constexpr double slideDistance = 150, slideSeconds = 0.5;
    hasSlidIn_ = false;
    text_->setVisible(false);
    // Stops the letters during the slide, or part of the text would already be there when it
    // becomes visible.
    text_->setUpdating(false);
    bubble_.shift({0, -slideDistance});
    bubble_.run(sequence({moveBy(slideSeconds, {0, slideDistance}).ease(sineOut), [this] { doFinish(); }}));
}

void speakerDialogue::doFinish()
{
    // Both the end of the slide and isFinish() lead here, and only the first call may have an
    // effect.
    if (std::exchange(hasSlidIn_, true))
        return;
    bubble_.stopActions();
    // An interrupted slide leaves the bubble somewhere below its place, so the position is set
    // directly.
    bubble_.setPosition(bubblePosition_);
    text_->setVisible(true);
    text_->setUpdating(true);
}

bool speakerDialogue::isFinish()
{
    if (hasSlidIn_)
        return text_->isFinish();
    // Asking has an effect: during the slide, it ends the slide and returns false. So a player's
    // first tap can skip the animation without skipping the text.
    doFinish();
    return false;
}

sideDialogue::sideDialogue(std::string_view layout, std::int64_t roleId) : speaker(add(loadLayout(layout)))
{
    speaker.setRole(roleId);
    speaker.panel().setVisible(true);
    // beginAction() is not called here, so this speaker appears without the slide.
    speaker.setSpeaking(true);
}

// --- the box ---

const screens::Registered<dialogueUI> registered("dialogueUI",
    [](const Value& with) { return make<dialogueUI>(screens::current(), with["left"].id(), with["right"].id()); });

dialogueUI::dialogueUI(Node* scene, std::int64_t leftRole, std::int64_t rightRole)
    : baseUI("ui_event/l_dialogueui", scene), left_(childNode(getChildByName("PanelBase"), "Left")),
      right_(childNode(getChildByName("PanelBase"), "Right")), touchTrigger_(add(make<touchTrigger>(), 1))
{
    touchTrigger_.setSize(1280, 960);
    touchTrigger_.setPosition(0, -120);
    for (auto& [speaker, role] : {std::pair{&left_, leftRole}, {&right_, rightRole}}) {
        if (role == 0)
            continue;
        speaker->setRole(role);
        speaker->panel().setVisible(true);
        // The last side with a role wins. With roles on both sides, the right one speaks first and
        // the left one is tinted as a listener.
        speaker_ = speaker;
    }
    // Needs a second loop, because the speaker is known only after both sides have been looked at.
    for (speakerDialogue* const speaker : {&left_, &right_})
        if (speaker->role() != 0) {
            speaker->setSpeaking(speaker == speaker_);
            speaker->beginAction();
        }
}

void dialogueUI::hideMaskUI() { getChildByName("PanelMask").setVisible(false); }

void dialogueUI::resetId(std::int64_t leftRole, std::int64_t rightRole)
{
    left_.panel().setVisible(leftRole != 0);
    right_.panel().setVisible(leftRole == 0);
    // Shows one side, and the left one has priority if both ids are given. From now on,
    // setRoleScale(), setOffset() and play() apply to this side.
    speaker_ = chosen_ = leftRole != 0 ? &left_ : &right_;
    speaker_->setRole(leftRole != 0 ? leftRole : rightRole);
}

void dialogueUI::setText(speakerDialogue& speaker, speakerDialogue& other, std::string_view text,
    const Keywords& keywords)
{
    other.setSpeaking(false);
    speaker.setSpeaking(true);
    speaker.setText(text, keywords);
}

void dialogueUI::setRoleScale(double scale)
{
    if (chosen_)
        chosen_->setRoleScale(scale);
}

void dialogueUI::setOffset(Vec2 offset)
{
    if (chosen_)
        chosen_->setOffset(offset);
}

void dialogueUI::play(std::string_view animation, bool)
{
    // Before resetId() has chosen a side, the animation goes to the speaker from the constructor.
    if (chosen_ || speaker_)
        (chosen_ ? chosen_ : speaker_)->play(animation);
}

// A box without a speaker counts as finished, so that nobody waits for it. Otherwise the call can
// end the slide, as in speakerDialogue::isFinish().
bool dialogueUI::isFinish() { return !speaker_ || speaker_->isFinish(); }

// `tapped` answers a single tap. Whoever waits for another one has to call this again.
void dialogueUI::onTapped(std::function<void()> tapped)
{
    touchTrigger_.addTouchEndFun([this, tapped = std::move(tapped)] {
        touchTrigger_.addTouchEndFun({});
        tapped();
    });
}

#include "scene/tujian/cardreveal.h"

#include "common/spine.h"
#include "scene/scenefun.h"
#include "tools/anitools.h"
#include "tools/scenetools.h"
#include "tools/soundfunc.h"

#include "engine/sprite.h"

namespace {

constexpr double frame = 1.0 / 30;
constexpr int shakeTag = 0x10175; // tag of the actions that shake the card
constexpr int effectZ = 100;      // z of the effect, in front of all parts of the card

// The light effects around a card, as names of animations in the skeleton "ui_0315". Each row is for one rarity. Its
// columns are in the order of `Light`. A common card has only one animation, in which it turns over.
enum Light { Whole, Bolts, Ring, Corners };
constexpr const char* lights[][4] = {{"1_5", "", "", ""}, {"1_9", "1_6", "1_8", "1_7"}, {"1_4", "1_1", "1_3", "1_2"}};

Action shakeAction(double width, double height, double turn, double framesOut = 1, double framesBack = 3)
{
    return sequence({together({scaleTo(framesOut * frame, width, height), rotateTo(framesOut * frame, turn)}),
        together({scaleTo(framesBack * frame, 1), rotateTo(framesBack * frame, 0)})});
}

} // namespace

// Describes how one part of the card (such as its rarity) appears: an enlarged copy of the part falls onto its place,
// and then the part itself gets its colours. The times are in frames, counted from the start of the effect.
struct CardReveal::FallingPart {
    std::string_view part;
    double appearFrame, fallFrame, landFrame, colourFrame;
    double startScale; // scale of the copy when it starts to fall
    const char* shake; // name of the movement that shakes the screen when the copy lands
    int light = Whole; // the light effect that plays behind this part; `Whole`: this part has no light of its own
};

CardReveal& CardReveal::begin(const Card& card, std::function<void()> done)
{
    return card.face.parent()->add(make<CardReveal>(card, std::move(done)), effectZ);
}

CardReveal::CardReveal(const Card& card, std::function<void()> done)
    : face_(&card.face), rarity_(std::clamp(card.rarity, 1, 3)), lowerLeftPart_(card.lowerLeftPart),
      upperLeftPart_(card.upperLeftPart), hero_(card.hero), done_(std::move(done))
{
    Widget& face = card.face;
    const Vec2 middle = face.toParent({face.width() / 2, face.height() / 2});
    face.setAnchor(0.5, 0.5);
    face.setPosition(middle);
    setPosition(middle);
    GRAY_CANCEL_All(face);
    for (const Ref<Node>& facePart : face.children()) {
        facePart->setGrey(true);
        facePart->setDescendantsGrey(true);
    }
}

void CardReveal::onEnter()
{
    if (std::exchange(hasStarted_, true))
        return;
    SP& whole = addLight(Whole, {}, 2);
    whole.onComplete([this] { finish(); });
    whole.setCallback([this] { play(); }); // starts the other effects when this animation has been loaded
}

SP& CardReveal::addLight(int which, Vec2 place, double z)
{
    SP& shown = add(SP::create("ui_0315"), z);
    shown.setPosition(place);
    shown.setSpineOpacity(255);
    shown.setAnimation(0, lights[rarity_ - 1][which]);
    if (which != Whole)
        shown.onComplete([&shown] { shown.remove(); });
    return shown;
}

Node& CardReveal::part(std::string_view name) const { return child(*face_, name); }

void CardReveal::play()
{
    const Action turn = shakeAction(0.33, 1, 7.5, 3, 4);
    if (rarity_ == 1) {
        face_->run(turn, shakeTag);
        after(7 * frame, [this] {
            GRAY_CANCEL_All(*face_);
            speak();
        });
        return;
    }
    const auto wait = [](double frames) { return delay(frames * frame); };
    face_->run(sequence({turn, wait(20), shakeAction(0.97, 1, 3.2), wait(8), shakeAction(1.03, 1.03, -2), wait(5),
                   shakeAction(1.12, 1.12, 2.27), wait(5), shakeAction(0.98, 0.98, 2), wait(4),
                   shakeAction(1.12, 1.12, 2.27), shakeAction(0.98, 0.98, 2)}),
        shakeTag);
    after(5 * frame, [this] { addLight(Bolts, {}, 1); });
    dropPart({lowerLeftPart_, 15, 15, 24, 26, 4, "shake_small", Corners});
    dropPart({upperLeftPart_, 30, 30, 39, 39, 4, "shake_small", Ring});
    after(47 * frame, [this] { GRAY_CANCEL_All(part("role_img_panel")); });
    dropPart({"bottom_img", 51, 53, 57, 57, 1.45, "shake_middle"});
    dropPart({"rarity_img", 58, 63, 65.5, 65.5, 2.3, "shake_big"});
    after(67 * frame, [this] { showHeroJump(); });
}

void CardReveal::dropPart(const FallingPart& landing)
{
    after(landing.appearFrame * frame, [this, landing] {
        Node& original = part(landing.part);
        original.setVisible(true);
        const Vec2 middle = original.toNode(*this, {original.width() / 2, original.height() / 2});
        if (landing.light != Whole)
            addLight(landing.light, middle, 1);
        const Ref<Node> copy = original.clone();
        GRAY_CANCEL_All(*copy);
        copy->setAnchor(0.5, 0.5);
        copy->setPosition(middle);
        copy->setScale(landing.startScale);
        add(copy);
        copy->run(sequence({delay((landing.fallFrame - landing.appearFrame) * frame),
            scaleTo((landing.landFrame - landing.fallFrame) * frame, 1), removeSelf()}));
    });
    after(landing.landFrame * frame, [shake = landing.shake] { SHAKEING(shake, *sceneFun.getCurScene()); });
    after(landing.colourFrame * frame, [this, name = landing.part] { GRAY_CANCEL_All(part(name)); });
}

void CardReveal::showHeroJump()
{
    speak();
    if (rarity_ < 3 || hero_.isNull())
        return;
    Sprite& hero = add(make<Sprite>("images/reveal/hero-" + hero_.toText() + ".png"), 3);
    hero.setScale(0.18);
    hero.run(sequence({scaleTo(5 * frame, 0.66).ease(backOut), delay(26 * frame), scaleTo(6 * frame, 0.18).ease(sineIn),
        removeSelf()}));
}

void CardReveal::speak() const
{
    if (!hero_.isNull())
        gSound.playBattleVoice("murmur_" + hero_.toText() + "_1");
}

void CardReveal::finish()
{
    if (std::exchange(hasEnded_, true) || !face_)
        return;
    const Ref<Node> self(this);
    face_->stopActions(shakeTag);
    face_->setScale(1);
    face_->setRotation(0);
    GRAY_CANCEL_All(*face_);
    if (rarity_ > 1)
        part(upperLeftPart_).setVisible(true);
    remove();
    if (done_)
        done_();
}

/*
 * Builds the welcome screen: a sky with falling leaves, six figures that react to taps, and a
 * crest with a hint above them. The constructor sets up everything once, and from then on the
 * animations and tap callbacks run by themselves. Positions refer to an area of 1280 by 960.
 */
#include "scene/welcome/welcomescene.h"

#include "house.h"

#include "engine/label.h"
#include "engine/particles.h"
#include "engine/skeleton.h"
#include "engine/sound.h"
#include "engine/sprite.h"

namespace welcome {

namespace {

struct Stand {
    int role;
    double x, y, scale;
};

// The places mirror each other around the middle at x = 640, for example 170 and 1110.
constexpr Stand stands[] = {{31004, 170, 215, 0.95}, {31012, 330, 262, 0.85}, {31031, 470, 205, 0.95}, {31023, 810, 205, 0.95},
    {31017, 950, 262, 0.85}, {31008, 1110, 215, 0.95}};

} // namespace

WelcomeScene::WelcomeScene()
{
    setName("welcomeScene");
    Sprite& sky = create<Sprite>("theme/scene-dusk.png");
    sky.setPosition(640, 480);
    sky.setSize(1280, 960);
    create<Particles>("particle/leaves").setPosition(900, 960);
    showFigures();
    showCrest();
    sound::play("sound/default/music/login.ogg", true, 0.3);
}

void WelcomeScene::showFigures()
{
    for (const Stand& stand : stands) {
        // Figures lower on the screen are drawn in front: y = 205 gives order 755, and y = 262
        // gives 698.
        Skeleton& figure = add(make<Skeleton>(format("role/%d", stand.role)), 960 - stand.y);
        figure.setPosition(stand.x, stand.y);
        figure.setScale(stand.scale * 1.2);
        figure.setMirrored(stand.x > 640); // they look at each other
        figure.setDefaultMix(0.15);
        figure.play("chuchang");
        figure.queue("daiji", true);
        figure.onTap([&figure] {
            sound::play("sound/default/effect/ui/anniu.ogg", false, 0.3);
            figure.play("qzsl");
            // Returns to the looping animation after the tap's own one.
            figure.queue("daiji", true);
        });
    }
}

void WelcomeScene::showCrest()
{
    // Order 2000 is above every figure.
    Sprite& crest = add(make<Sprite>("theme/logo.png"), 2000);
    crest.setPosition(640, 690);
    crest.setScale(0.2);
    crest.setOpacity(0);
    crest.run(together({fadeIn(0.4), scaleTo(0.7, 0.86).ease(backOut)}));
    // Starts when the growth above ends, after 0.7 seconds. The two moves cancel out, so the crest
    // doesn't drift.
    crest.run(sequence({delay(0.7), forever(sequence({moveBy(1.6, {0, 10}).ease(sineInOut), moveBy(1.6, {0, -10}).ease(sineInOut)}))}));

    Label& hint = add(make<Label>("点击英雄，看看他们的本领", 24, Colour::hex(0xfff6de)), 2000);
    hint.setOutline(2.5);
    hint.setPosition(640, 165);
    hint.run(forever(sequence({fadeTo(0.9, 120), fadeTo(0.9, 255)})));
}

} // namespace welcome

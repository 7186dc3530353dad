/*
 * Builds the title picture from layers: the sky at -3, the figures at -2, the leaves at -1, and
 * the crest added last without a number.
 */
#include "scene/login/title.h"

#include "common/spine.h"

#include "engine/particles.h"
#include "engine/sprite.h"

namespace login {

namespace {

struct Stand {
    int role;
    double x, y, scale;
};
// Figures left of x = 640, the middle of the sky, keep their direction; those from 880 on are
// mirrored.
constexpr Stand stands[] = {{31004, 120, 255, 0.95}, {31012, 265, 320, 0.85}, {31031, 400, 270, 0.95}, {31023, 880, 270, 0.95},
    {31017, 1015, 320, 0.85}, {31008, 1160, 255, 0.95}};

} // namespace

void addTitle(Node& root)
{
    Sprite& sky = root.add(make<Sprite>("theme/scene-dusk.png"), -3);
    sky.setPosition(640, 480);
    sky.setSize(1280, 960);
    root.add(make<Particles>("particle/leaves"), -1).setPosition(900, 960);
    for (const Stand& stand : stands) {
        const Ref<SP> figure = SP::create(std::to_string(stand.role), 0, true);
        figure->setPosition(stand.x, stand.y);
        // For example, 0.95 becomes 1.0925.
        figure->setScale(stand.scale * 1.15);
        figure->setMirrored(stand.x > 640); // they look at each other
        figure->setAnimation(0, "daiji", true);
        root.add(figure, -2);
    }
    const Ref<SP> crest = SP::create("ui_0452");
    crest->setPosition(640, 480);
    crest->setAnimation(0, "1");
    // Queued behind "1", which plays first; "2" then repeats.
    crest->addAnimation(0, "2", true);
    root.add(crest);
}

} // namespace login

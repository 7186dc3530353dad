/*
 * Builds short effects out of actions that are queued on nodes and play while the game loop goes
 * on, so the functions return before the effects have ended. Slides and shakes use relative moves
 * that cancel out, which leaves the node where it belongs without storing its position. The blur
 * is found again by its tag, so adding and removing it need no shared pointer.
 */
#include "tools/anitools.h"

#include "common/screens.h"
#include "common/spine.h"
#include "core/config.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "scene/scenefun.h"
#include "tools/soundfunc.h"
#include "tools/soundtools.h"

#include "engine/controls.h"
#include "engine/picture.h"
#include "engine/screen.h"

#include <cmath>

namespace {

constexpr int blurTag = 5001, popupTag = 5002;

} // namespace

void SCALE_OPEN(Node& node, std::function<void()> done)
{
    // The node is shrunk before it becomes visible, so that it does not appear at full size first.
    node.setScale(0);
    node.setVisible(true);
    UI_OPEN_SOUND();
    node.run(sequence({scaleTo(UI_SCALE_TIME, 1).ease(backOut), done ? call(std::move(done)) : Action()}));
}

void SCALE_CLOSE(Node& node, std::function<void()> done)
{
    UI_CLOSE_SOUND();
    if (done)
        node.run(call(std::move(done)));
}

void slideIn(Node& part, Vec2 from)
{
    part.addOffset(from);
    part.run(moveBy(0.2, from * -1).ease(sineOut));
}

void AttackShake(Node& skeleton, bool mirrored)
{
    // Each jolt goes out and back at the same length, so the skeleton ends where it started. The
    // whole shake takes 2 * (0.04 + 0.03 + 0.02 + 0.01) = 0.2 seconds.
    constexpr struct {
        double distance, seconds;
    } jolts[] = {{35, 0.04}, {20, 0.03}, {10, 0.02}, {5, 0.01}};
    std::vector<Action> moves;
    for (const auto& [distance, seconds] : jolts) {
        const double x = mirrored ? distance : -distance;
        moves.push_back(moveBy(seconds, {x, 0}));
        moves.push_back(moveBy(seconds, {-x, 0}));
    }
    skeleton.run(sequence(std::move(moves)));
}

void SHAKEING(std::string_view name, Node& node)
{
    constexpr double damping = 0.7;
    const Value row = cfg("shake")[name];
    const double speed = row["speed"].number();
    // The durations below are divided by the speed, so a missing or zero speed means no shaking.
    if (speed <= 0)
        return;
    double angle = row["angle"].number();
    std::vector<Action> moves, against;
    // Each swing has 70% of the previous distance and starts towards the opposite side. With a
    // maximum of 10 and a minimum of 4, the distances are 10, 7 and 4.9; the next, 3.43, ends the
    // loop. The floor of 0.1 stops a minimum of 0 from adding a long tail of invisible moves.
    for (double distance = row["maxzhenfu"].number(); distance > std::max(0.1, row["minzhenfu"].number());
        distance *= damping, angle += 180) {
        const Vec2 swing{std::cos(radians(angle)) * distance, std::sin(radians(angle)) * distance};
        for (const Vec2 jolt : {swing, -swing}) {
            moves.push_back(moveBy(distance / speed, jolt));
            against.push_back(moveBy(distance / speed, -jolt));
        }
    }
    if (moves.empty())
        return;
    node.run(sequence(std::move(moves)));
    for (const Ref<Node>& part : node.children())
        // The bars that cover the canvas above and below the game must stand still. They are children of the shaking
        // node, so they move in the opposite direction.
        if (part->z() == LOCAL_ZORER_BLINDS)
            part->run(sequence(against));
}

void addEffectBlur(Node& parent, std::function<void()> done, Node* popup)
{
    constexpr int strength = 8;
    removeEffectBlur(parent);
    // The screen is captured before the new blur is added, so the picture does not contain it.
    const Image screenshot = screen::capture();
    if (screenshot.empty())
        return logWarning("Capture screen failed.");
    const auto blurred = make<Sprite>(pictures().make(screen::blurred(screenshot, strength)));
    blurred->setTag(blurTag);
    blurred->setPosition(canvasSize.width / 2, canvasSize.height / 2);
    // Scales the blurred picture back to the size of the screen in points. For example, 2560
    // pixels at 2 pixels per point are 1280 points, so a picture 640 wide is scaled by 2.
    blurred->setScale(screenshot.width / screen::pixelsPerPoint() / blurred->width());
    blurred->setOpacity(50);
    parent.add(blurred);
    blurred->run(fadeTo(0.2, 255));
    if (popup) {
        popup->setTag(popupTag);
        popup->moveInto(parent);
    }
    if (done)
        done();
}

void removeEffectBlur(Node& parent)
{
    if (Node* blurred = parent.findTag(blurTag)) {
        // Without its tag, the fading picture is no longer found, so a new blur can be added at
        // once and a second call does not remove the old one again.
        blurred->setTag(0);
        blurred->setOpacity(255);
        blurred->run(sequence({fadeOut(0.2), removeSelf()}));
    }
}

void dropAndOpenBox(const Value& rewards, const Value& heroesBefore)
{
    Node* scene = sceneFun.getCurScene();
    const auto dim = make<Panel>(Size{1280, 720});
    dim->setColour({0, 0, 0, 180});
    dim->setTouchable(true);
    dim->setPosition(0, 120);
    scene->add(dim, 23);
    // The panel is captured as a plain pointer. It owns the chests, whose callbacks hold this
    // function, so a Ref would form a cycle that keeps them all in memory.
    const auto chest = [dim = dim.get()](const char* animation, const char* sound) {
        const Ref<SP> made = SP::create("ui_0002");
        made->setPosition(640, 360);
        made->setAnimation(0, animation);
        dim->add(made);
        gSound.playAniEffect(sound);
        return made;
    };
    const Ref<SP> falling = chest("1_4", "diaoluoxiangzi");
    falling->onComplete([chest, rewards, heroesBefore, dim = dim.get(), fell = falling.get()] {
        const Ref<SP> opening = chest("1_1", "baoxiang");
        // The fallen chest stays for 0.1 seconds under the opening one, which hides the change
        // between the two.
        fell->run(sequence({delay(0.1), removeSelf()}));
        opening->onComplete([=] {
            // The reward screen gets pairs instead of records: {id: 5, count: 2} becomes [5, 2].
            const Value pairs = Value::list();
            for (const Value& reward : rewards.items())
                pairs.push(Value::list({reward["id"], reward["count"]}));
            screens::show("get_reward_effect", Value::record({{"list", pairs}, {"RoleNum", heroesBefore}}));
            // The panel goes last and takes the opened chest, its child, with it.
            dim->run(sequence({delay(0.1), fadeOut(0.1), removeSelf()}));
        });
    });
}

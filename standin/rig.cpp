/*
 * Builds the JSON rigs that animate drawn figures and effects, and paints the pictures those rigs
 * refer to. figureRig turns a figure's parts into bones and slots, picks one of two motion sets,
 * and clears the tracks of bones the figure lacks. partPicture draws a single part at the enlarged
 * size that the slot scales undo. For effects, effectKind maps a name to a kind, which effectRig
 * uses in the picture path and paintEffect uses to choose the drawing. Throughout, a Value acts as
 * a handle: pushing to a const copy changes the record it was taken from, and the builders depend
 * on that.
 */
#include "standin/rig.h"

#include "base/format.h"
#include "base/json.h"

#include <cmath>

namespace standin {

namespace {

using base::Value;

// Builds one animation: rotate("armR", {{0, 0}, {0.2, 90, "out"}}) and so on.
class Motion {
public:
    // The curve comes fourth, so a rotate key that names one must also fill b, which rotate then
    // ignores: {0.2, 150, 0, "in"} is written as [0.2, 150, "in"]. A key without a curve gets
    // "sine".
    struct Key {
        double time, a, b = 0;
        const char* curve = "sine";
    };
    using Keys = std::initializer_list<Key>;

    // The duration has to be set before anything else because sway reads it back to place its
    // keys.
    explicit Motion(double duration) { made_.set("duration", duration); }
    Motion& rotate(const char* bone, Keys keys) { return add(bone, "rotate", keys, 1); }
    Motion& move(const char* bone, Keys keys) { return add(bone, "move", keys, 2); }
    Motion& scale(const char* bone, Keys keys) { return add(bone, "scale", keys, 2); }
    // Writes two picture keys for the slot named "head": one picture from the first time and the
    // other from the second. Passing the same picture twice holds it to the end, as "yun" and "si"
    // do with the hurt face.
    Motion& face(const char* picture, double from, double to, const char* back)
    {
        made_.needRecord("slots").needRecord("head").set("picture", Value::list({Value::list({from, picture}), Value::list({to, back})}));
        return *this;
    }
    Motion& event(double time, const char* name)
    {
        made_.needList("events").push(Value::list({time, name}));
        return *this;
    }
    // There and back again over the whole length, `turns` times.
    Motion& sway(const char* bone, double degrees, int turns = 1, double phase = 0)
    {
        // The keys fall on quarter turns. With a length of 1.8, 1.5 degrees and one turn they are
        // 0, 0.45, 0.9, 1.35 and 1.8, with angles 0, 1.5, 0, -1.5 and 0. First and last angle
        // agree for whole turns, so a repeated animation joins up.
        const double length = made_["duration"].number();
        // Keys are appended, so a bone should get either sway or rotate within one motion; using
        // both would put two runs of times into the same list.
        const Value keys = made_.needRecord("bones").needRecord(bone).needList("rotate");
        // Needs turns of at least 1, since the count is also the divisor. A phase moves the
        // sampled points of the sine but not the key times, so the full angle may not be reached:
        // with phase 0.1 and 3 degrees the largest key is 3 * sin(126°), about 2.4.
        for (int at = 0; at <= turns * 4; ++at)
            keys.push(Value::list({length * at / (turns * 4), degrees * std::sin((at / 4.0 + phase) * 2 * M_PI), "linear"}));
        return *this;
    }
    const Value& value() const { return made_; }

private:
    // Shared by rotate, move and scale. The values argument decides whether b is written, because
    // a rotation has one number per key and the other two have a pair.
    Motion& add(const char* bone, const char* what, Keys keys, int values)
    {
        const Value list = made_.needRecord("bones").needRecord(bone).needList(what);
        for (const Key& key : keys)
            list.push(values == 1 ? Value::list({key.time, key.a, key.curve}) : Value::list({key.time, key.a, key.b, key.curve}));
        return *this;
    }
    Value made_ = Value::record();
};

// Picture paths for the face swaps. figureRig fills them, and hurt equals the plain picture when
// the chosen part has no hurt drawing.
struct Names {
    std::string head, hurt;
};

// Motions for upright figures that don't fly. Tracks are written for bones a given figure may not
// have, such as the cape, so the result must go through the clearing loop in figureRig. Degrees
// and offsets are fixed numbers here, not multiplied by the figure's scale.
Value personMotions(const Names& n)
{
    const char *head = n.head.c_str(), *hurt = n.hurt.c_str();
    Value all = Value::record();
    const auto add = [&all](const char* name, const Motion& motion) { all.set(name, motion.value()); };

    add("daiji", Motion(1.8).scale("body", {{0, 1, 1}, {0.9, 1.015, 1.03}, {1.8, 1, 1}}).move("head", {{0, 0, 0}, {0.95, 0, 2.5}, {1.8, 0, 0}})
                     .sway("head", 1.5).sway("armR", 3, 1, 0.1).sway("armL", -3, 1, 0.1).sway("cape", 3, 1, 0.3));
    // Opposite signs put the left and right limbs in opposite phase. The hip peaks at 0.2 and 0.6,
    // the quarter points of 0.8 where the legs are spread widest, so these keys have to move if
    // the duration changes. "pao" follows the same pattern with 0.125 and 0.375 of 0.5.
    add("zou", Motion(0.8).sway("legL", 26).sway("legR", -26).sway("armR", -18).sway("armL", 18).sway("cape", 6, 2, 0.2)
                   .rotate("body", {{0, -4, 0}}).move("hip", {{0, 0, 0}, {0.2, 0, 5}, {0.4, 0, 0}, {0.6, 0, 5}, {0.8, 0, 0}}));
    add("pao", Motion(0.5).sway("legL", 44).sway("legR", -44).sway("armR", -38).sway("armL", 38).sway("cape", 9, 2, 0.2)
                   .rotate("body", {{0, -13, 0}}).rotate("head", {{0, 8, 0}}).move("hip", {{0, 0, 0}, {0.125, 0, 9}, {0.25, 0, 0}, {0.375, 0, 9}, {0.5, 0, 0}}));
    add("shang", Motion(0.36).scale("root", {{0, 1, 1}, {0.034, 1.14, 0.84}, {0.1, 1.14, 0.84, "out"}, {0.3, 1, 1}}).rotate("body", {{0, 0, 0, "out"}, {0.07, 15}, {0.36, 0}})
                     .rotate("head", {{0, 0, 0, "out"}, {0.07, 12}, {0.36, 0}}).rotate("armR", {{0, 0}, {0.07, -30}, {0.36, 0}}).face(hurt, 0, 0.28, head));
    add("dang", Motion(0.36).rotate("armL", {{0, 0, 0, "out"}, {0.06, 70}, {0.24, 70}, {0.36, 0}}).rotate("body", {{0, 0}, {0.08, 8}, {0.36, 0}}).move("root", {{0, 0, 0, "out"}, {0.08, -8, 0}, {0.36, 0, 0}}));
    add("yun", Motion(1.2).sway("head", 9).sway("body", 5, 1, 0.15).rotate("armR", {{0, 12}}).rotate("armL", {{0, -12}}).face(hurt, 0, 1.2, hurt));
    // The root has no key that brings it back: it tips to 84 degrees, rebounds to 78 and settles
    // at 84, so the figure ends lying down.
    add("si", Motion(0.9).rotate("root", {{0, 0, 0, "in"}, {0.16, 10}, {0.5, 84}, {0.6, 78}, {0.7, 84}}).move("root", {{0, 0, 0, "out"}, {0.2, -14, 16, "in"}, {0.5, -34, 8}})
                  .rotate("armR", {{0, 0}, {0.5, 60}}).rotate("armL", {{0, 0}, {0.5, -50}}).face(hurt, 0, 0.9, hurt));
    add("qzsl", Motion(1.0).move("root", {{0, 0, 0, "out"}, {0.25, 0, 34, "in"}, {0.5, 0, 0}, {1, 0, 0}}).rotate("armR", {{0, 20}, {0.25, 155}, {0.5, 120}, {0.75, 150}, {1, 20}})
                    .rotate("armL", {{0, -20}, {0.25, -150}, {0.5, -120}, {0.75, -150}, {1, -20}}).scale("root", {{0, 1, 1}, {0.25, 0.95, 1.06}, {0.5, 1.1, 0.9}, {0.62, 1, 1}}));
    // The fall from 260 ends, the squash is deepest and the shake event fires all at 0.3. Change
    // these three times together.
    add("chuchang", Motion(0.7).move("root", {{0, 0, 260, "in"}, {0.3, 0, 0}}).scale("root", {{0, 0.9, 1.1}, {0.3, 1.25, 0.75}, {0.5, 0.97, 1.04}, {0.7, 1, 1}}).event(0.3, "shake_small"));

    // Draw back, strike, follow through.
    add("pugong1", Motion(0.6).rotate("armR", {{0, 0, 0, "out"}, {0.2, 150, 0, "in"}, {0.28, 36}, {0.4, 24}, {0.6, 0}}).rotate("body", {{0, 0, 0, "out"}, {0.2, 10, 0, "in"}, {0.28, -16}, {0.4, -12}, {0.6, 0}})
                       .move("root", {{0, 0, 0}, {0.2, -7, 0, "in"}, {0.28, 16, 0}, {0.42, 14, 0}, {0.6, 0, 0}}).event(0.28, "action"));
    // The "action" event sits on the key where the arm and the root reach the end of the strike,
    // here 0.26. The other strikes do the same at 0.28 and 0.34, so retiming a strike means moving
    // its event as well.
    add("pugong2", Motion(0.55).rotate("armR", {{0, 0, 0, "out"}, {0.18, -56, 0, "in"}, {0.26, 96}, {0.38, 88}, {0.55, 0}}).rotate("weapon", {{0, 0}, {0.18, -20, 0, "in"}, {0.26, -70}, {0.38, -70}, {0.55, 0}})
                       .rotate("body", {{0, 0}, {0.18, 9, 0, "in"}, {0.26, -13}, {0.55, 0}}).move("root", {{0, 0, 0}, {0.18, -8, 0, "in"}, {0.26, 22, 0}, {0.4, 20, 0}, {0.55, 0, 0}}).event(0.26, "action"));
    add("pugong3", Motion(0.7).rotate("armR", {{0, 0, 0, "out"}, {0.24, 176, 0, "in"}, {0.34, 20}, {0.5, 14}, {0.7, 0}}).rotate("armL", {{0, 0}, {0.24, -140, 0, "in"}, {0.34, -20}, {0.7, 0}})
                       .move("root", {{0, 0, 0, "out"}, {0.24, 4, 46, "in"}, {0.34, 24, 0}, {0.5, 22, 0}, {0.7, 0, 0}}).rotate("body", {{0, 0}, {0.24, 14, 0, "in"}, {0.34, -20}, {0.7, 0}}).event(0.34, "action"));
    // For bows, staffs and books: aim, let go, recoil.
    add("sheji", Motion(0.7).rotate("armR", {{0, 0, 0, "out"}, {0.22, 82}, {0.36, 84, 0, "out"}, {0.42, 74}, {0.55, 80}, {0.7, 0}}).rotate("weapon", {{0, 0}, {0.22, -78}, {0.55, -78}, {0.7, 0}})
                     .rotate("armL", {{0, 0}, {0.22, 62}, {0.36, 40, 0, "out"}, {0.4, 80}, {0.7, 0}}).rotate("body", {{0, 0}, {0.3, 5}, {0.4, -5}, {0.7, 0}}).event(0.38, "action"));
    add("yubei", Motion(0.6).rotate("armR", {{0, 0, 0, "out"}, {0.3, 130}, {0.6, 124}}).rotate("armL", {{0, 0, 0, "out"}, {0.3, -60}, {0.6, -56}}).rotate("body", {{0, 0}, {0.3, 8}, {0.6, 7}})
                     .scale("body", {{0, 1, 1}, {0.3, 0.98, 1.04}, {0.6, 1, 1.02}}).event(0.05, "yubei"));
    add("yinchang", Motion(1.0).rotate("armR", {{0, 70}, {0.5, 78}, {1, 70}}).rotate("armL", {{0, -46}, {0.5, -54}, {1, -46}}).move("head", {{0, 0, 0}, {0.5, 0, 3}, {1, 0, 0}}).sway("cape", 7, 2).event(0, "yinchang"));
    // One pattern for five motions. reach is the angle of the raised right arm, and the other arm
    // and the follow-through derive from it: 150 gives -120 on the left and 67.5 after the
    // release. hop is the root's height at 0.3, back to 0 when "action" fires at 0.42.
    const auto cast = [&add](const char* name, double reach, double hop) {
        add(name, Motion(0.9).rotate("armR", {{0, 0, 0, "out"}, {0.3, reach, 0, "in"}, {0.42, reach * 0.45}, {0.62, reach * 0.45}, {0.9, 0}}).rotate("armL", {{0, 0}, {0.3, -reach * 0.8, 0, "in"}, {0.42, 60}, {0.62, 56}, {0.9, 0}})
                       .rotate("body", {{0, 0}, {0.3, 11, 0, "in"}, {0.42, -13}, {0.62, -10}, {0.9, 0}}).move("root", {{0, 0, 0, "out"}, {0.3, -4, hop, "in"}, {0.42, 10, 0}, {0.9, 0, 0}})
                       .scale("root", {{0, 1, 1}, {0.3, 0.96, 1.05, "in"}, {0.42, 1.08, 0.94}, {0.6, 1, 1}}).event(0.1, "yubei").event(0.42, "action"));
    };
    cast("jineng1", 150, 0);
    cast("jineng2", 120, 18);
    cast("jineng3", 170, 40);
    cast("jineng4", 100, 0);
    cast("jineng5", 160, 60);
    return all;
}

// Motions for everything personMotions doesn't cover, including upright figures that fly, which is
// why arms and plain left and right legs are moved too. It gives the same animation names as
// personMotions, so a rig offers the same set either way.
Value beastMotions(const Names& n, bool flies)
{
    const char *head = n.head.c_str(), *hurt = n.hurt.c_str();
    Value all = Value::record();
    const auto add = [&all](const char* name, const Motion& motion) { all.set(name, motion.value()); };
    // Adds the limb swings to a motion that has its duration already. The bone names cover several
    // body plans at once, split into two groups that swing against each other; figureRig later
    // clears those that the figure lacks. Wings beat twice per cycle and mirror each other.
    const auto legs = [](Motion motion, double reach, double flap) {
        for (const char* leg : {"legFront", "legBackFar", "legL", "leg1", "leg4", "leg5", "leg8"})
            motion.sway(leg, reach);
        for (const char* leg : {"legBack", "legFrontFar", "legR", "leg2", "leg3", "leg6", "leg7"})
            motion.sway(leg, -reach);
        return motion.sway("wingL", -flap, 2).sway("wingR", flap, 2).sway("tail", 8);
    };
    // Extra hip height for fliers. In "zou" it raises the peaks from 5 to 14; in "daiji" a figure
    // that doesn't fly gets a flat hip track.
    const double hover = flies ? 9 : 0;
    add("daiji", legs(Motion(1.6), 1, flies ? 16 : 4).scale("body", {{0, 1, 1}, {0.8, 1.02, 1.035}, {1.6, 1, 1}}).move("hip", {{0, 0, 0}, {0.8, 0, hover}, {1.6, 0, 0}}).sway("head", 2).sway("armL", 4).sway("armR", -4));
    add("zou", legs(Motion(0.8), 24, 22).move("hip", {{0, 0, 0}, {0.2, 0, 5 + hover}, {0.4, 0, 0}, {0.6, 0, 5 + hover}, {0.8, 0, 0}}).sway("armL", 16).sway("armR", -16));
    add("pao", legs(Motion(0.48), 42, 30).move("hip", {{0, 0, 0}, {0.12, 0, 10 + hover}, {0.24, 0, 0}, {0.36, 0, 10 + hover}, {0.48, 0, 0}}).rotate("body", {{0, -5}}).sway("armL", 32).sway("armR", -32));
    add("shang", Motion(0.36).scale("root", {{0, 1, 1}, {0.034, 1.14, 0.84}, {0.1, 1.14, 0.84, "out"}, {0.3, 1, 1}}).rotate("head", {{0, 0, 0, "out"}, {0.07, 16}, {0.36, 0}}).move("root", {{0, 0, 0, "out"}, {0.07, -9, 0}, {0.36, 0, 0}}).face(hurt, 0, 0.28, head));
    add("dang", Motion(0.36).scale("root", {{0, 1, 1}, {0.06, 0.94, 1.02}, {0.36, 1, 1}}).move("root", {{0, 0, 0, "out"}, {0.08, -8, 0}, {0.36, 0, 0}}));
    add("yun", Motion(1.2).sway("head", 11).sway("body", 4).face(hurt, 0, 1.2, hurt));
    add("si", Motion(0.9).rotate("root", {{0, 0, 0, "in"}, {0.5, 88}, {0.6, 82}, {0.7, 88}}).move("root", {{0, 0, 0, "out"}, {0.2, -10, 20, "in"}, {0.5, -20, 22}}).face(hurt, 0, 0.9, hurt));
    add("qzsl", Motion(0.8).move("root", {{0, 0, 0, "out"}, {0.2, 0, 26, "in"}, {0.4, 0, 0}, {0.8, 0, 0}}).rotate("head", {{0, 0}, {0.2, 18}, {0.5, 18}, {0.8, 0}}));
    add("chuchang", Motion(0.7).move("root", {{0, 0, 260, "in"}, {0.3, 0, 0}}).scale("root", {{0, 0.9, 1.1}, {0.3, 1.25, 0.75}, {0.5, 0.97, 1.04}, {0.7, 1, 1}}).event(0.3, "shake_small"));
    // The root draws back 16, reaches far and high at 0.3 together with "action", drops at 0.36
    // and is home by 0.62. The head turns by bite and then swings to the opposite angle: 18
    // becomes -18, then -10.8.
    const auto leap = [&add](const char* name, double far, double high, double bite) {
        add(name, Motion(0.62).move("root", {{0, 0, 0, "out"}, {0.2, -16, 0, "in"}, {0.3, far, high}, {0.36, far, 0}, {0.62, 0, 0}}).rotate("head", {{0, 0, 0, "out"}, {0.2, bite, 0, "in"}, {0.3, -bite}, {0.42, -bite * 0.6}, {0.62, 0}})
                       .rotate("body", {{0, 0}, {0.2, 7, 0, "in"}, {0.3, -9}, {0.62, 0}}).rotate("armR", {{0, 0}, {0.2, 140, 0, "in"}, {0.3, 30}, {0.62, 0}}).rotate("armL", {{0, 0}, {0.2, 40, 0, "in"}, {0.3, -10}, {0.62, 0}}).event(0.3, "action"));
    };
    leap("pugong1", 34, 0, 18);
    leap("pugong2", 26, 12, 26);
    leap("pugong3", 46, 26, 14);
    leap("sheji", 10, 0, 24);
    add("yubei", Motion(0.6).scale("root", {{0, 1, 1}, {0.3, 1.06, 0.92}, {0.6, 1.04, 0.95}}).rotate("head", {{0, 0}, {0.3, 14}, {0.6, 12}}).event(0.05, "yubei"));
    add("yinchang", Motion(1.0).rotate("head", {{0, 16}, {0.5, 21}, {1, 16}}).scale("body", {{0, 1, 1}, {0.5, 1.04, 1.05}, {1, 1, 1}}).event(0, "yinchang"));
    for (const char* name : {"jineng1", "jineng2", "jineng3", "jineng4", "jineng5"}) {
        // Index 6 is the digit right after the six letters of "jineng", so the head angle runs
        // from 24 for the first to 48 for the fifth. A name with a prefix of another length would
        // break this.
        const double strength = 18 + 6 * (name[6] - '0');
        add(name, Motion(0.9).rotate("head", {{0, 0, 0, "out"}, {0.32, strength, 0, "in"}, {0.44, -12}, {0.66, -10}, {0.9, 0}}).scale("root", {{0, 1, 1}, {0.32, 0.94, 1.08, "in"}, {0.44, 1.12, 0.92}, {0.66, 1, 1}})
                       .rotate("armR", {{0, 0}, {0.32, 150, 0, "in"}, {0.44, 40}, {0.9, 0}}).rotate("armL", {{0, 0}, {0.32, -140, 0, "in"}, {0.44, -30}, {0.9, 0}}).event(0.1, "yubei").event(0.44, "action"));
    }
    return all;
}

} // namespace

// Order matters here: root and hip first, then the parts, then the named places, and the motions
// last, because clearing their tracks needs the complete bone list. Part coordinates grow
// downwards and bone coordinates upwards, so each y difference is taken the other way round.
std::string figureRig(const Figure& figure, int id)
{
    const double s = figure.scale;
    const Value bones = Value::list(), slots = Value::list();
    const auto bone = [&bones](std::string_view name, std::string_view parent, double x, double y) {
        const Value made = Value::record({{"name", name}, {"x", x}, {"y", y}});
        if (!parent.empty())
            made.set("parent", parent);
        bones.push(made);
    };
    bone("root", "", 0, 0);
    bone("hip", "root", 0, 40 * s);
    bone("ground", "", 0, 0); // the shadow stays down when the figure leaps
    slots.push(Value::record({{"name", "shadow"}, {"bone", "ground"}, {"picture", "effect/shadow.png"}, {"scaleX", 0.62 * s}, {"scaleY", 0.62 * s}}));
    // A name that isn't a part gets the point (0, -40), which is where the hip bone stands: 40
    // above the root once y is flipped.
    const auto jointOf = [&figure](std::string_view name) {
        for (const FigurePart& part : figure.parts)
            if (part.name == name)
                return part.joint;
        return Point{0, -40};
    };
    // Parents first, whatever the drawing order is.
    std::vector<const FigurePart*> left;
    for (const FigurePart& part : figure.parts)
        left.push_back(&part);
    // Looks at the bones made so far, so the answer changes while the list grows.
    const auto known = [&bones](std::string_view name) {
        for (const Value& one : bones.items())
            if (one["name"].view() == name)
                return true;
        return false;
    };
    // Each pass places the parts whose parent already has a bone and takes them off the list. A
    // bone added early in a pass counts for later parts in the same pass, so parts listed parent
    // first need only one.
    while (!left.empty()) {
        const std::size_t before = left.size();
        std::erase_if(left, [&](const FigurePart* part) {
            if (!known(part->parent))
                return false;
            const Point parent = jointOf(part->parent);
            // Offset from the parent's joint, with y flipped. A part with its joint at (10, -90)
            // on the hip gets x 10 and y -40 + 90 = 50, both times s.
            bone(part->name, part->parent, (part->joint.first - parent.first) * s, (parent.second - part->joint.second) * s);
            return true;
        });
        // No part was placed, so those left have a parent that will never appear, or depend on
        // each other in a circle. Without this check the loop would not end.
        if (left.size() == before)
            break;
    }
    Names names;
    // Slots follow the order of the parts, not the order in which the bones were made.
    for (const FigurePart& part : figure.parts) {
        const std::string picture = base::format("figure/%d/%s.png", id, part.name);
        // The part called "head" takes the face whatever its position. Otherwise the first part
        // with a hurt drawing gets it, and later ones don't replace it.
        if (part.name == "head" || (part.drawHurt && names.head.empty()))
            names = {picture, part.drawHurt ? base::format("figure/%d/%s-hurt.png", id, part.name) : picture};
        // The centre of the part's area relative to its joint, y upwards. With the joint at y -50
        // and an area from -90 that is 40 high, the centre lies at -70, so y is 20. Dividing the
        // slot scale by partScale below cancels the enlargement made in partPicture.
        const double x = part.area.x + part.area.width / 2 - part.joint.first, y = part.joint.second - part.area.y - part.area.height / 2;
        slots.push(Value::record({{"name", part.name}, {"bone", part.name}, {"picture", picture}, {"x", x * s}, {"y", y * s}, {"scaleX", s / partScale}, {"scaleY", s / partScale}}));
    }
    // Places that battles ask for by name.
    const double top = figure.height * s;
    // Heights are meant from the ground, but the hip is already 40 * s up, so that much is taken
    // off. With a height of 200 and s = 1 this gives 56 above the hip, which is 96 above the root.
    bone("shang", "hip", 0, top * 0.48 - 40 * s);
    bone("touding", "root", 0, top + 14);
    bone("fashedian", "hip", 46 * s, top * 0.45 - 40 * s);
    // Relies on the parts being placed already; figures without a bone called "head" use the hip
    // instead.
    bone("tou", known("head") ? "head" : "hip", 0, 30 * s);
    bone("shuohua", "root", 30 * s, top);
    // The motions are written for all builds; each takes those of the parts that it has.
    const Value animations = figure.walksUpright && !figure.flies ? personMotions(names) : beastMotions(names, figure.flies);
    // Must run after the last bone call, or tracks for the places added above would be judged
    // against an incomplete list.
    for (const Value& animation : animations.items())
        for (const auto& [part, motion] : animation["bones"].fields())
            if (!known(part.view()))
                animation["bones"].set(part, {});
    const Value rig = Value::record({{"bones", bones}, {"slots", slots}, {"default", "daiji"}, {"animations", animations},
        {"box", Value::list({-46 * s, 0, 92 * s, top})}});
    return base::writeJson(rig);
}

// Takes the part names used in the figure/ paths of figureRig, with or without "-hurt". An unknown
// name gives an empty result.
std::optional<engine::Image> partPicture(const Figure& figure, std::string_view name)
{
    const bool hurt = name.ends_with("-hurt");
    if (hurt)
        name.remove_suffix(5);
    for (const FigurePart& part : figure.parts) {
        if (part.name != name)
            continue;
        // Rounded up so that a fraction of a pixel at the right or bottom edge isn't cut off.
        Brush brush(static_cast<int>(std::ceil(part.area.width * partScale)), static_cast<int>(std::ceil(part.area.height * partScale)));
        // Shifts the drawing so that the corner of the part's area lands on the picture's origin.
        // A hurt request for a part without a hurt drawing falls back to the normal one.
        brush.within(-part.area.x * partScale, -part.area.y * partScale, partScale, [&] { (hurt && part.drawHurt ? part.drawHurt : part.draw)(brush); });
        return brush.image();
    }
    return {};
}

// --- effects ---

namespace {

struct EffectWord {
    std::string_view word, kind;
};

// The order counts twice: effectKind returns the first kind found in the name, and the fallback
// picks by index, so reordering or adding entries changes the look of effects whose names match
// nothing.
constexpr std::string_view kinds[] = {"burst", "slash", "heal", "ice", "dome", "glow", "ring", "beam", "smoke", "sparks", "leaves", "stones"};
constexpr EffectWord words[] = {{"fire", "burst"}, {"huo", "burst"}, {"bao", "burst"}, {"zhan", "slash"}, {"dao", "slash"}, {"jian", "slash"}, {"zhiliao", "heal"},
    {"jiaxue", "heal"}, {"bing", "ice"}, {"frost", "ice"}, {"dun", "dome"}, {"shield", "dome"}, {"guang", "glow"}, {"light", "glow"}, {"shadow", "glow"},
    {"quan", "ring"}, {"jiguang", "beam"}, {"yan", "smoke"}, {"dian", "sparks"}, {"lei", "sparks"}, {"ye", "leaves"}, {"shi", "stones"}, {"bullet", "glow"}};

} // namespace

// Kind names are tried before the word table, so "fire_ring" is a ring and not a burst. Within the
// table the earlier entry wins, wherever the words stand in the name. The returned view points to
// the constant tables and stays valid after the name is gone.
std::string_view effectKind(std::string_view name)
{
    for (const std::string_view kind : kinds)
        if (name.find(kind) != name.npos)
            return kind;
    for (const auto& [word, kind] : words)
        if (name.find(word) != name.npos)
            return kind;
    // Nothing matched, so the name itself picks a kind.
    return kinds[trait(0, name, std::size(kinds))];
}

// A kind that no branch names is drawn as stones, the final else.
void paintEffect(Brush& b, const Box& box, std::string_view kind, Colour c)
{
    // All shapes below are drawn around (0, 0) in a space 200 units wide. The scale comes from the
    // width alone, so a box that isn't square doesn't distort them, but a low one has less room
    // above and below.
    b.within(box.x + box.width / 2, box.y + box.height / 2, box.width / 200, [&] {
        if (kind == "burst") {
            // The halo goes first so that the spikes lie over it. Twelve spikes stand 30 degrees
            // apart, odd ones 88 long and even ones 58 and paler, and the white core covers their
            // inner ends.
            b.halo(0, 0, 96, c, 0.8);
            for (int i = 0; i < 12; ++i)
                b.within(0, 0, 1, 1, i * M_PI / 6, [&] { b.polygon({{-7, -16}, {0, i % 2 ? -88.0 : -58.0}, {7, -16}}).fill(lighter(c, i % 2 ? 0.3 : 0.7)); });
            b.halo(0, 0, 38, {1, 1, 1});
        } else if (kind == "slash") {
            // Three layers over each other, from translucent colour to nearly white. The lower
            // edge moves with i, so the layers differ in thickness as well as in colour.
            for (int i = 0; i < 3; ++i) {
                const Colour layer = i == 0 ? c.alpha(0.55) : i == 1 ? lighter(c, 0.5).alpha(0.9) : Colour{1, 1, 1, 0.9};
                b.move(-86, 46).curve(-26, -68 - i * 4, 58, -70 - i * 4, 92, -20).curve(48, -40 + i * 12, -12, -26 + i * 12, -86, 46).close().fill(layer);
            }
        } else if (kind == "heal") {
            b.ellipse(0, 62, 78, 19).fill(lighter(c, 0.4).alpha(0.35), true);
            b.outline(lighter(c, 0.5).alpha(0.9), 4);
            for (int i = 0; i < 8; ++i) {
                // Multiplying and taking the remainder scatters the crosses without random
                // numbers, so the picture is the same each time: i = 3 gives x -11 and y 30 - 111
                // % 96 = 15. Smoke, leaves and stones use the same trick.
                const double x = -62 + i * 17, y = 30 - (i * 37) % 96, s = 7 + i % 3 * 3;
                b.rounded(x - s * 0.35, y - s, s * 0.7, s * 2, s * 0.3).rounded(x - s, y - s * 0.35, s * 2, s * 0.7, s * 0.3).fill(lighter(c, 0.6).alpha(0.95));
            }
        } else if (kind == "ice") {
            for (int i = 0; i < 5; ++i)
                b.within(0, 72, 1, 1, -0.7 + i * 0.35, [&] {
                    // Crystals fan out from one foot at (0, 72), from -0.7 to 0.7 radians. Tall
                    // and short alternate, so the middle one, i = 2, is upright and tall.
                    const double h = i % 2 ? 78 : 116;
                    b.polygon({{-14, 0}, {-10, -h * 0.7}, {0, -h}, {11, -h * 0.62}, {14, 0}}).shade(lighter(c, 0.45), 3);
                    b.polygon({{0, -h}, {11, -h * 0.62}, {14, 0}, {3, 0}}).fill({1, 1, 1, 0.45});
                });
        } else if (kind == "dome") {
            b.ellipse(0, 0, 88, 90).glow(0, 0, 91, {{0, lighter(c, 0.5).alpha(0.05)}, {0.75, lighter(c, 0.3).alpha(0.25)}, {1, lighter(c, 0.5).alpha(0.9)}});
            b.ellipse(-30, -42, 24, 13, -0.6).fill({1, 1, 1, 0.7});
        } else if (kind == "glow") {
            b.halo(0, 0, 94, c, 0.9);
            b.halo(0, 0, 40, {1, 1, 1}, 0.95);
        } else if (kind == "ring") {
            for (int i = 0; i < 3; ++i)
                b.ellipse(0, 0, 40 + i * 24, (40 + i * 24) * 0.4).outline(lighter(c, 0.5 - 0.2 * i).alpha(0.9 - 0.25 * i), 8 - i * 2);
        } else if (kind == "beam") {
            for (const auto& [high, colour] : {std::pair{34.0, c.alpha(0.35)}, {20.0, lighter(c, 0.4).alpha(0.7)}, {8.0, Colour{1, 1, 1, 0.95}}})
                b.rounded(-100, -high, 200, high * 2, high).fill(colour);
        } else if (kind == "smoke") {
            for (int i = 0; i < 9; ++i)
                b.ellipse(-56 + (i * 47) % 112, 34 - (i * 29) % 70, 26 + i % 3 * 7, 24 + i % 3 * 6).fill(lighter(c, 0.55).alpha(0.4));
        } else if (kind == "sparks") {
            // Seven bolts 0.9 radians apart make 6.3, just about a full turn.
            for (int i = 0; i < 7; ++i)
                b.within(0, 0, 1, 1, i * 0.9, [&] { b.polygon({{4, -10}, {-8, -46}, {4, -42}, {-4, -88}, {18, -36}, {6, -38}, {14, -10}}).fill(i % 2 ? Colour{1, 1, 1, 0.95} : lighter(c, 0.4)); });
            b.halo(0, 0, 44, lighter(c, 0.6), 0.9);
        } else if (kind == "leaves") {
            for (int i = 0; i < 10; ++i)
                b.within(-72 + (i * 61) % 144, -66 + (i * 43) % 132, 1, 1, i * 1.3, [&] { b.move(0, -17).curve(13, -8, 13, 8, 0, 17).curve(-13, 8, -13, -8, 0, -17).close().shade(i % 2 ? c : lighter(c, 0.3), 2.5); });
        } else {
            for (int i = 0; i < 6; ++i)
                b.within(-60 + (i * 53) % 120, -50 + (i * 37) % 100, 0.7 + i % 3 * 0.25, 0.7 + i % 3 * 0.25, i, [&] { b.polygon({{-20, -10}, {-4, -22}, {18, -12}, {20, 10}, {0, 22}, {-18, 12}}).shade(c, 3.5); });
        }
    });
}

// Both layers show the same picture: "a" plainly and "b" turning with additive blending. Each is
// on its own bone so that they can move independently.
std::string effectRig(std::string_view name)
{
    const std::string_view kind = effectKind(name);
    const std::string picture = name.find("logo") != name.npos ? "theme/logo.png" : base::format("effect/%s-%d.png", kind, trait(0, name, 10));
    // For these kinds and the logo, layer "b" gets no picture path, so the turning copy is left to
    // the softer shapes.
    const bool sharp = kind == "slash" || kind == "beam" || kind == "ice" || picture.starts_with("theme");
    const Value bones = base::readJson(R"([{"name": "root"}, {"name": "a", "parent": "root"}, {"name": "b", "parent": "root"}])").value;
    const Value slots = Value::list({Value::record({{"name", "b"}, {"bone", "b"}, {"picture", sharp ? "" : picture}, {"blend", "add"}}),
        Value::record({{"name", "a"}, {"bone", "a"}, {"picture", picture}})});
    // Reads the JSON afresh on each call, so stretching one animation leaves the others alone.
    // With stays set, the scale of "a" and the colour of "b" end as they began; otherwise the
    // effect swells up and fades out.
    const auto animation = [&](double length, bool stays) {
        const Value made = base::readJson(stays
                ? R"({"bones": {"a": {"scale": [[0, 0.94, 0.94, "sine"], [0.5, 1.04, 1.04, "sine"], [1, 0.94, 0.94]]}, "b": {"rotate": [[0, 0], [1, 36]], "scale": [[0, 1.2, 1.2]]}},
                     "slots": {"b": {"colour": [[0, "ffffff50"], [0.5, "ffffffa0"], [1, "ffffff50"]]}}})"
                : R"({"bones": {"a": {"scale": [[0, 0.2, 0.2, "out"], [0.3, 1.08, 1.08, "sine"], [0.5, 1, 1], [1, 1.1, 1.1]]}, "b": {"rotate": [[0, 0], [1, 50]], "scale": [[0, 0.3, 0.3, "out"], [1, 1.8, 1.8]]}},
                     "slots": {"a": {"colour": [[0, "ffffff00"], [0.12, "ffffffff"], [0.6, "ffffffff"], [1, "ffffff00"]]}, "b": {"colour": [[0, "ffffffc0"], [1, "ffffff00"]]}}})").value;
        // Written for one second; stretched to the length.
        const auto stretch = [length](const Value& timelines) {
            // Bones and slots nest the same way, name, then track, then keys, so one function
            // serves both. Only the time in front of each key changes: 0.3 becomes 0.36 at a
            // length of 1.2.
            for (const Value& bone : timelines.items())
                for (const Value& keys : bone.items())
                    for (const Value& key : keys.items())
                        key.set(0, key[0].number() * length);
        };
        stretch(made["bones"]);
        stretch(made["slots"]);
        made.set("duration", length);
        // Multiplied by the length here because stretch doesn't reach the events: at 0.8 the peak
        // falls at 0.48.
        made.set("events", Value::list({Value::list({length * 0.6, "peak"})}));
        return made;
    };
    const Value animations = Value::record({{"1", animation(0.8, false)}, {"1_1", animation(0.8, false)}, {"1_2", animation(1.2, true)}, {"1_3", animation(0.8, false)}, {"1_4", animation(0.9, false)},
        {"xunhuan", animation(1.2, true)}, {"logo", animation(2, false)}});
    return base::writeJson(Value::record({{"bones", bones}, {"slots", slots}, {"default", "1"}, {"animations", animations}}));
}

} // namespace standin

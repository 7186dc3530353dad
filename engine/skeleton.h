// A skeleton: bones that move, and pictures in slots that ride on them.
//
// Its file is a JSON text of our own:
//
// {
//   "bones": [{"name": "root"}, {"name": "hip", "parent": "root", "x": 0, "y": 60, "rotation": 0,
//              "scaleX": 1, "scaleY": 1}, ...],          parents first; degrees, counter-clockwise
//   "slots": [{"name": "head", "bone": "head", "picture": "figure/200/head.png", "x": 0, "y": 40,
//              "rotation": 0, "scaleX": 1, "scaleY": 1, "colour": "#ffffff", "blend": "normal"}, ...],
//                                                         drawn in this order; the picture's middle at x, y
//   "skins": {"red": {"head": "figure/201/head.png"}},      slot -> picture, "" for none
//   "animations": {
//     "walk": {
//       "duration": 0.8,                                  else the last key's time
//       "bones": {"hip": {"rotate": [[0, 0], [0.4, 12, "sine"], [0.8, 0]],   time, degrees, curve
//                         "move": [[0, 0, 0], [0.4, 0, 6]],                   time, x, y, curve
//                         "scale": [[0, 1, 1]]}},
//       "slots": {"effect": {"picture": [[0, "a.png"], [0.1, "b.png"], [0.2, ""]],
//                            "colour": [[0, "#ffffff"], [0.3, "#ffffff00"]]}},
//       "events": [[0.4, "action"]]
//     }
//   },
//   "default": "walk",                                    stands in for animations that are asked for and missing
//   "box": [-50, 0, 100, 200],                            else measured from the pictures
//   "like": "effect/burst", "tint": "ff8040"              takes over what is not said here, and tints it
// }
//
// Rotations, moves and scales of animations add to (scales: multiply) the bone's rest pose. The
// curve of a key is the way to the next one: "linear" (as where there is none), "step", "sine"
// (soft at both ends), "in", "out".
#pragma once

#include "engine/canvas.h"
#include "engine/widget.h"

#include <map>
#include <optional>

namespace engine {

struct SkeletonData; // shared by all that show the same file

class Skeleton : public Widget {
public:
    enum class Event { Start, Custom, Complete, End };
    struct Happening {
        Event event;
        int track;
        std::string animation;
        std::string name; // of a custom event
    };

    // "effect/burst" means spine/effect/burst.json. Files that are missing or broken are named in
    // the log and give an empty skeleton, which still tells the starts and ends of its animations.
    explicit Skeleton(std::string_view name);
    explicit Skeleton(std::shared_ptr<const SkeletonData> data);
    // In the background, in the order asked; `done` gets it in a later step.
    static void later(std::string_view name, std::function<void(Ref<Skeleton>)> done);
    static bool exists(std::string_view name);
    static void clearCache(); // live ones keep what they show

    // Starts with the next step. A track's animations are laid over those of lower tracks.
    void play(std::string_view animation, bool loop = false, int track = 0);
    void queue(std::string_view animation, bool loop = false, double delay = 0, int track = 0); // after the last one
    void stop(int track = 0);
    const std::string& current(int track = 0) const; // "" once an unlooped one has ended; its last pose stays
    bool has(std::string_view animation) const;
    std::vector<std::string> animations() const;
    void setMix(std::string_view from, std::string_view to, double seconds);

    // Complete comes at the end of every round, loops included. A handler may change, restart,
    // pause or remove the skeleton.
    void onEvent(std::function<void(const Happening&)> handler) { handlers_.push_back(std::move(handler)); }
    void clearHandlers() { handlers_.clear(); }

    void setSpeed(double factor) { speed_ = factor; }
    double speed() const { return speed_; }
    void setFrozen(bool frozen) { frozen_ = frozen; } // the animation alone; the node goes on
    bool frozen() const { return frozen_; }
    void setSkin(std::string_view name);
    void setHue(double degrees) { hue_ = degrees; } // -10000: without colour
    double hue() const { return hue_; }
    void setLight(double light) { light_ = light; } // as if a light flashed: at 1 its shape alone is left
    void advance(double dt); // by hand, in its own time

    // In the skeleton's own coordinates; (0, 0) for bones that it has not.
    Vec2 bone(std::string_view name) const;
    Transform boneTransform(std::string_view name) const;
    Rect bounds() const;
    // A node that stands at a bone and turns with it, for effects.
    Node& follow(std::string_view bone, const Ref<Node>& node);

    void animate(double dt) override;
    void draw(Canvas& canvas) override;
    bool fadesAsOne() const override;
    bool hit(Vec2 screenPoint) const override;

protected:
    Ref<Node> blank() const override { return make<Skeleton>(data_); }

private:
    struct Playing {
        std::string name;
        int animation = -1; // -1: has none of this name
        double time = 0, length = 0, delay = 0;
        std::size_t event = 0; // the next to be told
        bool loop = false, started = false, ended = false;
    };
    struct Track {
        Playing now;
        Playing before; // still fading out
        double mix = 0, mixed = 0;
        std::vector<Playing> next;
    };
    struct SlotState {
        Ref<Picture> picture;
        Colour colour;
    };

    Playing playing(std::string_view animation, bool loop, double delay) const;
    void begin(Track& track, Playing next);
    void moveTrack(int index, double dt);
    void tell(Event event, int track, const std::string& animation, std::string name = {});
    // A pose is worked out when somebody looks: bones when one is asked for, slots when it is drawn.
    void changePose() { bonesStale_ = slotsStale_ = true; }
    void poseBones() const;
    void poseSlots() const;
    template <class F> void forEachLaid(const F& lay) const;
    void placeFollowers();
    Ref<Picture> pictureOf(const std::string& name) const;

    std::shared_ptr<const SkeletonData> data_;
    std::map<int, Track> tracks_;
    std::vector<std::function<void(const Happening&)>> handlers_;
    std::map<std::pair<std::string, std::string>, double> mixes_;
    mutable std::vector<Transform> bones_;
    mutable std::vector<SlotState> slots_;
    std::vector<std::string> worn_; // each slot's picture by skin
    mutable std::map<std::string, Ref<Picture>> pictures_;
    std::vector<std::pair<int, Ref<Node>>> followers_;
    double speed_ = 1, hue_ = 0, light_ = 0;
    unsigned generation_ = 0; // changes whenever an animation is set, also inside handlers
    bool frozen_ = false;
    mutable bool bonesStale_ = true, slotsStale_ = true;
};

} // namespace engine

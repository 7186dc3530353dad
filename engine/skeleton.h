// A skeleton consists of bones that move, and of slots, which are pictures fixed to the bones.
//
// Its file is a JSON text:
//
// {
//   "bones": [{"name": "root"}, {"name": "hip", "parent": "root", "x": 0, "y": 60, "rotation": 0,
//              "scaleX": 1, "scaleY": 1}, ...],          parents first; degrees, counter-clockwise
//   "slots": [{"name": "head", "bone": "head", "picture": "figure/200/head.png", "x": 0, "y": 40,
//              "rotation": 0, "scaleX": 1, "scaleY": 1, "colour": "#ffffff", "blend": "normal"}, ...],
//                                                         drawn in this order; the picture's middle is at x, y
//   "skins": {"red": {"head": "figure/201/head.png"}},      slot -> picture, "" for none
//   "animations": {
//     "walk": {
//       "duration": 0.8,                                  in seconds; if missing, the time of the last key
//       "bones": {"hip": {"rotate": [[0, 0], [0.4, 12, "sine"], [0.8, 0]],   time, degrees, curve
//                         "move": [[0, 0, 0], [0.4, 0, 6]],                   time, x, y, curve
//                         "scale": [[0, 1, 1]]}},
//       "slots": {"effect": {"picture": [[0, "a.png"], [0.1, "b.png"], [0.2, ""]],
//                            "colour": [[0, "#ffffff"], [0.3, "#ffffff00"]]}},
//       "events": [[0.4, "action"]]
//     }
//   },
//   "default": "walk",                                    is played instead of animations that are missing
//   "box": [-50, 0, 100, 200],                            the bounds; if missing, they are measured from the pictures
//   "like": "effect/burst", "tint": "ff8040"              "like": a file that this one extends and changes;
//                                                         "tint": a colour for all pictures
// }
//
// Animations change the pose that "bones" describes: rotations and moves are added to it, scales are multiplied with
// it. The curve of a key defines how the value changes until the next key: "linear" (the default), "step", "sine" (slow
// at both ends), "in" (slow at the start) or "out" (slow at the end).
#pragma once

#include "engine/canvas.h"
#include "engine/widget.h"

#include <map>
#include <optional>

namespace engine {

struct SkeletonData; // the content of a skeleton's file, shared by all skeletons that show it

class Skeleton : public Widget {
public:
    enum class Event { Start, Custom, Complete, End };
    struct EventInfo {
        Event event;
        int track;
        std::string animation;
        std::string name; // only for Custom: the name of the event
    };

    // Loads a skeleton: "effect/burst" means the file spine/effect/burst.json. If the file is missing or invalid, logs
    // an error and creates an empty skeleton. Even an empty skeleton sends the events Start, Complete and End of its
    // animations.
    explicit Skeleton(std::string_view name);
    explicit Skeleton(std::shared_ptr<const SkeletonData> data);
    // Loads a skeleton and its pictures in the background, and passes it to `done` in a later game step. Requests are
    // answered in their order.
    static void loadAsync(std::string_view name, std::function<void(Ref<Skeleton>)> done);
    static bool exists(std::string_view name);
    static void clearCache(); // clears the cache of files; existing skeletons don't change

    // Plays an animation, which replaces all animations of this track. It starts when the skeleton is next animated,
    // not during this call. Several tracks, each with an animation of its own, can play at the same time. If they move
    // the same bone, the track with the highest number decides.
    void play(std::string_view animation, bool loop = false, int track = 0);
    // Adds an animation to a track. It starts `delay` seconds after the track's last animation has ended.
    void queue(std::string_view animation, bool loop = false, double delay = 0, int track = 0);
    void stop(int track = 0);
    // Returns the animation that the track plays, or "" if it has ended. The last pose of an animation stays visible.
    const std::string& current(int track = 0) const;
    bool hasAnimation(std::string_view animation) const;
    std::vector<std::string> animations() const;
    // Sets how long the skeleton takes to change from the pose of one animation to that of the next. By default, it
    // changes immediately.
    void setMix(std::string_view from, std::string_view to, double seconds);

    // The event Complete is sent each time an animation reaches its end, also if it then starts again. A handler may
    // change, restart, pause or remove the skeleton.
    void onEvent(std::function<void(const EventInfo&)> handler) { handlers_.push_back(std::move(handler)); }
    void clearHandlers() { handlers_.clear(); }

    void setSpeed(double factor) { speed_ = factor; }
    double speed() const { return speed_; }
    void setFrozen(bool frozen) { frozen_ = frozen; } // stops the animation, but not the node's actions
    bool frozen() const { return frozen_; }
    void setSkin(std::string_view name);
    void setHue(double degrees) { hue_ = degrees; } // -10000: removes the colours
    double hue() const { return hue_; }
    void setLight(double light) { light_ = light; } // 0 to 1: brightens the pictures; at 1, they are nearly white
    void advance(double dt); // moves the animation forward by `dt` seconds, independently of speed()

    // Returns a bone's position in the skeleton's own space, or (0, 0) if there is no such bone.
    Vec2 bonePosition(std::string_view name) const;
    Transform boneTransform(std::string_view name) const;
    Rect bounds() const;

    void animate(double dt) override;
    void draw(Canvas& canvas) override;
    bool fadesAsWhole() const override;
    bool hitTest(Vec2 screenPoint) const override;

protected:
    Ref<Node> createSameType() const override { return make<Skeleton>(data_); }

private:
    // An animation that a track plays, or will play.
    struct AnimationRun {
        std::string name;
        int animation = -1; // index of the animation; -1: neither this animation nor a default one exists
        double time = 0, length = 0, delay = 0;
        std::size_t event = 0; // the index of the next event to send
        bool loop = false, started = false, ended = false;
    };
    struct Track {
        AnimationRun currentRun;
        AnimationRun previousRun; // the previous animation, which is still fading out
        double mixSeconds = 0;   // duration of the change from the previous animation, see setMix()
        double mixedSeconds = 0; // time since the change began
        std::vector<AnimationRun> queuedRuns;
    };
    struct SlotState {
        Ref<Picture> picture;
        Colour colour;
    };

    AnimationRun makeRun(std::string_view animation, bool loop, double delay) const;
    void begin(Track& track, AnimationRun next);
    void advanceTrack(int index, double dt);
    void sendEvent(Event event, int track, const std::string& animation, std::string name = {});
    // Marks the pose as outdated. The positions of the bones are computed again when one of them is needed, the slots
    // when the skeleton is drawn.
    void invalidatePose() { bonesStale_ = slotsStale_ = true; }
    void poseBones() const;
    void poseSlots() const;
    template <class F> void forEachVisibleAnimation(const F& visit) const;
    Ref<Picture> pictureOf(const std::string& name) const;

    std::shared_ptr<const SkeletonData> data_;
    std::map<int, Track> tracks_;
    std::vector<std::function<void(const EventInfo&)>> handlers_;
    std::map<std::pair<std::string, std::string>, double> mixes_; // from setMix()
    mutable std::vector<Transform> bones_;
    mutable std::vector<SlotState> slots_;
    std::vector<std::string> skinPictures_; // the picture's name for each slot, in the current skin
    mutable std::map<std::string, Ref<Picture>> pictures_;
    double speed_ = 1, hue_ = 0, light_ = 0;
    // Changes whenever an animation is set, so that advanceTrack() notices if an event handler has set one.
    unsigned generation_ = 0;
    bool frozen_ = false;
    mutable bool bonesStale_ = true, slotsStale_ = true;
};

} // namespace engine

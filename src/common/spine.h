// SP shows a skeleton animation that is loaded in the background. All functions can be called before it is loaded:
// their settings are applied afterwards. In battles, it is loaded immediately.
//
//   SP& chest = add(SP::create("ui_0002"));
//   chest.setAnimation(0, "1_4");
//   chest.onComplete([&] { chest.remove(); });
#pragma once

#include "enginenames.h"

#include "engine/skeleton.h"

#include <optional>

class SP : public Node {
public:
    using Event = Skeleton::Event; // Start, Custom, Complete, End
    using Handler = std::function<void(const Skeleton::EventInfo&)>;

    // The name determines the folder: "ui_..." is an effect for screens, a name that contains "map_" is an effect for
    // maps, and a name such as "-31004" is a character. With `isRole`, every name is a character.
    static Ref<SP> create(std::string_view name, double hue = 0, bool isRole = false);
    static Ref<SP> createCore(std::string_view name); // for screens before the game itself starts; plays no sounds
    static std::string pathOf(std::string_view name, bool isRole = false);

    // Plays an animation once and then removes it.
    static SP& playOnce(Node& in, std::string_view name, std::string_view animation, Vec2 at = {}, double z = 0);
    // Plays an animation endlessly in the middle of a node. With z -1, it appears behind the node's children.
    static SP& loopInMiddle(Node& in, std::string_view name, std::string_view animation, double z = 0);

    SP(std::string_view name, double hue);

    void setAnimation(int track, std::string_view name, bool loop = false);
    void addAnimation(int track, std::string_view name, bool loop = false, double delay = 0);
    // Must be called when a character is tapped. If the character plays its `idle` animation, it plays one of
    // `animations`, chosen at random, and then `idle` again. Otherwise, nothing happens.
    void reactToTap(const Value& animations, std::string_view idle);
    void setMix(std::string_view from, std::string_view to, double seconds);
    void registerSpineEventHandler(Handler handler, Event kind);
    void onComplete(std::function<void()> handler); // called at the end of each animation
    void setTimeScale(double scale);
    void setSkin(std::string_view name);
    void setSpineOpacity(double opacity); // the skeleton then appears without a fade-in
    void setFadeInTime(double seconds);
    void pause();
    void resume();
    void setCallback(std::function<void()> ready); // called once, when the skeleton has been loaded

    // Before the skeleton is loaded, these functions return (0, 0), "" and an empty box.
    Vec2 getBoneWorldPosition(std::string_view bone) const { return spine_ ? spine_->bonePosition(bone) : Vec2(); }
    std::string getCurAnimationName() const { return spine_ ? spine_->current() : ""; }
    Rect getBoundBox() const;
    void dispose() { stopActions(); }
    // Lets layouts contain skeleton animations, as nodes of the type "figure".
    static void addToLayouts();
    Skeleton* spine() const { return spine_; }
    const std::string& fileName() const { return fileName_; }

protected:
    // A copy of this node loads its own skeleton, and plays the animation that was set last.
    Ref<Node> createSameType() const override { return make<SP>(fileName_, hue_); }
    void copyProperties(const Node& from) override;
    void copyChildren(const Node&) override {}

private:
    struct Queued {
        int track;
        std::string name;
        bool loop;
        double delay;
    };
    struct Mix {
        std::string from, to;
        double seconds;
    };
    void load(const std::string& path);
    void attachSkeleton(const Ref<Skeleton>& skeleton);
    void show(double seconds);

    std::string fileName_, path_;
    double hue_;
    Skeleton* spine_ = nullptr;
    std::optional<Queued> animation_;
    std::vector<Queued> queued_;
    std::vector<Mix> mixes_;
    std::vector<std::pair<Event, Handler>> handlers_;
    std::optional<double> scale_, opacity_;
    std::optional<std::string> skin_;
    double fadeIn_ = 0.2;
    bool paused_ = false, resumed_ = false;
    std::function<void()> ready_;
};

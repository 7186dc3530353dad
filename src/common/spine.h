// SP shows a skeleton that is loaded in the background. It can be placed and told what to do at
// once: what was said before the skeleton is there is done when it comes. In battles it is there
// from the start.
//
//   SP& chest = add(SP::create("ui_0002"));
//   chest.setAnimation(0, "1_4");
//   chest.onComplete([&] { chest.remove(); });
#pragma once

#include "house.h"

#include "engine/skeleton.h"

#include <optional>

class SP : public Node {
public:
    using Event = Skeleton::Event; // Start, Custom, Complete, End
    using Handler = std::function<void(const Skeleton::Happening&)>;

    // "ui_..." are effects of screens, "-31004" or `isRole` roles, names with "map_" effects of maps.
    static Ref<SP> create(std::string_view name, double hue = 0, bool isRole = false);
    static Ref<SP> createCore(std::string_view name); // before the game proper: no sounds
    static std::string pathOf(std::string_view name, bool isRole = false);

    // Plays in a node, and is gone: for a flash, a burst, a shine.
    static SP& once(Node& in, std::string_view name, std::string_view animation, Vec2 at = {}, double z = 0);

    SP(std::string_view name, double hue);

    void setAnimation(int track, std::string_view name, bool loop = false);
    void addAnimation(int track, std::string_view name, bool loop = false, double delay = 0);
    // Whoever idles answers a tap: with one of these, any one. Otherwise he is busy.
    void answerTap(const Value& animations, std::string_view idle);
    void setMix(std::string_view from, std::string_view to, double seconds);
    void registerSpineEventHandler(Handler handler, Event kind);
    void onComplete(std::function<void()> handler); // of any animation
    void setTimeScale(double scale);
    void setSkin(std::string_view name);
    void setSpineOpacity(double opacity); // instead of fading in
    void setFadeInTime(double seconds);
    void pause();
    void resume();
    void setCallback(std::function<void()> ready); // once

    // Before the skeleton is there: (0, 0), "" and an empty box.
    Vec2 getBoneWorldPosition(std::string_view bone) const { return spine_ ? spine_->bone(bone) : Vec2(); }
    std::string getCurAnimationName() const { return spine_ ? spine_->current() : ""; }
    Rect getBoundBox() const;
    void dispose() { stopActions(); }
    // "figure" in layouts.
    static void addToLayouts();
    Skeleton* spine() const { return spine_; }
    const std::string& fileName() const { return fileName_; }

protected:
    // A copy loads for itself, and does what this one was told last.
    Ref<Node> blank() const override { return make<SP>(fileName_, hue_); }
    void copyLook(const Node& from) override;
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

/*
 * Shows a skeleton animation in a node that can be used before its skeleton has loaded. Until
 * then, spine_ is null and the setters only store their values; attachSkeleton() applies them in a
 * fixed order when the skeleton arrives. After that, the setters act on the skeleton directly. In
 * battle, load() attaches the skeleton before it returns, so whatever attachSkeleton() needs must
 * be set before load() is called.
 */
#include "common/spine.h"

#include "common/gfun.h"
#include "data/globaldefine.h"
#include "tools/soundtools.h"

#include "base/number.h"
#include "base/random.h"
#include "engine/layout.h"
#include "native/device.h"

namespace {

// Marks the fade, so that it can be stopped without stopping other actions of the skeleton.
constexpr int fadeInTag = 0xfade;

} // namespace

// The first rule that fits decides: "-x" gives "role/x" even if isRole is false, and "ui_map_x"
// gives "effect_ui/ui_map_x", because the start of the name is checked before "map_".
std::string SP::pathOf(std::string_view name, bool isRole)
{
    if (name.starts_with('-'))
        return "role/" + std::string(name.substr(1));
    const char* folder = "effect/";
    if (isRole)
        folder = "role/";
    else if (name.starts_with("ui_"))
        folder = "effect_ui/";
    else if (name.find("map_") != name.npos)
        folder = "effect_map/";
    return folder + std::string(name);
}

SP& SP::playOnce(Node& in, std::string_view name, std::string_view animation, Vec2 at, double z)
{
    SP& shown = in.add(create(name), z);
    shown.setPosition(at);
    shown.setAnimation(0, animation);
    // The handler holds a plain reference, so it doesn't keep the node alive. It removes the node
    // when the first animation completes.
    shown.onComplete([&shown] { shown.remove(); });
    return shown;
}

SP& SP::loopInMiddle(Node& in, std::string_view name, std::string_view animation, double z)
{
    SP& shown = in.add(create(name), z);
    shown.setPosition(in.width() / 2, in.height() / 2);
    shown.setAnimation(0, animation, true);
    return shown;
}

Ref<SP> SP::create(std::string_view name, double hue, bool isRole)
{
    std::string path = pathOf(name, isRole);
    if (!Skeleton::exists(path)) {
        if (native::platform() == "windows")
            gFun.scene->toast("文件不存在:" + path + ".json", 10);
        path = "effect/default";
    }
    // A number after the mark replaces the `hue` argument: a name that ends in "_hue_30" gets the
    // hue 30. If no number can be read there, the hue is 0.
    for (const std::string_view mark : {"_hue_", "_h_"})
        if (const auto at = path.find(mark); at != path.npos) {
            hue = parseNumber(std::string_view(path).substr(at + mark.size())).value_or(0);
            break;
        }
    const Ref<SP> made = make<SP>(name, hue);
    // The sound is named after the requested name and the animation: "hit" with the animation "1"
    // plays "hit_1", even if the default effect is shown instead. The handler captures a plain
    // pointer, because a Ref held by the node's own skeleton would keep the node alive forever.
    made->registerSpineEventHandler(
        [self = made.get()](const Skeleton::EventInfo& event) { effectPlay(self->fileName_ + "_" + event.animation); },
        Event::Start);
    made->load(path);
    return made;
}

// Unlike create(), this neither checks that the file exists nor reads a hue from the name, and it
// registers no sounds.
Ref<SP> SP::createCore(std::string_view name)
{
    const Ref<SP> made = make<SP>(name, 0);
    made->load("effect/" + std::string(name));
    return made;
}

SP::SP(std::string_view name, double hue) : fileName_(name), hue_(hue) { setName(name); }

void SP::load(const std::string& path)
{
    path_ = path;
    if (BATTLE_SCENE) { // loads at once, because the result of a battle must not depend on loading times
        // A stored opacity makes attachSkeleton() skip the fade, so the figure is visible at once.
        setSpineOpacity(255);
        return attachSkeleton(make<Skeleton>(path));
    }
    // The node may be deleted before loading ends, so the callback holds only a weak reference.
    Skeleton::loadAsync(path, [self = Weak<SP>(this)](const Ref<Skeleton>& skeleton) {
        if (self && skeleton)
            self->attachSkeleton(skeleton);
    });
}

void SP::copyProperties(const Node& from)
{
    Node::copyProperties(from);
    // `from` must be an SP, because the cast doesn't check it. The values are copied before
    // load(), which may attach the skeleton at once and then reads them.
    const auto& other = static_cast<const SP&>(from);
    animation_ = other.animation_;
    skin_ = other.skin_;
    scale_ = other.scale_;
    load(other.path_);
}

void SP::addToLayouts()
{
    const auto figure = [](const Value& description) -> Ref<Node> {
        const Value role = description["role"];
        const Ref<SP> made = role.missing() ? create(description["effect"].view()) : create(role.toText(), 0, true);
        // Without "play", a role plays "daiji" and an effect plays "1". The animation loops unless
        // "once" is set.
        made->setAnimation(0, description["play"].view(role.missing() ? "1" : "daiji"), !description["once"].boolean());
        return made;
    };
    addLayoutType("figure", figure, {"role", "effect", "play", "once"});
}

void SP::attachSkeleton(const Ref<Skeleton>& skeleton)
{
    // ready() below may drop the last other reference to this node, and the lines after it still
    // use its members.
    const Ref<Node> keepAlive(this);
    spine_ = skeleton.get();
    spine_->setHue(hue_);
    add(skeleton);
    if (animation_)
        spine_->play(animation_->name, animation_->loop, animation_->track);
    for (const Mix& mix : mixes_)
        spine_->setMix(mix.from, mix.to, mix.seconds);
    if (const auto ready = std::exchange(ready_, {}))
        ready();
    if (scale_)
        spine_->setSpeed(*scale_);
    // spine_ is already set, so each stored handler now goes to the skeleton and not back into
    // handlers_.
    for (const auto& [kind, handler] : std::exchange(handlers_, {}))
        registerSpineEventHandler(handler, kind);
    // Queued animations come after play() above, so that they follow the first animation.
    for (const Queued& queued : queued_)
        spine_->queue(queued.name, queued.loop, queued.delay, queued.track);
    if (skin_)
        spine_->setSkin(*skin_);
    spine_->setFrozen(paused_ && !resumed_);
    if (opacity_)
        spine_->setOpacity(*opacity_);
    else
        show(fadeIn_);
}

// Needs a loaded skeleton. It stops a running fade first, so that two fades don't change the
// opacity at the same time.
void SP::show(double seconds)
{
    spine_->stopActions(fadeInTag);
    spine_->setOpacity(0);
    spine_->run(fadeIn(seconds), fadeInTag);
}

void SP::setAnimation(int track, std::string_view name, bool loop)
{
    // Stored even if the skeleton is loaded, because copyProperties() passes it on to copies. Only
    // the latest call counts.
    animation_ = Queued{track, std::string(name), loop, 0};
    if (spine_)
        spine_->play(name, loop, track);
}

void SP::addAnimation(int track, std::string_view name, bool loop, double delay)
{
    if (spine_)
        spine_->queue(name, loop, delay, track);
    else
        queued_.push_back({track, std::string(name), loop, delay});
}

void SP::reactToTap(const Value& animations, std::string_view idle)
{
    // While a reaction plays, the current animation isn't `idle`, so further taps are ignored
    // until the queued idle animation is back.
    if (animations.empty() || getCurAnimationName() != idle)
        return;
    setAnimation(0, animations[base::gameRandom().integer(0, static_cast<std::int64_t>(animations.size()) - 1)].view());
    addAnimation(0, idle, true);
}

void SP::setMix(std::string_view from, std::string_view to, double seconds)
{
    if (spine_)
        spine_->setMix(from, to, seconds);
    else
        mixes_.push_back({std::string(from), std::string(to), seconds});
}

void SP::registerSpineEventHandler(Handler handler, Event kind)
{
    if (!spine_) {
        handlers_.emplace_back(kind, std::move(handler));
        return;
    }
    // The skeleton reports events of different kinds to this function, so each handler filters out
    // its own kind.
    spine_->onEvent([kind, handler = std::move(handler)](const Skeleton::EventInfo& event) {
        if (event.event == kind)
            handler(event);
    });
}

void SP::onComplete(std::function<void()> handler)
{
    registerSpineEventHandler([handler = std::move(handler)](const Skeleton::EventInfo&) { handler(); }, Event::Complete);
}

// Runs `ready` at once if the skeleton is loaded. Otherwise only the latest function is kept, and
// it runs once.
void SP::setCallback(std::function<void()> ready)
{
    if (spine_)
        ready();
    else
        ready_ = std::move(ready);
}

void SP::setTimeScale(double scale)
{
    scale_ = scale;
    if (spine_)
        spine_->setSpeed(scale);
}

void SP::setSkin(std::string_view name)
{
    skin_ = name;
    if (spine_)
        spine_->setSkin(name);
}

void SP::setSpineOpacity(double opacity)
{
    opacity_ = opacity;
    if (!spine_)
        return;
    // A fade that is still running would overwrite the new opacity.
    spine_->stopActions(fadeInTag);
    spine_->setOpacity(opacity);
}

void SP::setFadeInTime(double seconds)
{
    // Before loading, this only sets the length of the coming fade, which is skipped if an opacity
    // has been set. Afterwards, the figure turns invisible and fades in again.
    fadeIn_ = seconds;
    if (spine_)
        show(seconds);
}

void SP::pause()
{
    paused_ = true;
    if (spine_)
        spine_->setFrozen(true);
}

void SP::resume()
{
    resumed_ = true;
    if (spine_)
        spine_->setFrozen(false);
}

Rect SP::getBoundBox() const
{
    // The box is empty until the skeleton has loaded, so callers can't rely on its size right
    // after create().
    if (!spine_)
        return {};
    const Rect box = spine_->bounds();
    const double width = box.width * scale(), height = box.height * scale();
    return {box.x + width * (1 - scale()) / 2 + x(), box.y + height * (1 - scale()) / 2 + y(), width, height};
}

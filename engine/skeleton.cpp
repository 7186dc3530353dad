/*
 * Plays bone animations and draws the result as textured rectangles. Descriptions are read from
 * JSON into SkeletonData, which skeletons of the same name share through a cache; each skeleton
 * has its own tracks, skin and computed pose. animate() moves the tracks forward and sends events,
 * whose handlers may play, queue or stop animations in the middle of a step; generation_ lets
 * advanceTrack() notice that. Bones and slots are posed only when a query or draw() needs them and
 * the pose is stale. Names in the files are resolved to indices while reading, so the order of
 * reading matters.
 */
#include "engine/skeleton.h"

#include "base/json.h"
#include "base/log.h"
#include "base/worker.h"
#include "engine/colours.h"
#include "engine/director.h"
#include "engine/files.h"

#include <algorithm>
#include <array>
#include <deque>
#include <set>

namespace engine {

namespace {

constexpr double missingAnimationSeconds = 0.3; // assumed duration of an animation that the skeleton does not have

// A keyframe: the value that a bone or slot has at a certain time of an animation.
struct Key {
    double time = 0;
    std::array<double, 4> value{}; // a rotation has one number, a move or scale two, a colour four; the others are 0
    enum class Curve { Linear, Step, Sine, In, Out } curve = Curve::Linear;
};

using Timeline = std::vector<Key>;

struct BoneMotion {
    int bone;
    Timeline rotate, move, scale;
};

struct SlotMotion {
    int slot;
    std::vector<std::pair<double, std::string>> pictures;
    Timeline colour;
};

struct Animation {
    std::string name;
    double length = 0;
    std::vector<BoneMotion> bones;
    std::vector<SlotMotion> slots;
    std::vector<std::pair<double, std::string>> events;
};

struct Bone {
    std::string name;
    // Index of an earlier element of the same list, or -1 for a bone without a parent. poseBones()
    // depends on this order.
    int parent = -1;
    double x = 0, y = 0, rotation = 0, scaleX = 1, scaleY = 1;
};

struct Slot {
    std::string name, picture;
    int bone = 0;
    double x = 0, y = 0, rotation = 0, scaleX = 1, scaleY = 1;
    Colour colour;
    Blend blend;
};

// The difference between a bone's current pose and the pose that it has without an animation.
struct PoseChange {
    double rotation = 0, x = 0, y = 0, scaleX = 1, scaleY = 1;
};

// Returns the value between the two keys around `time`. The timeline must not be empty.
std::array<double, 4> valueAt(const Timeline& keys, double time)
{
    // The search ends at the first key later than the given time, so of several keys with equal
    // times the last one counts. Before the first key and after the last one, the value is held.
    std::size_t next = 0;
    while (next < keys.size() && keys[next].time <= time)
        ++next;
    if (next == 0)
        return keys.front().value;
    const Key& from = keys[next - 1];
    if (next == keys.size() || from.curve == Key::Curve::Step)
        return from.value;
    const Key& to = keys[next];
    // The curve belongs to the earlier key. With the value 0 at 0 s and 10 at 2 s, the time 0.5
    // gives a progress of 0.25 and a linear value of 2.5. In squares the progress to 0.0625, which
    // gives 0.625, and Out turns it into 1 - 0.75 * 0.75 = 0.4375, which gives 4.375.
    double progress = (time - from.time) / std::max(1e-9, to.time - from.time);
    if (from.curve == Key::Curve::Sine)
        progress = sineInOut(progress);
    else if (from.curve == Key::Curve::In)
        progress *= progress;
    else if (from.curve == Key::Curve::Out)
        progress = 1 - (1 - progress) * (1 - progress);
    std::array<double, 4> value;
    for (std::size_t at = 0; at < value.size(); ++at)
        value[at] = from.value[at] + (to.value[at] - from.value[at]) * progress;
    return value;
}

// Adds the movements of an animation at `time` to `changes`, which has an element for each bone. Must be called for the
// animations of the lowest track first. If several tracks move the same bone, only the highest of them counts, so this
// function discards the changes by lower tracks. But two animations of the same track are added together, because one
// fades into the other. `changedByTrack` marks the bones that an animation of the current track has already moved.
void addPoseChanges(std::vector<PoseChange>& changes, const Animation& animation, double time, double weight,
    std::vector<bool>* changedByTrack)
{
    for (const BoneMotion& motion : animation.bones) {
        PoseChange& change = changes[static_cast<std::size_t>(motion.bone)];
        if (changedByTrack && !(*changedByTrack)[static_cast<std::size_t>(motion.bone)]) {
            (*changedByTrack)[static_cast<std::size_t>(motion.bone)] = true;
            change = {};
        }
        if (!motion.rotate.empty())
            change.rotation += valueAt(motion.rotate, time)[0] * weight;
        if (!motion.move.empty()) {
            const auto value = valueAt(motion.move, time);
            change.x += value[0] * weight;
            change.y += value[1] * weight;
        }
        if (!motion.scale.empty()) {
            const auto value = valueAt(motion.scale, time);
            // Weights the distance from 1, so that a neutral scale contributes nothing. While a
            // scale of 1.5 at weight 0.4 fades into 2 at weight 0.6, the sum is 1 + 0.2 + 0.6 =
            // 1.8.
            change.scaleX += (value[0] - 1) * weight;
            change.scaleY += (value[1] - 1) * weight;
        }
    }
}

// Multiplies channels from 0 to 255, where 255 leaves the other colour as it is. Adding 127 rounds
// to the nearest whole number: 150 times 129 gives 19350 / 255 = 75.9, so 76 and not 75.
Colour multiplied(Colour a, Colour b)
{
    const auto part = [](int x, int y) { return (x * y + 127) / 255; };
    return {part(a.r, b.r), part(a.g, b.g), part(a.b, b.b), part(a.a, b.a)};
}

} // namespace

struct SkeletonData {
    std::string name;
    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::map<std::string, std::map<int, std::string>, std::less<>> skins;
    std::vector<Animation> animations;
    int defaultAnimation = -1; // index of the animation that is played instead of missing ones; -1: none
    std::optional<Rect> box;

    // The first of several equal names is found. An unknown name gives -1, which callers must
    // handle before they use the result as an index.
    int boneNamed(std::string_view wanted) const
    {
        for (std::size_t at = 0; at < bones.size(); ++at)
            if (bones[at].name == wanted)
                return static_cast<int>(at);
        return -1;
    }
    int slotNamed(std::string_view wanted) const
    {
        for (std::size_t at = 0; at < slots.size(); ++at)
            if (slots[at].name == wanted)
                return static_cast<int>(at);
        return -1;
    }
    int animationNamed(std::string_view wanted) const
    {
        for (std::size_t at = 0; at < animations.size(); ++at)
            if (animations[at].name == wanted)
                return static_cast<int>(at);
        return -1;
    }
};

namespace {

Key::Curve readCurve(std::string_view name)
{
    if (name == "step")
        return Key::Curve::Step;
    if (name == "sine")
        return Key::Curve::Sine;
    if (name == "in")
        return Key::Curve::In;
    return name == "out" ? Key::Curve::Out : Key::Curve::Linear;
}

Blend readBlend(std::string_view name)
{
    if (name == "add")
        return blendAdd;
    if (name == "multiply")
        return blendMultiply;
    return name == "screen" ? blendScreen : blendNormal;
}

// A key is a list: the time, then valueCount numbers, then the name of the curve. With valueCount
// 2, the curve is at position 3. Sorting is needed because valueAt() stops at the first key that
// is later; the stable sort keeps the file's order for equal times, where the last key wins.
Timeline readKeys(const Value& keys, int valueCount)
{
    Timeline timeline;
    for (const Value& key : keys.items()) {
        Key result;
        result.time = key[0].number();
        for (int at = 0; at < valueCount; ++at)
            result.value[static_cast<std::size_t>(at)] = key[at + 1].number();
        result.curve = readCurve(key[valueCount + 1].view());
        timeline.push_back(result);
    }
    std::stable_sort(timeline.begin(), timeline.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
    return timeline;
}

Timeline readColours(const Value& keys)
{
    Timeline timeline;
    for (const Value& key : keys.items()) {
        const Colour colour = readColour(key[1].view());
        timeline.push_back({.time = key[0].number(),
            .value = {double(colour.r), double(colour.g), double(colour.b), double(colour.a)}});
    }
    return timeline;
}

std::vector<std::pair<double, std::string>> readTexts(const Value& keys)
{
    std::vector<std::pair<double, std::string>> texts;
    for (const Value& key : keys.items())
        texts.emplace_back(key[0].number(), key[1].text());
    std::stable_sort(texts.begin(), texts.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    return texts;
}

// Names are resolved to indices here, so the bones and slots must be in the data before this is
// called. A motion for an unknown name is dropped, with a warning only for bones, and does not
// lengthen the animation.
Animation readAnimation(const SkeletonData& data, std::string_view name, const Value& description)
{
    Animation result;
    result.name = name;
    const auto extendTo = [&result](double time) { result.length = std::max(result.length, time); };
    for (const auto& [bone, motion] : description["bones"].fields()) {
        BoneMotion moves{data.boneNamed(bone.view()), readKeys(motion["rotate"], 1), readKeys(motion["move"], 2),
            readKeys(motion["scale"], 2)};
        if (moves.bone < 0) {
            base::logWarning("%s: the animation \"%s\" moves the bone \"%s\", which does not exist", data.name, name, bone);
            continue;
        }
        for (const Timeline* keys : {&moves.rotate, &moves.move, &moves.scale})
            if (!keys->empty())
                extendTo(keys->back().time);
        result.bones.push_back(std::move(moves));
    }
    for (const auto& [slot, motion] : description["slots"].fields()) {
        SlotMotion changes{data.slotNamed(slot.view()), readTexts(motion["picture"]), readColours(motion["colour"])};
        if (changes.slot < 0)
            continue;
        if (!changes.pictures.empty())
            extendTo(changes.pictures.back().first);
        if (!changes.colour.empty())
            extendTo(changes.colour.back().time);
        result.slots.push_back(std::move(changes));
    }
    result.events = readTexts(description["events"]);
    if (!result.events.empty())
        extendTo(result.events.back().first);
    // An explicit duration replaces the time of the last key, also when it is shorter, and events
    // after it are never sent. The lower limit of 1/30 s keeps a looping animation from finishing
    // without using up any time in advanceTrack().
    result.length = std::max(1.0 / 30, description["duration"].number(result.length));
    return result;
}

// Reads a skeleton's file into `data`. If the file names another skeleton in the field "like", reads that one first,
// and then applies the changes of this file. Can run on any thread.
void readInto(SkeletonData& data, std::string_view name, int depth)
{
    const std::string file = "spine/" + std::string(name) + ".json";
    const auto text = files::read(file);
    const Value description = text ? base::readJson(*text, file) : Value();
    if (!text)
        base::logError("%s: this skeleton is missing", file);
    if (!description.isRecord())
        return;
    // The depth limit ends a chain of files that name each other in a circle: depths 0 to 8 allow
    // at most nine reads. The base goes first, because the slots, skins and animations below may
    // refer to its entries by name.
    if (const Value like = description["like"]; like.isText() && depth < 8)
        readInto(data, like.view(), depth + 1);
    for (const Value& bone : description["bones"].items()) {
        Bone added{.name = bone["name"].text(),
            .x = bone["x"].number(),
            .y = bone["y"].number(),
            .rotation = bone["rotation"].number(),
            .scaleX = bone["scaleX"].number(1),
            .scaleY = bone["scaleY"].number(1)};
        // The parent is searched before this bone is added, so it can only be an earlier one. A
        // name that is unknown at this point gives -1, and the bone is placed like one without a
        // parent.
        added.parent = bone.has("parent") ? data.boneNamed(bone["parent"].view()) : -1;
        data.bones.push_back(std::move(added));
    }
    for (const Value& slot : description["slots"].items()) {
        // An unknown bone falls back to index 0. That index is valid even if the file has no
        // bones, because readSkeleton() then adds one.
        Slot added{.name = slot["name"].text(),
            .picture = slot["picture"].text(),
            .bone = std::max(0, data.boneNamed(slot["bone"].view())),
            .x = slot["x"].number(),
            .y = slot["y"].number(),
            .rotation = slot["rotation"].number(),
            .scaleX = slot["scaleX"].number(1),
            .scaleY = slot["scaleY"].number(1),
            .colour = readColour(slot["colour"].view()),
            .blend = readBlend(slot["blend"].view())};
        data.slots.push_back(std::move(added));
    }
    if (const Value tint = description["tint"]; tint.isText())
        for (Slot& slot : data.slots)
            slot.colour = multiplied(slot.colour, readColour(tint.view()));
    for (const auto& [skin, pictures] : description["skins"].fields())
        for (const auto& [slot, picture] : pictures.fields())
            if (const int at = data.slotNamed(slot.view()); at >= 0)
                data.skins[skin.text()][at] = picture.text();
    for (const auto& [animation, motion] : description["animations"].fields()) {
        Animation added = readAnimation(data, animation.view(), motion);
        const int known = data.animationNamed(animation.view());
        // An animation of the same name is replaced as a whole and in its place, so an index such
        // as the defaultAnimation of the base file still points to the right name.
        if (known >= 0)
            data.animations[static_cast<std::size_t>(known)] = std::move(added);
        else
            data.animations.push_back(std::move(added));
    }
    if (const Value animation = description["default"]; animation.isText())
        data.defaultAnimation = data.animationNamed(animation.view());
    if (const Value box = description["box"]; box.isList())
        data.box = Rect{box[0].number(), box[1].number(), box[2].number(), box[3].number()};
}

std::shared_ptr<const SkeletonData> readSkeleton(const std::string& name)
{
    auto data = std::make_shared<SkeletonData>();
    data->name = name;
    try {
        readInto(*data, name, 0);
    } catch (const std::exception& error) {
        base::logError("cannot read the skeleton spine/%s.json: %s", name, error.what());
    }
    // Slots use index 0 when their bone is unknown, so there must be at least one bone for
    // bounds() and draw(), also after a missing file or an error.
    if (data->bones.empty())
        data->bones.push_back({.name = "root"});
    return data;
}

struct SkeletonCache {
    // A skeleton that was requested with loadAsync() and still waits for some of its pictures.
    struct PendingRequest {
        std::size_t pictures; // the number of pictures that are not loaded yet
        std::function<void()> deliver;
    };
    std::map<std::string, std::shared_ptr<const SkeletonData>, std::less<>> files;
    std::deque<std::shared_ptr<PendingRequest>> pendingRequests; // requests that are not finished yet, oldest first
    base::Worker worker;
    SkeletonCache() { director().deliverEachStep(worker); }

    // Passes complete skeletons to the code that has requested them. The order of the requests is kept, so a complete
    // skeleton waits for earlier requests.
    void deliver()
    {
        while (!pendingRequests.empty() && pendingRequests.front()->pictures == 0) {
            // The request leaves the queue before the call, because the receiving code may load
            // another skeleton, and so change the queue or get back into this function.
            const auto request = std::move(pendingRequests.front());
            pendingRequests.pop_front();
            callAndLogErrors("function that receives a loaded skeleton", nullptr, request->deliver);
        }
    }
};

SkeletonCache& skeletonCache()
{
    static SkeletonCache* instance = new SkeletonCache;
    return *instance;
}

// Reads the file on the calling thread if the name is not cached yet. The result of a failed read
// is cached too, so it is not tried again until clearCache().
std::shared_ptr<const SkeletonData> skeletonNamed(std::string_view name)
{
    auto& files = skeletonCache().files;
    if (const auto found = files.find(name); found != files.end())
        return found->second;
    return files[std::string(name)] = readSkeleton(std::string(name));
}

} // namespace

// --- creating and loading ---

Skeleton::Skeleton(std::string_view name) : Skeleton(skeletonNamed(name)) {}

Skeleton::Skeleton(std::shared_ptr<const SkeletonData> data)
    : data_(std::move(data)), bones_(data_->bones.size()), slots_(data_->slots.size())
{
    setName(data_->name);
    setAnimating(true);
    // Needed even without a skin, because it fills skinPictures_ with one entry for each slot, and
    // poseSlots() reads that list by slot index.
    setSkin({});
}

void Skeleton::loadAsync(std::string_view name, std::function<void(Ref<Skeleton>)> done)
{
    // `done` is in a shared pointer, because it may contain Refs, which must not be copied on another thread.
    const auto call = std::make_shared<std::function<void(Ref<Skeleton>)>>(std::move(done));
    const auto found = skeletonCache().files.find(name);
    const auto loaded = found == skeletonCache().files.end() ? nullptr : found->second;
    skeletonCache().worker.run([name = std::string(name), call, loaded] {
        const auto data = loaded ? loaded : readSkeleton(name);
        return [name, data, call] {
            auto& files = skeletonCache().files;
            // The cache may have got this name in the meantime, from the constructor or from
            // another request. Then try_emplace() keeps that entry, and the new skeleton shares
            // it.
            const auto shared = files.try_emplace(name, data).first->second;
            // Loads all pictures before the skeleton is passed to `done`, so that it is complete when it appears.
            std::set<std::string> names;
            for (const Slot& slot : shared->slots)
                if (!slot.picture.empty())
                    names.insert(slot.picture);
            // The counter starts with the number of distinct pictures, so it cannot reach 0 before
            // the last callback. The request is queued before any loading starts, so that a
            // callback finds it there even if it comes at once.
            auto request = std::make_shared<SkeletonCache::PendingRequest>(names.size(),
                [shared, call] { (*call)(make<Skeleton>(shared)); });
            skeletonCache().pendingRequests.push_back(request);
            for (const std::string& picture : names)
                pictures().loadAsync(picture, [request](const Ref<Picture>&) {
                    --request->pictures;
                    skeletonCache().deliver();
                });
            // Needed for a skeleton whose slots name no pictures, for which no callback comes.
            skeletonCache().deliver();
        };
    });
}

bool Skeleton::exists(std::string_view name) { return files::exists("spine/" + std::string(name) + ".json"); }

void Skeleton::clearCache() { skeletonCache().files.clear(); }

// --- playing ---

Skeleton::AnimationRun Skeleton::makeRun(std::string_view animation, bool loop, double delay) const
{
    AnimationRun run;
    // The run keeps the requested name even if the default animation takes its place, so events,
    // current() and the mixes work with the name that the caller used.
    run.name = animation;
    run.animation = data_->animationNamed(animation);
    if (run.animation < 0) {
        if (!animation.empty() && !data_->animations.empty())
            base::logWarningOnce("%s: there is no animation \"%s\"", data_->name, animation);
        run.animation = data_->defaultAnimation;
    }
    run.length = run.animation < 0 ? missingAnimationSeconds
                                   : data_->animations[static_cast<std::size_t>(run.animation)].length;
    run.loop = loop;
    run.delay = delay;
    return run;
}

// The old run moves to previousRun with its time as it is. advanceTrack() no longer advances it,
// so it fades out as a still pose. Without an entry in mixes_, or if nothing played before,
// mixSeconds is 0 and the change is immediate.
void Skeleton::begin(Track& track, AnimationRun next)
{
    track.previousRun = std::move(track.currentRun);
    const auto known = mixes_.find({track.previousRun.name, next.name});
    track.mixSeconds = track.previousRun.name.empty() ? 0 : known != mixes_.end() ? known->second : 0;
    track.mixedSeconds = 0;
    track.currentRun = std::move(next);
    ++generation_;
    invalidatePose();
}

void Skeleton::play(std::string_view animation, bool loop, int track)
{
    tracks_[track].queuedRuns.clear();
    begin(tracks_[track], makeRun(animation, loop, 0));
}

// The delay counts from the moment when the run begins, not from this call. While the current run
// loops, it finishes its round first, and if it has already ended, advanceTrack() begins the
// queued one in the next step.
void Skeleton::queue(std::string_view animation, bool loop, double delay, int track)
{
    Track& target = tracks_[track];
    if (target.currentRun.name.empty())
        begin(target, makeRun(animation, loop, delay));
    else
        target.queuedRuns.push_back(makeRun(animation, loop, delay));
}

void Skeleton::stop(int track)
{
    tracks_.erase(track);
    ++generation_;
    invalidatePose();
}

// Empty for a track that does not exist or whose run has ended. Otherwise the reference points
// into the track, so it must be copied if it is still needed after the track begins another run or
// is removed.
const std::string& Skeleton::current(int track) const
{
    static const std::string none;
    const auto found = tracks_.find(track);
    return found == tracks_.end() || found->second.currentRun.ended ? none : found->second.currentRun.name;
}

bool Skeleton::hasAnimation(std::string_view animation) const { return data_->animationNamed(animation) >= 0; }

std::vector<std::string> Skeleton::animations() const
{
    std::vector<std::string> names;
    for (const Animation& animation : data_->animations)
        names.push_back(animation.name);
    return names;
}

void Skeleton::setMix(std::string_view from, std::string_view to, double seconds)
{
    mixes_[{std::string(from), std::string(to)}] = seconds;
}

void Skeleton::sendEvent(Event event, int track, const std::string& animation, std::string name)
{
    invalidatePose(); // event handlers must get the current pose, not the pose that was drawn last
    const EventInfo info{event, track, animation, std::move(name)};
    // The loop works on a copy, so that a handler can add or remove handlers meanwhile. Such a
    // change counts from the next event on.
    const auto handlers = handlers_;
    for (const auto& handler : handlers)
        callAndLogErrors("event handler", this, [&] { handler(info); });
}

// Advances a track by `dt` seconds, and sends the events that happen in this time. After each event, checks whether a
// handler has changed the animation.
void Skeleton::advanceTrack(int index, double dt)
{
    Track& track = tracks_[index];
    if (track.currentRun.ended && !track.queuedRuns.empty()) { // an animation was added after the last one had ended
        AnimationRun next = std::move(track.queuedRuns.front());
        track.queuedRuns.erase(track.queuedRuns.begin());
        begin(track, std::move(next));
    }
    track.mixedSeconds += dt;
    AnimationRun& run = track.currentRun;
    if (run.ended || run.name.empty())
        return;
    if (run.delay > 0) {
        run.delay -= dt;
        if (run.delay > 0)
            return;
        // Only the time after the delay counts for the animation: a delay of 0.1 s and a step of
        // 0.25 s leave 0.15 s.
        dt = -run.delay;
        run.delay = 0;
    }
    // Handlers can call play() or stop(), after which the references to the track and its run may
    // lead to replaced or removed objects. So changed() must be asked after an event, before
    // either is used again. A change on any track counts.
    const unsigned generation = generation_;
    const std::string name = run.name;
    const auto changed = [&] { return generation_ != generation || frozen_; };
    if (!std::exchange(run.started, true)) {
        sendEvent(Event::Start, index, name);
        if (changed())
            return;
    }
    static const std::vector<std::pair<double, std::string>> none;
    const auto& events = run.animation < 0 ? none : data_->animations[static_cast<std::size_t>(run.animation)].events;
    double secondsLeft = dt;
    // Each round plays up to the end of the animation or of the step. At 0.9 s of a 1 s loop, a
    // step of 0.25 s reaches the end with 0.15 s left, starts again and stops at 0.15 s. The limit
    // bounds the work for a very long step; time beyond 100 rounds is dropped.
    for (int round = 0; round < 100; ++round) {
        const double to = std::min(run.time + secondsLeft, run.length);
        while (run.event < events.size() && events[run.event].first <= to + 1e-9) {
            // The event counter and the run's time move on before the handler is called, so an
            // event is sent once in a round, and the handler sees the pose at the event's time.
            const auto& [time, event] = events[run.event++];
            secondsLeft -= std::max(0.0, time - run.time);
            run.time = std::max(run.time, time);
            sendEvent(Event::Custom, index, name, event);
            if (changed())
                return;
        }
        secondsLeft -= to - run.time;
        run.time = to;
        if (run.time + 1e-9 < run.length)
            return;
        // A waiting run ends a loop at this point. This is decided before Complete is sent. So if
        // a handler of Complete queues a run, a loop still plays one more round, while a run
        // without loop is followed by the queued one directly.
        const bool ends = !track.queuedRuns.empty() || !run.loop;
        if (!ends) {
            run.time = 0;
            run.event = 0;
        } else {
            run.ended = true;
        }
        sendEvent(Event::Complete, index, name);
        if (changed())
            return;
        if (ends) {
            sendEvent(Event::End, index, name);
            if (generation_ == generation && !track.queuedRuns.empty()) {
                AnimationRun next = std::move(track.queuedRuns.front());
                track.queuedRuns.erase(track.queuedRuns.begin());
                begin(track, std::move(next));
                track.currentRun.time = 0;
            }
            return;
        }
        if (secondsLeft <= 1e-9)
            return;
    }
}

void Skeleton::advance(double dt)
{
    const Ref<Node> keepAlive = this;
    // Event handlers may add and remove tracks. So the loop remembers only the track's number, and searches for the
    // next higher one.
    for (auto next = tracks_.begin(); next != tracks_.end() && !frozen_;) {
        const int number = next->first;
        advanceTrack(number, dt);
        next = tracks_.upper_bound(number);
    }
    invalidatePose();
}

void Skeleton::animate(double dt)
{
    if (!frozen_ && !tracks_.empty())
        advance(dt * speed_);
}

// --- posing ---

// Calls `visit` for each animation that affects the pose now, beginning with the lowest track. If a track changes from
// one animation to the next, the old one comes first. The last argument of `visit` is the animation's weight (0 to 1).
template <class F> void Skeleton::forEachVisibleAnimation(const F& visit) const
{
    for (const auto& [number, track] : tracks_) {
        // The weight grows from 0 to 1 during the mix: with mixSeconds 0.4 and 0.1 s passed, the
        // new animation has 0.25 and the old one 0.75. Afterwards the old one has 0 and is
        // skipped.
        const double weight = track.mixSeconds > 0 ? std::min(1.0, track.mixedSeconds / track.mixSeconds) : 1;
        const auto visitRun = [&](const AnimationRun& run, double runWeight) {
            if (run.animation >= 0 && runWeight > 0 && run.delay <= 0)
                visit(number, data_->animations[static_cast<std::size_t>(run.animation)], run.time, runWeight);
        };
        visitRun(track.previousRun, 1 - weight);
        visitRun(track.currentRun, weight);
    }
}

void Skeleton::poseBones() const
{
    if (!std::exchange(bonesStale_, false))
        return;
    std::vector<PoseChange> changes(data_->bones.size());
    std::vector<bool> changedByTrack;
    int currentTrack = -1;
    forEachVisibleAnimation([&](int track, const Animation& animation, double time, double weight) {
        // The marks start afresh for each track, but not between the two animations of a mix. The
        // test for an empty list covers the first call, whose track could have the number -1 too.
        if (changedByTrack.empty() || currentTrack != track)
            changedByTrack.assign(data_->bones.size(), false);
        currentTrack = track;
        addPoseChanges(changes, animation, time, weight, &changedByTrack);
    });
    for (std::size_t at = 0; at < bones_.size(); ++at) {
        const Bone& rest = data_->bones[at];
        const PoseChange& change = changes[at];
        const double angle = radians(rest.rotation + change.rotation);
        const double scaleX = rest.scaleX * change.scaleX, scaleY = rest.scaleY * change.scaleY;
        const double c = std::cos(angle), s = std::sin(angle);
        const Transform own{c * scaleX, s * scaleX, -s * scaleY, c * scaleY, rest.x + change.x, rest.y + change.y};
        // The parent's transform already belongs to this pose, because parents have lower indices.
        bones_[at] = rest.parent >= 0 ? bones_[static_cast<std::size_t>(rest.parent)] * own : own;
    }
}

void Skeleton::poseSlots() const
{
    if (!std::exchange(slotsStale_, false))
        return;
    for (std::size_t at = 0; at < slots_.size(); ++at)
        slots_[at] = {nullptr, data_->slots[at].colour};
    std::vector<const std::string*> animatedPictures(slots_.size());
    forEachVisibleAnimation([&](int, const Animation& animation, double now, double weight) {
        // Pictures and colours switch in the middle of a mix and are not blended with each other.
        // At exactly 0.5 both animations are visited, and where they change the same slot, the new
        // one wins because it comes second. In the same way, higher tracks override lower ones.
        if (weight < 0.5)
            return;
        for (const SlotMotion& motion : animation.slots) {
            const auto slot = static_cast<std::size_t>(motion.slot);
            // The last picture whose time has been reached wins. Before the first one, the choice
            // of a lower track or of the skin stays.
            for (const auto& [time, picture] : motion.pictures)
                if (time <= now + 1e-9)
                    animatedPictures[slot] = &picture;
            if (!motion.colour.empty()) {
                const auto value = valueAt(motion.colour, now);
                const Colour own = data_->slots[slot].colour;
                const Colour animated{int(value[0]), int(value[1]), int(value[2]), int(value[3])};
                // Normally, the slot's own colour is multiplied with the animation's colour. But if its own colour is
                // transparent, the result would always be invisible. So the animation's colour is used alone.
                slots_[slot].colour = own.a == 0 ? animated : multiplied(own, animated);
            }
        }
    });
    // An animation can hide a slot with an empty picture name: it takes precedence over the skin's
    // picture, and then the slot keeps its null picture.
    for (std::size_t at = 0; at < slots_.size(); ++at)
        if (const std::string& name = animatedPictures[at] ? *animatedPictures[at] : skinPictures_[at]; !name.empty())
            slots_[at].picture = pictureOf(name);
}

Ref<Picture> Skeleton::pictureOf(const std::string& name) const
{
    Ref<Picture>& known = pictures_[name];
    if (!known)
        known = pictures().get(name);
    return known;
}

// Starts from the slots' own pictures, so nothing of the previous skin remains, and a name without
// a skin shows just these. The bones do not depend on the skin, so only the slots become stale.
void Skeleton::setSkin(std::string_view name)
{
    skinPictures_.clear();
    for (const Slot& slot : data_->slots)
        skinPictures_.push_back(slot.picture);
    if (const auto skin = data_->skins.find(name); skin != data_->skins.end())
        for (const auto& [slot, picture] : skin->second)
            skinPictures_[static_cast<std::size_t>(slot)] = picture;
    slotsStale_ = true;
}

// --- queries ---

Transform Skeleton::boneTransform(std::string_view name) const
{
    const int at = data_->boneNamed(name);
    poseBones();
    return at < 0 ? Transform{} : bones_[static_cast<std::size_t>(at)];
}

Vec2 Skeleton::bonePosition(std::string_view name) const
{
    const Transform place = boneTransform(name);
    return {place.tx, place.ty};
}

Rect Skeleton::bounds() const
{
    if (data_->box)
        return *data_->box;
    poseBones();
    poseSlots();
    Vec2 low{1e9, 1e9}, high{-1e9, -1e9};
    for (std::size_t at = 0; at < slots_.size(); ++at) {
        const Slot& slot = data_->slots[at];
        if (!slots_[at].picture || slots_[at].colour.a == 0)
            continue;
        const Size size = slots_[at].picture->size;
        const Vec2 middle = bones_[static_cast<std::size_t>(slot.bone)]({slot.x, slot.y});
        // Takes half the longer side in all directions, without regard to rotation: 100 by 40 with
        // the scales 1 and 0.5 gives max(100, 20) / 2 = 50. The absolute values are needed because
        // a negative scale mirrors the picture.
        const double reach = std::max(size.width * std::abs(slot.scaleX), size.height * std::abs(slot.scaleY)) / 2;
        low = {std::min(low.x, middle.x - reach), std::min(low.y, middle.y - reach)};
        high = {std::max(high.x, middle.x + reach), std::max(high.y, middle.y + reach)};
    }
    // The lower limit stays above the upper one if no slot was visible. Then the result is a
    // default Rect and not one with a huge negative size.
    return low.x > high.x ? Rect{} : Rect{low.x, low.y, high.x - low.x, high.y - low.y};
}

bool Skeleton::hitTest(Vec2 screenPoint) const
{
    return bounds().contains(fromScreen(screenPoint)) && isVisibleAt(screenPoint);
}

// Returns whether the skeleton is first drawn into a separate texture when it is partly transparent. Otherwise, its
// pictures would shine through each other. This is not possible if the blend mode of a slot needs the colours behind
// the skeleton.
bool Skeleton::fadesAsWhole() const
{
    const auto simple = [](const Slot& slot) { return slot.blend == blendNormal || slot.blend == blendAdd; };
    // A single slot has no other picture that could shine through it, so it needs no separate
    // texture.
    return data_->slots.size() > 1 && std::all_of(data_->slots.begin(), data_->slots.end(), simple);
}

void Skeleton::draw(Canvas& canvas)
{
    poseBones();
    poseSlots();
    canvas.setHue(light_ > 0 ? lightHue(light_) : hue_);
    for (std::size_t at = 0; at < slots_.size(); ++at) {
        const SlotState& state = slots_[at];
        if (!state.picture || state.picture->missing || state.colour.a == 0)
            continue;
        const Slot& slot = data_->slots[at];
        const double angle = radians(slot.rotation), c = std::cos(angle), s = std::sin(angle);
        const Transform place = bones_[static_cast<std::size_t>(slot.bone)]
            * Transform{c * slot.scaleX, s * slot.scaleX, -s * slot.scaleY, c * slot.scaleY, slot.x, slot.y};
        const Size half{state.picture->size.width / 2, state.picture->size.height / 2};
        const Rect& region = state.picture->region;
        // The corners are centred on the slot. In the texture, y runs the opposite way, so the
        // corners at -half.height take region.height. The indices below form two triangles that
        // share the edge between corners 1 and 2.
        const Vertex corners[] = {{place({-half.width, -half.height}), {0, region.height}, state.colour},
            {place({half.width, -half.height}), {region.width, region.height}, state.colour},
            {place({-half.width, half.height}), {0, 0}, state.colour}, {place({half.width, half.height}), {region.width, 0}, state.colour}};
        constexpr std::uint16_t triangles[] = {0, 1, 2, 2, 1, 3};
        canvas.setBlend(slot.blend);
        canvas.mesh(state.picture.get(), corners, triangles);
    }
}

} // namespace engine

#include "engine/sound.h"

#include "base/log.h"
#include "base/worker.h"
#include "engine/director.h"
#include "engine/files.h"
#include "engine/supplier.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <map>
#include <mutex>
#include <string>

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

namespace engine::sound {

namespace {

struct PlayingSound {
    Handle handle = none;
    std::string file;
    double volume = 0, fadeTo = 0, fadeLeft = 0;
    bool stopAfter = false, isLoading = false; // waits: the sound starts when its file is loaded
    std::function<void()> endHandler;
};

// How many takes (slightly different versions) a sound has, and which one was played last. They are played in turn.
struct Takes {
    int count = 1, lastHandle = 0;
};

struct Mixer {
    bool silent = false, open = false, paused = false;
    Handle lastHandle = 0;
    std::array<PlayingSound, maxSounds> channels;
    std::map<std::string, Mix_Chunk*, std::less<>> files;
    std::map<std::string, Takes, std::less<>> takes;
    // For a channel that is fading to silence after stop(): the number of samples until it is silent, plus 1. Otherwise
    // 0.
    std::array<std::atomic<int>, maxSounds> fadeOutSamples{};
    std::vector<Mix_Chunk*> releasedSounds;            // will be deleted when no channel plays them any more
    std::mutex mutex; // protects `finished`, which the mixer's thread fills
    std::vector<int> finishedChannels;
    base::Worker worker;
    std::function<void(std::string_view file, double from)> playHandler;
};

Mixer& mixer()
{
    static Mixer* one = new Mixer;
    return *one;
}

void channelFinished(int channel)
{
    const std::lock_guard lock(mixer().mutex);
    mixer().finishedChannels.push_back(channel);
}

PlayingSound* find(Handle handle)
{
    for (PlayingSound& one : mixer().channels)
        if (handle != none && one.handle == handle)
            return &one;
    return nullptr;
}

int channelOf(const PlayingSound& playing) { return static_cast<int>(&playing - mixer().channels.data()); }

void applyVolume(const PlayingSound& playing) { Mix_Volume(channelOf(playing), static_cast<int>(std::lround(playing.volume * MIX_MAX_VOLUME))); }

constexpr int sampleRate = 44100, endingSamples = sampleRate * 15 / 1000;

// Fades a stopped channel to silence within some milliseconds, because a sudden end would be heard as a click. Called
// by the mixer's thread.
void fadeToSilence(int channel, void* stream, int bytes, void*)
{
    std::atomic<int>& ending = mixer().fadeOutSamples[static_cast<std::size_t>(channel)];
    int left = ending - 1; // `ending` stays at 1 until another thread has halted the channel
    auto* samples = static_cast<Sint16*>(stream);
    for (int at = 0; at < bytes / 4; ++at, left -= left > 0)
        for (int side = 0; side < 2; ++side, ++samples)
            *samples = static_cast<Sint16>(*samples * left / endingSamples);
    ending = left + 1;
}

void halt(int channel)
{
    Mix_HaltChannel(channel);
    Mix_UnregisterAllEffects(channel);
    mixer().fadeOutSamples[static_cast<std::size_t>(channel)] = 0;
}

bool isFadingOut(const Mix_Chunk* chunk)
{
    for (int channel = 0; channel < maxSounds; ++channel)
        if (mixer().fadeOutSamples[static_cast<std::size_t>(channel)] > 0 && Mix_GetChunk(channel) == chunk)
            return true;
    return false;
}

void freeReleased()
{
    std::erase_if(mixer().releasedSounds, [](Mix_Chunk* one) {
        if (isFadingOut(one))
            return false;
        Mix_FreeChunk(one);
        return true;
    });
}

// Makes all sounds louder, because phones have small loudspeakers and are held at arm's length. Loud parts are
// compressed, because they would otherwise be distorted. Called by the mixer's thread.
void amplify(void*, Uint8* stream, int bytes)
{
    static const auto lifted = [] {
        constexpr double gain = 2.4, free = 0.5, above = 0.42;
        auto* made = new std::array<Sint16, 65536>;
        for (int value = -32768; value < 32768; ++value) {
            const double loud = std::abs(value) / 32768.0 * gain, over = (loud - free) / above;
            const double leans = loud < free ? loud : free + above * over / std::cbrt(1 + over * over * over);
            (*made)[static_cast<Uint16>(value)] = static_cast<Sint16>(std::lround(std::copysign(leans * 32767, value)));
        }
        return made;
    }();
    auto* samples = reinterpret_cast<Sint16*>(stream);
    for (int at = 0; at < bytes / 2; ++at)
        samples[at] = (*lifted)[static_cast<Uint16>(samples[at])];
}

// Called in every step. Continues the fades, and calls the onEnd() handlers of sounds that have ended.
void updateSounds()
{
    for (int channel = 0; channel < maxSounds; ++channel)
        if (const int left = mixer().fadeOutSamples[static_cast<std::size_t>(channel)]; left == 1 || (left > 0 && !Mix_Playing(channel)))
            halt(channel);
    freeReleased();
    std::vector<int> finished;
    {
        const std::lock_guard lock(mixer().mutex);
        finished.swap(mixer().finishedChannels);
    }
    for (const int channel : finished) {
        PlayingSound& one = mixer().channels[static_cast<std::size_t>(channel)];
        if (one.handle == none || one.isLoading || Mix_Playing(channel))
            continue;
        const auto ended = std::exchange(one, {}).endHandler;
        if (ended)
            callAndLogErrors("sound end", nullptr, ended);
    }
    for (PlayingSound& one : mixer().channels) {
        if (one.handle == none || one.fadeLeft <= 0 || (one.isLoading && !one.stopAfter))
            continue;
        const double part = std::min(1.0, stepTime / one.fadeLeft);
        one.volume += (one.fadeTo - one.volume) * part;
        one.fadeLeft -= stepTime;
        applyVolume(one);
        if (one.fadeLeft <= 1e-9 && one.stopAfter)
            stop(one.handle);
    }
}

bool open()
{
    Mixer& m = mixer();
    if (m.open)
        return true;
    Mix_Init(MIX_INIT_OGG); // not thread-safe, so it is called before the worker loads sounds
    // Without a sound device, SDL's driver "dummy" plays in real time, but without any output. Silent runs use this
    // driver, too. Exception: the driver "disk", which writes all sounds into a file.
    const char* wanted = SDL_getenv("SDL_AUDIODRIVER");
    const bool intoFile = wanted && std::string_view(wanted) == "disk";
    for (const char* driver : {m.silent && !intoFile ? "dummy" : "", "dummy"}) {
        if (*driver)
            SDL_setenv("SDL_AUDIODRIVER", driver, 1);
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudio(sampleRate, AUDIO_S16SYS, 2, 1024) == 0) {
            m.open = true;
            break;
        }
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    if (!m.open) {
        base::logError("no sound: %s", SDL_GetError());
        return false;
    }
    Mix_AllocateChannels(maxSounds);
    Mix_ChannelFinished(channelFinished);
    Mix_SetPostMix(amplify, nullptr);
    director().deliverEachStep(mixer().worker);
    director().deliverEachStep(updateSounds);
    return true;
}

Mix_Chunk* readSound(std::string_view file)
{
    const auto content = files::read(file);
    Mix_Chunk* made = content ? Mix_LoadWAV_RW(SDL_RWFromConstMem(content->data(), static_cast<int>(content->size())), 1) : nullptr;
    if (!made)
        base::logWarning("%s: this sound is %s", file, content ? "not readable" : "missing");
    return made;
}

Mix_Chunk* loadedSound(std::string_view file)
{
    auto& files_ = mixer().files;
    const auto known = files_.find(file);
    return known != files_.end() ? known->second : files_[std::string(file)] = readSound(file);
}

// Returns the name of the take that is played next. The first take has the name of the file itself.
std::string nextTake(std::string_view file)
{
    auto& takes = mixer().takes;
    auto known = takes.find(file);
    if (known == takes.end()) {
        const auto someone = files::find(file).empty() ? files::supplier() : nullptr;
        known = takes.emplace(file, Takes{someone ? someone->takeCount(file) : 1}).first;
    }
    Takes& all = known->second;
    all.lastHandle = all.lastHandle % all.count + 1;
    return all.lastHandle == 1 ? std::string(file) : takeName(file, all.lastHandle);
}

bool startOnChannel(PlayingSound& one, Mix_Chunk* made, bool loop)
{
    const int channel = channelOf(one);
    one.isLoading = false;
    applyVolume(one);
    if (!made || Mix_PlayChannel(channel, made, loop ? -1 : 0) < 0)
        return false;
    if (mixer().paused)
        Mix_Pause(channel);
    return true;
}

// Returns the number of a free channel, or `maxSounds` if there is none.
int freeChannel()
{
    const auto first = [](auto fits) {
        int channel = 0;
        while (channel < maxSounds && (mixer().channels[static_cast<std::size_t>(channel)].handle != none || !fits(channel)))
            ++channel;
        return channel;
    };
    int channel = first([](int one) { return !Mix_Playing(one); });
    if (channel == maxSounds && (channel = first([](int) { return true; })) < maxSounds)
        halt(channel); // the channel is still fading out a stopped sound, so it can be used
    return channel;
}

// Lets a loop begin at `seconds`: the part before that is moved to the end. The loop still sounds right, because its
// end fits its start.
void rotateLoop(Mix_Chunk& loop, double seconds)
{
    auto* const samples = reinterpret_cast<Uint32*>(loop.abuf); // each element has a left and a right sample
    if (const std::size_t all = loop.alen / sizeof *samples)
        std::rotate(samples, samples + static_cast<std::size_t>(seconds * sampleRate) % all, samples + all);
}

void loadAndStartLoop(const std::string& file, double from)
{
    mixer().worker.run([file, from]() -> std::function<void()> {
        Mix_Chunk* read = readSound(file);
        if (read && from > 0)
            rotateLoop(*read, from);
        return [file, read] {
            const auto [known, fresh] = mixer().files.try_emplace(file, read);
            Mix_Chunk* made = known->second;
            if (!fresh && read)
                Mix_FreeChunk(read);
            bool wanted = !fresh;
            for (PlayingSound& one : mixer().channels) {
                if (!one.isLoading || one.file != file)
                    continue;
                wanted = true;
                if (startOnChannel(one, made, true))
                    continue;
                if (const auto ended = std::exchange(one, {}).endHandler)
                    callAndLogErrors("sound end", nullptr, ended);
            }
            if (!wanted)
                release(file); // the sound was stopped while it was loading
        };
    });
}

} // namespace

void setSilent(bool silent) { mixer().silent = silent; }
void onPlay(std::function<void(std::string_view file, double from)> told) { mixer().playHandler = std::move(told); }

Handle play(std::string_view file, bool loop, double volume, double from)
{
    if (mixer().playHandler)
        mixer().playHandler(file, from);
    if (!open())
        return none;
    const bool later = loop && !mixer().files.contains(file) && files::exists(file);
    Mix_Chunk* made = later ? nullptr : loadedSound(loop ? std::string(file) : nextTake(file));
    const int channel = freeChannel();
    if ((!made && !later) || channel == maxSounds)
        return none;
    PlayingSound& one = mixer().channels[static_cast<std::size_t>(channel)];
    one = {};
    one.handle = ++mixer().lastHandle;
    one.file = file;
    one.volume = std::clamp(volume, 0.0, 1.0);
    const Handle handle = one.handle;
    if (later) {
        const bool read = std::any_of(mixer().channels.begin(), mixer().channels.end(), [&](const PlayingSound& other) { return other.isLoading && other.file == file; });
        one.isLoading = true;
        if (!read)
            loadAndStartLoop(one.file, from);
    } else if (!startOnChannel(one, made, loop)) {
        one = {};
        return none;
    }
    return handle;
}

void stop(Handle sound)
{
    if (PlayingSound* one = find(sound)) {
        const int channel = channelOf(*one);
        *one = {};
        auto& ending = mixer().fadeOutSamples[static_cast<std::size_t>(channel)];
        if (Mix_Playing(channel) && !mixer().paused && ending == 0) {
            ending = endingSamples + 1;
            Mix_RegisterEffect(channel, fadeToSilence, nullptr, nullptr);
        } else
            halt(channel);
    }
}

bool playing(Handle sound) { return find(sound) != nullptr; }

void setVolume(Handle sound, double volume)
{
    if (PlayingSound* one = find(sound)) {
        one->volume = std::clamp(volume, 0.0, 1.0);
        one->fadeLeft = 0;
        applyVolume(*one);
    }
}

double volume(Handle sound)
{
    const PlayingSound* one = find(sound);
    return one ? one->volume : 0;
}

void fade(Handle sound, double volume, double seconds, bool stopAfter)
{
    if (PlayingSound* one = find(sound)) {
        one->fadeTo = std::clamp(volume, 0.0, 1.0);
        one->fadeLeft = std::max(stepTime, seconds);
        one->stopAfter = stopAfter;
    }
}

void onEnd(Handle sound, std::function<void()> ended)
{
    if (PlayingSound* one = find(sound))
        one->endHandler = std::move(ended);
}

void pauseAll()
{
    mixer().paused = true;
    if (mixer().open)
        Mix_Pause(-1);
}

void resumeAll()
{
    mixer().paused = false;
    if (mixer().open)
        Mix_Resume(-1);
}

void release(std::string_view file)
{
    for (const PlayingSound& one : mixer().channels)
        if (one.handle != none && one.file == file)
            stop(one.handle);
    const auto forget = [](std::string_view name) {
        const auto known = mixer().files.find(name);
        if (known == mixer().files.end())
            return;
        if (known->second)
            mixer().releasedSounds.push_back(known->second);
        mixer().files.erase(known);
    };
    forget(file);
    if (const auto takes = mixer().takes.find(file); takes != mixer().takes.end())
        for (int take = 2; take <= takes->second.count; ++take)
            forget(takeName(file, take));
    freeReleased();
}

void stopAll()
{
    for (const PlayingSound& one : mixer().channels)
        stop(one.handle);
}

} // namespace engine::sound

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
    double volume = 0;
    double fadeTo = 0, fadeSecondsLeft = 0; // fadeTo: the volume at the end of the fade
    bool stopAfter = false; // whether the sound stops after the fade
    bool isLoading = false; // true: the sound starts when its file is loaded
    bool loops = false;
    std::function<void()> endHandler;
};

// The takes of a sound. These are slightly different versions, which are played in turn.
struct Takes {
    int count = 1, last = 0; // last: the number of the take that was played last, from 1 to `count`; 0: none yet
};

struct Mixer {
    bool silent = false, open = false, paused = false;
    std::string lostDriver; // the SDL driver of the device that has disappeared
    int reopenDelay = 0; // game steps between the last two attempts to open a lost device
    int stepsUntilReopen = 0; // game steps until the next attempt, or 0 if no device is missing
    Handle lastHandle = 0;
    std::array<PlayingSound, maxSounds> channels;
    std::map<std::string, Mix_Chunk*, std::less<>> files; // the sounds in memory; null for files that cannot be read
    std::map<std::string, Takes, std::less<>> takes;
    // stop() first fades a channel to silence, because a sudden end would be heard as a click. The values are: 0: the
    // channel is not fading out. 1: it is silent now, and must be halted. Above 1: the number of samples until it is
    // silent, plus 1.
    std::array<std::atomic<int>, maxSounds> fadeOutSamples{};
    std::vector<Mix_Chunk*> releasedSounds; // will be deleted when no channel plays them any more
    std::mutex mutex; // protects `finishedChannels`, to which the mixer's thread adds
    std::vector<int> finishedChannels;
    base::Worker worker;
    std::function<void(std::string_view file, double from)> playHandler;
};

Mixer& mixer()
{
    static Mixer* instance = new Mixer;
    return *instance;
}

void channelFinished(int channel)
{
    const std::lock_guard lock(mixer().mutex);
    mixer().finishedChannels.push_back(channel);
}

PlayingSound* find(Handle handle)
{
    for (PlayingSound& playing : mixer().channels)
        if (handle != none && playing.handle == handle)
            return &playing;
    return nullptr;
}

int channelOf(const PlayingSound& playing) { return static_cast<int>(&playing - mixer().channels.data()); }

void applyVolume(const PlayingSound& playing)
{
    Mix_Volume(channelOf(playing), static_cast<int>(std::lround(playing.volume * MIX_MAX_VOLUME)));
}

constexpr int sampleRate = 44100;
constexpr int fadeOutLength = sampleRate * 15 / 1000; // in samples: 15 ms

// Fades a stopped channel to silence within 15 ms, because a sudden end would be heard as a click.
// Called by the mixer's thread.
void fadeToSilence(int channel, void* stream, int bytes, void*)
{
    std::atomic<int>& counter = mixer().fadeOutSamples[static_cast<std::size_t>(channel)];
    // The counter is one higher than the number of samples. So it is 1 when the channel is silent, and 0 when the main
    // thread has halted the channel.
    int samplesLeft = counter - 1;
    auto* samples = static_cast<Sint16*>(stream);
    for (int at = 0; at < bytes / 4; ++at, samplesLeft -= samplesLeft > 0)
        for (int side = 0; side < 2; ++side, ++samples)
            *samples = static_cast<Sint16>(*samples * samplesLeft / fadeOutLength);
    counter = samplesLeft + 1;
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
    std::erase_if(mixer().releasedSounds, [](Mix_Chunk* chunk) {
        if (isFadingOut(chunk))
            return false;
        Mix_FreeChunk(chunk);
        return true;
    });
}

// Returns a louder sample, because phones have small loudspeakers and are held at arm's length. Loud parts are
// compressed, because they would otherwise be distorted.
Sint16 louder(int sample)
{
    // A level of 1 is the loudest possible sound. Levels up to `threshold` are not compressed. Higher levels are
    // compressed, so that they never exceed `threshold` + `headroom`.
    constexpr double gain = 2.4, threshold = 0.5, headroom = 0.42;
    const double level = std::abs(sample) / 32768.0 * gain, excess = (level - threshold) / headroom;
    const double compressed = level < threshold
        ? level
        : threshold + headroom * excess / std::cbrt(1 + excess * excess * excess);
    return static_cast<Sint16>(std::lround(std::copysign(compressed * 32767, sample)));
}

// Makes all sounds louder. Called by the mixer's thread. The calculation is in a function of its own, because GCC would
// otherwise try to fill the table while compiling, which takes 300 MB of memory.
void amplify(void*, Uint8* stream, int bytes)
{
    static const auto amplified = [] {
        auto* table = new std::array<Sint16, 65536>;
        for (int sample = -32768; sample < 32768; ++sample)
            (*table)[static_cast<Uint16>(sample)] = louder(sample);
        return table;
    }();
    auto* samples = reinterpret_cast<Sint16*>(stream);
    for (int at = 0; at < bytes / 2; ++at)
        samples[at] = (*amplified)[static_cast<Uint16>(samples[at])];
}

bool startOnChannel(PlayingSound& playing, Mix_Chunk* chunk, bool loop)
{
    const int channel = channelOf(playing);
    playing.isLoading = false;
    applyVolume(playing);
    if (!chunk || Mix_PlayChannel(channel, chunk, loop ? -1 : 0) < 0)
        return false;
    if (mixer().paused)
        Mix_Pause(channel);
    return true;
}

// Opens a device with an SDL driver, or with the first driver that works if `driver` is empty.
bool openDevice(const std::string& driver)
{
    if (!driver.empty()) // this does not use SDL_setenv(), because that function is not thread-safe
        SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, driver.c_str(), SDL_HINT_OVERRIDE);
    // The last 0 means that SDL converts the sound if the device uses another format. So sounds in memory keep their
    // speed when another device is opened later.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0
        || Mix_OpenAudioDevice(sampleRate, AUDIO_S16SYS, 2, 1024, nullptr, 0) != 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    Mix_AllocateChannels(maxSounds);
    Mix_ChannelFinished(channelFinished);
    Mix_SetPostMix(amplify, nullptr);
    return true;
}

// Opens the lost device again. Uses the same driver, because another one could take the hardware away from a sound
// server that starts later.
void reopenDevice()
{
    Mixer& m = mixer();
    if (m.worker.busy()) { // sounds that are being loaded need an open device
        m.stepsUntilReopen = 1;
        return;
    }
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    if (!openDevice(m.lostDriver)) {
        constexpr int maxDelay = 600; // 20 seconds
        m.reopenDelay = std::min(2 * m.reopenDelay, maxDelay); // because each attempt delays the game for a moment
        m.stepsUntilReopen = m.reopenDelay;
        openDevice("dummy");
    }
    for (PlayingSound& playing : m.channels)
        if (playing.loops)
            startOnChannel(playing, m.files[playing.file], true);
}

// Called in every game step. Continues the fades, and calls the onEnd() handlers of sounds that have ended.
void updateSounds()
{
    if (mixer().stepsUntilReopen > 0 && --mixer().stepsUntilReopen == 0)
        reopenDevice();
    for (int channel = 0; channel < maxSounds; ++channel)
        if (const int left = mixer().fadeOutSamples[static_cast<std::size_t>(channel)];
            left == 1 || (left > 0 && !Mix_Playing(channel)))
            halt(channel);
    freeReleased();
    std::vector<int> finished;
    {
        const std::lock_guard lock(mixer().mutex);
        finished.swap(mixer().finishedChannels);
    }
    for (const int channel : finished) {
        PlayingSound& playing = mixer().channels[static_cast<std::size_t>(channel)];
        if (playing.handle == none || playing.isLoading || Mix_Playing(channel))
            continue;
        const auto ended = std::exchange(playing, {}).endHandler;
        if (ended)
            callAndLogErrors("handler for the end of a sound", nullptr, ended);
    }
    for (PlayingSound& playing : mixer().channels) {
        if (playing.handle == none || playing.fadeSecondsLeft <= 0 || (playing.isLoading && !playing.stopAfter))
            continue;
        const double part = std::min(1.0, stepTime / playing.fadeSecondsLeft);
        playing.volume += (playing.fadeTo - playing.volume) * part;
        playing.fadeSecondsLeft -= stepTime;
        applyVolume(playing);
        if (playing.fadeSecondsLeft <= 1e-9 && playing.stopAfter)
            stop(playing.handle);
    }
}

bool open()
{
    Mixer& m = mixer();
    if (m.open)
        return true;
    Mix_Init(MIX_INIT_OGG); // not thread-safe, so it is called before the worker loads sounds
    // Without a sound device, or after setSilent(true), SDL's driver "dummy" is used. It produces no output, but sounds
    // still take their normal time. Exception: if SDL_AUDIODRIVER is "disk", SDL writes all sounds into a file, even
    // after setSilent(true).
    const char* wanted = SDL_GetHint(SDL_HINT_AUDIODRIVER); // reads the environment variable
    const bool intoFile = wanted && std::string_view(wanted) == "disk";
    m.open = openDevice(m.silent && !intoFile ? "dummy" : "") || openDevice("dummy");
    if (!m.open) {
        base::logError("cannot open a sound device, so there is no sound: %s", SDL_GetError());
        return false;
    }
    director().deliverEachStep(m.worker);
    director().deliverEachStep(updateSounds);
    return true;
}

Mix_Chunk* readSound(std::string_view file)
{
    const auto content = files::read(file);
    Mix_Chunk* chunk = content
        ? Mix_LoadWAV_RW(SDL_RWFromConstMem(content->data(), static_cast<int>(content->size())), 1)
        : nullptr;
    if (!chunk)
        base::logWarning("%s: this sound %s", file,
            content ? std::string("cannot be read: ") + Mix_GetError() : "is missing");
    return chunk;
}

Mix_Chunk* loadedSound(std::string_view file)
{
    auto& files_ = mixer().files;
    const auto known = files_.find(file);
    return known != files_.end() ? known->second : files_[std::string(file)] = readSound(file);
}

// Returns the name of the take (version) of a sound that must be played next. The first take has the file's own name.
std::string nextTake(std::string_view file)
{
    auto& takes = mixer().takes;
    auto entry = takes.find(file);
    if (entry == takes.end()) {
        const auto provider = files::find(file).empty() ? files::supplier() : nullptr;
        entry = takes.emplace(file, Takes{provider ? provider->takeCount(file) : 1}).first;
    }
    Takes& sound = entry->second;
    sound.last = sound.last % sound.count + 1;
    return sound.last == 1 ? std::string(file) : takeName(file, sound.last);
}

// Returns the number of a free mixer channel, or `maxSounds` if there is none.
int freeChannel()
{
    const auto first = [](auto matches) {
        int channel = 0;
        while (channel < maxSounds
            && (mixer().channels[static_cast<std::size_t>(channel)].handle != none || !matches(channel)))
            ++channel;
        return channel;
    };
    int channel = first([](int candidate) { return !Mix_Playing(candidate); });
    if (channel == maxSounds)
        channel = first([](int) { return true; });
    // A stopped sound may still fade out on this channel, or have ended while it did. Without this call, updateSounds()
    // would halt the channel later, and cut off the new sound.
    if (channel < maxSounds && mixer().fadeOutSamples[static_cast<std::size_t>(channel)] > 0)
        halt(channel);
    return channel;
}

// Makes a loop begin at the position `seconds`, by moving the part before it to the end. The loop still sounds right,
// because its end fits its start.
void rotateLoop(Mix_Chunk& loop, double seconds)
{
    auto* const samples = reinterpret_cast<Uint32*>(loop.abuf); // each element has a left and a right sample
    if (const std::size_t count = loop.alen / sizeof *samples)
        std::rotate(samples, samples + static_cast<std::size_t>(seconds * sampleRate) % count, samples + count);
}

void loadAndStartLoop(const std::string& file, double from)
{
    mixer().worker.run([file, from]() -> std::function<void()> {
        Mix_Chunk* loaded = readSound(file);
        if (loaded && from > 0)
            rotateLoop(*loaded, from);
        return [file, loaded] {
            const auto [known, isNew] = mixer().files.try_emplace(file, loaded);
            Mix_Chunk* chunk = known->second;
            if (!isNew && loaded)
                Mix_FreeChunk(loaded);
            bool wanted = !isNew;
            for (PlayingSound& playing : mixer().channels) {
                if (!playing.isLoading || playing.file != file)
                    continue;
                wanted = true;
                if (startOnChannel(playing, chunk, true))
                    continue;
                if (const auto ended = std::exchange(playing, {}).endHandler)
                    callAndLogErrors("handler for the end of a sound", nullptr, ended);
            }
            if (!wanted)
                release(file); // the sound was stopped while it was loading
        };
    });
}

} // namespace

void setSilent(bool silent) { mixer().silent = silent; }
void onPlay(std::function<void(std::string_view file, double from)> handler) { mixer().playHandler = std::move(handler); }

Handle play(std::string_view file, bool loop, double volume, double from)
{
    if (mixer().playHandler)
        mixer().playHandler(file, from);
    if (!open())
        return none;
    const bool loadsInBackground = loop && !mixer().files.contains(file) && files::exists(file);
    Mix_Chunk* chunk = loadsInBackground ? nullptr : loadedSound(loop ? std::string(file) : nextTake(file));
    const int channel = freeChannel();
    if ((!chunk && !loadsInBackground) || channel == maxSounds)
        return none;
    PlayingSound& playing = mixer().channels[static_cast<std::size_t>(channel)];
    playing = {};
    playing.handle = ++mixer().lastHandle;
    playing.file = file;
    playing.loops = loop;
    playing.volume = std::clamp(volume, 0.0, 1.0);
    const Handle handle = playing.handle;
    if (loadsInBackground) {
        const bool isAlreadyLoading = std::any_of(mixer().channels.begin(), mixer().channels.end(),
            [&](const PlayingSound& other) { return other.isLoading && other.file == file; });
        playing.isLoading = true;
        if (!isAlreadyLoading)
            loadAndStartLoop(playing.file, from);
    } else if (!startOnChannel(playing, chunk, loop)) {
        playing = {};
        return none;
    }
    return handle;
}

void stop(Handle sound)
{
    if (PlayingSound* playing = find(sound)) {
        const int channel = channelOf(*playing);
        *playing = {};
        auto& ending = mixer().fadeOutSamples[static_cast<std::size_t>(channel)];
        if (Mix_Playing(channel) && !mixer().paused && ending == 0) {
            ending = fadeOutLength + 1;
            Mix_RegisterEffect(channel, fadeToSilence, nullptr, nullptr);
        } else
            halt(channel);
    }
}

bool playing(Handle sound) { return find(sound) != nullptr; }

void setVolume(Handle sound, double volume)
{
    if (PlayingSound* playing = find(sound)) {
        playing->volume = std::clamp(volume, 0.0, 1.0);
        playing->fadeSecondsLeft = 0;
        applyVolume(*playing);
    }
}

double volume(Handle sound)
{
    const PlayingSound* playing = find(sound);
    return playing ? playing->volume : 0;
}

void fade(Handle sound, double volume, double seconds, bool stopAfter)
{
    if (PlayingSound* playing = find(sound)) {
        playing->fadeTo = std::clamp(volume, 0.0, 1.0);
        playing->fadeSecondsLeft = std::max(stepTime, seconds);
        playing->stopAfter = stopAfter;
    }
}

void onEnd(Handle sound, std::function<void()> ended)
{
    if (PlayingSound* playing = find(sound))
        playing->endHandler = std::move(ended);
}

void handleLostDevice()
{
    Mixer& m = mixer();
    if (!m.open || m.stepsUntilReopen > 0)
        return;
    m.lostDriver = SDL_GetCurrentAudioDriver();
    m.stepsUntilReopen = m.reopenDelay = 60; // 2 seconds, in which a sound server can restart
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
    for (const PlayingSound& playing : mixer().channels)
        if (playing.handle != none && playing.file == file)
            stop(playing.handle);
    const auto removeFromMemory = [](std::string_view name) {
        const auto known = mixer().files.find(name);
        if (known == mixer().files.end())
            return;
        if (known->second)
            mixer().releasedSounds.push_back(known->second);
        mixer().files.erase(known);
    };
    removeFromMemory(file);
    if (const auto takes = mixer().takes.find(file); takes != mixer().takes.end())
        for (int take = 2; take <= takes->second.count; ++take)
            removeFromMemory(takeName(file, take));
    freeReleased();
}

void stopAll()
{
    for (const PlayingSound& playing : mixer().channels)
        stop(playing.handle);
}

} // namespace engine::sound

#include "engine/sound.h"

#include "base/log.h"
#include "base/worker.h"
#include "engine/director.h"
#include "engine/files.h"

#include <array>
#include <map>
#include <mutex>
#include <string>

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

namespace engine::sound {

namespace {

struct Playing {
    Handle handle = none;
    std::string file;
    double volume = 0, fadeTo = 0, fadeLeft = 0;
    bool stopAfter = false, waits = false; // waits: for its file
    std::function<void()> ended;
};

struct Mixer {
    bool silent = false, open = false, paused = false;
    Handle last = 0;
    std::array<Playing, most> channels;
    std::map<std::string, Mix_Chunk*, std::less<>> files;
    std::mutex mutex; // of what the mixer's own thread reports
    std::vector<int> finished;
    base::Worker worker;
    std::function<void(std::string_view file)> told;
};

Mixer& mixer()
{
    static Mixer* one = new Mixer;
    return *one;
}

void channelFinished(int channel)
{
    const std::lock_guard lock(mixer().mutex);
    mixer().finished.push_back(channel);
}

Playing* find(Handle handle)
{
    for (Playing& one : mixer().channels)
        if (handle != none && one.handle == handle)
            return &one;
    return nullptr;
}

int channelOf(const Playing& playing) { return static_cast<int>(&playing - mixer().channels.data()); }

void apply(const Playing& playing) { Mix_Volume(channelOf(playing), static_cast<int>(std::lround(playing.volume * MIX_MAX_VOLUME))); }

// Once a step: fades, and the ends that the mixer's thread has reported.
void deliver()
{
    std::vector<int> finished;
    {
        const std::lock_guard lock(mixer().mutex);
        finished.swap(mixer().finished);
    }
    for (const int channel : finished) {
        Playing& one = mixer().channels[static_cast<std::size_t>(channel)];
        if (one.handle == none || one.waits || Mix_Playing(channel))
            continue;
        const auto ended = std::exchange(one, {}).ended;
        if (ended)
            guarded("sound end", nullptr, ended);
    }
    for (Playing& one : mixer().channels) {
        if (one.handle == none || one.fadeLeft <= 0)
            continue;
        const double part = std::min(1.0, stepTime / one.fadeLeft);
        one.volume += (one.fadeTo - one.volume) * part;
        one.fadeLeft -= stepTime;
        apply(one);
        if (one.fadeLeft <= 1e-9 && one.stopAfter)
            stop(one.handle);
    }
}

bool open()
{
    Mixer& m = mixer();
    if (m.open)
        return true;
    Mix_Init(MIX_INIT_OGG); // here, since two threads read sounds
    // A device that is not there is replaced by one that plays into nothing, in real time.
    for (const char* driver : {m.silent ? "dummy" : "", "dummy"}) {
        if (*driver)
            SDL_setenv("SDL_AUDIODRIVER", driver, 1);
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024) == 0) {
            m.open = true;
            break;
        }
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    if (!m.open) {
        base::logError("no sound: %s", SDL_GetError());
        return false;
    }
    Mix_AllocateChannels(most);
    Mix_ChannelFinished(channelFinished);
    director().onDeliver(mixer().worker);
    director().onDeliver(deliver);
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

Mix_Chunk* chunk(std::string_view file)
{
    auto& files_ = mixer().files;
    const auto known = files_.find(file);
    return known != files_.end() ? known->second : files_[std::string(file)] = readSound(file);
}

bool begin(Playing& one, Mix_Chunk* made, bool loop)
{
    const int channel = channelOf(one);
    one.waits = false;
    apply(one);
    if (!made || Mix_PlayChannel(channel, made, loop ? -1 : 0) < 0)
        return false;
    if (mixer().paused)
        Mix_Pause(channel);
    return true;
}

void beginLater(const std::string& file)
{
    mixer().worker.run([file]() -> std::function<void()> {
        Mix_Chunk* read = readSound(file);
        return [file, read] {
            const auto [known, fresh] = mixer().files.try_emplace(file, read);
            Mix_Chunk* made = known->second;
            if (!fresh && read)
                Mix_FreeChunk(read);
            bool wanted = !fresh;
            for (Playing& one : mixer().channels) {
                if (!one.waits || one.file != file)
                    continue;
                wanted = true;
                if (begin(one, made, true))
                    continue;
                if (const auto ended = std::exchange(one, {}).ended)
                    guarded("sound end", nullptr, ended);
            }
            if (!wanted)
                release(file); // stopped before it was there
        };
    });
}

} // namespace

void setSilent(bool silent) { mixer().silent = silent; }
void onPlay(std::function<void(std::string_view file)> told) { mixer().told = std::move(told); }

Handle play(std::string_view file, bool loop, double volume)
{
    if (mixer().told)
        mixer().told(file);
    if (!open())
        return none;
    const bool later = loop && !mixer().files.contains(file) && files::exists(file);
    Mix_Chunk* made = later ? nullptr : chunk(file);
    int channel = 0;
    while (channel < most && (mixer().channels[static_cast<std::size_t>(channel)].handle != none || Mix_Playing(channel)))
        ++channel;
    if ((!made && !later) || channel == most)
        return none;
    Playing& one = mixer().channels[static_cast<std::size_t>(channel)];
    one = {};
    one.handle = ++mixer().last;
    one.file = file;
    one.volume = std::clamp(volume, 0.0, 1.0);
    const Handle handle = one.handle;
    if (later) {
        const bool read = std::any_of(mixer().channels.begin(), mixer().channels.end(), [&](const Playing& other) { return other.waits && other.file == file; });
        one.waits = true;
        if (!read)
            beginLater(one.file);
    } else if (!begin(one, made, loop)) {
        one = {};
        return none;
    }
    return handle;
}

void stop(Handle sound)
{
    if (Playing* one = find(sound)) {
        const int channel = channelOf(*one);
        *one = {};
        Mix_HaltChannel(channel);
    }
}

bool playing(Handle sound) { return find(sound) != nullptr; }

void setVolume(Handle sound, double volume)
{
    if (Playing* one = find(sound)) {
        one->volume = std::clamp(volume, 0.0, 1.0);
        one->fadeLeft = 0;
        apply(*one);
    }
}

double volume(Handle sound)
{
    const Playing* one = find(sound);
    return one ? one->volume : 0;
}

void fade(Handle sound, double volume, double seconds, bool stopAfter)
{
    if (Playing* one = find(sound)) {
        one->fadeTo = std::clamp(volume, 0.0, 1.0);
        one->fadeLeft = std::max(stepTime, seconds);
        one->stopAfter = stopAfter;
    }
}

void onEnd(Handle sound, std::function<void()> ended)
{
    if (Playing* one = find(sound))
        one->ended = std::move(ended);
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
    for (const Playing& one : mixer().channels)
        if (one.handle != none && one.file == file)
            stop(one.handle);
    const auto known = mixer().files.find(file);
    if (known == mixer().files.end())
        return;
    if (known->second)
        Mix_FreeChunk(known->second);
    mixer().files.erase(known);
}

void stopAll()
{
    for (const Playing& one : mixer().channels)
        stop(one.handle);
}

} // namespace engine::sound

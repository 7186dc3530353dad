/*
 * Plays one music track at a time and any number of effects. Music requests pass through
 * `mustStartTrack`; then the old track is faded out or stopped, and `startTrack` begins the new
 * one. `file_` is the file that is loaded, while `current_` is the track that is wanted: they
 * differ while one track fades out for another. Fades are director timers in `fadeIn_` and
 * `fadeOut_`, where 0 means that none is running. Effects go through `play`, which suppresses
 * duplicates.
 */
#include "tools/soundfunc.h"

#include "common/glocal.h"

#include "engine/director.h"
#include "native/device.h"

#include <algorithm>
#include <cctype>

SoundFunc gSound;

namespace {

constexpr double baseVolume = 0.3, battleVolume = 0.15, voiceVolume = 0.6;
constexpr double fadeStep = 0.1, fadeInterval = 0.3, releaseDelay = 0.25;
constexpr double resumeFadeSeconds = 0.4; // seconds in which music fades in if it continues where it was stopped

} // namespace

bool SoundFunc::apple() { return native::platform() == "ios" || native::platform() == "mac"; }

bool SoundFunc::isOpenMusicBg() const { return gLocal.getSystemConfigParam("config_music_bg").boolean(); }
bool SoundFunc::isOpenEffectSound() const { return gLocal.getSystemConfigParam("config_sound_effect").boolean(); }

bool SoundFunc::isOpenBattleSound() const { return gLocal.getSystemConfigParam("config_skill_sound_effect").boolean(); }

std::string SoundFunc::processSuffix(std::string_view name) const
{
    // The name "0" means no sound, with or without the suffix.
    if (name.empty() || name == "0" || name == "0" + getSuffix())
        return "";
    for (std::size_t at = name.find('.'); at != std::string_view::npos; at = name.find('.', at + 1)) {
        const std::string_view ending = name.substr(at + 1, 3);
        // A dot followed by three letters or digits counts as a file ending and is replaced by the
        // platform's suffix. In "a.b.mp3" the first dot doesn't qualify, because "b.m" contains a
        // dot, so only "mp3" is replaced. Text after the ending is kept.
        if (ending.size() == 3 && std::ranges::all_of(ending, [](unsigned char c) { return std::isalnum(c); }))
            return std::string(name.substr(0, at)) + getSuffix() + std::string(name.substr(at + 4));
    }
    return std::string(name) + getSuffix();
}

// --- music ---

// Returns whether a new track has to start. The requested track is stored even if music is off, so that it can start
// when the player switches music on.
bool SoundFunc::mustStartTrack(std::string_view name, std::string& track)
{
    track = requestedTrack_ = processSuffix(name);
    if (!isOpenMusicBg() || track.empty())
        return false;
    // The requested track is still playing, but is fading out, so it only has to fade in again.
    if (fadeOut_ != 0 && file_ == root() + "music/" + track) {
        cancelFades();
        // `current_` may already name the track that was to follow, so it is set back.
        current_ = track;
        raiseVolume();
        return false;
    }
    // A track that is already current goes on without a restart.
    return track != current_;
}

void SoundFunc::startTrack(double volume, bool resumes)
{
    file_ = root() + "music/" + current_;
    const std::uint64_t startStep = resumes ? stoppedAtSteps_[file_] : 0;
    // The step at which the track would have started if it had never been interrupted. If it was
    // stopped after 600 steps and resumes at step 10000, this is 9400; a stop at step 10100 then
    // stores 700.
    virtualStartStep_ = director().steps() - startStep;
    // A resumed track starts silent and is then faded in, because it begins in the middle.
    music_ = sound::play(file_, true, startStep > 0 ? 0 : volume, static_cast<double>(startStep) * stepTime);
    if (startStep > 0)
        sound::fade(music_, volume, resumeFadeSeconds);
}

double SoundFunc::changeVolume(double change)
{
    // Rounded to hundredths, because ten steps of 0.1 would not add up exactly to 1.
    const double volume = std::max(0.0, std::round((sound::volume(music_) + change) * 100) / 100);
    sound::setVolume(music_, volume);
    return volume;
}

void SoundFunc::cancelFades()
{
    // The ids are set to 0 because other methods take any other value for a running fade.
    director().cancel(std::exchange(fadeIn_, 0));
    director().cancel(std::exchange(fadeOut_, 0));
}

void SoundFunc::endTrack()
{
    sound::stop(std::exchange(music_, sound::none));
    if (!file_.empty()) {
        // The position must be stored before `file_` is emptied, as the file is its key.
        stoppedAtSteps_[file_] = director().steps() - virtualStartStep_;
        sound::release(std::exchange(file_, ""));
    }
    // Callers that start another track must set `current_` after this call, not before.
    current_.clear();
}

void SoundFunc::fadeIn()
{
    startTrack(0);
    raiseVolume();
}

void SoundFunc::raiseVolume()
{
    fadeIn_ = director().every(fadeInterval, [this] {
        // Also ends if the music has stopped, since the volume would then never reach its target.
        // From 0, the fade takes three steps of 0.3 seconds.
        if (!sound::playing(music_) || changeVolume(fadeStep) >= baseVolume)
            cancelFades();
    });
}

void SoundFunc::playBgMusic(std::string_view name)
{
    std::string track;
    if (!mustStartTrack(name, track))
        return;
    cancelFades();
    // On Apple's platforms, or if nothing is playing, there is no fade-out and the new track
    // starts at once.
    const bool fades = !apple() && sound::playing(music_);
    if (!fades) {
        endTrack();
        current_ = track;
        return fadeIn();
    }
    // The old track fades out first.
    current_ = track;
    // A further request during the fade replaces `current_` and this timer, and the old track goes
    // on fading from its present volume.
    fadeOut_ = director().every(fadeInterval, [this] {
        if (changeVolume(-fadeStep) > 0)
            return;
        cancelFades();
        // Copied because `endTrack` clears `current_`.
        const std::string next = current_;
        endTrack();
        current_ = next;
        fadeIn();
    });
}

void SoundFunc::playBgMusicDirect(std::string_view name, bool resumes)
{
    std::string track;
    if (!mustStartTrack(name, track))
        return;
    // Stopping first stores the position of the old track, so that it can be resumed later.
    stopBgMusic();
    current_ = track;
    startTrack(baseVolume, resumes);
}

void SoundFunc::playBgMusicIfSilent(std::string_view name)
{
    if (isOpenMusicBg() && current_.empty())
        playBgMusic(name);
}

void SoundFunc::playBgMusicByDirectStatus(std::string_view name, bool first, bool second)
{
    // Either flag is enough to switch without a fade-out and to continue the track where it was
    // stopped.
    if (!first && !second)
        playBgMusic(name);
    else
        playBgMusicDirect(name, true);
}

void SoundFunc::stopBgMusic()
{
    cancelFades();
    endTrack();
}

void SoundFunc::fadeOutMusic(double tenths)
{
    cancelFades();
    // `tenths` is the time between two steps, not the whole duration: with 5, music at volume 0.3
    // is silent after three steps of 0.5 seconds.
    fadeOut_ = director().every(tenths * 0.1, [this] {
        if (changeVolume(-fadeStep) <= 0)
            stopBgMusic();
    });
}

void SoundFunc::switchMusic(bool on)
{
    // The setting itself must already be on, because `playBgMusic` checks it again.
    if (on)
        return playBgMusic(requestedTrack_);
    stopBgMusic();
    if (!apple())
        sound::stopAll();
}

void SoundFunc::pause() { sound::pauseAll(); }

void SoundFunc::resume()
{
    // Completes a running fade at once instead of continuing it. After a fade-out, the next track
    // starts if one was waiting; otherwise the music stays off.
    if (fadeOut_ != 0) {
        const std::string next = current_;
        // `fadeOutMusic` leaves `current_` unchanged, so the two names match and there is no next
        // track.
        const bool hasNextTrack = file_ != root() + "music/" + next;
        stopBgMusic();
        if (hasNextTrack)
            playBgMusic(next);
    } else if (fadeIn_ != 0) {
        cancelFades();
        sound::setVolume(music_, baseVolume);
    }
    sound::resumeAll();
}

// --- effects ---

SoundFunc::Id SoundFunc::play(std::string path, double volume, bool loop)
{
    if (path.empty() || !isOpenEffectSound())
        return sound::none;
    // If several nodes play the same effect at once, it is played only once.
    constexpr std::uint64_t minStepsApart = 3;
    PlayedEffect& last = playedEffects_[path];
    const std::uint64_t now = director().steps();
    // An effect started at step 100 is shared by requests up to step 102, if it is still playing;
    // step 103 starts it again. Loops always start anew, and their 0 keeps them from being shared
    // with a later single effect.
    if (!loop && now < last.nextStartStep && sound::playing(last.id))
        return last.id;
    last = {sound::play(path, loop, volume), loop ? 0 : now + minStepsApart};
    return last.id;
}

std::string SoundFunc::effect(std::string_view folder, std::string_view name) const
{
    const std::string file = processSuffix(name);
    // An empty name must stay empty, so that `play` rejects it instead of receiving just the
    // folder.
    return file.empty() ? file : root() + std::string(folder) + file;
}

SoundFunc::Id SoundFunc::playUIEffect(std::string_view name) { return play(effect("effect/ui/", name), baseVolume, false); }
SoundFunc::Id SoundFunc::playAniEffect(std::string_view name)
{
    return play(effect("effect/animation/", name), baseVolume, false);
}
SoundFunc::Id SoundFunc::playBattleEffect(std::string_view name, bool loop)
{
    if (!isOpenBattleSound())
        return sound::none;
    return play(effect("effect/battle/", name), battleVolume, loop);
}
SoundFunc::Id SoundFunc::playBattleVoice(std::string_view name, bool loop)
{
    if (!isOpenBattleSound())
        return sound::none;
    return play(effect("effect/battle/", name), voiceVolume, loop);
}
SoundFunc::Id SoundFunc::playFullPathEffect(std::string_view path, bool loop)
{
    // The path is used without `root()`, and the switch for battle sounds doesn't apply here.
    return play(processSuffix(path), voiceVolume, loop);
}

SoundFunc::Id SoundFunc::playUIEffectWithCallback(std::string_view name, std::function<void()> ended)
{
    const Id id = playUIEffect(name);
    // On Apple's platforms `ended` is not registered, so callers can't rely on it there.
    if (!apple())
        sound::onEnd(id, std::move(ended));
    return id;
}

SoundFunc::Id SoundFunc::playAniEffectWithCallback(std::string_view name, std::function<void()> ended)
{
    const Id id = playAniEffect(name);
    if (!apple())
        sound::onEnd(id, std::move(ended));
    return id;
}

void SoundFunc::unCacheUse()
{
    // The list is emptied at once, but the files are released 0.25 seconds later. The timer owns
    // the old list, so effects played in the meantime are recorded in a new one.
    director().after(releaseDelay, [files = std::exchange(playedEffects_, {})] {
        for (const auto& [file, last] : files)
            sound::release(file);
    });
}

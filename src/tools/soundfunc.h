// gSound plays the music and all sounds of the game, as far as the player's settings allow it. Most functions take only
// the name of a sound: they add the folder and the platform's file extension. When the music changes, it fades.
#pragma once

#include "enginenames.h"

#include "engine/sound.h"

#include <map>

class SoundFunc {
public:
    using Id = sound::Handle;

    void playBgMusic(std::string_view name);
    // Plays the track at once. If `resumes` is true, it continues where it was stopped the last time.
    void playBgMusicDirect(std::string_view name, bool resumes = false);
    void playBgMusicIfSilent(std::string_view name); // does nothing while other music plays
    // Plays the music of a screen. If `first` or `second` is true, this music starts at once, and continues where it
    // was stopped the last time. If both are false, the old music fades out before this music starts.
    void playBgMusicByDirectStatus(std::string_view name, bool first, bool second);
    void stopBgMusic();
    // Lowers the volume by 0.1 after each interval until it is 0. The interval is given in tenths of a second.
    void fadeOutMusic(double tenths);
    void switchMusic(bool on); // must be called when the player has switched music on or off in the settings

    Id playUIEffect(std::string_view name);
    Id playAniEffect(std::string_view name);
    Id playBattleEffect(std::string_view name, bool loop = false);
    Id playBattleVoice(std::string_view name, bool loop = false);
    Id playFullPathEffect(std::string_view path, bool loop = false);
    Id playUIEffectWithCallback(std::string_view name, std::function<void()> ended);
    Id playAniEffectWithCallback(std::string_view name, std::function<void()> ended);
    void stop(Id id) { sound::stop(id); }
    void unCacheUse(); // after a short delay, unloads all effects that have been played so far

    void pause(); // called when the app goes to the background
    void resume();

    std::string getSuffix() const { return apple() ? ".aac" : ".ogg"; }
    // Returns the name with this platform's file extension, or "" if the name is "" or "0", which stand for no sound.
    std::string processSuffix(std::string_view name) const;
    bool isOpenMusicBg() const;
    bool isOpenEffectSound() const;
    bool isOpenBattleSound() const; // whether sounds of battles are on; they have their own setting
    const std::string& currentTrack() const { return current_; }
    double musicVolume() const { return sound::volume(music_); }

private:
    static bool apple(); // Apple's platforms have only one music channel, so the old track stops at once
    std::string root() const { return apple() ? "sound/apple/" : "sound/default/"; }
    std::string effect(std::string_view folder, std::string_view name) const;
    bool mustStartTrack(std::string_view name, std::string& track);
    void startTrack(double volume, bool resumes = false);
    void fadeIn();
    void raiseVolume(); // fades the current track in to its full volume
    void endTrack();
    void cancelFades();
    double changeVolume(double change); // returns the new volume of the music
    Id play(std::string path, double volume, bool loop);

    Id music_ = sound::none;
    // `current_`: the track that is playing, or that starts when the old one has faded out. `requestedTrack_`: the
    // track that was requested last, even if music is off.
    std::string current_, requestedTrack_;
    std::string file_; // the file that is playing
    Node::Timer fadeIn_ = 0, fadeOut_ = 0;
    // The step of the game loop in which `file_` would have started if it had been played from its beginning. The
    // number of steps since then is the current position in the file.
    std::uint64_t virtualStartStep_ = 0;
    // For each file, the position at which it was stopped, in steps of the game loop.
    std::map<std::string, std::uint64_t> stoppedAtSteps_;
    struct PlayedEffect {
        Id id = sound::none;
        std::uint64_t nextStartStep = 0; // the first step of the game loop in which the effect can be played again
    };
    std::map<std::string, PlayedEffect> playedEffects_; // all effects played so far, by their file
};

extern SoundFunc gSound;

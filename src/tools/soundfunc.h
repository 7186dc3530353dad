// gSound plays the music and every sound of the game, as the player's settings allow. Sounds go by
// their bare names: the folder and the ending come from here. Music changes by fading.
#pragma once

#include "house.h"

#include "engine/sound.h"

#include <map>

class SoundFunc {
public:
    using Id = sound::Handle;

    void playBgMusic(std::string_view name);
    void playBgMusicDirect(std::string_view name, bool goesOn = false); // where it was left, else from its first bar
    void playBgMusicIfSilent(std::string_view name); // does nothing while other music plays
    void playBgMusicByDirectStatus(std::string_view name, bool first, bool second); // a screen's
    void stopBgMusic();
    void fadeOutMusic(double tenths); // a step each so many tenths of a second, then silence
    void switchMusic(bool on);        // after the setting has changed

    Id playUIEffect(std::string_view name);
    Id playAniEffect(std::string_view name);
    Id playBattleEffect(std::string_view name, bool loop = false);
    Id playBattleVoice(std::string_view name, bool loop = false);
    Id playFullPathEffect(std::string_view path, bool loop = false);
    Id playUIEffectWithCallback(std::string_view name, std::function<void()> ended);
    Id playAniEffectWithCallback(std::string_view name, std::function<void()> ended);
    void stop(Id id) { sound::stop(id); }
    void unCacheUse(); // soon forgets the files played so far

    void pause(); // the app goes to the background
    void resume();

    std::string getSuffix() const { return apple() ? ".aac" : ".ogg"; }
    std::string processSuffix(std::string_view name) const; // with this platform's ending; "" for none
    bool isOpenMusicBg() const;
    bool isOpenEffectSound() const;
    bool isOpenBattleSound() const; // skills, blows and battle cries have a switch of their own
    const std::string& currentTrack() const { return current_; }
    double musicVolume() const { return sound::volume(music_); }

private:
    static bool apple(); // one music channel, which changes at once
    std::string root() const { return apple() ? "sound/apple/" : "sound/default/"; }
    std::string effect(std::string_view folder, std::string_view name) const;
    bool wants(std::string_view name, std::string& track);
    void begin(double volume, bool goesOn = false);
    void fadeIn();
    void rise(); // the one that plays, to its full volume
    void endTrack();
    void cancelFades();
    double step(double change); // of the music's volume; gives the new one
    Id play(std::string path, double volume, bool loop);

    Id music_ = sound::none;
    std::string current_, wanted_; // the track that plays or is to follow, and the last one asked for
    std::string file_;             // that sounds
    Node::Timer fadeIn_ = 0, fadeOut_ = 0;
    std::uint64_t firstBar_ = 0;                  // the step in which it would have begun at its start
    std::map<std::string, std::uint64_t> leftAt_; // steps after the start of each file
    struct Last {
        Id id = sound::none;
        std::uint64_t again = 0; // the step from which it may begin once more
    };
    std::map<std::string, Last> used_; // files of effects
};

extern SoundFunc gSound;

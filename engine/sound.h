// Sounds and music. Every sound that plays has a handle and a volume of its own; music is a sound
// that loops. Without a sound device everything goes on in silence, ends included.
#pragma once

#include <functional>
#include <string_view>

namespace engine::sound {

using Handle = int;
constexpr Handle none = -1;
constexpr int most = 64; // at once

void setSilent(bool silent); // before the first sound: headless runs

// A file on the search paths, or one that is supplied. Gives `none` when it cannot play: the
// file is missing, or too many sounds play already. Looped ones are long: they are read in the
// background, and begin when they are there, `from` so many seconds after their start.
Handle play(std::string_view file, bool loop = false, double volume = 1, double from = 0);
void stop(Handle sound); // `none` and sounds that have ended are harmless everywhere
bool playing(Handle sound);
void setVolume(Handle sound, double volume); // 0 to 1
double volume(Handle sound);                 // 0 for one that has ended
// Over time, which begins when the sound does; `stopAfter` ends it when it is there.
void fade(Handle sound, double volume, double seconds, bool stopAfter = false);
void onEnd(Handle sound, std::function<void()> ended); // in a later step, when it ended by itself

void pauseAll();
void resumeAll();
void release(std::string_view file); // forgets a file; whatever plays it stops
void stopAll();

void onPlay(std::function<void(std::string_view file, double from)> told); // hears of each sound that is to begin

} // namespace engine::sound

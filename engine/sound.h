// Plays sounds and music. Each sound that is playing has its own handle and volume. Music is a sound that loops.
// Without a sound device, all functions still work, and each sound still ends after its normal duration.
#pragma once

#include <functional>
#include <string_view>

namespace engine::sound {

using Handle = int;
constexpr Handle none = -1;
constexpr int maxSounds = 64; // the largest number of sounds at one time

void setSilent(bool silent); // for programs that run without a display; must be called before the first sound

// Plays a file from the search paths or from files::supplier(). Returns `none` if the file is missing or too many
// sounds are playing. Loops are usually long files. So if a loop is not in memory yet, it is loaded in the background,
// and starts later, at the position `from` (in seconds). All other sounds ignore `from`.
Handle play(std::string_view file, bool loop = false, double volume = 1, double from = 0);
void stop(Handle sound); // like all functions here, ignores `none` and sounds that have already ended
bool playing(Handle sound);
void setVolume(Handle sound, double volume); // 0 to 1
double volume(Handle sound);                 // 0 for a sound that has ended
// Changes the volume to `volume` over time. With `stopAfter`, the sound then stops. If the sound is still loading and
// `stopAfter` is false, the change begins when the sound starts.
void fade(Handle sound, double volume, double seconds, bool stopAfter = false);
void onEnd(Handle sound, std::function<void()> ended); // `ended` is called in a later game step, but not after stop()

void pauseAll();
void resumeAll();
void release(std::string_view file); // deletes a file from memory, and stops the sounds that use it
void stopAll();
// Must be called when the sound device has disappeared, for example because the sound server was restarted. Opens the
// device again after 2 seconds. If that fails, tries again later, and waits up to 20 seconds between two attempts.
// When the device is open again, loops begin again, and all other sounds have ended.
void handleLostDevice();

// Sets a function that is called for each sound before it is played, for example to log it.
void onPlay(std::function<void(std::string_view file, double from)> handler);

} // namespace engine::sound

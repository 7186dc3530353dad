#include "engine/director.h"
#include "engine/files.h"
#include "engine/sound.h"
#include "engine/supplier.h"

#include "base/log.h"

#include <SDL2/SDL_mixer.h>
#include <gtest/gtest.h>

#include <mutex>

#include <unistd.h>

using namespace engine;

namespace {

// Supplies a tenth of a second of silence for every sound except "none". The sound "blow" has three recordings.
class SilentSounds : public Supplier {
public:
    std::vector<std::string> requestedPaths;
    int takeCount(std::string_view path) const override { return path == "blow" ? 3 : 1; }
    bool has(std::string_view) const override { return true; }
    std::optional<Image> picture(std::string_view) override { return {}; }
    std::optional<std::string> file(std::string_view path) override
    {
        const std::lock_guard lock(mutex_); // because loops are loaded on another thread
        requestedPaths.emplace_back(path);
        if (path == "none")
            return {};
        constexpr char header[] =
            "RIFF\x00\x00\x00\x00WAVEfmt \x10\x00\x00\x00\x01\x00\x01\x00\x40\x1f\x00\x00\x80\x3e\x00\x00\x02\x00\x10\x00"
            "data\x40\x06\x00\x00";
        return std::string(header, 44) + std::string(1600, '\0');
    }

private:
    std::mutex mutex_; // protects requestedPaths
};

// Runs game steps until `condition` returns true, but at most 30 seconds. Sounds take their normal time in tests, too.
template <class F> void stepUntil(F condition)
{
    for (int tries = 0; tries < 30000 && !condition(); ++tries, ::usleep(1000))
        director().step();
}

// Stopped sounds play a little longer, because they fade out.
void waitForSilence()
{
    stepUntil([] { return Mix_Playing(-1) == 0; });
}

} // namespace

TEST(Sound, ReportsTheEndOfASoundAndIgnoresOldHandles)
{
    files::setSupplier(std::make_shared<SilentSounds>());
    sound::setSilent(true);
    base::LogCapture log;
    EXPECT_EQ(sound::play("none"), sound::none);
    const sound::Handle once = sound::play("a"), loop = sound::play("b", true, 0.3);
    std::string ended;
    sound::onEnd(once, [&] { ended += "a"; });
    sound::onEnd(loop, [&] { ended += "b"; });
    EXPECT_EQ(sound::volume(loop), 0.3);
    stepUntil([&] { return !ended.empty(); });
    EXPECT_EQ(ended, "a");
    EXPECT_TRUE(sound::playing(loop));
    EXPECT_EQ(sound::volume(once), 0);
    sound::stop(once);
    sound::fade(loop, 0, 0.1, true);
    for (int step = 0; step < 4; ++step)
        director().step();
    EXPECT_FALSE(sound::playing(loop));
    int started = 0;
    while (started < 100 && sound::play("c", true) != sound::none)
        ++started;
    EXPECT_EQ(started, sound::maxSounds);
    sound::release("c");
    EXPECT_NE(sound::play("c"), sound::none);
    sound::stopAll();
    EXPECT_EQ(ended, "a");
    director().waitForWorkers(); // loops are still being loaded, and would be requested from the next test's supplier
    files::setSupplier(nullptr);
}

TEST(Sound, RecordingsOfASoundAreReadOnceUntilReleased)
{
    const auto sounds = std::make_shared<SilentSounds>();
    files::setSupplier(sounds);
    sound::setSilent(true);
    const auto playBlows = [](int count) {
        while (count-- > 0)
            EXPECT_NE(sound::play("blow"), sound::none);
    };
    playBlows(7);
    const std::vector<std::string> recordings{"blow", "blow#2", "blow#3"};
    EXPECT_EQ(sounds->requestedPaths, recordings);
    sound::release("blow"); // releases all three recordings, although they are still playing
    playBlows(3);
    EXPECT_EQ(sounds->requestedPaths.size(), 6u);
    sound::stopAll();
    waitForSilence();
    sound::release("blow");
    files::setSupplier(nullptr);
}

TEST(Sound, AStoppedSoundDoesNotCutOffTheNextOneOnItsChannel)
{
    files::setSupplier(std::make_shared<SilentSounds>());
    sound::setSilent(true);
    sound::stopAll();
    waitForSilence();
    sound::stop(sound::play("a"));
    // The sound ends by itself during a long game step.
    for (int tries = 0; tries < 30000 && Mix_Playing(-1) > 0; ++tries)
        ::usleep(1000);
    const sound::Handle next = sound::play("a", true);
    director().step();
    EXPECT_TRUE(sound::playing(next));
    sound::stopAll();
    files::setSupplier(nullptr);
}

TEST(Sound, LoopsBeginAgainAfterTheDeviceHasDisappeared)
{
    files::setSupplier(std::make_shared<SilentSounds>());
    sound::setSilent(true);
    const sound::Handle once = sound::play("a"), loop = sound::play("b", true);
    director().waitForWorkers();
    director().step(); // starts the loop
    sound::handleLostDevice();
    for (int step = 1; step < 60; ++step)
        director().step();
    const sound::Handle loading = sound::play("c", true);
    director().step(); // tries to open the device
    director().waitForWorkers();
    director().step();
    director().step();
    EXPECT_FALSE(sound::playing(once));
    EXPECT_TRUE(sound::playing(loop));
    EXPECT_TRUE(sound::playing(loading));
    EXPECT_EQ(Mix_Playing(-1), 2);
    sound::stopAll();
    files::setSupplier(nullptr);
}

TEST(Sound, ALoopCanContinueWhereItWasStopped)
{
    // A sound of one second. The value of each sample is its time in hundredths of a second.
    class Counting : public SilentSounds {
        std::optional<std::string> file(std::string_view) override
        {
            constexpr char header[] =
                "RIFF\x00\x00\x00\x00WAVEfmt \x10\x00\x00\x00\x01\x00\x02\x00\x44\xac\x00\x00\x10\xb1\x02\x00\x04\x00\x10\x00"
                "data\x10\xb1\x02\x00";
            std::string wav(header, 44);
            for (int sample = 0; sample < 44100; ++sample)
                wav += std::string{static_cast<char>(sample / 441), 0, static_cast<char>(sample / 441), 0};
            return wav;
        }
    };
    files::setSupplier(std::make_shared<Counting>());
    sound::setSilent(true);
    sound::stopAll();
    waitForSilence(); // otherwise, a sound of an earlier test could be taken for this one
    const auto firstSample = [](double from) {
        const sound::Handle loop = sound::play("tune", true, 1, from);
        const Mix_Chunk* playing = nullptr;
        stepUntil([&] {
            for (int channel = 0; channel < sound::maxSounds && !playing; ++channel)
                playing = Mix_Playing(channel) ? Mix_GetChunk(channel) : nullptr;
            return playing != nullptr;
        });
        const int first = playing ? playing->abuf[0] : -1;
        sound::stop(loop);
        sound::release("tune");
        waitForSilence();
        return first;
    };
    EXPECT_EQ(firstSample(0), 0);
    EXPECT_EQ(firstSample(0.25), 25);
    EXPECT_EQ(firstSample(7.4), 40) << "7.4 seconds are seven rounds of the loop and 0.4 seconds";
    files::setSupplier(nullptr);
}

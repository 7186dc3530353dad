/*
 * Turns a sound's path into a WAV file with one channel of 16-bit samples. soundFor() chooses
 * music or a short effect by words in the path; both build a Wave from a few instruments, which
 * all mix their samples in through add(). wavFile() then scales the result to its loudest sample,
 * so the loudness numbers matter only in relation to others in the same sound. Random numbers are
 * seeded from the name or from times, so that a path keeps its sound.
 */
#include "standin/synthesiser.h"

#include "standin/figure.h"

#include "base/random.h"

#include <array>
#include <cmath>
#include <functional>
#include <vector>

namespace standin {

namespace {

// Samples per second, used for all conversions from seconds and for the file header.
constexpr int rate = 22050;
using Wave = std::vector<float>;

// Twelve semitones double the frequency: 12 gives 440 Hz, 24 gives 880 Hz and -12 gives 110 Hz.
double pitch(double semitones) { return 220 * std::pow(2, semitones / 12); } // from the A below middle C

// Adds a sound that starts at a time. `voice` gives the wave at a time since then. What rings on
// past the end is heard at the start: in music that loops, that is where it belongs.
void add(Wave& wave, double at, double length, double loud, const std::function<double(double)>& voice)
{
    // A start at 0.5 s gives sample 11025. The start must not be negative, as it becomes unsigned,
    // and the wave must not be empty, as its size is the divisor below.
    const auto first = static_cast<std::size_t>(at * rate), count = static_cast<std::size_t>(length * rate);
    for (std::size_t i = 0; i < count; ++i) {
        // Time counts from the start of this sound. The voice is called once per sample and in
        // order, which hiss() and thump() rely on because they carry state from one sample to the
        // next.
        const double t = static_cast<double>(i) / rate;
        // Nothing begins or ends with a click.
        const double edge = std::min({1.0, t / 0.004, (length - t) / 0.02});
        wave[(first + i) % wave.size()] += static_cast<float>(voice(t) * loud * edge);
    }
}

// Takes the angle in full turns, so sine(f * t) swings f times a second.
double sine(double turns) { return std::sin(turns * 2 * M_PI); }

// The overtones at two and three times the frequency fade faster than the base tone, so the note
// starts bright and turns soft. At t = ring, exp(-4) leaves about 2% of the base tone, which the
// edge in add() takes to zero.
void pluck(Wave& wave, double at, double note, double loud, double ring = 0.9)
{
    const double f = pitch(note);
    add(wave, at, ring, loud, [=](double t) { return (sine(f * t) + 0.45 * sine(2 * f * t) * std::exp(-t * 5) + 0.2 * sine(3 * f * t) * std::exp(-t * 9)) * std::exp(-t * 4 / ring); });
}

// Unlike in pluck(), the overtones are not whole multiples of the base frequency, which makes the
// tone metallic.
void bell(Wave& wave, double at, double note, double loud, double ring = 1.1)
{
    const double f = pitch(note);
    add(wave, at, ring, loud, [=](double t) { return (sine(f * t) + 0.5 * sine(2.76 * f * t) * std::exp(-t * 6) + 0.25 * sine(5.4 * f * t) * std::exp(-t * 11)) * std::exp(-t * 4.5 / ring); });
}

// Swells over the first 30% of its length and sinks over the last 35%. The second tone is 0.3%
// sharp, so at 220 Hz the two drift in and out of step about every 1.5 s. The four strengths add
// up to 2.05, hence the final 0.5.
void pad(Wave& wave, double at, double note, double loud, double length)
{
    const double f = pitch(note);
    add(wave, at, length, loud, [=](double t) {
        const double swell = std::min({1.0, t / (length * 0.3), (length - t) / (length * 0.35)});
        return (sine(f * t) + 0.5 * sine(f * 1.003 * t) + 0.25 * sine(2 * f * t) + 0.3 * sine(f * 0.5 * t)) * swell * 0.5;
    });
}

// Noise through a filter whose brightness (0 to 1) and loudness change over time.
void hiss(Wave& wave, double at, double length, double loud, const std::function<double(double)>& bright, const std::function<double(double)>& envelope)
{
    // Seeded from the length and start, so a hiss is the same in each run while hisses at
    // different times usually differ.
    base::Random random(static_cast<std::uint64_t>(length * 1000 + at * 77));
    // State of two low-pass filters in a row. The lambda changes it by reference, which works
    // because add() finishes before this function returns.
    double low = 0, lower = 0;
    add(wave, at, length, loud, [&](double t) {
        // The lower limit also keeps the division by the square root below away from zero.
        const double open = std::clamp(bright(t), 0.01, 1.0);
        low += (random.between(-1, 1) - low) * open;
        lower += (low - lower) * open;
        // A darker filter lets less noise through, so the factor grows to make up for it: 1.5 when
        // fully open, 7.5 at 0.04.
        return lower * envelope(t) * (1.5 / std::sqrt(open));
    });
}

void thump(Wave& wave, double at, double from, double to, double length, double loud)
{
    double turns = 0;
    add(wave, at, length, loud, [&, turns](double t) mutable {
        // Adds up the turns sample by sample, because the frequency glides and sine(f * t) would
        // then give a wrong pitch. From 150 to 48 Hz, it has come down to about 59 Hz after 0.1 s.
        turns += (to + (from - to) * std::exp(-t * 22)) / rate;
        return sine(turns) * std::exp(-t * 5 / length);
    });
}

// --- effects ---

using Effect = void (*)(Wave&);
// Links a word in a file name to a recipe. The length is in seconds and decides where soundFor()
// cuts the sound; the recipe itself writes from time 0 into a silent wave.
struct NamedEffect {
    std::string_view word;
    double length;
    Effect make;
};

void click(Wave& w) { pluck(w, 0, 24, 0.5, 0.12), pluck(w, 0.02, 31, 0.35, 0.12); }
void opening(Wave& w) { pluck(w, 0, 12, 0.4, 0.3), pluck(w, 0.06, 19, 0.4, 0.3), pluck(w, 0.12, 24, 0.4, 0.35); }
void closing(Wave& w) { pluck(w, 0, 24, 0.4, 0.25), pluck(w, 0.06, 17, 0.4, 0.25); }
void refusal(Wave& w) { pluck(w, 0, 5, 0.5, 0.25), pluck(w, 0.12, 1, 0.5, 0.3); }
void coins(Wave& w) { bell(w, 0, 35, 0.4, 0.5), bell(w, 0.06, 40, 0.4, 0.6), bell(w, 0.13, 43, 0.25, 0.5); }
void sword(Wave& w)
{
    // The noise grows brighter and peaks in the middle, at 0.11 s, just before the bell adds the
    // ring of metal.
    hiss(w, 0, 0.22, 0.7, [](double t) { return 0.25 + t * 2.4; }, [](double t) { return std::sin(std::min(1.0, t / 0.22) * M_PI); });
    bell(w, 0.13, 38, 0.12, 0.35);
}
void arrow(Wave& w) { hiss(w, 0, 0.28, 0.7, [](double t) { return 0.7 - t * 1.8; }, [](double t) { return std::exp(-t * 9); }), pluck(w, 0, 3, 0.3, 0.18); }
void fire(Wave& w) { thump(w, 0, 150, 48, 0.5, 0.5), hiss(w, 0, 0.8, 0.8, [](double t) { return 0.3 - t * 0.26; }, [](double t) { return std::exp(-t * 4); }); }
void ice(Wave& w)
{
    // The remainder scatters the notes instead of letting them climb: 38, 43, 48, 41, 46, 39.
    for (int i = 0; i < 6; ++i)
        bell(w, i * 0.045, 38 + i * 5 % 12, 0.2, 0.5);
}
void heal(Wave& w)
{
    constexpr std::array notes{12, 16, 19, 24, 28};
    for (std::size_t i = 0; i < notes.size(); ++i)
        bell(w, static_cast<double>(i) * 0.08, notes[i], 0.28, 0.8);
}
void thunder(Wave& w)
{
    hiss(w, 0, 0.15, 0.8, [](double) { return 0.8; }, [](double t) { return std::exp(-t * 24); });
    // The rumble after the crack: sine(t * 9) makes its loudness waver nine times a second between
    // 40% and 100% of the fading level.
    hiss(w, 0.05, 1.1, 1.0, [](double t) { return 0.09 - t * 0.05; }, [](double t) { return std::exp(-t * 2.6) * (0.7 + 0.3 * sine(t * 9)); });
}
void roar(Wave& w)
{
    // As f itself falls and is multiplied by t, the pitch heard drops twice as fast as f, from 92
    // to 44 Hz. The wavering at 27 times a second makes the growl.
    add(w, 0, 0.8, 0.4, [](double t) { const double f = 92 - 30 * t; return (sine(f * t) + 0.6 * sine(2.02 * f * t) + 0.4 * sine(3.1 * f * t)) * std::sin(std::min(1.0, t / 0.8) * M_PI) * (0.75 + 0.25 * sine(t * 27)); });
    hiss(w, 0, 0.8, 0.35, [](double) { return 0.12; }, [](double t) { return std::sin(std::min(1.0, t / 0.8) * M_PI); });
}
void hurt(Wave& w) { thump(w, 0, 210, 80, 0.2, 0.7), hiss(w, 0, 0.1, 0.5, [](double) { return 0.35; }, [](double t) { return std::exp(-t * 30); }); }
void death(Wave& w) { thump(w, 0, 170, 40, 0.6, 0.6), pluck(w, 0.05, 0, 0.3, 0.5), pluck(w, 0.2, -5, 0.3, 0.6); }
void victory(Wave& w)
{
    constexpr std::array notes{12, 12, 12, 16, 19, 16, 24};
    // Start times in seconds, one for each note above, so both arrays must stay equally long.
    constexpr std::array times{0.0, 0.14, 0.28, 0.42, 0.66, 0.9, 1.04};
    // Each note sounds with a softer fifth above and octave below; voice 0 is the tune itself. The
    // last note starts at 1.04 s and rings 1.4 s, which fits into the 2.6 s in the table.
    for (std::size_t i = 0; i < notes.size(); ++i)
        for (const int voice : {0, 7, -12})
            pluck(w, times[i], notes[i] + voice, voice ? 0.14 : 0.3, i + 1 == notes.size() ? 1.4 : 0.5);
}
void defeat(Wave& w)
{
    constexpr std::array notes{12, 10, 8, 5};
    // Notes start every 0.38 s but last 0.7 s or more, so they flow into each other.
    for (std::size_t i = 0; i < notes.size(); ++i)
        pad(w, static_cast<double>(i) * 0.38, notes[i], 0.4, 0.7), pluck(w, static_cast<double>(i) * 0.38, notes[i] - 12, 0.25, 0.8);
}
void chest(Wave& w)
{
    thump(w, 0, 180, 90, 0.18, 0.5);
    for (int i = 0; i < 7; ++i)
        bell(w, 0.16 + i * 0.05, 24 + std::array{0, 4, 7, 12, 16, 19, 24}[static_cast<std::size_t>(i)], 0.22, 0.8);
}
void levelUp(Wave& w)
{
    // Each bell doubles its plucked note an octave higher, so the two lists must be changed
    // together.
    for (int i = 0; i < 5; ++i)
        pluck(w, i * 0.07, std::array{12, 16, 19, 24, 31}[static_cast<std::size_t>(i)], 0.28, 0.7), bell(w, i * 0.07, std::array{24, 28, 31, 36, 43}[static_cast<std::size_t>(i)], 0.12, 0.7);
}

// The order matters, because the first word found in the name wins: "open_chest" becomes
// opening(), not chest(). Adding or moving entries can also change the sound of names without a
// known word, which are assigned by position.
constexpr NamedEffect effects[] = {{"anniu", 0.2, click}, {"click", 0.2, click}, {"button", 0.2, click}, {"guanbi", 0.35, closing}, {"close", 0.35, closing},
    {"dakai", 0.5, opening}, {"open", 0.5, opening}, {"cuowu", 0.45, refusal}, {"error", 0.45, refusal}, {"jinbi", 0.7, coins}, {"coin", 0.7, coins}, {"gold", 0.7, coins},
    {"sword", 0.5, sword}, {"jian", 0.5, sword}, {"dao", 0.5, sword}, {"zhan", 0.5, sword}, {"slash", 0.5, sword}, {"arrow", 0.35, arrow}, {"sheji", 0.35, arrow},
    {"fire", 0.9, fire}, {"huo", 0.9, fire}, {"baozha", 0.9, fire}, {"ice", 0.8, ice}, {"bing", 0.8, ice}, {"frost", 0.8, ice}, {"heal", 1.2, heal}, {"zhiliao", 1.2, heal},
    {"thunder", 1.2, thunder}, {"lei", 1.2, thunder}, {"lightning", 1.2, thunder}, {"roar", 0.85, roar}, {"hou", 0.85, roar}, {"hurt", 0.25, hurt}, {"hit", 0.25, hurt},
    {"dead", 0.9, death}, {"death", 0.9, death}, {"siwang", 0.9, death}, {"victory", 2.6, victory}, {"shengli", 2.6, victory}, {"defeat", 2.2, defeat}, {"shibai", 2.2, defeat},
    {"box", 1.3, chest}, {"chest", 1.3, chest}, {"xiangzi", 1.3, chest}, {"baoxiang", 1.3, chest}, {"levelup", 1.1, levelUp}, {"shengji", 1.1, levelUp}};

// --- music ---

struct Mood {
    double beat; // seconds
    // One root for each bar in semitones as for pitch(), repeated every four bars.
    std::array<int, 4> roots;
    bool minor;
    // Loudness of the drums; 0 leaves them out.
    double drums;
};

// Tests the groups from top to bottom, so "boss_battle" gets the faster boss mood.
Mood moodOf(std::string_view name)
{
    const auto says = [name](std::initializer_list<std::string_view> words) {
        for (const std::string_view word : words)
            if (name.find(word) != name.npos)
                return true;
        return false;
    };
    if (says({"boss"}))
        return {0.36, {-12, -14, -9, -7}, true, 0.5};
    if (says({"battle", "zhandou", "fight", "war"}))
        return {0.40, {-9, -14, -12, -7}, true, 0.38};
    if (says({"login", "denglu", "loading"}))
        return {0.62, {-12, -5, -3, -7}, false, 0};
    if (says({"map", "guanka", "dungeon"}))
        return {0.5, {-7, -12, -10, -5}, false, 0.12};
    return {0.55, {-12, -7, -3, -5}, false, 0.06};
}

// Sixteen bars: broken chords, a soft bed, a bass and a tune that wanders and comes home.
Wave music(std::string_view name)
{
    const Mood mood = moodOf(name);
    constexpr int bars = 16;
    // Exactly 16 bars, so that the end meets the start in time when the music loops: 35.2 s at
    // 0.55 s a beat.
    Wave wave(static_cast<std::size_t>(mood.beat * 4 * bars * rate));
    base::Random random(trait(0, name, 100000) + 1);
    // Five notes to the octave, in semitones.
    const std::array scale = mood.minor ? std::array{0, 3, 5, 7, 10} : std::array{0, 2, 4, 7, 9};
    // Position of the tune in the scale, counted on through the octaves: step 7 in major is
    // scale[2] + 12 = 16.
    int step = 5;
    for (int bar = 0; bar < bars; ++bar) {
        const double start = bar * mood.beat * 4;
        const int root = mood.roots[static_cast<std::size_t>(bar % 4)], third = mood.minor ? 3 : 4;
        // The chord lasts 4.4 beats, so it overlaps the next bar and leaves no gap.
        for (const int note : {0, third, 7})
            pad(wave, start, root + 12 + note, 0.07, mood.beat * 4.4);
        pluck(wave, start, root - 12, 0.2, mood.beat * 3);
        pluck(wave, start + mood.beat * 2, root - 12 + (bar % 2 ? 7 : 0), 0.15, mood.beat * 2);
        for (int eighth = 0; eighth < 8; ++eighth)
            pluck(wave, start + eighth * mood.beat / 2, root + 12 + std::array{0, 7, 12, third + 12}[static_cast<std::size_t>(eighth % 4)], 0.055, 0.7);
        // Lengths of 0.5, 1 and 2 add up exactly in a double. A note may last beyond the bar, but
        // the next bar still starts on its own beat.
        for (double beat = 0; beat < 4;) {
            const double length = random.chance(0.4) ? 0.5 : random.chance(0.6) ? 1 : 2;
            // The lower limit keeps the step positive, as the index into the scale needs, and both
            // limits hold the tune within about two octaves.
            step = std::clamp(step + static_cast<int>(random.whole(-2, 2)), 2, 11);
            if (bar % 8 == 7 && beat >= 2)
                step = 5; // home
            // Otherwise there is a rest: time moves on and the step keeps its new value.
            if (random.chance(0.82))
                bell(wave, start + beat * mood.beat, scale[static_cast<std::size_t>(step % 5)] + 12 * (step / 5), 0.11, 1.2);
            beat += length;
        }
        for (int beat = 0; beat < 4 && mood.drums > 0; ++beat) {
            if (beat % 2 == 0)
                thump(wave, start + beat * mood.beat, 130, 52, 0.3, mood.drums);
            // Falls halfway between beats, while the thump marks the first and third beat.
            hiss(wave, start + (beat + 0.5) * mood.beat, 0.09, mood.drums * 0.5, [](double) { return 0.75; }, [](double t) { return std::exp(-t * 50); });
        }
    }
    return wave;
}

std::string wavFile(const Wave& wave, double loudest)
{
    // Starts above zero, so that a silent wave does not lead to a division by zero.
    float peak = 1e-6f;
    for (const float sample : wave)
        peak = std::max(peak, std::abs(sample));
    // Writes the lowest byte first, as WAV requires: 22050 in two bytes is 0x22, 0x56.
    const auto number = [](std::string& to, std::uint32_t value, int bytes) {
        for (int i = 0; i < bytes; ++i)
            to += static_cast<char>(value >> (8 * i));
    };
    const auto size = static_cast<std::uint32_t>(wave.size() * 2);
    std::string file = "RIFF";
    // The size after these first eight bytes: the remaining 36 bytes of the header and the
    // samples.
    number(file, 36 + size, 4);
    file += "WAVEfmt ";
    number(file, 16, 4);
    number(file, 1, 2); // plain samples
    number(file, 1, 2); // one channel
    number(file, rate, 4);
    number(file, rate * 2, 4);
    number(file, 2, 2);
    number(file, 16, 2);
    file += "data";
    number(file, size, 4);
    // The loudest sample becomes loudest * 32000, for example 22400 for 0.7, so values of loudest
    // up to 1 stay within 16 bits.
    for (const float sample : wave)
        number(file, static_cast<std::uint16_t>(static_cast<std::int16_t>(sample / peak * loudest * 32000)), 2);
    return file;
}

} // namespace

std::string soundFor(std::string_view path)
{
    // Without a slash, npos + 1 wraps to 0 and the whole path is the name.
    const std::string_view name = path.substr(path.rfind('/') + 1);
    if (path.find("music/") != path.npos)
        return wavFile(music(name), 0.75);
    const NamedEffect* chosen = nullptr;
    for (const NamedEffect& one : effects)
        if (name.find(one.word) != name.npos) {
            chosen = &one;
            break;
        }
    // Derives the entry from the name, so an unknown name also keeps one sound.
    if (!chosen)
        chosen = &effects[trait(0, name, std::size(effects))];
    // Longer than each recipe needs, so that add() does not wrap a fading end round to the start.
    Wave wave(static_cast<std::size_t>(4 * rate)); // room for everything to fade
    chosen->make(wave);
    wave.resize(static_cast<std::size_t>((chosen->length + 0.4) * rate));
    // Fades the last tenth of a second down to zero, in case the cut above went through a sound
    // that was still ringing.
    for (std::size_t left = 0; left < rate / 10; ++left)
        wave[wave.size() - 1 - left] *= static_cast<float>(left) / (rate / 10);
    return wavFile(wave, 0.7);
}

} // namespace standin

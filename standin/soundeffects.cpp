/*
 * Generates short sound effects by name, as the contents of a WAV file. The name leads to a
 * recipe, whose function fills a mix through a SoundBuilder; the mix is then written with the
 * recipe's reverb and target loudness. The functions layer a few building blocks, such as moving
 * air, thuds and struck metal, with notes of instruments, and each layer has its own start time in
 * seconds. Loudness values inside a function therefore serve to balance its layers. The generators
 * of noise get their seeds from the request or from constants, so the same request leads to the
 * same sound.
 */
#include "standin/soundeffects.h"

#include "standin/instruments.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace standin {

namespace {

// The notes of all cheerful sounds, in semitones above `tonicNote`. They begin like the melody of the title music.
constexpr std::array motifNotes{0, 4, 7, 11, 12, 16, 19};
// Notes count semitones, so `tonicNote + 7` is a fifth higher and `tonicNote - 12` an octave
// lower.
constexpr int tonicNote = 74; // the note D, because the title music is in D major

// Gives the functions of the recipes one place to put their layers. It refers to the mix and the
// request without owning them, so both have to live longer than the builder.
class SoundBuilder {
public:
    // The seed depends on the variation alone. All random layers of a sound draw from this one
    // generator, so an additional draw changes everything random that comes after it.
    SoundBuilder(Mix& mix, const SoundRequest& request)
        : soundRequest(request), noise(request.variation * 31 + 7), mix_(mix)
    {
        constexpr std::array tunings{1.0, 1.09, 0.92};
        pitchFactor = tunings[request.variation % 3];
    }

    void add(double at, const Wave& sound, double loudness, double pan = 0, double reverbShare = 0.2)
    {
        mix_.add(at, sound, {loudness, pan, reverbShare});
    }
    // Plays a note with the instrument's own loudness, position and reverb, the last two reduced
    // to 0.4 and 0.6 of their value. The name has to be a known instrument, because the result of
    // the lookup is dereferenced without a test. For percussion, `note` is passed on as it is and
    // does not stand for a pitch.
    void play(std::string_view instrumentName, double at, int note, double loudness, double length = 0.2,
        double force = 0.6)
    {
        // The function needs its namespace here, because the new variable has the same name and
        // already hides it in its own initialiser.
        const Instrument& instrument = *standin::instrument(instrumentName);
        add(at, instrument.play(instrument.isPercussion ? note : pitch(note), length, force),
            loudness * instrument.loudness * 2, instrument.pan * 0.4, instrument.reverbShare * 0.6);
    }

    // Like play(), but the note fades out early, as if a hand stopped the string.
    void playDamped(std::string_view instrumentName, double at, int note, double loudness, double length)
    {
        const Instrument& instrument = *standin::instrument(instrumentName);
        Wave sound = instrument.play(pitch(note), length, 0.6);
        // An instrument can ring for longer than `length`, so the rest is cut off. The fade takes
        // the last 70 percent: a note of 0.11 seconds begins to fade after 0.033 seconds, which
        // avoids a click at the cut.
        sound.resize(std::min(sound.size(), samples(length)));
        fadeInAndOut(sound, 0, length * 0.7);
        add(at, sound, loudness * instrument.loudness * 2, 0, 0.15);
    }

    const SoundRequest& soundRequest;
    Noise noise;
    // A random-looking factor for the pitch of noises such as blows; notes do not use it, because they would be out of
    // tune.
    double pitchFactor;

private:
    Mix& mix_;
};

// --- building blocks ---

// Makes the sound of moving air: noise through a filter that slides from one frequency to another. `peak` says when it
// is loudest, from 0 (start) to 1 (end).
Wave whoosh(SoundBuilder& s, double length, double from, double to, double q, double peak)
{
    Wave made(samples(length));
    Filter opening, second;
    for (std::size_t i = 0; i < made.size(); ++i) {
        const double part = static_cast<double>(i) / static_cast<double>(made.size());
        // New coefficients every 32 samples are enough for a smooth slide and save most of the
        // work. Only the coefficients are copied, so the filters keep their running state and do
        // not click. The slide is even in pitch, not in hertz: from 500 to 1500 it passes 866
        // halfway.
        if (i % 32 == 0) {
            const Filter shape = Filter::bandPass(from * std::pow(to / from, part), q);
            opening.copyCoefficients(shape), second.copyCoefficients(shape);
        }
        // Rises from 0 to 1 at `peak` and falls back to 0 at the end, so a whoosh needs no further
        // fade. Both 0 and 1 are allowed for `peak`, because the branch that would divide by zero
        // is then not reached.
        const double swell = part < peak ? part / peak : (1 - part) / (1 - peak);
        // A higher `q` lets a narrower band of the noise through, which is quieter; the square
        // root makes up for that.
        made[i] = second(opening(s.noise())) * static_cast<float>(swell * swell * 2.2 * std::sqrt(q));
    }
    return made;
}

// Makes a dull blow: a tone that drops quickly in pitch, and a short burst of muffled noise for
// the moment of contact, whose strength is `slap`. The noise has a fixed seed and leaves the
// builder's generator untouched, so equal arguments give equal thuds.
Wave thud(double from, double to, double length, double slap = 0.3)
{
    Wave made(samples(length));
    Noise noise(9);
    Filter dull = Filter::lowPass(1300);
    double turns = 0;
    for (std::size_t i = 0; i < made.size(); ++i) {
        const double t = static_cast<double>(i) / rate;
        // Adds up the turns sample by sample, because the frequency changes all the time. After
        // 0.1 seconds only 7 percent of the drop is left: a thud from 220 to 90 has reached about
        // 100.
        turns += (to + (from - to) * std::exp(-t * 26)) / rate;
        const double body = std::exp(-t * 5.5 / length);
        // Small loudspeakers cannot play the deep tone, so an overtone is added that they can play.
        const float deep = (sine(turns) + 0.5f * sine(turns * 2.02)) * static_cast<float>(body * 2.2);
        // Dividing by 1 plus its own size bends the tone softly below 1.1, however loud it is.
        // This adds overtones and makes the blow denser without hard clipping.
        made[i] = deep / (1 + std::abs(deep)) * 1.1f + dull(noise()) * static_cast<float>(slap * 4 * std::exp(-t * 45));
    }
    fadeInAndOut(made, 0.001, length * 0.3);
    return made;
}

// Adds many short sounds, such as sparks or leaves, which become rarer and softer. `grain` generates one such sound.
template <class Grain>
void scatter(SoundBuilder& s, double from, double length, int count, double loudness, Grain grain)
{
    for (int i = 0; i < count; ++i) {
        // Squaring `part` crowds the sounds towards the start: half of the range of `part` falls
        // into the first quarter of the time. The same value lowers the loudness to 30 percent at
        // the end. `grain` is called anew for each sound, so no two have to be alike.
        const double part = s.noise.between(0, 1);
        s.add(from + part * part * length, grain(), loudness * (1 - 0.7 * part) * s.noise.between(0.5, 1),
            s.noise.between(-0.7, 0.7), 0.3);
    }
}

// Makes a crackle of 4 to 16 milliseconds from filtered noise. It is used for fire, ice and
// electricity, but also for crumbs and clapping hands.
Wave spark(SoundBuilder& s)
{
    Wave made(samples(s.noise.between(0.004, 0.016)));
    Filter small = Filter::bandPass(s.noise.between(700, 2600), 1.2);
    for (std::size_t i = 0; i < made.size(); ++i)
        made[i] = small(s.noise()) * 3;
    fadeInAndOut(made, 0.0005, 0.004);
    return made;
}

Wave steel(double frequency, double ring)
{
    // The overtones are not whole multiples of the frequency, which is what makes a tone sound
    // like metal instead of a string. The higher ones die away sooner, so the sound is bright at
    // first and then mellow.
    const Tone tones[] = {{1, 0.5, ring}, {2.32, 0.34, ring * 0.7}, {3.87, 0.2, ring * 0.45}, {5.21, 0.1, ring * 0.3}};
    Wave made = generateStruck(frequency, tones, ring);
    fadeInAndOut(made, 0.001, ring * 0.3);
    return made;
}

Wave glass(double frequency, double ring)
{
    // Compared with steel(), there are fewer overtones and they are weaker and shorter, which
    // leaves a purer tone.
    const Tone tones[] = {{1, 0.6, ring}, {2.61, 0.2, ring * 0.4}, {4.3, 0.07, ring * 0.2}};
    Wave made = generateStruck(frequency, tones, ring);
    fadeInAndOut(made, 0.001, ring * 0.3);
    return made;
}

Wave rock(SoundBuilder& s, double frequency, double length)
{
    // The lowest tones lie close together, at 1 and 1.43, so no clear note is heard. The noise
    // that is added below fades within a few hundredths of a second and gives the impact its grit.
    const Tone tones[] = {
        {1, 0.6, length}, {1.43, 0.5, length * 0.7}, {2.27, 0.3, length * 0.4}, {3.6, 0.2, length * 0.2}};
    Wave made = generateStruck(frequency, tones, length);
    Filter grit = Filter::lowPass(1600);
    for (std::size_t i = 0; i < made.size(); ++i)
        made[i] += grit(s.noise()) * static_cast<float>(1.2 * std::exp(-static_cast<double>(i) / rate * 40));
    fadeInAndOut(made, 0.001, length * 0.3);
    return made;
}

// --- touches ---

void tap(SoundBuilder& s)
{
    s.playDamped("marimba", 0, tonicNote, 0.6, 0.11), s.playDamped("marimba", 0.028, tonicNote + 7, 0.5, 0.12);
    s.play("wood", 0, 1, 0.16);
}
void start(SoundBuilder& s)
{
    s.add(0, thud(220, 90, 0.25), 0.5);
    for (int i = 0; i < 4; ++i) {
        const int note = tonicNote + motifNotes[static_cast<std::size_t>(i)];
        s.play("harp", i * 0.055, note - 12, 0.5), s.play("celesta", 0.03 + i * 0.055, note, 0.4);
    }
}
// The harp rises by a fifth, from 5 semitones below the tonic to 2 above it. close() plays the
// same two notes in the opposite order.
void confirm(SoundBuilder& s)
{
    s.add(0, thud(260, 130, 0.12), 0.45), s.play("harp", 0, tonicNote - 5, 0.55);
    s.play("harp", 0.05, tonicNote + 2, 0.5), s.play("marimba", 0.05, tonicNote + 14, 0.3);
}
void open(SoundBuilder& s)
{
    s.add(0, whoosh(s, 0.16, 500, 1500, 0.8, 0.4), 0.25, -0.2);
    for (int i = 0; i < 3; ++i)
        s.play("harp", 0.02 + i * 0.045, tonicNote + motifNotes[static_cast<std::size_t>(i)] - 5, 0.45);
}
void close(SoundBuilder& s)
{
    s.add(0, whoosh(s, 0.14, 1300, 450, 0.8, 0.3), 0.25, 0.2);
    s.play("harp", 0.01, tonicNote + 2, 0.42), s.play("harp", 0.06, tonicNote - 5, 0.42), s.play("wood", 0.1, 0, 0.3);
}
void wind(SoundBuilder& s)
{
    s.add(0, whoosh(s, 1.7, 260, 800, 1.1, 0.45), 0.8, -0.5, 0.4);
    s.add(0.25, whoosh(s, 1.5, 900, 320, 1.6, 0.4), 0.5, 0.5, 0.4);
}
void knock(SoundBuilder& s) { s.play("wood", 0, 0, 0.6), s.add(0, thud(190, 120, 0.1, 0.15), 0.4, 0, 0.15); }
void page(SoundBuilder& s)
{
    s.add(0, whoosh(s, 0.2, 1500, 3400, 0.6, 0.65), 0.4, -0.3);
    s.add(0.15, whoosh(s, 0.09, 2800, 1200, 0.6, 0.15), 0.4, 0.3);
}
void coin(SoundBuilder& s)
{
    // The second piece of metal rings 1.335 times as high, about a fourth above the first. The
    // frequencies are written directly, so `pitchFactor` can vary them without disturbing a
    // melody.
    const double f = 1760 * s.pitchFactor;
    s.add(0, steel(f, 0.28), 0.4, -0.15), s.add(0.055, steel(f * 1.335, 0.4), 0.4, 0.15);
    s.add(0.13, steel(f * 1.12, 0.3), 0.16, 0.3);
}
void chest(SoundBuilder& s)
{
    // The lid comes first, and the seven notes of the motif start at 0.28 seconds. The last of
    // them begins at 0.61, while the glitter that starts at 0.5 is already sounding.
    s.add(0, rock(s, 150, 0.12), 0.45), s.play("wood", 0.02, 0, 0.5);
    // The hinge creaks.
    const VoiceShape hinge{.vowels = "eo", .size = 0.9, .breath = 0.2, .rough = 0.6};
    s.add(0.08, generateVoice(hinge, {190, 240, 210}, 0.2, 0.04, 0.08), 0.10);
    for (int i = 0; i < 7; ++i) {
        const int note = tonicNote + motifNotes[static_cast<std::size_t>(i)];
        s.play("celesta", 0.28 + i * 0.055, note, 0.6), s.play("harp", 0.28 + i * 0.055, note - 12, 0.45);
    }
    s.add(0.25, whoosh(s, 0.8, 2200, 4200, 0.7, 0.35), 0.12);
    scatter(s, 0.5, 0.7, 8, 0.08, [&] { return steel(s.noise.between(2200, 3400), 0.2); });
}
void falls(SoundBuilder& s)
{
    // The air is loudest at 0.21 seconds, and the impact follows at 0.28, just before the whoosh
    // ends.
    s.add(0, whoosh(s, 0.3, 1400, 300, 0.9, 0.7), 0.3), s.add(0.28, rock(s, 190, 0.3), 0.9);
    s.add(0.28, thud(190, 78, 0.3), 0.7), s.play("wood", 0.42, 0, 0.4);
}
void slides(SoundBuilder& s) { s.add(0, whoosh(s, 0.26, 350, 900, 0.9, 0.5), 0.6, -0.4), s.play("wood", 0.24, 1, 0.4); }
void star(SoundBuilder& s)
{
    // Each further star takes the next note of the motif, so stars that are awarded in turn play
    // the melody: star 3 has index 2 and sounds 7 semitones above the tonic. Numbers outside 1 to
    // 7 are moved to the nearest end, which keeps the index valid.
    const int third = motifNotes[static_cast<std::size_t>(std::clamp(s.soundRequest.number, 1, 7) - 1)];
    s.add(0, thud(240, 120, 0.16), 0.4);
    s.play("bell", 0, tonicNote + third, 0.75), s.play("celesta", 0, tonicNote + 12 + third, 0.7);
    s.play("harp", 0.01, tonicNote - 12 + third, 0.6);
    scatter(s, 0.03, 0.35, 6, 0.07, [&] { return glass(s.noise.between(2300, 3600), 0.25); });
}
void reward(SoundBuilder& s)
{
    constexpr std::array steps{0, 2, 4};
    // Plays the motif's notes 0, 7 and 12, moved up by 5 semitones, each on the celesta and an
    // octave lower on the harp.
    for (std::size_t i = 0; i < 3; ++i)
        for (const int octave : {0, -12})
            s.play(octave ? "harp" : "celesta", static_cast<double>(i) * 0.09,
                tonicNote + 5 + motifNotes[static_cast<std::size_t>(steps[i])] + octave, 0.55);
    s.play("tambourine", 0.18, 1, 0.3);
}
void upgrade(SoundBuilder& s)
{
    // The whoosh swells until 0.425 seconds, so that it leads straight into the thud and the chord
    // at 0.45.
    s.add(0, whoosh(s, 0.5, 400, 2400, 1.2, 0.85), 0.4);
    for (int i = 0; i < 5; ++i)
        s.play("harp", 0.08 + i * 0.075, tonicNote - 12 + motifNotes[static_cast<std::size_t>(i)], 0.5);
    s.add(0.45, thud(200, 75, 0.4), 0.7);
    for (const int tone : {0, 7, 12, 16})
        s.play("bell", 0.45, tonicNote + tone, 0.35), s.play("celesta", 0.46, tonicNote + 12 + tone, 0.25);
}
void hero(SoundBuilder& s)
{
    s.add(0, thud(240, 95, 0.3, 0.8), 0.6), s.add(0, whoosh(s, 0.4, 3000, 900, 0.8, 0.05), 0.3);
    for (int i = 0; i < 4; ++i) {
        const int note = tonicNote + motifNotes[static_cast<std::size_t>(i)];
        s.play("harp", 0.05 + i * 0.07, note - 12, 0.6), s.play("bell", 0.05 + i * 0.07, note, 0.5);
    }
    s.play("choir", 0.05, tonicNote - 12, 0.5, 0.8), s.play("choir", 0.05, tonicNote - 5, 0.5, 0.8);
}
void combine(SoundBuilder& s)
{
    // The two parts ring on the left and on the right, and then the thud in the middle joins them.
    s.add(0, steel(620 * s.pitchFactor, 0.25), 0.35, -0.5), s.add(0.14, steel(780 * s.pitchFactor, 0.25), 0.35, 0.5);
    s.add(0.3, thud(230, 90, 0.25), 0.6), s.play("bell", 0.3, tonicNote + 7, 0.5);
    s.play("celesta", 0.33, tonicNote + 12, 0.5);
}
// Makes the sound for an action that is refused. Each note is also played an octave higher, because the loudspeaker of
// a phone cannot play the low one.
void refusal(SoundBuilder& s)
{
    s.playDamped("marimba", 0, tonicNote - 2, 0.8, 0.16), s.playDamped("marimba", 0.11, tonicNote - 5, 0.8, 0.28);
    s.playDamped("marimba", 0, tonicNote + 10, 0.6, 0.12), s.playDamped("marimba", 0.11, tonicNote + 7, 0.6, 0.2);
    s.play("wood", 0, 0, 0.4), s.play("wood", 0.11, 0, 0.4), s.add(0.11, thud(170, 110, 0.14, 0.1), 0.35);
}
void message(SoundBuilder& s)
{
    s.play("celesta", 0, tonicNote + 7, 0.6), s.play("celesta", 0.11, tonicNote + 12, 0.6);
    s.play("marimba", 0.11, tonicNote, 0.3);
}
void equip(SoundBuilder& s)
{
    s.add(0, whoosh(s, 0.1, 700, 1600, 0.8, 0.5), 0.25);
    s.add(0.07, steel(940 * s.pitchFactor, 0.22), 0.3), s.add(0.07, thud(300, 150, 0.12), 0.5);
    s.add(0.12, steel(1410 * s.pitchFactor, 0.18), 0.14);
}
void card(SoundBuilder& s)
{
    s.add(0, whoosh(s, 0.11, 900, 2600, 0.7, 0.6), 0.5), s.add(0.09, thud(260, 170, 0.07, 0.5), 0.5);
}
void tick(SoundBuilder& s)
{
    // Each variation is 2 semitones higher than the one before, so a row of ticks can climb.
    const int note = tonicNote - 5 + static_cast<int>(s.soundRequest.variation) * 2;
    s.playDamped("marimba", 0, note, 0.4, 0.05), s.play("wood", 0, 1, 0.12);
}
// Makes the sound of a gate that opens. It is short, because the screen that plays it closes soon, which stops the
// screen's sounds.
void gate(SoundBuilder& s)
{
    s.add(0, rock(s, 130, 0.2), 0.8), s.add(0.02, whoosh(s, 0.32, 160, 420, 0.8, 0.4), 0.9, 0, 0.2);
    s.add(0.2, rock(s, 105, 0.2), 0.6);
    s.play("harp", 0.01, tonicNote - 12, 0.7), s.play("harp", 0.06, tonicNote - 5, 0.7);
    s.play("harp", 0.11, tonicNote - 1, 0.6);
}
void eats(SoundBuilder& s)
{
    const VoiceShape mouth{.vowels = "ea", .size = 0.9, .breath = 0.85};
    // Three bites, 0.17 seconds apart. Each is a breathy voice with a few sparks as the crunch.
    for (int i = 0; i < 3; ++i) {
        s.add(i * 0.17, generateVoice(mouth, {200, 180}, 0.09, 0.01, 0.05), 0.5);
        scatter(s, i * 0.17, 0.08, 7, 0.1, [&] { return spark(s); });
    }
    s.play("celesta", 0.55, tonicNote + 4, 0.4), s.play("celesta", 0.64, tonicNote + 7, 0.4);
}
void farBell(SoundBuilder& s)
{
    s.add(0, whoosh(s, 2.6, 300, 520, 1.4, 0.5), 0.35, -0.3, 0.4), s.play("bell", 0.7, tonicNote - 12, 0.6, 2);
    s.play("bell", 0.72, tonicNote - 5, 0.18, 2);
}

// --- blows ---

void blade(SoundBuilder& s)
{
    // The functions for blows and magic begin with this case: a cast sound is the swing or the
    // gathering of power, and what follows is the impact. Each cast branch returns, so the two
    // never mix in one sound.
    if (s.soundRequest.isCastSound) {
        s.add(0, whoosh(s, 0.26, 500 * s.pitchFactor, 2000 * s.pitchFactor, 1.1, 0.75), 0.7, -0.2);
        return s.add(0.05, steel(1320 * s.pitchFactor, 0.4), 0.08);
    }
    if (s.soundRequest.take == 2) { // version 2: the blade hits another blade
        s.add(0, whoosh(s, 0.06, 2400, 1200, 0.9, 0.4), 0.6), s.add(0.02, thud(330, 150, 0.1, 0.9), 0.4);
        // Higher tones are shorter and softer, and they are spread from left to right: the
        // positions are -0.5, -0.03 and 0.59.
        for (const double ring : {1.0, 1.47, 2.09})
            s.add(0.02, steel(720 * s.pitchFactor * ring, 0.5 / ring), 0.4 / ring, ring - 1.5);
        return;
    }
    if (s.soundRequest.take == 4) { // version 4: the blade slides along chain mail
        s.add(0, whoosh(s, 0.2, 1500 * s.pitchFactor, 3600, 2.2, 0.5), 0.9, -0.1);
        s.add(0.03, thud(240, 120, 0.14, 0.6), 0.5);
        // Six short rings, each 95 hertz higher and a little further to the right, trace the
        // blade's path.
        for (int i = 0; i < 6; ++i)
            s.add(0.02 + i * 0.024, steel(1150 * s.pitchFactor + i * 95, 0.09), 0.2, i * 0.1 - 0.3);
        return;
    }
    // The ordinary hit, for all other takes. The whoosh is loudest after 0.1 * 0.35 = 0.035
    // seconds, exactly when the thud and the first ring begin; a change to one of these times has
    // to be made in the others too.
    s.add(0, whoosh(s, 0.1, 2600 * s.pitchFactor, 900, 0.9, 0.35), 0.8);
    s.add(0.035, thud(270 * s.pitchFactor, 110, 0.16, 0.8), 0.6);
    s.add(0.035, steel(1040 * s.pitchFactor, 0.4), 0.34, 0.15);
    s.add(0.04, steel(1390 * s.pitchFactor, 0.28), 0.17, -0.2);
}
void blunt(SoundBuilder& s)
{
    if (s.soundRequest.isCastSound)
        return s.add(0, whoosh(s, 0.32, 220 * s.pitchFactor, 800, 1, 0.75), 0.9);
    s.add(0, thud(260 * s.pitchFactor, 84, 0.3, 1.1), 1), s.add(0.004, rock(s, 290 * s.pitchFactor, 0.14), 0.8);
    s.play("wood", 0.01, 0, 0.25);
}
void bow(SoundBuilder& s)
{
    if (s.soundRequest.isCastSound) { // the string of the bow is pulled back and released
        const VoiceShape pull{.vowels = "eo", .size = 0.8, .breath = 0.5, .rough = 0.5};
        // A rough voice with rising pitch serves as the creak of the string. It lasts 0.16
        // seconds, so the release at 0.17 follows it directly.
        s.add(0, generateVoice(pull, {150, 230}, 0.16, 0.06, 0.03), 0.14);
        s.play("lute", 0.17, 45 + static_cast<int>(s.soundRequest.variation) * 2, 0.9, 0.08, 1);
        return s.add(0.18, whoosh(s, 0.22, 3000, 1100, 1, 0.15), 0.5, 0.3);
    }
    s.add(0, whoosh(s, 0.07, 1200, 2600, 1, 0.8), 0.5);
    s.add(0.05, thud(310 * s.pitchFactor, 120, 0.13, 0.7), 0.9), s.play("wood", 0.05, 1, 0.45);
}

// --- schools of magic ---

void fire(SoundBuilder& s)
{
    if (s.soundRequest.isCastSound) {
        // While it is cast, the fire swells until 0.52 seconds. The burst further down does the
        // opposite: it is loudest after 0.045 seconds and then sinks to a low rumble.
        s.add(0, whoosh(s, 0.65, 180, 900 * s.pitchFactor, 0.8, 0.8), 0.9);
        return scatter(s, 0.1, 0.5, 22, 0.14, [&] { return spark(s); });
    }
    s.add(0, thud(200 * s.pitchFactor, 64, 0.45, 0.8), 0.8);
    s.add(0, whoosh(s, 0.75, 1300 * s.pitchFactor, 160, 0.5, 0.06), 1.3, -0.1, 0.3);
    s.add(0.05, whoosh(s, 0.5, 500, 240, 0.7, 0.2), 0.7, 0.3);
    scatter(s, 0.08, 0.8, 34, 0.18, [&] { return spark(s); });
}
void frost(SoundBuilder& s)
{
    constexpr std::array tones{0, 7, 14, 5, 12, 19, 10, 17};
    // Notes are moved by whole tones for each variation, because `pitchFactor` would put them out
    // of tune with the music. pitch() turns them into the frequencies that glass() expects.
    const int first = tonicNote + 5 + static_cast<int>(s.soundRequest.variation) * 2;
    if (s.soundRequest.isCastSound) {
        s.add(0, whoosh(s, 0.6, 1800, 3600, 1.6, 0.8), 0.3);
        // The ice grows: six notes, an octave lower than in the impact, become louder and move
        // from right to left.
        for (int i = 0; i < 6; ++i)
            s.add(i * 0.08, glass(pitch(first - 12 + tones[static_cast<std::size_t>(i)]), 0.5), 0.1 + 0.03 * i,
                0.5 - i * 0.2, 0.5);
        return;
    }
    s.add(0, rock(s, 640 * s.pitchFactor, 0.09), 0.6), s.add(0, thud(260, 110, 0.16, 0.7), 0.6);
    for (int i = 0; i < 8; ++i)
        s.add(0.01 + i * 0.034, glass(pitch(first + tones[static_cast<std::size_t>(i)]), 0.5), 0.2 - i * 0.014,
            i % 2 ? 0.5 : -0.5, 0.45);
    scatter(s, 0.02, 0.4, 18, 0.12, [&] { return spark(s); });
}
void lightning(SoundBuilder& s)
{
    if (s.soundRequest.isCastSound) { // before the lightning, a growing hum with sparks
        const VoiceShape hum{.vowels = "ie", .size = 0.8, .breath = 0.3, .rough = 0.9};
        s.add(0, generateVoice(hum, {110 * s.pitchFactor, 220 * s.pitchFactor}, 0.5, 0.3, 0.05), 0.5);
        return scatter(s, 0.05, 0.45, 20, 0.09, [&] { return spark(s); });
    }
    for (int i = 0; i < 4; ++i) // a thunderclap consists of several cracks
        s.add(i * s.noise.between(0.018, 0.04), whoosh(s, 0.07, 3400 * s.pitchFactor, 700, 0.5, 0.03), 1.1 - 0.2 * i,
            s.noise.between(-0.5, 0.5), 0.4);
    s.add(0.02, thud(140, 50, 0.4, 0.8), 0.8);
    // Two low whooshes, one for each side, roll on after the cracks and are the thunder's rumble.
    s.add(0.06, whoosh(s, 1.0, 420, 90, 0.6, 0.1), 1.4, 0.2, 0.4);
    s.add(0.2, whoosh(s, 0.7, 260, 110, 0.8, 0.3), 1.1, -0.4, 0.4);
}
void light(SoundBuilder& s)
{
    const int first = tonicNote - static_cast<int>(s.soundRequest.variation) * 2;
    if (s.soundRequest.isCastSound) {
        s.add(0, whoosh(s, 0.6, 1400, 3200, 1.8, 0.85), 0.25);
        for (int i = 0; i < 4; ++i)
            s.play("harp", i * 0.1, first - 12 + motifNotes[static_cast<std::size_t>(i)], 0.5);
        return;
    }
    s.add(0, thud(220, 100, 0.22), 0.5);
    // The delay grows with the pitch, up to 0.064 seconds for the highest note, so the chord is
    // spread slightly like a strummed one.
    for (const int tone : {0, 7, 11, 16})
        s.play("bell", 0.004 * tone, first + tone, 0.32), s.play("celesta", 0.004 * tone, first + 12 + tone, 0.32);
    s.add(0, whoosh(s, 0.5, 3400, 1500, 1.2, 0.05), 0.35);
}
void shadow(SoundBuilder& s)
{
    const double f = 82 * s.pitchFactor;
    if (s.soundRequest.isCastSound) {
        const VoiceShape moan{.vowels = "uou", .size = 1.5, .breath = 0.55, .rough = 0.3};
        const VoiceShape whisper{.vowels = "uu", .size = 1.4, .breath = 0.7};
        // The two voices begin at 2 and 2.12 times `f`. The small distance between them makes the
        // sound uneasy.
        s.add(0, generateVoice(moan, {f * 2, f * 2.1, f * 1.5}, 0.75, 0.5, 0.12), 0.9, -0.3, 0.5);
        return s.add(0, generateVoice(whisper, {f * 2.12, f * 1.6}, 0.75, 0.55, 0.1), 0.6, 0.4, 0.5);
    }
    s.add(0, thud(190 * s.pitchFactor, 62, 0.5, 0.6), 0.8);
    const VoiceShape groan{.vowels = "aou", .size = 1.5, .breath = 0.4, .rough = 0.5};
    s.add(0, generateVoice(groan, {f * 3, f * 1.4}, 0.6, 0.02, 0.4), 0.7, 0.2, 0.5);
    s.add(0.02, whoosh(s, 0.6, 900, 140, 1.2, 0.1), 0.8, -0.3, 0.5);
}
void nature(SoundBuilder& s)
{
    // Generates one leaf with its own length and its own slide, so the rustling that scatter()
    // builds from it does not repeat itself.
    const auto leaf = [&] {
        Wave made = whoosh(s, s.noise.between(0.03, 0.08), s.noise.between(1500, 2800),
            s.noise.between(1200, 2400), 1.2, 0.4);
        return made;
    };
    if (s.soundRequest.isCastSound) {
        scatter(s, 0, 0.6, 16, 0.5, leaf);
        s.play("flute", 0.05, tonicNote + static_cast<int>(s.soundRequest.variation) * 2, 0.35, 0.18);
        return s.play("flute", 0.24, tonicNote + 7, 0.4, 0.25);
    }
    s.add(0, thud(240 * s.pitchFactor, 95, 0.2, 0.5), 0.7), s.play("wood", 0, 0, 0.8), s.play("wood", 0.06, 1, 0.5);
    s.play("marimba", 0.02, tonicNote - 12, 0.6);
    scatter(s, 0.02, 0.6, 18, 0.6, leaf);
}
void heal(SoundBuilder& s)
{
    const int first = tonicNote - 5 + static_cast<int>(s.soundRequest.variation) * 2;
    if (s.soundRequest.isCastSound) {
        s.play("harp", 0, first - 12, 0.5), s.play("harp", 0.1, first - 5, 0.5), s.play("harp", 0.2, first, 0.5);
        return s.add(0, whoosh(s, 0.5, 700, 1500, 2, 0.7), 0.25);
    }
    for (int i = 0; i < 5; ++i) {
        // Skips the motif's fourth note: the indices 0, 1, 2, 4 and 5 give 0, 4, 7, 12 and 16,
        // which is a plain major chord.
        const int interval = motifNotes[static_cast<std::size_t>(i == 3 ? 4 : i == 4 ? 5 : i)];
        s.play("harp", i * 0.065, first + interval, 0.5);
        s.play("celesta", 0.03 + i * 0.065, first + 12 + interval, 0.35);
    }
    s.play("choir", 0, first - 12, 0.7, 0.5), s.play("choir", 0, first - 5, 0.5, 0.5);
}
void shield(SoundBuilder& s)
{
    if (s.soundRequest.isCastSound)
        return s.add(0, whoosh(s, 0.4, 300, 1100, 1.6, 0.8), 0.6), s.play("strings", 0, tonicNote - 19, 0.5, 0.3);
    s.add(0, thud(200 * s.pitchFactor, 88, 0.3), 0.7), s.add(0, steel(392 * s.pitchFactor, 0.8), 0.5, -0.3, 0.4);
    s.add(0.01, steel(523 * s.pitchFactor, 0.7), 0.32, 0.3, 0.4);
}
void roar(SoundBuilder& s)
{
    const double f = 92 * s.pitchFactor;
    const VoiceShape deep{.vowels = "oaau", .size = 1.7, .breath = 0.3, .rough = 0.9};
    const VoiceShape high{.vowels = "aaou", .size = 1.3, .breath = 0.5, .rough = 0.7};
    // Two voices with different mouths and slightly different lengths sound together, one deep and
    // one higher, so that the roar seems larger than a single throat.
    s.add(0, generateVoice(deep, {f * 0.8, f * 1.5, f * 1.3, f * 0.7}, 1.0, 0.08, 0.45), 1, -0.15, 0.4);
    s.add(0.01, generateVoice(high, {f * 1.2, f * 2.1, f * 1.7, f}, 0.9, 0.1, 0.45), 0.6, 0.3, 0.4);
    s.add(0, thud(120, 70, 0.5, 0.2), 0.3);
}
void summon(SoundBuilder& s)
{
    if (s.soundRequest.isCastSound) {
        s.add(0, whoosh(s, 0.8, 200, 1800, 1.2, 0.9), 0.8);
        // The pauses between the drums shrink from 0.3 to 0.2 and 0.15 seconds, which builds
        // tension until the summoned figure appears.
        s.play("drum", 0, 1, 0.5), s.play("drum", 0.3, 1, 0.6), s.play("drum", 0.5, 1, 0.7);
        return s.play("drum", 0.65, 2, 0.8);
    }
    s.play("deep", 0, 2, 0.8), s.add(0, whoosh(s, 0.9, 2200, 300, 0.7, 0.05), 0.6, 0, 0.4);
    for (const int tone : {0, 7, 11})
        s.play("bell", 0.02, tonicNote - 12 + tone, 0.5, 1);
}
void hurt(SoundBuilder& s)
{
    s.add(0, thud(290 * s.pitchFactor, 110, 0.17, 1.1), 1), s.add(0.005, whoosh(s, 0.08, 1400, 600, 0.8, 0.2), 0.5);
}

// --- birds, people and monsters ---

Wave bird(double from, double to)
{
    Wave made(samples(0.07));
    double turns = 0;
    for (std::size_t i = 0; i < made.size(); ++i) {
        turns += (from + (to - from) * static_cast<double>(i) / static_cast<double>(made.size())) / rate;
        made[i] = sine(turns) * 0.5f;
    }
    fadeInAndOut(made, 0.015, 0.04);
    return made;
}

// The sounds of a street in the morning, which play behind the music: birds, a smith far away, and people talking.
void town(SoundBuilder& s)
{
    // The latest bird begins at 10.5 seconds and the latest talker at 10.3, so everything ends
    // before the 11.5 seconds of the recipe. Low loudness and a large share of reverb make the
    // smith and the talkers seem far away.
    for (int i = 0; i < 9; ++i) {
        const double at = s.noise.between(0.2, 10.5), f = s.noise.between(2000, 2900);
        const double side = s.noise.between(-0.8, 0.8);
        for (int call = 0; call < 3; ++call)
            s.add(at + call * 0.13, bird(f, f * s.noise.between(0.85, 1.25)), 0.22, side, 0.5);
    }
    for (const double at : {1.6, 2.1, 2.6, 7.3, 7.8, 8.3})
        s.add(at, steel(880, 0.3), 0.05, 0.6, 0.7);
    for (int i = 0; i < 10; ++i) {
        const double f = s.noise.between(120, 260);
        const VoiceShape speaker{.vowels = i % 2 ? "aoe" : "eua", .size = f > 190 ? 0.86 : 1.0, .breath = 0.4};
        s.add(s.noise.between(0, 10.3), generateVoice(speaker, {f, f * 1.15, f * 0.9}, 0.5, 0.05, 0.2), 0.06,
            s.noise.between(-0.7, 0.7), 0.7);
    }
}

// Gives each speaker a lasting pitch that depends on the id: from 18 percent below the base to 18
// percent above it. A man with id 0 gets 125 * 0.82 = 102.5 hertz. `large` goes before `woman`.
double voicePitchOf(const SoundSource& source)
{
    return (source.large ? 90 : source.woman ? 215 : 125) * (1 + 0.045 * static_cast<double>(source.id % 9) - 0.18);
}
double mouthSizeOf(const SoundSource& source)
{
    // Uses the remainder by 5, while the pitch uses 9, so the combinations of voice and mouth
    // repeat only after 45 ids.
    return (source.large ? 1.25 : source.woman ? 0.86 : 1.0) * (0.94 + 0.03 * static_cast<double>(source.id % 5));
}

void death(SoundBuilder& s)
{
    // Only a person's cry uses this pitch; beasts and ghosts have pitches of their own. Each kind
    // returns from its own case.
    const double f = voicePitchOf(s.soundRequest.source) * s.pitchFactor;
    const auto fallDown = [&](double at, double heavy) {
        // The second, weaker thud is the body settling after it has hit the ground.
        s.add(at, thud(200, 78, 0.26, 1.1), heavy), s.add(at + 0.13, thud(170, 80, 0.14, 0.8), heavy * 0.4);
    };
    const VoiceShape person{.vowels = "aou", .size = mouthSizeOf(s.soundRequest.source), .breath = 0.35};
    const VoiceShape beast{.vowels = "eao", .size = 1.25, .breath = 0.3, .rough = 0.8};
    const VoiceShape ghost{.vowels = "uoiu", .size = 0.95, .breath = 0.65};
    const VoiceShape echo{.vowels = "uiu", .size = 1.05, .breath = 0.8};
    switch (s.soundRequest.source.kind) {
    case SoundSource::person:
        s.add(0, generateVoice(person, {f * 1.5, f * 1.2, f * 0.8}, 0.42, 0.02, 0.28), 0.55);
        return fallDown(0.36, 0.8);
    case SoundSource::beast:
        s.add(0, generateVoice(beast, {210 * s.pitchFactor, 260 * s.pitchFactor, 110}, 0.5, 0.02, 0.3), 0.6);
        return fallDown(0.42, 0.8);
    case SoundSource::stone:
        s.add(0, thud(180, 66, 0.45, 0.9), 0.7);
        for (int i = 0; i < 9; ++i)
            s.add(i * 0.06 + s.noise.between(0, 0.04), rock(s, s.noise.between(110, 420) * s.pitchFactor, 0.16),
                0.6 - i * 0.05, s.noise.between(-0.6, 0.6));
        return s.add(0.05, whoosh(s, 0.9, 500, 180, 0.6, 0.2), 0.7);
    case SoundSource::ghost:
        s.add(0, generateVoice(ghost, {330 * s.pitchFactor, 440 * s.pitchFactor, 392, 180}, 1.1, 0.12, 0.7),
            0.7, -0.3, 0.8);
        // The second voice starts a little later at a slightly different pitch, which makes the
        // ghost waver.
        s.add(0.06, generateVoice(echo, {338, 430, 170}, 1.1, 0.2, 0.7), 0.5, 0.4, 0.8);
        return s.play("celesta", 0.5, tonicNote + 3, 0.2);
    }
}
void cheer(SoundBuilder& s)
{
    for (int i = 0; i < 22; ++i) { // a crowd: voices that begin and end at different times
        const double f = s.noise.between(130, 330), late = s.noise.between(0, 0.35);
        const VoiceShape person{
            .vowels = i % 3 ? "eaao" : "oaae", .size = f > 210 ? 0.85 : 1.02, .breath = 0.3, .rough = 0.15};
        s.add(late, generateVoice(person, {f, f * 1.35, f * 1.3, f * 0.95}, s.noise.between(1.1, 1.9), 0.2, 0.8), 0.2,
            s.noise.between(-0.9, 0.9), 0.5);
    }
    scatter(s, 0.2, 1.9, 60, 0.3, [&] { return spark(s); }); // people who clap their hands
}
// Makes the sound of a person or monster who speaks, but without real words: a few syllables in the speaker's pitch.
// The pitch rises in questions and falls in other sentences.
void murmur(SoundBuilder& s)
{
    constexpr std::array<std::string_view, 8> syllables{"ua", "eo", "ia", "o", "ae", "oe", "u", "ai"};
    const double f = voicePitchOf(s.soundRequest.source);
    // A separate generator, seeded with the speaker and the variation, chooses the syllables.
    // Speakers therefore differ even in the same variation, and each one says a line in the same
    // way every time.
    Noise speakerNoise(s.soundRequest.source.id * 3 + s.soundRequest.variation + 11);
    // Gives 2 to 4 syllables: id 4 with variation 2 makes 6 % 3 = 0 and so 2.
    const int count = 2 + static_cast<int>((s.soundRequest.variation + s.soundRequest.source.id) % 3);
    const bool isQuestion = s.soundRequest.variation == 2;
    double at = 0;
    for (int i = 0; i < count; ++i) {
        const double part = static_cast<double>(i) / count;
        const double pitchFactor = isQuestion ? 0.95 + 0.25 * part * part : 1.12 - 0.2 * part;
        const double length = (i + 1 == count ? 0.2 : 0.12) * speakerNoise.between(0.9, 1.2);
        const double from = f * pitchFactor * speakerNoise.between(0.96, 1.04);
        // Every syllable sinks by 7 percent, except the last one of a question, which rises by 15
        // percent.
        const double to = from * (isQuestion && i + 1 == count ? 1.15 : 0.93);
        // The upper limit is just below 8, because the conversion cuts off the fraction and the
        // last valid index is 7.
        const VoiceShape syllable{.vowels = syllables[static_cast<std::size_t>(speakerNoise.between(0, 7.99))],
            .size = mouthSizeOf(s.soundRequest.source), .breath = 0.12};
        s.add(at, generateVoice(syllable, {from, from * 1.05, to}, length, 0.022, length * 0.45), 0.6, 0, 0.12);
        if (speakerNoise() > -0.2) // most syllables begin with a soft consonant
            s.add(std::max(0.0, at - 0.012), whoosh(s, 0.03, 1800, 1400, 0.7, 0.4), 0.16, 0, 0.05);
        // Each syllable starts before the previous one has quite ended, so they run together like
        // speech.
        at += length * 0.92;
    }
}

// Describes one effect. `seconds` has to cover all layers that the function adds, and `takes`
// tells callers how many versions they can ask for.
struct Recipe {
    std::string_view name;
    void (*make)(SoundBuilder&);
    double seconds, loudness; // loudness in decibels, relative to `blowLoudness`
    double reverbSeconds = 0.6;
    int takes = 1;
};

// The names are what callers pass to generateEffect(). Two names can share a function, as "summon"
// and "arrives" do, which differ only in loudness.
constexpr Recipe recipes[] = {
    {"tap", tap, 0.3, -10}, {"start", start, 1.6, -4, 1.2}, {"confirm", confirm, 0.8, -6}, {"open", open, 0.9, -8}, {"close", close, 0.7, -9},
    {"knock", knock, 0.3, -9}, {"page", page, 0.4, -10}, {"coin", coin, 0.7, -8}, {"chest", chest, 2.4, -4, 1.2}, {"falls", falls, 0.9, -3},
    {"slides", slides, 0.5, -9}, {"star", star, 1.5, -4, 1.2}, {"reward", reward, 1.2, -6, 1}, {"upgrade", upgrade, 2.2, -3, 1.3}, {"hero", hero, 2.2, -4, 1.4}, {"combine", combine, 1.3, -6, 1},
    {"refusal", refusal, 0.6, -8}, {"message", message, 0.9, -9, 0.8}, {"equip", equip, 0.5, -7}, {"card", card, 0.3, -8}, {"eats", eats, 1.3, -8}, {"tick", tick, 0.15, -16, 0.3}, {"gate", gate, 0.3, -5, 0.3}, {"far-bell", farBell, 4.5, -8, 2.5}, {"wind", wind, 2.2, -7, 1.2}, {"town", town, 11.5, -14, 1.2},
    {"blade", blade, 0.7, -1, 0.6, 5}, {"blunt", blunt, 0.6, 0, 0.6, 3}, {"bow", bow, 0.6, -2, 0.6, 3}, {"fire", fire, 1.3, 0, 0.9, 3}, {"frost", frost, 1.2, -1, 1, 3}, {"lightning", lightning, 1.5, 0, 1.2, 3},
    {"light", light, 1.8, -2, 1.3, 3}, {"shadow", shadow, 1.3, -1, 1.2, 3}, {"nature", nature, 1.1, -2, 0.6, 3}, {"heal", heal, 1.7, -1, 1.2, 3}, {"shield", shield, 1.2, -2, 0.9, 3}, {"roar", roar, 1.5, 0, 1.1},
    {"summon", summon, 2.0, 0, 1.4}, {"arrives", summon, 2.0, -7, 1.4}, {"hurt", hurt, 0.4, -2, 0.6, 3}, {"death", death, 1.5, -2, 0.9}, {"cheer", cheer, 3.0, 0, 1.2}, {"murmur", murmur, 1.1, -7, 0.4},
};
constexpr double blowLoudness = -12; // the loudness of a blow's loudest moment, in LUFS; music has -16

const Recipe* recipeOf(std::string_view name)
{
    const auto found = std::ranges::find(recipes, name, &Recipe::name);
    return found != std::end(recipes) ? found : nullptr;
}

} // namespace

bool hasEffect(std::string_view recipe) { return recipeOf(recipe) != nullptr; }

// An unknown name counts as one version, so callers get a usable number without asking hasEffect()
// first.
int takesOfRecipe(std::string_view name)
{
    const Recipe* recipe = recipeOf(name);
    return recipe ? recipe->takes : 1;
}

std::string generateEffect(std::string_view name, const SoundRequest& request)
{
    const Recipe* recipe = recipeOf(name);
    // An unknown name gives an empty string and not an error.
    if (!recipe)
        return {};
    Mix mix(recipe->seconds + 0.2, false);
    SoundBuilder builder(mix, request);
    recipe->make(builder);
    // The parts are added in decibels: "blade" has -12 - 1 = -13, its cast sound -14, and one that
    // is also a windup sound -23.
    return mix.wavFile({recipe->reverbSeconds,
        blowLoudness + recipe->loudness - (request.isCastSound ? 1 : 0) - (request.isWindupSound ? 9 : 0), false, 1});
}

} // namespace standin

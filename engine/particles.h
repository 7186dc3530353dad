// A particle effect: many small pictures that appear, move and vanish, such as sparks, snow or dust.
//
// "particle/fire.plist" and "particle/fire" both mean the file particle/fire.json:
//
// {"picture": "effect/glow-0.png", "blend": "add", "rate": 40, "most": 200, "duration": -1,
//  "life": [0.6, 1], "speed": [20, 60], "angle": [60, 120], "gravity": [0, -50], "area": [20, 0],
//  "size": [30, 50], "endSize": [5, 10], "turn": [-90, 90], "colour": "#ffcc66", "endColour": "#ff330000",
//  "stay": "free"}
//
// "rate" is the number of new particles per second, "most" the largest number at the same time. "gravity" is an
// acceleration [x, y], and "area" the width and height of the area in which particles appear. All other pairs of
// numbers are ranges, from which each particle gets a random value. A single number instead of a range applies to all
// particles. "angle" is the direction of the movement in degrees, counter-clockwise from the right. "turn" is the speed
// at which the picture rotates. Times are in seconds, lengths in points. With the duration -1, the effect never ends.
// "stay" is "free", "relative" or "grouped", see SimulationSpace. Colours are written as in layouts.
#pragma once

#include "engine/canvas.h"
#include "engine/node.h"

namespace engine {

class Particles : public Node {
public:
    // Defines where existing particles stay when nodes move. Free: at their place on the screen. Relative: at their
    // place in the parent, so they move with it. Grouped: at their place in this node, so they always move with the
    // node.
    enum class SimulationSpace { Free, Relative, Grouped };

    explicit Particles(std::string_view file);
    explicit Particles(const char* file) : Particles(std::string_view(file)) {}
    explicit Particles(const Value& description);

    void setSimulationSpace(SimulationSpace space); // can be changed at any time
    // Sets for how many seconds after the start new particles appear. Below 0: forever.
    void setDuration(double seconds) { duration_ = seconds; }
    void stop() { duration_ = elapsed_; }
    void restart();
    bool emitting() const { return duration_ < 0 || elapsed_ < duration_; }
    std::size_t particleCount() const { return particles_.size(); }
    // Sets whether the node removes itself after its last particle has vanished.
    void setRemovesItself(bool removes) { removesItself_ = removes; }

    void animate(double dt) override;
    void draw(Canvas& canvas) override;

private:
    struct Range {
        double low = 0, high = 0;
    };
    struct Particle {
        Vec2 position, velocity;
        double age = 0, lifetime = 1, size = 10, endSize = 10, angle = 0, turnSpeed = 0;
    };
    static Range readRange(const Value& value, double fallback);
    static double randomIn(Range range);
    // Returns the transform that converts the stored positions of particles to the node's own space. In which space
    // they are stored depends on simulationSpace_.
    Transform toOwnSpace() const;
    void emit(const Transform& fromOwnSpace); // creates a particle; the argument is the inverse of toOwnSpace()

    Ref<Picture> picture_;
    Blend blend_;
    Range life_, speed_, angle_, size_, endSize_, turn_;
    Vec2 gravity_, area_;
    Colour startColour_, endColour_;
    double rate_, duration_, elapsed_ = 0;
    double dueCount_ = 0; // number of particles to create now; the fraction is left for the next game step
    std::size_t maxCount_;
    SimulationSpace simulationSpace_ = SimulationSpace::Free;
    bool removesItself_ = false;
    std::vector<Particle> particles_;
};

} // namespace engine

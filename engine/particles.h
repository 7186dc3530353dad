// Many small pictures that are thrown out, drift and go: sparks, snow, dust.
//
// "particle/fire.plist" and "particle/fire" both mean the file particle/fire.json:
//
// {"picture": "effect/glow-0.png", "blend": "add", "rate": 40, "most": 200, "duration": -1,
//  "life": [0.6, 1], "speed": [20, 60], "angle": [60, 120], "gravity": [0, -50], "area": [20, 0],
//  "size": [30, 50], "endSize": [5, 10], "turn": [-90, 90], "colour": "#ffcc66", "endColour": "#ff330000",
//  "stay": "free"}
//
// Pairs are the least and the most; a plain number means both. Angles count from the right,
// counter-clockwise; a duration of -1 is endless; colours are written as in layouts.
#pragma once

#include "engine/canvas.h"
#include "engine/node.h"

namespace engine {

class Particles : public Node {
public:
    // Where particles stay when the node moves: on the screen, in its parent's space, or with it.
    enum class Stay { Free, Relative, Grouped };

    explicit Particles(std::string_view file);
    explicit Particles(const char* file) : Particles(std::string_view(file)) {}
    explicit Particles(const Value& description);

    void setStay(Stay stay); // also while it runs
    void setDuration(double seconds) { duration_ = seconds; } // from its start; living ones finish
    void stop() { duration_ = elapsed_; }
    void restart();
    bool emitting() const { return duration_ < 0 || elapsed_ < duration_; }
    std::size_t living() const { return particles_.size(); }
    void setRemovesItself(bool removes) { removesItself_ = removes; } // after the last one

    void animate(double dt) override;
    void draw(Canvas& canvas) override;

private:
    struct Span {
        double least = 0, most = 0;
    };
    struct Particle {
        Vec2 place, speed;
        double age = 0, life = 1, size = 10, endSize = 10, angle = 0, turn = 0;
    };
    static Span span(const Value& value, double none);
    static double any(Span span);
    Transform space() const; // from where particles are kept into the node's own space
    void emit(const Transform& toKept);

    Ref<Picture> picture_;
    Blend blend_;
    Span life_, speed_, angle_, size_, endSize_, turn_;
    Vec2 gravity_, area_;
    Colour from_, to_;
    double rate_, duration_, elapsed_ = 0, due_ = 0;
    std::size_t most_;
    Stay stay_ = Stay::Free;
    bool removesItself_ = false;
    std::vector<Particle> particles_;
};

} // namespace engine

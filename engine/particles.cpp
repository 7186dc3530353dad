/*
 * Simulates and draws a particle effect that is described by a JSON record. The constructor turns
 * the record into ranges and limits. In each step, animate() moves the particles, drops the
 * expired ones and creates new ones with emit(), and draw() joins the living ones into one mesh.
 * Positions are stored in the space that simulationSpace_ selects, so code that creates, draws or
 * re-bases particles converts them with toOwnSpace() or its inverse.
 */
#include "engine/particles.h"

#include "base/json.h"
#include "base/log.h"
#include "base/random.h"
#include "engine/colours.h"
#include "engine/files.h"

#include <algorithm>

namespace engine {

namespace {

// The maximum for one effect: the number of particles at the same time, and the number of new particles per second.
constexpr double maxParticles = 2000;

Value readParticles(std::string_view name)
{
    // Without a dot in the name, rfind() returns npos and substr() keeps the whole name.
    std::string file(name.substr(0, name.rfind('.')));
    if (!file.starts_with("particle/"))
        file = "particle/" + file;
    file += ".json";
    const auto text = files::read(file);
    if (!text)
        base::logError("%s: this particle effect is missing", file);
    return text ? base::readJson(*text, file) : Value();
}

} // namespace

Particles::Range Particles::readRange(const Value& value, double fallback)
{
    // A single number 5 becomes the range 5 to 5.
    return value.isList() ? Range{value[0].number(), value[1].number()}
                          : Range{value.number(fallback), value.number(fallback)};
}

double Particles::randomIn(Range range) { return base::visualRandom().between(range.low, range.high); }

Particles::Particles(std::string_view file) : Particles(readParticles(file)) { setName(file); }

// endColour_ can fall back to startColour_ because that member is declared, and so initialised,
// first. A description that is not a record, as after a missing file, gets the rate 0 and creates
// no particles. Without "endSize", particles end at the low end of "size", such as 30 for [30,
// 50].
Particles::Particles(const Value& d)
    : life_(readRange(d["life"], 1)), speed_(readRange(d["speed"], 50)), angle_(readRange(d["angle"], 90)),
      size_(readRange(d["size"], 20)),
      endSize_(readRange(d["endSize"], d["size"].isList() ? d["size"][0].number() : d["size"].number(20))),
      turn_(readRange(d["turn"], 0)), gravity_{d["gravity"][0].number(), d["gravity"][1].number()},
      area_{d["area"][0].number(), d["area"][1].number()}, startColour_(readColour(d["colour"].view())),
      endColour_(readColour(d["endColour"].view(), startColour_)),
      rate_(std::clamp(d["rate"].number(d.isRecord() ? 20 : 0), 0.0, maxParticles)),
      duration_(d["duration"].number(-1)),
      maxCount_(static_cast<std::size_t>(std::clamp(d["most"].number(200), 0.0, maxParticles)))
{
    if (d.has("picture"))
        picture_ = pictures().get(d["picture"].view());
    if (d["blend"].view() == "add")
        blend_ = blendAdd;
    const std::string_view stay = d["stay"].view();
    if (stay == "relative")
        simulationSpace_ = SimulationSpace::Relative;
    else if (stay == "grouped")
        simulationSpace_ = SimulationSpace::Grouped;
    setAnimating(true);
}

Transform Particles::toOwnSpace() const
{
    switch (simulationSpace_) {
    case SimulationSpace::Free: return screenTransform().inverse();
    case SimulationSpace::Relative: return transform().inverse();
    default: return {};
    }
}

void Particles::setSimulationSpace(SimulationSpace space)
{
    // Each position goes from the old space through the node's own space into the new one, so that
    // particles don't jump. `before` must be computed while simulationSpace_ still has its old
    // value.
    const Transform before = toOwnSpace();
    simulationSpace_ = space;
    const Transform after = toOwnSpace().inverse();
    for (Particle& particle : particles_)
        particle.position = after(before(particle.position));
}

void Particles::restart()
{
    particles_.clear();
    elapsed_ = dueCount_ = 0;
}

void Particles::emit(const Transform& fromOwnSpace)
{
    Particle particle;
    const double angle = radians(randomIn(angle_)), speed = randomIn(speed_);
    const Vec2 position = fromOwnSpace({randomIn({-area_.x / 2, area_.x / 2}), randomIn({-area_.y / 2, area_.y / 2})});
    particle.position = position;
    // Subtracting the transformed origin cancels the translation, which must not affect a
    // velocity.
    particle.velocity = fromOwnSpace({std::cos(angle) * speed, std::sin(angle) * speed}) - fromOwnSpace({0, 0});
    // draw() divides by the lifetime, so it must be above 0.
    particle.lifetime = std::max(0.01, randomIn(life_));
    particle.size = randomIn(size_);
    particle.endSize = randomIn(endSize_);
    particle.turnSpeed = randomIn(turn_);
    particle.angle = particle.turnSpeed == 0 ? 0 : randomIn({0, 360});
    particles_.push_back(particle);
}

void Particles::animate(double dt)
{
    for (Particle& particle : particles_) {
        particle.age += dt;
        particle.velocity = particle.velocity + gravity_ * dt;
        particle.position = particle.position + particle.velocity * dt;
        particle.angle += particle.turnSpeed * dt;
    }
    // Removing expired particles first frees places under maxCount_ for this step, and keeps age /
    // lifetime below 1 in draw().
    std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.lifetime; });
    if (emitting()) {
        const Transform fromOwnSpace = toOwnSpace().inverse();
        // At a rate of 45 and steps of 1/30 s, 1.5 particles are due: one appears now, and the
        // remaining 0.5 makes it two in the next step. The limit bounds the loop after a very long
        // step. Particles that find no place under maxCount_ are still counted off, so they don't
        // appear later in a burst.
        dueCount_ = std::min(dueCount_ + rate_ * dt, maxParticles);
        for (; dueCount_ >= 1; --dueCount_)
            if (particles_.size() < maxCount_)
                emit(fromOwnSpace);
    }
    elapsed_ += dt;
    // With a duration below 0, emitting() stays true, so the node remains until stop() or
    // setDuration() changes that.
    if (removesItself_ && !emitting() && particles_.empty())
        remove();
}

void Particles::draw(Canvas& canvas)
{
    if (!picture_ || picture_->missing || particles_.empty())
        return;
    canvas.setBlend(blend_);
    const Transform toOwn = toOwnSpace();
    std::vector<Vertex> corners;
    std::vector<std::uint16_t> triangles;
    const Rect& region = picture_->region;
    for (const Particle& particle : particles_) {
        const double t = particle.age / particle.lifetime;
        const double half = (particle.size + (particle.endSize - particle.size) * t) / 2;
        const auto mixed = [t](int from, int to) { return static_cast<int>(from + (to - from) * t); };
        const Colour colour{mixed(startColour_.r, endColour_.r), mixed(startColour_.g, endColour_.g),
            mixed(startColour_.b, endColour_.b), mixed(startColour_.a, endColour_.a)};
        const Vec2 middle = toOwn(particle.position);
        // These are the cosine and sine times half the size, so the corners below are a rotated
        // square around `middle`. They are added after toOwn(), so the simulation space affects a
        // particle's place, but not its size or rotation.
        const double c = std::cos(radians(particle.angle)) * half, s = std::sin(radians(particle.angle)) * half;
        // At most 2000 particles with 4 corners each give 8000 corners, which fits into 16-bit
        // indices.
        const auto first = static_cast<std::uint16_t>(corners.size());
        corners.push_back({middle + Vec2{-c + s, -s - c}, {0, region.height}, colour});
        corners.push_back({middle + Vec2{c + s, s - c}, {region.width, region.height}, colour});
        corners.push_back({middle + Vec2{-c - s, -s + c}, {0, 0}, colour});
        corners.push_back({middle + Vec2{c - s, s + c}, {region.width, 0}, colour});
        for (const int corner : {0, 1, 2, 2, 1, 3})
            triangles.push_back(static_cast<std::uint16_t>(first + corner));
    }
    canvas.mesh(picture_.get(), corners, triangles);
}

} // namespace engine

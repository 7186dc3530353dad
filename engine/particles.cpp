#include "engine/particles.h"

#include "base/json.h"
#include "base/log.h"
#include "base/random.h"
#include "engine/colours.h"
#include "engine/files.h"

#include <algorithm>

namespace engine {

namespace {

constexpr double largestCount = 2000;

Value readParticles(std::string_view name)
{
    std::string file(name.substr(0, name.rfind('.')));
    if (!file.starts_with("particle/"))
        file = "particle/" + file;
    file += ".json";
    const auto text = files::read(file);
    if (!text)
        base::logError("%s: these particles are missing", file);
    return text ? base::readJson(*text, file) : Value();
}

} // namespace

Particles::Span Particles::span(const Value& value, double none)
{
    return value.isList() ? Span{value[0].number(), value[1].number()} : Span{value.number(none), value.number(none)};
}

double Particles::any(Span span) { return base::visualRandom().between(span.least, span.most); }

Particles::Particles(std::string_view file) : Particles(readParticles(file)) { setName(file); }

Particles::Particles(const Value& d)
    : life_(span(d["life"], 1)), speed_(span(d["speed"], 50)), angle_(span(d["angle"], 90)), size_(span(d["size"], 20)),
      endSize_(span(d["endSize"], d["size"].isList() ? d["size"][0].number() : d["size"].number(20))), turn_(span(d["turn"], 0)),
      gravity_{d["gravity"][0].number(), d["gravity"][1].number()}, area_{d["area"][0].number(), d["area"][1].number()},
      from_(readColour(d["colour"].view())), to_(readColour(d["endColour"].view(), from_)),
      rate_(std::clamp(d["rate"].number(d.isRecord() ? 20 : 0), 0.0, largestCount)), duration_(d["duration"].number(-1)),
      most_(static_cast<std::size_t>(std::clamp(d["most"].number(200), 0.0, largestCount)))
{
    if (d.has("picture"))
        picture_ = pictures().get(d["picture"].view());
    if (d["blend"].view() == "add")
        blend_ = blendAdd;
    const std::string_view stay = d["stay"].view();
    stay_ = stay == "relative" ? Stay::Relative : stay == "grouped" ? Stay::Grouped : Stay::Free;
    setAnimating(true);
}

Transform Particles::space() const
{
    switch (stay_) {
    case Stay::Free: return screenTransform().inverse();
    case Stay::Relative: return transform().inverse();
    default: return {};
    }
}

void Particles::setStay(Stay stay)
{
    const Transform before = space();
    stay_ = stay;
    const Transform after = space().inverse();
    for (Particle& particle : particles_)
        particle.place = after(before(particle.place));
}

void Particles::restart()
{
    particles_.clear();
    elapsed_ = due_ = 0;
}

void Particles::emit(const Transform& toKept)
{
    Particle made;
    const double angle = radians(any(angle_)), speed = any(speed_);
    const Vec2 at = toKept({any({-area_.x / 2, area_.x / 2}), any({-area_.y / 2, area_.y / 2})});
    made.place = at;
    made.speed = toKept({std::cos(angle) * speed, std::sin(angle) * speed}) - toKept({0, 0});
    made.life = std::max(0.01, any(life_));
    made.size = any(size_);
    made.endSize = any(endSize_);
    made.turn = any(turn_);
    made.angle = made.turn == 0 ? 0 : any({0, 360});
    particles_.push_back(made);
}

void Particles::animate(double dt)
{
    for (Particle& particle : particles_) {
        particle.age += dt;
        particle.speed = particle.speed + gravity_ * dt;
        particle.place = particle.place + particle.speed * dt;
        particle.angle += particle.turn * dt;
    }
    std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.life; });
    if (emitting()) {
        const Transform toKept = space().inverse();
        due_ = std::min(due_ + rate_ * dt, largestCount);
        for (; due_ >= 1; --due_)
            if (particles_.size() < most_)
                emit(toKept);
    }
    elapsed_ += dt;
    if (removesItself_ && !emitting() && particles_.empty())
        remove();
}

void Particles::draw(Canvas& canvas)
{
    if (!picture_ || picture_->missing || particles_.empty())
        return;
    canvas.setBlend(blend_);
    const Transform toOwn = space();
    std::vector<Vertex> corners;
    std::vector<std::uint16_t> triangles;
    const Rect& region = picture_->region;
    for (const Particle& particle : particles_) {
        const double t = particle.age / particle.life, half = (particle.size + (particle.endSize - particle.size) * t) / 2;
        const auto part = [t](int from, int to) { return static_cast<int>(from + (to - from) * t); };
        const Colour colour{part(from_.r, to_.r), part(from_.g, to_.g), part(from_.b, to_.b), part(from_.a, to_.a)};
        const Vec2 middle = toOwn(particle.place);
        const double c = std::cos(radians(particle.angle)) * half, s = std::sin(radians(particle.angle)) * half;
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

// Builds animated effects from pieces: pictures that are visible for a while and move in one direction. All times are
// in frames, 30 per second, and y points up.
#pragma once

#include "standin/brush.h"

#include "base/format.h"
#include "base/json.h"

#include <cmath>
#include <string>
#include <vector>

namespace standin {

// A picture that is visible from frame `from` to frame `to` and moves in one direction.
struct Piece {
    std::string picture;
    double from, to;
    Point at{0, 0}, distance{0, 0};
    double startScale = 1, endScale = 1;
    double turn = 0;                            // rotation between `from` and `to`, in degrees; begins at `startAngle`
    double fadeInFrames = 2, fadeOutFrames = 6;
    double fallDistance = 0;                    // how far the picture falls after it has been thrown up
    double startAngle = 0;
    bool isSolid = false;                       // true: covers what is behind it, false: is added to it as light
    const char* curve = "out";
    double strength = 1;
    // Width at the end, as a part of the full width; with 0, the picture seems to turn until it is seen from the side.
    double endWidth = 1;
};
using Pieces = std::vector<Piece>;
// An event that the game receives when the animation reaches the frame.
struct Cue {
    double frame;
    const char* event;
};

class EffectSkeletonBuilder {
public:
    void addAnimation(const std::string& name, double length, const Pieces& pieces,
        std::initializer_list<Cue> cues = {})
    {
        using base::Value;
        const Value bones = Value::record({}), slots = Value::record({});
        const Value events = Value::list();
        int solids = 0, lights = 0;
        for (const Piece& piece : pieces) {
            int& at = piece.isSolid ? solids : lights;
            const std::string slot = base::format(piece.isSolid ? "thing-%d" : "light-%d", ++at);
            const double from = piece.from / 30, to = piece.to / 30, middle = (from + to) / 2;
            const Value move = Value::list({Value::list({from, piece.at.first, piece.at.second, piece.curve})});
            if (piece.fallDistance > 0)
                move.push(Value::list({from + (to - from) * 0.36, piece.at.first + piece.distance.first * 0.5,
                    piece.at.second + piece.distance.second, "in"}));
            move.push(Value::list({to, piece.at.first + piece.distance.first,
                piece.at.second + piece.distance.second - piece.fallDistance}));
            const Value scale = Value::list({Value::list({from, piece.startScale, piece.startScale, piece.curve}),
                Value::list({to, piece.endScale * piece.endWidth, piece.endScale})});
            const Value rotate = Value::list({Value::list({from, piece.startAngle, piece.curve}),
                Value::list({to, piece.startAngle + piece.turn})});
            bones.set(slot, Value::record({{"move", move}, {"scale", scale}, {"rotate", rotate}}));
            const std::string full = base::format("ffffff%02x", static_cast<int>(std::lround(piece.strength * 255)));
            const Value colour = Value::list();
            if (piece.fadeInFrames > 0)
                colour.push(Value::list({from, "ffffff00"}));
            colour.push(Value::list({std::min(from + piece.fadeInFrames / 30, middle), full}));
            if (piece.fadeOutFrames > 0) {
                colour.push(Value::list({std::max(to - piece.fadeOutFrames / 30, middle), full}));
                colour.push(Value::list({to, "ffffff00"}));
            }
            const Value picture = Value::list({Value::list({0, ""}), Value::list({from, piece.picture}),
                Value::list({to, ""})});
            slots.set(slot, Value::record({{"picture", picture}, {"colour", colour}}));
        }
        for (const Cue& cue : cues)
            events.push(Value::list({cue.frame / 30, cue.event}));
        solidCount_ = std::max(solidCount_, solids), lightCount_ = std::max(lightCount_, lights);
        animations_.set(name,
            Value::record({{"duration", length / 30}, {"bones", bones}, {"slots", slots}, {"events", events}}));
    }

    std::string text() const
    {
        const base::Value bones = base::Value::list({base::Value::record({{"name", "root"}})});
        const base::Value slots = base::Value::list();
        const auto add = [&](const char* kind, int count, const char* blend) {
            for (int at = 1; at <= count; ++at) {
                const std::string name = base::format("%s-%d", kind, at);
                bones.push(base::Value::record({{"name", name}, {"parent", "root"}}));
                slots.push(base::Value::record({{"name", name}, {"bone", name}, {"blend", blend}}));
            }
        };
        add("thing", solidCount_, "normal");
        add("light", lightCount_, "add");
        return base::writeJson(base::Value::record({{"bones", bones}, {"slots", slots}, {"animations", animations_}}));
    }

    bool empty() const { return animations_.size() == 0; }

private:
    base::Value animations_ = base::Value::record({});
    int solidCount_ = 0, lightCount_ = 0;
};

// lightPicture() returns the path of a picture of light, and addSparks() adds sparks that fly in all directions.
// `rarity` decides the colour: 1 to 3 for the rarity of a hero, 4 for creatures, and 11 to 15 for items with the
// qualities 1 to 5.
std::string lightPicture(const char* shape, int rarity);
void addSparks(Pieces& pieces, int count, double frame, Point from, double reach, int rarity);

} // namespace standin

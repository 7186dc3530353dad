// fontManager is one floating text over a fighter: an amount, what became of a blow, or both. It pops
// up, stands, rises and goes. A newer one pushes those that it would cover upwards.
#pragma once

#include "engine/widget.h"

#include <limits>
#include "scene/battle/records.h"

struct FONT_ZISE {
    enum : int { MIN = 24, MID = 33, MAX = 48 };
};
struct FONT_COLOR {
    static constexpr Colour CHENG{255, 195, 0}, HUANG{255, 242, 0}, BAI{255, 255, 255}, LV{70, 255, 70}, HONG{255, 48, 48}, ZI{255, 64, 255};
};
enum class FONT_ACTION { UP_FADEOUT, SCALE_FADEIN };

class fontManager : public Widget {
public:
    struct Style {
        int size;
        Colour colour;
        bool icon = false;
        FONT_ACTION action = FONT_ACTION::UP_FADEOUT;
        bool name = false; // of whom it comes from
    };
    static Style styleOf(const HitRecord& hit, bool byMainRole, bool byOwnTeam);

    fontManager(const HitRecord& hit, const Style& style);
    // Once it has a parent. Gives the place, which is lower where there is no room to rise; it never covers what is at `ceiling`.
    Vec2 begin(Vec2 place, double ceiling = std::numeric_limits<double>::infinity());
    void update(double dt) override;

private:
    struct Piece {
        Weak<Node> node;
        bool digit, flashes;
        Colour colour;
        double hop; // when it jumps; digits alone
    };
    void addDigits(double amount);
    void addWord(std::string_view word, Colour colour);
    void addName(const HitRecord& hit);
    void addIcon(const HitRecord& hit);
    void addBurst();
    void append(const Ref<Node>& piece, double width, bool digit, Colour colour);
    void pose();
    void appear();
    double tall() const; // on the map
    Vec2 below(Vec2 place, double tall) const; // the ceiling
    Rect place() const; // that it takes up

    Style style_;
    double scale_, delay_, age_ = 0, width_ = 0, lift_ = 0, lifted_ = 0, ceiling_ = 0;
    Vec2 at_;
    std::vector<Piece> pieces_;
    bool white_ = false;
};

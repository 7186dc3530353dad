// fontManager is one floating text above a fighter: an amount, the result of a hit (such as a dodge), or both. It pops
// up, stays for a moment, rises and disappears. A new text pushes older ones up if it would cover them.
#pragma once

#include "engine/widget.h"

#include <limits>
#include "scene/battle/records.h"

struct FONT_ZISE {
    enum : int { MIN = 24, MID = 33, MAX = 48 };
};
struct FONT_COLOR {
    static constexpr Colour CHENG{255, 195, 0}, HUANG{255, 242, 0}, BAI{255, 255, 255}, LV{70, 255, 70};
    static constexpr Colour HONG{255, 48, 48}, ZI{255, 64, 255};
};
enum class FONT_ACTION { UP_FADEOUT, SCALE_FADEIN };

class fontManager : public Widget {
public:
    struct Style {
        int size;
        Colour colour;
        bool icon = false;
        FONT_ACTION action = FONT_ACTION::UP_FADEOUT;
        bool name = false; // shows the name of the fighter who caused the hit or heal
    };
    static Style styleOf(const HitRecord& hit, bool byMainRole, bool byOwnTeam);

    fontManager(const HitRecord& hit, const Style& style);
    // Call this after the text has been added to its parent. Returns the text's position, which is lower than `place`
    // if there is not enough room to rise. The top of the text always stays below the height `ceiling`.
    Vec2 begin(Vec2 place, double ceiling = std::numeric_limits<double>::infinity());
    void update(double dt) override;

private:
    struct Piece {
        Weak<Node> node;
        bool digit, flashes;
        Colour colour;
        double hopDelay; // seconds until the digit hops; words and icons do not hop
    };
    void addDigits(double amount);
    void addWord(std::string_view word, Colour colour);
    void addName(const HitRecord& hit);
    void addIcon(const HitRecord& hit);
    void addBurst();
    void append(const Ref<Node>& piece, double width, bool digit, Colour colour);
    void updatePose();
    void appear();
    double textHeight() const; // height of the text on the map
    // Returns `place`, or a lower position if a text of this height would reach above `ceiling_` or out of the screen.
    Vec2 limitedPosition(Vec2 place, double height) const;
    Rect place() const; // area on the map that the text covers

    Style style_;
    double scale_, delay_, age_ = 0, width_ = 0, targetLift_ = 0, currentLift_ = 0, ceiling_ = 0;
    Vec2 at_;
    std::vector<Piece> pieces_;
    bool isFlashing_ = false;
};

#include "scene/battle/fontmanager.h"

#include "data/datadefine.h"
#include "scene/battle/role/drawnvisuals.h"
#include "scene/battle/role/rolebase.h"

#include "engine/director.h"
#include "engine/sprite.h"

#include <algorithm>

namespace {

constexpr double line = 46, poppedScale = 1.2, restingScale = 0.7;
const std::string digits = "fonts/hpfontN.png", words = "fonts/fightFont.fnt";

// The animation of a text: it pops up, shrinks, and then rises and fades out. All times are in seconds, and
// `riseHeight` is in points.
struct Motion {
    double shrinkStart, shrinkSeconds, riseStart, riseSeconds, riseHeight, fadeStart, fadeSeconds;
    double end() const { return riseStart + riseSeconds; }
};
constexpr Motion motions[] = {{0.05, 0.4, 0.45, 0.65, 120, 0.75, 0.35}, {0.2, 1, 0.2, 1, 150, 0.65, 0.45}};

double progress(double age, double from, double lasting) { return std::clamp((age - from) / lasting, 0.0, 1.0); }

double pieceScale(int size) { return 1.5 * (size == FONT_ZISE::MIN ? 0.5 : size == FONT_ZISE::MID ? 0.6875 : 1); }

std::vector<Weak<fontManager>> visibleTexts; // the newest last
Weak<Node> lastBurst;

} // namespace

fontManager::Style fontManager::styleOf(const HitRecord& hit, bool byMainRole, bool byOwnTeam)
{
    const roleBase* source = hit.src.get();
    const bool skill = !source || hit.id != source->normalATKInfo->id, critical = hit.isbaoji;
    const int large = critical ? FONT_ZISE::MAX : FONT_ZISE::MID, small = critical ? FONT_ZISE::MID : FONT_ZISE::MIN;
    const FONT_ACTION jumps = critical ? FONT_ACTION::SCALE_FADEIN : FONT_ACTION::UP_FADEOUT;
    if (!hit.isDamage) {
        if (!byMainRole)
            return {small, FONT_COLOR::LV, true, FONT_ACTION::UP_FADEOUT, true};
        return skill ? Style{large, FONT_COLOR::LV, true, jumps} : Style{FONT_ZISE::MAX, FONT_COLOR::BAI};
    }
    if (byMainRole)
        return skill ? Style{large, FONT_COLOR::HUANG, true, jumps} : Style{small, FONT_COLOR::BAI};
    if (byOwnTeam)
        return skill ? Style{small, FONT_COLOR::HUANG, true} : Style{FONT_ZISE::MIN, FONT_COLOR::CHENG};
    return {large, skill ? FONT_COLOR::ZI : FONT_COLOR::HONG, false, jumps};
}

fontManager::fontManager(const HitRecord& hit, const Style& style)
    : style_(style), scale_(pieceScale(style.size)), delay_(hit.time)
{
    setAnchor(0.5, 0);
    // The map and the nodes on it are drawn at a smaller scale. This scale compensates for it, so that the text has its
    // normal size on the screen.
    setFitScale(1 / SMALL_TO_NORMAL_SCALE);
    const double amount = std::round(hit.num);
    if (style.icon)
        addIcon(hit);
    if (amount != 0) {
        if (!hit.isDamage)
            addWord("+", style.colour);
        addDigits(amount);
    }
    if (style.name)
        addName(hit);
    const Colour plain = amount != 0 ? style.colour : FONT_COLOR::BAI; // texts without an amount are white
    const double fullScale = scale_, bracketScale = 0.6;
    if (amount != 0)
        scale_ *= bracketScale; // texts in brackets are smaller than the amount
    for (const auto& [is, word] : {std::pair{hit.qusan, "(驱散)"}, {hit.shanbi, "(闪避)"},
             {hit.weimingzhong, "(未命中)"}, {hit.mianyi, "(免疫)"}})
        if (is)
            addWord(word, plain);
    if (hit.absorb > 0) {
        addWord("(", plain);
        if (amount != 0) {
            addDigits(std::round(hit.absorb));
            addWord("被", plain);
        }
        addWord("吸收)", plain);
    } else if (hit.dang) {
        addWord("(", plain);
        addDigits(std::round(hit.dangnum));
        addWord("被格挡)", plain);
    }
    scale_ = fullScale;
    setSize(width_, line);
    if (style.size == FONT_ZISE::MAX && style.action == FONT_ACTION::SCALE_FADEIN && style.icon && hit.isDamage)
        addBurst();
    setVisible(false);
    setUpdating(true);
}

// Adds a word, a digit or an icon at the right end of the text. `width` is the space that it takes.
void fontManager::append(const Ref<Node>& piece, double width, bool digit, Colour colour)
{
    piece->setPosition(width_ + width / 2, line / 2);
    width_ += width;
    add(piece);
    pieces_.push_back({piece, digit, digit || colour != Colour{}, colour, static_cast<double>(pieces_.size()) * 0.03});
}

void fontManager::addDigits(double amount)
{
    for (const char digit : std::to_string(std::llround(std::abs(amount)))) {
        const auto piece = make<AtlasLabel>(std::string_view(&digit, 1), digits, Size{25, line}, U'0');
        piece->setAnchor(0.5, 0.5);
        piece->setScale(scale_);
        append(piece, piece->width() * scale_, true, style_.colour);
    }
}

void fontManager::addWord(std::string_view word, Colour colour)
{
    Ref<Widget> piece;
    double scale = scale_;
    if (word == "+") {
        const auto sign = make<Label>(word, 40);
        sign->setBold(true);
        sign->setOutline(4);
        piece = sign;
    } else {
        piece = make<BitmapLabel>(word, words);
        scale *= line / std::max(1.0, piece->height()) / 42 * 80;
    }
    piece->setAnchor(0.5, word == "+" ? 0.5 : 0.25);
    piece->setScale(scale);
    append(piece, piece->width() * scale, false, colour);
}

void fontManager::addName(const HitRecord& hit)
{
    if (!hit.src)
        return;
    const auto label = make<Label>(format("[%s]", hit.src->value["name"].view()), 24);
    label->setShadow({2, -2});
    label->setAnchor(0.5, 0.5);
    append(label, label->width(), false, style_.colour);
}

void fontManager::addIcon(const HitRecord& hit)
{
    std::string icon;
    if (const BuffRef buff = hit.isBuff ? battle::buffRow(hit.id) : nullptr)
        icon = buff->icon;
    else if (const SkillRef skill = hit.isBuff ? nullptr : battle::skillRow(hit.id))
        icon = skill->icon;
    if (icon.empty())
        return;
    const auto sprite = make<Sprite>("skill/" + icon);
    const double scale = line / std::max(1.0, sprite->height());
    sprite->setScale(scale);
    append(sprite, sprite->width() * scale, false, {});
    pieces_.back().flashes = false;
}

// Adds a picture of a burst behind the damage number. This marks critical hits by skills of the main role. Only the
// newest burst is visible.
void fontManager::addBurst()
{
    if (lastBurst)
        lastBurst->setVisible(false);
    Sprite& burst = create<Sprite>("battle/critical.png");
    burst.setZ(-1);
    burst.setPosition(width_ / 2, line / 2);
    burst.setScale((width_ + 120) / burst.width(), 2.2 * line * scale_ / burst.height());
    lastBurst = &burst;
}

double fontManager::textHeight() const { return line * scale_ * fitScale(); }

Rect fontManager::place() const
{
    const double size = (style_.action == FONT_ACTION::SCALE_FADEIN ? poppedScale : 0.9) * fitScale();
    const double width = width_ * size, height = line * scale_ * size;
    return {at_.x - width / 2, y() + targetLift_ - currentLift_, width, height};
}

Vec2 fontManager::limitedPosition(Vec2 place, double height) const
{
    return limitToVisibleArea(*parent(), {place.x, std::min(place.y, ceiling_ - height)}, height);
}

Vec2 fontManager::begin(Vec2 place, double ceiling)
{
    ceiling_ = ceiling;
    // Reserves space above the text for only half of the distance that the text rises, because the text fades out
    // during the other half.
    at_ = limitedPosition(place, textHeight() + motions[static_cast<int>(style_.action)].riseHeight / 2);
    updatePose();
    if (delay_ <= 0)
        appear();
    return at_;
}

void fontManager::appear()
{
    setVisible(true);
    std::erase_if(visibleTexts, [this](const auto& one) { return !one || one->parent() != parent(); });
    std::vector<Rect> taken{place()};
    for (auto one = visibleTexts.rbegin(); one != visibleTexts.rend(); ++one) {
        fontManager& older = **one;
        Rect box = older.place();
        for (const Rect& below : taken)
            if (box.x < below.x + below.width && below.x < box.x + box.width && box.y < below.y + below.height
                && below.y < box.y + box.height) {
                older.targetLift_ += below.y + below.height - box.y;
                // Both texts appear at the same time, so the older one is placed higher at once instead of sliding up.
                if (older.age_ - older.delay_ < stepTime)
                    older.currentLift_ = older.targetLift_;
                box = older.place();
            }
        taken.push_back(box);
    }
    visibleTexts.emplace_back(this);
}

void fontManager::update(double dt)
{
    age_ += dt;
    if (age_ >= delay_ && !visible())
        appear();
    if (age_ - delay_ >= motions[static_cast<int>(style_.action)].end())
        return remove();
    updatePose();
}

void fontManager::updatePose()
{
    const Motion& motion = motions[static_cast<int>(style_.action)];
    const double age = age_ - delay_;
    currentLift_ += (targetLift_ - currentLift_) * 0.6;
    const bool jumps = style_.action == FONT_ACTION::SCALE_FADEIN;
    const double shrunk = progress(age, motion.shrinkStart, motion.shrinkSeconds);
    // Texts with the action SCALE_FADEIN (critical hits and heals) shrink at a constant speed. All other texts shrink
    // fast at first and then more slowly.
    setScale(poppedScale + (restingScale - poppedScale) * (jumps ? shrunk : 1 - std::pow(1 - shrunk, 3)));
    // A text that newer texts push out of the visible area fades out.
    const double risen = motion.riseHeight * sineIn(progress(age, motion.riseStart, motion.riseSeconds));
    const Vec2 wanted{at_.x, at_.y + currentLift_ + risen};
    const Vec2 place = limitedPosition(wanted, textHeight());
    setPosition(place);
    setOpacity((255 - (255 - 120) * progress(age, motion.fadeStart, motion.fadeSeconds))
        * std::max(0.0, 1 - (wanted.y - place.y) / textHeight()));

    const bool white = age < 0.05 || (age >= 0.1 && age < 0.15);
    for (const Piece& piece : pieces_) {
        if (white != isFlashing_ || age_ == 0)
            if (piece.flashes)
                piece.node->setTint(white ? FONT_COLOR::BAI : piece.colour);
        if (const double hop = progress(age, piece.hopDelay, 0.1); jumps && piece.digit)
            piece.node->setY(line / 2 + 16 * 4 * hop * (1 - hop));
    }
    isFlashing_ = white;
}

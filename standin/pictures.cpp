/*
 * Turns the path of an image file into a drawn picture. paint takes the path apart into a Name,
 * walks the rule table from top to bottom, and lets the first rule whose prefix fits set the
 * canvas size and the painter. What differs between pictures of one rule comes from the Name:
 * words in its stem, its trailing number, or a choice derived from the path. Painters that show
 * people also call the role function for the facts behind a number. The painters keep no state
 * between calls, so the order of the rules is what decides the outcome.
 */
#include "standin/rig.h"
#include "standin/scenery.h"
#include "standin/supplier.h"

#include <cmath>

// Which painter a path gets. Names of folders and files are the game's own, many of them pinyin.

namespace standin {

namespace {

struct Size {
    int width, height;
};

// The last part of a path, taken apart: "frame_qs_32.png" is the stem "frame_qs_32", the number 32.
struct Name {
    // Both views point into the caller's characters, so a Name must not outlive the string it was
    // made from.
    std::string_view path, stem;
    // Stays 0 when the stem has no trailing digits, so that case and a number of zero look alike.
    // It is never negative, since a minus sign is not read, and the painters rely on this when
    // they use it with % as an index.
    int number = 0;

    explicit Name(std::string_view whole) : path(whole)
    {
        // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path is kept. In
        // the same way a stem without a dot stays whole on the next line.
        stem = whole.substr(whole.rfind('/') + 1);
        stem = stem.substr(0, stem.rfind('.'));
        std::size_t from = stem.size();
        // Walks back over the digits at the end, nine at most, so that the value fits an int. Of a
        // longer run the last nine digits count; digits in the middle of a stem, as in "a12b", are
        // not seen.
        while (from > 0 && stem[from - 1] >= '0' && stem[from - 1] <= '9' && stem.size() - from < 9)
            --from;
        for (const char digit : stem.substr(from))
            number = number * 10 + digit - '0';
    }
    // Looks for the word anywhere in the stem, not as a word of its own: "on" is also found in
    // "button". Folder names are not searched.
    bool says(std::string_view word) const { return stem.find(word) != stem.npos; }
    // The word in what goes into the key next to the path, so that separate questions about one
    // picture, such as its colour and its symbol, are put to trait separately.
    unsigned any(std::string_view what, unsigned choices) const { return trait(number, std::string(path) + std::string(what), choices); }
    // The last digit picks the quality: 32 gives 2, and 7 is held at 5. A last digit of 0, or no
    // number at all, counts as 1, so the result lies in 1 to 5 and can index palette::quality.
    int quality() const { return std::clamp(number % 10 ? number % 10 : 1, 0, 5); }
    Colour colour() const
    {
        constexpr std::uint32_t colours[] = {0xd8572a, 0x4aa8ff, 0x58b04e, 0xa65be6, 0xe9b04a, 0xe06a9a, 0x3fb0a0, 0x8a7ad8};
        // The 8 must equal the number of entries in colours.
        return Colour(colours[any("colour", 8)]);
    }
};

using Roles = std::function<RoleFacts(int)>;
using Painter = void (*)(Brush&, const Box&, const Name&, const Roles&);

// The painter is a bare function pointer and so cannot carry captured values. Variants of one
// painter therefore get their colour or first character as a template argument.
struct Rule {
    std::string_view path; // the beginning of a path
    Size size;
    Painter paint;
};

// Centres a square in the box, its side a part of the shorter edge, and scales the symbol's 100
// units down to it. With a box of 100 x 100 and a part of 0.66 the side is 66, the scale 0.66 and
// the offset 17 on both axes.
void symbolIn(Brush& b, const Box& box, Symbol symbol, Colour colour, double part = 0.72)
{
    const double side = std::min(box.width, box.height) * part;
    b.within(box.x + (box.width - side) / 2, box.y + (box.height - side) / 2, side / 100, [&] { symbol(b, colour); });
}

// The word in a name that is a symbol's; else one that stays the same for this name.
Symbol symbolOf(const Name& name, bool skill)
{
    const auto kinds = skill ? skillKinds() : itemKinds();
    // The first kind in the list that occurs in the stem wins, so the order of the list matters
    // when a stem holds two of them.
    for (const std::string_view kind : kinds)
        if (name.says(kind))
            return skill ? skillSymbol(kind) : itemSymbol(kind);
    // The list must not be empty here, since the choice is used as an index into it.
    const std::string_view kind = kinds[name.any("symbol", static_cast<unsigned>(kinds.size()))];
    return skill ? skillSymbol(kind) : itemSymbol(kind);
}

Colour schoolOf(const Name& name)
{
    // The first word found wins, so a longer word has to stand before one it contains: with
    // "light" ahead of "lightning", a lightning skill would get the colour of light.
    constexpr std::pair<std::string_view, std::uint32_t> schools[] = {{"fire", 0xd8432b}, {"bomb", 0xd8632b}, {"frost", 0x2e8fe0},
        {"water", 0x2e8fe0}, {"lightning", 0x5a6ac8}, {"shadow", 0x6a3fa0}, {"drain", 0x8a2f5a}, {"skull", 0x5a4a7a}, {"light", 0xd8a02c},
        {"holy", 0xd8a02c}, {"heal", 0xd0a030}, {"poison", 0x4f7a2c}, {"thorns", 0x5a8a3a}, {"wind", 0x3f9a8a}, {"shield", 0x6b7fa8},
        {"earth", 0x9a6a3c}, {"beast", 0x9a6a3c}, {"summon", 0x7a4fc0}, {"blade", 0xa0483a}, {"arrow", 0x4f8a4a}, {"roar", 0xb85a2c}};
    for (const auto& [word, colour] : schools)
        if (name.says(word))
            return Colour(colour);
    return name.colour();
}

// --- painters by folder ---

void skillIcon(Brush& b, const Box& box, const Name& name, const Roles&)
{
    skillCell(b, box, schoolOf(name));
    symbolIn(b, box, symbolOf(name, true), {}, 0.66);
}

void itemIcon(Brush& b, const Box& box, const Name& name, const Roles&) { symbolIn(b, box, symbolOf(name, false), name.colour(), 0.8); }

void functionIcon(Brush& b, const Box& box, const Name& name, const Roles&)
{
    skillCell(b, box, name.colour());
    // The choice between 0 and 1 becomes the bool that selects item or skill symbols, so a name
    // keeps to one of the two sets even when it holds a word from the other.
    symbolIn(b, box, symbolOf(name, name.any("kind", 2)), Colour(0xf0c860), 0.66);
}

void qualityGround(Brush& b, const Box& box, const Name& name, const Roles&) { cell(b, box, palette::quality[name.quality()]); }
void qualityRim(Brush& b, const Box& box, const Name& name, const Roles&) { rim(b, box, palette::quality[name.quality()]); }

// Reads two digits: the tens are the quality, the units the number of gems on the lower rim. For
// 32 that is quality 3 with two gems, at 6.5 left and right of the middle. Unlike Name::quality, a
// tens digit of 0 stays 0 here, so palette::quality needs an entry for it.
void stageRim(Brush& b, const Box& box, const Name& name, const Roles&)
{
    const int quality = std::clamp(name.number / 10 % 10, 0, 5), stage = name.number % 10;
    rim(b, box, palette::quality[quality]);
    for (int pip = 0; pip < std::min(stage, 5); ++pip)
        gemKnob(b, box.x + box.width / 2 + (pip - (std::min(stage, 5) - 1) / 2.0) * 13, box.bottom() - 7, 6.5);
}

void rarityBadge(Brush& b, const Box& box, const Name& name, const Roles&)
{
    constexpr std::uint32_t metals[] = {0xb87a4a, 0xb87a4a, 0xcfd8e6, 0xf0c23a};
    // Numbers above 3 take the last metal; 0 and 1 share the first one.
    const Colour metal(metals[std::clamp(name.number, 0, 3)]);
    b.star(box.x + box.width / 2, box.y + box.height / 2, box.width * 0.46, 0.7, 8).shade(metal, 3);
    b.star(box.x + box.width / 2, box.y + box.height / 2, box.width * 0.24).shade({1, 1, 0.9}, 2);
}

// The trailing number is the id handed to the role function, which must therefore not be empty:
// calling an empty std::function throws.
void portrait(Brush& b, const Box& box, const Name& name, const Roles& role) { paintPortrait(b, figureOf(role(name.number)), box); }

void standing(Brush& b, const Box& box, const Name& name, const Roles& role)
{
    const Figure figure = figureOf(role(name.number));
    // The tighter of height and width sets the scale. In a box of 320 x 460 a figure of height 200
    // would allow 460 / 250 = 1.84 by height but 320 / 190 = 1.68 by width, so the width decides.
    const double scale = std::min(box.height / (figure.height + 50), box.width / 190) / figure.scale;
    paintFigure(b, figure, box.x + box.width / 2, box.bottom() - 30, scale);
}

void jobIcon(Brush& b, const Box& box, const Name& name, const Roles&)
{
    constexpr std::string_view symbols[] = {"sword", "sword", "staff", "book", "shield", "claw", "bow", "feather", "skull", "scroll", "gloves", "herb"};
    constexpr std::uint32_t colours[] = {0x888888, 0xb07a4a, 0x4aa8d8, 0xe6e0d0, 0xe08ab0, 0xe8c83a, 0x6ab04a, 0x3a6ad8, 0xc0392f, 0x8a6ad8, 0x3ac89a, 0xe8822a};
    // Both tables have twelve entries, one for each value the clamp lets through; a new job needs
    // an entry in both and a higher limit.
    const auto job = static_cast<std::size_t>(std::clamp(name.number, 0, 11));
    roundButton(b, box.x + box.width / 2, box.y + box.height / 2, box.width / 2 - 1, Colour(colours[job]));
    symbolIn(b, box, itemSymbol(symbols[job]), Colour(0xf0c860), 0.56);
}

void raceIcon(Brush& b, const Box& box, const Name& name, const Roles&)
{
    // Half the width serves for both axes, so the box has to be square, as it is in the rules that
    // lead here.
    const double middle = box.width / 2;
    roundButton(b, box.x + middle, box.y + middle, middle - 1, Colour(0x4a5080));
    // The portrait is drawn for the full box and cut to a circle, which leaves a ring of the
    // button showing around it. The facts are made up on the spot from the number, so the role
    // function is not asked.
    b.ellipse(box.x + middle, box.y + middle, middle * 0.76, middle * 0.76).clipped([&] {
        paintPortrait(b, figureOf({.id = name.number, .job = 10, .race = name.number, .sex = 1, .species = 1}), box);
    });
}

void flagPicture(Brush& b, const Box& box, const Name& name, const Roles&)
{
    const double w = box.width, h = box.height;
    b.move(box.x + w * 0.1, box.y + 4).line(box.right() - w * 0.1, box.y + 4).line(box.right() - w * 0.1, box.y + h * 0.74).line(box.x + w / 2, box.bottom() - 4);
    b.line(box.x + w * 0.1, box.y + h * 0.74).close().shade(name.colour(), 4);
    // The symbol is centred in the upper 86 percent of the box, because the flag narrows to a
    // point below.
    symbolIn(b, {box.x, box.y, w, h * 0.86}, symbolOf(name, true), Colour(0xf0c860), 0.52);
}

// Each currency has a shape of its own; gold is a coin.
void coin(Brush& b, const Box& box, const Name& name, const Roles&)
{
    struct Currency {
        std::string_view word, symbol;
        std::uint32_t colour;
    };
    constexpr Currency currencies[] = {{"kejin", "gem", 0x3aa7f0}, {"zuan", "gem", 0x3aa7f0}, {"gem", "gem", 0x3aa7f0}, {"fenchen", "pouch", 0x9a5ae0},
        {"jinghua", "potion", 0x2fc4d8}, {"xinde", "book", 0x4f8ad8}, {"kaogu", "shard", 0xd89a4a}, {"jinhuashi", "stone", 0x58c05a},
        {"longbi", "claw", 0xd8452b}, {"shengwang", "crown", 0xf0b83a}, {"tili", "food", 0xe8702c}};
    // The first word found in the stem ends the function with that currency's symbol; the coin
    // below is for names that match none, such as "goldicon".
    for (const Currency& one : currencies)
        if (name.says(one.word))
            return symbolIn(b, box, itemSymbol(one.symbol), Colour(one.colour), 0.94);
    const double radius = box.width * 0.44, x = box.x + box.width / 2, y = box.y + box.height / 2;
    const bool honour = name.says("rongyu");
    // "rongyu" goes before the number. Otherwise a numbered coin gets the colour chosen for its
    // name, and one with no number, or with 0, is gold.
    b.ellipse(x, y, radius, radius).shade(honour ? Colour(0xd8572a) : name.number ? name.colour() : Colour(0xffc93c), 3);
    b.ellipse(x, y, radius * 0.74, radius * 0.74).outline({0, 0, 0, 0.25}, 2.5);
    b.star(x, y, radius * 0.52).fill({1, 1, 0.85, 0.95});
}

void loadingPicture(Brush& b, const Box& box, const Name& name, const Roles& role)
{
    landscape(b, box, static_cast<Land>(name.number % lands), name.number);
    // An even start from 0 to 10 selects three consecutive roles. A start of 6 asks for 31007,
    // 31008 and 31009 and gives them the jobs 8, 7 and 1, the index wrapping round the eight
    // entries.
    const int first = static_cast<int>(name.any("hero", 6)) * 2;
    constexpr int jobs[] = {1, 2, 6, 4, 5, 3, 8, 7};
    for (int i = 0; i < 3; ++i) {
        // A copy of the facts, so setting the species and the job here does not reach the role
        // function's own data.
        RoleFacts facts = role(31001 + first + i);
        facts.species = 1;
        facts.job = jobs[(first + i) % 8];
        // The middle figure stands lower and is larger, which brings it to the front. The scales
        // are meant for a height of 720 and shrink with the box.
        paintFigure(b, figureOf(facts), box.x + box.width * (0.24 + 0.26 * i), box.bottom() - box.height * (i == 1 ? 0.07 : 0.11), box.height / 720 * (i == 1 ? 2.1 : 1.7));
    }
    // Transparent down to three quarters of the height, then darker towards the bottom edge.
    b.rectangle(box.x, box.y, box.width, box.height).fillDown({{0, {0, 0, 0.1, 0}}, {0.75, {0, 0, 0.1, 0}}, {1, {0, 0, 0.1, 0.6}}});
}

void campPicture(Brush& b, const Box& box, const Name& name, const Roles&)
{
    landscape(b, box, name.says("horde") ? Land::Desert : Land::Sea, name.says("horde") ? 3 : 5);
    b.rectangle(box.x, box.y, box.width, box.height).fill({0.1, 0.09, 0.2, 0.35});
}

void backdrop(Brush& b, const Box& box, const Name& name, const Roles&)
{
    constexpr std::string_view names[] = {"dusk", "forest", "desert", "snow", "volcano", "graveyard", "sea", "cave"};
    auto land = static_cast<Land>(name.any("land", lands));
    // The position in names is cast straight to Land, so the two must keep the same order. The
    // loop does not stop at a match: if a stem holds two of the words, the later one in the list
    // wins over the earlier and over the choice made above.
    for (std::size_t at = 0; at < std::size(names); ++at)
        if (name.says(names[at]))
            land = static_cast<Land>(at);
    landscape(b, box, land, static_cast<int>(name.any("view", 20)));
}

void letterbox(Brush& b, const Box& box, const Name&, const Roles&)
{
    b.rectangle(box.x, box.y, box.width, box.height).fillDown({{0, Colour(0x1b1d36)}, {0.5, Colour(0x2c3052)}, {1, Colour(0x1b1d36)}});
    // Diamonds 80 wide side by side, sixteen across 1280. Their heights, 24 to 96, are fixed for a
    // picture 120 high.
    for (double x = 0; x < box.width; x += 80)
        b.polygon({{x, 60}, {x + 40, 24}, {x + 80, 60}, {x + 40, 96}}).outline(palette::gold.alpha(0.22), 3);
    for (const double y : {3.0, box.height - 3})
        b.rectangle(0, y - 2, box.width, 4).fill(palette::gold);
}

void wheel(Brush& b, const Box& box, const Name&, const Roles&)
{
    const double radius = box.width * 0.36, x = box.width / 2, y = box.height / 2;
    // Teeth are drawn before the disc, ten of them 36 degrees apart. They reach from 0.8 to 1.3 of
    // the radius, so the disc covers their inner ends. At a width of 128 the radius is about 46
    // and the tips lie about 60 from the centre, inside the half width of 64.
    for (int tooth = 0; tooth < 10; ++tooth)
        b.within(x, y, 1, 1, tooth * M_PI / 5, [&] { b.rounded(-radius * 0.15, -radius * 1.3, radius * 0.3, radius * 0.5, 4).shade(palette::gold, 3); });
    b.ellipse(x, y, radius, radius).shade(palette::gold, 3.5);
    b.ellipse(x, y, radius * 0.66, radius * 0.66).shade(palette::goldDark, 3);
    // Three bars through the centre, 60 degrees apart, make six arms; the gem drawn afterwards
    // hides the crossing.
    for (int spoke = 0; spoke < 3; ++spoke)
        b.within(x, y, 1, 1, spoke * M_PI / 3, [&] { b.rounded(-radius * 0.08, -radius * 0.6, radius * 0.16, radius * 1.2, 3).fill(palette::goldLight); });
    b.ellipse(x, y, radius * 0.24, radius * 0.24).shade(palette::gem, 3);
}

void tombstone(Brush& b, const Box& box, const Name&, const Roles&)
{
    const double x = box.width / 2;
    b.ellipse(x, box.height - 12, 46, 9).fill({0, 0, 0, 0.3});
    b.move(x - 34, box.height - 12).line(x - 34, 52).curve(x - 34, 4, x + 34, 4, x + 34, 52).line(x + 34, box.height - 12).close().shade(Colour(0x9aa0ac), 4);
    // Two rounded bars gathered in one path and filled together form the cross.
    b.rounded(x - 5, 34, 10, 46, 3).rounded(x - 18, 46, 36, 10, 3).fill(Colour(0x555c6a));
}

// --- the theme ---

template <class F> void marked(Brush& b, const Box& box, F draw) { b.within(box.x + box.width / 2, box.y + box.height / 2, std::min(box.width, box.height) / 100, draw); }

template <std::uint32_t rgb> void themeButton(Brush& b, const Box& box, const Name&, const Roles&) { button(b, box, Colour(rgb)); }
template <std::uint32_t rgb> void themeRibbon(Brush& b, const Box& box, const Name&, const Roles&) { ribbon(b, box, Colour(rgb)); }
// The ends are half circles, the corner radius being half the height.
template <std::uint32_t rgb> void barFill(Brush& b, const Box& box, const Name&, const Roles&)
{
    const Colour colour(rgb);
    b.rounded(box.x, box.y, box.width, box.height, box.height / 2).fillDown({{0, lighter(colour, 0.45)}, {0.5, colour}, {1, darker(colour, 0.35)}});
}

void themeDialog(Brush& b, const Box& box, const Name&, const Roles&) { dialog(b, box); }
void themePanel(Brush& b, const Box& box, const Name&, const Roles&) { innerPanel(b, box); }
void themePaper(Brush& b, const Box& box, const Name&, const Roles&) { parchment(b, box); }
// Drawn with a part of 0; the fills are pictures of their own, under theme/bar-fill and
// theme/slider-fill.
void themeBar(Brush& b, const Box& box, const Name&, const Roles&) { bar(b, box, 0, {}); }
void themeShade(Brush& b, const Box& box, const Name&, const Roles&) { b.rectangle(0, 0, box.width, box.height).fill({0.04, 0.03, 0.08, 0.62}); }

void tab(Brush& b, const Box& box, const Name& name, const Roles&)
{
    const bool on = name.says("on");
    const Colour colour = on ? palette::orange : Colour(0x4a4f78);
    b.move(box.x + 3, box.bottom() - 2).line(box.x + 3, box.y + 16).curve(box.x + 3, box.y + 4, box.x + 10, box.y + 3, box.x + 18, box.y + 3);
    b.line(box.right() - 18, box.y + 3).curve(box.right() - 10, box.y + 3, box.right() - 3, box.y + 4, box.right() - 3, box.y + 16).line(box.right() - 3, box.bottom() - 2).close();
    // The closing true keeps the path, so that the outline on the next line can trace the same
    // shape. The other painters that fill and then outline one shape depend on it too.
    b.fillDown({{0, lighter(colour, 0.3)}, {0.5, colour}, {1, darker(colour, 0.3)}}, true);
    b.outline(palette::ink, 3.5);
    b.move(box.x + 12, box.y + 8).line(box.right() - 12, box.y + 8).outline({1, 1, 1, on ? 0.5 : 0.22}, 2.5);
}

void closeButton(Brush& b, const Box& box, const Name&, const Roles&)
{
    marked(b, box, [&] {
        roundButton(b, 0, 0, 47, palette::red);
        // The cross is stroked twice, 19 wide in ink and then 11 wide in white, which leaves a
        // dark edge of 4 on both sides. Swapping the two would hide the white.
        b.move(-16, -16).line(16, 16).move(16, -16).line(-16, 16).outline(palette::ink, 19);
        b.move(-16, -16).line(16, 16).move(16, -16).line(-16, 16).outline({1, 1, 1}, 11);
    });
}

void arrowButton(Brush& b, const Box& box, const Name& name, const Roles&)
{
    // The first word found decides, and a name with none of them points right. The y axis runs
    // downwards, so the negative quarter turn points up.
    const double angle = name.says("left") || name.says("back") ? M_PI : name.says("up") ? -M_PI / 2 : name.says("down") ? M_PI / 2 : 0;
    marked(b, box, [&] {
        b.within(0, 0, 1, 1, angle, [&] {
            // Drawn pointing right; the turn around it does the rest.
            b.polygon({{-30, -18}, {2, -18}, {2, -40}, {42, 0}, {2, 40}, {2, 18}, {-30, 18}}).shade(Colour(0xf0b83a), 7);
        });
    });
}

void helpButton(Brush& b, const Box& box, const Name&, const Roles&)
{
    marked(b, box, [&] {
        roundButton(b, 0, 0, 46, palette::blue);
        b.label(0, 24, 66, "?", {1, 1, 1}, 0.5, 5);
    });
}

void signButton(Brush& b, const Box& box, const Name& name, const Roles&)
{
    marked(b, box, [&] {
        roundButton(b, 0, 0, 46, name.says("minus") ? palette::red : palette::green);
        // The bars are collected in one path and painted by the single fill at the end; a minus
        // simply leaves out the upright one.
        b.rounded(-24, -7, 48, 14, 4);
        if (!name.says("minus"))
            b.rounded(-7, -24, 14, 48, 4);
        b.fill({1, 1, 1});
    });
}

void starPicture(Brush& b, const Box& box, const Name& name, const Roles&)
{
    b.star(box.x + box.width / 2, box.y + box.height * 0.53, box.width * 0.44).shade(name.says("off") ? Colour(0x59566f) : Colour(0xffcf3f), std::max(2.0, box.width * 0.07));
}

void redDot(Brush& b, const Box& box, const Name&, const Roles&)
{
    const double r = box.width * 0.4;
    b.ellipse(box.width / 2, box.height / 2, r, r).shade(Colour(0xf0352b), 2.5);
    b.ellipse(box.width * 0.42, box.height * 0.38, r * 0.3, r * 0.22).fill({1, 1, 1, 0.7});
}

void lockPicture(Brush& b, const Box& box, const Name&, const Roles&)
{
    marked(b, box, [&] {
        // The shackle comes before the body, which begins at -8 and so covers the shackle's ends
        // at -6.
        b.move(-20, -6).line(-20, -22).curve(-20, -48, 20, -48, 20, -22).line(20, -6).outline(palette::ink, 17);
        b.move(-20, -6).line(-20, -22).curve(-20, -48, 20, -48, 20, -22).line(20, -6).outline(Colour(0xb9c6d6), 9);
        b.rounded(-32, -8, 64, 48, 9).shade(Colour(0xe8b75a), 6);
        b.ellipse(0, 10, 7, 7).rounded(-3.5, 12, 7, 16, 3).fill(palette::ink);
    });
}

void checkBox(Brush& b, const Box& box, const Name&, const Roles&)
{
    b.rounded(4, 4, box.width - 8, box.height - 8, 8).fillDown({{0, Colour(0x1a1c34)}, {1, Colour(0x343860)}}, true);
    // Wide ink first, then the narrower gold on the same path, so the gold has a dark line on both
    // sides. The true keeps the path for that second stroke.
    b.outline(palette::ink, 6, true);
    b.outline(palette::gold, 2.5);
}

void checkMark(Brush& b, const Box& box, const Name&, const Roles&)
{
    marked(b, box, [&] {
        b.move(-28, 0).line(-8, 22).line(32, -28).outline(palette::ink, 24);
        b.move(-28, 0).line(-8, 22).line(32, -28).outline(Colour(0x7ddc4a), 14);
    });
}

void field(Brush& b, const Box& box, const Name&, const Roles&)
{
    b.rounded(3, 3, box.width - 6, box.height - 6, 10).fillDown({{0, Colour(0x12132a)}, {1, Colour(0x262a4c)}}, true);
    b.outline(palette::ink, 5, true);
    b.outline(palette::goldDark, 2);
}

void knob(Brush& b, const Box& box, const Name&, const Roles&)
{
    marked(b, box, [&] { gemKnob(b, 0, 0, 44); });
}

void toast(Brush& b, const Box& box, const Name&, const Roles&)
{
    b.rounded(2, 2, box.width - 4, box.height - 4, 16).fill({0.07, 0.06, 0.14, 0.88}, true);
    b.outline(palette::gold.alpha(0.9), 2.5);
}

void listRow(Brush& b, const Box& box, const Name& name, const Roles&)
{
    // A name with "on" in its stem is the highlighted row: warmer colours here and a golden inner
    // line below instead of a faint white one.
    const Colour top = name.says("on") ? Colour(0x6a5a3a) : Colour(0x3f4470), low = name.says("on") ? Colour(0x45392a) : Colour(0x2a2e50);
    b.rounded(2, 2, box.width - 4, box.height - 4, 12).fillDown({{0, top}, {1, low}}, true);
    b.outline(palette::ink, 3);
    b.rounded(4.5, 4.5, box.width - 9, box.height - 9, 10).outline(name.says("on") ? palette::goldLight.alpha(0.9) : Colour{1, 1, 1, 0.12}, 1.8);
}

void divider(Brush& b, const Box& box, const Name&, const Roles&)
{
    const double y = box.height / 2;
    // The line fades to nothing at both ends, using gold with no opacity rather than a different
    // colour.
    b.rectangle(0, y - 1.2, box.width, 2.4).fillAcross({{0, palette::gold.alpha(0)}, {0.5, palette::goldLight}, {1, palette::gold.alpha(0)}});
    gemKnob(b, box.width / 2, y, 5);
}

void pill(Brush& b, const Box& box, const Name&, const Roles&)
{
    b.rounded(3, 3, box.width - 6, box.height - 6, box.height / 2).fill({0.10, 0.09, 0.2, 0.88}, true);
    b.outline(palette::gold, 2.5);
}

void effectPicture(Brush& b, const Box& box, const Name& name, const Roles&)
{
    constexpr std::uint32_t colours[] = {0xff7a1f, 0x58b7ff, 0x7ddc4a, 0xa65be6, 0xffc83a, 0xff5a7a, 0x3fd8c0, 0xd8a070, 0xf0f4ff, 0x6a6ae0};
    // The stem decides the kind of effect, the last digit of the number its colour; the 10 is the
    // number of entries in the table.
    paintEffect(b, box, effectKind(name.stem), Colour(colours[name.number % 10]));
}

void chestPicture(Brush& b, const Box& box, const Name&, const Roles&) { symbolIn(b, box, itemSymbol("chest"), Colour(0xa8622e), 0.94); }

void shadow(Brush& b, const Box& box, const Name&, const Roles&)
{
    // Four faint ellipses from the largest to the smallest. The middle lies under all of them and
    // reaches about 40 percent darkness, while the edge has a single layer of 12 percent, which
    // makes the border soft.
    for (int ring = 4; ring > 0; --ring)
        b.ellipse(box.width / 2, box.height / 2, box.width * (0.36 + ring * 0.03), box.height * (0.32 + ring * 0.04)).fill({0.08, 0.04, 0.1, 0.12});
}

void logoPicture(Brush& b, const Box& box, const Name&, const Roles&) { logo(b, box); }
void mapPicture(Brush& b, const Box& box, const Name& name, const Roles&) { chapterMap(b, box, name.number); }

// Plates with the names of the heroes that a new player chooses from, their classes and races.
void namePlate(Brush& b, const Box& box, const Name& name, const Roles&)
{
    // Entry 0 belongs to number 37 and the last, the fourteenth, to number 50. Changing the list
    // means changing both limits in the check below, which keep the index inside it.
    constexpr const char* words[] = {"法师", "战士", "刺客", "", "刺客", "战士", "法师", "", "", "", "", "人类", "人类", "人类"};
    // Numbers below 40 get a red ribbon, the others a blue one.
    ribbon(b, box, Colour(name.number < 40 ? 0xb8443a : 0x3e5fb0));
    const std::string_view word = name.number >= 37 && name.number <= 50 ? words[name.number - 37] : "";
    b.text(box.x + box.width / 2, box.y + box.height * 0.64, box.height * 0.44, word, 0.5).fill({1, 0.95, 0.8, 1});
}

// A path nobody foresaw: by the words in it.
void byWords(Brush& b, const Box& box, const Name& name, const Roles& role)
{
    // Searches the whole path, folders included, whereas Name::says sees only the stem.
    const auto says = [&name](std::initializer_list<std::string_view> words) {
        return std::any_of(words.begin(), words.end(), [&](std::string_view word) { return name.path.find(word) != name.path.npos; });
    };
    // The groups are tried in this order, so a path with both "btn" and "bg" in it becomes a
    // button.
    if (says({"btn", "button", "anniu"}))
        button(b, box, palette::blue);
    else if (says({"frame", "kuang"}))
        innerPanel(b, box);
    else if (says({"bg", "ditu", "_di", "tiandi"}))
        innerPanel(b, box);
    else if (says({"title", "biaoti"}))
        ribbon(b, box, palette::red);
    else
        functionIcon(b, box, name, role);
}

// Digits in equal cells, white, so that they can be tinted.
template <char First> void digits(Brush& b, const Box& box, const Name&, const Roles&)
{
    // Counts the characters from First to '9' in their ASCII order. From '0' that is ten; from '.'
    // it is twelve, because '/' lies between '.' and '0'. The widths 25 * 10 and 24 * 12 in the
    // rules match these counts, and a new First needs its own.
    const int count = '9' - First + 1;
    const double cell = box.width / count;
    // The size is limited by height and by cell width. Cells of 25 x 46 are held to 35.5 by their
    // width, cells of 24 x 29 to about 23.8 by their height.
    for (int at = 0; at < count; ++at)
        b.label((at + 0.5) * cell, box.height * 0.8, std::min(box.height * 0.82, cell * 1.42), std::string(1, static_cast<char>(First + at)), {1, 1, 1}, 0.5, 4);
}

// The first prefix that fits wins, so a longer one must stand above a shorter one it begins with:
// "theme/bar-fill-red" above "theme/bar", "theme/checkbox" above "theme/check", "glyphs/rim" above
// "glyphs/". The empty prefix at the end fits whatever is left and must stay last, or the rules
// after it would never be reached. The sizes belong to the painters as well, since several of them
// use coordinates fixed for one size.
constexpr Rule rules[] = {
    {"fonts/vipnum", {24 * 12, 29}, digits<'.'>}, {"fonts/", {25 * 10, 46}, digits<'0'>},
    {"theme/dialog", {200, 200}, themeDialog}, {"theme/panel", {80, 80}, themePanel}, {"theme/paper", {120, 120}, themePaper},
    {"theme/button-orange", {180, 60}, themeButton<0xf0952b>}, {"theme/button-blue", {180, 60}, themeButton<0x3f8be0>},
    {"theme/button-green", {180, 60}, themeButton<0x4caf50>}, {"theme/button-red", {180, 60}, themeButton<0xc0453f>},
    {"theme/button-grey", {180, 60}, themeButton<0x7d8296>}, {"theme/title-blue", {300, 64}, themeRibbon<0x3e5fb0>},
    {"theme/title", {300, 64}, themeRibbon<0xb8443a>}, {"theme/tab", {140, 52}, tab}, {"theme/close", {56, 56}, closeButton},
    {"theme/arrow", {52, 52}, arrowButton}, {"theme/back", {64, 56}, arrowButton}, {"theme/help", {48, 48}, helpButton},
    {"theme/plus", {40, 40}, signButton}, {"theme/minus", {40, 40}, signButton}, {"theme/bar-fill-green", {36, 16}, barFill<0x58d04e>},
    {"theme/bar-fill-red", {36, 16}, barFill<0xe0483c>}, {"theme/bar-fill-blue", {36, 16}, barFill<0x3fa9f5>},
    {"theme/bar-fill-gold", {36, 16}, barFill<0xffb02e>}, {"theme/bar-fill-purple", {36, 16}, barFill<0xa65be6>}, {"theme/bar", {60, 24}, themeBar},
    {"theme/slider-fill", {60, 18}, barFill<0xffb02e>}, {"theme/slider", {60, 18}, themeBar}, {"theme/knob", {40, 40}, knob},
    {"theme/checkbox", {44, 44}, checkBox}, {"theme/check", {44, 44}, checkMark}, {"theme/field", {80, 48}, field},
    {"theme/cell", {96, 96}, qualityGround}, {"theme/rim", {96, 96}, qualityRim}, {"theme/toast", {120, 60}, toast}, {"theme/star", {44, 44}, starPicture},
    {"theme/dot", {24, 24}, redDot}, {"theme/lock", {52, 56}, lockPicture}, {"theme/divider", {300, 12}, divider}, {"theme/list-row", {80, 60}, listRow},
    {"theme/pill", {80, 40}, pill}, {"theme/shade", {16, 16}, themeShade}, {"theme/logo", {560, 300}, logoPicture}, {"theme/map", {1280, 720}, mapPicture},
    {"theme/wheel", {128, 128}, wheel}, {"theme/scene", {1280, 960}, backdrop},

    {"effect/chest", {200, 200}, chestPicture}, {"effect/shadow", {200, 48}, shadow}, {"effect/", {200, 200}, effectPicture},
    {"ui/common/ditu_shangxiapipeitiao", {1280, 120}, letterbox}, {"ui/common/horde", {640, 360}, campPicture}, {"ui/common/aliance", {640, 360}, campPicture},
    {"ui/common/frame_prop_", {90, 90}, qualityRim}, {"ui/common/ditu_daoju", {90, 90}, qualityGround}, {"ui/common/propFrameBg", {90, 90}, qualityGround},
    {"ui/common/icon_hongseitishidian", {24, 24}, redDot}, {"ui/common/icon_", {44, 44}, coin}, {"ui/common/flagItem", {96, 110}, flagPicture},
    {"ui/login/", {220, 60}, namePlate}, {"ui/loading/", {1280, 720}, loadingPicture}, {"loading/", {1280, 720}, loadingPicture}, {"common/wheel", {128, 128}, wheel}, {"goldicon", {80, 80}, coin},
    {"currency/", {44, 44}, coin}, {"skill/", {100, 100}, skillIcon}, {"prop/", {90, 90}, itemIcon}, {"glyphs/rim", {90, 90}, qualityRim}, {"glyphs/", {90, 90}, itemIcon},
    {"shopIcon/", {110, 110}, itemIcon}, {"head/", {110, 110}, portrait}, {"mainrolehead/", {110, 110}, portrait}, {"clothes/", {320, 460}, standing},
    {"frame_roleicon/bg", {110, 110}, qualityGround}, {"frame_roleicon/frame_qs_", {110, 110}, stageRim}, {"frame_roleicon/frame_rarity_", {110, 110}, qualityRim},
    {"frame_roleicon/", {110, 110}, qualityRim}, {"quality_frame/", {110, 110}, qualityRim}, {"role_rarity/", {44, 44}, rarityBadge}, {"life_rarity/", {44, 44}, rarityBadge},
    {"job/", {44, 44}, jobIcon}, {"race/", {44, 44}, raceIcon}, {"lifetype/", {44, 44}, raceIcon}, {"unionflag/", {96, 110}, flagPicture}, {"mubei", {110, 130}, tombstone},
    {"buff/buffframe", {40, 40}, qualityRim}, {"buff/", {40, 40}, skillIcon}, {"taskicon/", {90, 90}, functionIcon}, {"pathIcon/", {80, 80}, functionIcon},
    {"ac/", {100, 100}, functionIcon}, {"moreActive/", {300, 140}, backdrop}, {"dungeon/", {1280, 720}, mapPicture}, {"ui/mainUI/", {90, 90}, functionIcon},
    {"ui/topbuttonbar/", {90, 90}, functionIcon}, {"black", {16, 16}, themeShade},
    {"", {100, 100}, byWords},
};

} // namespace

// Gives no image for a path that ends in neither .png nor .jpg. The comparison is exact, so ".PNG"
// is turned away too.
std::optional<engine::Image> paint(std::string_view path, const std::function<RoleFacts(int)>& role)
{
    if (!path.ends_with(".png") && !path.ends_with(".jpg"))
        return {};
    const Name name(path);
    for (const Rule& rule : rules) {
        // Prefixes are compared from the very start of the path; with a leading slash or another
        // folder in front, a path falls through to the empty prefix and byWords.
        if (!path.starts_with(rule.path))
            continue;
        Brush brush(rule.size.width, rule.size.height);
        // The box is the whole canvas with its corner at 0, 0. Painters such as wheel, redDot and
        // field leave out box.x and box.y and would draw in the wrong place if given a box
        // elsewhere.
        rule.paint(brush, {0, 0, double(rule.size.width), double(rule.size.height)}, name, role);
        return brush.image();
    }
    return {};
}

} // namespace standin

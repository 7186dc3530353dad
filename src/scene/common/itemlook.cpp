/*
 * Turns rows of the `object` table into grounds, colours, effects and lines of text on nodes that
 * the caller passes. rowOf() fetches the row that several of the others read, and attributeLines()
 * makes the list that writeLines() puts on labels. No state is kept here between calls: showGlow()
 * remembers its light in the caller's weak pointer, and writeLines() finds its earlier copies by
 * their tag.
 */
#include "scene/common/itemlook.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "tools/stringtools.h"

#include "base/number.h"

namespace itemlook {

namespace {

enum ItemType { stageGear = 14, enchantedGear = 15, heroShard = 30, gearShard = 63 };
constexpr double million = 1'000'000;
constexpr int copied = 999;    // the tag of lines beyond the first
constexpr int firstMinor = 5;  // below it are the attributes that heroes live by: strength and the like
constexpr Colour green{143, 195, 31}, yellow{244, 220, 106};

} // namespace

Value rowOf(const Value& itemId)
{
    const Value row = cfg("object", itemId);
    if (!row.isRecord())
        logWarning("invalid obj id=%s", itemId.shown());
    return row;
}

// Keeps the result between 1 and 5: a quality of 0 becomes 1, and 7 becomes 5.
int quality(const Value& row) { return static_cast<int>(std::clamp<std::int64_t>(row["quality"].integer(), 1, 5)); }

bool isShard(const Value& row)
{
    const std::int64_t type = row["type"].integer();
    return type == heroShard || type == gearShard;
}

// Looks at the name after the first slash. Without a slash, npos + 1 wraps to 0 and the whole name
// is tested, so "a/bsx1" and "bsx1" both give 86.
double sizeOf(std::string_view icon) { return icon.substr(icon.find('/') + 1).starts_with("bsx") ? 86 : 100; }

void showGround(Sprite& ground, int quality) { ground.setPicture(format("images/ui/common/ditu_daoju%d.png", quality)); }

void showCount(Label& label, const Value& count)
{
    label.setText(count.shown());
    // The scale is set in both cases, since the label may still be small from an earlier count.
    label.setScale(count.number() >= million ? 0.85 : 1);
}

void showName(Label& label, const Value& row)
{
    label.setText(row["name"].view());
    label.setColour(qualityColour(row["quality"].integer()));
}

void showGlow(Node& panel, Weak<Node>& glow, int quality)
{
    // The old light goes even if the new quality gets none. The weak pointer is empty if the light
    // has already been destroyed.
    if (glow)
        glow->remove();
    glow = nullptr;
    if (quality < 5)
        return;
    SP& light = panel.add(SP::create("ui_0158"));
    light.setAnimation(0, "1_3", true);
    light.setPosition(50, 50);
    glow = &light;
}

bool listsAttributes(const Value& row)
{
    const std::int64_t type = row["type"].integer();
    return type == stageGear || type == enchantedGear || type == gearShard;
}

std::vector<Line> attributeLines(const Value& row)
{
    const std::vector<std::string> pieces = ParseMessageStringToTable(row["attribute_desc"].view());
    std::vector<Line> lines;
    // The pieces come in pairs of attribute number and text: "1", "A", "7", "B" give a yellow A
    // and a green B. A last piece without a partner is dropped, and a number that cannot be parsed
    // counts as 0.
    for (std::size_t at = 0; at + 1 < pieces.size(); at += 2)
        lines.push_back({pieces[at + 1], parseInteger(pieces[at]).value_or(0) >= firstMinor ? green : yellow});
    return lines;
}

void writeLines(Label& first, const std::vector<Line>& lines, double lineHeight)
{
    Node& block = *first.parent();
    // The copies are recognised by their tag, so `first` itself must not carry it.
    block.removeChildren(copied);
    first.setVisible(!lines.empty());
    for (std::size_t at = 0; at < lines.size(); ++at) {
        Label* label = &first;
        if (at > 0) {
            const Ref<Node> copy = first.clone();
            label = static_cast<Label*>(&block.add(copy));
            label->setTag(copied);
            // With the first line at y 100 and a line height of 20, the third line is at y 60.
            label->setY(first.y() - lineHeight * static_cast<double>(at));
        }
        label->setText(lines[at].text);
        label->setColour(lines[at].colour);
    }
}

} // namespace itemlook

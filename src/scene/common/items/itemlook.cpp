/*
 * Turns an item's row from the table `object` into pictures, colours and text on nodes that the
 * caller owns. Callers get the row from rowOf() once and pass it, or the quality taken from it, to
 * the other functions. The text functions return the height they used, so that the caller can
 * place the next thing below.
 */
#include "scene/common/items/itemlook.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "tools/stringtools.h"

#include "base/number.h"

namespace itemlook {

namespace {

enum ItemType { stageGear = 14, enchantedGear = 15, heroShard = 30, gearShard = 63 };
constexpr double million = 1'000'000;
constexpr int copyTag = 999;    // the tag of the labels that are added for all lines after the first
constexpr int firstMinorAttribute = 5;  // attributes with a lower id are the main ones, such as strength
constexpr Colour green{143, 195, 31}, yellow{244, 220, 106};

} // namespace

Value rowOf(const Value& itemId)
{
    const Value row = cfg("object", itemId);
    // The value is returned even so, and callers must cope with one that isn't a record.
    if (!row.isRecord())
        logWarning("invalid obj id=%s", itemId.toText());
    return row;
}

// Values outside the range move to its nearer end: 0 becomes 1, and 7 becomes 5.
int quality(const Value& row) { return static_cast<int>(std::clamp<std::int64_t>(row["quality"].integer(), 1, 5)); }

bool isShard(const Value& row)
{
    const std::int64_t type = row["type"].integer();
    return type == heroShard || type == gearShard;
}

// Tests the name after the first slash, so "a/bsx1" gives 86. Without a slash, find() returns
// npos, and npos + 1 is 0, so the whole name is tested.
double iconSize(std::string_view icon) { return icon.substr(icon.find('/') + 1).starts_with("bsx") ? 86 : 100; }

void showBackground(Sprite& ground, int quality) { ground.setPicture(format("images/ui/common/ditu_daoju%d.png", quality)); }

void showCount(Label& label, const Value& count)
{
    label.setText(count.toText());
    label.setScale(count.number() >= million ? 0.85 : 1);
}

void showName(Label& label, const Value& row)
{
    label.setText(row["name"].view());
    label.setColour(qualityColour(row["quality"].integer()));
}

void showGlow(Node& panel, Weak<Node>& glow, int quality)
{
    // The old glow goes before the quality is checked, so an icon that changes from quality 5 to 3
    // loses its light.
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

std::vector<Line> attributeLines(const Value& row)
{
    const std::int64_t type = row["type"].integer();
    if (type != stageGear && type != enchantedGear && type != gearShard)
        return {};
    const std::vector<std::string> pieces = ParseMessageStringToTable(row["attribute_desc"].view());
    std::vector<Line> lines;
    // The pieces come in pairs of id and text: "2", "A", "7", "B" gives a yellow A and a green B.
    // A last piece without a partner is dropped, and an id that isn't a number counts as 0.
    for (std::size_t at = 0; at + 1 < pieces.size(); at += 2)
        lines.push_back({pieces[at + 1], parseInteger(pieces[at]).value_or(0) >= firstMinorAttribute ? green : yellow});
    return lines;
}

double writeText(Label& label, std::string_view text, Size line)
{
    // This removes the copies of every label with this parent, so just one label in each parent
    // can have several lines.
    label.parent()->removeChildren(copyTag);
    label.setText(text);
    // The width must be set before the lines are counted, because it decides where the text wraps.
    label.setBox({line.width, 0});
    const double height = text.empty() ? 0 : line.height * static_cast<double>(label.lineCount());
    label.setBox({line.width, height});
    label.setVisible(height > 0);
    return height;
}

double writeLines(Label& first, const std::vector<Line>& lines, Size line)
{
    // This call also removes the old copies, and it hides the label if there are no lines.
    writeText(first, lines.empty() ? "" : lines.front().text, line);
    for (std::size_t at = 0; at < lines.size(); ++at) {
        Label* label = &first;
        if (at > 0) {
            label = static_cast<Label*>(&first.parent()->add(first.clone()));
            label->setTag(copyTag);
            label->setY(first.y() - line.height * static_cast<double>(at));
            label->setText(lines[at].text);
        }
        label->setColour(lines[at].colour);
    }
    return line.height * static_cast<double>(lines.size());
}

double writeAttributes(Label& first, const Value& row, Size line)
{
    const std::vector<Line> lines = attributeLines(row);
    // Other items have plain text in the same column, which may wrap.
    return lines.empty() ? writeText(first, row["attribute_desc"].view(), line) : writeLines(first, lines, line);
}

} // namespace itemlook

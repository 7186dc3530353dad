/*
 * Turns JSON descriptions into trees of nodes. A description is first completed with the fields of
 * its style and of the layout it includes; then its node is created, given its properties, and
 * sized and placed within its parent. Children wait in a queue until their parent has its size, so
 * a tree grows level by level from the root. Parsed files and finished trees are kept in two
 * caches until clearLayoutCache(). Types added with addLayoutType() must be known before a layout
 * that uses them is read, because both the check for typing errors and the creation of nodes look
 * them up.
 */
#include "engine/layout.h"

#include "base/json.h"
#include "base/log.h"
#include "base/number.h"
#include "base/utf8.h"
#include "engine/colours.h"
#include "engine/files.h"
#include "engine/layout_merge.h"
#include "engine/rich_text.h"
#include "engine/scroll.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <set>

namespace engine {

namespace {

using base::format;

// Limits for the depth of included layouts and for the number of nodes. They stop layouts that include each other
// endlessly.
constexpr int maxDepth = 30, maxNodes = 20000;

// The keys are paths as fileOf() returns them. A missing file has an entry too, with an empty
// value.
std::map<std::string, Value, std::less<>>& fileCache()
{
    static std::map<std::string, Value, std::less<>> files;
    return files;
}

std::string fileOf(std::string_view name)
{
    // Both "shop" and "shop.json" become "layout/shop.json". Everything from the last dot on is
    // dropped, so a name with a dot inside needs its extension: "menu.v2" would become
    // "layout/menu.json".
    const std::size_t dot = name.rfind('.');
    return "layout/" + std::string(name.substr(0, dot)) + ".json";
}

// A type of node that was added with addLayoutType().
struct AddedType {
    // Gets the description with its style and included layout already merged in. It must not
    // return null, because LayoutBuilder::make() uses the node at once.
    std::function<Ref<Node>(const Value&)> make;
    // Fields that this type knows in addition to the common ones. They only keep checkFields()
    // from logging a warning.
    std::set<std::string, std::less<>> fields;
};

std::map<std::string, AddedType, std::less<>>& addedTypes()
{
    // Created at the first call, so types can also be added while other static objects are being
    // initialized.
    static std::map<std::string, AddedType, std::less<>> all;
    return all;
}

// Finds typing errors in layouts: logs fields with unknown names, and fields that need two values but do not have two.
void checkFields(const Value& node, const std::string& where)
{
    static const std::set<std::string_view> fields{"type", "style", "layout", "name", "size", "at", "shift", "anchor",
        "scale", "rotation", "mirrored", "z", "tag", "visible", "opacity", "colour", "tint", "touch", "swallow",
        "picture", "stretch", "clip", "text", "font", "outline", "ink", "bold", "align", "valign", "spacing", "fit",
        "pressed", "disabled", "zoom", "direction", "margin", "inner", "percent", "placeholder", "longest", "password",
        "cell", "first", "children", "count", "columns", "step", "gap", "mark", "fill", "knob", "bright", "enabled",
        "needs", "hangs", "note", "checked", "grey", "alone", "below", "slant", "moves"};
    // "scale" and "gap" are not in this list, because they may also be a single number.
    static const std::set<std::string_view> pairs{"size", "at", "shift", "anchor", "step", "inner", "cell"};
    // This is the type as written in the file. Styles and included layouts have not been merged in
    // yet.
    const auto added = addedTypes().find(node["type"].view());
    for (const auto& [key, value] : node.fields()) {
        if (!fields.contains(key.view()) && (added == addedTypes().end() || !added->second.fields.contains(key.view())))
            base::logWarning("%s: unknown field \"%s\"; res/layout/README.md lists all fields", where, key);
        else if (pairs.contains(key.view()) && value.size() != 2)
            base::logWarning("%s: \"%s\" must have two values, for example [0, 0]", where, key);
    }
    // Children are either a record, whose keys are their names, or a list, where each child has a
    // "name" field.
    const Value children = node["children"];
    for (const auto& [name, child] : children.fields())
        checkFields(child, where + "/" + name.text());
    if (children.isList())
        for (const Value& child : children.items())
            checkFields(child, where + "/" + child["name"].text());
}

// Reads and checks a file at the first call only; later calls get the parsed value from the cache.
// A missing file gives an empty value, which is stored as well, so the error is logged once and
// not for each use.
Value readFile(std::string_view name)
{
    const std::string file = fileOf(name);
    if (const auto found = fileCache().find(file); found != fileCache().end())
        return found->second;
    const auto text = files::read(file);
    if (!text)
        base::logError("%s: this layout is missing", file);
    const Value description = text ? base::readJson(*text, file) : Value();
    // The theme is not a node but a record of styles, so each style is checked as if it were a
    // node.
    if (name != "theme")
        checkFields(description, file);
    else
        for (const auto& [style, fields] : description.fields())
            checkFields(fields, file + ": " + style.text());
    return fileCache()[file] = description;
}

// --- reading fields ---

// Reads a length, such as 120, "50%" (of the parent's length) or "100%-40". Returns `fallback` if the field is missing.
RelativeLength readLength(const Value& value, double fallback)
{
    // The result holds points first and then the fraction of the parent's length.
    if (!value.isText())
        return {value.number(fallback), 0};
    const std::string_view text = value.view();
    const std::size_t percent = text.find('%');
    if (percent == text.npos)
        return {base::parseNumber(text).value_or(fallback), 0};
    // "100%-40" becomes -40 points and the fraction 1, which is 560 in a parent of length 600.
    // After "50%" nothing follows, so the points are 0.
    return {base::parseNumber(text.substr(percent + 1)).value_or(0),
        base::parseNumber(text.substr(0, percent)).value_or(0) / 100};
}

Colour colour(const Value& value, Colour fallback = {}) { return readColour(value.view(), fallback); }

// The same words serve both directions, so "left" and "top" give the same result. Any other word
// gives the fallback.
Align align(const Value& value, Align fallback)
{
    const std::string_view word = value.view();
    if (word == "left" || word == "top")
        return Align::Start;
    if (word == "right" || word == "bottom")
        return Align::End;
    return word == "centre" ? Align::Middle : fallback;
}

Label::Fit fit(const Value& value, Label::Fit fallback)
{
    const std::string_view word = value.view();
    if (word == "shrink")
        return Label::Fit::Shrink;
    if (word == "cut")
        return Label::Fit::Cut;
    return word == "wrap" ? Label::Fit::Wrap : fallback;
}

std::optional<Rect> stretch(const Value& value)
{
    if (!value.isList())
        return {};
    // A list with only two numbers, such as [12, 8], gives a rectangle of 1 by 1 at that place.
    return Rect{value[0].number(), value[1].number(), value[2].number(1), value[3].number(1)};
}

// Reads an endless motion, such as {"seconds": 3, "opacity": [255, 120, 255], "shift": [[0, 0], [0, 6], [0, 0]]}. Each
// property goes through all its values within `seconds`, and then begins again. With two values, the speed is constant.
// With more values, the motion is slower near each of them.
Action readMotion(const Value& motion)
{
    constexpr double endless = 1e6; // in seconds; long enough to be practically endless (11 days)
    struct Keys {
        std::vector<Vec2> values;
        std::optional<Vec2> at(double progress) const
        {
            // A single value is no motion, so the property is left alone, as it is when the field
            // is missing.
            if (values.size() < 2)
                return {};
            // With three values and a progress of 0.75, the position is 1.5: halfway between the
            // second and the third value.
            const double position = progress * static_cast<double>(values.size() - 1);
            // The limit keeps `from + 1` inside the list even if the progress is 1.
            const std::size_t from = std::min(static_cast<std::size_t>(position), values.size() - 2);
            const double fraction = position - static_cast<double>(from);
            // Two values are not eased, so that a full turn from 0 to 360 degrees repeats without
            // slowing down at the seam.
            const double eased = values.size() > 2 ? sineInOut(fraction) : fraction;
            return values[from] + (values[from + 1] - values[from]) * eased;
        }
    };
    // A plain number is stored in x, so that shifts and single values can share the same code.
    const auto keys = [&motion](const char* field) {
        Keys result;
        for (const Value& value : motion[field].items())
            result.values.push_back(value.isList() ? Vec2{value[0].number(), value[1].number()}
                                                   : Vec2{value.number(), 0});
        return result;
    };
    // The lower limit also keeps the progress below from being divided by 0.
    const double seconds = std::max(0.05, motion["seconds"].number(1));
    const Keys shift = keys("shift"), opacity = keys("opacity"), scale = keys("scale"), rotation = keys("rotation");
    return Action::custom(endless, [=](Node& node) -> Action::Progress {
        // This inner function is made for the node that the action runs on. It remembers that
        // node's rotation at the start and the shift applied so far.
        return [=, startRotation = node.rotation(), shifted = Vec2()](Node& moved, double time) mutable {
            // `time` is the elapsed part of the whole duration, so it is first turned back into
            // seconds. After 3.5 seconds of a 3-second motion, the progress is 0.5 / 3, or about
            // 0.17.
            const double progress = std::fmod(time * endless, seconds) / seconds;
            // Adds only the difference from the previous shift: from (0, 3) to (0, 4), that is (0,
            // 1). Offsets that the node has for other reasons are kept.
            if (const auto now = shift.at(progress))
                moved.addOffset(*now - std::exchange(shifted, *now));
            if (const auto now = opacity.at(progress))
                moved.setOpacity(now->x);
            if (const auto now = scale.at(progress))
                moved.setPressScale(now->x);
            // The values are relative to the rotation at the start, while those for the opacity
            // replace it.
            if (const auto now = rotation.at(progress))
                moved.setRotation(startRotation + now->x);
        };
    });
}

// --- creating nodes ---

// Returns the size to which a child's percentages refer. In a scroll view, this is the size of the content.
Size contentSizeOf(const Node& parent)
{
    const auto* scroll = dynamic_cast<const ScrollView*>(&parent);
    return scroll ? scroll->inner().size() : parent.size();
}

// Vertical if the field is missing or has another word.
ScrollView::Direction direction(const Value& description)
{
    const std::string_view word = description["direction"].view();
    return word == "horizontal" ? ScrollView::Direction::Horizontal
        : word == "both"        ? ScrollView::Direction::Both
        : word == "none"        ? ScrollView::Direction::None
                                : ScrollView::Direction::Vertical;
}

// Returns the description of a coloured box with the layout's name. The box is shown instead of a missing layout.
Value missingLayoutBox(std::string_view name)
{
    // The box is a description and not a node, so resolveIncludes() can merge the including node's
    // own fields into it, such as its position.
    Value text = Value::record(), children = Value::record(), box = Value::record();
    text.set("text", name);
    text.set("font", 16);
    children.set("missing layout", text);
    box.set("size", Value::list({300, 100}));
    box.set("colour", "#ff00ff5a");
    box.set("children", children);
    return box;
}

// Builds one tree: make() and place() for the root, then finish() for everything below it. The
// caller must hold the root until finish() is done, because the queue refers to nodes without
// owning them. The node count is for a single tree, so each layout needs a builder of its own.
class LayoutBuilder {
public:
    explicit LayoutBuilder(std::string_view source) : source_(source) {}

    // Creates a node, but not its children: finish() creates them later.
    Ref<Node> make(Value description, const std::string& name, int depth)
    {
        // Only counts. finish() compares the number with the limit.
        ++nodeCount_;
        description = resolveIncludes(description, depth);
        const Ref<Node> node = createNode(description, name);
        node->setName(name);
        // This comes before place(), which uses the node's current size where the description
        // gives none, for example the size of a sprite's picture.
        setProperties(*node, description);
        if (description["children"].isRecord() || description["children"].isList())
            addChildren(*node, description["children"], depth);
        return node;
    }

    // Sets the node's size and position, which can depend on the parent's size.
    void place(Node& node, const Value& description, Size parent)
    {
        const Value size = description["size"], at = description["at"], shift = description["shift"];
        // Without "at", a panel starts at its parent's origin, while other nodes are placed in the
        // parent's middle.
        const bool isPanel = dynamic_cast<Panel*>(&node) != nullptr;
        LayoutRule rule;
        if (!size.missing()) {
            // If a value of "size" cannot be read, the node keeps its current width or height.
            rule.width = readLength(size[0], node.width());
            rule.height = readLength(size[1], node.height());
            node.setSize(rule.width.inPoints(parent.width), rule.height.inPoints(parent.height));
        }
        rule.x = at.missing() && !isPanel ? RelativeLength{0, 0.5} : readLength(at[0], 0);
        rule.y = at.missing() && !isPanel ? RelativeLength{0, 0.5} : readLength(at[1], 0);
        // The shift is always in points and is added to "at": ["50%", 0] with a shift of [20, 0]
        // gives x = 320 in a parent 600 wide.
        rule.x.points += shift[0].number();
        rule.y.points += shift[1].number();
        // {"needs": true} is for dialogs. If the screen is not high enough, the dialog gets smaller, so that about 30
        // points of space remain above and below it. It has no effect if the parent is narrower than the screen.
        const Value needs = description["needs"];
        rule.scalesPosition = description["hangs"].isNumber();
        // "hangs" comes before "needs". A number is the required height itself, while {"needs":
        // true} derives it from the node: a dialog 660 high needs 720. A value of 0 means that no
        // height is required.
        rule.fullSizeHeight = rule.scalesPosition ? description["hangs"].number()
            : needs.isNumber()      ? needs.number()
            : needs.boolean() && parent.width >= 1280 ? node.height() + 60
                                                      : 0;
        node.setPosition(rule.positionIn(parent));
        node.setFitScale(rule.fitScaleIn(parent));
        // A rule that does not depend on the parent has done its work with the two calls above.
        // addGroup() reads the stored rules again when it arranges nodes.
        if (rule.dependsOnParent())
            node.setLayoutRule(rule);
        if (auto* scroll = dynamic_cast<ScrollView*>(&node); scroll && description["inner"].isList())
            scroll->setInnerSize({description["inner"][0].number(), description["inner"][1].number()});
    }

    // If the description names a style or a layout, adds their fields to it. Fields of the description itself have
    // priority.
    Value resolveIncludes(Value description, int depth) const
    {
        // `depth` grows with each included layout or style and also with each level of children,
        // so the limit applies to deeply nested nodes too. The exception costs only the child
        // concerned, unless it happens at the root.
        if (depth > maxDepth)
            throw std::runtime_error(format(
                "layouts are included more than %d levels deep, probably because one of them includes itself", maxDepth));
        // The style is merged before the included layout. A field of the node itself therefore
        // wins over the style, and the style wins over the layout. The style can also supply the
        // "layout" field.
        if (const Value style = description["style"]; style.isText()) {
            const Value found = readFile("theme")[style.view()];
            if (found.missing())
                base::logWarning("%s: layout/theme.json has no style \"%s\"", source_, style);
            description = merged(resolveIncludes(found, depth + 1), description);
        }
        if (const Value inner = description["layout"]; inner.isText()) {
            Value own = description.clone();
            // make() resolves descriptions that have already been resolved. If "layout" stayed in
            // the result, the same layout would be merged in again.
            own.remove("layout");
            const Value found = readFile(inner.view());
            description = merged(found.isRecord() ? resolveIncludes(found, depth + 1) : missingLayoutBox(inner.view()), own);
        }
        return description;
    }

private:
    Ref<Node> createNode(const Value& d, const std::string& name) const
    {
        // Without a "type", a text wins over a picture: a node with both fields becomes a label. A
        // button must therefore name its type.
        const std::string_view type = d["type"].view(d.has("text") ? "text" : d.has("picture") ? "image" : "panel");
        if (type == "panel")
            return base::make<Panel>();
        if (type == "image")
            return base::make<ImageView>();
        if (type == "sprite")
            return base::make<Sprite>();
        if (type == "text")
            return base::make<Label>(d["text"].toText(), d["font"].number(20));
        if (type == "button")
            return base::make<Button>(d["picture"].text(), d["pressed"].text(), d["disabled"].text());
        if (type == "list")
            return base::make<ListView>(Size{}, direction(d));
        if (type == "scroll")
            return base::make<ScrollView>(Size{}, direction(d));
        if (type == "pages")
            return base::make<PageView>();
        if (type == "bar")
            return base::make<LoadingBar>(d["picture"].text());
        if (type == "slider")
            return base::make<Slider>(d["picture"].view("theme/slider.png"), d["fill"].view("theme/slider-fill.png"),
                d["knob"].view("theme/knob.png"));
        if (type == "check")
            return base::make<CheckBox>(d["picture"].view("theme/checkbox.png"), d["mark"].view("theme/check.png"));
        if (type == "field")
            return base::make<TextField>(d["placeholder"].text(), d["font"].number(20));
        if (type == "rich") {
            // Only the points of the width are used here, because the parent's size is not known
            // yet. place() sets the size with the percentage.
            const auto rich = base::make<RichText>(readLength(d["size"][0], 0).points, d["font"].number(20));
            rich->setAnchor(0.5, 0.5);
            return rich;
        }
        // The added "0" makes sure that there is a first character even if "first" is an empty
        // text.
        if (type == "digits")
            return base::make<AtlasLabel>(d["text"].toText(), d["picture"].text(),
                Size{d["cell"][0].number(25), d["cell"][1].number(46)},
                base::utf8::toUtf32(d["first"].text("0") + "0").front());
        if (type == "bitmap")
            return base::make<BitmapLabel>(d["text"].toText(), d["font"].view());
        if (type == "node")
            return base::make<Widget>();
        // Added types are looked up last, so they cannot replace one of the types above.
        if (const auto added = addedTypes().find(type); added != addedTypes().end())
            return added->second.make(d);
        base::logWarning("%s: %s has the unknown type \"%s\", so it becomes a panel", source_, name, type);
        return base::make<Panel>();
    }

    // Most missing fields set a default rather than leaving the node as it is. The type tests are
    // separate on purpose: a node goes through each block whose class it belongs to.
    static void setProperties(Node& node, const Value& d)
    {
        if (const Value anchor = d["anchor"]; anchor.isList())
            node.setAnchor(anchor[0].number(), anchor[1].number());
        // A single number applies to both directions.
        if (const Value scale = d["scale"]; !scale.missing())
            node.setScale(scale.isList() ? scale[0].number(1) : scale.number(1),
                scale.isList() ? scale[1].number(1) : scale.number(1));
        node.setRotation(d["rotation"].number());
        node.setTag(static_cast<int>(d["tag"].integer(node.tag())));
        // addPlaced() reads this value back when it adds the node to its parent.
        node.setZ(d["z"].number());
        node.setVisible(d["visible"].boolean(true));
        node.setOpacity(d["opacity"].number(255));
        node.setTint(colour(d["tint"]));
        node.setPassesTint(!d["alone"].boolean());
        node.setGrey(d["grey"].boolean());
        node.setDescendantsGrey(d["grey"].boolean());
        if (d["moves"].isRecord())
            node.setMotion(readMotion(d["moves"]));
        node.setMirrored(d["mirrored"].boolean());
        if (auto* widget = dynamic_cast<Widget*>(&node)) {
            widget->setTouchable(d["touch"].boolean(widget->touchable()));
            widget->setSwallows(d["swallow"].boolean(true));
            widget->setEnabled(d["enabled"].boolean(true));
        }
        if (auto* panel = dynamic_cast<Panel*>(&node)) {
            panel->setColour(colour(d["colour"], panel->colour()));
            panel->setPicture(d["picture"].text(), stretch(d["stretch"]));
            panel->setClipping(d["clip"].boolean(panel->clipping()));
        }
        if (auto* sprite = dynamic_cast<Sprite*>(&node)) {
            sprite->setPicture(d["picture"].text());
            // Without a "size", the sprite is as large as its picture.
            if (sprite->picture() && !d.has("size"))
                sprite->setSize(sprite->picture()->size);
            sprite->setStretch(stretch(d["stretch"]));
        }
        if (auto* button = dynamic_cast<Button*>(&node)) {
            button->setStretch(stretch(d["stretch"]));
            button->setZoom(d["zoom"].number(-0.06));
            button->setBright(d["bright"].boolean(true));
            if (d.has("text")) {
                // The caption must be set first, because the next line changes the label that
                // shows it. Captions shrink by default instead of wrapping.
                button->setCaption(d["text"].toText());
                setTextProperties(button->caption(), d, Label::Fit::Shrink);
            }
        } else if (auto* label = dynamic_cast<Label*>(&node)) {
            setTextProperties(*label, d);
        }
        if (auto* bar = dynamic_cast<LoadingBar*>(&node)) {
            bar->setPicture(d["picture"].text(), stretch(d["stretch"]));
            bar->setPercent(d["percent"].number(100));
        }
        if (auto* field = dynamic_cast<TextField*>(&node)) {
            // A negative number would turn into a huge length when converted to an unsigned type.
            field->setMaxLength(static_cast<std::size_t>(std::max<std::int64_t>(0, d["longest"].integer())));
            field->setPassword(d["password"].boolean());
            field->setColour(colour(d["colour"]));
        }
        if (auto* list = dynamic_cast<ListView*>(&node))
            list->setMargin(d["margin"].number());
        if (auto* check = dynamic_cast<CheckBox*>(&node))
            check->setChecked(d["checked"].boolean());
        if (auto* rich = dynamic_cast<RichText*>(&node))
            addRichTextPieces(*rich, d);
        if (auto* slider = dynamic_cast<Slider*>(&node))
            slider->setPercent(d["percent"].number());
    }

    static void setTextProperties(Label& label, const Value& d, Label::Fit defaultFit = Label::Fit::Wrap)
    {
        label.setFontSize(d["font"].number(label.fontSize()));
        // Two colours are a gradient from top to bottom; a single one is used for the whole text.
        if (const Value colours = d["colour"]; colours.isList())
            label.setColour(colour(colours[0]), colour(colours[1]));
        else
            label.setColour(colour(colours, label.colour()));
        label.setSlant(d["slant"].number());
        label.setOutline(d["outline"].number(label.outline()), colour(d["ink"], Colour::hex(0x2a1f33)));
        label.setBold(d["bold"].boolean());
        // "spacing" is the distance between lines. The space between characters cannot be set in a
        // layout.
        label.setSpacing(0, d["spacing"].number());
        label.setAlign(align(d["align"], Align::Middle), align(d["valign"], Align::Middle));
        label.setFit(fit(d["fit"], defaultFit));
    }

    // Adds the pieces of a rich text. Each piece is a plain text, or a record with a text or a picture, and with a
    // colour and size of its own.
    static void addRichTextPieces(RichText& rich, const Value& d)
    {
        rich.setSpacing(0, d["spacing"].number());
        rich.setOutline(d["outline"].number(), colour(d["ink"], Colour::hex(0x2a1f33)));
        rich.setAlign(align(d["align"], Align::Start));
        // A single text is treated as a list with one piece.
        const Value pieces = d["text"].isList() ? d["text"] : Value::list({d["text"]});
        for (const Value& piece : pieces.items()) {
            // A piece with a picture is added as a sprite, and its text is ignored if it has one.
            if (const Value picture = piece["picture"]; picture.isText()) {
                const auto sprite = base::make<Sprite>(picture.view());
                if (const Value size = piece["size"]; size.isList())
                    sprite->setSize(size[0].number(), size[1].number());
                rich.add(RichText::Piece{.node = sprite});
            } else if (const std::string text = (piece.isRecord() ? piece["text"] : piece).toText(); !text.empty()) {
                // A piece without a colour takes the colour of the whole text. Empty pieces are
                // left out by the condition above.
                rich.add(RichText::Piece{.text = text, .colour = colour(piece["colour"], colour(d["colour"])),
                    .size = piece["font"].number(), .outline = piece["outline"].number(-1)});
            }
        }
    }

    void addChildren(Node& parent, const Value& children, int depth)
    {
        // The children are created later, in finish(), because their percentages depend on the parent's final size.
        pending_.push_back({&parent, children, depth});
    }

public:
    // Creates the children of all nodes. Outer nodes come first, because the size of inner nodes can depend on them.
    void finish()
    {
        // Creating a child can append its own children to pending_, so the loop uses an index and
        // compares with the current size each time. An iterator would become invalid when the
        // vector grows.
        for (std::size_t at = 0; at < pending_.size(); ++at) {
            // This is thrown outside tryChild(), so it ends the whole layout, and makeLayout()
            // returns its coloured box instead.
            if (nodeCount_ > maxNodes)
                throw std::runtime_error(format("the layout has more than %d nodes", maxNodes));
            // A copy, because a reference into pending_ could dangle as soon as a child is
            // created.
            const Pending pending = pending_[at];
            if (pending.children.isRecord()) {
                for (const auto& [name, child] : inDrawingOrder(mergedChildren({}, pending.children)))
                    tryChild(*pending.parent, child, name, pending.depth);
            } else {
                // Children in a list are added in the order of the list, without sorting.
                for (const Value& child : pending.children.items())
                    tryChild(*pending.parent, child, child["name"].text(), pending.depth);
            }
        }
    }

private:
    // The children of a node, which finish() has not created yet.
    struct Pending {
        // Not owned. The node must still exist when finish() reaches this entry.
        Node* parent;
        Value children;
        // The parent's depth, so that the count goes on from there and does not begin again at
        // each level.
        int depth;
    };

    // Adds a child. If this fails, only logs the error, so that the other children are still added.
    void tryChild(Node& parent, const Value& raw, const std::string& name, int depth)
    {
        try {
            addChild(parent, raw, name, depth);
        } catch (const std::exception& error) {
            base::logError("%s: %s/%s: %s", source_, parent.path(), name, error.what());
        }
    }

    void addChild(Node& parent, const Value& raw, const std::string& name, int depth)
    {
        if (!raw.isRecord()) {
            base::logWarning("%s: %s is left out, because its description is not a record", source_, name);
            return;
        }
        // Resolved before anything else is read, because the type, "count" or "step" can come from
        // a style or an included layout.
        const Value description = resolveIncludes(raw, depth + 1);
        if (isGroup(description))
            return addGroup(parent, description, depth);
        const Value step = description["step"], shift = description["shift"];
        // Without "columns", the repeated children are placed in a column if "step", the distance from one to the next,
        // is vertical. Otherwise, they are placed in a row.
        const std::int64_t defaultColumns = step[0].number() == 0 ? 1 : description["count"].integer(1);
        // At least 1, because the index is divided by it below.
        const std::int64_t columns = std::max<std::int64_t>(1, description["columns"].integer(defaultColumns));
        std::int64_t index = 0;
        for (const auto& [childName, childDescription, hasPosition] : repeatedChildren(raw, description, name, depth)) {
            if (description.has("count") && !hasPosition) {
                // With 3 columns and a step of [80, -60], the fifth copy has index 4. It is in
                // column 1 of row 1, so it is shifted by (80, -60).
                const double x = shift[0].number() + static_cast<double>(index % columns) * step[0].number();
                const double y = shift[1].number() + static_cast<double>(index / columns) * step[1].number();
                childDescription.set("shift", Value::list({x, y}));
            }
            addPlaced(parent, childDescription, childName, depth);
            // Copies with a position of their own are counted too, so they leave a gap and the
            // others keep their places.
            ++index;
        }
    }

    struct RepeatedChild {
        std::string name;
        Value description;
        bool hasPosition = false; // true: this copy has its own "at", so it is not placed in line with the others
    };

    // Returns all nodes that a description creates. With {"count": 2}, "Prop_%d" creates Prop_1 and Prop_2.
    std::vector<RepeatedChild> repeatedChildren(const Value& raw, const Value& description, const std::string& name,
        int depth) const
    {
        // Without a "count", the name is used as it is, and a "%d" in it is not replaced.
        if (!description.has("count"))
            return {{name, description}};
        std::vector<RepeatedChild> all;
        // A count of 0 is allowed and creates nothing.
        const std::int64_t count = std::clamp<std::int64_t>(description["count"].integer(1), 0, 1000);
        const std::int64_t first = description["first"].integer(1);
        for (std::int64_t number = first; number < first + count; ++number) {
            // Looked up by the copy's number, which begins at "first" and not necessarily at 0.
            const Value changes = raw["each"][number]; // the changes that apply only to this copy
            // The changes are merged into the raw description and resolved afterwards, so that a
            // copy can also choose another style or layout. Each copy is a clone, because the
            // lines below and addChild() modify it.
            const Value copy = changes.isRecord() ? resolveIncludes(merged(raw, changes), depth + 1).clone()
                                                  : description.clone();
            copy.remove("count");
            insertNumber(copy, number);
            // A name without "%" is given to all copies alike.
            all.push_back({name.find('%') == std::string::npos ? name : format(name, number), copy, changes.has("at")});
        }
        return all;
    }

    // Replaces "%d" by `number` in the texts and picture names of a node and of all nodes below it. Skips nodes below
    // it that have a "count", because these are numbered separately.
    static void insertNumber(const Value& description, std::int64_t number)
    {
        // With the number 3, "icons/%d.png" becomes "icons/3.png". The description is changed in
        // place, so callers must pass a clone.
        for (const char* field : {"text", "picture"})
            if (const Value text = description[field]; text.view().find("%d") != std::string_view::npos)
                description.set(field, format(text.view(), number));
        for (const Value& child : description["children"].items())
            if (child.isRecord() && !child.has("count"))
                insertNumber(child, number);
    }

    Node& addPlaced(Node& parent, const Value& description, const std::string& name, int depth)
    {
        // The node is sized and placed before it is added, so place() gets the parent's size as an
        // argument.
        const Ref<Node> node = make(description, name, depth + 1);
        place(*node, description, contentSizeOf(parent));
        return parent.add(node, node->z());
    }

    // Adds the children of a row, column or grid. Such a group is not a node itself. In a grid, all cells are as large
    // as the largest child. In a row or column, each child takes only as much space as it needs.
    void addGroup(Node& parent, const Value& group, int depth)
    {
        const std::string_view type = group["type"].view();
        std::vector<Node*> nodes;
        // The children are first created and placed like any others. Their positions are replaced
        // below, when the sizes of all of them are known, so "at" and "shift" of a child have no
        // effect in a group.
        for (const auto& [name, child] : inDrawingOrder(mergedChildren({}, group["children"])))
            for (const auto& [childName, childDescription, placed] :
                repeatedChildren(child, resolveIncludes(child, depth + 1), name, depth))
                nodes.push_back(&addPlaced(parent, childDescription, childName, depth));
        // A row without nodes would have 0 columns, and the number of rows is divided by that.
        if (nodes.empty())
            return;
        const auto gridColumns = [&] {
            return static_cast<std::size_t>(std::clamp<std::int64_t>(group["columns"].integer(5), 1, 1000));
        };
        const std::size_t columns = type == "row" ? nodes.size() : type == "column" ? 1 : gridColumns();
        const Size space = contentSizeOf(parent);
        // If there are fewer nodes than columns, the unused columns take up no space: three nodes
        // in a grid of 5 columns are centred as three.
        std::vector<RelativeLength> columnWidths(std::min(columns, nodes.size()));
        // Rounds up: 7 nodes in 5 columns need 2 rows.
        std::vector<RelativeLength> rowHeights((nodes.size() + columns - 1) / columns);
        for (std::size_t n = 0; n < nodes.size(); ++n) {
            // A column is as wide as its widest node, and a row is as high as its highest.
            // Percentages are compared in points, but kept as percentages.
            columnWidths[n % columns] = longer(columnWidths[n % columns], widthOf(*nodes[n]), space.width);
            rowHeights[n / columns] = longer(rowHeights[n / columns], heightOf(*nodes[n]), space.height);
        }
        if (type == "grid") {
            std::fill(columnWidths.begin(), columnWidths.end(), longest(columnWidths, space.width));
            std::fill(rowHeights.begin(), rowHeights.end(), longest(rowHeights, space.height));
        }
        const Value gap = group["gap"], at = group["at"];
        const double gapX = gap.isList() ? gap[0].number() : gap.number(10);
        const double gapY = gap.isList() ? gap[1].number() : gap.number(10);
        // The sum of all parts plus the gaps between them: three columns of 100 with a gap of 10
        // are 320 long.
        const auto length = [](const std::vector<RelativeLength>& parts, double between) {
            return std::accumulate(parts.begin(), parts.end(),
                RelativeLength{between * static_cast<double>(parts.size() - 1)});
        };
        // "align" defines which side of the group is at the group's position. By default, this is the middle.
        const std::string_view align = group["align"].view();
        // A grid has a separate field for each direction. A row or column uses "align" for both,
        // so "top" moves it vertically and leaves it centred horizontally.
        const std::string_view verticalAlign = type == "grid" ? group["valign"].view() : align;
        // The group's left edge. A group 320 wide in the middle of a parent 600 wide begins at 300
        // - 160 = 140.
        const RelativeLength left = (at.missing() ? RelativeLength{0, 0.5} : readLength(at[0], 0))
            + length(columnWidths, gapX) * (align == "left" ? 0 : align == "right" ? -1 : -0.5);
        // The group's upper edge. y grows upwards, so half the height is added here, and each row
        // is subtracted further down.
        RelativeLength rowTop = (at.missing() ? RelativeLength{0, 0.5} : readLength(at[1], 0))
            + length(rowHeights, gapY) * (verticalAlign == "top" ? 0 : verticalAlign == "bottom" ? 1 : 0.5);
        for (std::size_t row = 0; row < rowHeights.size(); ++row) {
            RelativeLength columnLeft = left;
            // The last row can be shorter: with 7 nodes in 5 columns, it has 2.
            const std::size_t nodesInRow = std::min(columnWidths.size(), nodes.size() - row * columns);
            for (std::size_t column = 0; column < nodesInRow; ++column) {
                Node& node = *nodes[row * columns + column];
                // Starts from the node's own rule, so that its relative size and its height
                // requirement are kept. Only the position is replaced.
                LayoutRule rule = node.layoutRule();
                // distances from the node's middle to its anchor, as fractions of its size
                const double middleToAnchorX = (node.anchor().x - 0.5) * signOf(node.scaleX());
                const double middleToAnchorY = (node.anchor().y - 0.5) * signOf(node.scaleY());
                // Centres the node in its cell. A node 100 wide with its anchor at the left edge
                // gets a position 50 points left of the cell's middle; if its horizontal scale is
                // negative, 50 points to the right.
                rule.x = columnLeft + columnWidths[column] * 0.5 + widthOf(node) * middleToAnchorX;
                rule.y = rowTop + rowHeights[row] * -0.5 + heightOf(node) * middleToAnchorY;
                node.setPosition(rule.positionIn(space));
                // The second test replaces an earlier rule that depended on the parent, which
                // would otherwise still hold the old position.
                if (rule.dependsOnParent() || node.layoutRule().dependsOnParent())
                    node.setLayoutRule(rule);
                columnLeft = columnLeft + columnWidths[column] + RelativeLength{gapX};
            }
            rowTop = rowTop + rowHeights[row] * -1 + RelativeLength{-gapY};
        }
    }

    // widthOf() and heightOf() return the space that a node takes up. If the node's size is a percentage of its
    // parent's size, the result is a percentage, too.
    static RelativeLength widthOf(const Node& node)
    {
        const RelativeLength width = node.layoutRule().width;
        return (width.fraction != 0 ? width : RelativeLength{node.width()}) * std::abs(node.scaleX());
    }
    static RelativeLength heightOf(const Node& node)
    {
        const RelativeLength height = node.layoutRule().height;
        return (height.fraction != 0 ? height : RelativeLength{node.height()}) * std::abs(node.scaleY());
    }
    static double signOf(double scale) { return scale < 0 ? -1 : 1; }
    static RelativeLength longer(RelativeLength a, RelativeLength b, double parent)
    {
        // Compared at the parent's current size. With a mix of points and percentages, another
        // parent size could give a different result.
        return a.inPoints(parent) < b.inPoints(parent) ? b : a;
    }
    static RelativeLength longest(const std::vector<RelativeLength>& all, double parent)
    {
        // The list must not be empty, because the result is dereferenced. addGroup() returns early
        // if it has no nodes.
        return *std::max_element(all.begin(), all.end(),
            [&](RelativeLength a, RelativeLength b) { return a.inPoints(parent) < b.inPoints(parent); });
    }

    std::string source_; // names the layout in log messages
    std::vector<Pending> pending_;
    int nodeCount_ = 0;
};

} // namespace

Ref<Widget> makeLayout(const Value& description, std::string_view source)
{
    try {
        LayoutBuilder builder(source);
        // Resolved here already, because the name, size and anchor read below can come from a
        // style or an included layout.
        const Value resolved = builder.resolveIncludes(description, 0);
        const Ref<Node> root = builder.make(resolved, resolved["name"].text(), 0);
        // The root has no parent, so its percentages refer to an area of 1280 by 720 points.
        builder.place(*root, resolved, {1280, 720});
        if (!resolved.has("anchor"))
            root->setAnchor(0, 0);
        // The root's own position is dropped. Whoever adds the tree somewhere decides where it
        // goes.
        root->setPosition(0, 0);
        builder.finish();
        // If the root is not a Widget, the box below is returned, just as after an error.
        if (auto* widget = dynamic_cast<Widget*>(root.get()))
            return widget;
    } catch (const std::exception& error) {
        base::logError("%s: %s", source, error.what());
    }
    const auto box = base::make<Panel>(Size{300, 100});
    box->setColour({255, 0, 255, 90});
    return box;
}

// Creates a new tree at each call; only the parsed file is reused. If the file is missing or is
// not a record, the result is a box that shows the layout's name.
Ref<Widget> loadLayout(std::string_view name)
{
    const Value description = readFile(name);
    const Ref<Widget> root = makeLayout(description.isRecord() ? description : missingLayoutBox(name), fileOf(name));
    root->setLayout(fileOf(name));
    return root;
}

namespace {

// The keys are names as passed to copyLayout(), so "shop" and "shop.json" have separate trees.
std::map<std::string, Ref<Widget>, std::less<>>& treeCache()
{
    static std::map<std::string, Ref<Widget>, std::less<>> trees;
    return trees;
}

} // namespace

Ref<Widget> copyLayout(std::string_view name)
{
    auto found = treeCache().find(name);
    if (found == treeCache().end())
        found = treeCache().emplace(name, loadLayout(name)).first;
    // The cached tree stays as a pattern, and callers get a clone, so their changes do not show up
    // in later copies.
    const Ref<Node> copy = found->second->clone();
    return Ref<Widget>(dynamic_cast<Widget*>(copy.get()));
}

void clearLayoutCache()
{
    // Both caches must be emptied. With only the files gone, copyLayout() would go on cloning
    // trees built from the old ones. Added types are kept.
    fileCache().clear();
    treeCache().clear();
}

void addLayoutType(std::string_view type, std::function<Ref<Node>(const Value&)> make,
    std::initializer_list<std::string_view> fields)
{
    // Adding a type again replaces the earlier entry. The field names are copied, so the caller's
    // texts need not outlive the call.
    addedTypes()[std::string(type)] = {std::move(make), {fields.begin(), fields.end()}};
}

} // namespace engine

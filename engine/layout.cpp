#include "engine/layout.h"

#include "base/json.h"
#include "base/log.h"
#include "base/number.h"
#include "engine/files.h"
#include "engine/rich_text.h"
#include "engine/scroll.h"

#include <map>

namespace engine {

namespace {

using base::format;

constexpr int deepest = 30; // layouts that include each other in a circle end here

std::map<std::string, Value, std::less<>>& known()
{
    static std::map<std::string, Value, std::less<>> files;
    return files;
}

std::string fileOf(std::string_view name)
{
    const std::size_t dot = name.rfind('.');
    return "layout/" + std::string(name.substr(0, dot)) + ".json";
}

Value readFile(std::string_view name)
{
    const std::string file = fileOf(name);
    if (const auto found = known().find(file); found != known().end())
        return found->second;
    const auto text = files::read(file);
    if (!text)
        base::logError("%s: this layout is missing", file);
    const Value description = text ? base::readJson(*text, file) : Value();
    return known()[file] = description;
}

// --- reading fields ---

// 120, "50%", "100%-40"
Measure measure(const Value& value, double none)
{
    if (!value.isText())
        return {value.number(none), 0};
    const std::string_view text = value.view();
    const std::size_t percent = text.find('%');
    if (percent == text.npos)
        return {base::parseNumber(text).value_or(none), 0};
    return {base::parseNumber(text.substr(percent + 1)).value_or(0), base::parseNumber(text.substr(0, percent)).value_or(0) / 100};
}

// "#rrggbb" or "#rrggbbaa"
Colour colour(const Value& value, Colour none = {})
{
    const std::string_view text = value.view();
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9))
        return none;
    const auto part = [text](std::size_t at) {
        const auto digit = [](char c) { return c >= 'a' ? c - 'a' + 10 : c >= 'A' ? c - 'A' + 10 : c - '0'; };
        return digit(text[at]) * 16 + digit(text[at + 1]);
    };
    return {part(1), part(3), part(5), text.size() == 9 ? part(7) : 255};
}

Align align(const Value& value, Align none)
{
    const std::string_view word = value.view();
    if (word == "left" || word == "top")
        return Align::Start;
    if (word == "right" || word == "bottom")
        return Align::End;
    return word == "centre" ? Align::Middle : none;
}

std::optional<Rect> stretch(const Value& value)
{
    if (!value.isList())
        return {};
    return Rect{value[0].number(), value[1].number(), value[2].number(1), value[3].number(1)};
}

// `over` on top of `under`: fields replace, children join by name.
Value merged(const Value& under, const Value& over)
{
    if (!under.isRecord())
        return over;
    if (!over.isRecord())
        return under;
    Value all = Value::record();
    for (const auto& [key, value] : under.fields())
        all.set(key, value);
    for (const auto& [key, value] : over.fields()) {
        if (key.view() != "children" || !all["children"].isRecord() || !value.isRecord()) {
            all.set(key, value);
            continue;
        }
        Value children = Value::record();
        for (const auto& [name, child] : all["children"].fields())
            children.set(name, value.has(name.view()) ? merged(child, value[name]) : child);
        for (const auto& [name, child] : value.fields())
            if (!children.has(name.view()))
                children.set(name, child);
        all.set(key, children);
    }
    return all;
}

// --- making nodes ---

std::map<std::string, std::function<Ref<Node>(const Value&)>, std::less<>>& types()
{
    static std::map<std::string, std::function<Ref<Node>(const Value&)>, std::less<>> all;
    return all;
}

ScrollView::Direction direction(const Value& description)
{
    const std::string_view word = description["direction"].view();
    return word == "horizontal" ? ScrollView::Direction::Horizontal
        : word == "both"        ? ScrollView::Direction::Both
        : word == "none"        ? ScrollView::Direction::None
                                : ScrollView::Direction::Vertical;
}

class Maker {
public:
    explicit Maker(std::string_view source) : source_(source) {}

    Ref<Node> make(Value description, const std::string& name, int depth)
    {
        description = complete(description, depth);
        const Ref<Node> node = blank(description, name);
        node->setName(name);
        look(*node, description);
        if (description["children"].isRecord() || description["children"].isList())
            addChildren(*node, description["children"], depth);
        return node;
    }

    // Size and place, as soon as the parent's size is known.
    void place(Node& node, const Value& description, Size parent)
    {
        const Value size = description["size"], at = description["at"], shift = description["shift"];
        const bool box = dynamic_cast<Panel*>(&node) != nullptr;
        Follow follow;
        if (!size.missing()) {
            follow.width = measure(size[0], node.width());
            follow.height = measure(size[1], node.height());
            node.setSize(follow.width.of(parent.width), follow.height.of(parent.height));
        }
        follow.x = at.missing() && !box ? Measure{0, 0.5} : measure(at[0], 0);
        follow.y = at.missing() && !box ? Measure{0, 0.5} : measure(at[1], 0);
        follow.x.points += shift[0].number();
        follow.y.points += shift[1].number();
        node.setPosition(follow.x.of(parent.width), follow.y.of(parent.height));
        if (follow.follows())
            node.setFollow(follow);
        if (auto* scroll = dynamic_cast<ScrollView*>(&node); scroll && description["inner"].isList())
            scroll->setInnerSize({description["inner"][0].number(), description["inner"][1].number()});
    }

    Value complete(Value description, int depth) const
    {
        if (depth > deepest)
            throw std::runtime_error("layouts include each other without end");
        if (const Value style = description["style"]; style.isText()) {
            const Value found = readFile("theme")[style.view()];
            if (found.missing())
                base::logWarning("%s: there is no style \"%s\"", source_, style);
            description = merged(complete(found, depth + 1), description);
        }
        if (const Value inner = description["layout"]; inner.isText()) {
            Value own = description.clone();
            own.remove("layout");
            description = merged(complete(readFile(inner.view()), depth + 1), own);
        }
        return description;
    }

private:
    Ref<Node> blank(const Value& d, const std::string& name) const
    {
        const std::string_view type = d["type"].view(d.has("text") ? "text" : d.has("picture") ? "image" : "panel");
        if (type == "panel")
            return base::make<Panel>();
        if (type == "image")
            return base::make<ImageView>();
        if (type == "sprite")
            return base::make<Sprite>();
        if (type == "text")
            return base::make<Label>(d["text"].shown(), d["font"].number(20));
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
            return base::make<Slider>();
        if (type == "check")
            return base::make<CheckBox>();
        if (type == "field")
            return base::make<TextField>(d["placeholder"].text(), d["font"].number(20));
        if (type == "rich")
            return base::make<RichText>(measure(d["size"][0], 0).points, d["font"].number(20));
        if (type == "digits")
            return base::make<AtlasLabel>(d["text"].shown(), d["picture"].text(),
                Size{d["cell"][0].number(25), d["cell"][1].number(46)}, static_cast<char32_t>(d["first"].view("0")[0]));
        if (type == "bitmap")
            return base::make<BitmapLabel>(d["text"].shown(), d["font"].view());
        if (type == "node")
            return base::make<Widget>();
        if (const auto made = types().find(type); made != types().end())
            return made->second(d);
        base::logWarning("%s: %s: there is no type \"%s\"", source_, name, type);
        return base::make<Panel>();
    }

    static void look(Node& node, const Value& d)
    {
        if (const Value anchor = d["anchor"]; anchor.isList())
            node.setAnchor(anchor[0].number(), anchor[1].number());
        if (const Value scale = d["scale"]; !scale.missing())
            node.setScale(scale.isList() ? scale[0].number(1) : scale.number(1), scale.isList() ? scale[1].number(1) : scale.number(1));
        node.setRotation(d["rotation"].number());
        node.setTag(static_cast<int>(d["tag"].integer(node.tag())));
        node.setZ(d["z"].number());
        node.setVisible(d["visible"].boolean(true));
        node.setOpacity(d["opacity"].number(255));
        node.setTint(colour(d["tint"]));
        node.setMirrored(d["mirrored"].boolean());
        if (auto* widget = dynamic_cast<Widget*>(&node)) {
            widget->setTouchable(d["touch"].boolean(widget->touchable()));
            widget->setSwallows(d["swallow"].boolean(true));
        }
        if (auto* panel = dynamic_cast<Panel*>(&node)) {
            panel->setColour(colour(d["colour"], panel->colour()));
            panel->setPicture(d["picture"].text(), stretch(d["stretch"]));
            panel->setClipping(d["clip"].boolean(panel->clipping()));
        }
        if (auto* sprite = dynamic_cast<Sprite*>(&node)) {
            sprite->setPicture(d["picture"].text());
            if (sprite->picture() && !d.has("size"))
                sprite->setSize(sprite->picture()->size);
            sprite->setStretch(stretch(d["stretch"]));
        }
        if (auto* button = dynamic_cast<Button*>(&node)) {
            button->setStretch(stretch(d["stretch"]));
            button->setZoom(d["zoom"].number(-0.06));
            if (d.has("text")) {
                button->setCaption(d["text"].shown());
                text(button->caption(), d);
            }
        } else if (auto* label = dynamic_cast<Label*>(&node)) {
            text(*label, d);
        }
        if (auto* bar = dynamic_cast<LoadingBar*>(&node)) {
            bar->setPicture(d["picture"].text(), stretch(d["stretch"]));
            bar->setPercent(d["percent"].number(100));
        }
        if (auto* field = dynamic_cast<TextField*>(&node)) {
            field->setLongest(static_cast<std::size_t>(std::max<std::int64_t>(0, d["longest"].integer())));
            field->setPassword(d["password"].boolean());
            field->setColour(colour(d["colour"]));
        }
        if (auto* list = dynamic_cast<ListView*>(&node))
            list->setMargin(d["margin"].number());
        if (auto* rich = dynamic_cast<RichText*>(&node))
            rich->setSpacing(0, d["spacing"].number());
        if (auto* slider = dynamic_cast<Slider*>(&node))
            slider->setPercent(d["percent"].number());
    }

    static void text(Label& label, const Value& d)
    {
        label.setFontSize(d["font"].number(label.fontSize()));
        label.setColour(colour(d["colour"], label.colour()));
        label.setOutline(d["outline"].number(label.outline()), colour(d["ink"], Colour::hex(0x2a1f33)));
        label.setBold(d["bold"].boolean());
        label.setSpacing(0, d["spacing"].number());
        label.setAlign(align(d["align"], Align::Middle), align(d["valign"], Align::Middle));
        const std::string_view fit = d["fit"].view();
        label.setFit(fit == "shrink" ? Label::Fit::Shrink : fit == "cut" ? Label::Fit::Cut : Label::Fit::Wrap);
    }

    void addChildren(Node& parent, const Value& children, int depth)
    {
        // Sizes first: a part of the parent's can only be taken of a size that is known.
        pending_.push_back({&parent, children, depth});
    }

public:
    // Adds the children of all that was made, from the outside inwards.
    void finish()
    {
        for (std::size_t at = 0; at < pending_.size(); ++at) {
            const Pending one = pending_[at];
            if (one.children.isRecord()) {
                for (const auto& [name, child] : one.children.fields())
                    addChild(*one.parent, child, name.text(), one.depth);
            } else {
                for (const Value& child : one.children.items())
                    addChild(*one.parent, child, child["name"].text(), one.depth);
            }
        }
    }

private:
    struct Pending {
        Node* parent;
        Value children;
        int depth;
    };

    void addChild(Node& parent, const Value& raw, const std::string& name, int depth)
    {
        if (!raw.isRecord()) {
            base::logWarning("%s: %s is no description of a node", source_, name);
            return;
        }
        const Value description = complete(raw, depth + 1);
        const std::string_view type = description["type"].view();
        if (type == "row" || type == "column")
            return addLine(parent, description, type == "row", depth);
        const std::int64_t count = std::clamp<std::int64_t>(description["count"].integer(1), 0, 1000);
        if (!description.has("count")) {
            addPlaced(parent, description, name, depth);
            return;
        }
        const std::int64_t columns = std::max<std::int64_t>(1, description["columns"].integer(count)), first = description["first"].integer(1);
        const Value step = description["step"];
        for (std::int64_t at = 0; at < count; ++at) {
            Value one = description.clone();
            one.set("shift", Value::list({static_cast<double>(at % columns) * step[0].number(), static_cast<double>(at / columns) * step[1].number()}));
            one.remove("count");
            number(one, at + first);
            addPlaced(parent, one, name.find('%') == std::string::npos ? name : format(name, at + first), depth);
        }
    }

    // Puts the number into texts and pictures, down to whatever counts for itself.
    static void number(const Value& description, std::int64_t n)
    {
        for (const char* field : {"text", "picture"})
            if (const Value text = description[field]; text.view().find("%d") != std::string_view::npos)
                description.set(field, format(text.view(), n));
        for (const Value& child : description["children"].items())
            if (child.isRecord() && !child.has("count"))
                number(child, n);
    }

    Node& addPlaced(Node& parent, const Value& description, const std::string& name, int depth)
    {
        const Ref<Node> node = make(description, name, depth + 1);
        place(*node, description, parent.size());
        return parent.add(node, node->z());
    }

    // Children in a line, centred on its place; the line itself is no node.
    void addLine(Node& parent, const Value& line, bool across, int depth)
    {
        std::vector<Node*> nodes;
        const double gap = line["gap"].number(10);
        double length = -gap;
        for (const auto& [name, child] : line["children"].fields()) {
            Node& node = addPlaced(parent, complete(child, depth + 1), name.text(), depth);
            nodes.push_back(&node);
            length += (across ? node.width() * node.scaleX() : node.height() * node.scaleY()) + gap;
        }
        const Value at = line["at"];
        const Measure x = at.missing() ? Measure{0, 0.5} : measure(at[0], 0), y = at.missing() ? Measure{0, 0.5} : measure(at[1], 0);
        const std::string_view word = line["align"].view();
        double offset = word == "left" || word == "top" ? 0 : word == "right" || word == "bottom" ? -length : -length / 2;
        for (Node* node : nodes) {
            const Vec2 anchor = node->anchor();
            const double wide = node->width() * node->scaleX(), high = node->height() * node->scaleY();
            Follow follow{.x = x, .y = y};
            follow.x.points += across ? offset + anchor.x * wide : (anchor.x - 0.5) * wide;
            follow.y.points -= across ? (0.5 - anchor.y) * high : offset + (1 - anchor.y) * high;
            node->setPosition(follow.x.of(parent.width()), follow.y.of(parent.height()));
            if (follow.follows())
                node->setFollow(follow);
            offset += (across ? wide : high) + gap;
        }
    }

    std::string source_;
    std::vector<Pending> pending_;
};

Ref<Widget> mark(std::string_view name)
{
    const auto box = base::make<Panel>(Size{300, 100});
    box->setColour({255, 0, 255, 90});
    box->create<Label>(name, 16).setPosition(150, 50);
    return box;
}

} // namespace

Ref<Widget> makeLayout(const Value& description, std::string_view source)
{
    try {
        Maker maker(source);
        const Value whole = maker.complete(description, 0);
        const Ref<Node> root = maker.make(whole, whole["name"].text(), 0);
        maker.place(*root, whole, {1280, 720});
        if (!whole.has("anchor"))
            root->setAnchor(0, 0);
        root->setPosition(0, 0);
        maker.finish();
        if (auto* widget = dynamic_cast<Widget*>(root.get()))
            return widget;
    } catch (const std::exception& error) {
        base::logError("%s: %s", source, error.what());
    }
    return mark(source);
}

Ref<Widget> loadLayout(std::string_view name)
{
    const Value description = readFile(name);
    const Ref<Widget> root = description.isRecord() ? makeLayout(description, fileOf(name)) : mark(name);
    root->setLayout(fileOf(name));
    return root;
}

bool layoutExists(std::string_view name) { return files::exists(fileOf(name)); }

void forgetLayouts() { known().clear(); }

void addLayoutType(std::string_view type, std::function<Ref<Node>(const Value&)> make) { types()[std::string(type)] = std::move(make); }

} // namespace engine

// Finds the amounts of items on the screen: in rewards, prices, messages and wherever else a number is beside an item's
// picture or name.
#pragma once

#include "tests/src/buttons.h"

#include "rules/itemid.h"
#include "scene/common/shops/goldandtoken.h"

#include "engine/sprite.h"

// The amounts on a screen: those beside each item's pictures, by the item's id, and all texts that have a number.
struct ShownAmounts {
    std::map<std::int64_t, std::vector<double>> besidePictures;
    std::set<std::string> texts;
};

// Returns the ids of all items with this picture. A hero has the same picture as its shards.
inline std::vector<std::int64_t> itemsWithPicture(std::string_view picture)
{
    static const auto items = [] {
        // Currencies also have a small picture, which is not in the table `object`.
        std::map<std::string, std::vector<std::int64_t>, std::less<>> all{{"ui/common/icon_jinbi.png", {ItemId::Gold}},
            {"ui/common/icon_zuanshi.png", {ItemId::Diamonds}}, {"currency/fenchen.png", {ItemId::Dust}},
            {"currency/jinghua.png", {ItemId::Essence}}, {"currency/jinhuashi.png", {ItemId::EvolveStones}},
            {"currency/kaogu.png", {ItemId::Fragments}}, {"currency/rongyu.png", {ItemId::Honour}},
            {"currency/tili.png", {ItemId::Stamina}}, {"currency/xinde.png", {ItemId::CraftsmanPoints}}};
        for (const Value& item : cfg("object").items())
            all[item["icon"].toText()].push_back(item["id"].id());
        return all;
    }();
    constexpr std::string_view folder = "images/";
    const auto found = items.find(picture.starts_with(folder) ? picture.substr(folder.size()) : picture);
    return found == items.end() ? std::vector<std::int64_t>() : found->second;
}

// Returns the numbers beside a picture. Searches the picture's node, then its parent, and so on, until there is a number.
inline std::set<double> numbersAround(Node& picture)
{
    constexpr int maxLevels = 4; // groups above this are whole pages
    std::set<double> found;
    Node* group = &picture;
    for (int level = 0; group && level < maxLevels && found.empty(); ++level, group = group->parent())
        firstVisible(group, [&found](const Node& node) {
            found.merge(numbersIn(labelText(node)));
            return false;
        });
    return found;
}

// Adds all amounts in a part of the screen. A picture without a number counts as one item. Skips the bar with the
// player's money, because it would also show a wrong reward if the player had nothing before.
inline void addAmounts(Node& part, ShownAmounts& shown)
{
    if (!part.visible() || part.findAttachment<goldAndToken>())
        return;
    if (const std::string text = labelText(part); !numbersIn(text).empty())
        shown.texts.insert(text);
    const auto sprite = dynamic_cast<const Sprite*>(&part);
    if (const auto items
        = sprite && sprite->picture() ? itemsWithPicture(sprite->picture()->name) : std::vector<std::int64_t>();
        !items.empty()) {
        std::set<double> numbers = numbersAround(part);
        if (numbers.empty())
            numbers.insert(1);
        for (const std::int64_t item : items)
            shown.besidePictures[item].insert(shown.besidePictures[item].end(), numbers.begin(), numbers.end());
    }
    for (const auto& child : part.children())
        addAmounts(*child, shown);
}
inline ShownAmounts amountsOnScreen()
{
    ShownAmounts shown;
    addAmounts(*director().top(), shown);
    return shown;
}

// Returns whether a screen shows that the player gets `amount` of an item: beside its picture, or in a text with its
// name. Amounts of the same item are added up, because the cards of a pack, for example, show their items one by one.
inline bool isShown(const ShownAmounts& shown, std::int64_t item, double amount)
{
    const std::string name = item == ItemId::DungeonRuns ? "地下城" : cfg("object", item)["name"].toText();
    std::vector<double> parts;
    if (const auto found = shown.besidePictures.find(item); found != shown.besidePictures.end())
        parts = found->second;
    for (const std::string& text : shown.texts)
        if (text.find(name) != text.npos)
            for (const double number : numbersIn(text))
                parts.push_back(number);
    std::set<double> sums{0};
    for (const double part : parts) {
        if (part == amount)
            return true;
        std::set<double> more;
        for (const double sum : sums)
            if (sum + part <= amount)
                more.insert(sum + part);
        sums.merge(more);
    }
    return sums.contains(amount);
}

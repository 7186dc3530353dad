/*
 * Sells offers with a limited number of purchases on an activity page; one page class serves three
 * kinds of activity. A row of `offerKinds` tells the page which record, goods table and commands
 * to use. load() draws what the role's record holds, asks the server, and draws again when the
 * reply comes. A tap goes through buy(), which checks the price and may let the player pick one
 * item, to send(), which asks the server and shows the reward. The page keeps no copy of the
 * offers, so redraw() is enough to show a change in the record.
 */
#include "scene/activity/activitypage.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/scroll.h"
#include "engine/sprite.h"

#include <algorithm>

namespace {

using Type = ACTIVE_TYPE;

struct OfferKind {
    int type;
    // `record` is the field in the role's record (in DataBuff) with the player's offers. `goods` is the table of the
    // goods, and `picture` the column of this table with their pictures.
    const char *record, *goods, *picture;
    Command load, buy;
};
// A page keeps a reference to its row, so this table has to outlive the pages. For a new kind,
// also check costsPoints() and sellsChests(), which compare the type directly.
constexpr OfferKind offerKinds[] = {
    {Type::XIANSHI_DAZHE, "MeiRiXianShi", "library", "itemicon", CLI_MEIRI_XIANSHI_LOAD, CLI_MEIRI_XIANSHI_BUY},
    {Type::MEIR_ZHEKOU, "MeiRiZheKou", "dailydiscount", "chesticon", CLI_MEIRI_ZHEKOU_LOAD, CLI_MEIRI_ZHEKOU_BUY},
    {Type::JIFEN_SHANGCHENG, "GuoQingXianShi", "library_gq", "itemicon", CLI_MEIRI_XIANSHI_LOAD_GUOQING,
        CLI_MEIRI_XIANSHI_BUY_GUOQING}};

class OffersPage : public ActivityPage {
public:
    explicit OffersPage(const OfferKind& kind) : kind_(kind) {}
    void onAttach() override
    {
        // The first item of the layout is the pattern for the others. It has to be cloned before
        // the list is emptied.
        list().setItemTemplate(list().item(0)->clone());
        list().removeItems();
    }
    void load() override
    {
        // Shows the offers already in the record while the request is under way. The second
        // redraw() ignores the reply's value and reads the record again.
        redraw();
        gNet.request(
            node(), Value::record({{"cmd", kind_.load}}), [this](const Value&) { redraw(); },
            GameConnection::withoutLock);
    }
    void redraw() override;
    bool hasClaimable() const override { return false; }
    // An empty list does not count as finished, because the offers may not be loaded yet.
    // Purchases left of 0 and 0 give true, 0 and 2 give false.
    bool isFinished() const override
    {
        const Value all = offers();
        return !all.empty()
            && !std::ranges::any_of(all.keysById(),
                [&](const Value& key) { return all[key]["BuyCount"].number() > 0; });
    }

private:
    ListView& list() const { return getChildByName<ListView>("list"); }
    Value offers() const { return gROLEDATA["DataBuff"][kind_.record]["List"]; }
    bool costsPoints() const { return kind_.type == Type::JIFEN_SHANGCHENG; }
    // An entry may name its row of the goods table in `id`; otherwise its key is the row's id. An
    // entry under key 3 with `id` 17 uses row 17, without `id` row 3.
    Value rowOf(const Value& key) const { return cfg(kind_.goods, offers()[key].has("id") ? offers()[key]["id"] : key); }
    // Returns whether the offers are chests. A chest has a description, but no list of items.
    bool sellsChests() const { return kind_.type == Type::MEIR_ZHEKOU; }
    Value itemsOf(const Value& row) const;
    void fill(Node& offer, const Value& key);
    void showItems(Node& offer, const Value& row);
    void buy(const Value& key);
    void send(const Value& key, const Value& picked);

    const OfferKind& kind_;
};

void OffersPage::redraw()
{
    std::vector<Value> keys = offers().keysById();
    // Moves the offers that are sold out to the end and keeps the order by id within both groups.
    // Keys 1, 2, 3 with 0, 2, 1 purchases left become 2, 3, 1.
    std::ranges::stable_partition(keys, [this](const Value& key) { return offers()[key]["BuyCount"].number() > 0; });
    for (std::size_t at = 0; at < keys.size(); ++at)
        fill(at < list().items().size() ? *list().item(at) : list().pushNewItem(), keys[at]);
    // The items after a removed one move up, so the same index is right each time. With 3 keys and
    // 5 items, item 3 is removed twice.
    while (list().items().size() > keys.size())
        list().removeItem(keys.size());
}

// Collects the goods from the columns `item1id` to `item4id`. Empty columns are skipped, so an
// index in the result need not match the column: if only 1 and 3 are filled, they get the indexes
// 0 and 1. The result is empty for chests.
Value OffersPage::itemsOf(const Value& row) const
{
    const Value items = Value::list();
    for (int at = 1; at <= 4 && !sellsChests(); ++at)
        if (const Value id = row[format("item%did", at)]; id.id() != 0)
            items.push(Value::record({{"id", id}, {"count", row[format("item%dnum", at)]}}));
    return items;
}

// redraw() reuses the list's items for other offers, so whatever can differ between offers has to
// be set here in both directions, hiding as well as showing.
void OffersPage::fill(Node& offer, const Value& key)
{
    const Value entry = offers()[key], row = rowOf(key);
    const bool left = entry["BuyCount"].number() > 0;
    child<Sprite>(offer, "img").setPicture("images/ui/activity/" + row[kind_.picture].text());
    childNode(offer, "tag").setVisible(!costsPoints());
    child<Label>(childNode(offer, "tag"), "num").setText(row["discount"].toText() + "折");
    // `BuyCount` is the number of purchases left, not of those made: 2 left with a quota of 5
    // gives "(限购2/5)".
    child<Label>(offer, "limit")
        .setText((entry["Choice"].integer() != 0 ? "任选一件 " : "")
            + format("(限购%d/%d)", entry["BuyCount"].integer(), row["quota"].integer()));
    childNode(offer, "old").setVisible(!costsPoints() && left);
    child<Label>(childNode(offer, "old"), "num").setText("原价 " + row["original"].toText());
    showItems(offer, row);
    childNode(offer, "sold").setVisible(!left);
    Widget& button = child<Widget>(offer, "buy");
    button.setVisible(left);
    child<Sprite>(button, "icon")
        .setPicture(costsPoints() ? "images/activity/icon-28.png" : "images/ui/common/icon_zuanshi.png");
    child<Label>(button, "num").setText(row["present"].toText());
    // Captures the key and not the entry, so that buy() works with the record as it is at the time
    // of the tap.
    button.onTap([this, key] {
        BUTTON_SOUND();
        buy(key);
    });
}

// Shows an offer's items: a single item with its name, several items without names, or a chest with a description of
// what may be in it.
void OffersPage::showItems(Node& offer, const Value& row)
{
    const Value items = itemsOf(row);
    // An item that is not a record hides its cell, which clears cells filled by an earlier offer.
    const auto show = [](Node& cell, const Value& item) {
        cell.setVisible(item.isRecord());
        if (item.isRecord())
            showItemInCell(cell, item["id"], item["count"]);
    };
    Label &name = child<Label>(offer, "name"), &description = child<Label>(offer, "des");
    // This row gives the colour of the name, also for a chest, whose own name comes from the goods
    // table.
    const Value shown = items.empty() ? cfg("object", row["item"]) : cfg("object", items[0]["id"]);
    name.setVisible(items.size() <= 1);
    name.setText(items.empty() ? row["name"].toText() : shown["name"].toText());
    name.setColour(qualityColour(static_cast<int>(shown["quality"].integer())));
    description.setVisible(items.empty());
    if (items.empty())
        description.setText(row["des"].toText());
    show(childNode(offer, "one"), items.size() == 1 ? items[0] : Value());
    // With two or three items, the indexes past the end have to give a value that is not a record,
    // so that the remaining cells are hidden.
    for (std::size_t at = 0; at < 4; ++at)
        show(childNode(offer, format("prop_%d", at + 1)), items.size() > 1 ? items[at] : Value());
}

// Checks the price before anything is sent. Points are compared here; for diamonds, afford()
// decides, and false ends the purchase.
void OffersPage::buy(const Value& key)
{
    const Value row = rowOf(key);
    if (costsPoints()) {
        if (gPLAYER.getGqScore() < row["present"].number())
            return sceneFun.toast("节日积分不足");
    } else if (!afford(OBJID::KEJIN, row["present"].number()))
        return;
    // Without a choice, `picked` is missing, which send() takes to mean all items of the offer.
    // With a choice, nothing is sent until pickReward() calls back with an item.
    if (offers()[key]["Choice"].integer() == 0)
        return send(key, {});
    pickReward(node(), itemsOf(row), [this, key](const Value& picked) { send(key, picked); });
}

void OffersPage::send(const Value& key, const Value& picked)
{
    const Value request = Value::record({{"cmd", kind_.buy}, {"id", key}}), items = Value::list();
    if (!picked.missing())
        request.set("itemId", picked);
    // Prepares the items for the reward box: the picked one, or all if none was picked. With items
    // 11, 12 and 13 and 12 picked, only 12 stays.
    for (const Value& item : itemsOf(rowOf(key)).items())
        if (picked.missing() || item["id"] == picked)
            items.push(item);
    gNet.request(node(), request, [this, items](const Value& reply) {
        if (isSuccess(reply)) {
            const Value chosen = Value::record({{"id", reply["itemId"]}, {"count", reply["count"]}});
            // An item named in the reply takes precedence over the prepared list. Chests depend on
            // this, since itemsOf() gives nothing for them.
            showGetRewardBox(reply.has("itemId") ? Value::list({chosen}) : items);
        } else {
            sceneFun.toast("这件刚刚撤下了，看看别的吧");
            // Asks for the offers again, because after a failure the list on the screen may be out
            // of date.
            load();
        }
        redraw();
        changed();
    });
}

} // namespace

// Returns an empty reference for a type without a row in `offerKinds`.
Ref<Widget> offersPage(int type)
{
    const auto kind = std::ranges::find(offerKinds, type, &OfferKind::type);
    if (kind == std::end(offerKinds))
        return {};
    const Ref<Widget> page = widgetLayout("ui_activity/l_discount");
    page->attach<OffersPage>(*kind);
    return page;
}

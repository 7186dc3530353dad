/*
 * Shows the player's encounters as a list beside a page for the chosen one, and turns taps into
 * requests or other screens. refresh() rebuilds the list and calls showPage(), which loads the
 * layout for the kind of encounter and hands it to the matching fill method. The key in chosen_
 * ties the parts together: the list marks it, the page reads its record, and requests carry it.
 * After a successful reply sendRequest() calls refresh() again, so the box follows the record
 * instead of changing its own widgets piecemeal.
 */
#include "scene/archaeology/encounters.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/timeutil.h"
#include "scene/archaeology/archaeology.h"
#include "scene/base/promptbox.h"
#include "scene/battle/role/rolebase.h"
#include "scene/common/countdown.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/buytimes.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

// A page has five preview places. The role id in merchant is the figure that showMerchant() falls
// back to.
constexpr int previews = 5, merchant = 31005;
// Indexed by chest number minus 1 and used in picture names, so it needs at least
// digging::chestCount entries.
constexpr const char* chestColours[] = {"red", "brown", "blue"};

// Adds the figure of a hero or boss. A figure that is too tall for its place is made smaller.
Node& addFigure(Node& place, const Value& roleId)
{
    constexpr double maxHeight = 218;
    const Ref<roleBase> figure = roleBase::create(roleId.id());
    figure->notForBattle();
    // Captures a plain pointer, because the figure keeps this callback and a Ref in it would make
    // the figure own itself.
    const auto fit = [figure = figure.get()] {
        // The bone's height is multiplied by the current scale. A height of 436 at scale 1, for
        // example, gives a new scale of 1 * 218 / 436 = 0.5; smaller figures are not enlarged.
        if (const double height = figure->getBoneWorldPosition("touding").y * figure->scale(); height > maxHeight)
            figure->setScale(figure->scale() * maxHeight / height);
    };
    figure->setSpineCreateCallBack(fit); // because the height is known only when the skeleton is loaded
    // The skeleton may already be there, so the size is also checked at once instead of relying on
    // the callback alone.
    if (figure->spine->spine())
        fit();
    return place.add(figure);
}

// Fills the places from the numbered columns showId1 to showId5 and showNum1 to showNum5. An id of
// 0 hides its own place without ending the loop, so a gap in the columns does not hide the items
// after it.
void showPreviews(const Node& page, const Value& row)
{
    for (int at = 1; at <= previews; ++at) {
        Node& place = child(page, format("prop%d", at));
        const Value id = row[format("showId%d", at)];
        place.setVisible(id.id() != 0);
        if (id.id() == 0)
            continue;
        propIcon& icon = binding<propIcon>(place);
        icon.setPropInfo(id, row[format("showNum%d", at)]);
        icon.onTap([](const Value& tapped) { Prop_tips_UI::open(tapped); });
    }
}

} // namespace

std::string timeLeft(const Value& encounter)
{
    const double end = digging::encounterEnd(encounter, archaeology::eventRowOf(encounter));
    // An encounter can stay in the list after its end. With an end of 1000 and a server time of
    // 1010, the difference of -10 becomes 0.
    return TimeUtil::durationText(std::max(0.0, end - gTime.getServerTime()));
}

EncountersBox::EncountersBox(Node* scene, std::string_view key) : baseUI("ui_archeaology/l_events", scene), chosen_(key)
{
    closedBy(getChildByName("dlg"), {"close"});
    closedBy(*rootLayout(), {"mask"});
    setUpdating(true);
    // The key needs no check before this call, because refresh() replaces a key that it cannot
    // find with that of the first encounter.
    refresh();
}

void EncountersBox::refresh()
{
    const std::vector<archaeology::Encounter> all = archaeology::encounters();
    if (all.empty())
        return close();
    // True whenever the chosen key is not in the list, whatever the reason: the encounter may have
    // ended, been used up, or never been chosen.
    const bool hasExpired = std::ranges::none_of(all,
        [this](const archaeology::Encounter& encounter) { return encounter.key == chosen_; });
    if (hasExpired)
        chosen_ = all.front().key;
    ListView& list = child<ListView>(getChildByName("dlg"), "list");
    list.removeItems();
    // The rows hold plain pointers to labels inside the list items just removed, so both must be
    // emptied together. Otherwise update() would write to labels that are gone.
    rows_.clear();
    for (const archaeology::Encounter& encounter : all) {
        const Ref<Widget> row = widgetLayout("ui_archeaology/n_event_row");
        const Value eventRow = archaeology::eventRowOf(encounter.record);
        child<Sprite>(*row, "icon").setPicture("images/taskicon/" + eventRow["icon"].text());
        child<Label>(*row, "name").setText(eventRow["name"].text());
        child(*row, "on").setVisible(encounter.key == chosen_);
        // The key is copied, because the encounter belongs to a local vector that no longer exists
        // when the player taps.
        row->onTap([this, key = encounter.key] {
            BUTTON_SOUND();
            chosen_ = key;
            refresh();
        });
        list.push(row);
        rows_.push_back({encounter.record, &child<Label>(*row, "time")});
    }
    showPage();
    // Covers the page's buttons for a moment, because the player's next tap may still be meant for the encounter that
    // has disappeared. tapGuard() would only protect the button that the player has touched last.
    if (hasExpired) {
        // Must be created after showPage(), which empties this same node and would remove the
        // cover with the old page.
        Panel& cover = child(getChildByName("dlg"), "page").create<Panel>(canvasSize);
        cover.setTouchable(true);
        cover.after(0.3, [&cover] { cover.remove(); });
    }
    // Fills in the times immediately, so that the new rows do not show the layout's own text until
    // the next update.
    update(0);
}

// Ignores the elapsed time and computes from the server clock, so the texts cannot drift. An
// encounter that runs out stays listed with no time left until the next refresh().
void EncountersBox::update(double)
{
    for (const auto& [encounter, text] : rows_)
        text->setText(timeLeft(encounter) + "后消失");
}

// Reads the record again on each call, so it can also run alone, without a new list, as it does
// when a chest's waiting time ends.
void EncountersBox::showPage()
{
    const Value encounter = archaeology::record()["QiYu"][chosen_], eventRow = archaeology::eventRowOf(encounter);
    const Value id = eventRow["eventClassID"];
    constexpr const char* layouts[] = {"boss", "chest", "chests", "merchant"};
    Node& holder = child(getChildByName("dlg"), "page");
    holder.removeChildren();
    const auto kind = eventRow["eventClass"].integer();
    // Kinds count from 1 and the array from 0, so kind 3 takes index 2, "chests". The clamp keeps
    // the index inside the array; a kind above 4 gets the merchant layout, which matches the
    // default case below.
    const char* const layout = layouts[std::clamp<std::int64_t>(kind, 1, 4) - 1];
    Widget& page = holder.add(widgetLayout(format("ui_archeaology/n_event_%s", layout)));
    child<Label>(page, "name").setText(eventRow["name"].text());
    child<Label>(page, "txt").setText(eventRow["txt"].text());
    // Each kind has a config table of its own, so eventClassID means a row only together with
    // eventClass.
    switch (kind) {
    case digging::Boss: return showBoss(page, encounter, cfg("archaeologyBattleEvent", id));
    case digging::Chest: return showChest(page, encounter, cfg("archaeologyChestEvent", id));
    case digging::ThreeChests: return showChests(page, encounter, cfg("archaeologyChest3Event", id));
    default: return showMerchant(page, cfg("archaeologyMarketEvent", id));
    }
}

// --- a boss, which can be revived for another fight ---

void EncountersBox::showBoss(const Node& page, const Value& encounter, const Value& row)
{
    showPreviews(page, row);
    Node& figure = addFigure(child(child(page, "place"), "role"), row["showRoleId"]);
    const bool dead = encounter["Die"].integer() == 1;
    const double price = digging::revivePrice(row, encounter);
    figure.setDescendantsGrey(dead);
    figure.setGrey(dead);
    child(page, "dead").setVisible(dead);
    // A living boss shows the cost and the button, but no price. A dead one with a price of 50
    // shows all three, with 50 as the number; a dead one with price 0 shows none of them and
    // cannot be revived here.
    child(page, "cost").setVisible(!dead || price > 0);
    child(page, "price").setVisible(dead && price > 0);
    child<Label>(child(page, "price"), "num").setText(Value(price).toText());
    Widget& button = child<Widget>(page, "ok");
    button.setVisible(!dead || price > 0);
    if (dead)
        child<Button>(page, "ok").setCaption("再战一次");
    button.onTap([this, row, dead, price] {
        BUTTON_SOUND();
        // Revival is handled before the remaining attempts are looked at, so it does not depend on
        // them.
        if (dead)
            return reviveBoss(price);
        if (gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number() < 1)
            return promptBoxBuyTimeUI();
        screens::push("embattle", Value::record({{"missionId", row["missionId"]}, {"eventUid", chosen_}}));
    });
}

void EncountersBox::reviveBoss(double price)
{
    if (!afford(OBJID::KEJIN, price))
        return;
    // Revives the boss. Its old health, which is saved on this device, is deleted because the boss has full health
    // again.
    sendRequest(CLI_QIYU_ZHANDOU_CHONGZHI, {}, [key = chosen_] {
        // There is nothing to delete if no health was ever saved. Otherwise the whole record is
        // written back without this key, which keeps the entries of other bosses.
        if (const Value left = gLocal.getRoleParam({"qiyuhpLeft"}); left.isRecord()) {
            left.remove(key);
            gLocal.setRoleParam(left, {"qiyuhpLeft"});
        }
    });
}

// --- chests ---

void EncountersBox::showChest(const Node& page, const Value& encounter, const Value& row)
{
    showPreviews(page, row);
    // openTime is in minutes and the other times are in seconds: a chest found at 1000 with an
    // openTime of 30 opens at 1000 + 1800 = 2800. ground::anythingToTake() uses the same formula,
    // so change both together.
    const double opens = encounter["time"].number() + row["openTime"].number() * 60;
    const bool ready = gTime.getServerTime() >= opens;
    child(page, "wait").setVisible(!ready);
    child(page, "ok").setVisible(ready);
    child(page, "soon").setVisible(!ready);
    child<Widget>(page, "soon").onTap([] { sceneFun.toast("锁还没有松动，再等等"); });
    child<Widget>(page, "ok").onTap([this] { sendRequest(CLI_QIYU_BAOXIANG1); });
    // When the wait is over, the page is built again, and ready then swaps the "soon" button for
    // "ok".
    if (!ready)
        countDown(child<Label>(child(page, "wait"), "time"), opens, [this] { showPage(); });
}

void EncountersBox::showChests(const Node& page, const Value& encounter, const Value& row)
{
    showPreviews(page, row);
    // One price holds for all chests that are still shut. It depends on the encounter's record, so
    // it is worked out again whenever the page is rebuilt.
    const double price = digging::chestPrice(row, encounter);
    for (int at = 1; at <= digging::chestCount; ++at) {
        Widget& chest = child<Widget>(child(page, "place"), format("chest_%d", at));
        // Chest numbers start at 1 and BuyCount at 0: chest_2 reads BuyCount[1], and a value other
        // than 0 there gives the picture chest-brown-open.png.
        const bool open = encounter["BuyCount"][at - 1].integer() != 0;
        child<Sprite>(chest, "chest")
            .setPicture(format("images/ui/archeaology/chest-%s-%s.png", chestColours[at - 1], open ? "open" : "shut"));
        child(chest, "done").setVisible(open);
        child(chest, "price").setVisible(!open);
        child<Label>(child(chest, "price"), "num").setText(price > 0 ? Value(price).toText() : "免费");
        chest.onTap([this, at, open, price] {
            BUTTON_SOUND();
            if (!open)
                openOneOfThree(at, price);
        });
    }
}

// Opens a free chest without asking, and asks for confirmation before one that costs something.
void EncountersBox::openOneOfThree(int chest, double price)
{
    // Uses the key of the encounter that is shown now. If this encounter expires while the player is being asked, the
    // box shows another one, whose chests must stay closed.
    const auto open = [this, chest, key = chosen_] {
        // This key replaces the one that sendRequest() puts in by itself, because the extra fields
        // are set last.
        sendRequest(CLI_QIYU_BAOXIANG2, Value::record({{"key", key}, {"idx", chest}}));
    };
    if (price <= 0)
        return open();
    const auto box = promptBoxSC(format("花%s氪钻打开这一口箱子？", Value(price).toText()));
    // The prompt is added to the owner and can outlive this box. The weak reference is therefore
    // tested before open() runs, since open() uses a plain pointer to the box.
    box->setSureCallback([self = Weak<EncountersBox>(this), open, price, box = box.get()] {
        box->remove();
        if (self && afford(OBJID::KEJIN, price))
            open();
    });
    owner()->add(box, LOCAL_ZORDER_KEZUAN_NOT_ENOUGH).setVisible(true);
}

// --- a merchant with one item, or a hero that the player can recruit ---

void EncountersBox::showMerchant(const Node& page, const Value& row)
{
    // field3 is the price charged and field2 the old price. With 300 and 200, the page shows 300
    // as the old price and charges 200; with 200 and 200 there is no reduction to show, which
    // marks a hero.
    const bool hero = row["field2"] == row["field3"];
    const Value item = cfg("object", row["field1"]);
    addFigure(child(child(page, "place"), "merchant"),
        hero && item["role_id"].id() ? item["role_id"] : Value(merchant));
    propIconName& icon = binding<propIconName>(child(child(page, "place"), "prop"));
    icon.setPropInfo(row["field1"], row["num"]);
    icon.PropIcon().onTap([](const Value& tapped) { Prop_tips_UI::open(tapped); });
    child(page, "label").setVisible(!hero);
    child(page, "old").setVisible(!hero);
    child<Label>(page, "old").setText(row["field2"].toText());
    child<Label>(child(page, "price"), "num").setText(row["field3"].toText());
    child<Widget>(page, "ok").onTap([this, price = row["field3"].number()] {
        BUTTON_SOUND();
        if (afford(OBJID::KEJIN, price))
            sendRequest(CLI_QIYU_BUY_ITEM);
    });
}

// Adds the command and the chosen key to the caller's fields. A refused request shows a message
// and leaves the box as it is, without calling done or refresh().
void EncountersBox::sendRequest(Command command, const Value& fields, std::function<void()> done)
{
    const Value request = Value::record({{"cmd", command}, {"key", chosen_}});
    if (fields.isRecord())
        for (const auto& [field, value] : fields.fields())
            request.set(field, value);
    gNet.request(*this, request, [this, done](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("这里已经没有人了");
        // Runs before refresh(), so that the page is rebuilt with whatever done has changed.
        if (done)
            done();
        if (!reply["props"].empty())
            NewGetPropsUI::open(reply["props"]);
        refresh();
    });
}

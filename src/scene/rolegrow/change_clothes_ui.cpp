/*
 * Shows the outfits of the main role's class and lets the player try them on, wear them or buy
 * them. wornNumber_ is the outfit the role wears and chosenNumber_ the one selected on the page;
 * they differ while an outfit is only tried on. To draw an outfit that is not worn, `Select` in
 * the role's record is changed for a moment and then put back. An owned outfit is put on at once,
 * before the server replies, and receive() returns to the previous one if the server refuses.
 */
#include "scene/rolegrow/change_clothes_ui.h"

#include "common/spine.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/timeutil.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/recharge/chargemodule.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

namespace {

// The values are those of `costtype` in the table and also index the pictures in showPrice(), so
// their order must not change.
enum Price { Free, ForGold, ForDiamonds, ForHonour, ForMoney };
// A `time` of 999 days marks an outfit that never expires.
constexpr int permanentDays = 999, bonusCount = 4;

double ownedUntil(int number) { return cell(gROLEDATA["RoleData"]["HuanHua"]["Rarity"], number).number(); }

} // namespace

std::vector<Value> outfitsOf(const Value& roleType)
{
    std::vector<Value> rows;
    const Value all = cfg("huanhua");
    // The search ends at the first missing id, so the ids must have no gaps. If rows 1 and 3
    // belong to the class, they become outfits 1 and 2. These numbers are stored in the role's
    // record and sent to the server, so a new row must follow the existing rows of its class.
    for (int id = 1; all[id].isRecord(); ++id)
        if (all[id]["occupationid"].id() == roleType.id())
            rows.push_back(all[id]);
    return rows;
}

// An outfit that ends at 1000 is owned at 999 but no longer at 1000.
bool ownsOutfit(int number) { return ownedUntil(number) > gTime.getServerTime(); }

// --- the icon of an outfit ---

void clothesIcon::onAttach()
{
    Prop_icon_x& icon = binding<Prop_icon_x>(getChildByName("icon"));
    // The tap belongs to the surrounding node, for which the page sets a handler.
    icon.setTouchEnabled(false);
}

void clothesIcon::setIcon(const Value& outfit)
{
    getChildByName("icon").findAttachment<Prop_icon_x>()->setIcon(outfit["id"], 1, Prop_icon_x::Outfit);
    Label& name = getChildByName<Label>("Text_name");
    name.setText(outfit["name"].toText());
    name.setColour(gCon.Role_qualityColor(outfit["raritylv"].integer(1)));
}

void clothesIcon::setLock(bool locked)
{
    if (std::exchange(isLocked_, locked) == locked) // the effect of an opening lock must not be removed
        return;
    Node& place = getChildByName("Node_lock");
    place.removeChildren();
    if (locked)
        place.add(SP::create("ui_0076")).setAnimation(0, "1_1", true);
}

void clothesIcon::setUnlockSpine()
{
    // Clears the repeating animation of the closed lock first, so that it does not remain behind
    // the opening one.
    setLock(false);
    SP::playOnce(getChildByName("Node_lock"), "ui_0076", "1_2");
}

// --- the page ---

change_clothes_ui::change_clothes_ui(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_change_clothes_ui", screen)
{
    for (int number = 1; number <= maxOutfits; ++number) {
        Node& place = part(format("Clothes_%d", number));
        binding<clothesIcon>(place);
        dynamic_cast<Widget&>(place).onTap([this, number] {
            BUTTON_SOUND();
            choose(number);
        });
    }
    child<Widget>(part("Panel_buy"), "Button_buy").onTap([this] {
        BUTTON_SOUND();
        buy();
    });
}

clothesIcon& change_clothes_ui::icon(int number) const
{
    // Relies on the constructor, which has attached a clothesIcon to each of the places 1 to
    // maxOutfits.
    return *part(format("Clothes_%d", number)).findAttachment<clothesIcon>();
}

void change_clothes_ui::updateUI()
{
    if (!role().isMain())
        return;
    // True only for the first update after the page was opened. The list is then read again and an
    // earlier trial is forgotten.
    const bool opens = !std::exchange(isOpen_, true);
    if (opens)
        rows_ = outfitsOf(role().data["RoleType"]);
    // The role may have put on another outfit since the last update, on a second growth screen.
    if (const int worn = static_cast<int>(outfitRecord()["Select"].integer(1)); opens || worn != wornNumber_) {
        wornNumber_ = chosenNumber_ = worn;
        screen().showOutfit(true);
    }
    // Shows the power with the outfit that is tried on. The screen has calculated it with the worn one.
    if (chosenNumber_ != wornNumber_) {
        // The attributes are calculated while `Select` names the outfit on trial. With outfit 1
        // worn and 3 on trial, `Select` is 3 during the calculation and 1 afterwards, so the
        // record does not keep an outfit that was never put on.
        outfitRecord().set("Select", chosenNumber_);
        screen().updateAttribult();
        screen().showForce(screen().newForce());
        outfitRecord().set("Select", wornNumber_);
    }
    showIcons();
    showOutfit();
}

// Called when another page opens. Takes off an outfit that was only tried on.
void change_clothes_ui::handlePageLeft()
{
    isOpen_ = false;
    screen().showOutfit(false);
    if (chosenNumber_ == wornNumber_)
        return;
    // `Select` already names the worn outfit, but the attributes may still be those of the trial,
    // so they are calculated again.
    screen().updateAttribult();
    screen().playForceAction();
}

void change_clothes_ui::showIcons()
{
    for (int number = 1; number <= maxOutfits; ++number) {
        // A class with three outfits leaves places 4 and 5 hidden.
        const bool exists = static_cast<std::size_t>(number) <= rows_.size();
        part(format("Clothes_%d", number)).setVisible(exists);
        if (!exists)
            continue;
        icon(number).setIcon(rows_[static_cast<std::size_t>(number) - 1]);
        icon(number).setSelect(number == chosenNumber_);
        icon(number).setCurrImage(number == wornNumber_);
        icon(number).setLock(!ownsOutfit(number));
    }
}

void change_clothes_ui::showOutfit()
{
    part("desc").setVisible(!rows_.empty());
    // Hides what depends on the outfit first, because the steps below only show parts and may
    // return early.
    part("Panel_buy").setVisible(false);
    part("Text_huodong").setVisible(false);
    part("Text_time_end").setVisible(false);
    part("Text_worn").setVisible(chosenNumber_ == wornNumber_ && !rows_.empty());
    // Protects the access to rows_ below, for example when the list is empty and the number is
    // still 1.
    if (static_cast<std::size_t>(chosenNumber_) > rows_.size())
        return;
    const Value row = rows_[static_cast<std::size_t>(chosenNumber_) - 1];
    Node& sheet = part("desc");
    const auto text = [&sheet](const std::string& name) -> Label& { return child<Label>(sheet, name); };
    text("Text_name").setText(row["name"].toText());
    text("Text_name").setColour(gCon.Role_qualityColor(row["raritylv"].integer(1)));
    text("Text_des").setText(row["des"].toText());
    text("Text_time").setText(row["time"].integer() == permanentDays ? "永久" : row["time"].toText() + "天");
    for (int at = 1; at <= bonusCount; ++at) {
        // A type of 0 means that this bonus is unused, and both of its labels are emptied.
        const std::int64_t attribute = row[format("property%dtype", at)].id();
        text(format("Text_attr_%d", at)).setText(attribute ? format("%s:", gCon.AttriIdForName(attribute)) : "");
        text(format("Text_num_%d", at))
            .setText(attribute ? "+" + getAttrValueStringById(attribute, row[format("property%d", at)].number()) : "");
    }
    text("Text_effect").setText(row["effectdes"].toText());

    if (!ownsOutfit(chosenNumber_))
        return showPrice(row);
    Label& end = part<Label>("Text_time_end");
    end.setVisible(row["time"].integer() != permanentDays);
    const TimeUtil::Date date = TimeUtil::dateOf(ownedUntil(chosenNumber_));
    end.setText(format("到期时间：%d/%d/%d", date.year, date.month, date.day));
}

void change_clothes_ui::showPrice(const Value& row)
{
    constexpr Colour enough, tooFew{255, 82, 82};
    constexpr const char* pictures[] = {
        "", "images/ui/common/icon_jinbi.png", "", "images/ui/common/icon_rongyu.png", "images/ui/common/icon_RMB.png"};
    const std::int64_t kind = row["costtype"].integer();
    // Other kinds have no buy button here. For diamonds a separate text is shown instead.
    const bool sold = kind == ForGold || kind == ForHonour || kind == ForMoney;
    part("Text_huodong").setVisible(kind == ForDiamonds);
    Node& panel = part("Panel_buy");
    panel.setVisible(sold);
    if (!sold)
        return;
    const double owned = kind == ForHonour ? role().data["RongYu"].number() : kind == ForGold ? gPLAYER.getGold() : 0;
    // For real money `cost` is the id of a product in `shangpin`, whose price is in hundredths:
    // 600 is shown as 6. For the other kinds `cost` is the price itself.
    const std::string price = kind == ForMoney ? Value(cfg("shangpin", row["cost"])["price"].number() / 100).toText()
                                               : row["cost"].toText();
    child<Sprite>(panel, "Image_cost").setPicture(pictures[kind]);
    Label& label = child<Label>(panel, "Text_cost");
    label.setText(kind == ForHonour ? format("%s/%s", role().data["RongYu"].integer(), price) : price);
    // The page knows no balance of real money, so such a price never gets the warning colour.
    label.setColour(kind == ForMoney || owned >= row["cost"].number() ? enough : tooFew);
}

// --- trying on and wearing ---

void change_clothes_ui::tryOn(int number)
{
    outfitRecord().set("Select", number);
    screen().updateMainRoleClothes();
    // For a trial this restores the worn outfit. wear() has changed wornNumber_ beforehand, so
    // there the new outfit stays in the record.
    outfitRecord().set("Select", wornNumber_);
    sceneFun.setChangeClothes(true);
}

void change_clothes_ui::wear(int number)
{
    wornNumber_ = chosenNumber_ = number;
    tryOn(number);
    showIcons();
    showOutfit();
}

void change_clothes_ui::choose(int number)
{
    if (ownsOutfit(number) && number != wornNumber_) {
        // The worn number travels with the request so that receive() can restore it. It must be
        // read before wear() overwrites it.
        sendRequest(CLI_HUANHUA_SELECT, "uid", {{"Rarity", number}, {"tempData", wornNumber_}});
        return wear(number);
    }
    // Reached for outfits that are not owned, and also for the worn one, which ends a trial.
    chosenNumber_ = number;
    tryOn(number);
    showIcons();
    showOutfit();
}

void change_clothes_ui::buy()
{
    // The number is valid here, because the button is visible only after showOutfit() has checked
    // it against the list.
    const Value row = rows_[static_cast<std::size_t>(chosenNumber_) - 1], cost = row["cost"];
    switch (row["costtype"].integer()) {
    case ForGold:
        if (gPLAYER.getGold() < cost.number())
            return SHOW_GOLDEN_NOT_ENOUGH();
        return sendRequest(CLI_HUANHUA_BUY, "uid", {{"Rarity", chosenNumber_}});
    case ForHonour:
        if (role().data["RongYu"].number() < cost.number())
            return sceneFun.toast("荣誉点数不足！");
        return sendRequest(CLI_HUANHUA_BUY, "uid", {{"Rarity", chosenNumber_}});
    // Passes the product id, not a price.
    case ForMoney: return gCharge.order(cost);
    }
}

void change_clothes_ui::receive(const Value& reply)
{
    constexpr int outfit = 3;
    const bool changed = reply["cmd"].integer() == CLI_HUANHUA_CHANGE;
    // A payment counts only if the product is an outfit, since other purchases are answered with
    // the same command.
    const bool paid = reply["cmd"].integer() == CLI_CHONG_ZHI && isSuccess(reply)
        && cfg("shangpin", reply["id"])["type"].integer() == outfit;
    if (!isOpen_) { // a closed page is not updated, because it reads the record again when it opens
        if (changed && role().isMain())
            screen().updateAfterGrowth();
    } else if (changed)
        wear(static_cast<int>(reply["pos"].integer(1)));
    else if (reply["cmd"].integer() == CLI_HUANHUA_SELECT && !hasSucceeded(reply, CLI_HUANHUA_SELECT))
        wear(static_cast<int>(reply["tempData"].integer(1))); // the server has refused, so the previous outfit stays
    else if (paid || hasSucceeded(reply, CLI_HUANHUA_BUY))
        onReceiveBuyResult(reply);
}

void change_clothes_ui::onReceiveBuyResult(const Value& reply)
{
    const int number = static_cast<int>(reply["Rarity"].integer());
    // A reply without a usable number, such as 0, changes nothing.
    if (number < 1 || static_cast<std::size_t>(number) > rows_.size())
        return;
    wear(number);
    // Comes after wear() has redrawn the icons, so the lock opens even if they were still drawn as
    // locked.
    icon(number).setUnlockSpine();
    screen().updateGold();
}

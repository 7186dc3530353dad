/*
 * Runs the screen on which the player wakes, strengthens and activates the old gods. choose()
 * stores the selected god in god_, and OneGushenData() redraws the page from the role data and the
 * config tables. The actions send a request, write the server's reply into the role data, play
 * their effect and then redraw, directly or through lock(false). While an effect plays, lock_
 * holds a panel that blocks touches and also keeps update() from redrawing. Gains pass through
 * AttriView(), which must run before the redraw so that showAttributes() can highlight them.
 */
#include "scene/gushen/gushenui.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "progress/oldgods.h"
#include "progress/vip.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/rewards.h"
#include "rules/roleattribute.h"
#include "scene/base/basescene.h"
#include "scene/base/press.h"
#include "scene/common/catapult/catapult.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/common/heroes/skillinfo.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/gushen/gushendialogs.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/scenefun.h"
#include "tools/anitools.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

#include <algorithm>
#include <cmath>

class gushenScene : public baseScene {
public:
    gushenScene()
    {
        setName("gushenScene");
        Node& panel = add(make<gushenUI>(this));
        panel.setName("gushen");
        panel.setVisible(true);
    }
};
const screens::Registered<gushenScene> registered("gushen");

namespace {

constexpr Colour enough{125, 255, 90}, tooFew{255, 90, 80};
// The light behind a god's portrait. The last god always has one, the other gods get one when they are fully grown. The
// file "ui_0563" has an animation for each light, and the animation's name is the number of the light: "1" or "2".
enum Aura : int { NoAura, LastGodAura, FullyGrownAura };

// A sum of exactly 0 removes the attribute, so amounts that cancel out, such as +86 and then -86,
// don't show up as a gain. An attribute that is not in the map yet starts at 0.
void addSet(gushenUI::Gains& gains, const Value& setId, double sign = 1)
{
    for (const auto& [attribute, amount] : getEffectiveAttribultBySetId(setId).fields())
        if ((gains[attribute.id()] += sign * amount.number()) == 0)
            gains.erase(attribute.id());
}

// Returns a text such as "攻击强度+86" for a row of `attribultSet` that has only one attribute.
std::string gainText(const Value& setId)
{
    std::string text;
    // Each round replaces the text instead of adding to it, so a set with several attributes would
    // show just the last one. An empty set gives an empty text.
    for (const auto& [attribute, amount] : getEffectiveAttribultBySetId(setId).fields())
        text = std::string(gCon.AttriIdForName(attribute.id())) + "+"
            + getAttrValueStringById(attribute.id(), amount.number());
    return text;
}

// Returns whether the player can improve the god now. The result was stored when the red dots on the buttons were last
// updated.
bool canGrow(std::int64_t god)
{
    // The dots are named by god id, and a god without a dot counts as one that can't be improved.
    // refreshRedPoint() has to run first if the result must be current, as it does in
    // refresIcon().
    const auto dot = RefreshNodeTab(MOD_GUSHEN).getChildByName(std::to_string(god));
    return dot && dot->result();
}

// Moves the figure as if it breathed slowly. A sleeping god does not move.
void setBreathing(Node& figure, bool awake)
{
    constexpr double breatheInSeconds = 2.2, breatheOutSeconds = 2.8, stretchedHeight = 1.03, squeezedWidth = 0.992;
    // A figure with a running action is taken to be breathing already. Returning here lets the
    // movement go on through the redraws instead of starting again each time.
    if (awake == figure.hasActions())
        return;
    // The horizontal scale is taken as the resting size. With size 1, the figure goes to 0.992
    // wide and 1.03 high in 2.2 seconds and back in 2.8, so one breath takes 5 seconds.
    const double size = figure.scaleX();
    figure.stopActions();
    if (awake)
        figure.run(forever(sequence({scaleTo(breatheInSeconds, size * squeezedWidth, size * stretchedHeight),
            scaleTo(breatheOutSeconds, size, size)})));
    else
        figure.setScale(size);
}

// An empty list counts as payable, because all_of is true when there are no elements.
bool canPay(const std::vector<oldgods::Price>& prices)
{
    return std::ranges::all_of(prices,
        [](const oldgods::Price& price) { return getHavePropNum(price.item) >= price.amount; });
}

} // namespace

// Creates the two records if they are missing, so callers need no check. A god has a record in
// here, under its id, once it is awake, and the existence of that record is what marks it as
// awake.
Value gushenUI::gods() { return gROLEDATA.ensureRecord("RoleData").ensureRecord("GuShen"); }
oldgods::Tables gushenUI::tables()
{
    return [](std::string_view name) { return cfg(name); };
}

// An existing record decides first, so the waking conditions matter only for a sleeping god. With
// 30 items needed and 29 owned, such a god stays GodLocked even if its other conditions are met.
// Callers compare the results with >= and <=, so the order of the states in the enum matters.
GodState gushenUI::stateOf(std::int64_t god)
{
    if (record(god).isRecord())
        return gROLEDATA["RoleData"]["activedGuShen"].id() == god ? GodActive : GodAwake;
    const Value godRow = cfg("godmain", god);
    const bool ready = oldgods::canWakeGod(godRow, static_cast<double>(gPLAYER.getRoleLevel()),
        gROLEDATA["DataBuff"]["loginDays"].number());
    return ready && getHavePropNum(godRow["propsid"]) >= godRow["Itemnumber"].number() ? GodCanWake : GodLocked;
}

gushenUI::gushenUI(Node* scene) : baseUI("ui_gushen/l_gushen", scene)
{
    // Id 0 means that no god is active; god_ then keeps its default of 1.
    if (const auto active = gROLEDATA["RoleData"]["activedGuShen"].id(); active != 0)
        god_ = active;
    gains_ = &createWidget<catapult>(portrait("floater"));
    money_ = &binding<goldAndToken>(getChildByName("money"));
    // The icons' own clicks are off because addButtons() puts the touch handlers on their parents.
    binding<skillIcon>(skillItem(0)).setClickEnable(false);
    for (int talent = 1; talent <= 4; ++talent)
        binding<talentIcon>(skillItem(talent)).setClickEnable(false);
    ListView& list = getChildByName<ListView>("godlist");
    for (int god = 1; god <= oldgods::godCount; ++god) {
        // God ids start at 1 and array indexes at 0, so god 1 is in icons_[0]. The selection index
        // of the list is converted in the same way.
        gushenListIcon*& icon = icons_[static_cast<std::size_t>(god) - 1];
        icon = &binding<gushenListIcon>(child(list, format("god_%d", god)));
        icon->setIcon(god);
    }
    list.onSelect([this](std::size_t at) {
        if (static_cast<std::int64_t>(at) + 1 == god_)
            return;
        BUTTON_SOUND();
        choose(static_cast<std::int64_t>(at) + 1);
    });
    addButtons();
    setUpdating(true);
    // The callback only sets a flag. update() does the redraw later, when there is no lock and no
    // queued request.
    keepUpToDate(*this, [this] { needsUpdate_ = true; });
    // Has to follow the bindings above, because the redraw uses money_, icons_ and the skill
    // icons.
    choose(god_);
    for (const char* part : {"column", "godlist"})
        slideIn(getChildByName(part), {-116, 0});
    slideIn(getChildByName("page"), {600, 0});
    slideIn(getChildByName("money"), {0, 60});
}

Value gushenUI::row() const { return cfg("godmain", god_); }

// The handlers are set once and read god_ when they run, so they need no change when another god
// is chosen.
void gushenUI::addButtons()
{
    getChildByName<Widget>("back").onTap([] { // back to the city, even if there are other screens in between
        UI_CLOSE_SOUND();
        sceneFun.getItemPosByName("mainScene") ? sceneFun.popToTheSceneByName("mainScene") : sceneFun.popScene();
    });
    onTapWithSound(getChildByName("rules"),
        [this] { owner()->add(make<gushenExplain>(owner()), LOCAL_ZORDER_SCENE_UI_TOP); });
    onTapWithSound(child(page("wake_area"), "wake"),
        [this] { owner()->add(make<gotPropsWaking>(owner(), row(), [this] { wake(); }), LOCAL_ZORDER_SCENE_UI_TOP); });
    onTapWithSound(child(page("advance_area"), "advance"), [this] { advance(); });
    onTapWithSound(child(page("advance_area"), "auto"), [this] { autoAdvance(); });
    onTapWithSound(portrait("jihuo"), [this] { activate(true); });
    for (int slot = 1; slot <= oldgods::gemSlots; ++slot)
        onTapWithSound(portrait(format("gem_%d", slot)), [this, slot] { openGem(slot); });
    const Node& costs = child(page("advance_area"), "costs");
    for (const auto& [icon, at] : {std::pair{&child(child(page("wake_area"), "price"), "icon"), 0},
             {&child(costs, "cost_1"), 1}, {&child(costs, "cost_2"), 2}})
        onTapWithSound(*icon, [this, at] {
            // costs_ is read at the tap, so the dialog shows the item that showWaking() or
            // showCost() stored last for this icon.
            rolegrow::equipInfoUI::open({.id = costs_[static_cast<std::size_t>(at)],
                .kind = rolegrow::equipInfoUI::Item});
        });
    for (int rune = 1; rune <= oldgods::maxLevel; ++rune) // shows what a rune adds while a finger touches it
        child<Widget>(child(page("advance_area"), "runes"), format("rune_%d", rune))
            .onTouch([this, rune](Widget&, TouchPhase phase) {
                if (phase == TouchPhase::Began) {
                    // The row depends on the star as well as on the rune, so the preview has to
                    // use the god's current star.
                    const Value runeRow = oldgods::runeRow(tables(), god_, record(god_)["star"].integer(), rune);
                    child<Label>(page("advance_area"), "runes_next").setText(gainText(runeRow["Addition"]));
                } else if (phase != TouchPhase::Moved) {
                    // Each phase other than Began and Moved counts as the end of the touch.
                    // showRunes() then puts the usual text back into "runes_next".
                    showRunes();
                }
            });
    for (int at = 0; at <= 4; ++at) { // shows a skill's description while a finger touches it
        Widget& item = dynamic_cast<Widget&>(*skillItem(at).parent());
        item.onTouch([this, at](Widget& touched, TouchPhase phase) {
            if (phase == TouchPhase::Began)
                skillInfo::at(touched, [this, at](skillInfo& skillTip) {
                    if (at == 0)
                        return skillTip.setOldGodSkill(getOldGodSkill(god_));
                    const auto opens = row()[format("unlock%d", at)].integer();
                    // A sleeping god has no star and reads as -1, so even a talent that opens at
                    // star 0 counts as locked. The last argument is 0 for an open talent and
                    // otherwise the star it needs: with unlock 5, star 3 passes 5 and star 5
                    // passes 0.
                    skillTip.settalentInfo(row()[format("talent%did", at)], at + 1,
                        record(god_)["star"].integer(-1) >= opens ? 0 : opens);
                });
        });
    }
}

// Returns the icon itself. The chains, the name and the touch handler belong to its parent, which
// is why callers go through parent().
Node& gushenUI::skillItem(int at) const
{
    return child(child(child(page("skills"), at == 0 ? "skill" : format("talent_%d", at)), "PanelBase"), "SKillIcon");
}

void gushenUI::choose(std::int64_t god)
{
    god_ = god;
    // These gains belong to the god shown before. If they stayed, the same attributes of the new
    // god would pulse.
    lastGains_.clear();
    // Sets the number at once, so that update() doesn't count up from one god's power to
    // another's. The row's wakeupforce is the lower bound, here as in update().
    force_ = std::max(getGushenForceValueUI(god), row()["wakeupforce"].number());
    OneGushenData();
}

// --- display ---

void gushenUI::OneGushenData()
{
    needsUpdate_ = false;
    showPortrait();
    // Has to run before showAttributes(). When it finds a newly opened slot, it calls AttriView(),
    // and showAttributes() then highlights the gem's attributes.
    showGems();
    showAttributes();
    showSkills();
    const bool awake = record(god_).isRecord();
    page("advance_area").setVisible(awake);
    page("wake_area").setVisible(!awake);
    awake ? showRunes() : showWaking();
    refresIcon();
    money_->updateInfo();
}

void gushenUI::showPortrait()
{
    const GodState state = stateOf(god_);
    const bool awake = state >= GodAwake;
    dynamic_cast<Sprite&>(portrait("temple"))
        .setPicture(format("images/ui/gushen/temple-%d.png", awake ? row()["godnamecl"].integer() : 1));
    Sprite& figure = dynamic_cast<Sprite&>(portrait("skeleton"));
    figure.setPicture(format("images/ui/gushen/god-%d.png", god_));
    figure.setGrey(!awake);
    setBreathing(figure, awake);
    portrait("rays").setVisible(awake);
    const Value god = record(god_);
    // A new star sets the stage back to 0, so reaching the highest star is not enough: the runes
    // of that star have to be lit too.
    const bool isGrown = god["star"].integer() >= oldgods::maxLevel && god["stage"].integer() >= oldgods::maxLevel;
    if (god_ == oldgods::godCount)
        showAura(LastGodAura);
    else
        showAura(isGrown ? FullyGrownAura : NoAura);
    Label& name = dynamic_cast<Label&>(portrait("name"));
    name.setText(row()["godname"].text());
    name.setColour(gCon.Role_qualityColor(row()["godnamecl"].integer(1)));
    for (int star = 1; star <= oldgods::maxLevel; ++star)
        child(portrait("star_bg"), format("star_%d", star)).setVisible(record(god_)["star"].integer() >= star);
    for (const char* mark : {"activated", "activated_text"})
        portrait(mark).setVisible(state == GodActive);
    portrait("jihuo").setVisible(state == GodAwake);
}

void gushenUI::showAura(int kind)
{
    // Stores the new kind and compares it with the old one in one step. An unchanged aura keeps
    // playing instead of starting again at each redraw.
    if (kind == std::exchange(auraKind_, kind))
        return;
    if (aura_)
        aura_->remove();
    aura_ = nullptr;
    if (kind == NoAura)
        return;
    SP& aura = portrait("aura").add(SP::create("ui_0563"));
    aura.setAnimation(0, std::to_string(kind), true);
    aura_ = &aura;
}

void gushenUI::showGems()
{
    const Value god = record(god_);
    for (int slot = 1; slot <= oldgods::gemSlots; ++slot) {
        Node& place = portrait(format("gem_%d", slot));
        // The jewel list starts at 0 and the slots start at 1. For a sleeping god, the slots show
        // the gem of level 1.
        const auto level = god.isRecord() ? god["jewel"][slot - 1].integer(1) : 1;
        const auto opens = row()[format("gemunlock%d", slot)].integer();
        // The star alone is not enough, because a sleeping god has none and must not open a slot
        // whose limit is 0.
        const bool open = god.isRecord() && god["star"].integer() >= opens;
        const Value gem = oldgods::gemRow(tables(), god_, slot, level);
        const auto quality = gem["gemquality"].integer(1);
        child<Sprite>(place, "ground").setPicture(format("images/ui/common/ditu_daoju%d.png", quality));
        child<Sprite>(place, "icon").setPicture("images/" + cfg("object", gem["eachgemid"])["icon"].text());
        child<Sprite>(place, "frame").setPicture(format("images/ui/common/frame_prop_%d.png", quality));
        for (const char* part : {"ground", "icon", "frame"})
            child(place, part).setGrey(!open);
        child(place, "lock").setVisible(!open);
        itemlook::showGlow(child(place, "light"), glows_[static_cast<std::size_t>(slot) - 1],
            open ? static_cast<int>(quality) : 0);
        // The exchange comes first in the condition so that the new state is stored in both cases.
        // A slot that is shown for the first time finds the map's default, false, so an open one
        // plays no effect. With a limit of 5, star 4 stores true; the redraw at star 5 finds this
        // and plays the effect once.
        if (std::exchange(wasLocked_[{god_, slot}], !open) && open) { // the god's new star has opened the slot
            SP::playOnce(place, "ui_0076", "1_2", child(place, "icon").position(), 5);
            SP::playOnce(place, "ui_0336", "1_3", child(place, "icon").position(), 4).setScale(0.6);
            Gains gains;
            addSet(gains, gem["gemproperties"]);
            AttriView(gains);
        }
        child<Label>(place, "level").setText(open ? format("LV.%d", level) : "");
        Label& gain = child<Label>(place, "gain");
        gain.setText(open ? gainText(gem["gemproperties"]) : format("%d星解锁", opens));
        gain.setColour(open ? Colour{255, 255, 255} : Colour{255, 210, 122});
        child(place, "red").setVisible(open && oldgods::canMakeGem(tables(), god_, slot, level, getHavePropNum));
    }
}

void gushenUI::showAttributes()
{
    // Adds up what the god gives now: the star's cumulative set, the runes lit since that star and
    // the gems in open slots. At star 2 and stage 3, this is the set of star 2 plus runes 1 to 3
    // of that star. Runes of earlier stars must not be added, because the cumulative set contains
    // them.
    const Value god = record(god_), star = oldgods::starRow(tables(), god_, god["star"].integer());
    Gains sum;
    addSet(sum, star["cumulative"]);
    for (int rune = 1; rune <= god["stage"].integer(); ++rune)
        addSet(sum, oldgods::runeRow(tables(), god_, god["star"].integer(), rune)["Addition"]);
    for (int slot = 1; god.isRecord() && slot <= oldgods::gemSlots; ++slot)
        if (row()[format("gemunlock%d", slot)].integer() <= god["star"].integer())
            addSet(sum, oldgods::gemRow(tables(), god_, slot, god["jewel"][slot - 1].integer(1))["gemproperties"]);
    // The map is sorted by attribute id, so the lines keep their order from one redraw to the
    // next.
    auto next = sum.begin();
    // If there are no attributes, a text about the god is shown in their place.
    const bool showsAttributes = god.isRecord() && !sum.empty();
    page("attributes").setVisible(showsAttributes);
    page("godduce").setVisible(!showsAttributes);
    dynamic_cast<Label&>(page("godduce")).setText(row()["godduce"].text());
    // The layout sets the number of lines: the loop runs until there is no further "attr_" node.
    // Lines without an attribute are hidden.
    for (int line = 1; Node* const place = page("attributes").find(format("attr_%d", line)); ++line) {
        place->setVisible(next != sum.end());
        if (next == sum.end())
            continue;
        child<Label>(*place, "name").setText(gCon.AttriIdForName(next->first));
        Node& value = child(*place, "value");
        dynamic_cast<Label&>(value).setText("+" + getAttrValueStringById(next->first, next->second));
        if (lastGains_.contains(next->first)) {
            // Ends a pulse that is still running, so that two of them don't change the same scale.
            // The new one ends at 1 wherever the old one stopped.
            value.stopActions();
            value.run(sequence({scaleTo(0.2, 1.2), scaleTo(0.2, 1)}));
        }
        ++next;
    }
}

void gushenUI::setShining(int skill, bool shines)
{
    // Index 0 uses the first entry and other indexes share the second. showSkills() calls this
    // only for 0 and 4, so the two lights don't clash. An existing light is kept, so redraws don't
    // pile up lights.
    Weak<Node>& shine = shines_[skill == 0 ? 0 : 1];
    if (shine && !shines)
        shine->remove();
    if (shine || !shines)
        return;
    shine = &SP::loopInMiddle(skillItem(skill), "ui_0267", "1", 5);
}

void gushenUI::showSkills()
{
    // Here opens is the star that is still needed, or 0 if the skill is open. The grey icon, the
    // chains, the text and the light all follow from it.
    const auto fill = [this](int at, std::int64_t opens, Colour colour, const std::string& called) {
        Node& item = *skillItem(at).parent();
        skillItem(at).findAttachment<skillIcon>()->setGrayEnable(opens > 0);
        for (const char* chain : {"SpriteChain1", "SpriteChain2"})
            child(item, chain).setVisible(opens > 0);
        Label& text = child<Label>(item, "Text_name_gushen");
        text.setText(opens > 0 ? format("%d星解锁", opens) : called);
        text.setColour(opens > 0 ? Colour{185, 186, 214} : colour);
        if (at == 0 || at == 4) // the god's skill and its last talent
            setShining(at, opens == 0);
        // The negative index keeps talents apart from gem slots, which use positive keys in the
        // same map. As with gems, the effect plays only when a talent that was last shown locked
        // is now open.
        if (std::exchange(wasLocked_[{god_, -at}], opens > 0) && opens == 0)
            SP::playOnce(item, "ui_0076", "1_2", skillItem(at).position(), 5);
    };
    const auto star = record(god_)["star"].integer(-1);
    const Value skill = getOldGodSkill(god_);
    skillItem(0).findAttachment<skillIcon>()->initSkillInfo(skill);
    // Passing 0 shows the god's own skill as open in each state, even while the god sleeps.
    fill(0, 0, gCon.Role_qualityColor(5), cfg("skill", skill)["name"].text());
    for (int at = 1; at <= 4; ++at) {
        const Value talent = row()[format("talent%did", at)];
        const auto opens = row()[format("unlock%d", at)].integer();
        skillItem(at).findAttachment<talentIcon>()->setInfo(talent);
        fill(at, star >= opens ? 0 : opens, gCon.Role_qualityColor(at + 1), cfg("talent", talent)["name"].text());
    }
}

// Shows one part of a price: for an item also how many the player has, for gold only the amount.
void gushenUI::showCost(std::string_view icon, std::string_view text, const oldgods::Price& price)
{
    Node& costs = child(page("advance_area"), "costs");
    const double owned = getHavePropNum(price.item);
    // Keeps the item for the tap handler of the icon. "cost_1" is entry 1 and "cost_2" is entry 2;
    // entry 0 belongs to showWaking().
    costs_[icon == "cost_1" ? 1 : 2] = price.item;
    child<Sprite>(costs, icon).setPicture("images/" + cfg("object", price.item)["icon"].text());
    Label& amount = child<Label>(costs, text);
    // With 120 owned and 50 needed, an item shows "120/50" and gold just "50".
    amount.setText((price.item.id() == OBJID::GOLD ? "" : Value(owned).toText() + "/") + Value(price.amount).toText());
    amount.setColour(owned >= price.amount ? Colour{255, 226, 122} : tooFew);
}

void gushenUI::showRunes()
{
    Node& area = page("advance_area");
    const Value god = record(god_);
    const auto star = god["star"].integer(), stage = god["stage"].integer();
    // Once all ten runes are lit, the next step is a star, unless the god has the highest one.
    // Star 3 with stage 4 leads to rune 5, star 3 with stage 10 leads to star 4, and star 10 with
    // stage 10 sets last.
    const bool full = stage >= oldgods::maxLevel, last = full && star >= oldgods::maxLevel;
    for (int rune = 1; rune <= oldgods::maxLevel; ++rune)
        child<Sprite>(child(area, "runes"), format("rune_%d", rune))
            .setPicture(format("images/ui/gushen/rune-%s%d.png", rune <= stage ? "on" : "off", rune));
    child(area, "next_rune").setVisible(!full);
    child(area, "runes_light").setVisible(full);
    if (!full) {
        const Node &runes = child(area, "runes"), &nextRune = child(runes, format("rune_%d", stage + 1));
        // The rune's position is relative to its container, but the marker lies in the area around
        // it, so the two positions are added.
        child(area, "next_rune").setPosition(runes.position() + nextRune.position());
    }
    const Value next = full ? oldgods::starRow(tables(), god_, star + 1)
                            : oldgods::runeRow(tables(), god_, star, stage + 1);
    child<Label>(area, "runes_next").setText(last ? "已达最高" : full ? "可升星" : "下一级：" + gainText(next["Addition"]));
    // At the highest level there is no next step to pay for. The costs are shown only if there are
    // exactly two, one for each place in the layout.
    const auto prices = last ? std::vector<oldgods::Price>() : oldgods::priceOf(next);
    child(area, "costs").setVisible(prices.size() == 2);
    if (prices.size() == 2) {
        showCost("cost_1", "cost_1_text", prices[0]);
        showCost("cost_2", "cost_2_text", prices[1]);
    }
    // canPay() accepts an empty list, so without the test for last the button would be enabled at
    // the highest level.
    const bool can = !last && canPay(prices);
    Widget &grow = child<Widget>(area, "advance"), &chain = child<Widget>(area, "auto");
    dynamic_cast<Button&>(grow).setCaption(full ? "升星" : "进阶");
    grow.setVisible(!last);
    // autoAdvance() only lights runes, so its button disappears when the next step is a star.
    chain.setVisible(!full);
    setButtonEnable(grow, can);
    setButtonEnable(chain, can);
    child(grow, "red").setVisible(can);
}

void gushenUI::showWaking()
{
    Node& area = page("wake_area");
    const Value godRow = row();
    // A Logday above 0 makes the login days the condition that is shown; otherwise it is the
    // player's level. With Logday 7 and 5 days so far, the text is "(5/7)" in the colour tooFew.
    const bool byDays = godRow["Logday"].number() > 0;
    const double current = byDays ? gROLEDATA["DataBuff"]["loginDays"].number()
                                  : static_cast<double>(gPLAYER.getRoleLevel());
    const double wanted = godRow[byDays ? "Logday" : "level"].number();
    child<Label>(area, "condition").setText(byDays ? "登录天数" : "等级需求");
    Label& condition = child<Label>(area, "condition_value");
    condition.setText("(" + Value(current).toText() + "/" + Value(wanted).toText() + ")");
    condition.setColour(current >= wanted ? enough : tooFew);
    costs_[0] = godRow["propsid"];
    const double owned = getHavePropNum(godRow["propsid"]), need = godRow["Itemnumber"].number();
    child<Sprite>(child(area, "price"), "icon").setPicture("images/" + cfg("object", godRow["propsid"])["icon"].text());
    Label& price = child<Label>(child(area, "price"), "num");
    price.setText((godRow["propsid"].id() == OBJID::GOLD ? "" : Value(owned).toText() + "/") + Value(need).toText());
    price.setColour(owned >= need ? enough : tooFew);
    Widget& button = child<Widget>(area, "wake");
    // The button follows stateOf() and not the two comparisons above, so it agrees with the state
    // in the list of gods.
    setButtonEnable(button, stateOf(god_) == GodCanWake);
    child(button, "red").setVisible(stateOf(god_) == GodCanWake);
}

void gushenUI::refresIcon()
{
    // Has to run before the loop, because canGrow() reads the results that are stored here.
    refreshRedPoint(MOD_GUSHEN);
    for (int god = 1; god <= oldgods::godCount; ++god) {
        gushenListIcon& icon = *icons_[static_cast<std::size_t>(god) - 1];
        const GodState state = stateOf(god);
        // This call takes the chains away in each state, so setIsLock() has to come after it.
        icon.refresIcon(state);
        icon.setIsLock(state == GodLocked);
        icon.setIsLight(god == god_);
        if (Node* const point = child(icon.getChildByName("Panel_main"), "Image_icon").parent()->find("Image_red"))
            point->setVisible(state == GodCanWake || canGrow(god));
    }
}

// Updates the page when the player's items have changed, and lets the number that shows the god's power rise slowly to
// the real value.
void gushenUI::update(double)
{
    const auto command = gNet.pdata["cmd"].integer();
    // The flag stays set until a redraw is possible, so a change that arrives during a lock or a
    // request is not lost.
    needsUpdate_ |= command == CLI_CHANGE_ITEMS || command == CLI_CHANGE_GOLD || command == CLI_ADD_EXP;
    // While a request is pending, the player's items have only changed because the server has taken the price. In this
    // case, the page is updated after the reply.
    if (needsUpdate_ && !lock_ && gNet.queuedRequests() == 0) {
        // This redraw doesn't follow a gain of the god, so no value should pulse.
        lastGains_.clear();
        OneGushenData();
    }
    const double force = std::max(getGushenForceValueUI(god_), row()["wakeupforce"].number());
    // A lower value is taken over at once. A higher one is approached by a thirtieth of the gap
    // per call, rounded up and at least 1: from 1000 to 1300, the first step is 10, and with a gap
    // of 5 it is 1. The inner min() keeps the number from passing its goal.
    force_ = force <= force_ ? force : std::min(force, force_ + std::max(1.0, std::ceil((force - force_) / 30)));
    child<Label>(portrait("force"), "num").setText(Value(std::floor(force_)).toText());
}

void gushenUI::AttriView(const Gains& gains)
{
    // Kept for the next showAttributes(), so callers redraw after this call and not before it.
    lastGains_ = gains;
    for (const auto& [attribute, gain] : gains)
        gains_->pushElementAttriNum(attributeLine(static_cast<int>(attribute), gain));
}

// --- actions ---

// Blocks touches while the effect of new runes or of a new star plays.
void gushenUI::lock(bool locked)
{
    // Removes the old panel first, so the repeated locking in lightRunes() leaves just one panel.
    if (lock_)
        lock_->remove();
    // update() tests lock_, so the reference has to be cleared as well as the panel removed.
    lock_ = {};
    // Unlocking redraws the page, which shows all that was held back during the effect.
    if (!locked)
        return OneGushenData();
    lock_ = make<Panel>();
    lock_->setSize(rootLayout()->size());
    lock_->setTouchable(true);
    add(lock_, 1000);
}

void gushenUI::wake()
{
    constexpr double effectSeconds = 1.2;
    gNet.request(*this, Value::record({{"cmd", CLI_GUSHEN_WAKEUP}, {"id", god_}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("现在还叫不醒祂");
        // This record is what makes the god awake for stateOf(), so it has to be stored before
        // showPortrait() runs below.
        gods().set(std::to_string(god_), reply["data"]);
        gROLEDATA["RoleData"].set("activedGuShen", reply["actived"]);
        lock(true);
        SP::playOnce(getChildByName("portrait"), "ui_0270", "1", portrait("floater").position(), 5);
        Node& figure = portrait("skeleton");
        // While this runs, the figure has an action, so setBreathing() leaves it alone in the
        // showPortrait() that follows. The two steps take 0.6 seconds, and the redraw after 1.2
        // seconds starts the breathing.
        figure.run(sequence({scaleTo(0.3, figure.scale() * 1.12).ease(backOut), scaleTo(0.3, figure.scale())}));
        showPortrait();
        after(effectSeconds, [this] {
            showGodNotice(1);
            lock(false);
            // Passes false because the notice and the effect for waking have just been shown.
            activate(false);
        });
    });
}

void gushenUI::advance() { record(god_)["stage"].integer() >= oldgods::maxLevel ? riseStar() : lightRunes(1); }

// Lights one rune per request and calls itself until left is used up. With left = 3, it sends
// three requests, the second and third 0.35 seconds after the reply before them.
void gushenUI::lightRunes(int left)
{
    constexpr double effectSeconds = 0.35;
    const Value god = record(god_);
    Gains gain;
    // Worked out before the request, because the reply changes the stage and stage + 1 would then
    // be a different rune.
    addSet(gain, oldgods::runeRow(tables(), god_, god["star"].integer(), god["stage"].integer() + 1)["Addition"]);
    gNet.request(*this, Value::record({{"cmd", CLI_GUSHEN_JINJIE}, {"id", god_}}), [this, left, gain](const Value& reply) {
        if (!isSuccess(reply)) {
            sceneFun.toast("所需资源不足");
            // An earlier rune of the same chain may have left the screen locked, so a failure has
            // to unlock it.
            return lock(false);
        }
        record(god_).set("stage", reply["stage"]);
        lock(true);
        showRunes();
        Node& rune = child(child(page("advance_area"), "runes"), format("rune_%d", reply["stage"].integer()));
        SP::playOnce(child(page("advance_area"), "runes"), "ui_0336", "1_3", rune.position(), 2);
        SP::playOnce(getChildByName("portrait"), "ui_0269", "1", portrait("floater").position(), 5);
        AttriView(gain);
        after(effectSeconds, [this, left] {
            const Node& text = child(page("advance_area"), "runes_next");
            SP::playOnce(page("advance_area"), "ui_0557", "1_3", {text.x() - text.width() / 2, text.y()});
            // Goes on without unlocking, so touches stay blocked between two runes of a chain.
            if (left > 1)
                return lightRunes(left - 1);
            lock(false);
        });
    });
}

// Lights as many of the god's ten runes as the player can pay for.
void gushenUI::autoAdvance()
{
    if (gPLAYER.getVipValue()["godautomatic"].integer() == 0)
        return sceneFun.toast("VIP6级以上开启自动进阶");
    const Value god = record(god_);
    Gains gain;
    std::vector<oldgods::Price> sum;
    int times = 0;
    for (auto rune = god["stage"].integer() + 1; rune <= oldgods::maxLevel; ++rune) {
        const Value next = oldgods::runeRow(tables(), god_, god["star"].integer(), rune);
        // Becomes the price of this rune and the ones before it. With 100 owned and runes at 30,
        // 40 and 50, the totals are 30, 70 and 120, so times ends at 2 and sum at 70. Amounts are
        // added by position, so the price lists have to name their items in the same order.
        auto total = oldgods::priceOf(next);
        for (std::size_t at = 0; at < std::min(total.size(), sum.size()); ++at)
            total[at].amount += sum[at].amount;
        // Stops before sum, gain and times change, so the dialog lists only runes that the player
        // can pay for together.
        if (!canPay(total))
            break;
        sum = total;
        addSet(gain, next["Addition"]);
        ++times;
    }
    if (times > 0)
        owner()->add(make<godGrowthSure>(owner(), times, gain, sum, [this, times] { lightRunes(times); }),
            LOCAL_ZORDER_SCENE_UI_TOP);
}

void gushenUI::riseStar()
{
    const auto star = record(god_)["star"].integer();
    const Value now = oldgods::starRow(tables(), god_, star), next = oldgods::starRow(tables(), god_, star + 1);
    // The attributes that the god gains with the new star. The star's row also contains what the ten runes before it
    // have added. The god already has this, so it is subtracted.
    Gains gain;
    addSet(gain, next["cumulative"]);
    addSet(gain, now["cumulative"], -1);
    // If an attribute is 100 now and 180 with the next star, and the ten runes add 5 each, the
    // gain is 180 - 100 - 50 = 30.
    for (int rune = 1; rune <= oldgods::maxLevel; ++rune)
        addSet(gain, oldgods::runeRow(tables(), god_, star, rune)["Addition"], -1);
    owner()->add(make<godGrowthSure>(owner(), 0, gain, oldgods::priceOf(next), [this, gain] {
        gNet.request(*this, Value::record({{"cmd", CLI_GUSHEN_SHENGXING}, {"id", god_}}), [this, gain](const Value& reply) {
            constexpr double effectSeconds = 0.8;
            // The lock is not set yet at this point, so a failure has nothing to unlock.
            if (!isSuccess(reply))
                return sceneFun.toast("所需资源不足");
            record(god_).set("star", reply["star"]);
            // The runes start dark again with the new star, whose cumulative set now contains what
            // they added.
            record(god_).set("stage", 0);
            lock(true);
            // Shows the new star at once. Gems and talents that it opens wait for lock(false),
            // whose redraw plays their effects.
            showPortrait();
            Node& mark = child(portrait("star_bg"), format("star_%d", reply["star"].integer()));
            SP::playOnce(portrait("star_bg"), "ui_0336", "1_3", mark.position(), 2);
            SP::playOnce(getChildByName("portrait"), "ui_0270", "1", portrait("floater").position(), 5);
            STAR_SOUND(static_cast<int>(reply["star"].integer()));
            AttriView(gain);
            after(effectSeconds, [this] {
                showGodNotice(2);
                lock(false);
            });
        });
    }), LOCAL_ZORDER_SCENE_UI_TOP);
}

void gushenUI::activate(bool announced)
{
    gNet.request(*this, Value::record({{"cmd", CLI_GUSHEN_ACTIVE}, {"id", god_}}),
        [this, announced](const Value& reply) {
            if (!isSuccess(reply))
                return;
            gROLEDATA["RoleData"].set("activedGuShen", reply["nID"]);
            if (announced) {
                showGodNotice(3);
                SP::playOnce(getChildByName("portrait"), "ui_0270", "2", portrait("floater").position(), 5);
            }
            OneGushenData();
        });
}

void gushenUI::openGem(int slot)
{
    owner()->add(make<godGemUI>(owner(), god_, slot, [this, slot] { upgradeGem(slot); }), LOCAL_ZORDER_SCENE_UI_TOP);
}

void gushenUI::upgradeGem(int slot)
{
    gNet.request(*this, Value::record({{"cmd", CLI_GUSHEN_JEWEL_UPGRADE}, {"id", god_}, {"pos", slot}}),
        [this](const Value& reply) {
            if (!isSuccess(reply))
                return sceneFun.toast("金币不足!");
            // The god and the slot come from the reply and not from god_, so the right gem is
            // raised even if another god has been chosen since the request.
            const auto god = reply["id"].id(), place = reply["pos"].integer();
            const Value jewels = record(god)["jewel"];
            const auto level = jewels[place - 1].integer();
            jewels.set(static_cast<std::size_t>(place) - 1, level + 1);
            Gains gain;
            addSet(gain, oldgods::gemRow(tables(), god, static_cast<int>(place), level + 1)["gemproperties"]);
            // Only the difference counts as a gain: if level 3 gives 120 and level 4 gives 150, 30
            // is shown.
            addSet(gain, oldgods::gemRow(tables(), god, static_cast<int>(place), level)["gemproperties"], -1);
            SP::playOnce(getChildByName("portrait"), "ui_0336", "1_3", portrait(format("gem_%d", place)).position(), 5);
            SP::playOnce(getChildByName("portrait"), "ui_0269", "1", portrait("floater").position(), 5);
            AttriView(gain);
            OneGushenData();
        });
}

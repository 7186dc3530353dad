/*
 * Lets the player move through recipes and craft the item that is shown. path_ runs from the
 * opened item to the current one; each change to it redraws the row of icons and calls setPanel(),
 * which loads recipe_ and shows either the recipe or the item's sources. The craft button checks
 * materials and gold and sends a request. After the reply, compositonListener() starts the
 * animation, and finish() ends it and reports the item to the callback.
 */
#include "scene/common/items/composition.h"

#include "common/gfun.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/press.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/items/propgetway.h"
#include "tools/formulatools.h"

#include <algorithm>

namespace {

constexpr std::size_t maxMaterials = 4;
constexpr Colour enough{255, 246, 222}, tooFew{254, 90, 89};

} // namespace

// --- an icon of the path ---

void ArrowIcon::onAttach()
{
    prop_ = &binding<Prop_icon_x>(getChildByName("prop"));
    // The tap belongs to the whole entry, on which showPath() sets the handler.
    prop_->setTouchEnabled(false);
}

void ArrowIcon::setIcon(const Value& id) { prop_->setIcon(id, 1); }

void ArrowIcon::setSelect(bool selected)
{
    getChildByName("Image_select_bg").setVisible(selected);
    getChildByName("Image_arrow").setVisible(!selected);
}

// --- the panel ---

void Composition::onAttach()
{
    sources_ = &binding<propGetWay>(child(child(main(), "Panel_path"), "ways"));
    sources_->addBackCallBack([this] {
        BUTTON_SOUND();
        // The current item is at size - 1, so size - 2 is the one before it. With three steps this
        // goes to index 1 and leaves two; at the first item there is nothing to go back to.
        if (path_.size() > 1)
            onClickPropItem(path_.size() - 2);
    });
    child<Widget>(craftingPanel(), "Button_com").onTap([this] {
        BUTTON_SOUND();
        onClickComButton();
    });
    // The layout has one panel for each number of materials, so Panel_3 holds prop1 to prop3. The
    // handlers are set once and look up recipe_ at the time of the tap, so they stay right when
    // another recipe is shown.
    for (std::size_t count = 1; count <= maxMaterials; ++count) {
        const Node& panel = child(craftingPanel(), format("Panel_%d", count));
        binding<Prop_icon_x>(child(panel, "prop")).setShowPropInfoBox(true);
        for (std::size_t at = 0; at < count; ++at)
            binding<NeedIcon>(child(panel, format("prop%d", at + 1))).prop().onTap([this, at](const Value&) {
                // During the animation the recipe must not change, because finish() uses its
                // number of materials to find the panel that is playing.
                if (playing_ || at >= recipe_.materials.size())
                    return;
                const Material material = recipe_.materials[at];
                setList(material.id, material.need);
            });
    }
}

// Returns an empty recipe for an item that cannot be crafted, which setPanel() takes as the sign
// to show its sources instead.
Composition::Recipe Composition::recipeOf(const Value& id)
{
    Recipe recipe;
    if (cfg("object", id)["composition"].id() == 0)
        return recipe;
    for (const Value& row : cfg("composition").items())
        if (row["propid"].id() == id.id()) {
            recipe.cost = row["cost"].number();
            // Stops at the first empty column: the ids 11, 12, 0, 14 give two materials. A missing
            // amount counts as 1.
            for (std::size_t at = 1; at <= maxMaterials && row[format("materialID%d", at)].id() != 0; ++at)
                recipe.materials.push_back({row[format("materialID%d", at)],
                    row[format("material_num%d", at)].number(1)});
            break;
        }
    return recipe;
}

void Composition::resetList(const Value& id, double count)
{
    path_.clear();
    setList(id, count);
}

void Composition::setList(const Value& id, double count)
{
    path_.push_back({id, count});
    showPath();
    setPanel();
}

void Composition::onClickPropItem(std::size_t step)
{
    // Keeps the tapped step and drops those after it: in a path of A, B, C, a tap on A (step 0)
    // leaves only A.
    path_.resize(step + 1);
    showPath();
    setPanel();
}

void Composition::updateCurrPanel()
{
    // Before the first resetList() the path is empty, and setPanel() needs a last step.
    if (!path_.empty())
        setPanel();
}

void Composition::showPath()
{
    ListView& list = child<ListView>(main(), "list_view");
    list.removeItems();
    for (std::size_t step = 0; step < path_.size(); ++step) {
        const Ref<Widget> entry = makeWidget<ArrowIcon>();
        ArrowIcon& icon = *entry->findAttachment<ArrowIcon>();
        icon.setIcon(path_[step].id);
        icon.setSelect(step + 1 == path_.size());
        onTapWithZoom(*entry, [this, step] {
            // Ends a running animation before the path changes, while recipe_ still belongs to the
            // panel that plays it.
            finish();
            onClickPropItem(step);
        });
        list.push(entry);
    }
    list.jumpTo(100, 0);
}

void Composition::setPanel()
{
    const Step& shown = path_.back();
    // Loaded before the panels are filled, since setComPanel() and the tap handlers read recipe_.
    // An id that `object` does not know hides both panels.
    recipe_ = recipeOf(shown.id);
    const bool isCraftable = !recipe_.materials.empty(), exists = !cfg("object", shown.id).missing();
    craftingPanel().setVisible(exists && isCraftable);
    child(main(), "Panel_path").setVisible(exists && !isCraftable);
    if (exists)
        isCraftable ? setComPanel(shown.id) : setPathPanel(shown);
}

void Composition::setComPanel(const Value& id)
{
    itemlook::showName(child<Label>(craftingPanel(), "Text_name"), itemlook::rowOf(id));
    Label& cost = child<Label>(craftingPanel(), "Text_cost");
    cost.setText(format("%d", static_cast<std::int64_t>(recipe_.cost)));
    cost.setColour(recipe_.cost <= gPLAYER.getGold() ? enough : tooFew);
    for (std::size_t count = 1; count <= maxMaterials; ++count)
        child(craftingPanel(), format("Panel_%d", count)).setVisible(count == recipe_.materials.size());
    // This name is valid because setPanel() comes here only with at least one material, and
    // recipeOf() reads at most four.
    const Node& panel = child(craftingPanel(), format("Panel_%d", recipe_.materials.size()));
    child(panel, "prop").findAttachment<Prop_icon_x>()->setIcon(id, 1);
    for (std::size_t at = 0; at < recipe_.materials.size(); ++at) {
        NeedIcon& icon = *child(panel, format("prop%d", at + 1)).findAttachment<NeedIcon>();
        icon.setIcon(recipe_.materials[at].id, getHavePropNum(recipe_.materials[at].id), recipe_.materials[at].need);
        icon.refreshCanCom();
    }
}

void Composition::setPathPanel(const Step& step)
{
    constexpr std::size_t maxSources = 3;
    Node& panel = child(main(), "Panel_path");
    sources_->showEffect(step.id, maxSources);
    child<Label>(panel, "Text_need").setText(format("(需要:%d)", static_cast<std::int64_t>(step.count)));
    child<Label>(panel, "Text_have_count").setText(Value(getHavePropNum(step.id)).toText());
}

// --- crafting ---

void Composition::onClickComButton()
{
    // Ignores taps while the animation plays or requests are still queued.
    if (playing_ || gNet.queuedRequests() > 0)
        return;
    // Materials are checked before gold, so a player who lacks both is told only about the
    // materials.
    if (std::ranges::any_of(recipe_.materials,
            [](const Material& material) { return getHavePropNum(material.id) < material.need; }))
        return gFun.scene->toast("材料不足,请再去收集");
    if (gPLAYER.getGold() < recipe_.cost)
        return gFun.scene->toast("金币不足");
    // Sends only the id and changes neither bag nor gold here. The animation waits until
    // compositonListener() is called.
    gNet.SendPack(Value::record({{"cmd", CLI_COMPOSITION_ITEM}, {"id", path_.back().id}}));
}

void Composition::compositonListener(const Value& id)
{
    // The player may have moved to another item before the reply came. Then only the current panel
    // is refreshed, without an animation or a call of the callback.
    if (path_.empty() || path_.back().id.id() != id.id())
        return updateCurrPanel();
    setSpine(id);
    setPanel();
}

void Composition::play(Node& place, std::string_view animation, std::function<void()> done, double z)
{
    SP& shown = place.add(SP::create("ui_0022"), z);
    shown.setPosition(place.width() / 2, place.height() / 2);
    shown.setAnimation(0, animation);
    shown.onComplete([&shown, done = std::move(done)] {
        // Runs before the effect is removed, because removal may destroy this callback and `done`
        // with it.
        if (done)
            done();
        shown.remove();
    });
}

// Plays the crafting animation: the materials fly to the new item, which then flashes.
void Composition::setSpine(const Value& id)
{
    constexpr double gatherDelay = 0.333, waitSeconds = 0.5, flySeconds = 0.3333, flashDelay = 0.76666;
    const std::size_t count = recipe_.materials.size();
    Node &panel = child(craftingPanel(), format("Panel_%d", count)), &product = child(panel, "prop");
    playing_ = true;
    craftedItem_ = id;
    // The animation's number is one more than the number of materials: two materials play "1_3".
    // The negative z puts it behind the icons.
    play(panel, format("1_%d", count + 1), {}, -1);
    // The copies appear after 0.333 s, wait 0.5 s and fly for 0.3333 s, so they arrive at about
    // 1.17 s. The flash starts at 0.333 + 0.76666, about 1.10 s, just before they vanish. The
    // materials are captured by value, because compositonListener() reloads recipe_ right after
    // starting this.
    panel.run(sequence({delay(gatherDelay),
        [this, &panel, &product, materials = recipe_.materials] {
            for (std::size_t at = 0; at < materials.size(); ++at) {
                Node& place = child(panel, format("prop%d", at + 1));
                const Ref<Widget> flying = makeWidget<Prop_icon_x>();
                flying->findAttachment<Prop_icon_x>()->setIcon(materials[at].id, 1);
                flying->findAttachment<Prop_icon_x>()->setTouchEnabled(false);
                flying->setScale(0.8);
                // Start and target are both positions within `panel`, so the flying icon has to be
                // added to that node.
                flying->setPosition(place.position());
                panel.add(flying, 5).run(sequence({delay(waitSeconds),
                    together({moveTo(flySeconds, product.position()).ease(sineIn), fadeOut(flySeconds)}),
                    removeSelf()}));
                play(place, "1_6");
            }
        },
        delay(flashDelay), [this, &product, number = ++craftNumber_] {
            // `number` was taken when the sequence was built, not when the flash starts, so it
            // identifies the craft to which this flash belongs.
            play(product, "1_7", [this, number] {
                // Does nothing if the animation was ended early, or if a newer one plays.
                if (number == craftNumber_)
                    finish();
            });
        }}));
}

void Composition::finish()
{
    // Clears the flag before anything else, so each craft is reported once, even if finish() is
    // called again or from within the callback.
    if (!std::exchange(playing_, false))
        return;
    // Cancels the steps of the sequence that are still to come, such as a flash that has not
    // started.
    child(craftingPanel(), format("Panel_%d", recipe_.materials.size())).stopActions();
    gFun.scene->toast("合成成功");
    if (compositSuccessCallFunc_)
        compositSuccessCallFunc_(Value(craftedItem_));
}

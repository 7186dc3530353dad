/*
 * Fills the boxes that ask about, announce or explain the growth of a god, and reports the
 * player's decision through a callback; the requests are left to the caller. The questions close
 * themselves before they call `sure`. The gem box looks up the current and the next level once in
 * its constructor, and afterwards showAmounts renews what depends on the player's belongings.
 * Details and sources of a gem share the space of one box: showSources moves them apart, and
 * hideSources brings the details back to the middle.
 */
#include "scene/gushen/gushendialogs.h"

#include "common/richtext.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "rules/gameconfigdata.h"
#include "scene/common/heroes/bufficon.h"
#include "scene/common/items/propgetway.h"
#include "scene/common/items/propicon.h"
#include "scene/common/items/propinfoui.h"
#include "scene/common/keepuptodate.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

namespace {

std::string iconPathOf(const Value& item) { return "images/" + cfg("object", item)["icon"].text(); }

} // namespace

// --- waking a god ---

gotPropsWaking::gotPropsWaking(Node* scene, const Value& god, std::function<void()> sure)
    : baseUI("ui_gushen/l_huanxingSure", scene)
{
    Node &box = child(getChildByName("PanelBase"), "ImageBg"), &texts = child(box, "Panel_txt");
    Label& name = child<Label>(texts, "Text_huanxing_name");
    name.setText(god["godname"].text());
    name.setColour(gCon.Role_qualityColor(god["godnamecl"].integer(1)));
    child<Sprite>(texts, "Image_use1").setPicture(iconPathOf(god["propsid"]));
    child<Label>(texts, "Text_use1_num").setText(god["Itemnumber"].toText());
    closedBy(*rootLayout(), {"PanelBase"});
    child<Widget>(box, "ButtonSure").onTap([this, sure = std::move(sure)] {
        BUTTON_SOUND();
        // The box closes first, so whatever `sure` opens does not have to share the screen with
        // the question.
        close();
        sure();
    });
    showScaleEffect(&getChildByName("PanelBase"));
}

// --- lighting runes, or giving the god a star ---

godGrowthSure::godGrowthSure(Node* scene, int times, const gushenUI::Gains& gains,
    const std::vector<oldgods::Price>& costs, std::function<void()> sure)
    : baseUI(times > 0 ? "ui_gushen/l_zidongjinjieSure" : "ui_gushen/l_shengxingAdd", scene)
{
    // `times` has chosen one of two layouts. Both must have the nodes used from here on, except
    // Text_jinjieNum, which is needed just for the runes.
    Node &box = getChildByName("Panel_main"), &change = child(box, "Panel_change");
    // One iterator runs through both loops, so the gains fill the cells from left to right and
    // then line by line.
    auto gain = gains.begin();
    for (int line = 1; Node* const pair = change.find(format("Panel_attri%d", line)); ++line) {
        pair->setVisible(gain != gains.end());
        for (const char* cell : {"attr1", "attr2"}) {
            Node& place = child(*pair, cell);
            place.setVisible(gain != gains.end());
            if (gain == gains.end())
                continue;
            binding<Attr_item>(place).setAttrInfo(static_cast<int>(gain->first), gain->second);
            ++gain;
        }
    }
    // There is room for two prices, and a place without a price is hidden.
    for (std::size_t at = 0; at < 2; ++at) {
        const auto number = std::to_string(at + 1);
        Node &icon = child(change, "Image_" + number), &text = child(change, "Text_xiaohao_" + number);
        icon.setVisible(at < costs.size());
        text.setVisible(at < costs.size());
        if (at < costs.size()) {
            dynamic_cast<Sprite&>(icon).setPicture(iconPathOf(costs[at].item));
            dynamic_cast<Label&>(text).setText(Value(costs[at].amount).toText());
        }
    }
    if (times > 0)
        child<Label>(change, "Text_jinjieNum").setText(std::to_string(times));
    closedBy(*rootLayout(), {"Panel_mask"});
    child<Widget>(box, "Button_sure").onTap([this, sure = std::move(sure)] {
        BUTTON_SOUND();
        close();
        sure();
    });
    showScaleEffect(&box);
}

// Needs no tap to close. The text stands still, rises and then fades, each for half a second, so
// the notice removes itself after 1.5 seconds.
void showGodNotice(int type)
{
    constexpr double stillSeconds = 0.5, moveSeconds = 0.5, riseDistance = 50;
    baseUI& notice = sceneFun.getCurScene()->add(make<baseUI>("ui_gushen/l_promptBox"), LOCAL_ZORDER_SCENE_UI_TOP);
    notice.setVisible(true);
    Sprite& text = child<Sprite>(notice.getChildByName("PanelBase"), "SpriteGold");
    text.setPicture(format("images/ui/gushen/type_%d.png", type));
    SP::playOnce(notice.getChildByName("PanelBase"), "ui_0270", "1",
        childNode(notice.getChildByName("PanelBase"), "NodeTitleEffect").position(), -1);
    // The last step may use the reference, because the text that runs it is a part of the notice,
    // which therefore still exists.
    text.run(sequence({delay(stillSeconds), moveBy(moveSeconds, {0, riseDistance}), fadeOut(moveSeconds),
        [&notice] { notice.remove(); }}));
}

gushenExplain::gushenExplain(Node* scene) : baseUI("ui_gushen/l_gushen_explain", scene)
{
    closedBy(*rootLayout(), {"mask"});
    closedBy(getChildByName("bgExplain"), {"close"});
    showScaleEffect(&getChildByName("bgExplain"));
}

// --- a gem ---

godGemUI::godGemUI(Node* scene, std::int64_t god, int slot, std::function<void()> upgrade)
    : baseUI("ui_gushen/l_BaoshiPropInfoUI", scene), god_(god), slot_(slot)
{
    const auto tables = gushenUI::tables();
    const Value record = gushenUI::record(god), row = cfg("godmain", god);
    // Slots count from 1, but the list of jewels from 0. A god without a record has no jewels yet,
    // so its gem is shown at level 1.
    level_ = record.isRecord() ? record["jewel"][slot - 1].integer(1) : 1;
    const auto opens = row[format("gemunlock%d", slot)].integer();
    // The record is checked first, because the stars can be read just from an existing one. A slot
    // that opens at 3 stars is locked at 2 and open at 3.
    const bool locked = !record.isRecord() || record["star"].integer() < opens;
    const Value gem = oldgods::gemRow(tables, god, slot, level_), next = oldgods::gemRow(tables, god, slot, level_ + 1);

    Node& sources = child(getChildByName("PanelBase"), "PanelBaseGetWay");
    // The positions from the layout are stored before the details move to the middle, because
    // showSources later slides both panels to them.
    infoPosition_ = info().position();
    sourcesPosition_ = sources.position();
    info().setPosition(child(getChildByName("PanelBase"), "NodeMidPos").position());
    sources.setVisible(false);
    binding<propGetWay>(child(sources, "PropGetWay")).addBackCallBack([this] { hideSources(); });

    propInfoUI& item = binding<propInfoUI>(child(info(), "PropInfo"));
    item.setPropertiesID(gem["gemproperties"]);
    item.showInfoFunc(gem["eachgemid"]);
    child(info(), "Panel_shengji").setVisible(!locked && next.isRecord());
    child(info(), "Text_jiesuo").setVisible(locked);
    child<Label>(info(), "Text_jiesuo").setText(format("古神达到%d星解锁", opens));
    Widget& sure = child<Widget>(info(), "ButtonSure");
    sure.setVisible(next.isRecord());
    child(info(), "ButtonSure_0").setVisible(!next.isRecord());
    // The button starts disabled, and showPrice alone can enable it. That runs just when nextGem_
    // is set, so the button of a locked gem stays disabled although it is visible.
    setButtonEnable(sure, false);
    if (!locked && next.isRecord()) {
        child(item.getChildByName("bg"), "desc").setVisible(false); // the price is shown in place of the description
        nextGem_ = next;
        addPriceIcons();
    }
    closedBy(*rootLayout(), {"PanelMask"});
    closedBy(info(), {"ButtonSure_0"});
    sure.onTap([this, upgrade = std::move(upgrade)] {
        BUTTON_SOUND();
        close();
        upgrade();
    });
    showScaleEffect(&info());
    // The player's belongings can change while the box is open. Level and icons stay as they were
    // built, so it is enough to renew the amounts.
    keepUpToDate(*this, [this] { showAmounts(); });
}

void godGemUI::showAmounts()
{
    // The constructor has attached the propInfoUI to this node, so the search finds it.
    propInfoUI& item = *child(info(), "PropInfo").findAttachment<propInfoUI>();
    item.showInfoFunc(item.showPropId());
    if (nextGem_.isRecord())
        showPrice();
}

void godGemUI::addPriceIcons()
{
    Node& panel = child(info(), "Panel_shengji");
    child<Label>(panel, "Text_need").setText(format("升级%d级宝石消耗：", level_ + 1));
    // The numbers run in opposite directions: the first place shows type2, the gems, and the
    // second shows type1, the price in gold.
    for (const auto& [number, item] : {std::pair{1, nextGem_["type2"]}, {2, nextGem_["type1"]}}) {
        // The icon and the panel around it share this handler, so a tap on either shows the
        // sources. The item is copied, because the loop is long over by then.
        const auto where = [this, wanted = item] {
            BUTTON_SOUND();
            showSources(wanted);
        };
        propIcon& icon = binding<propIcon>(child(panel, format("ProjectNode_%d", number)));
        icon.setPropInfo(item);
        icon.onTap([where](const Value&) { where(); });
        child<Widget>(panel, format("Panel_icon%d", number)).onTap(where);
    }
}

void godGemUI::showPrice()
{
    Node& panel = child(info(), "Panel_shengji");
    const double owned = getHavePropNum(nextGem_["type2"]), need = nextGem_["consumption2"].number();
    // An empty result means that the gems don't suffice. The result can also be filled when fewer
    // gems of this type are owned than needed; Text_icon1_hecheng is then shown.
    const bool enough = !oldgods::gemsUsedUp(gushenUI::tables(), god_, slot_, level_, getHavePropNum).empty();
    Label& gems = child<Label>(panel, "Text_icon1");
    // If the gems suffice in that way, the count is raised to the need, so that the green text
    // makes sense: 2 owned of 3 read 3/3. With 5 owned it is 5/3, and if they don't suffice, 2/3.
    gems.setText(Value(enough ? std::max(owned, need) : owned).toText() + "/" + Value(need).toText());
    gems.setColour(enough ? Colour{0, 255, 0} : Colour{255, 80, 70});
    const double price = nextGem_["consumption1"].number();
    child<Label>(panel, "Text_icon2").setText(Value(price).toText());
    child<Label>(panel, "Text_icon2")
        .setColour(gPLAYER.getGold() >= price ? Colour{255, 226, 122} : Colour{255, 80, 70});
    child(panel, "Text_icon1_hecheng").setVisible(enough && owned < need);
    // The button depends on the gems alone. Too little gold shows in the colour of the price.
    setButtonEnable(child<Widget>(info(), "ButtonSure"), enough);
}

void godGemUI::showSources(const Value& item)
{
    constexpr double slideSeconds = 0.1;
    Node& sources = child(getChildByName("PanelBase"), "PanelBaseGetWay");
    child(sources, "PropGetWay").findAttachment<propGetWay>()->showEffect(item);
    sources.setVisible(true);
    // The sources start in the middle, where the details are, and both panels take the same time
    // to reach their places, so they seem to part.
    sources.setPosition(child(getChildByName("PanelBase"), "NodeMidPos").position());
    sources.run(moveTo(slideSeconds, sourcesPosition_));
    info().run(moveTo(slideSeconds, infoPosition_));
}

void godGemUI::hideSources()
{
    constexpr double slideSeconds = 0.1;
    // The sources disappear at once and just the details slide. The position of the sources can
    // stay as it is, because showSources sets it before the next slide.
    child(getChildByName("PanelBase"), "PanelBaseGetWay").setVisible(false);
    info().run(moveTo(slideSeconds, child(getChildByName("PanelBase"), "NodeMidPos").position()));
}

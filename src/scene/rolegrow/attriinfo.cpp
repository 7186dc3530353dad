/*
 * Fills a scrolling list with the selected role's attributes and stage bonuses. updateUI() takes
 * the calculated values from the growth screen, writes them into rows that already exist in the
 * layout, and finishes with showBonuses(), which compares the role's stage with the stage of each
 * bonus. Scrolling separately updates the arrows.
 */
#include "scene/rolegrow/attriinfo.h"

#include "data/cfgloader.h"
#include "engine/scroll.h"
#include "rules/gameconfigdata.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/rolegrow/upstar.h"
#include "tools/records.h"

#include <cmath>

namespace {

constexpr Colour usedColour{88, 255, 88}, lockedColour{148, 152, 182};
// enduranceId is also the last id of the primary attributes and ends their loop. bonusRows must
// match the number of Addition_ rows in the layout.
constexpr int enduranceId = 5, bonusRows = 14;

} // namespace

attriInfo::attriInfo(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_attriinfo", screen)
{
    part<ScrollView>("ListView").onScroll([this](ScrollView::Event) { showMarkers(); });
}

void attriInfo::showMarkers()
{
    const ScrollView& list = part<ScrollView>("ListView");
    // With a list 400 high and contents 1000 high, top is -600. At y = -600 the start is visible
    // and the upper arrow is hidden; at y = 0 the end is visible and the lower arrow is hidden.
    // The margin of 0.5 absorbs small inaccuracies in the position.
    const double y = list.inner().y(), top = list.height() - list.inner().height();
    part("ImageTop").setVisible(y > top + 0.5);
    part("ImageBottom").setVisible(y < -0.5);
}

void attriInfo::fillRow(std::string_view name, std::string_view label, std::string_view value, std::string_view growth,
    Colour colour)
{
    Node& line = childNode(listNode(), name);
    for (const auto& [text, shown] : {std::pair{"TextName", label}, {"TextNum", value}, {"TextGrow", growth}}) {
        Label& part = child<Label>(line, text);
        part.setText(shown);
        part.setColour(colour);
    }
}

void attriInfo::updateUI()
{
    const RoleAttributeCalc& calc = screen().attributes();
    Node& base = childNode(listNode(), "Panel_base");
    int place = 0;
    for (const int id : {100, 101, 102}) {
        ++place;
        child<Label>(base, format("name_%d", place)).setText(gCon.AttriIdForName(id));
        // The cast cuts off the fraction, so 12.9 is shown as 12.
        child<Label>(base, format("value_%d", place)).setText(format("%d", static_cast<std::int64_t>(calc.value(id))));
    }
    for (int id = 1; id <= enduranceId; ++id) {
        const RoleAttributeCalc::Primary& attribute = calc.getMainAttribute()[static_cast<std::size_t>(id) - 1];
        // Highlights the attributes that the role's attack and spell values are based on, and
        // endurance for all roles.
        const bool feeds = id == calc.attack.usedAttri.id || id == calc.spell.usedAttri.id || id == enduranceId;
        fillRow(format("Main_%d", id), gCon.AttriIdForName(id),
            format("%d", static_cast<std::int64_t>(attribute.value)), format("(%3.1f):", attribute.growValue),
            feeds ? usedColour : Colour());
    }
    place = 0;
    const Value ratings = calc.getStrengthenAttribute();
    // The order of this list decides the row: 40 goes to Strengthen_1, 60 to Strengthen_2. The
    // value is rounded to one decimal, so 12.34 becomes 12.3, and a `param` of 0.0525 is shown as
    // 5.25%.
    for (const int id : {40, 60, 50, 10, 30, 20, 70, 80}) {
        const Value rating = ratings[std::to_string(id)];
        fillRow(format("Strengthen_%d", ++place), std::string(gCon.AttriIdForName(id)) + ":",
            Value(std::round(rating["value"].number() * 10) / 10).toText(),
            format("(%4.2f%%)", rating["param"].number() * 100), {});
    }
    showBonuses();
}

void attriInfo::showBonuses()
{
    const Value data = role().data;
    const Value growth = getStageGrowItem(role().roleId(), data["Rarity"]);
    const std::int64_t reached = gCon.qualityStageOfLevel(data["QualityLv"].integer(1), data["Stage"].integer(1));
    // The previous role may have filled more rows, so all are hidden before the needed ones are
    // shown.
    for (int at = 1; at <= bonusRows; ++at)
        childNode(listNode(), format("Addition_%d", at)).setVisible(false);
    int slot = 0;
    for (int quality = 1; quality <= 5; ++quality)
        for (int stage = 1; gCon.qualityStageOfLevel(quality, stage) > 0; ++stage) {
            const Value id = growth["extraAttri_" + gCon.qualityStageToEquipSet(quality, stage)];
            const Value bonus = cfg("extraattribute", id);
            // The order of the tests matters: a stage without a bonus has id 0 and must not use up
            // a row, so slot is raised only after that test. Bonuses beyond the last row are left
            // out.
            if (id.id() == 0 || ++slot > bonusRows || !bonus.isRecord())
                continue;
            Node& line = childNode(listNode(), format("Addition_%d", slot));
            line.setVisible(true);
            const Colour colour = gCon.qualityStageOfLevel(quality, stage) <= reached ? gCon.Role_qualityColor(quality)
                                                                                      : lockedColour;
            for (const auto& [part, shown] : {std::pair{"TextName", gCon.qualityStageOfName(quality, stage) + "解锁:"},
                     {"TextGrow", bonusText(bonus)}}) {
                Label& label = child<Label>(line, part);
                label.setText(shown);
                label.setColour(colour);
            }
        }
}

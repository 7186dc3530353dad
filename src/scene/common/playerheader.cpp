/*
 * Fills the header of the player's own role from gROLEDATA and gPLAYER. rolehead::onAttach()
 * writes what is set once and then calls the virtual updateData(), so a city header already gets
 * its stamina at that point. showHead() chooses the outfit, while the virtual headPicture() turns
 * it into a file name. The city header repeats updateData() on a timer.
 */
#include "scene/common/playerheader.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "scene/common/shops/buytimes.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

void rolehead::onAttach()
{
    const Value role = gROLEDATA["RoleData"], job = cfg("job", cfg("rolelist", role["RoleType"])["job"]);
    child<Sprite>(getChildByName("job_frame"), "img").setPicture("job/" + job["job_icon"].toText());
    getChildByName<Label>("name").setText(role["RoleName"].toText());
    if (const auto area = childOrNull<Widget>(node(), "bg"))
        area->onTouch([this](Widget&, TouchPhase phase) {
            // Checked at each touch, because setTouchFun() can be called only after the header has
            // been attached, or not at all.
            if (touched_)
                touched_(phase);
        });
    showHead();
    updateData();
}

std::string rolehead::headPicture(const Value& role, std::int64_t outfit) const
{
    return "images/head/" + cfg("rolelist", role)[format("img%d", outfit)].text();
}

void rolehead::showHead()
{
    const Value role = gROLEDATA["RoleData"];
    // A missing outfit and outfit 0 both count as outfit 1, so the lowest column read by
    // rolehead::headPicture() is img1.
    const std::string picture = headPicture(role["RoleType"],
        std::max<std::int64_t>(1, role["HuanHua"]["Select"].integer(1)));
    Sprite& head = getChildByName<Sprite>("headNode");
    // Remembered and set again after the change, so that the portrait keeps its size whatever the
    // dimensions of the new picture.
    const Size size = head.size();
    head.setPicture(picture);
    head.setSize(size);
}

void rolehead::setHP(double percent) { getChildByName<LoadingBar>("hpbar").setPercent(percent); }

void rolehead::updateData()
{
    const Value role = gROLEDATA["RoleData"];
    child<Label>(getChildByName("bt_lvlbg"), "lvl").setText(role["Lev"].toText());
    getChildByName<Label>("name").setColour(gCon.Role_qualityColor(role["QualityLv"].integer(1)));
}

// --- in the city ---

void cityRolehead::onAttach()
{
    rolehead::onAttach();
    // Other players keep the ring that the layout contains.
    if (gPLAYER.isHorde())
        getChildByName<ImageView>("ring").setPicture("city/ring-horde.png");
    getChildByName<Widget>("Panel_power").onTap([] {
        BUTTON_SOUND();
        buy_power_box();
    });
    node().every(1, [this] { updateData(); });
}

std::string cityRolehead::headPicture(const Value& role, std::int64_t outfit) const
{
    return format("city/head-%d_%d.png", role.id(), outfit);
}

void cityRolehead::updateData()
{
    rolehead::updateData();
    showHead();
    const double stamina = gPLAYER.getPowerPoint();
    const double maxStamina = cfg("roleLevel", gPLAYER.getRoleLevel())["TrialsNumber"].number();
    child<Label>(getChildByName("Panel_power"), "Text_power_value")
        .setText(format("%d/%d", static_cast<int>(stamina), static_cast<int>(maxStamina)));
    // The bar stops at 100 and rounds down, while the text shows the real amounts: 130 of 120
    // reads "130/120" with a full bar, and 59 of 60 gives 98.
    setHP(staminaPercent(stamina, maxStamina));
}

void cityRolehead::addPowerSpine()
{
    Node& area = getChildByName("Panel_power");
    SP::playOnce(area, "ui_0129", "1_1", childNode(area, "Node_spine_pos").position());
}

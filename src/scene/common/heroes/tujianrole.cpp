/*
 * Fills handbook cards from a record that joins a table row with the player's own data. The public
 * show methods call the virtual initRoleData(), where each kind of card sets its own parts, and
 * then choose grey or colour. initRoleData() starts with setRecord(), which keeps the record and
 * sets the rarity. Cards can be filled again and again, so the code also resets what an earlier
 * record may have left behind.
 */
#include "scene/common/heroes/tujianrole.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "progress/battlehelpers.h"
#include "rules/gameconfigdata.h"
#include "tools/records.h"
#include "tools/scenetools.h"

// --- the base of both cards ---

void handbookCard::onAttach()
{
    // faceName_ is only a view of the text given to the constructor, so that text must still exist
    // when the card is attached.
    item_ = &getChildByName<Widget>(faceName_);
    child<Label>(child(*item_, "bottom_img"), "name_txt").setOutline(2, {0, 0, 0});
}

Sprite& handbookCard::portrait() const { return child<Sprite>(child(*item_, "role_img_panel"), "img"); }

void handbookCard::setName(std::string_view name, std::int64_t quality)
{
    Label& text = child<Label>(child(*item_, "bottom_img"), "name_txt");
    text.setText(name);
    text.setColour(gCon.Role_qualityColor(quality));
}

void handbookCard::setRecord(const Value& record, std::string_view rarities)
{
    record_ = record;
    // The rarity of the player's own copy goes before the one in the table: 4 in `data` and 3 in
    // the row give rarity_4.png. If neither has a value, 1 is used.
    const Value row = record["jsonData"], rarity = record["data"]["Rarity"];
    child<Sprite>(*item_, "rarity_img")
        .setPicture(format(rarities, (rarity.isNull() ? row["rarity"] : rarity).integer(1)));
}

void handbookCard::showGreyUnlessOwned(const Value& record)
{
    // Both outcomes are set explicitly below, because a card that was grey for one record has to
    // regain its colour for the next.
    initRoleData(record);
    if (record["data"].isRecord())
        GRAY_CANCEL_All(*item_);
    else
        GRAY_MAKER_ALL(*item_);
}

void handbookCard::showBaseData(const Value& record)
{
    initRoleData(record);
    GRAY_CANCEL_All(*item_);
    child(*item_, "new_flag").setVisible(false);
}

void handbookCard::showBaseByGRAY(const Value& record)
{
    showGreyUnlessOwned(record);
    child(*item_, "new_flag").setVisible(false);
}

void handbookCard::setVisibleItem(bool visible)
{
    node().setVisible(visible);
    item_->setTouchable(visible);
}

// --- heroes ---

void tuJianRole::initRoleData(const Value& record)
{
    setRecord(record, "images/role_rarity/rarity_%d.png");
    const Value row = record["jsonData"], hero = record["data"], job = row["job"];
    const bool isInTeam = record["isGoBattble"].integer() == 1, isPlayer = isMainRoleById(row["id"]);
    child(item(), "go_battle").setVisible(isInTeam);
    // The team mark goes before the mark for new heroes: a new hero who is in the team gets only
    // "go_battle".
    child(item(), "new_frame_img").setVisible(hero["IsNew"].integer() == 1 && !isInTeam);

    const Node& picture = child(item(), "role_img_panel");
    child<Sprite>(picture, "job_frame_img")
        .setPicture(format("images/tujian_job_frame/job_frame_%d.png", job.integer()));
    child<Sprite>(picture, "bg").setPicture(format("images/tujian_role_job_bg/job_bg_%d.png", job.integer()));
    if (const Value jobRow = cfg("job", job); jobRow.isRecord()) // monsters have no class
        child<Sprite>(child(item(), "job_img_frame"), "job_img").setPicture("images/job/" + jobRow["job_icon"].text());
    portrait().setPicture("images/head/" + row["img1"].text());
    // The main role's picture follows the chosen outfit and replaces the one set above. Outfit 3
    // reads the column img3, and a choice below 1 counts as 1.
    if (isPlayer) {
        const auto outfit = std::max<std::int64_t>(1, gROLEDATA["RoleData"]["HuanHua"]["Select"].integer(1));
        loadImageSync("images/head/" + row[format("img%d", outfit)].text(), &portrait());
    }

    std::string name = isPlayer ? gROLEDATA["RoleData"]["RoleName"].text() : row["name"].text();
    // The suffix is one less than the stage: stage 3 adds " +2", while stages 0 and 1 add nothing.
    if (const std::int64_t steps = hero["Stage"].integer() - 1; steps > 0)
        name += format(" +%d", steps);
    // An owned hero has its own quality, which can differ from the one in the table.
    setName(name, hero.isRecord() ? hero["QualityLv"].integer(1) : row["qualityLv"].integer(1));
    setLevelVisible(hero["Lev"].integer() != 0);
    child<Label>(child(item(), "frame_lv"), "lv_txt").setText(hero["Lev"].toText());
}

void tuJianRole::setLevelVisible(bool visible) { child(item(), "frame_lv").setVisible(visible); }

// --- creatures ---

void tuJianLife::onAttach()
{
    // Has to come first, because it sets the node that item() returns.
    handbookCard::onAttach();
    child<Label>(child(item(), "bottom_img"), "add_txt").setOutline(2, {0, 0, 0});
    for (const char* part : {"icon", "new_flag", "yueli_img"})
        child(item(), part).setVisible(false);
}

void tuJianLife::initRoleData(const Value& record)
{
    setRecord(record, "images/life_rarity/rarity_%d.png");
    const Value row = record["jsonData"];
    setName(row["name"].view(), row["quality"].integer(1));
    // Clears the bonus of an earlier creature. Only setBottom() writes this text, so it must be
    // called after initRoleData().
    child<Label>(child(item(), "bottom_img"), "add_txt").setText("");
    portrait().setPicture("images/head/" + row["img"].text());
    for (const char* part : {"active_flag", "new_frame_img"})
        child(item(), part).setVisible(false);
}

void tuJianLife::initLifeItemUI(const Value& record)
{
    showGreyUnlessOwned(record);
    if (record["data"].isRecord())
        setBottom(record);
}

void tuJianLife::setBottom(const Value& record)
{
    const Value row = record["jsonData"];
    // The skill goes before the attribute if a creature has both; with neither, the text is empty.
    const char* bonus = row["skill_param_id"].id() ? "技能" : row["add_attr_id"].id() ? "属性" : "";
    child<Label>(child(item(), "bottom_img"), "add_txt").setText(bonus);
}

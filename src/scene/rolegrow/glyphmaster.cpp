/*
 * Shows one of the two glyph masters at a time, with the level it has reached, what the next level
 * needs, the progress of the glyphs and the bonuses. The choice in master_ is the only state that
 * changes here: choose() sets it, and updateUI() redraws everything from it and from the page's
 * group. The box sends no requests and leaves the group as it is. A tap on a glyph hands over to
 * the page, which opens the box for that glyph.
 */
#include "scene/rolegrow/glyphmaster.h"

#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "rules/glyphs.h"
#include "scene/rolegrow/glyphs.h"
#include "scene/rolegrow/glyphsicon.h"
#include "tools/soundtools.h"

using namespace glyphs;

Glyhps_master::Glyhps_master(Node* scene, Glyphs& page)
    : baseUI("ui_rolegrow/l_glyphs_master", scene), page_(page), master_(strengthenMaster)
{
    for (const auto& [button, master] :
        {std::pair{"Panel_button_strengthen", strengthenMaster}, {"Panel_button_carved", carvingMaster}})
        child<Widget>(panel(), button).onTap([this, master = master] { choose(master); });
    for (int slot = 1; slot <= slotCount; ++slot) {
        Widget& cell = child<Widget>(childNode(panel(), "Panel_glyphs"), format("Panel_item%d", slot));
        // The icon must be bound before the first updateUI(), because showGlyphs() looks it up
        // with findAttachment().
        binding<glyphs_Icon>(childNode(cell, "icon"));
        cell.onTap([this, slot] { openGlyph(slot); });
    }
    closedBy(panel(), {"Button_close"});
    updateUI();
    showScaleEffect(&panel());
}

void Glyhps_master::choose(int master)
{
    BUTTON_SOUND();
    master_ = master;
    updateUI();
}

// Replaces this box with the one for the glyph. The page opens nothing for a slot whose glyph has
// no row, so in that case this box just closes.
void Glyhps_master::openGlyph(int slot)
{
    BUTTON_SOUND();
    close();
    page_.showGlyphsInfoUI(slot);
}

void Glyhps_master::updateUI()
{
    const bool carving = master_ == carvingMaster;
    for (const auto& [button, master] :
        {std::pair{"Panel_button_strengthen", strengthenMaster}, {"Panel_button_carved", carvingMaster}}) {
        childNode(childNode(panel(), button), "Image_fg").setVisible(master == master_);
        childNode(childNode(panel(), button), "Image_bg").setVisible(master != master_);
    }
    showGlyphs();

    const int levelsPerMasterLevel = static_cast<int>(rule(carving ? "glyphsCarvedBase" : "glyphsStrengthenBase"));
    const int level = masterLevel(page_.group(), master_, levelsPerMasterLevel);
    const int maxGlyphLevel = carving ? maxCarved : 2 * static_cast<int>(rule("MaxLevel"));
    // The division drops the remainder: with 10 glyph levels per master level and glyphs that end
    // at 205, the master ends at 20. A step of 0 would divide by zero, so it gives a top of 0, and
    // the master then counts as full.
    const int top = levelsPerMasterLevel > 0 ? maxGlyphLevel / levelsPerMasterLevel : 0;
    const bool full = level >= top;
    // Exactly one of the four images is visible, chosen by the kind of master and by whether it is
    // full.
    Node& text = description();
    childNode(text, "Image_qianghua").setVisible(!carving && !full);
    childNode(text, "Image_jingdiao").setVisible(carving && !full);
    childNode(text, "Image_qianghua_max").setVisible(!carving && full);
    childNode(text, "Image_jingdiao_max").setVisible(carving && full);
    // The glyph level needed for the next master level. With a step of 10 and a master at level 2,
    // it is 30.
    child<Label>(text, "level").setText(std::to_string(levelsPerMasterLevel * (level + 1)));
    childNode(text, "level").setVisible(!full);

    const std::string title = carving ? "雕纹精雕大师" : "雕纹强化大师";
    Node &now = childNode(text, "Panel_curr"), &next = childNode(text, "Panel_next");
    child<Label>(now, "Text_title").setText(title + format("%d级", level));
    child<Label>(next, "Text_title").setText(full ? title : title + format("%d级", level + 1));
    childNode(next, "Image_max").setVisible(full);
    child<Label>(now, "Text_level_desc").setText(format("全部雕纹强化等级达到%d级解锁雕纹强化大师1级", levelsPerMasterLevel));
    child<Label>(now, "Text_level_desc2").setText(format("全部精雕达到%d级解锁精雕大师1级", levelsPerMasterLevel));
    childNode(now, "Text_level_desc").setVisible(!carving && level == 0);
    childNode(now, "Text_level_desc2").setVisible(carving && level == 0);
    showBonuses(level, top);
}

void Glyhps_master::showGlyphs()
{
    const bool carving = master_ == carvingMaster;
    // For strengthening, the bar measures against the role's present cap, not against the highest
    // level that updateUI() uses. At role level 40, a glyph at level 30 shows 30/80 and 37.5
    // percent.
    const auto maxLevel = carving ? maxCarved : 2 * page_.owner().data["Lev"].integer();
    for (int slot = 1; slot <= slotCount; ++slot) {
        const Value glyph = page_.group()[slot - 1];
        const auto level = glyph[carving ? "Carvedlevel" : "Attributelevel"].integer();
        Node& cell = childNode(childNode(panel(), "Panel_glyphs"), format("Panel_item%d", slot));
        childNode(cell, "icon").findAttachment<glyphs_Icon>()->setIcon(glyph["id"], glyph["Stage"]);
        child<Label>(cell, "Text_name").setText(glyphRow(glyph)["Attributename"].view());
        child<Label>(cell, "Text_progress").setText(format("%d/%d", level, maxLevel));
        child<LoadingBar>(cell, "progress_bar")
            .setPercent(maxLevel > 0 ? 100.0 * static_cast<double>(level) / static_cast<double>(maxLevel) : 0);
    }
}

// Shows the bonuses that the glyph master gives to the role at the master's current level and at its next level. The
// current bonuses are hidden if `level` is 0, and the next ones if `level` has reached `top`, the highest level.
void Glyhps_master::showBonuses(int level, int top)
{
    const bool carving = master_ == carvingMaster;
    const Value master = page_.group()[master_ - 1];
    const Value row = cfg(carving ? "CarvedMaster" : "StrengthenMaster", master["id"]);
    const char* prefix = carving ? "CMD" : "SMD";
    // The master's level is kept in the group entry at the master's own place, where the page
    // stores it after each reply that reports one.
    const double reached = master["Lev"].number();
    for (int place = 1; place <= 4; ++place) {
        const Value attribute = row[format("%sID%d", prefix, place)];
        // Fills one line of a column. The column names are put together from the prefix, such as
        // SMDID1, SMDInitial1 and SMDPlus1. An initial value of 50 and a plus of 10 give 80 at
        // level 3, while level 0 gives 0 and not 50. A line without an attribute is hidden.
        const auto write = [&](const char* column, bool shown, double at) {
            Node& line = childNode(childNode(description(), column), format("Panel_item%d", place));
            line.setVisible(shown && attribute.id() != 0);
            child<Label>(line, "Text_name").setText(gCon.AttriIdForName(attribute.integer()));
            const double value = row[format("%sInitial%d", prefix, place)].number()
                + at * row[format("%sPlus%d", prefix, place)].number();
            child<Label>(line, "Text_value")
                .setText(at == 0 ? "0" : getAttrValueStringById(attribute.integer(), value));
        };
        write("Panel_curr", level > 0, reached);
        write("Panel_next", level < top, reached + 1);
    }
}

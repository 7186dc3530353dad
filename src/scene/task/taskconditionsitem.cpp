/*
 * Fills one line of a task's conditions, taking the name and the quality colour from the table
 * rolelist for enemies or object for items.
 */
#include "scene/task/taskconditionsitem.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "rules/gameconfigdata.h"

Colour taskCountColour(bool reached) { return reached ? Colour(0, 229, 0) : Colour(255, 66, 66); }

void taskConditionsItem::setInfo(std::int64_t conType, const Value& id, const Value& progress, bool colour)
{
    constexpr double gap = 10;
    const bool fights = conType == gCon.TaskConditionsType_role;
    const Value row = cfg(fights ? "rolelist" : "object", id);
    Node& base = getChildByName("PanelBase");
    Label &use = child<Label>(base, "TextUse"), &name = child<Label>(base, "TextName");
    Label& count = child<Label>(base, "TextNum");
    use.setText(fights ? "击杀" : "收集");
    name.setText(row["name"].toText());
    name.setColour(qualityColour(row[fights ? "qualityLv" : "quality"].integer()));
    count.setText(format("(%d/%d)", progress["have"].integer(), progress["need"].integer()));
    // If `colour` is false, the count's colour is left alone for the caller to set.
    if (colour)
        count.setColour(taskCountColour(progress["have"].number() >= progress["need"].number()));
    // The width depends on the text, so this comes after setText(): a name at 40 with width 80
    // puts the count at 130.
    count.setX(name.x() + name.width() + gap);
}

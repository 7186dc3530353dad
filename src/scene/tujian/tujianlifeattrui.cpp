// The list of the attributes that active creatures add to the main role. An attribute is shown like "120 (100+20)": the
// whole value, the value without the creatures, and the creatures' bonus. TujianUI opens this view by its name.
#include "common/screens.h"
#include "common/userdata.h"
#include "rules/creatures.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"

#include "engine/label.h"
#include "engine/layout.h"

#include <cmath>

namespace {

struct Row {
    Node& node;
    std::string name;
    double before, now;
    Colour colour;
    bool isPercentage = false;
};

void setData(const Row& row)
{
    const Node &panel = child(row.node, "panel"), &list = child(panel, "ListView");
    // The bonus is the difference between the two totals, so it can be negative: 120 now and 100
    // before give 20.
    const double added = row.now - row.before;
    // A negative number brings its own minus sign, so only zero and positive bonuses get a plus:
    // 20 becomes "+20)" and -5 becomes "-5)".
    const std::string sign = added < 0 ? "" : "+";
    // Rounds down, also below zero: 120.9 becomes 120 and -0.5 becomes -1.
    const auto whole = [](double value) { return Value(std::floor(value)).toText(); };
    Label& name = child<Label>(panel, "Text_1");
    name.setText(row.name);
    name.setColour(row.colour);
    child<Label>(panel, "Text_3").setText(row.isPercentage ? format("(%4.2f%%)", row.now * 100) : whole(row.now));
    child<Label>(list, "Text_5").setText(row.isPercentage ? format("%4.2f%%", row.before * 100) : whole(row.before));
    child<Label>(list, "Text_6")
        .setText(sign + (row.isPercentage ? format("%4.2f%%)", added * 100) : whole(added) + ")"));
}

class tujianLifeAttrUI : public Node {
public:
    tujianLifeAttrUI()
    {
        // Only this part of the layout is kept. `made` holds it between detach() and add(), while
        // it has no parent.
        const Ref<Node> made = child(*loadLayout("ui_tujian/U_TujianLifeAttrUI"), "item_11").detach();
        // fill() reaches the rows through view_, so view_ must be set first.
        view_ = &add(made);
        fill();
    }

private:
    Node& row(const char* group, int at) const { return child(child(*view_, group), format("ProjectNode_%d", at)); }
    void fill()
    {
        constexpr Colour base{255, 65, 65}, primary{255, 223, 44}, rating{255, 255, 255};
        constexpr const char* primaries[] = {" 力   量 :", " 敏   捷 :", " 智   力 :", " 精   神 :", " 耐   力 :"};
        constexpr const char* ratings[] = {"暴击 :", "急速 :", "溅射 :", "护甲 :", "格挡 :", "法抗 :", "破甲 :", "法穿 :"};
        const RoleAttributeCalc now = RoleAttribute(gROLEDATA["RoleData"]["RoleType"],
            gCon.role_attributeCalculate_mainRole);
        // Derived from `now` by taking the creatures out, so both sets start from the same state
        // of the main role.
        const RoleAttributeCalc before = withoutCreatures(now);
        const Value nowBase = now.getBaseAttribute(), wasBase = before.getBaseAttribute();
        const Value nowRates = now.getStrengthenAttribute(), wasRates = before.getStrengthenAttribute();
        // The base attributes have the keys 100, 101 and 102. They pass an empty name, which
        // blanks Text_1.
        for (int at = 1; at <= 3; ++at)
            setData({row("base_node", at), "", wasBase[99 + at].number(), nowBase[99 + at].number(), base});
        for (int at = 1; at <= 5; ++at) {
            const auto index = static_cast<std::size_t>(at - 1);
            setData({row("main_node", at), primaries[index], before.getMainAttribute()[index].value,
                now.getMainAttribute()[index].value, primary});
        }
        for (int at = 1; at <= 11; ++at) {
            // These attributes are keyed in steps of ten, so row 3 reads key 30. A key without a
            // record hides its row.
            const Value rate = nowRates[10 * at];
            row("strong_node", at).setVisible(rate.isRecord());
            if (rate.isRecord())
                setData({row("strong_node", at), ratings[at - 1], wasRates[10 * at]["param"].number(),
                    rate["param"].number(), rating, true});
        }
    }
    Node* view_;
};

} // namespace

const screens::Registered<tujianLifeAttrUI> registered("tujianLifeAttrUI");

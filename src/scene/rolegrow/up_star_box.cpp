/*
 * Compares a role before and after it has gained a star. The constructor fills in both heads, the
 * stars and the numbers; onEnter() then starts reveal(), which hides the parts and brings them in
 * by staggered delays. The box can be closed only after the last part has appeared.
 */
#include "scene/rolegrow/up_star_box.h"

#include "rules/gameconfigdata.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/rolegrow/starset.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

namespace {

// Each head appears together with its stars. The middle entry names the same node twice, which
// tells reveal() that there is nothing to fade in beside it.
constexpr const char* heads[][2] = {{"head1", "stars1"}, {"head_mid", "head_mid"}, {"head2", "stars2"}};
constexpr const char* rows[] = {"force", "power", "endurance", "agile", "intelligence", "spirit"};

} // namespace

evolve_Box::evolve_Box(Node* scene, const roleGrowMainUI& screen, const std::array<double, 5>& before)
    : baseUI("ui_rolegrow/l_upstarbox", scene)
{
    const GrowRole& role = screen.role();
    const StarStage now = starOf(role);
    // If there is no earlier stage, the left side shows the current one.
    showHead(1, role.data, getPreStarAndStarStage(now).value_or(now));
    showHead(2, role.data, now);
    showRow("force", screen.oldForce(), screen.newForce());
    for (std::size_t at = 0; at < before.size(); ++at)
        showRow(gCon.AttriIdForKey(static_cast<int>(at) + 1), before[at],
            screen.attributes().getMainAttribute()[at].value);
}

void evolve_Box::showHead(int place, const Value& record, StarStage stage)
{
    roleHeadIcon& head = binding<roleHeadIcon>(childNode(panel(), format("head%d", place)));
    head.showHero(record);
    head.setStarLv({}); // no stars on the icon, because the row below it shows them
    head.clickEnable(false);
    showStars(childNode(panel(), format("stars%d", place)),
        record.has("RoleType") ? record["RoleType"] : record["id"], stage);
}

void evolve_Box::showRow(std::string_view name, double before, double after)
{
    Node& row = childNode(panel(), name);
    const auto integerText = [](double number) { return format("%d", static_cast<std::int64_t>(std::floor(number))); };
    child<Label>(row, "Text_before").setText(integerText(before));
    child<Label>(row, "Text_after").setText(integerText(after));
    // Compares the rounded texts, so a change from 120.2 to 120.9 counts as none: both sides show
    // 120.
    if (integerText(after) == integerText(before))
        row.setOpacity(130); // dims the rows in which nothing has changed
}

void evolve_Box::onEnter()
{
    baseUI::onEnter();
    setVisible(true);
    GET_REWARD_SOUND();
    reveal();
}

// Shows the parts of the box one after the other. Each grows a little too large and then shrinks to its size.
void evolve_Box::reveal()
{
    constexpr double grows = 0.03, settles = 0.02, rise = 125;
    Node &banner = childNode(panel(), "title"), &light = childNode(panel(), "light");
    Node& ground = childNode(panel(), "Image_bg");
    const auto swing = [](double maxScale) {
        return sequence({scaleTo(grows, maxScale), scaleTo(settles, 0.7), scaleTo(settles, 1)});
    };
    // The title starts 125 units too low and moves back up at the end. Its steps take 0.07 + 0.05
    // + 0.03 = 0.15 seconds, which is when the light and the background start.
    banner.setScale(0);
    banner.addOffset({0, -rise});
    banner.run(sequence({swing(1.3), delay(0.05), moveBy(0.03, {0, rise})}));
    light.setVisible(false);
    light.run(sequence({delay(0.15), show()}));
    light.setMotion(forever(rotateBy(12, 360)));
    ground.setScale(1, 0);
    ground.run(sequence({delay(0.15), scaleTo(0.05, 1, 1)}));
    // The background is fully open at 0.15 + 0.05 seconds.
    double startDelay = 0.2;
    for (const auto& [head, stars] : heads) {
        Node& node = childNode(panel(), head);
        // Must be read before the scale is set to 0, because the head returns to this size and not
        // to 1.
        const double size = node.scale();
        node.setScale(0);
        node.run(sequence({delay(startDelay), scaleTo(grows, size * 1.2), scaleTo(settles, size)}));
        if (Node& row = childNode(panel(), stars); &row != &node) {
            row.setOpacity(0);
            row.run(sequence({delay(startDelay), fadeIn(grows)}));
        }
        startDelay += grows;
    }
    for (const char* name : rows) {
        Node& row = childNode(panel(), name);
        row.setScale(1, 0);
        row.run(sequence({delay(startDelay), scaleTo(grows, 1, 1.2), scaleTo(settles, 1, 1)}));
        startDelay += grows;
    }
    // Three heads and six rows bring startDelay to 0.47. The last row starts at 0.44 and needs
    // 0.05, so it is finished at 0.49, exactly when this runs.
    after(startDelay + settles, [this] {
        closedBy(panel(), {"Panel_mask"});
        gFun.plotEvent->runUICallbackFun();
    });
}

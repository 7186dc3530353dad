// Demo pages with all widgets for heroes and skills, filled with rows of the game's tables. To draw one:
//   build/preview demo/widgets-heroes a.png

#include "demo/page.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "scene/common/bubblingdialogue.h"
#include "scene/common/heroes/bufficon.h"
#include "scene/common/heroes/herobadges.h"
#include "scene/common/heroes/heroshow.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/common/heroes/skillinfo.h"
#include "scene/common/heroes/tujianrole.h"

#include "base/json.h"

namespace {

// Returns a demo page with icons of heroes in each quality and each state, and icons of the main role and of skills.
Ref<Scene> heads()
{
    const auto page = make<Page>();
    page->beginRow("roleHeadIcon", 136);
    // Quality 3, for example, gives hero 31012 at level 60. The last argument stops at 3, so the
    // qualities 3 to 5 share it.
    for (int quality = 1; quality <= 5; ++quality)
        page->addWidget<roleHeadIcon>(128).setInfo(31000 + quality * 4, quality * 20, quality, quality, quality + 2, {},
            0, std::min(quality, 3));
    // With nothing but an id, the icon shows its default values.
    page->addWidget<roleHeadIcon>(128).setInfo(31002);
    page->addWidget<roleHeadIcon>(128).setInfo(400, 31, 4, 2, {}, 2);
    page->addWidget<roleHeadIcon>(80, 0.6).setInfo(31018, 100, 5, 2, 7);
    page->addWidget<roleHeadIcon>(80, 0.6).setInfo(31001, 8, 2, 1, 1);
    page->endRow();

    page->beginRow("", 136);
    // The lambdas have different types, so std::function gives the array a common one. Each
    // changes a single property, so that an icon shows one state by itself.
    const std::function<void(roleHeadIcon&)> states[] = {[](auto& icon) { icon.setSelect(true); },
        [](auto& icon) { icon.setGrayEnable(true); }, [](auto& icon) { icon.setGouIsVisible(true); },
        [](auto& icon) { icon.setWangguanIsVisible(true); }, [](auto& icon) { icon.setStarLv({}); },
        [](auto& icon) { icon.setLevel({}); }};
    for (const auto& state : states) {
        roleHeadIcon& icon = page->addWidget<roleHeadIcon>(140);
        // The icon is filled first, because the states that clear the stars or the level need
        // something to clear.
        icon.setInfo(31016, 26, 3, 2, 4);
        state(icon);
    }
    page->endRow();

    page->beginRow("mainRole", 136);
    // The looks are derived from the type: 400 gives quality 4 and level 100, and 500 gives
    // quality 5 and level 110. The exceptions for 300, 400 and 500 spread the special cases over
    // the row, so that they can be compared with the plain icon of 200.
    for (const int type : {200, 300, 400, 500}) {
        mainRoleHeadIcon& icon = page->addWidget<mainRoleHeadIcon>(132);
        icon.setRoleId(type, type != 300);
        icon.setQuality(type / 100);
        icon.setLevel(type / 10 + 60, type == 500);
        icon.setHuanHua(type, type == 400 ? 3 : 0);
        if (type == 300)
            icon.enableGray(true);
    }
    page->addWidget<mainRoleHeadIcon>(90, 0.6).setRoleId(200, true);
    page->endRow();

    page->beginRow("skillIcon", 124);
    for (const int skill : {20001, 3100401, 3100402, 3100420})
        page->addWidget<skillIcon>(116).initSkillInfo(skill);
    // Both icons show the same skill, so that they differ just in their state.
    skillIcon *chosen = &page->addWidget<skillIcon>(124), *grey = &page->addWidget<skillIcon>(116);
    chosen->initSkillInfo(3100101), chosen->setIsSelect(true);
    grey->initSkillInfo(3100101), grey->setGrayEnable(true);
    page->addWidget<skillIcon>(116).initMonsterSkillInfo(92002);
    page->addWidget<talentIcon>(116).setInfo(4011);
    page->addWidget<skillIcon>(70, 0.5).initSkillInfo(3100402);
    page->endRow();
    return page;
}

// Returns a demo page with cards of heroes and a creature, small signs for jobs, races, levels and
// buffs, and panels with details of heroes.
Ref<Scene> cards()
{
    // This replaces the role's data for the whole program, so pages that are built later in the
    // same run see this role, too. Its type, 400, is also the id of the second card.
    gROLEDATA = readJson(R"({"RoleData": {"RoleName": "星河里的旅人", "RoleType": 400, "HuanHua": {"Select": 2}}})", "");
    const auto page = make<Page>();
    page->beginRow("tuJianRole", 290);
    // Builds the record that a card expects: the table's row in `jsonData`, and the player's own
    // data about the hero in `data`.
    const auto record = [](int id, const char* hero, int fights = 0) {
        return Value::record({{"jsonData", cfg("rolelist", id)}, {"data", readJson(hero, "")}, {"isGoBattble", fights}});
    };
    page->addWidget<tuJianRole>(210).showBaseData(
        record(31003, R"({"Lev": 18, "QualityLv": 3, "Stage": 3, "Rarity": 2})", 1));
    page->addWidget<tuJianRole>(210).showBaseData(
        record(400, R"({"Lev": 100, "QualityLv": 5, "Stage": 2, "Rarity": 3, "IsNew": 1})"));
    // The JSON text "null" leaves `data` without a record, as for a hero about whom the player has
    // no data.
    page->addWidget<tuJianRole>(210).showBaseByGRAY(record(31021, "null"));
    // The creature is written out here instead of being read from a table, so this card doesn't
    // depend on a row for it.
    const Value creature = readJson(
        R"({"name": "夜鸦", "quality": 4, "img": "bsx_31007.png", "rarity": 2, "skill_param_id": 1})", "");
    page->addWidget<tuJianLife>(210).initLifeItemUI(
        Value::record({{"jsonData", creature}, {"data", Value::record()}}));
    page->endRow();

    page->beginRow("signs", 70);
    for (const int job : {1, 3, 6, 9})
        page->addWidget<job_Icon>(64).setJobId(job);
    page->addWidget<jobIcon>(64).setJobId(4);
    for (const int race : {2, 9})
        page->addWidget<race_Icon>(64).setRaceId(race);
    page->addWidget<vipNode>(100).setLevel(12);
    page->addWidget<baseNode>(100).setLevel(7);
    // The same name and quality appear with two stages, so that a difference comes from the stage
    // alone.
    for (const int stage : {1, 4})
        page->addWidget<roleName>(140).setInfo("塔莎", 3, stage, 30);
    for (const int buff : {1, 2, 101603})
        page->addWidget<buffIcon>(58).setInfo(buff);
    page->endRow();

    page->beginRow("", 330);
    page->addWidget<roleInfo>(380).setInfo(31001);
    page->addWidget<dailyRoleInfo>(380).setInfo(31021, 3102120);
    const struct {
        const char* attribute;
        int value;
    } lines[] = {{"101", 120}, {"102", 64}};
    // std::exchange returns the old height and lowers `up` for the next line: the first line is 80
    // above the lower edge of the visible band, the second 44. They are placed by hand because
    // they belong below one another, not side by side in the row.
    for (double up = 80; const auto& [attribute, value] : lines) {
        Attr_item& line = createWidget<Attr_item>(*page);
        line.setAttrInfo(attribute, value);
        line.node().setPosition(830, screen::visibleBand().y + std::exchange(up, up - 36));
    }
    page->endRow();
    return page;
}

// Returns a demo page with the tips that appear while the player holds a finger on an icon.
Ref<Scene> pressTips()
{
    const auto page = make<Page>();
    // The lambda captures a plain reference, because a Ref kept in the page's own delayed function
    // would let the page own itself. The reference outlives the local variable `page`, since the
    // caller receives the same object.
    page->after(0, [&page = *page] {
        // The icons serve as anchors for the tips. All of them show skill 3100402, whatever their
        // tip describes.
        const auto icon = [&page](Vec2 place) -> skillIcon& {
            skillIcon& added = createWidget<skillIcon>(page);
            added.initSkillInfo(3100402);
            added.node().setPosition(place);
            return added;
        };
        const Rect band = screen::visibleBand();
        // Heights are measured from the visible band, 60 inside its edges, so the anchors follow
        // the shape of the screen.
        const double low = band.y + 60, high = band.top() - 60;
        // The tip is filled by the function that is passed to at(). The four calls cover a hero's
        // skill, a talent, a skill with the role type 200 in place of a hero, and
        // setOldGodSkill().
        skillInfo::at(icon({200, low}).item(), [](skillInfo& info) { info.setInfo(3100402, 2, 31004); });
        skillInfo::at(icon({1200, low + 160}).item(), [](skillInfo& info) { info.settalentInfo(4011, 5, 3); });
        skillInfo::at(icon({340, high}).item(), [](skillInfo& info) { info.setInfo(20001, 1, 200); });
        skillInfo::at(icon({1100, high - 200}).item(), [](skillInfo& info) { info.setOldGodSkill(3100420); });
        buffIcon& buff = createWidget<buffIcon>(page);
        buff.setInfo(101603);
        buff.node().setPosition(640, low + 200);
        buffSimpleInfo::at(buff.node(), 101603);
    });
    return page;
}

// Returns a demo page with one row of speech bubbles for each style, to compare short, long and
// broken texts.
Ref<Scene> bubbles()
{
    const auto page = make<Page>();
    // The loop relies on the values of bubbling_type being consecutive, from 1 to 4. A style added
    // after BOSS would need a new upper limit here.
    for (int style = bubbling_type::FAIRY; style <= bubbling_type::BOSS; ++style) {
        // Rows are 170 apart: style 1 is 40 above the lower edge of the visible band, and style 4
        // is 550 above it.
        const double y = screen::visibleBand().y + 170 * style - 130;
        const auto say = [&](double x, std::string_view text, int direction) {
            const Ref<Widget> bubble = makeWidget<bubblingDialogue>(style);
            bubble->setPosition(x, y);
            // makeWidget() returns the widget, so the dialogue that is attached to it has to be
            // looked up before its own methods can be called.
            bubble->findAttachment<bubblingDialogue>()->setText(text, 24);
            bubble->findAttachment<bubblingDialogue>()->setDirection(direction);
            page->add(bubble);
            page->create<Sprite>("theme/dot.png").setPosition(x, y); // marks the position of the speaker's mouth
        };
        say(100, "好", 1);
        say(400, "去矿洞看看吧，那里的灯又灭了。", 1);
        // This speaker is near the right side, so the direction is -1 instead of 1. The text
        // contains a line break of its own, with a second line longer than the first.
        say(1180, "第一行说得短，\n第二行说得要长一些。", -1);
    }
    return page;
}

// Registers the pages under the names by which they are requested. The lambdas build a page when
// it is asked for, not at registration, and ignore their argument.
const bool registered = [] {
    screens::addScene("demo/bubbles", [](const Value&) { return bubbles(); });
    screens::addScene("demo/widgets-cards", [](const Value&) { return cards(); });
    screens::addScene("demo/skillinfo", [](const Value&) { return pressTips(); });
    screens::addScene("demo/widgets-heroes", [](const Value&) { return heads(); });
    return true;
}();

} // namespace

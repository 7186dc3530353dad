// Pages that show the widgets of heroes and skills together, filled from real rows: build/preview demo/widgets-heroes a.png

#include "demo/page.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "scene/common/roleheadicon.h"
#include "scene/common/skillicon.h"

namespace {

// One of each quality, with all that a head can say.
Ref<Scene> heads()
{
    const auto page = make<Page>();
    page->row("roleHeadIcon", 136);
    for (int quality = 1; quality <= 5; ++quality)
        page->one<roleHeadIcon>(128).setInfo(31000 + quality * 4, quality * 20, quality, quality, quality + 2, {}, 0, std::min(quality, 3));
    page->one<roleHeadIcon>(128).setInfo(31002);
    page->one<roleHeadIcon>(128).setInfo(400, 31, 4, 2, {}, 2);
    page->one<roleHeadIcon>(80, 0.6).setInfo(31018, 100, 5, 2, 7);
    page->one<roleHeadIcon>(80, 0.6).setInfo(31001, 8, 2, 1, 1);
    page->end();

    page->row("", 136);
    const std::function<void(roleHeadIcon&)> states[] = {[](auto& icon) { icon.setSelect(true); }, [](auto& icon) { icon.setGrayEnable(true); },
        [](auto& icon) { icon.setGouIsVisible(true); }, [](auto& icon) { icon.setWangguanIsVisible(true); }, [](auto& icon) { icon.setStarLv({}); },
        [](auto& icon) { icon.setLevel({}); }};
    for (const auto& state : states) {
        roleHeadIcon& icon = page->one<roleHeadIcon>(140);
        icon.setInfo(31016, 26, 3, 2, 4);
        state(icon);
    }
    page->end();

    page->row("mainRole", 136);
    for (const int type : {200, 300, 400, 500}) {
        mainRoleHeadIcon& icon = page->one<mainRoleHeadIcon>(132);
        icon.setRoleId(type, type != 300);
        icon.setQuality(type / 100);
        icon.setLevel(type / 10 + 60, type == 500);
        icon.setHuanHua(type, type == 400 ? 3 : 0);
        if (type == 300)
            icon.enableGray(true);
    }
    page->one<mainRoleHeadIcon>(90, 0.6).setRoleId(200, true);
    page->end();

    page->row("skillIcon", 124);
    for (const int skill : {20001, 3100401, 3100402, 3100420})
        page->one<skillIcon>(116).initSkillInfo(skill);
    skillIcon *chosen = &page->one<skillIcon>(124), *grey = &page->one<skillIcon>(116);
    chosen->initSkillInfo(3100101), chosen->setIsSelect(true);
    grey->initSkillInfo(3100101), grey->setGrayEnable(true);
    page->one<skillIcon>(116).initMonsterSkillInfo(92002);
    page->one<talentIcon>(116).setInfo(4011);
    page->one<skillIcon>(70, 0.5).initSkillInfo(3100402);
    page->end();
    return page;
}

const bool known = [] {
    screens::addScene("demo/widgets-heroes", [](const Value&) { return heads(); });
    return true;
}();

} // namespace

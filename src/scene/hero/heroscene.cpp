// This screen is not in use: nothing opens it.
// A screen that shows the full figure of a hero: screens::push("heroScene", 31021). Without an id, it shows the main
// role.
#include "common/screens.h"
#include "common/userdata.h"
#include "scene/base/basescene.h"
#include "scene/common/heroes/heroshow.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

namespace {

class heroScene : public baseScene {
public:
    explicit heroScene(const Value& roleId) : baseScene("ui_hero/s_heroscene")
    {
        constexpr double heroScale = 1.6;
        setName("heroScene");
        Widget& stage = getChildByName<Widget>("hero_ui");
        addHeroFigure(child(stage, "role_node"), roleId.isNull() ? Value(gPLAYER.getRoleID()) : roleId, {}, stage)
            .setScale(heroScale);
        getChildByName<Widget>("Button_back").onTap([] {
            UI_CLOSE_SOUND();
            sceneFun.popScene();
        });
    }
};

} // namespace

const screens::Registered<heroScene> registered("heroScene");

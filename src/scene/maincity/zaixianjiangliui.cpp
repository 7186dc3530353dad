#include "scene/maincity/zaixianjiangliui.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "scene/common/new_get_reward_box.h"
#include "scene/common/prop_tips_ui.h"
#include "scene/common/propicon.h"
#include "timeupdate/timeutil.h"
#include "tools/commontools.h"
#include "tools/soundtools.h"

#include <cmath>

namespace {

constexpr int perRow = 5;

Value gift() { return gROLEDATA["DataBuff"]["ZaiXianJiangLi"]; }

// One entry for each item, however often the set names it.
Value merged(const Value& props)
{
    const Value all = Value::list();
    for (const Value& one : props.items()) {
        Value known;
        for (const Value& entry : all.items())
            if (entry["id"] == one[0])
                known = entry;
        if (known.isRecord())
            known.add("count", one[1].number());
        else
            all.push(Value::record({{"id", one[0]}, {"count", one[1]}}));
    }
    return all;
}

} // namespace

void mainSceneModule::zaixianjiangli()
{
    const Value record = gift();
    if (isOpenBySystemType(OPEN_SYSTEM_LEVEL_TYPE::ONLINE_REWARD) && cfg("zaixianjiangli", record["id"]).isRecord())
        record.set("Time", std::max(0.0, record["Time"].number() - 1000));
}

zaixianjiangliUI::zaixianjiangliUI(Node* scene)
    : baseUI("ui_main/l_lingquzxjlui", scene), rewards_(merged(cfg("propsSet", cfg("zaixianjiangli", gift()["id"])["rewardId"])["props"]))
{
    const auto close = [this] {
        UI_CLOSE_SOUND();
        remove();
    };
    getChildByName<Widget>("PanelMask").onTap(close);
    child<Widget>(base(), "ButtonClose").onTap(close);
    child<Widget>(base(), "ButtonSure").onTap([] {
        BUTTON_SOUND();
        gNet.SendPack(Value::record({{"cmd", CLI_ZAIXIANJIANGLI_LINGQU}}));
    });
    const Node& props = childNode(base(), "Props");
    const double apart = childNode(props, "Prop_2").x() - childNode(props, "Prop_1").x();
    const int shown = std::min(perRow, static_cast<int>(rewards_.size()));
    for (int at = 0; at < shown; ++at) {
        Node& place = childNode(props, format("Prop_%d", at + 1));
        place.setVisible(true);
        place.setX(props.width() / 2 + (at - (shown - 1) / 2.0) * apart);
        propIconName& icon = binding<propIconName>(place);
        icon.setPropInfo(rewards_[at]["id"], rewards_[at]["count"]);
        icon.PropIcon().addClickCallFun([](propIcon& tapped, TouchPhase phase) {
            if (phase == TouchPhase::Ended)
                Prop_tips_UI::open(tapped.PropId());
        });
    }
    update(0);
}

void zaixianjiangliUI::onEnter()
{
    baseUI::onEnter();
    showScaleEffect(&base());
}

void zaixianjiangliUI::update(double)
{
    constexpr Colour soon{255, 84, 84};
    const double left = std::max(0.0, gift()["Time"].number() / 1000);
    const HoursMinutesSeconds clock = trueTimeToHMS(left);
    Node& time = childNode(base(), "shengyushijian");
    time.setVisible(left > 0);
    child<Label>(time, "time1").setText(format("%02d:%02d:", clock.hours, clock.minutes));
    Label& seconds = child<Label>(time, "time2");
    seconds.setText(format("%02d", clock.seconds));
    seconds.setColour(clock.hours == 0 && clock.minutes == 0 ? soon : Colour());
    childNode(base(), "ButtonSure").setVisible(left <= 0);
    childNode(base(), "ButtonClose").setVisible(left > 0);
}

void zaixianjiangliUI::receive(const Value&)
{
    const Value rewards = rewards_;
    remove();
    NewGetPropsUI::open(rewards);
}

#include "scene/mall/vipinfo.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "scene/common/heroes/herobadges.h"

#include <cmath>

void vipInfo::updateInfo()
{
    const Value vip = gROLEDATA["DataBuff"]["Vip"], next = cfg("VIP", vip["Lev"].integer() + 1);
    const bool highest = !next.isRecord();
    const double has = vip["Exp"].number(), needs = next["needKezuan"].number();
    const Node& info = getChildByName("vipinfo");
    child<Label>(getChildByName("vipbase"), "txt").setText(Value(vip["Lev"].integer()).toText());
    for (const char* name : {"chongnum", "Text_1_0_0", "nextVIP", "exp"})
        child(info, name).setVisible(!highest);
    child<Label>(info, "Text_1_0").setText(highest ? "您已成为至尊VIP,享受至高无上的特权吧" : "再充值");
    child<LoadingBar>(child(info, "bar"), "bar")
        .setPercent(highest || needs <= 0 ? 100 : std::floor(has / needs * 100));
    if (highest)
        return;
    child<Label>(info, "chongnum").setText(Value(needs - has).toText());
    child<Label>(info, "exp").setText(format("%s/%s", Value(has).toText(), Value(needs).toText()));
    Node& badge = child(info, "nextVIP");
    vipNode* const level = badge.findAttachment<vipNode>();
    (level ? *level : binding<vipNode>(badge)).setLevel(next["ID"]);
    constexpr double gap = 8;
    double x = child(info, "Text_1_0").x() + child(info, "Text_1_0").width() + gap;
    for (const char* name : {"chongnum", "Text_1_0_0"}) {
        child(info, name).setX(x);
        x += child(info, name).width() + gap;
    }
    badge.setX(x + badge.width() / 2);
}

#include "scene/active/specialgoods.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/promptbox.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"

void offerSpecialGoods(Node& page, std::int64_t item, std::string_view question, std::function<void()> bought)
{
    Value row;
    for (const Value& one : cfg("hotsale").items())
        if (one["propID"].id() == item)
            row = one;
    const Ref<PromptBox> box = promptBoxSC(format("%s\n%d%s一张", question, row["cost"].integer(), cfg("object", row["costType"])["name"].view()));
    box->setSureCallback([who = Weak<Node>(&page), row, item, bought = std::move(bought), box = box.get()] {
        box->remove();
        if (who && afford(row["costType"], row["cost"].number()))
            gNet.request(*who, Value::record({{"cmd", CLI_BUY_SPECIAL_GOODS}, {"id", item}}), [bought](const Value& reply) {
                if (isSuccess(reply))
                    bought();
            });
    });
    sceneFun.getCurScene()->add(box, LOCAL_ZORDER_SCENE_UI_TOP);
    box->showScaleEffect();
}

/*
 * Asks the player to confirm a purchase, checks that the price can be paid, and then sends the
 * order to the server. The price and its currency come from the item's last matching row in
 * `hotsale`. The caller hears back only through `bought`, after a successful reply.
 */
#include "scene/active/specialgoods.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/promptbox.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"

void offerSpecialGoods(Node& page, std::int64_t itemId, std::string_view question, std::function<void()> bought)
{
    Value row;
    for (const Value& offer : cfg("hotsale").items())
        if (offer["propID"].id() == itemId)
            row = offer;
    const Ref<PromptBox> box = promptBoxSC(format("%s\n%d%s一张", question, row["cost"].integer(),
        cfg("object", row["costType"])["name"].view()));
    // The box is added to the current scene, not to the page, so the page may be gone when the
    // player confirms; then nothing is bought. The callback holds the box as a plain pointer,
    // because a Ref would make the box keep itself alive.
    box->setSureCallback([weakPage = Weak<Node>(&page), row, itemId, bought = std::move(bought), box = box.get()] {
        box->remove();
        if (weakPage && afford(row["costType"], row["cost"].number()))
            gNet.request(*weakPage, Value::record({{"cmd", CLI_BUY_SPECIAL_GOODS}, {"id", itemId}}),
                [bought](const Value& reply) {
                    if (isSuccess(reply))
                        bought();
                });
    });
    sceneFun.getCurScene()->add(box, LOCAL_ZORDER_SCENE_UI_TOP);
    box->showScaleEffect();
}

/*
 * Fills in the small boxes built on baseMessageBox: a constructor sets its z order, connects a
 * button or replaces the text, and calls showUI() last, so the caller only has to add the box to a
 * screen.
 */
#include "scene/base/messageboxes.h"

#include "common/gfun.h"
#include "common/gotosw.h"
#include "common/systems.h"
#include "data/datadefine.h"
#include "rules/systems.h"
#include "tools/soundtools.h"

rechargeBox::rechargeBox(std::string_view layout, Node* scene) : baseMessageBox(layout, scene)
{
    setZ(LOCAL_ZORDER_KEZUAN_NOT_ENOUGH);
    child<Widget>(content(), "ButtonGo").onTap([this] {
        // remove() can drop the last reference to the box, whose button owns the function that is
        // running here.
        const Ref<Node> keepAlive(this);
        BUTTON_SOUND();
        remove();
        gotoRecharge();
    });
    showUI();
}

void keZhuanNotEnough::open(std::string_view text)
{
    Node* scene = gFun.scene->getCurScene();
    const auto box = make<keZhuanNotEnough>(scene);
    if (!text.empty()) { // `text` is about VIP levels, but the box's usual title is about diamonds
        box->setString(text);
        child<Label>(child(box->bg(), "title"), "Text").setText("VIP特权");
    }
    scene->add(box, LOCAL_ZORDER_KEZUAN_NOT_ENOUGH);
}

golden_not_enough_box::golden_not_enough_box(Node* scene) : baseMessageBox("ui_common/l_golden_not_enough_box", scene)
{
    setZ(LOCAL_ZORDER_KEZUAN_NOT_ENOUGH);
    if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::DIAN_JIN_SHOU))
        setString("完成关卡和任务，都能获得金币。");
    showUI();
}

netError::netError() : baseMessageBox("ui_common/l_net_error")
{
    setZ(LOCAL_ZORDER_NET + 1);
    child<Widget>(content(), "sure").onTap([this] {
        // Until setSureCallback() has been called, a tap does nothing and makes no sound.
        if (!sure_)
            return;
        BUTTON_SOUND();
        // The copy keeps the function alive if it removes this box.
        const auto function = sure_;
        function();
    });
    showUI();
}

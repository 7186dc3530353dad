/*
 * Compares the amount owned with a price and chooses the message by item id. Nothing is deducted
 * here.
 */
#include "scene/common/shops/afford.h"

#include "common/gfun.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "scene/base/messageboxes.h"
#include "tools/formulatools.h"
#include "tools/scenetools.h"

bool afford(const Value& item, double price, GoldMessage goldMessage)
{
    if (getHavePropNum(item) >= price)
        return true;
    switch (item.id()) {
    case OBJID::KEJIN: keZhuanNotEnough::open(); break;
    case OBJID::GOLD: goldMessage == GoldMessage::Box ? SHOW_GOLDEN_NOT_ENOUGH() : gFun.scene->toast("金币不足!"); break;
    case OBJID::FENCHEN: gFun.scene->toast("粉尘不足!"); break;
    case OBJID::RONGYU: gFun.scene->toast("荣誉点数不足!"); break;
    // Items without a case of their own are named from the object table, so new ones need no code
    // here.
    default: gFun.scene->toast(cfg("object", item)["name"].text() + "不足!");
    }
    return false;
}

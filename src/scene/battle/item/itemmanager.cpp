/*
 * Tracks the missiles, jumps and beams of a battle through weak references, so entries can expire
 * at any time. Each loop therefore tests an entry before use, and pop() also sweeps out the
 * expired ones.
 */
#include "scene/battle/item/itembase.h"

#include "scene/battle/battlebase.h"

void ItemManager::push(itemBase& item)
{
    pop(item); // avoids a second entry, because a missile is added again when its scene returns to the screen
    itemList.emplace_back(&item);
}

void ItemManager::pop(itemBase& item)
{
    std::erase_if(itemList, [&item](const Weak<itemBase>& one) { return !one || one.get() == &item; });
}

void ItemManager::removeLastBattleItems()
{
    // Goes over a copy, so the loop stays valid even if remove() leads to a pop() from itemList.
    for (const Weak<itemBase>& one : std::vector(itemList))
        if (one && (one->isMoveItem() || one->isJumpItem() || one->isBianchiItem()))
            one->remove();
}

void ItemManager::targetDeadCheck(roleBase& role)
{
    for (const Weak<itemBase>& one : itemList)
        if (one && one->target.get() == &role)
            one->target = nullptr;
}

void ItemManager::pauseAllItem(roleBase* except)
{
    for (const Weak<itemBase>& one : itemList)
        if (one && one->owner.get() != except)
            one->Pause();
}

void ItemManager::resumeAllItem()
{
    for (const Weak<itemBase>& one : itemList)
        if (one)
            one->Resume();
}

/*
 * Copies the card lists before a pack is opened; without clone(), cards added later could appear
 * in them.
 */
#include "common/drawncards.h"

#include "common/userdata.h"

void storeOwnedCards()
{
    roletemptab = ServerList(sMercenaryData.value().clone());
    lifetemptab = ServerList(LifeList.value().clone());
    dustBeforeDraw = gPLAYER.getArcaneStive();
}

bool hasUnopenedNewbiePack() { return !gPLAYER.isNewBie() && gROLEDATA["DataBuff"]["NewbieCards"].integer() == 0; }

#include "common/drawncards.h"

#include "common/userdata.h"

void beforeDraw()
{
    roletemptab = ServerList(sMercenaryData.value().clone());
    lifetemptab = ServerList(LifeList.value().clone());
    dustBeforeDraw = gPLAYER.getArcaneStive();
}

bool newbieCardsDue() { return !gPLAYER.isNewBie() && gROLEDATA["DataBuff"]["NewbieCards"].integer() == 0; }

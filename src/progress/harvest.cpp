/*
 * Compares the harvest's stored end time with the server's time; with Type 0 the answer is no,
 * whatever the time.
 */
#include "progress/harvest.h"

#include "common/userdata.h"
#include "timeupdate/timeupdate.h"

bool shiLianModule::checkShouGeTime()
{
    const Value trials = gROLEDATA["DataBuff"]["ShiLian"];
    return trials["Type"].integer() != 0 && trials["Time"].number() <= gTime.getServerTime();
}

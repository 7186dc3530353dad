/*
 * Provides a running counter, which isn't reset between battles, and a record of default
 * attributes that is built anew at each call.
 */
#include "data/datadefine.h"

int ALLOT_SERIAL()
{
    static int last = 0;
    return ++last;
}

Value OBJ_INFO()
{
    const Value info = Value::record({{"nID", 0}, {"nLevel", 1}, {"nState", 5}, {"nQuality", 1}, {"isNew", 0},
        {"nStar", 0}});
    for (const char* name : {"nAgility", "nPower", "nZhili", "nJingshen", "nNaili", "nCrit", "nHaste", "nMultistrike",
             "nAvoidance", "nLeech", "pHurt", "maicHurt", "hurtAdd"})
        info.set(name, 0);
    return info;
}

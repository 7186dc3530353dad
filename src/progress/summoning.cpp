#include "progress/summoning.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "tools/formulatools.h"

HeroShards shardsOf(const Value& bookRow)
{
    if (!bookRow.isRecord())
        return {};
    return {bookRow["herofragment"], bookRow["herofragmentname"].text(), getHavePropNum(bookRow["herofragment"]), bookRow["herofragmentnum"].number()};
}

HeroShards shardsOfHero(const Value& roleId)
{
    for (const Value& row : cfg("newsummonbook").items())
        if (row["heroid"].id() == roleId.id())
            return shardsOf(row);
    return {};
}

bool isOwned(const Value& roleId) { return sMercenaryData.getItemByMember("id", roleId.id()).isRecord(); }
bool canCall(const Value& bookRow) { return !isOwned(bookRow["heroid"]) && shardsOf(bookRow).enough(); }

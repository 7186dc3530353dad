/*
 * Answers questions about guild membership, requests and raid attempts from the player's own
 * record, the table `gilde` and the server's time. Waiting periods in the table are in hours and
 * times in the record in seconds, hence the factor 3600.
 */
#include "progress/guild.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/regeneration.h"
#include "timeupdate/timeupdate.h"

double guild::rule(std::string_view name) { return cfg("gilde")[name]["value"].number(); }
// The first level has the base number, and each further level adds the same amount: with 20 and 2,
// level 3 allows 24.
double guild::maxMembers(double level) { return rule("gildelv_1_renshu") + rule("gildelv_up_renshu") * (level - 1); }
Value guild::own() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("GongHui"); }

bool guild::hasOpenRequest(const Value& id)
{
    return gTime.getServerTime() - own()["RequestList"][id.toText()].number() < rule("invalid_time") * 3600;
}

int guild::openRequests()
{
    int open = 0;
    for (const Value& id : own()["RequestList"].keysById())
        open += hasOpenRequest(id);
    return open;
}

bool guild::hasLeftRecently()
{
    return gTime.getServerTime() - own()["LastQuitTime"].number() < rule("outgilde_cd") * 3600;
}

bool guild::canClaimWarReward(const Value& record)
{
    const double from = record["warReward"].number();
    // 0 means that there is no reward; a time in the future means that it can't be claimed yet.
    return from > 0 && from <= gTime.getServerTime();
}

guild::Attempts guild::attempts()
{
    const Value record = own();
    const double limit = gPLAYER.getVipValue()["guildcopymax"].number(), secondsEach = rule("gildepvecountcd");
    const double now = gTime.getServerTime();
    // Has to run before the record is read, because it brings the count and its time up to date.
    refill(record, "TiaoZhanCount", "LastTiaoZhanTime", limit, secondsEach, now);
    Attempts attempts{record["TiaoZhanCount"].number(), limit};
    if (attempts.left < limit) {
        attempts.next = record["LastTiaoZhanTime"].number() + secondsEach;
        // With 2 of 5 attempts left, 600 seconds each and a last time of 1000, `next` is 1600 and
        // `full` is 1600 + 600 * 2 = 2800.
        attempts.full = attempts.next + secondsEach * (limit - attempts.left - 1);
    }
    return attempts;
}

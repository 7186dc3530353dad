/*
 * Keeps gMailList and its copy on the device the same by writing back the whole list after a
 * change. load() must run before the others, because it replaces the list.
 */
#include "common/savedmail.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "rules/cells.h"
#include "rules/mail.h"
#include "timeupdate/timeupdate.h"

namespace {

void save() { gLocal.setRoleParam(gMailList, {"MailDataTab"}); }

} // namespace

void savedMail::load()
{
    const Value stored = gLocal.getRoleParam({"MailDataTab"});
    gMailList = Value::list();
    // A letter with an attachment stays whatever its age; the others go once they are older than
    // the limit.
    for (const Value& mail : stored.items())
        if (!mail["attach"].view().empty()
            || gTime.getServerTime() - mail["recvtime"].number() <= mail::secondsUntilDeleted)
            gMailList.push(mail);
    save();
}

void savedMail::add(const Value& mails)
{
    // The check also sees letters added earlier in this loop, so the first of two with the same id
    // wins.
    for (const Value& mail : mails.items())
        if (mail.isRecord() && !anyOf(gMailList, [&](const Value& known) { return known["id"] == mail["id"]; }))
            gMailList.push(mail);
    save();
}

void savedMail::markRead(const Value& id)
{
    for (const Value& mail : gMailList.items())
        if (mail["id"] == id)
            mail.set("state", 1);
    save();
}

void savedMail::remove(const Value& id)
{
    for (std::size_t place = 0; place < gMailList.size(); ++place)
        if (gMailList[place]["id"] == id) {
            // Returns at once, because the removal shifts the places of the later letters.
            gMailList.removeAt(place);
            return save();
        }
}

double savedMail::newestId()
{
    double highest = 0;
    for (const Value& mail : gMailList.items())
        highest = std::max(highest, mail["id"].number());
    return highest;
}

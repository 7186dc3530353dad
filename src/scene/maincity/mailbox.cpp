#include "scene/maincity/mailbox.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "engine/controls.h"
#include "rules/cells.h"
#include "scene/maincity/press.h"
#include "timeupdate/timeupdate.h"

namespace {

constexpr double keptFor = 2 * 86400;

void save() { gLocal.setRoleParam(gMailList, {"MailDataTab"}); }

} // namespace

Mailbox::Mailbox(bool horde, std::function<void()> tapped)
{
    constexpr Size box{95, 140};
    setPosition(horde ? Vec2{755, 539} : Vec2{787, 490});
    Panel& area = create<Panel>(box);
    area.setAnchor(0.5, 0);
    picture_ = &area.create<ImageView>(horde ? "city/mailbox-horde.png" : "city/mailbox-alliance.png");
    picture_->setAnchor(0.5, 0);
    picture_->setSize(88, 120);
    picture_->setPosition(box.width / 2, 0);
    pressable(area, std::move(tapped), 1.06);
}

void Mailbox::refresh()
{
    const bool unread = anyOf(gMailList, [](const Value& mail) { return mail["state"].integer() == 0; });
    picture_->stopActions();
    picture_->setRotation(0);
    if (unread)
        picture_->run(forever(sequence({rotateBy(0.06, 6), rotateBy(0.12, -12), rotateBy(0.12, 12), rotateBy(0.06, -6), delay(1.2)})));
}

void keptMail::load()
{
    const Value stored = gLocal.getRoleParam({"MailDataTab"});
    gMailList = Value::list();
    for (const Value& mail : stored.items())
        if (gTime.getServerTime() - mail["recvtime"].number() <= keptFor)
            gMailList.push(mail);
    save();
}

void keptMail::add(const Value& mails)
{
    const double known = newest(); // a second answer to the same question brings nothing twice
    for (const Value& mail : mails.items())
        if (mail["id"].number() > known)
            gMailList.push(mail);
    save();
}

void keptMail::remove(const Value& id)
{
    for (std::size_t place = 0; place < gMailList.size(); ++place)
        if (gMailList[place]["id"] == id) {
            gMailList.removeAt(place);
            return save();
        }
}

double keptMail::newest()
{
    double highest = 0;
    for (const Value& mail : gMailList.items())
        highest = std::max(highest, mail["id"].number());
    return highest;
}

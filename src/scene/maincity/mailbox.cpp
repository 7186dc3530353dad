#include "scene/maincity/mailbox.h"

#include "common/glocal.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "rules/cells.h"
#include "scene/base/press.h"
#include "timeupdate/timeupdate.h"

#include "base/clock.h"
#include "engine/controls.h"

namespace {

constexpr double keptFor = 2 * 86400;

void save() { gLocal.setRoleParam(gMailList, {"MailDataTab"}); }

} // namespace

Mailbox::Mailbox(bool horde, std::function<void()> tapped) : box_(add(SP::create("ui_0448"))), horde_(horde)
{
    constexpr Size size{95, 140};
    constexpr double twice = 0.1;
    setPosition(horde ? Vec2{755, 539} : Vec2{787, 490});
    box_.setName("youxiangSpine");
    Panel& area = create<Panel>(size);
    area.setAnchor(0.5, 0);
    pressable(area, [this, tapped = std::move(tapped)] {
        const double now = clock::monotonic();
        if (!tapped_ || now - *tapped_ >= twice)
            tapped();
        tapped_ = now;
    });
    refresh();
}

void Mailbox::play(std::string_view animation, bool loop) { box_.setAnimation(0, animation, loop); }

void Mailbox::refresh()
{
    constexpr double rest = 5.5;
    box_.stopActions();
    if (!anyOf(gMailList, [](const Value& mail) { return mail["state"].integer() == 0; }))
        play(horde_ ? "1" : "3", false);
    else if (horde_)
        box_.run(forever(sequence({[this] { play("2", false); }, delay(rest)})));
    else
        play("4", true);
}

void keptMail::load()
{
    const Value stored = gLocal.getRoleParam({"MailDataTab"});
    gMailList = Value::list();
    for (const Value& mail : stored.items())
        if (!mail["attach"].view().empty() || gTime.getServerTime() - mail["recvtime"].number() <= keptFor)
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

/*
 * Shows the list of open letters and, beside it, the letter being read. A tap on a row goes
 * through emailUI::open() to the reader, which fills its panel and slides in while the list moves
 * aside. Taking gifts or closing a letter ends in hide(), which moves both back and asks
 * removeFinished() to drop the row. A letter counts as finished when gMailList no longer holds it
 * with state 0, so that list has to be updated before hide() is called. FuJianState blocks other
 * letters while gifts are being fetched.
 */
#include "scene/email/emailui.h"

#include "common/gfun.h"
#include "common/savedmail.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/timeutil.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/sliderbar.h"
#include "timeupdate/timeupdate.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

#include "base/json.h"

#include <algorithm>

namespace {

constexpr double slideSeconds = 0.3;
// Opening and closing move the panels by these amounts relative to where they are, not to fixed
// positions. Each move out therefore needs exactly one move back, or the panels drift.
constexpr double listDistance = 248, readerDistance = 516;
constexpr int slots = 5;
constexpr std::string_view undatedTitle = "竞技场每日奖励";

const screens::Registered<emailUI> registered("emailUI");

// The gifts are stored in the letter as JSON text. Empty text gives an empty value, which the
// callers take as "no gifts".
Value giftsOf(const Value& mail)
{
    const std::string_view text = mail["attach"].view();
    return text.empty() ? Value() : readJson(text).value;
}

} // namespace

MailKind getTypeByTitle(std::string_view title)
{
    static const std::pair<std::string_view, MailKind> kinds[] = {{"竞技场每日奖励", MailKind::Arean},
        {"赛季奖励", MailKind::Arean}, {"", MailKind::Arean}, {"世界BOSS排名奖励", MailKind::WorldBoss},
        {"世界BOSS击杀奖励", MailKind::WorldBoss}, {"世界BOSS讨伐奖励", MailKind::WorldBoss},
        {"世界BOSS费用退还", MailKind::WorldBoss}, {"拒绝加入公会", MailKind::GongHui},
        {"成功加入公会", MailKind::GongHui}, {"恭喜成功加入公会", MailKind::GongHui}, {"脱离公会", MailKind::GongHui},
        {"公会有了新会长", MailKind::GongHui}, {"拍卖成功", MailKind::GongHui},
        {"每日输出排行榜奖励", MailKind::GongHui},
        // earlier titles of letters, which may still be in a mailbox
        {"拒绝加入工会", MailKind::GongHui}, {"成功加入工会", MailKind::GongHui},
        {"恭喜成功加入工会", MailKind::GongHui}, {"脱离工会", MailKind::GongHui}};
    // The whole title must match. A title that is not in the table gives Default, while an empty
    // title is in the table and gives Arean.
    const auto found = std::ranges::find(kinds, title, &std::pair<std::string_view, MailKind>::first);
    return found == std::end(kinds) ? MailKind::Default : found->second;
}

std::string mailDate(const Value& mail, std::string_view format)
{
    if (mail["title"].view() == undatedTitle)
        return "";
    // A letter without a receive time gets the current date of the server.
    const double received = mail["recvtime"].number();
    const TimeUtil::Date date = TimeUtil::dateOf(received > 0 ? received : gTime.getServerTime());
    // The parameter `format` hides the function of that name, so the function needs its namespace
    // here.
    return base::format(format, date.year, date.month, date.day);
}

// --- a letter in the list ---

void emailItem::onAttach()
{
    const bool important = mail["remind"].integer() == 1;
    Label& title = getChildByName<Label>("Text_title");
    title.setText(mail["title"].view());
    title.setColour(important ? Colour{252, 255, 0} : Colour{});
    getChildByName("Image_remind").setVisible(important);
    const std::string date = mailDate(mail, "%04d-%02d-%02d");
    getChildByName<Label>("Text_date").setText(date);
    // Without a date below it, the title moves to the middle of the row.
    if (date.empty())
        title.setY(node().height() / 2);
    // The number of the kind is also the name of the picture, so reordering MailKind would change
    // the icons.
    getChildByName<Sprite>("Image_icon")
        .setPicture(format("images/ui/email/%d.png", static_cast<int>(getTypeByTitle(mail["title"].view()))));
}

void emailItem::vanish(std::function<void()> removed)
{
    constexpr double fadeSeconds = 0.3, shrinkPerStep = 20; // `shrinkPerStep` is in points per game step
    // Set before the animation starts, so that removeFinished() does not start a second one on the
    // same row.
    vanishing_ = true;
    Node& row = node();
    const auto shrink = [&row, removed = std::move(removed)] {
        // After the fade the row shrinks in each step until its height is used up: a row of 110
        // points needs 6 steps of 20. removed() takes the row out of the list, so nothing may use
        // the row after that call.
        row.every(0, [&row, removed] {
            row.setSize(row.width(), row.height() - shrinkPerStep);
            if (row.height() <= 0)
                removed();
        });
    };
    SP& light = SP::playOnce(row, "ui_0311", "1_1", {row.width() / 2, row.height() / 2}, 1);
    // The fade waits for the event "xiaoshi_1" inside the light animation. An animation without
    // that event would leave the row in the list.
    light.registerSpineEventHandler([&row, shrink](const Skeleton::EventInfo& event) {
        if (event.name == "xiaoshi_1")
            row.run(sequence({fadeOut(fadeSeconds), shrink}));
    }, SP::Event::Custom);
}

// --- the letter that is being read ---

void emailInfoUI::onAttach()
{
    // The icons are bound once here. initInfo() relies on that and uses them without a test for
    // null.
    const Node &gifts = getChildByName("Panel_attach"), &plain = getChildByName("Panel_plain");
    for (int at = 1; at <= slots; ++at)
        binding<propIcon>(childNode(gifts, format("prop_%d", at))).onTap([](const Value& id) { Prop_tips_UI::open(id); });
    for (const Node* panel : {&gifts, &plain})
        child<Button>(*panel, "Button_close").onTap([this] {
            BUTTON_SOUND();
            // readMail() must come first, because hide() drops the row only if the letter already
            // counts as finished.
            readMail();
            hide();
        });
    child<Button>(gifts, "Button_get").onTap([this] {
        // A second tap while the first request is under way is ignored.
        if (preUI.FuJianState)
            return;
        BUTTON_SOUND();
        pickFujian();
    });
}

void emailInfoUI::show(const Value& mail)
{
    mailData = mail;
    initInfo();
    // If the panel is already out, only its contents change. A second slide would move it too far.
    if (std::exchange(shown_, true))
        return;
    node().setVisible(true);
    node().run(moveBy(slideSeconds, {-readerDistance, 0}).ease(sineIn));
}

void emailInfoUI::initInfo()
{
    constexpr double top = 490;
    fujianData = giftsOf(mailData);
    const bool hasGifts = !fujianData.empty();
    Node& gifts = getChildByName("Panel_attach");
    gifts.setVisible(hasGifts);
    getChildByName("Panel_plain").setVisible(!hasGifts);
    for (int at = 0; at < slots; ++at) {
        Node& slot = childNode(gifts, format("prop_%d", at + 1));
        const Value gift = fujianData[at];
        slot.setVisible(gift.isRecord());
        if (gift.isRecord())
            slot.findAttachment<propIcon>()->setPropInfo(gift["id"], gift["count"]);
    }
    baseUI::setButtonEnable(child<Button>(gifts, "Button_get"), true);

    getChildByName<Label>("Text_title").setText(mailData["title"].view());
    getChildByName<Label>("Text_sender").setText(mailData["sender"].view());
    getChildByName<Label>("Text_date").setText(mailDate(mailData, "%04d/%02d/%02d"));
    ScrollView& view = getChildByName<ScrollView>("ScrollView");
    // The gifts need room below the text. The view is 490 - 268 = 222 points high with them and
    // 490 - 130 = 360 without.
    const double bottom = hasGifts ? 268 : 130;
    view.setSize(view.width(), top - bottom);
    view.setY(bottom);
    Label& text = child<Label>(view, "Text_content");
    text.setText(mailData["content"].view());
    // The inner area is never smaller than the view: in a view of 222, a text of 100 gives 222 and
    // a text of 600 gives 600. Short texts thus start at the top too.
    const double height = std::max(view.height(), text.height());
    view.setInnerSize({view.width(), height});
    text.setY(height);
    view.jumpToTop();
}

// Deletes the letter that has been read. A letter with gifts is kept until the gifts are taken.
void emailInfoUI::readMail()
{
    if (!fujianData.empty())
        return;
    gNet.SendPack(Value::record({{"cmd", CLI_DELETE_MAIL}, {"id", mailData["id"]}}), GameConnection::withoutLock);
    // The local copy is marked right away, without waiting for an answer to the delete command.
    savedMail::markRead(mailData["id"]);
}

bool emailInfoUI::testIsCanGetAttach() const
{
    // Adds one entry for each gift that the player does not own yet. With 98 entries used and a
    // limit of 100, three gifts of which one is owned give exactly 100 and fit, while three new
    // ones give 101 and do not.
    std::size_t entries = getBagSum();
    for (const Value& gift : fujianData.items())
        entries += sProps.getItemByMember("id", gift["id"].id()).missing(); // other items need no new entry
    return fujianData.empty() || entries <= static_cast<std::size_t>(gCon.BagGridMax);
}

void emailInfoUI::pickFujian()
{
    // From here until the flag is cleared, open() and the gift button do nothing. A failed request
    // clears it below, and after a success removeFinished() does so.
    preUI.FuJianState = true;
    const Value request = Value::record({{"cmd", CLI_PICK_UP_FUJIAN}, {"id", mailData["id"]},
        {"hash", mailData["hash"]}, {"attach", mailData["attach"]}});
    gNet.request(preUI, request, [this](const Value& reply) {
        if (isSuccess(reply))
            return getFujian();
        preUI.FuJianState = false;
        constexpr int noSuchLetter = 2;
        if (resultOf(reply) != noSuchLetter)
            return gFun.scene->toast("附件领取失败!");
        gFun.scene->toast("这份礼物已经领过了");
        // The letter is removed from the saved mail before hide(), so that its row can go as well.
        savedMail::remove(mailData["id"]);
        hide();
    });
}

void emailInfoUI::getFujian()
{
    constexpr double shineSeconds = 0.3;
    const Node& gifts = getChildByName("Panel_attach");
    for (int at = 1; at <= slots; ++at)
        if (Node& slot = childNode(gifts, format("prop_%d", at)); slot.visible())
            SP::playOnce(slot, "ui_0371", "1", {}, 1);
    // The screen shows the items, because the player may close the mailbox or open the next letter before that.
    preUI.owner()->after(shineSeconds, [this, id = mailData["id"], gifts = fujianData, box = Weak<Node>(&preUI)] {
        // By now the player may have moved on. The panel closes only if the mailbox still exists
        // and shows the same letter. `box` is tested first, because the reader goes away with the
        // mailbox.
        NewGetPropsUI::open(gifts).setCloseCallBack([this, id, box](bool) {
            if (box && mailData["id"] == id)
                hide();
        });
    });
}

void emailInfoUI::hide()
{
    if (std::exchange(shown_, false)) {
        // The player may open the next letter while this one still slides away. Then the panel must stay visible.
        const auto hideUnlessReopened = [this] { node().setVisible(shown_); };
        node().run(sequence({moveBy(slideSeconds, {readerDistance, 0}).ease(sineIn), hideUnlessReopened}));
        preUI.slideBack();
    }
    // Also called when the panel was closed before, so that a letter finished only later still
    // loses its row.
    preUI.removeFinished(mailData);
}

// --- the mailbox ---

emailUI::emailUI(Node* scene)
    : baseUI("ui_email/U_EmailUI", scene), panel_(getChildByName("Panel_list")),
      list_(getChildByName<ListView>("ListView", &panel_)),
      reader_(binding<emailInfoUI>(childNode(getChildByName("under", &panel_), "reader"), *this))
{
    closedBy(panel_, {"Button_close"});
    sliderBar& bar = binding<sliderBar>(getChildByName("slider", &panel_));
    bar.setInfo(list_);
    bar.keepVisible();
    list_.onSelect([this](std::size_t place) { open(*list_.item(place)->findAttachment<emailItem>()); });
    initList();
    showScaleEffect(&panel_);
}

void emailUI::close()
{
    gTime.registerEvent("mailclosed", "mainScene");
    baseUI::close();
}

void emailUI::update(double dt)
{
    baseUI::update(dt);
    // The fade at the lower end of the list shows that there are more rows below.
    getChildByName("fade", &panel_).setVisible(list_.inner().y() < -0.5);
    if (gNet.pdata["cmd"].integer() == CLI_LOAD_MAIL_LIST)
        initList();
}

Node* emailUI::rowOf(const Value& mail) const
{
    for (Node* row : list_.items())
        if (row->findAttachment<emailItem>()->mail["id"] == mail["id"])
            return row;
    return nullptr;
}

// Adds rows for new letters. This is also called while the mailbox is open, so existing rows are kept.
void emailUI::initList()
{
    // Letters with a higher `top` come first, and among equal ones the newest.
    gMailList.sort([](const Value& one, const Value& other) {
        const double top = one["top"].number() - other["top"].number();
        return top != 0 ? top > 0 : one["recvtime"].number() > other["recvtime"].number();
    });
    std::size_t index = 0;
    for (const Value& mail : gMailList.items()) {
        if (mail["state"].integer() != 0)
            continue;
        // Continues from the real place of the row instead of counting letters, because rows of
        // finished letters may still be fading out in between. With rows A and C and letters A, B,
        // C, letter B is inserted at 1.
        if (const Node* row = rowOf(mail))
            index = static_cast<std::size_t>(list_.indexOf(*row));
        else
            list_.insert(makeWidget<emailItem>(mail), index);
        ++index;
    }
    showEmpty();
}

void emailUI::showEmpty() { getChildByName("Panel_empty", &panel_).setVisible(list_.items().empty()); }

void emailUI::open(emailItem& item)
{
    // A finished letter can still have a row for a moment while it fades, and that row must not
    // open.
    if (FuJianState || isFinished(item.mail))
        return;
    BUTTON_SOUND();
    for (const Node* row : list_.items())
        row->findAttachment<emailItem>()->select(row == &item.node());
    // Tested before show(), which brings the reader out. The list moves aside only for the first
    // letter and stays there when the player goes on to another.
    if (!reader_.visible())
        panel_.run(moveBy(slideSeconds, {listDistance, 0}).ease(sineIn));
    reader_.show(item.mail);
}

void emailUI::slideBack()
{
    panel_.run(moveBy(slideSeconds, {-listDistance, 0}).ease(sineIn));
    for (const Node* row : list_.items())
        row->findAttachment<emailItem>()->select(false);
}

bool emailUI::isFinished(const Value& mail) const
{
    // A letter that is missing from the list counts as finished too, not just one with a different
    // state.
    return !anyOf(gMailList,
        [&](const Value& letter) { return letter["id"] == mail["id"] && letter["state"].integer() == 0; });
}

void emailUI::removeFinished(const Value& mail)
{
    if (!isFinished(mail))
        return; // a letter that still has gifts stays in the list
    FuJianState = false;
    // Waits until the panels have slid back. The row may be gone by then, or already be vanishing
    // after an earlier call, so both are tested.
    after(slideSeconds, [this, row = Weak<Node>(rowOf(mail))] {
        if (!row || row->findAttachment<emailItem>()->vanishing())
            return;
        row->findAttachment<emailItem>()->vanish([this, row] {
            // The place is looked up only now, since rows may have been added or removed during
            // the animation.
            list_.removeItem(static_cast<std::size_t>(list_.indexOf(*row)));
            showEmpty();
        });
    });
}

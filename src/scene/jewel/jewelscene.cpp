/*
 * Runs the forge, where blows of a hammer collect points for a piece of jewellery, and the shop
 * that trades in XinDe. jewelScene holds one jewelUI. Its clickMall hides the forge and puts
 * jewelShopUI in its place until the shop closes. The forge draws itself from the DaZao record:
 * strike and claimPiece send requests and redraw after the replies, while update runs each frame,
 * lets the shown points climb and watches the craftsmen's time. New craftsmen and finished pieces
 * are both revealed by runReel, which calls back when its last picture has arrived.
 */
#include "scene/jewel/jewelscene.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/forge.h"
#include "rules/gameconfigdata.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/arrownode.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/listviewex.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/buy_more_than_one.h"
#include "scene/common/shops/buyobj.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "base/random.h"

#include <algorithm>
#include <cmath>

// Holds the forge panel and remembers whether the player came only for the shop. In that case,
// closing the shop leaves the whole scene.
class jewelScene : public baseScene {
public:
    jewelScene() : baseScene("ui_jewel/Scene")
    {
        setName("jewelScene");
        showCampBg();
        panel_ = &add(make<jewelUI>(this));
        panel_->setVisible(true);
    }
    void dispatchEvent(std::string_view name, const Value&) override
    {
        if (name != "comeForShop")
            return;
        // The handler that clickMall sets reads this flag when the shop closes, and then pops the
        // scene instead of showing the forge again.
        comeForShop = true;
        panel_->clickMall();
    }
    bool comeForShop = false;

private:
    jewelUI* panel_;
};
const screens::Registered<jewelScene> registered("jewelScene");

struct jewelGuideUI : baseUI {
    explicit jewelGuideUI(Node* scene) : baseUI("ui_jewel/guideUI", scene)
    {
        closedBy(*rootLayout(), {"mask"});
        showScaleEffect(&getChildByName("dlg"));
    }
};

namespace {

Value rankRow(int rank) { return cfg("RankAttribute", rank); }
// Searches down from the highest rank for the first one whose Exp the points reach. If ranks 1 to
// 3 need 0, 100 and 300, 150 points give rank 2 and exactly 300 give rank 3. The result is never
// below 1.
int rankOf(double points)
{
    int rank = forge::highestRank;
    while (rank > 1 && rankRow(rank)["Exp"].number() > points)
        --rank;
    return rank;
}

Value pictureOf(const Value& item) { return Value("images/" + cfg("object", item)["icon"].text()); }

// Moves pictures through a window, like the reel of a slot machine, and stops at the last one.
void runReel(Node& window, const Value& pictures, Vec2 each, double size, std::function<void()> done)
{
    constexpr double speed = 1000;
    // The panel cuts off the pictures outside the window. It takes no touches, so it does not keep
    // them from what lies beneath.
    Panel& clip = window.add(make<Panel>());
    clip.setSize(window.size());
    clip.setClipping(true);
    clip.setTouchable(false);
    Node& strip = clip.create<Node>();
    const Vec2 middle{window.width() / 2, window.height() / 2};
    for (std::size_t at = 0; at < pictures.size(); ++at) {
        Sprite& picture = strip.create<Sprite>(pictures[at].view());
        picture.setKeepsSize(true);
        picture.setSize(size, size);
        // The pictures are laid out against the direction of movement. With `each` {-100, 0} and
        // three pictures, they lie 0, 100 and 200 to the right of the middle, and a move by -200
        // brings the last one there.
        picture.setPosition(middle.x - each.x * static_cast<double>(at), middle.y - each.y * static_cast<double>(at));
    }
    // The first picture is already in the middle, so there is one step fewer than pictures. The
    // list must hold at least one. 17 pictures, 100 apart, take 16 * 100 / 1000 = 1.6 seconds.
    const double steps = static_cast<double>(pictures.size()) - 1;
    const double length = std::max(std::abs(each.x), std::abs(each.y));
    strip.run(sequence({moveBy(steps * length / speed, {each.x * steps, each.y * steps}),
        [&clip, done = std::move(done)] {
            // The reel goes first, so that `done` can show the final picture in the same place.
            clip.remove();
            done();
        }}));
}

} // namespace

// Creates the records if they are missing, so callers can read and set fields even for a role that
// has never forged.
Value jewelUI::record() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("DaZao"); }

jewelUI::jewelUI(Node* scene) : baseUI("ui_jewel/mainUI", scene)
{
    money_ = &binding<goldAndToken>(part("money"));
    money_->showXinDe();
    piece_ = &binding<Prop_icon_x>(forgePart("obj"));
    piece_->setIcon(cfg("commondata")["MakeProp"]["value"]);
    child<Label>(part("button"), "cost").setText(cfg("commondata")["CraftsmanRefresh"]["value"].toText());
    for (int type = 1; type <= 3; ++type) {
        Node& fireButton = forgePart(format("p%d", type));
        child<Label>(fireButton, "cost").setText(cfg("BuildConsumption", type)["Number"].toText());
        onTapWithSound(fireButton, [this, type] { chooseMakeType(type); });
    }
    dynamic_cast<Widget&>(part("back")).onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    onTapWithSound(part("guider"), [this] { owner()->add(::make<jewelGuideUI>(owner()), LOCAL_ZORDER_SCENE_UI_TOP); });
    onTapWithSound(part("mall"), [this] { clickMall(); });
    onTapWithSound(part("button"), [this] { refreshMaster(false); });
    onTapWithSound(forgePart("dz"), [this] { strike(1); });
    onTapWithSound(forgePart("mdz"), [this] { strike(blowsAtOnce()); });
    onTapWithSound(forgePart("ready"), [this] { claimPiece(); });
    // update needs this to be called on each frame. The countdown and the climbing points depend
    // on it.
    setUpdating(true);
    keepUpToDate(*this, [this] { showState(); });
}

// --- display ---

void jewelUI::showState()
{
    // Jumps to the real points without a climb. update only ever raises shownPoints_, so a fall in
    // the points reaches the screen here. It must come before updateQulity, which reads
    // shownPoints_.
    shownPoints_ = record()["DZExp"].number();
    updateAfterDoMake();
    updateQulity();
}

// The smallest of three limits: the blows that the piece still needs, the most allowed in one go,
// and the blows left today. If the piece needs 4 and 2 are left, the result is at most 2. It is 0
// when the piece is full or no blows are left.
int jewelUI::blowsAtOnce() const
{
    return static_cast<int>(std::min({forge::blowsPerPiece - record()["CurrDZCount"].integer(),
        std::int64_t{forge::maxAtOnce}, record()["TotalDZCount"].integer()}));
}

void jewelUI::updateAfterDoMake()
{
    const Value state = record();
    // A full piece swaps both hammer buttons for `ready`. chooseMakeType later takes the
    // visibility of `dz` as the sign that forging is still possible.
    const bool full = state["CurrDZCount"].integer() >= forge::blowsPerPiece;
    child<Label>(part("top"), "txt")
        .setText(format("%d/%d", state["TotalDZCount"].integer(),
            cfg("commondata")["makeFrequency"]["value"].integer()));
    dynamic_cast<Label&>(forgePart("times"))
        .setText(format("%d/%d", state["CurrDZCount"].integer(), forge::blowsPerPiece));
    forgePart("ready").setVisible(full);
    for (const char* button : {"dz", "mdz"})
        forgePart(button).setVisible(!full);
    // The dimmed buttons can still be tapped, and then show why the player can't use the hammer now.
    for (const char* button : {"dz", "mdz"})
        dynamic_cast<Widget&>(forgePart(button)).setBright(blowsAtOnce() > 0);
    child<Label>(forgePart("mdz"), "txt").setText(blowsAtOnce() > 0 ? format("打造%d次", blowsAtOnce()) : "今日已打完");
    showPrice();
    for (int type = 1; type <= 3; ++type)
        child(forgePart(format("p%d", type)), "xuanzhong").setVisible(!full && type == type_);
    for (int craftsman = 1; craftsman <= 3; ++craftsman)
        showMaster(craftsman, state["GongJiang"][craftsman - 1].integer(1));
    money_->updateInfo();
}

// Shows the price of the large button for the chosen type, which is the price of one blow times
// blowsAtOnce. At 200 a blow and 4 blows, that is 800.
void jewelUI::showPrice()
{
    const Value fire = cfg("BuildConsumption", type_);
    child<Sprite>(forgePart("mdz"), "icon")
        .setPicture(fire["type"].id() == OBJID::GOLD ? "ui/common/icon_jinbi.png" : "ui/common/icon_zuanshi.png");
    child<Label>(forgePart("mdz"), "cost").setText(Value(fire["Number"].number() * blowsAtOnce()).toText());
    // Without a possible blow, the icon and price are hidden, and the text moves down from 0.67 to
    // 0.54 of the button's height to fill the gap.
    constexpr double heightAbovePrice = 0.67, heightWithoutPrice = 0.54;
    child(forgePart("mdz"), "txt")
        .setY(forgePart("mdz").height() * (blowsAtOnce() > 0 ? heightAbovePrice : heightWithoutPrice));
    for (const char* part : {"icon", "cost"})
        child(forgePart("mdz"), part).setVisible(blowsAtOnce() > 0);
}

void jewelUI::showMaster(int craftsman, std::int64_t level)
{
    // rollMasters starts its reel with this level, so the reel begins with the face that is on the
    // screen.
    craftsmanLevels_[static_cast<std::size_t>(craftsman) - 1] = level;
    Node& master = part(format("h%d", craftsman));
    const Value row = cfg("craftsman", craftsman);
    child<Sprite>(master, "bg").setPicture(format("images/frame_roleicon/bg%d.png", level));
    child<Sprite>(master, "frame").setPicture(format("images/frame_roleicon/frame_qs_%d1.png", level));
    child<Sprite>(child(master, "bg"), "head").setPicture("images/head/" + row["Head"][level - 1].text());
    child<Label>(master, "desc").setText(row["desc"][level - 1].text());
}

// Works from shownPoints_ and not from the record, so the rank, its name and the colours change
// step by step while update lets the points climb.
void jewelUI::updateQulity()
{
    const int rank = rankOf(shownPoints_);
    const auto colour = rankRow(rank)["Color"].integer(1);
    Label &quality = dynamic_cast<Label&>(forgePart("quality")), &level = dynamic_cast<Label&>(forgePart("bartxt"));
    quality.setText(gCon.Role_qualityName(colour));
    level.setText(std::to_string(rank) + "阶");
    for (Label* text : {&quality, &level})
        text->setColour(qualityColour(colour));
    piece_->setQuality(static_cast<int>(colour));
}

void jewelUI::update(double dt)
{
    const Value state = record();
    // The number of points on the screen rises slowly to the real number. The points decide the rank of the jewellery
    // that the player is making. The shown rank rises by two ranks per second.
    if (const double points = state["DZExp"].number(); shownPoints_ < points) {
        const int rank = rankOf(shownPoints_);
        const double span = rankRow(rank + 1)["Exp"].number() - rankRow(rank)["Exp"].number();
        // For a rank 600 points wide and a frame of 0.02 seconds, the step is 0.02 * 2 * 600 = 24
        // points. It is at least 1, since a narrow rank would otherwise round down to 0 and never
        // move, and min stops it at the real number.
        shownPoints_ = std::min(points, shownPoints_ + std::floor(std::max(1.0, dt * 2 * span)));
        updateQulity();
    }
    // Seconds until the craftsmen change by themselves. The interval is in hours: with 24 hours
    // and 3600 seconds gone since GJTime, 86400 - 3600 = 82800 are left.
    const double left = cfg("commondata")["CraftsmanResetInterval"]["value"].number() * 3600
        - (gTime.getServerTime() - state["GJTime"].number());
    child<Label>(part("refresh"), "txt1").setText(TimeUtil::durationText(left));
    // The flag goes up with the first request, or each frame would send another while the reply is
    // on its way. Only a successful refresh lowers it again.
    if (left < 0 && !std::exchange(isRequesting_, true))
        refreshMaster(true);
}

// --- craftsmen ---

void jewelUI::refreshMaster(bool automatic)
{
    if (!automatic && isRolling_) // a quick second tap would pay again before the new craftsmen can be seen
        return;
    // Only a refresh by tap costs something. The automatic one skips both checks and tells the
    // server so with `auto`.
    if (!automatic && !afford(OBJID::KEJIN, cfg("commondata")["CraftsmanRefresh"]["value"].number()))
        return;
    const Value request = Value::record({{"cmd", CLI_DAZAO_SHUAXIN}});
    if (automatic)
        request.set("auto", 1);
    gNet.request(*this, request, [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("刷新工匠失败!");
        // Restarts the countdown. With the old time, update would find it still expired and send
        // the next request as soon as the flag below is down.
        record().set("GJTime", reply["GJTime"]);
        isRequesting_ = false;
        money_->updateInfo();
        rollMasters(reply["GongJiang"]);
    });
}

// Builds one reel per craftsman: the present face, three rounds through levels 1 to 5, then the
// new face. This makes 1 + 15 + 1 = 17 pictures for each of them, so the reels are equally long
// and stop together.
void jewelUI::rollMasters(const Value& levels)
{
    constexpr int rounds = 3, highestLevel = 5;
    isRolling_ = true;
    for (int craftsman = 1; craftsman <= 3; ++craftsman) {
        const Value heads = cfg("craftsman", craftsman)["Head"], pictures = Value::list();
        const auto add = [&](std::int64_t level) { pictures.push("images/head/" + heads[level - 1].text()); };
        add(craftsmanLevels_[static_cast<std::size_t>(craftsman) - 1]);
        for (int at = 0; at < rounds * highestLevel; ++at)
            add(at % highestLevel + 1);
        const auto level = levels[craftsman - 1].integer(1);
        add(level);
        Node &window = child(part(format("h%d", craftsman)), "bg"), &head = child(window, "head");
        // The real head would otherwise show behind the moving pictures. It returns when the reel
        // has stopped and showMaster has a new face for it.
        head.setVisible(false);
        runReel(window, pictures, {0, -100}, 92, [this, craftsman, level, &window, &head] {
            isRolling_ = false; // all craftsmen stop in the same step
            head.setVisible(true);
            showMaster(craftsman, level);
            SP::playOnce(window, "ui_0182", format("1_%d", level), {window.width() / 2, window.height() / 2}, 2);
        });
    }
}

// --- forging ---

void jewelUI::chooseMakeType(int type)
{
    // The hammer button is hidden once the piece is full, and the type no longer matters then.
    if (!forgePart("dz").visible())
        return;
    type_ = type;
    for (int other = 1; other <= 3; ++other)
        child(forgePart(format("p%d", other)), "xuanzhong").setVisible(other == type);
    showPrice();
}

void jewelUI::strike(int times)
{
    // Comes before the price check. With no blows left, blowsAtOnce is 0 and the price would be 0
    // as well, so the player would get no explanation from it.
    if (record()["TotalDZCount"].integer() <= 0)
        return sceneFun.toast("今日打造次数已达上限!");
    const Value fire = cfg("BuildConsumption", type_);
    if (!afford(fire["type"], fire["Number"].number() * times, GoldMessage::Box))
        return;
    const Value request = Value::record({{"cmd", CLI_DAZAO_FUNCTION}, {"type", type_}, {"num", times}});
    gNet.request(*this, request, [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("打造失败!");
        // showState is not used here, because it would set shownPoints_ at once. This way, update
        // lets the points climb after the blow.
        updateAfterDoMake();
        if (hammer_)
            // Hides the hammer of the last blow instead of removing it, because the box with the items from this blow
            // opens at the end of its animation.
            hammer_->setVisible(false);
        SP& hammer = forgePart("Node_1").add(SP::create("ui_0547"));
        hammer.setAnimation(0, std::to_string(type_));
        hammer_ = &hammer;
        // The piece dips by 8 and comes back by 8. Both moves are relative and cancel out, so
        // quick blows do not shift it for good.
        forgePart("obj").run(sequence({moveBy(0.05, {0, -8}), moveBy(0.1, {0, 8}).ease(backOut)}));
        hammer.onComplete([&hammer] { hammer.remove(); });
        if (!reply["props"].empty())
            NewGetPropsUI::openAfter(hammer, reply["props"],
                [](NewGetPropsUI& box) { box.setTitleFileName("images/ui/jewel/56.png"); });
    });
}

void jewelUI::claimPiece()
{
    // Read before the request, because the points may have changed once the piece is claimed.
    // showPiece needs the rank at which it was made.
    const Value rank = rankRow(rankOf(record()["DZExp"].number()));
    gNet.request(*this, Value::record({{"cmd", CLI_DAZAO_ZHIZUO}}), [this, rank](const Value& reply) {
        isSuccess(reply) ? showPiece(reply, rank) : sceneFun.toast("领取打造物品失败!");
    });
}

// Reveals the claimed piece in stages: a reel of possible items runs in `deng`, the real item
// stays in its place for 0.6 seconds, and then the reward box opens. Closing that box brings back
// the normal view. `block` stays visible from the start until the reward box is due.
void jewelUI::showPiece(const Value& reply, const Value& rank)
{
    constexpr std::size_t maxPictures = 15;
    const auto frame = [this](std::int64_t quality) {
        child<Sprite>(forgePart("deng"), "frame").setPicture(format("images/ui/common/frame_prop_%d.png", quality));
        child<Sprite>(forgePart("deng"), "bg").setPicture(format("images/ui/common/ditu_daoju%d.png", quality));
    };
    getChildByName("block").setVisible(true);
    forgePart("obj").setVisible(false);
    forgePart("deng").setVisible(true);
    frame(rank["Color"].integer(1));
    std::vector<Value> items;
    // Collects the items of Items1, Items2 and so on, up to the first number without a list.
    for (int kind = 1; rank[format("Items%d", kind)].isList(); ++kind)
        for (const Value& item : rank[format("Items%d", kind)].items())
            items.push_back(item);
    // The reel starts with the picture that the constructor gave to piece_, so it seems to set off
    // from the piece itself.
    const Value pictures = Value::list({pictureOf(cfg("commondata")["MakeProp"]["value"])});
    // Draws entries at random and erases each one drawn, so none is used twice. It stops at 16
    // pictures, the first one and 15 drawn, or earlier when the items run out. With 4 items, the
    // reel has 1 + 4 + 1 = 6 pictures.
    for (; !items.empty() && pictures.size() <= maxPictures;) {
        const std::int64_t last = static_cast<std::int64_t>(items.size()) - 1;
        const auto at = items.begin() + static_cast<std::ptrdiff_t>(gameRandom().integer(0, last));
        pictures.push(pictureOf(*at));
        items.erase(at);
    }
    pictures.push(pictureOf(reply["itemid"]));
    runReel(forgePart("deng"), pictures, {-100, 0}, 110, [this, reply, frame] {
        Node& window = forgePart("deng");
        // During the reel the frame has the colour of the rank. Now it takes the quality of the
        // item that was really made.
        frame(cfg("object", reply["itemid"])["quality"].integer(1));
        // runReel has just removed its pictures, so this one takes the place of the last, with the
        // same size and position.
        Sprite& piece = window.create<Sprite>(pictureOf(reply["itemid"]).view());
        piece.setKeepsSize(true);
        piece.setSize(110, 110);
        piece.setPosition(window.width() / 2, window.height() / 2);
        SP::playOnce(window, "ui_0182", "1_6", piece.position(), 2);
        after(0.6, [this, reply, shown = Weak<Node>(&piece)] {
            getChildByName("block").setVisible(false);
            const Value forged = Value::record({{"id", reply["itemid"]}, {"count", reply["count"].number(1)}});
            const Value points = Value::record({{"id", OBJID::XINDE}, {"count", reply["XinDe"]}});
            NewGetPropsUI& box = NewGetPropsUI::open(Value::list({forged, points}));
            box.setTitleFileName("images/ui/jewel/55.png");
            // The reward box can outlive this panel, so the panel and the picture are held weakly
            // and checked separately before use.
            box.setCloseCallBack([self = Weak<jewelUI>(this), shown](bool) {
                if (shown)
                    shown->remove();
                if (!self)
                    return;
                self->forgePart("deng").setVisible(false);
                self->forgePart("obj").setVisible(true);
                self->showState();
            });
        });
    });
}

// Hides the forge instead of removing it, because the shop's handler needs it again. The owner
// must be a jewelScene, or the cast in that handler throws.
void jewelUI::clickMall()
{
    setVisible(false);
    jewelShopUI& shop = owner()->add(::make<jewelShopUI>(owner()));
    shop.setVisible(true);
    UI_OPEN_SOUND();
    shop.onClosed([this] {
        if (dynamic_cast<jewelScene&>(*owner()).comeForShop)
            return sceneFun.popScene();
        setVisible(true);
        money_->updateInfo();
    });
}

// --- the shop ---

jewelShopUI::jewelShopUI(Node* scene) : baseUI("ui_jewel/sellUI", scene)
{
    constexpr std::size_t places = 8;
    // Rounds up: 20 rows give (20 + 7) / 8 = 3 pages, and 16 rows give exactly 2. fill has its own
    // `places`, which must be the same number.
    pageCount_ = static_cast<int>((cfg("CloakExchange").size() + places - 1) / places);
    pages_ = &binding<pageViewEx>(getChildByName("PageView"));
    for (const Ref<Node>& page : pages_->pages().pages())
        for (std::size_t place = 1; place <= places; ++place) {
            Node& cell = child(*page, format("obj_%d", place));
            binding<mallObj>(cell);
            child<Widget>(cell, "bg").onTap([this, &cell] {
                // A swipe that turns the page can end on a cell, and must not open the purchase
                // box.
                if (sceneFun.current()->dragged())
                    return;
                BUTTON_SOUND();
                // The row is looked up by the tag at the time of the tap, because fill gives the
                // cell a new tag whenever its page shows other goods.
                buy(cfg("CloakExchange", cell.tag()));
            });
        }
    // Set before setTotalNum and refresh, so that no page is changed without being filled.
    pages_->setDataChangeCallback([this](Node& page, int number) { fill(page, number); });
    pages_->setTotalNum(static_cast<std::size_t>(pageCount_));
    pages_->refresh();
    pages_->onTurn([this] { showPagePosition(); });
    // The layout brings the first point, so the loop adds one less than the number of pages. Each
    // takes 40 of the width: 3 pages make 120.
    ListView& points = getChildByName<ListView>("selectpoint");
    for (int more = 1; more < pageCount_; ++more)
        points.push(points.item(0)->clone());
    points.setSize(40.0 * pageCount_, points.height());
    for (const auto& [name, by] : {std::pair{"left", -1}, {"right", 1}})
        binding<arrowNode>(getChildByName(name)).setCallbackFun([this, by](TouchPhase phase) {
            if (phase == TouchPhase::Ended)
                pages_->turn(by);
        });
    getChildByName<Widget>("back").onTap([this] {
        UI_CLOSE_SOUND();
        close();
    });
    keepUpToDate(*this, [this] { showPagePosition(); });
}

// Also renews the amount of XinDe, which is why it runs after a purchase and not only after a
// turn. Pages count from 1 and points from 0, hence the + 1.
void jewelShopUI::showPagePosition()
{
    const int current = pages_->current();
    const auto points = getChildByName<ListView>("selectpoint").items();
    for (std::size_t at = 0; at < points.size(); ++at)
        child(*points[at], "light").setVisible(static_cast<int>(at) + 1 == current);
    getChildByName("left").setVisible(current > 1);
    getChildByName("right").setVisible(current < pageCount_);
    child<Label>(getChildByName("rybg"), "num")
        .setText(Value(gROLEDATA["DataBuff"]["DaZao"]["XinDe"].number()).toText());
}

void jewelShopUI::fill(Node& page, int number)
{
    constexpr int places = 8;
    for (int place = 1; place <= places; ++place) {
        Node& cell = child(page, format("obj_%d", place));
        // Page 2, place 3 gives (2 - 1) * 8 + 3 = 11. The ids in CloakExchange must therefore run
        // from 1 without gaps. Places after the last row are hidden: with 20 rows, these are
        // places 5 to 8 of page 3.
        const int id = (number - 1) * places + place;
        const Value row = cfg("CloakExchange")[id];
        cell.setTag(id);
        cell.setVisible(row.isRecord());
        if (row.isRecord())
            cell.findAttachment<mallObj>()->setInfo(row["CloakID"], row["craftsmanPoint"].number(), OBJID::XINDE, 0, {});
    }
}

void jewelShopUI::buy(const Value& row)
{
    buy_goblin_goods_box& box = buy_goblin_goods_box::open(row["CloakID"], OBJID::XINDE,
        row["craftsmanPoint"].number());
    // The player may close the box before the reply comes, so it is held weakly and removed only
    // if it still exists. After a failure it stays open for another try.
    box.setCallback([this, row, shown = Weak<baseUI>(&box)](int count) {
        gNet.request(*this, Value::record({{"cmd", CLI_DAZAO_PIFENG}, {"id", row["ID"]}, {"count", count}}),
            [this, row, count, shown](const Value& reply) {
                if (!isSuccess(reply))
                    return sceneFun.toast("购买失败!");
                // The server's new balance must be stored before showPagePosition, which reads it
                // from the role data.
                gROLEDATA.ensureRecord("DataBuff").ensureRecord("DaZao").set("XinDe", reply["XinDe"]);
                if (shown)
                    shown->remove();
                showPagePosition();
                NewGetPropsUI::open(Value::list({Value::record({{"id", row["CloakID"]}, {"count", count}})}));
            });
    });
}

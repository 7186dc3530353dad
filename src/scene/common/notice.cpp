#include "scene/common/notice.h"

#include "common/gfun.h"
#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "rules/gameconfigdata.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/screen.h"
#include "engine/scroll.h"

noticeModule gNotice;

namespace {

// `enterSeconds` is the time until the bars of a new screen have slid in.
constexpr double scrollSeconds = 8, pollSeconds = 2, enterSeconds = 0.7, checkInterval = 0.1;
// The visible height, in points, for which the screens were designed. If less is visible, the upper bars of the screens
// are scaled down.
constexpr double designHeight = 720;
constexpr int urgentNotice = 999; // the `type` of urgent notices
constexpr Colour white{255, 255, 255}, yellow{255, 255, 0}, red{255, 0, 0}, orange{255, 127, 0}, gold{255, 170, 0};
constexpr Colour blue{0, 175, 254}, purple{255, 120, 255};

Colour qualityColourOf(const Value& record, const char* field = "QualityLv")
{
    const auto quality = record[field].integer();
    return quality == 6 ? yellow : quality == 7 ? red : qualityColour(quality);
}

// Returns the left and right end of the widest gap between the controls in the screen's upper bar, where the news strip
// has room.
std::pair<double, double> freeRangeInBar(const Node& strip)
{
    constexpr double edge = 16, maxWidth = 700, maxHeight = 130;
    const Rect band = screen::visibleBand();
    const double barScale = band.height / designHeight;
    const double from = band.top() - 46 * barScale, to = band.top() - 14 * barScale;
    std::vector<std::pair<double, double>> taken{{band.x + band.width, band.x + band.width}};
    const auto collect = [&](const Node& node, const auto& self) -> void {
        if (!node.visible() || &node == &strip)
            return;
        const auto label = dynamic_cast<const Label*>(&node);
        const Vec2 low = node.toScreen({}), high = node.toScreen({node.width(), node.height()});
        const bool isVisible = label ? !label->text().empty()
                                     : dynamic_cast<const Sprite*>(&node) || dynamic_cast<const Button*>(&node);
        if (isVisible && high.y > from && low.y < to && high.x - low.x < maxWidth && high.y - low.y < maxHeight)
            taken.emplace_back(low.x - edge, high.x + edge);
        for (const Ref<Node>& child : node.children())
            self(*child, self);
    };
    collect(*strip.parent(), collect);
    std::ranges::sort(taken);
    std::pair<double, double> best{0, 0};
    double freeFrom = band.x + edge;
    for (const auto& [begins, ends] : taken) {
        if (begins - freeFrom > best.second - best.first)
            best = {freeFrom, begins};
        freeFrom = std::max(freeFrom, ends);
    }
    return best;
}

} // namespace

// Returns the index of the news to show next, or -1 if the list is empty. Urgent notices come first, then news that is
// soon out of date (such as red packets), then the oldest news.
int noticeModule::next(const Value& list)
{
    for (const int type : {urgentNotice, 108, 112, 114, 113, 1, 2})
        for (std::size_t at = 0; at < list.size(); ++at)
            if (list[at]["type"].integer() == type)
                return static_cast<int>(at);
    return list.empty() ? -1 : 0;
}

// Removes the oldest news if too many are waiting, for example because the window was minimized for hours. Otherwise,
// news that is long out of date would be shown for many minutes. Urgent notices stay.
void noticeModule::removeOutdated(const Value& list)
{
    constexpr std::size_t maxWaiting = 10;
    std::size_t oldest = 0; // the index of the oldest news that may be removed
    while (list.size() > maxWaiting && oldest < list.size()) {
        if (list[oldest]["type"].integer() == urgentNotice)
            ++oldest;
        else
            list.removeAt(oldest);
    }
}

std::vector<noticeModule::Segment> noticeModule::AnalyGuangBo(const Value& record)
{
    const auto text = [&record](const char* field) { return record[field].toText(); };
    const auto type = record["type"].integer();
    const Segment name{text("name"), qualityColourOf(record)}, congratulations{"恭喜玩家", white};
    const auto news = [&](const char* action, std::string subject, Colour colour) {
        return std::vector<Segment>{congratulations, name, {action, white}, {std::move(subject), colour}};
    };
    switch (type) {
    case 1:
    case 2: return {{"系统公告:", red}, {text("mess"), white}};
    case 100: return news("VIP等级升至", text("Lev") + "级", yellow);
    case 101: return news("在热点抽卡中获得了", text("RoleName"), orange);
    case 102: return news("获得了", text("HeroName"), orange);
    case 103: return {congratulations, name, {"完成了", white}, {text("RoleName"), orange}, {"成就", white}};
    case 104: return news("打通了", "普通地下城", blue);
    case 105: return news("打通了", "英雄地下城", purple);
    case 106: return news("打通了", "精英地下城", gold);
    case 107: return news("成功幻化", text("HuanHuaName"), gold);
    case 108: return news("成功击杀", text("BossName"), gold);
    case 109: return news("成功打通", "龙眠神殿", yellow);
    case 110: return {{"恭喜", white}, {text("name") + "公会", yellow}, {"等级提升到", white}, {text("Lev") + "级", yellow}};
    case 112:
    case 113:
        return {{"土豪!", {255, 120, 0}}, name, {"发放了一个", white},
            {text("objeName"), type == 112 ? purple : yellow}, {",大家快来抢啊!谢谢老板！！！", white}};
    case 114:
        return {{"世界Boss活动", orange}, {"开启还有", white}, {format("%d", record["time"].integer()), yellow},
            {record["time"].integer() == 1 ? "分钟！快来迎战传说级BOSS吧！" : "分钟！传说级英雄等待你的到来！", yellow}};
    case 115:
    case 116: {
        std::vector<Segment> segments{congratulations, name};
        if (record["ZhuJue"].integer() == 0) {
            segments.push_back({"成功把", white});
            segments.push_back({text("HeroName"), yellow});
        }
        segments.push_back({type == 115 ? "进阶成" : "突破成", white});
        if (type == 115)
            segments.push_back({gCon.qualityStageOfName(record["NewQualityLv"].integer(), record["NewStage"].integer()),
                qualityColourOf(record, "NewQualityLv")});
        else
            segments.push_back({"金色英雄", yellow});
        return segments;
    }
    case urgentNotice: return {{"紧急公告:", red}, {text("mess"), red}};
    default: return {};
    }
}

void noticeModule::init(Node& scene)
{
    if (strip_)
        return;
    strip_ = widgetLayout("ui_main/n_guangboui");
    strip_->setVisible(false);
    scene.add(strip_, LOCAL_NOTICE_BOARD + 1);
    startOverlapChecks();
    UpdateGuangBo();
}

void noticeModule::startOverlapChecks()
{
    strip_->cancel(overlapTimer_);
    overlapTimer_ = strip_->every(checkInterval, [this] { hideBehindBoxes(); });
}

// Hides the news strip and pauses its text while a box, a celebration or a story is shown.
void noticeModule::hideBehindBoxes()
{
    const Node* const front = sceneFun.frontPanel();
    const bool behind = plotEventFunc.getCurrentPlotEvent() || (front && front->z() > LOCAL_ZORDER_BASE_UI);
    strip_->setOpacity(behind ? 0 : 255);
    if (text_ && strip_->visible() && !behind)
        avoidOverlap();
    if (text_)
        text_->setPaused(behind);
}

// Moves the news strip if it has covered something in the screen's upper bar for a second. If there is no room left,
// hides the strip until the player opens another screen. Loot that flies through the bar does not move the strip.
void noticeModule::avoidOverlap()
{
    if (strip_->parent()->name() == "mainScene")
        return;
    const auto [from, to] = freeRangeInBar(*strip_);
    const double halfWidth = strip_->width() * strip_->scaleX() / 2;
    const bool overlaps = strip_->x() - halfWidth < from - 1 || strip_->x() + halfWidth > to + 1;
    overlapSeconds_ = overlaps ? overlapSeconds_ + checkInterval : 0;
    if (overlapSeconds_ < 1)
        return;
    if (!mustWait())
        return place();
    strip_->setVisible(false);
    text_->stopActions();
}

void noticeModule::switchToNewScene(Node& scene)
{
    init(scene);
    if (strip_->parent() == &scene)
        return;
    strip_->moveInto(scene);
    startOverlapChecks();
    // The animations of the news strip and its text may have stopped when the old screen was left, so they are started
    // again.
    strip_->stopActions();
    if (text_)
        text_->stopActions();
    strip_->setVisible(false);
    strip_->run(sequence({delay(enterSeconds), [this] {
                              if (!text_)
                                  return UpdateGuangBo();
                              if (mustWait())
                                  return;
                              place();
                              strip_->setVisible(true);
                              scroll();
                          }}));
}

void noticeModule::place()
{
    constexpr double distanceInCity = 114, distanceInBar = 30, maxWidth = 640, inset = 16;
    const Rect band = screen::visibleBand();
    const bool city = strip_->parent()->name() == "mainScene";
    const auto [from, to] = city ? std::pair(0.0, 2 * 640.0) : freeRangeInBar(*strip_);
    const double barScale = band.height / designHeight, scale = city ? 1 : 0.8 * barScale;
    const double width = std::min(maxWidth, (to - from) / scale);
    Node &ground = child(*strip_, "bj"), &window = child(ground, "text");
    strip_->setScale(scale);
    strip_->setSize(width, strip_->height());
    ground.setSize(width, ground.height());
    window.setSize(width - 2 * inset, window.height());
    strip_->setPosition((from + to) / 2, band.top() - (city ? distanceInCity : distanceInBar * barScale));
}

// Returns whether news must wait, because the screen has no room for the news strip.
bool noticeModule::mustWait() const
{
    constexpr double minWidth = 150;
    const auto [from, to] = freeRangeInBar(*strip_);
    return strip_->parent()->name() != "mainScene" && to - from < minWidth;
}

void noticeModule::UpdateGuangBo()
{
    removeOutdated(gGuangBoList);
    const int index = mustWait() ? -1 : next(gGuangBoList);
    if (index < 0)
        return strip_->run(sequence({delay(pollSeconds), [this] { UpdateGuangBo(); }}));
    const Value record = gGuangBoList[index];
    gGuangBoList.removeAt(static_cast<std::size_t>(index));
    show(record);
}

void noticeModule::show(const Value& record)
{
    Node& window = child(child(*strip_, "bj"), "text");
    text_ = make<Node>();
    double width = 0;
    for (const Segment& segment : AnalyGuangBo(record)) {
        Label& label = text_->create<Label>(segment.text, 24, segment.colour);
        label.setOutline(2, {0, 0, 0});
        label.setAnchor(0, 0);
        label.setPosition(width, 9);
        width += label.width();
    }
    place();
    strip_->setVisible(width > 0); // news of an unknown type has no text, so nothing is shown
    text_->setPosition(window.width(), 0);
    window.add(text_);
    const Ref<SP> shine = SP::create("ui_0501");
    shine->setAnchor(0, 0);
    shine->setAnimation(0, "4", true);
    shine->onComplete([shine = shine.get()] { REMOVE(*shine); });
    strip_->add(shine);
    distance_ = window.width() + width;
    scroll();
}

// Scrolls the text from its current position to the end. `scrollSeconds` is the time for the complete distance, so the
// remaining distance takes less.
void noticeModule::scroll()
{
    const double left = text_->x() + distance_ - child(child(*strip_, "bj"), "text").width();
    text_->stopActions();
    text_->run(sequence({moveBy(scrollSeconds * left / distance_, {-left, 0}), [this] { finish(); }}));
}

void noticeModule::finish()
{
    if (text_)
        text_->remove();
    text_.reset();
    strip_->setVisible(false);
    strip_->run(call([this] { UpdateGuangBo(); }));
}

// Removes all news when the player signs out.
void noticeModule::clearNews()
{
    gGuangBoList = Value::list();
    if (!strip_)
        return;
    strip_->stopActions();
    finish();
}
const ClearedAtSignOut clearedAtSignOut([] { gNotice.clearNews(); });

// --- boards ---

namespace {

void fillBoard(const Node& board, const char* label, std::string_view text, double width, double minHeight)
{
    if (text.empty())
        text = "今天没有新公告，安心赶路吧。";
    ScrollView& view = child<ScrollView>(board, "ScrollView_1");
    Label& content = child<Label>(view, label);
    content.setBox({width, 0});
    content.setText(text);
    // The area is at least as high as the view. Otherwise, a short text would not start at the top.
    const double height = std::max({minHeight, content.height(), view.height()});
    view.setInnerSize({width, height});
    content.setAnchor(0, 1);
    content.setPosition(0, height);
    view.jumpToTop();
}

} // namespace

notice_board::notice_board(Node* scene) : baseUI("ui_common/l_notice_board", scene)
{
    Node& base = getChildByName("PanelBase");
    closedBy(base, {"ButtonSure"});
    onClosed([] { gTime.registerEvent("showSevenDay", "mainScene"); });
    showScaleEffect(&base);
}
void notice_board::setContent(std::string_view text)
{
    fillBoard(getChildByName("PanelBase"), "Text_content", text, 600, 300);
}

const screens::Registered<gonggao> registered("gonggao");

gonggao::gonggao(Node* scene, const Value& text) : baseUI("ui_common/l_GongGao", scene)
{
    Node& base = getChildByName("bg_sp");
    closedBy(base, {"Button"});
    child<Widget>(base, "Panel_3").onTap([] { BUTTON_SOUND(); });
    fillBoard(base, "Text_1", text.view(), 430, 210);
    showScaleEffect(&base);
}

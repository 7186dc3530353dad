#include "tools/commontools.h"

#include "common/gfun.h"
#include "common/richtext.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/json.h"
#include "base/utf8.h"
#include "engine/director.h"
#include "engine/files.h"
#include "native/device.h"

#include <cstdio>

// --- files ---

Value readWriteScript(std::string_view fileName)
{
    const std::string path = files::writableFolder() + std::string(fileName);
    const auto text = staysInside(fileName) ? readFile(path) : std::nullopt;
    if (!text || text->empty())
        return {};
    const Value value = readJson(*text, fileName);
    if (value.missing())
        setAside(path);
    return value;
}

bool saveWriteScript(std::string_view fileName, const Value& value)
{
    return staysInside(fileName) && writeFile(files::writableFolder() + std::string(fileName), writeJson(value));
}

void removeScriptFile(std::string_view fileName)
{
    if (staysInside(fileName))
        std::remove((files::writableFolder() + std::string(fileName)).c_str());
}

// --- texts ---

std::vector<std::string> split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> pieces;
    if (separator.empty())
        return text.empty() ? pieces : std::vector{std::string(text)};
    if (text.starts_with(separator))
        text.remove_prefix(separator.size());
    for (std::size_t at; (at = text.find(separator)) != std::string_view::npos; text.remove_prefix(at + separator.size()))
        pieces.emplace_back(text.substr(0, at));
    if (!text.empty())
        pieces.emplace_back(text);
    return pieces;
}

namespace {

int hexadecimal(char c) { return c >= '0' && c <= '9' ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1; }

std::string decoded(std::string_view text)
{
    std::string made;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const int high = at + 2 < text.size() ? hexadecimal(text[at + 1]) : -1, low = at + 2 < text.size() ? hexadecimal(text[at + 2]) : -1;
        if (text[at] == '%' && high >= 0 && low >= 0)
            made += static_cast<char>(high * 16 + low), at += 2;
        else
            made += text[at] == '+' ? ' ' : text[at];
    }
    return made;
}

} // namespace

Value formatURL(std::string_view text)
{
    const Value pairs = Value::record();
    for (const std::string& pair : split(text, "&")) {
        const auto middle = pair.find('=');
        if (middle != std::string::npos && middle > 0 && middle + 1 < pair.size())
            pairs.set(decoded(std::string_view(pair).substr(0, middle)), decoded(std::string_view(pair).substr(middle + 1)));
    }
    return pairs;
}

std::size_t getUtf8Len(std::string_view text) { return utf8::length(text); }

std::vector<std::string> utf8ToUchar(std::string_view text)
{
    std::vector<std::string> characters;
    while (!text.empty())
        utf8::append(characters.emplace_back(), utf8::take(text));
    return characters;
}

bool checkSpecialChar(std::string_view text)
{
    while (!text.empty()) {
        const char32_t c = utf8::take(text);
        const bool plain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= 0x4E00 && c <= 0x9FA5);
        if (!plain)
            return true;
    }
    return false;
}

std::string printTable(const Value& value) { return writeJson(value, true); }

double GetTimeByDate(std::string_view text) { return native::convert_string_to_time_t(text, TimeUtil::zoneHours); }

double createUnique()
{
    static double last = 0;
    return last = std::max(std::floor(clock::wall()), last + 1);
}

// --- the game's data ---

Value GET_CALL_ROLE_DATA(const Value& roleId, bool owned)
{
    const Value row = cfg("rolelist", roleId);
    Value hero = owned ? sMercenaryData.getItemByMember("id", roleId.id()) : Value();
    if (hero.missing())
        hero = Value::record({{"Lev", 0}, {"QualityLv", row["qualityLv"]}, {"Star", row["initStar"]}, {"Rarity", row["rarity"]}});
    return Value::record({{"jsonData", row}, {"data", hero}, {"isGoBattble", 0}});
}

bool isMainRoleById(const Value& roleId) { return cfg("rolelist", roleId)["createValue"].integer() == 2; }

Value getGlyphsDataByIdAndStage(const Value& idNum, const Value& stage)
{
    for (const Value& row : cfg("glyphs").items())
        if (row["idNum"].id() == idNum.id() && row["stage"].id() == stage.id()) // a table leaves a 0 out
            return row;
    return {};
}

double getGoblinCurrencyByType(const Value& type)
{
    constexpr int evolveStones = 10000;
    const Value held = gROLEDATA["DataBuff"]["Goblin"];
    if (!held.isRecord())
        return 0;
    return type.id() == evolveStones ? gPLAYER.getEvolveStoneCount() : held[type].number();
}

bool isCurrPveEmbattle(const Value& uid) { return sPVEEmbattle.indexOf(uid) >= 0; }

richText& createFontForNode(Node& parent, std::string_view text, double interval, std::function<void()> done)
{
    const Ref<richText> made = richText::create(35, {}, {1066.67, 650}, 13);
    made->setStringWithKeyword(text);
    made->enableOutline({0, 0, 0}, 2);
    made->setAnchor(0.5, 0.5);
    made->setPosition(canvasSize.width / 2, canvasSize.height / 4);
    made->showOneByOne(interval, std::move(done));
    return parent.add(made, LOCAL_ZORDER_SCENE_UI_TOP);
}

void payCallback(const Value& payment) { gFun.charge->setPayBuff(payment); }
void disposeGame() { gFun.task->dispose(); }

// --- time ---

double getTimeFromOpenServerTimeToNow() { return gTime.getServerTime() - gTime.getOpenServerTime(); }
double getTimeFromOpenServerTimeOclockToNow() { return gTime.getServerTime() - gTime.getOpenServerTimeFromZeroClock(); }
int daySumFromTimeToNowForServer(double time) { return static_cast<int>(std::ceil((gTime.getServerTime() - time) / TimeUtil::day)); }
int daySumFromTimeToNow(double time) { return static_cast<int>(std::ceil((std::floor(clock::wall()) - time) / TimeUtil::day)); }

std::string formatDateToYMD(double time)
{
    const TimeUtil::Date date = TimeUtil::dateOf(time > 0 ? time : clock::wall());
    return format("%d/%02d/%02d", date.year, date.month, date.day);
}

std::vector<std::string> formatDateToArray(double time) { return split(formatDateToYMD(time), "/"); }

int getWeekDay(double time) { return TimeUtil::dateOf(time > 0 ? time : gTime.getServerTime()).wday; }
int getCurrWeek(double time) { return TimeUtil::weekOfYear(time > 0 ? time : gTime.getServerTime()) + 1; }

bool isGuoQing()
{
    const TimeUtil::Date today = TimeUtil::dateOf(gTime.getServerTime());
    return today.year == 2016 && ((today.month == 9 && today.day == 30) || (today.month == 10 && today.day <= 7));
}

Node::Timer performWithDelayGlobal(std::function<void()> function, double delay)
{
    return function ? director().after(delay, std::move(function)) : 0;
}
Node::Timer performWithDelayForever(std::function<void()> function, double interval) { return director().every(interval, std::move(function)); }
void unscheduleGlobal(Node::Timer timer) { director().cancel(timer); }

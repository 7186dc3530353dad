/*
 * Turns the player's amounts before and after a request into income and expenses of each currency.
 * The same position means the same currency in `currencies`, in `accounts_` and in a list from
 * amounts(), so the order of that table ties them together. A day runs from startDay() through the
 * calls of recordChanges() to endDay(), which files it for printBalance(). The text functions read
 * the running day, so they must be called before the next startDay() clears it.
 */
#include "month/ledger.h"

#include "rules/itemid.h"

#include "base/format.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

struct Currency {
    std::int64_t item;
    const char* name;
};
// All currencies, and items that players collect in large numbers.
constexpr Currency currencies[] = {{ItemId::Gold, "gold"}, {ItemId::Diamonds, "diamonds"}, {ItemId::Essence, "essence"},
    {ItemId::EvolveStones, "evolve stones"}, {ItemId::Dust, "dust"}, {ItemId::Stamina, "stamina"},
    {ItemId::Relics, "relics"}, {ItemId::Honour, "honour"}, {ItemId::DragonCoins, "dragon coins"},
    {ItemId::Fragments, "old fragments"}, {ItemId::CraftsmanPoints, "craftsman points"},
    {ItemId::AdvanceStone, "advance stones"}, {54, "power essence"}, {59, "mana"}, {70, "breaking stones"},
    {160, "rune dust"}, {173, "gods' tears"}, {1332001, "summons"}, {121003, "ore"}};

// Negated totals sort with the largest first, and equal totals follow the order of their names.
// Totals of 50, 200 and 120 become -200, -120 and -50, and are printed as 200, 120, 50. An empty
// map prints nothing, not even the heading.
void printLargest(const char* heading, const std::map<std::string, double>& totals)
{
    constexpr std::size_t maxShown = 4;
    std::vector<std::pair<double, std::string_view>> all;
    for (const auto& [name, total] : totals)
        all.emplace_back(-total, name);
    std::ranges::sort(all);
    for (std::size_t at = 0; at < std::min(maxShown, all.size()); ++at)
        std::printf("%s %s %.0f", at ? "," : heading, std::string(all[at].second).c_str(), -all[at].first);
}

} // namespace

Ledger::Ledger(const server::Player& player) : player_(player), accounts_(std::size(currencies)) {}

std::vector<double> Ledger::amounts() const
{
    // The zeros keep the list at full length before the role exists, so recordChanges() can
    // compare by position and counts what a new role starts with as income.
    std::vector<double> all;
    for (const Currency& currency : currencies)
        all.push_back(player_.record.isRecord() ? player_.amountOf(currency.item) : 0);
    return all;
}

void Ledger::recordChanges(const std::vector<double>& before, const std::string& activity, Command request)
{
    const std::vector<double> after = amounts();
    for (std::size_t at = 0; at < accounts_.size(); ++at) {
        // Only the net change of a request is visible: one that brings 500 and costs 200 counts as
        // 300 earned.
        const double change = after[at] - before[at];
        if (change == 0)
            continue;
        Account& account = accounts_[at];
        if (activity == "gifts")
            gifts_[currencies[at].name] += change;
        if (change > 0) {
            account.today.earned += change;
            account.sources[activity.empty() ? "chests" : activity] += change;
        } else {
            // `change` is negative here, so subtracting it adds to the expenses: -200 raises
            // `spent` by 200.
            account.today.spent -= change;
            account.uses[commandName(request)] -= change;
            if (currencies[at].item == ItemId::Gold)
                goldSpent_[commandName(request)] -= change;
        }
    }
}

void Ledger::startDay()
{
    // `sources`, `uses` and `pastDays` stay, because they cover the whole simulation.
    for (Account& account : accounts_)
        account.today = {};
    goldSpent_.clear();
    gifts_.clear();
}

void Ledger::endDay()
{
    const std::vector<double> now = amounts();
    for (std::size_t at = 0; at < accounts_.size(); ++at) {
        accounts_[at].today.amountAtEnd = now[at];
        accounts_[at].pastDays.push_back(accounts_[at].today);
    }
}

std::string Ledger::changeOf(std::int64_t currency) const
{
    // Works only for an item in `currencies`, whose position there is also the index of its
    // account.
    const auto at = std::ranges::find(currencies, currency, &Currency::item) - std::begin(currencies);
    const Day& today = accounts_[static_cast<std::size_t>(at)].today;
    return base::format("+%.0f -%.0f", today.earned, today.spent);
}

std::string Ledger::amountsAndChanges() const
{
    std::string all;
    for (const auto& [item, name] : currencies)
        all += base::format(" %.0f %s (%s),", player_.amountOf(item), name, changeOf(item));
    return all;
}

std::string Ledger::goldSpent() const { return listOf(goldSpent_); }
std::string Ledger::gifts() const { return listOf(gifts_); }

void Ledger::printBalance() const
{
    constexpr std::size_t week = 7, dayStep = 3;
    std::printf("%16s %9s %9s | amount after every third day\n", "a day", "in", "out");
    for (std::size_t currency = 0; currency < accounts_.size(); ++currency) {
        const Account& account = accounts_[currency];
        const std::vector<Day>& days = account.pastDays;
        // After 4 days the average covers those 4 days; after 10 days it covers the indexes 3 to
        // 9. At least one day must have ended, because the averages divide by this number.
        const std::size_t lastDays = std::min(week, days.size());
        double earned = 0, spent = 0;
        for (std::size_t at = days.size() - lastDays; at < days.size(); ++at)
            earned += days[at].earned, spent += days[at].spent;
        std::printf("%16s %9.0f %9.0f |", currencies[currency].name, earned / static_cast<double>(lastDays),
            spent / static_cast<double>(lastDays));
        // The indexes 2, 5 and 8 are the days 3, 6 and 9.
        for (std::size_t at = dayStep - 1; at < days.size(); at += dayStep)
            std::printf(" %.0f", days[at].amountAtEnd);
        printLargest("; from", account.sources);
        printLargest("; for", account.uses);
        std::printf("\n");
    }
}

std::string listOf(const std::map<std::string, double>& amounts)
{
    std::string all;
    for (const auto& [name, amount] : amounts)
        all += base::format(" %.0f %s,", amount, name);
    return all;
}

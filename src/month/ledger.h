// Records what the simulated player earns and spends, and summarises it for each day and for the whole simulation.
#pragma once

#include "rules/commands.h"
#include "server/player.h"

#include <map>
#include <string>
#include <vector>

class Ledger {
public:
    explicit Ledger(const server::Player& player);

    // Returns how much the player has of each currency. All amounts are 0 before the role exists.
    std::vector<double> amounts() const;
    // Records how the amounts have changed since `before`, the result of amounts() before a request. `activity` is what
    // the player was doing at that time.
    void recordChanges(const std::vector<double>& before, const std::string& activity, Command request);

    void startDay();
    void endDay();

    // Texts about the current day.
    std::string changeOf(std::int64_t currency) const; // the income and the expenses, for example "+500 -200"
    std::string amountsAndChanges() const; // of all currencies
    std::string goldSpent() const; // the gold that each command has cost
    std::string gifts() const; // the amount of each currency that gifts have brought

    // Prints for each currency: the average daily income and expenses in the last week, the amount that the player had
    // after each third day, and the largest sources and uses.
    void printBalance() const;

private:
    struct Day {
        double earned = 0, spent = 0, amountAtEnd = 0;
    };
    struct Account {
        Day today;
        std::vector<Day> pastDays;
        // Totals of the whole simulation: income from each activity, and expenses for each command.
        std::map<std::string, double> sources, uses;
    };
    const server::Player& player_;
    std::vector<Account> accounts_; // one for each currency
    std::map<std::string, double> goldSpent_, gifts_; // totals of the current day
};

// Returns the text " <amount> <name>," for each entry.
std::string listOf(const std::map<std::string, double>& amounts);

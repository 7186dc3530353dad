// The simulated player sends requests to a game server in the same process, advances the clock instead of waiting, and
// counts the results of each day.
#pragma once

#include "enginenames.h"
#include "month/ledger.h"
#include "rules/itemid.h"
#include "server/realm.h"

#include "base/clock.h"

#include <initializer_list>

// The program's options. src/main_month.cpp explains them.
struct MonthOptions {
    std::int64_t role, seed;
    double minutes;
    bool more, fights;
    std::int64_t won, behind;
    bool taps, pays, keeps;
};

// Everything that the report of a day shows, except currencies.
struct DayResults {
    // Battles won and lost, stages won without a battle (swept), and finished tasks.
    int won = 0, lost = 0, swept = 0, finished = 0;
    // Sums: the length of all battles, and the part of the team's health (0 to 1) that was left after each victory.
    double seconds = 0, health = 0;
    std::map<std::string, double> experienceGained, minutes; // for each activity: experience gained, and minutes spent
    std::map<std::string, int> improvements; // number of successful requests, by the label that the report shows
    // The last stage for which the team was too weak, the last piece of equipment that was missing for a star, and
    // commands that have given the same reward twice.
    std::string stuckAt, missingPiece, claimedTwice;
    int arenaWon = 0, arenaLost = 0;
    double guildPoints = 0; // the player's points in the guild
    std::int64_t worldBossRank = 0; // the player's rank by damage to the world boss
    // Number of battles against the world boss, and the rank that the player would have after only one battle.
    int worldBossFights = 0, rankAfterOneFight = 0;
    // With the option behind=: number of stages that the team has tried without the growth of its last levels, and the
    // stages in which it has lost.
    int fightsWhenBehind = 0;
    std::string lostWhenBehind;
};

class SimulatedPlayer {
public:
    using Fields = std::initializer_list<Value::Entry>;

    // Creates a new world, whose files are in `folder`, and a new role in it.
    SimulatedPlayer(const std::string& folder, const MonthOptions& options);

    const MonthOptions options;

    // --- time, in seconds since 1970 ---
    clock::ManualClock clock{1'766'361'600}; // the simulation begins on a Monday at 8:00 in the game's time zone
    void waitUntil(double time); // advances the clock; does nothing if this time has passed
    // Returns the current time, without all seconds that were excluded. The program excludes battles that only the
    // option behind= needs, because a real player doesn't play them.
    double playerTime() const { return clock::wall() - excludedSeconds_; }
    void excludeSeconds(double seconds) { excludedSeconds_ += seconds; }
    double sessionEnd = 0; // activities stop when playerTime() reaches this time
    bool isSessionOver() const { return playerTime() >= sessionEnd; }

    // --- the game server, and the player's record on it ---
    server::Realm realm;
    server::Player onServer{realm, realm.accounts.create("month", "secret")};
    Value role() const { return onServer.role(); }
    Value buff() const { return onServer.buff(); }
    Value hero(const Value& uid) const { return onServer.hero(uid); } // the main role if `uid` is ""
    std::int64_t level() const { return onServer.level(); }
    double amountOf(const Value& item) const { return onServer.amountOf(item); }
    bool isUnlocked(int system) const; // takes one of OPEN_SYSTEM_LEVEL_TYPE

    // --- requests; all functions return the reply, or whether the server has accepted the request ---
    Value send(Command command, Fields fields = {});
    // Sends a request for which a real player needs no time, for example because a button is held.
    Value sendWithoutDelay(Command command, Fields fields = {});
    Value sendWithoutDelay(const Value& request);
    // Counts a successful request under this label in the day's report.
    bool countIfSuccessful(const char* label, const Value& reply);
    bool sendAndCount(const char* label, Command command, Fields fields = {});
    // Buys something for diamonds, unless the player has fewer than `reserve`.
    bool buy(const char* label, Command command, Fields fields = {}, double reserve = 300);

    // --- the client's copy of the record ---
    void signIn();
    // Copies the role's data from the server to the client if they have changed, because the client's functions read
    // the client's copy.
    void copyRoleToClient();
    // Gives the client another record, until the next call of copyRoleToClient().
    void replaceClientCopy(const Value& record);
    // Returns the uids of the strongest heroes, as many as the line-up has places for.
    Value lineUp();

    // --- the report of the day ---
    void startDay();
    // Adds `times` to the number that the report shows under this label.
    void count(const std::string& label, int times = 1) { today.improvements[label] += times; }
    DayResults today;
    Ledger ledger{onServer};

private:
    friend class Activity;
    double excludedSeconds_ = 0;
    bool isRoleChanged_ = true; // whether the client's copy of the record is older than the server's
    int lastSerialNumber_ = 0;
    std::string activity_; // what the player is doing; empty between two activities
};

// While an object of this class exists, the report counts the player's time, income and experience for this activity.
class Activity {
public:
    Activity(SimulatedPlayer& player, const char* name);
    ~Activity();
    Activity(const Activity&) = delete;
    Activity& operator=(const Activity&) = delete;

private:
    SimulatedPlayer& player_;
    const std::string outerActivity_;
    const double began_ = clock::wall();
};

// Migrations of records that earlier versions of the game have saved. Each migration runs once for each record, in the
// order of their numbers. Features add migrations in their own files. A new migration gets the next free number.
#pragma once

#include <functional>
#include <map>
#include <stdexcept>
#include <string>

namespace base {

template <class Saved> class Migrations {
public:
    void add(int version, std::function<void(Saved)> migration)
    {
        if (version < 1 || !migrations_.emplace(version, std::move(migration)).second)
            throw std::logic_error("cannot add migration " + std::to_string(version)
                + ": the number is taken or below 1, use the next free number");
    }
    // Returns the highest number of a migration. New records are saved with this version, so that no migration runs for
    // them.
    int newestVersion() const
    {
        const int last = migrations_.empty() ? 0 : migrations_.rbegin()->first;
        // The numbers of the migrations must have no gaps. If a migration was later added in a gap, it would not run
        // for records that already have a higher version.
        if (static_cast<std::size_t>(last) != migrations_.size())
            throw std::logic_error("the last migration is " + std::to_string(last) + ", but a lower number is missing");
        return last;
    }
    // Runs all migrations that are newer than the record. `version` is the version with which the record was saved.
    void run(int version, Saved saved) const
    {
        for (auto migration = migrations_.upper_bound(version); migration != migrations_.end(); ++migration)
            migration->second(saved);
    }

private:
    std::map<int, std::function<void(Saved)>> migrations_;
};

} // namespace base

// Migrations of records that earlier versions of the game have saved. In the code, a migration is called a mend. Each
// migration runs once for each record, in the order of their numbers. Features add migrations in their own files. A new
// migration gets the number newestVersion() + 1.
#pragma once

#include <functional>
#include <map>
#include <stdexcept>
#include <string>

namespace base {

template <class Saved> class Migrations {
public:
    void add(int version, std::function<void(Saved)> mend)
    {
        if (version < 1 || !migrations_.emplace(version, std::move(mend)).second)
            throw std::logic_error("mend " + std::to_string(version) + " is there twice: take the next free number");
    }
    // Returns the number of the last migration. Newly created records are saved with this version.
    int newestVersion() const
    {
        const int last = migrations_.empty() ? 0 : migrations_.rbegin()->first;
        // The numbers must have no gaps. If a migration was later added in a gap, it would not run for records that
        // already have a higher version.
        if (static_cast<std::size_t>(last) != migrations_.size())
            throw std::logic_error("there is a mend " + std::to_string(last) + ", but one before it is missing");
        return last;
    }
    // Runs the migrations that are newer than the record's version.
    void run(int version, Saved saved) const
    {
        for (auto mend = migrations_.upper_bound(version); mend != migrations_.end(); ++mend)
            mend->second(saved);
    }

private:
    std::map<int, std::function<void(Saved)>> migrations_;
};

} // namespace base

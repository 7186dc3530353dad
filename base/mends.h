// What saved records of earlier versions need: each mend runs once for a record, in the order of their numbers.
// Features add theirs in their own files; the next free number is the newest one and one more.
#pragma once

#include <functional>
#include <map>
#include <stdexcept>
#include <string>

namespace base {

template <class Saved> class Mends {
public:
    void add(int version, std::function<void(Saved)> mend)
    {
        if (version < 1 || !mends_.emplace(version, std::move(mend)).second)
            throw std::logic_error("mend " + std::to_string(version) + " is there twice: take the next free number");
    }
    // The version of what is made now.
    int newest() const
    {
        const int last = mends_.empty() ? 0 : mends_.rbegin()->first;
        if (static_cast<std::size_t>(last) != mends_.size()) // one that came later would never run
            throw std::logic_error("there is a mend " + std::to_string(last) + ", but one before it is missing");
        return last;
    }
    // Those that something of this version has not had yet.
    void run(int version, Saved saved) const
    {
        for (auto mend = mends_.upper_bound(version); mend != mends_.end(); ++mend)
            mend->second(saved);
    }

private:
    std::map<int, std::function<void(Saved)>> mends_;
};

} // namespace base

// The files of a server's records, for whoever writes them: one thread at a time.
//
// A record has a file of its own, and beside it one that takes each new state on a line of its own, which takes no time.
// The last whole line counts, until the record's own file is written anew.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace server {

class Disk {
public:
    explicit Disk(std::string folder) : folder_(std::move(folder)) {}

    struct State {
        std::string name, text; // "accounts/1001"
    };
    std::string pathOf(std::string_view name) const { return folder_ + std::string(name) + ".json"; }
    std::string newerThan(std::string_view name) const { return pathOf(name) + ".new"; }

    // New states, kept from here on whatever becomes of this program. False when not all of them were taken: then none is.
    bool add(const std::vector<State>& states);
    // The last state as it shall rest. False when the disk did not take it: then the last one that it took stays.
    bool rest(const State& state);

    // Brings some of what was added so far that a power cut takes it no more; false when nothing is left to do.
    bool sync();

private:
    struct Written {
        std::string text;        // the last line
        std::size_t lines = 0;   // bytes of all of them
        bool unsure = false;     // a power cut may take it
        bool isNewFile = false;
    };
    std::string folder_, synced_; // which record was the last one to be made sure
    std::map<std::string, Written, std::less<>> written_; // since its own file was written
};

} // namespace server

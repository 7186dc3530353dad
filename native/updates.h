// Brings what the game loads by name up to date: tables, layouts, pictures, sounds.
//
// The update service offers index.json, {"version", "files": {path: {"size", "digest"}}}, with a
// signature beside it, and the files. Nothing is installed unless the signature and every digest
// fit; then all of it is, at once, and what is no longer offered goes. An offer with a lower version
// than one that came before, with the same key, counts for nothing. What has been fetched is kept over a break.
#pragma once

#include "base/value.h"
#include "native/web.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

namespace native {

class Updates {
public:
    struct Settings {
        std::vector<std::string> addresses; // tried in turn; each ends with "/"
        std::string key;                    // of the signature, in hexadecimal digits
        std::string folder;                 // where "download/" is; ends with "/"
    };
    explicit Updates(Settings settings);

    enum class State { Idle, Checking, NothingNew, Offered, Loading, Installed, Failed };
    void check();
    void load(); // what is offered
    void stop();
    void deliver() { web_.deliver(); } // once a step

    State state() const { return state_; }
    int files() const { return static_cast<int>(wanted_.size()); }
    double bytes() const { return bytes_; }     // of all that is wanted
    double fetched() const { return std::min(bytes_, fetched_ + static_cast<double>(web_.arriving())); }
    double speed() const;                       // bytes a second
    const base::Value& offer() const { return offer_; } // the signed index; missing before it came

    enum class Fault { None, Unreachable, Forged, Unwritable };
    Fault fault() const { return fault_; }

    static void restore(const std::string& folder); // after a crash in the middle of an installation
    static void clean(const std::string& folder);   // forgets everything that updates brought

private:
    struct File {
        std::string path, digest;
        double size;
    };
    void ask(std::size_t address);
    void takeIndex(const std::string& text, const std::string& signature);
    void next();
    void take(const File& file, const WebReply& reply);
    void install();
    double highestVersion() const;
    void rememberVersion() const;
    void fail(Fault fault, std::string_view why);
    bool has(const std::string& folder, const File& file) const;
    std::vector<std::string> strangers(const std::string& folder) const; // files there that are not offered

    Settings settings_;
    Web web_;
    State state_ = State::Idle;
    Fault fault_ = Fault::None;
    std::string address_, index_;
    base::Value offer_;
    std::vector<File> all_, wanted_;
    std::size_t asked_ = 0, arrived_ = 0;
    double bytes_ = 0, fetched_ = 0, began_ = 0;
    unsigned run_ = 0; // answers to an earlier check do not count
};

std::string hexadecimal(std::string_view bytes);
// What only somebody who knows the key can add to a text.
std::string sealOf(std::string_view text, std::string_view key);
bool isSealed(std::string_view text, std::string_view key, std::string_view seal);
std::string digestOf(std::string_view content); // SHA-256, in hexadecimal digits
std::string digestOfFile(const std::string& path); // "" where it cannot be read

} // namespace native

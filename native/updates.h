// Updates the files that the game loads by name: tables, layouts, pictures and sounds.
//
// The update service provides:
// - index.json, a list of all files: {"version", "files": {path: {"size", "digest"}}}
// - index.sig, the signature of the index
// - files/<path>, the files themselves
//
// An update is installed only if the signature and all digests are correct. All files are installed together, and files
// that are no longer in the index are deleted. An index is ignored if an earlier index with the same key had a higher
// version. If a download is interrupted, the next one continues with the files that are still missing.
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
        std::vector<std::string> addresses; // tried one after another; each ends with "/"
        std::string key;                    // public key for the signature, in hexadecimal digits
        std::string folder;                 // updates are saved in its subfolder "download/"; ends with "/"
    };
    explicit Updates(Settings settings);

    enum class State { Idle, Checking, NothingNew, Offered, Downloading, Installed, Failed };
    void check();
    void download(); // downloads and installs the update that check() has found
    void stop();
    void deliver() { web_.deliver(); } // handles replies of the update service; call it in every step of the main loop

    State state() const { return state_; }
    double totalBytes() const { return totalBytes_; } // size of all files to download
    double fetchedBytes() const { return std::min(totalBytes_, fetchedBytes_ + static_cast<double>(web_.receivedBytes())); }
    double bytesPerSecond() const; // average speed since the start of the download
    const base::Value& offer() const { return offer_; } // content of index.json; a missing value if not received yet

    // Why the state is Failed. Forged: a signature or digest is wrong. Unwritable: a file can't be saved.
    enum class Fault { None, Unreachable, Forged, Unwritable };
    Fault fault() const { return fault_; }

    // The parameter `folder` is the same folder as in Settings.
    static void repairInstallation(const std::string& folder); // completes or undoes an installation after a crash
    static void deleteInstalled(const std::string& folder);    // deletes all files that updates have installed

private:
    struct File {
        std::string path, digest;
        double size;
    };
    void requestIndex(std::size_t address); // `address` is an index in Settings::addresses
    void handleIndex(const std::string& text, const std::string& signature);
    void downloadNext();
    void saveDownloadedFile(const File& file, const WebReply& reply);
    void install();
    double highestVersion() const;
    void saveHighestVersion() const;
    void fail(Fault fault, std::string_view reason);
    bool hasFile(const std::string& folder, const File& file) const;
    // Returns the files in the folder that don't belong to the update, because they are not in its index.
    std::vector<std::string> unlistedFiles(const std::string& folder) const;

    Settings settings_;
    Web web_;
    State state_ = State::Idle;
    Fault fault_ = Fault::None;
    std::string address_, index_; // the address that has replied, and the text of its index.json
    base::Value offer_;
    std::vector<File> indexFiles_, filesToDownload_;
    std::size_t requestedFiles_ = 0, finishedFiles_ = 0;
    double totalBytes_ = 0, fetchedBytes_ = 0, downloadStart_ = 0;
    unsigned checkNumber_ = 0; // number of the current check; replies to earlier checks are ignored
};

std::string hexadecimal(std::string_view bytes);
// Returns a signature (HMAC) of the text, in hexadecimal digits.
std::string hmacOf(std::string_view text, std::string_view key);
bool hmacMatches(std::string_view text, std::string_view key, std::string_view hmac);
std::string digestOf(std::string_view content); // SHA-256, in hexadecimal digits
std::string digestOfFile(const std::string& path); // "" if it can't be read

} // namespace native

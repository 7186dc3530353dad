/*
 * Finds, downloads and installs signed updates. check() gets the index and its signature from the
 * first address that delivers both, and handleIndex() compares the listed digests with the
 * installed files. download() collects the differing files in download.new, and install() adds the
 * unchanged ones and exchanges the folders. `state_` tells which step is running. `checkNumber_`
 * increases with each check, stop and failure, so that replies to earlier requests are ignored.
 */
#include "native/updates.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/number.h"

#include <sodium.h>

#include <cctype>
#include <filesystem>
#include <fstream>
#include <set>

namespace native {

namespace {

constexpr std::size_t maxParallelDownloads = 4, minByteLimit = 1 << 20;
constexpr double maxFileBytes = 512 << 20, minBytesPerSecond = 20e3; // slower downloads are stopped

std::string installedFolder(const std::string& folder) { return folder + "download/"; }
std::string newFolder(const std::string& folder) { return folder + "download.new/"; }
std::string oldFolder(const std::string& folder) { return folder + "download.old/"; }
// Returns the path of the file that contains the highest version that was ever received, and the key of its update
// service. This file remains when the updates themselves are deleted, so that an older version is still refused
// afterwards.
std::string versionFile(const std::string& folder) { return folder + "download.version"; }

// Escapes characters that are allowed in file names, but not in URLs.
std::string urlEncoded(std::string_view path)
{
    // Each byte is escaped separately: a space becomes "%20", and a character of two bytes becomes
    // two escapes. "/" stays, because it separates the folders.
    std::string result;
    for (const char c : path)
        if (std::isalnum(static_cast<unsigned char>(c)) || std::string_view("/-._~").find(c) != std::string_view::npos)
            result += c;
        else
            result += "%" + hexadecimal({&c, 1});
    return result;
}

bool isSignatureValid(std::string_view key, std::string_view signature, std::string_view text)
{
    unsigned char keyBytes[crypto_sign_PUBLICKEYBYTES], bytes[crypto_sign_BYTES];
    std::size_t keyLength = 0, length = 0;
    const auto* signedBytes = reinterpret_cast<const unsigned char*>(text.data());
    // sodium_hex2bin() also succeeds if the text is too short for the array. The lengths are
    // therefore compared, too, or the check would use bytes that were never set.
    return sodium_hex2bin(keyBytes, sizeof keyBytes, key.data(), key.size(), nullptr, &keyLength, nullptr) == 0
        && keyLength == sizeof keyBytes
        && sodium_hex2bin(bytes, sizeof bytes, signature.data(), signature.size(), nullptr, &length, nullptr) == 0
        && length == sizeof bytes
        && crypto_sign_verify_detached(bytes, signedBytes, text.size(), keyBytes) == 0;
}

} // namespace

std::string hexadecimal(std::string_view bytes)
{
    // sodium_bin2hex() also writes a terminating zero, which needs one more byte and is removed
    // afterwards.
    std::string text(bytes.size() * 2 + 1, '\0');
    sodium_bin2hex(text.data(), text.size(), reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    text.pop_back();
    return text;
}

// Returns the SHA-256 digest as 64 lower-case digits. Digests are compared as text, so the index
// must use the same form.
std::string digestOf(std::string_view content)
{
    std::string digest(crypto_hash_sha256_BYTES, '\0');
    crypto_hash_sha256(reinterpret_cast<unsigned char*>(digest.data()),
        reinterpret_cast<const unsigned char*>(content.data()), content.size());
    return hexadecimal(digest);
}

// Reads the file in pieces, because it may be too large for the memory.
std::string digestOfFile(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    std::vector<char> piece(1 << 20);
    crypto_hash_sha256_state state;
    crypto_hash_sha256_init(&state);
    // The last read() usually fails because the piece isn't filled, but its bytes still count. A
    // file of 1.5 MiB gives pieces of 1048576 and 524288 bytes.
    while (file.read(piece.data(), static_cast<std::streamsize>(piece.size())) || file.gcount() > 0)
        crypto_hash_sha256_update(&state, reinterpret_cast<const unsigned char*>(piece.data()),
            static_cast<unsigned long long>(file.gcount()));
    std::string digest(crypto_hash_sha256_BYTES, '\0');
    crypto_hash_sha256_final(&state, reinterpret_cast<unsigned char*>(digest.data()));
    // The end of the file is not reached if it can't be opened or reading fails. The result is
    // then "" instead of the digest of only a part. An empty file does have a digest.
    return file.eof() ? hexadecimal(digest) : "";
}

std::string hmacOf(std::string_view text, std::string_view key)
{
    const auto bytes = [](std::string_view of) { return reinterpret_cast<const unsigned char*>(of.data()); };
    std::string hmac(crypto_auth_hmacsha256_BYTES, '\0');
    crypto_auth_hmacsha256_state state;
    crypto_auth_hmacsha256_init(&state, bytes(key), key.size());
    crypto_auth_hmacsha256_update(&state, bytes(text), text.size());
    crypto_auth_hmacsha256_final(&state, reinterpret_cast<unsigned char*>(hmac.data()));
    return hexadecimal(hmac);
}

bool hmacMatches(std::string_view text, std::string_view key, std::string_view hmac)
{
    const std::string expected = hmacOf(text, key);
    // sodium_memcmp() takes equally long wherever the texts differ, so the time doesn't tell how
    // much of a guess was right. It reads the same number of bytes from both, so the sizes must be
    // compared first.
    return expected.size() == hmac.size() && sodium_memcmp(expected.data(), hmac.data(), expected.size()) == 0;
}

Updates::Updates(Settings settings) : settings_(std::move(settings)) { repairInstallation(settings_.folder); }

// Cleans up after install(), also if the program ended between its two renames. If only
// download.old exists, the old files become the installed ones again. If both folders exist, the
// exchange was completed and the old files are no longer needed.
void Updates::repairInstallation(const std::string& folder)
{
    std::error_code ignored;
    if (!std::filesystem::exists(installedFolder(folder)) && std::filesystem::exists(oldFolder(folder)))
        std::filesystem::rename(oldFolder(folder), installedFolder(folder), ignored);
    std::filesystem::remove_all(oldFolder(folder), ignored);
}

void Updates::deleteInstalled(const std::string& folder)
{
    std::error_code ignored;
    for (const std::string& path : {installedFolder(folder), newFolder(folder), oldFolder(folder)})
        std::filesystem::remove_all(path, ignored);
}

void Updates::stop()
{
    // Makes the callbacks of running requests return without effect. Files that are already in
    // download.new stay there for the next attempt.
    ++checkNumber_;
    state_ = State::Idle;
}

void Updates::fail(Fault fault, std::string_view reason)
{
    // Other downloads may still be running. Their replies are ignored from now on, so they can
    // neither continue the update nor replace the first fault.
    ++checkNumber_;
    fault_ = fault;
    base::logError("the update failed: %s", reason);
    state_ = State::Failed;
}

// Assumes at least 0.1 seconds, which avoids a division by zero right after the start.
double Updates::bytesPerSecond() const { return fetchedBytes() / std::max(0.1, base::clock::monotonic() - downloadStart_); }

// --- checking for an update ---

void Updates::check()
{
    ++checkNumber_;
    state_ = State::Checking;
    fault_ = Fault::None;
    offer_ = {};
    indexFiles_.clear();
    filesToDownload_.clear();
    totalBytes_ = fetchedBytes_ = 0;
    requestIndex(0);
}

// Tries the addresses in order, calling itself with the next one when the index or the signature
// can't be fetched. `address_` keeps the one that worked, and download() gets the files from
// there.
void Updates::requestIndex(std::size_t address)
{
    if (address >= settings_.addresses.size())
        return fail(Fault::Unreachable, "no update service has replied");
    address_ = settings_.addresses[address];
    web_.get(address_ + "index.json", [=, this, number = checkNumber_](const WebReply& index) {
        if (number != checkNumber_)
            return;
        if (!index.good())
            return requestIndex(address + 1);
        // The copying capture also keeps a copy of `index`, whose text is needed when the
        // signature arrives.
        web_.get(address_ + "index.sig", [=, this](const WebReply& signature) {
            if (number == checkNumber_)
                signature.good() ? handleIndex(index.body, signature.body) : requestIndex(address + 1);
        });
    });
}

void Updates::handleIndex(const std::string& text, const std::string& signature)
{
    // Nothing from the text is used before this check, not even the version.
    if (!isSignatureValid(settings_.key, signature, text))
        return fail(Fault::Forged, "the signature of the index is not valid");
    const base::Value index = base::readJson(text, "the index of an update");
    // Only lower versions are refused. If the highest version is 7, an index with 6 is ignored,
    // but 7 is compared again, which finds installed files that are missing or damaged.
    if (const double highest = highestVersion(); index["version"].number() < highest) {
        base::logWarning("ignored the update to version %s, because version %s has been offered before",
            index["version"], highest);
        offer_ = index;
        state_ = State::NothingNew;
        return;
    }
    for (const auto& [path, file] : index["files"].fields()) {
        // The paths are later appended to folder names, so one that leaves the folder must be
        // refused before any file is touched.
        if (!base::isSafeRelativePath(path.view()))
            return fail(Fault::Forged, "the index contains a file name that is not allowed: " + path.text());
        indexFiles_.push_back({path.text(), file["digest"].text(), file["size"].number()});
        if (!hasFile(installedFolder(settings_.folder), indexFiles_.back()))
            filesToDownload_.push_back(indexFiles_.back());
    }
    for (const File& file : filesToDownload_)
        totalBytes_ += file.size;
    index_ = text;
    offer_ = index;
    // If files are missing, the update waits for download(). If there are only superfluous files,
    // it is installed at once, because everything needed is already on this machine. Otherwise
    // only the version has to be remembered.
    if (!filesToDownload_.empty())
        state_ = State::Offered;
    else if (!unlistedFiles(installedFolder(settings_.folder)).empty())
        install();
    else {
        saveHighestVersion();
        state_ = State::NothingNew;
    }
}

// Returns the highest version that was ever received. Returns 0 if this version belongs to another key, because each
// update service has its own key and its own version numbers.
double Updates::highestVersion() const
{
    const std::string saved = base::readFile(versionFile(settings_.folder)).value_or("");
    // The file contains the version, a space and the key. "12 abc" gives 12 if the key is "abc",
    // and 0 for any other key. A version without a key counts for every service.
    const std::size_t end = std::min(saved.find(' '), saved.size());
    const bool belongsToKey = end == saved.size() || saved.substr(end + 1) == settings_.key;
    return belongsToKey ? base::parseNumber(saved.substr(0, end)).value_or(0) : 0;
}

void Updates::saveHighestVersion() const
{
    // The saved version never decreases for the same key. For another key, highestVersion() is 0,
    // so that any version above 0 replaces the entry.
    if (const base::Value version = offer_["version"]; version.number() > highestVersion())
        base::writeFile(versionFile(settings_.folder), version.toText() + " " + settings_.key);
}

// Reads the whole file each time. A missing file gives "" as its digest.
bool Updates::hasFile(const std::string& folder, const File& file) const
{
    return digestOfFile(folder + file.path) == file.digest;
}

std::vector<std::string> Updates::unlistedFiles(const std::string& folder) const
{
    // install() itself writes index.json, so this file counts as listed although the index doesn't
    // name it. The set refers to the texts in `indexFiles_` without copying them.
    std::set<std::string_view> listed{"index.json"};
    for (const File& file : indexFiles_)
        listed.insert(file.path);
    std::vector<std::string> found;
    std::error_code ignored;
    // With an error code, a missing folder gives no entries instead of an exception, as before the
    // first installation.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, ignored))
        if (std::string path = entry.path().lexically_relative(folder).generic_string();
            !entry.is_directory() && !listed.contains(path))
            found.push_back(std::move(path));
    return found;
}

// --- downloading and installing ---

void Updates::download()
{
    if (state_ != State::Offered)
        return;
    state_ = State::Downloading;
    downloadStart_ = base::clock::monotonic();
    requestedFiles_ = finishedFiles_ = 0;
    // Starts up to four chains. Each saved file calls downloadNext() again, so the number of
    // simultaneous downloads doesn't grow.
    for (std::size_t count = 0; count < maxParallelDownloads; ++count)
        downloadNext();
}

void Updates::downloadNext()
{
    // If all files were already there, the first of the four calls in download() has installed the
    // update, and the others end here.
    if (state_ != State::Downloading)
        return;
    // Skips files that were already downloaded by an earlier attempt.
    while (requestedFiles_ < filesToDownload_.size()
        && hasFile(newFolder(settings_.folder), filesToDownload_[requestedFiles_])) {
        fetchedBytes_ += filesToDownload_[requestedFiles_++].size;
        ++finishedFiles_;
    }
    // `requestedFiles_` includes running downloads, while `finishedFiles_` counts only saved or
    // skipped files. With three files, the fourth call finds 3 requested but 0 finished and
    // returns below. The call after the third file is saved finds 3 finished and installs.
    if (finishedFiles_ == filesToDownload_.size())
        return install();
    if (requestedFiles_ == filesToDownload_.size())
        return;
    // A copy, because check() may clear the list while the download is running.
    const File file = filesToDownload_[requestedFiles_++];
    // The time limit grows with the size: 10,000,000 bytes get 60 + 500 = 560 seconds. The reply
    // may have at least 1 MiB, and more only if the index says so, up to 512 MiB. The size is
    // limited before the conversion, because a negative or huge number can't be converted to an
    // integer.
    web_.get(address_ + "files/" + urlEncoded(file.path),
        [this, file, number = checkNumber_](const WebReply& reply) {
            if (number == checkNumber_)
                saveDownloadedFile(file, reply);
        },
        {.seconds = 60 + file.size / minBytesPerSecond,
            .bytes = std::max(minByteLimit, static_cast<std::size_t>(std::clamp(file.size, 0.0, maxFileBytes)))});
}

void Updates::saveDownloadedFile(const File& file, const WebReply& reply)
{
    if (!reply.good()) {
        const std::string reason = reply.error.empty() ? "HTTP status " + std::to_string(reply.status) : reply.error;
        return fail(Fault::Unreachable, "cannot download " + file.path + ": " + reason);
    }
    // Checked before writing, so that a wrong reply leaves nothing in download.new.
    if (digestOf(reply.body) != file.digest)
        return fail(Fault::Forged, file.path + " does not have the digest in the index");
    if (!base::writeFile(newFolder(settings_.folder) + file.path, reply.body))
        return fail(Fault::Unwritable, "cannot save " + file.path);
    fetchedBytes_ += file.size;
    ++finishedFiles_;
    downloadNext();
}

// Installs the update. Copies all unchanged files to the folder with the downloaded files, and then uses this folder
// instead of the old one.
void Updates::install()
{
    const std::string installed = installedFolder(settings_.folder), updated = newFolder(settings_.folder);
    std::error_code error;
    for (const File& file : indexFiles_) {
        if (hasFile(updated, file))
            continue;
        // copy_file() doesn't create folders. An error here isn't checked separately, because
        // copying then fails as well.
        std::filesystem::create_directories(std::filesystem::path(updated + file.path).parent_path(), error);
        if (!std::filesystem::copy_file(installed + file.path, updated + file.path,
                std::filesystem::copy_options::overwrite_existing, error))
            return fail(Fault::Unwritable,
                "cannot copy " + file.path + " from the installed files: " + error.message());
    }
    for (const std::string& path : unlistedFiles(updated)) // left over from an earlier download that was not completed
        if (!std::filesystem::remove(updated + path, error))
            return fail(Fault::Unwritable, "cannot delete " + updated + path + ": " + error.message());
    // Saves exactly the text whose signature was checked, not a newly written form of it.
    if (!base::writeFile(updated + "index.json", index_))
        return fail(Fault::Unwritable, "cannot save the index");
    // A folder can't be renamed to one that still has files, so the installed folder must move
    // away first. At the first installation there is none, and only the second rename is needed.
    if (std::filesystem::exists(installed))
        std::filesystem::rename(installed, oldFolder(settings_.folder), error);
    if (!error)
        std::filesystem::rename(updated, installed, error);
    // Deletes the old files after a success, or brings them back if the second rename failed.
    // `error` still holds the cause afterwards.
    repairInstallation(settings_.folder);
    if (error)
        return fail(Fault::Unwritable, "cannot replace the folder " + installed + ": " + error.message());
    // Saved only after the exchange, so that a version that could not be installed doesn't block
    // lower ones.
    saveHighestVersion();
    state_ = State::Installed;
}

} // namespace native

#include "server/clientupdates.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/json.h"
#include "native/updates.h"

#include <sodium.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>

namespace server {

namespace {

constexpr std::size_t maxFileSize = std::size_t{4} << 30;

const unsigned char* bytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string signingKey(const std::string& file)
{
    if (const auto saved = base::readFile(file); saved && saved->size() == crypto_sign_SECRETKEYBYTES)
        return *saved;
    std::string publicKey(crypto_sign_PUBLICKEYBYTES, '\0'), secretKey(crypto_sign_SECRETKEYBYTES, '\0');
    crypto_sign_keypair(bytes(publicKey), bytes(secretKey));
    base::writeFile(file, secretKey, true);
    return secretKey;
}

} // namespace

ClientUpdates::ClientUpdates(std::string folder)
    : folderName_(std::filesystem::path(folder).parent_path().filename().string()),
      parentFolder_(folder.substr(0, folder.size() - folderName_.size() - 1)),
      signingKey_(signingKey(parentFolder_ + "update-key")),
      savedIndex_(base::readJson(base::readFile(parentFolder_ + "update-index").value_or("{}"), "update-index"))
{
    if (!savedIndex_.isRecord())
        savedIndex_ = Value::record();
}

void ClientUpdates::save() const { base::writeFile(parentFolder_ + "update-index", base::writeJson(savedIndex_)); }

std::string ClientUpdates::publicKey() const
{
    std::string key(crypto_sign_PUBLICKEYBYTES, '\0');
    crypto_sign_ed25519_sk_to_pk(bytes(key), bytes(signingKey_));
    return native::hexadecimal(key);
}

std::string ClientUpdates::signatureOf(const std::string& text) const
{
    std::string signature(crypto_sign_BYTES, '\0');
    crypto_sign_detached(bytes(signature), nullptr, bytes(text), text.size(), bytes(signingKey_));
    return native::hexadecimal(signature);
}

// Computes the digest of a file only if its size or time has changed, because the whole server waits while a large file
// is read.
Value ClientUpdates::filesOf(const std::string& name)
{
    const std::string folder = parentFolder_ + name + "/";
    const Value earlierFiles = savedIndex_["folders"][name], currentFiles = Value::record(), files = Value::record();
    std::map<std::string, std::filesystem::directory_entry> found; // sorted, because versionOf() depends on the order
    std::error_code none;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, none))
        if (entry.is_regular_file(none))
            found.emplace(entry.path().lexically_relative(folder).generic_string(), entry);
    bool changed = found.size() != earlierFiles.size();
    for (const auto& [path, entry] : found) {
        const Value size = entry.file_size(none);
        const Value time = std::to_string(entry.last_write_time(none).time_since_epoch().count());
        Value file = earlierFiles[path];
        if (file["size"] != size || file["time"] != time) {
            changed = true;
            file = Value::record({{"size", size}, {"time", time},
                {"digest", native::digestOfFile(entry.path().string())}});
        }
        if (file["digest"].view().empty())
            continue; // the file can't be read now, so the next call tries again
        currentFiles.set(path, file);
        files.set(path, Value::record({{"size", file["size"]}, {"digest", file["digest"]}}));
    }
    if (changed) {
        savedIndex_.ensureRecord("folders").set(name, currentFiles);
        save();
    }
    return files;
}

// Returns the version of the list of files, and raises it if the list has changed. A new version is at least the
// current time in seconds since 1970. So it is higher than the old version even if update-index has been lost.
Value ClientUpdates::versionOf(const Value& files)
{
    const std::string digest = native::digestOf(base::writeJson(files));
    if (savedIndex_["offered"].view() != digest) {
        savedIndex_.set("version", std::max(savedIndex_["version"].number() + 1, std::floor(base::clock::wall())));
        savedIndex_.set("offered", digest);
        save();
        if (onNewContent)
            onNewContent();
    }
    return savedIndex_["version"];
}

std::optional<std::string> ClientUpdates::contentOf(std::string_view path)
{
    std::string name = folderName_;
    const bool isPackage = path.starts_with("apk/");
    if (isPackage) {
        const std::string_view channel = path.substr(4, path.find('/', 4) - 4);
        if (!base::isSafeRelativePath(channel))
            return {};
        name = "packages/" + std::string(channel);
        path.remove_prefix(std::min(path.size(), 4 + channel.size() + 1));
    }
    const std::string folder = parentFolder_ + name + "/";
    if (path.starts_with("files/"))
        return base::isSafeRelativePath(path.substr(6))
            ? base::readFile(folder + std::string(path.substr(6)), maxFileSize)
            : std::nullopt;
    if (path != "index.json" && path != "index.sig")
        return {};
    const Value files = filesOf(name);
    Value content = Value::record();
    if (isPackage) {
        // package.json has the newest version of the app in this distribution channel (such as an app store), and the
        // oldest version that can still be played.
        files.remove("package.json");
        const std::string text = base::readFile(folder + "package.json").value_or("{}");
        if (const Value packageInfo = base::readJson(text, "package.json"); packageInfo.isRecord())
            content = packageInfo;
    } else {
        content.set("version", versionOf(files));
    }
    content.set("files", files);
    const std::string index = base::writeJson(content);
    return path == "index.json" ? index : signatureOf(index);
}

} // namespace server

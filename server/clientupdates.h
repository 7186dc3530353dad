// Serves the updates that clients download before the game starts. These are the files of a folder with a signed index,
// and the app packages of the distribution channels (app stores and other distributors). When the files change, the
// index gets a higher version. Clients refuse lower versions, so that nobody can make them install old files again.
#pragma once

#include "base/value.h"

#include <functional>
#include <optional>
#include <string>

namespace server {

using base::Value;

class ClientUpdates {
public:
    // `folder` has the files that clients download, and ends with "/". The app packages are in the folder `packages/`
    // beside it.
    explicit ClientUpdates(std::string folder);

    std::function<void()> onNewContent; // called when the files that clients download have changed

    std::string publicKey() const; // the public key with which clients check signatures, in hexadecimal digits
    // Returns the content of a path, or nothing if the path doesn't exist. Paths are "index.json", its signature
    // "index.sig", and "files/...". The same paths below "apk/ch_7/" are for the app packages of ch_7, a distribution
    // channel (an app store, for example).
    std::optional<std::string> contentOf(std::string_view path);

private:
    Value filesOf(const std::string& name); // returns {path: {size, digest}} for a folder in `parentFolder_`
    Value versionOf(const Value& files);
    std::string signatureOf(const std::string& text) const;
    void save() const;

    std::string folderName_, parentFolder_, signingKey_;
    // The content of the file update-index: {version, offered, folders: {name: {path: {size, time, digest}}}}.
    // `offered` is the digest of the newest file list, and `version` is the version of this list.
    Value savedIndex_;
};

} // namespace server

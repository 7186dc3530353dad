// What players get before the game begins: the files of a folder with a signed index, and the packages
// of the channels. A changed folder gets a higher version, so that nobody can bring an older one back.
#pragma once

#include "base/value.h"

#include <functional>
#include <optional>
#include <string>

namespace server {

using base::Value;

class Offer {
public:
    explicit Offer(std::string folder); // of the content; the packages are beside it. Ends with "/"

    std::function<void()> onNewContent; // it differs from what was offered last

    std::string key() const; // by which the client knows what is signed
    // "index.json", its signature "index.sig", "files/..."; all of them also below "apk/ch_7/", a channel's packages.
    std::optional<std::string> page(std::string_view path);

private:
    Value filesOf(const std::string& name); // {path: {size, digest}} of a folder beside the key
    Value versionOf(const Value& files);
    std::string signatureOf(const std::string& text) const;
    void keep() const;

    std::string content_, base_, signingKey_;
    Value known_; // {version, offered: a digest, folders: {name: {path: {size, time, digest}}}}
};

} // namespace server

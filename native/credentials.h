// Keeps passwords apart from the game's own files. On the desktop that is a file that only its
// owner can read. Several games may use it at the same time.
#pragma once

#include "base/value.h"

#include <string>
#include <string_view>

namespace native {

class CredentialStore {
public:
    explicit CredentialStore(std::string file);
    std::string get(std::string_view account) const; // "" where none is kept
    bool set(std::string_view account, std::string_view password); // "" forgets it

private:
    void read();

    std::string file_;
    base::Value kept_;
};

} // namespace native

// Saves passwords in a separate file that only its owner can read. Several running games can use this file at the same
// time.
#pragma once

#include "base/value.h"

#include <string>
#include <string_view>

namespace native {

class CredentialStore {
public:
    explicit CredentialStore(std::string file);
    std::string get(std::string_view account) const; // "" if none is saved
    bool set(std::string_view account, std::string_view password); // "" as password deletes the saved password

private:
    void read();

    std::string file_;
    base::Value passwords_;
};

} // namespace native

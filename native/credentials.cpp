#include "native/credentials.h"

#include "base/file.h"
#include "base/json.h"

namespace native {

CredentialStore::CredentialStore(std::string file) : file_(std::move(file)), passwords_(base::Value::record()) { read(); }

void CredentialStore::read()
{
    const auto text = base::readFile(file_);
    if (!text)
        return;
    // Uses the readJson() that doesn't log errors, because nothing from this file may appear in the log.
    const base::JsonResult read = base::readJson(*text);
    if (read.value.isRecord())
        passwords_ = read.value;
    else
        base::renameBrokenFile(file_);
}

std::string CredentialStore::get(std::string_view account) const { return passwords_[account].text(); }

bool CredentialStore::set(std::string_view account, std::string_view password)
{
    if (passwords_[account].view() == password && passwords_.has(account) == !password.empty())
        return true;
    const base::FolderLock lock(file_);
    read(); // reads the file again, because another running game may have saved passwords meanwhile
    passwords_.set(account, password.empty() ? base::Value() : base::Value(password));
    return base::writeFile(file_, base::writeJson(passwords_), true);
}

} // namespace native

// Whole files in and out. Writing goes to a file beside and renames it, so that a crash
// leaves the old one or the new one, never half of either.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace base {

// Off, what is written survives the program, but no power cut. For tests, in which hours pass within seconds.
inline bool syncsFiles = true;

// Nothing where the file is missing, no plain file, or larger than `largest`.
std::optional<std::string> readFile(const std::string& path, std::size_t largest = 256 << 20);
std::string readStart(const std::string& path, std::size_t most); // "" where there is no such file
// Makes missing folders; `privately` keeps other users of the machine from reading it.
// Says in the log what went wrong when it gives false.
bool writeFile(const std::string& path, std::string_view content, bool privately = false);
// Holds a folder for one program at a time: for who reads a file, changes something in it and writes it back. Waits
// while another has it.
class FolderLock {
public:
    explicit FolderLock(const std::string& fileInIt);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int folder_;
};

// Keeps a file that cannot be understood under another name, beside the place it had.
void setAside(const std::string& path);

// Whether a name from outside stays in the folder that it is looked up in:
// relative, without "..", backslashes or control characters.
bool staysInside(std::string_view name);

} // namespace base

// Reads and writes whole files. A file is first written under a temporary name and then renamed. So after a crash, it
// has either its old content or the new content, never a mixture.
#pragma once

#include <atomic>
#include <optional>
#include <string>
#include <string_view>

namespace base {

// Whether written files are synced to the disk, so that they also survive a power cut. Without syncing, they still
// survive a crash of the program. Tests switch syncing off, because it is slow, and tests write files very often.
inline std::atomic<bool> syncsFiles = true;

// Returns the content of a file. Returns nothing if the file is missing, isn't a regular file, or has more than
// `maxBytes` bytes.
std::optional<std::string> readFile(const std::string& path, std::size_t maxBytes = 256 << 20);
// Returns the content of a file that the program cannot do without. Throws a std::runtime_error that names the file and
// the reason if it can't be read.
std::string readRequiredFile(const std::string& path);
// Returns the first `maxBytes` bytes of a file, or fewer if the file is shorter. Returns "" if it can't be read.
std::string readStart(const std::string& path, std::size_t maxBytes);
// Writes a file, and creates missing folders. With `onlyForOwner`, other users of the machine can't read the file. If
// writing fails, logs the reason and returns false.
bool writeFile(const std::string& path, std::string_view content, bool onlyForOwner = false);
// Locks the folder of a file. Hold the lock while you read a file, change it and write it back, because another program
// could otherwise change it in between. The constructor waits while another FolderLock for the folder exists.
class FolderLock {
public:
    explicit FolderLock(const std::string& fileInFolder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int folder_;
};

// Renames a file that can't be parsed to `<path>.broken-<number>`, so that it isn't lost when a new one is written.
void renameBrokenFile(const std::string& path);

// Returns whether a file name from outside the program is safe to use inside a folder. Such a name is relative, and
// contains no "..", backslashes or control characters.
bool isSafeRelativePath(std::string_view name);

// Finds files that come with the program. Looks for `file` in the program's folder and in the folders above it, and
// returns the first folder that has it, ending with "/". Returns nothing if no folder has it.
std::optional<std::string> findFolderWith(std::string_view file);

} // namespace base

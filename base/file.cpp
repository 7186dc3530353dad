/*
 * Moves file content between disk and memory with POSIX calls. Open descriptors belong to a local
 * Descriptor or to a FolderLock, so early returns close them too. To change a file, a caller
 * creates a FolderLock, reads, writes, and then destroys the lock. readFile() and writeFile() take
 * no lock themselves.
 */
#include "base/file.h"

#include "base/log.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <utility>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace base {

namespace {

class Descriptor {
public:
    explicit Descriptor(int number) : number_(number) {}
    ~Descriptor()
    {
        if (number_ >= 0)
            ::close(number_);
    }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    explicit operator bool() const { return number_ >= 0; }
    int get() const { return number_; }

private:
    int number_;
};

// Loops because write() may take only a part: if it takes 6 of 10 bytes, the next round writes the
// other 4. A call interrupted by a signal (EINTR) is repeated.
bool writeAll(int file, std::string_view content)
{
    while (!content.empty()) {
        const ssize_t written = ::write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        content.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
}

} // namespace

std::optional<std::string> readFile(const std::string& path, std::size_t maxBytes)
{
    // O_NONBLOCK keeps open() from waiting for a writer if the path is a named pipe, which S_ISREG
    // then rejects. The type and size come from the descriptor, so they belong to the file that is
    // read, even if the path is replaced meanwhile.
    const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    struct stat status {};
    if (!file || ::fstat(file.get(), &status) != 0 || !S_ISREG(status.st_mode)
        || static_cast<std::size_t>(status.st_size) > maxBytes)
        return {};
    std::string content(static_cast<std::size_t>(status.st_size), 0);
    std::size_t filled = 0;
    while (filled < content.size()) {
        const ssize_t count = ::read(file.get(), content.data() + filled, content.size() - filled);
        if (count < 0 && errno == EINTR)
            continue;
        if (count < 0)
            return {};
        // The file has become shorter since fstat(). The resize() below drops the part that was
        // not filled.
        if (count == 0)
            break;
        filled += static_cast<std::size_t>(count);
    }
    content.resize(filled);
    return content;
}

std::string readRequiredFile(const std::string& path)
{
    // Without this, an error left by an earlier call could be reported as the reason when the file
    // is only too large.
    errno = 0;
    if (auto content = readFile(path))
        return std::move(*content);
    const int reason = errno; // 0 if the file can be opened, but readFile() does not accept it
    throw std::runtime_error("cannot read " + path + ": "
        + (reason != 0 ? std::strerror(reason) : "it is not a regular file, or too large"));
}

std::string readStart(const std::string& path, std::size_t maxBytes)
{
    const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    std::string start(maxBytes, 0);
    start.resize(file ? static_cast<std::size_t>(std::max<ssize_t>(0, ::read(file.get(), start.data(), maxBytes))) : 0);
    return start;
}

bool writeFile(const std::string& path, std::string_view content, bool onlyForOwner)
{
    const auto folder = std::filesystem::path(path).parent_path();
    std::error_code ignored;
    if (!folder.empty())
        std::filesystem::create_directories(folder, ignored);

    // The temporary file is in the same folder as the target, because rename() cannot move a file
    // to another file system. mkostemp() replaces the X's in this string, so the later calls use
    // the real name.
    std::string temporaryPath = path + ".XXXXXX";
    bool good = false;
    {
        const Descriptor file(::mkostemp(temporaryPath.data(), O_CLOEXEC));
        if (file) {
            // mkostemp() creates the file with access for the owner only, so other users need the
            // fchmod(). The content is synced before the rename; otherwise a power cut could leave
            // the new name with incomplete content.
            good = (onlyForOwner || ::fchmod(file.get(), 0644) == 0) && writeAll(file.get(), content)
                && (!syncsFiles || ::fsync(file.get()) == 0);
            if (good)
                good = ::rename(temporaryPath.c_str(), path.c_str()) == 0;
        }
        if (!good) {
            // Logs before unlink(), which could change errno.
            logError("cannot write %s: %s", path, std::strerror(errno));
            if (file)
                ::unlink(temporaryPath.c_str());
            return false;
        }
    }
    // Also syncs the folder, because the file's new name could otherwise be lost in a power cut.
    if (!syncsFiles)
        return true;
    const Descriptor directory(::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (directory)
        ::fsync(directory.get());
    return true;
}

// Locks the folder and not the file, because writeFile() puts a new file in place of the old one,
// and a lock on the old one would not cover it. Each object opens the folder anew, so a thread
// that already holds the lock must not create a second one for the same folder: it would wait for
// itself.
FolderLock::FolderLock(const std::string& fileInFolder)
{
    const auto folder = std::filesystem::path(fileInFolder).parent_path();
    std::error_code ignored;
    if (!folder.empty())
        std::filesystem::create_directories(folder, ignored);
    folder_ = ::open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    while (folder_ >= 0 && ::flock(folder_, LOCK_EX) != 0 && errno == EINTR) {
    }
}

FolderLock::~FolderLock()
{
    // Closing the descriptor also ends the lock.
    if (folder_ >= 0)
        ::close(folder_);
}

void renameBrokenFile(const std::string& path)
{
    std::error_code error;
    for (int number = 1; number < 1000; ++number) {
        const std::string newPath = path + ".broken-" + std::to_string(number);
        // Skips names in use, because rename() would replace an earlier broken file.
        if (std::filesystem::exists(newPath, error))
            continue;
        std::filesystem::rename(path, newPath, error);
        logError("the content of %s is not valid, so it is renamed to %s", path, newPath);
        return;
    }
}

bool isSafeRelativePath(std::string_view name)
{
    if (name.empty() || name.front() == '/')
        return false;
    for (const char character : name)
        if (static_cast<unsigned char>(character) < 0x20 || character == '\\' || character == 0x7f)
            return false;
    while (!name.empty()) {
        const std::size_t end = std::min(name.find('/'), name.size());
        if (name.substr(0, end) == "..")
            return false;
        // Removes the part and its slash: "ab/c" becomes "c", then "". The last part has no slash,
        // so std::min() keeps the removal within the text.
        name.remove_prefix(std::min(end + 1, name.size()));
    }
    return true;
}

std::optional<std::string> findFolderWith(std::string_view file)
{
    std::error_code ignored;
    auto folder = std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path();
    // For a program in /opt/app/bin, this tries /opt/app/bin, /opt/app, /opt and /. The root has
    // no relative path, which ends the search.
    while (!std::filesystem::exists(folder / file, ignored)) {
        if (!folder.has_relative_path())
            return {};
        folder = folder.parent_path();
    }
    return (folder / "").string();
}

} // namespace base

/*
 * Keeps one log state for the whole program and writes lines to stderr, or into the innermost
 * LogCapture while one exists. One mutex guards this state and the captured lines. Captures form a
 * chain through `outer_`, so they must be destroyed in the reverse order of their creation.
 */
#include "base/log.h"

#include "base/clock.h"

#include <cstdio>
#include <mutex>
#include <set>
#include <utility>

namespace base {

namespace {

struct Log {
    std::mutex mutex;
    // std::less<> lets find() compare a std::string_view without building a std::string.
    std::set<std::string, std::less<>> channels, loggedOnce;
    bool all = false;
    LogCapture* capture = nullptr;
};

Log& theLog()
{
    static Log* log = new Log; // never deleted, because other threads may still log while the program ends
    return *log;
}

} // namespace

void logLine(LogLevel level, std::string_view channel, std::string_view text)
{
    // The order must match LogLevel, whose value is the index.
    constexpr const char* names[] = {"error", "warning", "info"};
    std::string line(channel.empty() ? names[static_cast<int>(level)] : channel);
    line += ": ";
    line += text;
    Log& log = theLog();
    const std::lock_guard lock(log.mutex);
    if (log.capture) {
        log.capture->lines_.push_back(std::move(line));
        return;
    }
    std::fprintf(stderr, "%8.2f %s\n", clock::monotonic(), line.c_str());
}

bool isFirstTime(std::string_view text)
{
    Log& log = theLog();
    const std::lock_guard lock(log.mutex);
    // emplace() reports whether the text was new, so test and insertion are one step under the
    // lock.
    return log.loggedOnce.emplace(text).second;
}

bool isLogChannelEnabled(std::string_view channel)
{
    Log& log = theLog();
    const std::lock_guard lock(log.mutex);
    return log.all || log.channels.find(channel) != log.channels.end();
}

void setLogChannelEnabled(std::string_view channel, bool on)
{
    Log& log = theLog();
    const std::lock_guard lock(log.mutex);
    // Switching off "" also forgets the channels switched on by name, while switching it on keeps
    // them.
    if (channel.empty()) {
        log.all = on;
        if (!on)
            log.channels.clear();
    } else if (on) {
        log.channels.emplace(channel);
    } else {
        log.channels.erase(std::string(channel));
    }
}

LogCapture::LogCapture()
{
    Log& log = theLog();
    const std::lock_guard lock(log.mutex);
    outer_ = std::exchange(log.capture, this);
}

LogCapture::~LogCapture()
{
    Log& log = theLog();
    const std::lock_guard lock(log.mutex);
    log.capture = outer_;
}

std::vector<std::string> LogCapture::lines() const
{
    const std::lock_guard lock(theLog().mutex);
    return lines_;
}

bool LogCapture::contains(std::string_view part) const
{
    // lines() locks the mutex itself, so the lock must not be held here already.
    for (const std::string& line : lines())
        if (line.find(part) != std::string::npos)
            return true;
    return false;
}

} // namespace base

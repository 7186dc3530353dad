// Writes the log. Errors and warnings are always written. Information belongs to a channel, e.g. "net", and is only
// written if this channel was switched on. Never log passwords, signatures or payment data.
#pragma once

#include "base/format.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace base {

enum class LogLevel { Error, Warning, Info };

// Writes a line to the log. Can be called from any thread.
void logLine(LogLevel level, std::string_view channel, std::string_view text);
bool isLogChannelEnabled(std::string_view channel);
void setLogChannelEnabled(std::string_view channel, bool on); // "" means all channels

template <class... Args> void logError(std::string_view text, const Args&... args)
{
    logLine(LogLevel::Error, {}, format(text, args...));
}

// Logs a problem that doesn't stop the program, such as a missing picture or an invalid row of a table.
template <class... Args> void logWarning(std::string_view text, const Args&... args)
{
    logLine(LogLevel::Warning, {}, format(text, args...));
}

// Returns true the first time it is called with a text, and false for repetitions. logWarningOnce() uses it for
// warnings that would otherwise be logged again and again.
bool isFirstTime(std::string_view text);
template <class... Args> void logWarningOnce(std::string_view text, const Args&... args)
{
    if (const std::string line = format(text, args...); isFirstTime(line))
        logLine(LogLevel::Warning, {}, line);
}

template <class... Args> void logInfo(std::string_view channel, std::string_view text, const Args&... args)
{
    if (isLogChannelEnabled(channel))
        logLine(LogLevel::Info, channel, format(text, args...));
}

// While an object of this class exists, it collects all log lines, and nothing is written to the console.
class LogCapture {
public:
    LogCapture();
    ~LogCapture();
    LogCapture(const LogCapture&) = delete;
    LogCapture& operator=(const LogCapture&) = delete;

    std::vector<std::string> lines() const;
    bool contains(std::string_view part) const;

private:
    friend void logLine(LogLevel, std::string_view, std::string_view);
    std::vector<std::string> lines_;
    LogCapture* outer_;
};

} // namespace base

// Errors are always written; everything else by channel, each switched on by name.
// Passwords, signs and payment data never go in here.
#pragma once

#include "base/format.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace base {

enum class LogLevel { Error, Warning, Info };

// May be called from any thread.
void logLine(LogLevel level, std::string_view channel, std::string_view text);
bool logs(std::string_view channel);
void switchLog(std::string_view channel, bool on); // "" switches every channel

template <class... Args> void logError(std::string_view text, const Args&... args)
{
    logLine(LogLevel::Error, {}, format(text, args...));
}

// Something is amiss, and the program goes on with what it has: a missing picture, a bad row.
template <class... Args> void logWarning(std::string_view text, const Args&... args)
{
    logLine(LogLevel::Warning, {}, format(text, args...));
}

// For what would come again with every step, copy or look: each line is written once.
bool isNewLine(std::string_view text);
template <class... Args> void logWarningOnce(std::string_view text, const Args&... args)
{
    if (const std::string line = format(text, args...); isNewLine(line))
        logLine(LogLevel::Warning, {}, line);
}

template <class... Args> void logInfo(std::string_view channel, std::string_view text, const Args&... args)
{
    if (logs(channel))
        logLine(LogLevel::Info, channel, format(text, args...));
}

// While it lives, lines go into it and not to the console.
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

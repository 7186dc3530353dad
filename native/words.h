// Finds words of a list in a text: for names and chat that must not carry them. Made for some
// thousand words. Capitals count as small letters.
#pragma once

#include "base/value.h"

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace native {

class WordMatcher {
public:
    void dict_pushback(std::string_view word);
    bool dict_isMatch(std::string_view text) const;
    std::string dict_isReplace(std::string_view text) const; // a "*" for each character of a found word
    std::size_t size() const { return size_; }

private:
    std::size_t longestAt(std::u32string_view text) const; // 0 where no word begins

    // Places are what words have in common from their start: the first is the start itself.
    static std::uint64_t step(std::uint32_t place, char32_t character) { return std::uint64_t{place} << 32 | character; }
    std::unordered_map<std::uint64_t, std::uint32_t> next_;
    std::vector<bool> ends_{false};
    std::size_t size_ = 0;
};

// What nobody may write, from the table `forbidden`: in names of roles and guilds, and in chat, on both sides.
const WordMatcher& forbiddenWords(const base::Value& table);

// Whether players can read a name, type it and tell it apart in a line of chat.
bool isFitName(std::string_view name, std::size_t shortest, std::size_t longest, const base::Value& forbidden);

} // namespace native

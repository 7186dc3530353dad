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
    struct Place {
        std::unordered_map<char32_t, std::uint32_t> next;
        bool ends = false;
    };
    std::size_t longestAt(std::u32string_view text) const; // 0 where no word begins

    std::vector<Place> places_{1};
    std::size_t size_ = 0;
};

// What nobody may write, from the table `forbidden`: in names of roles and guilds, and in chat, on both sides.
const WordMatcher& forbiddenWords(const base::Value& table);

// Whether players can read a name, type it and tell it apart in a line of chat.
bool isFitName(std::string_view name, std::size_t shortest, std::size_t longest, const base::Value& forbidden);

} // namespace native

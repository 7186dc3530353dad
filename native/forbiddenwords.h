// Finds forbidden words in names and chat messages. Fast enough for a list of some thousand words. Upper and lower case
// are treated as equal.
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
    std::string dict_isReplace(std::string_view text) const; // replaces each character of a forbidden word by "*"
    std::size_t size() const { return size_; }

private:
    // Returns the length of the longest forbidden word at the start of the text, or 0 if there is none.
    std::size_t matchLength(std::u32string_view text) const;

    // The words are stored as a tree (a trie). Each node stands for the characters on the path from the root, which is
    // node 0. `next_` maps a node and a character to the next node. `isWordEnd_[node]` is true if a word ends at this
    // node.
    static std::uint64_t edgeKey(std::uint32_t node, char32_t character) { return std::uint64_t{node} << 32 | character; }
    std::unordered_map<std::uint64_t, std::uint32_t> next_;
    std::vector<bool> isWordEnd_{false};
    std::size_t size_ = 0;
};

// Returns the words of the table `forbidden`. They are not allowed in the names of roles and guilds, nor in chat
// messages. The table is read only at the first call.
const WordMatcher& forbiddenWords(const base::Value& table);

// Returns whether a name is allowed: its length is between `minLength` and `maxLength` characters, all characters are
// visible, and it contains neither "/" nor a forbidden word.
bool isAllowedName(std::string_view name, std::size_t minLength, std::size_t maxLength, const base::Value& forbidden);

} // namespace native

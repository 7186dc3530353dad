/*
 * Stores words in a tree of characters and searches texts by walking down this tree from each
 * position. Words and texts pass through the same conversion to lower case, which makes them
 * comparable. The checks of names use one shared matcher that is filled at the first use.
 */
#include "native/forbiddenwords.h"

#include "base/utf8.h"

namespace native {

namespace {

// Changes only the letters A to Z, one character for one. Positions in the result are therefore
// also valid in the unchanged text, which dict_isReplace() relies on.
std::u32string toLowerCase(std::string_view text)
{
    std::u32string characters = base::utf8::toUtf32(text);
    for (char32_t& character : characters)
        if (character >= 'A' && character <= 'Z')
            character += 'a' - 'A';
    return characters;
}

} // namespace

void WordMatcher::dict_pushback(std::string_view word)
{
    if (word.empty())
        return;
    std::uint32_t node = 0;
    for (const char32_t character : toLowerCase(word)) {
        // A new node gets the next free number, which is the size of `isWordEnd_`. The push_back()
        // below must follow for each new node, or two nodes would get the same number.
        const auto [next, isNew] = next_.try_emplace(edgeKey(node, character),
            static_cast<std::uint32_t>(isWordEnd_.size()));
        node = next->second;
        if (isNew)
            isWordEnd_.push_back(false);
    }
    // Counts a word only the first time, so duplicates don't change size().
    size_ += !isWordEnd_[node];
    isWordEnd_[node] = true;
}

std::size_t WordMatcher::matchLength(std::u32string_view text) const
{
    std::size_t longest = 0;
    std::uint32_t node = 0;
    for (std::size_t length = 0; length < text.size(); ++length) {
        const auto next = next_.find(edgeKey(node, text[length]));
        if (next == next_.end())
            break;
        node = next->second;
        // Goes on after a match, because a longer word may follow. With the words "ab" and "abcd",
        // the text "abcx" gives 2 and "abcd" gives 4.
        if (isWordEnd_[node])
            longest = length + 1;
    }
    return longest;
}

bool WordMatcher::dict_isMatch(std::string_view text) const
{
    const std::u32string characters = toLowerCase(text);
    for (std::size_t at = 0; at < characters.size(); ++at)
        if (matchLength(std::u32string_view(characters).substr(at)))
            return true;
    return false;
}

std::string WordMatcher::dict_isReplace(std::string_view text) const
{
    const std::u32string characters = toLowerCase(text);
    std::u32string result = base::utf8::toUtf32(text);
    for (std::size_t at = 0; at < characters.size();) {
        const std::size_t length = matchLength(std::u32string_view(characters).substr(at));
        std::fill_n(result.begin() + static_cast<std::ptrdiff_t>(at), length, U'*');
        // Continues behind a replaced word, or one character further if none starts here. With the
        // word "bad", "xBady" becomes "x***y": the steps start at 0, 1 and 4.
        at += std::max<std::size_t>(1, length);
    }
    return base::utf8::fromUtf32(result);
}

const WordMatcher& forbiddenWords(const base::Value& table)
{
    static const WordMatcher words = [&table] {
        WordMatcher matcher;
        // An entry of the table is either a record with the word in "name" or the word itself.
        for (const base::Value& word : table.items())
            matcher.dict_pushback(word.isRecord() ? word["name"].view() : word.view());
        return matcher;
    }();
    return words;
}

bool isAllowedName(std::string_view name, std::size_t minLength, std::size_t maxLength, const base::Value& forbidden)
{
    const auto length = base::utf8::length(name);
    // "/" is not allowed, because it separates the fields of chat messages.
    return length >= minLength && length <= maxLength && base::utf8::allVisible(name) && name.find('/') == name.npos
        && !forbiddenWords(forbidden).dict_isMatch(name);
}

} // namespace native

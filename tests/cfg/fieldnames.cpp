#include "base/file.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <regex>
#include <set>
#include <string>

namespace {

bool isNameCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// The names of fields in C++ files and tables. `read` has those that code reads as record["name"], with the file.
// `known` has all words in other texts and in the keys of JSON files.
struct FieldNames {
    std::map<std::string, std::string> read;
    std::set<std::string> known;

    void add(const std::string& path)
    {
        const bool isCode = !path.ends_with(".json");
        const std::string text = base::readFile(path).value_or("");
        for (std::size_t at = 0; at < text.size(); ++at) {
            if (isCode && text.compare(at, 2, "//") == 0)
                at = text.find('\n', at);
            else if (isCode && text[at] == '\'' && at > 0 && !isNameCharacter(text[at - 1])) // a character such as '"'
                at += text[at + 1] == '\\' ? 3 : 2;
            else if (text[at] == '"') {
                const std::size_t begin = at + 1;
                for (++at; at < text.size() && text[at] != '"'; ++at)
                    at += text[at] == '\\';
                addText(text.substr(begin, at - begin), isCode && text[begin - 2] == '[' && text[at + 1] == ']', path);
            }
            if (at == std::string::npos)
                return;
        }
    }

private:
    void addText(const std::string& text, bool isRead, const std::string& path)
    {
        if (isRead)
            read.emplace(text, path);
        else
            for (std::size_t begin = 0, end; begin < text.size(); begin = end + 1) {
                for (end = begin; end < text.size() && isNameCharacter(text[end]); ++end) { }
                known.insert(text.substr(begin, end - begin));
            }
    }
};

} // namespace

// Reading a field that a record doesn't have is no error, so nobody would notice a misspelt name.
TEST(FieldNames, AreNotOnlyRead)
{
    FieldNames names;
    for (const char* folder : {"base", "cfg", "engine", "native", "res", "rules", "server", "src", "standin"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
            if (const auto type = file.path().extension(); type == ".cpp" || type == ".h" || type == ".json")
                names.add(file.path().string());
    // These fields belong to the protocol, but this project's own client and server never set them.
    for (const char* unused : {"NewStage", "isNewbie", "oldest", "rank_check"})
        names.known.insert(unused);
    for (const auto& [name, file] : names.read) {
        // Names with a number are built by format(), so their text is nowhere in the code.
        const bool isNumbered = !name.empty() && std::isdigit(static_cast<unsigned char>(name.back()));
        EXPECT_TRUE(isNumbered || names.known.contains(name))
            << file << " reads the field " << name << ", but nothing writes it. Is it misspelt?";
    }
}

// Screens ignore events that they don't know, so nobody would notice a misspelt name.
TEST(EventNames, AreKnownToAScreen)
{
    // Matches calls of registerEvent(), and of functions that pass an event on to it.
    const std::regex sending(
        R"~((?:registerEvent|registerCityEvent|sendToScene|backToCity|returnToStage|openGuildScene)\("(\w+)")~"
        R"~(|(?:pushWithEvent\("\w+"|sendEventIf\([^"]+\)), "(\w+)")~");
    const std::regex handling(R"~([!=]= "(\w+)"|\{"(\w+)", \[)~");
    std::map<std::string, std::string> sent; // names of events, with a file that sends them
    std::set<std::string> handled{"result_back"}; // its screen is part of another program, which computes fights
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
        const std::string path = file.path().string(), text = base::readFile(path).value_or("");
        for (std::sregex_iterator at(text.begin(), text.end(), sending), end; at != end; ++at)
            sent.emplace((*at)[1].matched ? (*at)[1] : (*at)[2], path);
        for (std::sregex_iterator at(text.begin(), text.end(), handling), end; at != end; ++at)
            handled.insert((*at)[1].matched ? (*at)[1] : (*at)[2]);
    }
    EXPECT_FALSE(sent.empty());
    for (const auto& [name, file] : sent)
        EXPECT_TRUE(handled.contains(name)) << file << " sends the event " << name << ", but no screen handles it.";
}

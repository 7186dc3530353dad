#include "base/clock.h"
#include "base/file.h"
#include "base/format.h"
#include "base/handle.h"
#include "base/log.h"
#include "base/number.h"
#include "base/random.h"
#include "base/utf8.h"
#include "base/worker.h"

#include <cmath>
#include <filesystem>

#include <gtest/gtest.h>

using namespace base;

TEST(Format, InsertsItsArguments)
{
    EXPECT_EQ(format("Prop_%d", 3), "Prop_3");
    EXPECT_EQ(format("%05.1f|%-4s|%4d|%x|%%", 3.14159, "雪", 42, 255), "003.1|雪   |  42|ff|%");
    EXPECT_EQ(format("%d of %s", Value(3.0), Value(17)), "3 of 17");
    EXPECT_EQ(format("%s %s", 0.1 + 0.2, std::string("x")), "0.3 x");
    EXPECT_EQ(format("%d", "12"), "12");
    EXPECT_EQ(format("%c%c", 65, 0x96EA), "A雪");
}

TEST(Format, ReturnsTheFormatUnchangedIfArgumentsDoNotFit)
{
    LogCapture log;
    EXPECT_EQ(format("%d and %d", 1), "%d and %d");
    EXPECT_EQ(format("%d", "twelve"), "%d");
    EXPECT_EQ(format("100%", 1), "100%");
    EXPECT_EQ(format("%n", 1), "%n");
    EXPECT_EQ(format("%s", Value()), "%s");
    EXPECT_EQ(log.lines().size(), 5u);
    EXPECT_EQ(format("%999999999d", 1).size(), 200u);
    EXPECT_TRUE(formatTakes("%s得到%.2f，%d%%", "sfd"));
    EXPECT_FALSE(formatTakes("%s", "d"));
}

TEST(Number, ConvertsToTextAndBack)
{
    const std::pair<double, const char*> cases[] = {{17, "17"}, {-0.5, "-0.5"}, {1e15, "1000000000000000"},
        {0.1 + 0.2, "0.3"}, {1234567.25, "1234567.25"}, {1e20, "1e+20"}, {0, "0"}};
    for (const auto& [number, text] : cases) {
        EXPECT_EQ(numberText(number), text);
        EXPECT_NEAR(*parseNumber(text), number, std::abs(number) * 1e-12);
    }
    for (const char* text : {"", " ", "1a", "--1", "+-1", "nan", "0x10"})
        EXPECT_FALSE(parseNumber(text)) << text;
    EXPECT_EQ(parseInteger(" +12 "), 12);
    EXPECT_FALSE(parseInteger("99999999999999999999"));
    EXPECT_EQ(truncated(-2.9), -2);
    EXPECT_EQ(truncated(1e300, 5), 5);
}

TEST(Utf8, SplitsTextAndRepairsInvalidBytes)
{
    EXPECT_EQ(utf8::length("a雪😀"), 3u);
    EXPECT_EQ(utf8::substring("一二三四", 1, 2), "二三");
    EXPECT_EQ(utf8::substring("一二", 5), "");
    EXPECT_EQ(utf8::fromUtf32(utf8::toUtf32("a雪😀")), "a雪😀");
    for (const char* bad : {"\xC0\x80", "\xED\xA0\x80", "\xF5\x80\x80\x80", "abcdefgh\xE9\x9B", "\x80"}) {
        EXPECT_FALSE(utf8::valid(bad));
        EXPECT_TRUE(utf8::valid(utf8::toValidUtf8(bad)));
    }
}

TEST(Handle, WeakHandlesBecomeEmptyWhenTheObjectIsDeleted)
{
    struct Thing : RefCounted {};
    Ref<Thing> thing = make<Thing>();
    const Weak<Thing> weak = thing, copy = weak;
    EXPECT_EQ(weak.get(), thing.get());
    Ref<Thing> second = thing;
    thing.reset();
    EXPECT_TRUE(weak);
    second.reset();
    EXPECT_FALSE(weak);
    EXPECT_FALSE(copy.lock());
}

TEST(Clock, ManualTimeMovesOnlyWhenAdvanced)
{
    clock::ManualClock time(1000);
    const double start = clock::monotonic();
    time.advance(20);
    time.setWall(5);
    EXPECT_DOUBLE_EQ(clock::monotonic(), start + 20);
    EXPECT_DOUBLE_EQ(clock::wall(), 5);
}

TEST(Random, SameSeedGivesSameNumbers)
{
    Random first(42), second(42);
    double sum = 0;
    for (int i = 0; i < 10000; ++i) {
        const auto drawn = first.integer(1, 6);
        ASSERT_EQ(drawn, second.integer(1, 6));
        ASSERT_TRUE(drawn >= 1 && drawn <= 6);
        sum += static_cast<double>(drawn);
    }
    EXPECT_NEAR(sum / 10000, 3.5, 0.1);
    EXPECT_EQ(Random(7).next(), 0xb358faf74ef9765au); // this number must never change, because replays depend on it
}

TEST(File, WritesCompleteFilesAndRenamesBrokenOnes)
{
    const auto folder = std::filesystem::temp_directory_path() / ("files-" + std::to_string(::getpid()));
    const std::string path = folder / "deep" / "a.json";
    EXPECT_TRUE(writeFile(path, "one", true));
    EXPECT_EQ(std::filesystem::status(path).permissions() & std::filesystem::perms(0777), std::filesystem::perms(0600));
    EXPECT_TRUE(writeFile(path, "two"));
    EXPECT_EQ(readFile(path), "two");
    EXPECT_FALSE(readFile(path, 2));
    EXPECT_FALSE(readFile(folder));
    {
        LogCapture log;
        renameBrokenFile(path);
        EXPECT_FALSE(writeFile(folder / "deep" / "a.json.broken-1" / "x", "no"));
        EXPECT_EQ(log.lines().size(), 2u);
    }
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "deep"), {}), 1);
    std::filesystem::remove_all(folder);

    for (const char* name : {"", "/etc/passwd", "../x", "a/../../x", "a/..", "a\\b", "a\nb"})
        EXPECT_FALSE(isSafeRelativePath(name)) << name;
    for (const char* name : {"a", "a/b.png", "a..b/c", "..a"})
        EXPECT_TRUE(isSafeRelativePath(name)) << name;
}

TEST(File, FindsFoldersAboveTheProgram)
{
    const auto program = std::filesystem::read_symlink("/proc/self/exe");
    const auto folder = program.parent_path();
    EXPECT_EQ(findFolderWith(program.filename().string()), folder.string() + "/");
    EXPECT_EQ(findFolderWith((folder.filename() / program.filename()).string()), (folder.parent_path() / "").string());
    EXPECT_EQ(findFolderWith("no such file"), std::nullopt);
}

TEST(Worker, DeliversResultsInTheOrderOfTheRequests)
{
    Worker worker;
    std::string order;
    for (const char letter : {'a', 'b', 'c'})
        worker.run([&order, letter] { return [&order, letter] { order += letter; }; });
    LogCapture log;
    worker.run([]() -> std::function<void()> { throw std::runtime_error("broken"); });
    worker.finishAll();
    EXPECT_EQ(order, "abc");
    EXPECT_TRUE(log.contains("broken"));
    EXPECT_FALSE(worker.busy());
}

/*
 * Checks what ClientUpdates offers to clients: the digests and the version in its index, and which
 * paths get an answer. The tests write files into a temporary folder and read everything back
 * through contentOf(). They can replace the offer object while the folder stays, to see what
 * outlasts a restart.
 */
#include "server/clientupdates.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/json.h"
#include "native/updates.h"
#include "tests/temporaryfolder.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace server;

namespace {

struct UpdateOffer : testing::Test {
    ~UpdateOffer() override { std::filesystem::remove_all(folder); }
    Value index(std::string_view path = "index.json")
    {
        return base::readJson(offer->contentOf(path).value_or(""), "the index");
    }
    // The new object is built before the old one is destroyed, so for a moment both exist on the
    // same folder.
    void restart() { offer = std::make_unique<ClientUpdates>(folder + "updates/"); }
    // A failed ASSERT_TRUE leaves only this function, so the test itself goes on.
    void write(const char* name, std::string_view content) { ASSERT_TRUE(base::writeFile(folder + name, content)); }

    base::clock::ManualClock clock;
    // This must stay above offer, whose initialiser reads it.
    const std::string folder = temporaryFolder("offer");
    std::unique_ptr<ClientUpdates> offer = std::make_unique<ClientUpdates>(folder + "updates/");
};

TEST_F(UpdateOffer, EachChangeGetsAHigherVersion)
{
    const auto digest = [](const Value& index) { return index["files"]["res/a"]["digest"].text(); };
    write("updates/res/a", "one");
    write("updates/res/b", "b");
    const Value first = index();
    EXPECT_EQ(digest(first), native::digestOf("one"));
    restart();
    EXPECT_EQ(index(), first);

    clock.setWall(1000); // simulates that the machine's clock was set back
    write("updates/res/a", "three");
    const Value second = index();
    EXPECT_EQ(digest(second), native::digestOf("three"));
    EXPECT_GT(second["version"].number(), first["version"].number());
    // Removing a file is a change as well: one of the two files is left, under a higher version.
    std::filesystem::remove(folder + "updates/res/b");
    const Value third = index();
    EXPECT_EQ(third["files"].size(), 1u);
    EXPECT_GT(third["version"].number(), second["version"].number());
}

TEST_F(UpdateOffer, PackagesNameTheirVersionAndOtherFilesAreNotServed)
{
    write("packages/ch_7/package.json", R"({"version": 12, "oldest": 11})");
    write("packages/ch_7/update.apk", "package");
    const Value package = index("apk/ch_7/index.json");
    EXPECT_EQ(package["version"].integer(), 12);
    // The folder holds two files, but the index lists one, because package.json describes the
    // package and is not part of it.
    EXPECT_EQ(package["files"].size(), 1u);
    EXPECT_EQ(offer->contentOf("apk/ch_7/files/update.apk"), "package");
    for (const char* path :
        {"files/../update-key", "apk/../files/update-key", "apk/./files/../update-key", "update-key"})
        EXPECT_FALSE(offer->contentOf(path)) << path;
}

} // namespace

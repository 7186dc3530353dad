/*
 * Checks the pictures, skeletons and sounds that StandInSupplier makes for the paths it is asked
 * for. Some tests ask a supplier directly and compare its answers with each other or with the
 * tables in cfg. The fixture Fighters registers a supplier with the engine instead, so that
 * figures can be loaded, animated and drawn before their pixels and bones are examined. The search
 * paths and the supplier in engine::files outlast a single test, so the code that sets them also
 * sets them back to empty values at its end.
 */
#include "standin/supplier.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "engine/files.h"
#include "engine/skeleton.h"
#include "tests/engine/pixels.h"

#include <cstring>
#include <filesystem>
#include <set>

#include <gtest/gtest.h>
#include <unistd.h>

using namespace standin;

TEST(StandIns, EveryPathHasAPictureThatStaysTheSame)
{
    StandInSupplier supplier;
    // Pairs each path with the width and height expected for it. The last path fits no known
    // folder and must still get a picture.
    const std::pair<const char*, std::pair<int, int>> sizes[] = {{"ui/common/ditu_shangxiapipeitiao.jpg", {1280, 120}},
        {"ui/common/horde.jpg", {640, 360}}, {"ui/loading/1.jpg", {1280, 720}}, {"skill/fire-1.png", {100, 100}},
        {"no/one/foresaw_this_btn.png", {100, 100}}};
    for (const auto& [path, size] : sizes) {
        const auto picture = supplier.picture(path);
        ASSERT_TRUE(picture) << path;
        EXPECT_EQ(std::pair(picture->width, picture->height), size) << path;
        // The same supplier is asked twice, and the second picture must match the first in every
        // pixel.
        EXPECT_EQ(picture->pixels, supplier.picture(path)->pixels) << path;
    }
    // These paths have missing names or a number too large for an integer. The results are
    // ignored, because it is enough that the calls return without a crash or an exception.
    for (const char* hostile : {"", "/", "head/99999999999999999999.png", "figure/.png", "figure/1/",
             "frame_roleicon/frame_qs_.png", "battle/auto4.png", "battle/fast.png"})
        supplier.picture(hostile);
    // A text without a folder and a file extension is no path of a picture, so the result is
    // empty.
    EXPECT_FALSE(supplier.picture("no picture"));
}

TEST(StandIns, NoTwoHeroesLookAlike)
{
    // The set compares whole pixel arrays, so two equal pictures count as one.
    std::set<decltype(engine::Image::pixels)> seen;
    StandInSupplier supplier;
    // The ids run from 31001 to 31200, which makes 200 pictures.
    for (int id = 31001; id < 31201; ++id)
        seen.insert(supplier.picture("head/" + std::to_string(id) + ".png")->pixels);
    EXPECT_EQ(seen.size(), 200u);
}

TEST(StandIns, SkeletonsUseOnlyBonesAndPicturesThatExist)
{
    StandInSupplier supplier;
    for (const char* path : {"spine/role/31001.json", "spine/role/400013.json", "spine/effect/burst.json",
             "spine/effect_ui/ui_0311.json"}) {
        const base::Value skeleton = base::readJson(*supplier.file(path)).value;
        std::set<std::string> bones;
        for (const base::Value& bone : skeleton["bones"].items()) {
            // Parents come before their children.
            EXPECT_TRUE(!bone.has("parent") || bones.contains(bone["parent"].text()))
                << path << ": the parent of " << bone["name"].text() << " is missing or comes later";
            // Added only after the check of its parent, so a bone that names itself as its parent
            // fails too.
            bones.insert(bone["name"].text());
        }
        // A slot may have no picture, but a picture that it names must be available.
        for (const base::Value& slot : skeleton["slots"].items())
            EXPECT_TRUE(slot["picture"].view().empty() || supplier.picture(slot["picture"].view()))
                << slot["picture"].view();
        // An animation refers to bones by name, so a misspelt name would otherwise go unnoticed.
        for (const auto& [name, animation] : skeleton["animations"].fields())
            for (const auto& [bone, motion] : animation["bones"].fields())
                EXPECT_TRUE(bones.contains(bone.text()))
                    << path << ": the animation " << name.view() << " moves a missing bone " << bone.view();
    }
}

// Battles wait for certain animations and events, and place effects at certain bones. The skeleton of every role must
// have them all.
TEST(StandIns, EveryRoleOfTheTableCanFight)
{
    const base::Value roles = base::readJson(*base::readFile("cfg/rolelist.json")).value;
    ASSERT_GT(roles.size(), 100u);
    engine::files::setSearchPaths({"."});
    StandInSupplier supplier;
    for (const base::Value& role : roles.items()) {
        // The first entry of "res" names the role's skeleton file.
        const std::string file = "spine/role/" + role["res"][0].text() + ".json";
        ASSERT_TRUE(supplier.has(file)) << file;
        const base::Value skeleton = base::readJson(*supplier.file(file)).value;
        std::set<std::string> events, bones;
        // Joins the names of the animation and the event, as in "pugong1 action". An event thus
        // counts only for the animation it belongs to.
        for (const auto& [name, animation] : skeleton["animations"].fields())
            for (const base::Value& event : animation["events"].items())
                events.insert(name.text() + " " + event[1].text());
        for (const base::Value& bone : skeleton["bones"].items())
            bones.insert(bone["name"].text());
        // These are names of columns. The role's row holds the name of the animation for each, and
        // that animation must last longer than 0.
        for (const char* motion : {"daijiName", "zouName", "paoName", "shangName", "dangName", "siName", "stunName",
                 "winName", "chongfengName"})
            EXPECT_GT(skeleton["animations"][role[motion].view()]["duration"].number(), 0) << file << " " << motion;
        // Each blow needs both events in its own animation. One of them in another animation does
        // not help.
        for (const std::string blow :
            {"pugong1", "pugong2", "pugong3", "sheji", "jineng1", "jineng2", "jineng3", "jineng4", "jineng5"})
            EXPECT_TRUE(events.contains(blow + " action") && events.contains(blow + " yubei")) << file << " " << blow;
        EXPECT_TRUE(events.contains("yinchang yinchang") && events.contains("yubei yubei")) << file;
        for (const char* bone : {"root", "shang", "touding", "fashedian"})
            EXPECT_TRUE(bones.contains(bone)) << file << ": " << bone;
    }
    engine::files::setSearchPaths({});
}

TEST(StandIns, EveryDefeatHasASound)
{
    engine::files::setSearchPaths({"res", "."});
    StandInSupplier supplier;
    // The name of the sound is the role's number without the rest of the file name: 400_3 gives
    // 400, and role_10013 gives 10013.
    for (const auto& [path, soundName] : {std::pair("spine/role/31001.json", "31001"),
             std::pair("spine/role/400_3.json", "400"), std::pair("spine/role/role_10013.json", "10013")}) {
        const base::Value events = base::readJson(*supplier.file(path)).value["animations"]["si"]["events"];
        // Exactly one event is expected, and its name is the name of the sound.
        ASSERT_EQ(events.size(), 1u) << path;
        EXPECT_EQ(events[0][1].text(), soundName);
        const std::string folder = "sound/default/effect/battle/";
        // The sound must be available with and without the prefix "death_". Equal sizes are taken
        // as a sign that both names lead to the same sound.
        EXPECT_EQ(supplier.file(folder + soundName + ".ogg")->size(),
            supplier.file(folder + "death_" + soundName + ".ogg")->size());
    }
    engine::files::setSearchPaths({});
}

// Some skills have two sounds: one while the fighter prepares the strike, and one for the strike itself. Battles play
// the first one four times as loud, so its file must be much quieter.
TEST(StandIns, APreparationIsNotLouderThanItsStrike)
{
    engine::files::setSearchPaths({"res", "."});
    StandInSupplier supplier;
    const auto loudest = [&supplier](const base::Value& name) { // returns the power of the sound's loudest 0.4 seconds
        // A skill may lack one of its sounds. The empty text then makes the loop below end at
        // once, and the power is 0.
        const std::string file = name.isNull() ? "" : *supplier.file("sound/default/effect/battle/" + name.text());
        // The window is counted in samples, not bytes: 44100 * 4 / 10 = 17640 for each of two
        // channels, so 35280.
        constexpr std::size_t header = 44, window = 44100 * 4 / 10 * 2;
        double power = 0, maximum = 0;
        // The bytes are copied with memcpy because the text gives no guarantee of alignment for
        // 16-bit numbers.
        const auto square = [&file](std::size_t at) {
            std::int16_t sample = 0;
            std::memcpy(&sample, file.data() + header + at * 2, 2);
            return double(sample) * sample;
        };
        // Moves a window over the samples: each step adds the newest square and subtracts the one
        // that has just left, so nothing is summed twice. A sound shorter than the window is
        // summed as a whole. The condition requires both bytes of a sample to be in the file.
        for (std::size_t at = 0; header + at * 2 + 2 <= file.size(); ++at) {
            power += square(at) - (at >= window ? square(at - window) : 0);
            maximum = std::max(maximum, power);
        }
        return maximum;
    };
    // At four times the volume, a sound has 16 times the power. If one sound has 1.33 times the power of another, the
    // difference can hardly be heard.
    constexpr double fourTimes = 16, hardlyAudible = 1.33;
    for (const base::Value& skill : base::readJson(*base::readFile("cfg/skill.json")).value.items())
        if (skill["yubeiSound"].isText()) {
            // If the strike's two sounds have a power of 1600 together, the limit is 1600 * 1.33 =
            // 2128, so the preparation must stay below 2128 / 16 = 133.
            EXPECT_LT(loudest(skill["yubeiSound"]) * fourTimes,
                (loudest(skill["actionSound"]) + loudest(skill["hitSound"])) * hardlyAudible)
                << "the preparation of " << skill["name"].text() << " is louder than its strike";
        }
    engine::files::setSearchPaths({});
}

TEST(StandIns, ADamagedCacheFileIsPaintedAgain)
{
    // The process id keeps test processes that run at the same time out of each other's folders.
    const std::string folder = std::filesystem::temp_directory_path() / ("stand-ins-" + std::to_string(::getpid()));
    const auto first = StandInSupplier(folder).picture("ui/loading/2.jpg");
    int files = 0;
    // Overwrites every file in the cache, whatever its name or subfolder, and counts them on the
    // way.
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file() && ++files)
            base::writeFile(file.path(), "damaged");
    // If no file had been written, nothing would have been damaged and the next check would prove
    // nothing.
    EXPECT_EQ(files, 1);
    // A new supplier has no picture in memory, so it meets the damaged file and must still return
    // the same pixels.
    EXPECT_EQ(StandInSupplier(folder).picture("ui/loading/2.jpg")->pixels, first->pixels);
    std::filesystem::remove_all(folder);
}

class Fighters : public PixelTest {
protected:
    // Figures are created by name through the engine, so the supplier must be registered before a
    // test creates one.
    Fighters()
    {
        engine::files::setSearchPaths({"res", "."});
        engine::files::setSupplier(std::make_shared<StandInSupplier>());
    }
    ~Fighters() override
    {
        engine::files::setSupplier({});
        engine::files::setSearchPaths({});
    }
    // Adds the figure to the scene and starts the motion. The tiny advance moves the skeleton into
    // the motion's first pose while leaving practically all of its time to the caller.
    engine::Skeleton& figurePlaying(int role, const char* motion)
    {
        engine::Skeleton& skeleton = scene->create<engine::Skeleton>("role/role_" + std::to_string(role));
        skeleton.play(motion);
        skeleton.advance(0.0001);
        return skeleton;
    }
};

// Checks one role of each body type, because each type has its own animation for a defeat.
TEST_F(Fighters, LieOnTheGroundAfterADefeat)
{
    // The fallen body lies on the ground line. Its weapon and the side towards the viewer may reach `maxDepth` pixels
    // lower.
    constexpr int ground = 400, maxDepth = 45;
    for (const int role : {31001, 10011, 10013, 10032, 10039, 10040, 10020, 10030, 10062, 10021, 10059, 10012, 10109}) {
        engine::Skeleton& fallen = figurePlaying(role, "si");
        fallen.setPosition(640, ground);
        // Lets two seconds pass so that the figure has fallen before it is drawn.
        fallen.advance(2);
        draw();
        // Here y grows upwards from the bottom of the screen. Rows 0 to 354 must be as empty as
        // the corner, so a pixel 45 below the ground line passes and one 46 below it fails.
        for (int y = 0; y < ground - maxDepth; ++y)
            for (int x = 0; x < 1280; ++x)
                ASSERT_EQ(colourAt(x, y), colourAt(0, 0))
                    << "role " << role << " lies " << ground - y << " pixels below the ground line";
        // The figure must be gone before the next role is drawn, or its pixels would be blamed on
        // that role. The step lets the director run once after the removal.
        fallen.remove();
        engine::director().step();
    }
}

// The picture of a body part contains only the part's area, so anything drawn outside of it would be missing.
TEST_F(Fighters, DrawNothingOutsideTheAreasOfTheirParts)
{
    // The margin leaves room around the area where stray pixels can be seen. The tolerance accepts
    // soft edges that reach up to 2 pixels over the border.
    constexpr int margin = 20, tolerance = 2;
    StandInSupplier supplier;
    for (const int role :
        {31004, 10011, 10013, 10019, 10020, 10021, 10030, 10032, 10039, 10040, 10059, 10062, 10072, 10109})
        for (const FigurePart& part : figureOf(supplier.role(role)).parts) {
            const int width = static_cast<int>(part.area.width), height = static_cast<int>(part.area.height);
            Brush brush(width + 2 * margin, height + 2 * margin);
            // Shifts the drawing so that the area's corner lies at (margin, margin). An area that
            // begins at x = -30 is moved by 20 + 30 = 50 and begins at 20.
            brush.drawTransformed(margin - part.area.x, margin - part.area.y, 1,
                [&] { part.draw(brush, Mood::Shout); });
            const engine::Image drawn = brush.image();
            // Counts the pixels that are more than half opaque, by the fourth byte of each. For an
            // area 50 wide, columns below 18 or above 72 are outside.
            int outside = 0;
            for (int y = 0; y < drawn.height; ++y)
                for (int x = 0; x < drawn.width; ++x)
                    if (x < margin - tolerance || y < margin - tolerance || x > margin + width + tolerance
                        || y > margin + height + tolerance)
                        outside += drawn.pixels[static_cast<std::size_t>(y * drawn.width + x) * 4 + 3] > 128;
            EXPECT_EQ(outside, 0) << "the part " << part.name << " of role " << role << " draws outside its area";
        }
}

TEST_F(Fighters, StayVisibleWhileTheyTurn)
{
    for (const int role : {400, 10020}) {
        engine::Skeleton& turning = figurePlaying(role, "jineng2");
        // 24 steps of 1/30 second cover the first 0.8 seconds of the motion.
        for (int step = 1; step <= 24; ++step) {
            turning.advance(1 / 30.0);
            // The value "a" is the horizontal part of the root's transform. It is negative while
            // the figure is mirrored, and near 0 the figure would shrink to a line, so its
            // absolute value is checked.
            EXPECT_GT(std::abs(turning.boneTransform("root").a), 0.3)
                << "role " << role << " is almost invisible in step " << step;
        }
    }
}

/*
 * Turns a requested path into a picture, skeleton, font or sound, generating what the cache does
 * not hold. The form of the path decides which generator runs, and the generators get facts about
 * roles through a callback to role(), which reads the table once under mutex_. Pictures and sounds
 * go through cache_, while skeletons and the font are made again for each request. An optional
 * background thread fills the cache in advance through the same picture() and file() calls, so
 * both can run on two threads at once.
 */
#include "standin/supplier.h"

#include "standin/effects/effects.h"
#include "standin/figureskeleton.h"
#include "standin/fonts.h"
#include "standin/pictures.h"
#include "standin/synthesiser.h"

#include "base/json.h"
#include "engine/files.h"

#include <unordered_map>

#include <sys/resource.h>
#include <unistd.h>

namespace standin {

struct StandInSupplier::Tables {
    // Set before the table is opened, so a missing table is tried just once and leaves the map
    // empty.
    bool read = false;
    std::unordered_map<int, RoleFacts> roles;
};

StandInSupplier::StandInSupplier(const std::string& cacheFolder) : cache_(cacheFolder), tables_(std::make_unique<Tables>()) {}

// The thread uses this object, so it has to end before the members are destroyed; destroying a
// std::thread that is still joinable would also end the program.
StandInSupplier::~StandInSupplier() { stopGenerating(); }

// Holds the lock while reading, so a second thread waits for the full map, and returns a copy that
// can be used without the lock.
RoleFacts StandInSupplier::role(int id)
{
    const std::lock_guard lock(mutex_);
    if (!tables_->read) {
        tables_->read = true;
        // Copies the numbers and texts out of the table, because several threads need them, and base::Value must not be
        // shared between threads.
        const auto text = engine::files::read("cfg/rolelist.json");
        const base::Value rows = text ? base::readJson(*text, "cfg/rolelist.json") : base::Value();
        for (const auto& [key, row] : rows.fields()) {
            const auto number = [&row = row](const char* column) { return static_cast<int>(row[column].integer()); };
            // These values are matched to the members of RoleFacts by position, so their order
            // must follow the declaration there.
            tables_->roles[static_cast<int>(key.id())] = {static_cast<int>(key.id()), number("job"), number("race"),
                number("camp"), number("sex"), number("species"), number("livingType"), row["scale"].number(1) >= 1.3,
                row["name"].text(), number("rarity"), row["role_desc"].text()};
        }
    }
    const auto found = tables_->roles.find(id);
    return found != tables_->roles.end() ? found->second : RoleFacts{.id = id};
}

namespace {

// Returns the role's id in a path, with the number of the outfit if there is one: "31001" for
// "spine/role/role_31001.json" and "spine/role/31001.json", "400_3" for "figure/400_3/head.png". Returns "" for paths
// without a role.
std::string_view roleInPath(std::string_view path, std::string_view folder)
{
    if (!path.starts_with(folder))
        return {};
    path.remove_prefix(folder.size());
    if (path.starts_with("role_"))
        path.remove_prefix(5);
    return path.empty() || path[0] < '0' || path[0] > '9' ? std::string_view()
                                                          : path.substr(0, path.find_first_not_of("0123456789_"));
}

// Searches for the ending in the whole path, because it is followed by a number in paths such as "anniu.ogg#2", the
// second version of a sound.
bool isSound(std::string_view path)
{
    return path.starts_with("sound/") || path.find(".ogg") != path.npos || path.find(".aac") != path.npos;
}

} // namespace

// Decides from the path alone, without generating anything or asking the cache or the tables.
bool StandInSupplier::has(std::string_view path) const
{
    return path.ends_with(".png") || path.ends_with(".jpg") || !roleInPath(path, "spine/role/").empty()
        || path.starts_with("spine/effect") || isSound(path) || path == wordsFont;
}

std::optional<engine::Image> StandInSupplier::picture(std::string_view path)
{
    if (auto known = cache_.picture(path))
        return known;
    std::optional<engine::Image> image;
    // "this->" is needed because the variable hides the method of the same name.
    const auto role = [this](int id) { return this->role(id); };
    if (const std::string_view roleAndOutfit = roleInPath(path, "figure/"); !roleAndOutfit.empty()) {
        // For "figure/400_3/head.png" this leaves "head.png", and the next line passes on "head"
        // without the ending.
        const std::string_view part = path.substr(path.rfind('/') + 1);
        image = partPicture(figureOf(PictureRequest(roleAndOutfit, role).role()), part.substr(0, part.rfind('.')));
    } else
        image = paint(path, role);
    if (image)
        cache_.save(path, *image);
    return image;
}

std::optional<std::string> StandInSupplier::file(std::string_view path)
{
    if (const std::string_view roleAndOutfit = roleInPath(path, "spine/role/"); !roleAndOutfit.empty())
        return figureSkeleton(figureOf(PictureRequest(roleAndOutfit, [this](int id) { return role(id); }).role()),
            roleAndOutfit);
    if (path.starts_with("spine/effect") && path.ends_with(".json")) {
        const std::string_view name = path.substr(path.rfind('/') + 1);
        // Cuts off the five characters of ".json", which the condition above has made sure are
        // there.
        return effectSkeleton(name.substr(0, name.size() - 5));
    }
    if (path == wordsFont)
        return wordsFontFile();
    if (!isSound(path))
        return {};
    // A cached sound counts only if it starts like a WAV file; otherwise it is generated again and
    // saved anew.
    if (auto known = cache_.file(path); known && known->starts_with("RIFF"))
        return known;
    std::string made = generateSound(path, [this](int id) { return role(id); });
    cache_.save(path, made);
    return made;
}

int StandInSupplier::takeCount(std::string_view path) const { return takesOfSound(path); }

// Works through its side effect: picture() and file() save what they make, and the results are
// dropped. A skeleton leads to the pictures it names, by one recursive call for each quoted
// "figure/..." text. With quotes at 10 and 32, the path is the 21 characters from 11.
void StandInSupplier::generateForCache(const std::string& path)
{
    if (path.starts_with("spine/")) {
        const std::string skeleton = file(path).value_or("");
        for (std::size_t at = skeleton.find("\"figure/"); at != skeleton.npos && !stopping_;
            at = skeleton.find("\"figure/", at + 1))
            generateForCache(skeleton.substr(at + 1, skeleton.find('"', at + 1) - at - 1));
    } else if (isSound(path)) {
        // Take 1 has the plain path, higher takes get their name from takeName(). Checking
        // stopping_ between items keeps the wait in stopGenerating() to about one item.
        for (int take = takeCount(path); take > 0 && !stopping_; --take)
            if (const std::string name = take == 1 ? path : engine::takeName(path, take); !cache_.has(name))
                file(name);
    } else if (!cache_.has(path))
        picture(path);
}

void StandInSupplier::stopGenerating()
{
    // Must come before join(), which would otherwise wait for the whole list. The flag stays set,
    // so stopping is final.
    stopping_ = true;
    if (generatorThread_.joinable())
        generatorThread_.join();
}

void StandInSupplier::startGenerating(std::function<std::vector<std::string>()> list)
{
    // The second condition also protects the assignment below, because assigning to a joinable
    // std::thread ends the program.
    if (!cache_.isEnabled() || generatorThread_.joinable())
        return;
    // list is moved into the thread and called there, so what it uses must be fit for that thread.
    generatorThread_ = std::thread([this, list = std::move(list)] {
        // Gives this thread a low priority, so that the game does not become slower.
        ::setpriority(PRIO_PROCESS, static_cast<id_t>(::gettid()), 15);
        for (const std::string& path : list()) {
            if (stopping_)
                return;
            generateForCache(path);
        }
    });
}

} // namespace standin

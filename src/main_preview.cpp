// preview - draws a layout or a screen to a picture, without a display and without a server
//
// Usage: preview <layout or screen> <file.png> [<width> <height>] [steps=<number>] [role=<file>] [<node>=<text>] ...
//        preview pictures [<beginning>]
//
//   <layout or screen>   path below res/layout/ without ".json", or the name of a screen (see common/screens.h)
//   <width> <height>     size of the picture in pixels (default: 1280 720)
//   steps=<number>       run this number of steps (1/30 s each) before the picture is taken (default: 10)
//   role=<file>          show the screen with the data of this role. F12 in `client --developer` can save such a file.
//   <node>=<text>        set the text of a node. Its name can be a path, such as Panel_main/Text_1. The texts "hide"
//                        and "show" hide or show the node instead.
//
// The second form lists the names of generated pictures that layouts can use, or those with this beginning. A number or
// a state such as "-on" can follow each name.
//
// Example: preview demo/widgets-items items.png

#include "core/corebasescene.h"
#include "core/resources.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "init.h"

#include "base/file.h"
#include "base/json.h"
#include "base/number.h"
#include "engine/director.h"
#include "engine/files.h"
#include "engine/layout.h"
#include "engine/screen.h"
#include "engine/sound.h"
#include "engine/window.h"
#include "standin/pictures.h"

#include <cstdio>
#include <filesystem>
#include <map>

using namespace engine;

namespace {

struct Options {
    std::string layoutOrScreen, file;
    int width = 1280, height = 720;
    int steps = 10; // steps of the game loop before the picture is taken; heroes and monsters are fully visible after 6
    Value role;
    std::vector<std::pair<std::string, std::string>> texts;
};

bool read(Options& options, int count, char** words)
{
    std::vector<std::string> positional;
    for (int at = 1; at < count; ++at) {
        const std::string word = words[at];
        const std::size_t equals = word.find('=');
        const std::string name = word.substr(0, equals), value = equals == word.npos ? "" : word.substr(equals + 1);
        if (equals == word.npos)
            positional.push_back(word);
        else if (name == "steps")
            options.steps = static_cast<int>(base::parseInteger(value).value_or(10));
        else if (name == "role")
            options.role = base::readJson(base::readFile(value).value_or(""), value);
        else
            options.texts.emplace_back(name, value);
    }
    if (positional.size() != 2 && positional.size() != 4)
        return false;
    options.layoutOrScreen = positional[0];
    options.file = positional[1];
    if (positional.size() == 4) {
        const auto readPixels = [](const std::string& text, std::int64_t fallback) {
            return static_cast<int>(std::clamp<std::int64_t>(base::parseInteger(text).value_or(fallback), 64, 8000));
        };
        options.width = readPixels(positional[2], 1280);
        options.height = readPixels(positional[3], 720);
    }
    return true;
}

// Returns false, and prints the reason, if the text cannot be set.
bool setNodeText(const Node& root, const std::string& name, const std::string& text)
{
    const std::size_t slash = name.find('/');
    Node* node = root.findDeep(name.substr(0, slash));
    if (node && slash != name.npos)
        node = node->findPath(name.substr(slash + 1));
    if (!node)
        return std::fprintf(stderr, "cannot set a text: there is no node %s\n", name.c_str()), false;
    if (text == "hide" || text == "show")
        node->setVisible(text == "show");
    else if (auto* label = dynamic_cast<Label*>(node))
        label->setText(text);
    else if (auto* button = dynamic_cast<Button*>(node))
        button->setCaption(text);
    else if (auto* field = dynamic_cast<TextField*>(node))
        field->setText(text);
    else if (auto* digits = dynamic_cast<AtlasLabel*>(node))
        digits->setText(text);
    else
        return std::fprintf(stderr, "cannot set a text: the node %s has none\n", name.c_str()), false;
    return true;
}

// Puts a layout on an empty scene. Small layouts are centred. A layout that is as wide as the visible part of the
// canvas fills this part, as panels do.
Ref<Scene> sceneWith(const Ref<Widget>& root)
{
    const auto scene = make<Scene>();
    const Rect band = screen::visibleBand();
    if (root->width() >= band.width) {
        resizeToVisibleBand(*root);
    } else {
        root->setPosition(band.centre()
            - Vec2{root->width() * (0.5 - root->anchor().x), root->height() * (0.5 - root->anchor().y)});
    }
    scene->create<ColourLayer>(Colour::hex(0x1c1a2b), canvasSize);
    scene->add(root);
    return scene;
}

} // namespace

int main(int count, char** words)
{
    if (count >= 2 && std::string_view(words[1]) == "pictures") {
        for (const std::string& name : standin::pictureNames())
            if (count < 3 || name.starts_with(words[2]))
                std::puts(name.c_str());
        return 0;
    }
    Options options;
    if (!read(options, count, words)) {
        std::fprintf(stderr,
            "usage: preview <layout or screen> <file.png> [<width> <height>] [steps=30] [role=role.json] [<node>=<text> ...]\n");
        return 2;
    }
    int result = 1;
    try {
        useShippedResources(false); // without the cache, so that changes in the painters of standin/ are visible
        sound::setSilent(true);
        Window window({.title = "preview", .width = options.width, .height = options.height, .headless = true});
        files::setWritableFolder((std::filesystem::temp_directory_path() / "preview").string() + "/");
        setUpGame();
        if (options.role.isRecord())
            gPLAYER.setRoleData(options.role);
        if (!screens::has(options.layoutOrScreen)
            && !files::exists(
                std::filesystem::path("layout/" + options.layoutOrScreen).replace_extension(".json").string()))
            throw std::runtime_error("there is no layout or screen " + options.layoutOrScreen);
        const Ref<Scene> scene = screens::has(options.layoutOrScreen) ? screens::scene(options.layoutOrScreen)
                                                                      : sceneWith(loadLayout(options.layoutOrScreen));
        if (!scene)
            throw std::runtime_error(
                format("%s is a panel, which needs a screen below it. Enter: build/walk city panel=%s wait=1 picture=%s",
                    options.layoutOrScreen, options.layoutOrScreen, options.file));
        director().replace(scene);
        window.run(std::max(1, options.steps));
        bool areTextsSet = true;
        for (const auto& [name, text] : options.texts)
            areTextsSet &= setNodeText(*scene, name, text);
        window.draw();
        const bool saved = screen::writePng(screen::capture(), options.file);
        director().clear();
        result = saved && areTextsSet ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    director().stopWorkers();
    return result;
}

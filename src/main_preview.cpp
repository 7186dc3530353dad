// preview <layout> <file.png> [width height]: draws a layout without a display.

#include "core/resources.h"

#include "engine/director.h"
#include "engine/layout.h"
#include "engine/screen.h"
#include "engine/window.h"

#include <cstdio>
#include <cstdlib>

using namespace engine;

int main(int count, char** words)
{
    if (count != 3 && count != 5) {
        std::fprintf(stderr, "usage: preview <layout> <file.png> [<width> <height>]\n");
        return 2;
    }
    try {
        useShippedResources();
        const int width = count == 5 ? std::atoi(words[3]) : 1280, height = count == 5 ? std::atoi(words[4]) : 720;
        Window window({.title = "preview", .width = std::max(64, width), .height = std::max(64, height), .headless = true});
        const auto scene = make<Scene>();
        const Rect band = screen::visibleBand();
        const Ref<Widget> root = loadLayout(words[1]);
        // As panels do: boxes fill the band, small pieces stand in its middle.
        if (root->width() >= band.width) {
            root->setSize(band.width, band.height);
            root->relayout();
            root->setPosition(0, band.y);
        } else {
            root->setPosition(band.centre() - Vec2{root->width() * (0.5 - root->anchor().x), root->height() * (0.5 - root->anchor().y)});
        }
        scene->add(root);
        director().replace(scene);
        window.run(3);
        window.draw();
        const bool good = screen::writePng(screen::capture(), words[2]);
        director().clear();
        return good ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

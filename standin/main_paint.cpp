// paint <out.png> <path>...: what stands in for these pictures, side by side on one sheet.
// A path with a %d is painted with the numbers 1 to 8.

#include "base/format.h"
#include "engine/director.h"
#include "engine/files.h"
#include "engine/screen.h"
#include "engine/sprite.h"
#include "engine/window.h"
#include "standin/supplier.h"

#include <cstdio>

using namespace engine;

// Returns 2 for wrong usage, 1 if something throws or the file cannot be written, and 0 once the
// sheet is saved.
int main(int count, char** words)
{
    if (count < 3) {
        std::fprintf(stderr, "usage: paint <out.png> <path>...\n");
        return 2;
    }
    std::vector<std::string> paths;
    for (int at = 2; at < count; ++at) {
        const std::string path = words[at];
        // Only paths with a %d go through format(), so other percent signs in a plain path stay as
        // they are.
        if (path.find("%d") == std::string::npos)
            paths.push_back(path);
        else
            for (int number = 1; number <= 8; ++number)
                paths.push_back(base::format(path, number));
    }
    try {
        files::setSearchPaths({"./"});
        // Has to be set before the sprites are created, since they ask for their pictures by path.
        files::setSupplier(std::make_shared<standin::StandIns>());
        Window window({.title = "paint", .width = 1280, .height = 960, .headless = true});
        const auto scene = make<Scene>();
        scene->create<ColourLayer>(Colour::hex(0x5a5f86), canvasSize);
        double x = 10, y = 950, row = 0;
        for (const std::string& path : paths) {
            Sprite& sprite = scene->create<Sprite>(path);
            sprite.setAnchor(0, 1);
            // Shrinks a picture wider than a row, so 2520 becomes 1260. Starting at x = 10 it then
            // ends at 1270 and just fits, which keeps the test below from breaking an empty row.
            if (sprite.width() > 1260)
                sprite.setScale(1260 / sprite.width());
            const double wide = sprite.width() * sprite.scale(), high = sprite.height() * sprite.scale();
            if (x + wide > 1270) {
                x = 10;
                // y points up here, so the next row lies lower by the tallest picture of this one
                // plus a gap of 10.
                y -= row + 10;
                row = 0;
            }
            sprite.setPosition(x, y);
            x += wide + 10;
            row = std::max(row, high);
        }
        director().replace(scene);
        window.run(1);
        window.draw();
        const bool good = screen::writePng(screen::capture(), words[1]);
        // Lets go of the scene while the window still exists, and only after the picture has been
        // captured.
        director().clear();
        return good ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

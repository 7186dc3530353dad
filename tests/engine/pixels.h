// Fixture for tests that check the colours of pixels. It draws into an invisible window of 1280 x 960 pixels. One unit
// of a node's position or size is one pixel.
#pragma once

#include "engine/director.h"
#include "engine/screen.h"
#include "engine/window.h"

#include <gtest/gtest.h>

class PixelTest : public testing::Test {
protected:
    PixelTest()
    {
        window();
        engine::director().replace(scene);
        engine::director().step();
    }
    ~PixelTest() override { engine::director().clear(); }

    static engine::Window& window()
    {
        // This window is never deleted. Otherwise, the graphics driver would be unloaded, which leaks memory.
        static engine::Window& created
            = *new engine::Window({.title = "test", .width = 1280, .height = 960, .headless = true});
        return created;
    }
    void draw()
    {
        window().draw();
        image = engine::screen::capture();
    }
    // Returns the colour at a point of the canvas, as 0xrrggbb.
    unsigned colourAt(double x, double y) const
    {
        const auto offset = (static_cast<std::size_t>(959 - int(y)) * 1280 + static_cast<std::size_t>(x)) * 4;
        return static_cast<unsigned>(image.pixels[offset] << 16 | image.pixels[offset + 1] << 8
            | image.pixels[offset + 2]);
    }

    engine::Ref<engine::Scene> scene = engine::make<engine::Scene>();
    engine::Image image;
};

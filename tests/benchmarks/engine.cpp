#include "engine/director.h"
#include "engine/label.h"
#include "engine/sprite.h"
#include "engine/window.h"

#include "base/random.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {

// Returns a crowded scene: 2,000 pictures and 200 texts. 500 of the pictures run actions.
Ref<Scene> crowd()
{
    const auto scene = make<Scene>();
    std::vector<Ref<Picture>> differentPictures;
    for (int kind = 0; kind < 20; ++kind) {
        Image image(64, 64);
        std::fill(image.pixels.begin(), image.pixels.end(), static_cast<std::uint8_t>(255 - kind * 5));
        differentPictures.push_back(pictures().make(image));
    }
    base::Random random;
    for (int group = 0; group < 100; ++group) {
        Node& parent = scene->create<Node>();
        for (int at = 0; at < 20; ++at) {
            Sprite& sprite = parent.add(make<Sprite>(differentPictures[static_cast<std::size_t>(at)]));
            sprite.setPosition(random.between(0, 1280), random.between(120, 840));
            sprite.setScale(0.4);
            if (at % 4 == 0)
                sprite.run(forever(sequence({moveBy(0.5, {20, 0}), moveBy(0.5, {-20, 0})})));
        }
        for (int at = 0; at < 2; ++at)
            parent.create<Label>("第12关 深渊守卫", 18).setPosition(random.between(0, 1280), random.between(120, 840));
    }
    return scene;
}

void stepAlone(benchmark::State& state)
{
    director().replace(crowd());
    director().step();
    for (auto _ : state)
        director().step();
    director().clear();
}
BENCHMARK(stepAlone)->Unit(benchmark::kMillisecond);

// Draws into a window of 16 x 9 pixels, so that almost no time is spent on filling pixels.
void stepAndDrawingCalls(benchmark::State& state)
{
    Window window({.title = "benchmark", .width = 16, .height = 9, .headless = true});
    director().replace(crowd());
    director().step();
    for (auto _ : state) {
        director().step();
        window.draw();
    }
    director().clear();
}
BENCHMARK(stepAndDrawingCalls)->Unit(benchmark::kMillisecond);

} // namespace

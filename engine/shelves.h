// Shares out a box of pixels: shelves across it, each as high as what was first put there. What is given back is free
// at once, and empty shelves that lie side by side become one again.
#pragma once

#include <list>
#include <map>
#include <optional>

namespace engine {

class Shelves {
public:
    struct Place {
        int x, y;
    };
    Shelves(int width, int height) : width_(width), shelves_{{0, height, {{0, width}}}} {}

    std::optional<Place> take(int width, int height);
    void giveBack(Place place, int width);
    bool empty() const { return shelves_.size() == 1 && isFree(shelves_.front()); }

private:
    struct Shelf {
        int y, height;
        std::map<int, int> free; // where each gap begins, and its width
    };
    bool isFree(const Shelf& shelf) const { return !shelf.free.empty() && shelf.free.begin()->second == width_; }

    int width_;
    std::list<Shelf> shelves_; // from above, without gaps
};

} // namespace engine

// Finds free areas for small pictures in a large texture. The texture is divided into horizontal shelves. Each shelf is
// as high as the first picture on it. Areas that are no longer used can be reused immediately. Neighbouring shelves
// that are empty are merged into one.
#pragma once

#include <list>
#include <map>
#include <optional>

namespace engine {

class ShelfAllocator {
public:
    struct Place {
        int x, y;
    };
    ShelfAllocator(int width, int height) : width_(width), shelves_{{0, height, {{0, width}}}} {}

    std::optional<Place> allocate(int width, int height);
    void release(Place place, int width);
    bool empty() const { return shelves_.size() == 1 && isFree(shelves_.front()); }

private:
    struct Shelf {
        int y, height;
        std::map<int, int> free; // the free gaps on this shelf: the x position of each, and its width
    };
    bool isFree(const Shelf& shelf) const { return !shelf.free.empty() && shelf.free.begin()->second == width_; }

    int width_;
    std::list<Shelf> shelves_; // from top to bottom, without gaps between them
};

} // namespace engine

/*
 * Packs rectangles into horizontal shelves. allocate() picks a shelf, splits an unused one when
 * enough height would be left over, and cuts the rectangle from the left of the narrowest gap that
 * is wide enough; release() gives the width back and joins gaps and unused shelves again. Both
 * keep two rules: gaps on a shelf never touch, and a shelf's y identifies it.
 */
#include "engine/shelf_allocator.h"

#include <algorithm>

namespace engine {

std::optional<ShelfAllocator::Place> ShelfAllocator::allocate(int width, int height)
{
    constexpr int minShelfHeight = 8;
    auto best = shelves_.end();
    for (auto shelf = shelves_.begin(); shelf != shelves_.end(); ++shelf) {
        // A shelf in use may be at most half as high again as the request: height 20 accepts
        // shelves from 20 to 30.
        const bool fits = shelf->height >= height && (isFree(*shelf) || shelf->height <= height * 3 / 2)
            && std::ranges::any_of(shelf->free, [width](const auto& gap) { return gap.second >= width; });
        if (fits
            && (best == shelves_.end()
                || std::pair(isFree(*shelf), shelf->height) < std::pair(isFree(*best), best->height)))
            best = shelf;
    }
    if (best == shelves_.end())
        return std::nullopt;
    if (isFree(*best) && best->height - height >= minShelfHeight) {
        shelves_.insert(std::next(best), {best->y + height, best->height - height, {{0, width_}}});
        best->height = height;
    }
    const auto gap = std::ranges::min_element(best->free, {},
        [width](const auto& one) { return one.second >= width ? one.second : 1 << 30; });
    const auto [x, wide] = *gap;
    best->free.erase(gap);
    if (wide > width)
        best->free.emplace(x + width, wide - width);
    return Place{x, best->y};
}

// The place must come from allocate(), with the same width, because the shelf is found by its y
// alone.
void ShelfAllocator::release(Place place, int width)
{
    const auto shelf = std::ranges::find(shelves_, place.y, &Shelf::y);
    auto gap = shelf->free.emplace(place.x, width).first;
    if (const auto next = std::next(gap); next != shelf->free.end() && next->first == gap->first + gap->second) {
        gap->second += next->second;
        shelf->free.erase(next);
    }
    if (gap != shelf->free.begin())
        if (const auto before = std::prev(gap); before->first + before->second == gap->first) {
            before->second += gap->second;
            shelf->free.erase(gap);
        }
    if (!isFree(*shelf))
        return;
    if (const auto next = std::next(shelf); next != shelves_.end() && isFree(*next)) {
        shelf->height += next->height;
        shelves_.erase(next);
    }
    if (shelf != shelves_.begin())
        if (const auto before = std::prev(shelf); isFree(*before)) {
            before->height += shelf->height;
            shelves_.erase(shelf);
        }
}

} // namespace engine

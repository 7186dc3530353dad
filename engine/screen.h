// The size of the drawn area, and screenshots.
//
// The game draws on a canvas of 1280 x 960 points. The canvas is centred in the window, and scaled until it fills the
// window. The parts that do not fit are cut off: a 16:9 window shows the middle 1280 x 720 points.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"
#include "engine/picture.h"

namespace engine {

class Node;

namespace screen {

Size frameSize(); // the size of the drawn area, in pixels
void setFrameSize(Size pixels);
double pixelsPerPoint();
// Returns the part of the canvas in which panels are placed: 1280 wide, at most 720 high, in the middle.
Rect visibleBand();

// Returns a screenshot of the window, or an empty image if there is no window.
Image capture();
// Draws a node and everything inside it, and returns the result as a picture of the given size.
base::Ref<Picture> pictureOf(Node& node, Size size);
// Returns a blurred image, for backgrounds. `strength` is in pixels. The result has fewer pixels than the original, so
// it must be stretched to the original's size.
Image blurred(const Image& image, int strength);

bool writePng(const Image& image, const std::string& path);

} // namespace screen
} // namespace engine

// The window's measures, as the game sees them, and pictures of what is shown.
//
// The canvas of 1280 x 960 is scaled by the larger of the two ratios and centred, so what
// overflows is cut: a 16:9 window shows the band of 1280 x 720 in its middle.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"
#include "engine/picture.h"

namespace engine {

class Node;

namespace screen {

Size frameSize(); // of the window, in pixels
void setFrameSize(Size pixels);
double pixelsPerPoint();
// Where panels go: 1280 wide, at most 720 high, centred.
Rect visibleBand();

// What the window shows, in its pixels; empty where nothing can be drawn.
Image capture();
// What a node and all below it look like, as a picture of this size.
base::Ref<Picture> pictureOf(Node& node, Size size);
// A soft version, to lay under something else; `strength` in pixels. It has fewer pixels itself:
// stretch it to the place of the old one.
Image blurred(const Image& image, int strength);

bool writePng(const Image& image, const std::string& path);

} // namespace screen
} // namespace engine

// Tips that show for as long as a finger rests on something.
#pragma once

#include "house.h"

#include "engine/label.h"

// On the current screen above what is touched, or below it where there is no room.
Ref<Node> showHeldTip(const Ref<Widget>& tip, Size size, const Node& touched);

// A ground with a name and a text on it becomes as high as they need.
void fitHeldTip(Node& ground, Label& name, Label& text);

// Tips that are shown while the player holds a finger on something.
#pragma once

#include "enginenames.h"

#include "engine/label.h"

// Adds the tip to the current screen, above the touched node, or below the node if there is no room above. The tip is
// removed when the player lifts the finger. Returns the tip, so that the caller can remove it earlier.
Ref<Node> showPressTip(const Ref<Widget>& tip, Size size, const Node& touched);

// Sets the height of a tip's background so that the name and the text fit.
void fitPressTip(Node& ground, Label& name, Label& text);

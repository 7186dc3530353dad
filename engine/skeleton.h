// A skeleton: bones that move, and pictures in slots that ride on them.
//
// Its file is a JSON text of our own:
//
// {
//   "bones": [{"name": "root"}, {"name": "hip", "parent": "root", "x": 0, "y": 60, "rotation": 0,
//              "scaleX": 1, "scaleY": 1}, ...],          parents first; degrees, counter-clockwise
//   "slots": [{"name": "head", "bone": "head", "picture": "figure/200/head.png", "x": 0, "y": 40,
//              "rotation": 0, "scaleX": 1, "scaleY": 1, "anchorX": 0.5, "anchorY": 0.5,
//              "colour": "ffffffff", "blend": "normal"}, ...],       drawn in this order, y points up
//   "skins": {"red": {"head": "figure/201/head.png"}},      slot -> picture, "" for none
//   "animations": {
//     "walk": {
//       "duration": 0.8,                                  else the last key's time
//       "bones": {"hip": {"rotate": [[0, 0], [0.4, 12, "sine"], [0.8, 0]],   time, degrees, curve
//                         "move": [[0, 0, 0], [0.4, 0, 6]],                   time, x, y, curve
//                         "scale": [[0, 1, 1]]}},
//       "slots": {"effect": {"picture": [[0, "a.png"], [0.1, "b.png"], [0.2, ""]],
//                            "colour": [[0, "ffffffff"], [0.3, "ffffff00"]]}},
//       "events": [[0.4, "action"]]
//     }
//   },
//   "box": [-50, 0, 100, 200],                            else measured from the pictures
//   "like": "spine/effect/burst", "tint": "ff8040"        takes over what is not said here
// }
//
// Rotations, moves and scales of animations add to (scales: multiply) the bone's rest pose. The
// curve of a key is the way to the next one: "linear" (as where there is none), "step", "sine"
// (soft at both ends), "in", "out".
#pragma once

#include "engine/node.h"

namespace engine {
// The class follows.
} // namespace engine

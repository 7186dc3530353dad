// The game's title picture: heroes of both camps before an evening sky, under its crest.
#pragma once

#include "engine/node.h"

namespace login {

void addTitle(engine::Node& root);

} // namespace login

// Jewellery: ten blows make a batch, and what they give ranks it.
#pragma once

namespace forge {

constexpr int batch = 10, mostAtOnce = 5, highestRank = 9;

} // namespace forge

// Rules of making jewellery. A piece is finished after ten blows of the hammer. Up to five blows can be made at once.
// The points that the blows give determine the rank of the finished piece.
#pragma once

namespace forge {

constexpr int blowsPerPiece = 10, maxAtOnce = 5, highestRank = 9;

} // namespace forge

// Rules of making jewellery. A piece is finished after ten blows of the hammer. One request can make up to five blows.
// Each blow gives points, and their sum determines the rank of the finished piece.
#pragma once

namespace forge {

constexpr int blowsPerPiece = 10, maxAtOnce = 5, highestRank = 9;

} // namespace forge

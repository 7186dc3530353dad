// The format of packets between game and server. A packet consists of the text's length in four bytes (highest byte
// first) and the text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace native {

constexpr std::size_t longestPacket = 16 << 20;

std::string packed(std::string_view text);

// Collects received bytes, in pieces of any size, and returns the complete texts.
class PacketReader {
public:
    explicit PacketReader(std::size_t longest = longestPacket) : longest_(longest) {}
    void feed(std::string_view bytes) { buffer_.append(bytes); }
    std::optional<std::string> next();
    bool broken() const { return broken_; } // true: a packet was longer than allowed, so all following data is ignored

private:
    std::size_t longest_;
    std::string buffer_;
    std::size_t read_ = 0;
    bool broken_ = false;
};

} // namespace native

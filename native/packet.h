// The format of packets between game and server. A packet consists of the text's length in four bytes (highest byte
// first) and the text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace native {

constexpr std::size_t maxPacketBytes = 16 << 20;

std::string toPacket(std::string_view text);

// Collects received bytes, in pieces of any size, and returns the complete texts.
class PacketReader {
public:
    explicit PacketReader(std::size_t maxBytes = maxPacketBytes) : maxBytes_(maxBytes) {}
    void feed(std::string_view bytes) { buffer_.append(bytes); }
    std::optional<std::string> next(); // nothing if the next packet is not complete yet
    // Returns whether a packet was longer than allowed. The reader then ignores this packet and all data after it.
    bool isBroken() const { return broken_; }

private:
    std::size_t maxBytes_;
    std::string buffer_;
    std::size_t readPosition_ = 0; // start of the next packet in `buffer_`
    bool broken_ = false;
};

} // namespace native

// One text per packet: four bytes that say how long it is, highest first, then the text.
// The game server speaks the same.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace native {

constexpr std::size_t longestPacket = 16 << 20;

std::string packed(std::string_view text);

// Takes bytes as they come and gives whole texts.
class PacketReader {
public:
    explicit PacketReader(std::size_t longest = longestPacket) : longest_(longest) {}
    void feed(std::string_view bytes) { buffer_.append(bytes); }
    std::optional<std::string> next();
    bool broken() const { return broken_; } // a length beyond all reason: nothing more can be read

private:
    std::size_t longest_;
    std::string buffer_;
    std::size_t read_ = 0;
    bool broken_ = false;
};

} // namespace native

#include "native/packet.h"

#include <cstdint>

namespace native {

std::string toPacket(std::string_view text)
{
    const auto size = static_cast<std::uint32_t>(text.size());
    std::string packet;
    packet.reserve(text.size() + 4);
    for (const int shift : {24, 16, 8, 0})
        packet += static_cast<char>(size >> shift);
    packet += text;
    return packet;
}

std::optional<std::string> PacketReader::next()
{
    if (broken_ || buffer_.size() - readPosition_ < 4)
        return {};
    std::uint32_t size = 0;
    for (std::size_t at = 0; at < 4; ++at)
        size = size << 8 | static_cast<unsigned char>(buffer_[readPosition_ + at]);
    if (size > maxBytes_) {
        broken_ = true;
        return {};
    }
    if (buffer_.size() - readPosition_ - 4 < size)
        return {};
    std::string text = buffer_.substr(readPosition_ + 4, size);
    readPosition_ += 4 + size;
    // Packets that were read are removed only now and then, because removing each one separately would be slow when
    // many small packets arrive at once.
    if (readPosition_ == buffer_.size() || readPosition_ > (1 << 16)) {
        buffer_.erase(0, readPosition_);
        readPosition_ = 0;
    }
    return text;
}

} // namespace native

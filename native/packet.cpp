#include "native/packet.h"

#include <cstdint>

namespace native {

std::string packed(std::string_view text)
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
    if (broken_ || buffer_.size() - read_ < 4)
        return {};
    std::uint32_t size = 0;
    for (std::size_t at = 0; at < 4; ++at)
        size = size << 8 | static_cast<unsigned char>(buffer_[read_ + at]);
    if (size > longest_) {
        broken_ = true;
        return {};
    }
    if (buffer_.size() - read_ - 4 < size)
        return {};
    std::string text = buffer_.substr(read_ + 4, size);
    read_ += 4 + size;
    // Packets that were read are removed only now and then, because removing each one separately would be slow when
    // many small packets arrive at once.
    if (read_ == buffer_.size() || read_ > (1 << 16)) {
        buffer_.erase(0, read_);
        read_ = 0;
    }
    return text;
}

} // namespace native

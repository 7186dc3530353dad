/*
 * Pads the text to whole blocks of 64 bytes and mixes each block into five running sums, which
 * form the result. The blocks must be handled in order, because each one starts from the sums of
 * those before it.
 */
#include "native/sha1.h"

#include <array>
#include <bit>
#include <cstdint>
#include <cstdio>

namespace native {

std::string sha1(std::string_view text)
{
    std::string bytes(text);
    bytes += '\x80';
    // Leaves 8 bytes of the last block for the length. A text of 3 bytes gets the end mark and 52
    // zeros, which makes 56; a text of 56 bytes needs a second block.
    while (bytes.size() % 64 != 56)
        bytes += '\0';
    // Appends the length in bits without the padding, highest byte first.
    for (int shift = 56; shift >= 0; shift -= 8)
        bytes += static_cast<char>(static_cast<std::uint64_t>(text.size()) * 8 >> shift);

    std::array<std::uint32_t, 5> sum{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0};
    for (std::size_t block = 0; block < bytes.size(); block += 64) {
        std::array<std::uint32_t, 80> word{};
        for (std::size_t at = 0; at < 80; ++at)
            if (at < 16)
                for (std::size_t byte = 0; byte < 4; ++byte)
                    word[at] = word[at] << 8 | static_cast<std::uint8_t>(bytes[block + 4 * at + byte]);
            else
                word[at] = std::rotl(word[at - 3] ^ word[at - 8] ^ word[at - 14] ^ word[at - 16], 1);
        auto [a, b, c, d, e] = sum;
        for (std::size_t at = 0; at < 80; ++at) {
            const auto [mixed, constant] = at < 20 ? std::pair{(b & c) | (~b & d), 0x5a827999u}
                : at < 40                          ? std::pair{b ^ c ^ d, 0x6ed9eba1u}
                : at < 60                          ? std::pair{(b & c) | (b & d) | (c & d), 0x8f1bbcdcu}
                                                   : std::pair{b ^ c ^ d, 0xca62c1d6u};
            const std::uint32_t next = std::rotl(a, 5) + mixed + e + constant + word[at];
            // The order matters: each variable takes its neighbour's old value before that one is
            // overwritten.
            e = d, d = c, c = std::rotl(b, 30), b = a, a = next;
        }
        sum[0] += a, sum[1] += b, sum[2] += c, sum[3] += d, sum[4] += e;
    }
    // Five sums of 8 digits each, and the terminating zero.
    char digits[41];
    std::snprintf(digits, sizeof digits, "%08x%08x%08x%08x%08x", sum[0], sum[1], sum[2], sum[3], sum[4]);
    return digits;
}

} // namespace native

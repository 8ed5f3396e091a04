/*
 * Writes signed integers in as few 7-bit groups as they need, and reads them back off the front of
 * a view.
 */
#include "online/transport/encoding.h"

namespace Online::Encoding {

void AppendInteger(std::string& bytes, std::int64_t value) {
    // Maps 0, -1, 1, -2 to 0, 1, 2, 3, so small negative numbers stay short. 64 becomes 128 and
    // takes two bytes, 0x80 0x01.
    std::uint64_t zigzag = (static_cast<std::uint64_t>(value) << 1) ^ static_cast<std::uint64_t>(value >> 63);
    for (; zigzag >= 0x80; zigzag >>= 7) {
        bytes.push_back(static_cast<char>(zigzag | 0x80));
    }
    bytes.push_back(static_cast<char>(zigzag));
}

std::optional<std::int64_t> TakeInteger(std::string_view& bytes) {
    std::uint64_t zigzag = 0;
    // Reads ten bytes at most. The bytes read are gone from the view even if the number turns out
    // unfinished.
    for (int shift = 0; shift < 64 && !bytes.empty(); shift += 7) {
        const auto byte = static_cast<std::uint8_t>(bytes.front());
        bytes.remove_prefix(1);
        zigzag |= std::uint64_t{byte & 0x7fu} << shift;
        if (byte < 0x80) {
            return static_cast<std::int64_t>((zigzag >> 1) ^ (0 - (zigzag & 1)));
        }
    }
    return std::nullopt;
}

}  // namespace Online::Encoding

#pragma once

#include <cstdint>

namespace Online {

enum class Delivery : std::uint8_t {
    Reliable,    ///< arrives once and in order; a loss only delays it
    Unreliable,  ///< may be lost or overtaken
};

}  // namespace Online

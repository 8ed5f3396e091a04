/*
 * Checks an address in the base class, before the virtual Launch sees it, so that the same rule
 * holds for the simulated device, which merely records it.
 */
#include "engine/core/device.h"

#include <algorithm>

#include "engine/core/text.h"

namespace Engine {

bool Device::OpenAddress(std::string_view address) {
    const bool knownScheme =
        address.starts_with("https://") || address.starts_with("http://") || address.starts_with("mailto:");
    return knownScheme && std::ranges::none_of(DecodeUtf8(address), IsControl) && Launch(address);
}

bool SimulatedDevice::Launch(std::string_view address) {
    openedAddresses.emplace_back(address);
    return true;
}

}  // namespace Engine

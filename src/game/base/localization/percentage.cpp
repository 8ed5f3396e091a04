/*
 * Moves or spaces the percent sign to suit the current language.
 */
#include "game/base/localization/percentage.h"

#include "game/base/localization/localization_system.h"

namespace Kestrum {

std::string LocalisePercentage(std::string percentage) {
    using enum LocalizationSystem::Language;
    constexpr const char* NoBreakSpace = "\u00A0";
    // The text must end in its sign: for "25%" this is 2, so Turkish puts "%" before "25", and
    // French puts the space between them.
    const std::size_t sign = percentage.size() - 1;
    switch (LocalizationSystem::GetLanguage()) {
        case turkish: return "%" + percentage.substr(0, sign);
        case russian:
        case spanish:
        case french:
        case belarusian:
        case romanian: return percentage.insert(sign, NoBreakSpace);
        default: return percentage;
    }
}

}  // namespace Kestrum

#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "engine/core/ref.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::ExtensionMethods {

/// Not clamped.
constexpr float Remap(float value, float from1, float to1, float from2, float to2) {
    return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
}

/// Whether the text has nothing but spaces. Tabs count as text.
bool IsEmptyOrAllSpaces(std::string_view text);
/// "1,234,567"
std::string ToCurrency(std::int64_t value);
/// "[TAG]"
std::string ToTag(std::string_view value);
/// "[TAG] name"
std::string ToTaggedName(std::string_view tag, std::string_view name);

/// Formats Unix milliseconds in the device's local time, by a pattern of `FormatDate`.
std::string ObjectToStringDate(std::int64_t unixTimeStamp, std::string_view format);
/// Tells in the player's language how long before `now` a time was: "5 minutes ago".
std::string ConvertUnixTimeStampToStringDate(std::int64_t unixTimeStamp, std::int64_t now);

// All functions from here on skip empty references.

void SetVisible(const Ref<Ui::Group>& group, bool state);
void SetAllActive(std::span<const Ref<Entity>> objects, bool state);
void SetAllActive(std::span<const Ref<Ui::Button>> buttons, bool state);
/// Activates the chosen object and deactivates the others.
void ActivateOnly(std::span<const Ref<Entity>> objects, int chosen);
void ActivateOnly(std::initializer_list<Ref<Entity>> objects, const Ref<Entity>& chosen);
void RemoveAllListeners(std::span<const Ref<Ui::Button>> buttons);

}  // namespace Kestrum::ExtensionMethods

namespace Kestrum {

/// Forbids leading and double spaces: `input.validator = InputDigitValidator::Validate`.
struct InputDigitValidator {
    /// The character to insert at the caret, or 0 to refuse it.
    static char32_t Validate(std::u32string_view text, std::size_t pos, char32_t character);
};

}  // namespace Kestrum

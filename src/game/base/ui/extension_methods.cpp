/*
 * Builds display text from numbers, tags and time stamps, switches interface objects on and off,
 * and filters typed characters. The functions keep no state between calls. The words of an age and
 * the separator in a currency value come from LocalizationSystem at the time of the call, so a
 * string that was built earlier keeps its old language. Both functions that take a time stamp pass
 * it through ClampTimeStamp before they calculate with it.
 */
#include "game/base/ui/extension_methods.h"

#include <algorithm>
#include <chrono>

#include <fmt/core.h>

#include "engine/core/text.h"
#include "engine/scene/app.h"
#include "engine/ui/group.h"
#include "engine/ui/widgets/button.h"
#include "game/base/localization/localization_system.h"

namespace Kestrum::ExtensionMethods {
namespace {

using namespace std::chrono;

/// Limits a stored time stamp to the years 1970 to 9998, because a faulty one could overflow the date arithmetic.
milliseconds ClampTimeStamp(std::int64_t unixTimeStamp) {
    // The bound leaves a year of room before year 10000, so the UTC offset that ObjectToStringDate
    // adds after clamping cannot push the year to five digits.
    constexpr std::int64_t StartOfYear9999 = 253'370'764'800'000;
    return milliseconds(std::clamp<std::int64_t>(unixTimeStamp, 0, StartOfYear9999));
}

// Drops the remainder of the division: 3 hours and 59 minutes count as 3 hours. The number comes
// before the words in every language.
template <class Unit>
std::string Counted(milliseconds age, std::string_view key) {
    return fmt::format("{} {}", duration_cast<Unit>(age).count(), LocalizationSystem::GetLocalisedValue(key));
}

/// The separator between groups of three digits.
std::string_view GroupSeparator(LocalizationSystem::Language language) {
    // A no-break space keeps a line from wrapping inside a number. It takes two bytes in UTF-8, so
    // separators are strings and not single characters.
    constexpr std::string_view FixedSpace = "\u00A0";
    switch (language) {
        using enum LocalizationSystem::Language;
        case russian:
        case bulgarian:
        case french:
        case polish:
        case ukrainian:
        case belarusian: return FixedSpace;
        case turkish:
        case azerbaycan:
        case spanish:
        case endonesian:
        case portuguese:
        case romanian:
        case vietnamese: return ".";
        default: return ",";
    }
}

}  // namespace

bool IsEmptyOrAllSpaces(std::string_view text) {
    return text.find_first_not_of(' ') == std::string_view::npos;
}

std::string ToCurrency(std::int64_t value) {
    std::string text;
    for (const char character : FormatGrouped(value)) {
        // Only the commas of FormatGrouped are replaced, so 1,234,567 becomes 1.234.567 in
        // Spanish. The view of the single character points at the loop variable and is used up
        // before the next turn.
        text += character == ',' ? GroupSeparator(LocalizationSystem::GetLanguage()) : std::string_view(&character, 1);
    }
    return text;
}

std::string ToTag(std::string_view value) {
    return fmt::format("[{}]", value);
}

std::string ToTaggedName(std::string_view tag, std::string_view name) {
    return fmt::format("{} {}", ToTag(tag), name);
}

std::string ObjectToStringDate(std::int64_t unixTimeStamp, std::string_view format) {
    const minutes offset(App::Current().GetDevice().Info().utcOffsetMinutes);
    return FormatDate((ClampTimeStamp(unixTimeStamp) + offset).count(), format);
}

// The tests run from the shortest age to the longest, and each relies on the earlier ones having
// failed. An age of 90 minutes fails the test for one hour and passes the one for two, which gives
// "oneHourAgo". Single units have text keys of their own, so Counted starts at 2. A time after
// `now` gives a negative age and reads as "now". Weeks are the largest unit: 400 days count as 57
// weeks.
std::string ConvertUnixTimeStampToStringDate(std::int64_t unixTimeStamp, std::int64_t now) {
    const milliseconds age = milliseconds(now) - ClampTimeStamp(unixTimeStamp);
    if (age < minutes(2)) {
        return LocalizationSystem::GetLocalisedValue(age < minutes(1) ? "now" : "oneMinuteAgo");
    }
    if (age < hours(1)) {
        return Counted<minutes>(age, "minuteAgo");
    }
    if (age < hours(2)) {
        return LocalizationSystem::GetLocalisedValue("oneHourAgo");
    }
    if (age < days(1)) {
        return Counted<hours>(age, "hoursAgo");
    }
    if (age < days(2)) {
        return LocalizationSystem::GetLocalisedValue("yesterday");
    }
    if (age < weeks(1)) {
        return Counted<days>(age, "daysAgo");
    }
    return age < weeks(2) ? LocalizationSystem::GetLocalisedValue("oneWeekAgo") : Counted<weeks>(age, "weekAgo");
}

void SetVisible(const Ref<Ui::Group>& group, bool state) {
    if (group) {
        group->SetVisible(state);
    }
}

void SetAllActive(std::span<const Ref<Entity>> objects, bool state) {
    for (const Ref<Entity>& object : objects) {
        if (object) {
            object->SetActive(state);
        }
    }
}

void SetAllActive(std::span<const Ref<Ui::Button>> buttons, bool state) {
    for (const Ref<Ui::Button>& button : buttons) {
        if (button) {
            // This switches the button's whole entity, not just its ability to be pressed.
            button->GetEntity().SetActive(state);
        }
    }
}

// An index outside the list, such as -1, matches nothing and so deactivates every object.
void ActivateOnly(std::span<const Ref<Entity>> objects, int chosen) {
    for (int index = 0; index < std::ssize(objects); ++index) {
        if (objects[index]) {
            objects[index]->SetActive(index == chosen);
        }
    }
}

void ActivateOnly(std::initializer_list<Ref<Entity>> objects, const Ref<Entity>& chosen) {
    // If `chosen` is not in the list, the search ends at the list's size. No index equals that, so
    // all the objects are deactivated.
    const auto place = std::ranges::find(objects, chosen) - objects.begin();
    ActivateOnly(std::span(objects), static_cast<int>(place));
}

void RemoveAllListeners(std::span<const Ref<Ui::Button>> buttons) {
    for (const Ref<Ui::Button>& button : buttons) {
        if (button) {
            button->onClick.Clear();
        }
    }
}

}  // namespace Kestrum::ExtensionMethods

namespace Kestrum {

char32_t InputDigitValidator::Validate(std::u32string_view text, std::size_t pos, char32_t character) {
    // The tests of `pos` must come first: at 0, `pos - 1` would wrap round and index far outside
    // the text. In "ab" a space is accepted at position 2, because it follows "b", but refused at
    // position 0.
    const bool followsText = pos > 0 && pos <= text.size() && text[pos - 1] != U' ';
    return character != U' ' || followsText ? character : U'\0';
}

}  // namespace Kestrum

/*
 * Walks UTF-8 strings one character at a time, and turns numbers and dates into text and numbers
 * back. DecodeNext is the shared step: it reads at an offset that the caller owns and moves that
 * offset on even over a bad byte, so the loops built on it end. AppendUtf8 is its counterpart for
 * writing. The parsers share one template, which trims first and then demands a full match.
 * Doubles are printed through FormatFixed, while FormatDate fills its pattern with FormatPadded
 * and ReplaceAll. No state is kept between calls.
 */
#include "engine/core/text.h"

#include <array>
#include <charconv>
#include <chrono>
#include <cmath>

#include <fmt/format.h>
#include <utf8proc.h>

namespace Engine {
namespace {

/// The number of bytes of the character at `offset`, or a negative number when they are not valid.
utf8proc_ssize_t ReadCharacter(std::string_view text, std::size_t offset, utf8proc_int32_t& character) {
    // The offset must not lie beyond the end of the text, or the unsigned subtraction below wraps
    // around.
    const auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data() + offset);
    return utf8proc_iterate(bytes, static_cast<utf8proc_ssize_t>(text.size() - offset), &character);
}

template <class Number>
std::optional<Number> Parse(std::string_view text) {
    text = Trim(text);
    // std::from_chars accepts a minus but no plus, so one plus is dropped here. "+-5" keeps its
    // plus and therefore fails instead of reading as -5.
    if (text.starts_with('+') && !text.starts_with("+-")) {
        text.remove_prefix(1);
    }
    Number value{};
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    // Checking where the parser stopped refuses "12px". Empty text and values out of range come
    // back as an error.
    return error == std::errc() && stop == end ? std::optional(value) : std::nullopt;
}

}  // namespace

bool IsValidUtf8(std::string_view text) {
    utf8proc_int32_t character = 0;
    for (std::size_t offset = 0; offset < text.size();) {
        const utf8proc_ssize_t length = ReadCharacter(text, offset, character);
        // A length of zero or less would keep the offset from advancing, so it has to end the
        // loop.
        if (length <= 0) {
            return false;
        }
        offset += length;
    }
    return true;
}

char32_t DecodeNext(std::string_view text, std::size_t& offset) {
    utf8proc_int32_t character = 0;
    const utf8proc_ssize_t length = ReadCharacter(text, offset, character);
    // Skipping a single byte after a failure lets decoding pick up again at the next valid
    // character.
    offset += length > 0 ? length : 1;
    return length > 0 ? static_cast<char32_t>(character) : ReplacementCharacter;
}

std::u32string DecodeUtf8(std::string_view text) {
    std::u32string characters;
    for (std::size_t offset = 0; offset < text.size();) {
        characters.push_back(DecodeNext(text, offset));
    }
    return characters;
}

std::string EncodeUtf8(std::u32string_view text) {
    std::string bytes;
    for (const char32_t character : text) {
        AppendUtf8(bytes, character);
    }
    return bytes;
}

void AppendUtf8(std::string& text, char32_t character) {
    const auto code = static_cast<utf8proc_int32_t>(character);
    std::array<utf8proc_uint8_t, 4> bytes{};
    // Surrogates and values above U+10FFFF cannot be encoded, so ReplacementCharacter is written
    // for them. Four bytes are enough for any valid character.
    const utf8proc_ssize_t length =
        utf8proc_encode_char(utf8proc_codepoint_valid(code) ? code : ReplacementCharacter, bytes.data());
    text.append(bytes.begin(), bytes.begin() + length);
}

int Utf16Length(char32_t character) {
    constexpr char32_t LastOfOneUnit = 0xFFFF;
    // Characters above U+FFFF take a surrogate pair in UTF-16.
    return character > LastOfOneUnit ? 2 : 1;
}

int Utf16Length(std::string_view text) {
    int units = 0;
    for (std::size_t offset = 0; offset < text.size();) {
        units += Utf16Length(DecodeNext(text, offset));
    }
    return units;
}

std::string_view TruncateUtf16(std::string_view text, int units) {
    for (std::size_t offset = 0; offset < text.size();) {
        const std::size_t start = offset;
        units -= Utf16Length(DecodeNext(text, offset));
        // Cuts before the character that overran the limit. With 2 units, "a" leaves 1 and a
        // following emoji leaves -1, so only "a" is returned.
        if (units < 0) {
            return text.substr(0, start);
        }
    }
    return text;
}

bool IsControl(char32_t character) {
    return utf8proc_category(static_cast<utf8proc_int32_t>(character)) == UTF8PROC_CATEGORY_CC;
}

bool IsWhiteSpace(char32_t character) {
    const utf8proc_category_t category = utf8proc_category(static_cast<utf8proc_int32_t>(character));
    // Unicode files tab through carriage return under control characters, so the category tests
    // alone would miss line breaks.
    return (character >= '\t' && character <= '\r') || category == UTF8PROC_CATEGORY_ZS ||
           category == UTF8PROC_CATEGORY_ZL || category == UTF8PROC_CATEGORY_ZP;
}

bool IsInvisible(char32_t character) {
    // This character draws nothing, yet Unicode classes it as a symbol, so neither of the property
    // tests catches it.
    constexpr char32_t BrailleBlank = U'\u2800';
    const utf8proc_property_t* property = utf8proc_get_property(static_cast<utf8proc_int32_t>(character));
    return property->ignorable != 0 || property->category == UTF8PROC_CATEGORY_CF || character == BrailleBlank;
}

bool IsVirama(char32_t character) {
    constexpr utf8proc_propval_t ViramaClass = 9;
    return utf8proc_get_property(static_cast<utf8proc_int32_t>(character))->combining_class == ViramaClass;
}

std::string ToLower(std::string_view text) {
    std::string lower;
    // Only a first guess: a lower-case character may need a different number of bytes, and a bad
    // byte grows into a whole ReplacementCharacter.
    lower.reserve(text.size());
    for (std::size_t offset = 0; offset < text.size();) {
        AppendUtf8(lower, utf8proc_tolower(static_cast<utf8proc_int32_t>(DecodeNext(text, offset))));
    }
    return lower;
}

std::string_view Trim(std::string_view text) {
    // These starting values make text of nothing but white space, or none at all, come out as an
    // empty view.
    std::size_t first = text.size();
    std::size_t end = 0;
    for (std::size_t offset = 0; offset < text.size();) {
        const std::size_t start = offset;
        if (!IsWhiteSpace(DecodeNext(text, offset))) {
            first = std::min(first, start);
            // Ends just past the latest character that is not white space, so inner spaces stay: "
            // a b " gives first 2 and end 5.
            end = offset;
        }
    }
    return text.substr(first, end > first ? end - first : 0);
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (std::size_t end = text.find(separator); end != std::string_view::npos; end = text.find(separator)) {
        pieces.push_back(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
    // The rest after the last separator is a piece too, so "a," gives "a" and "", and empty text
    // gives one empty piece.
    pieces.push_back(text);
    return pieces;
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    std::string replaced;
    // An empty `from` is found at every position without using up any text, so it must not enter
    // the loop.
    for (std::size_t at = text.find(from); !from.empty() && at != std::string_view::npos; at = text.find(from)) {
        replaced.append(text.substr(0, at)).append(to);
        // Moves past the match in the source, so the inserted text is never searched again and
        // `to` may contain `from`.
        text.remove_prefix(at + from.size());
    }
    return replaced.append(text);
}

std::optional<int> ParseInt(std::string_view text) {
    return Parse<int>(text);
}

std::optional<std::int64_t> ParseInt64(std::string_view text) {
    return Parse<std::int64_t>(text);
}

std::optional<double> ParseDouble(std::string_view text) {
    const std::optional<double> value = Parse<double>(text);
    // std::from_chars also reads "inf" and "nan" as numbers.
    return value && std::isfinite(*value) ? value : std::nullopt;
}

std::string FormatGrouped(std::int64_t value) {
    std::string text = std::to_string(value);
    const int firstDigit = value < 0 ? 1 : 0;
    // Works from the right, so that inserting a comma does not shift the places still to come. For
    // -1234567 the commas go in at 5 and then 2. The bound keeps -123 from becoming "-,123".
    for (int at = static_cast<int>(text.size()) - 3; at > firstDigit; at -= 3) {
        text.insert(at, 1, ',');
    }
    return text;
}

std::string FormatFixed(double value, int decimals) {
    const double scale = std::pow(10.0, decimals);
    // Rounds before formatting because fmt would take 2.5 with no decimals to the even "2", while
    // std::round gives 3.
    const double rounded = std::round(value * scale) / scale;
    // Negative zero equals zero, so -0.4 with no decimals becomes plain 0.0 and prints without a
    // sign.
    return fmt::format("{:.{}f}", rounded == 0 ? 0.0 : rounded, decimals);
}

std::string FormatTrimmed(double value, int maxDecimals) {
    std::string text = FormatFixed(value, maxDecimals);
    // Without a decimal point the zeros belong to the number itself, and 100 would shrink to "1".
    if (text.find('.') != std::string::npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) {
            text.pop_back();
        }
    }
    return text;
}

std::string FormatPercent(double share) {
    return FormatFixed(share * 100, 0) + "%";
}

std::string FormatPadded(std::int64_t value, int digits) {
    // The width in fmt includes the sign, so a negative value gets one more place: -7 with three
    // digits is "-007".
    return fmt::format("{:0{}}", value, value < 0 ? digits + 1 : digits);
}

std::string FormatDate(std::int64_t unixMilliseconds, std::string_view pattern) {
    using namespace std::chrono;
    // Stored times may be anything, but the calendar here only runs from the year 1 to 9999.
    constexpr std::int64_t Earliest = -62'135'596'800'000;
    constexpr std::int64_t Latest = 253'402'300'799'999;
    const sys_time<milliseconds> moment{milliseconds(std::clamp(unixMilliseconds, Earliest, Latest))};
    // Rounds down rather than towards zero, so a moment before 1970 keeps a positive time of day:
    // -1 ms falls on 1969-12-31 at 23:59:59.
    const sys_days day = floor<days>(moment);
    const year_month_day date(day);
    const hh_mm_ss time(moment - day);

    const std::pair<std::string_view, std::int64_t> fields[] = {
        {"yyyy", int(date.year())},   {"MM", unsigned(date.month())}, {"dd", unsigned(date.day())},
        {"HH", time.hours().count()}, {"mm", time.minutes().count()}, {"ss", time.seconds().count()},
    };
    std::string text(pattern);
    // Each value is inserted as digits only, so it cannot form a field that a later round would
    // replace.
    for (const auto& [field, value] : fields) {
        text = ReplaceAll(text, field, FormatPadded(value, static_cast<int>(field.size())));
    }
    return text;
}

}  // namespace Engine

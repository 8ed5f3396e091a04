/// Text is UTF-8 everywhere. Nothing here depends on the machine's locale.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

inline constexpr char32_t ReplacementCharacter = U'\uFFFD';

bool IsValidUtf8(std::string_view text);
/// Reads the character at `offset` and moves past it. A bad byte reads as ReplacementCharacter.
char32_t DecodeNext(std::string_view text, std::size_t& offset);
std::u32string DecodeUtf8(std::string_view text);
std::string EncodeUtf8(std::u32string_view text);
void AppendUtf8(std::string& text, char32_t character);

/// Counts UTF-16 units, in which the limits on names and inputs are given.
int Utf16Length(std::string_view text);
int Utf16Length(char32_t character);
/// The longest beginning of at most `units` UTF-16 units that splits no character.
std::string_view TruncateUtf16(std::string_view text, int units);

bool IsControl(char32_t character);
bool IsWhiteSpace(char32_t character);
/// True for characters that affect the text without being drawn: joiners, direction marks, fillers and the like.
bool IsInvisible(char32_t character);
/// True for the sign that joins consonants in the scripts of India and its neighbours.
bool IsVirama(char32_t character);
std::string ToLower(std::string_view text);
std::string_view Trim(std::string_view text);
/// Keeps empty pieces. The pieces point into `text`.
std::vector<std::string_view> Split(std::string_view text, char separator);
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

/// The whole text, apart from white space around it, must be the number.
std::optional<int> ParseInt(std::string_view text);
std::optional<std::int64_t> ParseInt64(std::string_view text);
/// Refuses infinities and NaN.
std::optional<double> ParseDouble(std::string_view text);

// The formats below round halves away from zero and never print "-0".

/// 1234567 as "1,234,567".
std::string FormatGrouped(std::int64_t value);
/// 1.5 with two decimals as "1.50".
std::string FormatFixed(double value, int decimals);
/// 1.5 with at most two decimals as "1.5", and 2 as "2".
std::string FormatTrimmed(double value, int maxDecimals);
/// 0.77 as "77%".
std::string FormatPercent(double share);
/// 7 with three digits as "007".
std::string FormatPadded(std::int64_t value, int digits);
/// A moment in UTC, by a pattern of yyyy, MM, dd, HH, mm and ss: "MM/dd/yyyy". Other characters stand for themselves.
std::string FormatDate(std::int64_t unixMilliseconds, std::string_view pattern);

}  // namespace Engine

#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// Converts character by character, in the same way on every machine and in every language.
std::string ToUpper(std::string_view text);

/// Joins each letter and its marks into one character where Unicode has one (NFC), so that texts that look the same are
/// equal. Text that is not valid UTF-8 stays as it is.
std::string Compose(std::string_view text);

}  // namespace Engine

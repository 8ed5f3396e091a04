#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// The same on every machine and in every language, character by character; ToLower is its fellow in text.h.
std::string ToUpper(std::string_view text);

/// With each letter and its marks as one character where there is one (Unicode's NFC), so that what looks the same is
/// the same. Text that is no UTF-8 stays as it is.
std::string Compose(std::string_view text);

}  // namespace Engine

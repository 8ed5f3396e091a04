/// The pictures that an operator's `bannerLocation` can name, for products and news.
#pragma once

#include <array>
#include <string_view>

namespace Rules {

/// A location that begins with this names no file on the server: the game draws the picture. After it comes one of
/// `BuiltInBanners`, or nothing for a picture of what the product contains.
inline constexpr std::string_view BuiltInPicture = "built-in:";
/// In the same order as `Content::Banner`.
inline constexpr std::array<std::string_view, 4> BuiltInBanners{"armoury", "enemy", "campfire", "squad"};

}  // namespace Rules

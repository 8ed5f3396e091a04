/// The pictures of products and news: where an operator's `bannerLocation` finds them.
#pragma once

#include <array>
#include <string_view>

namespace Rules {

/// A location that begins so is no file on the server: the game draws that picture itself. What follows is one of its
/// own banners, or nothing for a picture of what the product contains.
inline constexpr std::string_view BuiltInPicture = "built-in:";
/// In the order of Content::Banner.
inline constexpr std::array<std::string_view, 4> BuiltInBanners{"armoury", "enemy", "campfire", "squad"};

}  // namespace Rules

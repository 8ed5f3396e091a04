#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Online::Cloud {

constexpr std::size_t MaxKeyBytes = 255;
constexpr std::size_t MaxTreeDepth = 32;

/// A key is UTF-8, not empty, and has no control character and none of `./#$[]`.
bool IsValidKey(std::string_view key);
/// The number that a key spells in plain decimal form ("7" and "-7", but not "07").
std::optional<std::int64_t> KeyAsInteger(std::string_view key);
/// The order of children: integer keys first and numerically, then the others by their bytes.
bool KeyComesBefore(std::string_view left, std::string_view right);

/// The place of a node in the database's tree. One bad key makes the whole path invalid, and every
/// request on an invalid path fails, so text from a player can never address another node:
///
///     Path("Usernames") / typedName                       // exactly one key, or invalid
///     (Path("Users") / userId).Join("5-Others/Ban")       // a route that the code spells out
class Path {
public:
    /// The root.
    Path() = default;
    /// Keys separated by '/'; the empty text is the root. Only a literal converts implicitly.
    explicit Path(std::string_view route);
    template <std::size_t Size>
    Path(const char (&route)[Size]) : Path(std::string_view(route)) {}

    Path operator/(std::string_view key) const;
    Path operator/(std::int64_t key) const;
    Path Join(const Path& route) const;

    bool IsValid() const { return valid; }
    bool IsRoot() const { return valid && text.empty(); }
    const std::string& Text() const { return text; }
    /// The last key; empty at the root.
    std::string_view Key() const;
    /// Views into this path.
    std::vector<std::string_view> Keys() const;
    std::size_t Depth() const;
    /// The root's parent is the root.
    Path Parent() const;
    /// Whether `other` is this node or lies below it.
    bool Contains(const Path& other) const;
    /// The route that leads from `ancestor` to this path. `ancestor` must contain this path.
    Path RelativeTo(const Path& ancestor) const;

    bool operator==(const Path&) const = default;

private:
    Path(std::string text, bool valid);

    std::string text;
    bool valid = true;
};

}  // namespace Online::Cloud

/*
 * Splits slash-separated routes into keys, checks them, and puts children in order. A path carries
 * its text and a validity flag. Building one from text checks its depth and keys, while later
 * steps combine or pass on the flag, so a path that has become invalid stays so in whatever is
 * derived from it.
 */
#include "online/cloud/path.h"

#include <algorithm>
#include <charconv>

#include "engine/core/text.h"

namespace Online::Cloud {

bool IsValidKey(std::string_view key) {
    constexpr std::string_view Reserved = "./#$[]\x7f";
    if (key.empty() || key.size() > MaxKeyBytes) {
        return false;
    }
    bool ascii = true;
    for (const char c : key) {
        // Where char is signed, a byte from 0x80 up would be negative and count as a control
        // character without this cast.
        const auto byte = static_cast<unsigned char>(c);
        if (byte < ' ' || Reserved.find(c) != std::string_view::npos) {
            return false;
        }
        ascii = ascii && byte < 0x80;
    }
    // Pure ASCII is already UTF-8, so the full test runs just for keys with higher bytes.
    return ascii || Engine::IsValidUtf8(key);
}

std::optional<std::int64_t> KeyAsInteger(std::string_view key) {
    std::int64_t number = 0;
    const char* last = key.data() + key.size();
    const auto [end, error] = std::from_chars(key.data(), last, number);
    // from_chars would read "07" as 7 and "-0" as 0. Refusing these leaves one spelling for each
    // number, so two different keys never tie in the order. A number beyond 64 bits sets `error`
    // and counts as text.
    const bool padded = (key.starts_with('0') && key.size() > 1) || key.starts_with("-0");
    if (error != std::errc() || end != last || padded) {
        return std::nullopt;
    }
    return number;
}

// For example "-7", "9", "10", "07", "a": the first three compare as numbers, the last two as
// text.
bool KeyComesBefore(std::string_view left, std::string_view right) {
    const std::optional<std::int64_t> leftNumber = KeyAsInteger(left);
    const std::optional<std::int64_t> rightNumber = KeyAsInteger(right);
    if (leftNumber && rightNumber) {
        return *leftNumber < *rightNumber;
    }
    if (leftNumber || rightNumber) {
        return leftNumber.has_value();
    }
    return left < right;
}

Path::Path(std::string_view route) : text(route) {
    // An empty key is a bad key, so "a//b", "/a" and "a/" are invalid. The root has no keys and
    // passes.
    valid = Depth() <= MaxTreeDepth && std::ranges::all_of(Keys(), IsValidKey);
}

Path::Path(std::string text, bool valid) : text(std::move(text)), valid(valid) {}

Path Path::operator/(std::string_view key) const {
    // The key is checked whole and not split, so "a/b" gives an invalid path instead of two
    // levels. An empty key adds no text but still makes the result invalid.
    return Join(Path(std::string(key), IsValidKey(key)));
}

Path Path::operator/(std::int64_t key) const {
    return Join(Path(std::to_string(key), true));
}

Path Path::Join(const Path& route) const {
    const char* separator = text.empty() || route.text.empty() ? "" : "/";
    Path joined(text + separator + route.text, valid && route.valid);
    // Two valid parts can be too deep together: 20 keys joined to 20 make 40, above the limit of
    // 32.
    joined.valid = joined.valid && joined.Depth() <= MaxTreeDepth;
    return joined;
}

std::string_view Path::Key() const {
    const std::size_t slash = text.rfind('/');
    return std::string_view(text).substr(slash == std::string::npos ? 0 : slash + 1);
}

std::vector<std::string_view> Path::Keys() const {
    std::vector<std::string_view> keys;
    keys.reserve(Depth());
    // `begin` may equal the size, so that "a/" yields "a" and an empty key, in agreement with
    // Depth(), which counts 2.
    for (std::size_t begin = 0; !text.empty() && begin <= text.size();) {
        const std::size_t end = std::min(text.find('/', begin), text.size());
        keys.push_back(std::string_view(text).substr(begin, end - begin));
        begin = end + 1;
    }
    return keys;
}

std::size_t Path::Depth() const {
    return text.empty() ? 0 : 1 + static_cast<std::size_t>(std::ranges::count(text, '/'));
}

Path Path::Parent() const {
    const std::size_t slash = text.rfind('/');
    return Path(text.substr(0, slash == std::string::npos ? 0 : slash), valid);
}

bool Path::Contains(const Path& other) const {
    if (!valid || !other.valid || !other.text.starts_with(text)) {
        return false;
    }
    // "Users/1" is a textual prefix of "Users/12" but not its ancestor; the next character must be
    // a slash.
    return text.empty() || other.text.size() == text.size() || other.text[text.size()] == '/';
}

Path Path::RelativeTo(const Path& ancestor) const {
    // The extra 1 skips the slash: "Users/7/Name" relative to "Users" drops 6 characters and
    // leaves "7/Name". For two equal paths this is one past the end, where substr would throw, so
    // it is capped below and gives the root.
    const std::size_t skipped = ancestor.text.empty() ? 0 : ancestor.text.size() + 1;
    return Path(text.substr(std::min(skipped, text.size())), valid);
}

}  // namespace Online::Cloud

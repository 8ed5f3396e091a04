/*
 * Turns a name into a comparison key by letting utf8proc decompose it, fold its case and drop its
 * marks, so that "Łódź" becomes "lodz".
 */
#include "engine/core/collation.h"

#include <cstdlib>
#include <memory>

#include <utf8proc.h>

namespace Engine {
namespace {

/// Replaces letters like "ł", whose mark Unicode does not separate from the letter.
utf8proc_int32_t Unmarked(utf8proc_int32_t character, void*) {
    switch (character) {
        case U'ı': return U'i';
        case U'Ł':
        case U'ł': return U'l';
        case U'Đ':
        case U'đ': return U'd';
        case U'Ø':
        case U'ø': return U'o';
        default: return character;
    }
}

}  // namespace

std::string CollationKey(std::string_view text) {
    const auto options = static_cast<utf8proc_option_t>(UTF8PROC_DECOMPOSE | UTF8PROC_CASEFOLD | UTF8PROC_STRIPMARK);
    utf8proc_uint8_t* folded = nullptr;
    // Unmarked runs on each character before the other steps, so its results are folded like the
    // rest.
    const utf8proc_ssize_t length = utf8proc_map_custom(reinterpret_cast<const utf8proc_uint8_t*>(text.data()),
                                                        std::ssize(text), &folded, options, Unmarked, nullptr);
    // The result comes from malloc. After a failure the pointer is still null, which is harmless
    // here.
    const std::unique_ptr<utf8proc_uint8_t, decltype(&std::free)> owner(folded, std::free);
    // Invalid UTF-8 gives a negative length, and the text then serves as its own key.
    return length < 0 ? std::string(text) : std::string(folded, folded + length);
}

}  // namespace Engine

/*
 * Changes the case and composition of UTF-8 text through utf8proc.
 */
#include "engine/core/letter_case.h"

#include <cstdlib>
#include <memory>

#include <utf8proc.h>

#include "engine/core/text.h"

namespace Engine {

std::string ToUpper(std::string_view text) {
    std::string upper;
    // Only a first guess, as an upper-case letter can take more bytes than its small one.
    upper.reserve(text.size());
    for (std::size_t offset = 0; offset < text.size();) {
        // DecodeNext moves `offset` on, which drives the loop. One character gives one, so "ß"
        // never becomes "SS".
        AppendUtf8(upper, utf8proc_toupper(static_cast<utf8proc_int32_t>(DecodeNext(text, offset))));
    }
    return upper;
}

std::string Compose(std::string_view text) {
    utf8proc_uint8_t* composed = nullptr;
    const auto* const bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data());
    const utf8proc_ssize_t size = utf8proc_map(bytes, std::ssize(text), &composed,
                                               static_cast<utf8proc_option_t>(UTF8PROC_STABLE | UTF8PROC_COMPOSE));
    const std::unique_ptr<utf8proc_uint8_t, decltype(&std::free)> owned(composed, std::free);
    // A negative size is an error code, and `composed` is then null and must not be read.
    return size < 0 ? std::string(text) : std::string(reinterpret_cast<const char*>(composed), size);
}

}  // namespace Engine

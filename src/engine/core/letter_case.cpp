#include "engine/core/letter_case.h"

#include <utf8proc.h>

#include "engine/core/text.h"

namespace Engine {

std::string ToUpper(std::string_view text) {
    std::string upper;
    upper.reserve(text.size());
    for (std::size_t offset = 0; offset < text.size();) {
        AppendUtf8(upper, utf8proc_toupper(static_cast<utf8proc_int32_t>(DecodeNext(text, offset))));
    }
    return upper;
}

}  // namespace Engine

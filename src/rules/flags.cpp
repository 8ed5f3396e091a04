/*
 * Turns a flag id into its code, and the code into the path of a picture. The codes come from the
 * catalogue through the cache, and both functions treat an unknown id alike because the path is
 * built from `FlagCode`.
 */
#include "rules/flags.h"

#include <vector>

#include <nlohmann/json.hpp>

#include "engine/core/cache.h"
#include "rules/json_reader.h"

namespace Rules {
namespace {

constexpr const char* FlagPictureFolder = "/usr/share/iso-flags-png-320x240";

std::vector<std::string> ReadCodes() {
    const Engine::Json file = ValueOrThrow(Engine::ReadDataJson("catalogue/flags.json"));
    const JsonReader list(file, "flags.json");
    std::vector<std::string> codes;
    for (const JsonReader& code : list.Elements()) {
        codes.push_back(code.Or<std::string>(""));
    }
    // This count keeps the indexing in `FlagCode` within bounds, since `IsFlag` accepts ids up to
    // `FlagCount - 1`.
    list.Expect(codes.size() == FlagCount, "must have one entry for each cell of the atlas");
    return codes;
}

}  // namespace

const std::string& FlagCode(int id) {
    const std::vector<std::string>& codes = *Engine::Cached<std::vector<std::string>>("flags/codes", ReadCodes);
    // An id of -1 or 188 fails `IsFlag` and yields entry 0.
    return codes[IsFlag(id) ? id : DefaultFlag];
}

std::filesystem::path FlagPicturePath(int id) {
    return std::filesystem::path(FlagPictureFolder) / (FlagCode(id) + ".png");
}

}  // namespace Rules

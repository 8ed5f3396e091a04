/*
 * Loads the privacy policy and the user agreement from data files, as one list of texts per
 * agreement in the order of the language numbers.
 */
#include "content/tables/agreements.h"

#include <fmt/core.h>

#include "engine/core/files.h"
#include "engine/core/log.h"
#include "engine/core/text.h"

namespace Content {
namespace {

using Kestrum::LocalizationSystem;

std::vector<std::string> InEveryLanguage(std::string_view name) {
    std::vector<std::string> texts;
    for (int language = 0; language < LocalizationSystem::LanguageCount; ++language) {
        const std::string_view code = LocalizationSystem::ColumnCode(LocalizationSystem::Language{language});
        const Result<std::string> text = ReadFile(DataPath(fmt::format("agreements/{}.{}.txt", name, code)));
        if (text) {
            texts.emplace_back(Trim(*text));
        } else if (texts.empty()) {
            // Only the first language reports a missing file. Its empty entry keeps positions
            // equal to language numbers and gives front() something to copy for later languages.
            Log::Error("An agreement is missing: {}", text.Failure().message);
            texts.emplace_back();
        } else {
            texts.push_back(texts.front());
        }
    }
    return texts;
}

}  // namespace

Kestrum::Morvask2::TermsContent BuildTermsContent() {
    return {.privacys = InEveryLanguage("privacy_policy"), .userAgreements = InEveryLanguage("user_agreement")};
}

}  // namespace Content

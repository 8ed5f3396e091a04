/*
 * Reads the texts of the password reset from a data file into a map by language code, which `In`
 * searches through the engine's cache. An unreadable file throws, and the English entry must
 * exist, because `at` throws without it.
 */
#include "server/cloud/accounts/reset_texts.h"

#include <map>

#include "engine/core/cache.h"
#include "rules/json_reader.h"

namespace Server::Cloud {
namespace {

using TextsByLanguage = std::map<std::string, ResetTexts, std::less<>>;

TextsByLanguage ReadTexts() {
    const Engine::Json file = Rules::ValueOrThrow(Engine::ReadDataJson("server/password_reset.json"));
    TextsByLanguage byLanguage;
    for (const Rules::JsonReader& language : Rules::JsonReader(file, "password_reset.json").Members()) {
        const auto text = [&](const char* key) { return language[key].Required().Or<std::string>(""); };
        // The map's key is also stored in the entry, so the mail's link carries a code from the
        // file and not what the client sent. For an unknown "xx", `In` returns the entry "en", and
        // the link says "en".
        byLanguage[language.Key()] = {.language = language.Key(),
                                      .htmlLanguage = text("htmlLanguage"),
                                      .title = text("title"),
                                      .openLink = text("openLink"),
                                      .ignore = text("ignore"),
                                      .choose = text("choose"),
                                      .newPassword = text("newPassword"),
                                      .save = text("save"),
                                      .tooShort = text("tooShort"),
                                      .tryLater = text("tryLater"),
                                      .changed = text("changed"),
                                      .expired = text("expired")};
    }
    return byLanguage;
}

const TextsByLanguage& AllTexts() {
    return *Engine::Cached<TextsByLanguage>("server/password_reset", ReadTexts);
}

}  // namespace

// The map's `std::less<>` allows the search by `string_view` without building a string.
const ResetTexts& ResetTexts::In(std::string_view language) {
    const auto found = AllTexts().find(language);
    return found != AllTexts().end() ? found->second : AllTexts().at("en");
}

}  // namespace Server::Cloud

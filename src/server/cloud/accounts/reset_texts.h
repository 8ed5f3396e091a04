#pragma once

#include <string>
#include <string_view>

namespace Server::Cloud {

/// What the mail with a reset link and the page behind it say, in one language.
struct ResetTexts {
    std::string language;  ///< what `In` was asked for, and then a safe part of a link
    std::string htmlLanguage;
    std::string title;
    // The mail
    std::string openLink;
    std::string ignore;
    // The page
    std::string choose;
    std::string newPassword;
    std::string save;
    std::string tooShort;
    std::string tryLater;
    std::string changed;
    std::string expired;

    /// From data/server/password_reset.json, by the code that the game's own tables give a language: "en", "tr", ...
    /// Any other code reads as English, so it may come from a client.
    static const ResetTexts& In(std::string_view language);
};

}  // namespace Server::Cloud

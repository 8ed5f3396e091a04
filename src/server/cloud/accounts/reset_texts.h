#pragma once

#include <string>
#include <string_view>

namespace Server::Cloud {

/// The texts of the reset mail and of the page that it links to, in one language.
struct ResetTexts {
    std::string language;  ///< its code, which is safe in a link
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

    /// Returns the texts from data/server/password_reset.json. `language` is a code from the game's own tables, such as
    /// "tr". Any other text counts as English, so it may come from a client.
    static const ResetTexts& In(std::string_view language);
};

}  // namespace Server::Cloud

#include "server/cloud/accounts/mail_spool.h"

#include "engine/core/files.h"
#include "engine/core/text.h"
#include "online/cloud/path.h"
#include "online/cloud/protocol.h"
#include "server/cloud/accounts/reset_texts.h"

namespace Server::Cloud {
namespace {

constexpr std::chrono::milliseconds SweepInterval = std::chrono::minutes(1);

constexpr std::string_view ResetMail = R"(To: {}
Subject: {}
MIME-Version: 1.0
Content-Type: text/plain; charset=utf-8
Content-Transfer-Encoding: 8bit

{}

https://{}{}?token={}&language={}

{}
)";

/// A mail's header is ASCII. Any other text goes in as encoded words, each of which must hold whole characters and take
/// no more than 75 bytes.
std::string HeaderText(std::string_view text) {
    constexpr std::string_view Begin = "=?utf-8?q?";
    constexpr std::string_view End = "?=";
    constexpr std::size_t MostEncodedBytes = 75 - Begin.size() - End.size();
    if (std::ranges::all_of(text, [](char byte) { return byte >= ' ' && byte <= '~'; })) {
        return std::string(text);
    }
    std::string header(Begin);
    std::size_t wordStart = header.size();
    for (std::size_t offset = 0; offset < text.size();) {
        const std::size_t start = offset;
        Engine::DecodeNext(text, offset);
        std::string character;
        for (const char byte : text.substr(start, offset - start)) {
            character += fmt::format("={:02X}", static_cast<unsigned char>(byte));
        }
        if (header.size() + character.size() - wordStart > MostEncodedBytes) {
            header += fmt::format("{}\n {}", End, Begin);
            wordStart = header.size();
        }
        header += character;
    }
    return header.append(End);
}

/// The time in a mail's name, which is "<time>-<user id>.eml". Returns nothing for any other file.
std::optional<std::int64_t> TimeOfMail(const std::filesystem::path& file) {
    const std::string name = file.filename();
    return name.ends_with(".eml") ? Online::Cloud::KeyAsInteger(name.substr(0, name.find('-'))) : std::nullopt;
}

}  // namespace

Engine::Result<> MailSpool::AddResetMail(const Account& account, std::string_view secret, std::string_view language,
                                         std::int64_t now) const {
    const ResetTexts& texts = ResetTexts::In(language);
    return Engine::WriteFileAtomically(
        settings.folder / Layout::Mail / fmt::format("{}-{}.eml", now, account.userId),
        fmt::format(ResetMail, account.email, HeaderText("Morvask 2: " + texts.title), texts.openLink,
                    settings.publicAddress, Online::Cloud::Protocol::PasswordResetTarget, secret, texts.language,
                    texts.ignore));
}

void MailSpool::DiscardExpired(std::int64_t now) {
    if (now < nextSweep) {
        return;
    }
    nextSweep = now + SweepInterval.count();

    // Ignore errors, because the mailer may be taking files meanwhile. The next sweep tries again.
    std::error_code ignored;
    for (std::filesystem::directory_iterator entry(settings.folder / Layout::Mail, ignored), end; entry != end;
         entry.increment(ignored)) {
        if (TimeOfMail(entry->path()).value_or(now) <= now - LinkLifetime.count()) {
            std::filesystem::remove(entry->path(), ignored);
        }
    }
}

}  // namespace Server::Cloud

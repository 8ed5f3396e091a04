/*
 * Answers plain web requests: a few fixed paths, files from one folder, and the form that sets a
 * new password. `Serve` splits the target at the question mark, lets `Get` choose the answer to a
 * GET by its path, and returns what the sender is to be charged. The answer to a posted password
 * comes from a callback, so it may be queued after `Serve` has returned. A reset token is checked
 * both when the form is shown and when it is posted, because these are separate requests.
 */
#include "server/cloud/clients/web_pages.h"

#include "engine/core/files.h"
#include "engine/core/text.h"
#include "online/cloud/protocol.h"
#include "server/cloud/accounts/accounts.h"
#include "server/cloud/accounts/reset_texts.h"
#include "server/cloud/remote_config.h"

namespace Server::Cloud {
namespace {

using Online::HttpResponse;
namespace Protocol = Online::Cloud::Protocol;

/// How many bytes of a file cost as much as one more request. They are cheap, because the operating system does most of
/// the work.
constexpr double FileBytesPerRequest = 64 * 1024;

enum Status { Ok = 200, NoContent = 204, BadRequest = 400, NotFound = 404, MethodNotAllowed = 405, Gone = 410 };

// `fmt::format` inserts the language, the title, the message and the form unescaped, so each must
// be fit to stand in HTML as it is. A literal brace, as in a style rule, would have to be doubled.
constexpr std::string_view PageFrame = R"(<!doctype html>
<html lang="{}" dir="auto"><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>Morvask 2</title>
<body style="font: 18px sans-serif; max-width: 24em; margin: 3em auto; padding: 0 1em">
<h1>{}</h1>
<p>{}</p>
{}
</body></html>
)";

// `ResetPassword` reads the posted fields by these names, so a name must be changed in both
// places.
constexpr std::string_view ResetForm = R"(<form method="post" action="{}">
<input type="hidden" name="token" value="{}">
<input type="hidden" name="language" value="{}">
<label>{} <input type="password" name="password" minlength="{}" autocomplete="new-password" required></label>
<button>{}</button>
</form>)";

HttpResponse Page(Status status, const ResetTexts& texts, std::string_view message, std::string_view form = "") {
    return {status, "text/html; charset=utf-8", fmt::format(PageFrame, texts.htmlLanguage, texts.title, message, form)};
}

/// The token must have been found valid, because any other text could carry markup.
HttpResponse FormPage(Status status, const ResetTexts& texts, std::string_view message, std::string_view token) {
    return Page(status, texts, message,
                fmt::format(ResetForm, Protocol::PasswordResetTarget, token, texts.language, texts.newPassword,
                            Protocol::MinPasswordLength, texts.save));
}

HttpResponse ExpiredPage(const ResetTexts& texts) {
    return Page(Gone, texts, texts.expired);
}

std::string ContentTypeOf(const std::filesystem::path& file) {
    if (file.extension() == ".png") {
        return "image/png";
    }
    return file.extension() == ".jpg" || file.extension() == ".jpeg" ? "image/jpeg" : "application/octet-stream";
}

}  // namespace

WebPages::WebPages(std::filesystem::path filesFolder, const RemoteConfig& remoteConfig, Accounts& accounts,
                   Outbox& outbox)
    : filesFolder(std::move(filesFolder)), remoteConfig(remoteConfig), accounts(accounts), outbox(outbox) {}

double WebPages::Serve(const Online::WebEvent& event) {
    const std::string_view target = event.request.target;
    const std::string_view path = target.substr(0, target.find('?'));
    if (event.request.method == "GET") {
        // Without a question mark, `path` is the whole target, and the `min` keeps `substr` from
        // starting beyond the end, which would throw. For `/a?b=1`, the query starts at 3.
        HttpResponse response = Get(path, target.substr(std::min(target.size(), path.size() + 1)));
        std::error_code gone;
        // Read the size before `response` is moved away. A file of 1 MiB adds 16 to the cost. If
        // the size cannot be read, `file_size` returns a huge number, so `gone` must be checked.
        const auto fileBytes = response.file.empty() ? 0 : std::filesystem::file_size(response.file, gone);
        outbox.Respond(event.connection, std::move(response));
        return 1 + (gone ? 0 : static_cast<double>(fileBytes) / FileBytesPerRequest);
    }
    if (event.request.method == "POST" && path == Protocol::PasswordResetTarget) {
        ResetPassword(event);
    } else {
        outbox.Respond(event.connection, {MethodNotAllowed});
    }
    return 1;
}

HttpResponse WebPages::Get(std::string_view path, std::string_view query) const {
    if (path == Protocol::OnlineCheckTarget) {
        return {NoContent};
    }
    if (path == Protocol::RemoteConfigTarget) {
        return {Ok, "application/json", Protocol::Encode(remoteConfig.Values())};
    }
    if (path == Protocol::PasswordResetTarget) {
        const std::string token = Online::FormField(query, "token");
        const ResetTexts& texts = ResetTexts::In(Online::FormField(query, "language"));
        return accounts.IsResetLinkValid(token) ? FormPage(Ok, texts, texts.choose, token) : ExpiredPage(texts);
    }
    if (path.starts_with(Protocol::FilesTarget)) {
        return File(path.substr(Protocol::FilesTarget.size()));
    }
    return {NotFound};
}

HttpResponse WebPages::File(std::string_view encodedName) const {
    const std::optional<std::string> name = Online::PercentDecode(encodedName);
    const std::optional<std::filesystem::path> file = name ? FindFile(*name) : std::nullopt;
    return file ? HttpResponse{.status = Ok, .contentType = ContentTypeOf(*file), .file = *file}
                : HttpResponse{NotFound};
}

std::optional<std::filesystem::path> WebPages::FindFile(const std::string& name) const {
    // The operating system takes a path as a zero-terminated string, so it would ignore the rest
    // of such a name.
    if (name.find('\0') != std::string::npos) {
        return std::nullopt;
    }
    // Check where the name really leads: it may be absolute, contain ".." or name a symbolic link.
    std::error_code error;
    // Resolve the folder as well. Otherwise, if it is itself reached through a symbolic link, no
    // resolved file would seem to lie inside it.
    const std::filesystem::path folder = std::filesystem::canonical(filesFolder, error);
    std::filesystem::path file = error ? "" : std::filesystem::canonical(folder / name, error);
    // This compares whole path components: for the folder `/srv/files`, `/srv/files/a.png` is
    // inside, but `/srv/files2/a.png` is not, though its text begins alike.
    const bool inside = !error && std::ranges::mismatch(folder, file).in1 == folder.end();
    if (!inside || !std::filesystem::is_regular_file(file, error) ||
        std::filesystem::file_size(file, error) > Online::MaxMessageBytesToClient) {
        return std::nullopt;
    }
    return file;
}

void WebPages::ResetPassword(const Online::WebEvent& event) {
    const std::string token = Online::FormField(event.request.body, "token");
    const ResetTexts& texts = ResetTexts::In(Online::FormField(event.request.body, "language"));
    if (!accounts.IsResetLinkValid(token)) {
        outbox.Respond(event.connection, ExpiredPage(texts));
        return;
    }
    const std::string password = Online::FormField(event.request.body, "password");
    // Browsers count UTF-16 units for `minlength` too. The result only picks the message for a
    // failure; `accounts` decides whether the password is accepted.
    const bool tooShort = std::cmp_less(Engine::Utf16Length(password), Protocol::MinPasswordLength);
    // The callback keeps its own copies of the token and the connection, because `event` may be
    // gone when it runs.
    const auto onDone = [this, token, tooShort, &texts, connection = event.connection](const Engine::Result<>& result) {
        outbox.Respond(connection,
                       result ? Page(Ok, texts, texts.changed)
                              : FormPage(BadRequest, texts, tooShort ? texts.tooShort : texts.tryLater, token));
    };
    accounts.ResetPassword(event.peer, token, password, onDone);
}

}  // namespace Server::Cloud

#pragma once

#include <filesystem>
#include <optional>

#include "server/cloud/outbox.h"

namespace Server::Cloud {

class Accounts;
class RemoteConfig;

/// What the server answers over plain HTTPS: the connection check, the remote configuration, files, and the reset form.
class WebPages {
public:
    WebPages(std::filesystem::path filesFolder, const RemoteConfig& remoteConfig, Accounts& accounts, Outbox& outbox);

    /// Answers what it cost, in a client's ordinary requests.
    double Serve(const Online::WebEvent& event);
    /// Where the file lies that is served under that name; nothing if none is.
    std::optional<std::filesystem::path> FindFile(const std::string& name) const;

private:
    Online::HttpResponse Get(std::string_view path, std::string_view query) const;
    Online::HttpResponse File(std::string_view encodedName) const;
    void ResetPassword(const Online::WebEvent& event);

    const std::filesystem::path filesFolder;
    const RemoteConfig& remoteConfig;
    Accounts& accounts;
    Outbox& outbox;
};

}  // namespace Server::Cloud

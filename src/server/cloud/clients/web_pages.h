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

    /// Answers the request. Returns what that cost, where a client's ordinary request costs 1.
    double Serve(const Online::WebEvent& event);
    /// The path of the file that is served under this name, or nothing if there is none.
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

#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace Server::Cloud {

class Sqlite;

struct Account {
    std::string userId;
    std::string email;  ///< lower case; empty for a guest
    std::string passwordHash;
    bool disabled = false;
};

struct StoredSignIn {
    std::string userId;
    bool ended = false;
};

/// Accounts, sign-ins and reset links on disk. Secrets are stored, and looked up, only as digests.
class AccountStore {
public:
    explicit AccountStore(Sqlite& sqlite);

    std::optional<Account> FindById(const std::string& userId) const;
    std::optional<Account> FindByEmail(const std::string& email) const;
    void Save(const Account& account);
    void Delete(const std::string& userId);

    std::optional<StoredSignIn> FindSignIn(const std::string& secret) const;
    /// Forgets the user's oldest sign-ins when there are many.
    void AddSignIn(const std::string& secret, const std::string& userId);
    void RemoveSignIn(const std::string& secret);
    /// They stay on file, so that their holders can be told "expired" rather than "unknown".
    void EndSignIns(const std::string& userId);

    /// The user whose link this is, unless it has expired. Times are Unix ms.
    std::optional<std::string> FindReset(const std::string& secret, std::int64_t now) const;
    /// Beside the user's earlier links: anyone may ask for another. Those of all users that have expired go.
    void AddReset(const std::string& secret, const std::string& userId, std::int64_t now, std::int64_t expiresAt);
    void RemoveResets(const std::string& userId);

private:
    Sqlite& sqlite;
};

}  // namespace Server::Cloud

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
    /// Also removes the user's oldest sign-ins when there are many.
    void AddSignIn(const std::string& secret, const std::string& userId);
    void RemoveSignIn(const std::string& secret);
    /// Makes the user's sign-ins invalid. They stay stored, so that the server can tell him that they have expired.
    void EndSignIns(const std::string& userId);

    /// Returns the user to whom a reset link belongs, unless it has expired. Times are Unix ms.
    std::optional<std::string> FindReset(const std::string& secret, std::int64_t now) const;
    /// Adds a reset link, and removes all expired ones. The user's other links stay valid. Otherwise anyone could make
    /// them useless by requesting a new one.
    void AddReset(const std::string& secret, const std::string& userId, std::int64_t now, std::int64_t expiresAt);
    void RemoveResets(const std::string& userId);

private:
    Sqlite& sqlite;
};

}  // namespace Server::Cloud

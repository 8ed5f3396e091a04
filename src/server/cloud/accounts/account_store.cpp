/*
 * Keeps accounts, their sign-ins and their links for resetting a password in SQLite. The secrets
 * of sign-ins and links are stored as digests, so a lookup digests the given secret and searches
 * for the result. The caller supplies the current time, and expiries must use the same unit.
 */
#include "server/cloud/accounts/account_store.h"

#include "online/transport/secrets.h"
#include "server/cloud/sqlite.h"

namespace Server::Cloud {
namespace {

using Online::Digest;

constexpr std::int64_t MaxSignInsPerUser = 20;

// Runs at every start, so each statement must also work on an existing database. `resets` is
// created before it is copied and dropped, so that the script succeeds where there is no such
// table. The email is UNIQUE but may be NULL, which SQLite allows in many rows.
constexpr const char* Schema = R"(
    CREATE TABLE IF NOT EXISTS accounts (
        user_id TEXT PRIMARY KEY, email TEXT UNIQUE, password_hash TEXT NOT NULL, disabled INTEGER NOT NULL);
    CREATE TABLE IF NOT EXISTS sign_ins (digest TEXT PRIMARY KEY, user_id TEXT NOT NULL, ended INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS sign_ins_by_user ON sign_ins (user_id);
    CREATE TABLE IF NOT EXISTS reset_links (
        digest TEXT PRIMARY KEY, user_id TEXT NOT NULL, expires_at INTEGER NOT NULL);

    -- Where earlier versions kept one link for each user.
    CREATE TABLE IF NOT EXISTS resets (user_id TEXT PRIMARY KEY, digest TEXT UNIQUE, expires_at INTEGER NOT NULL);
    INSERT OR IGNORE INTO reset_links SELECT digest, user_id, expires_at FROM resets;
    DROP TABLE resets;)";

// The columns are read by position, so both queries on accounts must select them in this order.
std::optional<Account> AccountIn(Statement row) {
    if (!row.Next()) {
        return std::nullopt;
    }
    return Account{.userId = std::string(row.Bytes(0)),
                   .email = std::string(row.Bytes(1)),
                   .passwordHash = std::string(row.Bytes(2)),
                   .disabled = row.Integer(3) != 0};
}

}  // namespace

AccountStore::AccountStore(Sqlite& sqlite) : sqlite(sqlite) {
    sqlite.ExecuteScript(Schema);
}

std::optional<Account> AccountStore::FindById(const std::string& userId) const {
    return AccountIn(
        sqlite.Select("SELECT user_id, email, password_hash, disabled FROM accounts WHERE user_id = ?", userId));
}

// The comparison is exact: an address in different case is not found.
std::optional<Account> AccountStore::FindByEmail(const std::string& email) const {
    return AccountIn(
        sqlite.Select("SELECT user_id, email, password_hash, disabled FROM accounts WHERE email = ?", email));
}

// Overwrites all fields of an existing account. The conflict clause covers only `user_id`, so an
// email that belongs to another account makes the statement fail.
void AccountStore::Save(const Account& account) {
    sqlite.Execute(R"(
        INSERT INTO accounts VALUES (?1, nullif(?2, ''), ?3, ?4)
        ON CONFLICT (user_id) DO UPDATE SET email = nullif(?2, ''), password_hash = ?3, disabled = ?4)",
                   account.userId, account.email, account.passwordHash, std::int64_t{account.disabled});
}

// No foreign keys link the tables, so each one that holds the user's id has to be cleared here.
void AccountStore::Delete(const std::string& userId) {
    sqlite.Execute("DELETE FROM accounts WHERE user_id = ?", userId);
    sqlite.Execute("DELETE FROM sign_ins WHERE user_id = ?", userId);
    RemoveResets(userId);
    sqlite.ScrubAtCommit();
}

// Also returns a sign-in that was ended, so that the caller can tell it from an unknown one.
std::optional<StoredSignIn> AccountStore::FindSignIn(const std::string& secret) const {
    Statement row = sqlite.Select("SELECT user_id, ended FROM sign_ins WHERE digest = ?", Digest(secret));
    if (!row.Next()) {
        return std::nullopt;
    }
    return StoredSignIn{std::string(row.Bytes(0)), row.Integer(1) != 0};
}

void AccountStore::AddSignIn(const std::string& secret, const std::string& userId) {
    sqlite.Execute("INSERT INTO sign_ins VALUES (?, ?, 0)", Digest(secret), userId);
    // Keeps the user's 20 newest sign-ins, ended ones included: the 21st deletes the oldest. Newer
    // rows have higher rowids, so the table must keep its rowid. SQLite takes OFFSET only after
    // LIMIT, and -1 means no limit.
    sqlite.Execute(R"(
        DELETE FROM sign_ins WHERE rowid IN
            (SELECT rowid FROM sign_ins WHERE user_id = ? ORDER BY rowid DESC LIMIT -1 OFFSET ?))",
                   userId, MaxSignInsPerUser);
}

void AccountStore::RemoveSignIn(const std::string& secret) {
    sqlite.Execute("DELETE FROM sign_ins WHERE digest = ?", Digest(secret));
}

// Marks the rows instead of deleting them, so FindSignIn still finds them.
void AccountStore::EndSignIns(const std::string& userId) {
    sqlite.Execute("UPDATE sign_ins SET ended = 1 WHERE user_id = ?", userId);
}

// A link that expires at 1000 works at 999 but not at 1000. Finding it does not use it up;
// RemoveResets does that.
std::optional<std::string> AccountStore::FindReset(const std::string& secret, std::int64_t now) const {
    Statement row =
        sqlite.Select("SELECT user_id FROM reset_links WHERE digest = ? AND expires_at > ?", Digest(secret), now);
    return row.Next() ? std::optional(std::string(row.Bytes(0))) : std::nullopt;
}

void AccountStore::AddReset(const std::string& secret, const std::string& userId, std::int64_t now,
                            std::int64_t expiresAt) {
    // Clears the expired links of all users, so that they do not pile up. The user's other links
    // stay valid.
    sqlite.Execute("DELETE FROM reset_links WHERE expires_at <= ?", now);
    sqlite.Execute("INSERT INTO reset_links VALUES (?, ?, ?)", Digest(secret), userId, expiresAt);
}

void AccountStore::RemoveResets(const std::string& userId) {
    sqlite.Execute("DELETE FROM reset_links WHERE user_id = ?", userId);
}

}  // namespace Server::Cloud

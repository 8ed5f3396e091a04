#pragma once

#include <cstdint>
#include <deque>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace Server::Cloud {

/// The disk or the database file failed. Whatever was not committed must be given up.
struct StorageFailure : std::runtime_error {
    explicit StorageFailure(const std::string& reason, bool isDamage = false)
        : std::runtime_error(reason), isDamage(isDamage) {}

    bool isDamage;  ///< the file's content is damaged, not just out of reach
};

/// Part of the file cannot be read. SQLite refuses to commit a transaction that has met it: see `Sqlite::RewindTo`.
struct DamagedPage : StorageFailure {
    explicit DamagedPage(const std::string& reason) : StorageFailure(reason, /*isDamage=*/true) {}
};

/// Bytes that are bound as a blob, not as a text.
struct Blob {
    std::string_view bytes;
};

/// A statement that has written, kept so that it can be run again.
struct WrittenStatement {
    struct OwnBlob {
        std::string bytes;
    };

    const char* sql;
    std::vector<std::variant<std::int64_t, double, std::string, OwnBlob>> parameters = {};
};

/// A statement being run. Only one may be alive for each SQL text.
class Statement {
public:
    enum class Type { Integer, Real, Text, Blob, Null };

    /// If there is a `record`, every bound parameter is stored in it. It must exist until all are bound.
    explicit Statement(sqlite3_stmt* handle, WrittenStatement* record = nullptr);
    Statement(Statement&& other) noexcept;
    ~Statement();

    // Each binds the next parameter.
    void Bind(std::int64_t value);
    void Bind(double value);
    void Bind(std::string_view value);
    void Bind(Blob value);

    /// Moves to the next row; false after the last.
    bool Next();
    Type TypeOf(int column) const;
    std::int64_t Integer(int column) const;
    double Real(int column) const;
    /// A text or a blob; valid until `Next`.
    std::string_view Bytes(int column) const;

private:
    sqlite3_stmt* handle;
    WrittenStatement* record;
    int boundCount = 0;
};

/// The server's database file. Everything between two calls of `Commit` is one transaction, which
/// is how the writes of many players share one flush. Every call may throw `StorageFailure`.
class Sqlite {
public:
    /// Without `flush`, a commit may not survive a power cut. That is for tests on a simulated clock.
    Sqlite(const std::filesystem::path& file, bool flush);
    Sqlite(const Sqlite&) = delete;
    ~Sqlite();

    /// `sql` must be a literal: it is prepared once and remembered by its address.
    template <typename... Parameters>
    Statement Select(const char* sql, const Parameters&... parameters) {
        Statement statement = Start(sql);
        (statement.Bind(parameters), ...);
        return statement;
    }

    template <typename... Parameters>
    void Execute(const char* sql, const Parameters&... parameters) {
        Select(sql, parameters...).Next();
    }

    /// Reads the whole file, to find damage before the players do.
    void CheckIntegrity();
    /// Runs several statements, which must have no parameters.
    void ExecuteScript(const char* sql);
    void Commit();
    void Rollback() noexcept;
    /// How many statements have written since the last commit.
    std::size_t WrittenCount() const { return written.size(); }
    /// Undoes the writes since the last commit, except the first `writtenCount`. Afterwards the transaction can be
    /// committed even if it has met a damaged page.
    void RewindTo(std::size_t writtenCount);
    /// Empties the journal after the commit, or as soon as no back-up reads it, because it still holds earlier copies
    /// of deleted rows.
    void ScrubAtCommit() { scrubIsDue = true; }
    /// Writes a consistent copy of what is committed, even while another process writes.
    void CopyTo(const std::filesystem::path& file);

    /// The free space on the disk that holds the file.
    std::uintmax_t FreeDiskBytes() const;

    /// Small named texts that belong to no table of their own; "" when absent.
    std::string Setting(std::string_view name);
    void SetSetting(std::string_view name, std::string_view value);

private:
    Statement Start(const char* sql);
    /// Gives the journal its full size, so that commits go on when others have filled the disk.
    void ReserveJournal() noexcept;
    void Scrub();
    void Close() noexcept;
    sqlite3_stmt* Prepared(const char* sql);

    sqlite3* handle = nullptr;
    const bool reservesJournal;
    bool scrubIsDue = false;
    std::unordered_map<const char*, sqlite3_stmt*> prepared;
    std::deque<WrittenStatement> written;  ///< since the last commit
};

}  // namespace Server::Cloud

/*
 * Wraps SQLite so that writes gather in one transaction until `Commit`, and the latest can be
 * undone without losing the earlier ones. `Start` opens the transaction when a statement first
 * needs it, takes the compiled statement from a cache and, if it writes, adds a record of its text
 * and parameters to `written`. `RewindTo` rolls everything back and runs the first of these
 * records again, which is how a batch survives a damaged page. `Check` turns failing status codes
 * into exceptions.
 */
#include "server/cloud/sqlite.h"

#include <limits>
#include <system_error>
#include <utility>

#include <fcntl.h>
#include <fmt/format.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Server::Cloud {
namespace {

constexpr int BusyPatienceMilliseconds = 5'000;
/// Twice the journal's size before a checkpoint, which leaves room for a large batch.
constexpr off_t JournalBytes = 32 * 1024 * 1024;

// A corrupt page gets an exception type of its own, because `RewindTo` can still save the rest of
// the batch. A file that is no database at all is marked as damage, but as a plain
// `StorageFailure`.
void Check(sqlite3* database, int status) {
    if (status == SQLITE_CORRUPT) {
        throw DamagedPage(sqlite3_errmsg(database));
    }
    if (status == SQLITE_IOERR || status == SQLITE_CANTOPEN) {  // a full disk, say, or another user's file
        throw StorageFailure(fmt::format("{} ({})", sqlite3_errmsg(database),
                                         std::generic_category().message(sqlite3_system_errno(database))));
    }
    if (status != SQLITE_OK && status != SQLITE_ROW && status != SQLITE_DONE) {
        throw StorageFailure(sqlite3_errmsg(database), /*isDamage=*/status == SQLITE_NOTADB);
    }
}

/// Creates the file for its owner only. SQLite gives its journals the same permissions.
void CreateOwnerOnly(const std::filesystem::path& file) {
    // With `O_EXCL`, a file that exists keeps its content and permissions. A failure is not
    // reported here; the constructor opens the file without `SQLITE_OPEN_CREATE`, so a missing one
    // shows up there.
    const int descriptor = open(file.c_str(), O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (descriptor >= 0) {
        close(descriptor);
    }
}

/// SQLite takes a null pointer for NULL, even with a length of 0.
const char* DataOf(std::string_view bytes) {
    return bytes.empty() ? "" : bytes.data();
}

}  // namespace

Statement::Statement(sqlite3_stmt* handle, WrittenStatement* record) : handle(handle), record(record) {}

Statement::Statement(Statement&& other) noexcept
    : handle(std::exchange(other.handle, nullptr)), record(other.record), boundCount(other.boundCount) {}

// Only resets the statement, because `Sqlite` owns it and will run it again. After a move the
// handle is null, for which the reset does nothing.
Statement::~Statement() {
    sqlite3_reset(handle);
}

// SQLite numbers parameters from 1, so the count is raised before it is used.
void Statement::Bind(std::int64_t value) {
    Check(sqlite3_db_handle(handle), sqlite3_bind_int64(handle, ++boundCount, value));
    if (record) {
        record->parameters.emplace_back(value);
    }
}

void Statement::Bind(double value) {
    Check(sqlite3_db_handle(handle), sqlite3_bind_double(handle, ++boundCount, value));
    if (record) {
        record->parameters.emplace_back(value);
    }
}

// `SQLITE_TRANSIENT` makes SQLite copy the bytes, so the view need not outlive the call. The
// record takes its own copy for a later replay.
void Statement::Bind(std::string_view value) {
    Check(sqlite3_db_handle(handle),
          sqlite3_bind_text64(handle, ++boundCount, DataOf(value), value.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
    if (record) {
        record->parameters.emplace_back(std::string(value));
    }
}

void Statement::Bind(Blob value) {
    Check(sqlite3_db_handle(handle),
          sqlite3_bind_blob64(handle, ++boundCount, DataOf(value.bytes), value.bytes.size(), SQLITE_TRANSIENT));
    if (record) {
        record->parameters.emplace_back(WrittenStatement::OwnBlob{std::string(value.bytes)});
    }
}

// The first call is what runs the statement, so a write needs one call too, though it returns
// false.
bool Statement::Next() {
    const int status = sqlite3_step(handle);
    Check(sqlite3_db_handle(handle), status);
    return status == SQLITE_ROW;
}

Statement::Type Statement::TypeOf(int column) const {
    switch (sqlite3_column_type(handle, column)) {
        case SQLITE_INTEGER: return Type::Integer;
        case SQLITE_FLOAT: return Type::Real;
        case SQLITE_TEXT: return Type::Text;
        case SQLITE_BLOB: return Type::Blob;
        default: return Type::Null;
    }
}

std::int64_t Statement::Integer(int column) const {
    return sqlite3_column_int64(handle, column);
}

double Statement::Real(int column) const {
    return sqlite3_column_double(handle, column);
}

// The data must be fetched before the length, because fetching it may convert the value and so
// change its length.
std::string_view Statement::Bytes(int column) const {
    const auto* data = static_cast<const char*>(sqlite3_column_blob(handle, column));
    return {data, static_cast<std::size_t>(sqlite3_column_bytes(handle, column))};
}

Sqlite::Sqlite(const std::filesystem::path& file, bool flush) : reservesJournal(flush) {
    CreateOwnerOnly(file);
    try {
        // SQLite usually sets the handle even when opening fails. `Check` reads the message from
        // it, and it must still be closed.
        const int status = sqlite3_open_v2(file.c_str(), &handle, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
        Check(handle, status);
        sqlite3_busy_timeout(handle, BusyPatienceMilliseconds);
        ExecuteScript(flush ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = OFF");
        ExecuteScript(R"(
            PRAGMA journal_mode = WAL;
            PRAGMA secure_delete = ON;
            PRAGMA cache_size = -65536;  -- KiB
            -- Pages: players write all over the file, and what is written twice until then is copied back once.
            PRAGMA wal_autocheckpoint = 4000;
            CREATE TABLE IF NOT EXISTS settings (name TEXT PRIMARY KEY, value TEXT NOT NULL);)");
        // Comes after the switch to WAL, because `ReserveJournal` opens the journal but does not
        // create it.
        ReserveJournal();
    } catch (const StorageFailure& failure) {
        // A constructor that throws gets no destructor call, so the handle is closed here.
        Close();
        throw StorageFailure(fmt::format("{}: {}", file.string(), failure.what()), failure.isDamage);
    }
}

Sqlite::~Sqlite() {
    Close();
}

// The statements go first, because `sqlite3_close` refuses to close a database that still has
// some.
void Sqlite::Close() noexcept {
    for (const auto& [sql, statement] : prepared) {
        sqlite3_finalize(statement);
    }
    sqlite3_close(handle);
}

// These statements bypass `Start`, so they open no transaction and `RewindTo` cannot repeat them.
void Sqlite::ExecuteScript(const char* sql) {
    Check(handle, sqlite3_exec(handle, sql, nullptr, nullptr, nullptr));
}

void Sqlite::CheckIntegrity() {
    Statement check(Prepared("PRAGMA quick_check(1)"));
    if (check.Next() && check.Bytes(0) != "ok") {
        throw StorageFailure(std::string(check.Bytes(0)), /*isDamage=*/true);
    }
}

Statement Sqlite::Start(const char* sql) {
    // Autocommit is off exactly while a transaction is open. Reads open one too.
    if (sqlite3_get_autocommit(handle) != 0) {
        Statement(Prepared("BEGIN")).Next();
    }
    sqlite3_stmt* const statement = Prepared(sql);
    // A deque leaves its elements in place when it grows at the end, so the record's address holds
    // while parameters are bound.
    return Statement(statement,
                     sqlite3_stmt_readonly(statement) != 0 ? nullptr : &written.emplace_back(WrittenStatement{sql}));
}

void Sqlite::Commit() {
    if (sqlite3_get_autocommit(handle) == 0) {
        Statement(Prepared("COMMIT")).Next();
    }
    // Not reached if the commit throws, so the records are still there for `RewindTo`.
    written.clear();
    if (scrubIsDue) {
        Scrub();
    }
}

void Sqlite::Scrub() {
    sqlite3_busy_timeout(handle, 0);  // the players must not wait for a back-up
    // With no patience, a reader makes this fail at once. The flag then stays set, and the next
    // `Commit` tries again.
    scrubIsDue = sqlite3_wal_checkpoint_v2(handle, nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr) != SQLITE_OK;
    sqlite3_busy_timeout(handle, BusyPatienceMilliseconds);
    // A successful checkpoint has cut the journal to nothing, so its space must be reserved anew.
    ReserveJournal();
}

void Sqlite::ReserveJournal() noexcept {
    const char* const name = sqlite3_filename_wal(sqlite3_db_filename(handle, "main"));
    if (const int journal = reservesJournal ? open(name, O_WRONLY | O_CLOEXEC) : -1; journal >= 0) {
        posix_fallocate(journal, 0, JournalBytes);  // if this fails, commits still work as long as the disk has room
        close(journal);
    }
}

void Sqlite::Rollback() noexcept {
    // Ignore a failure, because it means that no transaction is open: none was begun, or SQLite has already rolled back
    // by itself.
    sqlite3_exec(handle, "ROLLBACK", nullptr, nullptr, nullptr);
    written.clear();
}

// `writtenCount` must not exceed the present `WrittenCount()`. With 5 writes and a count of 3, all
// 5 are rolled back and the first 3 run again.
void Sqlite::RewindTo(std::size_t writtenCount) {
    // Taken out first, because `Rollback` clears `written` and `Start` then fills it again with
    // the repeated statements.
    std::deque<WrittenStatement> kept = std::exchange(written, {});
    kept.resize(writtenCount, {});
    Rollback();
    try {
        for (const WrittenStatement& earlier : kept) {
            Statement again = Start(earlier.sql);
            for (const auto& parameter : earlier.parameters) {
                std::visit(
                    [&](const auto& value) {
                        // Only `OwnBlob` has `bytes`. Without this branch, a blob could not be
                        // bound again as one.
                        if constexpr (requires { value.bytes; }) {
                            again.Bind(Blob{value.bytes});
                        } else {
                            again.Bind(value);
                        }
                    },
                    parameter);
            }
            again.Next();
        }
    } catch (const DamagedPage& damage) {
        throw StorageFailure(damage.what());  // the whole batch fails, as the earlier writes cannot be repeated
    }
}

void Sqlite::CopyTo(const std::filesystem::path& file) {
    // `VACUUM` cannot run inside a transaction. For the same reason the statement below comes from
    // `Prepared`, not from `Select`, which would begin one.
    Commit();
    CreateOwnerOnly(file);
    Statement copy(Prepared("VACUUM INTO ?"));
    copy.Bind(file.native());
    copy.Next();
}

std::uintmax_t Sqlite::FreeDiskBytes() const {
    std::error_code unknown;
    const std::filesystem::space_info space = std::filesystem::space(sqlite3_db_filename(handle, "main"), unknown);
    // An unknown amount counts as unlimited, so a failed query does not look like a full disk.
    return unknown ? std::numeric_limits<std::uintmax_t>::max() : space.available;
}

std::string Sqlite::Setting(std::string_view name) {
    Statement row = Select("SELECT value FROM settings WHERE name = ?", name);
    // Copied, because the view into the row ends when `row` is reset.
    return row.Next() ? std::string(row.Bytes(0)) : "";
}

void Sqlite::SetSetting(std::string_view name, std::string_view value) {
    Execute("INSERT OR REPLACE INTO settings VALUES (?, ?)", name, value);
}

// Returns the same statement for the same address, so two live users of it would disturb each
// other. If compiling fails, the entry stays null and the next call tries again.
sqlite3_stmt* Sqlite::Prepared(const char* sql) {
    sqlite3_stmt*& statement = prepared[sql];
    if (statement == nullptr) {
        Check(handle, sqlite3_prepare_v3(handle, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr));
    }
    return statement;
}

}  // namespace Server::Cloud

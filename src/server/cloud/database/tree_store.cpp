/*
 * Stores the tree in SQLite as one row for each plain value, next to a table of index entries
 * derived from those rows. Reads turn a path into a range of rows, rebuild the JSON from it and
 * add their cost to `bytesRead`, a running total that even const methods change. Find takes child
 * keys from the index and then reads those children from the leaves. Apply writes each leaf row
 * together with its index entries, and finds the old entry by the change's `before`, which must
 * therefore be what the store holds. A damaged page rewinds the database and comes out as a
 * Refusal.
 */
#include "server/cloud/database/tree_store.h"

#include <algorithm>

#include "server/cloud/sqlite.h"

namespace Server::Cloud {
namespace {

/// The cost in bytes of reading a row, besides its text, and of counting one.
constexpr std::size_t RowOverheadBytes = 64;
constexpr std::size_t CountedRowBytes = 8;

// WITHOUT ROWID keeps rows in the order of their primary key, so a subtree's rows lie side by
// side. The value columns have no declared type, so SQLite does not convert what is bound: the
// text "5" and the number 5 stay different.
constexpr const char* Schema = R"(
    CREATE TABLE IF NOT EXISTS leaves (path TEXT PRIMARY KEY, value NOT NULL) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS index_entries (
        number INTEGER, rank INTEGER, value, key_order, key TEXT NOT NULL,
        PRIMARY KEY (number, rank, value, key_order)) WITHOUT ROWID;)";

/// Binds a value as SQLite's own type. SQLite has no booleans, so they are stored as blobs.
void BindLeaf(Statement& statement, const Json& value) {
    if (value.is_boolean()) {
        statement.Bind(Blob{value.get<bool>() ? "1" : "0"});
    } else if (value.is_number_integer()) {
        // Integers are tested before numbers in general, because is_number is true for them as
        // well and a double cannot hold every 64-bit integer exactly.
        statement.Bind(value.get<std::int64_t>());
    } else if (value.is_number()) {
        statement.Bind(value.get<double>());
    } else {
        // What is left must be a string: get_ref throws on null or an object, so callers handle
        // those first.
        statement.Bind(std::string_view(value.get_ref<const std::string&>()));
    }
}

// The reverse of BindLeaf: a blob is a boolean, and its byte "1" means true.
Json LeafIn(const Statement& row, int column) {
    switch (row.TypeOf(column)) {
        case Statement::Type::Integer: return row.Integer(column);
        case Statement::Type::Real: return row.Real(column);
        case Statement::Type::Blob: return row.Bytes(column) == "1";
        default: return std::string(row.Bytes(column));
    }
}

Path PathIn(const Statement& row, int column) {
    const std::string_view text = row.Bytes(column);
    // Drops the slash at each end, so "/a/b/" gives a/b. For the root's "/" the length wraps round
    // to the largest size, which substr cuts to an empty text.
    return Path(text.substr(1, text.size() - 2));
}

/// Bytes that compare as the text's UTF-16 units do: U+E000 to U+FFFF sort after the characters that
/// need a surrogate pair, so a search that ends at "<prefix>\uF8FF" finds those too.
std::string InUtf16Order(std::string text) {
    // U+E000 to U+FFFF begin with the bytes EE or EF in UTF-8, and characters beyond them with F0
    // to F4. F5 and F6 do not occur in valid UTF-8 and sort after all of these, so the exchange
    // cannot make two texts equal.
    std::ranges::replace(text, '\xEE', '\xF5');
    std::ranges::replace(text, '\xEF', '\xF6');
    return text;
}

// The numeric order is the sort order of the kinds. BeforeAll and AfterAll serve as open ends of a
// query; index entries are written with the three ranks between them.
enum Rank : std::int64_t { BeforeAll, BooleanRank, NumberRank, TextRank, AfterAll };

/// Binds a rank and a value. Sorted by these two, children are in the order that queries promise.
void BindSortValue(Statement& statement, const Json& value, Rank rankOfNull) {
    if (value.is_string()) {
        statement.Bind(TextRank);
        statement.Bind(Blob{InUtf16Order(value.get<std::string>())});
    } else if (value.is_number() || value.is_boolean()) {
        statement.Bind(value.is_number() ? NumberRank : BooleanRank);
        BindLeaf(statement, value);
    } else if (value.is_null()) {
        statement.Bind(rankOfNull);
        statement.Bind(std::int64_t{0});
    } else {
        throw Refusal(ErrorCode::BadRequest, "A query's bounds must be plain values");
    }
}

/// SQLite puts integers before texts, which is the order of keys.
void BindKeyOrder(Statement& statement, std::string_view key) {
    // Bound as integers, the keys 9 and 10 sort by number; as texts, 10 would come first.
    if (const std::optional<std::int64_t> number = Online::Cloud::KeyAsInteger(key)) {
        statement.Bind(*number);
    } else {
        statement.Bind(key);
    }
}

Refusal Damaged() {
    return {ErrorCode::General, "The server's data is damaged there"};
}

}  // namespace

/// The rows of a subtree. A row's path ends in '/', which puts a node's own row and those of its
/// descendants into one range that holds nothing else.
struct TreeStore::RowRange {
    explicit RowRange(const Path& path) {
        if (!path.IsValid()) {
            throw Refusal(Online::Cloud::BadPathError());
        }
        // The end is the first text after the range, made by raising the last '/' to '0', the next
        // character. For a/b the range runs from "/a/b/" up to but not including "/a/b0", which
        // leaves out both "/a/b-c/" and "/a/bc/".
        first = path.IsRoot() ? "/" : "/" + path.Text() + "/";
        end = first;
        ++end.back();
    }

    std::string first;
    std::string end;
};

TreeStore::TreeStore(Sqlite& sqlite, std::vector<Index> indexes) : sqlite(sqlite), indexes(std::move(indexes)) {
    sqlite.ExecuteScript(Schema);
    std::string description;
    // The parameter of the same name has been moved from, so the member must be named explicitly.
    for (const Index& index : this->indexes) {
        description += index.parent.Text() + "\n" + index.orderBy.Text() + "\n";
    }
    // Entries refer to an index by its position in the list, so a mere change of order also calls
    // for a rebuild.
    if (sqlite.Setting("indexes") != description) {
        sqlite.SetSetting("indexes", description);
        RebuildIndexes();
    }
}

Snapshot TreeStore::Read(const Path& path) const {
    return {std::string(path.Key()), ValueAt(path)};
}

template <class Read>
auto TreeStore::Guard(Read read) const {
    try {
        return read();
    } catch (const DamagedPage&) {
        // The present count keeps all writes made so far, whereas Apply passes the count from
        // before its first change.
        sqlite.RewindTo(sqlite.WrittenCount());
        throw Damaged();
    }
}

bool TreeStore::Exists(const Path& path) const {
    return FirstLeaf(path).has_value();
}

Json TreeStore::ValueAt(const Path& path) const {
    const RowRange range(path);
    return Guard([&] { return ReadRows(range); });
}

Json TreeStore::ReadRows(const RowRange& range) const {
    Statement rows =
        sqlite.Select("SELECT path, value FROM leaves WHERE path >= ? AND path < ?", range.first, range.end);
    Json value;
    while (rows.Next()) {
        Json* node = &value;
        std::string_view key;
        // Below /a/, the row /a/b/c/ leaves the route "b/c/", which steps into b and then c,
        // creating objects on the way. The node's own row leaves an empty route, so its value
        // becomes the whole result.
        for (std::string_view route = rows.Bytes(0).substr(range.first.size()); !route.empty();) {
            key = route.substr(0, route.find('/'));
            route.remove_prefix(key.size() + 1);
            node = &(*node)[key];
        }
        *node = LeafIn(rows, 1);
        // The key points into the current row, so it must be used before the next one is fetched.
        // Numbers and booleans are covered by the fixed overhead; strings add their length.
        bytesRead += RowOverheadBytes + key.size() + (node->is_string() ? rows.Bytes(1).size() : 0);
        if (bytesRead > readingEnd) {
            throw Refusal(ErrorCode::TooLarge, "The request reads too much");
        }
    }
    return value;
}

std::optional<Write> TreeStore::FirstLeaf(const Path& path) const {
    const RowRange range(path);
    bytesRead += RowOverheadBytes;
    return Guard([&] {
        Statement row = sqlite.Select("SELECT path, value FROM leaves WHERE path >= ? AND path < ? LIMIT 1",
                                      range.first, range.end);
        return row.Next() ? std::optional(Write{PathIn(row, 0), LeafIn(row, 1)}) : std::nullopt;
    });
}

Snapshot TreeStore::Find(const Query& query) const {
    const auto index = std::ranges::find(indexes, Index{query.parent, query.orderBy});
    if (index == indexes.end()) {
        throw Refusal(ErrorCode::BadRequest, "No index serves this query");
    }
    // A missing limit is bound as -1, which SQLite takes as no limit. A negative limit from a
    // query would mean the same, so it is refused here.
    if (query.limit.value_or(1) < 1) {
        throw Refusal(ErrorCode::BadRequest, "A query's limit must be positive");
    }
    constexpr const char* Ascending = R"(
        SELECT key FROM index_entries
        WHERE number = ? AND (rank, value) >= (?, ?) AND (rank, value) <= (?, ?)
        ORDER BY rank, value, key_order LIMIT ?)";
    constexpr const char* Descending = R"(
        SELECT key FROM index_entries
        WHERE number = ? AND (rank, value) >= (?, ?) AND (rank, value) <= (?, ?)
        ORDER BY rank DESC, value DESC, key_order DESC LIMIT ?)";
    std::vector<std::string> keys;
    Guard([&] {
        Statement rows =
            sqlite.Select(query.limitFromEnd ? Descending : Ascending, std::int64_t{index - indexes.begin()});
        // Values are bound in the order of the question marks, after the index number. With start
        // 5 and no end, the range runs from (2, 5) to (4, 0), so it holds the numbers from 5 up
        // and all texts.
        BindSortValue(rows, query.start, BeforeAll);
        BindSortValue(rows, query.end, AfterAll);
        rows.Bind(std::int64_t{query.limit.value_or(-1)});
        while (rows.Next()) {
            keys.emplace_back(rows.Bytes(0));
        }
    });
    std::vector<Snapshot> children;
    for (const std::string& key : keys) {
        children.push_back(ReadFound(query.parent / key, query));
    }
    // For the last two of 1 to 5 the statement gives 5, 4; reversing restores the ascending order
    // 4, 5.
    if (query.limitFromEnd) {
        std::ranges::reverse(children);
    }
    return Snapshot::InOrder(std::string(query.parent.Key()), children);
}

Snapshot TreeStore::ReadFound(const Path& child, const Query& query) const {
    if (query.ShowsAll()) {
        return Read(child);
    }
    Json value;
    // A root path in `shown` or `counted` means that this part was not asked for.
    if (!query.shown.IsRoot()) {
        Online::Cloud::Assign(value, query.shown, ValueAt(child.Join(query.shown)));
    }
    if (!query.counted.IsRoot()) {
        Online::Cloud::Assign(value, query.counted, CountChildren(child.Join(query.counted)));
    }
    return {std::string(child.Key()), std::move(value)};
}

std::int64_t TreeStore::CountChildren(const Path& path) const {
    const RowRange range(path);
    return Guard([&] {
        // The node's own row is left out, so a plain value counts as having no children. The rows
        // of one child are adjacent, so comparing with the previous key is enough: a/x, a/y and b
        // give 2. The cost grows with the rows, not with the children.
        Statement rows = sqlite.Select("SELECT path FROM leaves WHERE path > ? AND path < ?", range.first, range.end);
        std::int64_t count = 0;
        for (std::string counted; rows.Next(); bytesRead += CountedRowBytes) {
            const std::string_view route = rows.Bytes(0).substr(range.first.size());
            if (const std::string_view key = route.substr(0, route.find('/')); key != counted) {
                counted = key;
                ++count;
            }
        }
        return count;
    });
}

std::optional<Path> TreeStore::FindLeafAbove(const Path& path) const {
    // A plain value has no other rows below it. So if an ancestor holds one, its row comes just before this node's
    // range.
    const RowRange range(path);
    return Guard([&]() -> std::optional<Path> {
        Statement row = sqlite.Select("SELECT path FROM leaves WHERE path < ? ORDER BY path DESC LIMIT 1", range.first);
        // The row before may belong to an unrelated node, so it must also be a prefix. Its closing
        // slash keeps /a/b/ from passing as an ancestor of /a/bc/.
        if (!row.Next() || !range.first.starts_with(row.Bytes(0))) {
            return std::nullopt;
        }
        return PathIn(row, 0);
    });
}

void TreeStore::Apply(const std::vector<LeafChange>& changes) {
    const std::size_t writtenBefore = sqlite.WrittenCount();
    try {
        for (const LeafChange& change : changes) {
            Apply(change);
        }
    } catch (const DamagedPage&) {
        // Takes back the changes of this call that were already written, so that no part of the
        // list remains.
        sqlite.RewindTo(writtenBefore);
        throw Damaged();
    }
}

void TreeStore::Apply(const LeafChange& change) {
    const RowRange range(change.path);
    // This touches the node's own row and none below it. When a node with children is replaced,
    // the list must therefore name each leaf that disappears, as Transaction::Changes does.
    if (change.after.is_null()) {
        sqlite.Execute("DELETE FROM leaves WHERE path = ?", range.first);
    } else {
        Statement insert = sqlite.Select(
            "INSERT INTO leaves VALUES (?, ?) ON CONFLICT DO UPDATE SET value = excluded.value", range.first);
        BindLeaf(insert, change.after);
        insert.Next();
    }
    for (std::size_t number = 0; number < indexes.size(); ++number) {
        UpdateIndex(number, change);
    }
}

void TreeStore::LimitReading(std::size_t bytes) {
    // The total is never reset, so the limit is counted from its present value: after 1000 bytes,
    // a limit of 500 ends reading at 1500. Unlimited is kept as it is, because adding to it would
    // overflow.
    readingEnd = bytes == Unlimited ? Unlimited : bytesRead + bytes;
}

void TreeStore::RebuildIndexes() {
    sqlite.Execute("DELETE FROM index_entries");
    for (std::size_t number = 0; number < indexes.size(); ++number) {
        const RowRange range(indexes[number].parent);
        Statement rows = sqlite.Select("SELECT trim(path, '/'), value FROM leaves WHERE path > ? AND path < ?",
                                       range.first, range.end);
        while (rows.Next()) {
            // The table has just been emptied, so `before` is null and nothing is looked up for
            // deletion. UpdateIndex skips the leaves that the index does not sort by.
            UpdateIndex(number, {Path(rows.Bytes(0)), nullptr, LeafIn(rows, 1)});
        }
    }
}

void TreeStore::UpdateIndex(std::size_t number, const LeafChange& change) {
    const Index& index = indexes[number];
    if (!index.parent.Contains(change.path) || index.parent == change.path) {
        return;
    }
    // With parent games and orderBy info/time, a change at games/g7/info/time has the key g7,
    // since the parent's depth is 1. Other leaves of g7 do not concern this index.
    const std::string_view key = change.path.Keys()[index.parent.Depth()];
    if ((index.parent / key).Join(index.orderBy) != change.path) {
        return;
    }
    // The old entry goes first. An unchanged leaf has the same primary key before and after, and
    // inserting it while the old entry exists would fail.
    if (!change.before.is_null()) {
        Statement erase =
            sqlite.Select("DELETE FROM index_entries WHERE number = ? AND rank = ? AND value = ? AND key_order = ?",
                          static_cast<std::int64_t>(number));
        BindSortValue(erase, change.before, BeforeAll);
        BindKeyOrder(erase, key);
        erase.Next();
    }
    if (!change.after.is_null()) {
        Statement insert =
            sqlite.Select("INSERT INTO index_entries VALUES (?, ?, ?, ?, ?)", static_cast<std::int64_t>(number));
        BindSortValue(insert, change.after, BeforeAll);
        BindKeyOrder(insert, key);
        // Find reads the key from this text column, because `key_order` may hold it as an integer.
        insert.Bind(key);
        insert.Next();
    }
}

}  // namespace Server::Cloud

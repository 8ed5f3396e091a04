/*
 * Lets an operator list, publish and withdraw the store's products and the news, which are records
 * in the cloud's tree. A new record is given as JSON, written inside a transaction, read back with
 * the reader for its kind and then checked, together with its picture. The outcome of these checks
 * is what the transaction's function returns. "off" in place of the JSON switches a product off
 * but deletes a news item.
 */
#include "server/host/publishing_commands.h"

#include <algorithm>

#include "engine/core/files.h"
#include "rules/banners.h"
#include "rules/news.h"
#include "rules/products.h"
#include "rules/user_tree.h"
#include "server/cloud/cloud_server.h"

namespace Server {
namespace {

using Cloud::CloudServer;
using Cloud::Path;
using Cloud::Snapshot;
using Cloud::Transaction;
using Engine::Error;
using Engine::Json;
using Engine::Result;
using Kestrum::Morvask2::Store::StoreFeaturedProduct;
using Output = Result<std::string>;

// Compares only the first bytes, so the name of the file does not matter. Empty content matches
// neither signature, which `CheckPicture` relies on for a missing file.
bool IsPicture(std::string_view content) {
    constexpr std::string_view Signatures[] = {"\x89PNG\r\n", "\xFF\xD8\xFF"};
    return std::ranges::any_of(Signatures, [&](std::string_view signature) { return content.starts_with(signature); });
}

/// With `drawsContents`, `location` may also be `BuiltInPicture` alone, for a picture of what is sold.
Result<> CheckPicture(const CloudServer& cloud, const std::string& location, bool drawsContents) {
    if (location.starts_with(Rules::BuiltInPicture)) {
        // What follows the prefix must be one of `BuiltInBanners`. An empty rest is accepted only
        // with `drawsContents`.
        const std::string_view name = std::string_view(location).substr(Rules::BuiltInPicture.size());
        if ((name.empty() && drawsContents) ||
            std::ranges::find(Rules::BuiltInBanners, name) != Rules::BuiltInBanners.end()) {
            return {};
        }
        return Error{
            fmt::format("The game has no picture \"{}\", but {}", name, fmt::join(Rules::BuiltInBanners, ", "))};
    }
    const std::optional<std::filesystem::path> file = cloud.FindFile(location);
    // A file that is not found counts as empty, so it gets the same message as a file that is no
    // picture. A file that is found but cannot be read reports its own failure.
    const Result<std::string> content = file ? Engine::ReadFile(*file) : Result<std::string>("");
    if (!content) {
        return content.Failure();
    }
    if (!IsPicture(*content)) {
        return Error{
            fmt::format("The server's files hold no PNG or JPEG picture \"{}\" (its bannerLocation)", location)};
    }
    return {};
}

// The parser's message is added only if the text is not JSON at all. Valid JSON of another kind,
// such as [1], gets just the hint.
Result<Json> ParseRecord(const std::string& text) {
    Result<Json> record = Engine::ParseJson(text);
    if (!record || !record->is_object()) {
        return Error{"Give the record as a JSON object, or off" + (record ? "" : ": " + record.Failure().message)};
    }
    return record;
}

/// The end of a sale may be given as its length, such as "7d".
Result<> ResolveEndTime(Json& product, std::int64_t now) {
    const auto end = product.find("endtime");
    // A number is kept as Unix milliseconds, and a missing endtime stays missing. A string is
    // replaced by a number: "30m" becomes `now` plus 1,800,000.
    if (end != product.end() && end->is_string()) {
        const auto duration = ParseDuration(end->get<std::string>());
        if (!duration) {
            return Error{"The endtime must be like 30m, 12h or 7d, or Unix milliseconds"};
        }
        *end = now + duration->count();
    }
    return {};
}

Output ListProducts(CloudServer& cloud) {
    const Result<Snapshot> featured = cloud.Read(Rules::Roots::Featured);
    if (!featured) {
        return featured.Failure();
    }
    std::string list;
    for (const Snapshot& stored : featured->Children()) {
        const Result<StoreFeaturedProduct> product =
            Kestrum::Morvask2::Store::ReadProduct(stored.Key(), stored.Value());
        list += list.empty() ? "" : "\n";
        // A record that cannot be read gets a line of its own instead of ending the list, so that
        // the operator can find and replace it.
        if (!product) {
            list += fmt::format("{}  faulty: {}", stored.Key(), product.Failure().message);
            continue;
        }
        // A product can be readable and still fail this check. Its line then ends with the reason.
        const Result<> sound = CheckProduct(*product);
        list += fmt::format("{}  {}, {} coins, {} sold", product->id, product->active ? "on" : "off", product->price,
                            product->saleCount);
        list += sound ? "" : ", not listed: " + sound.Failure().message;
    }
    return list.empty() ? "No products" : list;
}

}  // namespace

Output Feature(CloudServer& cloud, OperatorCommand::Arguments arguments) {
    if (arguments.empty()) {
        return ListProducts(cloud);
    }
    if (arguments.size() == 1) {
        return Error{"Give the product as JSON too, or off"};
    }
    const std::string& id = arguments[0];
    const Path node = Path(Rules::Roots::Featured) / id;
    const bool retires = arguments[1] == "off";
    // For "off" this record only lets the failure check below pass. The transaction sets `active`
    // itself and does not use it.
    Result<Json> record = retires ? Json({{"active", 0}}) : ParseRecord(arguments[1]);
    if (!record) {
        return record.Failure();
    }
    const Result<> stored = cloud.Transact([&](Transaction& tree) -> Result<> {
        if (retires) {
            // Without this check, a mistyped id would get an `active` field although no product
            // has that id.
            if (!tree.Exists(node)) {
                return Error{fmt::format("The store has no product \"{}\"", id)};
            }
            // The rest of the record stays, so a product that is featured again later finds its
            // old salecount.
            tree.Set(node / "active", 0);
            return {};
        }
        Result<> end = ResolveEndTime(*record, tree.Now());
        if (!end) {
            return end;
        }
        // These are defaults, and the operator's fields win over them in `update`. Only the
        // salecount comes from the old record. For example, {"active": 0} given for a product with
        // 12 sales stores it switched off, still with 12 sales.
        Json product = {{"active", 1},
                        {"region", Kestrum::Morvask2::Store::EveryRegion},
                        {"saletype", 0},
                        {"salecount", tree.Read(node / "salecount").AsInt().value_or(0)}};
        product.update(*record);
        tree.Set(node, std::move(product));
        // Read the product back, to check exactly what games will find.
        const auto read = Kestrum::Morvask2::Store::ReadProduct(id, tree.Read(node).Value());
        const Result<> sound = read ? CheckProduct(*read) : read.Failure();
        // `read` holds a product whenever `sound` is a success, so it may be dereferenced here.
        return sound ? CheckPicture(cloud, read->bannerLocation, true) : sound;
    });
    return stored ? Output(retires ? "Retired" : "On sale. A running game lists it after its next start")
                  : stored.Failure();
}

// Needs two arguments from its caller, because neither index is checked here.
Output PublishNews(CloudServer& cloud, OperatorCommand::Arguments arguments) {
    const std::string& id = arguments[0];
    const Path node = Path(Rules::Roots::News) / id;
    if (arguments[1] == "off") {
        // Setting a node to null removes it.
        const Result<> removed = cloud.Set(node, nullptr);
        return removed ? Output("Taken down") : removed.Failure();
    }
    const Result<Json> record = ParseRecord(arguments[1]);
    if (!record) {
        return record.Failure();
    }
    const Result<> stored = cloud.Transact([&](Transaction& tree) -> Result<> {
        // Unlike a product, a news item gets no defaults: it is stored as given, and `ReadNews`
        // decides whether it is complete.
        tree.Set(node, *record);
        const Result<Kestrum::UI::News> read = Kestrum::UI::ReadNews(id, tree.Read(node).Value());
        return read ? CheckPicture(cloud, read->bannerLocation, false) : read.Failure();
    });
    return stored ? Output("Published. A running game shows it after its next start") : stored.Failure();
}

}  // namespace Server

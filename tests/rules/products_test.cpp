/*
 * Tests how store products are read from the database form and judged. There are three stages:
 * ReadProduct fails on missing or unreadable values, CheckProduct rejects products that were read
 * but make no sense, and IsOffered decides whether a sale is still running. The cases are small
 * patches on one sound product.
 */
#include "rules/products.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include "rules/versions.h"

namespace {

using namespace Kestrum::Morvask2::Store;
using Engine::Json;

/// A helmet that is sold by the piece, with some values changed. A null removes a value.
Json Product(const char* changes) {
    Json stored = Json::parse(R"({"active": 1, "region": 99, "salecount": 3, "saletype": 0, "price": 60,
                                  "contenttype": 0, "content": {"x": 17}, "bannerLocation": "built-in:"})");
    // The patch also merges nested objects, so new content is added beside the entry x. A case
    // that wants other content alone has to set x to null.
    stored.merge_patch(Json::parse(changes));
    return stored;
}

TEST(Products, AMissingValueFailsTheReadAndNonsenseOnlyTheProduct) {
    enum Outcome { Sound, Unsellable, Unreadable };
    // Numbers may be written as text, but 4294967296, which is 2 to the power of 32, does not fit.
    // Sale type 1 needs an end time and type 2 a limit. A kit without its name or vest cannot be
    // read, while one with helmet and suit exchanged can be read but not sold.
    const std::pair<const char*, Outcome> cases[] = {
        {"{}", Sound},
        {R"({"price": "60", "region": "3"})", Sound},
        {R"({"price": null})", Unreadable},
        {R"({"price": "cheap"})", Unreadable},
        {R"({"price": 4294967296})", Unreadable},
        {R"({"saletype": 1})", Unreadable},
        {R"({"saletype": 2, "limitnumber": 5})", Sound},
        {R"({"version": 2})", Unreadable},
        {R"({"version": "1.2"})", Sound},
        {R"({"version": "new"})", Unsellable},
        {R"({"saletype": 7})", Unsellable},
        {R"({"contenttype": 7})", Unsellable},
        {R"({"price": -1})", Unsellable},
        {R"({"content": null})", Unsellable},
        {R"({"content": {"x": 900}})", Unsellable},
        {R"({"contenttype": 4, "content": {"x": null, "12": 3}})", Unsellable},
        {R"({"contenttype": 4, "content": {"x": null, "0": 4}})", Sound},
        {R"({"contenttype": 4})", Unreadable},
        {R"({"contenttype": 6, "content": {"x": null, "0": 2}})", Sound},
        {R"({"contenttype": 1, "name": "Kit", "content": {"Helmet": 17, "Suit": 8, "Bag": 30, "Extra": 38}})",
         Unreadable},
        {R"({"contenttype": 1, "content": {"Helmet": 17, "Suit": 8, "Vest": 25, "Bag": 30, "Extra": 38}})", Unreadable},
        {R"({"contenttype": 1, "name": "Kit",
             "content": {"Helmet": 17, "Suit": 8, "Vest": 25, "Bag": 30, "Extra": 38}})",
         Sound},
        {R"({"contenttype": 1, "name": "Kit",
             "content": {"Helmet": 8, "Suit": 17, "Vest": 25, "Bag": 30, "Extra": 38}})",
         Unsellable},
        {R"({"contenttype": 3, "name": "Set", "content": {"weaponid": 1, "Skin": 7, "Scope": 8, "Grip": 14,
             "Muzzle": 11}})",
         Unsellable},
    };
    for (const auto& [changes, expected] : cases) {
        const auto product = ReadProduct("x", Product(changes));
        // The order matters: a product that could not be read must not be dereferenced for the
        // check.
        EXPECT_EQ(!product ? Unreadable : !CheckProduct(*product) ? Unsellable : Sound, expected) << changes;
    }
}

TEST(Products, OfSeveralItemsTheFirstInTheDatabaseIsSold) {
    const auto sold = [](const char* content) { return ReadProduct("x", Product(content))->contents.front().id; };
    // Key 9 goes before 10 and x here, which gives 19. In the next line, with content type 4, key
    // 10 goes before 9 and gives 1.
    EXPECT_EQ(sold(R"({"content": {"x": 17, "10": 18, "9": 19}})"), 19);
    EXPECT_EQ(sold(R"({"contenttype": 4, "content": {"x": null, "10": 1, "9": 3}})"), 1);
}

TEST(Products, ASaleEndsWithItsTimeOrItsLastCopy) {
    // The clock stands at 5,000. An end time of 6000 is still offered and 5999 is not, so a sale
    // stops 1,000 before its stated end.
    const auto isOffered = [](const char* changes) { return ReadProduct("x", Product(changes))->IsOffered(5'000); };
    EXPECT_TRUE(isOffered(R"({"saletype": 1, "endtime": 6000})"));
    EXPECT_FALSE(isOffered(R"({"saletype": 1, "endtime": 5999})"));
    // Three copies are sold already, so a limit of 4 leaves one and a limit of 3 leaves none.
    EXPECT_TRUE(isOffered(R"({"saletype": 2, "limitnumber": 4})"));
    EXPECT_FALSE(isOffered(R"({"saletype": 2, "limitnumber": 3})"));
    EXPECT_FALSE(isOffered(R"({"active": 2})"));
}

TEST(Products, AShorterVersionIsLower) {
    using Rules::ParseVersionParts;
    EXPECT_LT(ParseVersionParts("1.2"), ParseVersionParts("1.2.0"));
    // Parts are compared as numbers: 10 is above 9, though as text it would come first.
    EXPECT_LT(ParseVersionParts("1.9.9"), ParseVersionParts("1.10"));
    // One part is too few and five are too many, and a sign or a letter spoils the whole version.
    for (const char* text : {"1", "1.2.3.4.5", "1.-2", "1.x", ""}) {
        EXPECT_EQ(ParseVersionParts(text), std::nullopt) << text;
    }
}

}  // namespace

/*
 * Keeps a locked list of the living expectations; each logged message offered to Claim counts for
 * at most one of them, and an expectation that has counted none by its end fails the test.
 */
#include "support/basics/expected_errors.h"

#include <mutex>

#include <gtest/gtest.h>

namespace Testing {
namespace {

std::mutex mutex;
std::vector<ExpectedErrors*> living;

}  // namespace

ExpectedErrors::ExpectedErrors(std::string text) : text(std::move(text)) {
    const std::scoped_lock lock(mutex);
    living.push_back(this);
}

ExpectedErrors::~ExpectedErrors() {
    const std::scoped_lock lock(mutex);
    std::erase(living, this);
    EXPECT_GT(count, 0) << "no logged error contained \"" << text << '"';
}

bool ExpectedErrors::Claim(std::string_view message) {
    const std::scoped_lock lock(mutex);
    // The list keeps the order of construction, so of two equal texts the older takes each
    // message.
    for (ExpectedErrors* expected : living) {
        if (message.find(expected->text) != std::string_view::npos) {
            ++expected->count;
            return true;
        }
    }
    return false;
}

}  // namespace Testing

#pragma once

#include <string>
#include <string_view>

namespace Testing {

/// Any logged error fails the running test, except one that contains `text` while this object lives.
/// The test also fails if no such error was logged.
class ExpectedErrors {
public:
    explicit ExpectedErrors(std::string text);
    ExpectedErrors(const ExpectedErrors&) = delete;
    ExpectedErrors& operator=(const ExpectedErrors&) = delete;
    ~ExpectedErrors();

    int Count() const { return count; }

    /// Returns whether a living ExpectedErrors has taken the message.
    static bool Claim(std::string_view message);

private:
    std::string text;
    int count = 0;
};

}  // namespace Testing

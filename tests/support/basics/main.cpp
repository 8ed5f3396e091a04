#include <cstdlib>
#include <set>
#include <string>

#include <gmock/gmock.h>

#include "engine/core/log.h"
#include "support/basics/expected_errors.h"

/// MORVASK_VERBOSE=1 shows the log.
int main(int argumentCount, char** arguments) {
    using namespace Engine;

    testing::InitGoogleMock(&argumentCount, arguments);
    Log::SetEnabled(false);
    Log::SetVerbose(std::getenv("MORVASK_VERBOSE") != nullptr);

    // A fault that comes back every frame is reported once for each test.
    std::set<std::pair<const testing::TestInfo*, std::string>> reported;
    const Log::Listener errors([&](Log::Level level, std::string_view message) {
        if (level == Log::Level::Error && !Testing::ExpectedErrors::Claim(message) &&
            reported.emplace(testing::UnitTest::GetInstance()->current_test_info(), message).second) {
            ADD_FAILURE() << "logged error: " << message;
        }
    });
    return RUN_ALL_TESTS();
}

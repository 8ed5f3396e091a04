#pragma once

#include <gtest/gtest.h>

#include "support/cloud/cloud_world.h"

namespace Testing {

/// A test that runs once in memory and once over real TLS sockets.
class BothWires : public testing::TestWithParam<Wire> {
protected:
    static constexpr Online::Cloud::ErrorCode Success = CloudWorld::Success;

    CloudWorld world{GetParam()};
};

inline std::string WireName(const testing::TestParamInfo<Wire>& info) {
    return info.param == Wire::Real ? "Tls" : "Simulated";
}

}  // namespace Testing

// NOLINTBEGIN(bugprone-macro-parentheses): the argument names a class.
#define ON_BOTH_WIRES(Suite)                    \
    class Suite : public Testing::BothWires {}; \
    INSTANTIATE_TEST_SUITE_P(, Suite, testing::Values(Testing::Wire::Simulated, Testing::Wire::Real), Testing::WireName)
// NOLINTEND(bugprone-macro-parentheses)

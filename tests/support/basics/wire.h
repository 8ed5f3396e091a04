#pragma once

namespace Testing {

/// What lies between a test's clients and its server: the seeded network in memory, or real sockets on loopback.
enum class Wire { Simulated, Real };

}  // namespace Testing

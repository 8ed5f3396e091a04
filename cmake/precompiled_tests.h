// Added to precompiled.h for the tests.
#define GTEST_HAS_PTHREAD 1  // As gtest's package says on the command line.
#include <glm/gtx/io.hpp>    // Prints the points and rotations of a failure.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

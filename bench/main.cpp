/*
 * Runs the registered benchmarks with spare memory limited beforehand, or returns 1 at an argument
 * that the library doesn't know.
 */
#include <benchmark/benchmark.h>

#include "engine/core/memory.h"

int main(int argumentCount, char** arguments) {
    Engine::LimitSpareMemory();  // as the game does
    benchmark::Initialize(&argumentCount, arguments);
    if (benchmark::ReportUnrecognizedArguments(argumentCount, arguments)) {
        return 1;
    }
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}

#include "content/sounds/sounds.h"

#include <gtest/gtest.h>

#include "engine/core/parallel.h"

using namespace Content;

namespace {

TEST(Sounds, AreAudibleAndNeitherClipNorClick) {
    const Sounds::Variants all = Sounds::All();
    ParallelFor(static_cast<int>(all.size()), [&](int index) { all[index]->Samples(); });

    for (const AudioClipRef& clip : all) {
        SCOPED_TRACE(clip->Name());
        const std::vector<std::int16_t>& samples = clip->Samples();
        int peak = 0;
        int steepest = 0;
        for (std::size_t index = 1; index < samples.size(); ++index) {
            peak = std::max(peak, std::abs(samples[index]));
            steepest = std::max(steepest, std::abs(samples[index] - samples[index - 1]));
        }
        EXPECT_GT(peak, 2'000);
        EXPECT_LT(peak, 32'000);
        // A loop must not click: the step from its last sample to its first is no larger than its other steps.
        EXPECT_LE(std::abs(samples.back() - samples.front()), steepest);
    }
}

}  // namespace

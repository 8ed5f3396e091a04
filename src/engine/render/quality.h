#pragma once

#include <array>

namespace Engine {

/// What one quality level spends on the 3D view.
struct QualityLevel {
    float renderScale = 0.77f;  ///< the 3D view's resolution as a fraction of the screen's, 0.3..0.9
    bool hdr = false;           ///< keeps what is brighter than white, and lets it glow
    int samples = 1;            ///< 1, 2, 4 or 8
    bool smoothEdges = true;    ///< if `samples` is 1, a filter smooths edges while the view is scaled

    /// Texels across each of the two cascades. Never a power of two, for which a software driver would build every
    /// shader anew.
    int shadowSize = 1000;
    float nearShadowRadius = 10;  ///< m
    float farShadowRadius = 56;   ///< m; shadows end at about 1.7 times this from the camera
    float detailBias = 1;         ///< stretches the distances at which detail drops
    /// Replaces detailBias if the view then still keeps within the triangle budget; 0 for none.
    float detailBiasWithinBudget = 0;
    float nearestFigure = 0;      ///< m; nearer figures get no more detail than at this distance, see DistantMesh::from
    int triangleBudget = 94'000;  ///< shadows included; figures give up detail to keep a view within it
};

inline constexpr int QualityLevelCount = 4;

inline constexpr std::array<QualityLevel, QualityLevelCount> DefaultQualityLevels = {{
    {.smoothEdges = false,
     .shadowSize = 500,
     .nearShadowRadius = 7,
     .farShadowRadius = 18,
     .detailBias = 0.6f,
     .detailBiasWithinBudget = 0.85f,
     .nearestFigure = 4,
     .triangleBudget = 50'000},
    {},
    {.shadowSize = 1536, .nearShadowRadius = 14, .farShadowRadius = 90, .detailBias = 1.4f, .triangleBudget = 250'000},
    {.shadowSize = 2000, .nearShadowRadius = 18, .farShadowRadius = 130, .detailBias = 2, .triangleBudget = 500'000},
}};

}  // namespace Engine

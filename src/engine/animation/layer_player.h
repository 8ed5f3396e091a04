#pragma once

#include <array>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/animation/graph.h"

namespace Engine {

/// Runs one layer of a graph for an `Animator`: the states that play, their progress, and the resulting posture.
/// Allocates only on construction.
class LayerPlayer {
public:
    /// What all layers read in one step, and the clip events that they collect.
    struct Step {
        float seconds = 0;
        std::span<float> parameters;
        std::span<const float> inputs;
        std::vector<std::string_view>& events;
    };

    struct RootRates {
        Vec3 velocity{0};
        float turnRate = 0;
    };

    LayerPlayer(const AnimatorGraph& graph, const AnimatorLayer& layer);

    std::optional<int> FindState(std::string_view name) const;

    /// Starts a state from its beginning. Fades from whatever plays now, or switches at once if `seconds` is 0.
    void Start(int state, float seconds);

    RootRates Advance(const Step& step);

    /// Blends this layer into `posture`. `scratch` must be as long as the posture.
    void Apply(std::span<Pose> posture, std::span<Pose> scratch) const;

    const AnimatorState& State() const { return layer->states[Newest().state]; }
    float Progress() const { return static_cast<float>(Newest().phase); }
    float StateSeconds() const { return Newest().seconds; }
    float StateWeight(std::string_view name) const;
    bool InTransition() const { return trackCount > 1; }
    bool InTransition(std::string_view name) const;

    float weight = 1;

private:
    static constexpr int MostTracks = 4;
    static constexpr int MostClips = 16;

    struct WeightedClip {
        const Clip* clip = nullptr;
        float weight = 0;
    };

    /// One state being played. A newer state fades in over the blend of all older ones.
    struct Track {
        int state = 0;
        // Doubles, because some states play for days, and a float would lose precision.
        double phase = 0;   ///< counts on past 1
        double clock = 0;   ///< time since the start (s), for clips that are not gaits
        float seconds = 1;  ///< the length of one cycle of the present blend
        float faded = 1;    ///< progress of the fade-in, 0 to 1
        float fadeSeconds = 0;
        float weight = 1;       ///< fraction of the layer's posture that this state contributes
        bool stepping = false;  ///< a gait plays, and `phase` is its phase
        std::array<WeightedClip, MostClips> clips;
        int clipCount = 0;

        std::span<const WeightedClip> Clips() const { return std::span(clips).first(clipCount); }
        void Gather(const Motion& motion, float share, std::span<const float> inputs);
    };

    /// A transition with the indices of its states.
    struct Route {
        const Transition* transition = nullptr;
        std::optional<int> from;  ///< empty for `AnyState`
        int to = 0;
    };

    const Track& Newest() const { return tracks[trackCount - 1]; }
    bool IsDue(const Route& route, std::span<const float> parameters) const;
    bool TakeDueTransition(std::span<float> parameters);
    void AdvanceFades(float seconds);
    void AdvanceTrack(Track& track, const Step& step, RootRates& rates);

    const AnimatorGraph* graph;
    const AnimatorLayer* layer;
    std::vector<int> bones;
    std::vector<Route> routes;
    std::array<Track, MostTracks> tracks;
    int trackCount = 1;
    std::string_view transitionSource;
};

}  // namespace Engine

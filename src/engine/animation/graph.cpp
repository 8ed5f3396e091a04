/*
 * Builds the data that animators play, without playing anything itself. Blends become trees in
 * which `thresholds` and `children` run in parallel, entry by entry. Parameters and inputs are
 * appended to lists, and conditions, inputs and blends refer to them by the returned index.
 */
#include "engine/animation/graph.h"

#include <utility>

namespace Engine {

Motion::Motion(Clip clip) : kind(Kind::Single), clip(std::make_shared<const Clip>(std::move(clip))) {}

Motion Motion::Blend1D(int input, std::vector<Stop> stops) {
    Motion blend;
    blend.kind = Kind::Line;
    blend.xInput = input;
    for (Stop& stop : stops) {
        blend.thresholds.push_back(stop.at);
        blend.children.push_back(std::move(stop.motion));
    }
    return blend;
}

Motion Motion::Blend2D(int xInput, int yInput, Motion centre, std::vector<Ring> rings) {
    Motion blend;
    blend.kind = Kind::Rings;
    blend.xInput = xInput;
    blend.yInput = yInput;
    // The centre counts as a ring of radius 0, so it plays alone when the input has no length.
    blend.thresholds.push_back(0);
    blend.children.push_back(std::move(centre));
    for (Ring& ring : rings) {
        blend.thresholds.push_back(ring.radius);
        // A ring's own kind stays `Nothing`. `LayerPlayer` takes the directions straight from
        // `children`, and would gather nothing from the ring as a motion.
        blend.children.emplace_back().children = std::move(ring.directions);
    }
    return blend;
}

int AnimatorGraph::AddParameter(std::string name, ParameterKind kind, float initial) {
    parameters.push_back({std::move(name), kind, initial});
    return static_cast<int>(parameters.size()) - 1;
}

int AnimatorGraph::AddInput(int parameter, float lag, std::optional<int> secondAxis) {
    inputs.push_back({parameter, lag, secondAxis});
    return static_cast<int>(inputs.size()) - 1;
}

std::shared_ptr<const AnimatorGraph> PlacementGraph(const std::vector<NamedPlacement>& states) {
    auto graph = std::make_shared<AnimatorGraph>();
    graph->skeleton.bones.emplace_back();
    AnimatorLayer& layer = graph->layers.emplace_back();
    layer.name = "Base Layer";
    for (const NamedPlacement& state : states) {
        layer.states.push_back({.name = state.name, .motion = Clip::Still({state.pose})});
    }
    return graph;
}

}  // namespace Engine

#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"

namespace Engine {

class RenderQueue;
struct Lighting;

/// A component that takes part in the picture, in every view whose layer mask holds its entity's layer. Visuals are
/// plain data: they touch no graphics, and can be photographed without ever having been active.
class Visual : public Component {
public:
    /// Adds to the light of a view. Runs for all visuals before any is submitted.
    virtual void Illuminate(Lighting&) const {}
    /// Adds to the queue's occlusion map what hides other things. Runs for all visuals before any is submitted.
    virtual void AddOccluders(RenderQueue&) {}
    virtual void Submit(RenderQueue&) {}

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Renderer;

    std::size_t slot = 0;  ///< Index in the renderer's list, while the visual is live.
};

}  // namespace Engine

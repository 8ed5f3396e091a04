#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"

namespace Engine::Ui {

/// The top of a tree of elements. Disabling it hides the tree and lets touches through while its entities keep running.
///
/// A screen canvas fills the screen wherever its entity hangs; world positions below it are pixels from the bottom
/// left. A canvas inside another is only such a switch: it is drawn in its place, at its parent's scale.
class Canvas final : public Component {
public:
    enum class Space {
        Screen,
        /// A plane in the 3D view, posed and scaled by its entity and sized by its element. It takes no touches.
        World
    };

    /// The screen for which the interface is designed. Any other shape gets more units on one axis, never fewer.
    static constexpr Vec2 DesignSize{1280, 720};

    Space space = Space::Screen;
    /// Higher is in front. Among equals, one that is kept across scenes is in front of a scene's.
    int sortOrder = 0;
    /// Off, a canvas unit is one pixel.
    bool scaling = true;
    bool hitTesting = true;
    /// A world canvas that shows through walls.
    bool alwaysOnTop = false;

    /// Pixels to the canvas unit.
    float Scale() const;
    /// Gives a top screen canvas the screen's present size. Layout does this by itself.
    void FitToScreen();

    void OnCreate() override;
    void OnEnable() override;
};

}  // namespace Engine::Ui

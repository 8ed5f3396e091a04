#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"

namespace Engine::Ui {

/// The top of a tree of elements. Disabling it hides the tree and lets touches through while its entities keep running.
///
/// A screen canvas fills the screen, wherever its entity is in the tree. World positions below it are pixels from the
/// bottom left. A canvas inside another only serves to hide its part of the tree. It is placed like any other element,
/// at the scale of the outer canvas.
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
    /// Higher is in front. Among equals, a canvas that is kept across scenes is in front of the scene's own.
    int sortOrder = 0;
    /// If this is off, a canvas unit is one pixel.
    bool scaling = true;
    bool hitTesting = true;
    /// A world canvas that shows through walls.
    bool alwaysOnTop = false;

    /// Returns how many pixels a canvas unit has.
    float Scale() const;
    /// Gives a top screen canvas the screen's present size. Layout does this by itself.
    void FitToScreen();

    void OnCreate() override;
    void OnEnable() override;
};

}  // namespace Engine::Ui

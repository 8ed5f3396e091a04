#pragma once

#include <vector>

#include "engine/ui/pointer.h"

namespace Engine {
class Input;
struct Touch;
}  // namespace Engine

namespace Engine::Ui {

class System;

/// Turns each frame's touches into presses, drags and clicks, and remembers for each finger what it pressed.
class PointerRouter {
public:
    void Run(const Input& input, System& system);

    /// Whether a press at this position is the second of a double tap, and would hit something that the first has
    /// brought up. Such a press clicks nothing.
    bool IsStray(Vec2 position, System& system) const;
    bool HasClicked() const;  ///< True if there was a click in this frame.

private:
    struct Capture {
        Pointer pointer;
        Ref<Entity> pressed;
        Ref<Entity> dragged;
        bool isStray = false;
        bool isDragging = false;
    };
    struct Click {
        Ref<Entity> target;
        Vec2 position{};
        double time = -Infinity;
    };

    void Press(const Touch& touch, System& system);
    void Move(Capture& capture);
    void Lift(Capture capture, bool mayClick, System& system);
    /// Call it when the player scrolls. He then expects something else beneath his finger, so no press there is stray.
    void ForgetClickWithin(const Entity& list);

    std::vector<Capture> captures;
    Click latestClick;
};

}  // namespace Engine::Ui

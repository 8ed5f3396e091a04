#pragma once

#include <vector>

#include "engine/ui/pointer.h"

namespace Engine {
class Input;
struct Touch;
}  // namespace Engine

namespace Engine::Ui {

class System;

/// Turns each frame's touches into presses, drags and clicks, with a capture for each finger.
class PointerRouter {
public:
    void Run(const Input& input, System& system);

    /// Whether a press there is the second of a double tap, and meets what the first has brought up. It clicks nothing.
    bool IsStray(Vec2 position, System& system) const;
    bool HasClicked() const;  ///< in this frame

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
    /// What the player himself scrolls beneath his finger is no surprise.
    void ForgetClickWithin(const Entity& list);

    std::vector<Capture> captures;
    Click latestClick;
};

}  // namespace Engine::Ui

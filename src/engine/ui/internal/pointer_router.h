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

private:
    struct Capture {
        Pointer pointer;
        Ref<Entity> pressed;
        Ref<Entity> dragged;
        bool isDragging = false;
    };

    void Press(const Touch& touch, System& system);
    static void Move(Capture& capture);
    static void Lift(Capture capture, bool mayClick, System& system);

    std::vector<Capture> captures;
};

}  // namespace Engine::Ui

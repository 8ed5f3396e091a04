#pragma once

#include <gtest/gtest.h>

#include "engine/ui/system.h"
#include "engine/ui/ui.h"
#include "support/screen/test_screen.h"

namespace Engine::Ui {

/// One 1280x720 canvas, on which a unit is a pixel.
struct UiTest : testing::Test {
    static Entity& AddCanvas(std::string name, int order = 0) {
        Entity& entity = CreateEntity(std::move(name));
        entity.Add<Canvas>().sortOrder = order;
        return entity;
    }

    static Element& Add(Entity& parent, std::string name, const Frame& frame = {}, const Layout& layout = {}) {
        Element& element = parent.AddChild(std::move(name)).Add<Element>();
        element.EditFrame() = frame;
        element.EditLayout() = layout;
        return element;
    }

    /// Adds an element at `corner`, counted from its parent's bottom left.
    static Entity& AddAt(Entity& parent, std::string name, Vec2 corner, Vec2 size, const Layout& layout = {}) {
        Element& element = Add(parent, std::move(name), {.anchorMax = {0, 0}, .size = size}, layout);
        element.SetOffset(corner + size / 2.0f);
        return element.GetEntity();
    }

    /// Makes an entity a button that counts its clicks in `clicks`.
    Entity& Counting(Entity& entity) {
        entity.Add<Button>().onClick.Add(nullptr, [this] { ++clicks; });
        return entity;
    }

    Testing::TestScreen screen;
    Entity& canvas = AddCanvas("Canvas");
    int clicks = 0;
};

}  // namespace Engine::Ui

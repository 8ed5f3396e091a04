#pragma once

#include "engine/core/ref.h"
#include "engine/ui/canvas.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI::Utilities {

/// Switches an overlay on and off. While it is off, it is invisible and takes no touches, but its entities keep
/// running. Bind the canvas in the screen's declaration: `screen.Bind(behaviour->m_canvasRender.m_canvas)`.
struct UIRenderCompoments {
    Ref<Ui::Canvas> m_canvas;

    void SetActive(bool state) const { m_canvas->SetEnabled(state); }
};

}  // namespace Kestrum::UI::Utilities

namespace Kestrum::UI {
using Utilities::UIRenderCompoments;
}

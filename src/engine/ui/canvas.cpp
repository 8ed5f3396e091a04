/*
 * Keeps a top screen canvas as large as the screen by scaling its entity and sizing its element to
 * match. OnCreate fits the canvas before registering it with the System.
 */
#include "engine/ui/canvas.h"

#include "engine/ui/element.h"
#include "engine/ui/system.h"

namespace Engine::Ui {

float Canvas::Scale() const {
    const Vec2 ratio = System::Of(GetApp()).ScreenSize() / DesignSize;
    return scaling ? std::min(ratio.x, ratio.y) : 1;
}

void Canvas::FitToScreen() {
    Entity& self = GetEntity();
    Element& element = ElementOf(self);
    if (space != Space::Screen || element.ParentElement()) {
        return;
    }
    const Vec2 screen = System::Of(GetApp()).ScreenSize();
    const Vec3 position(screen * element.GetFrame().pivot, 0);
    const Vec3 scale(Scale());
    if (self.LocalPosition() != position || self.LocalScale() != scale || !self.IgnoresParentPose()) {
        self.SetIgnoresParentPose(true).SetLocalPose(position, Quat()).SetLocalScale(scale);
    }
    // For example, a 1600x720 screen has the ratios 1.25 and 1, so the scale is 1 and the canvas
    // measures 1600x720 units.
    element.SetSize(screen / scale.x);
}

void Canvas::OnCreate() {
    FitToScreen();
    System::Of(GetApp()).Register(*this);
}

void Canvas::OnEnable() {
    ElementOf(GetEntity()).Invalidate();
}

}  // namespace Engine::Ui

/*
 * Small helpers for interface elements: a delayed layout rebuild, an entrance animation, and a
 * check in each frame that hides an element while something lies over it.
 */
#include "game/base/ui/widgets/panel_helpers.h"

#include "engine/ui/system.h"
#include "engine/ui/ui.h"

namespace Kestrum::UI {

void LayoutGroupPositionFix::OnStart() {
    After(time, [this] { Fix(); });
}

void LayoutGroupPositionFix::Fix() {
    GetEntity().Get<Ui::Element>()->Rebuild();
}

void StartAnimation::OnStart() {
    const Ref<Ui::Element> element = GetEntity().Get<Ui::Element>();
    const Ref<Ui::Group> group = GetEntity().GetOrAdd<Ui::Group>();
    // The slide starts wherever the element is now and keeps its horizontal offset. The fade
    // likewise starts from the group's present alpha.
    const Vec2 from = element->Offset();
    TweenValue(*element, from, Vec2(from.x, _y), animTime, [element](Vec2 offset) {
        element->SetOffset(offset);
    }).SetEase(animType);
    TweenValue(*group, group->Alpha(), 1, fadeTime, [group](float alpha) { group->SetAlpha(alpha); });
}

void HidesUnderPanels::OnUpdate() {
    const Vec2 middle = Ui::ElementOf(GetEntity()).ScreenRect().Center();
    const Ref<Entity> front = Ui::System::Current().HitTest(middle);
    // A hit on the element itself or on its children does not count as cover, nor does a hit on
    // nothing.
    const bool isCovered = front && !front->IsWithin(GetEntity());
    GetEntity().GetOrAdd<Ui::Group>().SetAlpha(isCovered ? 0 : shownAlpha);
}

}  // namespace Kestrum::UI

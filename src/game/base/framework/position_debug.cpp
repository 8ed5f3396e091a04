/*
 * Writes a character's position into a text each frame and copies that text to the clipboard on a
 * click.
 */
#include "game/base/framework/position_debug.h"

#include <fmt/core.h>

#include "engine/core/text.h"
#include "engine/scene/app.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"

namespace Kestrum {

void PositionDebug::OnCreate() {
    text = GetEntity().Get<Ui::Text>();
    button->onClick.Add(this, [this] { GetApp().GetDevice().SetClipboard(text->GetText()); });
}

void PositionDebug::OnUpdate() {
    // Without a character the last text stays, and the button still copies it.
    if (character) {
        const Vec3 at = character->Position();
        text->SetText(fmt::format("({}, {}, {})", FormatFixed(at.x, 2), FormatFixed(at.y, 2), FormatFixed(at.z, 2)));
    }
}

}  // namespace Kestrum

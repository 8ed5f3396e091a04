/*
 * Writes the app's version into the text once, on start.
 */
#include "game/base/ui/widgets/version_ui.h"

#include "engine/scene/app.h"
#include "engine/ui/text.h"

namespace Kestrum::UI {

void VersionUI::OnStart() {
    GetEntity().Get<Ui::Text>()->SetText(GetApp().Version());
}

}  // namespace Kestrum::UI

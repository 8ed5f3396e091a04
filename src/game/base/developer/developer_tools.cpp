/*
 * Fills the lasting banner with the app's version once it starts, and polls the Space key each
 * frame to hand a random index to the material of the flag as a float.
 */
#include "game/base/developer/developer_tools.h"

#include "engine/input/input.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/ui/text.h"
#include "rules/flags.h"

namespace Kestrum::Developer {

void DevlopmentCanvas::OnCreate() {
    BecomeLastingInstance();
}

void DevlopmentCanvas::OnStart() {
    mainTitle->SetText("DEVELOPMENT TEST- " + GetApp().Version());
}

void RenderScene::OnUpdate() {
    if (Shared<Input>().WasReleased(Key::Space)) {
        flagRenderer->OwnMaterial()->SetFloat("_FlagIndex", static_cast<float>(Dice().Int(0, Rules::FlagCount)));
    }
}

}  // namespace Kestrum::Developer
